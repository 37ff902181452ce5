// A small backend behind a real socket, for several clients: it registers accounts, replays their commands
// and passes on those for other players.
#pragma once

#include "engine/tasks/task.h"
#include "meta/logic/server_context.h"
#include "network/backend/protocol/account_messages.h"
#include "tests/network/backend/frame_server.h"
#include "tests/support/recording_meta_log.h"

namespace Tests {

class TestBackend final : Quarvel::Meta::IExternalAPI {
public:
    struct Account {
        std::string Document;
        std::vector<Quarvel::Protocol::RemoteCommand> Waiting; // until a batch confirms them
    };
    enum class Crash { Never, BeforeStoring, BeforeAnswering };

    explicit TestBackend(const Quarvel::Design::StaticData& design);

    int Port() const { return _server.Port(); }

    std::map<std::string, Account> Accounts;
    int Refusals = 0;
    Crash NextBatch = Crash::Never; // drops every connection

private:
    Quarvel::Protocol::Message Answer(FrameServer::Session& session,
                                      const Quarvel::Protocol::Message& request);
    Quarvel::Protocol::ExecuteCommandsResponse Execute(Account& account, const std::string& commandsJson);

    void AddRemoteCommand(const std::string& playerId, const std::string& commandName,
                          Quarvel::Meta::Arguments args) override;
    void ConfirmRemoteCommand(int id, const std::string&, Quarvel::Meta::Arguments) override {
        _confirmed.push_back(id);
    }
    void RequestRichStatus(const std::string&) override {}

    RecordingMetaLog _log;
    Quarvel::Meta::ServerContext _context;
    FrameServer _server;
    int _nextRemoteId = 1;
    // Of the batch that is being replayed.
    std::vector<std::pair<std::string, Quarvel::Protocol::RemoteCommand>> _caused;
    std::vector<int> _confirmed;
    Engine::Task<> _crash;
};

} // namespace Tests
