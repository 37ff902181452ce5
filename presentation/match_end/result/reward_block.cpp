/*
 * Waits, counts a number and moves a bar, each in a race with the player's skip. Whichever comes
 * first ends the wait.
 */
#include "presentation/match_end/result/reward_block.h"

#include "client/view_components/bars/progress_bar_component.h"
#include "engine/time/frame_loop.h"

namespace Quarvel::Skippable {

using namespace Engine;

Task<> Wait(double seconds, SkipSignal skip) {
    if (skip.Done()) co_return;
    Task<size_t> first = WhenAny(MainLoop().After(seconds), skip);
    co_await first;
}

Task<> Count(Ref<LocaleComponent> label, int from, int to, float seconds, SkipSignal skip) {
    if (!skip.Done()) {
        Tween counting = Tween::Number(float(from), float(to), {.Seconds = seconds},
                                       [label](float value) { TrySet(label, std::lround(value)); });
        Task<size_t> first = WhenAny(counting.Ended(), skip);
        co_await first;
    }
    // After a skip the label still shows a number on the way, or the old one if no counting began.
    TrySet(label, to);
}

Task<> AnimateToNext(Ref<ProgressBarComponent> bar, SkipSignal skip) {
    Task<size_t> first = WhenAny(bar->AnimateToNext(), skip);
    co_await first;
    // The bar may have gone during the wait, so it is checked before it is touched.
    if (bar && skip.Done()) bar->SkipAnimation();
}

} // namespace Quarvel::Skippable
