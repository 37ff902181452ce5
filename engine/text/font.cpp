/*
 * Picks the typeface for a letter: the first listed one that has it, then a system typeface
 * searched for by that letter, then the first listed one again.
 */
#include "engine/text/font.h"

#include <fmt/format.h>

namespace Engine::Text {

REGISTER_CONTENT(Font);

const Typeface& Font::FaceFor(char32_t character, bool isBold) const {
    isBold = isBold && !BoldFaces.empty();
    const std::vector<std::string>& patterns = isBold ? BoldFaces : Faces;
    std::vector<const Typeface*>& found = _found[isBold];
    for (std::size_t i = 0; i < patterns.size(); i++) {
        // Looked up once, in list order, so found[i] belongs to patterns[i].
        if (i == found.size()) found.push_back(&Typeface::Find(patterns[i]));
        if (found[i]->GlyphOf(character)) return *found[i];
    }
    // Players write in every script.
    if (character > ' ') {
        const Typeface& other =
            Typeface::Find(fmt::format("sans:bold:charset={0:x}", static_cast<std::uint32_t>(character)));
        if (other.GlyphOf(character)) return other;
    }
    return *found.at(0);
}

} // namespace Engine::Text
