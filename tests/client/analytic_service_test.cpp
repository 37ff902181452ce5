// The analytics and notification services over the packaged design, with a library that notes what it gets.
#include "client/services/analytics/analytic_service.h"

#include <gmock/gmock.h>

#include "client/services/analytics/local_notification_service.h"
#include "client/services/locale/localization_service.h"
#include "design_data/storage/scriptable_storage.h"
#include "engine/preferences/preferences.h"
#include "engine/time/frame_loop.h"
#include "foundation/plugins/provider_factory.h"
#include "foundation/plugins/sdks.h"
#include "foundation/settings/settings_container.h"
#include "meta/logic/logic_observer_creator.h"
#include "tests/log_lines.h"
#include "tests/support/meta_account.h"
#include "tests/support/temp_folder.h"

namespace Quarvel {
namespace {

using testing::Test, testing::ElementsAre, testing::IsEmpty, testing::Contains, testing::HasSubstr,
    testing::StartsWith, testing::Optional;

// The fixture is itself the AppsFlyer library and the tracker: it hands itself to the plugins and
// notes each customer id and event in Sent. The tests compare that list, so the order of the calls
// counts too.
struct Analytics : Test, IAppsFlyerSdk, IAnalyticTracker {
    Analytics() {
        // Events are sent through static calls, so any still waiting from an earlier test could
        // otherwise turn up in this one.
        AnalyticHandler::DropWaiting();
        PluginSettings settings;
        settings.Providers = {{{}, ProviderType::Analytic, {{{}, PluginType::AppsFlyer}}},
                              {{}, ProviderType::Notification, {{{}, PluginType::Engine}}}};
        Building =
            Plugins.emplace(settings, PluginHost{.Preferences = &Preferences, .AppsFlyer = this}).Build();
        // A small set of records in place of the packaged ones. EventId renames a parameter in
        // what is sent: the counter Counter/Wins goes out as "value" and SourceConcat as "from".
        Engine::Json::Read(
            R"({"DefaultAnalyticPlugins": ["AppsFlyer"], "DefaultStaticParams": ["MatchCurrentHero"],
            "Events": [{"Type": "FirstTimeStats", "Id": "first"}, {"Type": "Click", "IsCustom": true},
                       {"Type": "Income", "Id": "income", "AddedCounters": [{"CounterId": "Counter/Wins"}]}],
            "CounterParams": [{"Id": "Counter/Wins", "EventId": "value"}],
            "IntParams": {"Index": {}, "Value": {}}, "EntityParams": {"EntityId": {}, "Source2": {}},
            "ObjectParams": {"Source1": {}, "SourceConcat": {"EventId": "from"}},
            "StaticParams": {"MatchCurrentHero": {"IsTechName": true}}})",
            Engine::TypeOf<ScriptableAnalyticStorage>, &Records);
    }
    // A second call destroys the running service and builds a new one over the same account,
    // facade and plugins, which is how a test plays a restart. Id 7 has the name Lynx; ids not in
    // the map have none.
    AnalyticService& Start() {
        Service.emplace(Facade, Account, Records, std::map<int, std::string>{{7, "Lynx"}}).Init(*Plugins);
        return *Service;
    }

    void SetIsDebug(bool) override {}
    void InitSdk(const std::string&, std::weak_ptr<AppsFlyerHookHandler>) override {}
    void StartSdk() override {}
    void SetCustomerUserId(const std::string& id) override { Sent.push_back("property " + id); }
    // Puts the whole event in one text, such as "income value=0", with "none" for a parameter
    // without a value.
    void SendEvent(const std::string& id, const Texts& values) override {
        Sent.push_back(id);
        for (const auto& [name, value] : values)
            Sent.back() += " " + name + "=" + value.value_or("none");
    }
    Values TrackValues() override {
        return {{AnalyticStaticParam::MatchCurrentHero, [] { return 7; }}};
    }

    // Members are destroyed in reverse order, so the service goes before the plugins, records and
    // account it was built with, and the plugins before the Preferences they point to. Keep that
    // order when adding one.
    LogLines Log;
    std::vector<std::string> Sent;
    SettingsContainer Settings = SettingsContainer::Load();
    Tests::MetaAccount Player;
    Meta::ClientMetaFacade& Facade = *Player.Client;
    MemoryAccount Account;
    Tests::TempFolder Folder;
    Engine::Preferences Preferences{Folder.Path};
    ScriptableAnalyticStorage Records;
    std::optional<ProviderFactory> Plugins;
    Engine::Task<> Building;
    std::optional<AnalyticService> Service;
};

