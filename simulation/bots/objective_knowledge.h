// What a bot that has to decide knows of the match: the objective of its mode, and what its modifier has put
// into the level.
#pragma once

#include "simulation/bots/knowledge_data.h"
#include "simulation/navigation/path_data.h"

namespace Quarvel::Gameplay::Core::Logic::ObjectiveKnowledge {

/// Where it is dearer to go, gems are lost: bots neither fetch them there nor carry them in.
inline constexpr float MaxGemNodeCost = 5;
bool IsDear(const GridModifiersData& modifiers, int node);

void Update(EntityManager& entities, const AIBaseKnowledgeData& own, Team team,
            AIExtendedKnowledgeData& knowledge);

/// Enough that the enemy's bots hunt it.
bool CarriesManyGems(EntityManager& entities, Entity hero);

} // namespace Quarvel::Gameplay::Core::Logic::ObjectiveKnowledge
