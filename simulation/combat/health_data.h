// What everything has that can be hurt: heroes, their ragdolls, walls, breakable parts of the level. Damage
// and healing wait in queues until the health system settles them, once a step; see health.h for how to get
// them there.
#pragma once

#include "foundation/contracts/match_result_log.h"
#include "simulation/basics/dynamic_buffer_utils.h"
#include "simulation/combat/buffable_value.h"
#include "simulation/combat/damage.h"

namespace Quarvel::Gameplay::Core::Logic {

enum class HpDependencyType {
    None,               ///< the other entity is hurt as well
    RetargetCompletely, ///< the other entity is hurt instead
};
struct DependentHpEntity {
    HpDependencyType DependencyType = HpDependencyType::None;
    Engine::Entity Entity;
};

/// Alive while Hp is above 0.
struct HpData {
    int Hp = 0;
    int MaxHp = 0;
    float DamageRemainder = 0; ///< of the dangers of the level, which grow with the victim's level
    float RegenRemainder = 0;
    DependentHpEntity DependentEntity;
    DynamicBufferLink HealthChangeBuffer; ///< the entity with the buffers below
};

struct DamageData {
    Quarvel::ImpactSource ImpactSource = Quarvel::ImpactSource::None;
    Logic::Damage Damage;
    Entity DamageDealerEntity; ///< the hero; null for a danger of the level
    Entity Ability;
};

enum class HealSource { None, MedkitHeal, Count };

struct HealingData {
    int Value = 0;
    Entity HealingDealerEntity;
    Entity Ability;
    Logic::HealSource HealSource = Logic::HealSource::None;
};

// Elements of buffers.

/// Queued in this step.
struct DamageBuffer {
    DamageData Data;
};
struct HealingBuffer {
    HealingData Data;
};
/// The last few seconds, by which eliminations are credited.
struct DamageHistory {
    Logic::DamageData DamageData;
    double TimeStamp = 0; ///< seconds of the match
};

/// Hits count as if their dealer were at level 1.
struct BaseDamageOnlyTag {};
struct HealingIgnoreTag {};

/// On a hero. It regenerates after some time without damage, and not while this is switched off.
struct HealthRegenerationData {
    static constexpr bool Enableable = true;
    float StartDelay = 0;                     ///< seconds
    float Timer = 0;                          ///< seconds until it begins; goes on below 0
    BuffableValue BuffableHealthPercentRegen; ///< the share of MaxHp in a second
};

/// The entity's health follows its master's, as a ragdoll's follows its hero's.
struct MasterHpData {
    bool IsActive = false;
    Entity MasterHpEntity;
};

/// On every hero; switched on while it is spawned and alive.
struct ActiveHeroTag {
    static constexpr bool Enableable = true;
};

/// On a hero while one of its abilities counts what it does meanwhile.
struct ConditionalDamageData {
    Entity conditionalAbility;
    float TotalDamage = 0;
    int Eliminations = 0;

    bool Any() const { return TotalDamage > 0 || Eliminations > 0; }
};

/// On a player whose hero can't die.
struct NoDeathTag {};

/// On a dead hero.
struct KillerData {
    Entity Killer; ///< null when nobody dealt the last hit
};

} // namespace Quarvel::Gameplay::Core::Logic
