/*
 * Makes up SDL events for keys, mouse, text, fingers, focus and quitting, and pushes them into
 * SDL's queue. The Push helpers convert the arguments to what SDL's events carry, and the shared
 * mouse position lets a click or a relative motion tell where it happens. GamePad goes another
 * way: it attaches a virtual joystick and sets its buttons and axes directly, without Push.
 */
#include "engine/input/simulated_input.h"

#include <SDL.h>
#include <glm/common.hpp>

#include "engine/graphics/screen.h"

namespace Engine::Simulate {
namespace {

/// In points from the upper left corner, as SDL counts. The queue doesn't remember it for us.
glm::ivec2 mouse{0};
constexpr SDL_TouchID SimulatedScreen = -1000;

void Push(SDL_Event event) {
    // Negative means failure, such as a full queue. An event that a filter drops gives 0 and
    // passes without an error.
    if (SDL_PushEvent(&event) < 0) throw std::runtime_error("nobody listens to the input");
}

int Between(KeyCode first, KeyCode key) {
    return static_cast<int>(key) - static_cast<int>(first);
}

void PushKey(KeyCode key, bool down) {
    if (DeviceOf(key) == Device::GamePad) throw std::logic_error("this button needs a Simulate::GamePad");
    Uint8 state = down ? SDL_PRESSED : SDL_RELEASED;
    if (key >= KeyCode::MouseLeft) {
        // MouseLeft, MouseMiddle and MouseRight follow each other as SDL's buttons 1, 2 and 3 do:
        // MouseRight is 1 + 2 = 3.
        Push({.button = {.type = down ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP,
                         .button = Uint8(SDL_BUTTON_LEFT + Between(KeyCode::MouseLeft, key)),
                         .state = state,
                         .x = mouse.x,
                         .y = mouse.y}});
    } else {
        // Just the scan code names the key; the key symbol in the event stays 0.
        Push({.key = {.type = down ? SDL_KEYDOWN : SDL_KEYUP,
                      .state = state,
                      .keysym = {.scancode = SDL_Scancode(ScanCodeOf(key))}}});
    }
}

void PushMotion(glm::ivec2 step) {
    // Moved first, so that the event carries the new position along with the step that led there.
    mouse += step;
    Push({.motion = {.type = SDL_MOUSEMOTION, .x = mouse.x, .y = mouse.y, .xrel = step.x, .yrel = step.y}});
}

void PushFinger(Uint32 type, int finger, glm::vec2 position) {
    // SDL wants shares of the window, counted from the top: on a screen of 800 by 600, (200, 150)
    // becomes (0.25, 0.75).
    glm::vec2 share = position / glm::vec2(MainScreen().Size());
    Push({.tfinger = {
              .type = type, .touchId = SimulatedScreen, .fingerId = finger, .x = share.x, .y = 1 - share.y}});
}

} // namespace

void Press(KeyCode key) {
    PushKey(key, true);
}

void Release(KeyCode key) {
    PushKey(key, false);
}

void Hit(KeyCode key) {
    Press(key);
    Release(key);
}

void Type(std::string_view text) {
    while (!text.empty()) {
        // Sends one event for each UTF-8 character, by taking in the continuation bytes (10xxxxxx)
        // after the first: "é" is C3 A9 and has length 2. The rest of the event is zeroed, which
        // ends the text.
        size_t length = 1;
        while (length < std::min<size_t>(text.size(), 4) && (text[length] & 0xC0) == 0x80)
            length++;
        SDL_Event event{.text = {.type = SDL_TEXTINPUT}};
        text.copy(event.text.text, length);
        Push(event);
        text.remove_prefix(length);
    }
}

void MoveMouse(glm::vec2 position) {
    glm::vec2 fromTop(position.x, MainScreen().Size().y - position.y);
    // From pixels to points, then to a step from the last position: at height 1200 and density 2,
    // (200, 1000) is (100, 100) in points.
    PushMotion(glm::ivec2(glm::round(fromTop / MainScreen().Density)) - mouse);
}

void MoveMouseBy(glm::vec2 delta) {
    // Taken as points, without the density, and rounded: a part below 0.5 moves nothing.
    PushMotion(glm::round(glm::vec2(delta.x, -delta.y)));
}

void TurnWheel(glm::vec2 notches) {
    Push({.wheel = {.type = SDL_MOUSEWHEEL, .preciseX = notches.x, .preciseY = notches.y}});
}

void FingerDown(int finger, glm::vec2 position) {
    PushFinger(SDL_FINGERDOWN, finger, position);
}

void FingerMove(int finger, glm::vec2 position) {
    PushFinger(SDL_FINGERMOTION, finger, position);
}

void FingerUp(int finger, glm::vec2 position) {
    PushFinger(SDL_FINGERUP, finger, position);
}

void Focus(bool focus) {
    Uint8 what = focus ? SDL_WINDOWEVENT_FOCUS_GAINED : SDL_WINDOWEVENT_FOCUS_LOST;
    Push({.window = {.type = SDL_WINDOWEVENT, .event = what}});
}

void Quit() {
    Push({.type = SDL_QUIT});
}

GamePad::GamePad() {
    // SDL keeps the address of _rumble for the callback, so the pad must stay where it is until it
    // is detached. The triggers are axes, so the buttons end with the direction pad.
    SDL_VirtualJoystickDesc pad{.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION,
                                .type = SDL_JOYSTICK_TYPE_GAMECONTROLLER,
                                .naxes = SDL_CONTROLLER_AXIS_MAX,
                                .nbuttons = SDL_CONTROLLER_BUTTON_DPAD_RIGHT + 1,
                                .userdata = &_rumble,
                                .Rumble = [](void* rumble, Uint16 strength, Uint16) {
                                    *static_cast<float*>(rumble) = strength / float(0xFFFF);
                                    return 0;
                                }};
    // A failed attachment gives -1, which can't be opened either, so one check covers both calls.
    SDL_Joystick* stick = SDL_JoystickOpen(SDL_JoystickAttachVirtualEx(&pad));
    if (!stick) throw std::runtime_error(std::string("no virtual game pad: ") + SDL_GetError());
    _id = SDL_JoystickInstanceID(stick);
    // A trigger at rest lies at the lower end of its axis; the middle would be half pressed.
    Hold(KeyCode::PadLeftTrigger, false);
    Hold(KeyCode::PadRightTrigger, false);
}

GamePad::~GamePad() {
    SDL_Joystick* stick = SDL_JoystickFromInstanceID(_id);
    for (int i = 0; i < SDL_NumJoysticks(); i++) {
        // Detaching takes a device index, which shifts as devices come and go, so it is looked up
        // by the lasting instance id.
        if (SDL_JoystickGetDeviceInstanceID(i) == _id) SDL_JoystickDetachVirtual(i);
    }
    SDL_JoystickClose(stick);
}

void GamePad::Hold(KeyCode button, bool held) {
    SDL_Joystick* stick = SDL_JoystickFromInstanceID(_id);
    // The triggers are the last two codes: they give 0 and 1, and the buttons before them are
    // negative. Those count from PadA in SDL's own order, so that PadStart is button 6.
    if (int trigger = Between(KeyCode::PadLeftTrigger, button); trigger >= 0) {
        SDL_JoystickSetVirtualAxis(stick, SDL_CONTROLLER_AXIS_TRIGGERLEFT + trigger,
                                   held ? SDL_JOYSTICK_AXIS_MAX : SDL_JOYSTICK_AXIS_MIN);
    } else {
        SDL_JoystickSetVirtualButton(stick, Between(KeyCode::PadA, button), held);
    }
}

void GamePad::Tilt(Stick which, glm::vec2 position) {
    SDL_Joystick* stick = SDL_JoystickFromInstanceID(_id);
    // Left has axes 0 and 1, Right has 2 and 3. SDL's y points down, hence the minus below. Both
    // parts of the position must lie within -1 and 1 to fit a Sint16.
    int axis = static_cast<int>(which) * 2;
    SDL_JoystickSetVirtualAxis(stick, axis, Sint16(position.x * SDL_JOYSTICK_AXIS_MAX));
    SDL_JoystickSetVirtualAxis(stick, axis + 1, Sint16(-position.y * SDL_JOYSTICK_AXIS_MAX));
}

} // namespace Engine::Simulate
