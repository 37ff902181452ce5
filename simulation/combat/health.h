// How things get hurt and healed. Nothing changes health at once: hits and healing are queued here, and the
// health system settles them at the end of the step.
//
// Who is hurt must have HpData, and its queues.
#pragma once

#include "simulation/combat/health_data.h"

namespace Quarvel::Gameplay::Core::Logic::HpDataUtils {

/// Gives an entity its queues; once.
void Init(EntityManager& entities, Entity entity);

inline bool IsAlive(const HpData& hp) {
    return hp.Hp > 0;
}
// Who has no health can't die, and is neither.
bool IsAlive(const EntityManager& entities, Entity entity);
bool IsDead(const EntityManager& entities, Entity entity);
/// 0 to 1
inline float GetShare(const HpData& hp) {
    return static_cast<float>(hp.Hp) / static_cast<float>(hp.MaxHp);
}

/// Allies don't hurt each other. The dealer is a hero, or null for a danger that hurts everybody. Somebody
/// who can't be damaged takes a hit of 0, unless it ignores that.
void AddDamage(EntityManager& entities, Entity damageReceiver, Entity damageDealer, Entity ability,
               const Damage& damage, ImpactSource impactSource, bool ignoreInvincibility = false);
void AddHealing(EntityManager& entities, Entity healingReceiver, Entity healingDealer, Entity ability,
                int value, HealSource healSource = HealSource::None);

Buffer<DamageBuffer>& GetDamageBuffer(const EntityManager& entities, const HpData& hp);
Buffer<HealingBuffer>& GetHealingBuffer(const EntityManager& entities, const HpData& hp);
Buffer<DamageHistory>& GetDamageHistoryBuffer(const EntityManager& entities, const HpData& hp);

/// The last hit in the queue; one of nobody when there is none.
DamageData GetLastRecordedDamageData(const EntityManager& entities, const HpData& hp);
/// The hit that used up so much health.
DamageData GetLastDamageData(const EntityManager& entities, const HpData& hp, float lostHealthAmount);

/// How much more than others the receiver takes from such an impact.
float GetDamageMultiplier(const EntityManager& entities, Entity damageReceiver, ImpactSource impactSource);

/// An entity that follows a master's health does so from now on, or no longer. False when it has no master.
bool TrySetMasterHealthActive(EntityManager& entities, Entity entity, bool isActive);
/// Only the health itself, not what belongs to its owner.
void CopyHealth(const HpData& from, HpData& to);

// For the health system, in this order

/// Forgets what is older than this, and takes in the queue.
void UpdateDamageHistory(EntityManager& entities, const HpData& hp, float timeToStoreHistory,
                         double elapsedTime);
/// Also charges the dealers' ultimate abilities, and writes into the queue what dangers of the level do to a
/// hero of the receiver's level.
std::int64_t GetTotalDamage(EntityManager& entities, HpData& hp, Entity damageReceiver);
std::int64_t GetTotalHealing(const EntityManager& entities, const HpData& hp);
void ClearBuffers(EntityManager& entities, const HpData& hp);

} // namespace Quarvel::Gameplay::Core::Logic::HpDataUtils
