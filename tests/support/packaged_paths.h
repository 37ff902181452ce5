#pragma once

#include <filesystem>
#include <set>
#include <string>

namespace Tests {

/// Of all assets in and below a folder of the content, also of what each hero gets from a folder Each.
std::set<std::string> PackagedPaths(const std::string& folder);

/// For a designer's tool that works in another folder: what it edits. The rest is only looked into, so links
/// lead there, which TempFolder::Files() leaves out.
void CopyContentToEdit(const std::filesystem::path& folder);

} // namespace Tests
