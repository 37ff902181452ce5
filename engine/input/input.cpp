#include "engine/input/input.h"

#include <SDL.h>

#include "engine/core/log.h"
#include "engine/graphics/screen.h"
#include "engine/time/frame_loop.h"

namespace Engine {
namespace {

constexpr Uint32 Subsystems = SDL_INIT_EVENTS | SDL_INIT_GAMECONTROLLER;
constexpr float TriggerPress = 0.5f, TriggerRelease = 0.4f;
/// A stick that merely drifts doesn't make the pad the device in use.
constexpr float StickInUse = 0.5f;

/// The events of one lane stay in order: once one of them has to wait for the next frame, all later ones do.
enum Lane { Keyboard, Mouse, Fingers, Pad, WindowEvents, LaneCount };

Lane LaneOf(const SDL_Event& event) {
    if (event.type >= SDL_KEYDOWN && event.type < SDL_MOUSEMOTION) return Keyboard;
    if (event.type >= SDL_MOUSEMOTION && event.type <= SDL_MOUSEWHEEL) return Mouse;
    if (event.type >= SDL_FINGERDOWN && event.type <= SDL_FINGERMOTION) return Fingers;
    if (event.type >= SDL_CONTROLLERAXISMOTION && event.type < SDL_FINGERDOWN) return Pad;
    return WindowEvents;
}

/// A key, a button or a finger goes down or up. What only changes the others, such as Alt, is none of them.
struct Turn {
    Lane Of;
    Sint64 Key;
    bool IsDown;
};

bool IsModifier(SDL_Scancode key) {
    return key >= SDL_SCANCODE_LCTRL && key <= SDL_SCANCODE_RGUI;
}

std::optional<Turn> TurnOf(const SDL_Event& event) {
    switch (event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        if (event.key.repeat || IsModifier(event.key.keysym.scancode)) return std::nullopt;
        return Turn{Keyboard, event.key.keysym.scancode, event.type == SDL_KEYDOWN};
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        return Turn{Mouse, event.button.button, event.type == SDL_MOUSEBUTTONDOWN};
    case SDL_FINGERDOWN:
    case SDL_FINGERUP:
        return Turn{Fingers, event.tfinger.fingerId, event.type == SDL_FINGERDOWN};
    case SDL_CONTROLLERBUTTONDOWN:
    case SDL_CONTROLLERBUTTONUP:
        return Turn{Pad, event.cbutton.button, event.type == SDL_CONTROLLERBUTTONDOWN};
    default:
        return std::nullopt;
    }
}

/// Before a picture that stands still one presses on and on, and means what is seen there. Only the first
/// press counts then, and whatever is still held. What is typed stays whole.
void ForgetVainPresses(std::vector<SDL_Event>& events, bool isTyping) {
    bool hasPressed = false;
    std::vector<SDL_Event> kept;
    for (auto event = events.begin(); event != events.end(); ++event) {
        const std::optional<Turn> press = TurnOf(*event);
        auto endsIt = [&](const SDL_Event& later) {
            const std::optional<Turn> turn = TurnOf(later);
            return turn && !turn->IsDown && turn->Of == press->Of && turn->Key == press->Key;
        };
        const bool isClosed = press && press->IsDown && !(isTyping && press->Of == Keyboard) &&
                              std::any_of(event, events.end(), endsIt);
        if (!isClosed || !std::exchange(hasPressed, true)) kept.push_back(*event);
    }
    events = std::move(kept);
}

KeyCode After(KeyCode first, int steps) {
    return static_cast<KeyCode>(static_cast<int>(first) + steps);
}

/// Fingers on a laptop's touch pad move the mouse; they aren't on the screen.
bool IsTouchPad(SDL_TouchID device) {
    // SDL must not be asked about a device that it doesn't know.
    for (int i = 0; i < SDL_GetNumTouchDevices(); i++) {
        if (SDL_GetTouchDevice(i) == device) return SDL_GetTouchDeviceType(device) != SDL_TOUCH_DEVICE_DIRECT;
    }
    return false;
}

} // namespace

/// Turns SDL's events into the state of an Input. Its Take functions say false for what has to wait.
class InputPump {
public:
    explicit InputPump(Input& input) : _input(input), _now(input._now), _frame(input._frame) {
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // else they only become an event
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        // The focus is judged here, where it is also known without a window.
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
        _isOpen = SDL_InitSubSystem(Subsystems) == 0;
        if (!_isOpen) Log::Warning("No input devices: {}", SDL_GetError());
        _eachFrame = MainLoop().On(Phase::Input, [this] {
            auto alive = _input._pump.lock(); // a listener may let go of the last subscription
            Pump();
            _input.Polled();
        });
    }

