// A player between the death of his hero and its return, and the places where heroes return.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

// On a player

struct PlayerData {
    bool Active = false; ///< his hero is in play
    bool IsNearObjective = false;
    int RespawnCounter = 0; ///< the first spawn included
    Entity LastSpawnedEntity;
};

/// Switched on while the player waits.
struct RespawnData {
    static constexpr bool Enableable = true;
    float Time = 0;          ///< seconds; goes on below 0 while he can't spawn
    Entity SpawnPointEntity; ///< where, for this once; null for any free place
    bool FirstSpawn = false;
};
struct BlockRespawnTag {};

/// Switched on by each spawn, until the players have been told.
struct SyncRespawnData {
    static constexpr bool Enableable = true;
    int RespawnCounter = 0;
    float RespawnRotation = 0; ///< the way the hero faces, in degrees
};

/// For the result of the match.
struct PlayerBattleStatsData {
    int LastUsedHeroId = 0;
    FixedList<Entity, 63> UsedHeroEntities; ///< each once, in the order of their first use
    int KillsAmount = 0;
    int DeathsAmount = 0;
    int AssistsAmount = 0;
    int OvertimesCount = 0;
    int OvertimeDuration = 0;
};

// On a place

struct SpawnPointData {
    float ReadyTimer = 0; ///< seconds in which nobody else should spawn here
};
/// Only for those who are sent there.
struct BlockFindSpawnPointTag {};

/// Whoever stands here can't be hurt, nor for some seconds after he has left.
struct SafeZoneData {
    float InvincibilityTime = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
