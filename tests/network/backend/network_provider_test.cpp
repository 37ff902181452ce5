/*
 * Plays the backend by script against the network provider, its state machine and the stored
 * account. A test signs in, breaks the line or lets time go by with Pass, then answers the request
 * that it expects next and looks at the state, the storage and the log. Time moves only with such
 * calls, so the limits are checked from both sides, shortly before and shortly after them.
 * Requests, retries, pings and the choice of the account to sign in with are covered in this way.
 */
#include <gmock/gmock.h>

#include "foundation/analytics/analytic_event.h"
#include "network/backend/protocol/match_messages.h"
#include "tests/network/backend/scripted_backend.h"

using namespace Quarvel;
using namespace Quarvel::Protocol;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using Tests::Pass;
using Tests::ValueOf;

namespace {

// The fixture is itself the analytic system, so the reasons of state changes land in a list that a
// test can compare.
struct NetworkProvider : testing::Test, Tests::ScriptedBackend, IAnalyticSystem {
    void SendEvent(const AnalyticEvent& event) override {
        // The reason is the third parameter of an event. With fewer parameters at() throws.
        Reasons.push_back(*event.Lists->ParamsObject.at(2).second.As<std::string>());
    }
    NetworkState State() { return Network.CurrentState().Get(); }

    std::vector<std::string> Reasons;
};

} // namespace

TEST_F(NetworkProvider, RegistersOnceAndAuthenticatesFromThenOn) {
    // Events that earlier tests left waiting don't belong in Reasons.
    AnalyticHandler::DropWaiting();
    auto analysts = AnalyticHandler::SetAnalyticSystem(*this);
    SignIn("the state");
    EXPECT_EQ(State(), NetworkState::Authed);
    EXPECT_EQ(Storage.LoadData<std::string>("state_Release"), "the state");
    Backend.Break();
    // Enough for the first attempt after a break to connect and send its request.
    Pass(0.55);
    // The backend's clock is set 100 seconds ahead, which the offset below has to show. The
    // tolerance of 30 covers rounding and the time that the test itself takes.
    auto request = Backend.Answer<AuthenticateAccountRequest>(
        {true, static_cast<int>(Meta::SystemUtcNow()) + 100, 7, "result"});
    EXPECT_EQ(request.AuthenticationSecret, "secret");
    EXPECT_NEAR(Auth.ServerTimeOffset(), 100, 30);
    EXPECT_EQ(Storage.LoadData<std::string>("last_result_Release"), "result");
    EXPECT_THAT(Reasons,
                ElementsAre("Init()", "ConnectingSucceeded()", "RegistrationStarted()",
                            "RegistrationSucceeded()", "ConnectionError(TcpNetworkProvider Error: broken\n)",
                            "ConnectingStarted()", "ConnectingSucceeded()", "AuthenticationStarted()",
                            "AuthenticationSucceeded()"));
    Backend.Break();
    SignInAgain();
    // This sign-in brought no result, and that replaces the one stored before.
    EXPECT_EQ(Storage.LoadText("last_result_Release"), "");
}

TEST_F(NetworkProvider, ARefusedAccountIsForgottenAndATokenSignsInInstead) {
    SignIn();
    Backend.Break();
    Auth.CurrentToken = "token";
    // The refusal drops the stored credentials. As there is a token, the next attempt logs in with
    // it instead of registering a new player.
    SignInAgain({.Success = false});
    EXPECT_FALSE(Auth.HasAuthData());
    EXPECT_THAT(Log.Texts, Contains(HasSubstr("Authentication failed")));
    Pass(0.55);
    EXPECT_EQ(Backend.Answer<LoginBySocialIdRequest>({{"other"}}).SocialId, "token");
    EXPECT_EQ(Auth.GetPlayerId(), "other");
    EXPECT_EQ(State(), NetworkState::Authed);

    Backend.Break();
    SignInAgain({.Success = false});
    Pass(0.55);
    Backend.Answer<LoginBySocialIdRequest>({{"third"}});
    // By now "me" and then "other" were refused, and "third" is signed in. Going back gives the
    // one refused last, then the one before, and the third step returns to the start.
    for (const char* id : {"other", "me", "third"}) { // the way back, and forth again
        // A new AuthStorage in each round proves that the order is kept in the storage and not
        // only in memory.
        AuthStorage next(Storage, Settings, Engine::SecretBox({}));
        ASSERT_TRUE(next.ReturnToRefused());
        EXPECT_EQ(AuthStorage(Storage, Settings, Engine::SecretBox({})).CreateAuth().PlayerId, id);
        // After the change of account its state has to be fetched, and the queue on the device
        // must not be sent to it.
        EXPECT_TRUE(next.NeedUpdateLocalState() && !next.QueueContinuesBackend());
    }
}

