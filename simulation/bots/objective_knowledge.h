// What a bot that has to decide knows of the match: the objective of its mode, and what its modifier has put
// into the level.
#pragma once

#include "simulation/bots/knowledge_data.h"

namespace Quarvel::Gameplay::Core::Logic::ObjectiveKnowledge {

void Update(EntityManager& entities, const AIBaseKnowledgeData& own, Team team,
            AIExtendedKnowledgeData& knowledge);

} // namespace Quarvel::Gameplay::Core::Logic::ObjectiveKnowledge
