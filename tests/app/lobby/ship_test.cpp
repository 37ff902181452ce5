/*
 * Plays the lobby as a ship seen by a 3D camera, and checks where the camera stands, which screen
 * is open and who stands at which place. The tests click, drag and press keys as a player does, or
 * start scenarios directly where timing matters, and then read the models of the running client as
 * well as its views. A flight into a room, a dialog and a match all compete for the same ship, so
 * many tests start one while another is under way. Whatever moves the crew is followed by a check
 * that each owned hero is aboard exactly once. Near the end of the geometry part, triangle meshes
 * are intersected to find figures that reach into walls or furniture.
 */
#include <gmock/gmock.h>
#include <ranges>

#include "client/gui/gui_service.h"
#include "client/gui/scene_service.h"
#include "client/gui/transition_service.h"
#include "design_data/storage/content_catalog.h"
#include "devtools/emulation/emulated_backend.h"
#include "engine/input/input.h"
#include "engine/input/simulated_input.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/light.h"
#include "engine/rendering/renderer.h"
#include "engine/time/frame_loop.h"
#include "foundation/analytics/analytic_event.h"
#include "network/match/match_service.h"
#include "network/social/social_service.h"
#include "presentation/lobby/navigation/lobby_scenarios.h"
#include "presentation/lobby/ship/camera_controller.h"
#include "presentation/lobby/ship/crew_routine.h"
#include "presentation/lobby/ship/dialog_scenarios.h"
#include "presentation/lobby/ship/room_title_view.h"
#include "presentation/models/dialogs_model.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/quests_model.h"
#include "presentation/models/ship_model.h"
#include "tests/app/lobby/in_lobby.h"

