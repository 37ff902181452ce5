/*
 * Turns game events into flat lists of named values and hands them to the analytics providers.
 * After Init, each applied command makes the service send the current events of the mechanics, and
 * AnalyticHandler is given the service as its system. For an event, SendEvent finds its record,
 * Flatten gathers the values, and the chosen providers get user properties and then the event.
 * Values that aren't in the event come from counters, formulas and a shared list of trackers,
 * where the one registered last is asked first. Apart from this, a task sends a numbered series of
 * first-time events.
 */
#include "client/services/analytics/analytic_service.h"

#include "design_data/storage/scriptable_storage.h"
#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "foundation/plugins/provider_factory.h"
#include "foundation/storage/local_storage_provider.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

namespace {

struct FirstTimeData {
    int Index = 0;
    FIELDS(FirstTimeData, Index);
};

/// The first value of a name that isn't none stays.
void AddValue(const std::string& name, AnalyticObject value, AnalyticValues& values) {
    // The lookup adds the name even when the value is none, and a later value can still fill it.
    if (!values[name].Value) values[name] = std::move(value);
}

int IdIn(const AnalyticObject& value) {
    if (const int* id = value.As<int>()) return *id;
    throw std::invalid_argument(ToText(value) + " is no entity's id");
}

} // namespace

AnalyticService::AnalyticService(Meta::ClientMetaFacade& facade, ILocalStorageProvider& storage,
                                 const ScriptableAnalyticStorage& analytic,
                                 std::map<int, std::string> techNames)
    : _context(facade), _localStorage(storage), _storage(analytic), _techNames(std::move(techNames)),
      _counterParams(analytic.GetCounterParams()), _formulaParams(analytic.GetFormulaParams()) {
    // Registered before any other tracker, so those that come later take precedence over it.
    _subscriptions += RegisterTracker(facade.Mechanics().GetTracker());
    _firstTimeStats = SendFirstTimeStats();
}

AnalyticService::AnalyticService(Meta::ClientMetaFacade& facade, ILocalStorageProvider& storage)
    : AnalyticService(facade, storage, ScriptableStorage::Load().Analytic(),
                      Packaged::Catalog().Content.AllTechNames()) {}

void AnalyticService::Init(const ProviderFactory& providerFactory) {
    // Filled before the first OnCommand, since SendEvent walks this list to find its receivers.
    // Providers that also track values are registered before that for the same reason.
    _systems = providerFactory.Create<IAnalyticProvider>();
    for (auto [plugin, provider] : _systems) {
        if (auto* tracker = dynamic_cast<IAnalyticTracker*>(provider))
            _subscriptions += RegisterTracker(*tracker);
    }
    _subscriptions += _context.ApplyCommand.Subscribe([this] { OnCommand(); });
    // Sends the events that are already current, without waiting for the next command.
    OnCommand();
    _subscriptions += AnalyticHandler::SetAnalyticSystem(*this);
}

void AnalyticService::Dispose() {
    _firstTimeStats.Drop();
    _subscriptions.Dispose();
    _systems.clear();
}

Engine::Task<> AnalyticService::SendFirstTimeStats() {
    const auto& settings = *_context.Static().AnalyticStatic.Settings;
    double delay = _context.Mechanics().Calculate(settings.FirstTimeDelay);
    int maxIndex = _context.Mechanics().CalculateInt(settings.FirstTimeMaxIndex);
    // Without stored data the index starts at 0, so the first event sent carries 1.
    FirstTimeData data = _localStorage.LoadData<FirstTimeData>("data").value_or(FirstTimeData());
    if (data.Index >= maxIndex) co_return;
    while (data.Index <= maxIndex) {
        data.Index++;
        // Saved before the sending, so a restart during the wait goes on with the next index. If 2
        // was the last one sent, 3 follows and 2 isn't repeated.
        _localStorage.SaveData(data, "data");
        AnalyticHandler::Send(AnalyticEvent(AnalyticEventType::FirstTimeStats)
                                  .AddParam(AnalyticDynamicParamInt::Index, data.Index));
        co_await Engine::MainLoop().AfterRealTime(delay);
    }
}

