// Sparks, smoke and flashes. An effect is a tree of these, which play and stop together.
#pragma once

#include "engine/random/random.h"
#include "engine/rendering/effects/particle_values.h"
#include "engine/rendering/renderer.h"

namespace Engine {

/// The shader Particle has a keyword for each. Those from Cough on are painted flashes that spread from where
/// they are, along their flight.
enum class ParticleLook {
    Glow,
    Star,
    Streak,
    Ring,
    Disc,
    Puff,
    Dust,
    Plus,
    Chip,
    Gust,
    Bolt,
    Burst,
    Rays,
    Cough,
    Crack,
    Needle,
    Splash,
    Fan,
    Curl,
    Hoops,
};
ENUM_NAMES(ParticleLook, Glow, Star, Streak, Ring, Disc, Puff, Dust, Plus, Chip, Gust, Bolt, Burst, Rays,
           Cough, Crack, Needle, Splash, Fan, Curl, Hoops);

enum class ParticleFacing {
    Eye,
    Flight,  ///< towards the eye too, with its length along its way
    Up,      ///< lies flat in the system's space, as a mark on the floor
    Forward, ///< stands across the system's +z
};
ENUM_NAMES(ParticleFacing, Eye, Flight, Up, Forward);

/// Where particles start, within Radius, and where they fly.
enum class ParticleSource {
    Sphere, ///< anywhere inside; outwards
    Shell,  ///< on its surface; outwards
    Dome,   ///< in the upper half; outwards
    Ring,   ///< on a flat circle; outwards
    Disc,   ///< inside a flat circle; up, within Spread
    Cone,   ///< inside a circle across +z; forwards, within Spread
    Box,    ///< inside Box; forwards, within Spread
};
ENUM_NAMES(ParticleSource, Sphere, Shell, Dome, Ring, Disc, Cone, Box);

/// Its place and speed are in the world's space or the system's, as the system says.
struct Particle {
    glm::vec3 Position{0};
    glm::vec3 Velocity{0};
    Color StartColor;
    float StartSize = 1;
    float Angle = 0, Spin = 0;
    float Age = 0, Lifetime = 1;
    std::uint32_t Seed = 0;
    bool IsOfOtherSide = false; ///< a bolt's edge is in the colour of its side
};

/// What is given holds over what the system would choose.
struct EmitParams {
    std::optional<glm::vec3> Position;
    std::optional<Color> StartColor;
    std::optional<std::uint32_t> Seed;
    std::optional<glm::vec3> Velocity;
    bool IsOfOtherSide = false;
};

enum class WithChildren { No, Yes };
enum class StopBehavior { StopEmittingAndClear, StopEmitting };
ENUM_NAMES(StopBehavior, StopEmittingAndClear, StopEmitting);

/// It is its own renderer: switched off, it is hidden and stands still. With its object, it stops and is
/// cleared.
class ParticleSystem : public Renderer {
public:
    bool PlaysOnCreate = false; ///< and whenever its object becomes active again
    bool Loops = false;
    bool IsWorldSpace = false; ///< particles stay behind when it moves
    float SimulationSpeed = 1;
    float Delay = 0;
    float Duration = 0; ///< of emitting; a burst needs none, unless it loops
    int Burst = 0;      ///< at the start of each round
    float Rate = 0;     ///< a second
    float RatePerMetre = 0;
    int MaxParticles = 256;

    ParticleSource From = ParticleSource::Sphere;
    float Radius = 0;
    float Spread = 0; ///< degrees
    glm::vec3 Box{1};
    std::vector<glm::vec3> Places; ///< each starts at one of them, if there are any
    FloatRange Lifetime = 1, Speed, StartSize = 1;
    FloatRange Angle, Spin;    ///< degrees, and degrees a second
    MinMaxGradient StartColor; ///< of a gradient, each particle takes any one colour

    float Gravity = 0; ///< metres a second squared, downwards
    float Drag = 0;    ///< how often a second the speed falls to a third
    float Orbit = 0;   ///< degrees a second around the system's y axis
    MinMaxGradient ColorOverLifetime;
    std::vector<float> SizeOverLifetime; ///< see EvaluateSteps

    ParticleLook Look = ParticleLook::Glow;
    ParticleFacing Facing = ParticleFacing::Eye;
    float Length = 1;         ///< as a multiple of the size
    bool MakesWay = false;    ///< rather small than before a figure of the stage
    Ref<Engine::Model> Model; ///< in place of the look; it tumbles, or faces Forward and turns as a top
    FIELDS_OF(ParticleSystem, Renderer, PlaysOnCreate, Loops, IsWorldSpace, SimulationSpeed, Delay, Duration,
              Burst, Rate, RatePerMetre, MaxParticles, From, Radius, Spread, Box, Places, Lifetime, Speed,
              StartSize, Angle, Spin, StartColor, Gravity, Drag, Orbit, ColorOverLifetime, SizeOverLifetime,
              Look, Facing, Length, MakesWay, Model);

    float Prominence = 1; ///< below it, new particles are as much fewer, smaller, paler and shorter-lived

    /// Starts a round of emitting, unless one is under way. Does nothing on an inactive object.
    void Play(WithChildren children = WithChildren::Yes);
    /// Plays from the start. What has left it flies on.
    void Restart(WithChildren children = WithChildren::Yes);
    void Stop(WithChildren children = WithChildren::Yes, StopBehavior behavior = StopBehavior::StopEmitting);
    void Clear(WithChildren children = WithChildren::Yes);
    /// While it emits or any of its particles lives.
    bool IsPlaying(WithChildren children = WithChildren::Yes) const;
    bool IsEmitting() const { return _isEmitting; }

    /// At once, whether it plays or not.
    void Emit(int count, const EmitParams& params = {});
    /// The living ones, the oldest first. They may be changed.
    std::span<Particle> Particles() { return _particles; }
    /// Lets time pass, as each frame does.
    void Advance(float seconds);

    Bounds WorldBounds() const override;
    PlacedMesh Place(const View& view) override { return Place(view, {}); }
    /// Together with others, which are drawn after it.
    PlacedMesh Place(const View& view, std::span<const ParticleSystem* const> others);
    bool CanBeDrawnWith(const ParticleSystem& other) const;
    bool IsDrawnWithEachMaterial() const override { return Model.Get(); }
    bool IsEffect() const override { return true; }

private:
    void OnEnable() override;
    void OnDisable() override;
    void OnLateUpdate() override;
    std::string_view UsualMaterial() const override {
        if (Model) return "Materials/Lit";
        return Facing == ParticleFacing::Up ? "Materials/GroundParticle" : "Materials/Particle";
    }

    void AddTriangles(MeshData& data, const View& view) const;
    void ForEach(WithChildren children, FunctionRef<void(ParticleSystem&)> call) const;
    void Step(float seconds);
    void EmitWhatIsDue(float seconds);
    /// A place and a direction in the system's space.
    Ray ChooseStart();
    float Chance() { return _random.NextFloat(); }

    std::vector<Particle> _particles;
    bool _isEmitting = false;
    bool _isBurstDue = false;
    bool _isOnlyHidden = false;
    float _time = 0; ///< in this round; negative during the delay
    float _owed = 0; ///< the part of a particle that the rates have come to
    std::optional<glm::vec3> _lastPosition;
    Random::Xorshift _random{Self().Index * 2654435761u | 1};
    std::unique_ptr<Mesh> _mesh;
};

} // namespace Engine
