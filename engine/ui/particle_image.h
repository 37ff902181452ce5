// Particles within the interface: sparks, confetti, coins that fly to their counter. They start within the
// rectangle and move in its space, on real time.
#pragma once

#include "engine/math/curve.h"
#include "engine/scenes/call.h"
#include "engine/ui/graphic.h"

namespace Engine::Ui {

/// Pairs of numbers are the least and the most.
class ParticleImage final : public Graphic {
public:
    ParticleImage() { Hit = false; }

    Ref<Ui::Sprite> Sprite;
    Ref<Engine::Texture> Texture; ///< in place of the sprite; with neither, particles are dots
    int Burst = 0;                ///< so many at the start
    float Rate = 0;               ///< and so many a second
    float Duration = 1;
    bool Loops = false;
    bool PlaysOnEnable = false;

    glm::vec2 Lifetime{1}, Speed{100}, Size{24};
    glm::vec2 Direction{0, 360}; ///< in degrees, clockwise from the top
    glm::vec2 Spin{0};           ///< in degrees a second
    float Gravity = 0;
    float Drag = 0;
    std::vector<Engine::Color> Colors; ///< each particle has one of them
    Gradient ColorOverLifetime;
    Curve SizeOverLifetime; ///< without keys the size stays

    /// From that share of their life on they are drawn there, ever faster, and arrive as it ends.
    Ref<SceneObject> Attractor;
    float AttractedFrom = 0.35f;
    std::vector<Call> OnParticleEnd;
    FIELDS(ParticleImage, Sprite, Texture, Color, Burst, Rate, Duration, Loops, PlaysOnEnable, Lifetime,
           Speed, Size, Direction, Spin, Gravity, Drag, Colors, ColorOverLifetime, SizeOverLifetime,
           Attractor, AttractedFrom, OnParticleEnd);

    /// Starts the emission anew; living particles go on.
    void Play();
    void Stop() { _time.reset(); }
    void Clear();
    /// Until the last particle is gone.
    bool IsPlaying() const { return _time || !_particles.empty(); }
    /// On the screen.
    std::vector<glm::vec2> Positions() const;
    ACTIONS_OF(ParticleImage, Graphic, Play, Stop, Clear);

    bool IsBounded() const override { return false; }
    void Draw(Painter& painter) override;

private:
    struct Particle {
        glm::vec2 Position, Velocity;
        float Lifetime, Size, Spin;
        Engine::Color Color;
        float Age = 0;
    };

    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;
    void Emit(int count);
    glm::vec2 PlaceOf(const Particle& particle) const;

    std::vector<Particle> _particles;
    std::optional<float> _time; ///< since the emission began
    float _owed = 0;
};

} // namespace Engine::Ui
