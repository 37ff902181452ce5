// A backend inside the program, put together: the game runs on it without an account, a network or any
// set-up. It keeps its own copy of the account, apart from the client's, and checks every command as a real
// one does.
#pragma once

#include "devtools/emulation/emulate_friend_handler.h"
#include "devtools/emulation/emulate_matchmaking_handler.h"
#include "devtools/emulation/emulate_squad_handler.h"

namespace Quarvel {

class EmulatedBackend {
public:
    /// Answers on the connection from now on. The storage is its own, under EmulateStoragePrefix; the design
    /// data must be the same as the client's.
    EmulatedBackend(EmulateConnectionSystem& connection, ILocalStorageProvider& storage,
                    const SettingsContainer& settings, const Design::StaticData& staticData,
                    Meta::ILogListener& log, LocalSessionLogic& host)
        : _connection(connection), _validator(staticData, *settings.Meta, storage, log),
          _account(connection, storage, *settings.Meta, _validator),
          _matchmaking(connection, _account, storage, settings, host),
          _friends(connection, _account, *settings.Emulate, staticData),
          _squad(connection, _account, *settings.Emulate) {}

    /// Once the client has its meta game and its sender.
    void Init(const Meta::ClientMetaFacade& client) {
        _matchmaking.Init(client);
        _friends.Init();
    }
    /// The connection's, too.
    void Dispose() {
        _connection.Dispose();
        _matchmaking.Dispose();
        _friends.Dispose();
        _squad.Dispose();
    }

    bool HasAccount() const { return _account.HasAccount(); }
    EmulateSquadHandler& Squad() { return _squad; }

private:
    EmulateConnectionSystem& _connection;
    Meta::EmulateServerFacade _validator;
    EmulateAccountHandler _account;
    EmulateMatchmakingHandler _matchmaking;
    EmulateFriendHandler _friends;
    EmulateSquadHandler _squad;
};

} // namespace Quarvel
