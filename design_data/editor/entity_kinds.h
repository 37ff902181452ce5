// What holds for all entities of a kind.
#pragma once

#include <optional>

#include "engine/scenes/scene_object.h"
#include "foundation/contracts/entity_type.h"

namespace Quarvel {

struct DefaultCollectionData {
    EntityType Type{};
    std::string SerializableType; ///< the name of its record
    bool IsShared = false;        ///< it takes part in matches, where a template stands for it
    bool IsContent = false;       ///< players see something of it
};

/// Nothing for a code that is no kind.
std::optional<DefaultCollectionData> GetDefaultEntity(EntityType type);
/// Gives the template of a shared kind that kind's shared entity component, unless it has it.
void UpdateDefaultSharedEntity(EntityType type, Engine::SceneObject& object);

} // namespace Quarvel
