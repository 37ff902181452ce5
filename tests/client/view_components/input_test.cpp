/*
 * Plays clicks, touches, drags and keys against the kit's input elements and checks how they
 * answer. Elements are built from JSON whose states and click actions write to a diary, and
 * reading the diary also empties it, so each check covers what happened since the last one. Other
 * tests collect values through listeners. Much of it concerns the order of events and presses that
 * are broken off, by moving away, by hiding the element or by clearing the input.
 */
#include "client/view_components/input/escape.h"
#include "client/view_components/input/field_component.h"
#include "client/view_components/input/selection.h"
#include "client/view_components/input/slider_component.h"
#include "client/view_components/input/tap_component.h"
#include "client/view_components/input/toggle_component.h"
#include "client/view_components/input/touch_region.h"
#include "engine/input/input.h"
#include "engine/input/simulated_input.h"
#include "engine/ui/interface.h"
#include "foundation/analytics/analytic_event.h"
#include "tests/client/view_components/kit_fixture.h"

using namespace Engine;
using namespace Quarvel;
using testing::ElementsAre;

namespace {

using InputElementsTest = KitTest;

/// A button that tells the diary of each state and of its click.
std::string NotingButton(std::string_view tap = "") {
    // Each state is made to note the part of its name after the slash, with a comma before all but
    // the first. The tap argument is spliced in behind another field, so it has to start with a
    // comma. The raw strings need their own delimiter because the text contains a bracket followed
    // by a quote.
    std::string states;
    for (std::string state : {"Hover/HoverOn", "Hover/HoverOff", "Press/PressOn", "Press/PressOff",
                              "Use/Interactable", "Use/NonInteractable"})
        states += fmt::format(R"json({0}"{1}": "call Note({2})")json", states.empty() ? "" : ",", state,
                              state.substr(state.find('/') + 1));
    return fmt::format(
        R"json({{"Name": "Button", "Rect": "size 100", "Image": {{}}, "StateComponent": {{{0}}},
        "Tap": {{"_state": ".", "_onClick": ["Note(click)"]{1}}}}})json",
        states, tap);
}

TEST_F(InputElementsTest, AClickGoesThroughItsStatesAndCallsBackOnce) {
    Show(NotingButton());
    int taps = 0;
    Find<InputTapComponent>("Button").SetTapListener([&] { taps++; });
    Click("Button");
    // The click is told on release but before the button leaves its pressed state.
    EXPECT_EQ(Noted(), "HoverOn PressOn click PressOff HoverOff");
    EXPECT_EQ(taps, 1);

    Press("Button");
    // Leaving the button before the release cancels the click, and the right mouse button does not
    // tap either, so the count stays at 1.
    MoveTo({5, 5});
    Release();
    Hover("Button");
    Hit(KeyCode::MouseRight);
    EXPECT_EQ(taps, 1);
    EXPECT_THROW(Find<InputTapComponent>("Button").SetLongTapListener({}), std::logic_error);
}

TEST_F(InputElementsTest, AButtonMayClickAtThePress) {
    Show(NotingButton(R"(, "_executeClickWhenPointerDown": true)"));
    Tap("Button");
    // With this setting the click comes even before PressOn, and the release does not add a second
    // one.
    EXPECT_EQ(Noted(), "HoverOn click PressOn PressOff HoverOff");
}

TEST_F(InputElementsTest, AButtonThatWakesUnderTheMouseCanBeClicked) {
    Show(NotingButton(R"(, "_interactable": false)"));
    Click("Button");
    EXPECT_EQ(Noted(), "NonInteractable HoverOff PressOff");
    Find<InputTapComponent>("Button").SetInteractable(true);
    Click("Button");
    // The mouse was already over the button when it woke, so there is no new HoverOn, yet the
    // press has to work.
    EXPECT_EQ(Noted(), "Interactable PressOn click PressOff");
}

TEST_F(InputElementsTest, AKeyHasSunkBackWhenItsWindowOpensAgain) {
    SceneObject& window =
        Show(R"json({"Template": "Gui/Kit/Button", "Name": "Button", "Rect": "size 100"})json");
    // The height at rest is measured before the mouse raises the face, to compare with after the
    // window is reopened.
    float low = BoxOf("Button/Face").Min.y;
    Hover("Button");
    Wait(0.2);
    EXPECT_GT(BoxOf("Button/Face").Min.y, low);
    MoveTo({5, 5});
    Frames();
    // The window closes right after the mouse has left, before the face has had time to sink.
    // Reopened, it must not remain stuck in between.
    window.SetActive(false);
    DisposeTree(window);
    window.SetActive(true);
    Wait(0.2);
    EXPECT_EQ(BoxOf("Button/Face").Min.y, low);
}

