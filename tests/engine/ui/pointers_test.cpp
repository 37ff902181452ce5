/*
 * Drives a simulated mouse, fingers and keys against interfaces built from JSON, and checks which
 * objects hear what and in which order. PointerWitness writes down the events that reach it, and
 * Heard hands over that record and empties it, so an expectation covers what came since the last
 * one. Several tests are about presses that follow too soon on a change of page, which the
 * pointers' Row is told of; there the pauses between clicks decide. The rest covers hit testing,
 * scrolling, text entry, links and letters typed out.
 */
#include <gmock/gmock.h>

#include "engine/input/desktop.h"
#include "engine/input/simulated_input.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/canvas.h"
#include "engine/ui/interface.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text_field.h"
#include "engine/ui/typewriter.h"
#include "tests/support/player.h"

using namespace Engine;
using namespace Engine::Ui;

namespace {

class PointerWitness : public SceneComponent, public IPressHandler, public IHoverHandler {
public:
    std::string Heard;

    void OnPointerEnter(const PointerEvent&) override { Heard += "enter "; }
    void OnPointerExit(const PointerEvent&) override { Heard += "exit "; }
    void OnPointerDown(const PointerEvent&) override { Heard += "down "; }
    // An up with IsDragging set means that the press was taken away, by a scroll view or because
    // input was called off, and no click follows.
    void OnPointerUp(const PointerEvent& event) override { Heard += event.IsDragging ? "taken " : "up "; }
    void OnPointerClick(const PointerEvent&) override { Heard += "click "; }
};
REGISTER_CONTENT(PointerWitness);

class PointersTest : public testing::Test, public Tests::Player {
protected:
    void Show(const std::string& children) { Make(R"({"Canvas": {}, "Children": [)" + children + "]}"); }
    std::string Heard(std::string_view path = "Button") {
        return std::exchange(Find<PointerWitness>(path).Heard, {});
    }
    std::string NameAt(glm::vec2 point) {
        SceneObject* object = MainInterface().ObjectAt(point);
        return object ? object->Name : "";
    }

    const std::string Button =
        R"({"Name": "Button", "Rect": "size 100", "PointerWitness": {}, "Children": [{"Name": "Face", "Image": {}}]})";
    // The button of 200 fills the view of 200, and the content of 1000 leaves 800 to scroll.
    const std::string List = R"({"Name": "List", "Rect": "size 200", "ScrollView": {}, "Children": [
        {"Rect": "top 0 h 1000", "Children": [
            {"Name": "Button", "Rect": "top 0 h 200", "Image": {}, "PointerWitness": {}}]}]})";
};

TEST_F(PointersTest, MouseAndFingerClickTheNearestHandlerAboveTheHit) {
    Show(Button);
    Tap("Face");
    // A finger that lifts is gone, hence the exit. The mouse stays where it clicked, so the press
    // after it brings no further enter.
    EXPECT_EQ(Heard(), "enter down up click exit ");
    Click("Face");
    EXPECT_EQ(Heard(), "enter down up click ");
    Press("Face");
    MoveTo({5, 5});
    Release();
    EXPECT_EQ(Heard(), "down exit up ");
}

TEST_F(PointersTest, AllThatLiesUnderTheMouseIsListedFromTheTop) {
    Show(R"({"Name": "Raised", "Canvas": {"OverrideSorting": true, "SortingOrder": 1}, "Image": {}},
            {"Name": "Back", "Image": {}}, {"Name": "Words", "Label": {"Text": "No hit"}},
            {"Name": "Front", "Rect": "size 100", "Image": {}},
            {"Name": "Aside", "Rect": "left 0 w 100", "Image": {}})");
    MoveTo({640, 360});
    EXPECT_EQ(MainInterface().RaycastMouse(), (std::vector{&Find("Raised"), &Find("Front"), &Find("Back")}));
}

TEST_F(PointersTest, APressThatIsCalledOffIsNoClick) {
    Show(Button);
    Press("Button");
    MainInterface().ClearInput();
    Release();
    // ClearInput ends the press as taken, and the mouse, still over the button, enters again. The
    // release after it finds no press to end.
    EXPECT_EQ(Heard(), "enter down exit taken enter ");
    Press("Button");
    Simulate::Focus(false);
    Frames();
    EXPECT_THAT(Heard(), testing::HasSubstr("taken"));
}

