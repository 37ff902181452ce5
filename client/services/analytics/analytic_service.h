// The client's analytics: makes each event a flat map under the authored names, adds what the trackers and
// the player's counters know, and hands it to the plug-ins. It also sends the numbered events of the first
// minutes.
#pragma once

#include <list>

#include "design_data/storage/analytic_storage.h"
#include "foundation/analytics/analytic_tracker.h"
#include "foundation/plugins/providers.h"

namespace Quarvel {

class ILocalStorageProvider;
class ProviderFactory;
namespace Meta {
class ClientMetaFacade;
}

class AnalyticService final : public IAnalyticSystem {
public:
    /// All that it is given outlives it.
    AnalyticService(Meta::ClientMetaFacade& facade, ILocalStorageProvider& storage,
                    const ScriptableAnalyticStorage& analytic, std::map<int, std::string> techNames);
    /// Over the packaged records and names.
    AnalyticService(Meta::ClientMetaFacade& facade, ILocalStorageProvider& storage);

    /// From now on it gets all events, those that have waited first. It is disposed before the factory goes.
    void Init(const ProviderFactory& providerFactory);
    void Dispose();

    /// For as long as the result is kept. Of two trackers of one parameter the later one counts.
    [[nodiscard]] Engine::Subscription RegisterTracker(IAnalyticTracker& tracker);
    /// Whether this match is to send its own statistics. The delay between them is given either way.
    bool TryNeedSendMatch(double& delay) const;

    /// What goes wrong is reported, and the event is dropped.
    void SendEvent(const AnalyticEvent& event) override;

private:
    using Trackers = std::list<IAnalyticTracker::Values>;

    Engine::Task<> SendFirstTimeStats();
    void OnCommand();
    AnalyticValues Flatten(const AnalyticEvent& event, const AnalyticEventData& data) const;
    void SetUserProperties(IAnalyticProvider& provider) const;
    /// Nothing when no tracker has the parameter.
    std::optional<AnalyticObject> Track(AnalyticStaticParam param) const;
    double Calculate(const AnalyticCounterData& formula) const;
    std::string TechName(int id) const;
    std::string JsonForm(const AnalyticObject& value) const;

    Meta::ClientMetaFacade& _context;
    ILocalStorageProvider& _localStorage;
    const ScriptableAnalyticStorage& _storage;
    std::map<int, std::string> _techNames;
    ScriptableAnalyticStorage::Counters _counterParams, _formulaParams;
    std::shared_ptr<Trackers> _trackers = std::make_shared<Trackers>(); ///< the latest first
    Engine::OrderedMap<PluginType, IAnalyticProvider*> _systems;
    Engine::DisposableList _subscriptions;
    Engine::Task<> _firstTimeStats;
};

} // namespace Quarvel
