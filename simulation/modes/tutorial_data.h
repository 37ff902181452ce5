// The tutorial: a match in which the player's screens lead him through a list of steps. Objects of the level
// are authored by their link ids and become entities as the match begins. Times are in seconds.
#pragma once

#include "engine/core/fields.h"
#include "foundation/contracts/match_types.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// What completes a step.
enum class TutorialConditionType {
    None,    ///< nothing is left to do
    Move,    ///< the player's hero reaches an object
    Point,   ///< his team captures a point while he stands on it
    Death,   ///< objects die
    Collect, ///< his hero carries all gems of the tutorial
};
ENUM_NAMES(TutorialConditionType, None, Move, Point, Death, Collect);

/// How the player stands to his current step.
enum class TutorialFrameState { None, Prepare, Wait, Complete, Error };
enum class TutorialStepResult { Wait, Complete, Error };

/// A system that doesn't run in the tutorial, or only from some step on.
struct TutorialDisableSystemData {
    FixedString128 SystemName;
    bool IsMatch = false; ///< nor after the player has completed it
};
using TutorialSystems = FixedList<TutorialDisableSystemData, 31>;

// As authored

/// What a designer's new entry names.
inline constexpr int TutorialDefaultId = 631045;

struct TutorialSpawnPointData {
    int HeroId = TutorialDefaultId;
    int SpawnPointId = TutorialDefaultId;
    FIELDS(TutorialSpawnPointData, HeroId, SpawnPointId);
};
struct TutorialStartAbilityData {
    int AbilityId = TutorialDefaultId;
    float StartProgress = 0;     ///< of its charge
    bool DisableOnStart = false; ///< it doesn't charge until a step allows it
    FIELDS(TutorialStartAbilityData, DisableOnStart, StartProgress, AbilityId);
};
struct TutorialDeathData {
    int DeathObject = 0;
    int LinkObject = 0; ///< destroyed when the first object of the step dies
    bool IsBot = false; ///< to the player it looks like one
    FIELDS(TutorialDeathData, DeathObject, LinkObject, IsBot);
};

/// On the level's own entity.
struct TutorialInitData {
    TutorialSystems Systems;
    int StartHeroId = 0;
    FixedList<TutorialSpawnPointData, 7> EnemyHeroIds;
    FixedList<TutorialSpawnPointData, 7> AllyHeroIds;
    int StartCaptureAllyPointValue = 0;
    int StartCaptureEnemyPointValue = 0;
    float PlayerFactorDamage = 1;
    float MinPlayerFactorHp = 0; ///< the share of its health that the player's hero always keeps
    FixedList<TutorialStartAbilityData, 5> PlayerAbilityProgresses;
    Team CaptureTeam = Team::Unknown;
    float MinCooldown = 0; ///< no ability takes longer while the steps run
    float FirstGemDelay = 0;
    float FirstGemsSpawnPeriod = 0;
    FixedList<int, 15> GemSpawns;
    int Barrier = 0;
};

/// Each on an entity of its own.
struct TutorialInitStep {
    int Index = 0;
    TutorialConditionType Type = TutorialConditionType::None;
    int MoveObject = 0;
    int CaptureObject = 0;
    FixedList<TutorialDeathData, 10> DeathObjects;
    FixedList<int, 31> SelectedObjects;
    TutorialSystems Systems;
    FixedList<int, 31> EnbleAbilities;
    bool EnableBarrier = false;
    bool SpawnGems = false;
};

// In the match

struct TutorialDeathObject {
    Entity DeathObject;
    Entity LinkObject;
    bool IsBot = false;
};
/// Beside the authored step. Objects that it doesn't need, or that the level doesn't have, are null.
struct TutorialStep {
    int Index = 0;
    TutorialConditionType Type = TutorialConditionType::None;
    Entity MoveObject;
    Entity CaptureObject;
    Entity Player;
    FixedList<TutorialDeathObject, 6> DeathObjects;
    FixedList<Entity, 15> SelectedObjects; ///< seen only while the step runs
    TutorialSystems Systems;               ///< run from this step on
    FixedList<int, 31> EnableAbilities;    ///< can charge from this step on
    int CollectCount = 0;
    float FirstGemDelay = 0;
    float FirstGemsSpawnPeriod = 0;
    FixedList<int, 31> GemSpawns;
    bool IsDeath = false; ///< the link object of the first dead is gone
    Entity EnableBarrier;
};
/// On a step while it runs.
struct TutorialStepActiveTag {
    TutorialStepResult Result = TutorialStepResult::Wait;
};
/// On a step that has gems left to spawn.
struct TutorialSpawnGemsData {
    double TimerStart = 0;
};

/// On an object that the player must reach.
struct TutorialObjectData {
    int StepIndex = 0;
    bool Triggered = false; ///< he has, in that step
};

/// On the player whom the tutorial is for.
struct TutorialPlayerData {
    bool Completed = false; ///< he has seen all of it
    TutorialFrameState Condition = TutorialFrameState::None;
    int CurrentStep = 0; ///< its place among the steps
    FixedList<Entity, 511> Steps;
};

} // namespace Quarvel::Gameplay::Core::Logic
