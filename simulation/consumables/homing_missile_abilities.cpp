// Missiles that are launched at the nearest enemy.
#include "simulation/abilities/ability_timers.h"
#include "simulation/abilities/consumables.h"
#include "simulation/abilities/volley_schedule.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/health.h"
#include "simulation/consumables/homing_missile_data.h"
#include "simulation/shared/hero_tags.h"

#include "foundation/contracts/team_helper.h"

namespace Quarvel::Gameplay::Core::Logic {

// Keeps the nearest enemy of each ability up to date and launches volleys at him. A volley may
// last several steps, so its target is locked at the start and reused for the missiles that come
// later.
class HomingMissilesAbilitySystem : public ScheduledVolleySystemBase {
    void OnUpdate() override {
        // One list for the whole step; what has AimIgnoreTag is left out here and need not be
        // checked again.
        _potentialTargets =
            Entities().Each<With<HpData, AimTargetData, AbilityTargetTag>, Without<AimIgnoreTag>>().ToList();
        for (auto [ability, settings, owner, restriction] :
             Entities()
                 .Each<const HomingMissilesAbilityData, const OwnerCharacterImmutableData,
                       AbilityUsageRestrictionData,
                       With<ActiveAbilityData, HomingMissilesAbilityTag, MissileLaunchImmutableData,
                            ConsumableEntitiesData>>()) {
            Entity target = FindTarget(owner.Entity, settings.AbilityActivationRadius);
            // Set for idle abilities too, and before IsRestricted below, which would otherwise
            // judge by the result of the previous step.
            restriction.NoValidTargets = !target;
            if (!Entities().Has<AbilityUseRequest>(ability) ||
                AbilityUsageRestrictionUtils::IsRestricted(restriction))
                continue;
            // If StartVolley returns false there is no lock, and the loop below leaves the ability
            // alone.
            if (StartVolley(ability, [&](Entity missile) { Prepare(missile, settings, target); }))
                CreateCommandBuffer().Add(ability, TargetLockData{target});
        }
        for (auto [ability, settings, lock] :
             Entities()
                 .Each<const HomingMissilesAbilityData, const TargetLockData,
                       With<MissileDelayedLaunchData, HomingMissilesAbilityTag>>())
            ContinueVolley(ability, [&](Entity missile) { Prepare(missile, settings, lock.Target); });
    }

    /// The nearest enemy within the radius.
    Entity FindTarget(Entity owner, float radius) const {
        Team team = TeamUtils::GetTeam(Entities(), owner);
        glm::vec3 position = PositionOf(owner);
        Entity nearest;
        for (Entity target : _potentialTargets) {
            // Demands an enemy, so a target that is neither friend nor foe is passed over.
            if (!IsEntityEnabled(target) || !HpDataUtils::IsAlive(Entities(), target) ||
                !TeamHelper::IsEnemy(team, TeamUtils::GetTeam(Entities(), target)))
                continue;
            float distance = glm::distance(position, PositionOf(target));
            // Each find narrows the radius: from 20, enemies at 15 and 9 metres both pass in turn,
            // and one at 12 after them does not. The bound itself is outside.
            if (distance >= radius) continue;
            nearest = target;
            radius = distance;
        }
        return nearest;
    }

    void Prepare(Entity missile, const HomingMissilesAbilityData& settings, Entity target) {
        SetEntityEnabled(missile, false);
        CommandBuffer& commands = CreateCommandBuffer();
        commands.Add<HomingMissileActiveTimerData>(missile);
        HomingMissileTargetData targetData;
        HomingMissileUtils::SetTarget(Entities(), targetData, target);
        commands.Add(missile, targetData);
        // The component holds homing back and the waiting state marks the missile for activation
        // afterwards, so they are set together. At a delay of 0 neither is needed.
        if (settings.MissileActivationDelay > 0) {
            commands.Add(missile, DelayedActivationData{settings.MissileActivationDelay});
            ConsumableUtils::TrySetConsumableState(Entities(), missile,
                                                   EConsumableState::WaitingForActivation);
        }
        // Last, so that the state is set before the launch is triggered.
        ConsumableUtils::TrySetConsumableTrigger(Entities(), missile, EConsumableTrigger::Launch);
    }

    std::vector<Entity> _potentialTargets; ///< of this step
};
REGISTER_SYSTEM(HomingMissilesAbilitySystem);

} // namespace Quarvel::Gameplay::Core::Logic
