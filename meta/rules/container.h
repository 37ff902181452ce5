// What every provider, accessor, mechanic and command of one copy of the meta logic works with.
#pragma once

#include "meta/rules/controllers.h"
#include "meta/rules/entity_controller.h"
#include "meta/rules/processors.h"

namespace Quarvel::Meta {

struct Container {
    /// Registers the providers that need no accessor.
    Container(const Design::StaticData& staticData, StateData& state, LogicData& data, Logger& log);
    Container(const Container&) = delete;

    const Design::StaticData& Static;
    StateData& State;
    const LogicData& Data;
    Logger& Log;

    Meta::Budget Budget;
    ConditionController Condition{Log, Budget};
    FormulaController Formula{Log, Budget};
    ImpactController Impact{Log, Budget, Condition};
    EntityController Entities{Static, State};
    TimeController Time{Data, Log};
    RandomController Random{State.TechnicalState, Log};
    VariableController Variable;
    AnalyticController Analytic{Data};
    CounterChangesController CounterChanges;
    std::optional<std::vector<MatchResult::Reward>> CurrentReward; // for rules to come

    const std::string& PlayerId() const { return State.TechnicalState.Id; }
    const ResultData* LastMatchResult() const { return State.LastMatchResult().Get().get(); }
    /// Its entity is the hero whom the item belongs to, if any.
    ControllersContext GetCosmeticsContext(int cosmeticsId) const;
};

// One file each.
void RegisterConditions(Container& rules);
void RegisterFormulas(Container& rules);
void RegisterImpacts(Container& rules);
void RegisterContextChanges(Container& rules);
void RegisterCounters(Container& rules);
void RegisterMatchResult(Container& rules);

} // namespace Quarvel::Meta
