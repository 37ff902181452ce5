/*
 * Reads a file's bytes through a string stream, in binary mode so that line endings stay
 * unchanged.
 */
#include "engine/core/read_text.h"

#include <fstream>
#include <sstream>

namespace Engine {

std::optional<std::string> ReadText(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    if (!stream) return std::nullopt;
    std::ostringstream text;
    text << stream.rdbuf();
    return std::move(text).str();
}

} // namespace Engine
