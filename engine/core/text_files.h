#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <string>

namespace Engine {

/// The whole file, or nothing if it can't be opened.
std::optional<std::string> ReadText(const std::filesystem::path& file);

/// Writes texts to their files, in folders that are made if need be. Throws when one can't be written, and
/// then every file is as it was.
void ReplaceFiles(const std::map<std::filesystem::path, std::string>& files);

} // namespace Engine
