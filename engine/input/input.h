// What the player does with keys, mouse, fingers and game pads, as it stands in this frame:
//
//     if (MainInput().WentDown(KeyCode::Escape)) ...
//
// It is read from SDL's event queue at the start of each frame, as long as somebody listens; until then
// nothing is ever pressed, at no cost. Positions are pixels from the lower left corner.
//
// No edge is lost: where a press and its release arrive together, the release waits for the next frame. Only
// the keys of a text field don't wait. After a frame that hung, the first press counts for all that were made
// meanwhile.
#pragma once

#include <bitset>

#include "engine/core/event.h"
#include "engine/input/key_code.h"

namespace Engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };

struct Touch {
    int FingerId = 0; ///< the lowest number that was free when it began
    TouchPhase Phase = TouchPhase::Began;
    glm::vec2 Position{0};
    glm::vec2 Delta{0};

    bool IsOver() const { return Phase == TouchPhase::Ended || Phase == TouchPhase::Canceled; }
};

/// For text fields: either a text, or a key, which repeats while it is held.
struct KeyStroke {
    std::string Text;
    KeyCode Key = KeyCode::None;
    bool Control = false;
    bool Shift = false;
};

class InputPump;

class Input {
public:
    /// The queue is read as long as one of these is kept. The display keeps one.
    [[nodiscard]] Subscription Listen();

    // Keys and buttons. All game pads act as one.

    bool IsHeld(KeyCode key) const { return _now.Held[static_cast<size_t>(key)]; }
    bool WentDown(KeyCode key) const { return _frame.Down[static_cast<size_t>(key)]; }
    bool WentUp(KeyCode key) const { return _frame.Up[static_cast<size_t>(key)]; }
    /// For what lies over everything else: in this frame nobody who asks from now on hears that it went down.
    void TakeAway(KeyCode key) { _frame.Down[static_cast<size_t>(key)] = false; }
    /// The same for all that isn't a pointer's, with what was typed.
    void TakeKeysAway();
    /// Any key, button or finger.
    bool IsAnythingHeld() const;
    /// Some of what happens in this frame came with an earlier one, and had to wait.
    bool IsBehind() const { return _frame.IsBehind; }
    /// What the player has used last.
    Device LastDevice() const { return _now.LastDevice; }

    // The mouse. Fingers don't move it.

    glm::vec2 MousePosition() const { return _now.MousePosition; }
    /// In points rather than pixels, so that a dense screen doesn't turn the player faster.
    glm::vec2 MouseDelta() const { return _frame.MouseDelta; }
    /// In notches; y is positive away from the player.
    glm::vec2 Wheel() const { return _frame.Wheel; }
    /// Over the window, and not captured.
    bool IsMouseOnScreen() const { return _now.IsMouseInside && !_now.IsCaptured; }
    /// A captured pointer is hidden and stays where it is; only MouseDelta tells of the mouse.
    void CapturePointer(bool captured);
    bool IsPointerCaptured() const { return _now.IsCaptured; }

    // Fingers, in the order in which they came. One that is over is listed for that one frame.

    const std::vector<Touch>& Touches() const { return _now.Touches; }
    bool HasTouchScreen() const;

    // Game pads

    bool HasGamePad() const;
    /// From -1 to 1 each way, y up, without a dead zone.
    glm::vec2 StickPosition(Stick stick) const { return _now.Sticks[static_cast<size_t>(stick)]; }
    /// The strength is from 0 to 1.
    void Rumble(float strength, float seconds);

    // Typing

    /// On while a text field has the focus: brings up the system's input method or its keyboard.
    void SetTyping(bool typing);
    bool IsTyping() const { return _now.IsTyping; }
    /// The keys of this frame belong to a text field, also the one that has just ended the typing.
    bool AreKeysTaken() const { return _now.IsTyping || _frame.WasTyping; }
    const std::vector<KeyStroke>& KeyStrokes() const { return _frame.Strokes; }

    // The focus. When it goes, all that is held is let go, and all touches are cancelled.

    bool HasFocus() const { return _now.HasFocus; }
    Event<bool> FocusChanged;

    /// Each frame, as soon as all of the above is up to date.
    Event<> Polled;
    /// The player asks for it; nothing else happens.
    Event<> QuitRequested;
    /// F11 or Alt+Enter, which nobody else hears of: fill the screen, or go back into the window.
    Event<> FullScreenRequested;
    /// The labels of the keys have changed.
    Event<> LayoutChanged;
    /// The keyboard's: the one in use, and then all that the player has set up, where the system tells.
    std::vector<KeyLayout> Layouts{KeyInUse};

private:
    friend class InputPump;
    using Keys = std::bitset<static_cast<size_t>(KeyCode::Count)>;

    struct Lasting {
        Keys Held;
        Device LastDevice = Device::KeyboardAndMouse;
        glm::vec2 MousePosition{0};
        std::vector<Touch> Touches;
        std::array<glm::vec2, 2> Sticks{};
        bool IsMouseInside = false;
        bool IsCaptured = false;
        bool IsTyping = false;
        bool HasFocus = true;
    } _now;
    struct OfOneFrame {
        Keys Down, Up;
        glm::vec2 MouseDelta{0};
        glm::vec2 Wheel{0};
        std::vector<KeyStroke> Strokes;
        bool WasTyping = false;
        bool IsBehind = false;
    } _frame;

    std::weak_ptr<InputPump> _pump;
};

/// The process has one event queue, and so one Input.
Input& MainInput();

} // namespace Engine
