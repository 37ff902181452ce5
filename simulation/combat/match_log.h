// What happened in a match, for its statistics: hits, eliminations, abilities, time on points. Records lie in
// a buffer on the level's entity, and on each player's log entity, until the output tells the players.
#pragma once

#include <span>

#include "engine/ecs/command_buffer.h"
#include "foundation/contracts/match_result_log.h"
#include "simulation/combat/health_data.h"

namespace Quarvel::Gameplay::Core::Logic {

/// An element of the buffer.
struct MatchLogInfoData {
    Entity Owner; ///< the character who acted
    Entity Target;
    Quarvel::ImpactSource ImpactSource = Quarvel::ImpactSource::None;
    bool IsFromModifier = false;
    MatchLogType LogType = MatchLogType::Damage;
    FixedList<Entity, 7> Abilities;
    int Value = 0; ///< an amount, or 1 for an event that is counted
    bool IsFinalHit = false;
    int Count = 0;
};

/// Nothing is logged on an entity without the buffer.
namespace MatchLogInfoUtils {

void Init(CommandBuffer& commands, Entity log);
void ClearBuffer(EntityManager& entities, Entity log);

// Damage and health

void AddDamageRecord(EntityManager& entities, Entity log, Entity owner, Entity target, Entity ability,
                     int value, bool isFinalHit, bool isFromModifier);
void AddKnockoutRecord(EntityManager& entities, Entity log, Entity owner, Entity target, Entity ability,
                       ImpactSource impactSource, int value);
void AddHealRecord(EntityManager& entities, Entity log, Entity owner, Entity target, Entity ability,
                   int value, HealSource healSource);
void AddRegenerationRecord(EntityManager& entities, Entity log, Entity owner, Entity target, int value);

/// Also for the killer who defended his team's point by it.
void LogCharacterDeath(EntityManager& entities, Entity log, Entity victim, const DamageData& lastDamage,
                       int eliminationCounter);
void LogElimination(EntityManager& entities, Entity log, Entity victim, Entity eliminator,
                    std::span<const Entity> abilities, int count);
/// Of somebody who is credited with an elimination that another one finished.
void AddAssistRecord(EntityManager& entities, Entity log, Entity owner, Entity target);
void LogEliminationCombo(EntityManager& entities, Entity log, Entity character, int count);

// Abilities

void AddUseAbility(EntityManager& entities, Entity log, Entity owner, Entity ability);
void AddExecuteAbility(EntityManager& entities, Entity log, Entity owner, Entity target, Entity ability);
/// What a hero did while the ability ran; nothing is no record.
void LogConditionalDamage(EntityManager& entities, Entity log, Entity hero, Entity ability, int value);
void LogConditionalEliminations(EntityManager& entities, Entity log, Entity hero, Entity ability, int value);

// Modes

void AddCapturePointRecord(EntityManager& entities, Entity log, Entity character);
void AddTimeOnPointRecord(EntityManager& entities, Entity log, Entity character, MatchLogType logType,
                          int seconds);
void AddGemCollectRecord(EntityManager& entities, Entity log, Entity character);
void AddUltimateChargeCollectRecord(EntityManager& entities, Entity log, Entity character);
void LogModifierUsage(EntityManager& entities, Entity log, Entity owner);

/// As players and statistics know it.
MatchResultLog ToResultLog(const EntityManager& entities, const MatchLogInfoData& record);

} // namespace MatchLogInfoUtils

} // namespace Quarvel::Gameplay::Core::Logic
