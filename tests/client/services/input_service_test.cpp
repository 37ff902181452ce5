/*
 * Feeds simulated keys, mouse moves, pads and fingers to an input service and checks what its
 * subscribers are told. The first fixture subscribes to the axes and to one button, and its
 * listeners leave their results in Move, Turn and Uses. Simulated input is only set up by the
 * Simulate calls, so frames have to be played before a result is read. The second fixture adds a
 * camera, a probe that notes gestures, and boxes in the scene that can be tapped. The last test
 * reads a joystick component directly, without the service's listeners.
 */
#include "client/services/input/screen_joystick.h"
#include "client/services/input/touch_controls.h"
#include "client/view_components/input/input_object_component.h"
#include "engine/input/simulated_input.h"
#include "foundation/settings/services_settings.h"
#include "tests/client/elements_fixture.h"
#include "tests/memory_storage.h"

namespace Quarvel {
namespace {

using namespace Engine;
using testing::ElementsAre;
using testing::IsEmpty;

class InputServices : public Tests::ElementsFixture {
protected:
    InputServices() {
        // Move keeps the last value reported for each axis, whereas Turn adds up what the touch
        // axis reports, so a test that turns twice has to expect the sum.
        Kept += Service.OnAxis(JoystickAxis::Vertical, [this](float value) { Move.y = value; });
        Kept += Service.OnAxis(JoystickAxis::Horisontal, [this](float value) { Move.x = value; });
        Kept += Service.OnAxis(JoystickAxis::Touch, [this](float value) { Turn += value; });
        Kept += Service.OnButton(InputButtonType::Button2, [this] { Uses++; });
    }
    // This body runs before the members are destroyed, so the service is disposed while Storage,
    // Settings and the counters its listeners write to still exist.
    ~InputServices() { Service.Dispose(); }

    // Builds the touch controls for a screen 1280 wide: the joystick takes the left half, the pad
    // the right half, and the button lies over the pad's lower right corner. The controller and
    // joystick must be registered with the service before fingers can drive it.
    SceneObject& Hud() {
        SceneObject& hud = Make(R"({"Name": "Hud", "Rect": "", "TouchController": {}, "Children": [
            {"Name": "Pad", "Rect": "right 0 w 640", "HitArea": {}, "TouchPad": {}},
            {"Name": "Use", "Rect": "right 0 bottom 0 w 90 h 90", "HitArea": {}, "TouchButton": "Button2"},
            {"Name": "Joystick", "Rect": "left 0 w 640", "HitArea": {},
             "TouchJoystick": {"_base": "./Base", "_stick": "./Base/Stick", "_radius": 100, "_deadZone": 0},
             "Children": [{"Name": "Base", "Rect": "w 200 h 200", "Image": {},
                           "Children": [{"Name": "Stick", "Rect": "w 50 h 50"}]}]}]})");
        Service.RegisterTouch(*hud.Find<TouchController>(), *hud.FindInTree<TouchJoystick>());
        Player.Frames();
        return hud;
    }
    // Puts the finger down and moves it before the frames are played, and leaves it on the screen.
    // The caller lifts it if the test needs that, and several calls with different numbers hold
    // several fingers at once.
    void Slide(int finger, glm::vec2 from, glm::vec2 to) {
        Simulate::FingerDown(finger, from);
        Simulate::FingerMove(finger, to);
        Player.Frames(3);
    }

    // Storage and Settings have to stay declared above Service, whose initialiser takes both.
    MemoryStorage Storage{JsonSerializator(Json::Defaults::LeaveOut)};
    ServicesSettings Settings = [] {
        ServicesSettings settings;
        settings.IsMouseInput = true;
        return settings;
    }();
    InputService& Service = Services.Make<InputService>(Storage, Settings, true);
    DisposableList Kept;
    glm::vec2 Move{0};
    float Turn = 0;
    int Uses = 0;
};

