// Canvases are the roots of the interface, and say what lies over what. Groups fade what is below them.
#pragma once

#include "engine/ui/graphic.h"

namespace Engine::Ui {

/// One without a rectangle above it covers the screen, scaled as look.h says. Switched off, it hides all
/// below.
class Canvas final : public Control {
public:
    /// Higher ones are drawn later and hit first; equal ones go by the tree.
    int SortingOrder = 0;
    /// Without it, one within another has that one's order. With it, it also escapes the masks above.
    bool OverrideSorting = false;
    bool TakesPointers = true;
    FIELDS(Canvas, SortingOrder, OverrideSorting, TakesPointers);

    bool IsRoot() const { return GetRect().Parent() == nullptr; }
    /// One that is shown does this by itself.
    void FitScreen();
    /// Pixels a unit.
    static float ScaleFactor();
    /// Where nothing of the device covers the screen. On a desktop that is all of it.
    static Box SafeArea();

    void Surround(Surroundings& surroundings) const override;

private:
    friend class Interface;
    void OnCreate() override { GetRect().IsHidden = !IsEnabled(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnMoved() override { FitScreen(); }
};

class CanvasGroup final : public Control {
public:
    float Alpha = 1;
    /// Without it, pointers still stop here, but nothing hears of them.
    bool Interactable = true;
    /// Without it, pointers pass through.
    bool BlocksRaycasts = true;
    float Grey = 0; ///< 1 takes all colour away
    FIELDS(CanvasGroup, Alpha, Interactable, BlocksRaycasts, Grey);

    void SetAlpha(float alpha) { Alpha = alpha; }
    void SetGrey(float grey) { Grey = grey; }
    ACTIONS(CanvasGroup, SetAlpha, SetGrey);

    void Surround(Surroundings& surroundings) const override;
};

} // namespace Engine::Ui
