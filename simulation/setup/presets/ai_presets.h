// How the bots of a level behave and how good they are.
#pragma once

#include "simulation/bots/behaviour_data.h"
#include "simulation/physics/collision_filter_preset.h"
#include "simulation/setup/presets/logic_level_preset.h"

namespace Quarvel::Gameplay::Core::Logic {

class AIBehaviourPreset : public Asset {
public:
    struct Consideration {
        AIConsiderationType Type = AIConsiderationType::HeroHealth;
        Curve OutputFunction; ///< from the fact, 0 to 1, to what it is worth
        float Multiplier = 0; ///< its weight among those of the action
        bool CanVeto = false; ///< worth nothing, it rules the action out
        FIELDS(Consideration, Type, OutputFunction, Multiplier, CanVeto);
    };
    struct Action {
        ActionType Type = ActionType::MoveToSelectedEnemy;
        std::vector<Consideration> Considerations;
        float MinimumActionTime = 0; ///< seconds
        FIELDS(Action, Type, Considerations, MinimumActionTime);
    };

    std::vector<Action> Actions;
    FIELDS(AIBehaviourPreset, Actions);

    void FillBuffers(Buffer<AIActionImmutableData>& actions,
                     Buffer<AIConsiderationImmutableData>& considerations) const;
};

/// Seconds, and degrees per second.
class AISkillPreset : public Asset {
public:
    float DamageMult = 1; ///< 0 or less counts as 1
    float AimReactionTime = 0.2f;
    float LookRotationSpeed = 500;
    float MinAbilityUsageTime = 0.5f;
    float MaxAbilityUsageTime = 4;
    FIELDS(AISkillPreset, DamageMult, AimReactionTime, LookRotationSpeed, MinAbilityUsageTime,
           MaxAbilityUsageTime);

    AISkillData GetSkillData() const;
};

class AILevelPreset : public Asset, public ILogicLevelPreset {
public:
    /// To the only human player.
    enum class TeamRelation { Ally, Enemy };
    friend ENUM_NAMES(TeamRelation, Ally, Enemy);

    /// Against a single human, bots of both teams have AllySkill. In other matches all have the EnemySkill of
    /// the first entry.
    struct MatchDifficulty {
        int Points = 0; ///< of the score, from which on it holds
        Ref<AISkillPreset> AllySkill;
        Ref<AISkillPreset> EnemySkill;
        FIELDS(MatchDifficulty, Points, AllySkill, EnemySkill);
    };
    struct HeroSkill {
        int HeroId = 0;
        TeamRelation Team = TeamRelation::Ally;
        Ref<AISkillPreset> Skill;
        FIELDS(HeroSkill, HeroId, Team, Skill);
    };
    struct AbilityUsage {
        int AbilityId = 0;
        TeamRelation Team = TeamRelation::Ally;
        float UseChance = 0.5f;
        FIELDS(AbilityUsage, AbilityId, Team, UseChance);
    };

    bool BlockHeroRepick = false;
    float AllyHealthMult = 1;
    std::vector<int> AllyTargetHeroes;
    float EnemyHealthMult = 1;
    std::vector<int> EnemyTargetHeroes;
    bool UseTaunts = true;
    AITauntUsageData TauntUsageData;
    Ref<AIBehaviourPreset> AiBehaviour;
    Ref<CollisionFilterPreset> AimCollisionFilter;
    std::vector<AbilityUsage> AbilityUsageOverrides;
    std::vector<HeroSkill> HeroSkills;
    AIDifficultyCondition Condition = AIDifficultyCondition::AllyScore;
    std::vector<MatchDifficulty> Difficulties;
    FIELDS(AILevelPreset, BlockHeroRepick, AllyHealthMult, AllyTargetHeroes, EnemyHealthMult,
           EnemyTargetHeroes, UseTaunts, TauntUsageData, AiBehaviour, AimCollisionFilter,
           AbilityUsageOverrides, HeroSkills, Condition, Difficulties);

    void Initialize(const NewEntity& level) override;
    /// By their points.
    void SortDifficulties();

private:
    AiGlobalMatchSettings MakeMatchSettings() const;
    void CreateAgent(const NewEntity& level) const;
};

} // namespace Quarvel::Gameplay::Core::Logic
