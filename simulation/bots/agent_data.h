// The agent of a player: an entity that plays for him, from the start if he is a bot, else while he is gone.
#pragma once

#include "simulation/bots/behaviour_data.h"

namespace Quarvel::Gameplay::Core::Logic {

struct AIImmutableData {
    CollisionFilter AimCollisionFilter; ///< what hides its targets
    AISkillData Skill;
    Quarvel::Team Team = Quarvel::Team::Unknown;
    int AimLagCount = 0; ///< steps by which its aim is late

    void SetSkill(const AISkillData& skill, float deltaTime) {
        Skill = skill;
        AimLagCount = Math::ToInt(skill.AimReactionTime / deltaTime);
    }
};

/// Times in seconds.
struct AIAgentData {
    static constexpr bool Enableable = true;
    static constexpr std::uint8_t NoAction = 255;
    std::uint8_t CurrentActionId = NoAction;
    std::uint8_t PrevActionId = NoAction;
    float NextAbilityUseTimeout = 0; ///< until it thinks of its abilities again
    float NextActionUseTimeout = 0;  ///< until it chooses what to do
    Entity PriorityAbility;          ///< one that it has begun to use and must end
    double WaitEnd = 0; ///< when it looks for another place to wait, in seconds of the match; 0 on its way
    std::uint32_t Taste = 0; ///< by which ways it likes to go in this life
};

/// An element of a buffer: a fact for this step's decision, 0 to 1.
struct AIConsiderationInput {
    std::uint8_t Id = 0; ///< of the consideration
    float Value = 0;
};

/// What the agent has decided; switched on while its hero lives.
struct AIResultInputData {
    static constexpr bool Enableable = true;
    glm::vec3 Position{0};
    float RotationSpeed = 0; ///< degrees in this step
    float LookRotation = 0;  ///< degrees from +z to +x
    Entity Ability;          ///< to be used now
    bool Stop = false;
    glm::vec3 PathWaypoint{0};
};

/// It does nothing yet.
struct AIBlockInputData {
    float EndTime = 0; ///< seconds of the match
};

/// Its player is no bot: it plays as well as ever, whatever the score.
struct AIIgnoreDifficultyTag {};

/// With AITauntUsageData.
struct AINextTimeTauntUseData {
    double Time = 0; ///< seconds of the match
};

/// On a player whose bot has just thought about changing its hero.
struct BotChangeHeroDelayTimer {
    float Timer = 0; ///< seconds until it may do so again
};

} // namespace Quarvel::Gameplay::Core::Logic
