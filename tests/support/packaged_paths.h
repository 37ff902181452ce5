#pragma once

#include <set>
#include <string>

namespace Tests {

/// Of all assets in and below a folder of the content, also of what each hero gets from Heroes/Each.
std::set<std::string> PackagedPaths(const std::string& folder);

} // namespace Tests
