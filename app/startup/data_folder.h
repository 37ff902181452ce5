// The folder that holds the player's progress and preferences. Two clients would overwrite each other's, so
// only one at a time has it.
#pragma once

#include <filesystem>

#include "engine/core/event.h"

namespace Quarvel {

class DataFolder {
public:
    /// Makes it, if need be. Throws when another client has it, or when nothing can be kept there.
    DataFolder(std::filesystem::path path);

    /// Throws when the user has no home.
    static std::filesystem::path Usual();

    const std::filesystem::path& Path() const { return _path; }
    std::filesystem::path Preferences() const { return _path / "Preferences"; }

private:
    std::filesystem::path _path;
    Engine::Subscription _lock;
};

} // namespace Quarvel
