/*
 * Lets a hero put down a pad that throws up the bodies touching it. JumpPadAbilitySystem takes the
 * pad from the ability's pool, places it and starts two timers. JumpPadSystem runs these timers
 * down, removes pads whose time is over and then handles the touches. The timers and settings lie
 * on the ability, not on the pad, so everything about a pad is looked up through its
 * MasterEntityData.
 */
#include "simulation/movement/jump_pad.h"

#include "simulation/abilities/ability_execution.h"
#include "simulation/abilities/bot_judgement.h"
#include "simulation/abilities/consumables.h"
#include "simulation/abilities/used_ability_system.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/math_utils.h"
#include "simulation/combat/affection.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/framework/perks.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/physics/collision_filter_preset.h"
#include "simulation/physics/sticky.h"
#include "simulation/physics/touches.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/ragdoll_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class JumpPadAbilityAuthoring : public AbilityAuthoring {
    JumpPadAbilityData _data{.MaximumDeployDistance = 10,
                             .IterativeDistanceIncrement = 1,
                             .UngroundTime = 0.3f,
                             .JumpPadColliderRadius = 1};
    Ref<CollisionFilterPreset> GroundFilterPreset; ///< without one, everything is ground

    void AddComponents(Baker& baker) override {
        // Worked out before _data goes to the baker, as the ability uses only the finished filter.
        _data.GroundFilter = CollisionFilterUtils::ToCollisionFilterOrDefault(GroundFilterPreset);
        baker.Add(_data);
        AddJudgement(baker, {.Reach = LongestLeap});
    }

    FIELDS(JumpPadAbilityAuthoring, FIELD_AS(_data.Distance, "Distance"),
           FIELD_AS(_data.MaximumDeployDistance, "MaximumDeployDistance"),
           FIELD_AS(_data.IterativeDistanceIncrement, "IterativeDistanceIncrement"),
           FIELD_AS(_data.JumpForce, "JumpForce"), FIELD_AS(_data.UngroundTime, "UngroundTime"),
           GroundFilterPreset, FIELD_AS(_data.DeploymentTime, "DeploymentTime"),
           FIELD_AS(_data.Lifetime, "Lifetime"),
           FIELD_AS(_data.JumpControlsLossDuration, "_jumpControlsLossDuration"),
           FIELD_AS(_data.JumpPadColliderRadius, "_jumpPadColliderRadius"));
};
REGISTER_CONTENT(JumpPadAbilityAuthoring);

PERK_SCALES(JumpPadForce, JumpPadAbilityData, JumpForce);
// The radius sets both the size asked for in PutDown and the pad's Scale, so the two grow
// together.
PERK_SCALES(JumpPadColliderRadius, JumpPadAbilityData, JumpPadColliderRadius);

class JumpPadAbilityInitializationSystem : public QuarvelInitializationSystemBase {
    void Initialize() override {
        // Disabled abilities get their timers too, so they have them when they come into play. The
        // list is made first because adding a component while walking the entities would change
        // what is being walked.
        for (Entity ability : Entities().Each<With<JumpPadAbilityTag>, IncludeDisabled>().ToList())
            Entities().Add<JumpPadAbilityDynamicData>(ability);
    }
};
REGISTER_SYSTEM(JumpPadAbilityInitializationSystem);

/// Puts the ability's pad down before the hero, wherever it has stood until now.
class JumpPadAbilitySystem : public UsedAbilitySystem<JumpPadAbilityTag, JumpPadAbilityData,
                                                      JumpPadAbilityDynamicData, ConsumableEntitiesData> {
    void Use(Entity ability, Entity hero) override {
        // Buffs come before the pool is looked at, so they apply even when there's no pad to
        // place.
        ApplyBuffs(ability, hero);
        auto& pool = Entities().Get<ConsumableEntitiesData>(ability).Entities;
        if (pool.empty()) return;
        auto& settings = Entities().Get<JumpPadAbilityData>(ability);
        // Both timers start afresh with each use. A pad that was already unfolded must unfold
        // again at its new place.
        Entities().Get<JumpPadAbilityDynamicData>(ability) = {settings.DeploymentTime, settings.Lifetime};
        // It takes the first pad of the pool each time, which is why an ability has one pad
        // standing at most. The size is the full width: a radius of 1.5 asks for 3 in each
        // direction.
        PutDown(pool[0],
                {.Distance = settings.Distance,
                 .MaximumDeployDistance = settings.MaximumDeployDistance,
                 .IterativeDistanceIncrement = settings.IterativeDistanceIncrement,
                 .GroundFilter = settings.GroundFilter,
                 .UseSurfaceNormal = true},
                glm::vec3(2 * settings.JumpPadColliderRadius), hero);
        Entities().Get<LocalTransform>(pool[0]).Scale = settings.JumpPadColliderRadius;
    }
};
REGISTER_SYSTEM(JumpPadAbilitySystem);