void AnalyticService::OnCommand() {
    for (const AnalyticEvent& event : _context.Mechanics().GetCurrentEvents())
        SendEvent(event);
}

Engine::Subscription AnalyticService::RegisterTracker(IAnalyticTracker& tracker) {
    // The getters are asked for once, here, but run at each Track, so they must stay callable
    // until the subscription is released.
    _trackers->push_front(tracker.TrackValues());
    // Captures the list instead of the service, so the release doesn't need the service. The
    // iterator has to stay valid while other trackers come and go.
    return Engine::OnRelease([trackers = _trackers, own = _trackers->begin()] { trackers->erase(own); });
}

// The delay is filled in even when the answer is false.
bool AnalyticService::TryNeedSendMatch(double& delay) const {
    const auto& settings = *_context.Static().AnalyticStatic.Settings;
    bool isNeeded = _context.Mechanics().Check(settings.NeedSendMatch);
    delay = _context.Mechanics().Calculate(settings.SendMatchDelay);
    return isNeeded;
}

void AnalyticService::SendEvent(const AnalyticEvent& event) {
    // A throw is logged and costs just this event, so OnCommand goes on with the next one. Flatten
    // runs before the providers are reached, so bad values stop the event before it is sent to one
    // of them.
    try {
        const AnalyticEventData* data = _storage.GetData(event.Type);
        if (!data) throw std::out_of_range("There is no record of the event " + Engine::EnumText(event.Type));
        AnalyticValues values = Flatten(event, *data);
        const auto& receivers = data->IsCustom ? data->CustomPlugins : _storage.DefaultAnalyticPlugins;
        for (auto [plugin, provider] : _systems) {
            if (std::ranges::count(receivers, plugin) == 0) continue;
            // Set ahead of the event, so that the provider has the current properties when it
            // arrives.
            SetUserProperties(*provider);
            provider->SendEvent(data->Id, values);
        }
    } catch (const std::exception& exception) {
        ClientHandlerUtility::Error(exception, ClientLogType::AnalyticService);
    }
}

AnalyticValues AnalyticService::Flatten(const AnalyticEvent& event, const AnalyticEventData& data) const {
    // A copy, because the entity and the joined sources are appended below and the event is to
    // stay as it was.
    AnalyticEvent::Params params = *event.Lists;
    // Appended last, so an EntityId that the event already names is met first and wins.
    if (event.Entity) params.ParamsEntity.emplace_back(AnalyticDynamicParamEntity::EntityId, event.Entity.Id);
    std::vector<std::string> sources;
    // Whole numbers are taken as ids and named. With 12 named "sword", the sources 12 and "shop"
    // become "sword_shop"; without sources no parameter is added.
    for (const AnalyticObject& source : params.SourcesConcat)
        sources.push_back(source.As<int>() ? TechName(IdIn(source)) : ToText(source));
    if (std::string joined = fmt::format("{0}", fmt::join(sources, "_")); !joined.empty())
        params.ParamsObject.emplace_back(AnalyticDynamicParamObject::SourceConcat, joined);

    // The order of the blocks below decides who wins when two records share an EventId: counters,
    // formulas, the event's own parameters, then tracked ones.
    AnalyticValues values;
    for (const auto& [id, isEntity] : data.AddedCounters) {
        if (!_counterParams.contains(id)) continue;
        // A counter marked as an entity's is read for the event's entity, the others for a default
        // IndexEntity.
        std::int64_t value = _context.Mechanics().GetValue(isEntity ? event.Entity : IndexEntity(), id);
        AddValue(_counterParams.at(id).EventId, value, values);
    }
    for (const auto& [id, unused] : data.AddedFormula) {
        if (_formulaParams.contains(id))
            AddValue(_formulaParams.at(id).EventId, Calculate(_formulaParams.at(id)), values);
    }
    auto addPlain = [&](const auto& list, const auto& records) {
        for (const auto& [key, value] : list)
            AddValue(_storage.Get(records, key).EventId, value, values);
    };
    addPlain(params.ParamsBool, _storage.BoolParams);
    addPlain(params.ParamsFloat, _storage.FloatParams);
    addPlain(params.ParamsInt, _storage.IntParams);
    for (const auto& [key, object] : params.ParamsObject) {
        AnalyticParamData record = _storage.Get(_storage.ObjectParams, key);
        AnalyticObject value = WithEnumAsName(object);
        // A none stays none instead of becoming JSON text, so that a later value can still take
        // its name.
        AddValue(record.EventId, record.IsJson && value.Value ? JsonForm(value) : value, values);
    }
    for (const auto& [key, id] : params.ParamsEntity)
        AddValue(_storage.Get(_storage.EntityParams, key).EventId, TechName(id), values);
    for (AnalyticStaticParam param : data.AddedParams) {
        std::optional<AnalyticObject> value = Track(param);
        // A parameter that no tracker knows is left out entirely, not even added as none.
        if (!value) continue;
        AnalyticParamData record = _storage.Get(_storage.StaticParams, param);
        AddValue(record.EventId, record.IsJson ? JsonForm(*value) : *value, values);
    }
    return values;
}

