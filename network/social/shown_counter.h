// A counter as the presentation sees it, for a Computed to depend on.
#pragma once

#include "meta/state/counters_state.h"

namespace Quarvel {

/// None while the holder has no such counter.
inline std::optional<std::int64_t> ShownCounter(const Meta::CounterHolder& holder, int counterId) {
    const auto& counter = holder.CounterCollection.GetProperty(counterId).Get();
    return counter ? std::optional(counter->Value.Shown().Get()) : std::nullopt;
}

} // namespace Quarvel
