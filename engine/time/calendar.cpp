/*
 * A single slot holds the substitute clock; while it is empty, Now asks the system clock, and
 * releasing Follow's subscription empties it.
 */
#include "engine/time/calendar.h"

#include <chrono>

namespace Engine::Calendar {

static std::function<std::int64_t()> followed;

std::int64_t Now() {
    using namespace std::chrono;
    return followed ? followed() : duration_cast<seconds>(system_clock::now().time_since_epoch()).count();
}

Subscription Follow(std::function<std::int64_t()> clock) {
    followed = std::move(clock);
    return OnRelease([] { followed = nullptr; });
}

} // namespace Engine::Calendar
