// A new player's first start, at the keys.
#include "client/gui/tutorial_service.h"
#include "client/view_components/states/state_component.h"
#include "engine/input/input.h"
#include "engine/input/simulated_input.h"
#include "engine/rendering/camera.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/canvas.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"
#include "presentation/models/ship_model.h"
#include "tests/app/end_steps.h"
#include "tests/app/running_client.h"
#include "tests/support/meta_account.h"

using namespace Engine;
using namespace Quarvel;

namespace {

// Plays the lessons and the tour of the ship as a new player would, with keys, clicks and touches.
// Face and WalkTo steer him through a match, Lesson and Listen wait for words and take a picture,
// and TakeTheTour goes through the ship once the lessons are over.
class FirstStart : public RunningClient {
protected:
    FirstStart() {
        // Launch calls this after setting 0 itself, so -1 wins and the lessons are played.
        Adjust = [](SettingsContainer& settings) { settings.Cheats->LastTutorialBlockToSkip = -1; };
    }

    MatchFacade& Match() const { return *Find<EnvironmentPivot>("Environment").Facade(); }
    glm::vec3 Place() const {
        // A player can have several heroes; the one whose body is active is in play.
        for (int hero : Match().Helper.GetPlayerHeroes(Match().PlayerNetworkId()))
            if (const SceneObject& body = Match().CurrentTarget.GetTarget(hero)->Object(); body.IsActive())
                return body.Position();
        throw std::runtime_error("no hero is in play");
    }
    /// Gives how far it is.
    float Face(float x, float z) {
        glm::vec2 way(x - Place().x, z - Place().z);
        Match().InputProvider.ResetRotation(glm::degrees(std::atan2(way.x, way.y)));
        return glm::length(way);
    }
    void WalkTo(float x, float z) {
        // Face turns him again before each step, so he corrects his way as he goes. He walks
        // straight at the place and finds no way around walls, which is why the tests lead him
        // over points in between. After 151 steps of 0.1 seconds, about 15 in all, he counts as
        // stuck.
        for (int steps = 0; Face(x, z) > 0.7f; steps++) {
            if (steps > 150)
                throw std::runtime_error(fmt::format("he is stuck at {0} {1}", Place().x, Place().z));
            Hold(KeyCode::W, 0.1);
        }
    }
    void Lesson(std::string_view words, std::string_view picture) {
        WaitForText(words);
        Wait(2);
        Picture(picture);
    }
    void Listen(std::string_view words, std::string_view picture) {
        WaitForText(words);
        Wait(4);
        // During a talk Escape must not ask whether he wants to leave the game; the click below
        // goes on with it.
        Hit(KeyCode::Escape);
        Picture(picture);
        EXPECT_FALSE(TryFind("ExitDialog"));
        ClickAt({640, 400});
    }

