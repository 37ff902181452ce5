// The controls that are seen, and that pointers can hit. Parents are drawn before their children.
#pragma once

#include "engine/rendering/material.h"
#include "engine/ui/painter.h"
#include "engine/ui/rect.h"

namespace Engine::Ui {

class Graphic : public Control {
public:
    /// Tints faces, and leaves borders and outlines as they are; the opacity is for all of it.
    Engine::Color Color;
    /// Whether pointers stop here. Their events go to the nearest handler on this object or above.
    bool Hit = true;
    /// None, or one of the shader "Shaders/Interface", whose properties say what it can do.
    Ref<Engine::Material> Material;

    void SetColor(Engine::Color color) { Color = color; }
    ACTIONS(Graphic, SetColor);

    bool IsGraphic() const final { return true; }
    virtual void Draw(Painter& /*painter*/) {}
    /// Whether what it draws stays near its rectangle.
    virtual bool IsBounded() const { return true; }
    /// The point is in the rectangle's local space.
    virtual bool Covers(glm::vec2 point) const { return GetRect().LocalBox().Contains(point); }

protected:
    Brush MakeBrush() const;
};

/// Takes pointers without being seen: blocks what lies beneath, or makes a small control easier to hit.
class HitArea final : public Graphic {
public:
    float Margin = 0;
    FIELDS(HitArea, Margin, Hit);

    bool Covers(glm::vec2 point) const override { return GetRect().LocalBox().Grown(Margin).Contains(point); }
};

/// Multiplies the face of the image on its object by any number of colours.
class GradientEffect final : public Control {
public:
    Engine::Gradient Gradient;
    FIELDS(GradientEffect, Gradient);
};

} // namespace Engine::Ui
