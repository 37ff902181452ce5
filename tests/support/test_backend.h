// A small backend behind a real socket, for several clients: it registers accounts, replays their commands
// and passes on those for other players.
#pragma once

#include <typeindex>

#include "engine/tasks/task.h"
#include "meta/logic/server_context.h"
#include "network/backend/protocol/account_messages.h"
#include "tests/support/frame_server.h"
#include "tests/support/recording_meta_log.h"

namespace Tests {

class TestBackend final : Quarvel::Meta::IExternalAPI {
public:
    struct Account {
        std::string Document;
        std::vector<Quarvel::Protocol::RemoteCommand> Waiting; // until a batch confirms them
        std::optional<std::string> MatchResult;                // until a batch applies it
        FIELDS(Account, Document, Waiting, MatchResult);
    };
    enum class Crash { Never, BeforeStoring, BeforeAnswering };

    /// Port 0 takes a free one.
    explicit TestBackend(const Quarvel::Design::StaticData& design, int port = 0);

    int Port() const { return _server.Port(); }

    /// Teaches it a request of a player who is signed in: `answer(playerId, request)` gives the response.
    template<class TRequest, class TAnswer>
    void On(TAnswer answer) {
        _taught[typeid(TRequest)] = [answer](const std::string& playerId, const std::any& request) {
            return typename TRequest::Response(answer(playerId, std::any_cast<const TRequest&>(request)));
        };
    }
    /// It is lost when he is away.
    void Push(const std::string& playerId, const Quarvel::Protocol::Message& event);

    /// After each request, before its answer leaves.
    std::function<void()> Store = [] {};
    /// By default it only drops every connection.
    std::function<void()> Die;

    std::map<std::string, Account> Accounts;
    int Refusals = 0;
    Crash NextBatch = Crash::Never;

private:
    Quarvel::Protocol::Message Answer(FrameServer::Session& session,
                                      const Quarvel::Protocol::Message& request);
    Quarvel::Protocol::ExecuteCommandsResponse Execute(FrameServer::Session& session, Account& account,
                                                       const std::string& commandsJson);

    void AddRemoteCommand(const std::string& playerId, const std::string& commandName,
                          Quarvel::Meta::Arguments args) override;
    void ConfirmRemoteCommand(int id, const std::string&, Quarvel::Meta::Arguments) override {
        _confirmed.push_back(id);
    }
    void RequestRichStatus(const std::string&) override { TellWhoIsOnline(); }
    void TellWhoIsOnline();

    RecordingMetaLog _log;
    Quarvel::Meta::ServerContext _context;
    FrameServer _server;
    std::map<std::type_index, std::function<std::any(const std::string&, const std::any&)>> _taught;
    int _nextRemoteId = 1;
    // Of the batch that is being replayed.
    std::vector<std::pair<std::string, Quarvel::Protocol::RemoteCommand>> _caused;
    std::vector<int> _confirmed;
    Engine::Task<> _crash;
};

} // namespace Tests
