/*
 * Tries the small widgets one by one: timers, countdowns, links, rotators, size adjusters,
 * effects, state drivers and entity links. Each test makes an object from JSON, where a path such
 * as "." wires a component to its neighbours, then lets time pass or plays input, and reads the
 * text, size, rotation or state that results. The last test needs no scene and looks up states in
 * a plain map.
 */
#include "client/services/content/content_service.h"
#include "client/view_components/link_id_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/states/state_drivers.h"
#include "client/view_components/texts/small_texts.h"
#include "client/view_components/widgets/content_object_rotator.h"
#include "client/view_components/widgets/countdown_component.h"
#include "engine/input/desktop.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/ui/image.h"
#include "tests/client/elements_fixture.h"

namespace Quarvel {
namespace {

using namespace Engine;
using testing::ElementsAre;
using Widgets = Tests::ElementsFixture;

TEST_F(Widgets, ATimerRunsDownToZeroAndUp) {
    auto& timer = Make<TimeComponent>(R"({"Name": "Timer", "Label": "", "TimeComponent": ".",
                                          "Locale": {"_argFormatters": [{"Time": "HoursMinutesAndSeconds"}]}})");
    timer.SetDuration(10.5, false);
    Player.Wait(4);
    // 10.5 - 4 leaves 6.5 seconds, and the fraction is cut off, not rounded.
    EXPECT_EQ(Player.Text("Timer"), "0:06");
    Player.Wait(8);
    EXPECT_EQ(Player.Text("Timer"), "0:00");
    timer.SetDuration(0, true);
    timer.StartTimer(59.5);
    Player.Wait(1);
    // Counting up from 59.5 gives 60.5 after a second, which again loses its fraction and carries
    // into the minutes.
    EXPECT_EQ(Player.Text("Timer"), "1:00");
}

TEST_F(Widgets, ACountdownChangesItsTextWhenItsStateSaysSo) {
    auto& countdown = Make<CountdownComponent>(
        R"({"Name": "Count", "Label": "-", "Locale": "", "Audio": "Sounds/Ui/Countdown",
        "States": {"Pop": "signal . ChangeValue after 0.1"},
        "CountdownComponent": {"_state": ".", "_locale": ".", "_audio": ".", "_zeroValueText": "go"}})");
    std::vector<std::string> texts;
    for (int value : {1, 1, 0}) {
        countdown.SetValue(value);
        // Read before time passes: the state signals ChangeValue only after 0.1 seconds, so each
        // entry is still the text of the call before. That is why the list starts with "-" and
        // lacks the last text.
        texts.push_back(Player.Text("Count"));
        Player.Wait(0.2);
    }
    EXPECT_THAT(texts, ElementsAre("-", "1", "1"));
    EXPECT_EQ(Player.Text("Count"), "[go]");
    EXPECT_EQ(Sounds.size(), 2u);
}

TEST_F(Widgets, OnlyAClickOnALinkOpensIt) {
    std::vector<std::string> opened;
    Subscription catching = Desktop::CatchUrls([&](const std::string& url) { opened.push_back(url); });
    Make(R"({"Name": "Terms", "Rect": "w 600 h 40", "TextLinkProvider": {},
             "Label": "before <link=\"https://example.org\">the link</link> behind"})");
    // 250 to the right of the centre is still inside the box, which reaches 300 each way, but
    // beyond the link in the middle. The tap must open nothing.
    Player.ClickAt(Player.BoxOf("Terms").Center() + glm::vec2(250, 0));
    Player.Click("Terms");
    EXPECT_THAT(opened, ElementsAre("https://example.org"));
}

// Gives the rotator something to turn: the loaded object itself.
struct Turntable : SceneComponent, IRotateObject {
    SceneObject& RotateTransform() override { return Object(); }
};
REGISTER_CONTENT(Turntable);

TEST_F(Widgets, ADraggedObjectTurnsAndComesBackUnlessItIsCaught) {
    auto& rotator = Make<ContentObjectRotator>(R"({"Name": "Stage", "HitArea": {}, "InputTouchRegion": {},
        "ContentObjectRotator": {"_touchRegion": ".", "_autoReturn": true, "_timeToReturn": 1}})");
    Player.Drag("Stage", {100, 0}); // nothing is loaded yet
    SceneObject& hero = Player.Make(R"({"Name": "Hero", "Turntable": {}})");
    // The drag turns the object towards negative angles, so an Euler angle of 310 reads as 50.
    // Without any turn this yields 360, which is why the rest position is compared as a rotation.
    auto yaw = [&] { return 360 - Math::ToEuler(hero.LocalRotation).y; };
    rotator.OnLoad(hero);
    Player.Frames();
    EXPECT_EQ(hero.LocalRotation, Math::Identity);

    Player.Drag("Stage", {200, 50});
    EXPECT_NEAR(yaw(), 50, 3);
    Player.Wait(0.4);
    // The way back takes 1 second. Pressing after 0.4 stops it about halfway, and it must stand
    // still for as long as the press lasts.
    Player.Press("Stage");
    float caught = yaw();
    Player.Wait(1);
    EXPECT_NEAR(caught, 25, 6);
    EXPECT_EQ(yaw(), caught);
    Player.Release();
    Player.Wait(1);
    EXPECT_EQ(hero.LocalRotation, Math::Identity);
}

