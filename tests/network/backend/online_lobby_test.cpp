/*
 * Lets whole lobby clients play against a TestBackend over a local connection. A command takes
 * effect on the client at once and goes to the backend afterwards, so most tests disturb that path
 * with a lost line, a restart, a second device or a match result at a bad moment. In the end
 * ExpectAgreement checks that both sides hold the same account document. Client and backend get on
 * only while RunUntil runs the loop, which is why the tests wait for a condition or let some
 * frames pass after a step.
 */
#include <gmock/gmock.h>

#include "engine/time/frame_loop.h"
#include "network/backend/tcp_connection_system.h"
#include "network/match/start_data_creator.h"
#include "tests/network/backend/scripted_backend.h"
#include "tests/support/http_server.h"
#include "tests/support/lobby_client.h"
#include "tests/support/test_backend.h"

namespace {

using namespace Quarvel;
using testing::Test, testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty,
    testing::Not;
using Tests::HttpServer;
using Tests::TestBackend;

// A player and his device. Phone keeps settings and storage while Quit and Start replace the
// client, so a new start finds the same account. Client comes after Connection and Phone, which it
// uses, and is destroyed before them.
struct OnlinePlayer {
    explicit OnlinePlayer(int port) : Port(port) { Start(); }

    // Call Quit before starting again: the emplace would otherwise destroy the connection while
    // the old client still uses it.
    void Start() {
        Client.emplace(Phone, Connection.emplace("127.0.0.1", Port), Host).Start(0);
        Id = Client->Id();
    }
    void Quit() {
        Client.reset();
        Connection.reset();
    }
    Meta::ClientMetaFacade& Facade() { return Client->Game->Facade; }
    FriendsLogic& Friends() { return Client->Social.Friends(); }

    int Port;
    std::string Id;
    Tests::Device Phone;
    Tests::InstantHost Host{*Phone.Settings.MatchServer};
    std::optional<TcpConnectionSystem> Connection;
    std::optional<Tests::LobbyClient> Client;
};

// The backend must exist before Ada, who signs in while she is constructed, and is destroyed after
// her.
struct OnlineLobby : Test {
    // The number of refusals is counted from the beginning of the test and not since the last
    // call, so a test with several of them passes the running total.
    void ExpectAgreement(OnlinePlayer& player, int refusals = 0) {
        ASSERT_TRUE(HttpServer::RunUntil([&] { return player.Client->IsInStep(); }));
        EXPECT_EQ(Backend.Accounts.at(player.Id).Document, player.Facade().State().ToJson());
        EXPECT_EQ(Backend.Refusals, refusals);
    }
    void SignInAsAda(OnlinePlayer& phone) {
        phone.Quit();
        // The storage holds her credentials, so the next start signs in as Ada instead of
        // registering someone new.
        phone.Phone.Storage = Ada.Phone.Storage;
        phone.Start();
        ASSERT_EQ(phone.Id, Ada.Id);
    }
    StartData NextMatch() {
        StartData match = StartDataCreator().CreateData(*Ada.Phone.Settings.Meta, Ada.Facade());
        // The creator is the one for local play; the backend announces a match that isn't local.
        match.IsLocal = false;
        return match;
    }
    void AwaitState(MatchmakingState state) {
        const auto& shown = Ada.Client->Game->Matches.State();
        ASSERT_TRUE(HttpServer::RunUntil([&] { return shown.Peek() == state; }, 0.02));
    }
    /// Gives its result as the match itself tells it.
    ResultData PlayOnline() {
        HttpServer::RunUntil([frames = 0]() mutable { return frames++ > 1; }); // the sign-in's check is out
        // An answer to a check tells of the matchmaking as it was when asked. Waiting for this one
        // keeps it from arriving among the events pushed below.
        Engine::Task<> checking = Ada.Client->Game->Matches.CheckCurrentMatch();
        EXPECT_TRUE(HttpServer::RunUntil([&] { return checking.Done(); }));
        StartData match = NextMatch();
        std::string json = Engine::Json::Write(match);
        // The events come in the backend's order: first the match is created, then its server is
        // ready. Both carry the same record, and the address "far" is what WaitCreateMatch has to
        // hand on.
        Backend.Push(Ada.Id, Protocol::PotentialMatchCreatedEvent{{json}});
        Backend.Push(Ada.Id, Protocol::MatchReadyEvent{{"", json, "far", 7}});
        AwaitState(MatchmakingState::Active);
        Engine::Task<MatchAddress> creation = Ada.Client->Game->Online.WaitCreateMatch();
        EXPECT_EQ(Tests::ValueOf(creation).Address, "far");
        // The ids are taken from the match, so the result is recognised as belonging to it.
        return {.Type = BattleResultType::Complete,
                .WinnerTeam = Team::Team1,
                .LevelPresetId = match.LevelPresetId,
                .LevelId = match.LevelId,
                .ModifierType = match.ModifierType(),
                .PlayerResults = {{.PlayerId = Ada.Id, .Team = Team::Team1}},
                .MatchId = match.MatchId};
    }
    template<class TResult>
    TResult Await(const Engine::Task<TResult>& task) {
        // EXPECT and not ASSERT, which can be used only in functions that return void.
        EXPECT_TRUE(HttpServer::RunUntil([&] { return task.Done(); }, 0.02));
        return Tests::ValueOf(task);
    }