TEST_F(InputServices, KeysAndMouseMoveTurnAndUse) {
    Service.WantPointer(true);
    Simulate::Press(KeyCode::W);
    Player.Hit(KeyCode::E);
    Simulate::MoveMouseBy({100, 0});
    Player.Frames();
    EXPECT_EQ(std::tuple(Move, Uses), std::tuple(glm::vec2(0, 1), 1));
    // At the initial sensitivity of 30, 100 pixels of mouse movement turn by 13.5.
    EXPECT_FLOAT_EQ(Turn, 3 * 4.5);

    Service.SetSensitivity(60);
    Simulate::MoveMouseBy({-100, 0});
    Simulate::Release(KeyCode::W);
    Player.Frames();
    // Twice the sensitivity doubles the turn: 100 pixels back take away 27, which leaves 13.5 - 27
    // = -13.5.
    EXPECT_FLOAT_EQ(Turn, 3 * 4.5 - 3 * 9);
    // Only the listeners write to Move, so letting go of the key has to be reported as a zero.
    EXPECT_EQ(Move, glm::vec2(0));
    EXPECT_EQ(Service.KeyOf(InputButtonType::Button2), KeyCode::E);
}

TEST_F(InputServices, APadMovesTurnsAndUses) {
    Simulate::GamePad pad;
    Player.Frames();
    int escapes = 0;
    Kept += Service.OnKey(KeyCode::Escape, [&] { escapes++; });
    pad.Tilt(Stick::Left, {-1, 0});
    pad.Tilt(Stick::Right, {1, 0});
    pad.Hold(KeyCode::PadRightShoulder);
    pad.Hold(KeyCode::PadStart);
    Player.Wait(1);
    // Both buttons are held for the whole second and yet count once each. The pad's start button
    // is heard as Escape.
    EXPECT_EQ(std::tuple(Move, Uses, escapes), std::tuple(glm::vec2(-1, 0), 1, 1));
    // A fully tilted stick turns by time and not by distance, here 180 in the one second waited.
    EXPECT_NEAR(Turn, 180, 0.1);
    // The key named for a button depends on the device in use: this is E in the keyboard test and
    // the shoulder button here.
    EXPECT_EQ(Service.KeyOf(InputButtonType::Button2), KeyCode::PadRightShoulder);
}

TEST_F(InputServices, ThreeFingersMoveTurnAndUseAtOnce) {
    SceneObject& hud = Hud();
    EXPECT_FALSE(Player.Sees("Base"));
    Slide(0, {200, 200}, {200, 250});
    Slide(1, {800, 400}, {900, 400});
    Slide(2, {1250, 40}, {1250, 40});
    // The finger went up 50 of the joystick's radius of 100, and with a dead zone of 0 nothing is
    // taken off.
    EXPECT_NEAR(Move.y, 0.5, 1e-3);
    // The 100 pixels that turn by 13.5 with the mouse turn by 22.5 with a finger on the pad.
    EXPECT_NEAR(Turn, 5 * 4.5, 1e-2);
    EXPECT_EQ(Uses, 1);
    EXPECT_TRUE(Player.Sees("Base"));

    for (bool isFixed : {true, false}) {
        Service.SetFixJoystick(isFixed);
        // Adding isFixed gives 501 in the first round and 500 in the second, so the finger really
        // moves both times.
        Simulate::FingerMove(0, {500 + isFixed, 200});
        Player.Frames();
        EXPECT_NEAR(Move.x, 1, 1e-3);
        // The finger is far outside the radius, so Move.x stops at 1. A fixed base stays at 200
        // where the finger came down, while a free one is pulled along until it is one radius
        // behind: 500 - 100 = 400.
        EXPECT_NEAR(Player.BoxOf("Base").Center().x, isFixed ? 200 : 400, 0.1);
    }
    // All three fingers are still down here, so it is the hiding of the controls that has to bring
    // the movement back to zero.
    hud.SetActive(false);
    Player.Frames();
    EXPECT_EQ(Move, glm::vec2(0));
}

