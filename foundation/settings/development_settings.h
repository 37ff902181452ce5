// Settings of the tools for development: cheats, and the emulated backend.
#pragma once

#include "engine/core/fields.h"
#include "foundation/contracts/result_data.h"

namespace Quarvel {

enum class PlaytestMode { Default, Max };
ENUM_NAMES(PlaytestMode, Default, Max);

struct CheatSettings {
    bool EnableCheats = false; // without it, nothing below has an effect
    bool ShowLoginPanel = false;
    bool ShowCheatPanel = false;
    bool WriteReplays = false;
    bool LocalReplays = false;                // the login panel keeps it; nobody reads it
    std::optional<ResultData> WonMatchResult; // what the cheats end a match with
    std::optional<ResultData> LostMatchResult;
    int LastTutorialBlockToSkip = 0; // -1 skips none
    bool RunStartCheat = false;
    bool IsPlaytest = false;
    Quarvel::PlaytestMode PlaytestMode = Quarvel::PlaytestMode::Default;
    bool IsShowName = false;
    FIELDS(CheatSettings, EnableCheats, ShowLoginPanel, ShowCheatPanel, WriteReplays, LocalReplays,
           WonMatchResult, LostMatchResult, LastTutorialBlockToSkip, RunStartCheat, IsPlaytest, PlaytestMode,
           IsShowName);
};

/// Delays are milliseconds, times are seconds of the game.
struct EmulateSettings {
    static constexpr std::string_view RemoteCommandsPrefix = "friend";

    int NetworkDelay = 0;
    bool ErrorConnect = false;
    int ConnectDelay = 0;
    int MatchReadyDelay = 0;
    int PotentialMatchCreatedDelay = 0;
    int MatchFinishedDelay = 0;
    bool SendReady = false;
    float ResponseInviteFriendTimeout = 0;
    bool ResponseInviteFriendSuccess = false;
    float ResponseInviteSquadTimeout = 0; // nobody reads it
    bool ResponseInviteSquadSuccess = false;
    bool SendRequestFromFriendOnStart = false;
    float RequestInviteFromFriendTimeout = 0;
    bool RequestSquadInviteOnStart = false;
    float RequestSquadInviteTimeout = 0;
    FIELDS(EmulateSettings, NetworkDelay, ErrorConnect, ConnectDelay, MatchReadyDelay,
           PotentialMatchCreatedDelay, MatchFinishedDelay, SendReady, ResponseInviteFriendTimeout,
           ResponseInviteFriendSuccess, ResponseInviteSquadTimeout, ResponseInviteSquadSuccess,
           SendRequestFromFriendOnStart, RequestInviteFromFriendTimeout, RequestSquadInviteOnStart,
           RequestSquadInviteTimeout);
};

} // namespace Quarvel
