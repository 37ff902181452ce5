/*
 * Takes the client into the lobby or into a match. PrepareLoad switches the service camera on and
 * shows a loading window, which it keeps in _loading; Load then closes what the GUI has open,
 * swaps the scene, and at the end hides that window and switches the camera off, so PrepareLoad
 * has to run first. MetaTimeLogic stops updating in the match's PrepareLoad and goes on in the
 * lobby's Load. What Join sets up for a match is taken down by Release.
 */
#include "presentation/transitions/initializers.h"

#include "client/gui/gui_service.h"
#include "client/gui/scene_service.h"
#include "client/services/analytics/analytic_service.h"
#include "client/services/application/application_service.h"
#include "engine/time/frame_loop.h"
#include "network/match/match_dependency_storage.h"
#include "network/match/match_service.h"
#include "network/match/server_core_facade.h"
#include "network/social/social_service.h"
#include "presentation/lobby/environments.h"
#include "presentation/lobby/loading_screens.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match_end/end_match_system.h"
#include "presentation/match_end/result/match_result_screen.h"
#include "presentation/match_views/hud/hud_keys.h"
#include "presentation/models/meta_time_logic.h"
#include "presentation/transitions/match_end_logic.h"
#include "presentation/transitions/scenarios.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr double MinLobbyLoadingTime = 1; // seconds

void SwitchServiceCamera(const SceneService& scenes, bool isOn) {
    if (scenes.Camera) scenes.Camera->SetActive(isOn);
}

// Throws when no root of the level has the system, since Join can't build its MatchEndLogic
// without one.
EndMatchSystem& EndSceneOf(Scene& level) {
    for (const auto& root : level.Top.Children())
        if (auto* system = root->Find<EndMatchSystem>()) return *system;
    throw std::runtime_error("the level " + level.Name + " has no EndMatchSystem");
}

} // namespace

Task<> LobbyInitializer::PrepareLoad() {
    SwitchServiceCamera(Use<SceneService>(), true);
    Use<TransitionService>().ChangeWhere([](Whereabouts& where) { where.IsTalking = false; });
    auto loading = Use<GuiService>().Get<LoadingViewModel>();
    _loading = loading;
    co_await loading.ShowAsync();
}

Task<> LobbyInitializer::Load() {
    auto& gui = Use<GuiService>();
    auto& scenes = Use<SceneService>();
    // Counted from the start of Load: if all is ready after 0.4 seconds the window stays for
    // another 0.6, and after 3 seconds it isn't held at all.
    double earliestEnd = MainLoop().Clock.RealTime + MinLobbyLoadingTime;
    co_await gui.Logic().CloseAll(false, true);
    // MatchEndLogic::Leave passes its farewell to the match in here, so that it is over before the
    // host and the level go.
    if (_preloadTask) co_await *_preloadTask;
    // A host in this process plays in the level that is about to go, and can't clear up without it.
    if (auto* host = TryUse<ServerCoreFacade>()) {
        Signal<> free = host->TerminateSession();
        co_await free.End();
    }
    Use<SocialService>().Friends().RefreshInfo();
    Signal<Ref<Scene>> loading = scenes.LoadScene(scenes.LobbySceneName());
    Ref<Scene> lobby = co_await loading;
    if (!lobby) co_return;
    // The finished match is waited for before meta time runs again and before the environment gets
    // its result.
    if (_resultContainer) co_await _resultContainer->Meta->WaitFinishMatch();
    Use<MetaTimeLogic>().IsUpdate = true;

    auto environment = gui.Get<LobbyEnvironmentModel>();
    environment.Model().SetMatchResult(_resultContainer.get());
    // One flag is made along with the callback, so repeated calls hand MatchmakingScenario the
    // same hasLeft.
    environment.Model().OnMatchFound = [&services = Services(), hasLeft = std::make_shared<bool>()] {
        services.Resolve<TransitionService>().ExecuteAsync(MatchmakingScenario(services, hasLeft));
    };
    environment.Show();
    while (MainLoop().Clock.RealTime < earliestEnd)
        co_await MainLoop().NextFrame();
    co_await _loading.HideAsync();
    SwitchServiceCamera(scenes, false);
}

Task<> MatchInitializer::PrepareLoad() {
    Use<MetaTimeLogic>().IsUpdate = false;
    SwitchServiceCamera(Use<SceneService>(), true);
    if (_match->StartData().EnableTutorial()) {
        auto loading = Use<GuiService>().Get<LoadingViewModel>();
        _loading = loading;
        co_await loading.ShowAsync();
    } else {
        auto loading = Use<GuiService>().Get<LoadingMatchViewModel>();
        _loading = loading;
        loading.Model().Init(*_match);
        co_await loading.ShowAsync();
    }
}

