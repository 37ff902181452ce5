// Everything that can be pressed: keys, mouse buttons and the buttons of a game pad. Keys are named after
// their place on an English keyboard, so that W, A, S and D lie together in every layout.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/fields.h"

namespace Engine {

// clang-format off
enum class KeyCode {
    None = 0, Backspace = 8, Tab = 9, Return = 13, Escape = 27, Space = 32, Minus = 45,
    Digit0 = 48, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    Equals = 61, BackQuote = 96,
    A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Delete = 127, Up, Down, Left, Right, Home, End, PageUp, PageDown,
    LeftShift, RightShift, LeftControl, RightControl, LeftAlt, RightAlt,
    F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    MouseLeft, MouseMiddle, MouseRight,
    PadA, PadB, PadX, PadY, PadBack, PadGuide, PadStart, PadLeftStick, PadRightStick,
    PadLeftShoulder, PadRightShoulder, PadUp, PadDown, PadLeft, PadRight, PadLeftTrigger, PadRightTrigger,
    Count
};
// clang-format on
/// Lets content name the keys, as ENUM_NAMES does for shorter lists.
const EnumTable& DescribeEnum(KeyCode);

enum class Device { KeyboardAndMouse, GamePad, Touch };
ENUM_NAMES(Device, KeyboardAndMouse, GamePad, Touch);

enum class Stick { Left, Right };

inline Device DeviceOf(KeyCode key) {
    return key >= KeyCode::PadA ? Device::GamePad : Device::KeyboardAndMouse;
}

/// The character, or SDL's key code, that a layout has at a scan code; 0 for none.
using KeyLayout = std::function<int(int scanCode)>;
/// The one in use. It is known only while there is a display.
int KeyInUse(int scanCode);

/// What is printed on it, in the player's own layout: "Q", "Space", "LB". Keyboards of other alphabets have
/// Latin letters too, and those are named.
std::string KeyLabel(KeyCode key);
/// By the first layout with Latin letters, or else as on an English keyboard.
std::string KeyLabel(KeyCode key, const std::vector<KeyLayout>& layouts);

/// From and to SDL's scan codes. None, or 0, for what has no counterpart.
KeyCode KeyOfScanCode(int scanCode);
int ScanCodeOf(KeyCode key);

} // namespace Engine
