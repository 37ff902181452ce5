// What a finished match hands on: the server sends it to every client, the meta game turns it into progress,
// and the result screen shows it.
#pragma once

#include "foundation/contracts/match_result_log.h"
#include "foundation/contracts/match_types.h"

namespace Quarvel {

enum class BattleResultType { Error, Complete };
ENUM_NAMES(BattleResultType, Error, Complete);

struct ResultData {
    struct HeroResultData {
        int HeroId = 0;
        std::string Name;
        float Time = 0;     // played with the hero
        float TimePart = 0; // the hero's share of the player's time
        int Level = 0;
        int Eliminations = 0;
        int FinalHits = 0;
        int Deaths = 0;
        int ZoneCapture = 0;
        int GemsTaken = 0;
        int RestoredHpTotal = 0;
        int RestoredHpAuto = 0;
        int HealAlly = 0;
        int HealSelf = 0;
        int ModifierUsage = 0;
        std::map<int, int> AbilitiesUsages; // by ability id
        std::map<int, int> AbilitiesDamage;
        std::vector<int> Perks;
        FIELDS(HeroResultData, HeroId, Name, Time, TimePart, Level, Eliminations, FinalHits, Deaths,
               ZoneCapture, GemsTaken, RestoredHpTotal, RestoredHpAuto, HealAlly, HealSelf, ModifierUsage,
               AbilitiesUsages, AbilitiesDamage, Perks);
    };

    struct PlayerResultData {
        std::string PlayerId;
        Quarvel::Team Team = Quarvel::Team::Unknown;
        bool IsBot = false;
        int NetworkId = 0;
        std::string Name;
        int AvatarId = 0;
        int BackgroundId = 0;
        int Rating = 0;
        int Level = 0;
        int LastUsedHeroId = 0;
        int Eliminations = 0;
        int Assists = 0;
        int Deaths = 0;
        int DeathsFromModifier = 0;
        int DamageFromModifier = 0;
        std::vector<int> UsedHeroes;
        std::vector<Quarvel::ResultData::HeroResultData> HeroResultData;
        int OvertimeDuration = 0;
        int OvertimeCount = 0;
        int TimeInAllyZone = 0;
        int TimeInEnemyZone = 0;
        int ModifierUsage = 0;
        std::string SquadId;

        std::string ToString() const;

        FIELDS(PlayerResultData, PlayerId, Team, IsBot, NetworkId, Name, AvatarId, BackgroundId, Rating,
               Level, LastUsedHeroId, Eliminations, Assists, Deaths, DeathsFromModifier, DamageFromModifier,
               UsedHeroes, HeroResultData, OvertimeDuration, OvertimeCount, TimeInAllyZone, TimeInEnemyZone,
               ModifierUsage, SquadId);
    };

    BattleResultType Type = BattleResultType::Error;
    Team WinnerTeam = Team::Unknown; // Unknown when none won
    int LevelPresetId = 0;
    int LevelId = 0;
    MatchModifierType ModifierType = MatchModifierType::None;
    Quarvel::GameModeType GameModeType = Quarvel::GameModeType::None;
    int Team1Score = 0;
    int Team2Score = 0;
    std::string MVPId; // account of the most valuable player
    std::vector<MatchResultLog> BattleLogs;
    std::vector<PlayerResultData> PlayerResults;
    std::string MatchId;
    std::optional<int> TutorialId;
    int MatchTime = 0; // played

    /// Of all players, bots included; 0 without players.
    float AvgTeamRating() const;
    int MedianTeamRating() const { return 0; }

    /// The result of the player with this account id, or null.
    const PlayerResultData* GetData(std::string_view playerId) const;
    bool Won(std::string_view playerId) const;
    std::string ToString() const;

    FIELDS(ResultData, Type, WinnerTeam, LevelPresetId, LevelId, ModifierType, GameModeType, Team1Score,
           Team2Score, MVPId, BattleLogs, PlayerResults, MatchId, TutorialId, MatchTime,
           FIELD_COMPUTED(AvgTeamRating), FIELD_COMPUTED(MedianTeamRating));
};

} // namespace Quarvel
