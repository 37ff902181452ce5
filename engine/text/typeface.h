// One font file of the system: which glyphs a run of characters becomes, and what they look like. All
// measures are in ems.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include <glm/vec2.hpp>

namespace Engine::Text {

struct ShapedGlyph {
    std::uint32_t Index;
    std::uint32_t Character; ///< where in the run it comes from
    float Advance;
    glm::vec2 Offset;
};

/// For each pixel how far it is from the glyph's edge, so that one picture serves all sizes and outlines: 128
/// on the edge, 0 and 255 at Reach outside and inside. The rows go upwards.
struct DistanceField {
    static constexpr int PixelsPerEm = 64, Reach = 14;

    glm::ivec2 Corner{0}; ///< the lower left one, in pixels from the glyph's origin
    glm::ivec2 Size{0};
    std::vector<std::uint8_t> Pixels;
};

class Typeface {
public:
    /// By a fontconfig pattern such as "Inter:style=Black"; the nearest one when that isn't installed. It
    /// stays until the program ends. Throws when the system has no font at all.
    static const Typeface& Find(const std::string& pattern);
    ~Typeface();

    /// Glyph indices; 0 where there is none.
    std::uint32_t GlyphOf(char32_t character) const;
    std::uint32_t GlyphNamed(const std::string& name) const;

    float CapitalHeight() const;
    /// Halfway between the top and the bottom of a line: where icons have their centre.
    float Middle() const;

    std::vector<ShapedGlyph> Shape(std::u32string_view run) const;
    DistanceField Draw(std::uint32_t glyph) const;

private:
    explicit Typeface(const std::string& file);

    struct Handles;
    std::unique_ptr<Handles> _handles;
};

} // namespace Engine::Text
