/*
 * Queues hits and healing for entities with health, and sums them up when the step is settled.
 * AddDamage and AddHealing only append to buffers that Init has put on a linked entity; they may
 * pass the change on to a dependent entity first. Later the queue is copied into the history,
 * totalled and cleared, in that order. The totals are only returned: health itself isn't changed
 * by them.
 */
#include "simulation/combat/health.h"

#include "foundation/contracts/team_helper.h"
#include "simulation/basics/entity_names.h"
#include "simulation/basics/ownership.h"
#include "simulation/basics/teams.h"
#include "simulation/combat/invincibility.h"
#include "simulation/physics/impact_reaction.h"
#include "simulation/shared/ability_data.h"
#include "simulation/shared/hero_tags.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// Who takes the change too, if anybody.
Entity FindDependentEntity(const EntityManager& entities, const HpData& hp, Entity receiver) {
    // A link to the receiver itself counts as none, or AddDamage and AddHealing would call
    // themselves without end. The dependent needs HpData because they fetch it without a check.
    Entity dependent = hp.DependentEntity.Entity;
    return dependent != receiver && entities.Has<HpData>(dependent) ? dependent : Entity{};
}

bool IsHeroOrActsForOne(const EntityManager& entities, Entity entity) {
    return entities.Has<CharacterTag>(entity) || entities.Has<HeroControllableEntityTag>(entity);
}

const HeroImmutableData* FindHero(const EntityManager& entities, Entity entity) {
    // Something that acts for a hero takes the level and health growth of its owner. Without hero
    // data the result is null, and dangers of the level aren't scaled.
    if (entities.Has<HeroControllableEntityTag>(entity)) {
        if (auto* owner = entities.Find<OwnerCharacterDynamicData>(entity)) entity = owner->Entity;
    }
    return entities.Find<HeroImmutableData>(entity);
}

/// Dangers of the level grow with their victim's level as its health does. The rest of the rounding waits for
/// the next hit.
int ScaleToLevel(int damage, const HeroImmutableData& hero, float& remainder) {
    auto base = static_cast<float>(damage);
    // With 0.05 per level, a hit of 10 on a hero of level 2 becomes 0.05 * 10 * 2 + 10 = 11.
    float scaled =
        hero.HeroParameters.Health.BaseHealthPerLevel * base * static_cast<float>(hero.Level) + base;
    float precise = remainder + scaled;
    int whole = Math::ToInt(precise);
    // What the conversion changed is carried over, so many small hits don't drift away from their
    // exact sum.
    remainder = precise - static_cast<float>(whole);
    return whole;
}

} // namespace

void HpDataUtils::Init(EntityManager& entities, Entity entity) {
    auto& hp = entities.Get<HpData>(entity);
    // A second call leaves the existing queues and their contents as they are.
    if (hp.HealthChangeBuffer.IsLinked()) {
        Log::Error("HealthChangeBuffer already inited for {0}", EntityUtils::GetDebugName(entities, entity));
        return;
    }
    hp.HealthChangeBuffer = DynamicBufferUtils::GetOrCreateDynamicBufferLink(entities, entity);
    entities.Add<Buffer<DamageBuffer>>(hp.HealthChangeBuffer.LinkedEntity);
    entities.Add<Buffer<HealingBuffer>>(hp.HealthChangeBuffer.LinkedEntity);
    entities.Add<Buffer<DamageHistory>>(hp.HealthChangeBuffer.LinkedEntity);
}

bool HpDataUtils::IsAlive(const EntityManager& entities, Entity entity) {
    auto* hp = entities.Find<HpData>(entity);
    return hp && IsAlive(*hp);
}

bool HpDataUtils::IsDead(const EntityManager& entities, Entity entity) {
    auto* hp = entities.Find<HpData>(entity);
    return hp && !IsAlive(*hp);
}