namespace {

using namespace Engine;
using namespace Quarvel;
using testing::UnorderedElementsAreArray;

class ShipTest : public InLobby {
protected:
    // Dereferences without a check, so it may be called only while the lobby exists. After a
    // match, tests first wait until FindLobby gives something.
    ILobbySceneModel& Lobby() const { return *FindLobby(Client->Services()); }
    SceneObject& Eye() const { return Find("Lobby/Camera"); }
    // Looks through inactive objects too, so a room is found even while its part of the scene is
    // switched off.
    ShipRoomComponent& Room(RoomType type) const {
        return *Find("Lobby").FindInTree<SharedSceneContainer>(Inactive::Include)->GetRoom(type);
    }
    // Compares positions only; where the camera looks isn't part of it.
    bool IsFramed(RoomType type) const {
        return glm::distance(Eye().Position(), Room(type).CameraPivot().Position()) < 0.01f;
    }
    /// On the room itself, beside its title.
    void ClickRoom(RoomType type) {
        // Projects through the camera as it stands at this moment, so the click also lands on the
        // room while the camera is moving or zoomed.
        ClickAt(Eye().Find<Camera>()->WorldToScreenPoint(Room(type).Object().Position()));
    }
    // Empty means that no screen is open, which is how tests recognize the view of the whole ship.
    std::string OpenScreen() const {
        const auto& screen = Get<GuiService>().Logic().CurrentScreen().Peek();
        return screen ? screen->Name() : "";
    }
    // Measures on the clock of the main loop, not in real time. It moves frame by frame, so
    // callers need a tolerance.
    double SecondsUntil(const std::function<bool()>& condition) {
        double start = MainLoop().Clock.Time;
        WaitUntil(condition);
        return MainLoop().Clock.Time - start;
    }
    // Returns without waiting for the scenario to finish. The signal tells by Done whether it has
    // ended; a caller that drops it has to wait in some other way.
    template<class T>
    Signal<T> Run(Task<T> scenario) {
        return Get<TransitionService>().ExecuteAsync(std::move(scenario));
    }
    /// Who stands at the places of that kind.
    template<class Pivot>
    std::vector<int> Standing() const {
        // An EntityId of 0 marks a free place. Duplicates are kept, so that a hero who stands in
        // two places shows up twice.
        std::vector<int> ids;
        for (const Pivot* pivot : Find("Lobby").FindAllInTree<Pivot>(Inactive::Include))
            if (pivot->EntityId() != 0) ids.push_back(pivot->EntityId());
        return ids;
    }
    // A hero counts as owned from level 1 on. Delta stands aboard without being one of the heroes,
    // so she is taken out first. The comparison ignores order but not number: with 1 and 2 owned,
    // 2, 1, 1 aboard fails just as 1 alone does.
    void ExpectEveryHeroAboardOnce() {
        std::vector<int> owned, aboard = Standing<BaseShipCharacterPivotComponent>();
        for (const HeroModel* hero : Get<HeroesModel>().AllHeroes())
            if (hero->Level.Peek() > 0) owned.push_back(hero->Id);
        std::erase(aboard, Tests::Id("Npc.Delta"));
        EXPECT_THAT(aboard, UnorderedElementsAreArray(owned));
    }
};

TEST_F(ShipTest, ARoomsRuleCanWatchTheWindows) {
    const int room = Tests::Id("ShipRoom.Rating"),
              lobby = Packaged::Names().IdOf(DropdownType::WindowId, "Lobby");
    // The rule is put into the design data for a new start, since the room's availability is read
    // from there. The condition asks for the lobby's window, and the refresh entry beside it is of
    // the window type.
    RestartWith([&](Design::StaticData& design) {
        Design::ConditionNode isInLobby{.TemplateId = ConditionTemplate::ConditionWindow,
                                        .WindowId = {lobby}};
        design.ShipStatic.RoomCollection.at(room).Available =
            Design::ConditionRoot{std::move(isInLobby), {{0, {.Type = RefreshType::Window}}}};
    });
    EXPECT_NE(Get<ShipModel>().GetRoom(room).RoomState.Peek(), ShipRoomState::Disable);
}

TEST_F(ShipTest, TheMarkedRoomPlaysItsCareerDialogAndThenTheNextOneWaits) {
    Wait(1);
    Pictures("ship");
    ExpectEveryHeroAboardOnce();
    const int kestrel = Tests::Id("Hero.Kestrel");
    // Looks the quest up anew on each call, because which one is current or next can change during
    // the dialog.
    auto stateOfQuest = [&] {
        return Get<QuestsModel>().GetCurrentOrNextCareerQuest(kestrel)->Data->State.Get();
    };
    EXPECT_TRUE(Sees("Titles/Quests/Talk"));
    EXPECT_FALSE(Sees("Titles/Shop/Talk"));
    const glm::vec3 overview = Eye().Position();
    // A copy, since CurrentDialog holds another one by the end. Taking it requires that a dialog
    // is already waiting.
    const ShowDialogInfo first = *Lobby().CurrentDialog.Peek();
    std::size_t lines = Get<DialogsModel>().GetDialog(first.Id).Slides.size();

    ClickRoom(RoomType::Quest);
    WaitFor("Dialog/Next");
    EXPECT_TRUE(IsFramed(RoomType::Quest));
    // Each line is first completed by a click and then passed by another. The text must read the
    // same before and after completion, so it is there in full while it is still being revealed.
    // With three lines, the clicks that move on come after the first two; the last one brings up
    // the quest without any.
    for (std::size_t line = 0; line < lines; line++) {
        Wait(0.3);
        std::string said = Text("Clouds");
        // The quest must not start before the talk is over: it is Available during every line and
        // Active only after the loop.
        EXPECT_EQ(stateOfQuest(), QuestState::Available);
        EXPECT_TRUE(line > 0 || !Sees("Clouds/Next"));
        if (!Sees("Clouds/Next")) Click("Dialog/Next"); // completes the line; a short one stands already
        Wait(0.4);
        EXPECT_EQ(Text("Clouds"), said);
        if (line < 2) Pictures(fmt::format("ship_dialog_{0}", line));
        if (line + 1 < lines) Click("Dialog/Next");
    }
    EXPECT_EQ(stateOfQuest(), QuestState::Active);
    EXPECT_FALSE(Sees("PlayButton"));
    Wait(2);
    Pictures("ship_new_quest");
    Click("Dialog/Next");

    WaitForLobby();
    Wait(1);
    EXPECT_LT(glm::distance(Eye().Position(), overview), 0.01f);
    EXPECT_NE(Lobby().CurrentDialog.Peek().value().Id, first.Id);
    ExpectEveryHeroAboardOnce();
}

TEST_F(ShipTest, EscapePassesOverATalkButNotOverItsQuest) {
    const int kestrel = Tests::Id("Hero.Kestrel");
    Wait(1);
    ClickRoom(RoomType::Quest);
    WaitFor("Dialog/Next");
    Wait(0.3);
    // One Escape passes over all remaining lines and still accepts the quest, just as hearing them
    // out would.
    Hit(KeyCode::Escape); // the first line is still being typed
    WaitUntil([&] { return Sees("Dialog/NewQuest"); }, "the quest");
    EXPECT_EQ(Get<QuestsModel>().GetCurrentOrNextCareerQuest(kestrel)->Data->State.Get(), QuestState::Active);
    Wait(1);
    // A second after the quest has appeared, Escape is still ignored, so a hasty press can't close
    // it unseen. Two seconds later the same key closes it.
    Hit(KeyCode::Escape); // meant for the line before it
    Wait(2);
    EXPECT_TRUE(Sees("Dialog/NewQuest"));
    Hit(KeyCode::Escape);
    WaitForLobby();
}

TEST_F(ShipTest, EachRoomOpensItsScreenAndEveryWayBackLeadsToTheWholeShip) {
    const glm::vec3 overview = Eye().Position();
    // Checks the model and the picture together: no screen, no current room, the camera back where
    // it began, and the world drawn again after having been hidden behind a room's screen.
    auto expectWholeShip = [&] {
        Wait(1);
        EXPECT_EQ(OpenScreen(), "");
        EXPECT_FALSE(Lobby().CurrentRoom.Peek());
        EXPECT_LT(glm::distance(Eye().Position(), overview), 0.01f);
        EXPECT_TRUE(Sees("Titles/Shop") && Sees("PlayButton") && TryFind("Lobby/World"));
    };
    ClickRoom(RoomType::Shop);
    // The camera sets off about 0.15 seconds after the click. The second measurement begins there,
    // so the screen opens about 0.15 + 0.45 = 0.6 seconds after the click.
    EXPECT_NEAR(SecondsUntil([&] { return Eye().Position() != overview; }), 0.15, 0.06);
    EXPECT_NEAR(SecondsUntil([&] { return OpenScreen() == "ShopScreenModel"; }), 0.45, 0.06);
    Wait(1);
    EXPECT_TRUE(IsFramed(RoomType::Shop));
    EXPECT_FALSE(Sees("PlayButton"));
    EXPECT_FALSE(TryFind("Lobby/World")) << "nobody sees it, so it isn't drawn";
    Hit(KeyCode::Escape);
    expectWholeShip();

    int windows = 0;
    // Counts windows from here until the subscription is replaced by an empty one below. Without
    // that end, the windows that open later would go on changing the counter.
    Subscription watch =
        Get<GuiService>().Logic().WindowStartShow().SubscribeToChanges([&](const auto&) { windows++; });
    ClickRoom(RoomType::Shop);
    ClickRoom(RoomType::Shop);
    Wait(2);
    EXPECT_EQ(windows, 1) << "a double click opens it once";
    watch = {};
    Hit(KeyCode::Escape);
    WaitFor("Titles/Rating/Sign");
    ClickRoom(RoomType::Rating); // the camera is still on its way out
    Wait(1.5);
    EXPECT_EQ(OpenScreen(), "RatingScreenModel");
    Hit(KeyCode::Escape);
    expectWholeShip();

    // The bar leads from room to room, also past a dialog that waits.
    EnterRoom(RoomType::Profile);
    // The key on the bar, the room it leads to and the screen that must open there. Profile comes
    // last because the loop starts from that room, so every click really changes rooms.
    const std::tuple<const char*, RoomType, const char*> rooms[] = {
        {"Shop", RoomType::Shop, "ShopScreenModel"},
        {"Heroes", RoomType::Heroes, "HeroCollectionScreenModel"},
        {"Quests", RoomType::Quest, "QuestScreenModel"},
        {"SeasonPass", RoomType::SeasonPass, "SeasonPassScreenModel"},
        {"Rating", RoomType::Rating, "RatingScreenModel"},
        {"Friends", RoomType::Friends, "FriendsScreenModel"},
        {"Profile", RoomType::Profile, "ProfileScreenModel"}};
    for (const auto& [key, type, screen] : rooms) {
        Click(fmt::format("Rooms/Bar/{0}", key));
        Wait(1);
        EXPECT_EQ(OpenScreen(), screen);
        EXPECT_TRUE(IsFramed(type) && Sees(fmt::format("Bar/{0}/Chosen", key))) << key;
        Pictures(fmt::format("room_{0}", key));
    }
    Click("ProfileScreen/Back");
    expectWholeShip();

    // A new hero is news until the heroes' room has been left.
    UnlockAll();
    auto news =
        Get<AlertService>().CreateView(RoomType::Heroes, Tests::Id("Hero.Wisp"), AlertType::NewContainer);
    Run(ShowRoomIgnoreStackScenario(Client->Services(), RoomType::Heroes));
    Wait(1.5);
    EXPECT_TRUE(news.Data().Peek().IsActive());
    Run(ShowRoomIgnoreStackScenario(Client->Services(), RoomType::Shop));
    // Checked right after the call, without a wait: the camera has to be in place in the same
    // step. The news about the hero goes out just as promptly.
    EXPECT_TRUE(IsFramed(RoomType::Shop)) << "from room to room the camera doesn't fly";
    EXPECT_FALSE(news.Data().Peek().IsActive());
    Wait(1);
    Hit(KeyCode::Escape);
    expectWholeShip();
    ExpectEveryHeroAboardOnce();
    Wait(9);
    Pictures("ship_full");
}

TEST_F(ShipTest, ThePodiumShowsThePlayersHeroAndIsntEmptyWhileHeTalks) {
    UnlockAll();
    // Enters a room and comes back so that the crew is placed anew for the chosen hero. The result
    // of the search is dereferenced directly, so there must be a podium.
    auto onPodium = [&](int chosen) {
        Account().Commands().SetLastPlayedHero(chosen);
        EnterRoom(RoomType::Profile);
        Back();
        WaitForLobby();
        auto places = Find("Lobby").FindAllInTree<ShipHeroPivotComponent>(Inactive::Include);
        return (*std::ranges::find_if(places, &ShipHeroPivotComponent::IsPodium))->EntityId();
    };
    for (const char* hero : {"Hero.Wisp", "Hero.Willow"})
        EXPECT_EQ(onPodium(Tests::Id(hero)), Tests::Id(hero));
    std::vector<int> talking = Standing<ShipSpeakerPivotComponent>();
    std::erase(talking, Tests::Id("Npc.Delta"));
    ASSERT_FALSE(talking.empty());
    // A hero who is needed as a speaker can't also stand on the podium. Someone else has to take
    // the place, so neither 0 nor the chosen one is right.
    EXPECT_THAT(onPodium(talking[0]), testing::AllOf(testing::Ne(0), testing::Ne(talking[0])));
    ExpectEveryHeroAboardOnce();
}

TEST_F(ShipTest, TheViewFollowsTheWheelAndTheHandAndADragOpensNothing) {
    const glm::vec3 overview = Eye().Position();
    MoveTo({640, 380});
    Simulate::TurnWheel({0, 50});
    Frames(3);
    const glm::vec3 near = Eye().Position();
    // Fifty notches are far more than the way there needs, so the view stands at its nearest
    // distance. Turning fifty back brings it to about where it started.
    EXPECT_FLOAT_EQ(near.z, -16);

    Simulate::Press(KeyCode::MouseLeft);
    // The pointer moves in steps of 20 from 640 to 880, so the press becomes a drag. It is
    // released over the ship, which must not count as a click on a room.
    for (float x = 640; x < 900; x += 20)
        MoveTo({x, 380});
    Simulate::Release(KeyCode::MouseLeft);
    Wait(1);
    EXPECT_LT(Eye().Position().x, near.x - 1) << "the ship follows the hand";
    EXPECT_EQ(OpenScreen(), "");
    Picture("ship_near");

    MoveTo({640, 380});
    Simulate::TurnWheel({0, -50});
    Frames(3);
    EXPECT_NEAR(Eye().Position().z, overview.z, 0.5);

    const float far = Eye().Position().z;
    Simulate::FingerDown(0, {600, 380});
    Simulate::FingerDown(1, {680, 380});
    // The fingers start 80 apart. The second one moves from 680 to 820 in eight steps with a frame
    // after each, which leaves them 220 apart, and the camera has to come closer.
    for (float spread = 40; spread < 200; spread += 20, Frames())
        Simulate::FingerMove(1, {640 + spread, 380});
    Simulate::FingerUp(0, {600, 380});
    Simulate::FingerUp(1, {820, 380});
    Frames();
    EXPECT_GT(Eye().Position().z, far + 2);

    auto& camera = *Eye().Find<CameraController>();
    camera.MoveWelcome();
    Wait(1);
    EXPECT_TRUE(camera.IsMoving.Peek() && !Sees("Titles/Shop"));
    WaitUntil([&] { return !camera.IsMoving.Peek(); });
}

TEST_F(ShipTest, ADialogInARoomGivesItsScreenBackAndAMatchMayCutOneShort) {
    const int dialog = Tests::Id("Dialog.Lynx2"), shop = Get<ShipModel>().IdOf(RoomType::Shop);
    EnterRoom(RoomType::Shop);
    // Played inside an open room: the shop's screen has to give way for the talk and come back
    // once the scenario is done.
    Signal<> played = Run(PrepareDialogEnvironmentScenario(Client->Services(), dialog, shop,
                                                           DialogOptions{.RemoveSpeakers = true}));
    Wait(2);
    EXPECT_EQ(OpenScreen(), "");
    EXPECT_TRUE(IsFramed(RoomType::Shop) && TryFind("Shop/Crew"));
    Picture("ship_dialog_in_room");
    // Stops as soon as the dialog has ended. The limit of six taps keeps a dialog that never ends
    // from holding the test.
    for (int taps = 0; !played.Done() && taps < 6; taps++, Wait(0.3))
        Click("Dialog/Next");
    Wait(1);
    EXPECT_EQ(OpenScreen(), "ShopScreenModel");
    Back(1);
    ExpectEveryHeroAboardOnce();

    // The room 12345 doesn't exist. The error is announced before the scenario runs, and
    // afterwards no dialog may be left marked as shown, since that would block what comes next.
    ExpectError("has places for 0");
    Run(PrepareDialogEnvironmentScenario(Client->Services(), dialog, 12345, DialogOptions{}));
    EXPECT_FALSE(Get<TransitionService>().IsDialogShown.Peek());

    // A flight into a room and a dialog never overlap, whichever is asked for first.
    const int quests = Get<ShipModel>().IdOf(RoomType::Quest);
    // Both requests come without a frame between them, and the first one wins. Shop first means a
    // flight and no dialog; in the other order the dialog in the quests' room plays and no screen
    // opens.
    Lobby().ShowRoom(shop);
    Lobby().ShowRoom(quests);
    Wait(1.5);
    EXPECT_FALSE(Get<TransitionService>().IsDialogShown.Peek());
    Back(1);
    Lobby().ShowRoom(quests);
    Lobby().ShowRoom(shop);
    Wait(1.5);
    EXPECT_EQ(OpenScreen(), "");

    WaitFor("Dialog/Next");
    Get<MatchService>().StartTrainingMatch(Tests::Id("Level.Arena"));
    WaitUntil([&] { return Sees("Search/Pill"); }, "a word of it over the talk", 3);
    WaitUntil([&] { return IsInMatch() && !TryFind("LoadingMatchScreen"); }, "the match");
    EXPECT_FALSE(Get<TransitionService>().IsDialogShown.Peek());
    Wait(1);
    QuitMatch();
    WaitForLobby();
    EXPECT_TRUE(Find<StateComponent>("LobbyScreen").IsIn("NoMatch"));
    // A talk that was cut off doesn't count as heard, so it is offered again after the match.
    EXPECT_TRUE(Sees("Titles/Quests/Talk")) << "it wasn't heard to its end";
}

TEST_F(ShipTest, ATalkWhoseQuestTheBackendTakesBackEndsWithoutIt) {
    // Earlier commands have to be settled first. From the next line on, new ones are held back, so
    // the backend judges them only when the test lets them go.
    WaitUntil([&] { return !Account().Sender->IsProcessSync().Peek(); }, "the backend's verdict");
    Account().Sender->SetAutoSendCommands(false);
    const int wisp = Tests::Id("Hero.Wisp"), dialog = Tests::Id("Dialog.Wisp1");
    Cheat().UnlockHero(wisp);
    Wait(0.2);
    const int quest = Get<QuestsModel>().GetCurrentOrNextCareerQuest(wisp)->Data->Id;
    Run(PrepareDialogEnvironmentScenario(Client->Services(), dialog, {},
                                         DialogOptions{.Career = CareerStep{wisp, quest}}));
    WaitFor("Dialog/Next");
    // Starts at 1 and so goes through all lines but the last. With three lines there are two
    // rounds, and the third is still being revealed when the backend's answer arrives.
    for (std::size_t line = 1; line < Get<DialogsModel>().GetDialog(dialog).Slides.size(); line++) {
        Wait(0.3);
        Click("Dialog/Next"); // completes the line
        Wait(0.4);
        Click("Dialog/Next");
    }
    // Makes the client's state differ from the server's. Both errors are announced before sending
    // is switched on again, because that is what brings them about.
    Account().CommandsTech().ChangeError();
    ExpectError("No synchronize server and client state changes");
    ExpectError("There is no active career quest");
    Account().Sender->SetAutoSendCommands(true);
    WaitForText("out of step with the server");
    Wait(3); // behind the dialog the last line comes to its end
    // The client has taken over the server's state, in which the quest doesn't exist. Confirming
    // the error then leads through the start back to the lobby.
    EXPECT_FALSE(Get<QuestsModel>().Get(quest, QuestType::Career, wisp));
    Use("ErrorDialog/Ok");
    WaitForStart();
    WaitForLobby();
}

TEST_F(ShipTest, OnlyAFinishedMatchIsCelebratedAndTheNextMayBeFoundDuringTheGlide) {
    auto entry = [&](const char* state) { return Find<StateComponent>("LobbyScreen").IsIn(state); };
    auto leaveEarly = [&] {
        WaitUntil([&] { return IsInMatch(); }, "the match");
        Wait(1);
        QuitMatch();
    };
    const glm::vec3 overview = Eye().Position();
    ShortenMatches(5);
    EnterMatch();
    LeaveResult();
    auto isLoading = [&] { return Get<GuiService>().Logic().GetCountWindows({WindowType::Loader}) > 0; };
    WaitUntil(isLoading, "the loading screen");
    // The loading screen has to stand for about a second. When it goes, the camera must still be
    // away from its resting place, so that the glide can be seen.
    EXPECT_GE(SecondsUntil([&] { return !isLoading(); }), 0.95);
    EXPECT_GT(glm::distance(Eye().Position(), overview), 1) << "the camera is still gliding in";
    EXPECT_FALSE(Sees("Titles/Shop"));
    WaitUntil([&] { return Lobby().WaitMatchResult().Done(); }, "the rewards");
    EXPECT_TRUE(entry("ShowMatch"));
    ExpectEveryHeroAboardOnce();

    EnterMatch();
    leaveEarly();
    WaitUntil([&] { return FindLobby(Client->Services()); }, "the ship");
    // A match that was left early brings no result to the ship. The next one is started at once,
    // without waiting for the lobby to settle.
    EXPECT_FALSE(Lobby().MatchResult);
    Get<MatchService>().StartTrainingMatch(Tests::Id("Level.Arena"));
    leaveEarly();
    WaitForLobby();
    EXPECT_TRUE(entry("NoMatch"));
}

TEST_F(ShipTest, PracticeIsAnnouncedAsTheModeOfItsLevelNotAsTheNextInTurn) {
    // Picks the arena that is not next in turn. If the announcement followed the rotation instead
    // of the level, it would name the other mode.
    bool areGemsNext = Account().Mechanics().GetMatchParamData().LevelId == Tests::Id("Level.GemArena");
    Get<MatchService>().StartTrainingMatch(Tests::Id(areGemsNext ? "Level.Arena" : "Level.GemArena"));
    WaitUntil([&] { return SeesText(areGemsNext ? "Capture the point" : "Gem grab"); }, "the mode");
    EXPECT_FALSE(IsInMatch());
}

TEST_F(ShipTest, PracticeIsKnownAsSuchFromItsKeyToItsEnd) {
    ShortenMatches(5);
    Click("LobbyScreen/Training");
    WaitForText("Practice match");
    Wait(0.4);
    Picture("practice_search");
    Back();
    // The first Back is spent on calling off the search, so it doesn't go on to ask about
    // quitting.
    EXPECT_EQ(Get<MatchService>().State().Peek(), MatchmakingState::Idle);
    EXPECT_FALSE(TryFind("ExitDialog"));

    Click("LobbyScreen/Training");
    WaitForText("Practice begins!");
    Wait(0.4);
    Picture("practice_found");
    WaitUntil([&] { return Sees("LoadingMatchScreen/Mode/Practice"); }, "the line-up");
    Wait(1);
    Picture("practice_line_up");
    WaitUntil([&] { return IsInMatch() && !TryFind("LoadingMatchScreen"); }, "the match");
    Hit(KeyCode::Escape);
    Use("SettingsScreen/Leave");
    Picture("practice_leave");
    EXPECT_THAT(Text("SettingsScreen/Warning"), testing::HasSubstr("no rewards"));
    EXPECT_FALSE(SeesText("trophies")) << "there are none to lose";
    Use("SettingsScreen/Resume");

    WaitFor("ResultScreen/Continue");
    Click("ResultScreen/Continue");
    WaitFor("ResultScreen/Leave");
    Wait(1);
    Pictures("practice_result");
    EXPECT_TRUE(SeesText("This one was just for fun."));
    EXPECT_TRUE(SeesText("Practice counts matches, wins, MVPs."));
    const SceneObject* moved = TryFind("ResultScreen/Quests/Pages/View/Content");
    // The height allowed grows with the lines in sight: three active ones must fit below 50 * (3 +
    // 1) = 200. Where the content isn't found, a single line is assumed, which gives 100.
    const auto lines = moved ? std::ranges::count_if(moved->Children(), &SceneObject::IsActive) : 1;
    EXPECT_LT(BoxOf("ResultScreen/Quests").Size().y, 50 * (static_cast<float>(lines) + 1)) << "no taller";
    LeaveResult();
    WaitForLobby();
}

TEST_F(ShipTest, AMatchWhoseLevelIsMissingEndsOnTheShipAndTheNextOneWorks) {
    // Changes the level's name inside the service, so that loading looks for a level that doesn't
    // exist. The real name is kept by the exchange and put back before the second try, which has
    // to work in the same session.
    auto& name = const_cast<std::string&>(Get<SceneService>().GetLevelName(Tests::Id("Level.FlashPointArena")));
    const std::string real = std::exchange(name, "Nowhere");
    ExpectError("Nowhere");
    Click("LobbyScreen/Training");
    WaitUntilGone("PlayButton");
    WaitForLobby();
    name = real;
    Wait(1);
    Click("LobbyScreen/Training");
    ClickAt(BoxOf("LobbyScreen/Training").Center()); // starts no second one
    WaitUntil([&] { return IsInMatch() && !TryFind("LoadingMatchScreen"); }, "the match");
}

TEST_F(ShipTest, PracticeIsEnteredWithoutAnOfferToRejoinIt) {
    Click("LobbyScreen/Training");
    bool isOffered = false;
    WaitUntil([&] {
        // Remembers an offer seen in any check along the way. Looking once at the end would miss
        // one that had come and gone.
        isOffered = isOffered || TryFind("PlayButton/Rejoin");
        return TryFind("LoadingMatchScreen") != nullptr;
    });
    EXPECT_FALSE(isOffered);
}

TEST_F(ShipTest, RejoiningAMatchThatIsAboutToBeEnteredEntersItOnce) {
    // Set before the restart, so that the new start uses it. It leaves a moment in which the offer
    // to rejoin is there while the match is about to begin by itself.
    Adjust = [](SettingsContainer& settings) { settings.MatchClient->StartLocalMatchTime = 1; };
    Restart();
    ShortenMatches(5);
    Click("LobbyScreen/Training");
    WaitFor("PlayButton/Rejoin");
    Click("PlayButton/Rejoin");
    LeaveResult();
    WaitForLobby();
}

TEST_F(ShipTest, TheSquadTakesTheFriendsRoom) {
    // Keeps its own version and raises it with each call, so every squad that is sent is newer
    // than the one before.
    auto tell = [&, version = 0](std::vector<Protocol::SquadMember> members) mutable {
        Protocol::Squad squad{.SquadId = "ours", .Version = ++version, .Members = members};
        Get<EmulateConnectionSystem>().SendEvent(Protocol::SquadChangedEvent{{squad, 5}});
        Wait(2);
    };
    const std::string me = Account().State().TechnicalState.Id;
    UnlockAll();
    // Lets the player himself pick the hero and returns what his own place in the squad then
    // holds. That gives complete hero data for the friends without putting it together by hand.
    auto playWith = [&](const char* hero) {
        Account().Commands().SetLastPlayedHero(Tests::Id(hero));
        Frames();
        return Get<SocialService>().Squad().CurrentSquad().Peek().at(0)->HeroData.Peek();
    };
    // Bob appears twice on purpose: his second choice has to replace the first. The entries are
    // evaluated in order, and afterwards the player himself ends on Wisp.
    const std::pair<const char*, std::optional<SquadHeroData>> choices[] = {
        {"ann", playWith("Hero.Lynx")}, {"bob", playWith("Hero.Kestrel")}, {"bob", playWith("Hero.Bulwark")}};
    playWith("Hero.Wisp");
    tell({{me}, {"ann", true}, {"bob"}, {"one too many"}});
    for (const auto& [member, hero] : choices)
        Get<SocialService>().Users().TryGetFullState(member)->SquadHeroData.Set(hero);
    Picture("ship_squad");
    std::vector<int> chosen;
    // The squad has places for three, so the fourth member is left out of the expectation. The
    // order counts here, too: each stands at the place of his position in the squad.
    for (const auto& member : Get<SocialService>().Squad().CurrentSquad().Peek() | std::views::take(3))
        chosen.push_back(member->HeroData.Peek().value().HeroId);
    EXPECT_EQ(Standing<SquadMemberPivotComponent>(), chosen);
    // Whoever is played by a squad member must not also stand elsewhere as one of the crew, and
    // the crew's own places in the friends' room stay empty meanwhile.
    for (int hero : Standing<ShipHeroPivotComponent>())
        EXPECT_EQ(std::ranges::count(chosen, hero), 0);
    for (const auto* pivot : Room(RoomType::Friends).GetPivots<ShipHeroPivotComponent>())
        EXPECT_EQ(pivot->EntityId(), 0);
    EXPECT_TRUE(TryFind("Crew/Second/Mark") && !TryFind("Crew/Third/Mark") && !TryFind("Crew/FreeSeat"));

    tell({{me}});
    EXPECT_TRUE(Standing<SquadMemberPivotComponent>().empty());
    ExpectEveryHeroAboardOnce();
}

/// A solid part of the ship, with its triangles by the cells that they touch.
class Fixture {
public:
    // Sorts each triangle into all cells that its bounds touch, widened by 0.04, so that an edge
    // starting just beside it still finds it. A span from 0.2 to 0.6 along x becomes 0.16 to 0.64
    // and covers the cells 0 to 2. The renderer and its mesh are kept by reference and have to
    // outlive this object.
    explicit Fixture(const MeshRenderer& part) : _part(part), _mesh(part.Model->Triangles()) {
        for (std::size_t i = 0; i < _mesh.Indices.size(); i += 3) {
            Bounds span;
            for (std::size_t corner = i; corner < i + 3; corner++)
                span.Add(Corner(corner), 0.04f);
            const glm::ivec3 first = CellOf(span.Min), last = CellOf(span.Max);
            for (int x = first.x; x <= last.x; x++)
                for (int y = first.y; y <= last.y; y++)
                    for (int z = first.z; z <= last.z; z++)
                        _cells[{x, y, z}].push_back(i);
        }
    }

