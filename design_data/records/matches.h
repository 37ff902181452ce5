// What can be played: modes, levels, modifiers and their presets, and the numbers of matchmaking.
#pragma once

#include "design_data/records/match_results.h"
#include "design_data/records/rules.h"
#include "foundation/contracts/match_types.h"

namespace Quarvel {

// There is no None here: a value-initialized mode is Online, so a LevelConfig that sets no mode
// runs as Online.
enum class LevelRunMode { Online, OnlineOnlyBots, Offline };
ENUM_NAMES(LevelRunMode, Online, OnlineOnlyBots, Offline);

namespace Design {

struct GameMode {
    GameModeType Type{};
    int Id = 0;
    FIELDS(GameMode, Type, Id);
};

struct Level {
    bool Online = false;   // is among "all levels"
    std::string LevelName; // of its scene
    Box<ConditionRoot> Available;
    int Id = 0;
    FIELDS(Level, Online, LevelName, Available, Id);
};

/// A preset: start and result records name it as their LevelPresetId.
struct LevelConfig {
    Link<EntityType::GameMode> GameMode;
    bool AllLevels = false;
    Links<EntityType::Level> AvailableLevels;
    bool AllModifiers = false;
    Links<EntityType::MatchModifier> AvailableModifiers;
    // The Quarvel:: is needed because the member bears the name of its type.
    Quarvel::LevelRunMode LevelRunMode{};
    bool OverrideRewards = false;
    // May be absent whatever OverrideRewards says, and reading an absent Box throws, so test it
    // first. It has the same type as MatchResultStatic::DefaultRewardSettings.
    Box<MatchRewardsSettings> RewardSettings;
    int Id = 0;
    FIELDS(LevelConfig, GameMode, AllLevels, AvailableLevels, AllModifiers, AvailableModifiers, LevelRunMode,
           OverrideRewards, RewardSettings, Id);
};

// Type need not be unique: two entries with different ids may share one, and FindModifier then
// returns only the first.
struct MatchModifier {
    MatchModifierType Type{};
    int Id = 0;
    FIELDS(MatchModifier, Type, Id);
};

// Only an id, so its presence in MatchTauntCollection is all that the record tells.
struct MatchTaunt {
    int Id = 0;
    FIELDS(MatchTaunt, Id);
};

// Each impact and formula is a Box of its own and may be absent; dereferencing an absent one
// throws, so code that treats it as optional must test it before.
struct MatchSettings {
    Box<ImpactRoot> FinishImpact;
    Box<ImpactRoot> FinishLocalImpact;
    Box<FormulaRoot> CurrentMatchPreset; // in the context of a game mode
    Box<FormulaRoot> RefreshDailyTime;
    Box<ImpactRoot> RefreshVictoriesPerDayImpact;
    Box<ImpactRoot> OnMatchWon;
    int MaxPriorityChange = 0;
    float BeforeMatchStartDelay = 0; // seconds
    FIELDS(MatchSettings, FinishImpact, FinishLocalImpact, CurrentMatchPreset, RefreshDailyTime,
           RefreshVictoriesPerDayImpact, OnMatchWon, MaxPriorityChange, BeforeMatchStartDelay);
};

struct MatchStatic {
    // Entities::at searches by the key of the map, not by the Id inside the record, so code that
    // adds an entry has to keep the two equal.
    Entities<EntityType::GameMode, GameMode> GameModeCollection;
    Entities<EntityType::Level, Level> LevelCollection;
    Entities<EntityType::LevelConfig, LevelConfig> LevelConfigCollection;
    Entities<EntityType::MatchModifier, MatchModifier> MatchModifierCollection;
    Box<MatchSettings> Match;
    Entities<EntityType::MatchTaunt, MatchTaunt> MatchTauntCollection;

    /// The first of that type, or null.
    const MatchModifier* FindModifier(MatchModifierType type) const {
        // A linear scan, since the map is keyed by id and not by type. Entries come in document
        // order, so that order decides between two of the same type. The pointer leads into the
        // collection and is good only while the entry stays there.
        for (const auto& entry : MatchModifierCollection)
            if (entry.second.Type == type) return &entry.second;
        return nullptr;
    }

    FIELDS(MatchStatic, GameModeCollection, LevelCollection, LevelConfigCollection, MatchModifierCollection,
           Match, MatchTauntCollection);
};

// ---- Of matchmaking the game reads the rating counter and the lose streaks; the rest is for the backend.

struct RatingSettings {
    Link<EntityType::Counter> RatingCounterId;
    Link<EntityType::Counter> MaxRatingCounterId;
    int MaxRatingDiffInMatch = 0;
    FIELDS(RatingSettings, RatingCounterId, MaxRatingCounterId, MaxRatingDiffInMatch);
};

struct PveDelay {
    int Threshold = 0;
    int Value = 0;
    FIELDS(PveDelay, Threshold, Value);
};

struct PveSettings {
    Link<EntityType::Counter> PveDelayThresholdCounterId;
    // A vector keeps entries with equal Thresholds side by side, whereas a Map would let the later
    // one replace the earlier.
    std::vector<PveDelay> PveDelays;
    FIELDS(PveSettings, PveDelayThresholdCounterId, PveDelays);
};

// A weight of 0 looks the same as one never set: IsReset is true for both.
struct TeamBalancerSettings {
    double EvenTeamScoreDeltaThreshold = 0;
    double AverageRatingWeight = 0;
    double RatingDeviationWeight = 0;
    FIELDS(TeamBalancerSettings, EvenTeamScoreDeltaThreshold, AverageRatingWeight, RatingDeviationWeight);
};

struct WinRateThreshold {
    int CounterThreshold = 0;
    int ConsideredMatchesCount = 0;
    double MinimalWinRate = 0;
    FIELDS(WinRateThreshold, CounterThreshold, ConsideredMatchesCount, MinimalWinRate);
};

// Built like PveSettings: a link to one counter beside a list of steps, each with its own
// threshold.
struct LoseStreakSettings {
    Link<EntityType::Counter> WinRateThresholdCounterId;
    std::vector<WinRateThreshold> WinRateThresholds;
    FIELDS(LoseStreakSettings, WinRateThresholdCounterId, WinRateThresholds);
};

struct MatchmakingStatic {
    // The sections are absent or present independently, and a missing one throws only when it is
    // read. The game can therefore run without those that only the backend uses. Design:: again
    // keeps type and member apart.
    Box<Design::RatingSettings> RatingSettings;
    Box<Design::PveSettings> PveSettings;
    Box<Design::TeamBalancerSettings> TeamBalancerSettings;
    Box<Design::LoseStreakSettings> LoseStreakSettings;
    FIELDS(MatchmakingStatic, RatingSettings, PveSettings, TeamBalancerSettings, LoseStreakSettings);
};

} // namespace Design
} // namespace Quarvel
