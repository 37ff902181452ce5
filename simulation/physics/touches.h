// Who is in triggers of a kind, as of this step's simulation:
//
//     for (auto [pad, body] : TouchesOf<JumpPadConsumableTag>(Entities())) Throw(pad, body);
#pragma once

#include "engine/physics/physics_world.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Each trigger that has the component, with each body in it.
template<class T>
std::vector<std::pair<Entity, Entity>> TouchesOf(EntityManager& entities) {
    std::vector<std::pair<Entity, Entity>> touches;
    for (auto [a, b] : entities.GetSingleton<PhysicsWorldSingleton>()->TriggerEvents()) {
        if (entities.Has<T>(a))
            touches.emplace_back(a, b);
        else if (entities.Has<T>(b))
            touches.emplace_back(b, a);
    }
    return touches;
}

} // namespace Quarvel::Gameplay::Core::Logic