TEST_F(Widgets, RectanglesAndCamerasFitThemselves) {
    auto sizeOf = [&](const char* json) { return Make<Ui::Rect>(json).Size(); };
    EXPECT_EQ(sizeOf(R"({"Rect": "w 10 h 90", "RectTransformAspectSaver": {"_referenceSize": [2, 1]}})"),
              glm::vec2(180, 90));
    // The rectangle grows until it covers a screen of 1280 by 720, keeping its shape: 100 by 100
    // needs the factor 12.8 for the width, 360 by 90 needs 8 for the height. A rectangle that
    // covers the screen already isn't shrunk.
    EXPECT_EQ(sizeOf(R"({"Rect": "w 100 h 100", "RectTransformScreenAdjuster": {}})"), glm::vec2(1280, 1280));
    EXPECT_EQ(sizeOf(R"({"Rect": "w 360 h 90", "RectTransformScreenAdjuster": {}})"), glm::vec2(2880, 720));
    EXPECT_EQ(sizeOf(R"({"Rect": "w 1600 h 900", "RectTransformScreenAdjuster": {}})"), glm::vec2(1600, 900));
    // 32 is 18 times the screen's 16:9.
    EXPECT_FLOAT_EQ(Make<Camera>(R"({"Camera": {}, "CameraWidget": 18})").FieldOfView, 32);
}

TEST_F(Widgets, AnEffectStartsWithItsObjectAndEndsIt) {
    SceneObject& flash =
        Make(R"({"AnimationStarter": {}, "DisableOnFinish": 0.5, "ClipPlayer": {"Go": {". X": "0: 0, 1: 60"}},
        "StateStarterByEvent": {"_runStateName": "On", "_stopStateName": "Off"}, "States": {"On|Off": []}})");
    // The second round proves that the clip starts afresh on each activation. It moves 60 in a
    // second, so 15 after a quarter.
    for (int round = 0; round < 2; round++) {
        flash.SetActive(true);
        Player.Wait(0.25);
        EXPECT_NEAR(flash.LocalPosition.x, 15, 0.01);
        EXPECT_TRUE(flash.Find<StateComponent>()->IsIn("On"));
        Player.Wait(0.3);
        EXPECT_TRUE(!flash.IsActive() && flash.Find<StateComponent>()->IsIn("Off"));
    }
}

TEST_F(Widgets, AnAnimatorSetsStatesOfItsOwnObjectAndOfTheViewThatLoadedIt) {
    auto& view = Make<ContentObjectAnimationToStateConverter>(
        R"({"ContentObjectAnimationToStateConverter": ".", "States": {"Opened": []}})");
    SceneObject& box =
        Make(R"({"Animator": "../tests/engine/motion/box_controller", "States": {"Begun|Late": []},
        "AnimationToStateConverter": [
            {"_animatorState": "Open", "_state": "Begun"},
            {"_animatorState": "Open", "_state": "Late", "_stateEvent": "Delay", "_delay": 0.5},
            {"_animatorState": "Open", "_state": "Opened", "_stateEvent": "Exit", "_affectedStateComponent": "External"}]})");
    auto open = [&](double seconds) {
        box.Find<Animator>()->SetTrigger("Open");
        Player.Wait(seconds);
    };
    open(0.6);
    EXPECT_TRUE(box.Find<StateComponent>()->IsIn("Late"));
    // The third converter addresses the view that loaded the box. Before OnLoad there is none, so
    // leaving the animator state can only report an error.
    Player.ExpectError("There is no ContentObjectAnimationToStateConverter component on view");
    Player.Wait(1);

    view.OnLoad(box);
    open(1.1);
    EXPECT_TRUE(box.Find<StateComponent>()->IsIn("Begun")); // the delay comes only once
    EXPECT_TRUE(view.Object().Find<StateComponent>()->IsIn("Opened"));
}

TEST_F(Widgets, ALinkIdNamesItsEntityToContentAndBadgesAtEachUse) {
    Services.Make<ContentService>(Services);
    auto& link = Make<LinkIdComponent>(R"({"Image": {}, "Content": {"Icon": "."},
        "LinkIdComponent": {"_id": "Currency/Crystals", "_initComponents": ["."]}})");
    EXPECT_EQ(link.Object().Find<Ui::Image>()->Sprite->Path, "Gui/Icons/Crystal");
    // Disposing and initialising again stands for a second use of the same widget, which must pass
    // on its id once more.
    DisposeTree(link.Object());
    BaseWidgetUtility::InitWidgets(link.Object());
    EXPECT_EQ(link.Id().Get(), std::to_string(IdOf("Currency/Crystals")));
}

TEST(EntityStates, AreLookedUpById) {
    EntityToStateMappingSettings settings;
    settings._map = {{{7}, "Rare"}, {{8}, "One"}, {{8}, "Other"}};
    EXPECT_EQ(settings.GetState(7), "Rare");
    EXPECT_EQ(settings.GetState(-5), "Empty");
    EXPECT_FALSE(settings.TryGetState(0));
    // std::out_of_range is no std::runtime_error, so an unmapped id and one mapped twice can be
    // told apart by type.
    EXPECT_THROW(settings.GetState(9), std::out_of_range);
    EXPECT_THROW(settings.GetState(8), std::runtime_error);
}

} // namespace
} // namespace Quarvel
