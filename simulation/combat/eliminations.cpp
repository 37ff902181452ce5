/*
 * Turns the recent damage to a dead victim into credit for the heroes who dealt it. A death groups
 * the victim's damage history by player, logs an elimination for the killer and for those above a
 * threshold, and raises their streaks and combos. EndStep then announces the combos and resets the
 * victims' records, so it has to follow all deaths of the step. Start must come first, since it
 * fills the table of heroes that can have a streak.
 */
#include "simulation/combat/eliminations.h"

#include "simulation/basics/ownership.h"
#include "simulation/combat/health.h"
#include "simulation/combat/match_log.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

/// What one player, or something that belongs to none, did to a victim in the last seconds.
struct Contribution {
    Entity Owner;
    Entity Dealer; ///< the last of his heroes to hit, since he may have changed
    float Damage = 0;
    std::vector<Entity> Abilities; ///< each once
};

Entity OwnerOf(const EntityManager& entities, Entity dealer) {
    auto* player = entities.Find<OwnerPlayerEntityData>(dealer);
    return player ? player->Entity : dealer;
}

std::vector<Contribution> GroupByOwner(const EntityManager& entities, const Buffer<DamageHistory>& history) {
    std::vector<Contribution> contributions;
    // The history runs from the oldest hit to the newest, so the dealer written last is the
    // latest. Hits of 30 by one hero and 20 by another of the same player become one entry of 50
    // with the second hero as its dealer.
    for (auto& [hit, time] : history) {
        Entity owner = OwnerOf(entities, hit.DamageDealerEntity);
        auto found = std::ranges::find(contributions, owner, &Contribution::Owner);
        if (found == contributions.end()) found = contributions.insert(found, {.Owner = owner});
        found->Dealer = hit.DamageDealerEntity;
        found->Damage += static_cast<float>(hit.Damage.Value());
        auto& abilities = found->Abilities;
        if (std::find(abilities.begin(), abilities.end(), hit.Ability) == abilities.end())
            abilities.push_back(hit.Ability);
    }
    return contributions;
}

} // namespace

void Eliminations::Start(EntityManager& entities, const EliminationSettings& settings) {
    _settings = settings;
    _heroes.clear();
    _currentVictims.clear();
    for (auto [hero] : entities.Each<With<HeroImmutableData>, IncludeDisabled>())
        _heroes[hero] = {};
}

void Eliminations::LogCharacterDeath(EntityManager& entities, Entity environment, Entity victim,
                                     const HpData& hp, const DamageData& lastHit, double time) {
    Entity killer = lastHit.DamageDealerEntity;
    Entity killersOwner = OwnerOf(entities, killer);
    auto contributions = GroupByOwner(entities, HpDataUtils::GetDamageHistoryBuffer(entities, hp));
    float total = 0;
    for (const Contribution& contribution : contributions)
        total += contribution.Damage;

    // The killer is credited from this list too, so the last hit must already be in the history.
    // With a threshold of 0.2 and 100 damage in all, 30 earns an assist and 10 doesn't. Damage
    // without a dealer counts in the total but earns nothing.
    for (auto& [owner, lastDealer, damage, abilities] : contributions) {
        bool isKiller = owner == killersOwner;
        if (!isKiller && damage / total < _settings.TotalDamagePercentThreshold) continue;
        Entity dealer = isKiller ? killer : lastDealer;
        if (!dealer) continue;
        if (auto* conditional = entities.Find<ConditionalDamageData>(dealer)) conditional->Eliminations++;
        LogElimination(entities, environment, victim, dealer, abilities, time);
        if (!isKiller) MatchLogInfoUtils::AddAssistRecord(entities, environment, dealer, victim);
    }
    // Read after the loop, so the streak already includes this elimination.
    auto found = _heroes.find(killer);
    int killStreak = found != _heroes.end() ? found->second.KillStreak : 0;
    MatchLogInfoUtils::LogCharacterDeath(entities, environment, victim, lastHit, killStreak);
}

void Eliminations::LogElimination(EntityManager& entities, Entity environment, Entity victim,
                                  Entity eliminator, std::span<const Entity> abilities, double time) {
    auto found = _heroes.find(eliminator);
    if (found == _heroes.end()) return;
    auto& [killStreak, combo] = found->second;
    killStreak++;
    // A victim is added once for each hero credited; resetting its record twice gives the same
    // result.
    _currentVictims.push_back(victim);
    MatchLogInfoUtils::LogElimination(entities, environment, victim, eliminator, abilities, killStreak);
    // With a combo time of 5, an elimination exactly 5 seconds after the last one still continues
    // the combo. The first one counts 1 either way, since the count starts at 0.
    bool isTooLate = time - combo.LastTime > static_cast<double>(_settings.ComboTime);
    combo = {isTooLate ? 1 : combo.Count + 1, time, true};
}

void Eliminations::EndStep(EntityManager& entities, Entity environment) {
    if (_currentVictims.empty()) return;
    for (auto& [hero, record] : _heroes) {
        Combo& combo = record.Combo;
        // The flag is cleared even when the combo is too short to tell. Two eliminations in one
        // step are told once, with the final count.
        if (std::exchange(combo.IsNew, false) && combo.Count >= _settings.MinCombo)
            MatchLogInfoUtils::LogEliminationCombo(entities, environment, hero, combo.Count);
    }
    for (Entity victim : std::exchange(_currentVictims, {})) {
        auto found = _heroes.find(victim);
        if (found != _heroes.end()) found->second = {};
    }
}

} // namespace Quarvel::Gameplay::Core::Logic
