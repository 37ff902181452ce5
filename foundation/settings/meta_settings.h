// The meta game's settings: its backend, the players of local matches, and the names of what it stores.
#pragma once

#include "foundation/settings/player_spawner.h"

namespace Quarvel {

struct MetaSettings : Authored {
    static constexpr std::string_view LocalPlayerName = "LocalPlayer";
    static constexpr std::string_view LocalPlayerId = "LocalId";

    bool IsSyncMeta = true;                // the state follows the backend
    bool EmulateValidateCommands = false;  // an emulated server checks every command
    bool IsScriptableStatic = false;       // design data come from the authored object, not the JSON file
    bool IsScriptableServerStatic = false; // the same for the emulated server
    int Port = 0;                          // of the backend
    std::string Address;                   // the client environment replaces it
    std::vector<PlayerSpawner> Allies;     // of the local player, in local matches
    std::vector<PlayerSpawner> Enemies;
    int MatchmakingDelay = 1000; // milliseconds, of local matches
    bool ReconnectTraining = false;

    std::string Mode = "Release"; // separates what is stored; not authored

    std::string AlertStoragePrefix() const { return "alert_" + Mode; }
    std::string AudioStoragePrefix() const { return "audio_" + Mode; }
    std::string EmulateStoragePrefix() const { return "emulate_state_" + Mode; }
    std::string AppStoragePrefix() const { return "app_" + Mode; }
    std::string PrivacyPolicyStoragePrefix() const { return "privacy_policy_" + Mode; }
    std::string AuthStoragePrefix() const { return "auth_data_" + Mode; }
    std::string ReplayStoragePrefix() const { return "replays_" + Mode; }
    std::string AnalyticStoragePrefix() const { return "analytics_" + Mode; }
    std::string InputPrefix() const { return "input_" + Mode; }
    std::string StatePrefix() const { return "state_" + Mode; }
    std::string LastResultPrefix() const { return "last_result_" + Mode; }
    std::string AuthPrefix() const { return "auth_" + Mode; }
    std::string CommandPrefix() const { return "commands_" + Mode; }
    std::string RemoteCommandPrefix() const { return "remote_commands_" + Mode; }
    std::string CommandIdPrefix() const { return "command_id_" + Mode; }
    std::string UsersPrefix() const { return "users_" + Mode; }

    FIELDS(MetaSettings, IsSyncMeta, EmulateValidateCommands, IsScriptableStatic, IsScriptableServerStatic,
           Port, Address, Allies, Enemies, FIELD_AS(MatchmakingDelay, "_matchmakingDelayMs"),
           ReconnectTraining);
};

} // namespace Quarvel
