// Actions in place of keys: content says what drives each action (content/InputManager.json), and the game
// asks for actions by their ids.
#pragma once

#include <map>
#include <set>

#include "engine/input/input.h"
#include "engine/scenes/assets.h"

namespace Engine {

enum class StickAxis { None, LeftX, LeftY, RightX, RightY };
ENUM_NAMES(StickAxis, None, LeftX, LeftY, RightX, RightY);

struct ActionBinding {
    std::vector<KeyCode> Keys; ///< press a button, or push an axis to 1
    std::vector<KeyCode> NegativeKeys;
    StickAxis Stick = StickAxis::None;
    /// Where it is given, the axis tells how far it went in this frame: keys and stick go so far a second.
    std::optional<float> PerSecond;
    float PerMousePoint = 0; ///< of the captured mouse, to the right
    /// The other axis of a direction: together they are never longer than 1.
    std::optional<int> PairedWith;
    FIELDS(ActionBinding, Keys, NegativeKeys, Stick, PerSecond, PerMousePoint, PairedWith);
};

struct PlayerBindings {
    std::map<int, ActionBinding> Actions;
    /// Buttons that also count as a key: Start as Escape.
    std::map<KeyCode, KeyCode> StandIns;
    /// While one of them is held, the pointer is free.
    std::vector<KeyCode> FreePointerKeys;
    float DeadZone = 0.2f; ///< a circle around the middle of each stick
    FIELDS(PlayerBindings, Actions, StandIns, FreePointerKeys, DeadZone);
};

class InputManager : public Asset {
public:
    std::map<std::string, PlayerBindings> Players;
    FIELDS(InputManager, Players);
};

class InputPlayer {
public:
    explicit InputPlayer(PlayerBindings bindings) : _bindings(std::move(bindings)) {}
    InputPlayer(const InputPlayer&) = delete;
    ~InputPlayer();

    /// Once a frame, before the questions below.
    void Update();

    /// Nothing is smoothed: an axis that nobody works is exactly 0.
    float Axis(int action) const;
    bool WentDown(int action) const { return _wentDown.contains(action); }
    /// The key itself or a button that stands in for it.
    bool WentDown(KeyCode key) const;
    /// The first key of the action on that device, or None.
    KeyCode KeyOf(int action, Device device) const;

    /// While it is wanted, the pointer is captured and the mouse works its axes.
    void WantPointer(bool wanted);

    // What on-screen controls say; it counts from the next Update on.

    /// Holds until it is set again.
    void SetScreenAxis(int action, float value) { _screen.Axes[action] = value; }
    /// Counts once.
    void AddScreenDelta(int action, float delta) { _screen.Deltas[action] += delta; }
    void PressScreenButton(int action) { _screen.Presses.insert(action); }
    void ClearScreen() { _screen = {}; }

private:
    float Read(int action, const ActionBinding& binding);
    float Tilt(StickAxis axis) const;

    PlayerBindings _bindings;
    std::map<int, float> _axes;
    std::set<int> _wentDown;
    bool _wantsPointer = false;
    struct {
        std::map<int, float> Axes, Deltas;
        std::set<int> Presses;
    } _screen;
};

} // namespace Engine
