/*
 * Schedules the design's local notifications as conditions of the game logic come true, and
 * reports to analytics. Init gets the provider from the factory, waits for the permission request,
 * reports delivered notifications and then subscribes to one condition for each authored
 * notification. When a condition turns true, the delay is calculated and the old notification is
 * replaced by a new one. The provider pointer is shared by all of this and is null before Init and
 * after Dispose.
 */
#include "client/services/analytics/local_notification_service.h"

#include "client/services/locale/localization_service.h"
#include "engine/core/parse_number.h"
#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "foundation/plugins/provider_factory.h"
#include "foundation/settings/services_settings.h"
#include "meta/logic/logic_observer_creator.h"

namespace Quarvel {

static void ReportNotificationError(std::string text) {
    ClientHandlerUtility::Error(std::move(text), ClientLogType::NotificationService);
}

LocalNotificationService::LocalNotificationService(const Meta::ClientMetaFacade& facade,
                                                   const Meta::LogicObserverCreator& reactiveLogic,
                                                   const ILocalizationService& localization,
                                                   const ServicesSettings& settings)
    : _facade(facade), _reactiveLogic(reactiveLogic), _localization(localization),
      _titlePrefix(settings.TitleLocaleType), _textPrefix(settings.TextLocaleType) {}

Engine::Task<> LocalNotificationService::Init(ProviderFactory& providerFactory) {
    _provider = &providerFactory.CreateSingle<INotificationProvider>();
    co_await _provider->RequestPermissions();
    // Dispose may run while the permission request is awaited. It clears the provider, and going
    // on from here would use the null pointer and add subscriptions that Dispose has already
    // passed.
    if (!_provider) co_return;
    ReportDelivered();
    for (const auto& entry : _facade.Static().NotificationStatic.LocalNotificationsCollection) {
        auto condition = _reactiveLogic.GetReactiveCondition(entry.second.MustBeRescheduled);
        // The handler keeps a reference to the entry, so the static collection must not move or
        // lose entries while the subscription lives.
        _disposables += condition->Subscribe([this, &entry](bool isDue) {
            if (!isDue) return;
            // Calculated anew at each firing, so the delay fits the state at that moment and not
            // the one at Init.
            int seconds = _facade.Mechanics().CalculateInt(entry.second.CalculatePostingTimeOffset);
            ForceScheduleNotification(entry.first, seconds);
        });
        _disposables += condition;
    }
}

void LocalNotificationService::Dispose() {
    // The subscriptions go before the provider, so that no condition asks for scheduling once the
    // pointer is null.
    _disposables.Dispose();
    _provider = nullptr;
}

void LocalNotificationService::ReportDelivered() {
    std::vector<int> ids;
    for (const auto& [id, notification] : _facade.Static().NotificationStatic.LocalNotificationsCollection)
        ids.push_back(id);
    for (const auto& [text, status] : _provider->GetDeliveredNotifications(ids)) {
        // The plug-in knows notifications by text. ForceScheduleNotification writes id 7 as "7",
        // which is read back here as 7, while a text such as "abc" is only reported as an error.
        if (std::optional<int> id = Engine::ParseNumber<int>(text)) {
            AnalyticHandler::Send(AnalyticEvent(AnalyticEventType::Notification)
                                      .AddParam(AnalyticDynamicParamEntity::Type, *id)
                                      .AddParam(AnalyticDynamicParamObject::Status, status));
        } else {
            ReportNotificationError("Notification with invalid ID (" + text + ")");
        }
    }
}

void LocalNotificationService::ForceScheduleNotification(int id, std::int64_t timeSecondsOffset) {
    if (!_facade.Static().NotificationStatic.LocalNotificationsCollection.contains(id))
        return ReportNotificationError(fmt::format("Notification with id = {0} doesn't exist.", id));
    if (!_provider)
        return ReportNotificationError("Notifications can't be scheduled before they are initialised");
    NotificationData data{std::to_string(id), _localization.Get({id, _titlePrefix}, false),
                          _localization.Get({id, _textPrefix}, false)};
    // Cancelling comes before the check of the texts, so an id whose title or text is empty also
    // loses its earlier notification and doesn't keep an outdated one.
    _provider->CancelNotification(data.Id);
    if (data.Header.empty() || data.Message.empty())
        return ReportNotificationError(fmt::format("Notification with id={0} has invalid title or text", id));
    data.SetShowTimeDelay(timeSecondsOffset);
    _provider->ScheduleNotification(data);
}

IAnalyticTracker::Values LocalNotificationService::TrackValues() {
    auto isAllowed = [this] {
        constexpr double UpdatePermissionDelay = 60;
        // The provider is asked at most once in 60 seconds of real time. Asked at 100, it is asked
        // again from 160 on, and a call at 130 gets the stored answer. Without a provider the last
        // answer stands, which is false at first.
        if (double now = Engine::MainLoop().Clock.RealTime; _provider && now >= _nextPermissionUpdate) {
            _nextPermissionUpdate = now + UpdatePermissionDelay;
            _areNotificationsPermitted = _provider->AreNotificationsPermitted();
        }
        return _areNotificationsPermitted;
    };
    // The function holds this service by pointer, so the service must outlive whoever keeps the
    // values.
    return {{AnalyticStaticParam::IsNotificationAllowed, isAllowed}};
}

} // namespace Quarvel
