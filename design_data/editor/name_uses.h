// The files that no tool writes, such as the windows' and the levels', call texts, definitions and entities
// by name. Whoever renames or removes one asks here what they say of it.
#pragma once

#include "design_data/storage/content_catalog.h"

namespace Quarvel {

struct ContentNames {
    ContentNames() = default;
    ContentNames(const ContentCatalog& catalog, const Design::NameTable& names);

    std::set<std::string> Texts;
    std::map<std::pair<ContentType, int>, std::string> Definitions;
    std::map<int, std::string> Entities; ///< "Hero/Lynx"
    /// Of kinds of entity and definitions, with whether an entity has an item of it.
    std::map<std::tuple<EntityType, ContentType, int>, bool> Slots;
};

/// The new text of each file below the root, but for `own`, that names an entity which is called otherwise
/// now. Throws with the places, also those in the code beside the root, when a name that is gone can't be
/// followed.
FileTexts FollowNames(const std::filesystem::path& root, const FileTexts& own, const ContentNames& before,
                      const ContentNames& now);

} // namespace Quarvel