    const SceneObject& Object() const { return _part.Object(); }
    /// Where the surface of the other one goes through this one's, above that height.
    std::optional<glm::vec3> Crossing(const MeshRenderer& other, float height) const {
        const Bounds own = _part.WorldBounds(), others = other.WorldBounds();
        // A cheap test first: unless the two boxes overlap on all three axes, no triangle needs to
        // be looked at.
        const bool isNear =
            glm::all(glm::lessThan(own.Min, others.Max)) && glm::all(glm::lessThan(others.Min, own.Max));
        if (!isNear) return {};
        const glm::mat4 toWorld = Object().WorldMatrix(), fromWorld = glm::inverse(toWorld);
        // Each bone's matrix is joined once with the way into this part's own space, where the
        // cells and corners are. After that every vertex needs just one multiplication, by the
        // single bone it follows.
        std::vector<glm::mat4> bones = other.BoneMatrices();
        for (glm::mat4& bone : bones)
            bone = fromWorld * bone;
        const MeshData& mesh = other.Model->Triangles();
        auto cornerAt = [&](std::size_t i) {
            const MeshVertex& vertex = mesh.Vertices[mesh.Indices[i]];
            return glm::vec3(bones[vertex.Index] * glm::vec4(vertex.Position, 1));
        };
        // Of each triangle taken, only the edge from its first to its second corner is tried, and
        // only against the triangles in the cell where that edge starts.
        for (std::size_t i = 0; i < mesh.Indices.size(); i += 9) { // a third of them is enough
            const glm::vec3 start = cornerAt(i);
            const auto cell = _cells.find(CellOf(start));
            if (cell == _cells.end()) continue;
            const glm::vec3 end = cornerAt(i + 1);
            for (std::size_t triangle : cell->second) {
                const std::optional<glm::vec3> crossing = Crossing(start, end, triangle);
                // The height is meant in the world, so the point is brought back there. The zero
                // stands in where there is no crossing and is never returned, as the next line
                // asks for a crossing first. A crossing that lies too low doesn't end the search.
                const glm::vec3 place = toWorld * glm::vec4(crossing.value_or(glm::vec3(0)), 1);
                if (crossing && place.y > height) return place;
            }
        }
        return {};
    }

private:
    // The vectors have no order of their own that a map could use, so they are compared by x, then
    // y, then z.
    struct CellOrder {
        bool operator()(const glm::ivec3& a, const glm::ivec3& b) const {
            return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z);
        }
    };
    // Cells are a quarter of a unit wide. Rounding down keeps those on either side of zero apart:
    // -0.1 falls into cell -1 and 0.1 into cell 0.
    static glm::ivec3 CellOf(const glm::vec3& point) { return glm::floor(point * 4.f); }
    glm::vec3 Corner(std::size_t i) const { return _mesh.Vertices[_mesh.Indices[i]].Position; }

