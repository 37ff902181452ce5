/*
 * Looks up the authored analytics records by event type, counter or formula, and gives a parameter
 * without an outside name one made from its code name.
 */
#include "design_data/storage/analytic_storage.h"

namespace Quarvel {

REGISTER_CONTENT(ScriptableAnalyticStorage);

// The first event of the type wins. The pointer leads into Events, so it doesn't outlast a change
// to that vector.
const AnalyticEventData* ScriptableAnalyticStorage::GetData(AnalyticEventType type) const {
    auto found = std::ranges::find(Events, type, &AnalyticEventData::Type);
    return found == Events.end() ? nullptr : &*found;
}

auto ScriptableAnalyticStorage::GetCounterParams() const -> Counters {
    Counters counters;
    // Of records with the same id, the last one stays.
    for (const AnalyticCounterData& counter : CounterParams)
        counters[counter.Id] = counter;
    return counters;
}

auto ScriptableAnalyticStorage::GetFormulaParams() const -> Counters {
    Counters formulas;
    for (const AnalyticCounterData& formula : FormulaParams)
        formulas[formula.ParamId] = formula;
    return formulas;
}

AnalyticParamData ScriptableAnalyticStorage::Named(const AnalyticParamData* record,
                                                   const std::string& codeId) {
    if (!record) throw std::out_of_range("There is no record of the analytics parameter " + codeId);
    AnalyticParamData named = *record;
    // Only the copy gets the name; the stored record keeps its empty EventId.
    if (named.EventId.empty()) named.EventId = Engine::SnakeCase(codeId);
    return named;
}

} // namespace Quarvel
