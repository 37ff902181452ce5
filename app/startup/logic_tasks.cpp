// The tasks that follow the sign-in: the meta game and all that stands on it, and the way into the first
// scene.
#include "app/startup/client_tasks.h"
#include "client/gui/gui_service.h"
#include "client/gui/interface_rules.h"
#include "client/services/analytics/analytic_service.h"
#include "client/services/analytics/local_notification_service.h"
#include "client/services/application/application_service.h"
#include "client/services/content/content_service.h"
#include "client/services/locale/localization_service.h"
#include "client/view_components/tutorial/tutorial_view.h"
#include "engine/ui/interface.h"
#include "foundation/contracts/hard_code_ids.h"
#include "foundation/plugins/provider_factory.h"
#include "foundation/plugins/send_log_service.h"
#include "network/backend/command_sender.h"
#include "network/match/local_matchmaking_logic.h"
#include "network/match/match_dependency_storage.h"
#include "network/match/match_service.h"
#include "network/match/network_matchmaking_logic.h"
#include "network/match/training_matchmaking_provider.h"
#include "network/social/auth_controller.h"
#include "presentation/lobby/common/widget_view_model.h"
#include "presentation/lobby/dialogs/advice_dialog.h"
#include "presentation/lobby/friends/social_widget_model.h"
#include "presentation/lobby/loading_screens.h"
#include "presentation/lobby/navigation/free_moment.h"
#include "presentation/lobby/rewards/unseen_boxes.h"
#include "presentation/lobby/roads/road_windows.h"
#include "presentation/models/lobby_models.h"
#include "presentation/transitions/initializers.h"
#include "presentation/tutorial/tutorial_executors.h"

