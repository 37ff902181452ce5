/*
 * Answers clients' requests from accounts held in memory. The frame server hands each request to
 * one callback, which gets the answer, calls Store and only then sends it, with two points between
 * where a crash can be played. Batches of commands are replayed in the server context, whose calls
 * back into this class collect remote commands and confirmations. Execute applies those to the
 * accounts only when the batch is valid.
 */
#include "tests/support/test_backend.h"

#include "engine/time/frame_loop.h"
#include "meta/logic/client_meta_facade.h"
#include "network/backend/protocol/match_messages.h"
#include "network/backend/protocol/social_messages.h"

namespace Tests {

using namespace Quarvel;
using namespace Quarvel::Protocol;

namespace {

// Waits for the next frame because Die is called inside a request handler, which still holds a
// reference to one of the sessions that are cleared here.
Engine::Task<> DropSessions(FrameServer& server) {
    co_await Engine::MainLoop().NextFrame();
    server.Sessions.clear();
}

} // namespace

TestBackend::TestBackend(const Design::StaticData& design, int port)
    : _context(design, _log, this), _server(port) {
    Die = [this] { _crash = DropSessions(_server); };
    _server.OnRequest = [this](FrameServer::Session& session, int requestId, const Message& request) {
        // Only a batch of commands uses up NextBatch: the exchange sets it back to Never, so the
        // client's second try goes through. Other requests leave it waiting.
        Crash crash = request.type() == typeid(ExecuteCommandsRequest)
                          ? std::exchange(NextBatch, Crash::Never)
                          : Crash::Never;
        // Nothing has been replayed yet, so the accounts are as they were before the batch.
        if (crash == Crash::BeforeStoring) return Die();
        Message answer = Answer(session, request);
        Store();
        // Here the batch is already applied and stored, but the client never hears of it.
        if (crash == Crash::BeforeAnswering) return Die();
        session.Send(requestId, answer);
        // Sent after the answer, so a client that has just signed in gets its response before the
        // event.
        if (request.type() == typeid(AuthenticateAccountRequest)) TellWhoIsOnline();
    };
    On<PingRequest>([](auto&, auto&) { return PingResponse(); });
    On<CheckMatchmakingRequest>([](auto&, auto&) { return CheckMatchmakingResponse(); });
}

// A player may have several sessions, as when two devices are signed in, and each of them gets the
// event.
void TestBackend::Push(const std::string& playerId, const Message& event) {
    for (FrameServer::Session& session : _server.Sessions)
        if (session.PlayerId == playerId) session.Push(event);
}

void TestBackend::TellWhoIsOnline() {
    RichStatusesUpdatedEvent event;
    // A session has no PlayerId until it registers or signs in, so bare connections aren't listed.
    for (const FrameServer::Session& session : _server.Sessions)
        if (!session.PlayerId.empty()) event.RichStatuses.push_back({session.PlayerId, true});
    for (const RichStatus& status : event.RichStatuses)
        Push(status.PlayerId, event);
}

// Registering and signing in come first because they set the session's PlayerId. Everything below
// looks the account up by it, and at() throws for a session that has none.
Message TestBackend::Answer(FrameServer::Session& session, const Message& request) {
    int now = static_cast<int>(Meta::SystemUtcNow());
    if (request.type() == typeid(RegisterAccountRequest)) {
        auto [document, id] = Meta::ClientMetaFacade::CreateDefaultData();
        Accounts[session.PlayerId = id] = {document};
        return RegisterAccountResponse{{id, "secret of " + id, document, now}};
    }
    if (auto* who = std::any_cast<AuthenticateAccountRequest>(&request)) {
        // The secret is built from the id, so no account has to keep it. A wrong one gets a
        // default response and leaves the session's PlayerId as it was.
        if (who->AuthenticationSecret != "secret of " + who->PlayerId) return AuthenticateAccountResponse();
        const Account& account = Accounts.at(session.PlayerId = who->PlayerId);
        // Execute compares this with the stored document later, to notice commands that came
        // through another session.
        session.LastCommandId = Meta::StateData::Parse(account.Document)->LastCommandId;
        return AuthenticateAccountResponse{true, now, static_cast<int>(session.LastCommandId),
                                           account.MatchResult, account.Waiting};
    }
    Account& account = Accounts.at(session.PlayerId);
    if (auto* batch = std::any_cast<ExecuteCommandsRequest>(&request))
        return Execute(session, account, batch->CommandsJson);
    if (auto* asked = std::any_cast<GetAccountsInfoRequest>(&request)) {
        GetAccountsInfoResponse response;
        for (const std::string& id : asked->PlayerIds)
            response.AccountInfoJsons.push_back(Accounts.at(id).Document);
        return response;
    }
    if (request.type() == typeid(GetAccountRequest)) return GetAccountResponse{account.Document};
    if (!_taught.contains(request.type()))
        throw std::logic_error("the test backend doesn't know this request");
    return _taught.at(request.type())(session.PlayerId, request);
}

ExecuteCommandsResponse TestBackend::Execute(FrameServer::Session& session, Account& account,
                                             const std::string& commandsJson) {
    // The context fills both lists through AddRemoteCommand and ConfirmRemoteCommand during the
    // replay, so what an earlier batch left must go first.
    _caused.clear();
    _confirmed.clear();
    auto result = account.MatchResult
                      ? std::make_shared<ResultData>(Engine::Json::Read<ResultData>(*account.MatchResult))
                      : nullptr;
    auto commands = Engine::Json::Read<std::vector<Meta::CommandData>>(commandsJson);
    auto verdict = _context.Execute(account.Document, commands, result);
    const std::int64_t known = Meta::StateData::Parse(account.Document)->LastCommandId;
    // Two devices sign in at id 10, and the first sends 11 and 12, so the document is at 12. When
    // the second sends its own 11, that is above its session's 10 but not above 12, and the batch
    // is refused.
    if (std::ranges::any_of(commands, [&](const Meta::CommandData& command) {
            return command.CommandId > session.LastCommandId && command.CommandId <= known;
        })) {
        verdict.Valid = false;
        verdict.Error = {Meta::ErrorValidationType::Mismatch, "Another device has used these ids"};
    }
    // After a refusal the session catches up with the document. In the example it moves from 10 to
    // 12, so a batch that starts at 13 passes the check above.
    session.LastCommandId = verdict.Valid ? _context.State().LastCommandId : known;
    // A refused batch changes nothing in the account, and what it caused for others is not passed
    // on. The client gets the stored document to start again from.
    if (!verdict.Valid) {
        Refusals++;
        return {JsonStatus::ChangesValidationFailed, account.Document, Meta::Compact(verdict.Error)};
    }
    account.Document = _context.State().ToJson();
    if (!_context.State().LastMatchResult().Get()) account.MatchResult.reset();
    std::erase_if(account.Waiting, [&](const RemoteCommand& command) {
        return std::ranges::count(_confirmed, command.RemoteCommandId);
    });
    // The command waits in the account whether or not the push reaches anyone. A player who is
    // away gets it in the answer when he next signs in.
    for (const auto& [playerId, command] : _caused) {
        Accounts.at(playerId).Waiting.push_back(command);
        Push(playerId, RemoteCommandsAddedEvent{{command}});
    }
    return {JsonStatus::Success};
}

void TestBackend::AddRemoteCommand(const std::string& playerId, const std::string& commandName,
                                   Meta::Arguments args) {
    // Only noted here, since the batch may still be refused. The ids run on across batches and
    // players, so a confirmation matches one command.
    _caused.emplace_back(playerId, RemoteCommand{_nextRemoteId++, commandName, std::move(args)});
}

} // namespace Tests
