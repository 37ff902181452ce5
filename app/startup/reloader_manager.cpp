#include "app/startup/reloader_manager.h"

#include "client/gui/error_dialog.h"
#include "client/gui/scene_service.h"
#include "client/gui/tutorial_service.h"
#include "engine/time/frame_loop.h"
#include "engine/window/display.h"
#include "foundation/plugins/provider_factory.h"
#include "network/match/match_dependency_storage.h"
#include "network/match/server_core_facade.h"

namespace Quarvel {

using namespace Engine;

/// Stands in the boot scene, and names what covers the screen until there are windows.
class EntryPoint final : public SceneComponent {
public:
    Ref<SceneObject> _loading;
    FIELDS(EntryPoint, _loading);
};
REGISTER_CONTENT(EntryPoint);

namespace {

constexpr double SecondsToSendTheRest = 2;

} // namespace

ReloaderManager::ReloaderManager(ClientOptions options)
    : _options(std::move(options)),
      _preferences(_options.Scene.empty() ? _options.DataFolder.Preferences() : "") {
    _starting = Start();
}

ReloaderManager::~ReloaderManager() {
    _reloading.Drop();
    _starting.Drop();
    _run.reset();
    _preferences.Flush();
}

Task<> ReloaderManager::Start() {
    _run.reset(new Startup{_options, _preferences, _errors});
    _run->Services.AddInjectObject<IReloader>(*this);
    if (_options.Display) _run->Services.AddInjectObject(*_options.Display);
    try {
        Scene& boot = Scenes::Load(SceneService::BootScene);
        Scenes::SetActive(boot);
        _run->Loading = Ref<EntryPoint>(boot.Top.FindInTree<EntryPoint>())->_loading;
        co_await MainLoop().NextFrame(); // the picture is up before the work begins
        Task<> tasks = _options.Scene.empty() ? RunGraph(ClientTasks(), *_run, _run->Services.Tasks)
                                              : RunInOrder(SceneTasks(), *_run);
        co_await tasks;
        _isStarted = true;
    } catch (const std::exception&) {
        // A level that can't be started wouldn't be after a reload.
        auto* errors = _options.Scene.empty() ? _run->Services.TryResolve<GuiErrorController>() : nullptr;
        if (errors && !errors->IsDialogShown()) errors->ProcessError(ErrorReason::ReloadRequired);
        if (!errors || !errors->IsDialogShown()) Failure.Fail(std::current_exception());
    }
}

Task<> ReloaderManager::Stop() {
    co_await MainLoop().EndOfFrame(); // out of the button's callback
    _isStarted = false;
    _starting.Drop();
    if (!_run) co_return;
    // A lesson that goes on would take the match's end for a mistake.
    if (auto* tutorials = _run->Services.TryResolve<TutorialService>()) tutorials->Dispose();
    auto* matches = _run->Services.TryResolve<MatchDependencyStorage>();
    if (auto match = matches ? matches->MatchProcessor().Peek() : nullptr) {
        Signal<> left = match->Unbind(); // its host waits for whoever doesn't take his leave
        co_await left.End();
    }
    _run->Services.Dispose();
    if (auto* host = _run->Services.TryResolve<ServerCoreFacade>()) {
        Signal<> free = host->TerminateSession(); // it can't clear up without its level
        co_await free.End();
    }
    for (Scene* scene : Scenes::Loaded())
        Scenes::Unload(*scene);
    _preferences.Flush();
    // The scenes' objects die at the end of a frame, and may use the services until then.
    co_await MainLoop().NextFrame();
    co_await MainLoop().NextFrame();
    if (auto* plugins = _run->Services.TryResolve<ProviderFactory>())
        co_await plugins->Drain(SecondsToSendTheRest);
    _run.reset();
}

Task<> ReloaderManager::Restart() {
    co_await Stop();
    co_await MainLoop().NextFrame();
    _starting = Start();
}

void ReloaderManager::Reload() {
    if (!_reloading || _reloading.Done()) _reloading = Restart();
}

Task<> ReloaderManager::Quit() {
    _reloading = Stop();
    co_await _reloading.Result();
}

} // namespace Quarvel