    void TakeTheTour() {
        Listen("your locker", "tour_ship");
        WaitFor("ChangeNameDialog/Field");
        Wait(0.6);
        ClickAt(BoxOf("ChangeNameDialog/Text").Center()); // it came too late for the talk
        Type("Marlo");                                    // in place of the name that stands there
        Wait(0.4);                                        // that takes longer than it does here
        Click("ChangeNameDialog/Accept");

        Lesson("sticks a little", "tour_door");
        auto& ship = Get<ShipModel>();
        const glm::vec3 overview = Find("Lobby/Camera").Position();
        // In pixels on the screen. For a frame of 200 by 100 the edge is {110, 60}: side {1, 0} is
        // 10 to the right of the frame, and {0.6, 1} is 66 off the centre and 10 beyond its
        // border.
        const glm::vec2 door = BoxOf("Titles/Region").Center();
        // Around the frame there is no way into another room, from which he couldn't get back.
        const glm::vec2 edge = BoxOf("Titles/Region").Size() / 2.0f + 10.0f;
        for (glm::vec2 side : {glm::vec2(1, 0), {-1, 0}, {0.6, 1}, {0.9, -1}, {2, 0}})
            ClickAt(door + side * edge);
        Wait(1);
        // Now only 6 beyond the border: the door takes clicks a little outside its frame, but not
        // at 10.
        ClickAt(door + glm::vec2(0.6, 1) * (edge - 4.0f)); // just below the profile's sign
        // The room is open at once, while the camera stays where it is for more than a second and
        // a half.
        EXPECT_EQ(ship.GetRoom(ship.IdOf(RoomType::Heroes)).RoomState.Peek(), ShipRoomState::Unlocked);
        Wait(0.8);
        Picture("tour_opening");
        // With the wait before it 1.65 seconds since the click, when the camera must still rest;
        // 0.2 later it must have moved.
        Wait(0.85);
        EXPECT_EQ(Find("Lobby/Camera").Position(), overview);
        Wait(0.2);
        EXPECT_NE(Find("Lobby/Camera").Position(), overview);

        // Read before the talk, so that only the gift of 25 makes the difference.
        int coins = Amount("Currency.Coins");
        Listen("biscuit tin", "tour_heroes");
        WaitForText("Is that parcel");
        EXPECT_EQ(Amount("Currency.Coins"), coins + 25);
        // At most 60 clicks, a quarter of a second apart. If the words still haven't come, the
        // wait below fails.
        for (int clicks = 0; !SeesText("find you a team") && clicks < 60; clicks++, Wait(0.25))
            ClickAt({640, 400}); // he is in a hurry
        EXPECT_EQ(Find("Lobby/Camera").Position(), overview);
        // Looks the button up at each call, as it is asked again after the search.
        auto glows = [&] { return Find<StateComponent>("PlayButton/Play").IsIn("Glow"); };
        WaitForText("find you a team");
        EXPECT_TRUE(glows());
        Picture("tour_play");
        Click("PlayButton/Play"); // the first click finds him a team
        WaitFor("Search/Cancel");
        Frames(5); // a match is found within a second, however slow this machine is
        EXPECT_EQ(TryFind("Goal/Tip"), nullptr) << "the match would cut it off";
        Click("Search/Cancel");
        // The tour ends although the search was cancelled; the tip and a button without a glow
        // follow.
        WaitUntil([&] { return Get<TutorialService>().FreePlay().Peek(); }, "the end of the tour");
        WaitFor("Goal/Tip");
        WaitFor("PlayButton/Play");
        EXPECT_FALSE(glows());
    }
};

} // namespace

