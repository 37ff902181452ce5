// What the game would miss in the content of entities and levels, or could make nothing of.
#pragma once

#include "design_data/editor/design_store.h"

namespace Quarvel {

/// Throws for such a value. Files are only looked for: loading a template would take all the game's
/// components.
void CheckValue(const std::filesystem::path& root, ContentType type, const Engine::JsonText& value);
/// Throws when there is none of this name.
void CheckScene(const std::filesystem::path& root, const std::string& name);

/// A match finds its scene in the table of levels, and its end in the design. Throws where the two differ,
/// and for a scene that isn't there.
void CheckLevels(const std::filesystem::path& root, const DesignWorkspace& workspace);

/// What entities lack, and the values that mean nothing, each with its place.
std::vector<std::string> FindContentGaps(const std::filesystem::path& root, const DesignWorkspace& workspace);

} // namespace Quarvel
