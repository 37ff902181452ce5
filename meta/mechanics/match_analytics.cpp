/*
 * Builds the analytic events for the start and the finish of a match. The start event is returned
 * to the caller, while the finish sends one event for each hero played and then one for the whole
 * match. Team figures come from the same AddTeams in both, and hero figures are first sorted by
 * ability slot in TablesOf and then written out by AddHeroStats. Nothing here changes the player's
 * state.
 */
#include "meta/mechanics/match_analytics.h"

#include <numeric>

#include "foundation/extensions/collection_extensions.h"
#include "foundation/logging/module_logs.h"
#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

namespace {

using Int = AnalyticDynamicParamInt;
using Float = AnalyticDynamicParamFloat;
using Object = AnalyticDynamicParamObject;

// Goes from the level preset to its level config and from there to the game mode; at each step an
// id that the design lacks throws.
GameModeType ModeOf(const Design::StaticData& design, int levelPresetId) {
    const Design::MatchStatic& match = design.MatchStatic;
    return match.GameModeCollection.at(match.LevelConfigCollection.at(levelPresetId).GameMode).Type;
}

// Counts both teams together.
template<class Player>
int CountBots(const std::vector<Player>& players) {
    return static_cast<int>(std::ranges::count_if(players, &Player::IsBot));
}

/// Of the humans.
template<class Player>
void AddTeams(AnalyticEvent& event, const std::vector<Player>& players, Team own) {
    std::vector<double> ratings;
    int enemies = 0;
    for (const Player& player : players) {
        if (player.IsBot) continue;
        // The player is on the own team too, so AllyPlayers includes them.
        if (player.Team == own)
            ratings.push_back(player.Rating);
        else
            enemies++;
    }
    // Sorted for the median. Ratings of 600, 100 and 200 give an average of 300 and a median of
    // 200.
    std::ranges::sort(ratings);
    double sum = std::accumulate(ratings.begin(), ratings.end(), 0.0);
    // A team without humans reports 0 for both, which also avoids dividing by zero.
    event.AddParam(Float::AvgTeamRating, ratings.empty() ? 0 : static_cast<float>(sum / ratings.size()))
        .AddParam(Int::MedianTeamRating,
                  ratings.empty() ? 0 : Truncate(CollectionExtensions::Median(ratings)))
        .AddParam(Int::AllyPlayers, static_cast<int>(ratings.size()))
        .AddParam(Int::EnemyPlayers, enemies);
}

/// By the order of the ability's slot: 0 a second weapon, 1 the weapon, 4 the ultimate.
struct SlotTables {
    std::array<int, 5> Damage{}, Usage{};
    // One character for each slot order, with '-' where no perk was taken.
    std::string Perks = "-----";
};

SlotTables TablesOf(const Design::HeroesStatic& design, const ResultData::HeroResultData& played) {
    SlotTables tables;
    const Design::Hero* hero = design.HeroCollection.Find(played.HeroId);
    // A hero that the design doesn't have gives zeros and dashes, and its event is still sent.
    if (!hero) return tables;
    for (int abilityId : hero->Abilities) {
        const Design::Ability* ability = design.AbilityCollection.Find(abilityId);
        const Design::AbilitySlot* slot =
            ability ? design.AbilitySlotCollection.Find(ability->SlotId) : nullptr;
        // Keeps the index within the five places; abilities without a known slot are left out of
        // the tables.
        if (!slot || slot->Order < 0 || slot->Order > 4) continue;
        int order = slot->Order;
        // Adds up, since several abilities of a hero may share a slot order.
        tables.Damage[order] =
            WrappingAdd(tables.Damage[order], CollectionExtensions::Get(played.AbilitiesDamage, abilityId));
        tables.Usage[order] =
            WrappingAdd(tables.Usage[order], CollectionExtensions::Get(played.AbilitiesUsages, abilityId));
        // The letter is the perk's place in the ability's list: with perks 11, 12, 13 and 12
        // played in slot order 2, Perks becomes "--B--". A place after the third gives '-'. If
        // more than one matches, the last one stays.
        for (std::size_t i = 0; i < ability->PerkIds.size(); i++)
            if (std::ranges::count(played.Perks, ability->PerkIds[i]))
                tables.Perks[order] = i < 3 ? "ABC"[i] : '-';
    }
    return tables;
}

// Ability numbers in the event are one less than the slot order: Ability0 is read from index 1 and
// Ability3 from index 4. Index 0 goes out only as the additional weapon's damage.
void AddHeroStats(AnalyticEvent& event, const ResultData::HeroResultData& hero, const SlotTables& slots) {
    event.AddParam(AnalyticDynamicParamEntity::HeroId, hero.HeroId)
        .AddParam(Float::PlaytimePart, hero.TimePart)
        .AddParam(Float::Playtime, hero.Time)
        .AddParam(Object::PerkBuild, slots.Perks.substr(1));
    // The pairs bind each key to its figure, so a new statistic needs just one more line here.
    for (auto [key, value] : {std::pair{Int::HeroLevel, hero.Level},
                              {Int::Eliminations, hero.Eliminations},
                              {Int::FinalHits, hero.FinalHits},
                              {Int::Deaths, hero.Deaths},
                              {Int::ZoneCapture, hero.ZoneCapture},
                              {Int::GemsTaken, hero.GemsTaken},
                              {Int::Ability0Damage, slots.Damage[1]},
                              {Int::Ability1Damage, slots.Damage[2]},
                              {Int::Ability2Damage, slots.Damage[3]},
                              {Int::Ability3Damage, slots.Damage[4]},
                              {Int::AbilityAdditionalWeaponDamage, slots.Damage[0]},
                              {Int::Ability1Usage, slots.Usage[2]},
                              {Int::Ability2Usage, slots.Usage[3]},
                              {Int::Ability3Usage, slots.Usage[4]},
                              {Int::RestoredHpTotal, hero.RestoredHpTotal},
                              {Int::RestoredHpSelf, hero.RestoredHpAuto},
                              {Int::HealAlly, hero.HealAlly},
                              {Int::HealSelf, hero.HealSelf},
                              {Int::ModifierUsage, hero.ModifierUsage}})
        event.AddParam(key, value);
    // Sends the same four letters one by one, with AbilityPerk0 taken from index 1.
    for (int order = 1; Object key : {Object::AbilityPerk0, Object::AbilityPerk1, Object::AbilityPerk2,
                                      Object::AbilityPerk3})
        event.AddParam(key, slots.Perks.substr(order++, 1));
}

// Gives the value of the first reward that goes to the rating counter, or 0 if there is none.
// Further rewards to that counter aren't added.
int RatingDelta(Container& rules, std::span<const MatchResult::Reward> rewards) {
    for (const MatchResult::Reward& reward : rewards) {
        const Design::MatchRewardTarget& target =
            *rules.Static.MatchResultStatic.RewardTypes.at(reward.TypeId).Target;
        if (target.Type == MatchRewardTargetType::CounterMatchRewardTarget &&
            target.CounterId == rules.Entities.GetCounterId(CounterLabelType::Rating))
            return reward.Value;
    }
    return 0;
}

} // namespace