TEST_F(PointersTest, TwoFingersOnOneKeyPressItOnce) {
    Show(Button);
    const glm::vec2 place = BoxOf("Button").Center();
    for (int finger : {0, 1})
        Simulate::FingerDown(finger, place);
    Frames();
    EXPECT_EQ(Heard(), "enter down enter down ");
    for (int finger : {0, 1}) {
        Simulate::FingerUp(finger, place);
        Frames();
    }
    // The first finger's up brings no click, since the other still holds the key; the click comes
    // when the last one lifts.
    EXPECT_EQ(Heard(), "up up click exit exit ");
}

TEST_F(PointersTest, ADoubleClickDoesntReachWhatItsFirstClickHasBrought) {
    Show(Button + R"(, {"Name": "Aside", "Rect": "x 200 size 100", "Image": {}, "PointerWitness": {}})");
    Click("Button");
    MainInterface().Pointers.Row.IgnoreSecondPress();
    // The guard outlasts this one long frame, though half a second waited further down is enough
    // to lift it.
    MainLoop().Step(0.7); // what has been brought takes its time
    Click("Button");
    EXPECT_EQ(Heard(), "enter down up click ");
    MainInterface().Pointers.Row.IgnoreSecondPress();
    ClickAt(BoxOf("Button").Center() + glm::vec2(30, 0));
    EXPECT_EQ(Heard(), "") << "a finger doesn't hit the same spot twice";
    Click("Aside");
    EXPECT_EQ(Heard("Aside"), "enter down up click ") << "who moves on means it";

    MainInterface().Pointers.Row.IgnoreSecondPress();
    Wait(0.5);
    Click("Aside");
    EXPECT_EQ(Heard("Aside"), "down up click ");
    Click("Aside");
    EXPECT_EQ(Heard("Aside"), "down up click ") << "nothing new has come";
}

TEST_F(PointersTest, WhoeverClicksOnAndOnMeansWhatLayThereWhenHeBegan) {
    Show(R"({"Name": "Below", "Image": {}, "PointerWitness": {}},)" + Button);
    // No guard is set by hand here, the pauses alone decide. Clicks 0.25 seconds apart form one
    // row, and the eight that follow the button's end don't reach Below. After 0.6 seconds more a
    // new row begins.
    auto click = [&](int times) {
        for (; times > 0; times--, Wait(0.25))
            ClickAt({640, 360});
    };
    click(3);
    Find("Button").SetActive(false);
    click(8);
    EXPECT_EQ(Heard("Below").find("down"), std::string::npos);
    Wait(0.6);
    click(1);
    EXPECT_THAT(Heard("Below"), testing::HasSubstr("down up click"));
}

TEST_F(PointersTest, OneClickTooManyOnAPageThatHasGoneDoesntReachWhatItHasCovered) {
    for (const char* covered : {"Gift", "Button"}) {
        Show(fmt::format(R"({{"Name": "{0}", "Image": {{}}, "PointerWitness": {{}}}},)", covered) +
             R"({"Name": "Page", "Children": [)" + Button + "]}");
        Click("Page/Button");
        Find("Page").SetActive(false);
        MainInterface().Pointers.Row.IgnoreSecondPressBelow();
        if (covered == std::string("Gift")) MainInterface().Pointers.Row.GoOnInFront(); // a page that follows
        Wait(0.9);
        ClickAt({640, 360});
        const bool isSameKey = covered == std::string("Button"); // as when he goes back and back
        // After 0.9 seconds a covered object with the name of the clicked one takes the click,
        // while Gift, with a page going on in front, doesn't. Both take the click that follows a
        // pause of 0.6.
        EXPECT_EQ(Heard(covered).find("down") != std::string::npos, isSameKey) << covered;
        Wait(0.6);
        ClickAt({640, 360});
        EXPECT_THAT(Heard(covered), testing::HasSubstr("down up click")) << "by now he means it";
        Find(covered).SetActive(false);
        Wait(1);
    }
}

