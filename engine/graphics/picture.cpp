/*
 * Stores packed pixels from the bottom row up and converts them to and from PNG through stb.
 * LoadPng reads the whole file and leaves the checks to DecodePng; saving and decoding both turn
 * the rows over with UpsideDown.
 */
#include "engine/graphics/picture.h"

#include <cstring>
#include <fstream>

#include <fmt/format.h>
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>

namespace Engine {

namespace {

// Bounds a decoded picture to 8192 * 8192 * 4 bytes, or 256 MB.
constexpr int LongestSide = 8192;

/// Files have their top row first.
Picture UpsideDown(Picture picture) {
    auto row = [&](int y) { return picture.Pixels.begin() + std::ptrdiff_t(y) * picture.Size.x; };
    // Of five rows, 0 and 4 swap, then 1 and 3; the middle one stays.
    for (int y = 0; y < picture.Size.y / 2; y++)
        std::swap_ranges(row(y), row(y + 1), row(picture.Size.y - 1 - y));
    return picture;
}

} // namespace

Picture::Picture(glm::ivec2 size, Color fill)
    : Size(size), Pixels(std::size_t(size.x) * size.y, fill.Packed()) {}

Color Picture::At(int x, int y) const {
    if (x < 0 || y < 0 || x >= Size.x || y >= Size.y)
        throw std::out_of_range(fmt::format("({0}, {1}) is outside the picture", x, y));
    return Color::Unpack(Pixels[std::size_t(y) * Size.x + x]);
}

void Picture::Paste(const Picture& other, glm::ivec2 corner) {
    // Clips to both pictures: one 10 wide at x = -2 fills columns 0 to 7 from its own 2 to 9.
    // Without overlap the loops don't run.
    glm::ivec2 from = glm::max(corner, 0), to = glm::min(corner + other.Size, Size);
    for (int y = from.y; y < to.y; y++) {
        for (int x = from.x; x < to.x; x++)
            Pixels[y * Size.x + x] = other.Pixels[(y - corner.y) * other.Size.x + x - corner.x];
    }
}

void Picture::SavePng(const std::filesystem::path& file) const {
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path());
    if (!stbi_write_png(file.c_str(), Size.x, Size.y, 4, UpsideDown(*this).Pixels.data(), Size.x * 4))
        throw std::runtime_error(file.string() + " can't be written");
}

Picture Picture::LoadPng(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    if (!stream) throw std::runtime_error("there is no file " + file.string());
    return DecodePng(std::vector<std::uint8_t>(std::istreambuf_iterator<char>(stream), {}));
}

Picture Picture::DecodePng(std::span<const std::uint8_t> bytes) {
    // The library reads many more formats, none of which should get to see data from outside.
    constexpr std::array<std::uint8_t, 4> signature{0x89, 'P', 'N', 'G'};
    // The library takes the length as an int.
    const int length = static_cast<int>(std::min<std::size_t>(bytes.size(), std::numeric_limits<int>::max()));
    glm::ivec2 size;
    // The length is tested first, since first(4) needs four bytes. The size comes from the header
    // alone, so an oversized picture is refused before its pixels are decoded.
    if (length < 4 || !std::ranges::equal(bytes.first(4), signature) ||
        !stbi_info_from_memory(bytes.data(), length, &size.x, &size.y, nullptr) ||
        std::max(size.x, size.y) > LongestSide)
        throw std::runtime_error("this is no PNG of a usable size");
    // Asks for four channels whatever the file has, so each pixel fills one 32-bit value in the
    // copy below.
    std::unique_ptr<stbi_uc, void (*)(void*)> pixels(
        stbi_load_from_memory(bytes.data(), length, &size.x, &size.y, nullptr, 4), stbi_image_free);
    if (!pixels) throw std::runtime_error("the PNG is damaged");
    Picture picture(size);
    std::memcpy(picture.Pixels.data(), pixels.get(), picture.Pixels.size() * 4);
    return UpsideDown(std::move(picture));
}

} // namespace Engine
