/*
 * Draws a glyph on its first request and packs the pictures into the shared texture in rows, from
 * left to right. Places are not given back one by one; MakeRoom drops all of them together.
 * References from Find hold until then.
 */
#include "engine/text/glyph_atlas.h"

namespace Engine::Text {

const GlyphAtlas::Entry& GlyphAtlas::Find(const Typeface& face, std::uint32_t glyph) {
    auto [known, isNew] = _entries.try_emplace({&face, glyph});
    Entry& entry = known->second;
    if (!isNew) return entry;
    DistanceField field = face.Draw(glyph);
    if (field.Pixels.empty()) return entry;

    if (_next.x + field.Size.x > Side) _next = {0, _next.y + std::exchange(_rowHeight, 0)};
    _isFull |= _next.y + field.Size.y > Side;
    // The empty entry stays known, so the glyph is not drawn again before MakeRoom.
    if (_isFull) return entry;
    _texture.Write(_next, field.Size, field.Pixels);
    // From the middle of the outermost pixels, so that the neighbours don't show.
    glm::vec2 first(0.5f), last = glm::vec2(field.Size) - 0.5f, corner = field.Corner, place = _next;
    constexpr float em = DistanceField::PixelsPerEm, side = Side;
    entry = {(corner + first) / em, (corner + last) / em, (place + first) / side, (place + last) / side};
    _next.x += field.Size.x;
    _rowHeight = std::max(_rowHeight, field.Size.y);
    return entry;
}

void GlyphAtlas::MakeRoom() {
    if (!std::exchange(_isFull, false)) return;
    _entries.clear();
    _next = {};
    _rowHeight = 0;
}

} // namespace Engine::Text