TEST_F(InputServices, AButtonTakesTheMouseUnlessItIsOffOrTheDeviceIsForTouch) {
    SceneObject& hud = Hud();
    Player.Click("Use");
    Player.Find<TouchButton>("Use").Interactable = false;
    Player.Click("Use");
    // Interactable is restored so that the third click can fail only because of the controller's
    // own setting.
    Player.Find<TouchButton>("Use").Interactable = true;
    hud.Find<TouchController>()->DisableMouseInputWhenEnabled = true;
    Player.Click("Use");
    EXPECT_EQ(Uses, 1);
}

TEST_F(InputServices, AListenerMayEndOthersAndEscapeAlsoLeavesATextField) {
    int escapes = 0;
    // The second subscription is declared first because the first listener ends it in the middle
    // of the call. The count is then 1, where a second listener that still ran would make it 11.
    Subscription second, first = Service.OnKey(KeyCode::Escape, [&] { escapes++, second = {}; });
    second = Service.OnKey(KeyCode::Escape, [&] { escapes += 10; });
    Make(
        R"({"Name": "Field", "Rect": "w 200 h 50", "TextField": "./Text", "Children": [{"Name": "Text", "Label": ""}]})");
    Player.Click("Field");
    Player.Hit(KeyCode::Escape);
    EXPECT_EQ(escapes, 1);
    EXPECT_FALSE(MainInput().IsTyping());
}

TEST_F(InputServices, SettingsSurviveARestartAlsoWhenTheyAreOff) {
    EXPECT_EQ(Storage.Texts[""], R"({"Sensitivity":30,"FixJoystick":true})");
    // Zero and false matter because the storage is built to leave out defaults, while the service
    // came up with 30 and true. A second service on the same storage must read back these values
    // and not the initial ones.
    Service.SetSensitivity(0);
    Service.SetFixJoystick(false);
    InputService restarted(Storage, Settings, true);
    EXPECT_EQ(std::pair(restarted.Sensitivity(), restarted.FixJoystick()), std::pair(0, false));

    Storage.Texts[""] = "{broken";
    // The error has to be announced before the service is made, since it comes up while the broken
    // text is read. The service then starts with the initial 30.
    Player.ExpectError("");
    EXPECT_EQ(InputService(Storage, Settings, true).Sensitivity(), 30);
}

// ---- gestures

struct GestureProbe : SceneComponent, IMovableObject, ITouchListener {
    // A swipe arrives here as a direction, kept as its number, while the overload below adds up
    // the distance dragged.
    void Move(DirectionType direction) override { Directions.push_back(int(direction)); }
    void Move(glm::vec2 delta) override { Dragged += delta; }
    void TouchesBegan(int index, Positions all) override {
        Notes.push_back(fmt::format("{} of {}", index, all.size()));
    }
    void TouchesEnded(int index, Positions) override { Notes.push_back(fmt::format("{} up", index)); }
    void Scroll(float delta, glm::vec2) override { Notes.push_back(fmt::format("wheel {}", delta)); }

    std::vector<int> Directions;
    glm::vec2 Dragged{0};
    std::vector<std::string> Notes;
};

class Gestures : public InputServices {
protected:
    Gestures() {
        Service.CreateInputForScene(*Player.Make(R"({"Name": "Eye", "Camera": {}})").Find<Camera>());
        Kept += Service.AddObject(Probe);
        Kept += Service.AddListener(Probe);
    }
    // Places a box at the given depth in the middle of the view. Services are injected and widgets
    // initialised by hand before the listeners are set. The listeners copy the name, since they
    // outlive this call.
    void AddBox(std::string name, int depth, int order) {
        SceneObject& box = Player.Make(fmt::format(
            R"({{"Position": [0, 0, {}], "BoxCollider": {{}}, "TapObject": {{"_sortingOrder": {}}}}})", depth,
            order));
        Services.SetInjectSceneObject(box);
        BaseWidgetUtility::InitWidgets(box);
        box.Find<InputTapComponent>()->SetTapListener([=, this] { Taps.push_back(name); });
        box.Find<InputTapComponent>()->SetLongTapListener([=, this] { Taps.push_back("long " + name); });
    }
    // The wait gives late taps time to arrive, and the exchange empties the list so that the next
    // check sees only new ones.
    std::vector<std::string> TapsAfterASecond() {
        Player.Wait(1);
        return std::exchange(Taps, {});
    }

