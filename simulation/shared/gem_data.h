// Gems lie around, fly to a hero, are carried by him and fall when he dies. The team that holds enough of
// them for long enough wins.
#pragma once

#include "engine/core/fields.h"
#include "engine/physics/collision_filter.h"
#include "foundation/contracts/match_types.h"
#include "simulation/basics/time_based_float.h"

namespace Quarvel::Gameplay::Core::Logic {

struct GemData {
    Entity AttractionHeroTarget;          ///< to whom it flies
    float LifeTime = 0;                   ///< seconds in play
    double TargetFullyAttractionTime = 0; ///< when it arrives, in seconds of the match
    glm::vec3 SpawnPosition{0};
    bool IsInBarriers = false;
    float InBarriersTime = 0; ///< seconds
};

/// On the place that they come out of, in metres.
struct GemSpawnerStaticData {
    float MaxSpawnRadius = 0;
    float SpawnHeight = 0;
};

/// How gems fall from a hero.
struct ThrowFromCharacterStaticData {
    float VerticalStartDistance = 0;
    float HorizontalStartDistance = 0;
    float VerticalForce = 0;
    float HorizontalForce = 0;
    FIELDS(ThrowFromCharacterStaticData, VerticalStartDistance, HorizontalStartDistance, VerticalForce,
           HorizontalForce);
};

/// The rules of the mode; a singleton. Metres and seconds.
struct GemGrabModeStaticData {
    int LinkObjectId = 0; ///< the object of the level that gems come out of
    float FirstGemSpawnTime = 0;
    float GemSpawnPeriod = 0;
    FixedList<Entity, 511> AllGems;
    int MinGemsToTimer = 0;
    TimeBasedFloatData TimeToWinBurnout;
    ThrowFromCharacterStaticData ThrowFromCharacterData;
    float GemAttractionTime = 0;
    float DistanceToFullyCollect = 0;
    int MinEnemyGemsToTarget = 0; ///< for bots, as the next two
    float MinEnemyGemsPercentToTarget = 0;
    float GemInvisibilityTimeForBots = 0;
    float GroundCastRadius = 0;
    CollisionFilter GemBarrierFilter;
    CollisionFilter GemCollisionsFilter;
    float GemInBarriersDestroyTime = 0;
};
struct GemGrabModeDynamicData {
    int SpawnedCount = 0;
    float TimeFromLastSpawn = 0;
    int Team1Score = 0;
    int Team2Score = 0;
    Team LastDominatingTeam = Team::Unknown;
    float ElapsedTimeToWin = 0; ///< seconds left
    bool WasFirstTimer = false;
    float TimeFromFirstTimer = 0;
};

// On a hero

/// An element of a buffer: a gem that he carries.
struct CharacterGem {
    Entity Gem;
};
struct HeroGemsData {
    glm::vec3 ValidPositionToThrow{0}; ///< where his gems can fall
    Entity AttractionGemEntity;        ///< the one that flies to him
};
/// Switched on while he touches a place where gems can't lie.
struct HeroInBarriers {
    static constexpr bool Enableable = true;
};

} // namespace Quarvel::Gameplay::Core::Logic
