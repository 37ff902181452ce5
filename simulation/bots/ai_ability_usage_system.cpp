/*
 * Lets each bot whose timeout has run out first settle the ability it has begun, if there is one,
 * and otherwise draw a new one from those that make sense. The choice goes into AIResultInputData,
 * from which the input system makes a use request. AIAgentData carries the begun ability and the
 * timeout from one step to the next; the timeout is read and set here, but not counted down.
 */
#include "simulation/abilities/ability_utils.h"
#include "simulation/bots/ability_situation.h"
#include "simulation/bots/agent_data.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

/// From time to time a bot uses one of the abilities that make sense. Some have to be used a second time:
/// those it keeps in mind until then.
class AIAbilityUsageSystem : public QuarvelAISystemBase {
    static constexpr float PriorityCheckPeriod = 0.3f;

    void OnUpdate() override {
        for (auto [agent, settings, own, knowledge, data, result] :
             Entities()
                 .Each<const AIImmutableData, const AIBaseKnowledgeData, const AIExtendedKnowledgeData,
                       AIAgentData, AIResultInputData>()) {
            if (data.NextAbilityUseTimeout > 0) continue;
            AbilitySituation situation(Entities(), settings.Team, own, knowledge);
            PriorityAbilityUseResult outcome = TryUsePriorityAbility(data.PriorityAbility, situation);
            glm::vec2 range = settings.Skill.AbilityUseTimeRange;
            // Set before the branches, so that a bot that finds nothing to use also waits before
            // it tries again. Only an ability that waits for its second use shortens this to
            // PriorityCheckPeriod.
            data.NextAbilityUseTimeout = _random.NextFloat(range.x, range.y);

            if (outcome == PriorityAbilityUseResult::Wait) {
                data.NextAbilityUseTimeout = PriorityCheckPeriod;
            } else if (outcome == PriorityAbilityUseResult::Use) {
                result.Ability = std::exchange(data.PriorityAbility, {});
            } else {
                // Reset also comes back when no ability was kept in mind, so a bot without one
                // goes straight on to a fresh choice.
                data.PriorityAbility = {};
                Entity ability = TryUseRandomAbility(situation);
                if (!ability) continue;
                result.Ability = ability;
                if (!situation.IsPriorityAbility(ability)) continue;
                data.PriorityAbility = ability;
                data.NextAbilityUseTimeout = PriorityCheckPeriod;
            }
        }
    }

    PriorityAbilityUseResult TryUsePriorityAbility(Entity ability, const AbilitySituation& situation) const {
        using enum PriorityAbilityUseResult;
        // Once the hero is dead or the ability is no longer activated, a second use can't come,
        // and waiting for it would keep the bot from all its other abilities.
        if (!ability || situation.Own.HealthPercent <= 0 || !Entities().Has<AbilityActivatedTag>(ability))
            return Reset;
        if (!AbilityUtils::CanAbilityBeUsed(Entities(), ability)) return Wait;
        return situation.CanUsePriorityAbility(ability);
    }

    Entity TryUseRandomAbility(const AbilitySituation& situation) {
        std::vector<Entity> candidates;
        for (Entity ability : situation.Own.Abilities) {
            auto* usage = Entities().Find<AIAbilityUsageData>(ability);
            // Rolled anew for each ability at each try: with UseChance 0.25 it stays in the draw
            // about one time in four.
            if (!usage || _random.NextFloat() > usage->UseChance) continue;
            if (AbilityUtils::CanAbilityBeUsed(Entities(), ability) &&
                situation.CanUseAbility(ability, *usage))
                candidates.push_back(ability);
        }
        if (candidates.empty()) return {};
        // The upper bound has to be exclusive: three candidates give an index from 0 to 2.
        return candidates[_random.NextInt(0, static_cast<int>(candidates.size()))];
    }
};
REGISTER_SYSTEM(AIAbilityUsageSystem);

} // namespace Quarvel::Gameplay::Core::Logic