    // Cuts the line from start to end with the plane of the triangle, then asks whether the point
    // lies within its three sides.
    std::optional<glm::vec3> Crossing(const glm::vec3& start, const glm::vec3& end, std::size_t first) const {
        const glm::vec3 corners[] = {Corner(first), Corner(first + 1), Corner(first + 2)};
        const glm::vec3 normal = glm::cross(corners[1] - corners[0], corners[2] - corners[0]);
        const float before = glm::dot(start - corners[0], normal),
                    behind = glm::dot(end - corners[0], normal);
        // Both ends on the same side, or one exactly on the plane, is no crossing. A triangle
        // without area has a zero normal and drops out here as well.
        if (before * behind >= 0) return {};
        // The signs differ, so the divisor can't be zero. With 2 before and -6 behind, the point
        // lies at 2 / 8, a quarter of the way.
        const glm::vec3 point = glm::mix(start, end, before / (before - behind));
        for (int i = 0; i < 3; i++) {
            const glm::vec3 side = corners[(i + 1) % 3] - corners[i];
            // Negative means outside that side. A point exactly on a side still counts as inside.
            if (glm::dot(glm::cross(side, point - corners[i]), normal) < 0) return {};
        }
        return point;
    }

    const MeshRenderer& _part;
    const MeshData& _mesh;
    // The value is the index of a triangle's first corner, so the other two are the next ones.
    std::map<glm::ivec3, std::vector<std::size_t>, CellOrder> _cells;
};