TEST_F(NetworkProvider, ErrorsOfAnOutageLeaveTheNextConnectionAlone) {
    SignIn();
    PingController pings(Network);
    // The lengths 5, 8 and so on up to 38 make the backend come back at different points of the
    // waits and attempts.
    for (int outage = 5; outage < 40; outage += 3) {
        Backend.Break();
        Backend.IsUp = false;
        Pass(outage);
        Backend.IsUp = true;
        double waited = 0;
        for (; Backend.Asked().empty() && waited < 60; waited += 0.05)
            Pass(0.05);
        // At worst an attempt has just begun: 10 seconds until it times out, then two waits of 5.
        EXPECT_LT(waited, 20.1) << outage; // the attempt that was under way, and two waits
        Backend.Answer<AuthenticateAccountRequest>({.Success = true});
        EXPECT_EQ(State(), NetworkState::Authed);
    }
}

TEST_F(NetworkProvider, TheCredentialsAreSealedWithAKeyFromElsewhere) {
    SignIn();
    for (const auto& [name, text] : Storage.Texts)
        EXPECT_THAT(text, Not(HasSubstr("secret")));
    EXPECT_EQ(AuthStorage(Storage, Settings, Engine::SecretBox({})).CreateAuth().AuthenticationSecret,
              "secret");
    // Another key can't open what is stored, so the storage starts as if there were no account.
    EXPECT_FALSE(AuthStorage(Storage, Settings, Engine::SecretBox({1})).HadAuthDataOnInit());

    // The process id keeps test runs at the same time out of each other's folder.
    auto folder = std::filesystem::temp_directory_path() / fmt::format("keys_{0}", getpid());
    std::string sealed = Engine::SecretBox::WithKeyIn(folder).Seal("text");
    // The second box has to read the key that the first one left in the folder, or it couldn't
    // open the text.
    EXPECT_EQ(Engine::SecretBox::WithKeyIn(folder).Open(sealed), "text");
    // Picks a character that surely differs from the one in place, so the text is really changed.
    sealed[20] = sealed[20] == 'A' ? 'B' : 'A';
    EXPECT_FALSE(Engine::SecretBox::WithKeyIn(folder).Open(sealed));
    std::filesystem::remove_all(folder);
}

TEST_F(NetworkProvider, AStoredQueueIsKeptWhereItClosesTheGap) {
    EXPECT_FALSE(Auth.NeedUpdateLocalState()) << "he isn't registered";
    Auth.InitDisabled("{}", "me");
    // The queue holds 5 to 7. It can follow what the backend knows only if no command is missing
    // between them: after 4 comes 5, but after 3 the command 4 is lacking, and 8 is beyond the
    // queue's end.
    Storage.SaveData(std::vector<Meta::CommandData>{{5}, {6}, {7}}, "commands_Release");
    Storage.SaveData(7, "command_id_Release");
    Storage.Remove("state_Release");
    Auth.SetAuthData({.LastCommandId = 7});
    EXPECT_TRUE(Auth.NeedUpdateLocalState() && !Auth.QueueContinuesBackend()) << "the state is lost";
    Storage.SaveText("{}", "state_Release");
    for (auto [known, continues] : {std::pair{3, false}, {4, true}, {6, true}, {7, true}, {8, false}}) {
        Auth.SetAuthData({.LastCommandId = known});
        // Only with 7 have both sides seen the same commands, and the local state can stay.
        EXPECT_EQ(Auth.NeedUpdateLocalState(), known != 7);
        EXPECT_EQ(Auth.QueueContinuesBackend(), continues) << known;
    }
    Auth.SetAuthData({.LastCommandId = 4});
    // With 4 the queue would fit, but once the backend's state is taken over it no longer counts.
    Auth.RefreshAccountData("{}");
    EXPECT_FALSE(Auth.QueueContinuesBackend());
}

