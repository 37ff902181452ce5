// The tests' backend as a process of its own, with squads and with matches on a dedicated server.
//
//     tests_programs_backend FOLDER SERVER PORT
//
// It keeps its accounts in the folder, starts that server program for each match, and says "port N" once it
// listens. Told "die-before-storing" or "die-before-answering", it says "ready" and does so in the next
// batch. After "keep-result" nobody hears of a match's result until "give-result".
#include <csignal>
#include <iostream>

#include "app/program.h"
#include "engine/core/log.h"
#include "engine/core/text_files.h"
#include "engine/random/guid.h"
#include "network/backend/protocol/match_messages.h"
#include "network/backend/protocol/social_messages.h"
#include "network/match/start_data_creator.h"
#include "tests/support/meta_account.h"
#include "tests/support/process.h"
#include "tests/support/test_backend.h"
#include "tests/udp_socket.h"

namespace {

using namespace Quarvel;
using namespace Quarvel::Protocol;
using Tests::TestBackend;
namespace Json = Engine::Json;

/// One at a time.
class Matches {
public:
    // The handler keeps a pointer to this object, which therefore must not move or end while the
    // backend still serves requests.
    Matches(TestBackend& backend, std::filesystem::path folder, std::string server)
        : _backend(backend), _folder(std::move(folder)), _program(std::move(server)) {
        backend.On<CheckMatchmakingRequest>([this](auto& playerId, auto&) {
            // A player who asks again during the match, for instance after a new sign-in, gets the
            // same address and start data as before. Once the server is gone he is told of no
            // match.
            bool isIn = _server && std::ranges::count(_players, playerId);
            return isIn ? CheckMatchmakingResponse{.State = JsonState::MatchReady, .MatchReady = _ready}
                        : CheckMatchmakingResponse();
        });
    }

    void Start(const std::vector<std::string>& players) {
        // Has to come first, since both Tell and LineUp work on this list.
        _players = players;
        Tell(MatchmakingStartedEvent{60});
        // The socket is a temporary that ends with this line, which leaves its port free for the
        // server.
        int port = UdpSocket().Port;
        _ready = {"session", Json::Write(LineUp()), "127.0.0.1", port};
        // This stream is a temporary as well, so the file is written and closed before the server
        // starts to read it.
        std::ofstream(_folder / "start.json") << _ready.StartDataJson;
        // Without this, a server that is killed would leave the last match's result to be taken
        // for its own.
        remove(_folder / "result.json");
        _server.emplace(std::vector<std::string>{_program, "serve", "-port", std::to_string(port), "--start",
                                                 _folder / "start.json", "--result",
                                                 _folder / "result.json"});
        Tell(PotentialMatchCreatedEvent{{_ready.StartDataJson}});
    }

    // Runs in each update of the main loop. It reads the waiting lines before it looks for the
    // end, so the last words of a server are not lost.
    void Update() {
        if (!_server) return;
        while (std::optional<std::string> line = _server->Output().Next())
            if (line->starts_with("Players can join")) Tell(MatchReadyEvent{_ready});
        // The closed output is the sign that the server has ended; only then is its exit status
        // waited for and reported.
        if (!_server->Output().IsClosed()) return;
        Say(fmt::format("server {0}", _server->WaitForEnd()));
        // Comes before the result, so that a player who hears of it and asks for a match is not
        // sent back to the old one.
        _server.reset();
        if (!IsResultKept) GiveResult();
    }

    void GiveResult() {
        std::string result = Engine::ReadText(_folder / "result.json").value_or("");
        if (result.empty()) return; // it was killed, so nobody ever hears of the match
        // The result is put into the accounts and stored before anybody is told, so a player who
        // is away, or a backend that starts again, still has it.
        for (const std::string& id : _players)
            _backend.Accounts.at(id).MatchResult = result;
        _backend.Store();
        Tell(MatchDoneEvent{result});
    }

    // While this is set, the result of an ended match stays in its file until GiveResult is
    // called. A new match removes that file.
    bool IsResultKept = false;

private:
    void Tell(const Message& event) {
        for (const std::string& id : _players)
            _backend.Push(id, event);
    }

    // Builds the start data from the stored document, in an account made just for this.
    StartData NextMatchOf(const std::string& playerId) {
        Tests::MetaAccount account;
        account.Replace(_backend.Accounts.at(playerId).Document);
        return StartDataCreator().CreateData(*SettingsContainer::Load().Meta, *account.Client);
    }

    /// The first player's next match, in which the others take the places of his bots.
    StartData LineUp() {
        StartData match = NextMatchOf(_players[0]);
        // In the first player's own match he is the only one who is no bot, so this finds his
        // team.
        Team team = std::ranges::find(match.Players, false, &StartPlayerData::IsBot)->Team;
        for (const std::string& id : std::span(_players).subspan(1)) {
            auto isAlly = [&](const StartPlayerData& player) { return player.IsBot && player.Team == team; };
            // There has to be a bot left in the team for each further player: a team of three has
            // room for two more.
            StartPlayerData& place = *std::ranges::find_if(match.Players, isAlly);
            StartData own = NextMatchOf(id);
            StartPlayerData player = *std::ranges::find(own.Players, false, &StartPlayerData::IsBot);
            // The newcomer keeps what his own account gives him but takes over the bot's id in the
            // match, so the ids stay as they were dealt. As he is no bot, the next search passes
            // over his place.
            player.PlayerMatchId = place.PlayerMatchId;
            player.Team = team;
            place = player;
        }
        match.IsLocal = false;
        return match;
    }

