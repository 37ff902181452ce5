// What entities are called in log lines.
#pragma once

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// The name that the match gave the entity.
struct EntityNameData {
    FixedString128 Value;
};
/// The name from the content, until the match has made its own of it.
struct EntityNameInitializationData {
    FixedString64 Value;
};
/// On the owner of consumables, until the match has named these after it.
struct DependentConsumableDebugNameData {
    FixedString64 Name;
};

namespace EntityUtils {

/// For people who look for the entity. There is one for entities that are gone, too.
std::string GetDebugName(const EntityManager& entities, Entity entity);

/// The first characters of a text; one from outside the basic plane counts as two.
std::string_view FirstCharacters(std::string_view text, std::size_t count);

// Longer texts lose their end, and a little more than they must.
FixedString64 ConvertToString64Bytes(std::string_view value);
FixedString128 ConvertToString128Bytes(std::string_view value);
inline EntityNameInitializationData InitialName(std::string_view value) {
    return {ConvertToString64Bytes(value)};
}

} // namespace EntityUtils

namespace NameUtils {

/// The name from the content, or what the entity was called since.
std::string GetNameForEntity(const EntityManager& entities, Entity entity);

} // namespace NameUtils

} // namespace Quarvel::Gameplay::Core::Logic
