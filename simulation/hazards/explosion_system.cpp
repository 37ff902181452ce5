/*
 * Carries out explosions that other systems have only requested through ExplosionActivationData.
 * For each one it gathers centre, owner, ability and team into a Blast, finds the bodies within
 * the radius and passes each to Hit once. Hit first asks consumables to explode in turn, then
 * checks the targeting rules and applies health changes, force, knockdown and ability execution.
 * The two sets that keep bodies and ragdolls from being counted twice are shared by these methods
 * and hold good for one explosion only.
 */
#include <unordered_set>

#include "simulation/abilities/ability_execution.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/combat/affection.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/explosions.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/physics/forces.h"
#include "simulation/physics/velocity_change.h"
#include "simulation/shared/consumable_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Lets explode what was set off, and does to each body around it what the explosion does.
class ExplosionSystem : public QuarvelSystemBase {
    /// One explosion, and who is behind it.
    struct Blast {
        Entity Explosion;
        glm::vec3 Center;
        // Data and Rules refer to the components of the explosion, so a Blast must not be kept
        // beyond its turn in the loop.
        const ExplosionDynamicData& Data;
        const TargetingRulesData& Rules;
        // Empty when the explosion has no ExplosionSourceEntityData; owner and ability are then
        // looked for on the explosion itself.
        Entity Source;
        Entity Owner;
        Entity Ability;
        Quarvel::Team Team;

        const ExplosionParams& Params() const { return Data.Params; }
    };

    void OnUpdate() override {
        // What was set off while it was out of play shall not explode when it comes back.
        for (auto [explosion, activation] : Entities().Each<ExplosionActivationData, With<Disabled>>())
            activation.Trigger = false;

        for (auto [explosion, data, settings, selection, activation] :
             Entities()
                 .Each<const ExplosionDynamicData, const ExplosionImmutableData,
                       const ExplosionTargetSelectionImmutableData, ExplosionActivationData,
                       With<LocalTransform, LocalToWorld>>()) {
            // Reads and clears the flag in one step before the blast, so one activation gives one
            // explosion.
            if (!std::exchange(activation.Trigger, false)) continue;
            auto* source = Entities().Find<ExplosionSourceEntityData>(explosion);
            Blast blast{explosion, activation.Position, data, selection.TargetingRules,
                        source ? source->Entity : Entity()};
            blast.Owner = FindOwner(explosion, blast.Source);
            blast.Ability = FindAbility(explosion, blast.Source);
            // Needs the owner found above. The team is that of the owner, not of the explosion
            // entity.
            blast.Team = TeamUtils::GetTeam(Entities(), blast.Owner);
            Explode(blast, settings.CollisionFilter);
        }
    }

    void Explode(const Blast& blast, const CollisionFilter& filter) {
        QuarTransformAspect(Entities(), blast.Explosion).SetWorldPosition(blast.Center);
        CommandBuffer& commands = CreateCommandBuffer();
        float radius = blast.Params().Radius;
        for (const DistanceHit& hit :
             Physics().OverlapSphere(blast.Center, radius, filter, Triggers::Ignored)) {
            // A body with several colliders can be reported several times. The first report
            // counts, and its distance sets the scale.
            if (!_bodies.insert(hit.Entity).second) continue;
            if (QuarTransformAspect::Find(Entities(), hit.Entity))
                Hit(blast, commands, hit.Entity, hit.Distance / radius);
        }
        // Several explosions can go off in one update; without the clearing, the later ones would
        // spare whatever the first has met.
        _bodies.clear();
        _ragdolls.clear();

        if (auto* trigger = Entities().Find<ExplosionNetworkTrigger>(blast.Explosion)) {
            // The position is written before the trigger is enabled, so it is in place for whoever
            // reacts to it.
            trigger->Position = blast.Center;
            Entities().SetEnabled<ExplosionNetworkTrigger>(blast.Explosion, true);
        }
        // The source may have been set off before its time ran out; its timer must not fire again
        // afterwards.
        Entities().SetEnabled<ExplosionTimerDynamicData>(blast.Source, false);
        PostExplosionUtils::ProcessPostExplosionData(Entities(), blast.Source);
    }

    /// The distance is a share of the radius, and 0 or less inside the body.
    void Hit(const Blast& blast, CommandBuffer& commands, Entity target, float distance) {
        auto& ignored = blast.Data.IgnoredEntities;
        // Ignored entities are left out altogether; as consumables they are not even asked to
        // explode.
        if (std::find(ignored.begin(), ignored.end(), target) != ignored.end()) return;
        bool isConsumable = Entities().Has<ConsumableImmutableData>(target);
        // Stands before the targeting rules, so a chain reaction does not stop at teams. The
        // consumable then goes on and can be hurt and pushed as well.
        if (isConsumable && !Entities().Has<ActivationFromExplosionIgnoreTag>(target)) {
            ExplosionUtils::RequestConsumableExplosion(Entities(), commands, target,
                                                       EExplodableTriggerRequestSource::Explosion);
        }
        if (!IsTarget(blast, target)) return;

        auto* ragdoll = Entities().Find<RagdollPartData>(target);
        // The parts of a ragdoll share a root: if five lie in the radius, the first one hurts and
        // all five are pushed.
        if (!ragdoll || _ragdolls.insert(ragdoll->Root).second) Hurt(blast, target, distance);
        // Without force there is also no ungrounding, no block of the controls and no credit,
        // since Push does all of these.
        if (blast.Params().Force > 0) Push(blast, target, distance);
        auto* knockdown = Entities().Find<KnockdownSourceData>(blast.Explosion);
        if (knockdown && !isConsumable && !ragdoll)
            BodyStateUtils::TryFall(Entities(), target, knockdown->Duration);
        auto* ability = Entities().Find<AbilityImmutableData>(blast.Ability);
        if (ability && ability->AbilityExecutionParams.ExecuteOnExplosion)
            AbilityExecutionDataUtils::CheckExecution(Entities(), commands, target, blast.Ability);
    }

