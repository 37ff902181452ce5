// How rules reach entities by their kind: those of the design, and the player's entries for them.
#pragma once

#include "design_data/records/static_data.h"
#include "meta/state/state_data.h"

namespace Quarvel::Meta {

/// One entity may have several entries: a quest one for each week or hero, a product one for each category.
struct StateKey {
    int Id = 0;
    int AdditionalStateId = 0;
    bool operator==(const StateKey&) const = default;
};

class IStateEntityAccessor {
public:
    /// A copy, so entries may come and go during the walk.
    virtual std::vector<StateKey> GetStateValues() = 0;
    virtual EntityData* TryGetStateData(int id, int additionalStateId) = 0;
    /// Null if no entry was made, and for rooms always.
    virtual EntityData* TryCreateStateData(int id, int additionalStateId) = 0;
    virtual void Remove(int id, int additionalStateId) = 0;

protected:
    ~IStateEntityAccessor() = default;
};

/// For the kinds with one entry for each entity.
template<class T>
class KeyedEntityAccessor : public IStateEntityAccessor {
public:
    std::vector<StateKey> GetStateValues() override {
        std::vector<StateKey> keys;
        for (int id : _entries.OrderedKeys())
            keys.push_back({id});
        return keys;
    }
    EntityData* TryGetStateData(int id, int) override { return _entries.Find(id); }
    EntityData* TryCreateStateData(int id, int) override {
        return _entries.ContainsKey(id) ? nullptr : &_entries.Ensure(id);
    }
    void Remove(int id, int) override { _entries.Remove(id); }
    void Clear() { _entries.Clear(); }

protected:
    explicit KeyedEntityAccessor(StateMap<T>& entries) : _entries(entries) {}
    ~KeyedEntityAccessor() = default;

    StateMap<T>& _entries;
};

/// Every operation throws for a kind that rules can't reach.
class EntityController {
public:
    EntityController(const Design::StaticData& staticData, const StateData& state)
        : _static(staticData), _state(state) {}

    void Register(EntityType kind, IStateEntityAccessor& accessor) {
        _accessors.emplace_back(kind, &accessor);
    }
    /// In the order of their names.
    std::vector<EntityType> StateEntityTypes() const;

    /// An unknown currency, hero or road is none; of the other kinds it throws. The shop's two kinds are one
    /// here: either finds both, categories first.
    IndexEntity Get(int id, EntityType kind) const;
    IndexEntity Get(const Design::LinkEntity& link) const { return Get(link.EntityId, link.EntityType); }
    /// By ascending id.
    std::vector<IndexEntity> Get(EntityType kind) const;

    /// None for a kind without entries.
    std::vector<StateKey> GetStateValues(EntityType kind) const;
    EntityData* TryGetStateData(IndexEntity entity, int additionalStateId) const;
    EntityData* TryCreateStateData(IndexEntity entity, int additionalStateId) const;
    bool HasStateData(const Design::LinkEntity& link) const { return TryGetStateData(link.Entity(), 0); }
    /// Removes the entries of entities that the design no longer has.
    void Migrate() const;

    /// 0 when no counter has the label.
    int GetCounterId(CounterLabelType type) const;
    /// Without an entity the player's own counter, which may have a default.
    std::int64_t GetValue(IndexEntity entity, int counterId) const;

    const Design::LinkEntity& GetConstantEntity(int id) const;
    const Design::LinkEntityCollection& GetConstantEntityCollection(int id) const;
    const Design::LinkEntityMap& GetConstantEntityMap(int id) const;

private:
    IStateEntityAccessor* Find(EntityType kind) const;
    IStateEntityAccessor& AccessorOf(EntityType kind) const;

    const Design::StaticData& _static;
    const StateData& _state;
    std::vector<std::pair<EntityType, IStateEntityAccessor*>> _accessors;
};

/// The keys of a collection of the design, ascending.
template<class Collection>
std::vector<int> OrderedIds(const Collection& collection) {
    std::vector<int> ids;
    for (const auto& entry : collection)
        ids.push_back(entry.first);
    std::ranges::sort(ids);
    return ids;
}

} // namespace Quarvel::Meta
