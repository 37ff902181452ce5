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
    auto beside = [](fs::path file) { return file += ".new"; };
    for (const auto& [file, text] : files) {
        std::error_code ignored;
        fs::create_directories(file.parent_path(), ignored);
        if (std::ofstream stream(beside(file), std::ios::binary); stream << text << std::flush) continue;
        for (const auto& written : files)
            fs::remove(beside(written.first), ignored);
        throw std::runtime_error(file.string() + " can't be written");
    }
    for (const auto& [file, text] : files)
        fs::rename(beside(file), file);
}

} // namespace Engine