TEST_F(ShipTest, NobodyReachesIntoTheShipWhateverHeDoesThere) {
    UnlockAll();
    Wait(1);
    const SceneObject& world = Find("Lobby/World");
    std::vector<Fixture> fixtures;
    for (const char* part : {"Hull", "Deck", "Dish"})
        fixtures.emplace_back(*Find(fmt::format("Lobby/World/Ship/{0}", part)).Find<MeshRenderer>());
    for (const auto* room : world.FindAllInTree<ShipRoomComponent>())
        fixtures.emplace_back(*Find(room->Object().Path() + "/Furniture").Find<MeshRenderer>());

    // Keeps the first place found for each combination of hero, place and pastime, so repeated
    // samples don't fill the report.
    std::map<std::string, std::string> reaching;
    auto look = [&](const SceneObject& place, const std::string& what) {
        const float height = place.Position().y + 0.15f; // soles stand in the floor
        for (const auto* part : place.FindAllInTree<MeshRenderer>()) {
            if (!part->Model || part->Object().Path().find("/Feet") != std::string::npos) continue;
            for (const Fixture& fixture : fixtures) {
                const std::optional<glm::vec3> at = fixture.Crossing(*part, height);
                if (!at) continue;
                // Reported relative to the position of the part that was hit, which makes the spot
                // easier to find in its model.
                const glm::vec3 within = *at - fixture.Object().Position();
                reaching.try_emplace(what,
                                     fmt::format("{0} at {1:.2f} {2:.2f} {3:.2f}", fixture.Object().Path(),
                                                 within.x, within.y, within.z));
            }
        }
    };
    auto places = world.FindAllInTree<BaseShipCharacterPivotComponent>(Inactive::Include);
    for (const HeroModel* hero : Get<HeroesModel>().AllHeroes()) {
        for (std::string pastime : {"LookLeft", "LookRight", "Hop", "Chat", "Cheer", "Dance", "Stroll"}) {
            std::vector<const SceneObject*> busy;
            for (auto* place : places) {
                // A place with a routine takes part only in the pastimes that it lists. One
                // without is looked at in the round of LookLeft alone, instead of seven times
                // over.
                const auto* routine = place->Object().Find<CrewRoutine>();
                // Speakers and the squad do the same all the time.
                if (routine ? !std::ranges::count(routine->Pastimes(), pastime) : pastime != "LookLeft")
                    continue;
                // The same hero is put at all these places at once, against the usual rule, so
                // that one wait serves them all.
                place->SetContent(hero->Id);
                busy.push_back(&place->Object());
            }
            Wait(0.4); // until he has his full size
            for (const SceneObject* place : busy) {
                if (place->Find<CrewRoutine>()) place->Find<StateComponent>()->PlayState(pastime);
                if (auto* speaker = place->Find<ShipSpeakerPivotComponent>()) speaker->SetSpeaking(true);
            }
            // Nine looks 0.4 seconds apart follow each movement for 3.6 seconds, since a hand may
            // reach too far only in the middle of it.
            for (int sample = 0; sample < 9; sample++) {
                Wait(0.4);
                for (const SceneObject* place : busy)
                    look(*place, fmt::format("{0} at {1}: {2}", hero->Id, place->Path(), pastime));
            }
        }
    }
    EXPECT_THAT(reaching, testing::IsEmpty());
}

