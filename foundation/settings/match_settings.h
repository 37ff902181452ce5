// What a match is tuned with: on both sides of the wire, on the client, and where it is hosted.
#pragma once

#include <chrono>

#include "foundation/contracts/core_logic_init_data.h"
#include "foundation/settings/authored.h"
#include "foundation/settings/cloud_credentials.h"

namespace Quarvel {

enum class MatchmakingType { Tutorial, Training, Scene, Server };
ENUM_NAMES(MatchmakingType, Tutorial, Training, Scene, Server);

/// The match server and its clients must use equal values.
struct SharedMatchSettings : Authored {
    /// The network timing of one side, in milliseconds.
    struct NetSettings : Authored {
        int DisconnectTimeout = 3500; // without any packet
        int UpdateTime = 15;
        FIELDS(NetSettings, DisconnectTimeout, UpdateTime);
    };
    /// The simulation timing of a local match.
    struct Data {
        bool IsLocalProtocol = false;
        MatchmakingType Matchmaking = MatchmakingType::Tutorial;
        float MaxDeltaTime = 0;
        float FixedTime = 0.02f;
        FIELDS(Data, IsLocalProtocol, Matchmaking, MaxDeltaTime, FixedTime);
    };

    static constexpr int CountTypes = 100; // of component type ids
    static constexpr int InterpolateRemoveCountFrames = 10;
    static constexpr int InterpolateOffsetCountFrames = 2;

    // The widths of a datagram's fields, in bits.
    int PackageBits = 16;
    int TimeBits = 16;
    int PlayerButs = 3;
    int EntityBits = 11;

    bool UpdateInputFixed = false; // inputs are sent in the fixed step, not once a frame
    int DataBufferSize = 1000;     // bytes of a datagram
    int RestoreBufferSize = 10000; // bytes; nobody reads it

    // The playout delay, in milliseconds.
    int UpdatesCountAccountedInDelay = 180;
    int MinNextPacketTime = 10;
    int MaxNextPacketTime = 60;
    int DesiredNextPacketTime = 30;
    int MaxRewindValueForSmoothRewind = 200;
    int SmoothRewindValue = 8;
    int DelayTimingsCount = 100;

    bool EnableTrafficProfiler = false;
    int MaxTrafficProfilerDumps = 0;
    int TrafficProfilerDumpPeriodSeconds = 0;

    NetSettings Client;
    NetSettings Server;
    std::string ConnectionKey = "quarvel-match-key"; // a server turns away who doesn't know it
    int LocalPort = 5000;
    std::string LocalAddress = "localhost";

    // The loopback transport imitates a poor network. Delays are counted in polls.
    int PercentNoSync = 95; // of the unreliable packets get through
    int PercentNoDouble = 95;
    int MinDelayTicks = 1;
    int MaxDelayTicks = 2;
    bool IsEmulateUdp = false; // nobody reads it

    float FixedTime = 0.02f; // seconds
    float DefaultMaxDeltaTime = 0.1f;
    std::vector<Data> LocalMatchmakings;

    std::chrono::seconds TrafficProfilerDumpPeriod() const {
        return std::chrono::seconds(TrafficProfilerDumpPeriodSeconds);
    }

    struct InitData {
        CoreLogicInitData Simulation; // cheats are off: the host decides about them
        bool IsLocalProtocol = false;
    };
    CoreLogicInitData GetDefaultInitData() const { return {FixedTime, DefaultMaxDeltaTime, false}; }
    InitData GetInitData(MatchmakingType type, bool isServerGame) const;

    FIELDS(SharedMatchSettings, PackageBits, TimeBits, FIELD_AS(PlayerButs, "_playerBits"), EntityBits,
           UpdateInputFixed, DataBufferSize, RestoreBufferSize, UpdatesCountAccountedInDelay,
           MinNextPacketTime, MaxNextPacketTime, DesiredNextPacketTime,
           FIELD_AS(MaxRewindValueForSmoothRewind, "_MaxRewindValueForSmoothRewind"),
           FIELD_AS(SmoothRewindValue, "_SmoothRewindValue"), DelayTimingsCount, EnableTrafficProfiler,
           MaxTrafficProfilerDumps, TrafficProfilerDumpPeriodSeconds, Client, Server, ConnectionKey,
           LocalPort, LocalAddress, PercentNoSync, PercentNoDouble, MinDelayTicks, MaxDelayTicks,
           IsEmulateUdp, FixedTime, DefaultMaxDeltaTime, LocalMatchmakings);
};

/// Times are seconds.
struct ClientMatchSettings : Authored {
    float StartMatchTime = 3;
    float StartLocalMatchTime = 1;
    float MatchmakingTimeout = 30;
    float TryCheckDoneTime = 15;
    float PauseReconnect = 1;
    bool UpdateInputFixed = true;
    int MaxTryReconnect = 5;
    float ProgressTimeout = 30;
    float MaxDisconnectTime = 10;
    bool ReconnectLogic = true;
    float PauseTimeout = 60;
    FIELDS(ClientMatchSettings, StartMatchTime, StartLocalMatchTime, MatchmakingTimeout, TryCheckDoneTime,
           PauseReconnect, UpdateInputFixed, MaxTryReconnect, ProgressTimeout, MaxDisconnectTime,
           ReconnectLogic, PauseTimeout);
};

/// Of the match host and its cloud service client. Times are seconds.
struct ServerMatchSettings : Authored {
    CloudCredentials Credentials;
    int TimeoutSeconds = 10;
    int MaxErrorRetry = 3;
    bool UseHttp = false; // in place of HTTPS
    int MaxAttempts = 10;
    float MinTimeout = 0.1f;
    float MaxTimeout = 2;
    float MaxConnectionTime = 15;
    float MaxDisconnectTime = 5;
    float DelayFinishGameSeconds = 10;
    float LocalDelayFinishGameSeconds = 10;
    bool IsEnableCheats = false;

    std::chrono::seconds Timeout() const { return std::chrono::seconds(TimeoutSeconds); }
    /// In whole milliseconds, like the next.
    int DelayFinishGame() const { return static_cast<int>(DelayFinishGameSeconds * 1000); }
    int LocalDelayFinishGame() const { return static_cast<int>(LocalDelayFinishGameSeconds * 1000); }

    FIELDS(ServerMatchSettings, FIELD_AS(Credentials.AccessId, "_accessId"),
           FIELD_AS(Credentials.AccessKey, "_accessKey"), TimeoutSeconds, MaxErrorRetry, UseHttp, MaxAttempts,
           MinTimeout, MaxTimeout, MaxConnectionTime, MaxDisconnectTime,
           FIELD_AS(DelayFinishGameSeconds, "_delayFinishGame"),
           FIELD_AS(LocalDelayFinishGameSeconds, "_localDelayFinishGame"), IsEnableCheats);
};

} // namespace Quarvel
