// The controls of a match on the screen, for fingers and the mouse. They stand below a TouchController, each
// on an object that can be hit.
#pragma once

#include "client/elements/base_element.h"
#include "client/services/input/input_service.h"
#include "engine/ui/pointers.h"
#include "engine/ui/rect.h"

namespace Quarvel {

class TouchController final : public Engine::SceneComponent {
public:
    std::weak_ptr<Engine::InputPlayer> Player;
    bool DisableMouseInputWhenEnabled = false;

    /// Lets go of all controls.
    void ClearControlValues();
};

/// One pointer at a time works it.
class TouchControl : public Engine::SceneComponent,
                     public Engine::Ui::IPressHandler,
                     public Engine::Ui::IDragHandler {
public:
    using PointerEvent = Engine::Ui::PointerEvent;

    bool IsPressed() const { return _pointerId.has_value(); }
    void LetGo();

    void OnPointerDown(const PointerEvent& event) final;
    void OnDrag(const PointerEvent& event) final;
    void OnPointerUp(const PointerEvent& event) final;
    bool WaitsForThreshold() const final { return false; }

protected:
    virtual void Pressed(const PointerEvent&, Engine::InputPlayer&) {}
    virtual void Dragged(const PointerEvent&, Engine::InputPlayer&) {}
    virtual void Released(Engine::InputPlayer&) {}

private:
    void OnDisable() override { LetGo(); }

    std::optional<int> _pointerId;
    std::weak_ptr<Engine::InputPlayer> _player;
};

/// Its own rectangle is where a touch may land.
class TouchJoystick final : public TouchControl {
public:
    bool MoveToTouchPosition = true;
    /// The base is pulled along when the finger goes beyond the stick's reach.
    bool FollowTouchPosition = false;

    /// Until the finger is lifted.
    void PlaceAt(glm::vec2 screenPoint);

private:
    void Pressed(const PointerEvent& event, Engine::InputPlayer& player) override;
    void Dragged(const PointerEvent& event, Engine::InputPlayer& player) override;
    void Released(Engine::InputPlayer& player) override;
    void OnUpdate() override;
    void Tilt(glm::vec2 way, Engine::InputPlayer& player) const;

    Engine::Ref<Engine::Ui::Rect> _base;  ///< is seen only by those who play by touch
    Engine::Ref<Engine::Ui::Rect> _stick; ///< below the base
    float _radius = 70;
    float _deadZone = 0.12f; ///< as a share of the radius
    FIELDS(TouchJoystick, _base, _stick, _radius, _deadZone, MoveToTouchPosition, FollowTouchPosition);
};

/// A drag across it turns the hero.
class TouchPad final : public TouchControl {
    void Dragged(const PointerEvent& event, Engine::InputPlayer& player) override;

    float _perUnit = 0.05f;
    FIELDS(TouchPad, _perUnit);
};

class TouchButton final : public TouchControl {
public:
    InputButtonType Button = InputButtonType::Button1;
    bool Interactable = true;
    FIELDS(TouchButton, Button, Interactable);

private:
    void Pressed(const PointerEvent& event, Engine::InputPlayer& player) override;
};

/// Moves a joystick to where a touch lands on this object.
class PackageTouchJoystick final : public Engine::SceneComponent, public Engine::Ui::IPressHandler {
public:
    void OnPointerDown(const Engine::Ui::PointerEvent& event) override;
    void OnPointerUp(const Engine::Ui::PointerEvent& event) override;

private:
    Engine::Ref<TouchJoystick> _joystick;
    std::optional<int> _pointerId;
    FIELDS(PackageTouchJoystick, _joystick);
};

/// Binds the controller on its object, where no HUD does.
class PackageTouchJoystickSetup final : public BaseElement {
    void OnIniting() override { Use<InputService>().Bind(*Engine::Ref(Object().Find<TouchController>())); }
};

} // namespace Quarvel