TEST_F(FirstStart, DeltaLeadsThroughTheLessonsAndTheyAreNotRepeated) {
    Launch();
    WaitForStart();
    WaitUntil([&] { return Match().InputProvider.IsEnabled(); }, "the spawn");
    Lesson("flag", "tutorial_move");
    EXPECT_TRUE(TryFind("Flag_visual/Pointer"));
    EXPECT_FALSE(SeesText("Attack"));
    // The first Tab opens the sheet, which hides Delta's cloud, and the second closes it again.
    for (bool isSheetOpen : {true, false}) {
        Hit(KeyCode::Tab);
        Wait(0.5);
        if (isSheetOpen) Picture("tutorial_sheet");
        EXPECT_EQ(Sees("Guide/Cloud"), !isSheetOpen);
    }
    auto& marker = Find<Ui::CanvasGroup>("Edges/GoalMarker");
    EXPECT_EQ(marker.Alpha, 0) << "the flag is in view";
    // Turns away from the flag, so that the marker at the edge has to show the way.
    Face(40, 7);
    Wait(1);
    Picture("tutorial_away");
    EXPECT_EQ(marker.Alpha, 1);
    WalkTo(23, 7.5f);
    WalkTo(19, 6);

    Lesson("gems", "tutorial_collect");
    // Whoever takes one has the next ahead of him, where Delta's words hide nothing.
    for (const glm::vec2& gem : {glm::vec2(15.4f, 7.3f), {13.2f, 7.8f}, {9.8f, 11.8f}}) {
        // Half a metre above the ground, where the gem is seen from his present place. This has to
        // be checked before he walks there.
        const glm::vec2 seen(Camera::Main()->WorldToScreenPoint({gem.x, 0.5f, gem.y}));
        EXPECT_FALSE(BoxOf("Guide/Cloud").Contains(seen) || BoxOf("Guide/Delta").Contains(seen)) << gem.x;
        WalkTo(gem.x, gem.y);
    }

    WaitForText("volunteered");
    Face(7.6f, 10);
    Wait(1);
    WalkTo(19, 7);
    WalkTo(24, 7.5f);
    // Neither at the target nor far from it, so that it is in view beside Delta's words.
    Face(14, 18);
    Wait(1);
    Picture("tutorial_target");
    auto& target = Find<Ui::CanvasGroup>("Edges/GoalMarker");
    EXPECT_EQ(target.Alpha, 0) << "Delta's words leave the target in sight";
    // A touch switches to the controls on the screen, whose stick moves the words over the target.
    // The view itself hasn't turned.
    Simulate::FingerDown(0, {900, 300});
    Frames();
    Simulate::FingerUp(0, {900, 300});
    Wait(1);
    Picture("tutorial_covered");
    EXPECT_EQ(target.Alpha, 1) << "where the stick has their place, they cover it";
    WalkTo(16, 7.5f);
    WalkTo(13, 8.5f);
    // Aimed anew in each frame, so that he stays on the target whatever else moves him.
    for (int frame = 0; frame < 70; frame++, Frames())
        Face(7.6f, 10);
    Picture("tutorial_fight");
    // The comma turns him first, drops the distance, and then looks for the words.
    WaitUntil([&] { return Face(7.6f, 10), SeesText("brother"); }, "the end of the target");
    // 200 frames of aiming like before, which must do nothing to the second target.
    for (int frame = 0; frame < 200; frame++, Frames())
        Face(7.6f, 10);
    Picture("tutorial_trick");
    EXPECT_TRUE(SeesText("brother")) << "his weapon leaves this one alone";
    Hit(KeyCode::E); // wasps in place of the mortar
    Wait(0.3);
    Hit(KeyCode::Q);
    // The cooldown shows that the ability was really used, and so that the next wait is for its
    // effect.
    WaitUntil([&] { return Sees("First/Cooldown"); }, "wasps for the target", 1);
    WaitUntil([&] { return Face(7.6f, 10), SeesText("point"); }, "the end of his brother");

    Lesson("point", "tutorial_capture");
    EXPECT_FALSE(SeesText("Volunteer"));
    Face(40, 7); // what to do there is told whenever it comes into view
    Wait(0.3);
    Face(0, 0);
    Wait(0.3);
    EXPECT_TRUE(SeesText("Attack"));
    WalkTo(6, 1);
    WalkTo(1, 0);
    Wait(1);
    // Leaves the point too early on purpose: the lesson must call him back and not count as done.
    WalkTo(7, 1); // before it is his
    Lesson("Not so fast", "tutorial_return");
    EXPECT_FALSE(Get<TutorialService>().IsFtueCompleted().Peek());
    WalkTo(1, 0);
    WaitForText("Stand on");
    WaitUntil([&] { return Get<TutorialService>().IsFtueCompleted().Peek(); }, "the last lesson");
    Wait(6);
    Picture("tutorial_done");

    // From here on it is a match like any other, and it counts.
    const auto& rules = Get<Meta::ClientMetaFacade>().Mechanics();
    // The match is played to its real end, hence the long limit.
    WaitUntil([&] { return rules.GetValue(CounterLabelType::MatchCount) == 1; }, "the end of the match", 600);
    Wait(8);
    Picture("tutorial_result");

    LeaveResult();
    TakeTheTour();

    // What follows is read by a new client, so the name and the counters must have been saved.
    Launch();
    WaitForStart();
    WaitFor("PlayButton/Play");
    Wait(3);
    EXPECT_FALSE(Get<TutorialService>().IsRunningTutorial().Peek());
    EXPECT_EQ(Get<Meta::ClientMetaFacade>().State().PlayerState->Name.Get(), "Marlo");
    // Whether he wins is left open. With a win there is 1 for today and a check on the first drop;
    // without one there is 0 and no check.
    const bool hasWon = Amount("Counter.Wins") == 1;
    EXPECT_EQ(Amount("Counter.WinsToday"), hasWon);
    EXPECT_EQ(TryFind("Drops/Drop[0]/Check") != nullptr, hasWon) << "its gift has come after the tour";
}

TEST_F(FirstStart, AnEndBeforeTheLastLessonShowsOnlyHisTeam) {
    Launch();
    WaitForStart();
    WaitUntil([&] { return Match().InputProvider.IsEnabled(); }, "the spawn");
    ExpectError("the tutorial's match was left");
    // Has to exist before EndMatch, to note the steps from the first one on.
    Tests::EndSteps steps;
    const StartData& start = Match().Match().Handler().StartData();
    ResultData result{.Type = BattleResultType::Complete,
                      .WinnerTeam = Team::Team1,
                      .LevelPresetId = start.LevelPresetId,
                      .LevelId = start.LevelId,
                      .MatchId = start.MatchId};
    // The result takes its players from the running match's own record, so that ids and teams
    // agree with it.
    for (const StartPlayerData& player : start.Players)
        result.PlayerResults.push_back(
            {.PlayerId = player.PlayerId, .Team = player.Team, .IsBot = player.IsBot});
    Match().EndLogic().EndMatch(result);
    WaitUntil([&] { return steps.AreDone(); }, "the result");
    // Exactly these steps in this order; any further one would fail here.
    EXPECT_THAT(steps.Names, testing::ElementsAre("ShowLoading", "Unbind", "SkipTeams",
                                                  "ShowMatchResultScreen", "ShowAsync", "Wait"));
    EXPECT_FALSE(TryFind("End scene/Second"));
}

