// The meta side of a backend inside the program: it keeps one account in a storage of its own, and checks the
// client's batches against it.
#pragma once

#include "design_data/records/static_data.h"
#include "foundation/contracts/protocol.h"
#include "foundation/settings/meta_settings.h"
#include "foundation/storage/local_storage_provider.h"
#include "meta/engine/log_listener.h"
#include "meta/engine/validation.h"
#include "meta/mechanics/external_api.h"

namespace Quarvel::Meta {

class ServerContext;

/// In the storage: the document as a JSON string under StatePrefix, the ResultData of a match that waits
/// under LastResultPrefix, and the next id of a remote command.
class EmulateServerFacade final : IExternalAPI {
public:
    struct Answer {
        ServerValidateResult Result;
        /// With the players whom they are for; none unless the batch is valid.
        std::vector<std::pair<std::string, Protocol::RemoteCommand>> RemoteCommands;
        std::string StateBefore;
    };

    /// All four must outlive it.
    EmulateServerFacade(const Design::StaticData& staticData, const MetaSettings& settings,
                        ILocalStorageProvider& storage, ILogListener& listener);
    ~EmulateServerFacade();

    /// Throws when the storage has no account. A match result waits until a valid batch has applied it, and
    /// counts once.
    Answer Execute(std::span<const CommandData> commands);

    /// The document of an invented player: the first start hero in his default looks.
    static std::string CreateDefaultData(const Design::StaticData& staticData, const std::string& playerId);

private:
    void AddRemoteCommand(const std::string& playerId, const std::string& commandName,
                          Arguments args) override;
    void ConfirmRemoteCommand(int, const std::string&, Arguments) override {}
    void RequestRichStatus(const std::string&) override {}

    const MetaSettings& _settings;
    ILocalStorageProvider& _storage;
    std::unique_ptr<ServerContext> _provider;
    std::vector<std::pair<std::string, Protocol::RemoteCommand>> _lists;
};

} // namespace Quarvel::Meta
