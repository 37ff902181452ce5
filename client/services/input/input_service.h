// The controls of a match, the keys of the menus and the gestures on a scene, with the player's settings for
// them. content/InputManager.json says what drives what.
#pragma once

#include "client/services/input/gestures.h"
#include "client/services/stored.h"
#include "engine/input/input_player.h"
#include "engine/reactive/property.h"

namespace Quarvel {

class TouchController;
class TouchJoystick;

// The numbers are the ids of the actions.
enum class JoystickAxis { Vertical, Horisontal, Touch = 5 };
enum class InputButtonType {
    Button1 = 4,
    Button2 = 6,
    Button3,
    Button4,
    Button5,
    Button6,
    Button7,
    Button8,
    Button9
};
ENUM_NAMES(JoystickAxis, Vertical, Horisontal, Touch);
ENUM_NAMES(InputButtonType, Button1, Button2, Button3, Button4, Button5, Button6, Button7, Button8, Button9);

class InputService {
public:
    /// The settings outlive it. In the editor they say whether it is played by touch; elsewhere the device
    /// does.
    InputService(ILocalStorageProvider& storage, const ServicesSettings& settings, bool isEditor);
    void Dispose();

    // Each frame the axes are told first, then the buttons, then the keys.

    /// Also in the frames in which it is 0. Touch is the turn of this frame, in degrees.
    [[nodiscard]] Engine::Subscription OnAxis(JoystickAxis axis, std::function<void(float)> listener);
    [[nodiscard]] Engine::Subscription OnButton(InputButtonType button, std::function<void()> listener);
    [[nodiscard]] Engine::Subscription OnKey(Engine::KeyCode key, std::function<void()> listener);

    /// While it is wanted the pointer is captured, unless Control is held, and the mouse turns.
    void WantPointer(bool wanted);
    enum class Legs { Rest, Walk };
    /// For what lies over a match and needs the pointer, whatever the match wants.
    [[nodiscard]] Engine::Subscription FreePointerWhileKept(Legs legs = Legs::Rest);
    /// What the player has used last.
    const Engine::Observable<Engine::Device>& CurrentDevice() const { return _device; }
    /// What to press on that device; None for touch.
    Engine::KeyCode KeyOf(InputButtonType button) const {
        return _packagePlayer->KeyOf(int(button), _device.Get());
    }

    // The controls on the screen

    void RegisterTouch(TouchController& controller, TouchJoystick& joystick);
    void ClearTouch() { _joystick = {}; }
    /// Lets the controls below it drive the actions.
    void Bind(TouchController& controller) const;
    /// Calls off all presses and drags in the interface.
    void ClearInput() const;

    // Gestures. What is added while there is no scene is passed over; the rest ends with its scene.

    void CreateInputForScene(Engine::Camera& camera);
    void ClearInputForScene();
    [[nodiscard]] Engine::Subscription AddListener(ITouchListener& listener);
    /// In each of the roles ITapObject, ILongTapObject and IMovableObject that it has.
    [[nodiscard]] Engine::Subscription AddObject(Engine::SceneComponent& object);
    void SetInputDisabled(bool isDisabled);

    // Settings

    /// Of turning, in percent.
    int Sensitivity() const { return _data->Sensitivity; }
    void SetSensitivity(int percent) { _data.Set(&Data::Sensitivity, percent); }
    /// The joystick stays where the touch began; otherwise it follows the finger.
    bool FixJoystick() const { return _data->FixJoystick; }
    void SetFixJoystick(bool isFixed);
    /// A joystick that is shown keeps its ways.
    void Reset() { _data.Set(Defaults()); }

private:
    struct Data {
        int Sensitivity = 0;
        bool FixJoystick = false;
        FIELDS(Data, Sensitivity, FixJoystick);
    };
    static Data Defaults() { return {.Sensitivity = 30, .FixJoystick = true}; }

    void Update();
    float MultiplierOf(JoystickAxis axis) const;
    void UpdateJoystick() const;

    const ServicesSettings& _settings;
    Stored<Data> _data;
    bool _isMatchRotateTouch;
    std::shared_ptr<Engine::InputPlayer> _packagePlayer;
    bool _wantsPointer = false;
    std::weak_ptr<const void> _pointerRelease, _rest;
    Engine::Property<Engine::Device> _device;
    Engine::Event<> _axisListeners, _buttonListeners, _keyListeners;
    Engine::Ref<TouchJoystick> _joystick;
    std::shared_ptr<InputFacade> _facade;
    Engine::Subscription _eachFrame;
};

} // namespace Quarvel