TEST_F(FirstStart, ALessonNamesTheControlsThatHeUses) {
    Launch();
    WaitForStart();
    WaitUntil([&] { return Match().InputProvider.IsEnabled(); }, "the spawn");
    Lesson("W A S D", "tutorial_keys");
    Simulate::GamePad pad;
    Frames(3);
    // The pad is used, not just plugged in, before the words are expected to change.
    pad.Hold(KeyCode::PadA);
    Lesson("left stick", "tutorial_pad");
    EXPECT_FALSE(SeesText("W A S D"));
    // A touch is enough to go from the pad to the screen's controls, even with the pad still
    // there.
    Simulate::FingerDown(0, {900, 300});
    Frames();
    Simulate::FingerUp(0, {900, 300});
    Lesson("Drag on the", "tutorial_touch");
    EXPECT_FALSE(SeesText("left stick"));
}

TEST_F(FirstStart, WhoQuitsDuringALessonBeginsAgain) {
    // The second Launch closes the first client in the middle of the lesson, and the flag must be
    // asked for again.
    for (int start = 0; start < 2; start++) {
        Launch();
        WaitForStart();
        WaitForText("flag");
        Hit(KeyCode::Escape);
        WaitFor("SettingsScreen/Resume");
        EXPECT_FALSE(TryFind("SettingsScreen/Quit"));
        EXPECT_FALSE(SeesText("The match goes on")) << "he has all the time he wants";
    }
}

TEST_F(FirstStart, TheShipRestsWithoutTheFocusAlsoDuringTheTour) {
    Launch();
    WaitForStart();
    Simulate::Focus(false);
    Frames(2);
    // Without the focus a lesson keeps its 60 frames a second, while the ship goes down to 30.
    EXPECT_DOUBLE_EQ(MainLoop().FrameLength, 1.0 / 60) << "a lesson is a match";
    // Completes the lessons by command, so that the next start leads to the tour without a match.
    Get<Meta::ClientMetaFacade>().Commands().CompleteTutorial(Tests::Id("Tutorial.Basics"));
    Launch();
    WaitForStart();
    WaitForText("your locker");
    EXPECT_DOUBLE_EQ(MainLoop().FrameLength, 1.0 / 30);
    // The lost focus outlasted a Launch, so it is given back here for whatever runs next.
    Simulate::Focus(true);
}

TEST_F(FirstStart, WhoQuitsDuringTheTourGoesOnWithIt) {
    // Each call quits wherever the tour stands. What the next client says first shows which step
    // was saved.
    auto startAgain = [this] {
        Launch();
        WaitForStart();
    };
    startAgain();
    Get<Meta::ClientMetaFacade>().Commands().CompleteTutorial(Tests::Id("Tutorial.Basics"));
    startAgain();
    Listen("your locker", "tour_ship");
    WaitFor("ChangeNameDialog/Field");
    // The name is still open, so the talk before it is repeated.
    startAgain();
    Listen("your locker", "tour_ship");
    WaitFor("ChangeNameDialog/Field");
    Wait(0.6);
    // Closing the dialog without a new name also completes this step; the next start begins at the
    // door.
    Hit(KeyCode::Escape); // as the cross does
    WaitForText("sticks a little");

    startAgain();
    WaitForText("sticks a little");
    Wait(0.5);
    ClickAt(BoxOf("Titles/Region").Center());
    WaitForText("biscuit tin");

    // He opened the door but left before the talk about the tin was over, so he is sent to the
    // door once more.
    startAgain();
    // Read once and used over two starts: with 100 before the parcel there must be 125 after it,
    // and still 125 after a restart that shows the parcel again.
    const int coins = Amount("Currency.Coins");
    Lesson("Where were we", "tour_again");
    ClickAt(BoxOf("Titles/Region").Center());
    Listen("biscuit tin", "tour_heroes");
    WaitForText("Is that parcel");
    EXPECT_EQ(Amount("Currency.Coins"), coins + 25);

    startAgain();
    WaitForText("Is that parcel");
    EXPECT_EQ(Amount("Currency.Coins"), coins + 25);
    // Up to four pages, a second apart, for as long as there is a next one.
    for (int times = 0; TryFind("Dialog/Next") && times < 4; times++, Wait(1))
        Hit(KeyCode::Escape);
    WaitForText("Three dots");

    // The last words too come back until the tour is finished.
    startAgain();
    WaitForText("Three dots");
}
