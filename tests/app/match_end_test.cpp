/*
 * Plays matches in the running client up to their end and follows the way back to the lobby. It
 * covers the result with its stands and plates, the draw, the slow last moments with the curtain,
 * the keys pressed meanwhile, and lines that break. Most tests shorten the match first, wait for a
 * sign of the end such as the slowed clock or the result screen, and then measure frame by frame
 * or step through the result. The lobby counts as reached only when its scene is loaded and no
 * match is left behind.
 */
#include "client/gui/scene_service.h"
#include "engine/motion/animator.h"
#include "engine/rendering/camera.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/label.h"
#include "meta/logic/client_meta_facade.h"
#include "network/match/match_dependency_storage.h"
#include "network/match/match_service.h"
#include "presentation/lobby/hero_display/hero_component.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_end/end_match_view.h"
#include "presentation/transitions/scenarios.h"
#include "tests/app/end_steps.h"
#include "tests/app/lobby/in_lobby.h"

using namespace Engine;
using namespace Quarvel;

namespace {

class MatchEndTest : public InLobby {
protected:
    // Hides the fixture's own wait of this name. It also expects that the lobby is the loaded
    // scene and that the storage has let go of the match, so every test that ends with it checks
    // the cleaning up too.
    void WaitForLobby() {
        WaitFor("PlayButton/Play");
        EXPECT_EQ(Get<SceneService>().LoadedScene().Peek(), "Lobby");
        EXPECT_FALSE(Get<MatchDependencyStorage>().MatchProcessor().Peek());
    }
    // Names the animation state of whoever is on a stand. The line is "First" or "Second", and
    // stands count from 1.
    std::string PoseOn(std::string_view line, int stand) const {
        const SceneObject& place = Find(fmt::format("End scene/{0}/{1}", line, stand));
        return Ref(place.FindInTree<Animator>())->CurrentState();
    }
    // Only for use while a match runs, as it dereferences what the storage holds and that is empty
    // in the lobby.
    MatchPresentationProcessor& Match() const {
        return *Get<MatchDependencyStorage>().MatchProcessor().Peek();
    }
};

TEST_F(MatchEndTest, AMatchLeadsThroughItsResultToTheLobbyAndTheNextIsLeftEarly) {
    EnterMatch();
    // Nothing shortens this match, hence the limit of 600.
    WaitUntil([&] { return TryFind("ResultScreen") && Sees("ResultScreen"); }, "the result", 600);
    Wait(1);
    // The winners stand in the first line and the losers in the second, so only the second may
    // show defeat.
    for (int stand = 1; stand <= 3; stand++) {
        EXPECT_NE(PoseOn("First", stand), "Defeat");
        EXPECT_EQ(PoseOn("Second", stand), "Defeat");
    }
    Pictures("match_end_teams");
    WaitFor("ResultScreen/Continue");
    Click("ResultScreen/Continue");
    WaitFor("ResultScreen/Leave");
    Wait(1);
    // The left edge of the rewards, which no badge may reach.
    const float panels = Find<Ui::Rect>("ResultScreen/Rewards").ScreenBox().Min.x;
    const auto plates = Find("End scene/Canvas/Names").FindAllInTree<EndMatchViewComponent>();
    auto boxOf = [](const EndMatchViewComponent* plate, const char* part) {
        return plate->Object().FindByPath(part)->Find<Ui::Rect>()->ScreenBox();
    };
    for (const auto* plate : plates) {
        const Ui::Box badge = boxOf(plate, "Stranger/Card/Below/League/Icon");
        EXPECT_LT(badge.Max.x, panels);
        // Each badge is held against the card of every other plate. Its own card is left out,
        // since the badge is a part of it.
        for (const auto* other : plates)
            EXPECT_TRUE(other == plate || badge.Within(boxOf(other, "Stranger/Card")).IsEmpty());
    }
    Pictures("match_end_rewards");
    LeaveResult();
    WaitForLobby();
    EXPECT_TRUE(Get<Meta::ClientMetaFacade>().State().MatchState->LastAppliedMatchId.Get());

    // A second match in the same client shows that the first left nothing in its way, and that
    // quitting leads home as well.
    EnterMatch();
    Wait(1);
    QuitMatch();
    WaitForLobby();
}

TEST_F(MatchEndTest, InADrawTheTeamsStandApartAndAnEndThatFailsStillLeadsHome) {
    ShortenMatches(5);
    EnterMatch();
    const auto match = Get<MatchDependencyStorage>().MatchProcessor().Peek();
    WaitFor("ResultScreen/Continue");
    EXPECT_EQ(match->GetResult()->WinnerTeam, Team::Unknown);
    EXPECT_EQ(Find<Ui::Label>("End scene/Canvas/Headline").PlainText(), "Draw");
    // In a draw both lines have heroes on stands 1 to 3. Stand 4 exists in each line but has to
    // stay empty.
    for (const char* line : {"First", "Second"})
        for (int stand = 1; stand <= 4; stand++) {
            const SceneObject& place = Find(fmt::format("End scene/{0}/{1}", line, stand));
            EXPECT_EQ(place.FindInTree<BaseHeroComponent>() != nullptr, stand <= 3) << line << stand;
        }
    Wait(1);
    Picture("match_end_draw");
    EXPECT_FALSE(TryFind("End scene/Feast")) << "nobody has won";
    EXPECT_EQ(Text("ResultScreen/Outcome"), "Draw");
    LeaveResult();
    WaitForLobby();

    EnterMatch();
    // Takes away a part the end scene needs, while the match is still running, so that its end
    // fails later.
    Destroy(*Find("End scene").FindChild("Rig"));
    WaitUntil([&] { return TryFind("PlayButton/Play"); }, "the lobby");
    WaitForLobby();
    // The broken end may report itself once; a second error would mean that the way home failed
    // too.
    EXPECT_THAT(TakeErrors(), testing::SizeIs(1));
}

TEST_F(MatchEndTest, BelowTheHeadlineTheLastFightGoesOnSlowlyUntilAShortCurtain) {
    ShortenMatches(8);
    EnterMatch();
    const MatchFacade& fight = *Scenes::Active().Top.FindInTree<EnvironmentPivot>()->Facade();
    const FrameClock& clock = MainLoop().Clock;
    // The clock runs slower than 1 only from the end of the fight, so this is the sign that the
    // fight is over.
    WaitUntil([&] { return clock.TimeScale < 1; }, "the end");
    const SceneObject& curtain = Find("End scene/Canvas/Curtain/Left");
    double shown = 0, closed = 0;
    // A place counts as seen within the middle three fifths of the width, between a tenth and
    // seven tenths of the height, which keeps clear of the headline, and nearer than 20.
    auto isSeen = [](const glm::vec3& place) {
        const glm::vec3 seen = Camera::Main()->WorldToViewportPoint(place);
        return seen.x > 0.2f && seen.x < 0.8f && seen.y > 0.1f && seen.y < 0.7f && seen.z < 20;
    };
    // Adds up the time in which the curtain is fully open and at least one hero is in view. Frames
    // with only an empty arena don't count.
    for (; clock.TimeScale < 1; Frames())
        if (curtain.LocalScale.x == 0 && std::ranges::any_of(fight.CurrentTarget.HeroPositions(), isSeen))
            shown += FrameLength;
    EXPECT_GT(shown, 1.5);
    // Measures how long the curtain stays shut once time runs at full speed again.
    for (; curtain.LocalScale.x > 0.99f; Frames())
        closed += FrameLength;
    EXPECT_LT(closed, 0.1);
    // The loop above stops at the first frame below 0.99. A curtain that opens bit by bit is then
    // still above 0, while one that jumps from 1 to 0 fails here.
    EXPECT_GT(curtain.LocalScale.x, 0) << "it is seen to open";
    LeaveResult();
    WaitForLobby();

    EnterMatch();
    WaitUntil([&] { return clock.TimeScale < 1; }, "the end");
    // Reloads in the middle of the slow motion, which must not leave its time scale to what comes
    // next.
    Reload();
    EXPECT_EQ(clock.TimeScale, 1) << "for who leaves then";
}

TEST_F(MatchEndTest, TheCurtainIsAsShortWhereFramesAreLong) {
    ShortenMatches(8);
    EnterMatch();
    WaitUntil([&] { return MainLoop().Clock.TimeScale < 1; }, "the end");
    const SceneObject& curtain = Find("End scene/Canvas/Curtain/Left");
    constexpr double frame = 0.08;
    // Long steps up to the first frame in which the curtain moves, so that the sum below begins
    // with it.
    while (curtain.LocalScale.x == 0)
        MainLoop().Step(frame);
    const auto cards = Find("End scene/Canvas/Names").FindAllInTree<EndMatchViewComponent>();
    EXPECT_EQ(cards.size(), 6) << "whose portraits take long to draw";
    double seen = 0;
    // Counts from the first movement until the curtain is open again. With steps of 0.08 four
    // frames make 0.32 and pass, and a fifth makes 0.40 and fails.
    for (; curtain.LocalScale.x > 0; MainLoop().Step(frame))
        seen += frame;
    EXPECT_LT(seen, 0.35);
    LeaveResult();
    WaitForLobby();
}

TEST_F(MatchEndTest, KeysThatAreMeantForTheFightSkipNothing) {
    ShortenMatches(5);
    EnterMatch();
    WaitUntil([&] { return TryFind("ResultScreen"); }, "the end");
    Wait(1);
    Hit(KeyCode::Escape);
    // Presses the key again and again with pauses of 0.25, but of longestPause after every third
    // press, and then rests. With 6 seconds and a longest pause of 1, three presses take 1.5
    // seconds, so there are twelve.
    auto keepPressing = [&](double seconds, double longestPause) {
        for (int presses = 1; seconds > 0; presses++) {
            const double pause = presses % 3 == 0 ? longestPause : 0.25;
            Hit(KeyCode::Space);
            Wait(pause);
            seconds -= pause;
        }
        Wait(1.2); // he looks up
    };
    // Pauses of up to a second between presses still count as fighting, so the screen has to stay
    // with the teams.
    keepPressing(6, 1);
    ASSERT_TRUE(IsIn("ResultScreen", "Teams"));
    EXPECT_TRUE(Sees("ResultScreen/Continue"));
    // After the rest the first press is meant for the screen and moves it on. The 47 after it come
    // too fast and must not leave the result.
    keepPressing(12, 0.25); // the first leads on
    ASSERT_TRUE(TryFind("ResultScreen") && IsIn("ResultScreen", "Completed"));
    // He has rested once more, so a single press is enough to go home.
    Hit(KeyCode::Space);
    WaitForLobby();
}

TEST_F(MatchEndTest, APracticeWhoseLineBreaksGoesOn) {
    Get<MatchService>().StartTrainingMatch(Tests::Id("Level.Arena"));
    WaitUntil([&] { return IsInMatch() && !TryFind("LoadingMatchScreen"); }, "the match");
    Wait(1);
    Match().Connection().TransportConnection().Disconnect();
    WaitForText("Reconnecting");
    // The line has to be back within a limit of 3, without any help from the test.
    WaitUntil([&] { return !SeesText("Reconnecting"); }, "the match again", 3);
    EXPECT_EQ(Match().Connection().Status(), ConnectStatus::Connect);
}

TEST_F(MatchEndTest, ALineThatStaysDownLeadsHomeWithoutAResult) {
    ClientMatchSettings* line = nullptr;
    // Keeps the address of the settings that the restarted client uses, so that they can still be
    // changed during its match.
    Adjust = [&](SettingsContainer& settings) { line = &*settings.MatchClient; };
    Restart();
    EnterMatch();
    Wait(1);
    Tests::EndSteps steps;
    // No attempt to reconnect is left, so the break in the next line is final. It is set only now,
    // when the match is already running.
    line->MaxTryReconnect = 0;
    Match().Connection().TransportConnection().Disconnect();
    ExpectError("No match results");
    WaitFor("ErrorDialog/Ok");
    WaitUntil([&] { return TryFind("PlayButton/Play"); }, "the lobby");
    EXPECT_FALSE(Get<MatchDependencyStorage>().MatchProcessor().Peek());
    // The steps were recorded from before the break, so an empty list means that the usual end was
    // never begun.
    EXPECT_THAT(steps.Names, testing::IsEmpty());
    EXPECT_EQ(Amount("Counter.Matches"), 0);
}

} // namespace
