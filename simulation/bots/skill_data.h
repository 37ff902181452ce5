// How well bots play, and what else a level says of them.
#pragma once

#include "foundation/contracts/match_types.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Seconds, and degrees per second.
struct AISkillData {
    float DamageMultiplier = 1;
    float AimReactionTime = 0.5f;
    float LookRotationSpeed = 270;
    glm::vec2 AbilityUseTimeRange{0.5f, 2}; ///< between two decisions about abilities

    bool operator==(const AISkillData&) const = default;
    std::string ToString() const; ///< for the log
};

/// Which score decides how well they play.
enum class AIDifficultyCondition { AllyScore, EnemyScore, ScoreDelta };
ENUM_NAMES(AIDifficultyCondition, AllyScore, EnemyScore, ScoreDelta);

// On the settings entity. Allies are those of the only human player.

struct AiGlobalMatchSettings {
    bool IsSinglePlayerMatch = false;
    Team LocalPlayerTeam = Team::Unknown;
    bool BlockHeroRepick = false; ///< they keep their hero
    float AllyHealthMult = 1;
    float EnemyHealthMult = 1;
    FixedList<int, 15> AllyAllowedHeroes;
    FixedList<int, 15> EnemyAllowedHeroes;
    AIDifficultyCondition DifficultyCondition = AIDifficultyCondition::AllyScore;
};
struct AITauntUsageData {
    float MinUseTime = 0;
    float MaxUseTime = 0;
    FIELDS(AITauntUsageData, MinUseTime, MaxUseTime);
};

// Elements of its buffers

struct AIHeroSkillOverrideData {
    int ID = 0; ///< of the hero
    bool IsAlly = false;
    AISkillData Skill;
};
struct AIAbilityUsageOverrideData {
    int Id = 0; ///< of the ability
    bool IsAlly = false;
    float Chance = 0;
};
/// By ascending points.
struct AIDynamicDifficultyData {
    int Points = 0;
    AISkillData AllySkill;
    AISkillData EnemySkill;

    bool operator==(const AIDynamicDifficultyData&) const = default;
    std::string ToString() const; ///< for the log
};

// On the level's entity

/// How long bots wait at the start, in seconds.
struct AIBlockInputInitData {
    float Min = 0;
    float Max = 0;
};
struct NoUseAITag {};

} // namespace Quarvel::Gameplay::Core::Logic
