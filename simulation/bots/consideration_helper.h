// The facts by which bots choose, each as a number from 0 to 1.
#pragma once

#include "simulation/bots/behaviour_data.h"
#include "simulation/bots/knowledge_data.h"

namespace Quarvel::Gameplay::Core::Logic::AIConsiderationHelper {

inline constexpr float SCAN_RADIUS = 50;      ///< metres; what is farther away counts as being there
inline constexpr float MIN_NORMAL_RANGE = 20; ///< the same for enemies, at least
inline constexpr int TEAM_SiZE = 3;

/// The chance is drawn once for each action. Throws for what no bot can know.
float CalculateConsiderationInput(AIConsiderationType type, const AIBaseKnowledgeData& own,
                                  const AIExtendedKnowledgeData& knowledge, float random);

} // namespace Quarvel::Gameplay::Core::Logic::AIConsiderationHelper
