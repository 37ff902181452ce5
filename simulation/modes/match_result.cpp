/*
 * Turns the roster, the statistics on the entities and the log into one ResultData. CollectPlayers
 * makes the entries, MergeLog counts the records into them and condenses the log, FindMVP weighs
 * the condensed log, and CollectTeamScores reads the score of the mode. The order counts: records
 * find only players and heroes that are already entered, and the entries are moved into the result
 * at the very end.
 */
#include "simulation/modes/match_result.h"

#include "engine/core/ordered_map.h"
#include "simulation/combat/respawn_data.h"
#include "simulation/modes/game_mode.h"
#include "simulation/modes/mvp_settings.h"
#include "simulation/shared/capture_point_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/match_entities.h"
#include "simulation/shared/player_data.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

using PlayerResult = ResultData::PlayerResultData;
using HeroResult = ResultData::HeroResultData;
using PlayerResults = OrderedMap<int, PlayerResult>; ///< by the players' network ids

// Shares need the total, so they are filled in by a second pass: 30 s and 90 s give 0.25 and 0.75.
// Entities without HeroBattleStatsData are left out of both.
void AddHeroes(const EntityManager& entities, const PlayerBattleStatsData& stats, PlayerResult& player) {
    float total = 0;
    for (Entity entity : stats.UsedHeroEntities) {
        auto* hero = entities.Find<HeroBattleStatsData>(entity);
        if (!hero) continue;
        total += hero->Time;
        player.UsedHeroes.push_back(hero->Id);
        player.HeroResultData.push_back({.HeroId = hero->Id,
                                         .Time = hero->Time,
                                         .Level = hero->Level,
                                         .Perks = {hero->Perks.begin(), hero->Perks.end()}});
    }
    // Whoever came in when the match was decided has no time at all.
    for (HeroResult& hero : player.HeroResultData)
        hero.TimePart = total > 0 ? hero.Time / total : 0;
}

/// Whoever of the roster has a player entity.
PlayerResults CollectPlayers(EntityManager& entities, const MatchResultData& match) {
    PlayerResults results;
    auto players = entities.Each<const PlayerImmutableData, const PlayerBattleStatsData>();
    for (const MatchResultData::Player& player : match.PlayerResults) {
        for (auto [entity, data, stats] : players) {
            if (data.MetaId != player.PlayerId) continue;
            int networkId = NetworkDataUtils::TryGetNetworkId(entities, entity);
            // The network id is the key because the log names owners and targets by it, not by
            // PlayerId.
            PlayerResult& result = results[networkId];
            result = {.PlayerId = player.PlayerId.ToString(),
                      .Team = player.Team,
                      .IsBot = player.IsBot,
                      .NetworkId = networkId,
                      .Name = player.Name.ToString(),
                      .AvatarId = player.AvatarId,
                      .BackgroundId = player.BackgroundId,
                      .Rating = player.Rating,
                      .Level = player.Level,
                      .LastUsedHeroId = stats.LastUsedHeroId,
                      .OvertimeDuration = stats.OvertimeDuration,
                      .OvertimeCount = stats.OvertimesCount,
                      .SquadId = player.SquadId.ToString()};
            AddHeroes(entities, stats, result);
            break;
        }
    }
    return results;
}

/// The damage that kills outside the world is as large as an integer can be, so sums stop there.
void Add(int& sum, int value) {
    // In int, 2147483647 + 50 would overflow, which is undefined; a double holds that sum exactly.
    sum = Math::ToInt(static_cast<double>(sum) + value);
}

// Neither pointer is ever null, so Count doesn't check them. They point into the PlayerResults, so
// no player or hero may be added while a Party is in use.
struct Party {
    PlayerResult* Player;
    HeroResult* Hero;
};