TEST_F(ShipTest, WhomAFriendTakesFromThePodiumIsReplacedAtOnce) {
    UnlockAll();
    Account().Commands().SetLastPlayedHero(Tests::Id("Hero.Wisp"));
    const Protocol::Squad squad{.SquadId = "ours",
                                .Version = 1,
                                .Members = {{Account().State().TechnicalState.Id}, {"ann"}, {"bob"}}};
    Get<EmulateConnectionSystem>().SendEvent(Protocol::SquadChangedEvent{{squad, 5}});
    Wait(2);
    const auto places = Room(RoomType::Heroes).GetPivots<ShipHeroPivotComponent>();
    const auto* podium = *std::ranges::find_if(places, &ShipHeroPivotComponent::IsPodium);
    // The player's own data serves as a pattern; only the hero in it is exchanged for each choice.
    SquadHeroData choice = Get<SocialService>().Squad().CurrentSquad().Peek().at(0)->HeroData.Peek().value();
    for (int turn = 0; turn < 3; turn++) {
        // Takes whoever is on the podium now. Ann's choice moves him to her place, so he is aboard
        // once. Bob then picks the same one, which makes him stand there twice and the number
        // aboard one higher than that of all heroes. No frame runs between a choice and the
        // checks.
        choice.HeroId = podium->EntityId();
        for (const char* member : {"ann", "bob"}) {
            Get<SocialService>().Users().TryGetFullState(member)->SquadHeroData.Set(choice);
            std::vector<int> aboard = Standing<BaseShipCharacterPivotComponent>();
            std::erase(aboard, Tests::Id("Npc.Delta"));
            const bool isChosenTwice = std::ranges::count(aboard, choice.HeroId) == 2;
            EXPECT_EQ(isChosenTwice, member == std::string("bob"));
            EXPECT_EQ(aboard.size(), Get<HeroesModel>().AllHeroes().size() + isChosenTwice);
            EXPECT_NE(podium->EntityId(), 0);
            EXPECT_NE(podium->EntityId(), choice.HeroId);
        }
    }
}