TEST_F(PointersTest, NorWhatAppearsLongAfterAsWhenTheLobbyHasLoaded) {
    Show(R"({"Name": "Loading", "Image": {}},
            {"Name": "Play", "Rect": "size 200", "Image": {}, "PointerWitness": {}},)" +
         Button);
    SceneObject &play = Find("Play"), &button = Find("Button");
    // Clicks the button away, tells the row of it and lets three seconds pass, so the parts below
    // begin with a page long gone and its guard still up.
    auto leavePage = [&] {
        play.SetActive(false);
        button.SetActive(true);
        Click("Button");
        button.SetActive(false);
        MainInterface().Pointers.Row.IgnoreSecondPressBelow();
        Wait(3);
    };
    leavePage();
    play.SetActive(true);
    for (int clicks = 0; clicks < 2; clicks++) {
        Wait(0.4);
        ClickAt({640, 360});
    }
    // Two clicks 0.4 seconds apart are ignored, though the page left over three seconds ago; a
    // pause of 0.7 lets the next one through.
    EXPECT_EQ(Heard("Play"), "enter ");
    Wait(0.7);
    ClickAt({640, 360});
    EXPECT_EQ(Heard("Play"), "down up click ") << "by now he has seen it";

    leavePage();
    MainInterface().Pointers.Row.GoOnInFront();
    play.SetActive(true);
    for (int clicks = 0; clicks < 5; clicks++) {
        Wait(0.45);
        ClickAt({640, 360});
    }
    // A down right after a click means that at least two presses got through, with no pause longer
    // than 0.45 seconds.
    EXPECT_THAT(Heard("Play"), testing::HasSubstr("click down")) << "who clicks his way through gets on";

    leavePage();
    Wait(20);
    play.SetActive(true);
    Wait(0.2);
    ClickAt({640, 360});
    EXPECT_THAT(Heard("Play"), testing::HasSubstr("down up click")) << "that page is long forgotten";

    leavePage();
    MoveTo({5, 5});
    play.SetActive(true);
    Frames();
    ClickAt({640, 360});
    EXPECT_THAT(Heard("Play"), testing::HasSubstr("down up click")) << "he has gone there for it";
}

TEST_F(PointersTest, OnASlowMachineARestLastsNoLongerAndADoubleClickStaysOne) {
    constexpr double SlowFrame = 0.3;
    auto slowFrames = [](int count) {
        for (; count > 0; count--)
            MainLoop().Step(SlowFrame);
    };
    Show(R"({"Name": "Below", "Image": {}, "PointerWitness": {}},)" + Button);
    // Five frames are 1.5 seconds of rest. Time passes in steps of 0.3, and two of them carry a
    // hit through down, up and click.
    slowFrames(5);
    Simulate::MoveMouse({640, 360});
    Simulate::Hit(KeyCode::MouseLeft);
    slowFrames(2);
    EXPECT_EQ(Heard(), "enter down up click ");
    Find("Button").SetActive(false);
    MainInterface().Pointers.Row.IgnoreSecondPressBelow();
    slowFrames(5);
    Simulate::Hit(KeyCode::MouseLeft);
    slowFrames(2);
    EXPECT_EQ(Heard("Below"), "enter down up click ") << "he has seen the page go";

    slowFrames(5);
    // Both hits are given before a frame runs, and the guard is set afterwards. One click is
    // heard, so the second counts as part of a double click even at this pace.
    for (int click = 0; click < 2; click++)
        Simulate::Hit(KeyCode::MouseLeft);
    slowFrames(2);
    MainInterface().Pointers.Row.IgnoreSecondPress();
    slowFrames(3);
    EXPECT_EQ(Heard("Below"), "down up click ");
}

TEST_F(PointersTest, WhatMovesAwayBelowARestingPointerIsClickedAllTheSame) {
    Show(Button + R"(, {"Name": "Cover", "Rect": "size 400", "Image": {}})");
    SceneObject& cover = Find("Cover");
    cover.SetActive(false);
    auto& rect = Find<Rect>("Button");
    Press("Button");
    rect.SetAnchoredPosition({200, 0});
    Frames();
    Release();
    Frames();
    // The pointer didn't move, so the release counts as a click though the button is now 200 away;
    // the exit follows after it.
    EXPECT_EQ(Heard(), "enter down up click exit ");

    Press("Button");
    rect.SetAnchoredPosition({0, 0});
    cover.SetActive(true);
    Frames();
    Release();
    EXPECT_EQ(Heard(), "enter down exit up ") << "something has come in front";
}

