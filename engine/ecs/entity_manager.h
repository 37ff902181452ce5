// The entities of a world and their components.
//
// Entities are handles, components plain values. Changes take effect at once; references to components stay
// good until the component itself is removed.
#pragma once

#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/core/fixed_string.h"
#include "engine/ecs/common_components.h"
#include "engine/ecs/query.h"

namespace Engine {

class EntityManager {
public:
    EntityManager() = default;
    EntityManager(const EntityManager&) = delete;

    // Entities

    template<class... Ts>
    Entity Create(Ts... components) {
        Entity entity = CreateEmpty();
        (Construct(entity, ComponentTypeOf<Ts>(), &components), ...);
        if constexpr (sizeof...(Ts) > 0) EnterQueries(entity);
        return entity;
    }
    bool Exists(Entity entity) const {
        return entity.Index < _slots.size() && _slots[entity.Index].Version == entity.Version && entity;
    }
    /// Destroys the entity with its linked group. An entity that is gone already is no error.
    void Destroy(Entity entity);
    /// Copies a template with its linked group; references between the parts lead to the copies.
    Entity Instantiate(Entity original);
    /// Switches the entity and its linked group off for every query that doesn't ask for disabled ones.
    void SetDisabled(Entity entity, bool disabled);
    bool IsDisabled(Entity entity) const { return Has<Disabled>(entity); }
    /// All entities in the order of their creation, disabled ones and templates included.
    std::vector<Entity> All() const;
    /// The entity itself when it has no group.
    std::vector<Entity> LinkedGroup(Entity entity) const;

    /// Names are for people. One that is gone is called "ENTITY_NOT_FOUND".
    void SetName(Entity entity, std::string_view name);
    FixedString64 Name(Entity entity) const;

    // Components

    template<class T>
    bool Has(Entity entity) const {
        return HasRaw(entity, ComponentTypeOf<T>());
    }
    /// Null when the entity is gone or has no such component. An enableable one is found switched off too.
    template<class T>
    T* Find(Entity entity) const {
        static_assert(!std::is_empty_v<T>, "a tag has no data: ask Has");
        return static_cast<T*>(FindRaw(entity, ComponentTypeOf<T>()));
    }
    template<class T>
    T& Get(Entity entity) const {
        return *static_cast<T*>(GetRaw(entity, ComponentTypeOf<T>()));
    }
    /// Adds the component, or sets it where it is there.
    template<class T>
    void Add(Entity entity, T value = {}) {
        AddRaw(entity, ComponentTypeOf<T>(), &value);
    }
    /// The entity's component, added with its defaults where it was missing.
    template<class T>
    T& GetOrAdd(Entity entity) {
        if (!Has<T>(entity)) Add<T>(entity);
        return Get<T>(entity);
    }
    /// False when there was none.
    template<class T>
    bool Remove(Entity entity) {
        return RemoveRaw(entity, ComponentTypeOf<T>());
    }
    template<class T>
    bool IsEnabled(Entity entity) const {
        static_assert(EnableableComponent<T>);
        return IsEnabledRaw(entity, ComponentTypeOf<T>());
    }
    /// False when the entity has no such component.
    template<class T>
    bool SetEnabled(Entity entity, bool enabled) {
        static_assert(EnableableComponent<T>);
        return SetEnabledRaw(entity, ComponentTypeOf<T>(), enabled);
    }

    /// The same by type descriptor, for code that doesn't know the type. The value is moved from.
    void AddRaw(Entity entity, const ComponentType& type, void* value);
    bool RemoveRaw(Entity entity, const ComponentType& type);
    bool HasRaw(Entity entity, const ComponentType& type) const;
    bool IsEnabledRaw(Entity entity, const ComponentType& type) const;
    void* FindRaw(Entity entity, const ComponentType& type) const;
    void* GetRaw(Entity entity, const ComponentType& type) const;
    bool SetEnabledRaw(Entity entity, const ComponentType& type, bool enabled);
    std::vector<const ComponentType*> Types(Entity entity) const;

    // Queries

    template<class... Terms>
    auto Each() {
        return typename Detail::PassOf<QueryPass<>, Terms...>::Type(QueryOf(Detail::KeyOf<Terms...>));
    }

    /// The only entity with the component, or null when there is none or more than one.
    template<class T, class... Terms>
    Entity SingletonEntity() {
        return Each<With<T>, Terms...>().Only();
    }
    template<class T, class... Terms>
    T* FindSingleton() {
        return Find<T>(SingletonEntity<T, Terms...>());
    }
    template<class T, class... Terms>
    T& GetSingleton() {
        if (T* component = FindSingleton<T, Terms...>()) return *component;
        ThrowNotOne(ComponentTypeOf<T>());
    }

private:
    struct Slot {
        std::uint32_t Version = 0; ///< 0 while no entity lives here
        std::uint32_t LastVersion = Entity::VersionMark;
        std::uint64_t Serial = 0;
        std::vector<std::uint32_t> Types;
    };

    Entity CreateEmpty();
    void DestroyOne(Entity entity);
    Entity CopyOne(Entity original);
    void Construct(Entity entity, const ComponentType& type, void* value);
    void EnterQueries(Entity entity);

    template<class T>
    ComponentPool& PoolOf() const {
        return PoolOf(ComponentTypeOf<T>());
    }
    ComponentPool& PoolOf(const ComponentType& type) const {
        return type.Id < _pools.size() && _pools[type.Id] ? *_pools[type.Id] : MakePool(type);
    }
    ComponentPool& MakePool(const ComponentType& type) const;

    Query& QueryOf(Detail::QueryKey& key);
    Query& MakeQuery(Detail::QueryKey& key);
    [[noreturn]] static void ThrowNotOne(const ComponentType& type);

    std::vector<Slot> _slots;
    // The lowest free slot is used first, so that a world that is filled again and again stays on few pages.
    std::vector<std::uint64_t> _free; ///< a bit for each slot
    std::size_t _firstFree = 0;       ///< no bit stands before this one of them
    std::uint64_t _nextSerial = 1;
    mutable std::vector<std::unique_ptr<ComponentPool>> _pools; ///< by type id; made when first asked for
    std::vector<std::unique_ptr<Query>> _queries;               ///< by query id
    std::unordered_map<Entity, FixedString64> _names;
};

} // namespace Engine
