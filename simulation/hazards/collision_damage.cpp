/*
 * Keeps a short history of hits for each receiver, in a buffer on an entity linked from its
 * reaction data. Init must create that buffer before the other functions look it up.
 * SaveDamageData appends hits, and the two queries filter them by hitter and time.
 */
#include "simulation/hazards/collision_damage.h"

namespace Quarvel::Gameplay::Core::Logic {

void CollisionDamageUtils::Init(EntityManager& entities, Entity entity) {
    // A reference, so the assignment below stores the link in the component itself. A second Init
    // logs an error and keeps the existing buffer.
    DynamicBufferLink& link = entities.Get<IncomingCollisionReactionMaterialData>(entity).DamageBuffer;
    if (link.IsLinked())
        return Log::Error("DamageBuffer for IncomingCollisionReactionMaterialData already inited");
    link = DynamicBufferUtils::GetOrCreateDynamicBufferLink(entities, entity);
    entities.GetOrAdd<Buffer<CollisionDamageBuffer>>(link.LinkedEntity);
}

namespace {

auto& GetDamageBuffer(const EntityManager& entities, const IncomingCollisionReactionMaterialData& receiver) {
    return entities.Get<Buffer<CollisionDamageUtils::CollisionDamageBuffer>>(
        receiver.DamageBuffer.LinkedEntity);
}

} // namespace

void CollisionDamageUtils::SaveDamageData(EntityManager& entities,
                                          const IncomingCollisionReactionMaterialData& receiver,
                                          const CollisionDamageData& damage) {
    auto& records = GetDamageBuffer(entities, receiver);
    // The longer window decides, so a new hit doesn't drop records that the other query still
    // needs. With windows of 1 and 0.25, a hit at 5 removes a record from 3.5 and keeps one from
    // 4.5.
    double window = std::max(receiver.DamageWindowDuration, receiver.ContactWindowDuration);
    std::erase_if(records, [&](const auto& record) { return damage.Time > record.Data.Time + window; });
    records.push_back({damage});
}

bool CollisionDamageUtils::HasContactWithEntity(const EntityManager& entities,
                                                const IncomingCollisionReactionMaterialData& receiver,
                                                Entity hitter, double currentTime) {
    auto& records = GetDamageBuffer(entities, receiver);
    return std::any_of(records.begin(), records.end(), [&](const auto& record) {
        // The end is exclusive: with a window of 0.5, a hit at 10 counts as contact at 10.25 but
        // no longer at 10.5.
        return record.Data.DamageDealer == hitter &&
               record.Data.Time + receiver.ContactWindowDuration > currentTime;
    });
}

int CollisionDamageUtils::GetTotalDamageFromEntity(EntityManager& entities,
                                                   const IncomingCollisionReactionMaterialData& receiver,
                                                   Entity hitter, double currentTime) {
    auto& records = GetDamageBuffer(entities, receiver);
    // Drops expired records of every hitter, not just the one asked about. A record exactly as old
    // as the window stays and counts.
    std::erase_if(records, [&](const auto& record) {
        return currentTime > record.Data.Time + receiver.DamageWindowDuration;
    });
    int total = 0;
    for (const CollisionDamageBuffer& record : records) {
        // Repeated hits are separate records, so 3 and 4 from one hitter give 7; a hitter without
        // records gives 0.
        if (record.Data.DamageDealer == hitter) total += record.Data.Value;
    }
    return total;
}

} // namespace Quarvel::Gameplay::Core::Logic
