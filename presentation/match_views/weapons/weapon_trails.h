// What weapons draw into the air: rays to a target, tracers of shots, and the way of a blow.
#pragma once

#include "client/services/audio/audio_component.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/rendering/effects/ribbons.h"
#include "presentation/match_views/effects/effect_views.h"

namespace Quarvel {

/// Stretches an effect that is one unit long from its parent to a target. Without a target it breaks up.
class WeaponRay {
public:
    /// An effect without a renderer is reported, and the ray does nothing.
    explicit WeaponRay(Engine::SceneObject& effect);

    Engine::Ref<BaseEntityView> AimTarget;
    float Scale = 0; ///< across; 0 ends it, too
    void SetColor(const Engine::Color& color);
    void SetEdge(const Engine::Color& color);
    /// Late in each frame.
    void Update();

private:
    Engine::Ref<Engine::Renderer> _renderer;
    BeamEnd _end;
    float _width = 0; // as it last burned
};

/// For each shot, one particle of each system travels from the muzzle to where it hit.
class BulletTrailsSystem final : public BaseRendererComponent {
public:
    BulletTrailsSystem() : BaseRendererComponent(UpdateGroup::LateRenderers) {}

    void Emit(const glm::vec3& start, const glm::vec3& final, std::optional<Engine::Color> startColor = {},
              bool isEnemys = false);
    /// Moves all tracers on.
    void Advance(float seconds);

private:
    struct Way {
        glm::vec3 Start{0}, Final{0};
        float Timer = 0, TravelTime = 0;
    };
    static constexpr std::size_t MAX_PARTICLES_COUNT = 256;

    void OnCreate() override;
    void LayerUpdate() override;

    float _speed = 70;
    bool _isOneABlast = false; ///< what leaves the muzzle together is seen as one
    std::vector<Engine::Ref<Engine::ParticleSystem>> _travelingParticles;
    FIELDS(BulletTrailsSystem, _speed, _isOneABlast, _travelingParticles);

    std::array<Way, MAX_PARTICLES_COUNT> _ways; ///< a ring; a particle's seed is its place here
    std::uint32_t _freeParticlePointer = 0;
};

/// Beside a trail at the end of a weapon, which shows the way of each blow.
class MeleeSwing final : public Engine::SceneComponent {
public:
    /// The match tells of a swing as it starts and as it hits: that is one blow.
    void Strike(bool isEnemys = false);
    /// Only what is seen of one: he has it in his hand while he uses an ability.
    void Sweep(bool isEnemys);

private:
    void OnLateUpdate() override;

    float _windUp = 0.12f, _over = 0.4f; ///< seconds after its start
    Engine::Color _allyColor, _enemyColor;
    Engine::Ref<AudioComponent> _sound; ///< the weapon's own is heard only when it hits
    FIELDS(MeleeSwing, _windUp, _over, _allyColor, _enemyColor, _sound);

    double _blowTime = -1, _startTime = -1; // of the last blow, and of what is seen
};

class INavigationProvider {
public:
    virtual ~INavigationProvider() = default;
    virtual std::vector<glm::vec3> Points() const = 0;
};

/// Shows its object, a line, from the last Bind until any Unbind.
class NavigationSystem final : public Engine::SceneComponent {
public:
    void Bind(const INavigationProvider& provider);
    void Unbind(const INavigationProvider& provider);

private:
    std::vector<const INavigationProvider*> _providers;
};

} // namespace Quarvel
