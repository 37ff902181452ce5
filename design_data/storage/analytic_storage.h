// Which analytics events the client sends, with what, and under which names: content/Data/Analytics.json.
#pragma once

#include "design_data/storage/content_names.h"
#include "engine/scenes/assets.h"
#include "foundation/analytics/analytic_names.h"
#include "foundation/contracts/plugin_types.h"

namespace Quarvel {

struct AnalyticEventData {
    struct Counter {
        NamedId CounterId;     ///< of a formula: its ParamId
        bool IsEntity = false; ///< the counter of the event's entity, not the player's
        FIELDS(Counter, CounterId, IsEntity);
    };

    AnalyticEventType Type{};
    std::string Id;        ///< its name outside
    bool IsCustom = false; ///< it goes to its own plug-ins in place of the default ones
    std::vector<PluginType> CustomPlugins;
    std::vector<AnalyticStaticParam> AddedParams;
    std::vector<Counter> AddedCounters;
    std::vector<Counter> AddedFormula;
    FIELDS(AnalyticEventData, Type, Id, IsCustom, CustomPlugins, AddedParams, AddedCounters, AddedFormula);
};

struct AnalyticParamData {
    std::string EventId;     ///< its name outside; without one, its own in snake case
    bool IsTechName = false; ///< an entity's id, sent as that entity's name
    bool IsJson = false;
    FIELDS(AnalyticParamData, EventId, IsTechName, IsJson);
};

struct AnalyticCounterData {
    int ParamId = 0; ///< what events call a formula
    NamedId Id;      ///< the counter, or the formula's key in the design's analytics settings
    std::string EventId;
    bool IsTechName = false;
    bool IsBool = false;
    FIELDS(AnalyticCounterData, ParamId, Id, EventId, IsTechName, IsBool);
};

class ScriptableAnalyticStorage : public Engine::Asset {
public:
    template<class Key>
    using Params = std::map<Key, AnalyticParamData>;
    using Counters = std::map<int, AnalyticCounterData>;

    /// Null when there is none.
    const AnalyticEventData* GetData(AnalyticEventType type) const;
    Counters GetCounterParams() const;
    Counters GetFormulaParams() const;

    /// With its name filled in. Throws when there is no record.
    template<class Key>
    static AnalyticParamData Get(const Params<Key>& params, Key key) {
        auto found = params.find(key);
        return Named(found == params.end() ? nullptr : &found->second, Engine::EnumText(key));
    }

    std::vector<AnalyticEventData> Events;
    // What every event tells of the player.
    std::vector<AnalyticStaticParam> DefaultStaticParams;
    std::vector<NamedId> DefaultCounters;
    std::vector<int> DefaultFormulas;
    std::vector<PluginType> DefaultAnalyticPlugins;

    Params<AnalyticDynamicParamBool> BoolParams;
    Params<AnalyticDynamicParamInt> IntParams;
    Params<AnalyticDynamicParamFloat> FloatParams;
    Params<AnalyticDynamicParamObject> ObjectParams;
    Params<AnalyticDynamicParamEntity> EntityParams;
    Params<AnalyticStaticParam> StaticParams;
    std::vector<AnalyticCounterData> CounterParams;
    std::vector<AnalyticCounterData> FormulaParams;

private:
    static AnalyticParamData Named(const AnalyticParamData* record, const std::string& codeId);

    FIELDS(ScriptableAnalyticStorage, Events, DefaultStaticParams, DefaultCounters, DefaultFormulas,
           DefaultAnalyticPlugins, BoolParams, IntParams, FloatParams, ObjectParams, EntityParams,
           StaticParams, CounterParams, FormulaParams);
};

} // namespace Quarvel
