/*
 * Uses the developers' tools inside a running match: cheats that decide, interrupt or disturb it,
 * the monitor, replays, gizmos, and levels started on their own. Cheats go in through the window,
 * and their effect is read from the screen, from the match's state and result, or from the
 * account. Match() gives the current match or null, WaitForResult() waits until it is decided, and
 * LeaveResultScreen() leads back to the lobby, from which the next match or replay can begin.
 */
#include "client/gui/scene_service.h"
#include "client/gui/tutorial_service.h"
#include "client/view_components/states/state_component.h"
#include "devtools/cheats/cheat_tabs.h"
#include "devtools/views/gizmo_lines.h"
#include "engine/input/input.h"
#include "engine/rendering/camera.h"
#include "network/match/match_dependency_storage.h"
#include "tests/app/devtools/developer.h"
#include "tests/log_lines.h"

using namespace Engine;
using namespace Quarvel;
using testing::Contains, testing::StartsWith;

namespace {

class MatchToolsTest : public Developer {
protected:
    // Peeks at the storage each time and keeps nothing, since one test goes through several
    // matches. It is null while there is none, so callers have to check or wait first.
    std::shared_ptr<MatchPresentationProcessor> Match() const {
        return Get<MatchDependencyStorage>().MatchProcessor().Peek();
    }
    ResultData WaitForResult() {
        // Waits for the match as well as for its result. The result is returned as a copy, which
        // stays valid after the match has gone.
        WaitUntil([&] { return Match() && Match()->GetResult(); }, "the result", 120);
        return *Match()->GetResult();
    }
    void LeaveResultScreen() {
        WaitUntil([&] { return TryFind("ResultScreen") && Sees("ResultScreen"); }, "the result screen");
        Wait(1);
        // Continue isn't there after every match, while Leave is needed each time. The second
        // before this lets the screen settle, so that a missing key isn't just a late one.
        if (TryFind("ResultScreen/Continue")) {
            WaitFor("ResultScreen/Continue");
            Click("ResultScreen/Continue");
        }
        WaitFor("ResultScreen/Leave");
        Click("ResultScreen/Leave");
        WaitFor("PlayButton/Play");
    }
};

TEST_F(MatchToolsTest, WhoFallsSeesWhomHeChoosesUntilTheMatchIsDecided) {
    const char *figure = "HeroChange/Figure", *stage = "RawImageVisualizer/Common_1";
    Start();
    LogIn();
    Cheat("Meta", "UnlockAllHeroes"); // two of them are taken by bots
    EnterMatch();
    WaitUntil([] { return MainInput().IsPointerCaptured(); }, "the spawn");
    Wait(1);
    EXPECT_FALSE(Sees(figure) || TryFind(stage));

    // Eight rounds at most: he walks to the right and then forward, a second each in steps of a
    // quarter, and then asks for his own death. The walk stops as soon as the choice of heroes is
    // seen, as an enemy may have done it already.
    for (int steps = 0; steps < 8 && !Sees(figure); steps++) { // nobody can be hurt where he spawns
        for (KeyCode key : {KeyCode::D, KeyCode::W})
            for (int i = 0; i < 4 && !Sees(figure); i++)
                Hold(key, 0.25f);
        if (Sees(figure)) break; // an enemy was quicker
        Cheat("Core", "KillMyPlayer");
        if (TryFind("Cheats/Tabs")) Hit(KeyCode::Escape); // it has the keys
        EXPECT_FALSE(TryFind("Cheats/Tabs") || TryFind("SettingsScreen")) << "it closes only what is on top";
        Wait(0.5);
    }
    WaitUntil([&] { return Sees(figure); }, "the choice", 5);
    Wait(0.5);
    Picture("choose_fallen");
    const std::string fallen = Text(figure);
    // It isn't known which digit stands for a hero that can be taken. So digits are tried only
    // while the name is still that of the fallen one, and the first that changes it ends the
    // trying.
    for (KeyCode key : {KeyCode::Digit1, KeyCode::Digit2, KeyCode::Digit3, KeyCode::Digit4}) {
        if (Text(figure) == fallen) Hit(key);
        Wait(0.3);
    }
    EXPECT_NE(Text(figure), fallen);
    Cheat("Core", "LoseMatch");
    WaitForResult();
    Frames(2);
    EXPECT_FALSE(Sees(figure) || TryFind(stage));
}

TEST_F(MatchToolsTest, AMatchIsWonByACheatAndSeenAgain) {
    Start();
    LogIn();
    EnterMatch();
    Tool("ShowMonitor");
    Wait(12);
    // stoi() reads the number at the start and throws if there is none, so an empty figure fails
    // as well.
    EXPECT_GT(std::stoi(Text("Monitor/Figures/In/Value")), 0);
    Picture("dev_monitor");

    Cheat("Core", "WinMatch");
    const ResultData result = WaitForResult();
    EXPECT_TRUE(result.Won(Account().State().TechnicalState.Id));
    WaitFor("ResultScreen/Continue");
    Wait(1.5);
    Picture("match_end_victory");
    EXPECT_TRUE(TryFind("Feast/Cannons"));
    LeaveResultScreen();
    // One match, one win: only the lowest bit is set, which makes 1. The value is kept to show
    // later that watching the replay doesn't count as another win.
    const auto applied = Account().State().MatchState->WinningHistoryBitmap.Get();
    EXPECT_EQ(applied, 1u);

    Tool("ShowReplays");
    WaitForText("replay_12/29/2026_12_");
    Picture("dev_replays");
    Click("Replays/Replay/Play");
    WaitUntil([&] { return Match() != nullptr; }, "the replay");
    Wait(11);
    Picture("dev_replay");
    Hit(KeyCode::Escape);
    WaitFor("SettingsScreen/Leave");
    Click("SettingsScreen/Leave");
    Wait(0.3);
    Picture("dev_replay_leave");
    EXPECT_THAT(Text("SettingsScreen/Warning"), testing::HasSubstr("Nothing is lost"));
    Click("SettingsScreen/Resume");
    // The replay has to come to the same winner as the match that it was recorded from.
    EXPECT_EQ(WaitForResult().WinnerTeam, result.WinnerTeam);
    LeaveResultScreen();
    EXPECT_EQ(Account().State().MatchState->WinningHistoryBitmap.Get(), applied);

    Tool("ShowReplays");
    Frames(2);
    EXPECT_FALSE(TryFind("Replays/Replay[1]")) << "a replay isn't recorded";
    Click("Replays/Replay/Delete");
    WaitForText("Nothing yet");

    Click("Replays/Close");
    EnterMatch();
    Cheat("Core", "Disconnect");
    // The match is idle before the line drops too. So the drop has to be seen first, or the wait
    // for Idle would succeed before anything has happened.
    WaitUntil([&] { return Match()->State().Peek() == MatchState::Reconnected; }, "the line to drop");
    WaitUntil([&] { return Match()->State().Peek() == MatchState::Idle; }, "the reconnect");
    Cheat("Core", "Reconnect");
    // Gives the second reconnect time to begin, for the same reason.
    Wait(3);
    WaitUntil([&] { return Match()->State().Peek() == MatchState::Idle; }, "the second reconnect");
    Cheat("Core", "LoseMatch");
    EXPECT_FALSE(WaitForResult().Won(Account().State().TechnicalState.Id));
}

TEST_F(MatchToolsTest, AHostThatAllowsNoCheatsIgnoresThem) {
    Adjust = [](SettingsContainer& settings) { settings.MatchServer->IsEnableCheats = false; };
    Start("Arena");
    WaitForStart();
    Cheat("Core", "WinMatch");
    Wait(8);
    // The cheat can still be sent from the window, but after eight seconds the match goes on as if
    // nothing had been asked.
    EXPECT_EQ(Match()->State().Peek(), MatchState::Idle);
}

TEST_F(MatchToolsTest, ALevelOnItsOwnRunsToItsEndSceneAndStoresNothing) {
    Start("Arena");
    WaitForStart();
    Wait(2);
    Picture("dev_scene_heroes");
    const Design::StaticData& design = Account().Static();
    // Tray entries are numbered from 0, so the count of heroes in the design gives their paths.
    // Each must be unlocked though nobody has logged in.
    for (int hero = 0; hero < std::ssize(design.HeroesStatic.HeroCollection); hero++)
        EXPECT_TRUE(Find<StateComponent>(fmt::format("Tray/Hero[{0}]", hero)).IsIn("Unlocked")) << hero;
    const auto& rules = Get<Meta::LogicObserverCreator>();
    EXPECT_TRUE(rules.GetReactiveCondition(design.TutorialStatic.Settings->IsFtueCompleted)->Peek());
    EXPECT_EQ(rules.GetReactiveFormula(design.PlayerStatic.Settings->GetAccountLevel)->Peek(), 11);
    Wait(12);
    auto lineCount = [&] { return Find<GizmoLines>("Gizmos").Lines.size(); };
    EXPECT_EQ(lineCount(), 0u);
    Tool("ShowCones");
    Frames(3);
    // Taken as the base for the grid: with 40 lines for the cones, the grid would have to bring
    // the total above 540.
    const std::size_t cones = lineCount();
    EXPECT_GT(cones, 0u);
    Tool("ShowGrid");
    Frames(3);
    EXPECT_GT(lineCount(), cones + 500);
    Picture("dev_gizmos");
    Tool("ShowGrid");

    Hit(KeyCode::O);
    EXPECT_TRUE(Camera::Main()->HasDepthTexture);
    Picture("dev_corners");
    Hit(KeyCode::O);
    EXPECT_FALSE(Camera::Main()->HasDepthTexture);

    Hit(KeyCode::P);
    EXPECT_TRUE(TryFind("DebugPanel"));
    Hit(KeyCode::P);
    EXPECT_FALSE(TryFind("DebugPanel"));
    Hit(KeyCode::P);

    const std::vector<Operation> lines = CoreCheats().Sorted();
    EXPECT_EQ(lines.size(), 14u);
    for (const Operation& line : lines) {
        // Lines such as WinMatch, EndTimeMatch, Disconnect and Reconnect would end or interrupt
        // the match that the others need.
        if (line.Name.ends_with("Match") || line.Name.ends_with("onnect")) continue;
        SCOPED_TRACE(line.Name);
        if (line.Name == "AddBattleTime")
            Cheat("Core", line.Name, {"5"});
        else if (line.Name.ends_with("GroupSystem"))
            Cheat("Core", line.Name, {"PostLogicPhysicsGroup"});
        else
            Cheat("Core", line.Name,
                  line.Parameters.empty() ? std::vector<std::string>()
                                          : std::vector<std::string>{"HpSystem"});
        Wait(0.2);
    }

    // Listening begins before the match is ended, so that the line with the result can't be
    // missed.
    LogLines log;
    Cheat("Core", "EndTimeMatch");
    EXPECT_EQ(WaitForResult().WinnerTeam, Team::Unknown);
    WaitForText("LocalPlayer");
    Wait(3);
    Picture("dev_scene_end");
    EXPECT_THAT(log.Texts, Contains(StartsWith("MatchResult : {")));
    Quit();
    // Checked only after Quit(), so that something written on the way out would be found too.
    EXPECT_FALSE(std::filesystem::exists(Folder / "Preferences"));
}

TEST_F(MatchToolsTest, TheTutorialsLevelBringsItsTutorialAndAnUnknownOneIsRefused) {
    Start("TutorialArena", "");
    WaitForStart();
    Wait(3);
    EXPECT_TRUE(Get<TutorialService>().IsRunningTutorial().Peek());
    WaitForText("flag");
    Wait(3);
    Picture("dev_scene_tutorial");
    EXPECT_FALSE(SeesText("your locker")) << "the tour of the ship stays out of it";

    ExpectError("there is no level Lobby");
    Start("Lobby", "");
    // The refusal doesn't come out of Start(). It arrives later in Failure, which has to be done
    // before it can be asked to throw.
    WaitUntil([&] { return Client->Failure.Done(); }, "the refusal");
    EXPECT_THROW(Client->Failure.ThrowIfFailed(), std::runtime_error);
}

} // namespace
