#pragma once

#include <filesystem>
#include <optional>
#include <string>

namespace Engine {

/// The whole file, or nothing if it can't be opened.
std::optional<std::string> ReadText(const std::filesystem::path& file);

} // namespace Engine
