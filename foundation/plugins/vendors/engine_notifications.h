// Local notifications by the program's own means: the schedule is kept in the preferences, and what falls due
// while the program runs is shown by the system's notification centre.
#pragma once

#include "engine/notifications/notification_centre.h"
#include "engine/preferences/preferences.h"
#include "foundation/plugins/providers.h"
#include "foundation/settings/plugin_settings.h"

namespace Quarvel {

class EngineNotificationProvider final : public INotificationProvider {
public:
    using Settings = RemotePluginSettings::EngineSettings::NotificationSettings;

    /// Without preferences the schedule ends with the program.
    EngineNotificationProvider(const Settings& settings, Engine::INotificationCentre& centre,
                               Engine::Preferences* preferences);

    bool AreNotificationsPermitted() override;
    Engine::Task<> RequestPermissions() override;
    std::optional<std::string> GetIntentForStart() override;
    void GetStatus(const std::function<void(bool)>& callback) override { callback(true); }
    std::optional<std::string> ScheduleNotification(const NotificationData& data) override;
    void CancelAllNotifications() override;
    void CancelNotification(const std::string& id) override;
    Statuses GetDeliveredNotifications(std::span<const int> allNotifications) override;

private:
    struct Scheduled {
        std::string Title, Text, IntentData;
        std::int64_t FireTime = 0; ///< milliseconds since 1970
        bool IsDelivered = false;
        FIELDS(Scheduled, Title, Text, IntentData, FireTime, IsDelivered);
    };

    void ShowDue();
    void Store();

    Engine::INotificationCentre::Channel _channel;
    Engine::INotificationCentre& _centre;
    Engine::Preferences* _preferences;
    std::map<int, Scheduled> _schedule;
    Engine::Subscription _frames;
};

/// For a platform that has no local notifications: it permits none and keeps none.
class EngineIOSNotificationProvider final : public INotificationProvider {
public:
    EngineIOSNotificationProvider() : INotificationProvider(PluginType::Engine) {}

    bool AreNotificationsPermitted() override { return false; }
    Engine::Task<> RequestPermissions() override { co_return; }
    std::optional<std::string> GetIntentForStart() override { return {}; }
    void GetStatus(const std::function<void(bool)>&) override {}
    std::optional<std::string> ScheduleNotification(const NotificationData&) override { return ""; }
    void CancelAllNotifications() override {}
    void CancelNotification(const std::string&) override {}
    Statuses GetDeliveredNotifications(std::span<const int>) override { return {}; }
};

} // namespace Quarvel
