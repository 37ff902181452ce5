// Reads and writes content/Entities, where names stand in place of numbers and an entity may be named by
// several files. Each item is written back to the file that it came from.
#pragma once

#include "design_data/authoring/names.h"
#include "design_data/storage/content_storage.h"
#include "design_data/storage/entity_types_storage.h"

namespace Quarvel {

/// The entity that files call "Hero/Lynx", or by its number. Throws when there is none.
int EntityIdOf(std::string_view text, const Design::NameTable& names);
std::string EntityText(int id, const Design::NameTable& names);

namespace EntityFiles {

/// Mistakes are logged.
ScriptableContentStorage Read(const std::filesystem::path& root, const EntityTypesStorage& types,
                              const Design::NameTable& names);
FileTexts Write(const ScriptableContentStorage& content, const EntityTypesStorage& types,
                const Design::NameTable& names);

} // namespace EntityFiles
} // namespace Quarvel
