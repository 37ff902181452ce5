// What passes between the plug-ins and their users.
#pragma once

#include <chrono>
#include <string>

namespace Quarvel {

/// The result of a social sign-in.
struct SocialUserData {
    std::string Id;
    std::string AuthToken;
};

/// A notification that this device shows at a later time.
struct NotificationData {
    using Time = std::chrono::sys_time<std::chrono::milliseconds>;

    std::string Id;
    std::string Header;
    std::string Message;
    std::string ShortDescription;
    std::string DeeplinkId;
    Time ShowTime = Time::min();

    void SetShowTimeMilliseconds(std::int64_t sinceEpoch) {
        ShowTime = Time(std::chrono::milliseconds(sinceEpoch));
    }
    void SetShowTimeDelay(std::int64_t seconds) {
        auto now = std::chrono::time_point_cast<Time::duration>(std::chrono::system_clock::now());
        ShowTime = now + std::chrono::seconds(seconds);
    }
    /// "at TIME Header: ... Message: ...", for the log.
    std::string ToString() const;
};

} // namespace Quarvel
