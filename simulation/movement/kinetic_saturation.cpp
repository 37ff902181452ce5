/*
 * Charges loose objects, which then hop and fly at whoever comes near. One system gathers
 * candidates into the ability's target buffer, the next puts the first acceptable one into
 * KineticSaturationDynamicData. On use, a free charge is tied to that object by
 * TransformPairingData and gets a fresh copy of the settings. The last system runs the charge's
 * timers down until the throw, the end of its duration or the loss of the object.
 * KineticSaturationIgnoreTag marks an object as charged: it is set on use, checked by the choice
 * and removed when the charge leaves.
 */
#include "simulation/movement/kinetic_saturation.h"

#include "foundation/characters/weapon.h"
#include "simulation/abilities/consumables.h"
#include "simulation/abilities/target_selection.h"
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/abilities/used_ability_system.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/health.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/component_authoring.h"
#include "simulation/physics/collision_filter_preset.h"
#include "simulation/shared/detection_trigger_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class KineticSaturationAbilityAuthoring : public BakedAuthoring, public ITargetedAbility {
    KineticSaturationAbilityData _saturationData;
    Ref<CollisionFilterPreset> _grabVisibilityFilter; ///< the cone has its own
    Ref<CollisionFilterPreset> _grabCollisionFilter;  ///< the ability can't do without

    void AddComponents(Baker& baker) override {
        KineticSaturationAbilityData data = _saturationData;
        // The collision filter isn't among the FIELDS of the data, so it comes from the preset,
        // which has to be assigned, as it is dereferenced here.
        data.GrabCollisionFilter = _grabCollisionFilter->Settings.ToCollisionFilter();
        baker.Add(data);
        baker.Add<KineticSaturationDynamicData>();
    }

    FIELDS(KineticSaturationAbilityAuthoring, _saturationData, _grabVisibilityFilter, _grabCollisionFilter);
};
REGISTER_CONTENT(KineticSaturationAbilityAuthoring);

/// On the charge. The ability fills it in.
class KineticSaturationConsumableAuthoring
    : public MarkerAuthoring<Placement::Dynamic, KineticSaturationConsumableData> {};
REGISTER_CONTENT(KineticSaturationConsumableAuthoring);

// Passes over abilities that are activated or have a use request, so their list isn't rebuilt in
// the middle of a use. It matches by KineticSaturationDynamicData, which pulls carry too, so a
// change to the filter options reaches them as well.
class KineticSaturationSelectionSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        TargetSelectionUtils::Select(Entities(),
                                     Entities()
                                         .Each<With<Buffer<TargetWithDistance>, OwnerCharacterImmutableData,
                                                    ActiveAbilityData, KineticSaturationDynamicData>,
                                               Without<AbilityActivatedTag, AbilityUseRequest>>(),
                                     TelekinesisUtils::LooseObjects(Entities()),
                                     {FilterOptions::IgnoreDisabledEntities |
                                      FilterOptions::CheckLineOfSight | FilterOptions::OnlyMovable});
    }
};
REGISTER_SYSTEM(KineticSaturationSelectionSystem);

/// Decides on the best of them that isn't charged yet.
class KineticSaturationObjectSelectionSystem : public QuarvelSystemBase {
    void OnCreate() override {
        RequireForUpdate<With<ActiveAbilityData, KineticSaturationDynamicData>,
                         Without<AbilityActivatedTag>>();
    }

    void OnUpdate() override {
        for (auto [ability, cooldown, targets, choice, restriction] :
             Entities()
                 .Each<const AbilityCooldownData, const Buffer<TargetWithDistance>,
                       KineticSaturationDynamicData, AbilityUsageRestrictionData,
                       With<ActiveAbilityData>>()) {
            // The old choice is dropped before the checks, so an ability on cooldown has none and
            // CanUse refuses it. The restriction is lifted as well, since it is about missing
            // targets and not about the cooldown.
            choice.TargetEntity = {};
            restriction.NoValidTargets = false;
            if (cooldown.IsActive) continue;
            auto found =
                std::find_if(targets.begin(), targets.end(),
                             [this](const TargetWithDistance& target) { return CanBeChosen(target.Target); });
            restriction.NoValidTargets = found == targets.end();
            if (found != targets.end()) choice.TargetEntity = found->Target;
        }
    }

    bool CanBeChosen(Entity object) const {
        // The buffer may be older than this step and name an entity that is gone, so Exists comes
        // before the other two look at it.
        return Entities().Exists(object) && !Entities().Has<KineticSaturationIgnoreTag>(object) &&
               !HpDataUtils::IsDead(Entities(), object);
    }
};
REGISTER_SYSTEM(KineticSaturationObjectSelectionSystem);

