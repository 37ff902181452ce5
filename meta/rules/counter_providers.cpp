// The nodes that test, read and change counters and pools. To them an absent counter is 0, whatever its
// default.
#include <fmt/format.h>

#include "meta/rules/container.h"
#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

namespace {

/// Where a node's counters are: in the state, in a scratch scope, or nowhere (an entity without an entry).
struct Store {
    CounterHolder* Kept = nullptr;
    VariableData* Scratch = nullptr;
};

// At most one of the two pointers is set, and an unknown type sets neither, so callers must be
// ready for both to be null.
Store StoreOf(Container& rules, CounterType type, const ControllersContext& context) {
    switch (type) {
    case CounterType::Global:
        return {.Kept = &*rules.State.CountersState};
    case CounterType::Entity:
        return {.Kept = rules.Entities.TryGetStateData(context.Entity, context.AdditionalStateId)};
    case CounterType::RootControllerData:
        return {.Scratch = &rules.Variable[VariableType::Controller]};
    case CounterType::EntityContext:
        return {.Scratch = &rules.Variable[VariableType::EntityContext]};
    }
    return {};
}

// The id stands in the node or comes from a formula. With any other kind an impact throws instead
// of writing under id 0, while a condition or formula goes on with 0.
template<class Node>
int CounterIdOf(Container& rules, const Node& node, const ControllersContext& context) {
    if (node.EntityIdType == EntityIdType::Static) return node.CounterId;
    if (node.EntityIdType == EntityIdType::Calculate)
        return rules.Formula.CalculateInt(node.CalculateId, context);
    if (std::is_same_v<Node, ImpactNode>) ThrowOutOfRange("EntityIdType");
    return 0;
}

std::int64_t WholeValue(Container& rules, const Box<FormulaNode>& formula,
                        const ControllersContext& context) {
    return Truncate<std::int64_t>(rules.Formula.Calculate(formula, context));
}

bool CounterExists(Container& rules, const ConditionNode& node, const ControllersContext& context) {
    int id = CounterIdOf(rules, node, context);
    auto [kept, scratch] = StoreOf(rules, node.CounterType, context);
    // Presence counts, not the value: a counter that was set to 0 still exists.
    return kept ? kept->CounterCollection.ContainsKey(id)
                : scratch && scratch->CounterCollection.contains(id);
}

bool PoolContains(Container& rules, const ConditionNode& node, const ControllersContext& context) {
    int id = CounterIdOf(rules, node, context);
    std::int64_t value = WholeValue(rules, node.FormulaValue, context);
    // This is only logged; the search goes on with 0 as with any other value.
    if (value == 0)
        rules.Log.Error(fmt::format("In check pool id = {0} value = 0", id), "ConditionCounterPoolProvider");
    auto [kept, scratch] = StoreOf(rules, node.CounterType, context);
    if (!kept) return scratch && scratch->ContainsPoolValue(id, value);

    const CounterPoolData* pool = kept->CounterPoolCollection.Find(id);
    rules.Log.Trace([&] {
        return pool ? fmt::format("Contains value = {0} in pool id = {1} values = [{2}", value, id,
                                  fmt::join(pool->Values.Items(), ", "))
                    : fmt::format("No check contains pool. No counter id = {0}", id);
    });
    return pool && pool->Values.Contains(value);
}

double CounterValue(Container& rules, const FormulaNode& node, const ControllersContext& context) {
    int id = CounterIdOf(rules, node, context);
    // For an unknown type StoreOf gives an empty store, which would read as 0; this makes it an
    // error instead.
    if (node.Type < CounterType::Global || node.Type > CounterType::EntityContext)
        ThrowOutOfRange("CounterType");
    auto [kept, scratch] = StoreOf(rules, node.Type, context);
    // A double holds each whole number exactly only up to 2^53, so larger counters can be rounded
    // here.
    return static_cast<double>(kept ? kept->CounterOrZero(id) : scratch ? scratch->GetCounter(id) : 0);
}

// From a last value of 5 and a value of 3, Set makes 3, Add 8 and Increase 6, which ignores the
// value. Unknown math gives 0.
std::int64_t Changed(std::int64_t last, ImpactCounterMath math, std::int64_t value) {
    switch (math) {
    case ImpactCounterMath::Set:
        return value;
    case ImpactCounterMath::Add:
        return WrappingAdd(last, value);
    case ImpactCounterMath::Increase:
        return WrappingAdd(last, 1);
    }
    return 0;
}

void ChangeCounter(Container& rules, const ImpactNode& node, const ControllersContext& context) {
    // The value comes before the id, and both before the store is looked up. The formulas can draw
    // or run impacts, so another order could change the results or leave a pointer taken too
    // early.
    std::int64_t value = WholeValue(rules, node.Value, context);
    int id = CounterIdOf(rules, node, context);
    auto [kept, scratch] = StoreOf(rules, node.Type, context);
    if (scratch) scratch->CounterCollection[id] = Changed(scratch->GetCounter(id), node.MathType, value);
    if (!kept) return;

    // Ensure creates a missing entry, so even setting 0 makes CounterExists true from then on.
    auto& counter = kept->CounterCollection.Ensure(id).Value;
    // Both values are read before Set. Read afterwards, From would equal To, and AddChange would
    // drop the change. Scratch counters are not reported at all.
    CounterValueChange change{
        .CounterId = id, .From = counter.Get(), .To = Changed(counter.Get(), node.MathType, value)};
    if (node.Type == CounterType::Entity) {
        change.Entity = context.Entity;
        change.AdditionalId = context.AdditionalStateId;
    }
    counter.Set(change.To);
    rules.CounterChanges.AddChange(change);
}

void ChangePool(Container& rules, const ImpactNode& node, const ControllersContext& context) {
    std::int64_t value = WholeValue(rules, node.Value, context);
    int id = CounterIdOf(rules, node, context);
    auto [kept, scratch] = StoreOf(rules, node.Type, context);
    // From here on, a null pool means that scratch is set, and the branches below rely on it.
    if (!kept && !scratch) return;
    // Removing or clearing thus leaves an empty pool in the state where there was none, while in a
    // scratch scope only adding creates one.
    auto* pool = kept ? &kept->CounterPoolCollection.Ensure(id).Values : nullptr;
    switch (node.CounterPoolType) {
    case ImpactCounterPoolType::Add:
        return pool ? pool->Add(value) : scratch->CounterCollectionPool[id].push_back(value);
    case ImpactCounterPoolType::Remove:
        // The cast drops the result of Remove, so that both branches are void, as the return type
        // demands.
        return pool ? void(pool->Remove(value)) : scratch->RemovePoolValue(id, value);
    case ImpactCounterPoolType::Clear:
        return pool ? pool->Clear() : scratch->ClearPoolValue(id);
    }
}

} // namespace

void RegisterCounters(Container& rules) {
    // Each provider takes the container as its first argument; it is bound by reference, so all of
    // them work on the same one.
    auto bound = [&](auto provider) { return std::bind_front(provider, std::ref(rules)); };
    rules.Condition.RegisterProvider(ConditionTemplate::ConditionCounter, bound(CounterExists));
    rules.Condition.RegisterProvider(ConditionTemplate::ConditionCounterPool, bound(PoolContains));
    rules.Formula.RegisterProvider(FormulaTemplate::FormulaCounter, bound(CounterValue));
    rules.Impact.RegisterProvider(ImpactTemplate::ImpactCounter, bound(ChangeCounter));
    rules.Impact.RegisterProvider(ImpactTemplate::ImpactCounterPool, bound(ChangePool));
}

} // namespace Quarvel::Meta
