/*
 * Builds the fields of a server component from its type id. Each row holds a function that makes
 * one field, and the constructor calls them in row order and enters every field in two lists.
 */
#include "foundation/contracts/component_table.h"
#include "replication/components/logic_fields.h"

namespace Quarvel {

namespace {

struct Made {
    ISyncField* Output;
    LogicField* Writer;
};

template<class F, bool IsMap, int FixedCount>
Made Make(LogicComponent& owner) {
    using T = typename F::Value;
    using State =
        std::conditional_t<F::Kind == FieldKind::Trigger, TriggerState<T, F::IsPerPlayer>, ValueState<T>>;
    if constexpr (IsMap) {
        auto* map = new LogicMapState<T, State>(owner, CodecOf<F>, FixedCount);
        // One object under both of its bases, converted here where its full type is known.
        return {map, map};
    } else {
        auto* state = new State(owner, CodecOf<F>);
        return {state, state};
    }
}

struct Row {
    Made (*MakeField)(LogicComponent& owner);

    template<class F>
    static constexpr Row Of() {
        return {&Make<typename F::Nature, F::IsMap, F::FixedCount>};
    }
};

} // namespace

LogicComponent::LogicComponent(int typeId, LogicEntity& entity, int index)
    : _entity(entity), _index(index), _output(MakeOutputComponent(typeId)) {
    // The fields receive a component still under construction, so their constructors may only keep
    // the reference.
    for (const Row& row : FieldRows<Row>(typeId)) {
        Made field = row.MakeField(*this);
        _output->Fields.emplace_back(field.Output);
        _fields.push_back(field.Writer);
    }
}

} // namespace Quarvel
