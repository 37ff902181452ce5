// Plays as a user does. It runs the real frame loop on a clock of its own, so that a minute passes in a
// moment, and works the interface with real input events: a control that is covered, hidden or dead fails the
// test. So does every error line that wasn't expected.
//
//     Player player;
//     player.Click("Shop/Buy");
//     player.WaitForText("Thank you");
//     player.Picture("shop");
//
// A path names active objects from above to below. It may begin anywhere and skip steps; "Card[2]" is the
// third of that name. What can't be done throws, which ends the test with the reason.
#pragma once

#include <variant>

#include "engine/input/key_code.h"
#include "engine/scenes/scene.h"
#include "engine/ui/box.h"
#include "engine/window/display.h"

namespace Tests {

class Player {
public:
    static constexpr double FrameLength = 1.0 / 60;

    explicit Player(glm::ivec2 screenSize = Engine::Screen::UsualSize);
    /// Unloads all scenes.
    ~Player();

    /// Puts an object, written as content writes it, into the active scene or below the parent.
    Engine::SceneObject& Make(std::string_view json, Engine::SceneObject* parent = nullptr);

    // Time

    /// For a player among other processes: his frames then last as long as they say.
    bool IsInRealTime = false;

    /// For whoever measures, or wants each frame drawn.
    std::function<void()> AfterFrame;

    void Frames(int count = 1);
    void Wait(double seconds);
    void WaitUntil(const std::function<bool()>& condition, std::string_view what = "the condition",
                   double seconds = 60);
    /// Until a pointer could reach it: it is there, and nothing lies over it.
    void WaitFor(std::string_view path);
    void WaitUntilGone(std::string_view path);
    void WaitForText(std::string_view text);

    // Eyes

    Engine::SceneObject* TryFind(std::string_view path) const;
    Engine::SceneObject& Find(std::string_view path) const;
    template<class T>
    T& Find(std::string_view path) const {
        return *Engine::Ref<T>(Find(path).Find<T>());
    }
    /// In pixels from the lower left.
    Engine::Ui::Box BoxOf(std::string_view path) const;
    /// Something of it is drawn: not faded out, clipped away or off the screen.
    bool Sees(std::string_view path) const;
    /// What the labels that are drawn say, without tags, from back to front: there and below, or everywhere.
    std::vector<std::string> Texts(std::string_view path = {}) const;
    /// The same with spaces between them.
    std::string Text(std::string_view path) const;
    /// As part of a label.
    bool SeesText(std::string_view text) const;

    /// Draws the screen, and writes it to build/pictures/NAME.png unless the name is empty.
    Engine::Picture Picture(std::string_view name = {});
    /// Offscreen, and opened when it is first asked for.
    Engine::Display& Display();
    /// Makes it ready for everything that the game draws, as the program does when it starts.
    void WarmUp();

    // Hands

    void Hover(std::string_view path);
    void Click(std::string_view path);
    /// The mouse button goes down and stays so.
    void Press(std::string_view path);
    void Release();
    /// From its middle, in a quarter of a second. It rests before it lets go, so that nothing is flung.
    void Drag(std::string_view path, glm::vec2 pixels);
    void Scroll(std::string_view path, float notches);
    /// With a finger.
    void Tap(std::string_view path);

    // The same wherever that is, with no questions asked

    void MoveTo(glm::vec2 pixel);
    void ClickAt(glm::vec2 pixel);
    void Hit(Engine::KeyCode key);
    void Hold(Engine::KeyCode key, double seconds);
    void Type(std::string_view text);

    // The log

    /// An error line with this in it must come, or have come, before the test ends.
    void ExpectError(std::string part);
    /// Those since the last time, which then fail no test.
    std::vector<std::string> TakeErrors();

private:
    /// Where a pointer reaches it; otherwise why it doesn't.
    std::variant<glm::vec2, std::string> TryAim(std::string_view path) const;
    glm::vec2 Aim(std::string_view path);

    struct State;
    std::unique_ptr<State> _state;
};

} // namespace Tests
