// Remembers what a component was told: as a view what a client showed, beside the simulation what it should
// show.
#pragma once

#include "foundation/contracts/match_result_log.h"
#include "foundation/contracts/output_components.h"

namespace Quarvel {

template<class T>
struct SeenPlain final : ISyncValue<T> {
    void Set(const T& value) override {
        Value = value;
        All.push_back(value);
    }
    T Value{};
    std::vector<T> All;
};

template<class T>
struct SeenMap final : ISyncMapData<T> {
    explicit SeenMap(int count) : Slots(count) {}

    int Count() const override { return static_cast<int>(Slots.size()); }
    void SetCount(int count) override { Slots.resize(count); }
    void SetValue(int index, const T& value) override { Slots.at(index).Set(value); }
    std::vector<SeenPlain<T>> Slots;
};

template<class T, bool IsMap, int Count>
ISyncField* MakeSeenField() {
    if constexpr (IsMap)
        return new SeenMap<T>(Count);
    else
        return new SeenPlain<T>;
}

/// A row of the component table.
struct SeenRow {
    ISyncField* (*Make)();

    template<class F>
    static constexpr SeenRow Of() {
        return {&MakeSeenField<typename F::Value, F::IsMap, F::FixedCount>};
    }
};

template<class Component>
struct Seen final : Component {
    Seen() { AddFields(*this); }

private:
    template<int Id, class... Declared>
    static void AddFields(OutputComponent<Id, Declared...>& seen) {
        (seen.Fields.emplace_back(SeenRow::Of<Declared>().Make()), ...);
    }
};

/// Of a component with these fields: the last Value, All of them, or the Slots of a map.
template<FieldName Name, class Component>
auto& StateOf(Component& seen) {
    using F = typename Component::template Named<Name>;
    using State = std::conditional_t<F::IsMap, SeenMap<typename F::Value>, SeenPlain<typename F::Value>>;
    return static_cast<State&>(*seen.Fields[F::Index]);
}

} // namespace Quarvel