    ~InputPump() {
        _input.CapturePointer(false);
        _now = {};
        _frame = {};
        for (SDL_GameController* pad : Pads)
            SDL_GameControllerClose(pad);
        if (_isOpen) SDL_QuitSubSystem(Subsystems);
    }

    std::vector<SDL_GameController*> Pads;

private:
    void Pump() {
        _frame = {.WasTyping = _now.IsTyping, .IsBehind = !_waiting.empty()};
        AgeTouches();
        std::vector<SDL_Event> events = std::exchange(_waiting, {});
        for (SDL_Event event; SDL_PollEvent(&event);)
            events.push_back(event);
        constexpr double Hang = 0.5; // seconds
        if (MainLoop().Clock.RealDeltaTime > Hang) ForgetVainPresses(events, _now.IsTyping);

        std::bitset<LaneCount> blocked;
        for (const SDL_Event& event : events) {
            Lane lane = LaneOf(event);
            if (!blocked[lane] && Take(event)) continue;
            blocked[lane] = true;
            _waiting.push_back(event);
        }
        PollSticks();
    }

    bool Take(const SDL_Event& event) {
        switch (event.type) {
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            return TakeKey(event.key);
        case SDL_TEXTINPUT:
            _frame.Strokes.push_back({.Text = event.text.text});
            return true;
        case SDL_MOUSEMOTION:
            return TakeMotion(event.motion);
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            return TakeButton(event.button);
        case SDL_MOUSEWHEEL:
            _frame.Wheel += glm::vec2(event.wheel.preciseX, event.wheel.preciseY);
            return true;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            return TakeFinger(event.tfinger);
        case SDL_CONTROLLERBUTTONDOWN:
        case SDL_CONTROLLERBUTTONUP:
            if (!_now.HasFocus || event.cbutton.button > SDL_CONTROLLER_BUTTON_DPAD_RIGHT) return true;
            return Set(After(KeyCode::PadA, event.cbutton.button), event.cbutton.state == SDL_PRESSED);
        case SDL_CONTROLLERAXISMOTION:
            return TakeAxis(event.caxis);
        case SDL_CONTROLLERDEVICEADDED:
            Plug(event.cdevice.which);
            return true;
        case SDL_CONTROLLERDEVICEREMOVED:
            Unplug(event.cdevice.which);
            return true;
        case SDL_WINDOWEVENT:
            TakeWindow(event.window);
            return true;
        case SDL_QUIT:
            _input.QuitRequested();
            return true;
        case SDL_KEYMAPCHANGED:
            _input.LayoutChanged();
            return true;
        default:
            return true;
        }
    }

    bool HasEdge(KeyCode key) const { return _input.WentDown(key) || _input.WentUp(key); }
    bool HasMouseEdge() const {
        return HasEdge(KeyCode::MouseLeft) || HasEdge(KeyCode::MouseMiddle) || HasEdge(KeyCode::MouseRight);
    }

    bool Set(KeyCode key, bool held) {
        if (key == KeyCode::None || _input.IsHeld(key) == held) return true;
        // A text field reads strokes, not edges: a slow frame takes in all that was typed meanwhile.
        if (HasEdge(key) && !(_now.IsTyping && key < KeyCode::MouseLeft)) return false;
        _now.Held[static_cast<size_t>(key)] = held;
        (held ? _frame.Down : _frame.Up)[static_cast<size_t>(key)] = true;
        if (held) _now.LastDevice = DeviceOf(key);
        return true;
    }

    void ReleaseFrom(KeyCode first) {
        for (auto key = static_cast<size_t>(first); key < _now.Held.size(); key++) {
            if (_now.Held[key]) _frame.Up[key] = true;
            _now.Held[key] = false;
        }
    }

