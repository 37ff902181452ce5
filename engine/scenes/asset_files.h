// Where the assets of a content folder stand, for who needs to know it without loading them.
#pragma once

#include <filesystem>
#include <string_view>

namespace Engine {

/// The asset's own file; or, since what Heroes/Lynx lacks may stand in Heroes/Each, that one. Empty when
/// there is neither.
std::filesystem::path FileOfAsset(const std::filesystem::path& root, std::string_view path);

} // namespace Engine
