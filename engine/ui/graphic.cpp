/*
 * Makes a graphic's brush from its own colour and the gradient on its object.
 */
#include "engine/ui/graphic.h"

namespace Engine::Ui {

REGISTER_CONTENT(HitArea);
REGISTER_CONTENT(GradientEffect);

Brush Graphic::MakeBrush() const {
    Brush brush{.Tint = Color};
    for (const Control* control : GetRect().Controls()) {
        if (control->IsGraphic()) continue;
        // The brush points into the effect instead of copying it; the last effect found wins.
        if (auto* effect = dynamic_cast<const GradientEffect*>(control)) brush.Gradient = &effect->Gradient;
    }
    return brush;
}

} // namespace Engine::Ui
