// The entities that have certain components, kept up to date as components come and go, in creation order.
//
//     for (auto [entity, hp, team] : entities.Each<HpData, const TeamData, Without<DeadTag>>()) ...
//
// A pass sees the entities that matched when it began, less those that no longer do: the body may create,
// destroy and change entities as it likes.
#pragma once

#include <cstdint>
#include <span>
#include <tuple>
#include <vector>

#include "engine/ecs/component_pool.h"

namespace Engine {

class EntityManager;

/// Components that must be there without being read.
template<class... Ts>
struct With {};
/// Components that must not be there; an enableable one may be there, switched off.
template<class... Ts>
struct Without {};
/// Entities that are switched off match too.
struct IncludeDisabled {};
/// Templates match too.
struct IncludeTemplates {};
/// Enableable components match whether they are switched on or off.
struct AnyEnabledState {};

class Query {
public:
    struct Terms {
        std::vector<ComponentPool*> Required;
        std::vector<ComponentPool*> Excluded;
    };
    struct Entry {
        std::uint64_t Serial; ///< the running number of the entity's creation
        Engine::Entity Entity;
    };

    explicit Query(Terms terms) : _terms(std::move(terms)) {}

    bool Matches(std::uint32_t index) const {
        for (const ComponentPool* pool : _terms.Required) {
            if (!pool->Has(index)) return false;
        }
        for (const ComponentPool* pool : _terms.Excluded) {
            if (pool->Has(index)) return false;
        }
        return true;
    }
    void Insert(Entry entry);
    void Remove(std::uint64_t serial);

    /// While a pass runs, places don't shift: what leaves becomes a null entity, what is new stands at the
    /// end, and an older entity that joins waits until no pass runs.
    void BeginPass() {
        if (_passes++ == 0 && _holes > 0) Compact();
    }
    void EndPass() {
        if (--_passes == 0 && !_late.empty()) TakeLate();
    }
    const std::vector<Entry>& Entries() const { return _entries; }

private:
    void Compact();
    void TakeLate();

    Terms _terms;
    std::vector<Entry> _entries;
    std::vector<Entry> _late;
    std::size_t _holes = 0;
    int _passes = 0;
};

namespace Detail {

/// Sorts the terms of a query into the components that are read, those that are wanted or refused, and
/// options.
template<class... Ts>
struct TypeList {};
template<class... A, class... B>
TypeList<A..., B...> Join(TypeList<A...>, TypeList<B...>);
template<class A, class B>
using Joined = decltype(Join(A{}, B{}));

template<class T>
struct TermTraits {
    using Data = TypeList<T>;
    using Required = TypeList<std::remove_const_t<T>>;
    using Excluded = TypeList<>;
};
struct OptionTraits {
    using Data = TypeList<>;
    using Required = TypeList<>;
    using Excluded = TypeList<>;
};
template<class... Ts>
struct TermTraits<With<Ts...>> : OptionTraits {
    using Required = TypeList<Ts...>;
};
template<class... Ts>
struct TermTraits<Without<Ts...>> : OptionTraits {
    using Excluded = TypeList<Ts...>;
};
template<>
struct TermTraits<IncludeDisabled> : OptionTraits {};
template<>
struct TermTraits<IncludeTemplates> : OptionTraits {};
template<>
struct TermTraits<AnyEnabledState> : OptionTraits {};

template<class... Terms>
struct AllTraits {
    using Data = TypeList<>;
    using Required = TypeList<>;
    using Excluded = TypeList<>;
};
template<class T, class... Rest>
struct AllTraits<T, Rest...> {
    using Data = Joined<typename TermTraits<T>::Data, typename AllTraits<Rest...>::Data>;
    using Required = Joined<typename TermTraits<T>::Required, typename AllTraits<Rest...>::Required>;
    using Excluded = Joined<typename TermTraits<T>::Excluded, typename AllTraits<Rest...>::Excluded>;
};

template<class Option, class... Terms>
inline constexpr bool HasTerm = (std::is_same_v<Option, Terms> || ...);

} // namespace Detail

/// One pass over a query, for a range-based for; also answers short questions about the query.
template<class DataList, class... Terms>
class QueryPass;

template<class... Data, class... Terms>
class QueryPass<Detail::TypeList<Data...>, Terms...> {
    using Traits = Detail::AllTraits<Terms...>;

public:
    using Row = std::tuple<Entity, Data&...>;
    struct End {};

