/*
 * Refreshes what a bot knows about the hero it plays, in each update in which that hero isn't
 * waiting to respawn. UpdateAbilities and UpdateState fill the fields from which UpdateAim works
 * out a new aim, so their order matters. The target comes from the extended knowledge, which is
 * renewed only when a decision is due. The aims gather in a history, and the look direction uses
 * its oldest entry.
 */
#include "simulation/basics/controls.h"
#include "simulation/basics/math_utils.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/bots/ability_usage_data.h"
#include "simulation/bots/agent_data.h"
#include "simulation/bots/knowledge_data.h"
#include "simulation/bots/objective_knowledge.h"
#include "simulation/combat/aim_data.h"
#include "simulation/combat/health.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/navigation/path_data.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/weapons/melee_weapon_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// What a bot knows of its own hero.
class AIUpdateBaseKnownledgeSystem : public QuarvelAISystemBase {
    static constexpr std::size_t MaxAimPositions = 510;
    /// How far ahead a bot without a target aims.
    static constexpr float MaxIdleAimDistance = 10;

    void OnUpdate() override {
        // AIExtendedKnowledgeData is switched off between decisions. AnyEnabledState keeps such
        // bots in the query, or their position and aim would stand still until the next decision.
        for (auto [agent, extended, settings, owner, follow, knowledge] :
             Entities()
                 .Each<const AIExtendedKnowledgeData, const AIImmutableData, const OwnerPlayerEntityData,
                       const PathFollowData, AIBaseKnowledgeData, AnyEnabledState>()) {
            // A dead hero is remembered as he was.
            if (Entities().IsEnabled<RespawnData>(owner.Entity)) continue;
            auto* controlled = Entities().Find<ControllableEntityData>(owner.Entity);
            knowledge.CharacterEntity = controlled ? controlled->Entity : Entity{};
            // Without a hero just CharacterEntity is cleared, and the other fields keep their last
            // values.
            if (!knowledge.CharacterEntity) continue;

            // While this is false, AIManagmentAgentSystem sets the action's remaining time to 0,
            // so a living bot decides anew without waiting.
            knowledge.HasPath = follow.PathIsValid && !follow.PathIsComplete &&
                                !EndangersGems(agent, knowledge.CharacterEntity);
            knowledge.PathWaypoint = follow.Waypoint;
            UpdateAbilities(knowledge);
            UpdateState(knowledge, extended.SelectedTarget.Entity);
            UpdateAim(knowledge, settings.AimLagCount);
        }
    }

    /// He has come by them on a way that may lead where they are lost.
    bool EndangersGems(Entity agent, Entity hero) const {
        auto* gems = Entities().Find<Buffer<CharacterGem>>(hero);
        auto* way = Entities().Find<PathfindingRequest>(agent);
        return gems && !gems->empty() && way && way->ShunnedCost > ObjectiveKnowledge::MaxGemNodeCost;
    }

    void UpdateAbilities(AIBaseKnowledgeData& knowledge) {
        auto* collection = Entities().Find<CharacterAbilitiesCollectionData>(knowledge.CharacterEntity);
        // No collection leaves weapon and abilities as they were. Otherwise both are built afresh,
        // and if several abilities supply weapon values, the last one wins.
        if (!collection) return;
        knowledge.CurrentWeapon = {};
        knowledge.Abilities.clear();
        for (Entity ability : collection->Abilities) {
            if (!IsEntityEnabled(ability) || !Entities().Has<ActiveAbilityData>(ability)) continue;
            auto* usage = Entities().Find<AIAbilityUsageData>(ability);
            // These values last for an ability that isn't a weapon and for a weapon with neither
            // kind of dynamic data. For other weapons UpdateWeapon overwrites them.
            if (usage && usage->UseAttackValuesForAbility) {
                knowledge.CurrentWeapon = {usage->AbilityRange, usage->AttackAngle, usage->AttackAngle,
                                           usage->MinAttackRadius};
            }
            if (Entities().Get<AbilityImmutableData>(ability).IsWeapon) {
                UpdateWeapon(knowledge.CurrentWeapon, ability, usage);
            } else {
                if (auto* ultimate = Entities().Find<UltimateAbilityDynamicData>(ability))
                    knowledge.UltimateCharge = ultimate->ChargeProgress;
                AddAbility(knowledge, ability);
            }
        }
    }

    void UpdateWeapon(WeaponParams& params, Entity weapon, const AIAbilityUsageData* usage) const {
        if (!Entities().Has<WeaponDynamicData>(weapon) && !Entities().Has<MeleeWeaponDynamicData>(weapon))
            return;
        const AimConeParameters& cone = Entities().Get<AimConeData>(weapon).AimParameters;
        params = {cone.Height, cone.HorizontalAngle, usage ? usage->AttackAngle : 0,
                  usage ? usage->MinAttackRadius : 0};
    }

    void AddAbility(AIBaseKnowledgeData& knowledge, Entity ability) {
        // Abilities beyond the limit are left out. The flag belongs to the system, so the error is
        // logged once for all bots and not in each update.
        if (knowledge.Abilities.size() < AIBaseKnowledgeData::MaxAbilities) {
            knowledge.Abilities.Add(ability);
        } else if (!std::exchange(_hasWarned, true)) {
            Log::Error("{0} has more abilities than its bot can use", knowledge.CharacterEntity);
        }
    }

    void UpdateState(AIBaseKnowledgeData& knowledge, Entity selectedTarget) const {
        Entity hero = knowledge.CharacterEntity;
        knowledge.HealthPercent = HpDataUtils::GetShare(Entities().Get<HpData>(hero));
        QuarTransformAspect transform(Entities(), hero);
        knowledge.Position = transform.WorldPosition();
        knowledge.Forward = transform.Forward();
        knowledge.IsInvisible = Entities().Has<InvisibleTag>(hero);
        // A target that has died since the last decision is dropped here, though the extended
        // knowledge may name it until the next one.
        knowledge.TargetEntity = HpDataUtils::IsAlive(Entities(), selectedTarget) ? selectedTarget : Entity{};
    }

    void UpdateAim(AIBaseKnowledgeData& knowledge, int lagCount) const {
        // Aims are offsets from the hero on the ground, not places. A weapon range of 25 gives an
        // idle aim 10 ahead, a range of 6 one 6 ahead.
        glm::vec2 aim = MathUtils::OnGround(knowledge.Forward) *
                        Math::Min(knowledge.CurrentWeapon.WeaponRange, MaxIdleAimDistance);
        if (knowledge.TargetEntity) {
            QuarTransformAspect target(Entities(), knowledge.TargetEntity);
            aim = MathUtils::OnGround(target.WorldPosition() - knowledge.Position);
        }
        auto& history = knowledge.AimPositions;
        history.push_back(aim);
        // A lag of 3 keeps three aims, so the front is the one from two updates ago. A lag of 0
        // empties the history, and the bot looks at where its target is now. The clamp at 0 comes
        // before the cast, because a negative number would turn into a huge one and end up as
        // MaxAimPositions.
        std::size_t wanted = std::min(static_cast<std::size_t>(std::max(lagCount, 0)), MaxAimPositions);
        if (history.size() > wanted)
            history.erase(history.begin(), history.end() - static_cast<long>(wanted));
    }

    bool _hasWarned = false;
};
REGISTER_SYSTEM(AIUpdateBaseKnownledgeSystem);

} // namespace Quarvel::Gameplay::Core::Logic