/// Pads unfold, throw up whoever touches them, and go when their time is over.
class JumpPadSystem : public AbilitySystemBase {
    void OnUpdate() override {
        for (auto [pad, master] :
             Entities().Each<const MasterEntityData, With<JumpPadConsumableTag, EnabledStateTag>>()) {
            auto* time = Entities().Find<JumpPadAbilityDynamicData>(master.Entity);
            if (!time) continue;
            time->RemainDeploymentTime -= DeltaTime();
            // The lifetime starts only when the pad has unfolded. With 0.5 seconds to unfold and a
            // lifetime of 10, it goes after about 10.5 seconds.
            if (time->RemainDeploymentTime > 0) continue;
            time->RemainLifetime -= DeltaTime();
            if (time->RemainLifetime < 0) TakeAway(pad);
        }
        // Touches come after the timers, so a pad whose time has just run out throws nobody any
        // more, and one that has just unfolded works at once.
        for (auto [pad, body] : TouchesOf<JumpPadConsumableTag>(Entities()))
            TryThrowUp(pad, body);
    }

    void TryThrowUp(Entity pad, Entity body) {
        // Bodies that stick to something, can't move or are marked to be ignored are passed over
        // quietly, before the search for data that may log an error.
        if (Entities().IsEnabled<StickyData>(body) || !Entities().Has<PhysicsVelocity>(body) ||
            Entities().Has<JumpPadIgnoreTag>(body))
            return;
        auto* master = Entities().Find<MasterEntityData>(pad);
        Entity ability = master ? master->Entity : Entity();
        auto* settings = Entities().Find<JumpPadAbilityData>(ability);
        auto* time = Entities().Find<JumpPadAbilityDynamicData>(ability);
        if (!settings || !time) {
            auto nameOf = [this](Entity entity) { return EntityUtils::GetDebugName(Entities(), entity); };
            auto text = [](const void* data) { return data ? "True" : "False"; };
            // The velocity is given as True without a look, since the check above has already
            // turned away bodies without one.
            Log::Error("Not enough data to make jump.\nJumper:{0} JumpPad:{1} JumpPadAbility:{2} \n"
                       "physicsVelocity:True masterEntityData:{3} jumpPadAbilityData:{4} "
                       "jumpPadAbilityDynamicData:{5}",
                       nameOf(body), nameOf(pad), nameOf(ability), text(master), text(settings), text(time));
            return;
        }
        // Touching a pad that still unfolds does nothing. Nothing is remembered either, so a body
        // that stays on it is thrown once it's ready.
        if (time->RemainLifetime <= 0 || time->RemainDeploymentTime > 0) return;

        // Optional, as bodies other than characters may lack it; they're thrown all the same.
        if (auto* block = Entities().Find<MovementBlockData>(body))
            MovementBlockDataUtils::BlockMovement(*block, settings->JumpControlsLossDuration);
        // Only for heroes; other bodies go straight on to the throw.
        if (Entities().Has<HeroImmutableData>(body))
            AbilityExecutionDataUtils::CheckExecution(Entities(), CreateCommandBuffer(), body, ability);
        ThrowUp(body, *settings);
        AffectionUtils::TrySetAffector(Entities(), body,
                                       Entities().Get<OwnerCharacterImmutableData>(pad).Entity, ability,
                                       World().Time.ElapsedTime, 0, true);
        ConsumableUtils::TrySetConsumableTrigger(Entities(), pad, EConsumableTrigger::Activate);
    }

    /// Of a ragdoll, all parts.
    void ThrowUp(Entity body, const JumpPadAbilityData& settings) {
        // The touched part leads to its root, which knows all the parts. Several parts may touch
        // in one update, but since Jump sets the velocity instead of adding to it, the throws
        // don't pile up.
        auto* part = Entities().Find<RagdollPartData>(body);
        if (!part) return Jump(body, settings);
        auto* parts = Entities().Find<RagdollChildEntityData>(part->Root);
        if (!parts) return;
        for (const BodyPartData& each : *parts)
            Jump(each.Entity, settings);
    }

    /// Up, and on along the body's own way.
    void Jump(Entity body, const JumpPadAbilityData& settings) {
        // The old speed gives only the direction. With a JumpForce of 12 for y and 10 for z, a
        // body moving at (3, -9, 4) has a flat speed of 5 and leaves at (6, 12, 8). A fast fall
        // therefore doesn't weaken the jump.
        auto* velocity = Entities().Find<PhysicsVelocity>(body);
        if (!velocity) return;
        glm::vec3 way = MathUtils::Flat(velocity->Linear);
        float speed = glm::length(way);
        // A body that stands still, or falls straight down, has no way to follow and goes straight
        // up. The limit also keeps the division away from zero.
        velocity->Linear = speed < 0.001f ? glm::vec3(0) : way / speed * settings.JumpForce.z;
        // Must follow the line above, which writes all three parts and leaves y at 0.
        velocity->Linear.y = settings.JumpForce.y;
        if (auto* movement = Entities().Find<CharacterMovementDynamicData>(body))
            movement->UngroundedByForceTimer = settings.UngroundTime;
    }
};
REGISTER_SYSTEM(JumpPadSystem);

} // namespace Quarvel::Gameplay::Core::Logic