    bool TakeKey(const SDL_KeyboardEvent& event) {
        KeyCode key = KeyOfScanCode(event.keysym.scancode);
        bool down = event.state == SDL_PRESSED;
        auto either = [&](KeyCode left) { return _input.IsHeld(left) || _input.IsHeld(After(left, 1)); };
        if (down && (key == KeyCode::F11 || (key == KeyCode::Return && either(KeyCode::LeftAlt)))) {
            if (!event.repeat) _input.FullScreenRequested();
            return true;
        }
        // Usually the window manager takes it and closes the window. It may miss it, or there may be none.
        if (down && key == KeyCode::F4 && either(KeyCode::LeftAlt)) {
            if (!event.repeat) _input.QuitRequested();
            return true;
        }
        if (!event.repeat && !Set(key, down)) return false;
        if (!down) return true;
        // Shortcuts follow the letters of the layout where it has Latin ones.
        if (event.keysym.sym >= 'a' && event.keysym.sym <= 'z') key = static_cast<KeyCode>(event.keysym.sym);
        if (key != KeyCode::None)
            _frame.Strokes.push_back({{}, key, either(KeyCode::LeftControl), either(KeyCode::LeftShift)});
        return true;
    }

    /// A button's edge is reported at the place where it happened, so the mouse rests for that frame.
    bool PlaceMouse(int x, int y) {
        if (_now.IsCaptured) return true;
        float scale = MainScreen().Density;
        glm::vec2 position(x * scale, MainScreen().Size().y - y * scale);
        if (position != _now.MousePosition && HasMouseEdge()) return false;
        _now.MousePosition = position;
        _now.IsMouseInside = true;
        return true;
    }

    bool TakeMotion(const SDL_MouseMotionEvent& event) {
        if (event.which == SDL_TOUCH_MOUSEID) return true;
        if (!PlaceMouse(event.x, event.y)) return false;
        _frame.MouseDelta += glm::vec2(event.xrel, -event.yrel);
        // A pointer that is set free lands in its place without a hand on the mouse.
        if (event.xrel != 0 || event.yrel != 0) _now.LastDevice = Device::KeyboardAndMouse;
        return true;
    }

    bool TakeButton(const SDL_MouseButtonEvent& event) {
        if (event.which == SDL_TOUCH_MOUSEID || event.button > SDL_BUTTON_RIGHT) return true;
        KeyCode key = After(KeyCode::MouseLeft, event.button - SDL_BUTTON_LEFT);
        return PlaceMouse(event.x, event.y) && Set(key, event.state == SDL_PRESSED);
    }

    void AgeTouches() {
        std::erase_if(_now.Touches, [&](const Touch& touch) {
            if (touch.IsOver()) _fingers.erase(touch.FingerId);
            return touch.IsOver();
        });
        for (Touch& touch : _now.Touches)
            touch = {touch.FingerId, TouchPhase::Stationary, touch.Position};
    }

    bool TakeFinger(const SDL_TouchFingerEvent& event) {
        if (IsTouchPad(event.touchId)) return true;
        glm::vec2 position = glm::vec2(event.x, 1 - event.y) * glm::vec2(MainScreen().Size());
        auto touch = std::ranges::find_if(
            _now.Touches, [&](const Touch& known) { return _fingers[known.FingerId] == event.fingerId; });
        if (touch == _now.Touches.end()) {
            if (event.type != SDL_FINGERDOWN) return true;
            int id = 0;
            while (!_fingers.emplace(id, event.fingerId).second)
                id++;
            _now.Touches.push_back({id, TouchPhase::Began, position});
            _now.LastDevice = Device::Touch;
            return true;
        }
        if (touch->Phase == TouchPhase::Began || touch->IsOver()) return false;
        // A drag is seen before its end, or it would count as a tap.
        if (event.type == SDL_FINGERUP && touch->Phase == TouchPhase::Moved) return false;
        touch->Delta += position - touch->Position;
        touch->Position = position;
        touch->Phase = event.type == SDL_FINGERUP ? TouchPhase::Ended : TouchPhase::Moved;
        return true;
    }

    bool TakeAxis(const SDL_ControllerAxisEvent& event) {
        if (!_now.HasFocus) return true;
        float value = std::max(event.value / float(SDL_JOYSTICK_AXIS_MAX), -1.f);
        if (event.axis >= SDL_CONTROLLER_AXIS_TRIGGERLEFT) {
            bool left = event.axis == SDL_CONTROLLER_AXIS_TRIGGERLEFT;
            KeyCode key = left ? KeyCode::PadLeftTrigger : KeyCode::PadRightTrigger;
            return Set(key, value > (_input.IsHeld(key) ? TriggerRelease : TriggerPress));
        }
        if (std::abs(value) > StickInUse) _now.LastDevice = Device::GamePad;
        return true;
    }

