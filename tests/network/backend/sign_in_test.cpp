// The platform's sign-in, and how it is bound to an account.
#include <gmock/gmock.h>

#include "tests/network/backend/scripted_backend.h"
#include "tests/support/lobby_client.h"

using namespace Quarvel;
using namespace Quarvel::Protocol;
using testing::Contains;
using testing::HasSubstr;
using Tests::Pass;
using Tests::ValueOf;

namespace {

/// Answers when the test says so.
struct SlowPlatform final : ISocialProvider {
    SlowPlatform() : ISocialProvider(PluginType::GooglePlay) {}
    void Login(LoginResult onResult, bool) override { Answer = std::move(onResult); }
    // Empties Answer before calling what it held, so a new Login from inside the callback isn't
    // wiped, and a later check of Answer shows only a login that still waits.
    void Grant() { std::exchange(Answer, {})(SocialUserData{"user", "token"}, std::nullopt); }

    LoginResult Answer;
};

// Joins the scripted backend and the slow platform to the sign-in classes under test. The bases
// are built before the members, so Network and Auth exist when Social takes them; Users, Social
// and Account must stay in this order, since each is handed to a later one.
struct PlatformSignIn : testing::Test, Tests::ScriptedBackend, IReloader {
    PlatformSignIn() {
        Auth.IsEditor = true;
        Providers[Platform.Plugin] = &Platform;
    }
    ~PlatformSignIn() override {
        Account.Dispose();
        Social.Dispose();
        if (Facade) Facade->Dispose();
    }

    void Reload() override { Reloads++; }
    // Stands for the player's choice between two accounts: notes whose state was offered and
    // answers at once with KeepsOwn.
    Engine::Task<bool> Choose(const Meta::OtherState& other, JsonSocialPlatform) {
        Offered = other.State.TechnicalState.Id;
        co_return KeepsOwn;
    }

    /// The rest of a start, on the account "me".
    void FinishStart() {
        // The registered state and the facade must both be there before TryCheck, which takes the
        // facade and may ask the platform to log in.
        SignIn(Meta::CreateDefaultData("me"));
        Facade.emplace(Tests::PackagedDesign(), Settings, Auth, MetaLog);
        Account.TryCheck(Providers, *Facade);
    }
    // Answers the waiting bind request. An empty owner goes without a state, any other gets a
    // default one under its own id. The two frames afterwards let the client act on the answer.
    void AnswerBinding(JsonBindingStatus status, const std::string& owner) {
        TryBindSocialIdResponse response{status, owner, "secret",
                                         owner.empty() ? "" : Meta::CreateDefaultData(owner)};
        EXPECT_EQ(Backend.Answer<TryBindSocialIdRequest>(response).SocialId, "token");
        Pass(0.1);
    }