    static constexpr glm::vec2 Middle{640, 360};
    GestureProbe Probe;
    std::vector<std::string> Taps;
};

TEST_F(Gestures, ClicksTapAndHoldingLongTaps) {
    AddBox("far", 9, 0);
    AddBox("near", 5, 0);
    Player.ClickAt(Middle);
    Player.ClickAt(Middle);
    // With equal sorting orders the nearer box, at depth 5, takes both clicks from the one at 9.
    EXPECT_THAT(TapsAfterASecond(), ElementsAre("near", "near"));

    AddBox("top", 12, 1);
    Player.Hold(KeyCode::MouseLeft, 0.55);
    // The sorting order counts before the distance: "top" is the farthest box at 12 but has order
    // 1. Holding for 0.55 seconds gives the long tap, and the release still gives a normal one.
    EXPECT_THAT(TapsAfterASecond(), ElementsAre("long top", "top"));

    // Two pixels of movement are enough to spoil a finger's tap, even though it is lifted where it
    // came down.
    Slide(0, Middle, Middle + glm::vec2(2, 0));
    Simulate::FingerUp(0, Middle);
    EXPECT_THAT(TapsAfterASecond(), IsEmpty());
}

TEST_F(Gestures, NothingComesThroughTheInterfaceOrWhileItIsOff) {
    AddBox("box", 5, 0);
    // The image covers the middle of the screen, so neither the click nor the wheel may get to the
    // probe or the box behind it.
    SceneObject& button = Make(R"({"Rect": "w 50 h 50", "Image": {}})");
    Player.ClickAt(Middle);
    Simulate::TurnWheel({0, 1});
    Player.Frames();
    button.SetActive(false);
    Service.SetInputDisabled(true);
    Simulate::Press(KeyCode::MouseLeft);
    Player.Frames();
    EXPECT_THAT(Probe.Notes, IsEmpty());
    Service.SetInputDisabled(false);
    // The press fell in the time when input was off, so its release makes no tap although input is
    // on again.
    Simulate::Release(KeyCode::MouseLeft);
    EXPECT_THAT(TapsAfterASecond(), IsEmpty());

    Simulate::Press(KeyCode::MouseLeft);
    Player.Frames();
    Service.SetInputDisabled(true);
    // The box was pressed while input was on, but this release goes unheard. The later release
    // belongs to another press in a corner and must not complete the old one.
    Simulate::Release(KeyCode::MouseLeft);
    Player.Frames();
    Player.MoveTo({5, 5});
    Simulate::Press(KeyCode::MouseLeft);
    Player.Frames();
    Service.SetInputDisabled(false);
    Simulate::Release(KeyCode::MouseLeft);
    EXPECT_THAT(TapsAfterASecond(), IsEmpty()) << "it was pressed long ago";

    Simulate::Press(KeyCode::MouseLeft);
    Player.Frames();
    Service.ClearInputForScene();
    EXPECT_THAT(TapsAfterASecond(), IsEmpty());
}

TEST_F(Gestures, TheWheelReachesTheSceneThroughASignThatHangsInIt) {
    // This canvas hangs below the camera in the scene. Unlike the interface image in the test
    // above, it keeps the click but lets the wheel through.
    SceneObject& sign = Player.Make(R"({"Canvas": {}, "Children": [{"Rect": "w 50 h 50", "Image": {}}]})",
                                    &Player.Find("Eye"));
    Player.Frames();
    Player.ClickAt(Middle);
    Simulate::TurnWheel({0, 1});
    Player.Frames();
    EXPECT_THAT(Probe.Notes, ElementsAre("wheel 1")) << "and the click is the sign's";
    sign.SetActive(false);
}

