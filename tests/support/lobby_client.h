// A client without pictures, from its connection to the backend up to its meta game, its matchmaking and its
// friends. It is one run of the program: a second one on the same device is a restart.
#pragma once

#include "client/elements/dependency_manager.h"
#include "client/services/alerts/alert_service.h"
#include "foundation/settings/settings_container.h"
#include "meta/logic/client_meta_facade.h"
#include "meta/logic/logic_observer_creator.h"
#include "network/backend/command_sender.h"
#include "network/match/local_matchmaking_logic.h"
#include "network/match/match_service.h"
#include "network/match/network_matchmaking_logic.h"
#include "network/match/training_matchmaking_provider.h"
#include "network/social/auth_controller.h"
#include "tests/memory_storage.h"
#include "tests/support/recording_meta_log.h"

namespace Tests {

Quarvel::Design::RootStatic& PackagedDesign();

/// What outlives a run.
struct Device {
    Quarvel::SettingsContainer Settings = Quarvel::SettingsContainer::Load();
    MemoryStorage Storage;
};

/// A host that is ready at once, and whose matches the test ends.
struct InstantHost final : Quarvel::IServerSessionListener {
    explicit InstantHost(const Quarvel::ServerMatchSettings& settings);
    ~InstantHost() override;

    void StartSession(Quarvel::StartData data, int port) override;
    Engine::Signal<> TerminateSession() override;
    /// The first player's team wins the running match.
    Quarvel::ResultData Finish();

    Quarvel::LocalSessionLogic Session;
    std::optional<Quarvel::StartData> Running;
};

/// The part that is made once the client has signed in.
struct Lobby {
    Lobby(Device& device, Quarvel::AuthStorage& auth, Quarvel::TcpNetworkProvider& network,
          Quarvel::SocialService& social, InstantHost& host);
    ~Lobby();

    RecordingMetaLog Log;
    Quarvel::Meta::ClientMetaFacade Facade;
    Quarvel::CommandSender Sender;
    Quarvel::TrainingMatchmakingProvider Training;
    Quarvel::MatchService Matches;
    Quarvel::NetworkMatchmakingLogic Online;
    Quarvel::LocalMatchmakingLogic Local;
    Quarvel::Meta::LogicObserverCreator Observers{Facade};
    Quarvel::LocalPlayerInfoData Player{Facade, Observers, Matches.State()};
    Quarvel::AlertService Alerts;
};

struct LobbyClient final : Quarvel::IReloader {
    LobbyClient(Device& device, Quarvel::ITcpConnectionSystem& connection, InstantHost& host);
    ~LobbyClient() override;

    /// Runs frames of this length until it has signed in, and starts its session. Throws when it can't.
    void Start(double frameLength);
    void Reload() override { Reloads++; }
    const std::string& Id() const { return Game->Facade.State().TechnicalState.Id; }
    /// The backend has confirmed every command.
    bool IsInStep() const;

    Device& Own;
    InstantHost& Host;
    Quarvel::AuthStorage Auth;
    Quarvel::TcpNetworkStateMachine Machine;
    Quarvel::TcpNetworkProvider Network{Machine};
    Quarvel::NetworkUsersStorage Users;
    Quarvel::SocialService Social;
    Quarvel::AuthController Account;
    std::optional<Lobby> Game;
    int Reloads = 0;
};

} // namespace Tests