TEST_F(PointersTest, WhatAppearsUnderARestingMouseIsHovered) {
    MoveTo({640, 360});
    Show(Button);
    Frames();
    EXPECT_EQ(Heard(), "enter ");
}

TEST_F(PointersTest, OrderGroupsMasksAndSpotlightsSayWhatIsHit) {
    Show(
        R"({"Name": "High", "Rect": "left 0 bottom 0 size 50", "Canvas": {"SortingOrder": 5, "OverrideSorting": true}, "Image": {}},
        {"Name": "Floor", "Image": {}},
        {"Rect": "left 100 bottom 0 size 50", "Mask": {}, "Children": [{"Name": "Masked", "Rect": "size 400", "Image": {}}]},
        {"Name": "Ghost", "CanvasGroup": {"BlocksRaycasts": false}, "Image": {}},
        {"Rect": "left 600", "Children": [{"Name": "Dim", "Dimmer": {}}, {"Rect": "size 100", "Spotlight": {"IsCircle": true}}]})");
    EXPECT_EQ(NameAt({10, 10}), "High");
    EXPECT_EQ(NameAt({110, 10}), "Masked");
    // Masked is 400 wide and reaches past 160, but its mask ends at 150. Ghost lies over the floor
    // and lets the pointer through.
    EXPECT_EQ(NameAt({160, 10}), "Floor");
    EXPECT_EQ(NameAt({940, 360}), "Floor");
    // The spotlight is a circle of radius 50 round (940, 360). This point is 45 off both ways,
    // about 64 in all, so it lies outside the circle though inside its square, and the dimmer
    // catches it.
    EXPECT_EQ(NameAt({985, 405}), "Dim");
}

TEST_F(PointersTest, ThePlayerClicksOnlyWhatAUserCould) {
    Show(Button + R"(, {"Name": "Dead", "Rect": "left 0 size 50", "Image": {}},
        {"Name": "Cover", "Rect": "size 200", "HitArea": {}})");
    // Click refuses what is covered, what has no handler and what isn't interactable. ClickAt
    // doesn't throw, and the empty record at the end shows that no attempt came through.
    EXPECT_THROW(Click("Button"), std::runtime_error);
    EXPECT_THROW(Click("Dead"), std::runtime_error);
    Find("Cover").SetActive(false);
    Find("Button").Add<CanvasGroup>().Interactable = false;
    EXPECT_THROW(Click("Button"), std::runtime_error);
    ClickAt({640, 360});
    EXPECT_EQ(Heard(), "");
}

TEST_F(PointersTest, AScrollViewTakesADragFromItsButtons) {
    Show(List);
    ScrollView& view = Find<ScrollView>("List");
    Drag("Button", {0, 5});
    EXPECT_EQ(Heard(), "enter down up click ");
    EXPECT_EQ(view.NormalizedPosition().y, 1);

    Drag("Button", {0, 90});
    EXPECT_EQ(Heard(), "down taken ");
    // The threshold takes 12 of the 90, which leaves 78. The 5 dragged before stay below it and
    // make a click.
    EXPECT_NEAR(view.GetContent().AnchoredPosition().y, 78, 1); // less the way to the threshold
}

TEST_F(PointersTest, ContentGlidesOnSpringsBackAndFollowsTheWheel) {
    Show(List);
    ScrollView& view = Find<ScrollView>("List");
    auto offset = [&] { return view.GetContent().AnchoredPosition().y; };
    Press("List");
    for (float y = 380; y <= 440; y += 10)
        MoveTo({640, y});
    Release();
    float atRelease = offset();
    Wait(0.2);
    EXPECT_GT(offset(), atRelease + 30);
    view.SetEnabled(false);
    view.SetEnabled(true);
    float stopped = offset();
    Wait(0.2);
    EXPECT_EQ(offset(), stopped);

    view.SetNormalizedPosition(Y, 1);
    Drag("List", {0, -90});
    EXPECT_LT(offset(), -20);
    Wait(1);
    EXPECT_NEAR(offset(), 0, 0.001);

    Scroll("List", -2);
    // A notch moves 120, so two make 240. Fifty would make 6000, but the content stops at the end
    // of its 800.
    EXPECT_NEAR(offset(), 240, 0.01);
    Scroll("List", -50);
    EXPECT_NEAR(view.NormalizedPosition().y, 0, 1e-4);
}

