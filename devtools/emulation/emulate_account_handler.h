// The emulated backend's one account: registers and authenticates it, and checks its commands by replaying
// them.
#pragma once

#include "devtools/emulation/emulate_connection_system.h"
#include "meta/logic/emulate_server_facade.h"
#include "network/backend/protocol/account_messages.h"

namespace Quarvel {

class EmulateAccountHandler {
public:
    /// A command for another player, as it is stored until the next batch.
    struct Outgoing {
        std::string PlayerId;
        Protocol::RemoteCommand Command;
        FIELDS(Outgoing, PlayerId, Command);
    };

    EmulateAccountHandler(EmulateConnectionSystem& connection, ILocalStorageProvider& storage,
                          const MetaSettings& settings, Meta::EmulateServerFacade& validator);

    Engine::Event<const std::string&> OnSignedIn; // with the player's id
    Engine::Event<> OnValidBatch;

    bool HasAccount() const { return Document().has_value(); }
    /// The player's state, as it is stored.
    std::optional<std::string> Document() const {
        return _storage.LoadData<std::string>(_settings.StatePrefix());
    }
    /// What the last valid batch has left for other players.
    std::vector<Outgoing> OutgoingCommands() const;

private:
    Protocol::RegisterAccountResponse Register();
    Protocol::AuthenticateAccountResponse Authenticate();
    Protocol::ExecuteCommandsResponse Execute(const std::string& commandsJson);

    ILocalStorageProvider& _storage;
    const MetaSettings& _settings;
    Meta::EmulateServerFacade& _validator;
};

} // namespace Quarvel