    /// An explosion of nobody, or of somebody without a team, hits everybody.
    bool IsTarget(const Blast& blast, Entity target) const {
        // This rule can only rule the owner out. Where it lets him pass, he still has to pass the
        // team rule below, unless the team is unknown.
        if (target == blast.Owner && !TeamTargetingUtils::ShouldTargetOwner(blast.Rules)) return false;
        return blast.Team == Team::Unknown ||
               TeamTargetingUtils::ShouldTarget(blast.Rules, blast.Team,
                                                TeamUtils::GetTeam(Entities(), target));
    }

    void Hurt(const Blast& blast, Entity target, float distance) {
        if (!Entities().Has<HpData>(target)) return;
        // Healing is scaled like damage. At 4 of a radius of 8 the share is 0.5; if the curve
        // gives 0.25 there, 40 becomes 10.
        Damage amount =
            blast.Params().DamageValue * ScaleAt<DamageScaleWithDistanceData>(blast.Explosion, distance);
        if (blast.Params().IsHealing) {
            HpDataUtils::AddHealing(Entities(), target, blast.Owner, blast.Ability, amount.Value());
        } else {
            HpDataUtils::AddDamage(Entities(), target, blast.Owner, blast.Ability, amount,
                                   ImpactSource::Explosion);
        }
    }

    void Push(const Blast& blast, Entity target, float distance) {
        float force = blast.Params().Force * ScaleAt<ForceScaleWithDistanceData>(blast.Explosion, distance);
        // This call and the transfer below get the same force and centre, so a change to either
        // value belongs in both.
        PhysicsForceUtils::AddExplosionForce(Entities(), target, ImpactSource::Explosion,
                                             {.Force = force, .Position = blast.Center});
        VelocityChangeUtils::AddTransfer(Entities(), target,
                                         {.Force = force,
                                          .Point = blast.Center,
                                          .ChangeType = VelocityChangeType::AddExplosionForce,
                                          .ImpactSource = ImpactSource::Explosion});
        // CharacterMovementAspect is made only for targets that have both components.
        if (Entities().Has<CharacterMovementImmutableData>(target) &&
            Entities().Has<CharacterMovementDynamicData>(target)) {
            CharacterMovementAspect movement(Entities(), target);
            movement.UngroundByForce(blast.Params().CharacterUngroundTime);
            movement.BlockMovement(blast.Params().CharacterControlsLossTime);
        }
        // Gives the owner credit for what the pushed body does next: CollisionDamageSystem reads
        // it when the body hits something. An explosion of nobody leaves earlier credit as it is.
        if (blast.Owner) {
            AffectionUtils::TrySetAffector(Entities(), target, blast.Owner, blast.Ability,
                                           World().Time.ElapsedTime, 0, true);
        }
    }

    /// 1 where the level has no such curve.
    template<class T>
    float ScaleAt(Entity explosion, float distance) const {
        // The curve is read at the share of the radius, from the centre at 0 to the edge at 1, so
        // one curve fits any radius.
        auto* scale = Entities().Find<T>(explosion);
        return scale ? scale->ScaleCurve.Evaluate(distance) : 1;
    }

    /// A forced owner counts also when it is nobody.
    Entity FindOwner(Entity explosion, Entity source) const {
        // The first match wins: a forced owner on the source, then on the explosion, then the
        // dynamic owner of the source, and last the immutable owners in the same order.
        for (Entity entity : {source, explosion}) {
            if (auto* forced = Entities().Find<ForceExplosionOwner>(entity)) return forced->Owner;
        }
        if (auto* owner = Entities().Find<OwnerCharacterDynamicData>(source)) return owner->Entity;
        for (Entity entity : {source, explosion}) {
            if (auto* owner = Entities().Find<OwnerCharacterImmutableData>(entity)) return owner->Entity;
        }
        return {};
    }

    Entity FindAbility(Entity explosion, Entity source) const {
        auto masterOf = [&](Entity entity) {
            auto* master = Entities().Find<MasterEntityData>(entity);
            return master ? master->Entity : Entity();
        };
        // The masters above the source come first, then the direct master of the explosion and
        // then the source itself. The result may be empty, and the blast then simply has no
        // ability to credit or execute.
        Entity ability =
            DynamicOwnershipUtils::TryGetEntityWithComponentOnAnyMasterEntity<AbilityImmutableData>(
                Entities(), masterOf(source));
        if (ability) return ability;
        for (Entity entity : {masterOf(explosion), source}) {
            if (Entities().Has<AbilityImmutableData>(entity)) return entity;
        }
        return {};
    }

    // What this explosion has met already. A body counts once, a ragdoll is hurt once.
    std::unordered_set<Entity> _bodies;
    // Holds the roots and not the parts, which are already in _bodies one by one.
    std::unordered_set<Entity> _ragdolls;
};
REGISTER_SYSTEM(ExplosionSystem);

} // namespace Quarvel::Gameplay::Core::Logic
