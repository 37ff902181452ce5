// Pixels in memory, and PNG files of them.
#pragma once

#include <filesystem>
#include <span>

#include "engine/graphics/color.h"

namespace Engine {

/// Like all places on the screen, (0, 0) is the bottom left corner.
struct Picture {
    glm::ivec2 Size{0};
    std::vector<std::uint32_t> Pixels; ///< Color::Packed, row by row from the bottom

    Picture() = default;
    explicit Picture(glm::ivec2 size, Color fill = Color::Clear);

    /// Throws outside the picture.
    Color At(int x, int y) const;
    /// Copies another picture into this one, as far as it fits.
    void Paste(const Picture& other, glm::ivec2 corner);

    /// Makes the folders on the way. Throws when the file can't be written.
    void SavePng(const std::filesystem::path& file) const;
    /// These throw for anything but a PNG of at most 8192 pixels a side.
    static Picture LoadPng(const std::filesystem::path& file);
    static Picture DecodePng(std::span<const std::uint8_t> bytes);
};

} // namespace Engine
