// The tasks that run first: display, log, settings and storages.
#include "app/match_content.h"
#include "app/startup/client_tasks.h"
#include "design_data/authoring/converter.h"
#include "design_data/authoring/source.h"
#include "design_data/runtime/root_static.h"
#include "engine/graphics/screen.h"
#include "engine/rendering/camera.h"
#include "engine/scenes/assets.h"
#include "engine/scenes/scene.h"
#include "foundation/frame/engine_calls_provider.h"
#include "foundation/logging/handler_controller.h"
#include "foundation/logging/lazy_log_storage.h"
#include "foundation/pools/cache_system.h"
#include "foundation/pools/cache_table.h"
#include "network/match/match_dependency_storage.h"
#include "network/match/match_logic_processor.h"

namespace Quarvel::Initialization {

using namespace Engine;

void StartTask(Startup& run) {
    // At 60 Hz this gives 1.0 / 60, about 0.0167 seconds; the 1.0 keeps the division in floating
    // point.
    MainLoop().FrameLength = 1.0 / MainScreen().RefreshRate;
    run.Services.AddInjectObject<IEngineCallsProvider>(run.Make<EngineCallsProvider>());

    // run.Settings is filled later, by CreateSettingsTask, so the log's section is read here from
    // a copy of its own, to which AdjustSettings is not applied. Without that section value()
    // throws.
    LogHandler::SetSettings(SettingsContainer::Load(run.Options.Settings).Log.value());
    auto handler = std::make_shared<HandlerController>();
    LogHandler::SetController(handler);
    ErrorHandler::Init(handler);
    // One handler serves the log, the errors and the services, and Keep gives the services their
    // share in its ownership.
    run.Services.AddInjectObject(run.Services.Keep(handler));
    run.Make<LazyLogStorage>();

    if (Camera* camera = Camera::Main()) {
        run.Camera = &camera->Object();
        Scenes::KeepAcrossLoads(*run.Camera);
        run.Services.AddSceneObject(*run.Camera, Startup::Facade);
    }

    // Early versions kept the credentials under the store's bare prefix.
    if (auto credentials = run.Preferences.Get("auth_data_Server")) {
        // The copy is written before the old key goes. On later starts the old key is absent, so a
        // newer value isn't overwritten.
        run.Preferences.Set("auth_data_Serverauth_Server", *credentials);
        run.Preferences.Delete("auth_data_Server");
    }
}

void CreateSettingsTask(Startup& run) {
    // The reference is to run.Settings itself, so the adjustments and the registration below act
    // on the object that the other tasks read.
    SettingsContainer& settings = run.Settings = SettingsContainer::Load(run.Options.Settings);
    // Later tasks dereference these sections without asking, so a missing one has to stop the
    // start-up here.
    if (!settings.Version || !settings.MatchShared || !settings.MatchClient || !settings.MatchServer ||
        !settings.Meta || !settings.Log || !settings.Plugin || !settings.Services || !settings.Cheats ||
        !settings.Emulate)
        throw std::runtime_error("settings are missing in " + Assets::Root().string());
    if (run.Options.AdjustSettings) run.Options.AdjustSettings(settings);
    run.Services.AddInjectObject(*settings.Version);
    run.Services.AddInjectObject(settings);
}

void LocalStorageCleaner::Clean() const {
    // Works on the keys through temporary storages, so none of the services has to exist. A new
    // store needs its prefix in this list, or its data survives a clean. The agreement goes as
    // well, so PrivacyPolicyAgreementTask asks again.
    for (const std::string& prefix :
         {Settings.EmulateStoragePrefix(), Settings.AuthStoragePrefix(), Settings.AnalyticStoragePrefix(),
          Settings.AudioStoragePrefix(), Settings.AppStoragePrefix(), Settings.PrivacyPolicyStoragePrefix(),
          Settings.AlertStoragePrefix(), Settings.ReplayStoragePrefix(), Settings.UsersPrefix()})
        PlayerPrefsStorage(Preferences, JsonSerializator(Json::Defaults::LeaveOut), prefix).Clear();
    Preferences.Flush();
}

void CreateLocalStorageCleanerTask(Startup& run) {
    run.Make<LocalStorageCleaner>(run.Preferences, *run.Settings.Meta);
}

void CreateContentStorageTask(Startup& run) {
    run.Make<MatchContent>(MatchContent::Load());
    // The emulated backend must judge by the same design as the client, so either setting counts for both.
    auto& design = run.Make<Design::RootStatic>();
    if (run.Settings.Meta->IsScriptableStatic || run.Settings.Meta->IsScriptableServerStatic)
        design.Init(Design::ConvertWhole(Design::ReadSource(Design::SourceFolder())));
    else
        design.Init(Design::ReadPackagedDocument());
    // Registered after Init, so whoever resolves the data finds the design loaded.
    run.Services.AddInjectObject(design.Data());
}

// Needs the IEngineCallsProvider of StartTask. The SyncFactory made here is a service of its own,
// which CreateLocalServerTask resolves for its MatchLogicProcessor.
void CreateCoreStorageTask(Startup& run) {
    run.MakeAt<MatchDependencyStorage>(Startup::Facade, run.Get<IEngineCallsProvider>(),
                                       run.Make<SyncFactory>(*run.Settings.MatchShared),
                                       *run.Settings.MatchClient, *run.Settings.MatchShared);
}

void CacheItemsTask(Startup& run) {
    auto system = CacheSystem::Create(std::make_shared<ObjectPool::Factory>(),
                                      Assets::Require<CacheTable>("Data/CacheTable"));
    run.Services.AddDisposebleObject(run.Services.Keep(system), Startup::Last);
}

} // namespace Quarvel::Initialization
