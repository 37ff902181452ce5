/*
 * Decides from the present state of the game whether something may open unasked, and lets a task
 * wait until it may. The tests shared by both kinds of interruption come first, then the stricter
 * ones for a window.
 */
#include "presentation/lobby/navigation/free_moment.h"

#include "client/gui/gui_service.h"
#include "client/gui/transition_service.h"
#include "client/gui/tutorial_service.h"
#include "engine/time/frame_loop.h"
#include "network/match/match_service.h"

namespace Quarvel {

bool MayOpenByItself(const DependencyManager& services, Interruption what) {
    const auto* transitions = services.TryResolve<TransitionService>();
    const Whereabouts where = transitions ? transitions->Where().Peek() : Whereabouts();
    if (!where.HasArrived || where.IsTalking) return false;
    if (!services.Resolve<TutorialService>().FreePlay().Peek()) return false;

    const WindowLogic& windows = services.Resolve<GuiService>().Logic();
    if (windows.GetCountWindows({WindowType::Dialog, WindowType::Debug, WindowType::Loader}) > 0)
        return false;
    const auto& screen = windows.CurrentScreen().Peek();
    MatchmakingState match = services.Resolve<MatchService>().State().Peek();
    // Matchmaking that is neither idle nor at Found still lets a notice through, but holds back a
    // window.
    if (what == Interruption::Notice)
        return match != MatchmakingState::Found && !(screen && screen->Context().NoShowCurrency); // a box
    return where.IsOnDeck() && !screen && !windows.Blocked() && match == MatchmakingState::Idle;
}

Engine::Task<> WaitForFreeMoment(const DependencyManager& services, Interruption what) {
    // Asks before it waits, so a moment that is already free costs no frame.
    while (!MayOpenByItself(services, what))
        co_await Engine::MainLoop().NextFrame();
}

} // namespace Quarvel
