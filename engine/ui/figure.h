// What the interface is drawn of: a figure fills a box, and a sprite is a few figures or a texture.
#pragma once

#include "engine/graphics/texture.h"
#include "engine/text/typeface.h"

namespace Engine::Ui {

/// An icon of the default font, written as its name.
struct Glyph {
    std::string Name;
    const Text::Typeface* Face = nullptr;
    std::uint32_t Index = 0;

    /// Throws when there is none of that name. An empty one is no glyph.
    static Glyph Named(const std::string& name);
};

enum class Form { Box, Circle, Hexagon };
ENUM_NAMES(Form, Box, Circle, Hexagon);

#define UI_FIGURE_FIELDS                                                                                     \
    Form, Glyph, Round, Leaf, Corners, Slant, Ring, Top, Bottom, IsAcross, Border, BorderColor, LipHeight,   \
        Lip, CellWidth, StripeWidth, OtherTop, OtherBottom, Shadow, ShadowColor, Glow, GlowColor

/// Lengths are units of the interface. As it starts, it is a white box.
struct Figure {
    Ui::Form Form = Form::Box; ///< a circle in a long box is a pill
    Ui::Glyph Glyph;           ///< in place of the form; its border lies outside
    float Round = 0;
    float Leaf = 0;       ///< the radius top left and bottom right; the other corners have a third of it
    glm::vec4 Corners{0}; ///< clockwise from the top left
    float Slant = 0;      ///< in degrees, to the right
    float Ring = 0;       ///< it is hollow, with a wall so thick

    Color Top;
    std::optional<Color> Bottom;
    bool IsAcross = false; ///< the gradient runs from left to right
    float Border = 0;
    std::optional<Color> BorderColor;
    float LipHeight = 0; ///< a darker edge along the bottom, within the border
    Color Lip = Color::Black;
    float CellWidth = 0; ///< lines in the border's colour divide it
    /// It is repeated sideways at this width, and every second one has the other colours.
    float StripeWidth = 0;
    Color OtherTop, OtherBottom;

    float Shadow = 0; ///< a hard one, so far down
    std::optional<Color> ShadowColor;
    float Glow = 0;
    Color GlowColor;

    FIELDS(Figure, UI_FIGURE_FIELDS);

    /// Of the corners, in a box of that size.
    glm::vec4 Radii(glm::vec2 size) const;
};

class Sprite;

struct SpriteLayer : Figure {
    glm::vec2 At{0};               ///< of its middle from the sprite's, y up
    std::optional<glm::vec2> Size; ///< else the whole sprite
    float Turn = 0;                ///< in degrees, counter-clockwise
    Ref<Ui::Sprite> Sprite;        ///< in place of the figure
    FIELDS_OF(SpriteLayer, Figure, At, Size, Turn, Sprite);
};

/// Layers are scaled as a whole, borders too, and keep their proportions. A texture is stretched.
class Sprite : public Asset {
public:
    std::vector<SpriteLayer> Layers; ///< from back to front
    glm::vec2 Size{48};              ///< that the layers are drawn for
    Ref<Engine::Texture> Texture;
    glm::vec4 Slices{0}; ///< the texture's pixels left, top, right and bottom that aren't stretched
    FIELDS(Sprite, Layers, Size, Texture, Slices);

    glm::vec2 NativeSize() const { return Texture ? glm::vec2(Texture->Size()) : Size; }
};

} // namespace Engine::Ui

template<>
struct Engine::WrittenAs<Engine::Ui::Glyph> {
    using Form = std::string;
    static std::string Save(const Ui::Glyph& glyph) { return glyph.Name; }
    static void Load(const std::string& name, Ui::Glyph& glyph) { glyph = Ui::Glyph::Named(name); }
};