// Some counters grow by the record's value, others by one for each record, whatever its value.
void Count(const MatchResultLog& log, const Party& owner, const Party& target) {
    switch (log.LogType) {
    case MatchLogType::Damage:
        // Each ability gets the full value: 40 damage by two abilities adds 40 to both, so their
        // sum can exceed the damage done.
        for (int ability : log.AbilityIds)
            Add(owner.Hero->AbilitiesDamage[ability], log.Value);
        if (!log.IsFromModifier) break;
        // Damage by a modifier is also booked on the player who suffers it.
        Add(target.Player->DamageFromModifier, log.Value);
        if (log.IsFinalHit) target.Player->DeathsFromModifier++;
        break;
    case MatchLogType::Heal:
        // The healer is credited by whom he heals, while the restored health belongs to the one
        // healed.
        Add(log.OwnerId == log.TargetId ? owner.Hero->HealSelf : owner.Hero->HealAlly, log.Value);
        Add(target.Hero->RestoredHpTotal, log.Value);
        break;
    case MatchLogType::UseAbility:
        for (int ability : log.AbilityIds)
            Add(owner.Hero->AbilitiesUsages[ability], log.Value);
        break;
    case MatchLogType::Elimination:
        owner.Player->Eliminations++;
        owner.Hero->Eliminations++;
        break;
    // Deaths of players and heroes grow only here; Elimination credits the owner and leaves the
    // target alone.
    case MatchLogType::FinishHit:
        target.Player->Deaths++;
        owner.Hero->FinalHits++;
        target.Hero->Deaths++;
        break;
    case MatchLogType::Assist:
        owner.Player->Assists++;
        break;
    case MatchLogType::CapturePoint:
        owner.Hero->ZoneCapture++;
        break;
    case MatchLogType::DefendPointTime:
        Add(owner.Player->TimeInAllyZone, log.Value);
        break;
    case MatchLogType::CapturePointTime:
        Add(owner.Player->TimeInEnemyZone, log.Value);
        break;
    // The automatic part is contained in the total, so the two must not be added together.
    case MatchLogType::Regeneration:
        Add(owner.Hero->RestoredHpTotal, log.Value);
        Add(owner.Hero->RestoredHpAuto, log.Value);
        break;
    // A med kit restores health and is one use of a modifier as well, hence the fall through.
    case MatchLogType::MedKitHeal:
        Add(owner.Hero->RestoredHpTotal, log.Value);
        [[fallthrough]];
    case MatchLogType::UltimateChargeCollect:
    case MatchLogType::UseModifier:
        owner.Player->ModifierUsage++;
        owner.Hero->ModifierUsage++;
        break;
    case MatchLogType::GemCollect:
        owner.Hero->GemsTaken++;
        break;
    default:
        break;
    }
}

/// Counts each record for its owner and its target, and gives the battle log, in which equal ones are one.
std::vector<MatchResultLog> MergeLog(std::span<const MatchResultLog> logs, PlayerResults& players) {
    // These take what is done by or to the level.
    PlayerResult noPlayer;
    HeroResult noHero;
    auto find = [&](int playerId, int heroId) -> Party {
        auto player = players.find(playerId);
        if (player == players.end()) return {&noPlayer, &noHero};
        auto& heroes = player->second.HeroResultData;
        auto hero = std::find_if(heroes.begin(), heroes.end(),
                                 [&](const HeroResult& result) { return result.HeroId == heroId; });
        // When the player is known but the hero isn't, the player's counters still grow and only
        // the hero's part is lost in noHero.
        return {&player->second, hero != heroes.end() ? &*hero : &noHero};
    };

    OrderedMap<MatchResultLog::MergeId, MatchResultLog> merged;
    for (const MatchResultLog& log : logs) {
        // Counts before merging, since many counters grow by one for each record: three equal
        // FinishHit records are three deaths, though the battle log shows one entry.
        Count(log, find(log.OwnerId, log.OwnerHeroId), find(log.TargetId, log.TargetHeroId));
        MatchResultLog::MergeId id = log.GetMergeId();
        // The latest record stands for all equal ones and is handed the value gathered so far.
        auto earlier = merged.find(id);
        if (earlier != merged.end())
            earlier->second = log.Copy(earlier->second.Value, true);
        else
            merged[id] = log;
    }
    std::vector<MatchResultLog> battleLog;
    for (auto& [id, log] : merged)
        battleLog.push_back(std::move(log));
    return battleLog;
}