void HpDataUtils::AddDamage(EntityManager& entities, Entity damageReceiver, Entity damageDealer,
                            Entity ability, const Damage& damage, ImpactSource impactSource,
                            bool ignoreInvincibility) {
    auto& hp = entities.Get<HpData>(damageReceiver);
    if (Entity dependent = FindDependentEntity(entities, hp, damageReceiver)) {
        // The dependent gets the full damage, not a part of it, and is tested for team and
        // invincibility by itself. That is why this comes before the receiver's own tests. Unless
        // the damage is retargeted completely, the receiver is hit as well.
        AddDamage(entities, dependent, damageDealer, ability, damage, impactSource, ignoreInvincibility);
        if (hp.DependentEntity.DependencyType == HpDependencyType::RetargetCompletely) return;
    }
    if (damageDealer && TeamHelper::IsAlly(TeamUtils::GetTeam(entities, damageDealer),
                                           TeamUtils::GetTeam(entities, damageReceiver))) {
        return;
    }
    // The hit is queued even when it does no harm, so its dealer and ability still reach the
    // history.
    bool isHarmless =
        !ignoreInvincibility && InvincibilityDataUtils::IsDamageInvincible(entities, damageReceiver);
    GetDamageBuffer(entities, hp)
        .push_back({{impactSource, isHarmless ? Damage() : damage, damageDealer, ability}});
}

void HpDataUtils::AddHealing(EntityManager& entities, Entity healingReceiver, Entity healingDealer,
                             Entity ability, int value, HealSource healSource) {
    auto& hp = entities.Get<HpData>(healingReceiver);
    if (Entity dependent = FindDependentEntity(entities, hp, healingReceiver)) {
        AddHealing(entities, dependent, healingDealer, ability, value, healSource);
        if (hp.DependentEntity.DependencyType == HpDependencyType::RetargetCompletely) return;
    }
    // Tested only after passing the healing on, so a receiver that ignores healing doesn't keep it
    // from its dependent.
    if (entities.Has<HealingIgnoreTag>(healingReceiver)) return;
    GetHealingBuffer(entities, hp).push_back({{value, healingDealer, ability, healSource}});
}

Buffer<DamageBuffer>& HpDataUtils::GetDamageBuffer(const EntityManager& entities, const HpData& hp) {
    return entities.Get<Buffer<DamageBuffer>>(hp.HealthChangeBuffer.LinkedEntity);
}

Buffer<HealingBuffer>& HpDataUtils::GetHealingBuffer(const EntityManager& entities, const HpData& hp) {
    return entities.Get<Buffer<HealingBuffer>>(hp.HealthChangeBuffer.LinkedEntity);
}

Buffer<DamageHistory>& HpDataUtils::GetDamageHistoryBuffer(const EntityManager& entities, const HpData& hp) {
    return entities.Get<Buffer<DamageHistory>>(hp.HealthChangeBuffer.LinkedEntity);
}

DamageData HpDataUtils::GetLastRecordedDamageData(const EntityManager& entities, const HpData& hp) {
    auto& queue = GetDamageBuffer(entities, hp);
    return queue.empty() ? DamageData() : queue.back().Data;
}

DamageData HpDataUtils::GetLastDamageData(const EntityManager& entities, const HpData& hp,
                                          float lostHealthAmount) {
    // Walks the hits in order until they cover the loss: for 100 lost and hits of 60, 50 and 30,
    // the second is returned, since 100 - 60 - 50 is below 0. If they never cover it, the last hit
    // is taken.
    for (const DamageBuffer& hit : GetDamageBuffer(entities, hp)) {
        lostHealthAmount -= static_cast<float>(hit.Data.Damage.Value());
        if (lostHealthAmount <= 0) return hit.Data;
    }
    return GetLastRecordedDamageData(entities, hp);
}

float HpDataUtils::GetDamageMultiplier(const EntityManager& entities, Entity damageReceiver,
                                       ImpactSource impactSource) {
    return PhysicsMaterialUtils::GetImpactReactionMaterialData(entities, damageReceiver, impactSource)
        .DamageMultiplier;
}

