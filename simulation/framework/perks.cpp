/*
 * Gathers the effects that other files register through PERK_CHANGES in one process-wide list.
 * Perks reach an entity as a queued PerkInitData, and ApplyPerksToEntity matches them by type
 * against that list.
 */
#include "simulation/framework/perks.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

// A function-local static is built on first use, so registrations during static initialization
// don't depend on the order of the files.
std::vector<PerkEffect>& AllPerkEffects() {
    static std::vector<PerkEffect> all;
    return all;
}

} // namespace

bool PerkUtils::AddEffect(const PerkEffect& effect) {
    AllPerkEffects().push_back(effect);
    return true;
}

void PerkUtils::AddPerkInitData(CommandBuffer& commands, Entity entity,
                                std::span<const StartPerkData> perks) {
    if (perks.empty()) return;
    PerkInitData data;
    constexpr std::size_t capacity = 63;
    // 63 perks still fit; with 64 the entity gets no PerkInitData.
    if (perks.size() > capacity) {
        Log::Error("Perk count ({0}) is to large for {1} ({2})", perks.size(),
                   TypeName<decltype(data.Perks)>(), capacity);
        return;
    }
    for (const StartPerkData& perk : perks)
        data.Perks.Add(perk);
    commands.Add(entity, data);
}

void PerkUtils::ApplyPerksToEntity(const EntityManager& entities, Entity entity,
                                   std::span<const StartPerkData> perks) {
    for (auto& [type, value] : perks) {
        // There is no early exit, as several effects may share a type. Perks of one type add up in
        // turn: scales of 1.5 and 2 make a stat 3 times as large.
        for (const PerkEffect& effect : AllPerkEffects()) {
            if (effect.Type == type) effect.Apply(entities, entity, value);
        }
    }
}

} // namespace Quarvel::Gameplay::Core::Logic
