// One run of the client, from its start to the next reload: what the init tasks share beside the container,
// in which each service is bound under its class.
#pragma once

#include "app/startup/data_folder.h"
#include "app/startup/init_tasks.h"
#include "client/elements/dependency_manager.h"
#include "engine/preferences/preferences.h"
#include "foundation/settings/settings_container.h"
#include "foundation/storage/player_prefs_storage.h"

namespace Engine {
class Display;
}

namespace Quarvel {

class ExceptionCatcher;

/// What stays the same across reloads.
struct ClientOptions {
    Quarvel::DataFolder DataFolder;
    std::string Settings; ///< a folder of content/Settings to lay over the rest
    std::string Scene;    ///< a level to play at once, without lobby and backend; then nothing is stored
    Engine::Display* Display = nullptr;
    /// Has the last word on the settings of each run.
    std::function<void(SettingsContainer&)> AdjustSettings;
};

struct Startup {
    /// What is disposed first has the highest.
    enum Priority { Last, Facade, Service, Logic, SceneObject };

    const ClientOptions& Options;
    Engine::Preferences& Preferences;
    std::shared_ptr<ExceptionCatcher>& Errors; ///< null without the developers' tools
    SettingsContainer Settings;
    Engine::Ref<Engine::SceneObject> Loading, Camera; ///< of the boot scene
    Engine::Signal<> PluginsBuilt;
    DependencyManager Services;

    template<class T>
    T& Get() const {
        return Services.Resolve<T>();
    }
    template<class T, class... Args>
    T& Make(Args&&... args) {
        return Services.Make<T>(std::forward<Args>(args)...);
    }
    /// The same for one that is to be disposed.
    template<class T, class... Args>
    T& MakeAt(Priority priority, Args&&... args) {
        return Services.AddDisposebleObject(Make<T>(std::forward<Args>(args)...), priority);
    }
    /// Kept until the disposal.
    void Hold(Priority priority, Engine::Subscription subscription);
    /// There must be just one of a prefix.
    PlayerPrefsStorage& Storage(std::string prefix,
                                Engine::Json::Defaults defaults = Engine::Json::Defaults::LeaveOut);

    bool IsEditor() const { return Settings.Version->Environment == EnvironmentType::Development; }
};

/// The graph that builds the client and enters its first scene.
std::vector<InitTask> ClientTasks();
/// What runs instead, in this order, when the options name a level.
std::vector<InitTask> SceneTasks();

} // namespace Quarvel
