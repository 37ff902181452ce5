/*
 * Drives a hero by a force that follows a curve, upwards in flight or along the ground in a slide.
 * In both, Use calls TakeOff to start the clock in JetpackDynamicData, OnUpdate pushes while
 * TimeRemain runs down, and Land then gives the hero back to the ground. A flight reads the
 * player's input at each step, while a slide keeps the direction it began with. TakeOff and Land
 * must stay paired, as one forces the hero off the ground and the other lifts that.
 */
#include "simulation/movement/jetpack.h"

#include "simulation/abilities/bot_judgement.h"
#include "simulation/abilities/used_ability_system.h"
#include "simulation/basics/controls.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/soaring.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/perks.h"
#include "simulation/hazards/explosions.h"
#include "simulation/heroes/character_movement.h"

namespace Quarvel::Gameplay::Core::Logic {

class JetpackFlyAbilityAuthoring : public AbilityAuthoring {
    JetpackFlyImmutableData _data;
    Curve _jumpCurve;

    void AddComponents(Baker& baker) override {
        // The edited curve is turned into samples before _data goes to the baker; OnUpdate reads
        // only the samples.
        _data.JumpCurve = SampledAnimationCurve(_jumpCurve);
        baker.Add(_data);
        baker.Add<JetpackDynamicData>();
        AddJudgement(baker, {.Reach = LongestLeap});
    }

    FIELDS(JetpackFlyAbilityAuthoring, FIELD_AS(_data.JumpDirection, "_jumpDirection"),
           FIELD_AS(_data.JumpForce, "_jumpForce"), FIELD_AS(_data.JumpTime, "_jumpForceDuration"),
           FIELD_AS(_data.HorizontalForceDependsOnMovementVelocity,
                    "_horizontalForceDependsOnMovementVelocity"),
           _jumpCurve, FIELD_AS(_data.ControlsLossDuration, "_controlsLossDuration"));
};
REGISTER_CONTENT(JetpackFlyAbilityAuthoring);

class JetpackSlideAbilityAuthoring : public AbilityAuthoring {
    JetpackSlideImmutableData _data;
    Curve _slideCurve;

    void AddComponents(Baker& baker) override {
        _data.SlideCurve = SampledAnimationCurve(_slideCurve);
        baker.Add(_data);
        baker.Add<JetpackDynamicData>();
        AddJudgement(baker, {.Reach = LongestLeap});
    }

    FIELDS(JetpackSlideAbilityAuthoring, FIELD_AS(_data.SlideForce, "_slideForce"),
           FIELD_AS(_data.SlideDuration, "_slideDuration"), _slideCurve,
           FIELD_AS(_data.StartSlideJump, "_startSlideJump"),
           FIELD_AS(_data.ControlsLossDuration, "_controlsLossDuration"));
};
REGISTER_CONTENT(JetpackSlideAbilityAuthoring);

// Only the strength is scaled. JumpTime stays, so the hero is pushed harder but no longer.
PERK_SCALES(JetpackJumpForce, JetpackFlyImmutableData, JumpForce);
PERK_SCALES(JetpackSlideForce, JetpackSlideImmutableData, SlideForce);

namespace {

void TakeOff(const EntityManager& entities, Entity hero, JetpackDynamicData& state, float duration,
             float controlsLossDuration) {
    // Used again on the way, it lasts longer, but still ends only once.
    if (!state.IsActive) SoaringUtils::SetForceUngrounded(entities.Get<SoaringDynamicData>(hero), true);
    // The clock starts again in full and isn't added to: with 0.4 of 1 second left, it's 1 second
    // again. The assignment also clears Direction, so a slide must set its own after this call.
    state = {.IsActive = true, .TimeRemain = duration};
    CharacterMovementAspect(entities, hero).BlockMovement(controlsLossDuration);
}

// Mass counts. A force of 600 over a step of 0.02 seconds is an impulse of 12, which with an
// InverseMass of 0.0125 adds 0.15 to the velocity. An InverseMass of 0 means no push.
void Push(const EntityManager& entities, Entity hero, const glm::vec3& impulse) {
    entities.Get<PhysicsVelocity>(hero).Linear += impulse * entities.Get<PhysicsMass>(hero).InverseMass;
}

// Call it only for an active jetpack, as both OnUpdate methods do, so that each TakeOff is undone
// once.
void Land(const EntityManager& entities, Entity hero, JetpackDynamicData& state) {
    state.IsActive = false;
    SoaringUtils::SetForceUngrounded(entities.Get<SoaringDynamicData>(hero), false);
}

/// Where the player wants to go: x to the hero's right, y ahead.
glm::vec2 GetInput(const EntityManager& entities, Entity hero) {
    auto* controls = entities.Find<ControlledHeroData>(hero);
    // Without controls the input is zero, which each jetpack then treats like a player who wants
    // nothing.
    return controls ? controls->InputData.Movement : glm::vec2(0);
}
// The result is as long as the input, so half an input gives half the push. It turns with the
// hero's rotation at the moment of the call.
glm::vec3 ToWorld(const EntityManager& entities, Entity hero, const glm::vec2& input) {
    return QuarTransformAspect(entities, hero).WorldRotation() * glm::vec3(input.x, 0, input.y);
}

} // namespace

/// Up, and wherever the player wants to go at each moment.
class JetpackFlyAbilitySystem : public UsedAbilitySystem<JetpackFlyImmutableData, JetpackDynamicData> {
    bool CanUse(Entity, Entity, EAbilityUsagePhase phase) override {
        return phase == EAbilityUsagePhase::None;
    }