TEST_F(ShipTest, ATitleShowsARoadAndATipIsReported) {
    Find<RoomTitleView>("Titles/SeasonPass").SetRoadData(RoadViewType::SeasonPass);
    Find<RoomTitleView>("Titles/Rating").SetRoadData(RoadViewType::Trophies);
    const RoadEntityModel& season = *Get<RoadsModel>().Get(RoadViewType::SeasonPass).Peek();
    Cheat().SetCounter(season.Road.CounterId, 7);
    Wait(0.5);
    EXPECT_EQ(Text("Titles/SeasonPass/Road/Bar"),
              fmt::format("7 / {0}", season.NextToClaimProgress.Peek().RequiredPoints()));
    EXPECT_TRUE(Sees("Titles/Rating/Road/Value") && !Sees("Titles/Rating/Road/Bar"));

    // Collects the events that are sent. It is declared before its subscription, so it is still
    // there when that one ends.
    struct Listener : IAnalyticSystem {
        void SendEvent(const AnalyticEvent& event) override { Sent.push_back(event); }
        std::vector<AnalyticEvent> Sent;
    } listener;
    Subscription listening = AnalyticHandler::SetAnalyticSystem(listener);
    const DeltaPurposeModel& purpose = *Get<DeltaPurposesModel>().CurrentPurpose.Peek();
    // One point short of the goal, so it is not yet reached. What this change itself may have sent
    // is cleared before the scenarios run, of which just the one with a tip must report.
    Cheat().SetCounter(purpose.Road.CounterId, purpose.AbsoluteRightBound - 1);
    listener.Sent.clear();
    Run(DeltaPurposePreShowScenario(Client->Services(), DeltaTipType::NoTip));
    Run(DeltaPurposePreShowScenario(Client->Services(), DeltaTipType::Tip));
    ASSERT_EQ(listener.Sent.size(), 1u);
    int goal = purpose.DisplayRightBound.Peek();
    // The progress in percent, rounded down: for a goal of 40 it is 39 * 100 / 40 = 97.
    EXPECT_EQ(listener.Sent[0].Lists->ParamsInt.at(1).second, (goal - 1) * 100 / goal);
}

