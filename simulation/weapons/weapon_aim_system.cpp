/*
 * Works out what each weapon aims at, in two steps. AimTargetSelectionSystem hands the weapons
 * that have a TargetWithDistance buffer, and the living things they may hit, to a selection that
 * checks the line of sight. WeaponAimSystem then reads that buffer and puts the fitting candidates
 * into AimLogicData::Targets. The two share nothing but these components.
 */
#include "foundation/contracts/team_helper.h"
#include "simulation/abilities/target_selection.h"
#include "simulation/basics/ownership.h"
#include "simulation/combat/actions_block.h"
#include "simulation/combat/aim_target.h"
#include "simulation/combat/body_state.h"
#include "simulation/combat/health.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/ragdoll_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Who is before each weapon?
class AimTargetSelectionSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        TargetSelectionUtils::Select(
            Entities(),
            Entities().Each<With<Buffer<TargetWithDistance>, AimLogicData, OwnerCharacterImmutableData>>(),
            Entities()
                .Each<With<AimTargetData, HpData, WeaponTargetTag>, Without<AimIgnoreTag, InvisibleTag>>(),
            {FilterOptions::CheckLineOfSight});
    }
};
REGISTER_SYSTEM(AimTargetSelectionSystem);

/// Weapons aim at the best of them. Nobody points a weapon.
class WeaponAimSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [weapon, owner, restriction, candidates, aim] :
             Entities()
                 .Each<const OwnerCharacterImmutableData, const AbilityUsageRestrictionData,
                       const Buffer<TargetWithDistance>, AimLogicData>()) {
            if (!IsEntityEnabled(owner.Entity)) continue;
            // The old targets go before the weapon itself is looked at, so a disabled weapon is
            // left with none. With a disabled owner the loop has moved on already and the list
            // stays as it was.
            aim.Targets.clear();
            if (!IsEntityEnabled(weapon)) continue;
            // Set even if the hero can't aim now: the attacker is known while the list is empty.
            aim.AttackerCharacter = owner.Entity;
            if (!AbilityUsageRestrictionUtils::IsRestricted(restriction) && CanAim(owner.Entity))
                CollectTargets(candidates, TeamUtils::GetTeam(Entities(), owner.Entity), aim);
        }
    }

    bool CanAim(Entity hero) {
        return IsVisibleAndAlive(hero) && !Entities().Has<IncapacitatedTag>(hero) &&
               !ActionUtils::IsActionsUsageBlocked(Entities(), hero);
    }

    bool IsVisibleAndAlive(Entity entity) {
        return HpDataUtils::IsAlive(Entities(), entity) && !Entities().Has<InvisibleTag>(entity);
    }

    /// The body of a wall has no team, but whose health it has may be an ally.
    bool IsAllysBody(Entity target, Team team) {
        auto* hp = Entities().Find<HpData>(target);
        return hp && TeamHelper::IsAlly(team, TeamUtils::GetTeam(Entities(), hp->DependentEntity.Entity));
    }

    /// A ragdoll counts once, however many of its parts are in sight.
    void CollectTargets(const Buffer<TargetWithDistance>& candidates, Team team, AimLogicData& aim) {
        for (const TargetWithDistance& candidate : candidates) {
            // Candidates are taken in the order of the buffer, so those beyond MaxTargets are
            // dropped.
            if (aim.Targets.size() == AimLogicData::MaxTargets) return;
            Entity target = candidate.Target;
            // Health, visibility and team are asked of the part in sight, before its root takes
            // its place.
            if (!IsVisibleAndAlive(target) || IsAllysBody(target, team)) continue;
            if (auto* part = Entities().Find<RagdollPartData>(target)) target = part->Root;
            // Compared after the exchange for the root: of two parts of one ragdoll the second
            // finds the root already there.
            if (std::find(aim.Targets.begin(), aim.Targets.end(), target) == aim.Targets.end())
                aim.Targets.Add(target);
        }
    }
};
REGISTER_SYSTEM(WeaponAimSystem);

} // namespace Quarvel::Gameplay::Core::Logic
