// The tasks that install the emulated backend and run the cheats of the start.
#include "app/startup/client_tasks.h"
#include "client/services/alerts/alert_service.h"
#include "devtools/cheats/meta_cheat_logic.h"
#include "devtools/emulation/emulated_backend.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel::Initialization {

namespace {

/// What the emulated backend keeps apart from the client.
struct EmulatedGround {
    PlayerPrefsStorage& Storage;
    Meta::ClientLogListener Log;
};

} // namespace

void DebugPreInitTask(Startup& run) {
    if (!run.Settings.Cheats->EnableCheats || !run.Settings.Meta->EmulateValidateCommands) return;
    run.Make<EmulatedGround>(
        run.Storage(run.Settings.Meta->EmulateStoragePrefix()),
        Meta::ClientLogListener(TurnBasedEngineType::Emulate, run.Settings.Log->Logic.Emulate));
}

void DebugEmulateHandlerTask(Startup& run) {
    if (!run.Settings.Meta->EmulateValidateCommands) return;
    auto* ground = run.Services.TryResolve<EmulatedGround>();
    auto* connection = run.Services.TryResolve<EmulateConnectionSystem>();
    if (!ground || !connection)
        throw std::runtime_error("the emulated backend needs EnableCheats and IsSyncMeta");
    run.MakeAt<EmulatedBackend>(Startup::Facade, *connection, ground->Storage, run.Settings,
                                run.Get<const Design::StaticData>(), ground->Log,
                                run.Get<LocalSessionLogic>());
}

void DebugPostInitTask(Startup& run) {
    auto& facade = run.Get<Meta::ClientMetaFacade>();
    if (auto* backend = run.Services.TryResolve<EmulatedBackend>()) backend->Init(facade);

    const CheatSettings& settings = *run.Settings.Cheats;
    if (!settings.EnableCheats) return;
    if (settings.RunStartCheat) facade.CommandsCheat().RunStartCheat();
    if (settings.IsPlaytest) {
        run.Get<AlertService>().ClearSavedAlertsOnSet = true;
        facade.CommandsCheat().Playtest();
        if (settings.PlaytestMode == PlaytestMode::Max) MetaCheatLogic(run.Services).GiveEverything();
    } else {
        for (int block = 0; block <= settings.LastTutorialBlockToSkip; block++)
            facade.CommandsCheat().SkipCheatTutorial(block);
    }
}

} // namespace Quarvel::Initialization