TEST_F(PointersTest, AScrollbarShowsAndMovesTheView) {
    Show(
        List +
        R"(, {"Name": "Bar", "Rect": "left 0 bottom 0 w 10 h 500", "Scrollbar": {"View": "../List", "Handle": "./Handle"},
        "Children": [{"Name": "Handle", "Image": {}}]})");
    Frames();
    // The view shows 200 of 1000, so the handle is a fifth of the bar's 500 and at the top it
    // stands on 400. That leaves it 400 to go, and 200 down is half the way.
    EXPECT_NEAR(BoxOf("Handle").Min.y, 400, 0.01);
    Drag("Handle", {0, -200});
    EXPECT_NEAR(Find<ScrollView>("List").NormalizedPosition().y, 0.5, 0.01);
}

TEST_F(PointersTest, ATextFieldCountsCharacters) {
    Show(
        R"({"Name": "Field", "Rect": "w 300 h 40", "TextField": {"Label": "./Text", "Placeholder": "./Hint", "CharacterLimit": 8},
        "Children": [{"Name": "Text", "Label": {"Align": "Left"}}, {"Name": "Hint", "Label": "Your name"}]})");
    TextField& field = Find<TextField>("Field");
    int changes = 0;
    Subscription subscription = field.ValueChanged.Subscribe([&](const std::string&) { changes++; });
    Type("lost");
    EXPECT_EQ(Text("Field"), "Your name");

    Click("Field");
    // The limit counts characters, not bytes: five Cyrillic letters take ten bytes in UTF-8, yet
    // with the three of the tag they make eight, and xyz is dropped. The tag is shown as typed.
    Type("Пилот<b>xyz");
    EXPECT_EQ(Text("Field"), "Пилот<b>");
    Hit(KeyCode::Home);
    Hit(KeyCode::Right);
    // The caret stands behind the first letter: Backspace takes that one and Delete the second.
    Hit(KeyCode::Backspace);
    Hit(KeyCode::Delete);
    Type("Ё");
    EXPECT_EQ(field.Text(), "Ёлот<b>");

    Desktop::SetClipboard("one\ntwo");
    Simulate::Press(KeyCode::LeftControl);
    Hit(KeyCode::A);
    Hit(KeyCode::V);
    Simulate::Release(KeyCode::LeftControl);
    EXPECT_EQ(field.Text(), "onetwo");

    ClickAt({5, 5});
    EXPECT_FALSE(field.HasFocus() || MainInput().IsTyping());
    changes = 0;
    field.SetText("");
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(Text("Field"), "Your name");
}

TEST_F(PointersTest, LinksAreFoundAndTextsAreTypedOut) {
    Show(R"({"Name": "Words", "Label": {"Text": "aaaa <link=\"terms\">bb</link> aaaa", "Size": 40},
        "Typewriter": {"LettersPerSecond": 10}})");
    Label& label = Find<Label>("Words");
    // The text is equally long on both sides of the link, so the link lies at the middle of the
    // screen, and 570 is among the letters before it.
    EXPECT_EQ(label.LinkAt({640, 360}), "terms");
    EXPECT_EQ(label.LinkAt({570, 360}), std::nullopt);

    Typewriter& typewriter = Find<Typewriter>("Words");
    int shown = 0;
    Subscription subscription = typewriter.TextShown.Subscribe([&] { shown++; });
    typewriter.Start();
    Wait(0.55);
    // At ten letters a second, 0.55 seconds show five; the odd 0.05 keeps the check off the moment
    // of change.
    EXPECT_EQ(label.VisibleLetters, 5);
    Wait(2);
    EXPECT_EQ(shown, 1);
}

} // namespace
