// A joystick on the screen for whoever reads it; it drives no action. Base and stick are anchored at the
// lower left of the canvas.
#pragma once

#include "client/services/input/fade_group.h"
#include "engine/ui/pointers.h"

namespace Quarvel {

class ScreenJoystick final : public Engine::SceneComponent,
                             public Engine::Ui::IPressHandler,
                             public Engine::Ui::IDragHandler {
public:
    /// Otherwise the base comes to the finger, follows it, and is seen only while it is down.
    bool IsFixed = false;

    bool Enabled() const { return _enabled; }
    void Enable(bool enabled);

    bool IsPressed() const { return _pointerId && Distance() > _deadRadius; }
    glm::vec2 Delta() const { return _delta; }
    float Distance() const { return glm::length(_delta); }
    float DistanceNormalized() const;
    /// In degrees, counter-clockwise from the right. It stays when the stick is let go.
    float Direction() const { return _direction; }
    float Input() const { return IsPressed() ? _direction : 0; }
    float Sensitivity() const { return _sensivity; }

    void Show() const { _fadeGroup->SetActive(true); }
    void Hide() const { _fadeGroup->SetActive(false); }
    void DisableVisual() const;
    void ResetJoystick() const;
    static glm::vec2 ScreenToCanvas(glm::vec2 point);

    void OnPointerDown(const Engine::Ui::PointerEvent& event) override;
    void OnDrag(const Engine::Ui::PointerEvent& event) override;
    void OnPointerUp(const Engine::Ui::PointerEvent& event) override;
    bool WaitsForThreshold() const override { return false; }

private:
    void OnCreate() override { Enable(true); }

    float _radius = 100;
    float _deadRadius = 5;
    float _sensivity = 1;
    Engine::Ref<Engine::SceneObject> _draggableArea;
    Engine::Ref<FadeGroup> _fadeGroup;
    Engine::Ref<Engine::Ui::Rect> _base, _stick;

    bool _enabled = false;
    std::optional<int> _pointerId;
    glm::vec2 _delta{0};
    float _direction = 0;

    FIELDS(ScreenJoystick, _radius, _deadRadius, _draggableArea, _fadeGroup, _base, _stick, _sensivity,
           IsFixed);
};

} // namespace Quarvel
