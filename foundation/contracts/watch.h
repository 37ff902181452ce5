// How a view sees a replicated component: a watch keeps the last value of every field and calls a handler
// where one is given.
//
//     class HealthBar : public Watches {
//         Watch<IHpOutputComponent> _hp{*this};
//         HealthBar() { _hp.On<"Hp">([this](int hp) { Show(hp, _hp.Last<"MaxHp">()); }); }
//     };
//     bar.Bind(output, networkId);
//
// A watch that is destroyed is told nothing any more; it needn't be unbound first.
#pragma once

#include <functional>

#include "foundation/contracts/match_result_log.h"
#include "foundation/contracts/output_components.h"

namespace Quarvel {

class IPresentationOutput;

template<class T>
struct WatchedValue final : ISyncValue<T> {
    void Set(const T& value) override {
        Last = value;
        if (Handler) Handler(value);
    }

    T Last{};
    std::function<void(const T&)> Handler;
};

/// With a count it hears of that many slots, and says the count for a map that nobody has counted yet.
/// Without one it hears of all.
template<class T>
struct WatchedMap final : ISyncMapData<T> {
    int Count() const override { return Slots; }
    void SetCount(int count) override { Slots = count; }
    void SetValue(int index, const T& value) override {
        if (Handler) Handler(index, value);
    }

    int Slots = 0;
    std::function<void(int index, const T&)> Handler;
};

/// The watches of one view.
class Watches {
public:
    Watches() = default;
    Watches(const Watches&) = delete;

    void Add(ISyncOutputComponent& watch) { _watches.push_back(&watch); }
    const std::vector<ISyncOutputComponent*>& AllWatches() const { return _watches; }
    void Bind(IPresentationOutput& output, int networkId);
    void Unbind(IPresentationOutput& output, int networkId);

private:
    std::vector<ISyncOutputComponent*> _watches;
};

void AddWatchedFields(ISyncOutputComponent& watch);

template<class Component>
class Watch final : public Component {
    template<FieldName Name>
    using Named = typename Component::template Named<Name>;
    template<FieldName Name>
    using Watched = std::conditional_t<Named<Name>::IsMap, WatchedMap<typename Named<Name>::Value>,
                                       WatchedValue<typename Named<Name>::Value>>;

public:
    Watch() { AddWatchedFields(*this); }
    explicit Watch(Watches& view) : Watch() { view.Add(*this); }

    /// Takes the place of an earlier handler. That of a map gets the slot and the value.
    template<FieldName Name>
    void On(decltype(Watched<Name>::Handler) handler) {
        static_cast<Watched<Name>&>(*this->Fields[Named<Name>::Index]).Handler = std::move(handler);
    }
    /// Already the new value while a handler runs.
    template<FieldName Name>
    const auto& Last() const {
        return static_cast<const Watched<Name>&>(*this->Fields[Named<Name>::Index]).Last;
    }
};

} // namespace Quarvel