Task<> MatchInitializer::Load() {
    bool hasEntered = co_await LoadScene();
    if (!hasEntered) co_return;
    if (auto* plain =
            _loading ? dynamic_cast<LoadingViewModel*>(_loading.Get()->WindowModel().get()) : nullptr)
        plain->Clear();
    co_await _loading.HideAsync();
    SwitchServiceCamera(Use<SceneService>(), false);
}

Task<bool> MatchInitializer::LoadScene() {
    auto& gui = Use<GuiService>();
    auto& scenes = Use<SceneService>();
    co_await gui.Logic().CloseAll(false, true);
    Task<MatchAddress> creation = _match->WaitCreateMatch();
    // The end scene is loaded along with the level, because Join looks for an EndMatchSystem among
    // the level's roots.
    Signal<Ref<Scene>> loading =
        scenes.LoadScene(scenes.GetLevelName(_match->StartData().LevelId), "Gui/MatchEnd/EndScene");
    gui.CacheView<MatchResultScreenModel>();
    Ref<Scene> level = co_await loading;

    // A host in this process waits for the level, so without one the match would never be created.
    MatchAddress address;
    if (level) address = co_await creation;
    if (address.Success && level) {
        Task<bool> joining = Join(*level, address);
        co_return co_await joining;
    }
    // Reached without a level, or with an address that failed. In the first case the creation
    // hasn't been awaited, so it is dropped before the match is made to exit.
    creation.Drop();
    co_await _match->WaitForceExitMatch();
    Signal<> lobby = Use<TransitionService>().InitializeAsync(std::make_shared<LobbyInitializer>());
    co_await lobby.End();
    co_return false;
}

Task<bool> MatchInitializer::Join(Scene& level, MatchAddress address) {
    auto& analytics = Use<AnalyticService>();
    EndMatchSystem& endScene = EndSceneOf(level);
    std::shared_ptr<MatchPresentationProcessor> match = Use<MatchDependencyStorage>().CreateMatch(_match);
    _trackers += analytics.RegisterTracker(*match);
    // Goes on by itself while the facade is built. The loop below polls it instead of awaiting it,
    // so that it can also notice a match that has gone.
    Task<bool> binding = match->BindConnection(address.Address, address.Port);

    endScene.Init(match);
    auto endLogic = std::make_shared<MatchEndLogic>(Services(), endScene, match, _match);
    Use<ApplicationService>().FrameAnalyticStartNew();
    MatchFacade& facade = MatchFacade::Create(Services(), level, match, endLogic);
    _level = &facade.Environment;
    _trackers += analytics.RegisterTracker(facade);

    bool isReady = false;
    // isReady is set after CompleteInit, so it stays false if that throws, and the match is then
    // given up like one that couldn't connect.
    Log::Guard([&] {
        facade.CompleteInit();
        isReady = true;
    });
    // Who rejoins may come too late. The server tells him the result, to which the facade leads on; if it has
    // gone, the backend says so.
    const auto& state = Use<MatchService>().State();
    const bool isKnownToBackend = _match->Type() == ConnectType::Server;
    while (isReady && !binding.Done()) {
        co_await MainLoop().NextFrame();
        if (isKnownToBackend && state.Peek() == MatchmakingState::Idle) isReady = false;
    }
    // A result that has come already counts as a successful entry, although StartConnect isn't
    // called.
    if (isReady && match->GetResult()) co_return true;
    if (isReady) isReady = co_await binding;
    if (!isReady) {
        Release();
        endLogic->ForceQuit();
        co_return false;
    }
    match->StartConnect();
    if (double delay = 0; analytics.TryNeedSendMatch(delay))
        match->StartSendAnalytic(static_cast<float>(delay));
    auto environment = Use<GuiService>().Get<MatchEnvironmentModel>();
    // Neither capture keeps the match alive, and both are checked because the callback may outlast
    // it. An open HUD panel takes the request first; the settings open only when there was none to
    // close.
    environment.Model().Init(_match->Type(), [weak = std::weak_ptr(endLogic), top = Ref(&level.Top)] {
        if (top && TryCloseHudPanel(*top)) return;
        if (auto logic = weak.lock()) logic->ShowSettings();
    });
    environment.Show();
    co_return true;
}

Task<> MatchInitializer::Unload() {
    Release();
    co_return;
}

void MatchInitializer::Release() {
    // The exchange empties _level, so a second call, such as Unload after a failed Join, doesn't
    // dispose the facade again. FrameAnalyticStop pairs with the start in Join.
    if (auto level = std::exchange(_level, {})) {
        level->Facade()->Dispose();
        Use<ApplicationService>().FrameAnalyticStop();
    }
    _trackers.Dispose();
}

} // namespace Quarvel