AnalyticEvent MatchStartEvent(const Design::StaticData& design, const StartData& start,
                              const std::string& playerId) {
    AnalyticEvent event(AnalyticEventType::MatchStart);
    event.AddParam(Object::MatchId, start.MatchId)
        .AddParam(Int::BotsCount, CountBots(start.Players))
        .AddParam(Object::GameModeId, ModeOf(design, start.LevelPresetId))
        .AddParam(Object::ModifierId, start.ModifierData.Type);
    // If the player isn't in the match, the error is reported and the event is returned without
    // the team figures, as there is no own team to compare with.
    auto me = std::ranges::find(start.Players, playerId, &StartPlayerData::PlayerId);
    if (me == start.Players.end())
        TurnBasedHandlerUtility::Error("There is no player with id=" + playerId + " in match.");
    else
        AddTeams(event, start.Players, me->Team);
    return event;
}

void SendMatchFinishAnalyticEvent(Container& rules, const ResultData& result, bool receivedInLobby,
                                  std::span<const MatchResult::Reward> rewards) {
    const auto* me = result.GetData(rules.PlayerId());
    // Nothing is sent for a match that the player has no result in, nor on the server, so a
    // command replayed there doesn't report the match again.
    if (!me || rules.Data.IsServer) return;
    // Makes a new event on each call, so the hero events and the match event share these fields
    // but no object.
    auto ofMatch = [&](AnalyticEventType type) {
        return AnalyticEvent(type)
            .AddParam(Object::MatchId, result.MatchId)
            .AddParam(AnalyticDynamicParamEntity::MapId, result.LevelId)
            .AddParam(Object::GameModeId, ModeOf(rules.Static, result.LevelPresetId))
            .AddParam(Object::ModifierId, result.ModifierType)
            .AddParam(Object::MatchResult,
                      result.Won(rules.PlayerId()) ? MatchResultType::Victory : MatchResultType::Defeat);
    };

    // A player who changed heroes gets one event for each entry, all with the same match id.
    for (const ResultData::HeroResultData& hero : me->HeroResultData) {
        AnalyticEvent event = ofMatch(AnalyticEventType::HeroStats);
        AddHeroStats(event, hero, TablesOf(rules.Static.HeroesStatic, hero));
        rules.Analytic.Send(event);
    }

    AnalyticEvent event = ofMatch(AnalyticEventType::MatchFinish);
    event.AddParam(AnalyticDynamicParamBool::ReceivedInLobby, receivedInLobby)
        .AddParam(AnalyticDynamicParamBool::MVP, result.MVPId == rules.PlayerId());
    // The result's own figures stand beside the player's: duration and bots are those of the whole
    // match, the others belong to the player.
    for (auto [key, value] : {std::pair{Int::Duration, result.MatchTime},
                              {Int::RatingDelta, RatingDelta(rules, rewards)},
                              {Int::OvertimeDuration, me->OvertimeDuration},
                              {Int::OvertimeCount, me->OvertimeCount},
                              {Int::TimeInAllyZone, me->TimeInAllyZone},
                              {Int::TimeInEnemyZone, me->TimeInEnemyZone},
                              {Int::ModifierUsage, me->ModifierUsage},
                              {Int::ModifierDamage, me->DamageFromModifier},
                              {Int::ModifierFinalHits, me->DeathsFromModifier},
                              {Int::BotsCount, CountBots(result.PlayerResults)}})
        event.AddParam(key, value);
    // Uses the teams as the result has them, which needn't be the line-up that the start event
    // counted.
    AddTeams(event, result.PlayerResults, me->Team);
    rules.Analytic.Send(event);
}

} // namespace Quarvel::Meta
