/*
 * Plays, ages and emits particles. Each late update hands the frame's time to Advance, which cuts
 * it into short steps; a step moves the particles, removes the old ones and then emits what is
 * due. Play and Stop mostly set state that the next step reads, so particles outlive a plain Stop.
 * A system that neither emits nor has particles rests, and Play or Emit must wake it.
 */
#include "engine/rendering/effects/particle_system.h"

#include "engine/math/rotation.h"
#include "engine/scenes/scene_loop.h"
#include "engine/time/frame_loop.h"

namespace Engine {

REGISTER_CONTENT(ParticleSystem);

namespace {

constexpr float LongestStep = 0.05f;
constexpr int MostStepsAFrame = 24;
/// A way longer than this within one step is a jump, which leaves no particles behind.
constexpr float LongestTrailedWay = 4;

} // namespace

// ---- playing

void ParticleSystem::ForEach(WithChildren children, FunctionRef<void(ParticleSystem&)> call) const {
    if (children == WithChildren::No) return call(const_cast<ParticleSystem&>(*this));
    auto visit = [&](auto& self, const SceneObject& object) -> void {
        // Objects without a system are passed through, so systems further down are still reached.
        if (auto* system = object.Find<ParticleSystem>()) call(*system);
        for (const auto& child : object.Children())
            self(self, *child);
    };
    visit(visit, Object());
}

void ParticleSystem::Play(WithChildren children) {
    ForEach(children, [](ParticleSystem& system) {
        // An inactive object isn't marked as emitting, and a system that already emits is left
        // alone: a second Play doesn't repeat its burst.
        if (!system.Object().IsActive() || std::exchange(system._isEmitting, true)) return;
        SceneLoop::Get().WakeUp(system.Object());
        system._isBurstDue = true;
        // Time runs from minus the delay, and nothing is emitted below 0.
        system._time = -system.Delay;
        system._owed = 0;
        // Otherwise the way the object went while it was stopped would be filled with particles.
        system._lastPosition.reset();
    });
}

void ParticleSystem::Restart(WithChildren children) {
    ForEach(children, [](ParticleSystem& system) {
        // Play ignores a system that still emits, so it is stopped first. Particles in the world
        // may live out their time where they are; the others are cleared.
        system.Stop(WithChildren::No,
                    system.IsWorldSpace ? StopBehavior::StopEmitting : StopBehavior::StopEmittingAndClear);
    });
    Play(children);
}

void ParticleSystem::Stop(WithChildren children, StopBehavior behavior) {
    ForEach(children, [&](ParticleSystem& system) {
        system._isEmitting = false;
        if (behavior == StopBehavior::StopEmittingAndClear) system._particles.clear();
    });
}

void ParticleSystem::Clear(WithChildren children) {
    ForEach(children, [](ParticleSystem& system) { system._particles.clear(); });
}

bool ParticleSystem::IsPlaying(WithChildren children) const {
    auto plays = [](const ParticleSystem& system) {
        return system._isEmitting || !system._particles.empty();
    };
    auto anyPlays = [&](auto& self, const SceneObject& object) -> bool {
        const auto* system = object.Find<ParticleSystem>();
        return (system && plays(*system)) ||
               std::ranges::any_of(object.Children(), [&](const auto& child) { return self(self, *child); });
    };
    return children == WithChildren::Yes ? anyPlays(anyPlays, Object()) : plays(*this);
}

void ParticleSystem::OnEnable() {
    Renderer::OnEnable();
    if (!std::exchange(_isOnlyHidden, false) && PlaysOnCreate) Play(WithChildren::No);
}

void ParticleSystem::OnDisable() {
    // If the component itself was switched off, its particles wait and OnEnable goes on with them.
    // If it is still enabled, its object went inactive, and all is cleared.
    _isOnlyHidden = !IsEnabled();
    if (!_isOnlyHidden) Stop(WithChildren::No, StopBehavior::StopEmittingAndClear);
}

// ---- time

void ParticleSystem::OnLateUpdate() {
    if (IsPlaying(WithChildren::No)) return Advance(FrameTime() * SimulationSpeed);
    // Place makes a new mesh when there is none.
    _mesh = nullptr; // hundreds of effects wait for their next use
    SceneLoop::Get().Rest(*this);
}

void ParticleSystem::Advance(float seconds) {
    // Written this way round, the test also turns away a time that is not a number.
    if ((!_isEmitting && _particles.empty()) || !(seconds > 0)) return;
    // Of a longer time nothing could be seen any more.
    seconds = std::min(seconds, Delay + Duration + 2 * Lifetime.Max + LongestStep);
    // 0.12 seconds become 3 steps of 0.04. Beyond 24 * 0.05 = 1.2 seconds the steps grow longer
    // instead of more.
    const int steps = std::min(int(std::ceil(seconds / LongestStep)), MostStepsAFrame);
    for (int i = 0; i < steps; i++)
        Step(seconds / float(steps));
}

void ParticleSystem::Step(float seconds) {
    // Particles that aren't in the world live in the object's space, so the world's down is turned
    // into that.
    const glm::vec3 down =
        Gravity == 0 || IsWorldSpace ? -Math::Up : glm::inverse(Object().Rotation()) * -Math::Up;
    const glm::vec3 center = Orbit != 0 && IsWorldSpace ? Object().Position() : glm::vec3(0);
    const glm::quat orbit = glm::angleAxis(glm::radians(Orbit * seconds), Math::Up);
    // An exponential, so that two steps of 0.05 slow a particle as much as one of 0.1.
    const float kept = std::exp(-Drag * seconds);
    for (Particle& particle : _particles) {
        particle.Age += seconds;
        particle.Angle += particle.Spin * seconds;
        particle.Position += particle.Velocity * seconds;
        particle.Velocity = particle.Velocity * kept + down * (Gravity * seconds);
        if (Orbit == 0) continue;
        particle.Position = center + orbit * (particle.Position - center);
        particle.Velocity = orbit * particle.Velocity;
    }
    // Before emitting, so that the dead make room under MaxParticles and new particles start at
    // age 0.
    std::erase_if(_particles, [](const Particle& particle) { return particle.Age >= particle.Lifetime; });
    if (_isEmitting) EmitWhatIsDue(seconds);
}

void ParticleSystem::EmitWhatIsDue(float seconds) {
    _time += seconds;
    if (_time < 0) return;
    // Rounded up, so a small Prominence still leaves something: a Burst of 3 at 0.5 gives 2.
    if (std::exchange(_isBurstDue, false)) Emit(int(std::ceil(float(Burst) * Prominence)));

    const glm::vec3 position = Object().Position();
    glm::vec3 wayBack = _lastPosition.value_or(position) - position;
    if (glm::length(wayBack) > LongestTrailedWay) wayBack = {};
    _lastPosition = position;
    // What lies past the end isn't paid for: with a Duration of 1, a step of 0.05 that ends at
    // 1.03 counts as 0.02.
    const float beyondEnd = Loops ? 0 : std::max(_time - Duration, 0.f);
    _owed += Prominence * (Rate * std::max(seconds - beyondEnd, 0.f) + RatePerMetre * glm::length(wayBack));
    const int due = int(std::min(_owed, float(MaxParticles)));
    // The fraction is carried over: 1.5 owed emits 1 and leaves 0.5. Whole particles beyond the
    // maximum are dropped, so no backlog builds up.
    _owed -= std::floor(_owed);
    const std::size_t first = _particles.size();
    Emit(due);
    // Spreads the new particles along the way since the last step. Four of them start at 3/4, 1/2,
    // 1/4 and 0 of the way back. The burst lies before `first` and stays put.
    for (std::size_t i = first; IsWorldSpace && i < _particles.size(); i++)
        _particles[i].Position += wayBack * (float(_particles.size() - 1 - i) / float(due));

    if (_time < Duration) return;
    _isEmitting = Loops;
    // A loop without a duration would otherwise burst in every step.
    _isBurstDue = Loops && Duration > 0;
    _time = Duration > 0 ? std::fmod(_time, Duration) : 0;
}

// ---- new particles

Ray ParticleSystem::ChooseStart() {
    auto around = [&] {
        const float angle = Chance() * glm::two_pi<float>();
        return glm::vec2(std::cos(angle), std::sin(angle));
    };
    // Evenly over the cap of a sphere around +z.
    auto within = [&](float degrees) {
        // Equal heights of a sphere have equal areas, so an even choice of z is even over the cap.
        const float z = glm::mix(1.f, std::cos(glm::radians(degrees)), Chance());
        return glm::vec3(around() * std::sqrt(std::max(1 - z * z, 0.f)), z);
    };
    auto upright = [](glm::vec3 forward) { return glm::vec3(forward.x, forward.z, forward.y); };
    auto inCircle = [&] {
        const glm::vec2 way = around();
        // The root keeps the disc evenly filled, as half the radius holds only a quarter of the
        // area. The cube root below does the same for a ball.
        return glm::vec3(way * Radius * std::sqrt(Chance()), 0);
    };
    // Places take precedence over From. Chance must stay below 1, or the index would pass the end.
    if (!Places.empty()) return {Places[std::size_t(Chance() * float(Places.size()))], Math::Up};
    switch (From) {
    case ParticleSource::Disc:
        return {upright(inCircle()), upright(within(Spread))};
    case ParticleSource::Cone:
        return {inCircle(), within(Spread)};
    case ParticleSource::Box:
        return {(glm::vec3{Chance(), Chance(), Chance()} - 0.5f) * Box, within(Spread)};
    case ParticleSource::Ring: {
        const glm::vec3 way = upright({around(), 0});
        return {way * Radius, way};
    }
    default: {
        const glm::vec3 way = upright(within(From == ParticleSource::Dome ? 90 : 180));
        return {way * Radius * (From == ParticleSource::Shell ? 1 : std::cbrt(Chance())), way};
    }
    }
}

void ParticleSystem::Emit(int count, const EmitParams& params) {
    count = std::min(count, MaxParticles - static_cast<int>(_particles.size()));
    if (count <= 0) return;
    if (_particles.empty()) SceneLoop::Get().WakeUp(Object());
    // Starts are chosen in the object's space and brought into the world here if particles live
    // there. Values in params are taken as they are, already in the particles' space.
    const glm::mat4 space = IsWorldSpace ? Object().WorldMatrix() : glm::mat4(1);
    for (int i = 0; i < count; i++) {
        const Ray start = ChooseStart();
        _particles.push_back({
            .Position = params.Position.value_or(space * glm::vec4(start.Origin, 1)),
            .Velocity = params.Velocity.value_or(space * glm::vec4(start.Direction * Speed.At(Chance()), 0)),
            .StartColor = params.StartColor.value_or(StartColor.Evaluate(Chance(), Chance())),
            .StartSize = StartSize.At(Chance()) * glm::length(space[0]) * Prominence,
            .Angle = Angle.At(Chance()),
            .Spin = Spin.At(Chance()),
            .Lifetime = Lifetime.At(Chance()) * Prominence,
            .Seed = params.Seed.value_or(_random.NextState()),
            .IsOfOtherSide = params.IsOfOtherSide,
        });
        // Done afterwards, so that a colour from params fades as well.
        _particles.back().StartColor.A *= Prominence;
    }
}

} // namespace Engine