    LogLines Log;
    TestBackend Backend{Tests::PackagedDesign().Data()};
    OnlinePlayer Ada{Backend.Port()};
};

TEST_F(OnlineLobby, TwoPlayersBecomeFriends) {
    OnlinePlayer ben(Backend.Port());
    Ada.Friends().SendInvite(ben.Id);
    ASSERT_TRUE(HttpServer::RunUntil([&] { return ben.Friends().GetInvite(Ada.Id) != nullptr; }));
    ben.Friends().RespondInvite(Ada.Id, true);
    ASSERT_TRUE(HttpServer::RunUntil([&] { return !Ada.Friends().Collection().Peek().empty(); }));
    EXPECT_THAT(Ada.Friends().Collection().Peek(), ElementsAre(ben.Id));
    EXPECT_THAT(ben.Friends().Collection().Peek(), ElementsAre(Ada.Id));
    ExpectAgreement(Ada);
    ExpectAgreement(ben);
}

TEST_F(OnlineLobby, AnInviteWaitsForWhoIsAway) {
    OnlinePlayer ben(Backend.Port());
    // His account must be settled at the backend before he leaves, so that only the invite can
    // change it.
    ExpectAgreement(ben);
    ben.Quit();
    Ada.Friends().SendInvite(ben.Id);
    ExpectAgreement(Ada);
    ben.Start();
    ASSERT_TRUE(HttpServer::RunUntil([&] { return ben.Friends().GetInvite(Ada.Id) != nullptr; }));
    ExpectAgreement(ben);
    // The invite waited at the backend while he was away and must be gone once he has applied it,
    // or he would get it again.
    EXPECT_THAT(Backend.Accounts.at(ben.Id).Waiting, IsEmpty());
}

/// At any moment of it, from the first connection until his lobby is there.
TEST_F(OnlineLobby, NoInviteIsLostThatComesWhileAPlayerStarts) {
    OnlinePlayer ben(Backend.Port()), cid(Backend.Port());
    for (int moment = 0; moment < 12; moment++) {
        SCOPED_TRACE(moment);
        // Each round takes a new player, as the friends of an earlier one would already have
        // invited her.
        OnlinePlayer dora(Backend.Port());
        ExpectAgreement(dora);
        dora.Quit();
        // The three invites come at three times: this one before she starts, that of cid in the
        // chosen frame of her start, and that of Ada when she is in the lobby.
        ben.Friends().SendInvite(dora.Id);
        ExpectAgreement(ben);
        auto asking = Engine::MainLoop().On(Engine::Phase::Update, [&, frames = 0]() mutable {
            // The counter equals the moment just once, so a single invite is sent though the
            // handler runs in each frame.
            if (frames++ == moment) cid.Friends().SendInvite(dora.Id);
        });
        dora.Start();
        // A hundred frames, so that even the last moment, 11, is well past.
        HttpServer::RunUntil([frames = 0]() mutable { return frames++ > 99; });
        Ada.Friends().SendInvite(dora.Id);
        ExpectAgreement(Ada);
        HttpServer::RunUntil([frames = 0]() mutable { return frames++ > 99; });
        EXPECT_THAT(dora.Facade().State().FriendsState->ReceivedInviteCollection.Shown().Items(),
                    testing::UnorderedElementsAre(ben.Id, cid.Id, Ada.Id));
        EXPECT_THAT(Backend.Accounts.at(dora.Id).Waiting, IsEmpty());
    }
}

TEST_F(OnlineLobby, ABackendThatFailsInsideABatchLosesAndDoublesNothing) {
    int currency = Tests::PackagedDesign().Data().CurrenciesStatic.CurrencyCollection.begin()->first;
    // In the first case the batch is lost and has to be sent again. In the second it is stored but
    // the client doesn't learn of it, and sending it again must not add the 7 twice.
    for (auto crash : {TestBackend::Crash::BeforeStoring, TestBackend::Crash::BeforeAnswering}) {
        ExpectAgreement(Ada);
        Backend.NextBatch = crash;
        Ada.Facade().CommandsCheat().AddCurrency(currency, 7);
        const auto& state = Ada.Client->Network.CurrentState();
        // The loss has to be seen first. Otherwise the next wait would be satisfied by the old
        // connection.
        ASSERT_TRUE(HttpServer::RunUntil([&] { return state.Peek() != NetworkState::Authed; }));
        ASSERT_TRUE(HttpServer::RunUntil([&] { return state.Peek() == NetworkState::Authed; }, 0.001));
        Ada.Facade().CommandsCheat().AddCurrency(currency, 1);
        ExpectAgreement(Ada);
    }
}

TEST_F(OnlineLobby, ACommandThatARefusalBringsOnIsNotDroppedWithTheBatch) {
    int currency = Tests::PackagedDesign().Data().CurrenciesStatic.CurrencyCollection.begin()->first;
    ExpectAgreement(Ada);
    std::string older = Backend.Accounts.at(Ada.Id).Document;
    Ada.Facade().CommandsCheat().AddCurrency(currency, 7);
    ExpectAgreement(Ada);
    // Putting the older document back takes the 7 away behind the client's back. The next command
    // then leads to different states on both sides, and the backend refuses it.
    Backend.Accounts.at(Ada.Id).Document = older;
    bool hasAnswered = false;
    auto answering = Ada.Facade().ApplyCommand.Subscribe([&] {
        // The flag is set before the command is given, because AddCurrency raises ApplyCommand
        // again and would come back here without end.
        if (Backend.Refusals == 1 && !std::exchange(hasAnswered, true))
            Ada.Facade().CommandsCheat().AddCurrency(currency, 2);
    });
    Ada.Facade().CommandsCheat().AddCurrency(currency, 1);
    ASSERT_TRUE(HttpServer::RunUntil([&] { return hasAnswered; }));
    // One refusal and no more: the command given in answer to it must be built on the corrected
    // state and be accepted.
    ExpectAgreement(Ada, 1);
}

TEST_F(OnlineLobby, WhoHasPlayedElsewhereGoesOnFromThere) {
    int currency = Tests::PackagedDesign().Data().CurrenciesStatic.CurrencyCollection.begin()->first;
    ExpectAgreement(Ada);
    OnlinePlayer phone(Backend.Port());
    // The phone goes on with Ada's account while her own device stays connected and knows nothing
    // of the three commands.
    SignInAsAda(phone);
    for (int amount : {7, 8, 9})
        phone.Facade().CommandsCheat().AddCurrency(currency, amount);
    ExpectAgreement(phone);
    phone.Quit();

    // The broken line forces a new sign-in, in which her device learns that the backend is ahead
    // of it.
    Backend.Die();
    const auto& state = Ada.Client->Network.CurrentState();
    ASSERT_TRUE(HttpServer::RunUntil([&] { return state.Peek() != NetworkState::Authed; }));
    ASSERT_TRUE(HttpServer::RunUntil([&] { return state.Peek() == NetworkState::Authed; }, 0.001));
    HttpServer::RunUntil([frames = 0]() mutable { return frames++ > 100; });
    Ada.Facade().CommandsCheat().AddCurrency(currency, 1);
    // No refusal is allowed here. The device must have taken over the newer state before it sent
    // its own command.
    ExpectAgreement(Ada);
}

TEST_F(OnlineLobby, WhoPlaysOnTwoDevicesAtOnceSeesWhatCountsWithEachCommand) {
    int currency = Tests::PackagedDesign().Data().CurrenciesStatic.CurrencyCollection.begin()->first;
    ExpectAgreement(Ada);
    OnlinePlayer phone(Backend.Port());
    SignInAsAda(phone);
    ExpectAgreement(phone);
    int refusals = 0;
    // The devices take turns, so each has missed something when its turn comes. Its first command
    // is refused and brings it the backend's state; the second is then accepted, which leaves the
    // total at 1, 2 and 3.
    for (OnlinePlayer* player : {&Ada, &phone, &Ada}) {
        player->Facade().CommandsCheat().AddCurrency(currency, 7);
        ASSERT_TRUE(HttpServer::RunUntil([&] { return Backend.Refusals > refusals; }));
        auto agree = [&] {
            return Backend.Accounts.at(Ada.Id).Document == player->Facade().State().ToJson();
        };
        ASSERT_TRUE(HttpServer::RunUntil(agree));
        player->Facade().CommandsCheat().AddCurrency(currency, 8);
        ExpectAgreement(*player, ++refusals);
    }
}

TEST_F(OnlineLobby, AMatchThatTheClientCantPlayEndsTheSearch) {
    // The search is given 60 seconds, so it doesn't end by itself before the record arrives.
    Backend.On<Protocol::StartMatchmakingRequest>(
        [](auto&, auto&) { return Protocol::StartMatchmakingResponse{60}; });
    const StartData fine = NextMatch();
    StartData preset = fine, level = fine, hero = fine, stranger = fine;
    // Each copy gets a single wrong id: 99 as level preset, as level or as a hero. Only one reason
    // to reject it is left in each record.
    preset.LevelPresetId = level.LevelId = hero.Players.back().Heroes.front().Id = 99;
    // Here Ada isn't among the players of the match that she is told of.
    std::ranges::find(stranger.Players, Ada.Id, &StartPlayerData::PlayerId)->PlayerId = "stranger";
    // These two can't even be read: the first is cut short, the second names an unknown value.
    std::vector<std::string> records{"{", R"({"ModifierType": "Unheard"})"};
    for (const StartData* match : {&preset, &level, &hero, &stranger})
        records.push_back(Engine::Json::Write(*match));

    for (const std::string& json : records) {
        SCOPED_TRACE(json);
        Ada.Client->Game->Matches.StartMatchmaking();
        AwaitState(MatchmakingState::Searching);
        Backend.Push(Ada.Id, Protocol::PotentialMatchCreatedEvent{{json}});
        AwaitState(MatchmakingState::Idle);
        // Take also empties the log, so the error must come anew for each record.
        EXPECT_THAT(Log.Take(), Contains(HasSubstr("Error code = 1000")));
    }
    // After six bad records a good one still leads to a match.
    PlayOnline();
}

TEST_F(OnlineLobby, ASearchThatBeginsOutlastsNewsOfWhatWasBefore) {
    // A time so long that the search can't run out during the test.
    Backend.On<Protocol::StartMatchmakingRequest>(
        [](auto&, auto&) { return Protocol::StartMatchmakingResponse{1'000'000}; });
    Backend.On<Protocol::StopMatchmakingRequest>(
        [](auto&, auto&) { return Protocol::StopMatchmakingResponse{true}; });
    MatchService& matches = Ada.Client->Game->Matches;
    std::vector<MatchmakingState> shown;
    // Starts a search and lets old news arrive in the middle of it. The list must hold just
    // Starting and Searching; an Idle in between would mean that the news had ended the new
    // search.
    auto search = [&](auto news) {
        shown.clear();
        matches.StartMatchmaking();
        news();
        AwaitState(MatchmakingState::Searching);
        EXPECT_THAT(shown, ElementsAre(MatchmakingState::Starting, MatchmakingState::Searching));
        matches.JoinSquad(); // which ends what he has begun alone
        AwaitState(MatchmakingState::Idle);
    };
    HttpServer::RunUntil([frames = 0]() mutable { return frames++ > 1; }); // the sign-in's check is out
    auto watching =
        matches.State().SubscribeToChanges([&](MatchmakingState state) { shown.push_back(state); });
    // Asked before the search begins, so its answer, which knows of no match, arrives while the
    // search is starting.
    Engine::Task<> checking = matches.CheckCurrentMatch();
    search([] {});

    ResultData result = PlayOnline();
    Ada.Client->Game->Online.GetResultContainer(result);
    Backend.Die();
    const auto& line = Ada.Client->Network.CurrentState();
    ASSERT_TRUE(HttpServer::RunUntil([&] { return line.Peek() != NetworkState::Authed; }));
    // The line is down, so the match has to be finished with the result known on the device.
    Await(Ada.Client->Game->Online.WaitFinishMatch());
    ASSERT_TRUE(HttpServer::RunUntil([&] { return line.Peek() == NetworkState::Authed; }, 0.02));
    HttpServer::RunUntil([frames = 0]() mutable { return frames++ > 99; });
    search([&] {
        // The result is sent only once the search has begun, though it belongs to the match
        // before.
        AwaitState(MatchmakingState::Starting);
        Backend.Accounts.at(Ada.Id).MatchResult = Engine::Json::Write(result);
        Backend.Push(Ada.Id, Protocol::MatchDoneEvent{Engine::Json::Write(result)});
    });
    ExpectAgreement(Ada);
}

TEST_F(OnlineLobby, AResultThatALostConnectionHasMissedComesWithTheNextSignIn) {
    // In the first round the result has been shown to the player before the line is lost, in the
    // second he has left the match early.
    for (bool isShown : {true, false}) {
        ResultData result = PlayOnline();
        Engine::Task<bool> leaving;
        if (isShown)
            Ada.Client->Game->Online.GetResultContainer(result);
        else
            Await(Ada.Client->Game->Online.WaitForceExitMatch());
        // Only stored and not pushed, as if the event had been lost with the line. The next
        // sign-in has to bring it.
        Backend.Accounts.at(Ada.Id).MatchResult = Engine::Json::Write(result);
        Backend.Die();
        const auto& state = Ada.Client->Network.CurrentState();
        ASSERT_TRUE(HttpServer::RunUntil([&] { return state.Peek() != NetworkState::Authed; }));
        if (isShown) Await(Ada.Client->Game->Online.WaitFinishMatch());
        AwaitState(MatchmakingState::Idle);
        ASSERT_TRUE(HttpServer::RunUntil([&] { return state.Peek() == NetworkState::Authed; }, 0.02));
        ExpectAgreement(Ada);
        EXPECT_EQ(Ada.Facade().State().MatchState->LastAppliedMatchId.Get(), result.MatchId);
        EXPECT_THAT(Log.Take(), Not(Contains(HasSubstr("Error code = 3"))));
    }
}

TEST_F(OnlineLobby, AResultThatComesWhileTheGameLoadsAgainIsAppliedAtOnce) {
    // Moves the result through the first five frames after the start, before and after the client
    // listens for events.
    for (int moment = 0; moment < 5; moment++) {
        SCOPED_TRACE(moment);
        const ResultData result = PlayOnline();
        Ada.Quit();
        auto ending = Engine::MainLoop().On(Engine::Phase::Update, [&, frames = 0]() mutable {
            if (frames++ != moment) return;
            const std::string json = Engine::Json::Write(result);
            // Stored as well as pushed: if the event finds no client yet, the sign-in still
            // delivers the result.
            Backend.Accounts.at(Ada.Id).MatchResult = json;
            Backend.Push(Ada.Id, Protocol::MatchDoneEvent{json});
        });
        Ada.Start();
        HttpServer::RunUntil([frames = 0]() mutable { return frames++ > 99; });
        EXPECT_EQ(Ada.Facade().State().MatchState->LastAppliedMatchId.Get(), result.MatchId);
        ExpectAgreement(Ada);
    }
}

TEST_F(OnlineLobby, AResultThatPracticeFollowsCountsOnceHoweverOftenTheLineIsLost) {
    ResultData result = PlayOnline();
    Ada.Client->Game->Online.GetResultContainer(result);
    Backend.Accounts.at(Ada.Id).MatchResult = Engine::Json::Write(result);
    Backend.Die();
    const auto& line = Ada.Client->Network.CurrentState();
    ASSERT_TRUE(HttpServer::RunUntil([&] { return line.Peek() != NetworkState::Authed; }));
    Await(Ada.Client->Game->Online.WaitFinishMatch());
    // The practice result is queued behind the online one, so the order of the two has to survive
    // the breaks that follow.
    Ada.Facade().ApplyLocalMatchResult({.LevelPresetId = result.LevelPresetId});

    // Both results are in this state already. What is sent again later must not change it.
    const std::string before = Ada.Facade().State().ToJson();
    for (int i = 0; i < 3; i++) {
        Backend.NextBatch = TestBackend::Crash::BeforeStoring;
        // The backend sets this back to Never when it has crashed, which shows that a batch was
        // really on its way and lost.
        ASSERT_TRUE(
            HttpServer::RunUntil([&] { return Backend.NextBatch == TestBackend::Crash::Never; }, 0.02));
    }
    // The backend forgets the stored result when the client has applied it.
    ASSERT_TRUE(HttpServer::RunUntil([&] { return !Backend.Accounts.at(Ada.Id).MatchResult; }, 0.02));
    EXPECT_EQ(Ada.Facade().State().ToJson(), before);
    ExpectAgreement(Ada);
}

TEST_F(OnlineLobby, WhoStartsAgainBeforeTheBackendHasHisResultLosesNothingUnlessItNeverComes) {
    Backend.On<Protocol::StartMatchmakingRequest>(
        [](auto&, auto&) { return Protocol::StartMatchmakingResponse{60}; });
    auto cheat = [&] { Ada.Facade().CommandsCheat().AddCurrency(Tests::Id("Currency.Coins"), 7); };
    auto agree = [&] { return Backend.Accounts.at(Ada.Id).Document == Ada.Facade().State().ToJson(); };
    // The case without a refusal has to come first, because Backend.Refusals is never set back: 0
    // after the first round, 1 after the second.
    for (bool comes : {true, false}) {
        ResultData result = PlayOnline();
        Ada.Client->Game->Online.GetResultContainer(result);
        std::string match = Engine::Json::Write(Ada.Client->Game->Online.StartData());
        // The record is captured by value, as the handler stays at the backend when this round's
        // variable is gone.
        Backend.On<Protocol::CheckMatchmakingRequest>([match](auto&, auto&) { // its server hasn't quite ended
            return Protocol::CheckMatchmakingResponse{.State = Protocol::JsonState::MatchReady,
                                                      .MatchReady = {{"", match, "far", 7}}};
        });
        Ada.Quit();
        Ada.Start();
        cheat();
        Ada.Client->Game->Matches.StartMatchmaking(); // which has to wait
        if (comes) {
            HttpServer::RunUntil([frames = 0]() mutable { return frames++ > 99; }, 0.02);
            // The coins are still held back. The match result has to go before them, and the
            // client waits for it.
            EXPECT_FALSE(agree());
            std::string json = Engine::Json::Write(result);
            Backend.Accounts.at(Ada.Id).MatchResult = json;
            Backend.Push(Ada.Id, Protocol::MatchDoneEvent{json});
        }
        AwaitState(MatchmakingState::Searching);
        ASSERT_TRUE(HttpServer::RunUntil(agree, 0.02));
        // If the result never comes, the client gives up, logs it and sends its queue. The backend
        // doesn't know of the match and refuses once, and the search goes on after that.
        EXPECT_EQ(Backend.Refusals, comes ? 0 : 1);
        auto isTold = [](const std::string& line) { return line.find("No match done") != line.npos; };
        EXPECT_EQ(std::ranges::any_of(Log.Take(), isTold), !comes);
    }
}

TEST_F(OnlineLobby, AQueueThatWasHeldBackGoesAlsoWhenItsResultHasComeDuringTheStart) {
    ExpectAgreement(Ada);
    Tests::Lobby& game = *Ada.Client->Game;
    // A queue that waits for a result is held back by this switch. With no result left to wait
    // for, the new matchmaking logic has to turn it on by itself, or the commands would never go.
    game.Sender.SetAutoSendCommands(false); // as it was made before the sign-in
    NetworkMatchmakingLogic matchmaking(Ada.Client->Network, *Ada.Phone.Settings.MatchClient, game.Matches,
                                        game.Facade, Ada.Client->Auth);
    EXPECT_TRUE(HttpServer::RunUntil([&] { return game.Sender.AutoSendCommands(); }, 0.02));
    matchmaking.Dispose();
}

TEST_F(OnlineLobby, AResultThatComesDuringTheNextMatchIsNotTakenForThatOnes) {
    auto& online = Ada.Client->Game->Online;
    auto tell = [&](const ResultData& result) {
        std::string json = Engine::Json::Write(result);
        Backend.Accounts.at(Ada.Id).MatchResult = json;
        Backend.Push(Ada.Id, Protocol::MatchDoneEvent{json});
    };
    ResultData first = PlayOnline();
    online.GetResultContainer(first);
    ResultData second = PlayOnline(); // his squad hasn't waited
    // The first result arrives when the second match is running. It must reach the account, but
    // must not end the match, so the state stays Active.
    tell(first);
    auto isApplied = [&] { return !Backend.Accounts.at(Ada.Id).MatchResult; };
    ASSERT_TRUE(HttpServer::RunUntil(isApplied, 0.02));
    EXPECT_EQ(Ada.Client->Game->Matches.State().Peek(), MatchmakingState::Active);

    online.GetResultContainer(second);
    Engine::Task<bool> finishing = online.WaitFinishMatch();
    HttpServer::RunUntil([frames = 0]() mutable { return frames++ > 99; }, 0.02);
    // Finishing has to wait for the second result. The first one, which has already come, doesn't
    // count for it.
    EXPECT_FALSE(finishing.Done());
    tell(second);
    EXPECT_TRUE(Await(finishing));
    ExpectAgreement(Ada);
    EXPECT_EQ(Ada.Facade().State().MatchState->LastAppliedMatchId.Get(), second.MatchId);
}

TEST_F(OnlineLobby, AMatchWhoseServerHasDiedIsLostAndOnlyThat) {
    PlayOnline();
    // No server answers for the match and no result comes, so the wait ends by itself with an
    // error.
    EXPECT_TRUE(Await(Ada.Client->Game->Online.WaitErrorMatch()));
    EXPECT_THAT(Log.Take(), Contains(HasSubstr("Error code = 1003")));
    AwaitState(MatchmakingState::Idle);
    // Apart from the match nothing is lost: the account agrees and no command was refused.
    ExpectAgreement(Ada);
}

TEST_F(OnlineLobby, WhoReturnsToAMatchThatIsNeverReadyDoesntWaitForEver) {
    StartData match = StartDataCreator().CreateData(*Ada.Phone.Settings.Meta, Ada.Facade());
    // The backend says at every check that the match is created and never that it is ready. The
    // record is made once and kept in the handler.
    Backend.On<Protocol::CheckMatchmakingRequest>([json = Engine::Json::Write(match)](auto&, auto&) {
        return Protocol::CheckMatchmakingResponse{.State = Protocol::JsonState::PotentialMatchCreated,
                                                  .PotentialMatchCreated = {{json}}};
    });
    ExpectAgreement(Ada);
    Ada.Quit();
    // Changed between Quit and Start, so the new client begins with the short limit and the test
    // needn't wait for the usual one.
    Ada.Phone.Settings.MatchClient->ProgressTimeout = 1;
    Ada.Start();
    const auto& state = Ada.Client->Game->Matches.State();
    // An announced match counts as active before it is ready, so the client goes on to wait for
    // its address.
    ASSERT_TRUE(HttpServer::RunUntil([&] { return state.Peek() == MatchmakingState::Active; }));
    Engine::Task<MatchAddress> waiting = Ada.Client->Game->Online.WaitCreateMatch();
    ASSERT_TRUE(HttpServer::RunUntil([&] { return waiting.Done(); }, 0.001));
    EXPECT_THAT(Log.Texts, Contains(HasSubstr("No create match")));
}

} // namespace
