// What the level as a whole knows, and how its objects find each other.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Marks the level's own entity.
struct EnvironmentData {};
struct WorldBoundsData {
    glm::vec3 WorldBounds{0}; ///< how far the world reaches from the origin
    float VelocityDampHeight = 0;
};
/// How long it takes to come back to life, in seconds.
struct SpawnPointTimers {
    float SpawnPointBusyTime = 0; ///< in which nobody else comes out of the same place
    float RespawnTime = 0;
    float AiFirstSpawnMinDelay = 0;
};
/// The respawn time of human players; also on each of them.
struct PlayerRespawnTimeOverride {
    float Time = 0;
};

/// Until the first heroes have spawned. Whatever happens on the level by itself waits for that.
struct FirstHeroesSpawnDelay {
    bool IsDelayStarted = false;
    float DelayRemainingTime = 0; ///< seconds
};

/// Two players of one team may play the same hero.
struct NoUseUniqueTeamHeroesTag {};
/// The players' views may show what weapons aim at.
struct SyncServerAimConesTag {};

/// Who is credited with an elimination. Times in seconds.
struct EliminationSettings {
    float DamageHistoryTime = 3;
    float TotalDamagePercentThreshold = 0.2f; ///< the share of the damage that makes an assistant
    float ComboTime = 3;                      ///< between two eliminations of one combo
    int MinCombo = 3;                         ///< shorter ones aren't worth a word
};

/// Marks the entity with the level's debug settings.
struct GameplayDebugData {};

/// Where an object belongs that the match has added, until the first step has put it there.
struct MechanicObjectInitData {
    glm::vec3 Position{0};
};

/// An object that others refer to by this id.
struct SceneObjectLinkedData {
    int LinkedId = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