    ServicesSettings Services;
    SlowPlatform Platform;
    SocialProviders Providers;
    NetworkUsersStorage Users{Storage, Services};
    SocialService Social{Network, Users, Auth, Services};
    RecordingMetaLog MetaLog;
    std::optional<Meta::ClientMetaFacade> Facade;
    AuthController Account{Network, Social, *this, {}, std::bind_front(&PlatformSignIn::Choose, this)};
    bool KeepsOwn = true;
    std::string Offered;
    int Reloads = 0;
};

TEST_F(PlatformSignIn, ATokenInTimeGetsTheAccountAndIsNotBoundAgain) {
    Social.InitLogin(Providers);
    Engine::Task<> waiting = Social.WaitLogin();
    Platform.Grant();
    EXPECT_TRUE(waiting.Done());
    // The token is already there when the machine starts, so its first request is a login by
    // social id and not a registration. Answer would throw on any other type.
    Machine.Init();
    EXPECT_EQ(Backend.Answer<LoginBySocialIdRequest>({{"me", "secret", "{}"}}).SocialId, "token");
    EXPECT_EQ(ValueOf(Social.GetStatusGetToken(Providers)), "");
}

TEST_F(PlatformSignIn, ALateTokenIsBoundToTheAccountThatWasMadeMeanwhile) {
    Social.InitLogin(Providers);
    Engine::Task<> waiting = Social.WaitLogin();
    // LoginTimeout is in milliseconds and Pass takes seconds; the extra 0.1 puts the clock two
    // frames past the limit, where the wait ends without a token.
    Pass(Services.LoginTimeout / 1000.0 + 0.1);
    EXPECT_TRUE(waiting.Done());
    FinishStart();
    EXPECT_EQ(Backend.Asked(), "");
    Platform.Grant();
    AnswerBinding(JsonBindingStatus::BindingSuccessful, "me");
    EXPECT_TRUE(Social.IsAuth().Peek());
}

TEST_F(PlatformSignIn, WithoutAProviderOrATokenNothingIsSent) {
    // With IsEditor off the platform isn't even asked to log in, which the empty Answer shows.
    // Switched on again, Bind does ask, and then the failure is only logged.
    Auth.IsEditor = false;
    FinishStart();
    EXPECT_FALSE(Platform.Answer);
    EXPECT_EQ(Backend.Asked(), "");

    Auth.IsEditor = true;
    Account.Bind();
    Platform.Answer(std::nullopt, ErrorHandler::Create("cancelled"));
    EXPECT_EQ(Backend.Asked(), "");
    EXPECT_THAT(Log.Take(), Contains(HasSubstr("cancelled")));
}

TEST_F(PlatformSignIn, OnlyAnotherAccountIsOfferedAndTheWishFollowsTheAnswer) {
    // Unbinding before the start is remembered, so TryCheck leaves the platform alone until Bind
    // is called.
    Account.Unbind();
    FinishStart();
    EXPECT_FALSE(Platform.Answer) << "he doesn't want to be signed in";

    Account.Bind();
    Platform.Grant();
    AnswerBinding(JsonBindingStatus::InvalidSocialId, "");
    EXPECT_THAT(Log.Take(), Contains(HasSubstr("refused the token")));
    EXPECT_FALSE(Social.IsAuth().Peek());

    Account.Bind();
    Platform.Grant();
    // The token is taken, but by this same account, so it counts as signed in and Choose isn't
    // called: Offered stays empty.
    AnswerBinding(JsonBindingStatus::AlreadyBound, "me");
    EXPECT_TRUE(Social.IsAuth().Peek());
    EXPECT_EQ(Offered, "");

    Account.Bind();
    Platform.Grant();
    // Now the owner differs, so Choose is called. KeepsOwn is true: the account stays, without a
    // reload, but is not signed in to the platform.
    AnswerBinding(JsonBindingStatus::AlreadyBound, "other");
    EXPECT_EQ(Offered, "other");
    EXPECT_FALSE(Social.IsAuth().Peek());
    EXPECT_TRUE(Auth.HasAuthData());
    EXPECT_EQ(Reloads, 0);

    // The other choice drops the stored login data and reloads once, so that the next start can
    // take the other account.
    KeepsOwn = false;
    Account.Bind();
    Platform.Grant();
    AnswerBinding(JsonBindingStatus::AlreadyBound, "other");
    EXPECT_FALSE(Auth.HasAuthData());
    EXPECT_EQ(Reloads, 1);
}

TEST_F(PlatformSignIn, AStateThatComesAfterALateSignInCostsNoUnsentCommand) {
    SignIn("local");
    Backend.Break();
    Meta::CommandData unsent;
    // The backend will report 7 as its last command, so the stored command 8 directly continues
    // its queue. That is why the local state must survive the "remote" one that arrives
    // afterwards.
    unsent.CommandId = 8;
    Storage.SaveData(std::vector{unsent}, Settings.CommandPrefix());
    Storage.SaveData(8, Settings.CommandIdPrefix());

    Engine::Task<MaybeError> updating = Account.UpdateLocalState(Auth);
    SignInAgain({.Success = true, .LastCommandId = 7});
    Backend.Answer<GetAccountRequest>({"remote"});
    EXPECT_FALSE(ValueOf(updating));
    EXPECT_EQ(Storage.LoadData<std::string>(Settings.StatePrefix()), "local");
    EXPECT_TRUE(Auth.QueueContinuesBackend());
}

} // namespace
