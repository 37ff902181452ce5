/*
 * Lays down which init tasks build a run of the client and what each has to wait for, and ties
 * subscriptions and storages to the life of the run's container. ReloaderManager makes a new
 * Startup for each start, then hands the list from ClientTasks to RunGraph, or the one from
 * SceneTasks to RunInOrder when the options name a level. In the first list the order comes from
 * the names a task waits for, in the second from the position alone. Tasks pass nothing to each
 * other directly: they meet in the Startup, through its settings and its container.
 */
#include "app/startup/startup.h"

#include "app/startup/client_tasks.h"

namespace Quarvel {

using namespace Engine;
using namespace Initialization;

namespace {

using Handle = std::function<Task<>(Startup&)>;

// A coroutine task has the right signature already and is only wrapped. The overload is chosen by
// the return type of the function, so TASK takes both kinds alike.
Handle Work(Task<> (*work)(Startup&)) {
    return work;
}

// Makes a plain function look like a coroutine that ends without waiting. The pointer is a
// capture, so it lives in the closure and not in the coroutine's frame: the Handle must stay alive
// until the body has run.
Handle Work(void (*work)(Startup&)) {
    return [work](Startup& run) -> Task<> { co_return work(run); };
}

} // namespace

// The callback holds its own copy of the subscription, which keeps it going after the caller's is
// gone. The reset ends it at its place in the disposal and not whenever the container lets go of
// the callback; it changes the captured copy, hence mutable.
void Startup::Hold(Priority priority, Subscription subscription) {
    Services.OnDispose(priority, [subscription]() mutable { subscription.reset(); });
}

// Each call makes a new storage without looking for an earlier one of the same prefix, so services
// that share a prefix must be handed the same reference. The container keeps the storage, while
// the preferences beneath belong to the ReloaderManager and outlive the run.
PlayerPrefsStorage& Startup::Storage(std::string prefix, Json::Defaults defaults) {
    return Services.Keep(
        std::make_shared<PlayerPrefsStorage>(Preferences, JsonSerializator(defaults), std::move(prefix)));
}

// A task, and those that it waits for.
#define TASK(Name, ...)                                                                                      \
    InitTask {                                                                                               \
#Name, Work(Name), {                                                                                 \
            __VA_ARGS__                                                                                      \
        }                                                                                                    \
    }

