#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>

namespace Engine {

/// The whole file, or nothing if it can't be opened.
std::optional<std::string> ReadText(const std::filesystem::path& file);

/// Writes texts to their files, in folders that are made if need be. No file is replaced before all new ones
/// are on the disk. Throws when one can't be written.
void ReplaceFiles(const std::map<std::filesystem::path, std::string>& files);

} // namespace Engine