TEST_F(NetworkProvider, RequestsGoOneAtATimeAndOnlyWhileSignedIn) {
    // Sent before the sign-in, these three wait; the first goes out after it, the others one by
    // one as the request before them ends.
    auto first = Network.SendAsync(StartMatchmakingRequest());
    auto second = Network.SendAsync(StopMatchmakingRequest());
    auto third = Network.SendAsync(PingRequest());
    SignIn();
    Backend.Answer<StartMatchmakingRequest>({40});
    EXPECT_EQ(ValueOf(first).Response.value().MaxTime, 40);

    // The second request gets no answer within 10 seconds. It fails and takes the connection with
    // it, while the third stays in the queue for the next sign-in.
    Pass(10.1);
    EXPECT_EQ(ValueOf(second).Error.value().Message, "Request 2 timedout");
    EXPECT_EQ(State(), NetworkState::Disconnected);
    SignInAgain();
    Backend.Answer<PingRequest>();
    EXPECT_FALSE(ValueOf(third).Error);
}

TEST_F(NetworkProvider, AnUnreachableBackendIsTriedUntilTheEnd) {
    Backend.IsUp = false;
    auto init = Network.Init();
    Pass(10.1);
    // Init gives up waiting but still reports true: the network is in use, and attempts go on
    // behind it.
    EXPECT_TRUE(ValueOf(init));
    EXPECT_THAT(Log.Texts, Contains(HasSubstr("Connection timedout")));
    Pass(10.7);
    EXPECT_EQ(Backend.Attempts, 2);
    // Without this the next wait would end within the 30 seconds and a third attempt begin.
    Machine.Dispose();
    Pass(30);
    EXPECT_EQ(Backend.Attempts, 2);
}

TEST_F(NetworkProvider, APingThatIsNotAnsweredDropsTheConnection) {
    SignIn();
    PingController pings(Network);
    // Nothing is asked after 1.9 seconds, and the ping is there after 2.1. The next one follows 2
    // seconds after the answer and may stay open for 10, so the line holds at 11.9 seconds and is
    // gone at 12.2.
    Pass(1.9);
    EXPECT_EQ(Backend.Asked(), "");
    Pass(0.2);
    Backend.Answer<PingRequest>();
    Pass(11.9);
    EXPECT_EQ(State(), NetworkState::Authed);
    Pass(0.3);
    EXPECT_EQ(State(), NetworkState::Disconnected);
}

TEST_F(NetworkProvider, AHandlerThatThrowsDisturbsNoOther) {
    int heard = 0;
    auto broken = Network.AddEventHandler<MatchDoneEvent>([](auto&) { throw std::runtime_error("broken"); });
    auto fine = Network.AddEventHandler<MatchDoneEvent>([&](auto&) { heard++; });
    Backend.OnMessage(MatchDoneEvent());
    // Nobody listens for this event, which must do no harm.
    Backend.OnMessage(MatchReadyEvent());
    // Giving up the subscription ends it, so the second MatchDoneEvent isn't counted.
    fine.reset();
    Backend.OnMessage(MatchDoneEvent());
    EXPECT_EQ(heard, 1);
}

TEST_F(NetworkProvider, InLocalPlayEveryRequestFailsSilently) {
    // Without a socket the machine starts disabled, and Init reports false.
    TcpNetworkStateMachine machine(nullptr, Auth);
    TcpNetworkProvider local(machine);
    EXPECT_FALSE(ValueOf(local.Init()));
    EXPECT_TRUE(local.IsDisabled());
    EXPECT_EQ(local.CurrentState().Get(), NetworkState::DisabledInitial);
    auto ping = local.SendAsync(PingRequest());
    Pass(0.05);
    EXPECT_EQ(ValueOf(ping).Error.value().Message, "Emulate response type = PingResponse");
    EXPECT_TRUE(Log.Texts.empty());
}
