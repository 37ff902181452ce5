/*
 * Feeds simulated keys, mouse, fingers and pads into the shared Input and checks what it reports
 * in each frame, and what InputPlayer makes of it as axes and actions. Simulated events wait until
 * Frame steps the main loop, and then Player is updated from the result. A press and its release
 * within one frame are spread over two, which is why many tests run more frames than they have
 * inputs. While text is typed, or after a frame that hung, other rules apply. The last tests look
 * at key labels and opened addresses and need no frames.
 */
#include <gmock/gmock.h>

#include "engine/graphics/screen.h"
#include "engine/input/desktop.h"
#include "engine/input/input_player.h"
#include "engine/input/simulated_input.h"
#include "engine/time/frame_loop.h"

namespace Engine {
namespace {

using testing::ElementsAre;

// The screen is shared with other tests, so the size is set before each test and the density put
// back after it.
class Inputs : public testing::Test {
protected:
    Inputs() { MainScreen().SetSize(Screen::UsualSize); }
    ~Inputs() { MainScreen().Density = 1; }

    // The loop goes first, as it takes in the waiting events that Player then reads. The step of
    // 0.05 seconds enters into the turn by keys.
    void Frame() {
        MainLoop().Step(0.05);
        Player.Update();
    }

    // The first three are numbers for Axis, the last two for WentDown and KeyOf.
    static constexpr int Forward = 0, Sideways = 1, Turn = 5, Ability = 4, Ultimate = 7;
    // Listening is initialised from In, so In has to be declared above it.
    Input& In = MainInput();
    Subscription Listening = In.Listen();
    InputPlayer Player{Assets::Load<InputManager>("InputManager")->Players.at("PadPlayer")};
};

TEST_F(Inputs, AClickWithinOneFrameIsSpreadOverTwoAtItsOwnPlaces) {
    MainScreen().Density = 2;
    Simulate::MoveMouse({100, 40});
    Simulate::Hit(KeyCode::MouseLeft);
    Simulate::MoveMouse({300, 40});

    Frame();
    EXPECT_TRUE(In.WentDown(KeyCode::MouseLeft) && In.IsHeld(KeyCode::MouseLeft) && In.IsAnythingHeld());
    EXPECT_EQ(In.MousePosition(), glm::vec2(100, 40));
    // The release gets a frame of its own. The move that came after it waits as well, so the
    // pointer is still where the click was.
    Frame();
    EXPECT_TRUE(In.WentUp(KeyCode::MouseLeft) && !In.WentDown(KeyCode::MouseLeft));
    EXPECT_EQ(In.MousePosition(), glm::vec2(100, 40));
    Frame();
    EXPECT_FALSE(In.WentUp(KeyCode::MouseLeft) || In.IsAnythingHeld());
    EXPECT_EQ(In.MousePosition(), glm::vec2(300, 40));
    // Positions are in pixels but the delta is in points: 200 pixels at a density of 2 make 100.
    EXPECT_EQ(In.MouseDelta(), glm::vec2(100, 0));
}

TEST_F(Inputs, ATouchGoesThroughItsPhasesAndFreesItsNumber) {
    Simulate::FingerDown(70, {640, 180});
    Simulate::FingerDown(71, {0, 0});
    Simulate::FingerMove(70, {320, 180});
    Simulate::FingerUp(70, {320, 180});
    std::vector<TouchPhase> phases;
    for (int i = 0; i < 3; i++) {
        Frame();
        // The first finger stays at index 0 until it has ended, although the second is held all
        // the while.
        phases.push_back(In.Touches().at(0).Phase);
    }
    EXPECT_THAT(phases, ElementsAre(TouchPhase::Began, TouchPhase::Moved, TouchPhase::Ended));
    EXPECT_EQ(In.Touches()[0].Position, glm::vec2(320, 180));
    EXPECT_EQ(In.LastDevice(), Device::Touch);

    Simulate::FingerDown(72, {0, 0});
    // Finger 71 still holds number 1. The new finger gets the freed 0 but goes to the end of the
    // list.
    Frame();
    EXPECT_THAT(In.Touches(),
                ElementsAre(testing::Field(&Touch::FingerId, 1), testing::Field(&Touch::FingerId, 0)));
}

TEST_F(Inputs, TypingKeepsItsOrderAndDoesNotMoveTheHero) {
    In.SetTyping(true);
    Simulate::Type("aя");
    Simulate::Press(KeyCode::LeftControl);
    Simulate::Press(KeyCode::W);
    Frame();
    // Two typed letters and two keys make four strokes. The second letter is two bytes in UTF-8
    // but one stroke.
    ASSERT_EQ(In.KeyStrokes().size(), 4u);
    EXPECT_EQ(In.KeyStrokes()[1].Text, "я");
    EXPECT_TRUE(In.KeyStrokes()[3].Key == KeyCode::W && In.KeyStrokes()[3].Control);
    // W is held, yet Player doesn't see it while typing is on.
    EXPECT_EQ(Player.Axis(Forward), 0);
}

TEST_F(Inputs, ASlowFrameTakesInAllThatWasTyped) {
    In.SetTyping(true);
    // O and T each go down twice within the frame. Spread over frames as in a game, the later
    // letters would arrive late; while typing, one frame takes them all.
    for (const char* letter : {"o", "t", "t", "o"}) {
        Simulate::Press(letter[0] == 'o' ? KeyCode::O : KeyCode::T);
        Simulate::Type(letter);
        Simulate::Release(letter[0] == 'o' ? KeyCode::O : KeyCode::T);
    }
    Simulate::Hit(KeyCode::Return);
    Frame();
    std::string typed;
    for (const KeyStroke& stroke : In.KeyStrokes())
        typed += stroke.Text;
    EXPECT_EQ(typed, "otto");
    EXPECT_EQ(In.KeyStrokes().back().Key, KeyCode::Return);
    EXPECT_FALSE(In.IsAnythingHeld());
}

TEST_F(Inputs, AfterAFrameThatHungOnlyTheFirstPressCounts) {
    Simulate::Press(KeyCode::W);
    for (int i = 0; i < 3; i++)
        Simulate::Hit(KeyCode::Escape);
    Simulate::Hit(KeyCode::MouseLeft);
    Simulate::FingerDown(0, {5, 5});
    Simulate::FingerUp(0, {5, 5});
    int escapes = 0;
    // The frame lasts two seconds. Of what piled up in it Escape counts once and the click and the
    // tap not at all, but W was never released and stays held.
    MainLoop().Step(2);
    // The first round looks at the long frame itself, the others each at a further one, so a press
    // that was merely postponed would show.
    for (int i = 0; i < 9; i++, Frame()) {
        escapes += In.WentDown(KeyCode::Escape);
        EXPECT_FALSE(In.WentDown(KeyCode::MouseLeft) || !In.Touches().empty());
    }
    EXPECT_EQ(escapes, 1);
    EXPECT_TRUE(In.IsHeld(KeyCode::W)) << "he still holds it";
}

TEST_F(Inputs, AfterAFrameThatHungAModifierCountsWithItsKey) {
    int requests = 0;
    Subscription counting = In.FullScreenRequested.Subscribe([&] { requests++; });
    for (KeyCode key : {KeyCode::Return, KeyCode::MouseLeft}) {
        // Alt with Return asks for the full screen, while Control with the mouse button is an
        // ordinary click.
        const KeyCode modifier = key == KeyCode::Return ? KeyCode::LeftAlt : KeyCode::LeftControl;
        Simulate::Press(modifier);
        Simulate::Hit(key);
        Simulate::Hit(KeyCode::Escape);
        Simulate::Release(modifier);
        MainLoop().Step(2);
        // Return is used up by the request for the full screen, so only the mouse button is
        // reported as a key that went down.
        EXPECT_EQ(In.WentDown(key), key == KeyCode::MouseLeft);
        // The modifier's release is already waiting but is held back, or the key would count
        // without it.
        EXPECT_TRUE(In.IsHeld(modifier));
        for (int i = 0; i < 4; i++, Frame())
            EXPECT_FALSE(In.WentDown(KeyCode::Escape));
        EXPECT_FALSE(In.IsAnythingHeld());
    }
    EXPECT_EQ(requests, 1);
}

TEST_F(Inputs, LosingTheFocusLetsGoOfEverything) {
    Player.WantPointer(true);
    Simulate::FingerDown(0, {5, 5});
    Simulate::Press(KeyCode::W);
    Frame();
    ASSERT_TRUE(In.IsPointerCaptured());
    Simulate::Focus(false);
    Frame();
    EXPECT_TRUE(In.WentUp(KeyCode::W));
    // Canceled rather than Ended, so that a touch cut short can be told from a finger that was
    // lifted.
    EXPECT_EQ(In.Touches().at(0).Phase, TouchPhase::Canceled);
    EXPECT_FALSE(In.IsAnythingHeld() || In.IsPointerCaptured());
}

TEST_F(Inputs, KeysMoveNoFasterOnTheDiagonalAndTurnByTime) {
    for (KeyCode key : {KeyCode::W, KeyCode::A, KeyCode::Right})
        Simulate::Press(key);
    Simulate::Hit(KeyCode::Q);
    Frame();
    // Forward and sideways together are scaled to length 1: 1 / sqrt(2) = 0.7071 each.
    EXPECT_NEAR(Player.Axis(Forward), 0.7071, 1e-4);
    EXPECT_NEAR(Player.Axis(Sideways), -0.7071, 1e-4);
    // A turn of 2 in a frame of 0.05 seconds is 40 per second.
    EXPECT_FLOAT_EQ(Player.Axis(Turn), 2);
    EXPECT_TRUE(Player.WentDown(Ability));
    Frame();
    EXPECT_FALSE(Player.WentDown(Ability));
}

TEST_F(Inputs, TheMouseTurnsWhileItIsCapturedAndControlFreesIt) {
    auto turnOf100Points = [&] {
        // This frame takes in a change of capture or of Control made before the call, so the
        // movement is measured under the new state.
        Frame();
        Simulate::MoveMouseBy({100, 0});
        Frame();
        return Player.Axis(Turn);
    };
    EXPECT_EQ(turnOf100Points(), 0);
    Player.WantPointer(true);
    // The same movement turned nothing before the capture. Now 100 points give 3, or 0.03 a point.
    EXPECT_FLOAT_EQ(turnOf100Points(), 3);
    EXPECT_FALSE(In.IsMouseOnScreen());
    // The wish for the pointer stands, but while Control is held the mouse is free and doesn't
    // turn.
    Simulate::Press(KeyCode::LeftControl);
    EXPECT_EQ(turnOf100Points(), 0);
    EXPECT_TRUE(In.IsMouseOnScreen());
}

TEST_F(Inputs, WhatFillsTheScreenIsNoKeyForTheGame) {
    int requests = 0;
    Subscription counting = In.FullScreenRequested.Subscribe([&] { requests++; });
    In.SetTyping(true);
    Simulate::Hit(KeyCode::Return);
    Simulate::Hit(KeyCode::F11);
    Frame();
    // The one request comes from F11. Return without Alt asks for nothing, even in the same frame.
    EXPECT_EQ(requests, 1);
    Simulate::Press(KeyCode::LeftAlt);
    Simulate::Hit(KeyCode::Return);
    Frame();
    EXPECT_EQ(requests, 2);
    EXPECT_FALSE(In.WentDown(KeyCode::Return));
    // The Return of the shortcut is kept out of the strokes too, or it would end up in the text
    // field.
    EXPECT_THAT(In.KeyStrokes(), ElementsAre(testing::Field(&KeyStroke::Key, KeyCode::LeftAlt)));
}

TEST_F(Inputs, AltAndF4QuitAlsoWhereNoWindowManagerTakesThem) {
    int requests = 0;
    Subscription counting = In.QuitRequested.Subscribe([&] { requests++; });
    Simulate::Hit(KeyCode::F4);
    Frame();
    EXPECT_EQ(requests, 0);
    // F4's release takes this second frame, so that the next press starts from a key that is up.
    Frame();
    // All within one frame, and Alt is the first to be let go.
    Simulate::Press(KeyCode::LeftAlt);
    Simulate::Press(KeyCode::F4);
    Simulate::Release(KeyCode::LeftAlt);
    Simulate::Release(KeyCode::F4);
    Frame();
    // Alt still counts as held when F4 goes down, although its release came before that of F4.
    EXPECT_EQ(requests, 1);
    Frame();
    EXPECT_FALSE(In.IsAnythingHeld());
}

TEST_F(Inputs, AGamePadIsPluggedInUsedAndPulledOut) {
    {
        // The pad is plugged in as long as this object lives, and the end of the block pulls it
        // out.
        Simulate::GamePad pad;
        Frame();
        ASSERT_TRUE(In.HasGamePad());
        pad.Tilt(Stick::Left, {0, 0.6f});
        pad.Tilt(Stick::Right, {0.15f, 0});
        pad.Hold(KeyCode::PadRightTrigger);
        pad.Hold(KeyCode::PadStart);
        Frame();
        // Small tilts are ignored and the rest is stretched: a dead zone of 0.2 gives (0.6 - 0.2)
        // / 0.8 = 0.5, and 0.15 falls within it.
        EXPECT_NEAR(Player.Axis(Forward), 0.5, 1e-3);
        EXPECT_EQ(Player.Axis(Turn), 0);
        EXPECT_TRUE(Player.WentDown(Ultimate) && Player.WentDown(KeyCode::Escape));
        Simulate::MoveMouseBy({0, 0}); // as it is set free
        Frame();
        // A mouse movement of zero doesn't make the mouse the last device, so the label is still
        // the pad's.
        EXPECT_EQ(KeyLabel(Player.KeyOf(Ultimate, In.LastDevice())), "RT");
        In.Rumble(0.5f, 1);
        EXPECT_NEAR(pad.Rumble(), 0.5, 1e-3);

        // An optional, so that this pad can be pulled out in the middle of the test while the
        // first stays.
        std::optional<Simulate::GamePad> idle(std::in_place);
        Frame();
        idle->Tilt(Stick::Left, {0, 0.02f});
        Frame();
        EXPECT_NEAR(Player.Axis(Forward), 0.5, 1e-3) << "a second pad that lies there";
        idle.reset();
        Simulate::Focus(false);
        Frame();
        EXPECT_EQ(Player.Axis(Forward), 0);
        // The stick isn't tilted anew, so its position has to be taken up again when the focus
        // returns.
        Simulate::Focus(true);
        Frame();
        EXPECT_NEAR(Player.Axis(Forward), 0.5, 1e-3) << "the stick is still held";
    }
    Frame();
    // Trigger and start button were never let go. Pulling the pad out has to release them.
    EXPECT_FALSE(In.HasGamePad() || In.IsAnythingHeld());
    EXPECT_EQ(Player.Axis(Forward), 0);
    EXPECT_EQ(KeyLabel(Player.KeyOf(Ultimate, In.LastDevice())), "Space");
}

TEST(Keys, HaveTheLettersOfTheFirstLatinLayoutAndWithoutOneThoseOfTheEnglish) {
    // The index is the key's distance from A: Q is at 16, where the French text has an "a".
    const std::u32string_view French = U"qbcdefghijkl,noparstuvzxyw", Greek = U"αβψδεφγηιξκλμνοπ;ρστθωςχυζ";
    const std::u32string None(26, U'\0');
    struct {
        const char* Name;
        std::vector<std::u32string_view> Layouts; ///< their characters on the keys from A to Z
        const char *Q, *W, *A;
    } keyboards[] = {
        {"French", {French}, "A", "Z", "Q"},
        {"Dvorak", {U"axje.uidchtnmbrl'poygk,qf;"}, "'", ",", "A"},
        {"Turkish", {U"abcdefghıjklmnopqrstuvwxyz"}, "Q", "W", "A"},
        {"Greek", {Greek}, "Q", "W", "A"},
        {"Hebrew", {U"שנבגקכעיןחלךצמםפ/רדאוה'סטז"}, "Q", "W", "A"},
        {"Greek, but also French", {Greek, None, Greek, French}, "A", "Z", "Q"},
    };
    for (const auto& row : keyboards) {
        std::vector<KeyLayout> layouts;
        // The view is copied into the function, but its characters stay in the table and the
        // strings above, which outlive the layouts.
        for (std::u32string_view letters : row.Layouts)
            layouts.push_back([=](int scanCode) { return letters.at(scanCode - ScanCodeOf(KeyCode::A)); });
        // A layout is judged as a whole. Dvorak keeps its comma on W because it has Latin letters
        // elsewhere, while the Hebrew layout's apostrophe on that key gives way to the English W.
        EXPECT_EQ(KeyLabel(KeyCode::Q, layouts), row.Q) << row.Name;
        EXPECT_EQ(KeyLabel(KeyCode::W, layouts), row.W) << row.Name;
        EXPECT_EQ(KeyLabel(KeyCode::A, layouts), row.A) << row.Name;
    }
}

TEST(Desktop, OnlyWebAndMailAddressesAreOpened) {
    std::vector<std::string> opened;
    // Accepted addresses are handed to this function as long as the subscription lives.
    Subscription catching = Desktop::CatchUrls([&](const std::string& url) { opened.push_back(url); });
    // The scheme may be in capitals. Refused are other schemes, what looks like a command line
    // option, a line break inside and the empty text.
    for (const char* url :
         {"HTTPS://example.org", "file:///etc/passwd", "--help", "http://a\nb", "", "mailto:a@b"})
        Desktop::OpenUrl(url);
    EXPECT_THAT(opened, ElementsAre("HTTPS://example.org", "mailto:a@b"));
}

} // namespace
} // namespace Engine
