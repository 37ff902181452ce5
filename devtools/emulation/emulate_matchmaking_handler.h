// The emulated backend's matchmaking: it always finds bots, and has the host of this process play the match,
// which the client joins over UDP as it would a dedicated server.
#pragma once

#include "devtools/emulation/emulate_account_handler.h"
#include "foundation/settings/settings_container.h"
#include "foundation/storage/local_storage_provider.h"
#include "network/backend/protocol/match_messages.h"
#include "network/match/local_session_logic.h"
#include "network/match/start_data_creator.h"

namespace Quarvel {

class EmulateMatchmakingHandler {
public:
    EmulateMatchmakingHandler(EmulateConnectionSystem& connection, const EmulateAccountHandler& account,
                              ILocalStorageProvider& storage, const SettingsContainer& settings,
                              LocalSessionLogic& host);

    /// Before the first search.
    void Init(const Meta::ClientMetaFacade& client) { _client = &client; }
    void Dispose();

private:
    Engine::Task<> Flow();
    Engine::Task<> Arrange();
    /// Ends the search, and its match without a result.
    void Abandon();
    void EndMatch();
    Engine::Task<> Finish(ResultData result);

    EmulateConnectionSystem& _connection;
    ILocalStorageProvider& _storage;
    const SettingsContainer& _settings;
    LocalSessionLogic& _host; // which also plays the tutorial and training
    const Meta::ClientMetaFacade* _client = nullptr;
    StartDataCreator _creator;
    std::optional<std::string> _matchId; // while the host has it
    Protocol::CheckMatchmakingResponse _state;
    int _signIns = 0; // that he hasn't asked after yet
    Engine::Subscription _account, _results;
    Engine::Task<> _flow;
    Engine::TaskScope _finishes;
};

} // namespace Quarvel
