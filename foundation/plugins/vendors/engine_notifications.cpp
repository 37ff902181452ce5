#include "foundation/plugins/vendors/engine_notifications.h"

#include "engine/core/log.h"
#include "engine/core/parse_number.h"
#include "engine/json/json.h"
#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"

namespace Quarvel {

namespace {

using Permission = Engine::INotificationCentre::Permission;
constexpr const char* ScheduleKey = "local_notifications";

constexpr auto IsDue = [](const auto& entry) {
    NotificationData::Time fireTime{std::chrono::milliseconds(entry.second.FireTime)};
    auto now = std::chrono::floor<std::chrono::milliseconds>(std::chrono::system_clock::now());
    return !entry.second.IsDelivered && fireTime <= now;
};

} // namespace

EngineNotificationProvider::EngineNotificationProvider(const Settings& settings,
                                                       Engine::INotificationCentre& centre,
                                                       Engine::Preferences* preferences)
    : INotificationProvider(PluginType::Engine), _channel{settings.NotificationId, settings.NotificationName,
                                                          settings.NotificationDescription},
      _centre(centre), _preferences(preferences),
      _frames(Engine::MainLoop().On(Engine::Phase::Update, [this] { ShowDue(); })) {
    if (auto text = preferences ? preferences->Get(ScheduleKey) : std::nullopt)
        Engine::Log::Guard([&] { _schedule = Engine::Json::Read<decltype(_schedule)>(*text); });
    // What fell due while the program was closed would call back a player who is back.
    std::erase_if(_schedule, IsDue);
}

bool EngineNotificationProvider::AreNotificationsPermitted() {
    return _centre.GetPermission() == Permission::Allowed;
}

Engine::Task<> EngineNotificationProvider::RequestPermissions() {
    _centre.RequestPermission();
    while (_centre.GetPermission() == Permission::Pending)
        co_await Engine::MainLoop().EndOfFrame();
}

std::optional<std::string> EngineNotificationProvider::GetIntentForStart() {
    auto start = _centre.StartedFrom();
    return start ? std::optional(start->IntentData) : std::nullopt;
}

std::optional<std::string> EngineNotificationProvider::ScheduleNotification(const NotificationData& data) {
    std::optional<int> id = Engine::ParseNumber<int>(data.Id);
    if (!id) {
        PluginHandlerUtility::Error("[Notification]: Invalid notification id " + data.Id, Plugin);
        return {};
    }
    PluginHandlerUtility::Info("[Notification]: Schedule notification " + data.ToString(), Plugin);
    _schedule[*id] = {data.Header, data.Message, data.DeeplinkId, data.ShowTime.time_since_epoch().count()};
    Store();
    return data.Id;
}

void EngineNotificationProvider::CancelAllNotifications() {
    for (const auto& [id, notification] : std::exchange(_schedule, {}))
        _centre.Close(id);
    Store();
    PluginHandlerUtility::Info("[Notification]: Cancel local notifications", Plugin);
}

void EngineNotificationProvider::CancelNotification(const std::string& id) {
    std::optional<int> number = Engine::ParseNumber<int>(id);
    if (!number)
        return PluginHandlerUtility::Error("[Notification]: Notification with id =" + id + " doesn't exist",
                                           Plugin);
    _centre.Close(*number);
    if (_schedule.erase(*number)) Store();
    PluginHandlerUtility::Info("[Notification]: Cancel notification id = " + id, Plugin);
}

auto EngineNotificationProvider::GetDeliveredNotifications(std::span<const int> allNotifications)
    -> Statuses {
    Statuses statuses;
    for (int id : allNotifications) {
        if (_schedule.contains(id) && _schedule[id].IsDelivered)
            statuses[std::to_string(id)] = NotificationStatus::Sent;
    }
    if (auto start = _centre.StartedFrom())
        statuses[std::to_string(start->Id)] = NotificationStatus::Accepted;
    return statuses;
}

void EngineNotificationProvider::ShowDue() {
    auto due = std::ranges::find_if(_schedule, IsDue);
    if (due == _schedule.end()) return;
    auto& [id, notification] = *due;
    notification.IsDelivered =
        _centre.Show(_channel, {id, notification.Title, notification.Text, notification.IntentData});
    if (!notification.IsDelivered) _schedule.erase(due);
    Store();
}

void EngineNotificationProvider::Store() {
    if (!_preferences) return;
    _preferences->Set(ScheduleKey, Engine::Json::Write(_schedule));
    _preferences->Flush();
}

} // namespace Quarvel