/// Puts charges on objects.
class KineticSaturationApplySystem
    : public UsedAbilitySystem<KineticSaturationAbilityData, KineticSaturationDynamicData,
                               ConsumableEntitiesData> {
    bool CanUse(Entity ability, Entity, EAbilityUsagePhase phase) override {
        return phase != EAbilityUsagePhase::End &&
               Entities().Get<KineticSaturationDynamicData>(ability).TargetEntity;
    }

    void Use(Entity ability, Entity) override {
        Entity charge =
            ConsumableUtils::GetNextFreeConsumable(Entities().Get<ConsumableEntitiesData>(ability));
        // With no free charge the use does nothing, and the object stays unmarked and can be
        // chosen again.
        if (!charge) return;
        Entity object = Entities().Get<KineticSaturationDynamicData>(ability).TargetEntity;
        PlaceConsumable(charge, object);

        // The charge may still be on another object. It must leave that one at once, or it would go on there
        // in this step.
        CommandBuffer& commands = CreateCommandBuffer();
        if (auto* pairing = Entities().Find<TransformPairingData>(charge)) {
            commands.Remove<KineticSaturationIgnoreTag>(pairing->TargetToFollow);
            pairing->TargetToFollow = object;
            TryChangeDetectorActiveState(charge, false, false);
        } else {
            commands.Add(charge, TransformPairingData{object});
        }
        // From now on the choice passes over this object, so that it doesn't get a second charge
        // while it has this one.
        commands.Add<KineticSaturationIgnoreTag>(object);
        auto& settings = Entities().Get<KineticSaturationAbilityData>(ability);
        // Assigning the whole component also resets the fields that aren't listed: IsTriggered,
        // IsJumped, Target, ThrowDelay and TargetPosition. A charge can be used again, and with
        // IsTriggered left over it would go off as soon as it wakes, with nobody near.
        Entities().Get<KineticSaturationConsumableData>(charge) = {
            .ThrowVelocity = settings.ThrowVelocity,
            .DetectionRadius = settings.ThrowRadius,
            .Duration = settings.SaturationDuration,
            .ActivationTime = settings.SaturationActivationTime,
            .JumpDelay = settings.JumpDelay,
            .MaxTrowDelay = settings.MaxThrowDelay,
            .MaxVelocityForJump = settings.MaxVelocityForJump,
            .JumpVelocity = settings.JumpVelocity};
    }

    void PlaceConsumable(Entity charge, Entity object) {
        QuarTransformAspect from(Entities(), object), to(Entities(), charge);
        to.SetWorldPosition(from.WorldPosition());
        to.SetWorldRotation(from.WorldRotation());
        ConsumableUtils::TrySetConsumableTrigger(Entities(), charge, EConsumableTrigger::Launch);
        ConsumableUtils::TrySetConsumableState(Entities(), charge, EConsumableState::Active);
        MarkTeleporting(charge);
        SetEntityEnabled(charge, true);
    }
};
REGISTER_SYSTEM(KineticSaturationApplySystem);

/// A charge waits for somebody to come near. Then its object hops, and flies at him.
class KineticSaturationConsumableSystem : public AbilitySystemBase {
    static constexpr float Gravity = 9.8f;

    void OnUpdate() override {
        for (auto [charge, pairing, state, data] :
             Entities()
                 .Each<const TransformPairingData, ConsumableDynamicData, KineticSaturationConsumableData,
                       With<DetectorEntityData, OwnerCharacterImmutableData, MasterEntityData>>()) {
            Entity object = pairing.TargetToFollow;
            if (!IsUsable(object)) {
                DisableSaturationConsumable(charge, object);
                continue;
            }
            // The duration starts only when the activation time is over: with 0.5 and 5 seconds,
            // the charge sleeps for 0.5 and then waits for up to 5 more.
            data.ActivationTime -= DeltaTime();
            if (data.ActivationTime > 0) continue;

            state.CurrentState = EConsumableState::Active;
            // Switched on only here, so that nobody is noticed while the charge sleeps.
            if (!IsEntityEnabled(Entities().Get<DetectorEntityData>(charge).Entity))
                TryActivateDetector(charge, data.DetectionRadius, true);
            data.Duration -= DeltaTime();
            if (data.Duration <= 0)
                DisableSaturationConsumable(charge, object);
            else if (Detect(charge, data))
                Attack(charge, object, data);
        }
    }

    /// A gem that flies to its hero is no body any more.
    bool IsUsable(Entity object) const {
        return IsEntityEnabled(object) && Entities().Has<PhysicsVelocity>(object) &&
               !HpDataUtils::IsDead(Entities(), object);
    }

