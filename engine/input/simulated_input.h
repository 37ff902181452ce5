// Input that no hand made: real events, put into SDL's queue, for tests and demonstrations. They are seen
// from the next frame on, if somebody listens to MainInput. Positions are pixels from the lower left corner.
#pragma once

#include "engine/input/input.h"

namespace Engine::Simulate {

/// A key, or a mouse button at the place where the mouse was last moved.
void Press(KeyCode key);
void Release(KeyCode key);
/// Both at once: the release is seen a frame after the press.
void Hit(KeyCode key);
void Type(std::string_view text);

void MoveMouse(glm::vec2 position);
void MoveMouseBy(glm::vec2 delta);
void TurnWheel(glm::vec2 notches);

void FingerDown(int finger, glm::vec2 position);
void FingerMove(int finger, glm::vec2 position);
void FingerUp(int finger, glm::vec2 position);

void Focus(bool focus);
void Quit();

/// Plugged in as long as it lives. Its state is polled, so a press must last for a frame.
class GamePad {
public:
    GamePad();
    GamePad(const GamePad&) = delete;
    ~GamePad();

    void Hold(KeyCode button, bool held = true);
    void Tilt(Stick stick, glm::vec2 position);
    /// How hard it was last told to rumble.
    float Rumble() const { return _rumble; }

private:
    Subscription _listening = MainInput().Listen();
    int _id = -1;
    float _rumble = 0;
};

} // namespace Engine::Simulate
