// Small means of following the shown state, which all models use.
#pragma once

#include "meta/state/counters_state.h"
#include "network/social/shown_counter.h"

namespace Quarvel {

/// Subscribes to a derived value that nobody else needs.
template<class Compute, class Handler>
[[nodiscard]] Engine::Subscription Following(Compute compute, Handler handler) {
    struct Kept {
        explicit Kept(Compute compute) : Value(std::move(compute)) {}
        Engine::Computed<std::invoke_result_t<Compute>> Value;
        Engine::Subscription Subscription;
    };
    auto kept = std::make_shared<Kept>(std::move(compute));
    kept->Subscription = kept->Value.Subscribe(std::move(handler));
    return Engine::OnRelease([kept] { kept->Subscription = {}; });
}

/// Calls `handler` now, and whenever something that `read` has read changes.
[[nodiscard]] inline Engine::Subscription OnAnyChange(std::function<void()> read,
                                                      std::function<void()> handler) {
    struct NeverEqual {};
    return Following([read = std::move(read)] { return read(), NeverEqual(); },
                     [handler = std::move(handler)](NeverEqual) { handler(); });
}

} // namespace Quarvel
