// Where a bot has to go for each of its actions.
#pragma once

#include "engine/random/random.h"
#include "simulation/bots/agent_data.h"
#include "simulation/bots/knowledge_data.h"
#include "simulation/navigation/path_data.h"

namespace Quarvel::Gameplay::Core::Logic::PathfindingRequestHelper {

/// Throws for an action that leads nowhere.
PathfindingRequest GetRequest(EntityManager& entities, Random::Xorshift& random, ActionType action, Team team,
                              const AIBaseKnowledgeData& own, const AIExtendedKnowledgeData& knowledge);

/// Whether a bot with gems stands where `FallbackToSafetyGemMode` leads, and no enemy is near.
bool HasReachedRefuge(EntityManager& entities, Team team, const AIBaseKnowledgeData& own,
                      const AIExtendedKnowledgeData& knowledge);

/// The node around the character where its allies are felt most and its enemies least. False when nobody is
/// felt there, or when the character has no `Radius10` pattern, which says how far to look.
bool TryGetSafetPosition10M(EntityManager& entities, Random::Xorshift& random, Entity character,
                            glm::vec3& safePosition);

} // namespace Quarvel::Gameplay::Core::Logic::PathfindingRequestHelper