    void Use(Entity ability, Entity hero) override {
        auto& settings = Entities().Get<JetpackFlyImmutableData>(ability);
        TakeOff(Entities(), hero, Entities().Get<JetpackDynamicData>(ability), settings.JumpTime,
                settings.ControlsLossDuration);
        float& rise = Entities().Get<PhysicsVelocity>(hero).Linear.y;
        // A fall is stopped first, so the push isn't spent on braking: -8 becomes 0, while a rise
        // of 3 is kept.
        rise = std::max(rise, 0.0f);
        ExplosionUtils::TryExplodeAtHero(Entities(), ability, hero);
        CreateCommandBuffer().Add<AbilityActivatedTag>(ability);
    }

    void OnUpdate() override {
        UsedAbilitySystem::OnUpdate();
        // Also those that have left play meanwhile: their heroes must come down.
        for (auto [ability, settings, state, owner] :
             Entities()
                 .Each<const JetpackFlyImmutableData, JetpackDynamicData,
                       const OwnerCharacterImmutableData>()) {
            if (!state.IsActive) continue;
            // Zero still counts as flying, so the hero lands in a later update, once the time is
            // below 0.
            if (state.TimeRemain >= 0) {
                // Runs from 0 to 1: with a JumpTime of 2 and 0.5 seconds left it's 0.75. JumpTime
                // must be above 0, as it divides here.
                float progress = (settings.JumpTime - state.TimeRemain) / settings.JumpTime;
                float force = settings.JumpForce * settings.JumpCurve.Evaluate(progress);
                Push(Entities(), owner.Entity, GetDirection(settings, owner.Entity) * force * DeltaTime());
                state.TimeRemain -= DeltaTime();
            } else {
                Land(Entities(), owner.Entity, state);
                EndUse(ability);
            }
        }
    }

    // Adds a part straight up in the world and a part along the input as the hero stands. With a
    // JumpDirection of (0, 1, 0.5), full input ahead and a level hero, the push goes 1 up and 0.5
    // ahead. In the mode without dependence the strength of the input is dropped: (0.3, -0.5)
    // becomes (1, -1).
    glm::vec3 GetDirection(const JetpackFlyImmutableData& settings, Entity hero) const {
        glm::vec2 input = GetInput(Entities(), hero);
        // Then he flies ahead when the player wants nothing.
        if (!settings.HorizontalForceDependsOnMovementVelocity)
            input = {glm::sign(input.x), input.y >= 0 ? 1 : -1};
        return settings.JumpDirection.y * Math::Up +
               settings.JumpDirection.z * ToWorld(Entities(), hero, input);
    }
};
REGISTER_SYSTEM(JetpackFlyAbilitySystem);

/// Along the ground, to where the player wanted to go when it began; ahead when he wanted nothing.
class JetpackSlideAbilitySystem : public UsedAbilitySystem<JetpackSlideImmutableData, JetpackDynamicData> {
    bool CanUse(Entity, Entity, EAbilityUsagePhase phase) override {
        return phase == EAbilityUsagePhase::None;
    }

    void Use(Entity ability, Entity hero) override {
        auto& settings = Entities().Get<JetpackSlideImmutableData>(ability);
        auto& state = Entities().Get<JetpackDynamicData>(ability);
        TakeOff(Entities(), hero, state, settings.SlideDuration, settings.ControlsLossDuration);
        glm::vec2 input = GetInput(Entities(), hero);
        // Set after TakeOff, which has just cleared it. The direction is in world space, so
        // turning the hero later doesn't bend the slide.
        state.Direction = ToWorld(Entities(), hero, input == glm::vec2(0) ? glm::vec2(0, 1) : input);
        CreateCommandBuffer().Add<AbilityActivatedTag>(ability);
    }

    void OnUpdate() override {
        UsedAbilitySystem::OnUpdate();
        for (auto [ability, settings, state, owner] :
             Entities()
                 .Each<const JetpackSlideImmutableData, JetpackDynamicData,
                       const OwnerCharacterImmutableData>()) {
            if (!state.IsActive) continue;
            // With a duration of 0.5 and steps of 0.2 seconds, the pushes come at progress 0, 0.4
            // and 0.8. SlideDuration must be above 0.
            float progress = (settings.SlideDuration - state.TimeRemain) / settings.SlideDuration;
            float force = settings.SlideForce * settings.SlideCurve.Evaluate(progress);
            Push(Entities(), owner.Entity, state.Direction * force * DeltaTime());
            state.TimeRemain -= DeltaTime();
            // Unlike a flight, a slide lands in the same update that uses up its time.
            if (state.TimeRemain > 0) continue;
            Land(Entities(), owner.Entity, state);
            EndUse(ability);
        }
    }
};
REGISTER_SYSTEM(JetpackSlideAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
