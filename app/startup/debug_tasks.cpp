// The tasks that install the emulated backend and the developers' panels, and run the cheats of the start.
#include "app/startup/client_tasks.h"
#include "client/gui/gui_service.h"
#include "client/services/alerts/alert_service.h"
#include "devtools/cheats/meta_cheat_logic.h"
#include "devtools/emulation/emulated_backend.h"
#include "devtools/login/login_panel.h"
#include "devtools/overlay/debug_controller.h"
#include "devtools/overlay/exception_catcher.h"
#include "engine/scenes/assets.h"
#include "engine/scenes/scene.h"
#include "meta/logic/client_meta_facade.h"
#include "network/backend/auth_storage.h"
#include "network/backend/tcp_network_provider.h"
#include "network/match/match_dependency_storage.h"
#include "network/replay/replay_service.h"
#include "presentation/lobby/account/change_name_dialog.h"

namespace Quarvel::Initialization {

using namespace Engine;

namespace {

constexpr int OverLoadingScreen = 450; // a sorting order; dialogs lie below it

/// What the emulated backend keeps apart from the client.
struct EmulatedGround {
    PlayerPrefsStorage& Storage;
    Meta::ClientLogListener Log;
};

// Suspends the start-up until the panel's last callback completes the signal, then removes the
// panel. It reads StaticData, which CreateContentStorageTask must have registered by then.
Task<> AskForLogin(Startup& run) {
    LoginPanel& panel = Instantiate(*Ref(Assets::Load<LoginPanel>("Debug/LoginPanel")));
    run.Services.AddSceneObject(panel.Object(), Startup::SceneObject);
    Signal<> chosen;
    panel.Init({run.Settings, run.Preferences, run.Get<const Design::StaticData>(),
                [&run] { run.Get<LocalStorageCleaner>().Clean(); }},
               [chosen] { chosen.Complete(); });
    co_await chosen;
    Destroy(panel.Object());
    co_await MainLoop().NextFrame(); // out of the key's callback
}

// Applies the playtest in layers: the Playtest command runs in both modes, Max gives everything on
// top, and with IsShowName the task also waits until the name dialog is closed.
Task<> PreparePlaytest(Startup& run) {
    const CheatSettings& settings = *run.Settings.Cheats;
    // Checked before anything is changed, so an unsupported mode fails with the meta game still
    // untouched by this method.
    if (settings.PlaytestMode != PlaytestMode::Default && settings.PlaytestMode != PlaytestMode::Max)
        throw std::out_of_range(EnumText(settings.PlaytestMode) + " is unsupported");
    // Set before the cheats run and left on; FinishInitTask switches it off as its last step.
    run.Get<AlertService>().ClearSavedAlertsOnSet = true;
    run.Get<Meta::ClientMetaFacade>().CommandsCheat().Playtest();
    if (settings.PlaytestMode == PlaytestMode::Max) MetaCheatLogic(run.Services).GiveEverything();
    if (!settings.IsShowName) co_return;
    auto& gui = run.Get<GuiService>();
    auto dialog = gui.Get<ChangeNameDialogModel>();
    // The dialog has to lie above the loading screen, or the player couldn't reach it while the
    // start-up waits for it. The lambda refers to the model behind the local dialog, which stays
    // in the coroutine's frame until the wait is over.
    std::function<void()> raise = [&model = dialog.Model()] { model.Order.Set(OverLoadingScreen); };
    Task<> naming = gui.WaitWindowCloseFinish(dialog, raise);
    co_await naming;
}

} // namespace

void CreateDebugPanel(Startup& run) {
    if (!run.Errors) run.Errors = ExceptionCatcher::Listening();
    DebugController::Load(run.Services, Startup::SceneObject, *run.Errors);
}

// EnableCheats rules over everything here: without it no EmulatedGround is made even if
// EmulateValidateCommands is set, and DebugEmulateHandlerTask then throws. The login panel is
// given the settings, and those of the emulation are read after it has closed.
Task<> DebugPreInitTask(Startup& run) {
    const CheatSettings& settings = *run.Settings.Cheats;
    if (!settings.EnableCheats) co_return;
    if (settings.ShowLoginPanel) co_await AskForLogin(run);
    if (settings.ShowCheatPanel) CreateDebugPanel(run);
    if (!run.Settings.Meta->EmulateValidateCommands) co_return;
    run.Make<EmulatedGround>(
        run.Storage(run.Settings.Meta->EmulateStoragePrefix()),
        Meta::ClientLogListener(TurnBasedEngineType::Emulate, run.Settings.Log->Logic.Emulate));
}

void StartMonitors(Startup& run) {
    auto* controller = run.Services.TryResolve<DebugController>();
    if (controller == nullptr) return;
    controller->Statistics.SetTcpListener(run.Get<TcpNetworkProvider>().CurrentState());
    controller->Statistics.Watch(run.Get<MatchDependencyStorage>());
}

// One transport serves both sides: MatchDependencyStorage finds it under ConnectType::Replay, and
// ReplayService is built on the same object. CreateCoreStorageTask must have run before.
void CreateReplayServiceTask(Startup& run) {
    auto& transport = run.Make<ReplayTransportConnection>();
    run.Get<MatchDependencyStorage>().BindConnection(ConnectType::Replay, transport);
    auto& storage = run.Make<ReplayLocalStorage>(run.Storage(run.Settings.Meta->ReplayStoragePrefix()));
    // The service gets the storage in either case; the setting decides just whether others can
    // resolve it as the place to write replays to.
    if (run.Settings.Cheats->WriteReplays) run.Services.AddInjectObject<IReplayWriteStorage>(storage);
    run.MakeAt<ReplayService>(Startup::Service, transport, run.Get<IEngineCallsProvider>(), storage);
}

void DebugEmulateHandlerTask(Startup& run) {
    StartMonitors(run);
    if (!run.Settings.Meta->EmulateValidateCommands) return;
    auto* ground = run.Services.TryResolve<EmulatedGround>();
    auto* connection = run.Services.TryResolve<EmulateConnectionSystem>();
    // The ground comes from DebugPreInitTask and is missing without EnableCheats; the connection
    // comes from CreateTcpNetworkTask and is missing without IsSyncMeta.
    if (!ground || !connection)
        throw std::runtime_error("the emulated backend needs EnableCheats and IsSyncMeta");
    // If its account is lost, the client's copy serves. The other way round, the client asks for it.
    const std::string state = run.Settings.Meta->StatePrefix();
    const std::string copy = run.Get<AuthStorage>().LocalStorage().LoadText(state);
    // Copies in one direction and never over an existing account: if the backend's text is empty
    // and the client's is not, the client's is saved there; if both are empty, nothing is written.
    if (ground->Storage.LoadText(state).empty() && !copy.empty()) ground->Storage.SaveText(copy, state);
    run.MakeAt<EmulatedBackend>(Startup::Facade, *connection, ground->Storage, run.Settings,
                                run.Get<const Design::StaticData>(), ground->Log,
                                run.Get<LocalSessionLogic>());
}

Task<> DebugPostInitTask(Startup& run) {
    auto& facade = run.Get<Meta::ClientMetaFacade>();
    if (auto* backend = run.Services.TryResolve<EmulatedBackend>()) backend->Init(facade);

    const CheatSettings& settings = *run.Settings.Cheats;
    if (!settings.EnableCheats) co_return;
    if (settings.RunStartCheat) facade.CommandsCheat().RunStartCheat();
    if (settings.IsPlaytest) {
        co_await PreparePlaytest(run);
    } else {
        // The bound is inclusive: a last block of 2 skips blocks 0, 1 and 2, and -1 skips none.
        for (int block = 0; block <= settings.LastTutorialBlockToSkip; block++)
            facade.CommandsCheat().SkipCheatTutorial(block);
    }
}

} // namespace Quarvel::Initialization