    /// Whether somebody has come. He who leaves again is only remembered.
    bool Detect(Entity charge, KineticSaturationConsumableData& data) {
        // Before the trigger, the first stimulus that may spring the trap becomes the target, and
        // nobody replaces him later. Afterwards the result is true in each step, even when he has
        // left, because Attack has to be called until its delays have run out.
        Entity detector = Entities().Get<DetectorEntityData>(charge).Entity;
        auto* stimuli = Entities().Find<Buffer<DetectionTriggerStimulus>>(detector);
        if (!data.IsTriggered) {
            if (!Entities().IsEnabled<DetectionTriggerActivationRequest>(detector) || !stimuli) return false;
            auto first = std::ranges::find_if(*stimuli, [this](const DetectionTriggerStimulus& stimulus) {
                return AimTargetUtils::MaySpringTrap(Entities(), stimulus.Entity);
            });
            if (first == stimuli->end()) return false;
            ConsumableUtils::TrySetConsumableTrigger(Entities(), charge, EConsumableTrigger::Trigger);
            data.Target = first->Entity;
            data.IsTriggered = true;
        } else if (!stimuli || std::none_of(stimuli->begin(), stimuli->end(),
                                            [&](auto& stimulus) { return stimulus.Entity == data.Target; })) {
            // Once cleared, he isn't followed again if he returns, and TargetPosition stops
            // changing.
            data.Target = {};
        }
        if (data.Target) data.TargetPosition = PositionOf(data.Target);
        return true;
    }

    void Attack(Entity charge, Entity object, KineticSaturationConsumableData& data) {
        // Called once a step from the first detection on. The delays run one after the other: the
        // jump delay, the jump, the throw delay, which starts a step later, and then the throw.
        data.JumpDelay -= DeltaTime();
        // The charge mustn't expire while it waits to jump. With 0.1 s of duration and 0.5 s of
        // delay left, the duration becomes 0.6 s. Both shrink at the same rate from then on, so
        // this isn't added twice.
        if (data.Duration < data.JumpDelay) data.Duration += data.JumpDelay;
        if (data.JumpDelay > 0) return;
        if (!data.IsJumped) return Jump(charge, object, data);

        data.ThrowDelay -= DeltaTime();
        if (data.ThrowDelay > 0) return;
        glm::vec3 way = data.TargetPosition - PositionOf(object);
        // Replaces the velocity instead of adding to it, so what is left of the jump doesn't bend
        // the throw.
        Entities().Get<PhysicsVelocity>(object).Linear = MathUtils::Normalize(way) * data.ThrowVelocity;
        DisableSaturationConsumable(charge, object);
    }

    void Jump(Entity charge, Entity object, KineticSaturationConsumableData& data) {
        AffectionUtils::TryRefreshAffectionData(
            Entities(), Entities().Get<OwnerCharacterImmutableData>(charge).Entity,
            Entities().Get<MasterEntityData>(charge).Entity, object, World().Time.ElapsedTime);
        data.IsJumped = true;
        data.ThrowDelay = 0;
        glm::vec3& velocity = Entities().Get<PhysicsVelocity>(object).Linear;
        // ThrowDelay stays 0 here, so an object at 4 m/s with a limit of 3 is thrown in the next
        // step.
        if (glm::length(velocity) >= data.MaxVelocityForJump) return;
        // Sideways motion is dropped, so the object goes straight up.
        velocity = {0, data.JumpVelocity, 0};
        // The throw comes at the top of the jump, after velocity / gravity: 4.9 m/s give 0.5 s,
        // unless MaxTrowDelay is shorter.
        data.ThrowDelay = std::min(data.JumpVelocity / Gravity, data.MaxTrowDelay);
        if (data.Duration < data.ThrowDelay) data.Duration += data.ThrowDelay;
    }

    void DisableSaturationConsumable(Entity charge, Entity object) {
        CommandBuffer& commands = CreateCommandBuffer();
        // The loss of the object, the end of the duration and the throw all lead here, so the mark
        // doesn't outlive the charge.
        commands.Remove<KineticSaturationIgnoreTag>(object);
        // Else its next use would take the mark from this object again, which may have another charge by
        // then.
        commands.Remove<TransformPairingData>(charge);
        TryChangeDetectorActiveState(charge, false, false);
        commands.Remove<ConsumablePlacementDynamicData>(charge);
        TakeAway(charge);
    }
};
REGISTER_SYSTEM(KineticSaturationConsumableSystem);

} // namespace Quarvel::Gameplay::Core::Logic
