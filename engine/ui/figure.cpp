/*
 * Looks up icons in the default font, where index 0 means there is none, and works out corner
 * radii.
 */
#include "engine/ui/figure.h"

#include "engine/ui/look.h"

namespace Engine::Ui {

REGISTER_CONTENT(Sprite);

Glyph Glyph::Named(const std::string& name) {
    if (name.empty()) return {};
    const Text::Typeface& face = MainLook().DefaultFont().IconFace();
    std::uint32_t index = face.GlyphNamed(name);
    if (index == 0) throw std::runtime_error("there is no glyph " + name);
    return {name, &face, index};
}

glm::vec4 Figure::Radii(glm::vec2 size) const {
    float most = std::min(size.x, size.y) / 2;
    if (Form == Form::Circle) return glm::vec4(most);
    // A Leaf of 12 gives 12, 4, 12 and 4, unless Corners or Round are larger; half the shorter
    // side is the limit.
    glm::vec4 radii = glm::max(glm::max(Corners, Round), Leaf * glm::vec4(1, 1 / 3.f, 1, 1 / 3.f));
    return glm::min(radii, most);
}

} // namespace Engine::Ui
