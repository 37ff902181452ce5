// New entities of a match. They go with the scene that they are given to.
#pragma once

#include "engine/ecs/transform.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic::EntityCreationUtils {

enum class ComponentFlags { None, Dynamic };

/// The creator is an EntityManager, or a CommandBuffer to have the components later. A dynamic entity has a
/// place in the world. The scene may be the null entity.
template<class Creator>
Entity CreateEntity(Entity scene, Creator& creator, ComponentFlags flags = ComponentFlags::None) {
    Entity entity = creator.Create();
    if (flags == ComponentFlags::Dynamic) {
        creator.Add(entity, LocalTransform{});
        creator.Add(entity, LocalToWorld{});
    }
    if (scene) creator.Add(entity, SceneTag{scene});
    return entity;
}

/// Adds an enableable component that waits to be switched on.
template<class T, class Creator>
void AddSwitchedOff(Creator& creator, Entity entity, T component = {}) {
    creator.Add(entity, std::move(component));
    creator.template SetEnabled<T>(entity, false);
}

} // namespace Quarvel::Gameplay::Core::Logic::EntityCreationUtils
