// The verbs of the designer's tool, tools/design_data.cpp.
#pragma once

#include <filesystem>
#include <ostream>
#include <vector>

namespace Quarvel {

/// Runs one verb on the content in the folder, and gives the exit code: 1 after any error line, 2 for words
/// that mean nothing. After either no file has changed, unless an import has only skipped some records.
int RunDesignerTool(const std::filesystem::path& root, const std::vector<std::string>& words,
                    std::ostream& out);

} // namespace Quarvel
