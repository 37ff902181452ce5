// Whether an ability makes sense for a bot where it is, with whom it sees.
#pragma once

#include "simulation/bots/ability_usage_data.h"
#include "simulation/bots/agent_data.h"
#include "simulation/bots/knowledge_data.h"
#include "simulation/combat/aim_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class AbilitySituation {
public:
    AbilitySituation(const EntityManager& entities, Team team, const AIBaseKnowledgeData& own,
                     const AIExtendedKnowledgeData& knowledge);

    const AIBaseKnowledgeData& Own;
    const AIExtendedKnowledgeData& Knowledge;

    bool CanUseAbility(Entity ability, const AIAbilityUsageData& usage) const;

private:
    static constexpr float LongestJump = 12; ///< metres

    bool WouldLoseGems(Entity ability) const;
    float AngleTo(const AICharacterData& character) const;
    bool IsBall() const;
    bool CanUseInCone(Entity ability, const AimConeData& cone) const;

    const EntityManager& _entities;
    Team _team;
    // Of the enemy that is seen; without one he is as far away as can be
    float _angle = 180;
    float _distance = FLT_MAX;
};

} // namespace Quarvel::Gameplay::Core::Logic
