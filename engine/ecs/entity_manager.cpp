/*
 * Keeps the entities of a world in numbered slots, their components in one pool per type, and the
 * queries in step with both. When components come or go, a query loses the entity while it still
 * matches and gains it once it does, because matching reads the pools as they stand. A query is
 * built when first asked for, filled from the living entities, and kept current from then on.
 * Switching a component on or off changes no list: a pass looks at that itself.
 */
#include "engine/ecs/entity_manager.h"

#include <algorithm>
#include <bit>

namespace Engine {

// The lowest set bit of the first word that isn't 0 gives the slot: word 1 with bit 3 lowest is
// slot 67. When all words are 0, a new one brings 64 slots.
Entity EntityManager::CreateEmpty() {
    while (_firstFree < _free.size() && _free[_firstFree] == 0)
        _firstFree++;
    if (_firstFree == _free.size()) {
        _free.push_back(~std::uint64_t{0});
        _slots.resize(_slots.size() + 64);
    }
    std::uint64_t& free = _free[_firstFree];
    auto index = static_cast<std::uint32_t>(_firstFree * 64 + std::countr_zero(free));
    free &= free - 1;
    Slot& slot = _slots[index];
    // Counts in the low 24 bits and puts the mark back on top, so a living version is never 0. The
    // first life of a slot gets 0x5E000001; old handles to it stop matching with the next life.
    slot.LastVersion = Entity::VersionMark | ((slot.LastVersion + 1) & ~0xFF000000);
    slot.Version = slot.LastVersion;
    slot.Serial = _nextSerial++;
    return {index, slot.Version};
}

// The group goes one level deep: the groups of its parts aren't followed. It is a copy, because
// the buffer it came from is released on the way.
void EntityManager::Destroy(Entity entity) {
    if (!Exists(entity)) return;
    if (!Has<Buffer<LinkedEntity>>(entity)) return DestroyOne(entity);
    for (Entity part : LinkedGroup(entity))
        DestroyOne(part);
    DestroyOne(entity);
}

// The check here lets a group name a part twice or name one that is gone.
void EntityManager::DestroyOne(Entity entity) {
    if (!Exists(entity)) return;
    Slot& slot = _slots[entity.Index];
    // Must come before the release below: Matches asks the pools, and an emptied pool would leave
    // the entity standing in the lists.
    for (std::uint32_t type : slot.Types) {
        for (Query* query : _pools[type]->Leading) {
            if (query->Matches(entity.Index)) query->Remove(slot.Serial);
        }
    }
    for (std::uint32_t type : slot.Types)
        _pools[type]->Release(entity.Index);
    slot.Types.clear();
    slot.Version = 0;
    _free[entity.Index / 64] |= std::uint64_t{1} << entity.Index % 64;
    // CreateEmpty only searches upwards, so the start has to drop back to a lower word that has a
    // free slot again.
    _firstFree = std::min<std::size_t>(_firstFree, entity.Index / 64);
    if (!_names.empty()) _names.erase(entity);
}

// Copies values and switch states but enters no query; references still lead to the original's
// parts until Instantiate remaps them.
Entity EntityManager::CopyOne(Entity original) {
    Entity copy = CreateEmpty();
    std::vector<std::uint32_t>& types = _slots[copy.Index].Types;
    types = _slots[original.Index].Types;
    // Without the Template tag the copy shows up in ordinary queries.
    std::erase(types, ComponentTypeOf<Template>().Id);
    for (std::uint32_t type : types) {
        ComponentPool& pool = *_pools[type];
        const void* from = pool.At(original.Index);
        pool.Type.Copy(pool.Claim(copy.Index), from);
        pool.SetEnabled(copy.Index, pool.IsEnabled(original.Index));
    }
    if (auto name = _names.find(original); name != _names.end()) {
        FixedString64 text = name->second;
        _names.emplace(copy, text);
    }
    return copy;
}

Entity EntityManager::Instantiate(Entity original) {
    if (!Exists(original)) throw std::invalid_argument("the entity to instantiate is gone");
    EntityRemap remap;
    std::vector<Entity> copies;
    for (Entity part : LinkedGroup(original)) {
        if (!Exists(part)) continue;
        copies.push_back(CopyOne(part));
        remap.Add(part, copies.back());
    }
    // Needs all the copies to exist, since a part may refer to one that comes later in the group.
    // Queries get a copy only after its references are turned.
    for (Entity copy : copies) {
        for (std::uint32_t type : _slots[copy.Index].Types) {
            _pools[type]->Type.Remap(_pools[type]->At(copy.Index), remap);
        }
        EnterQueries(copy);
    }
    // The group contains the original, so the remap knows its copy and turns this handle into it.
    Entity copy = original;
    remap.Apply(copy);
    return copy;
}

// Parts already in the wanted state are skipped. Going through Add and Remove is what updates the
// queries.
void EntityManager::SetDisabled(Entity entity, bool disabled) {
    for (Entity part : LinkedGroup(entity)) {
        if (!Exists(part) || Has<Disabled>(part) == disabled) continue;
        if (disabled)
            Add<Disabled>(part);
        else
            Remove<Disabled>(part);
    }
}

std::vector<Entity> EntityManager::All() const {
    std::vector<Entity> all;
    for (std::uint32_t i = 0; i < _slots.size(); i++) {
        if (_slots[i].Version != 0) all.push_back({i, _slots[i].Version});
    }
    // Slots are reused, so their order isn't that of creation: with slots 0, 1 and 2 filled and 0
    // destroyed and filled again, the result is 1, 2, 0.
    std::sort(all.begin(), all.end(),
              [&](Entity a, Entity b) { return _slots[a.Index].Serial < _slots[b.Index].Serial; });
    return all;
}

std::vector<Entity> EntityManager::LinkedGroup(Entity entity) const {
    std::vector<Entity> group;
    if (const auto* linked = Find<Buffer<LinkedEntity>>(entity)) {
        for (const LinkedEntity& part : *linked)
            group.push_back(part.Part);
    }
    // An entity that its own buffer doesn't list goes first; one that is listed keeps its place
    // there.
    if (std::find(group.begin(), group.end(), entity) == group.end()) group.insert(group.begin(), entity);
    return group;
}

void EntityManager::SetName(Entity entity, std::string_view name) {
    if (Exists(entity)) _names[entity] = name;
}

FixedString64 EntityManager::Name(Entity entity) const {
    if (!Exists(entity)) return "ENTITY_NOT_FOUND";
    auto name = _names.find(entity);
    return name != _names.end() ? name->second : FixedString64();
}

// Leaves the queries alone; the caller updates them once the components it adds are in place.
void EntityManager::Construct(Entity entity, const ComponentType& type, void* value) {
    ComponentPool& pool = PoolOf(type);
    if (pool.Has(entity.Index)) throw std::logic_error("an entity can't have two of " + type.Name);
    type.Move(pool.Claim(entity.Index), value);
    _slots[entity.Index].Types.push_back(type.Id);
}

// Each query is led by one pool, that of its first required component. An entity that matches has
// that component, so the walk over its types meets the query without trying all of them.
void EntityManager::EnterQueries(Entity entity) {
    const Slot& slot = _slots[entity.Index];
    for (std::uint32_t type : slot.Types) {
        for (Query* query : _pools[type]->Leading) {
            if (query->Matches(entity.Index)) query->Insert({slot.Serial, entity});
        }
    }
}

void EntityManager::AddRaw(Entity entity, const ComponentType& type, void* value) {
    if (!Exists(entity))
        throw std::invalid_argument(fmt::format("{} is gone: no {} for it", entity, type.Name));
    ComponentPool& pool = PoolOf(type);
    // Presence doesn't change here, so no query has to know. The new value is built at the same
    // address, and pointers to the component stay good.
    if (pool.Has(entity.Index)) {
        if (type.IsTag) return;
        void* at = pool.At(entity.Index);
        type.Destroy(at);
        type.Move(at, value);
        return;
    }
    std::uint64_t serial = _slots[entity.Index].Serial;
    // Queries that exclude the type lose the entity first, while it still matches; those that
    // require it can match only after Construct.
    for (Query* query : pool.Excluding) {
        if (query->Matches(entity.Index)) query->Remove(serial);
    }
    Construct(entity, type, value);
    for (Query* query : pool.Requiring) {
        if (query->Matches(entity.Index)) query->Insert({serial, entity});
    }
}

// The mirror of AddRaw: queries that require the type let go before the release, those that
// exclude it gain the entity after.
bool EntityManager::RemoveRaw(Entity entity, const ComponentType& type) {
    if (!Exists(entity)) return false;
    ComponentPool& pool = PoolOf(type);
    if (!pool.Has(entity.Index)) return false;
    Slot& slot = _slots[entity.Index];
    for (Query* query : pool.Requiring) {
        if (query->Matches(entity.Index)) query->Remove(slot.Serial);
    }
    pool.Release(entity.Index);
    std::erase(slot.Types, type.Id);
    for (Query* query : pool.Excluding) {
        if (query->Matches(entity.Index)) query->Insert({slot.Serial, entity});
    }
    return true;
}

bool EntityManager::HasRaw(Entity entity, const ComponentType& type) const {
    return Exists(entity) && PoolOf(type).Has(entity.Index);
}

bool EntityManager::IsEnabledRaw(Entity entity, const ComponentType& type) const {
    return Exists(entity) && PoolOf(type).IsEnabled(entity.Index);
}

void* EntityManager::FindRaw(Entity entity, const ComponentType& type) const {
    ComponentPool& pool = PoolOf(type);
    return Exists(entity) && pool.Has(entity.Index) ? pool.At(entity.Index) : nullptr;
}

void* EntityManager::GetRaw(Entity entity, const ComponentType& type) const {
    if (void* component = FindRaw(entity, type)) return component;
    throw std::out_of_range(fmt::format("{} has no {}", entity, type.Name));
}

void EntityManager::ThrowNotOne(const ComponentType& type) {
    throw std::logic_error(fmt::format("there is not exactly one {}", type.Name));
}

// Tells no query: lists go by presence, and the cursor checks the switches during a pass.
bool EntityManager::SetEnabledRaw(Entity entity, const ComponentType& type, bool enabled) {
    ComponentPool& pool = PoolOf(type);
    if (!Exists(entity) || !pool.Has(entity.Index)) return false;
    pool.SetEnabled(entity.Index, enabled);
    return true;
}

std::vector<const ComponentType*> EntityManager::Types(Entity entity) const {
    std::vector<const ComponentType*> types;
    if (!Exists(entity)) return types;
    for (std::uint32_t type : _slots[entity.Index].Types)
        types.push_back(&_pools[type]->Type);
    return types;
}

// Pools sit behind pointers, so growing the vector doesn't move them and the pointers in queries
// stay good.
ComponentPool& EntityManager::MakePool(const ComponentType& type) const {
    if (type.Id >= _pools.size()) _pools.resize(type.Id + 1);
    _pools[type.Id] = std::make_unique<ComponentPool>(type);
    return *_pools[type.Id];
}

// Ids start at 1, so place 0 stays null and a key that has no id yet falls through to MakeQuery.
Query& EntityManager::QueryOf(Detail::QueryKey& key) {
    return key.Id < _queries.size() && _queries[key.Id] ? *_queries[key.Id] : MakeQuery(key);
}

Query& EntityManager::MakeQuery(Detail::QueryKey& key) {
    // Shared by all worlds, as the keys are. A key that got id 5 elsewhere makes this world grow
    // its list to 6 places, with null for queries it hasn't built.
    static std::uint32_t lastId = 0;
    if (key.Id == 0) key.Id = ++lastId;
    QueryDescription asked;
    for (auto* add = key.Terms; *add; add++)
        (*add)(asked);
    if (asked.Required.empty()) throw std::logic_error("a query needs a component");

    Query::Terms terms;
    for (const ComponentType* type : asked.Read)
        terms.Read.push_back(&PoolOf(*type));
    for (const ComponentType* type : asked.Required) {
        terms.Required.push_back(&PoolOf(*type));
        // The component is still required to be present; its state is checked on top of that in
        // each pass.
        if (type->IsEnableable && !asked.AnyEnabledState) terms.Switches.push_back({&PoolOf(*type), true});
    }
    for (const ComponentType* type : asked.Excluded) {
        // Switched off, an enableable component doesn't exclude; so it can't decide who is in the list.
        if (type->IsEnableable)
            terms.Switches.push_back({&PoolOf(*type), false});
        else
            terms.Excluded.push_back(&PoolOf(*type));
    }
    // Disabled entities and templates stay out unless an option lets them in or the query itself
    // requires the marker.
    auto refuseUnlessAsked = [&](ComponentPool& marker, bool isAsked) {
        if (!isAsked &&
            std::find(terms.Required.begin(), terms.Required.end(), &marker) == terms.Required.end()) {
            terms.Excluded.push_back(&marker);
        }
    };
    refuseUnlessAsked(PoolOf<Disabled>(), asked.DisabledToo);
    refuseUnlessAsked(PoolOf<Template>(), asked.TemplatesToo);

    if (key.Id >= _queries.size()) _queries.resize(key.Id + 1);
    auto made = std::make_unique<Query>(terms);
    Query* query = made.get();
    _queries[key.Id] = std::move(made);
    terms.Required.front()->Leading.push_back(query);
    for (ComponentPool* pool : terms.Required)
        pool->Requiring.push_back(query);
    for (ComponentPool* pool : terms.Excluded)
        pool->Excluding.push_back(query);
    // Later changes reach the query through the pools; those living now must be entered by hand.
    // In creation order, each insert lands at the end.
    for (Entity entity : All()) {
        if (query->Matches(entity.Index)) query->Insert({_slots[entity.Index].Serial, entity});
    }
    return *query;
}

} // namespace Engine
