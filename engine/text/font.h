// A font as content names it: typefaces of the system, of which each letter takes the first that has it.
//
//     {"Font": {"Faces": ["League Spartan:style=Black", "Inter:style=Black"],
//               "Icons": "Material Design Icons"}}
#pragma once

#include "engine/scenes/assets.h"
#include "engine/text/typeface.h"

namespace Engine::Text {

class Font : public Asset {
public:
    std::vector<std::string> Faces{"sans"};
    std::vector<std::string> BoldFaces; ///< none: there is nothing bolder
    std::string Icons;                  ///< the typeface whose glyphs are called by their names
    FIELDS(Font, Faces, BoldFaces, Icons);

    const Typeface& FaceFor(char32_t character, bool isBold) const;
    const Typeface& IconFace() const { return Typeface::Find(Icons); }
    float CapitalHeight() const { return FaceFor('H', false).CapitalHeight(); }

private:
    mutable std::vector<const Typeface*> _found[2]; ///< plain and bold, as far as they were needed
};

} // namespace Engine::Text
