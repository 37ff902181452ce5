// The build of the plug-ins, and the providers that stand on a vendor's library.
#include "engine/notifications/notification_centre.h"
#include "engine/scenes/assets.h"
#include "foundation/analytics/analytic_tracker.h"
#include "foundation/plugins/sdks.h"
#include "foundation/plugins/vendors/apps_flyer.h"
#include "tests/foundation/plugins/plugins_fixture.h"

namespace Quarvel {
namespace {

using namespace testing;
using enum PluginType;

/// All libraries in one. It notes the calls, and answers when the test says so.
struct Libraries : IAppsFlyerSdk, IFacebookSdk, IVantrelSdk, IPlayGamesSdk, IAppleSignInSdk {
    void SetIsDebug(bool) override {}
    void InitSdk(const std::string& key, std::weak_ptr<AppsFlyerHookHandler> hooks) override {
        Calls.push_back("init " + key);
        Hooks = hooks;
    }
    void StartSdk() override { Calls.push_back("start"); }
    // Notes one call for each property, so an event with two properties gives two entries.
    void SendEvent(const std::string& id, const Texts& values) override {
        for (const auto& [name, value] : values)
            Calls.push_back(id + " " + name + "=" + value.value_or("none"));
    }
    void SetCustomerUserId(const std::string& id) override { Calls.push_back("user " + id); }

    bool IsInitialized() override { return IsUp; }
    // Keeps the callback without calling it, so a build that includes Facebook waits until the
    // test calls Complete or the wait runs out.
    void Init(std::function<void()> onComplete) override { Complete = onComplete; }
    void ActivateApp() override { Calls.push_back("activate"); }
    void LogAppEvent(const std::string& id, const AnalyticValues& values) override {
        Calls.push_back("app " + id + ToJson(values));
    }

    void Initialize(const std::string& appId, const std::string&) override {
        Calls.push_back("publisher " + appId);
    }
    void SendEvent(const std::string& id, const AnalyticValues& values) override {
        Calls.push_back(id + ToJson(values));
    }

    void SetDebugLog(bool) override {}
    void Activate() override {
        // Makes the start of Google's provider fail by an exception, in contrast to Facebook,
        // which just stays silent.
        if (IsBroken) throw std::runtime_error("broken");
    }
    void Authenticate(std::function<void(SignInStatus)> answer) override { Answer = answer; }
    std::string GetUserId() override { return "g123"; }

    void LoginWithAppleId(std::function<void(const Credential&)> success,
                          std::function<void(const std::string&)>) override {
        Success = success;
    }
    void Update() override {
        // The login is answered here and not in LoginWithAppleId, so a test needs a Pass before it
        // sees the result. The callback is taken out first, which makes it run once and lets it
        // start another login.
        if (Success) std::exchange(Success, {})(Signed);
    }

    std::vector<std::string> Calls;
    bool IsUp = false, IsBroken = false;
    // Weak, so that the test can reach the handler without keeping it alive for the provider.
    std::weak_ptr<AppsFlyerHookHandler> Hooks;
    std::function<void()> Complete;
    std::function<void(SignInStatus)> Answer;
    std::function<void(const Credential&)> Success;
    Credential Signed{Credential::Kind::AppleId, "a123", "token"};
};

// A notification centre in memory. Permission stays Pending until the test grants it, and Shown
// maps each id to its title, so showing the same id again replaces the entry.
struct Centre : Engine::INotificationCentre {
    Permission GetPermission() override { return Allowed; }
    void RequestPermission() override { Allowed = Permission::Pending; }
    bool Show(const Channel&, const Notification& notification) override {
        Shown[notification.Id] = notification.Title;
        return true;
    }
    void Close(int id) override { Shown.erase(id); }
    std::optional<Notification> StartedFrom() override { return Start; }

    Permission Allowed = Permission::NotRequested;
    std::map<int, std::string> Shown;
    std::optional<Notification> Start;
};

struct Providers : PluginsTest {
    // Members of this struct are destroyed before those of the base, so the factory has to go
    // first, while Sdk and Desktop, which its providers use, still exist.
    ~Providers() override { Factory.reset(); }