    TestBackend& _backend;
    std::filesystem::path _folder;
    std::string _program;
    std::vector<std::string> _players;
    MatchReady _ready;
    // Set from Start until Update finds the output closed; whether it is set decides if a match is
    // running.
    std::optional<Tests::Process> _server;
};

/// There is only one. Its search begins when all are ready.
class Squads {
public:
    // Both handlers that change members and the one for readiness end in Changed, so the answer
    // and the events carry the same new version.
    Squads(TestBackend& backend, Matches& matches) : _backend(backend) {
        backend.On<InviteToSquadRequest>([this](auto& playerId, auto& request) {
            // The first to invite becomes the first member; later invitations keep the squad as it
            // is.
            if (_squad.Members.empty()) _squad.Members = {{playerId}};
            _squad.Invites = SquadInvites::One;
            // The invited player is no member yet, so Changed would not reach him and he is told
            // separately, still with the version before this change.
            _backend.Push(request.PlayerId, InvitedToSquadEvent{playerId, _squad});
            return InviteToSquadResponse{JsonInviteResult::Success, Changed()};
        });
        backend.On<RespondToSquadInviteRequest>([this](auto& playerId, auto& request) {
            // He has to be added before Changed runs, so that he gets the event too. A refusal
            // only clears the invitation.
            if (request.Accept) _squad.Members.push_back({playerId});
            _squad.Invites = SquadInvites::Zero;
            return RespondToSquadInviteResponse{JsonRespondResult::Success, Changed()};
        });
        backend.On<UpdateReadyStatusRequest>([this, &matches](auto& playerId, auto& request) {
            std::ranges::find(_squad.Members, playerId, &SquadMember::PlayerId)->Ready = request.Ready;
            if (std::ranges::all_of(_squad.Members, &SquadMember::Ready)) {
                std::vector<std::string> players;
                for (SquadMember& member : _squad.Members) {
                    players.push_back(member.PlayerId);
                    // The flags are cleared as the match starts, and Changed then tells everyone.
                    // The next match so needs each member to be ready again.
                    member.Ready = false;
                }
                matches.Start(players);
            }
            return UpdateReadyStatusResponse{Changed()};
        });
    }

private:
    SquadWithMembershipVersion Changed() {
        _squad.Version++;
        for (const SquadMember& member : _squad.Members)
            _backend.Push(member.PlayerId, SquadChangedEvent{{_squad, 1}});
        return {_squad, 1};
    }

    TestBackend& _backend;
    Squad _squad{.SquadId = Engine::Random::NewGuid()};
};

} // namespace

int main(int, char** words) {
    Engine::Log::SetTerminal(false);
    const std::filesystem::path folder = words[1], accounts = folder / "accounts.json";
    TestBackend backend(Tests::PackagedStatic(), std::stoi(words[3]));
    // No file means a first start, which begins without accounts.
    if (auto text = Engine::ReadText(accounts))
        backend.Accounts = Json::Read<decltype(backend.Accounts)>(*text);
    // The accounts go into a second file that then takes the first one's name. A process that is
    // killed while writing leaves the old accounts whole.
    backend.Store = [&] {
        std::ofstream(folder / "next.json") << Json::Write(backend.Accounts);
        rename(folder / "next.json", accounts);
    };
    // This signal cannot be caught, so no destructor runs and no buffer is written out, as in a
    // real crash.
    backend.Die = [] { std::raise(SIGKILL); };
    // Finds a player by his exact id only.
    backend.On<SearchPlayersRequest>([&](auto&, auto& request) {
        return backend.Accounts.contains(request.Query) ? SearchPlayersResponse{{request.Query}}
                                                        : SearchPlayersResponse();
    });
    Matches matches(backend, folder, words[2]);
    Squads squads(backend, matches);

    Tests::LineReader orders(STDIN_FILENO);
    auto serving = Engine::MainLoop().On(Engine::Phase::Update, [&] {
        matches.Update();
        if (std::optional<std::string> order = orders.Next()) {
            if (*order == "die-before-storing") backend.NextBatch = TestBackend::Crash::BeforeStoring;
            if (*order == "die-before-answering") backend.NextBatch = TestBackend::Crash::BeforeAnswering;
            // Each order sets this anew, so any order but "keep-result" ends the keeping for later
            // matches.
            matches.IsResultKept = *order == "keep-result";
            if (*order == "give-result") matches.GiveResult();
            Say("ready");
        }
        // When whoever gives the orders is gone, the input closes and the backend ends as well.
        if (orders.IsClosed()) Engine::MainLoop().Stop();
    });
    Say(fmt::format("port {0}", backend.Port()));
    Engine::MainLoop().Run();
    // The exit status tells of refused requests, and is 0 if there were none.
    return backend.Refusals;
}
