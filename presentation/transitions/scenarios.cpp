/*
 * Coroutines that lead out of the lobby's usual course: one waits, gets a provider and enters its
 * match, one calls back at once, and one waits for a dialog's answer.
 */
#include "presentation/transitions/scenarios.h"

#include "client/gui/gui_service.h"
#include "engine/time/frame_loop.h"
#include "meta/logic/client_meta_facade.h"
#include "network/match/match_service.h"
#include "presentation/lobby/account/switch_profile_dialog.h"
#include "presentation/transitions/initializers.h"

namespace Quarvel {

Engine::Task<bool> MatchmakingScenario(DependencyManager& services, std::shared_ptr<bool> hasLeft) {
    auto& matches = services.Resolve<MatchService>();
    double delay =
        services.Resolve<Meta::ClientMetaFacade>().Static().MatchStatic.Match->BeforeMatchStartDelay;
    // Cuts the design's delay to whole milliseconds: 2.7189 becomes 2.718.
    co_await Engine::MainLoop().AfterRealTime(std::trunc(delay * 1000) / 1000);
    // Either may have changed during the delay, so both are read only now.
    if (*hasLeft || matches.State().Peek() == MatchmakingState::Idle) co_return false;
    Engine::Signal<IMatchMetaProvider*> found = matches.StartMatch();
    IMatchMetaProvider* provider = co_await found;
    // Tests and sets in one step, as two scenarios with the same flag may both be past the check
    // above: the first gets false and enters, the second gets true and stops.
    if (std::exchange(*hasLeft, true)) co_return false;
    Engine::Signal<> entering =
        services.Resolve<TransitionService>().InitializeAsync(std::make_shared<MatchInitializer>(*provider));
    co_await entering.End();
    co_return true;
}

Engine::Task<> GameReloadScenario(DependencyManager&, std::function<void()> reload) {
    co_return reload();
}

Engine::Task<bool> SwitchProfileScenario(DependencyManager& services, const Meta::OtherState& other,
                                         Protocol::JsonSocialPlatform platform) {
    auto& gui = services.Resolve<GuiService>();
    auto dialog = gui.Get<SwitchProfileDialogModel>();
    // Without a dialog nobody can choose, and this device's account stays.
    if (!dialog) co_return true;
    dialog.Model().Init(other, platform);
    Engine::Task<> choosing = gui.WaitWindowCloseFinish(dialog);
    co_await choosing;
    co_return dialog.Model().IsLocal;
}

} // namespace Quarvel
