/*
 * Draws rays, tracers and melee trails, each moved on once a frame from state that its caller sets
 * in between. A ray stretches its effect to a followed target. A tracer is a way in a ring buffer
 * plus one particle in each system, tied together by the particle's seed, and Advance places the
 * particles along their ways. A swing only notes its start time, and the late update derives from
 * it whether the trail emits.
 */
#include "presentation/match_views/weapons/weapon_trails.h"

#include "engine/core/log.h"
#include "engine/math/rotation.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(BulletTrailsSystem);
REGISTER_CONTENT(MeleeSwing);
REGISTER_CONTENT(NavigationSystem);

// ---- rays

WeaponRay::WeaponRay(SceneObject& effect) : _renderer(effect.Find<Renderer>()) {
    if (!_renderer) {
        Log::Error("No renderer for effect = {0}", effect.Name);
        return;
    }
    // The ray starts at its parent's origin, and with no scale it stays unseen until the first
    // Update.
    effect.LocalPosition = effect.LocalScale = {};
    effect.LocalRotation = Math::Identity;
}

void WeaponRay::SetColor(const Color& color) {
    if (_renderer) _renderer->Overrides.SetColor("_Color", color);
}

void WeaponRay::SetEdge(const Color& color) {
    if (_renderer) _renderer->Overrides.SetColor("_TeamColor", color);
}

void WeaponRay::Update() {
    if (!_renderer) return;
    // The width is renewed only while there are both a target and a scale, so a ray that loses
    // either breaks up as wide as it last was.
    if (AimTarget && Scale > 0) _width = Scale;
    _end.Follow(Scale > 0 ? AimTarget.Get() : nullptr);
    SceneObject& effect = _renderer->Object();
    const glm::vec3 way = _end.Place - effect.Position();
    effect.SetRotation(Math::LookRotation(way));
    // Reset first, so that Scale() below gives the parents' share alone. Dividing by it keeps the
    // ray in world units: a way of 10 under a parent scaled by 2 gets a local length of 5.
    effect.LocalScale = glm::vec3(1);
    const glm::vec3 grown = effect.Scale(); // from afar, who holds the weapon is larger
    // The root makes the ray thin out late: with a quarter left it is still half as wide.
    const float width = _width * std::sqrt(_end.Left);
    effect.LocalScale = glm::vec3(width, width, glm::length(way)) / grown;
    effect.SetActive(_end.Left > 0);
    _renderer->Overrides.SetFloat("_Length", glm::length(way));
    _renderer->Overrides.SetFloat("_Whole", _end.Left);
}

// ---- tracers

void BulletTrailsSystem::OnCreate() {
    // Empty references go first, because the loops here and in Emit and Advance dereference each
    // system unchecked.
    std::erase(_travelingParticles, Ref<ParticleSystem>());
    for (const auto& system : _travelingParticles) {
        // Particles may come from Emit alone, since Advance takes each one's seed for the index of
        // its way.
        system->PlaysOnCreate = false;
        system->Stop(WithChildren::Yes, StopBehavior::StopEmittingAndClear);
    }
}

void BulletTrailsSystem::Emit(const glm::vec3& start, const glm::vec3& final, std::optional<Color> startColor,
                              bool isEnemys) {
    // A way that hasn't moved yet and has the same start belongs to the same blast. Asking for a
    // travel time above 0 keeps slots that were never used from matching.
    auto leftNow = [&](const Way& way) { return way.Timer == 0 && way.TravelTime > 0 && way.Start == start; };
    if (_isOneABlast && std::ranges::any_of(_ways, leftNow)) return;
    // Their speed only turns the particles along their way.
    for (const auto& system : _travelingParticles)
        system->Emit(1, {start, startColor, _freeParticlePointer, (final - start) * 1e-3f, isEnemys});
    // The slot is the one just given to the particles as their seed, so the pointer moves on only
    // afterwards. At a speed of 70, a way of 35 takes 0.5 seconds. The 257th shot takes the slot
    // of the first.
    _ways[_freeParticlePointer] = {start, final, 0, glm::distance(start, final) / _speed};
    _freeParticlePointer = (_freeParticlePointer + 1) % MAX_PARTICLES_COUNT;
}

void BulletTrailsSystem::LayerUpdate() {
    Advance(FrameTime());
}

void BulletTrailsSystem::Advance(float seconds) {
    constexpr float briefest = 0.03f; // or one wouldn't see what is shot from close by
    for (const auto& system : _travelingParticles) {
        for (Particle& particle : system->Particles()) {
            Way& way = _ways[particle.Seed % MAX_PARTICLES_COUNT];
            way.Timer += seconds;
            particle.Position = way.Timer < way.TravelTime
                                    ? glm::mix(way.Start, way.Final, way.Timer / way.TravelTime)
                                    : way.Final;
            // Its head is before its middle, and isn't to cover who is hit.
            const float ahead = 0.6f * system->Length * particle.StartSize / _speed;
            // Near its end a particle is aged to 94% of its lifetime, so only the last bit is left
            // to play; max keeps an older one from growing younger. With a travel time of 0.04 and
            // 0.017 ahead, that happens at 0.03 rather than 0.023.
            if (way.Timer >= std::max(way.TravelTime - ahead, std::min(way.TravelTime, briefest)))
                particle.Age = std::max(particle.Age, 0.94f * particle.Lifetime);
        }
        seconds = 0; // the other systems follow the first
    }
}

// ---- swings

void MeleeSwing::Strike(bool isEnemys) {
    constexpr double longest = 0.35; // seconds from a swing's start to its hit
    const double now = MainLoop().Clock.Time;
    // The hit that follows a swing within this time is the same blow and is dropped. The initial
    // -1 lets a blow through even at time 0.
    if (now < _blowTime + longest) return;
    _blowTime = now;
    TryPlay(_sound);
    Sweep(isEnemys);
}

void MeleeSwing::Sweep(bool isEnemys) {
    _startTime = MainLoop().Clock.Time;
    Object().Find<TrailRenderer>()->Overrides.SetColor("_TeamColor", isEnemys ? _enemyColor : _allyColor);
}

void MeleeSwing::OnLateUpdate() {
    const double since = MainLoop().Clock.Time - _startTime;
    // By default the trail is drawn from 0.12 to 0.4 seconds after the start, which leaves out the
    // wind-up.
    Object().Find<TrailRenderer>()->IsEmitting = since > _windUp && since < _over;
}

// ---- the line of a way

void NavigationSystem::Bind(const INavigationProvider& provider) {
    _providers.push_back(&provider);
    Object().SetActive(true);
}

void NavigationSystem::Unbind(const INavigationProvider& provider) {
    std::erase(_providers, &provider);
    Object().SetActive(false);
}

} // namespace Quarvel