    /// Of each stick, the one that is tilted furthest: a second pad that only lies there mustn't disturb.
    /// Events wouldn't do, since a stick at its end sends none when the focus comes back.
    void PollSticks() {
        _now.Sticks = {};
        if (!_now.HasFocus) return;
        for (SDL_GameController* pad : Pads) {
            auto value = [pad](int axis) {
                return std::max(SDL_GameControllerGetAxis(pad, SDL_GameControllerAxis(axis)) /
                                    float(SDL_JOYSTICK_AXIS_MAX),
                                -1.f);
            };
            for (int stick = 0; stick < 2; stick++) {
                glm::vec2 position(value(2 * stick), -value(2 * stick + 1));
                if (glm::length(position) > glm::length(_now.Sticks[stick])) _now.Sticks[stick] = position;
            }
        }
    }

    void Plug(int index) {
        if (SDL_GameControllerFromInstanceID(SDL_JoystickGetDeviceInstanceID(index))) return;
        if (SDL_GameController* pad = SDL_GameControllerOpen(index)) Pads.push_back(pad);
    }

    void Unplug(SDL_JoystickID id) {
        SDL_GameController* pad = SDL_GameControllerFromInstanceID(id);
        if (std::erase(Pads, pad) == 0) return;
        SDL_GameControllerClose(pad);
        ReleaseFrom(KeyCode::PadA);
        if (Pads.empty() && _now.LastDevice == Device::GamePad) _now.LastDevice = Device::KeyboardAndMouse;
    }

    void TakeWindow(const SDL_WindowEvent& event) {
        switch (event.event) {
        case SDL_WINDOWEVENT_LEAVE:
            _now.IsMouseInside = false;
            break;
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            SetFocus(true);
            break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
            SetFocus(false);
            break;
        }
    }

    void SetFocus(bool focus) {
        if (std::exchange(_now.HasFocus, focus) == focus) return;
        if (!focus) {
            ReleaseFrom(KeyCode::None);
            for (Touch& touch : _now.Touches)
                touch.Phase = TouchPhase::Canceled;
            std::erase_if(_waiting, [](const SDL_Event& event) { return LaneOf(event) != Pad; });
        }
        _input.FocusChanged(focus);
    }

    Input& _input;
    Input::Lasting& _now;
    Input::OfOneFrame& _frame;
    bool _isOpen = false;
    std::vector<SDL_Event> _waiting;
    std::map<int, SDL_FingerID> _fingers;
    Subscription _eachFrame;
};

Subscription Input::Listen() {
    auto pump = _pump.lock();
    if (!pump) _pump = pump = std::make_shared<InputPump>(*this);
    return pump;
}

void Input::TakeKeysAway() {
    Keys mouse;
    for (KeyCode button : {KeyCode::MouseLeft, KeyCode::MouseMiddle, KeyCode::MouseRight})
        mouse.set(static_cast<size_t>(button));
    _frame.Down &= mouse;
    _frame.Strokes.clear();
}

bool Input::IsAnythingHeld() const {
    return _now.Held.any() || !std::ranges::all_of(_now.Touches, &Touch::IsOver);
}

void Input::CapturePointer(bool captured) {
    if (std::exchange(_now.IsCaptured, captured) == captured) return;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetRelativeMouseMode(captured ? SDL_TRUE : SDL_FALSE);
}

bool Input::HasTouchScreen() const {
    for (int i = 0; i < SDL_GetNumTouchDevices(); i++) {
        if (!IsTouchPad(SDL_GetTouchDevice(i))) return true;
    }
    return false;
}

bool Input::HasGamePad() const {
    auto pump = _pump.lock();
    return pump && !pump->Pads.empty();
}

void Input::Rumble(float strength, float seconds) {
    auto pump = _pump.lock();
    if (!pump) return;
    auto motor = static_cast<Uint16>(std::clamp(strength, 0.f, 1.f) * 0xFFFF);
    for (SDL_GameController* pad : pump->Pads)
        SDL_GameControllerRumble(pad, motor, motor, static_cast<Uint32>(std::max(seconds, 0.f) * 1000));
}

void Input::SetTyping(bool typing) {
    _now.IsTyping = typing;
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return;
    typing ? SDL_StartTextInput() : SDL_StopTextInput();
}

Input& MainInput() {
    static Input& input = *new Input;
    return input;
}

} // namespace Engine
