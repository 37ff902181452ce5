/*
 * Puts the skill of bots and the steps of a level's difficulty into one line of text each; a step
 * nests the texts of its ally and enemy skills.
 */
#include "simulation/bots/skill_data.h"

#include <glm/gtx/string_cast.hpp>

namespace Quarvel::Gameplay::Core::Logic {

std::string AISkillData::ToString() const {
    return fmt::format("dmg: {0}, react: {1}, rot: {2}, abil: {3}", DamageMultiplier, AimReactionTime,
                       LookRotationSpeed, glm::to_string(AbilityUseTimeRange));
}

std::string AIDynamicDifficultyData::ToString() const {
    return fmt::format("Points[{0}] Ally[{1}] Enemy[{2}]", Points, AllySkill.ToString(),
                       EnemySkill.ToString());
}

} // namespace Quarvel::Gameplay::Core::Logic
