#include "simulation/abilities/ability_utils.h"
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/bots/ability_situation.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/movement/invisible_ability_data.h"
#include "simulation/movement/turn_to_ball_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// From time to time a bot uses one of the abilities that make sense. Some have to be used a second time:
/// those it keeps in mind until then.
class AIAbilityUsageSystem : public QuarvelAISystemBase {
    static constexpr float PriorityCheckPeriod = 0.3f;

    enum class PriorityAbilityUseResult { Reset, Wait, Use };

    void OnUpdate() override {
        for (auto [agent, settings, own, knowledge, data, result] :
             Entities()
                 .Each<const AIImmutableData, const AIBaseKnowledgeData, const AIExtendedKnowledgeData,
                       AIAgentData, AIResultInputData>()) {
            if (data.NextAbilityUseTimeout > 0) continue;
            AbilitySituation situation(Entities(), settings.Team, own, knowledge);
            PriorityAbilityUseResult outcome = TryUsePriorityAbility(data.PriorityAbility, situation);
            glm::vec2 range = settings.Skill.AbilityUseTimeRange;
            data.NextAbilityUseTimeout = _random.NextFloat(range.x, range.y);

            if (outcome == PriorityAbilityUseResult::Wait) {
                data.NextAbilityUseTimeout = PriorityCheckPeriod;
            } else if (outcome == PriorityAbilityUseResult::Use) {
                result.Ability = std::exchange(data.PriorityAbility, {});
            } else {
                data.PriorityAbility = {};
                Entity ability = TryUseRandomAbility(situation);
                if (!ability) continue;
                result.Ability = ability;
                if (!IsPriorityAbility(ability)) continue;
                data.PriorityAbility = ability;
                data.NextAbilityUseTimeout = PriorityCheckPeriod;
            }
        }
    }

    bool IsPriorityAbility(Entity ability) const {
        return !Entities().Has<AbilityActivatedTag>(ability) &&
               (Entities().Has<TelekinesisImmutableData>(ability) ||
                Entities().Has<TurnToBallAbilityImmutableData>(ability) ||
                Entities().Has<InvisibleAbilityImmutableData>(ability));
    }

    PriorityAbilityUseResult TryUsePriorityAbility(Entity ability, const AbilitySituation& situation) const {
        using enum PriorityAbilityUseResult;
        if (!ability || situation.Own.HealthPercent <= 0 || !Entities().Has<AbilityActivatedTag>(ability))
            return Reset;
        if (!AbilityUtils::CanAbilityBeUsed(Entities(), ability)) return Wait;
        return CanUsePriorityAbility(ability, situation);
    }

    PriorityAbilityUseResult CanUsePriorityAbility(Entity ability, const AbilitySituation& situation) const {
        using enum PriorityAbilityUseResult;
        const AIBaseKnowledgeData& own = situation.Own;
        const AIExtendedKnowledgeData& knowledge = situation.Knowledge;
        auto* found = Entities().Find<AIAbilityUsageData>(ability);
        AIAbilityUsageData usage = found ? *found : AIAbilityUsageData();

        if (Entities().Has<TelekinesisImmutableData>(ability) && own.HealthPercent < 0.2f &&
            knowledge.SelectedTarget.Distance > usage.AbilityRange)
            return Reset;
        if (Entities().Has<InvisibleAbilityImmutableData>(ability)) {
            if (own.HealthPercent < 0.9f) return Wait;
            return knowledge.SelectedTarget.Distance <= own.CurrentWeapon.WeaponRange ? Use : Reset;
        }
        if (auto* ball = Entities().Find<TurnToBallAbilityDynamicData>(ability)) {
            if (!ball->BallEntity) return Reset;
            const PoiInfo& pickup = knowledge.PoiInfo;
            bool isAtMedKit = pickup.IsActive && pickup.ModifierType == MatchModifierType::MedKits &&
                              pickup.DistanceToClosestPoi <= 2;
            return isAtMedKit && own.HealthPercent < 0.8f ? Use : Wait;
        }
        return situation.CanUseAbility(ability, usage) ? Use : Wait;
    }

    Entity TryUseRandomAbility(const AbilitySituation& situation) {
        std::vector<Entity> candidates;
        for (Entity ability : situation.Own.Abilities) {
            auto* usage = Entities().Find<AIAbilityUsageData>(ability);
            if (!usage || _random.NextFloat() > usage->UseChance) continue;
            if (AbilityUtils::CanAbilityBeUsed(Entities(), ability) &&
                situation.CanUseAbility(ability, *usage))
                candidates.push_back(ability);
        }
        if (candidates.empty()) return {};
        return candidates[_random.NextInt(0, static_cast<int>(candidates.size()))];
    }
};
REGISTER_SYSTEM(AIAbilityUsageSystem);

} // namespace Quarvel::Gameplay::Core::Logic
