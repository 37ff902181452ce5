/*
 * Fits root canvases to the screen and passes settings down the tree: Surround alters the
 * surroundings that hold for the object and what is below it.
 */
#include "engine/ui/canvas.h"

#include "engine/graphics/screen.h"
#include "engine/ui/interface.h"
#include "engine/ui/look.h"

namespace Engine::Ui {

REGISTER_CONTENT(Canvas);
REGISTER_CONTENT(CanvasGroup);

float Canvas::ScaleFactor() {
    glm::vec2 factors = glm::vec2(MainScreen().Size()) / MainLook().ReferenceSize;
    // The smaller factor lets the whole reference size fit: factors of 2 and 1.5 give 1.5.
    return std::min(factors.x, factors.y);
}

Box Canvas::SafeArea() {
    return {{}, MainScreen().Size()};
}

void Canvas::OnEnable() {
    Control::OnEnable();
    GetRect().IsHidden = false;
    MainInterface().Add(*this);
    FitScreen();
}

void Canvas::OnDisable() {
    // If this runs while the canvas itself is still enabled, its rectangle doesn't count as
    // hidden.
    GetRect().IsHidden = !IsEnabled();
    MainInterface().Remove(*this);
    Control::OnDisable();
}

void Canvas::FitScreen() {
    if (IsRoot()) GetRect().CoverScreen(MainScreen().Size(), ScaleFactor());
}

void Canvas::Surround(Surroundings& surroundings) const {
    if (!TakesPointers) surroundings.TakesPointers = false;
    if (!OverrideSorting && !IsRoot()) return;
    surroundings.SortingOrder = SortingOrder;
    // Clip and mask start afresh, while opacity, grey and pointer limits from above stay in force.
    surroundings.Clip = Surroundings().Clip;
    surroundings.Mask = {};
}

void CanvasGroup::Surround(Surroundings& surroundings) const {
    surroundings.Alpha *= std::clamp(Alpha, 0.f, 1.f);
    surroundings.Grey = std::max(surroundings.Grey, Grey);
    surroundings.IsInteractable &= Interactable;
    surroundings.TakesPointers &= BlocksRaycasts && Alpha > 0;
}

} // namespace Engine::Ui
