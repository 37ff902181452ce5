#include "engine/text/font.h"

namespace Engine::Text {

REGISTER_CONTENT(Font);

const Typeface& Font::FaceFor(char32_t character, bool isBold) const {
    isBold = isBold && !BoldFaces.empty();
    const std::vector<std::string>& patterns = isBold ? BoldFaces : Faces;
    std::vector<const Typeface*>& found = _found[isBold];
    for (std::size_t i = 0; i < patterns.size(); i++) {
        if (i == found.size()) found.push_back(&Typeface::Find(patterns[i]));
        if (found[i]->GlyphOf(character)) return *found[i];
    }
    return *found.at(0);
}

} // namespace Engine::Text
