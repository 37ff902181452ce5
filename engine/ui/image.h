// Images show a figure, a sprite or a texture; masks hide what reaches beyond them.
#pragma once

#include "engine/ui/graphic.h"

namespace Engine::Ui {

/// Content writes the fields of the figure among the image's own. A sprite takes the figure's place.
class Image final : public Graphic, public Figure {
public:
    Ref<Ui::Sprite> Sprite;
    FillMethod Fill = FillMethod::None;
    float FillAmount = 1;
    bool IsFillReversed = false; ///< from the right, from the top, or counter-clockwise
    float FillStart = 0;         ///< in degrees, clockwise from the top
    bool IsAdditive = false;
    FIELDS(Image, Sprite, Color, Hit, Material, Fill, FillAmount, IsFillReversed, FillStart, IsAdditive,
           UI_FIGURE_FIELDS);

    void SetFillAmount(float amount) { FillAmount = amount; }
    void SetGlyph(const std::string& name) { Glyph = Glyph::Named(name); }
    /// Gives the rectangle the size of the sprite.
    void SetNativeSize();
    ACTIONS_OF(Image, Graphic, SetFillAmount, SetGlyph, SetNativeSize);

    void Draw(Painter& painter) override;
};

/// A texture, often one that a camera draws. Without one nothing is seen.
class RawImage final : public Graphic {
public:
    Ref<Engine::Texture> Texture;
    glm::vec4 Uv{0, 0, 1, 1}; ///< left, bottom, right, top
    FIELDS(RawImage, Texture, Color, Hit, Material, Uv);

    void Draw(Painter& painter) override;
};

/// The objects below are seen and hit within this rectangle only. Where the object has an image, that is
/// within its border, its slanted sides and its round corners.
class Mask final : public Control {
public:
    float Margin = 0; ///< more room on all sides, for shadows and badges
    FIELDS(Mask, Margin);

    void SurroundChildren(Surroundings& surroundings) const override;
};

} // namespace Engine::Ui