TEST_F(Gestures, DragsSwipeAndASecondFingerPinches) {
    Slide(0, {900, 100}, {773, 100});
    // The swipe is reported after 127 pixels to the left, while the finger is still down.
    EXPECT_THAT(Probe.Directions, ElementsAre(1));
    Simulate::FingerMove(0, {770, 100});
    Player.Frames(2);
    Slide(1, {100, 100}, {100, 100});
    Simulate::FingerUp(1, {100, 100});
    Player.Frames();
    Simulate::FingerUp(0, {770, 100});
    Player.Frames(2);
    Simulate::TurnWheel({0, -2});
    Player.Frames();
    EXPECT_THAT(Probe.Directions, ElementsAre(1, -1, 0));
    // The whole way from 900 to 770 is passed on, including the part that was recognised as a
    // swipe.
    EXPECT_NEAR(Probe.Dragged.x, -130, 0.01);
    EXPECT_THAT(Probe.Notes, ElementsAre("0 of 1", "1 of 2", "1 up", "0 up", "wheel -2"));
}

// ---- the joystick that is read

TEST_F(InputServices, AScreenJoystickStaysOrFollowsAndFades) {
    auto& joystick = Make<ScreenJoystick>(R"({"Rect": "", "ScreenJoystick": {"_draggableArea": "./Area",
        "_fadeGroup": "./Looks", "_base": "./Looks/Base", "_stick": "./Looks/Stick"}, "Children": [
        {"Name": "Area", "HitArea": {}},
        {"Name": "Looks", "Rect": "", "FadeGroup": {"_disableDelay": 0.5}, "Children": [
            {"Name": "Base", "Rect": "left 0 bottom 0 w 9 h 9", "Image": {"Color": "#FFFFFF 0.5"}},
            {"Name": "Stick", "Rect": "left 0 bottom 0 w 9 h 9", "Image": {}}]}]})");
    auto& base = Player.Find<Ui::Image>("Base");
    // The image starts out invisible, and its own alpha of 0.5 has to come back once a finger is
    // down.
    EXPECT_EQ(std::pair(base.Color.A, base.Hit), std::pair(0.f, false));
    Slide(0, {100, 100}, {100, 600});
    // A second finger on the area must not disturb the joystick, which keeps following the first.
    Slide(1, {900, 100}, {950, 100});
    Player.Wait(0.2);
    // The joystick reaches 200 pixels, so the base follows the finger at 600 up to 600 - 200 =
    // 400. Straight up reads as 90 degrees.
    EXPECT_NEAR(base.GetRect().AnchoredPosition().y, 400, 0.01);
    EXPECT_NEAR(joystick.Input(), 90, 0.01);
    EXPECT_EQ(base.Color.A, 0.5);

    Simulate::FingerUp(0, {100, 600});
    Player.Wait(0.45);
    // After 0.45 seconds the delay of 0.5 has not passed, so the looks remain. The second finger
    // still rests on the area but does not count as a press.
    EXPECT_EQ(std::tuple(joystick.IsPressed(), base.Color.A), std::tuple(false, 0.5f));
    Player.Wait(0.25);
    EXPECT_EQ(base.Color.A, 0);

    joystick.IsFixed = true;
    Slide(0, {100, 400}, {600, 400});
    // The finger is 500 pixels away, but the distance stops at the reach of 200 and the fixed base
    // stays at 100.
    EXPECT_NEAR(joystick.Distance(), 200, 0.01);
    EXPECT_NEAR(base.GetRect().AnchoredPosition().x, 100, 0.01);
}

} // namespace
} // namespace Quarvel
