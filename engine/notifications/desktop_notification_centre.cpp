/*
 * Shows notifications through the desktop's D-Bus service, over a private connection that is
 * opened when first needed. Show sends its call without waiting and notes the serial number under
 * which the answer will come. A later Show or Close first reads the answers that have arrived,
 * which turns our ids into the desktop's, and uses those to replace or remove what is on the
 * screen.
 */
#include <map>

#include <dbus/dbus.h>

#include "engine/notifications/notification_centre.h"

namespace Engine {

namespace {

constexpr const char* Service = "org.freedesktop.Notifications";

using Message =
    std::unique_ptr<DBusMessage, decltype([](DBusMessage* message) { dbus_message_unref(message); })>;

// The service's name serves as the interface's name too. The library returns null here only when
// memory runs out.
Message NewCall(const char* method) {
    Message call(dbus_message_new_method_call(Service, "/org/freedesktop/Notifications", Service, method));
    if (!call) throw std::bad_alloc();
    return call;
}

class DesktopNotificationCentre final : public INotificationCentre {
public:
    // A private connection has to be closed before its last reference goes. It may exist without
    // being registered, so only the pointer counts here.
    ~DesktopNotificationCentre() override {
        if (!_bus) return;
        dbus_connection_close(_bus);
        dbus_connection_unref(_bus);
    }

    Permission GetPermission() override { return Connect() ? Permission::Allowed : Permission::Denied; }
    void RequestPermission() override { Connect(); }
    std::optional<Notification> StartedFrom() override { return {}; }

    bool Show(const Channel& channel, const Notification& notification) override {
        if (!Connect()) return false;
        Message call = NewCall("Notify");
        DBusMessageIter arguments, empty;
        dbus_message_iter_init_append(call.get(), &arguments);
        auto addText = [&](const std::string& text) {
            // The library ends the process over a text that isn't UTF-8.
            const char* letters = dbus_validate_utf8(text.c_str(), nullptr) ? text.c_str() : "";
            dbus_message_iter_append_basic(&arguments, DBUS_TYPE_STRING, &letters);
        };
        // 0 asks for a new notification. If id 7 went out as call 12 and the answer was 40, the
        // next Show of 7 passes 40 and takes its place.
        dbus_uint32_t replaced = DesktopId(notification.Id);
        dbus_int32_t defaultDuration = -1;
        addText(channel.Name);
        dbus_message_iter_append_basic(&arguments, DBUS_TYPE_UINT32, &replaced);
        addText("applications-games"); // an icon of every theme
        addText(notification.Title);
        addText(notification.Text);
        // The arguments go by position, so both lists have to be there even though they are empty.
        for (const char* actionsThenHints : {"s", "{sv}"}) {
            dbus_message_iter_open_container(&arguments, DBUS_TYPE_ARRAY, actionsThenHints, &empty);
            dbus_message_iter_close_container(&arguments, &empty);
        }
        dbus_message_iter_append_basic(&arguments, DBUS_TYPE_INT32, &defaultDuration);
        dbus_uint32_t serial = Send(call);
        // Serial 0 means that nothing was sent, so no answer will come to be matched.
        if (serial != 0) _calls[serial] = notification.Id;
        return serial != 0;
    }

    // DesktopId needs a bus, hence the check before it. Forgetting the id lets a later Show with
    // it begin anew.
    void Close(int id) override {
        dbus_uint32_t shown = _bus ? DesktopId(id) : 0;
        if (shown == 0) return;
        Message call = NewCall("CloseNotification");
        dbus_message_append_args(call.get(), DBUS_TYPE_UINT32, &shown, DBUS_TYPE_INVALID);
        Send(call);
        _desktopIds.erase(id);
    }

private:
    /// Tried once. Left to itself, the library would start a bus where there is none.
    bool Connect() {
        const char* address = std::getenv("DBUS_SESSION_BUS_ADDRESS");
        // Without an address the attempt isn't used up. Once made, it is never repeated, even if
        // the connection is lost.
        if (address && !std::exchange(_hasTried, true)) {
            _bus = dbus_connection_open_private(address, nullptr);
            _isRegistered = _bus && dbus_bus_register(_bus, nullptr);
        }
        return _isRegistered && dbus_connection_get_is_connected(_bus);
    }

    /// The call's serial number, or 0.
    dbus_uint32_t Send(const Message& call) {
        // Sending only queues the message, and the flush writes it out. The serial stays 0 when
        // queueing fails.
        dbus_uint32_t serial = 0;
        if (dbus_connection_send(_bus, call.get(), &serial)) dbus_connection_flush(_bus);
        return serial;
    }

    /// The desktop answers each notification with an id of its own. No frame waits for that: the answers are
    /// read when one is needed. 0 when there is none.
    dbus_uint32_t DesktopId(int id) {
        // A timeout of 0 takes what has arrived and doesn't wait for more.
        dbus_connection_read_write(_bus, 0);
        while (Message answer{dbus_connection_pop_message(_bus)}) {
            // Taking the entry out forgets the call even if its answer is an error. Answers to
            // CloseNotification match no entry and are passed over.
            auto call = _calls.extract(dbus_message_get_reply_serial(answer.get()));
            dbus_uint32_t shown = 0;
            if (call &&
                dbus_message_get_args(answer.get(), nullptr, DBUS_TYPE_UINT32, &shown, DBUS_TYPE_INVALID))
                _desktopIds[call.mapped()] = shown;
        }
        return _desktopIds.contains(id) ? _desktopIds[id] : 0;
    }

    DBusConnection* _bus = nullptr;
    bool _hasTried = false, _isRegistered = false;
    // From a sent call's serial to our id, until its answer is read.
    std::map<dbus_uint32_t, int> _calls;
    // From our id to the desktop's.
    std::map<int, dbus_uint32_t> _desktopIds;
};

} // namespace

std::unique_ptr<INotificationCentre> MakeDesktopNotificationCentre() {
    return std::make_unique<DesktopNotificationCentre>();
}

} // namespace Engine
