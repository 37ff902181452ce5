// Turns scene objects into entities. Every object becomes one, in the order of the tree; then each component
// writes what it stands for:
//
//     void VelocityLimitAuthoring::Bake(Baker& baker) {
//         baker.Use(Placement::Dynamic);
//         baker.Add(VelocityLimitData{Linear, Angular});
//     }
#pragma once

#include <deque>
#include <unordered_map>

#include "engine/ecs/entity_manager.h"
#include "engine/scenes/scene_object.h"

namespace Engine {

/// What an entity knows of its place in the world. Of several wishes the last in this list wins.
enum class Placement {
    None,
    Dynamic,   ///< it may move, below the nearest parent that has a place too
    WorldSpace ///< it may move, and has no parent
};

class Baker {
public:
    /// The entities belong to the scene: their SceneTag names it.
    Baker(EntityManager& entities, Entity scene) : Entities(entities), Scene(scene) {}
    void Bake(SceneObject& top);

    EntityManager& Entities;
    const Entity Scene;

    // For the component that is being baked

    /// The entity of its object.
    Entity Self() const { return _current->Entity; }
    void Use(Placement placement) { _current->Use(placement); }
    template<class T>
    void Add(T component = {}) {
        Entities.Add(Self(), std::move(component));
    }
    /// The buffer may be there already, from another component.
    template<class T>
    Buffer<T>& AddBuffer() {
        return Entities.GetOrAdd<Buffer<T>>(Self());
    }

    /// The entity of another object, or the null entity for none. A template becomes an entity to
    /// instantiate, linked with the entities of everything below it.
    Entity GetEntity(const SceneObject* object, Placement placement = Placement::None);
    template<class T>
    Entity GetEntity(const Ref<T>& reference, Placement placement = Placement::None) {
        T* target = reference.Get();
        if constexpr (std::is_same_v<T, SceneObject>)
            return GetEntity(target, placement);
        else
            return GetEntity(target ? &target->Object() : nullptr, placement);
    }
    /// A further entity of the scene.
    Entity CreateEntity(std::string_view name);

private:
    struct Baked {
        SceneObject* Object;
        Engine::Entity Entity;
        Engine::Placement Placement = Engine::Placement::None;
        void Use(Engine::Placement placement) { Placement = std::max(Placement, placement); }
    };

    void AddTree(const SceneObject& top, bool isTemplate);
    void Place(const Baked& baked);

    std::deque<Baked> _baked; ///< a deque, since it grows while its elements are in use
    std::unordered_map<const SceneObject*, Baked*> _places;
    Baked* _current = nullptr;
};

} // namespace Engine
