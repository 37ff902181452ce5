// What a bot can do, and by what it decides: each action is worth the mean of its considerations.
#pragma once

#include "engine/core/fields.h"
#include "engine/physics/collision_filter.h"
#include "simulation/basics/sampled_animation_curve.h"
#include "simulation/bots/skill_data.h"

namespace Quarvel::Gameplay::Core::Logic {

enum class ActionType : std::uint8_t {
    MoveToSelectedEnemy = 0,
    StopAndAttackEnemy = 1,
    AttackSelectedEnemyWithMove = 2,
    FallbackToSafety = 3,
    StandIdle = 4,
    MoveToObjectivePosition = 5,
    MoveToPoi = 6,
    MoveToGemPosition = 100,
    MoveToClosestEnemyWithRequiredGems = 101,
    MoveToClosestAllyGemMode = 102,
    FallbackToSafetyGemMode = 103,
    RunAwayFromLaser = 105
};
ENUM_NAMES(ActionType, MoveToSelectedEnemy, StopAndAttackEnemy, AttackSelectedEnemyWithMove, FallbackToSafety,
           StandIdle, MoveToObjectivePosition, MoveToPoi, MoveToGemPosition,
           MoveToClosestEnemyWithRequiredGems, MoveToClosestAllyGemMode, FallbackToSafetyGemMode,
           RunAwayFromLaser);

enum class AIConsiderationType {
    HeroHealth = 0,
    HasPath = 1,
    HasAttackTarget = 2,
    UltimateCharge = 3,
    SelectedEnemyHealth = 4,
    DistanceToSelectedEnemy = 5,
    SelectedEnemyIsVisible = 6,
    SelectedEnemyInEffectiveWeaponRange = 7,
    PotentialEnemyHealth = 8,
    DistanceToPotentialEnemy = 9,
    PotentialEnemyIsVisible = 10,
    PotentialEnemyInEffectiveWeaponRange = 11,
    DistanceToEnemyBase = 100,
    AlliesAlive = 101,
    EnemiesAlive = 102,
    Random = 103,
    DistanceToAllyBase = 150,
    DistanceToClosestAlly = 151,
    HasObjective = 200,
    DistanceToObjective = 201,
    ObjectiveUnderControl = 202,
    ObjectiveUnderAttack = 203,
    AlliesOnObjective = 204,
    EnemiesOnObjective = 205,
    DistanceToNearestGem = 225,
    IsEnemyGemsOvertime = 226,
    IsAllyGemsOvertime = 227,
    CharacterHasGems = 228,
    DistanceToClosestBarrier = 229,
    DistanceToMedKit = 230,
    DistanceToUltimateCharge = 231,
    DistanceToLaser = 232,
    GuardsGemLead = 233
};
ENUM_NAMES(AIConsiderationType, HeroHealth, HasPath, HasAttackTarget, UltimateCharge, SelectedEnemyHealth,
           DistanceToSelectedEnemy, SelectedEnemyIsVisible, SelectedEnemyInEffectiveWeaponRange,
           PotentialEnemyHealth, DistanceToPotentialEnemy, PotentialEnemyIsVisible,
           PotentialEnemyInEffectiveWeaponRange, DistanceToEnemyBase, AlliesAlive, EnemiesAlive, Random,
           DistanceToAllyBase, DistanceToClosestAlly, HasObjective, DistanceToObjective,
           ObjectiveUnderControl, ObjectiveUnderAttack, AlliesOnObjective, EnemiesOnObjective,
           DistanceToNearestGem, IsEnemyGemsOvertime, IsAllyGemsOvertime, CharacterHasGems,
           DistanceToClosestBarrier, DistanceToMedKit, DistanceToUltimateCharge, DistanceToLaser,
           GuardsGemLead);

// On the entity that all bots are made after, as elements of buffers. An id is the element's place there.

struct AIActionImmutableData {
    std::uint8_t Id = 0;
    ActionType Type = ActionType::MoveToSelectedEnemy;
    FixedList<std::uint8_t, 62> ConsiderationIds;
    float ActionTimeout = 0; ///< seconds in which it isn't given up
};
struct AIConsiderationImmutableData {
    std::uint8_t Id = 0;
    AIConsiderationType Type = AIConsiderationType::HeroHealth;
    SampledAnimationCurve Curve; ///< from the fact, 0 to 1, to its share of the worth
    bool CanVeto = false;        ///< nothing from this one, and the action is worth nothing
};

struct AIAgentInitData {
    CollisionFilter AimCollisionFilter; ///< what hides their targets
    AISkillData Skill;
    std::uint8_t StartAction = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
