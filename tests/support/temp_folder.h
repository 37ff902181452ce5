// A folder of a test's own, gone with it.
#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace Tests {

class TempFolder {
public:
    TempFolder();
    TempFolder(const TempFolder&) = delete;
    ~TempFolder();

    void Write(const std::string& file, std::string_view text) const;
    /// The texts of all files in and below a folder, by their paths from it.
    std::map<std::string, std::string> Files(const std::string& folder = "") const;

    const std::filesystem::path Path;
};

} // namespace Tests