// The place in this list doesn't matter: CreateGuiServiceTask stands above
// CreateContentServiceTask, yet waits for it. One chain is CreateSettingsTask,
// CreateContentStorageTask, DebugPreInitTask, CreateContentServiceTask, CreateGuiServiceTask. A
// task that resolves a service has to wait, directly or through others, for the one that makes it,
// and the names must not form a circle. They are strings, so the compiler doesn't notice when a
// renamed function leaves an old name behind. CheckUpdateTask does nothing, but FinishInitTask
// waits for its name.
std::vector<InitTask> ClientTasks() {
    return {
        TASK(StartTask),
        {"CheckUpdateTask", Work([](Startup&) {}), {}, true},
        TASK(CreateSettingsTask),
        TASK(CreateContentStorageTask, "CreateSettingsTask"),
        TASK(CreateLocalStorageCleanerTask, "CreateSettingsTask"),
        TASK(DebugPreInitTask, "CreateContentStorageTask", "CreateSettingsTask",
             "CreateLocalStorageCleanerTask"),
        TASK(DebugPostInitTask, "CreateSettingsTask", "CreateLogicElementsTask", "AuthenticateTask",
             "CreateLocalServerTask", "CreateLogicTask", "CreateModelsTask"),
        TASK(DebugEmulateHandlerTask, "CreateTcpNetworkTask", "CreateSettingsTask", "DebugPreInitTask",
             "CreateLocalServerTask"),
        TASK(CreateTcpNetworkTask, "DebugPreInitTask", "CreateSettingsTask"),
        TASK(CreateGuiServiceTask, "StartTask", "CreateSettingsTask", "DebugPreInitTask",
             "CreateContentServiceTask"),
        TASK(CreateCoreStorageTask, "CreateContentServiceTask", "CreateSettingsTask"),
        TASK(CreateTransitionServiceTask, "StartTask", "CreateCoreStorageTask"),
        TASK(ReplaceLoadingScreenTask, "CreateGuiServiceTask", "CreateTransitionServiceTask",
             "CreateContentServiceTask"),
        TASK(PrivacyPolicyAgreementTask, "CreateSettingsTask", "CreateGuiServiceTask",
             "ReplaceLoadingScreenTask"),
        TASK(CreatePluginsTask, "PrivacyPolicyAgreementTask", "StartTask", "CreateSettingsTask",
             "DebugPreInitTask"),
        TASK(CreateSocialServiceTask, "CreateSettingsTask", "CreateTcpNetworkTask", "CreatePluginsTask"),
        TASK(AuthenticateTask, "DebugEmulateHandlerTask", "CreateTcpNetworkTask", "CreateGuiServiceTask",
             "CreateSettingsTask", "CreateTransitionServiceTask", "CreateSocialServiceTask"),
        TASK(CreateSceneServiceTask, "StartTask", "CreateSettingsTask"),
        TASK(CreateInputServiceTask, "StartTask", "CreateGuiServiceTask", "CreateSceneServiceTask"),
        TASK(CreateViewServicesTask, "AuthenticateTask", "CreateGuiServiceTask", "CreateSettingsTask"),
        TASK(CreateContentServiceTask, "CreateContentStorageTask", "CreateSettingsTask", "DebugPreInitTask"),
        TASK(CreateLogicTask, "CreateContentStorageTask", "CreateSceneServiceTask", "AuthenticateTask",
             "CreateViewServicesTask", "CreateSocialServiceTask", "CreateSettingsTask"),
        TASK(CreateTutorialTask, "CreateSettingsTask", "CreateViewServicesTask", "CreateGuiServiceTask",
             "CreateContentServiceTask", "CreateTransitionServiceTask", "CreateLogicTask",
             "CreateSceneServiceTask"),
        TASK(CreatePluginServicesTask, "CreateLogicTask", "CreateGuiServiceTask", "CreateSocialServiceTask",
             "CreateViewServicesTask", "CreateContentServiceTask", "CreateSettingsTask"),
        TASK(CreateLogicElementsTask, "CreateContentServiceTask", "CreateMatchServiceTask",
             "CreateViewServicesTask", "CreateSceneServiceTask", "CreateLogicTask", "CreateGuiServiceTask",
             "CreatePluginServicesTask", "CreateTransitionServiceTask"),
        TASK(CreateModelsTask, "CreateLogicTask", "CreateViewServicesTask", "CreateTransitionServiceTask",
             "CreatePluginServicesTask", "CreateLogicElementsTask"), // whose conditions the models may watch
        TASK(CreateMatchServiceTask, "CreateLogicTask", "CreateSettingsTask", "AuthenticateTask"),
        TASK(CreateLocalServerTask, "CreateSettingsTask", "CreateCoreStorageTask",
             "CreateContentStorageTask"),
        {"CreateReplayServiceTask", Work(CreateReplayServiceTask), {"CreateCoreStorageTask"}, true},
        TASK(CacheItemsTask, "CreateSettingsTask"),
        TASK(FinishInitTask, "StartTask", "CheckUpdateTask", "CreateSettingsTask", "DebugPreInitTask",
             "CreateGuiServiceTask", "AuthenticateTask", "CreatePluginsTask", "CreateSceneServiceTask",
             "CreateTransitionServiceTask", "CreateContentServiceTask", "CreateInputServiceTask",
             "CreateViewServicesTask", "CreateLogicTask", "CreateTutorialTask", "CreatePluginServicesTask",
             "CreateModelsTask", "ReplaceLoadingScreenTask", "CreateMatchServiceTask",
             "CreateCoreStorageTask", "DebugPostInitTask", "CreateLocalServerTask", "CacheItemsTask"),
    };
}

// With no names to wait for, a task must stand below those whose services it takes.
// CreateSceneDependenciesTask itself calls the makers of network, scene, input, view and logic
// services, so these aren't listed again; it needs the GuiService and therefore comes after
// CreateGuiServiceTask. StartMatchTask resolves the SceneService made there and has to follow it.
std::vector<InitTask> SceneTasks() {
    return {
        TASK(StartTask),
        TASK(CreateSettingsTask),
        TASK(CreateSceneTask),
        TASK(CreateContentStorageTask),
        TASK(CreatePluginsTask),
        TASK(CreateContentServiceTask),
        TASK(CreateGuiServiceTask),
        TASK(CreateCoreStorageTask),
        TASK(CreateLocalServerTask),
        TASK(CreateSceneDependenciesTask),
        {"CreateSceneTutorialTask", Work(CreateTutorialTask)},
        TASK(StartMatchTask),
    };
}

#undef TASK

} // namespace Quarvel
