/*
 * Makes a folder under the system's temporary directory and ties its life to an object. The
 * constructor creates it, Write and Files work below it, and the destructor removes it with its
 * contents.
 */
#include "tests/support/temp_folder.h"

#include <fstream>

namespace Tests {

namespace fs = std::filesystem;

static fs::path MakeUniqueFolder() {
    // mkdtemp replaces the six X's in place, so it needs a writable string, which then holds the
    // real name.
    std::string path = fs::temp_directory_path() / "quarvel_XXXXXX";
    if (!mkdtemp(path.data())) throw std::runtime_error("no folder can be made at " + path);
    return path;
}

TempFolder::TempFolder() : Path(MakeUniqueFolder()) {}

TempFolder::~TempFolder() {
    std::error_code ignored;
    fs::remove_all(Path, ignored);
}

void TempFolder::Write(const std::string& file, std::string_view text) const {
    fs::create_directories((Path / file).parent_path());
    std::ofstream(Path / file, std::ios::binary) << text;
}

std::map<std::string, std::string> TempFolder::Files(const std::string& folder) const {
    std::map<std::string, std::string> files;
    // With an error code, a folder that isn't there gives an empty map instead of an exception.
    std::error_code missing;
    for (const auto& entry : fs::recursive_directory_iterator(Path / folder, missing)) {
        if (!entry.is_regular_file()) continue;
        std::ifstream stream(entry.path(), std::ios::binary);
        files[entry.path().lexically_relative(Path / folder)].assign(std::istreambuf_iterator(stream), {});
    }
    return files;
}

} // namespace Tests
