// Where two things meet: a second click, a match that is found, a talk that waits, midnight, somebody's
// request.
#include "client/gui/gui_service.h"
#include "client/gui/transition_service.h"
#include "devtools/emulation/emulate_connection_system.h"
#include "devtools/emulation/emulated_backend.h"
#include "engine/input/simulated_input.h"
#include "network/backend/protocol/match_messages.h"
#include "network/match/match_service.h"
#include "network/social/social_service.h"
#include "presentation/lobby/dialogs/advice_dialog.h"
#include "presentation/lobby/rewards/reward_scenarios.h"
#include "presentation/models/dialogs_model.h"
#include "presentation/models/ship_model.h"
#include "tests/app/lobby/in_lobby.h"

namespace {

using namespace Engine;
using namespace Quarvel;
using testing::ElementsAre;

// Stages overlapping input on top of the lobby fixture: a second press at the same spot, requests
// pushed in as server events, and a storm of clicks through a talk. The tests compare what the
// services hold with what is on screen, since either may lag behind the other for a moment.
class MeetingsTest : public InLobby {
protected:
    /// At whatever lies there by the second time.
    void ClickTwice(std::string_view path, double apart = 0.2) {
        WaitFor(path);
        Click(path);
        Wait(apart);
        // Only the button is pressed here. The pointer still lies where the first click put it, so
        // this press goes to whatever has taken the control's place.
        Hit(KeyCode::MouseLeft);
    }
    // Gives an empty name when no window is open, which is how the tests recognise the bare lobby.
    std::string OpenWindow() const {
        const auto& window = Get<GuiService>().Logic().CurrentWindow();
        return window ? window->Name() : "";
    }
    PlayerIds Friends() const { return Get<SocialService>().Friends().Collection().Peek(); }
    void AsksToBeFriends(const std::string& id) {
        // The event comes in as if the server had sent it. The number is raised before use, so the
        // first command of a test is 1001 and two requests never share one.
        Get<EmulateConnectionSystem>().SendEvent(Protocol::RemoteCommandsAddedEvent{
            {{++_commands, "ReceiveInviteRequest", Meta::MakeArguments(id)}}});
    }
    /// Four times a second, at a sign that is there again afterwards.
    void ClickOnThroughATalk(std::string_view sign) {
        Wait(1);
        // Measured before the talk begins, as the later clicks go to a bare place on the screen
        // and need no sign to be there.
        const glm::vec2 place = BoxOf(sign).Center();
        Click("Titles/Quests/Sign");
        const auto& isTalking = Get<TransitionService>().IsDialogShown;
        Wait(0.25);
        ASSERT_TRUE(isTalking.Peek());
        int after = 0;
        // At four clicks a second, 200 clicks bound the talk to about 50 s, and 20 more after its
        // end go on for about 5 s, where a stray one could still open a room. A talk that doesn't
        // end uses up the 200 and fails the next check.
        for (int clicks = 0; clicks < 200 && after < 20; clicks++) {
            ClickAt(place);
            Wait(0.25);
            if (!isTalking.Peek()) after++;
        }
        EXPECT_FALSE(isTalking.Peek());
        EXPECT_EQ(OpenWindow(), "");
        Wait(1);
        // The same click has to work again after a pause. Without this a lobby that had gone deaf
        // would pass the test as well.
        ClickAt(place);
        WaitUntil([&] { return OpenWindow() != ""; }, "a click that is meant", 3);
    }
    void LeaveMatch() {
        // The match was asked for elsewhere and may still be loading, so its beginning is awaited
        // before he quits it.
        WaitUntil([&] { return IsInMatch(); }, "the match");
        Wait(1);
        QuitMatch();
    }

private:
    int _commands = 1000;
};

TEST_F(MeetingsTest, WhoLooksElsewhereMeetsHisMatchAtFullSpeed) {
    // The frame length is in seconds, so a frame of 1/30 gives 30. Rounding takes up the small
    // error of the division.
    const auto rate = [] { return std::lround(1 / MainLoop().FrameLength); };
    Click("PlayButton/Play");
    Simulate::Focus(false);
    Frames(2);
    EXPECT_EQ(rate(), 30);
    WaitUntil([&] { return Get<MatchService>().State().Peek() == MatchmakingState::Found; }, "the match");
    // The focus is still away here: finding the match alone lifts the rate from 30 to 60, before
    // the match itself begins.
    EXPECT_EQ(rate(), 60);
    WaitUntil([&] { return IsInMatch(); }, "its beginning");
    EXPECT_EQ(rate(), 60);
    Simulate::Focus(true);
    Frames(2);
}

TEST_F(MeetingsTest, ADoubleClickThatClosesAWindowPressesNothingBelow) {
    // Each way pairs what opens a window with the key that closes it. The key is also the spot
    // where the second press lands on whatever lies below.
    const std::pair<std::function<void()>, const char*> ways[] = {
        {[&] { EnterRoom(RoomType::Shop); }, "ShopScreen/Back"},
        {[&] { Use("CornerKeys/Settings"); }, "SettingsScreen/Back"},
        {[&] { Back(); }, "ExitDialog/Stay"},
        {[&] { Use("LobbyScreen/Player"); }, "ProfileScreen/Back"}};
    for (const auto& [open, key] : ways) {
        open();
        for (double apart : {0.12, 0.3, 0.3}) {
            // The first round finds the window open already. A later round opens it again, because
            // the round before has closed it.
            if (!TryFind(key)) open();
            ClickTwice(key, apart);
            // Long enough for a window that the second press had wrongly opened to show up in the
            // check below.
            Wait(2.2);
            EXPECT_EQ(OpenWindow(), "") << key << " " << apart;
        }
    }
}

TEST_F(MeetingsTest, ADoubleClickAnswersOneRequest) {
    AsksToBeFriends("test_0");
    AsksToBeFriends("test_1");
    // By the second press the request of test_1 may have moved to the place of the first. It must
    // stay unanswered, so test_0 is the only friend.
    ClickTwice("Invite/Accept", 0.35);
    Wait(0.3);
    EXPECT_THAT(Friends(), ElementsAre("test_0"));
}

TEST_F(MeetingsTest, WhoClicksOnThroughATalkEntersNoRoom) {
    ClickOnThroughATalk("Titles/Heroes/Sign");
}

TEST_F(MeetingsTest, WhoClicksOnWhereATalkBeganGetsThroughItToo) {
    // The sign clicked on is the one that began the talk, so a stray click could start the talk
    // over and over instead of opening another room.
    ClickOnThroughATalk("Titles/Quests/Sign");
}

TEST_F(MeetingsTest, AFoundMatchIsSeenEverywhereAndTheRestOfABoxWaits) {
    const int kestrel = Tests::Id("Currency.KestrelCards"), lynx = Tests::Id("Currency.LynxCards");
    // Three rewards, so that something is left of the box when the match interrupts it. The hero
    // stands last because his talk follows the show.
    std::vector<RewardContainer> rewards{{CurrencyRewardResult{kestrel, 1}},
                                         {CurrencyRewardResult{lynx, 2}},
                                         {HeroRewardResult{Tests::Id("Hero.Lynx")}}};
    EnterRoom(RoomType::Profile);
    Get<MatchService>().StartMatchmaking();
    WaitForText("Finding rivals");
    Picture("search_in_room");
    // The scenario is given a function that returns the finished list. It holds its own copy, and
    // no box has to be earned or bought.
    Get<TransitionService>().ExecuteAsync(ShowRewardSequenceScenario(
        Client->Services(), Tests::Id("RewardGenerator.GrandBox"), [=] { return std::optional(rewards); }));
    WaitUntil([&] { return Sees("RewardSequenceScreen"); }, "the box");
    Wait(1);
    // This tap sets the show going, so that the match is found in the middle of it and not before
    // a closed box.
    ClickAt({20, 360});
    WaitForText("Match found!");
    Picture("found_over_box");
    LeaveMatch();
    // The show was broken off by the match and has to come back by itself once he is in the lobby
    // again.
    WaitUntil([&] { return Sees("RewardSequenceScreen"); }, "the rest of the box", 20);
    TapThrough("RewardSequenceScreen");
    WaitForText("Lynx"); // he came last, and introduces himself
}

TEST_F(MeetingsTest, TheThirdWinsBoxIsKeptForWhoPlaysOnAtOnce) {
    Cheat().SetCounter(Tests::Id("Counter.WinsToday"), 3);
    // Two of the three gifts are taken by hand, which leaves the third, the box, for the return
    // from a match.
    Use("Drops/Drop[0]");
    Use("Drops/Drop[1]");
    ShortenMatches(5);
    EnterMatch();
    LeaveResult();
    WaitFor("PlayButton/Play");
    // Play is pressed as soon as it can be seen, so he is off to the next match before the lobby
    // has handed out the box.
    Click("PlayButton/Play");
    WaitUntil([&] { return IsInMatch(); }, "the next match");
    LeaveMatch();
    TapThrough("RewardSequenceScreen");
    WaitForLobby();
    // The check mark shows that the third gift counts as taken, though its box was opened one
    // match later.
    EXPECT_TRUE(Sees("Drops/Drop[2]/Check"));
}

TEST_F(MeetingsTest, WhoAsksForARoomGetsItAlsoPastATalkThatWaitsThere) {
    Wait(1);
    // The talk must be waiting in that room, or the test would show nothing.
    ASSERT_TRUE(Sees("Titles/Quests/Talk"));
    // The button asks for the room itself, while a click on the title's sign would begin the talk.
    Use("QuestsButton");
    Wait(1);
    EXPECT_EQ(OpenWindow(), "QuestScreenModel");
    Back(1.5);
    // The next career's speakers may stand in any room, also in the shop.
    auto& lobby = *FindLobby(Client->Services());
    // The talk keeps its id and only its place is changed, so the same dialog now waits in the
    // shop.
    lobby.CurrentDialog.Set(
        ShowDialogInfo{lobby.CurrentDialog.Peek()->Id, Get<ShipModel>().IdOf(RoomType::Shop)});
    Use("Purse/Coins/Plus");
    Wait(1);
    EXPECT_EQ(OpenWindow(), "ShopScreenModel");
}

TEST_F(MeetingsTest, ARequestTakesNoClickThatWasOnItsWayAndWaitsForADialog) {
    AsksToBeFriends("test_0");
    WaitUntil([&] { return Sees("Invite/Accept"); }, "the request");
    // The key's place is taken while the request is on its way in, and the click follows 0.07 s
    // later. Nobody can have read the request by then, so it must neither be accepted nor go away.
    const glm::vec2 accept = BoxOf("Invite/Accept").Center();
    Wait(0.07);
    ClickAt(accept);
    Wait(1);
    EXPECT_TRUE(Friends().empty());
    EXPECT_TRUE(TryFind("Invite"));

    // In the bare lobby this opens the question about leaving, which hides the request without
    // answering it.
    Back();
    EXPECT_FALSE(TryFind("Invite")) << "he is being asked something else";
    // A minute behind the dialog must not let the request lapse.
    Wait(60);
    Click("ExitDialog/Stay");
    WaitFor("Invite/Accept");
    Click("Invite/Accept");
    Wait(0.5);
    EXPECT_THAT(Friends(), ElementsAre("test_0"));
}

TEST_F(MeetingsTest, WhoJoinsASquadSearchesOnlyWithIt) {
    // The long delay keeps a match from being found meanwhile, so only joining the squad can end
    // the search.
    Get<SettingsContainer>().Emulate->PotentialMatchCreatedDelay = 60'000;
    const auto& state = Get<MatchService>().State();
    // Reads the first member, so it may be called only once he is in a squad.
    auto isReady = [&] { return Get<SocialService>().Squad().CurrentSquad().Peek().at(0)->IsReady.Peek(); };
    Click("PlayButton/Play");
    WaitUntil([&] { return state.Peek() == MatchmakingState::Searching; }, "the search");
    Get<EmulatedBackend>().Squad().SendInvite("theirs", {"test_1"});
    Use("Invite/Accept");
    WaitUntil([&] { return state.Peek() == MatchmakingState::Idle; }, "its end", 3);

    Use("PlayButton/Ready");
    EXPECT_TRUE(isReady());
    // Going to train takes back the readiness that he has just declared.
    Click("LobbyScreen/Training");
    Wait(0.3);
    EXPECT_FALSE(isReady()) << "the squad would find a match that he can't enter";
}

TEST_F(MeetingsTest, WhoPressesPracticeAndPlayAtOncePractises) {
    // Both places are measured before a finger goes down, since the first press may change the
    // screen.
    const glm::vec2 keys[] = {BoxOf("LobbyScreen/Training").Center(), BoxOf("PlayButton/Play").Center()};
    for (int finger : {0, 1})
        Simulate::FingerDown(finger, keys[finger]);
    // No frame passes between the two presses, so the lobby meets them together and has to choose
    // one.
    Frames(2);
    for (int finger : {0, 1})
        Simulate::FingerUp(finger, keys[finger]);
    WaitForText("Practice match");
}

TEST_F(MeetingsTest, EscapeEndsASearchAndOnlyThenAsksAboutLeaving) {
    Get<SettingsContainer>().Emulate->PotentialMatchCreatedDelay = 60'000;
    const auto& state = Get<MatchService>().State();
    Click("PlayButton/Play");
    // The search has been asked for but hasn't begun. Escape at this moment neither stops it nor
    // brings up the question about leaving.
    ASSERT_EQ(state.Peek(), MatchmakingState::Starting);
    Hit(KeyCode::Escape);
    WaitUntil([&] { return state.Peek() == MatchmakingState::Searching; }, "the search");
    EXPECT_FALSE(TryFind("ExitDialog"));
    // From here each press does one thing: this one ends the search, and the next one asks.
    Back();
    WaitUntil([&] { return state.Peek() == MatchmakingState::Idle; }, "its end", 3);
    EXPECT_FALSE(TryFind("ExitDialog"));
    Back();
    EXPECT_TRUE(TryFind("ExitDialog"));
}

TEST_F(MeetingsTest, EscapeOnTheWayToAMatchAndBackOpensNothingBehindTheLoadingScreen) {
    // Presses Escape ten times a second for as long as the loading screen is there. The second
    // afterwards gives whatever a press has opened behind it time to appear.
    auto pressUntilGone = [&](const char* loading) {
        WaitUntil([&] { return TryFind(loading); }, loading);
        for (; TryFind(loading); Wait(0.1))
            Hit(KeyCode::Escape);
        Wait(1);
    };
    Click("PlayButton/Play");
    WaitUntil([&] { return Get<MatchService>().State().Peek() == MatchmakingState::Found; }, "a match");
    Hit(KeyCode::Escape);
    Wait(0.4);
    EXPECT_FALSE(TryFind("ExitDialog")) << "he is about to play";
    pressUntilGone("LoadingMatchScreen");
    EXPECT_FALSE(TryFind("SettingsScreen"));
    // The check above doesn't stop the test, so settings that did open are closed here and the way
    // back can still be tried.
    if (TryFind("SettingsScreen")) Back(1);
    QuitMatch();
    pressUntilGone("LoadingScreen");
    EXPECT_FALSE(TryFind("ExitDialog"));
}

TEST_F(MeetingsTest, ASearchFromBeforeARestartIsHisOwnUnlessHeIsInASquad) {
    const auto& state = Get<MatchService>().State();
    // The server says that a search is on which this client didn't ask for, as after a restart in
    // the middle of one.
    auto goesOn = [&] {
        Get<EmulateConnectionSystem>().SendEvent(Protocol::MatchmakingStartedEvent{60});
        WaitUntil([&] { return state.Peek() == MatchmakingState::Searching; }, "the search");
    };
    goesOn();
    // He was alone when that search began, so it counts as his own and ends when he joins.
    Get<EmulatedBackend>().Squad().SendInvite("theirs", {"test_1"});
    Use("Invite/Accept");
    WaitUntil([&] { return state.Peek() == MatchmakingState::Idle; }, "its end", 3);

    goesOn();
    // Now the squad is there before the search, so the search is taken for the squad's and joining
    // once more leaves it alone.
    Get<MatchService>().JoinSquad();
    Wait(0.5);
    EXPECT_EQ(state.Peek(), MatchmakingState::Searching) << "his squad's";
}

TEST_F(MeetingsTest, TheEndOfASeasonClosesItsQuestionsAndIsToldToWhoCanReadIt) {
    // Fills the road and empties it of its prizes. It runs again after each jump in time, so that
    // the second question is put under the same conditions as the first.
    auto earnTokensAndClaim = [&] {
        Cheat().SetCounter(Tests::Id("Counter.SeasonTokens"), 300);
        Cheat().ClaimAllRoadReward(Tests::Id("Road.SeasonPass"));
    };
    earnTokensAndClaim();
    SetAmount("Currency.Crystals", 900);
    EnterRoom(RoomType::SeasonPass);
    for (const char* key : {"SeasonPassScreen/Skip", "SeasonPassScreen/Premium/Buy"}) {
        Use(key);
        EXPECT_NE(OpenWindow(), "SeasonPassScreenModel") << key;
        // Forty days carry the clock past the end of the season while the question is open. The
        // question must close and leave the season's own screen.
        PassTime(40 * Day);
        Wait(2);
        EXPECT_EQ(OpenWindow(), "SeasonPassScreenModel") << key;
        earnTokensAndClaim();
        Wait(0.5);
    }
    // Crystals may have come in from the road but none may be missing: no question was answered
    // with a purchase when it closed.
    EXPECT_GE(Amount("Currency.Crystals"), 900);

    // No wait after this step, so that the news is met at the moment it appears.
    Back(0);
    WaitForText("A new season");
    Wait(0.1);
    // A tenth of a second is too soon to have read it, so this click is ignored. The same click a
    // second later closes the dialog.
    ClickAt({20, 360});
    Wait(1);
    EXPECT_TRUE(TryFind("AdviceDialog")) << "he can't have read it";
    ClickAt({20, 360});
    WaitUntilGone("AdviceDialog");
}

} // namespace