    // One object plays all five libraries, so Calls holds their calls in a single order. It has to
    // be lent before Build, which decides which providers can be made.
    void LendLibraries() {
        Host.AppsFlyer = &Sdk;
        Host.Facebook = &Sdk;
        Host.Vantrel = &Sdk;
        Host.PlayGames = &Sdk;
        Host.Apple = &Sdk;
    }
    // Gives the plug-ins whose providers survived the build, in the order in which the factory
    // lists them.
    template<class T>
    std::vector<PluginType> Built() {
        std::vector<PluginType> plugins;
        for (auto [plugin, provider] : Factory->Create<T>())
            plugins.push_back(plugin);
        return plugins;
    }
    // Writes "id token" on success and the error's message otherwise. The text is captured by
    // reference and must outlive the login that may still write to it.
    static ISocialProvider::LoginResult Into(std::string& text) {
        return [&text](auto user, auto error) {
            text = user ? user->Id + " " + user->AuthToken : error->Message;
        };
    }

    Libraries Sdk;
    Centre Desktop;
};

TEST_F(Providers, WithoutLibrariesAndKeysOnlyTheProgramsOwnAreLeft) {
    Use(ProviderType::Analytic, {Amazon, Vantrel, Amplitude, AppsFlyer, Facebook});
    Use(ProviderType::Social, {Apple, PluginType::Engine, GooglePlay});
    Use(ProviderType::Sender, {Amazon});
    Build();

    EXPECT_TRUE(Building.Done());
    EXPECT_THAT(Built<IAnalyticProvider>(), IsEmpty());
    EXPECT_THAT(Built<ISocialProvider>(), ElementsAre(PluginType::Engine));
    // A kind that no setting mentions throws, while a kind whose plug-ins all dropped out gives an
    // empty list.
    EXPECT_THROW(Factory->Create<INotificationProvider>(), std::out_of_range);
    // With nothing to choose from, the caller still gets a provider, marked None, and the log
    // tells why.
    EXPECT_EQ(Factory->CreateSingle<IAnalyticProvider>().Plugin, None);
    EXPECT_TRUE(IsLogged("No single plugin for providerType = Quarvel.IAnalyticProvider. count plugins = 0"));
    EXPECT_EQ(Factory->CreateConcrete<ISenderProvider>(Amazon).Plugin, Amazon);
    EXPECT_TRUE(IsLogged("No plugin type = Amazon for providerType = Quarvel.ISenderProvider"));
}

TEST_F(Providers, OneThatThrowsOrStaysSilentHoldsNobodyUp) {
    LendLibraries();
    Sdk.IsBroken = true;
    // Facebook never reports completion, and None and Apple give no analytics provider, so Vantrel
    // alone is left. Among the social ones Google throws and Apple remains.
    Use(ProviderType::Analytic, {Facebook, None, Apple, Vantrel});
    Use(ProviderType::Social, {GooglePlay, Apple});
    Build();
    // The wait for a silent library ends somewhere between 9.5 and 10.5 seconds: the build is
    // still running after the first Pass and done after the second.
    Pass(9.5);
    EXPECT_FALSE(Building.Done());
    Pass(1);

    EXPECT_TRUE(Building.Done());
    EXPECT_THAT(Built<IAnalyticProvider>(), ElementsAre(Vantrel));
    EXPECT_THAT(Built<ISocialProvider>(), ElementsAre(Apple));
    EXPECT_TRUE(IsLogged("Factory for None is not implemented"));
    Sdk.Complete(); // too late, and harmless
}

TEST_F(Providers, ThePackagedOnesStartAtOnceAndWithoutComplaint) {
    // Replaces the fixture's empty settings with the packaged ones. No library is lent and no time
    // passes, so the build must finish by itself within Build.
    Settings = Engine::Assets::Read<PluginSettings>("Settings/Client/PluginSettings").value();
    for (bool isEditor : {true, false}) {
        Host.IsEditor = isEditor;
        Build();
        EXPECT_TRUE(Building.Done());
        EXPECT_THAT(Built<IAnalyticProvider>(), ElementsAre(Amazon));
        Factory->CreateSingle<INotificationProvider>();
        Factory->CreateConcrete<ISenderProvider>(Amazon).Send({{"message", "line"}});
        EXPECT_FALSE(Factory->CreateSingle<ISenderProvider>().HasUnsent())
            << "nothing is to leave the machine";
        EXPECT_THAT(Log.Take(), IsEmpty());
    }
}

TEST_F(Providers, EachAnalyticsLibraryGetsEventsInItsOwnForm) {
    LendLibraries();
    Settings.Settings.AppsFlyer.Common.DevKey = "dev";
    // Two platforms have an id, and the one for the running platform must be picked, which shows
    // below as "publisher own".
    Settings.Settings.Vantrel.Common.Platforms = {{Engine::Platform::IOS, "i"},
                                                  {Engine::RunningPlatform, "own"}};
    Use(ProviderType::Analytic, {AppsFlyer, Facebook, Vantrel});
    Build();
    // Set before the callback runs, so that a provider that asks IsInitialized from inside it is
    // told that the library is up.
    Sdk.IsUp = true;
    Sdk.Complete();
    ASSERT_TRUE(Building.Done());
    for (auto [plugin, provider] : Factory->Create<IAnalyticProvider>()) {
        provider->SetUserProperty("any", 7);
        provider->SendEvent("e", {{"a", 1.5f}, {"b", {}}});
    }
    // The first three calls come from the build, and "activate" follows Complete. Then the loop
    // goes through the providers in the order of the settings: AppsFlyer gets a text for each
    // property, the other two get all properties as one JSON object with null for the empty one.
    EXPECT_THAT(Sdk.Calls, ElementsAre("init dev", "start", "publisher own", "activate", "user 7", "e a=1.5",
                                       "e b=none", R"(app e{"a":1.5,"b":null})", R"(e{"a":1.5,"b":null})"));
}

TEST_F(Providers, TheAttributionIsTrackedOnceItHasCome) {
    LendLibraries();
    // The cast to a reference throws if the provider is no tracker. The map holds functions that
    // are called anew after every answer, so it is fetched just once.
    auto values = dynamic_cast<IAnalyticTracker&>(Only<IAnalyticProvider>(AppsFlyer)).TrackValues();
    auto after = [&](const std::string& text) {
        Sdk.Hooks.lock()->onConversionDataSuccess(text);
        return ToText(values[AnalyticStaticParam::AfCampaign]()) + " " +
               ToText(values[AnalyticStaticParam::AfIsOrganic]());
    };
    // Each answer changes only the fields it contains: the second has no status and keeps True,
    // the third has no campaign and keeps 12. A numeric campaign becomes text, and "organic" in
    // lower case does not count as "Organic".
    EXPECT_EQ(after(R"({"campaign": "spring", "af_status": "Organic"})"), "spring True");
    EXPECT_EQ(after(R"({"campaign": 12})"), "12 True");
    EXPECT_EQ(after(R"({"af_status": "organic"})"), "12 False");
    // Text that cannot be parsed leaves both values as they were and is logged.
    EXPECT_EQ(after("[broken"), "12 False");
    EXPECT_TRUE(IsLogged("Error processing conversion data: "));
}

TEST_F(Providers, StoreAccountsAnswerTheLatestLogin) {
    LendLibraries();
    std::string first, second;
    auto& google = Only<ISocialProvider>(GooglePlay);
    google.Login(Into(first), false);
    // The second login takes the place of the first, whose callback is not called any more. Both
    // answers below therefore reach second, and first is still empty further down.
    google.Login(Into(second), false);
    Sdk.Answer(SignInStatus::Canceled);
    EXPECT_EQ(second, "Status = Canceled");
    Sdk.Answer(SignInStatus::Success);
    // The library offers just a user id, which serves as the id and as the token.
    EXPECT_EQ(second, "g123 g123");

    // Only builds a new factory, so the reference google must not be used from here on. Sdk.Answer
    // still holds the callback of the destroyed provider.
    auto& apple = Only<ISocialProvider>(Apple);
    Sdk.Answer(SignInStatus::Success); // for a provider that is gone
    EXPECT_EQ(first, "");
    apple.Login(Into(first), false);
    Pass(0.25);
    EXPECT_EQ(first, "a123 token");
    // A credential of another kind arrives through the success callback, yet the login has to end
    // with an error.
    Sdk.Signed.Type = IAppleSignInSdk::Credential::Kind::Password;
    apple.Login(Into(first), false);
    Pass(0.25);
    EXPECT_EQ(first, "appleIDCredential is null");
}

TEST_F(Providers, TheInstallationsAccountStaysTheSame) {
    std::string first, second;
    Only<ISocialProvider>(PluginType::Engine).Login(Into(first), true);
    // A second object opened on the same path sees what has reached the disk, so equal accounts
    // prove that the account was saved and not just kept in memory.
    Engine::Preferences reopened(Folder.Path / "preferences");
    Host.Preferences = &reopened;
    Only<ISocialProvider>(PluginType::Engine).Login(Into(second), true);
    EXPECT_THAT(first, MatchesRegex("[0-9a-f]{32} [0-9a-f]{32}"));
    EXPECT_EQ(first, second);
    // The first 32 characters are the id, which must not appear in the log.
    EXPECT_FALSE(IsLogged(first.substr(0, 32)));
}

TEST_F(Providers, NotificationsAreShownWhenDueAndRememberedAsDelivered) {
    Host.Notifications = &Desktop;
    // A pointer, because the provider is built a second time below and a reference could not be
    // moved to the new one.
    auto* provider = &Only<INotificationProvider>(PluginType::Engine);
    Engine::Task<> asking = provider->RequestPermissions();
    Pass(1);
    EXPECT_FALSE(asking.Done());
    Desktop.Allowed = Centre::Permission::Allowed;
    // A negative delay puts the time in the past, so the notification is due at the next frame.
    auto schedule = [&](std::string id, std::string title, int seconds) {
        NotificationData data{id, title};
        data.SetShowTimeDelay(seconds);
        return provider->ScheduleNotification(data);
    };
    schedule("1", "later", 100000);
    schedule("2", "replaced", 100000);
    // Scheduling under an id already in use replaces the earlier entry, so "now" is shown and
    // "replaced" is not.
    EXPECT_EQ(schedule("2", "now", -1), "2");
    EXPECT_EQ(schedule("x", "", 0), std::nullopt);
    Pass(0.25);
    EXPECT_TRUE(asking.Done() && provider->AreNotificationsPermitted());
    EXPECT_THAT(Desktop.Shown, ElementsAre(Pair(2, "now")));

    // Already due, but the provider is rebuilt before a frame passes, so it is never shown and
    // must not count as delivered.
    schedule("4", "missed", -1);
    // Plays a start of the program from notification 3, whose last field is the intent handed to
    // the program.
    Desktop.Start = {3, "", "", "link"};
    provider = &Only<INotificationProvider>(PluginType::Engine);
    Pass(0.25);
    EXPECT_EQ(provider->GetIntentForStart(), "link");
    // 1 is not due yet and 4 was never shown, so both are left out. 2 was shown by the previous
    // provider and is still known after the rebuild.
    EXPECT_THAT(provider->GetDeliveredNotifications(std::array{1, 2, 3, 4}),
                ElementsAre(Pair("2", NotificationStatus::Sent), Pair("3", NotificationStatus::Accepted)));
    // Closes a notification that the previous provider had put on the screen.
    provider->CancelNotification("2");
    EXPECT_THAT(Desktop.Shown, IsEmpty());
}

} // namespace
} // namespace Quarvel
