// From where a prize is offered, through its show, and back.
#include "client/elements/base_element.h"
#include "client/gui/transition_service.h"
#include "client/view_components/states/state_component.h"
#include "engine/ui/particle_image.h"
#include "network/match/match_service.h"
#include "presentation/lobby/common/widget_view_model.h"
#include "presentation/models/quests_model.h"
#include "tests/app/lobby/in_lobby.h"

using namespace Engine;
using namespace Quarvel;

namespace {

// Follows a prize from the key that claims it to the counter it flies to. The helpers put the
// account into the state needed by cheats or commands, then work the screen and watch the flight
// or the box that results.
class PrizesTest : public InLobby {
protected:
    // Hides the Use of the lobby fixture. This one adds no wait after the click, so the flight or
    // box that it sets off can be watched from its start.
    void Use(std::string_view path) {
        WaitFor(path);
        Click(path);
    }
    void SetCounter(std::string_view name, int value) {
        Cheat().SetCounter(Tests::Id(name), value);
        // Gives the screen a frame to take up the new count before the test goes on.
        Frames();
    }
    void ClaimSeasonLevels(int count) {
        // Claims past the screen, so no flight or box is set off. Each call takes the next reward,
        // so a count of 3 takes the levels 0, 1 and 2.
        for (int i = 0; i < count; i++)
            Account().Commands().ClaimNextReward(Tests::Id("Road.SeasonPass"), false);
        Frames();
    }
    void OpenBox() {
        WaitUntil([&] { return Sees("RewardSequenceScreen"); }, "the box");
        // Taps until the show is gone, for 40 taps of 0.7 s at most, about 28 s. How many rewards
        // the box holds doesn't matter.
        for (int taps = 0; taps < 40 && TryFind("RewardSequenceScreen"); taps++) {
            ClickAt({20, 360});
            Wait(0.7);
        }
        EXPECT_FALSE(TryFind("RewardSequenceScreen"));
        // The lobby's counters stand still during the show and must be released with its end.
        EXPECT_TRUE(Get<WidgetViewModel>().CanUpdateCurrencies().Peek());
    }
    /// He comes back from a match that he has won.
    void Win() {
        int presetId = Account().Mechanics().GetMatchParamData().PresetId;
        // The account is changed first, then the service is told, and the drops are set up last,
        // with the win already reported. If the command gave no result, value() throws and the
        // test ends here.
        auto win = Account().Commands().ApplyLocalMatchResult(true, presetId, {}, "", {});
        Get<MatchService>().MatchFinished(std::make_shared<MatchResult>(win.value()));
        Find<BaseWidget>("Drops").InitWidget(); // as the lobby does then
    }
    bool IsFirstPip(const char* state) { return IsIn("Drops/Drop[0]/Link", state); }
    void ExpectAdvice(std::string_view locked, std::string_view words) {
        Use(locked);
        WaitForText(words);
        // The advice goes away by itself. Waiting for that keeps it from covering what is clicked
        // next.
        WaitUntilGone("AdviceDialog");
    }
    void ExpectFlightTo(std::string_view counter, const char* picture) {
        WaitUntil([&] { return TryFind("FlyingCurrency"); }, "the flight", 5);
        // The goal is compared by place and not by name: its centre has to lie within the
        // counter's box, so the counter may be any control around it.
        Ref<SceneObject> goal = Find<Ui::ParticleImage>("FlyingCurrency").Attractor;
        // An assertion in a helper leaves only the helper, so the test goes on after a flight
        // without a goal.
        ASSERT_TRUE(goal) << counter;
        EXPECT_TRUE(BoxOf(counter).Contains(Ui::Rect::Of(*goal).ScreenBox().Center())) << goal->Path();
        Wait(0.55);
        Picture(picture);
        // The next call looks for a flight by the same name and must not find this one.
        WaitUntilGone("FlyingCurrency");
    }
};

TEST_F(PrizesTest, ARoadSaysWhatIsInTheWayAndItsPassBringsABox) {
    // Levels are counted from 0. With the first one claimed by command, level 1 can be claimed on
    // the screen, while 300 tokens don't reach level 3.
    SetCounter("Counter.SeasonTokens", 300);
    SetAmount("Currency.Crystals", 900);
    ClaimSeasonLevels(1);
    EnterRoom(RoomType::SeasonPass);
    ExpectAdvice("Road/Level[3]/Free/Card", "that far along the road");
    Use("Road/Level[1]/Free/Claim");
    ExpectFlightTo("Needs/Need[1]", "flight_road");

    // Without the pass this card leads to the offers. Buying one of them brings a box, and after
    // it the road is there with its premium prizes and not the offers again.
    Use("Road/Level[0]/Premium/Card");
    Use("Offers/Improved/Price");
    OpenBox();
    WaitFor("SeasonPassScreen/Level/Premium/Claim");
    EXPECT_FALSE(TryFind("BuyBattlePassPlusDialog"));

    Use("Rooms/Bar/Shop");
    Use("ShopScreen/Tab3");
    Wait(1);
    Use("Pages/Page[2]/Product[0]/Price");
    Use("AcceptPurchaseProductDialog/Price");
    Use("RewardDialog/Take");
    ExpectFlightTo("Needs/Need[1]", "flight_shop");

    Use("ShopScreen/Tab1");
    Wait(1);
    Use("Pages/Page[0]/Product[1]/Price");
    Use("AcceptPurchaseProductDialog/Price");
    Use("RewardDialog/Take");
    // Hero cards have no counter in sight here, so they fly to the key of the heroes' room.
    ExpectFlightTo("Rooms/Bar/Heroes", "flight_cards");
}

TEST_F(PrizesTest, CoinsDontFlyAcrossABox) {
    SetCounter("Counter.SeasonTokens", 700);
    // Claims the levels 0 to 2, which leaves level 3 with its coins and level 4 with its box next
    // to each other.
    ClaimSeasonLevels(3);
    EnterRoom(RoomType::SeasonPass);
    Use("Road/Level[3]/Free/Claim");
    WaitUntil([&] { return TryFind("FlyingCurrency"); }, "the flight", 5);
    Use("Road/Level[4]/Free/Claim");
    WaitUntil([&] { return TryFind("RewardSequenceScreen"); }, "the box");
    // Looked at two frames after the box appears, so that the flight isn't gone merely because it
    // has run out.
    Frames(2);
    EXPECT_FALSE(TryFind("FlyingCurrency"));
}

TEST_F(PrizesTest, AHeroFromTheRoadSpeaksAndLeavesThePlayerOnIt) {
    SetCounter("Counter.Experience", 100);
    // What 100 experience brings is out of the way, so the claim at 160 gives the hero and nothing
    // from before him.
    Cheat().ClaimAllRoadReward(Tests::Id("Road.Profile"));
    SetCounter("Counter.Experience", 160);
    EnterRoom(RoomType::Profile);
    Use("ProfileScreen/Road/Claim");
    OpenBox();
    const auto& isTalking = Get<TransitionService>().IsDialogShown;
    ASSERT_TRUE(isTalking.Peek());
    // The key for going on isn't there at every moment of a talk, so it is looked for anew each
    // time, for about 20 s at most.
    for (int taps = 0; isTalking.Peek() && taps < 100; taps++) {
        if (TryFind("Dialogs/Dialog/Next")) Click("Dialogs/Dialog/Next");
        Wait(0.2);
    }
    // This key is on the screen where he claimed the hero, so finding it shows that the talk has
    // left him there.
    Use("ProfileScreen/Back");
    WaitForLobby();
}

TEST_F(PrizesTest, QuestsPayTokensAndASecondChapterABox) {
    auto& quests = Get<QuestsModel>();
    Cheat().CompleteQuest(quests.GetDailyTasks().front(), 0, 0, false);
    Use("QuestsButton");
    Use("QuestScreen/Daily/Claim");
    ExpectFlightTo("Rooms/Bar/SeasonPass", "flight_quest");
    Use("QuestScreen/WeeklyTab");
    ExpectAdvice("QuestScreen/Weeks/Locked", "needs the premium pass");

    int lynx = Tests::Id("Hero.Lynx");
    // The second chapter asks for a hero of a higher level, so the level is raised before the
    // first one is played.
    Cheat().UpgradeHeroToLevel(lynx, 5);
    Use("QuestScreen/CareerTab");
    for (int chapter = 1; chapter <= 2; chapter++) {
        int questId = quests.GetCurrentOrNextCareerQuest(lynx)->Data->Id;
        Account().Commands().SetCareerQuestActive(lynx, questId);
        Cheat().CompleteQuest(questId, 0, lynx, false);
        // The quest was finished outside the screen. Going to another tab and back brings up the
        // list with its claim key.
        Use("QuestScreen/DailyTab");
        Use("QuestScreen/CareerTab");
        Wait(0.5);
        Use("QuestScreen/Career/List/Claim");
        // The first chapter pays cards, which fly. The second pays a box, which is opened after
        // the loop.
        if (chapter == 1) ExpectFlightTo("Rooms/Bar/Heroes", "flight_career");
        Wait(1);
    }
    OpenBox();
    EXPECT_TRUE(quests.AreAllCareerQuestsCompleted(lynx));
    Use("QuestScreen/Back");
    WaitForLobby();
}

TEST_F(PrizesTest, AfterAMatchTheLobbyCountsInSightAndOpensTheDailyBox) {
    // A gift that no match has handed out is taken by hand.
    SetCounter("Counter.WinsToday", 3);
    Use("Drops/Drop[0]");
    ExpectFlightTo("Purse/Coins", "flight_drop");
    Use("Drops/Drop[1]");
    ExpectFlightTo("Wallet/Gains", "flight_gain");

    // Taken from the screen before the match, to tell later whether the label has moved while
    // nobody could see it.
    std::string coins = Text("Purse/Coins/Label");
    ShortenMatches(10);
    EnterMatch();
    LeaveResult();
    WaitUntil([&] { return Sees("Purse/Coins/Label") && Sees("Goal/Plate/Bar/Label"); }, "the lobby");
    // The label still shows the amount from before the match, so that the counting happens before
    // his eyes.
    EXPECT_EQ(Text("Purse/Coins/Label"), coins);
    EXPECT_EQ(Text("TokenStock/Label"), "300 left");
    EXPECT_EQ(Text("Goal/Plate/Bar"), "0 / 40");
    ExpectFlightTo("Titles/SeasonPass/Sign/Disc", "flight_tokens");
    WaitUntil([&] { return Text("Goal/Plate/Bar") != "0 / 40"; }, "the goal's count", 5);
    EXPECT_EQ(Text("Purse/Coins/Label"), std::to_string(Amount("Currency.Coins")));
    // The stock is what is left of 300: with 25 tokens earned it would read 275.
    EXPECT_EQ(Text("TokenStock/Label"), fmt::format("{0} left", 300 - Amount("Counter.SeasonTokens")));

    OpenBox();
    WaitForLobby();
    Wait(2);
    EXPECT_TRUE(Sees("Drops/Drop[2]/Check"));
    EXPECT_EQ(Text("Purse/Coins/Label"), std::to_string(Amount("Currency.Coins")));
    Picture("lobby_after_box");
    // Escape must reach the lobby itself, which shows that nothing invisible remains of the box.
    Hit(KeyCode::Escape);
    WaitFor("ExitDialog/Quit");
}

TEST_F(PrizesTest, AWinIsCountedIntoTheDailyDropBeforeItsGiftIsPaid) {
    Win();
    // Read after the win has been applied, so the difference checked below is the gift of the drop
    // alone.
    int coins = Amount("Currency.Coins");
    Task<> shown = Find<StateComponent>("LobbyScreen").SetValueAsync("ShowMatch");
    // The pip first stands as if the win hadn't happened, and changes to obtained in the course of
    // the show.
    WaitUntil([&] { return IsFirstPip("Next"); }, "the win to be held back", 1);
    WaitUntil([&] { return IsFirstPip("Obtained"); }, "the win", 5);
    // The win is counted by now but its 40 coins come later, so the order of the two can be told
    // apart.
    EXPECT_EQ(Amount("Currency.Coins"), coins);
    WaitUntil([&] { return shown.Done(); }, "the end of the show", 5);
    EXPECT_EQ(Amount("Currency.Coins"), coins + 40);
}

TEST_F(PrizesTest, WhoPlaysOnAtOnceGetsTheCoinsForHisWinMeanwhile) {
    Win();
    int coins = Amount("Currency.Coins");
    Task<> shown = Find<StateComponent>("LobbyScreen").SetValueAsync("ShowMatch");
    WaitUntil([&] { return IsFirstPip("Obtained"); }, "the win", 5);
    // Pressed between the counting of the win and the payment of its gift. Breaking off the show
    // must not cost him the 40 coins.
    Click("PlayButton/Play");
    WaitForText("Finding rivals");
    Wait(1.5);
    EXPECT_EQ(Amount("Currency.Coins"), coins + 40);
}

} // namespace