namespace Quarvel::Initialization {

using namespace Engine;
using Meta::ClientMetaFacade;
using Meta::LogicObserverCreator;

namespace {

void Track(Startup& run, IAnalyticTracker& tracker) {
    run.Hold(Startup::Logic, run.Get<AnalyticService>().RegisterTracker(tracker));
}

// The order counts: the loading screen is up before the match is asked for, and the tutorial
// starts last, after the transition into the match is complete and the processor is known to
// exist.
Task<> EnterTutorialMatch(Startup& run, int tutorialId) {
    co_await run.Get<GuiService>().Get<LoadingViewModel>().ShowAsync();
    IMatchMetaProvider* match = co_await run.Get<MatchService>().StartTutorialMatch(tutorialId);
    auto initializer = std::make_shared<MatchInitializer>(*match);
    co_await run.Get<TransitionService>().InitializeAsync(initializer);
    // Without its match it would never end, and nothing is saved while it runs.
    if (!run.Get<MatchDependencyStorage>().MatchProcessor().Peek())
        throw std::runtime_error("the tutorial's match hasn't started");
    run.Get<TutorialService>().StartTutorial(tutorialId);
}

/// What the disk has refused is tried again, and in the lobby the player hears of it.
Task<> KeepSaving(Startup& run) {
    while (true) {
        co_await MainLoop().AfterRealTime(15);
        // Flush stands first, so that saving is tried on every turn even where no notice may open.
        // A refusal at a moment when MayOpenByItself says no is retried silently, and told if it
        // still fails once a notice may open.
        if (run.Preferences.Flush() || !MayOpenByItself(run.Services, Interruption::Notice)) continue;
        ShowAdvice(run.Get<GuiService>(), AdviceDialogModel::MessageType::ProgressNotSaved);
    }
}

/// Started before the session, which is what ends a season while the game is closed. The news waits until the
/// player looks at his ship, and so do the rewards that he had not claimed in time, and the box before which
/// he has closed the program.
Task<> TellOfNewSeasons(Startup& run) {
    auto& facade = run.Get<ClientMetaFacade>();
    auto seasonEnd = run.Get<LogicObserverCreator>().GetReactiveFormula(
        facade.Static().PlayerStatic.Settings->RefreshSeasonTime);
    // Peeked before the first wait, and so before StartSession, which CreateLogicTask calls after
    // starting this task. That makes it the season's end as the last session left it.
    double known = seasonEnd->Peek();
    while (true) {
        co_await MainLoop().AfterRealTime(1);
        // While no window may open the turn ends here, with known and the rewards left as they
        // are, so the news keeps.
        if (!MayOpenByItself(run.Services, Interruption::Window)) continue;
        // The known end has passed and been replaced by another. With known at 1000, a new end at
        // 2000 and the time at 1500 the season has ended; at time 900 the end was merely moved,
        // and a known of 0 means that there was none to end.
        bool hasEnded =
            known > 0 && known != seasonEnd->Peek() && known <= double(facade.Mechanics().GetCurrentTime());
        known = seasonEnd->Peek();
        std::vector<RewardContainer> unclaimed = facade.Mechanics().TakeUnclaimedRewards();
        // One window a turn, the rewards first; a box that was left waits for a later turn. The
        // vector lives in the coroutine's frame, so the lambda may refer to it while the sequence
        // is awaited.
        if (!unclaimed.empty())
            co_await run.Get<IRoadWindows>().ShowRewardSequence(hasEnded ? HardCodeIds::NewSeasonBoxId
                                                                         : HardCodeIds::NewDayBoxId,
                                                                [&] { return std::optional(unclaimed); });
        else if (auto& boxes = run.Get<UnseenBoxes>(); int generator = boxes.LeftGenerator())
            co_await run.Get<IRoadWindows>().ShowRewardSequence(
                generator, [&boxes] { return std::optional(boxes.TakeLeft()); });
        else if (hasEnded)
            ShowAdvice(run.Get<GuiService>(), AdviceDialogModel::MessageType::SeasonHasEnded);
    }
}

} // namespace

// Builds the meta game from the facade outwards, and the order is binding: the sender is set
// before the session starts, TellOfNewSeasons needs the LogicObserverCreator and has to come ahead
// of StartSession, and MetaTimeLogic is made here but started by FinishInitTask.
void CreateLogicTask(Startup& run) {
    const MetaSettings& settings = *run.Settings.Meta;
    auto& log =
        run.Make<Meta::ClientLogListener>(TurnBasedEngineType::Client, run.Settings.Log->Logic.Default);
    auto& facade = run.MakeAt<ClientMetaFacade>(Startup::Last, run.Get<Design::RootStatic>(), settings,
                                                run.Get<AuthStorage>(), log);
    run.MakeAt<TrainingMatchmakingProvider>(Startup::Service, settings, *run.Settings.MatchShared,
                                            run.Get<LocalSessionLogic>(), facade);
    // An emulated backend takes the first branch too, since it replaces the connection under the
    // TcpNetworkProvider and not the sender. Without IsSyncMeta the sender is given just the
    // facade's own command storage, and no network.
    if (settings.IsSyncMeta)
        facade.Sender = &run.MakeAt<CommandSender>(Startup::Service, facade, run.Get<TcpNetworkProvider>(),
                                                   run.Get<AuthStorage>());
    else
        facade.Sender = &run.Make<NoSyncSender>(facade.CommandStorage());
    run.MakeAt<LogicObserverCreator>(Startup::Service, facade);
    // What a click has paid, claimed or answered, its double doesn't do to whatever is next.
    run.Hold(Startup::Logic,
             facade.ApplyCommand.Subscribe([] { Ui::MainInterface().Pointers.Row.IgnoreSecondPress(); }));
    run.Services.Tasks.Start(TellOfNewSeasons(run));
    StartSession(facade, run.Get<AlertService>());
    run.MakeAt<MetaTimeLogic>(Startup::Logic, run.Get<IEngineCallsProvider>(), facade.Mechanics());
}

// The services are made here without their plugins, so others can resolve them already;
// FinishInitTask passes the plugins to Init once they are built.
void CreatePluginServicesTask(Startup& run) {
    auto& facade = run.Get<ClientMetaFacade>();
    const auto& technical = facade.State().TechnicalState;
    run.MakeAt<SendLogService>(Startup::Facade)
        .SetClientParams(technical.Id, std::to_string(technical.CountSession.Get()));
    auto& notifications =
        run.MakeAt<LocalNotificationService>(Startup::Facade, facade, run.Get<LogicObserverCreator>(),
                                             run.Get<ILocalizationService>(), *run.Settings.Services);
    run.MakeAt<AnalyticService>(Startup::Facade, facade,
                                run.Storage(run.Settings.Meta->AnalyticStoragePrefix()));
    // Tracking has to wait until the AnalyticService is made, since Track resolves it.
    Track(run, run.Get<GuiService>().Logic());
    Track(run, run.Get<ApplicationService>());
    Track(run, run.Get<SocialService>());
    Track(run, notifications);
}

void CreateMatchServiceTask(Startup& run) {
    auto& network = run.Get<TcpNetworkProvider>();
    auto& facade = run.Get<ClientMetaFacade>();
    auto& training = run.Get<TrainingMatchmakingProvider>();
    const ClientMatchSettings& settings = *run.Settings.MatchClient;
    auto& service =
        run.MakeAt<MatchService>(Startup::Service, network, training, run.Get<SocialService>().Squad());
    service.AddMatchmakingLogic(ConnectType::Server,
                                run.MakeAt<NetworkMatchmakingLogic>(Startup::Logic, network, settings,
                                                                    service, facade, run.Get<AuthStorage>()));
    service.AddMatchmakingLogic(
        ConnectType::Local,
        run.MakeAt<LocalMatchmakingLogic>(Startup::Logic, network, training, settings, service, facade));
    run.Hold(Startup::Logic, run.Get<SocialService>().Squad().CurrentSquad().Subscribe(
                                 [&service, wasAlone = true](const SquadUsers& squad) mutable {
                                     bool isAlone = squad.size() <= 1;
                                     // exchange stores the new state and returns the old one, so
                                     // JoinSquad runs just on the step from alone to not alone:
                                     // squad sizes 1, 2, 3, 1, 2 join at the first 2 and at the
                                     // second. As wasAlone begins as true, a squad already there
                                     // at the first call joins too.
                                     if (std::exchange(wasAlone, isAlone) && !isAlone) service.JoinSquad();
                                 }));
}

void CreateLogicElementsTask(Startup& run) {
    auto& facade = run.Get<ClientMetaFacade>();
    auto& reactive = run.Get<LogicObserverCreator>();
    run.Hold(Startup::Logic,
             RegisterInterfaceRules(facade.Mechanics(), reactive, run.Get<GuiService>().Logic(),
                                    run.Get<BindElementsService>(), run.Get<SceneService>(),
                                    run.Get<TransitionService>()));
    auto& player =
        run.MakeAt<LocalPlayerInfoData>(Startup::Logic, facade, reactive, run.Get<MatchService>().State());
    run.Get<SocialService>().Init(facade, player, run.Get<AlertService>());

    auto& where = run.Get<TransitionService>().Where();
    auto& match = run.Get<MatchService>().State();
    // Either change reads both values afresh and ignores its argument, so one lambda serves both
    // subscriptions. Aboard with no match found the application may rest without focus; as soon as
    // the state is Found it may not, though the player is still aboard.
    auto rest = [&, &application = run.Get<ApplicationService>()](const auto&) {
        application.SetRestsWithoutFocus(where.Peek().IsAboard && match.Peek() != MatchmakingState::Found);
    };
    run.Hold(Startup::Logic, where.Subscribe(rest));
    run.Hold(Startup::Logic, match.Subscribe(rest));

    // Owned by the services and shared with MetaTimeLogic, as it is a tracker and an updater at
    // once. FinishInitTask calls Start on MetaTimeLogic, which has to come after both
    // registrations.
    auto updater = std::make_shared<TimeUpdater>(facade, reactive);
    Track(run, run.Services.Keep(updater));
    run.Get<MetaTimeLogic>().RegisterUpdater(updater, true);
    run.Get<MetaTimeLogic>().RegisterUpdater(std::make_shared<CareerNodesUpdater>(facade, reactive), true);
}

void CreateTutorialTask(Startup& run) {
    SceneObject& overlay = run.Get<ContentService>().Instantiate(*run.Settings.Services->TutorialViewPrefab);
    run.Get<GuiService>().Logic().SetTutorial(overlay);
    auto& service = run.MakeAt<TutorialService>(Startup::Logic, run.Get<ClientMetaFacade>(),
                                                run.Get<LogicObserverCreator>());
    // The view is looked up in the instantiated overlay, so the prefab must carry a TutorialView.
    // The tutorials themselves are bound in FinishInitTask.
    run.MakeAt<TutorialExecutors>(Startup::Service, run.Services, overlay.Find<TutorialView>())
        .BindTo(service);
}

void CreateModelsTask(Startup& run) {
    auto& models = run.Make<LobbyModels>(run.Get<AlertService>(), run.Get<ClientMetaFacade>(),
                                         run.Get<LogicObserverCreator>(), run.Get<MetaTimeLogic>());
    // Registers each model as a service of its own, in the order written, so that others can
    // resolve one without knowing LobbyModels.
    auto bind = [&](auto&... model) { (run.Services.AddInjectObject(model), ...); };
    bind(models.Helper, models.Limits, models.Heroes, models.SocialNetworks, models.Ship, models.Quests,
         models.Roads, models.Player, models.Dialogs, models.DeltaPurposes, models.Perks, models.Cosmetics,
         models.Shop);
    run.Make<WidgetViewModel>(run.Get<GuiService>());
    run.MakeAt<SocialWidgetModel>(Startup::Logic, run.Get<SocialService>(), models.Helper);
    Track(run, models.Roads);
    run.Services.AddInjectObject<IRoadWindows>(run.Make<RoadWindows>(run.Services));
}

// Gives the services their plugins, starts what was waiting for the whole meta game and ends in
// the first scene. CreatePluginsTask doesn't wait for the build, so the wait has to stand here,
// before the first use of the factory.
Task<> FinishInitTask(Startup& run) {
    co_await run.PluginsBuilt;
    auto& plugins = run.Get<ProviderFactory>();
    run.Get<AuthController>().TryCheck(plugins.Create<ISocialProvider>(), run.Get<ClientMetaFacade>());
    co_await run.Get<LocalNotificationService>().Init(plugins);
    run.Get<AnalyticService>().Init(plugins);
    run.Get<SendLogService>().Init(plugins, run.Get<LazyLogStorage>());
    run.Get<TutorialService>().BindTutorials();
    run.Get<MetaTimeLogic>().Start();
    run.Services.Tasks.Start(KeepSaving(run));

    // With an id the lobby is passed over and the start goes straight into that tutorial's match.
    // Otherwise CheckCurrentMatch has to finish before the lobby is entered.
    if (std::optional<int> tutorialId = run.Get<TutorialService>().TryGetRunInLevel()) {
        co_await EnterTutorialMatch(run, *tutorialId);
    } else {
        co_await run.Get<MatchService>().CheckCurrentMatch();
        auto lobby = std::make_shared<LobbyInitializer>();
        co_await run.Get<TransitionService>().InitializeAsync(lobby);
    }
    // Ends what PreparePlaytest may have switched on, and so comes after the first scene has been
    // entered.
    run.Get<AlertService>().ClearSavedAlertsOnSet = false;
}

} // namespace Quarvel::Initialization
