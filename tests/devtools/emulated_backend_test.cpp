/*
 * Runs the lobby client against the emulated backend in one process and checks that both end up
 * with the same account. Program is one run of the game; the fixture keeps the device and the
 * backend's storage outside it, so Restart behaves like closing and reopening the game. Time moves
 * only when a test steps the main loop, which also delivers delayed answers. Tests break the
 * connection, replace answers or send events themselves, then compare the client's state with the
 * document the backend has stored.
 */
#include "devtools/emulation/emulated_backend.h"

#include <gmock/gmock.h>

#include "engine/time/frame_loop.h"
#include "foundation/settings/load_scene_settings.h"
#include "tests/log_lines.h"
#include "tests/support/lobby_client.h"
#include "tests/support/meta_account.h"

namespace {

using namespace Quarvel;
using namespace Quarvel::Protocol;
using namespace testing;
using enum MatchmakingState;

// Advances the program in steps of 0.05 seconds without real waiting, so delays and timeouts run
// in their proper order. Pass(1) takes about twenty steps.
void Pass(double seconds) {
    for (double passed = 0; passed < seconds; passed += 0.05)
        Engine::MainLoop().Step(0.05);
}

/// One run of the program.
struct Program {
    // Members are built in the order of their declaration, so the log, the host and the connection
    // exist before the backend that is handed them.
    Program(Tests::Device& device, ILocalStorageProvider& backendStorage)
        : Host(*device.Settings.MatchServer), Connection(*device.Settings.Emulate),
          Backend(Connection, backendStorage, device.Settings, Tests::PackagedDesign().Data(), Log,
                  Host.Session),
          Client(device, Connection, Host) {
        Client.Start(0.05);
        // The backend needs the client's facade, which is there once the client has started. The
        // half second afterwards leaves time for the first exchange between the two.
        Backend.Init(Client.Game->Facade);
        Pass(0.5);
    }
    // Runs before any member is destroyed, so the backend lets go while the connection, the host
    // and the client still exist.
    ~Program() { Backend.Dispose(); }

    RecordingMetaLog Log;
    Tests::InstantHost Host;
    EmulateConnectionSystem Connection;
    EmulatedBackend Backend;
    Tests::LobbyClient Client;
};

// The device and the backend's storage belong to the fixture and outlive each program, as a phone
// and a server would. App is declared last, so the program goes before the storages it refers to.
struct Emulated : Test {
    Emulated() { Restart(); }

    // emplace destroys the running program before it builds the next, so whatever was not stored
    // by then is lost. References into the old program are invalid afterwards.
    void Restart() { App.emplace(Phone, BackendStorage); }
    Tests::Lobby& Game() { return *App->Client.Game; }
    Meta::ClientMetaFacade& Facade() { return Game().Facade; }
    MatchService& Matches() { return Game().Matches; }
    FriendsLogic& Friends() { return App->Client.Social.Friends(); }
    SquadLogic& Squad() { return App->Client.Social.Squad(); }
    std::string Name() { return Facade().State().PlayerState->Name.Get().value_or(""); }
    auto Wins() { return Facade().State().MatchState->WinningHistoryBitmap.Get(); }

    std::string BackendDocument() {
        return BackendStorage.LoadData<std::string>(Phone.Settings.Meta->StatePrefix()).value();
    }
    // Gives pending commands a second to arrive, then compares the two states as text, so a
    // difference in any written field shows. The log must not mention the batch that a refusal
    // would report.
    void ExpectAgreement() {
        Pass(1);
        EXPECT_EQ(BackendDocument(), Facade().State().ToJson());
        EXPECT_THAT(Log.Texts, Not(Contains(HasSubstr("serialized commands"))));
    }

    PlayerIds Members() {
        PlayerIds ids;
        for (const auto& member : Squad().CurrentSquad().Peek())
            ids.push_back(member->PlayerId);
        return ids;
    }
    // Builds a squad record with the player as its first member and sends it as an event, without
    // waiting for the client to handle it.
    void TellSquad(int membership, int version, const PlayerIds& others) {
        Protocol::Squad squad{"squad", version, {{App->Client.Id()}}};
        for (const std::string& id : others)
            squad.Members.push_back({id});
        App->Connection.SendEvent(SquadChangedEvent{{squad, membership}});
    }

