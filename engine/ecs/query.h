// The entities that have certain components, kept up to date as components come and go, in creation order.
//
//     for (auto [entity, hp, team] : entities.Each<HpData, const TeamData, Without<DeadTag>>()) ...
//
// A pass sees the entities that matched when it began, less those that no longer do: the body may create,
// destroy and change entities as it likes.
#pragma once

#include <cstdint>
#include <tuple>
#include <vector>

#include "engine/ecs/component_pool.h"

namespace Engine {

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

/// What a query was asked for.
struct QueryDescription {
    std::vector<const ComponentType*> Read;
    std::vector<const ComponentType*> Required; ///< those that are read too
    std::vector<const ComponentType*> Excluded;
    bool DisabledToo = false;
    bool TemplatesToo = false;
    bool AnyEnabledState = false;

    void AddRead(const ComponentType& type);
    void AddRequired(const ComponentType& type);
    void AddExcluded(const ComponentType& type);
};

class Query {
public:
    /// An enableable component, and the state in which it lets an entity pass.
    struct Switch {
        const ComponentPool* Pool;
        bool Wanted;
    };
    struct Terms {
        std::vector<ComponentPool*> Required;
        std::vector<ComponentPool*> Excluded;
        std::vector<const ComponentPool*> Read;
        std::vector<Switch> Switches;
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

private:
    friend class QueryCursor;
    friend class QueryPassBase;

    void Compact();
    void TakeLate();

    Terms _terms;
    /// While a pass runs, places don't shift: what leaves becomes a null entity, what is new stands at the
    /// end, and an older entity that joins waits until no pass runs.
    std::vector<Entry> _entries;
    std::vector<Entry> _late;
    std::size_t _holes = 0;
    int _passes = 0;
};

// There are about a thousand queries, and each compiles what follows anew. So the templates only know the
// types of the components; all the work is done by plain code.

/// A place in a pass.
class QueryCursor {
public:
    static constexpr std::size_t MaxRead = 12;

    explicit QueryCursor(const Query& query);
    /// To the next entity that matches, or to the null entity.
    void Advance();

    Engine::Entity Entity;
    std::byte* Pages[MaxRead]; ///< on which the entity's components lie, in the order of the query

private:
    const Query& _query;
    std::size_t _end; ///< what comes later isn't part of this pass
    std::size_t _next = 0;
    std::uint32_t _page = UINT32_MAX;
};

/// Answers short questions about a query.
class QueryPassBase {
public:
    explicit QueryPassBase(Query& query);
    QueryPassBase(const QueryPassBase&) = delete;
    ~QueryPassBase();

    bool IsEmpty() const { return !First(); }
    std::size_t Count() const;
    /// The first match, or the null entity.
    Entity First() const;
    /// The null entity, too, when there are several.
    Entity Only() const;
    std::vector<Entity> ToList() const;

protected:
    Query& _query;
};

/// The entity and its components, for a structured binding.
template<class... Data>
struct QueryRow {
    Engine::Entity Entity;
    std::byte* const* Pages;

    template<std::size_t I>
    std::tuple_element_t<I, QueryRow> get() const {
        if constexpr (I == 0)
            return Entity;
        else
            return reinterpret_cast<std::remove_reference_t<std::tuple_element_t<I, QueryRow>>*>(
                Pages[I - 1])[Entity.Index % ComponentPool::PageSize];
    }
};

/// One pass over a query, for a range-based for.
template<class... Data>
class QueryPass : public QueryPassBase {
    static_assert(sizeof...(Data) <= QueryCursor::MaxRead);
    static_assert((!std::is_empty_v<Data> && ...), "a tag has no data: use With<...>");

public:
    struct Iterator : QueryCursor {
        bool operator!=(std::nullptr_t) const { return static_cast<bool>(Entity); }
        void operator++() { Advance(); }
        QueryRow<Data...> operator*() const { return {Entity, Pages}; }
    };

    explicit QueryPass(Query& query) : QueryPassBase(query) {}

    Iterator begin() const { return {QueryCursor(_query)}; }
    std::nullptr_t end() const { return {}; }
};

namespace Detail {

/// What a term adds to the description of its query.
template<class T>
struct QueryTerm {
    static constexpr bool IsRead = true;
    static void AddTo(QueryDescription& query) { query.AddRead(ComponentTypeOf<T>()); }
};
template<class... Ts>
struct QueryTerm<With<Ts...>> {
    static constexpr bool IsRead = false;
    static void AddTo(QueryDescription& query) { (query.AddRequired(ComponentTypeOf<Ts>()), ...); }
};
template<class... Ts>
struct QueryTerm<Without<Ts...>> {
    static constexpr bool IsRead = false;
    static void AddTo(QueryDescription& query) { (query.AddExcluded(ComponentTypeOf<Ts>()), ...); }
};
template<bool QueryDescription::*Option>
struct QueryOption {
    static constexpr bool IsRead = false;
    static void AddTo(QueryDescription& query) { query.*Option = true; }
};
template<>
struct QueryTerm<IncludeDisabled> : QueryOption<&QueryDescription::DisabledToo> {};
template<>
struct QueryTerm<IncludeTemplates> : QueryOption<&QueryDescription::TemplatesToo> {};
template<>
struct QueryTerm<AnyEnabledState> : QueryOption<&QueryDescription::AnyEnabledState> {};

/// Stands for one list of terms in all worlds.
struct QueryKey {
    using AddTerm = void (*)(QueryDescription& query);
    const AddTerm* Terms; ///< null after the last
    std::uint32_t Id = 0; ///< from 1, once a world has been asked
};
template<class... Terms>
inline constexpr QueryKey::AddTerm TermsOf[] = {&QueryTerm<Terms>::AddTo..., nullptr};
template<class... Terms>
inline constinit QueryKey KeyOf{TermsOf<Terms...>};

/// The pass that hands out the terms that are read.
template<class Pass, class... Terms>
struct PassOf {
    using Type = Pass;
};
template<class... Data, class T, class... Rest>
struct PassOf<QueryPass<Data...>, T, Rest...>
    : PassOf<std::conditional_t<QueryTerm<T>::IsRead, QueryPass<Data..., T>, QueryPass<Data...>>, Rest...> {};

} // namespace Detail

} // namespace Engine

template<class... Data>
struct std::tuple_size<Engine::QueryRow<Data...>> : std::integral_constant<std::size_t, 1 + sizeof...(Data)> {
};
template<std::size_t I, class... Data>
struct std::tuple_element<I, Engine::QueryRow<Data...>>
    : std::tuple_element<I, std::tuple<Engine::Entity, Data&...>> {};
