// Whether an ability makes sense for a bot where it is, with whom it sees.
#pragma once

#include "simulation/abilities/bot_judgement.h"
#include "simulation/bots/ability_usage_data.h"
#include "simulation/bots/knowledge_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class AbilitySituation {
public:
    AbilitySituation(const EntityManager& entities, Team team, const AIBaseKnowledgeData& own,
                     const AIExtendedKnowledgeData& knowledge);

    const AIBaseKnowledgeData& Own;

    bool CanUseAbility(Entity ability, const AIAbilityUsageData& usage) const;
    /// Whether the bot has to keep it in mind after it has begun it.
    bool IsPriorityAbility(Entity ability) const;
    PriorityAbilityUseResult CanUsePriorityAbility(Entity ability) const;

private:
    static constexpr float GemsOnTheWay = 4; ///< metres; so near one lies to who will carry it as he leaps

    BotJudgement Judgement(Entity ability) const;
    AbilityOccasion Occasion(Entity ability, const AIAbilityUsageData& usage) const;
    bool WouldLoseGems(const BotJudgement& ability) const;
    AbilityOccasion::Hero LookAt(const AICharacterData& character) const;
    bool IsBall() const;

    const GemModeInfo& _gems;
    AbilityOccasion _now; ///< of no ability yet
};

} // namespace Quarvel::Gameplay::Core::Logic