TEST_F(InputElementsTest, DraggingItsListIsNoClick) {
    Show(
        R"json({"Template": "Gui/Kit/ScrollList", "Rect": "size 300", "Children": [{"Name": "Content", "Children": [
        {"Template": "Gui/Kit/Button", "Rect": "h 600", "Tap": "Note(click)"}]}]})json");
    // Moving by 60 pixels scrolls the list and takes the press away from the button. The plain
    // click afterwards proves that the button does answer.
    Drag("Button", {0, 60});
    EXPECT_EQ(Noted(), "");
    Click("Button");
    EXPECT_EQ(Noted(), "click");
}

TEST_F(InputElementsTest, AHintStaysForAFingerUntilTheNextTouch) {
    Show(R"json({"Name": "Info", "Rect": "size 50", "Image": {}, "Hint": ".",
        "States": {"HintOn": "call Note(on)", "HintOff": "call Note(off)"}})json");
    Hover("Info");
    MoveTo({5, 5});
    EXPECT_EQ(Noted(), "on off");
    Tap("Info");
    // A finger leaves no pointer behind that could move away, so the hint stays open until the
    // next touch, here on an empty spot.
    Wait(1);
    EXPECT_EQ(Noted(), "on");
    Simulate::FingerDown(0, {5, 5});
    Frames();
    EXPECT_EQ(Noted(), "off");
    Simulate::FingerUp(0, {5, 5});
    Frames();

    // Tells whether an Escape press gets through to a window that polls the keys. The subscription
    // lasts for this one call.
    auto doesWindowHearEscape = [&] {
        bool isHeard = false;
        Subscription window =
            MainInput().Polled.Subscribe([&] { isHeard |= MainInput().WentDown(KeyCode::Escape); });
        Hit(KeyCode::Escape);
        return isHeard;
    };
    Tap("Info");
    // A hint opened by a finger uses up the key to close itself. One opened by the mouse leaves
    // the key to the window.
    EXPECT_FALSE(doesWindowHearEscape());
    EXPECT_EQ(Noted(), "on off");
    Hover("Info");
    EXPECT_TRUE(doesWindowHearEscape()) << "the mouse only rests there";
    MoveTo({5, 5});
}

TEST_F(InputElementsTest, AHintThatSlidesBelowARestingMouseOpensWhenThatMoves) {
    Show(R"json({"Name": "Info", "Rect": "size 50", "Image": {}, "Hint": ".",
        "States": {"HintOn": "call Note(on)", "HintOff": "call Note(off)"}})json");
    const glm::vec2 place = BoxOf("Info").Center();
    auto& rect = Find<Ui::Rect>("Info");
    // The hint is moved aside, the mouse is put in its place, and then the hint slides back under
    // it. That alone must not open it. A mouse movement of a few pixels does.
    rect.SetAnchoredPosition({300, 0});
    MoveTo(place);
    rect.SetAnchoredPosition({0, 0});
    Frames();
    EXPECT_EQ(Noted(), "");
    MoveTo(place + 3.f);
    EXPECT_EQ(Noted(), "on");
    MoveTo({5, 5});
    EXPECT_EQ(Noted(), "off");
}

TEST_F(InputElementsTest, EscapeClosesWhatWasOpenedLast) {
    std::string closed;
    std::map<char, Subscription> open;
    // Each entry takes Escape when it opens and gives it up by erasing its own subscription from
    // within the callback.
    for (char name : {'a', 'b', 'c'})
        open[name] = TakeEscape([&, name] {
            closed += name;
            open.erase(name);
        });
    open.erase('b');
    bool isHeard = false;
    Subscription window =
        MainInput().Polled.Subscribe([&] { isHeard = isHeard || MainInput().WentDown(KeyCode::Escape); });
    // Since b has gone, the first press closes c and the second a, and neither is seen by the
    // window. The third finds nothing open and gets through.
    for (const char* expected : {"c", "ca"}) {
        Hit(KeyCode::Escape);
        EXPECT_EQ(closed, expected);
        EXPECT_FALSE(isHeard);
    }
    Hit(KeyCode::Escape);
    EXPECT_TRUE(isHeard);
}

