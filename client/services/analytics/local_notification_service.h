// Schedules each notification of the design anew whenever its condition becomes true, and tells analytics
// what has become of earlier ones.
#pragma once

#include "foundation/analytics/analytic_tracker.h"
#include "foundation/plugins/providers.h"

namespace Quarvel {

class ILocalizationService;
class ProviderFactory;
struct ServicesSettings;
namespace Meta {
class ClientMetaFacade;
class LogicObserverCreator;
} // namespace Meta

class LocalNotificationService final : public IAnalyticTracker {
public:
    LocalNotificationService(const Meta::ClientMetaFacade& facade,
                             const Meta::LogicObserverCreator& reactiveLogic,
                             const ILocalizationService& localization, const ServicesSettings& settings);

    /// Ends when the player has decided on the permission. It is disposed before the factory goes.
    Engine::Task<> Init(ProviderFactory& providerFactory);
    void Dispose();

    void ForceScheduleNotification(int id, std::int64_t timeSecondsOffset);
    Values TrackValues() override;

private:
    void ReportDelivered();

    const Meta::ClientMetaFacade& _facade;
    const Meta::LogicObserverCreator& _reactiveLogic;
    const ILocalizationService& _localization;
    int _titlePrefix, _textPrefix;
    INotificationProvider* _provider = nullptr;
    bool _areNotificationsPermitted = false;
    double _nextPermissionUpdate = 0;
    Engine::DisposableList _disposables;
};

} // namespace Quarvel
