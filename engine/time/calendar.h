// The date and the time of day. The machine tells them, unless a test has put up a clock of its own.
#pragma once

#include <cstdint>
#include <functional>

#include "engine/core/event.h"

namespace Engine::Calendar {

/// Seconds since 1970, UTC.
std::int64_t Now();
/// Now is what this says, until the subscription is dropped. It is asked on the main thread only.
[[nodiscard]] Subscription Follow(std::function<std::int64_t()> clock);

} // namespace Engine::Calendar
