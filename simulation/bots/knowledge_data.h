// What a bot knows: of its own hero in every step, of the world around it whenever it has to decide.
#pragma once

#include <cfloat>

#include "foundation/contracts/match_types.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Metres and degrees.
struct WeaponParams {
    float WeaponRange = 0;
    float WeaponAngle = 0;
    // For an attack on the move
    float AttackWithMoveAngle = 0;
    float AttackWithMoveRadius = 0; ///< how near the bot goes to its enemy; below 0, past him
};

struct AIBaseKnowledgeData {
    static constexpr std::size_t MaxAbilities = 7;
    Entity CharacterEntity; ///< the hero in play, if any
    WeaponParams CurrentWeapon;
    FixedList<Entity, MaxAbilities> Abilities; ///< those it can use, without its weapon
    /// Where its target was, from the hero, along x and z; the oldest first. The bot aims at that one.
    std::vector<glm::vec2> AimPositions;
    glm::vec3 Position{0};
    glm::vec3 Forward{0};
    bool IsInvisible = false;
    float HealthPercent = 0; ///< 0 to 1
    float UltimateCharge = 0;
    Entity TargetEntity; ///< the selected enemy while he is alive
    bool HasPath = false;
    glm::vec3 PathWaypoint{0};
};

/// Another character. Without one, he is as far away as can be.
struct AICharacterData {
    Engine::Entity Entity;
    float HealthPercent = 0; ///< 0 to 1
    glm::vec3 Position{FLT_MAX};
    float Distance = FLT_MAX;
    bool IsVisible = false;

    bool IsBetter(const AICharacterData& other) const { return IsVisible && Distance < other.Distance; }
    /// It stays as visible as it was.
    void Save(Engine::Entity entity, const glm::vec3& position, float distance, float healthPercent) {
        Entity = entity;
        Position = position;
        Distance = distance;
        HealthPercent = healthPercent;
    }
};

struct ObjectiveInfo {
    bool IsValid = false; ///< there is a capture point
    bool IsUnderControl = false;
    bool IsUnderAttack = false;
    glm::vec3 Position{0};
    float Radius = 0;
    float Distance = 0;
    int AlliesCount = 0; ///< on the point
    int EnemyCount = 0;
};

struct GemModeInfo {
    bool IsGemMode = false;
    bool HasGemsOnGround = false;
    int CharacterGemCount = 0;
    glm::vec3 GemPosition{0}; ///< of the nearest
    float GemDistance = 0;
    bool IsAllyOvertime = false;
    bool IsEnemyOvertime = false;
    bool GuardsLead = false;            ///< its team has more gems than the other, many of them with it
    float DistanceToClosestBarrier = 0; ///< squared, along the ground
};

/// What lies ready to be picked up.
struct PoiInfo {
    bool IsActive = false;
    MatchModifierType ModifierType = MatchModifierType::None;
    float DistanceToClosestPoi = 0;
    glm::vec3 ClosestPoiPosition{0};
};

struct LaserInfo {
    bool IsActive = false;
    float Distance = 0; ///< along the ground
    glm::vec3 Position{0};
};

/// Switched on in the steps in which a decision is due; only then it is up to date.
struct AIExtendedKnowledgeData {
    static constexpr bool Enableable = true;
    AICharacterData PotentialTarget; ///< the nearest enemy but the selected one
    AICharacterData SelectedTarget;  ///< whom the bot fights
    AICharacterData ClosestAlly;
    AICharacterData ClosestEnemyWithRequiredGems; ///< who carries enough to be hunted
    Entity AttackTarget;                          ///< nobody, at present
    std::optional<glm::vec3> EnemyBase;           ///< from where the enemies come
    float DistanceToEnemyBase = 0;
    float DistanceToAllyBase = 0;
    int AllyTeamCount = 0; ///< alive, the bot's own hero included
    int EnemyTeamCount = 0;
    ObjectiveInfo Objective;
    GemModeInfo GemMode;
    Logic::PoiInfo PoiInfo;
    Logic::LaserInfo LaserInfo;
};

} // namespace Quarvel::Gameplay::Core::Logic