TEST_F(InputElementsTest, RelaysAndHeldButtonsPassOn) {
    Show(R"json({"Name": "Relay", "TapRelay": {}, "Children": [
        {"Name": "Two", "Rect": "left 0 size 50", "Image": {}, "Tap": "InvokeTapId(2)"},
        {"Name": "None", "Rect": "right 0 size 50", "Image": {}, "Tap": {"_onClick": ["InvokeTap"], "_bypassObject": "../Held"}},
        {"Name": "Held", "Rect": "size 50", "Image": {}, "HoldDown": {"_onPress": ["Note(down)"], "_onRelease": ["Note(up)"]}}]})json");
    std::string taps;
    // The relay has listeners for ids 1 and 2. "Two" calls with its id, while "None" calls without
    // one and reaches neither, but its press is passed on to "Held".
    for (int id : {1, 2})
        Find<InputTapComponent>("Relay").SetTapListener([&, id] { taps += std::to_string(id); }, id);
    Click("Two");
    Click("None");
    EXPECT_EQ(taps, "2");
    EXPECT_EQ(Noted(), "down up");
    Press("Held");
    // Hiding a held button has to release it, or whatever it started would go on for ever.
    Find("Held").SetActive(false);
    EXPECT_EQ(Noted(), "down up");
}

TEST_F(InputElementsTest, AToggleFlipsOnlyForAWholeClick) {
    Show(R"({"Template": "Gui/Kit/Toggle"})");
    std::vector<bool> heard;
    Find<InputToggleComponent>("Toggle").SetListener(true, [&](bool value) { heard.push_back(value); });
    EXPECT_TRUE(IsIn("Toggle", "InitOn"));
    Press("Toggle");
    // Clearing the input forgets the press, so the release that follows is no click. Only the full
    // click after it flips the toggle.
    Ui::MainInterface().ClearInput();
    Release();
    Click("Toggle");
    EXPECT_THAT(heard, ElementsAre(false));
    EXPECT_TRUE(IsIn("Toggle", "ToggleOff"));
}

TEST_F(InputElementsTest, ASliderRoundsAndKeepsTheGrip) {
    Show(R"({"Template": "Gui/Kit/Slider", "Rect": "w 236"})"); // two pixels a step
    auto& slider = Find<InputSliderComponent>("Slider");
    std::vector<float> heard;
    slider.SetListener(30, [&](float value) { heard.push_back(value); });
    // Halves go to the even neighbour: 42.5 becomes 42 and 43.5 becomes 44. Setting 42 again
    // changes nothing and is not told, and 150 stops at 100.
    for (float value : {42.5f, 42.f, 43.5f, 150.f, 50.f})
        slider.Set(value);
    EXPECT_THAT(heard, ElementsAre(42, 44, 100, 50));

    auto dragFrom = [&](glm::vec2 start) {
        MoveTo(start);
        Simulate::Press(KeyCode::MouseLeft);
        Frames();
        MoveTo(start + glm::vec2(20, 0));
        Wait(0.2);
    };
    // The grip stands at 640 for the value 50, so this drag starts beside it and must not move it.
    dragFrom({560, 360});
    Release();
    EXPECT_EQ(slider.Value(), 50);
    ClickAt({580, 360});
    // The scale starts at 540, so a click at 580 means (580 - 540) / 2 = 20.
    EXPECT_EQ(slider.Value(), 20);
    ClickAt({640, 360});
    dragFrom({650, 360});
    // The grip is caught 10 pixels right of its middle and keeps that offset: 20 pixels add 10
    // steps to 50. Jumping to the mouse at 670 would give 65. The number shows only during the
    // drag.
    EXPECT_EQ(Text("Slider"), "60");
    Release();
    Wait(0.2);
    EXPECT_EQ(Text("Slider"), "");
}

TEST_F(InputElementsTest, AFieldTellsOfChangesAlsoAfterItWasDisposed) {
    Show(R"({"Template": "Gui/Kit/Field"})");
    auto& field = Find<InputFieldComponent>("Field");
    // Disposing comes first on purpose: the field must still take texts and tell new subscribers,
    // both for SetText and for typing.
    field.Dispose();
    field.SetPlaceholder("Your name");
    EXPECT_EQ(Text("Field"), "Your name");
    std::vector<std::string> heard;
    Subscription subscription =
        field.OnValueChange.Subscribe([&](const std::string& text) { heard.push_back(text); });
    field.SetText("Ma");
    Click("Field");
    Type("x");
    EXPECT_THAT(heard, ElementsAre("Ma", "Max"));
    EXPECT_TRUE(IsIn("Field", "Focused"));
}

