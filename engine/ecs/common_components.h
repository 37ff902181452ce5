// Components that the engine itself knows.
#pragma once

#include "engine/ecs/component_type.h"

namespace Engine {

/// Hides an entity from every query that doesn't ask for disabled ones. Set it through SetDisabled.
struct Disabled {};

/// Marks the original that copies are made from; hidden from queries too. Copies lose it.
struct Template {};

/// The parts that are copied, switched and destroyed with an entity; the first is the entity itself.
struct LinkedEntity {
    Entity Part;
};

/// The entity belongs to a scene and goes with it.
struct SceneTag {
    Entity Scene;
};

} // namespace Engine