bool HpDataUtils::TrySetMasterHealthActive(EntityManager& entities, Entity entity, bool isActive) {
    auto* master = entities.Find<MasterHpData>(entity);
    if (master) master->IsActive = isActive;
    return master != nullptr;
}

void HpDataUtils::CopyHealth(const HpData& from, HpData& to) {
    // The links to the queues, the dependent entity and the damage remainder stay the target's
    // own; copying the whole struct would make both share one set of queues.
    to.Hp = from.Hp;
    to.MaxHp = from.MaxHp;
}

void HpDataUtils::UpdateDamageHistory(EntityManager& entities, const HpData& hp, float timeToStoreHistory,
                                      double elapsedTime) {
    auto& history = GetDamageHistoryBuffer(entities, hp);
    std::erase_if(history, [&](const DamageHistory& hit) {
        // A hit exactly as old as the limit is kept: at 25 seconds with 10 to store, one from 15
        // stays.
        return hit.TimeStamp < elapsedTime - static_cast<double>(timeToStoreHistory);
    });
    for (const DamageBuffer& hit : GetDamageBuffer(entities, hp))
        history.push_back({hit.Data, elapsedTime});
}

// Run it once for each queue: a second run would charge the ultimates again and scale hits that
// are already scaled. The sum is 64 bits wide, so that many large hits can't overflow it.
std::int64_t HpDataUtils::GetTotalDamage(EntityManager& entities, HpData& hp, Entity damageReceiver) {
    if (entities.Has<NoPhysicalHeroTag>(damageReceiver)) return 0;
    bool isHeroOrActsForOne = IsHeroOrActsForOne(entities, damageReceiver);
    bool takesBaseDamage = entities.Has<BaseDamageOnlyTag>(damageReceiver);
    const HeroImmutableData* hero = FindHero(entities, damageReceiver);

    std::int64_t total = 0;
    for (DamageBuffer& hit : GetDamageBuffer(entities, hp)) {
        DamageData& data = hit.Data;
        float multiplier = GetDamageMultiplier(entities, damageReceiver, data.ImpactSource);
        // Leaves out the dealer's level and added damage. A hit of 100 at level 1 and 150 at the
        // dealer's own, with 10 added and a multiplier of 0.5, has a base of 50 and a value of 85.
        // Ultimates charge by the base, so a higher level doesn't fill them faster.
        int base = data.Damage.Base(multiplier);
        auto* accumulation = entities.Find<UltimateDamageAccumulationData>(data.DamageDealerEntity);
        if (accumulation && isHeroOrActsForOne)
            accumulation->AccumulatedDamage =
                Math::ToInt(static_cast<double>(accumulation->AccumulatedDamage) + base);

        int value = takesBaseDamage ? base : data.Damage.Value(multiplier);
        if (!takesBaseDamage && data.Damage.IsFromModifier && hero) {
            value = ScaleToLevel(base, *hero, hp.DamageRemainder);
            // The queue then holds what the hero really takes, with the multiplier already in it,
            // for whoever looks up the last hit afterwards.
            data.Damage = Damage(value, true);
        }
        total += value;
    }
    return total;
}

std::int64_t HpDataUtils::GetTotalHealing(const EntityManager& entities, const HpData& hp) {
    std::int64_t total = 0;
    for (const HealingBuffer& healing : GetHealingBuffer(entities, hp))
        total += healing.Data.Value;
    return total;
}

// Comes after the totals, or the same hits would count again in the next step. The history stays,
// since its entries leave by age.
void HpDataUtils::ClearBuffers(EntityManager& entities, const HpData& hp) {
    GetDamageBuffer(entities, hp).clear();
    GetHealingBuffer(entities, hp).clear();
}

} // namespace Quarvel::Gameplay::Core::Logic