    /// The design has a new player's first matches played without the backend.
    void PlayTheFirstMatches() {
        for (int i = 0; Matches().IsLocalMatchmaking(); i++) {
            // Ends a loop that makes no progress. The assertion leaves just this helper, not the
            // test that called it.
            ASSERT_LT(i, 20);
            Matches().StartMatchmaking();
            Pass(8);
            Game().Local.GetResultContainer(App->Host.Finish());
            Engine::Task<bool> finishing = Game().Local.WaitFinishMatch();
            Pass(1);
        }
    }
    void EnterOnlineMatch() {
        // Does nothing once online matches are open, so this helper can be called again within one
        // test.
        PlayTheFirstMatches();
        Matches().StartMatchmaking();
        Pass(8);
        ASSERT_EQ(Matches().State().Peek(), Active);
        Engine::Task<MatchAddress> creation = Game().Online.WaitCreateMatch();
        ASSERT_TRUE(creation.Done());
    }

    LogLines Log;
    Tests::Device Phone;
    MemoryStorage BackendStorage;
    std::optional<Program> App;
};

TEST_F(Emulated, ASecondStartFindsTheSameAccount) {
    std::string id = App->Client.Id();
    Facade().Commands().ChangeName("Mira");
    ExpectAgreement();
    Restart();
    EXPECT_EQ(App->Client.Id(), id);
    EXPECT_EQ(Name(), "Mira");
    ExpectAgreement();
}

TEST_F(Emulated, ACommandThatWasNotSentGoesWithTheNextStart) {
    // With sending switched off the new name reaches the client's state and its storage but not
    // the backend.
    Game().Sender.SetAutoSendCommands(false);
    Facade().Commands().ChangeName("Mira");
    Pass(1);
    EXPECT_THAT(BackendDocument(), Not(HasSubstr("Mira")));
    // The next start has to find the unsent command on the device and send it.
    Restart();
    EXPECT_EQ(Name(), "Mira");
    ExpectAgreement();
}

TEST_F(Emulated, ARefusedBatchBringsTheBackendsState) {
    Game().Sender.SetAutoSendCommands(false);
    std::string before = Name();
    Facade().Commands().ChangeName("Mira");
    // Takes the place of the backend's own answer: the batch is refused and the stored document,
    // which still has the old name, comes back with the refusal.
    App->Connection.Register<ExecuteCommandsRequest>([&](auto&) {
        return ExecuteCommandsResponse{JsonStatus::ChangesValidationFailed, BackendDocument(), "{}"};
    });
    Game().Sender.SetAutoSendCommands(true);
    Pass(1);
    EXPECT_EQ(Name(), before);
    // Takes the lines out of the log, because ExpectAgreement below fails if this complaint is
    // still there.
    EXPECT_THAT(Log.Take(), Contains(HasSubstr("serialized commands")));
    // The new program has a new connection, so the refusing answer is gone.
    Restart();
    ExpectAgreement();
}

TEST_F(Emulated, ADeletedAccountIsFollowedByANewOne) {
    std::string id = App->Client.Id();
    App->Client.Account.DeleteAccount();
    Pass(1);
    // The client asks for a reload and the test carries it out by restarting.
    EXPECT_EQ(App->Client.Reloads, 1);
    Restart();
    EXPECT_NE(App->Client.Id(), id);
    ExpectAgreement();
}

TEST_F(Emulated, AMatchGoesFromTheSearchToItsRewards) {
    PlayTheFirstMatches();
    auto before = Wins();
    std::vector<MatchmakingState> shown;
    // The subscription reports the current state at once, which is why the expected list begins
    // with Idle.
    Engine::Subscription following =
        Matches().State().Subscribe([&](MatchmakingState state) { shown.push_back(state); });
    EnterOnlineMatch();
    EXPECT_EQ(App->Host.Running->Players.size(), 6u);
    // During an online match commands are held back, so the match's changes go out together with
    // its result.
    EXPECT_FALSE(Game().Sender.AutoSendCommands());

    auto result = Game().Online.GetResultContainer(App->Host.Finish());
    Engine::Task<bool> finishing = Game().Online.WaitFinishMatch();
    ExpectAgreement();
    ASSERT_TRUE(result->MatchResult);
    EXPECT_TRUE(finishing.Done());
    // Each match shifts the history by one bit and a victory sets the lowest: 0b10 becomes 0b101.
    // A result counted twice would shift it twice.
    EXPECT_EQ(Wins(), before << 1 | 1);
    EXPECT_THAT(shown, ElementsAre(Idle, Starting, Searching, Found, Active, Idle));
}

TEST_F(Emulated, AResultCountsOnceWhenTheProgramEndsBeforeItIsApplied) {
    EnterOnlineMatch();
    auto before = Wins();
    // The host reports the end, but the client is not given the result, so the next start has to
    // learn of it from the backend.
    App->Host.Finish();
    // The first start picks up the result, and the second shows that it is not applied again.
    for (int i = 0; i < 2; i++) {
        Restart();
        ExpectAgreement();
        EXPECT_EQ(Wins(), before << 1 | 1);
    }
}

TEST_F(Emulated, AResultCountsOnceWhenTheProgramEndsBeforeItIsSent) {
    EnterOnlineMatch();
    auto before = Wins();
    // Here the client has applied the result, but no time passes before the restart, so nothing
    // was sent. The start must deliver it without adding the backend's own record of the match on
    // top.
    Game().Online.GetResultContainer(App->Host.Finish());
    for (int i = 0; i < 2; i++) {
        Restart();
        ExpectAgreement();
        EXPECT_EQ(Wins(), before << 1 | 1);
    }
}

TEST_F(Emulated, AResultThatPracticeFollowsWithoutALineCountsOnce) {
    EnterOnlineMatch();
    auto rating = [this] { return Facade().Mechanics().GetValue(CounterLabelType::Rating); };
    const auto before = rating();
    // Keeps every attempt to reconnect from succeeding, so the result stays on the device while
    // the practice match follows it.
    Phone.Settings.Emulate->ErrorConnect = true;
    App->Connection.Disconnect(NetworkError("broken"));
    Game().Online.GetResultContainer(App->Host.Finish());
    Engine::Task<bool> finishing = Game().Online.WaitFinishMatch();
    Pass(1);
    // The rating has grown without the backend, and this is the value that each later start has to
    // keep.
    const auto won = rating();
    EXPECT_GT(won, before);
    // The practice match creates a second result while the first is still waiting, and neither may
    // replace the other.
    Matches().StartTrainingMatch(Facade().Static().MatchStatic.LevelCollection.begin()->first);
    Pass(8);
    Game().Local.GetResultContainer(App->Host.Finish());
    Engine::Task<bool> practised = Game().Local.WaitFinishMatch();

    Phone.Settings.Emulate->ErrorConnect = false;
    // Starts three times, since a result that was stored but not cleared would raise the rating
    // again on a later start.
    for (int start = 0; start < 3; start++) {
        Restart();
        ExpectAgreement();
        EXPECT_EQ(rating(), won) << start;
    }
}

TEST_F(Emulated, ATrainingMatchIsNoneOfTheBackends) {
    PlayTheFirstMatches();
    auto before = Wins();
    int level = Facade().Static().MatchStatic.LevelCollection.begin()->first;
    Matches().StartTrainingMatch(level);
    Pass(0.3);
    // Stops the search for a training match after 0.3 seconds; eight seconds later the host must
    // still have nothing to run.
    Matches().StopMatchmaking();
    Pass(8);
    EXPECT_FALSE(App->Host.Running);

    auto rating = [this] { return Facade().Mechanics().GetValue(CounterLabelType::Rating); };
    auto ratingBefore = rating();
    Matches().StartTrainingMatch(level);
    Pass(8);
    EXPECT_EQ(Facade()
                  .Static()
                  .MatchStatic.LevelConfigCollection.at(Game().Local.StartData().LevelPresetId)
                  .LevelRunMode,
              LevelRunMode::Offline);
    Game().Local.GetResultContainer(App->Host.Finish());
    Engine::Task<bool> finishing = Game().Local.WaitFinishMatch();
    ExpectAgreement();
    EXPECT_EQ(rating(), ratingBefore) << "practice is for fun";
    auto after = Wins();
    // Whether practice adds a victory to the history is left open here. What counts is that client
    // and backend agree on it, now and after the restart.
    EXPECT_THAT(after, AnyOf(before, before << 1 | 1));
    // No result of the practice match may be kept on the backend's side, where a later start could
    // mistake it for an online one.
    EXPECT_FALSE(BackendStorage.LoadData<ResultData>(Phone.Settings.Meta->LastResultPrefix()));
    Restart();
    ExpectAgreement();
    EXPECT_EQ(Wins(), after);
}

TEST_F(Emulated, AMatchThatIsLeftGivesNothingAndTheNextRuns) {
    EnterOnlineMatch();
    auto before = Wins();
    // Leaving sends the exit to the backend while the connection stands, so the match ends on both
    // sides without a result.
    Engine::Task<bool> leaving = Game().Online.WaitForceExitMatch();
    ExpectAgreement();
    EXPECT_FALSE(App->Host.Running);
    EXPECT_FALSE(Matches().LastMatchResult());
    EXPECT_EQ(Wins(), before);
    EnterOnlineMatch();
    EXPECT_TRUE(App->Host.Running);
}

TEST_F(Emulated, ASearchAndItsMatchOutlastANewConnection) {
    PlayTheFirstMatches();
    // The delays are in milliseconds: a match is found after about 4 seconds and its server is
    // ready about 4 seconds later. The breaks at 2, 6 and 10 seconds thus fall into the three
    // phases.
    Phone.Settings.Emulate->PotentialMatchCreatedDelay = 4000;
    Phone.Settings.Emulate->MatchReadyDelay = 4000;
    for (double moment : {2, 6, 10}) { // searching, found, ready
        auto before = Wins();
        Matches().StartMatchmaking();
        Pass(moment);
        App->Connection.Disconnect(NetworkError("broken"));
        // Every round lasts 15 seconds in all, whichever moment the line broke.
        Pass(15 - moment);
        EXPECT_EQ(Matches().State().Peek(), Active) << moment;
        Engine::Task<MatchAddress> creation = Game().Online.WaitCreateMatch();
        ASSERT_TRUE(creation.Done());
        // The second break comes when the address is known, so joining the host must survive it as
        // well.
        App->Connection.Disconnect(NetworkError("broken"));
        Pass(8);
        ASSERT_TRUE(App->Host.Running) << moment;

        auto result = Game().Online.GetResultContainer(App->Host.Finish());
        Engine::Task<bool> finishing = Game().Online.WaitFinishMatch();
        ExpectAgreement();
        EXPECT_EQ(Wins(), before << 1 | 1) << moment;
        EXPECT_EQ(Matches().State().Peek(), Idle) << moment;
    }
}

TEST_F(Emulated, AMatchOutlastsALineThatIsLostAgainAtOnce) {
    EnterOnlineMatch();
    const auto& line = App->Client.Network.CurrentState();
    for (int i = 0; i < 3; i++) {
        App->Connection.Disconnect(NetworkError("broken"));
        // Steps until the client is logged in again, then the next round breaks the line in that
        // same moment. The loop has no limit of its own, so a client that failed to return would
        // hang the test.
        while (line.Peek() != NetworkState::Authed)
            Pass(0.05);
    }
    Pass(8);
    EXPECT_TRUE(App->Host.Running);
}

TEST_F(Emulated, AMatchThatIsLeftWithoutAConnectionIsOver) {
    EnterOnlineMatch();
    App->Connection.Disconnect(NetworkError("broken"));
    // Without a connection the backend cannot be told at once. After the reconnect the client has
    // to be idle and the old match must not block the next one.
    Engine::Task<bool> leaving = Game().Online.WaitForceExitMatch();
    App->Host.TerminateSession(); // as the lobby does
    Pass(8);
    EXPECT_EQ(Matches().State().Peek(), Idle);
    EnterOnlineMatch();
    EXPECT_TRUE(App->Host.Running);
}

TEST_F(Emulated, TheWaitForAMatchsServerOutlastsANewConnection) {
    PlayTheFirstMatches();
    // Twenty seconds are far more than the test runs, so the address can come only from the answer
    // registered below.
    Phone.Settings.Emulate->MatchReadyDelay = 20000;
    Matches().StartMatchmaking();
    Pass(3);
    Engine::Task<MatchAddress> creation = Game().Online.WaitCreateMatch();
    // The answer repeats the start data of the match being waited for, so the client recognises it
    // as the same match.
    std::string json = Meta::Compact(Game().Online.StartData());
    App->Connection.Register<CheckMatchmakingRequest>([&](auto&) {
        return CheckMatchmakingResponse{.State = JsonState::MatchReady,
                                        .MatchReady = MatchReady{"", json, "far", 7}};
    });
    App->Connection.Disconnect(NetworkError("broken"));
    Pass(3);
    ASSERT_TRUE(creation.Done());
    // Reads the finished task without a coroutine. This is valid only for a task that is done,
    // which the line above asserts.
    EXPECT_EQ(creation.Result().operator co_await().await_resume().Address, "far");
}

TEST_F(Emulated, BotsHaveNamesOfTheirOwnAndLevelsNearThePlayers) {
    StartDataCreator creator;
    std::set<Team> sides;
    // The creator draws at random, so the rules are checked on fifty matches.
    for (int i = 0; i < 50; i++) {
        std::vector<StartPlayerData> players = creator.CreateData(*Phone.Settings.Meta, Facade()).Players;
        ASSERT_EQ(players.size(), 6u);
        const StartPlayerData& me = players.front();
        std::set<std::string> names;
        std::set<std::pair<Team, int>> firstHeroes;
        for (const StartPlayerData& player : players)
            firstHeroes.emplace(player.Team, player.FirstPeekHeroId);
        // Six different pairs of team and hero mean three different heroes on each side; the two
        // teams may still share some.
        EXPECT_EQ(firstHeroes.size(), 6u) << "teammates begin with different heroes";
        for (const StartPlayerData& bot : std::span(players).subspan(1)) {
            names.insert(bot.Name);
            // Match ids up to 3 belong to the player's own team, whichever side that is.
            EXPECT_EQ(bot.Team == me.Team, bot.PlayerMatchId <= 3);
            // Bots stay between two levels below the player and one above, but not under 1. A
            // player of level 5 meets levels 3 to 6, one of level 1 meets 1 and 2.
            EXPECT_THAT(bot.Level, AllOf(Ge(std::max(1, me.Level - 2)), Le(me.Level + 1)));
        }
        EXPECT_EQ(names.size(), 5u);
        sides.insert(me.Team);
    }
    // In fifty matches the player has to appear on both sides.
    EXPECT_EQ(sides.size(), 2u);
}

TEST(StartDataCreator, WhoLosesTooOftenGetsStrongAllies) {
    // Long histories raise the bar: 19 matches that end in three defeats still bring help, 20 that
    // end in four do not, and 21 that end in five do.
    const std::string sixteenWins(16, 'W');
    struct {
        std::string Matches; ///< the last one stands last
        bool IsDefended = true;
        bool Expected = false;
    } cases[] = {
        {""},
        {"L"}, // one match is no streak
        {"LL", true, true},
        {"LL", false},
        {"WLLL", true, true},
        {"LLW"},
        {"LLWL"},
        {sixteenWins + "LLL", true, true},
        {sixteenWins + "LLLL"}, // with twenty matches, only the fifth defeat counts
        {sixteenWins + "LLLLL", true, true},
    };
    MetaSettings settings;
    // Two allies and three enemies make the six players together with the human in front.
    settings.Allies.resize(2);
    settings.Enemies.resize(3);
    StartDataCreator creator;
    for (const auto& [matches, isDefended, expected] : cases) {
        Tests::MetaAccount account;
        account.Do().StartSession();
        for (char match : matches)
            account.Apply(account.NextResult(match == 'W'));
        // Turns the defence off for this account, so the same two defeats that brought help above
        // bring none.
        if (!isDefended) account.Cheat().IgnoreLoseStreakDefense();
        const std::string before = account.Document();
        const StartData data = creator.CreateData(settings, *account.Client);
        // Creating a match must not change the account. A change made here would be unknown to the
        // backend.
        EXPECT_EQ(account.Document(), before);
        const StartPlayerData& me = data.Players.front();
        for (const StartPlayerData& bot : std::span(data.Players).subspan(1))
            for (const StartHeroData& hero : bot.Heroes)
                EXPECT_EQ(hero.Level > 1, expected && bot.Team == me.Team) << matches;
    }
}

TEST_F(Emulated, ALevelOnItsOwnBeginsWithTheHeroThatTheSettingsName) {
    constexpr int shrike = 3104;
    LoadSceneSettings settings;
    settings.MyPlayer.FirstPeekHeroId = shrike;
    // This overload takes the player from the settings and the design data, so a level can be
    // started without an account's progress.
    StartData data = StartDataCreator().CreateData(settings, Facade().Static(), 5001);
    EXPECT_EQ(data.Players.front().FirstPeekHeroId, shrike);
}

TEST_F(Emulated, AStoppedSearchFindsNothing) {
    PlayTheFirstMatches();
    Matches().StartMatchmaking();
    Pass(0.3);
    // The stop comes well before a match is found, so the wait that follows must end without one.
    Matches().StopMatchmaking();
    Pass(8);
    EXPECT_EQ(Matches().State().Peek(), Idle);
    EXPECT_FALSE(App->Host.Running);
}

TEST_F(Emulated, WhoStopsASearchWhileItsMatchIsBeingFoundIsTakenThere) {
    PlayTheFirstMatches();
    Phone.Settings.Emulate->PotentialMatchCreatedDelay = 2000;
    Phone.Settings.Emulate->NetworkDelay = 500;
    Matches().StartMatchmaking();
    // The match is found after 2 seconds and the news takes another 0.5 to arrive. At 2.3 the
    // client is still searching although the backend has a match, so the stop comes too late.
    Pass(2.3);
    ASSERT_EQ(Matches().State().Peek(), Searching);
    Matches().StopMatchmaking();
    Pass(8);
    EXPECT_EQ(Matches().State().Peek(), Active);
    EXPECT_TRUE(App->Host.Running);
    // Being taken to the match is the normal outcome here, so nothing may be logged as an error.
    EXPECT_THAT(Log.Texts, IsEmpty());
}

TEST_F(Emulated, ASearchThatFailsEnds) {
    PlayTheFirstMatches();
    // Accepts the start of the search but sets nothing in motion, so the failure event is the one
    // thing that can end it.
    App->Connection.Register<StartMatchmakingRequest>([](auto&) { return StartMatchmakingResponse(); });
    Matches().StartMatchmaking();
    Pass(0.3);
    App->Connection.SendEvent(MatchmakingFailedEvent{JsonReason::PlacementFailed});
    Pass(0.3);
    EXPECT_EQ(Matches().State().Peek(), Idle);
}

TEST_F(Emulated, ASearchOrAServerThatNeverAnswersIsGivenUp) {
    PlayTheFirstMatches();
    App->Connection.Register<StartMatchmakingRequest>([](auto&) { return StartMatchmakingResponse{10}; });
    Matches().StartMatchmaking();
    // The limit lies between 39 and 41 seconds: the search is still on at the first check and
    // given up at the second.
    Pass(39);
    EXPECT_EQ(Matches().State().Peek(), Searching);
    Pass(2);
    EXPECT_EQ(Matches().State().Peek(), Idle);

    // A million milliseconds, so the server does not become ready during the test. Restarting also
    // brings back the backend's own answer to a search, which was replaced above.
    Phone.Settings.Emulate->MatchReadyDelay = 1000 * 1000;
    Restart();
    Matches().StartMatchmaking();
    Pass(5);
    Engine::Task<MatchAddress> creation = Game().Online.WaitCreateMatch();
    Pass(23);
    EXPECT_FALSE(creation.Done());
    Pass(8);
    ASSERT_TRUE(creation.Done());
    // The wait ends with a result that reports no success, so whoever awaits the address is
    // released and not left hanging.
    EXPECT_FALSE(creation.Result().operator co_await().await_resume().Success);
}

TEST_F(Emulated, AMatchInThisProcessOutlastsANewConnection) {
    PlayTheFirstMatches();
    Matches().StartTrainingMatch(Facade().Mechanics().GetMatchParamData().LevelId);
    Pass(8);
    App->Connection.Disconnect(NetworkError("broken"));
    Pass(15);
    // The client has to be back in step with the backend, while the match, which needs no backend,
    // goes on untouched.
    EXPECT_TRUE(App->Client.IsInStep());
    EXPECT_EQ(Matches().State().Peek(), Active);
    EXPECT_TRUE(App->Host.Running);
}

TEST_F(Emulated, PracticeThatIsKeptGoesOnForAsLongAsTheHostRunsIt) {
    Phone.Settings.Meta->ReconnectTraining = true;
    int level = Facade().Static().MatchStatic.LevelCollection.begin()->first;
    // Starts practice on the same level and returns its start data as text, so that two runs can
    // be compared.
    auto practise = [&] {
        Matches().StartTrainingMatch(level);
        Pass(8);
        Engine::Task<MatchAddress> creation = Game().Local.WaitCreateMatch();
        EXPECT_TRUE(creation.Done());
        EXPECT_TRUE(App->Host.Running);
        return Meta::Compact(Game().Local.StartData());
    };
    auto leave = [&] {
        Engine::Task<bool> leaving = Game().Local.WaitForceExitMatch();
        Pass(1);
    };
    const std::string first = practise();
    leave();
    // The host was left running, so the second practice joins the same match and gets the same
    // start data.
    EXPECT_EQ(practise(), first);
    leave();
    // Once the host's session is over there is nothing to return to, and new start data is
    // created.
    App->Host.TerminateSession();
    EXPECT_NE(practise(), first);
}

TEST_F(Emulated, WhoIsInvitedBecomesAFriend) {
    Friends().SendInvite("test_2");
    Friends().SendInvite("test_2");
    // The second invitation to the same person is turned down with this event while the first is
    // still open.
    EXPECT_EQ(Friends().CurrentEvent().Peek()->Type, SocialEventType::RequestAlreadySent);
    Pass(3);
    EXPECT_THAT(Friends().OrderedCollection().Peek(), ElementsAre("test_2"));
    EXPECT_TRUE(App->Client.Social.Users().GetPlayer("test_2").Profile.Peek());
    ExpectAgreement();
    Restart();
    Pass(3);
    EXPECT_THAT(Friends().Collection().Peek(), ElementsAre("test_2"));
    // The friendship comes back from the stored state, but being online does not, so the friend is
    // listed as offline.
    EXPECT_FALSE(App->Client.Social.Users().GetPlayer("test_2").Online.Peek());
    ExpectAgreement();
}

TEST_F(Emulated, AnInviteIsShownUntilItIsAnswered) {
    // The setting takes effect as a program starts, hence the restart.
    Phone.Settings.Emulate->SendRequestFromFriendOnStart = true;
    Restart();
    ASSERT_TRUE(Friends().GetInvite("test"));
    // Accepting needs no step of the loop: the friend is listed and the invitation is gone at
    // once.
    Friends().GetInvite("test")->Success(true);
    EXPECT_THAT(Friends().Collection().Peek(), ElementsAre("test"));
    EXPECT_TRUE(Friends().ActualInvites().empty());
    ExpectAgreement();
}

TEST_F(Emulated, ASquadFillsAndIsLeft) {
    // A squad holds three players. With the human in it, "a" and "b" fill it and the invitation to
    // "c" reports that it is full.
    for (const char* id : {"a", "b", "c"}) {
        Squad().SendInvite(id);
        Pass(1);
    }
    EXPECT_EQ(Squad().CurrentEvent().Peek()->Type, SocialEventType::SquadIsFull);
    EXPECT_THAT(Members(), ElementsAre(App->Client.Id(), "a", "b"));
    Squad().KickPlayer("a");
    Pass(1);
    EXPECT_THAT(Members(), ElementsAre(App->Client.Id(), "b"));
    Squad().Leave();
    Pass(1);
    EXPECT_FALSE(Squad().IsSquad());
}

TEST_F(Emulated, AnAcceptedInviteLeadsIntoItsSquad) {
    App->Backend.Squad().SendInvite("theirs", {"a", "b"});
    Pass(1);
    // The invitation is filed under the first of the listed members, the one who sent it.
    ASSERT_TRUE(Squad().GetInvite("a"));
    Squad().GetInvite("a")->Success(true);
    Pass(1);
    EXPECT_THAT(Members(), ElementsAre(App->Client.Id(), "a", "b"));
    EXPECT_TRUE(Squad().ActualInvites().empty());
}

TEST_F(Emulated, ASquadsInviteIsOfferedOnceAndDeclinedWhenItsTimeIsUp) {
    std::vector<std::string> declined;
    // Answers in place of the backend and notes down whom the client has refused.
    App->Connection.Register<RespondToSquadInviteRequest>([&](auto& request) {
        if (!request.Accept) declined.push_back(request.PlayerId);
        return RespondToSquadInviteResponse();
    });
    // "a" invites twice but is offered once, and "c" withdraws before being shown, which leaves
    // "a" and "b" in order of arrival.
    for (const char* inviter : {"a", "a", "b", "c"})
        App->Backend.Squad().SendInvite("theirs", {inviter});
    Pass(1);
    App->Connection.SendEvent(SquadInviteCanceledEvent{"c"});
    EXPECT_THAT(Squad().ActualInvites().Items(), ElementsAre("a", "b"));

    // Showing the invitation starts its time and returns how many seconds it has.
    float lifeTime = Squad().GetInvite("a")->SetActive();
    App->Connection.SendEvent(SquadInviteCanceledEvent{"b"}); // not while one is shown
    Pass(lifeTime + 1);
    // When the time is up the client declines for the player. The invitation of "b" is still
    // there, since its withdrawal came while "a" was on show.
    EXPECT_THAT(declined, ElementsAre("a"));
    EXPECT_THAT(Squad().ActualInvites().Items(), ElementsAre("b"));
}

TEST_F(Emulated, ANewPlayerShowsNoHeroToHisSquad) {
    // The player is alone in his own squad record, and hero data is left empty until there is
    // something to show.
    EXPECT_FALSE(Squad().CurrentSquad().Peek().front()->HeroData.Peek());
}

TEST_F(Emulated, TheNewestRecordOfASquadCounts) {
    TellSquad(2, 5, {"a"});
    TellSquad(2, 6, {"b"}); // while the first waits for its members
    TellSquad(2, 4, {"c"});
    // The membership number is compared before the version: version 9 of membership 1 loses to
    // version 6 of membership 2. Within membership 2, version 6 beats 5 and the late 4.
    TellSquad(1, 9, {"d"});
    Pass(1);
    EXPECT_THAT(Members(), ElementsAre(App->Client.Id(), "b"));
    App->Connection.SendEvent(KickedFromSquadEvent{"squad", "b", 3});
    // The kick takes effect as the event is delivered, without a step of the loop.
    EXPECT_THAT(Members(), ElementsAre(App->Client.Id()));
}

} // namespace