    class Iterator {
    public:
        explicit Iterator(const QueryPass& pass)
            : _pass(pass), _entries(pass._query.Entries()), _end(_entries.size()) {
            Settle();
        }
        bool operator!=(End) const { return _at < _end; }
        Iterator& operator++() {
            _at++;
            Settle();
            return *this;
        }
        Row operator*() const { return Fetch(std::index_sequence_for<Data...>()); }

    private:
        template<std::size_t... I>
        Row Fetch(std::index_sequence<I...>) const {
            [[maybe_unused]] std::uint32_t at = _entity.Index % ComponentPool::PageSize;
            return Row(_entity, std::get<I>(_pages)[at]...);
        }
        template<std::size_t... I>
        void TurnPage(std::uint32_t page, std::index_sequence<I...>) {
            _page = page;
            ((std::get<I>(_pages) = reinterpret_cast<Data*>(_pass._data[I]->PageData(page))), ...);
        }
        void Settle() {
            for (; _at < _end; _at++) {
                _entity = _entries[_at].Entity;
                if (!_entity || !_pass.IsEnabled(_entity.Index)) continue;
                std::uint32_t page = _entity.Index / ComponentPool::PageSize;
                if (page != _page) TurnPage(page, std::index_sequence_for<Data...>());
                return;
            }
        }

        const QueryPass& _pass;
        const std::vector<Query::Entry>& _entries;
        std::size_t _end; ///< what comes later isn't part of this pass
        std::size_t _at = 0;
        Entity _entity;
        std::uint32_t _page = UINT32_MAX;
        std::tuple<Data*...> _pages;
    };

    QueryPass(EntityManager& entities, Query& query);
    QueryPass(const QueryPass&) = delete;
    ~QueryPass() { _query.EndPass(); }

    Iterator begin() const { return Iterator(*this); }
    End end() const { return {}; }

    bool IsEmpty() const { return !(begin() != end()); }
    std::size_t Count() const {
        std::size_t count = 0;
        for (auto it = begin(); it != end(); ++it)
            count++;
        return count;
    }
    /// The first match, or the null entity.
    Entity First() const {
        Iterator it = begin();
        return it != end() ? std::get<0>(*it) : Entity{};
    }
    std::vector<Entity> ToList() const {
        std::vector<Entity> list;
        for (auto it = begin(); it != end(); ++it)
            list.push_back(std::get<0>(*it));
        return list;
    }

private:
    template<class T>
    static constexpr bool Switches = EnableableComponent<T> && !Detail::HasTerm<AnyEnabledState, Terms...>;

    template<class... Required, class... Excluded>
    static constexpr std::size_t CountSwitches(Detail::TypeList<Required...>, Detail::TypeList<Excluded...>) {
        return (std::size_t{Switches<Required>} + ... + 0) +
               (std::size_t{EnableableComponent<Excluded>} + ... + 0);
    }
    static constexpr std::size_t SwitchCount =
        CountSwitches(typename Traits::Required{}, typename Traits::Excluded{});

    template<class... Ts>
    void WatchSwitches([[maybe_unused]] EntityManager& entities, Detail::TypeList<Ts...>,
                       [[maybe_unused]] bool wanted, std::size_t& at) {
        (WatchSwitch<Ts>(entities, wanted, at), ...);
    }
    template<class T>
    void WatchSwitch([[maybe_unused]] EntityManager& entities, [[maybe_unused]] bool wanted,
                     [[maybe_unused]] std::size_t& at);

    bool IsEnabled([[maybe_unused]] std::uint32_t index) const {
        if constexpr (SwitchCount > 0) {
            for (auto& [pool, wanted] : _switches) {
                if (pool->IsEnabled(index) != wanted) return false;
            }
        }
        return true;
    }

    Query& _query;
    std::array<ComponentPool*, sizeof...(Data)> _data;
    std::array<std::pair<ComponentPool*, bool>, SwitchCount> _switches;
};

} // namespace Engine
