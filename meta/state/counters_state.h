// The numbers that rules keep: the player's own counters, pools and limits, and those of an entity.
#pragma once

#include "meta/engine/state_list.h"
#include "meta/engine/state_map.h"
#include "meta/engine/state_value.h"

namespace Quarvel::Meta {

struct CounterState : StateRecord {
    StateValue<std::int64_t> Value;
    STATE_FIELDS(CounterState, Value);
};

struct CounterPoolData : StateRecord {
    StateList<std::int64_t> Values;
    STATE_FIELDS(CounterPoolData, Values);
};

struct LimitState : StateRecord {
    StateValue<int> UsedValue;
    StateValue<std::optional<int>> LastRefillTimestamp; // none while nothing is used
    STATE_FIELDS(LimitState, UsedValue, LastRefillTimestamp);
};

/// Both by the id of the design's counter.
struct CounterHolder : StateRecord {
    StateMap<CounterState> CounterCollection;
    StateMap<CounterPoolData> CounterPoolCollection;

    /// 0 when there is none, whatever the design's default.
    std::int64_t CounterOrZero(int counterId) const {
        const CounterState* counter = CounterCollection.Find(counterId);
        return counter ? counter->Value.Get() : 0;
    }
};

struct CountersState : CounterHolder {
    StateMap<LimitState> LimitCollection;
    STATE_FIELDS(CountersState, CounterCollection, CounterPoolCollection, LimitCollection);
};

/// The player's entry for an entity of the design. In the document these members come after the entry's own.
struct EntityData : CounterHolder {
    int Id = 0; // stays 0 in heroes and currencies, which are known by their keys
};

// Compiled once, in state_maps.cpp.
extern template class StateMap<int>;
extern template class StateMap<CounterState>;
extern template class StateMap<CounterPoolData>;
extern template class StateMap<LimitState>;

/// A new entry, for a map to store.
template<class T>
std::shared_ptr<T> CreateEntry(int id) {
    auto entry = std::make_shared<T>();
    entry->Id = id;
    return entry;
}

/// The entry under its own id. A missing one is first stored.
template<class T>
T& EnsureEntry(StateMap<T>& entries, int id) {
    if (!entries.ContainsKey(id)) entries.Set(id, CreateEntry<T>(id));
    return entries.At(id);
}

} // namespace Quarvel::Meta
