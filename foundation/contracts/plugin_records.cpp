/*
 * Formats a notification for the log, with its show time in local time and whole seconds, and
 * anything before 1970 shown as the epoch.
 */
#include "foundation/contracts/plugin_records.h"

#include <algorithm>

#include <fmt/chrono.h>

namespace Quarvel {

std::string NotificationData::ToString() const {
    std::time_t seconds = std::chrono::floor<std::chrono::seconds>(ShowTime).time_since_epoch().count();
    std::tm time = fmt::localtime(std::max<std::time_t>(seconds, 0));
    return fmt::format("at {0:%F %T} Header: {1} Message: {2}", time, Header, Message);
}

} // namespace Quarvel