/// The network id of the player of this team with the highest score, or 0 when nobody has scored. Of equals,
/// the higher id.
int FindMVP(EntityManager& entities, std::span<const MatchResultLog> logs, const PlayerResults& players,
            Team team) {
    std::map<MatchLogType, double> coefficients;
    // Without settings there are no coefficients, so nobody scores and the function gives 0.
    if (auto* settings = entities.FindSingleton<MVPSettings>()) {
        for (auto& [type, coefficient] : settings->LogCoefficients)
            coefficients[type] = coefficient;
    } else {
        Log::Error("MVP Settings not found");
    }
    std::map<int, double> scores;
    for (const MatchResultLog& log : logs) {
        auto owner = players.find(log.OwnerId);
        auto coefficient = coefficients.find(log.LogType);
        if (owner == players.end() || owner->second.Team != team || coefficient == coefficients.end())
            continue;
        // A coefficient of 0.5 and a value of 200 add 100. A player whose records have no
        // coefficient doesn't enter the map at all.
        scores[log.OwnerId] += coefficient->second * log.Value;
    }
    // Starting from minus infinity lets a negative score win too. Pairs compare the score first
    // and then the id: of (50, 3) and (50, 7) the second is taken.
    std::pair<double, int> best(-std::numeric_limits<double>::infinity(), 0);
    for (auto [id, score] : scores)
        best = std::max(best, {score, id});
    return best.second;
}

/// Of the mode that is played.
std::pair<int, int> CollectTeamScores(EntityManager& entities) {
    auto of = [](const auto& score) { return std::pair(score.Team1Score, score.Team2Score); };
    // FindGameMode goes by the presence of these very singletons, so the one fetched in each case
    // exists.
    switch (FindGameMode(entities)) {
    case GameModeType::FlashPoint: {
        const auto& score = entities.GetSingleton<FlashPointScoreData>();
        return {score.Team1CapturedPoints, score.Team2CapturedPoints};
    }
    case GameModeType::CapturePoint:
        return of(entities.GetSingleton<CapturePointScoreData>());
    case GameModeType::GemGrab:
        return of(entities.GetSingleton<GemGrabModeDynamicData>());
    default:
        break;
    }
    throw std::logic_error("the match has no result: its level has no game mode");
}

} // namespace

ResultData CollectResults(EntityManager& entities, const MatchResultData& match, const BattleTimerData& timer,
                          std::span<const MatchResultLog> logs) {
    PlayerResults players = CollectPlayers(entities, match);
    // Must precede the choice of the MVP, which falls back on the first player and needs one to be
    // there.
    if (players.empty()) throw std::logic_error("the match has no result: nobody has played it");
    std::vector<MatchResultLog> battleLog = MergeLog(logs, players);
    int mvp = FindMVP(entities, battleLog, players, timer.WinnerTeam);
    auto [team1Score, team2Score] = CollectTeamScores(entities);

    // An mvp of 0 means that nobody of the winners has scored; then the first player in the map is
    // named, whatever his team. Any other id comes from players, so at finds it. MatchTime is the
    // time played: 180 with 60 remaining gives 120.
    ResultData result{.Type = BattleResultType::Complete,
                      .WinnerTeam = timer.WinnerTeam,
                      .LevelPresetId = match.LevelPresetId,
                      .LevelId = match.LevelId,
                      .ModifierType = match.ModifierType,
                      .GameModeType = match.GameModeType,
                      .Team1Score = team1Score,
                      .Team2Score = team2Score,
                      .MVPId = (mvp != 0 ? players.at(mvp) : players.begin()->second).PlayerId,
                      .BattleLogs = std::move(battleLog),
                      .MatchId = match.MatchId.ToString(),
                      .MatchTime = timer.MatchTime - Math::ToInt(timer.TimeRemain)};
    // MatchResultData keeps a missing id as 0, so here 0 leaves the field unset again.
    if (match.TutorialId != 0) result.TutorialId = match.TutorialId;
    for (auto& [id, player] : players)
        result.PlayerResults.push_back(std::move(player));
    return result;
}

} // namespace Quarvel::Gameplay::Core::Logic
