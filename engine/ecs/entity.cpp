/*
 * Prints an entity as index and version, leaving out the version's mark byte.
 */
#include "engine/ecs/entity.h"

#include <fmt/format.h>

fmt::appender fmt::formatter<Engine::Entity>::format(Engine::Entity entity, format_context& context) const {
    return format_to(context.out(), "Entity({}:{})", entity.Index, entity.Version & 0xFFFFFF);
}
