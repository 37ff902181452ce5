// Quests, the tasks that they count, and the heroes' careers.
#pragma once

#include "design_data/records/prices.h"
#include "design_data/records/rules.h"

namespace Quarvel::Design {

struct Quest {
    QuestType Type{};
    QuestDifficulty Difficulty{};
    int MaxProgress = 0;
    Link<EntityType::Task> TaskId;
    int Id = 0;
    FIELDS(Quest, Type, Difficulty, MaxProgress, TaskId, Id);
};

struct CareerNode {
    Link<EntityType::Quest> QuestId;
    Link<EntityType::Dialog> DialogId;
    Link<EntityType::RewardDescriptionHandler> RewardId;
    Box<ConditionRoot> IsAvailable;
    int Id = 0;
    FIELDS(CareerNode, QuestId, DialogId, RewardId, IsAvailable, Id);
};

struct QuestReward {
    Map<QuestDifficulty, RewardDescription> DifficultyRewards;
    FIELDS(QuestReward, DifficultyRewards);
};

/// A quest's rules run in the context of the quest and its week or hero.
struct QuestSettings {
    Map<QuestType, QuestReward> Rewards; // of all but career quests
    Box<ConditionRoot> AvailableComplete;
    Link<EntityType::Counter> ProgressCounterId;
    Box<ImpactRoot> CompleteQuestImpact;
    Box<ImpactRoot> GenerateCareerQuestImpact; // in the context of the hero
    Box<FormulaRoot> MaxProgress;
    Box<ConditionRoot> CheckDialogSpeakers; // in the context of a career node
    FIELDS(QuestSettings, Rewards, AvailableComplete, ProgressCounterId, CompleteQuestImpact,
           GenerateCareerQuestImpact, MaxProgress, CheckDialogSpeakers);
};

struct QuestStatic {
    Entities<EntityType::Quest, Quest> QuestCollection;
    Entities<EntityType::CareerNode, CareerNode> CareerCollection;
    Box<QuestSettings> Settings;
    FIELDS(QuestStatic, QuestCollection, CareerCollection, Settings);
};

struct Task {
    TaskCheckType CheckType{};
    Box<ConditionRoot> Available;
    Box<ImpactRoot> FinishMatchImpact;
    Box<ImpactRoot> PostCreateImpact;
    TaskType Type{};
    int Id = 0;
    FIELDS(Task, CheckType, Available, FinishMatchImpact, PostCreateImpact, Type, Id);
};

struct TaskSettings {
    Box<FormulaRoot> RefreshDailyTime;
    Box<FormulaRoot> RefreshWeekTime;
    Box<ImpactRoot> RefreshDailyImpact; // these two are never run: quests renew by the timed refreshes
    Box<ImpactRoot> RefreshWeekImpact;
    Box<FormulaRoot> CurrentWeekCounter;
    Box<FormulaRoot> CurrentProgress;
    Link<EntityType::Counter> HeroCounter;
    int CountWeeks = 0;
    FIELDS(TaskSettings, RefreshDailyTime, RefreshWeekTime, RefreshDailyImpact, RefreshWeekImpact,
           CurrentWeekCounter, CurrentProgress, HeroCounter, CountWeeks);
};

struct TasksStatic {
    Entities<EntityType::Task, Task> TaskCollection;
    Box<TaskSettings> Settings;
    FIELDS(TasksStatic, TaskCollection, Settings);
};

} // namespace Quarvel::Design
