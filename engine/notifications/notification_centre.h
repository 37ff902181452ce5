// Where the system shows notifications, outside the program's window.
#pragma once

#include <memory>
#include <optional>
#include <string>

namespace Engine {

class INotificationCentre {
public:
    enum class Permission { NotRequested, Pending, Allowed, Denied };

    /// What the user knows the notifications by.
    struct Channel {
        std::string Id;
        std::string Name;
        std::string Description;
    };
    struct Notification {
        int Id = 0;
        std::string Title;
        std::string Text;
        std::string IntentData;
    };

    virtual ~INotificationCentre() = default;
    virtual Permission GetPermission() = 0;
    virtual void RequestPermission() = 0;
    /// In place of the one with the same id. False when the system can't be reached.
    virtual bool Show(const Channel& channel, const Notification& notification) = 0;
    virtual void Close(int id) = 0;
    /// The one that the program was started from.
    virtual std::optional<Notification> StartedFrom() = 0;
};

/// The desktop's, over the session's message bus; without a bus the permission is denied. A click on a
/// notification starts no program there.
std::unique_ptr<INotificationCentre> MakeDesktopNotificationCentre();

} // namespace Engine