TEST_F(ShipTest, AnItemIsPutIntoARoomAndSetDown) {
    // Stands in for the real model and only notes which items were set down.
    struct Furnishing : ICustomizationSceneModel {
        void SetNewPosition(int itemId, glm::ivec2) override { Placed.push_back(itemId); }
        std::vector<int> Placed;
    } model;
    model.CurrentRoom = Get<ShipModel>().IdOf(RoomType::Profile);
    // The model lives on the stack, so it has to be unbound again before the test ends.
    ASSERT_TRUE(Get<SceneService>().Bind<ICustomizationSceneModel>(model));
    const int hammock = Tests::Id("ShipItem.Hammock");
    model.OnNewObject(hammock);
    auto& item = Find<ShipCustomizeComponent>("Item");
    // Confirming counts only for an item that has been selected; the same call after Select places
    // it.
    item.Ok();
    EXPECT_TRUE(model.Placed.empty()) << "it wasn't picked up";
    item.Select();
    EXPECT_EQ(Find("Item/Cells").Children().size(), 3u);
    item.Ok();
    EXPECT_EQ(model.Placed, std::vector{hammock});
    Get<SceneService>().Unbind<ICustomizationSceneModel>(model);
}

TEST_F(ShipTest, EscapeClosesABubbleBeforeItAsksAboutQuitting) {
    for (auto [key, bubble] :
         {std::pair("LobbyScreen/PlayInfo", "PlayInfo/Tip"), {"LobbyScreen/Training", "Tooltip"}}) {
        Hover(key);
        Wait(0.3);
        EXPECT_TRUE(Sees(bubble));
        // Each Back may close just one thing. Only when no bubble is left does the next one bring
        // up the question.
        Back();
        EXPECT_FALSE(TryFind(bubble));
        EXPECT_FALSE(TryFind("ExitDialog"));
    }
    Back();
    EXPECT_TRUE(TryFind("ExitDialog"));
}

TEST_F(ShipTest, EscapeAsksBeforeQuittingAndEscapeAgainStays) {
    int quits = 0;
    // Counts the requests to quit, so the test can follow them without the client really ending.
    Subscription quitting = MainInput().QuitRequested.Subscribe([&] { quits++; });
    Back(1);
    Picture("exit");
    Hit(KeyCode::Escape);
    WaitUntilGone("ExitDialog");
    EXPECT_EQ(quits, 0);

    Wait(1);
    ClickRoom(RoomType::Shop);
    // Pressed at once after the click and again 0.2 seconds later, when the camera is on its way.
    // Neither may stop the flight or bring up the question about quitting.
    Hit(KeyCode::Escape);
    Wait(0.2);
    Hit(KeyCode::Escape); // on his way there
    WaitFor("ShopScreen/Back");
    EXPECT_FALSE(TryFind("ExitDialog"));
    Back(1);

    Wait(1);
    Back(1);
    Click("ExitDialog/Quit");
    EXPECT_EQ(quits, 1);
}

} // namespace
