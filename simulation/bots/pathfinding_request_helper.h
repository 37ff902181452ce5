// Where a bot has to go for each of its actions.
#pragma once

#include "simulation/bots/agent_data.h"
#include "simulation/bots/knowledge_data.h"
#include "simulation/bots/path_data.h"

namespace Quarvel::Gameplay::Core::Logic::PathfindingRequestHelper {

/// Throws for an action that leads nowhere.
PathfindingRequest GetRequest(EntityManager& entities, ActionType action, Team team,
                              const AIBaseKnowledgeData& own, const AIExtendedKnowledgeData& knowledge);

} // namespace Quarvel::Gameplay::Core::Logic::PathfindingRequestHelper
