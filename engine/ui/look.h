// What holds for the whole interface: the entry "Interface" of content/Theme.json.
#pragma once

#include "engine/graphics/color.h"
#include "engine/text/font.h"

namespace Engine::Ui {

struct Look {
    /// In units. The interface is scaled so that this much of it always fits on the screen.
    glm::vec2 ReferenceSize{1280, 720};
    std::string Font;         ///< of labels that name none, and of glyphs
    Color Ink = Color::Black; ///< of borders, outlines and shadows that name none
    /// What black and white become when they are greyed out.
    Color GreyDark{0.4f, 0.4f, 0.4f}, GreyLight{0.85f, 0.85f, 0.85f};
    FIELDS(Look, ReferenceSize, Font, Ink, GreyDark, GreyLight);

    const Text::Font& DefaultFont() const;
};

const Look& MainLook();

} // namespace Engine::Ui
