/*
 * Turns an image's fields into a brush for the painter, and narrows the surroundings of a mask's
 * children. Clips of nested masks intersect, while a rounded or slanted mask replaces the one
 * above it.
 */
#include "engine/ui/image.h"

#include "engine/math/numbers.h"

namespace Engine::Ui {

REGISTER_CONTENT(Image);
REGISTER_CONTENT(RawImage);
REGISTER_CONTENT(Mask);

void Image::SetNativeSize() {
    if (!Sprite) return;
    Rect& rect = GetRect();
    rect.SetAnchorMax(rect.AnchorMin());
    rect.SetSizeDelta(Sprite->NativeSize());
}

void Image::Draw(Painter& painter) {
    Brush brush = MakeBrush();
    brush.IsAdditive = IsAdditive;
    brush.Fill = Fill;
    brush.Amount = Math::Clamp01(FillAmount);
    brush.IsReversed = IsFillReversed;
    brush.StartAngle = FillStart;
    Box box = GetRect().LocalBox();
    Sprite ? painter.DrawSprite(*Sprite, box, brush) : painter.DrawFigure(*this, box, brush);
}

void RawImage::Draw(Painter& painter) {
    if (Texture)
        painter.DrawPicture(*Texture, {{Uv.x, Uv.y}, {Uv.z, Uv.w}}, {}, GetRect().LocalBox(), MakeBrush());
}

void Mask::SurroundChildren(Surroundings& surroundings) const {
    const auto* image = Object().Find<Image>();
    Box box = GetRect().LocalBox();
    // A border of 3 with no Margin gives -3, which shrinks the box to the border's inner edge.
    float margin = Margin - (image ? image->Border : 0);
    const Box onScreen = surroundings.ToScreen.Bounds(box.Grown(margin));
    const float slant = image ? std::tan(glm::radians(image->Slant)) : 0;
    // Slanted sides lean out by half the height times the tangent, so a height of 100 and a
    // tangent of 0.2 widen the clip by 10 on either side.
    const glm::vec2 aside(std::abs(slant) * onScreen.Size().y / 2, 0);
    surroundings.Clip = surroundings.Clip.Within({onScreen.Min - aside, onScreen.Max + aside});
    glm::vec4 radii = image ? image->Radii(box.Size()) : glm::vec4(0);
    // An upright box with square corners needs only the clip. Radii follow the margin: 8 within a
    // border of 3 becomes 5.
    if (radii != glm::vec4(0) || slant != 0)
        surroundings.Mask = {onScreen, glm::max(radii + margin, 0.f) * surroundings.ToScreen.Scale(), slant};
}

} // namespace Engine::Ui
