// Escape closes what was opened last.
#pragma once

#include "engine/core/event.h"

namespace Quarvel {

/// For what lies over a window: while it is kept, Escape calls this, and neither the window nor what was
/// opened earlier hears of the key.
[[nodiscard]] Engine::Subscription TakeEscape(std::function<void()> close);

} // namespace Quarvel