void AnalyticService::SetUserProperties(IAnalyticProvider& provider) const {
    for (AnalyticStaticParam param : _storage.DefaultStaticParams) {
        if (auto value = Track(param))
            provider.SetUserProperty(_storage.Get(_storage.StaticParams, param).EventId, *value);
    }
    // Takes counters and formula results alike, whatever their number type. IsBool is tested first
    // and wins over IsTechName.
    auto set = [&](const AnalyticCounterData& record, auto number) {
        AnalyticObject value = number;
        if (record.IsBool) {
            value = number != 0;
        } else if (record.IsTechName) {
            // The range is checked before the cast, since converting a floating-point value that
            // doesn't fit an int is undefined. 2147483648 equals 0x1p31, so it fails the test and
            // is sent as digits, as an unknown id is.
            auto name =
                std::abs(number) < 0x1p31 ? _techNames.find(static_cast<int>(number)) : _techNames.end();
            value = name != _techNames.end() ? name->second : fmt::to_string(number);
        }
        provider.SetUserProperty(record.EventId, value);
    };
    for (int id : _storage.DefaultCounters)
        if (_counterParams.contains(id)) set(_counterParams.at(id), _context.Mechanics().GetValue(id));
    for (int id : _storage.DefaultFormulas)
        if (_formulaParams.contains(id)) set(_formulaParams.at(id), Calculate(_formulaParams.at(id)));
}

std::optional<AnalyticObject> AnalyticService::Track(AnalyticStaticParam param) const {
    for (const IAnalyticTracker::Values& getters : *_trackers) {
        if (!getters.contains(param)) continue;
        // The first tracker that has the parameter decides, even if its getter gives none; the
        // rest aren't asked.
        AnalyticObject value = getters.at(param)();
        // A parameter marked as a tech name must hold an int, or IdIn throws and SendEvent gives
        // up the event.
        return _storage.Get(_storage.StaticParams, param).IsTechName ? TechName(IdIn(value)) : value;
    }
    return std::nullopt;
}

// The record supplies the id and the static settings the formula itself, so both must know it:
// at() throws for an id that the settings lack.
double AnalyticService::Calculate(const AnalyticCounterData& formula) const {
    return _context.Mechanics().Calculate(
        _context.Static().AnalyticStatic.Settings->FormulaParams.at(formula.Id).Value, {});
}

// An id without a name is given as its digits, so 12 becomes "12".
std::string AnalyticService::TechName(int id) const {
    auto name = _techNames.find(id);
    return name == _techNames.end() ? std::to_string(id) : name->second;
}

std::string AnalyticService::JsonForm(const AnalyticObject& value) const {
    const auto* heroes = value.As<HeroDataCollection>();
    if (!heroes) return ToJson(value);
    // Copied because InitNames changes the collection, while the value passed in is const.
    HeroDataCollection named = *heroes;
    named.InitNames(_techNames);
    return ToJson(named);
}

} // namespace Quarvel
