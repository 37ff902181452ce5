// All texts and all content of entities, as they stand in the files. README.md describes those.
#pragma once

#include "design_data/authoring/names.h"
#include "design_data/storage/content_storage.h"
#include "design_data/storage/entity_types_storage.h"
#include "design_data/storage/locale_storage.h"

namespace Quarvel {

struct ContentCatalog {
    /// Mistakes are logged, each with its place, and the rest is read.
    static ContentCatalog Read(const std::filesystem::path& root, const Design::NameTable& names);
    /// The texts of all files that hold something.
    FileTexts Write(const Design::NameTable& names) const;

    /// The items that have no slot, which the designer's tool would drop, those that an entity lacks though
    /// its kind must have them, and those that nobody has filled in. Each line begins with its place.
    std::vector<std::string> FindMistakes(const Design::NameTable& names) const;

    EntityTypesStorage Types;
    ScriptableContentStorage Content;
    ScriptableLocaleStorage Locales;
};

/// What the game comes with. Like an asset, it is read once and shared by all.
namespace Packaged {

const Design::NameTable& Names();
const ContentCatalog& Catalog();

} // namespace Packaged
} // namespace Quarvel