TEST_F(Analytics, AnEventIsFlattenedAndTheFirstValueOfANameWins) {
    AnalyticService& service = Start();
    // Drops what the start itself has sent, so that the list below begins with the tracker.
    Sent.clear();
    Engine::Subscription tracking = service.RegisterTracker(*this);
    AnalyticEvent event(AnalyticEventType::Income);
    event.AddParam(AnalyticDynamicParamInt::Value, 20)
        .AddSources(AnalyticSource::Match, {7})
        .SetEntity({EntityType::Hero, 8});
    AnalyticHandler::Send(event);
    AnalyticHandler::Send(AnalyticEvent(AnalyticEventType::Click));
    // The counter and the added 20 both want the name "value"; the counter's 0 comes first and the
    // 20 is dropped. Hero 7 is written as Lynx by the map, while entity 8 isn't in it and stays a
    // number. The custom Click leaves no line.
    EXPECT_THAT(Sent, ElementsAre("property Lynx",
                                  "income value=0 source1=Match from=Match_Lynx source2=Lynx entity_id=8"));

    tracking.reset();
    Sent.clear();
    AnalyticHandler::Send(AnalyticEvent(AnalyticEventType::Income));
    AnalyticHandler::Send(
        AnalyticEvent(AnalyticEventType::Income).AddParam(AnalyticDynamicParamBool::MVP, true));
    // Two events were sent but one arrives: a parameter without a record costs the whole event,
    // and the log names it.
    EXPECT_THAT(Sent, ElementsAre("income value=0"));
    EXPECT_THAT(Log.Texts, Contains(HasSubstr("no record of the analytics parameter MVP")));
}

TEST_F(Analytics, ThePackagedRecordsFitWhatASessionSends) {
    // A copy, so that the change of the default plugins below touches this test's Records and not
    // the packaged storage.
    Engine::CopyValue(Engine::TypeOf<ScriptableAnalyticStorage>, &ScriptableStorage::Load().Analytic(),
                      &Records, [](const auto&, void*) {});
    Records.DefaultAnalyticPlugins = {PluginType::AppsFlyer};
    Facade.Commands().StartSession();
    Start();
    Player.Apply(Player.NextResult(true));
    EXPECT_THAT(Sent, Contains(StartsWith("income ")));
    EXPECT_THAT(Sent, Contains(StartsWith("match_finish ")));
    // An event or parameter without a record would leave a line in the log, so an empty log shows
    // that the packaged records cover this session.
    EXPECT_THAT(Log.Texts, IsEmpty());
}

TEST_F(Analytics, TheFirstMinutesAreCountedOnAfterARestart) {
    Start();
    // 61 seconds, to be just past a full minute. The index goes on from 2 to 3 over the restart
    // and doesn't begin at 1 again.
    Engine::MainLoop().Step(61);
    Start();
    EXPECT_THAT(Sent, ElementsAre("first index=1", "first index=2", "first index=3"));
    for (int i = 0; i < 20; i++)
        Engine::MainLoop().Step(61);
    Start();
    // Twenty more minutes and another start would go far past this, but the count stops.
    EXPECT_EQ(Sent.size(), 11u) << "one more than the maximum";
}

TEST_F(Analytics, ANotificationIsScheduledWithItsTextsWhenItsConditionComesTrue) {
    Meta::LogicObserverCreator observers(Facade);
    LocalizationService texts;
    LocalNotificationService notifications(Facade, observers, texts, *Settings.Services);
    Engine::Task<> starting = notifications.Init(*Plugins);
    // Init alone stores nothing. Starting the session makes the condition true, and the
    // notification then lands in the preferences with its texts filled in.
    EXPECT_FALSE(Preferences.Get("local_notifications"));
    Facade.Commands().StartSession();
    EXPECT_THAT(Preferences.Get("local_notifications"),
                Optional(HasSubstr(R"("Title":"A new day at the fair","Text":"Fresh quests)")));
    // An id that isn't in the design is logged and doesn't throw.
    notifications.ForceScheduleNotification(5, 0);
    EXPECT_THAT(Log.Take(), Contains(HasSubstr("Notification with id = 5 doesn't exist.")));
}

} // namespace
} // namespace Quarvel
