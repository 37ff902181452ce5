// One texture with the distance fields of all glyphs that have been drawn.
#pragma once

#include "engine/graphics/texture.h"
#include "engine/text/typeface.h"

namespace Engine::Text {

class GlyphAtlas {
public:
    struct Entry {
        glm::vec2 Min{0}, Max{0}; ///< in ems from the glyph's origin; equal when there is nothing to see
        glm::vec2 UvMin{0}, UvMax{0};
    };

    const Entry& Find(const Typeface& face, std::uint32_t glyph);
    const Engine::Texture& Texture() const { return _texture; }
    /// Between frames. A full atlas has left glyphs out; it then starts anew with those that are still
    /// needed.
    void MakeRoom();

private:
    static constexpr int Side = 2048;

    Engine::Texture _texture{{Side, Side}, Texture::Format::Red};
    std::map<std::pair<const Typeface*, std::uint32_t>, Entry> _entries;
    glm::ivec2 _next{0};
    int _rowHeight = 0;
    bool _isFull = false;
};

} // namespace Engine::Text
