/*
 * Reads whole files, and replaces a group of files in two phases. ReplaceFiles first writes all
 * texts to ".new" files and backs up existing targets as ".old", then renames the new files into
 * place. An exception in either phase starts the rollback and is passed on.
 */
#include "engine/core/text_files.h"

#include <fstream>
#include <sstream>
#include <stdexcept>

namespace Engine {

namespace fs = std::filesystem;

std::optional<std::string> ReadText(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    if (!stream) return std::nullopt;
    std::ostringstream text;
    text << stream.rdbuf();
    return std::move(text).str();
}

void ReplaceFiles(const std::map<fs::path, std::string>& files) {
    auto fresh = [](fs::path file) { return file += ".new"; };
    auto old = [](fs::path file) { return file += ".old"; };
    auto check = [](const fs::path& file, bool isDone) {
        if (!isDone) throw std::runtime_error(file.string() + " can't be written");
    };
    std::error_code error, ignored;
    // Declared outside the try block because the rollback needs it: files before it are already
    // replaced.
    auto next = files.begin(); // to be replaced
    try {
        for (const auto& [file, text] : files) {
            fs::create_directories(file.parent_path(), ignored);
            std::ofstream stream(fresh(file), std::ios::binary);
            check(file, bool(stream << text << std::flush));
            // A leftover backup would make the rollback restore old text for a file that didn't
            // exist.
            fs::remove(old(file), ignored);
            if (fs::is_regular_file(file, ignored)) check(file, fs::copy_file(file, old(file), error));
        }
        for (; next != files.end(); ++next) {
            fs::rename(fresh(next->first), next->first, error);
            check(next->first, !error);
        }
    } catch (...) {
        // If renaming b fails among a, b, c, then a is restored, or removed if it had no backup,
        // and b and c only lose their temporary files.
        for (auto each = files.begin(); each != next; ++each)
            if (fs::exists(old(each->first), ignored))
                fs::rename(old(each->first), each->first, ignored);
            else
                fs::remove(each->first, ignored);
        for (; next != files.end(); ++next) {
            fs::remove(fresh(next->first), ignored);
            fs::remove(old(next->first), ignored);
        }
        throw;
    }
    for (const auto& written : files)
        fs::remove(old(written.first), ignored);
}

} // namespace Engine