TEST_F(InputElementsTest, ATouchRegionReportsTheMovementOfEachFrame) {
    Show(R"({"Name": "Region", "HitArea": 0, "InputTouchRegion": "Y"})");
    auto& region = Find<InputTouchRegion>("Region");
    std::vector<glm::vec2> drags;
    int clicks = 0;
    Subscription dragging = region.onDrag.Subscribe([&](glm::vec2 way) { drags.push_back(way); });
    Subscription clicking = region.OnClick.Subscribe([&](glm::vec2) { clicks++; });
    Press("Region");
    MoveTo({645, 363});
    Frames();
    Release();
    // The region follows Y only, so the 5 pixels sideways are dropped. The frames of the press and
    // of the release report zero movement.
    EXPECT_THAT(drags, ElementsAre(glm::vec2(0), glm::vec2(0, 3), glm::vec2(0)));
    Press("Region");
    Wait(0.3);
    Release();
    Click("Region");
    // Neither the press that moved nor the one held for 0.3 seconds counts as a click.
    EXPECT_EQ(clicks, 1);
}

TEST_F(InputElementsTest, ASelectionFollowsItsValue) {
    Show(R"({"Template": "Gui/Kit/ListRow"})");
    Property<std::optional<int>> chosen(1);
    Find<SelectionComponent>("Row").SetData(3, chosen);
    EXPECT_FALSE(Sees("Chosen"));
    chosen.Set(3);
    EXPECT_TRUE(Sees("Chosen"));
    chosen.Set(std::nullopt);
    EXPECT_FALSE(Sees("Chosen"));
}

struct AnalyticsHeard : IAnalyticSystem {
    std::vector<std::string> Names;
    void SendEvent(const AnalyticEvent& event) override {
        // Reads every parameter as a string without checking, so this listener only suits events
        // whose values are all strings.
        for (const auto& [key, value] : event.Lists->ParamsObject)
            Names.push_back(*static_cast<const std::string*>(value.Value.get()));
    }
};

TEST_F(InputElementsTest, TabsShowTheirPagesAndReportTheWay) {
    Show(R"json({"Template": "Gui/Kit/Tabs", "Children": [
            {"Name": "A", "Template": "Gui/Kit/Tab"}, {"Name": "B", "Template": "Gui/Kit/Tab"}, {"Name": "C", "Template": "Gui/Kit/Tab"}],
         "TabContainerComponent": {"OnChangeTab": ["NoteNumber"], "_sendNavigationAnalytics": true, "_elements": [
            {"_item": "./A", "_state": "../One"}, {"_item": "./B", "_state": "../Two", "_analyticNameTab": "second"}, {"_item": "./C"}]}},
        {"Name": "One", "Template": "Gui/Kit/Page", "Label": "one"}, {"Name": "Two", "Template": "Gui/Kit/Page", "Label": "two"})json");
    // Events still waiting from before would otherwise be delivered to the new listener and spoil
    // the list of names.
    AnalyticHandler::DropWaiting();
    AnalyticsHeard analytics;
    Subscription installed = AnalyticHandler::SetAnalyticSystem(analytics);
    auto& tabs = Find<TabContainerComponent>("Tabs");
    EXPECT_THAT(Texts(), ElementsAre("one"));

    Click("C");
    tabs.SetIndex(1, true);
    Wait(0.3);
    EXPECT_THAT(Texts(), ElementsAre("two"));
    EXPECT_TRUE(IsIn("Two", "Show_Previous") && IsIn("B", "Select") && IsIn("C", "NoSelect"));
    // Each change reports where it came from and where it went. A tab goes by its analytic name or
    // else by its page's, and C has neither, so it is "None".
    EXPECT_THAT(analytics.Names, ElementsAre("One", "None", "None", "second"));

    tabs.CustomSignal("0");
    EXPECT_TRUE(IsIn("One", "Active") && IsIn("A", "ForceSelect"));
    // The click on C and the signal are noted, but SetIndex with true changed the tab without a
    // note.
    EXPECT_EQ(Noted(), "2 0");
    ExpectError("No parse signal abc");
    tabs.CustomSignal("abc");
}

TEST_F(InputElementsTest, ASelectorAlsoTellsOfTheSameChoice) {
    Show(
        R"({"Name": "Choice", "Column": {}, "SelectorComponent": {"_onChangeTab": ["NoteNumber"], "_elements": [{"_item": "./A"}, {"_item": "./B"}]},
        "Children": [{"Name": "A", "Template": "Gui/Kit/ListRow"}, {"Name": "B", "Template": "Gui/Kit/ListRow"}]})");
    Click("B");
    // Choosing the same row again is told again, unlike a slider that is set to the value it
    // already has.
    Click("B");
    EXPECT_EQ(Noted(), "1 1");
    EXPECT_TRUE(Sees("B/Chosen") && !Sees("A/Chosen"));
    Find<SelectorComponent>("Choice").DeselectAll();
    EXPECT_FALSE(Sees("Chosen"));
}

} // namespace
