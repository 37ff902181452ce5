// The work of the init tasks. startup.cpp says which waits for which.
#pragma once

#include "app/startup/startup.h"

namespace Quarvel::Initialization {

// ground_tasks.cpp
void StartTask(Startup& run);
void CreateSettingsTask(Startup& run);
void CreateLocalStorageCleanerTask(Startup& run);
void CreateContentStorageTask(Startup& run);
void CreateCoreStorageTask(Startup& run);
void CacheItemsTask(Startup& run);

// view_tasks.cpp
void CreateContentServiceTask(Startup& run);
void CreateGuiServiceTask(Startup& run);
Engine::Task<> ReplaceLoadingScreenTask(Startup& run);
void CreateSceneServiceTask(Startup& run);
void CreateInputServiceTask(Startup& run);
void CreateViewServicesTask(Startup& run);
void CreateTransitionServiceTask(Startup& run);

// network_tasks.cpp
void CreateTcpNetworkTask(Startup& run);
void CreateLocalServerTask(Startup& run);
Engine::Task<> PrivacyPolicyAgreementTask(Startup& run);
void CreatePluginsTask(Startup& run);
Engine::Task<> CreateSocialServiceTask(Startup& run);
Engine::Task<> AuthenticateTask(Startup& run);

// logic_tasks.cpp
void CreateLogicTask(Startup& run);
void CreatePluginServicesTask(Startup& run);
void CreateMatchServiceTask(Startup& run);
void CreateLogicElementsTask(Startup& run);
void CreateTutorialTask(Startup& run);
void CreateModelsTask(Startup& run);
Engine::Task<> FinishInitTask(Startup& run);

// debug_tasks.cpp
void CreateDebugPanel(Startup& run);
Engine::Task<> DebugPreInitTask(Startup& run);
void DebugEmulateHandlerTask(Startup& run);
Engine::Task<> DebugPostInitTask(Startup& run);
void CreateReplayServiceTask(Startup& run);
/// Once there are connections to watch.
void StartMonitors(Startup& run);

// scene_tasks.cpp
void CreateSceneTask(Startup& run);
Engine::Task<> CreateSceneDependenciesTask(Startup& run);
Engine::Task<> StartMatchTask(Startup& run);

/// Deletes all that is stored of the account. Nothing may be saved between that and the reload.
struct LocalStorageCleaner {
    Engine::Preferences& Preferences;
    const MetaSettings& Settings;
    void Clean() const;
};

} // namespace Quarvel::Initialization
