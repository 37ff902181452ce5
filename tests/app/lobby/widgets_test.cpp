/*
 * Drives the lobby's widgets in a running client and reads back what they show. The tests change
 * amounts, limits and match results through the account, let a set time pass, and then compare
 * labels and states with the account. The waits are part of the checks: a short one looks at a
 * counter on its way, a longer one at where it comes to rest. Two tests build a small board of
 * widgets of their own, which has to be injected with services before its widgets are set up.
 */
#include "client/gui/gui_service.h"
#include "client/view_components/states/state_component.h"
#include "engine/ui/canvas.h"
#include "network/match/match_service.h"
#include "presentation/lobby/common/widget_view_model.h"
#include "presentation/lobby/navigation/lobby_scene_model.h"
#include "tests/app/lobby/in_lobby.h"
#include "tests/log_lines.h"

using namespace Engine;
using namespace Quarvel;
using testing::ElementsAre;

namespace {

class LobbyWidgetsTest : public InLobby {
protected:
    // Wins a match without playing one: the result is applied to the account first, and then
    // handed to the match service as a match that has just finished. The account holds the reward
    // from here on, while the lobby has yet to show it.
    void WinMatch() {
        int presetId = Account().Mechanics().GetMatchParamData().PresetId;
        auto result = Account().Commands().ApplyLocalMatchResult(true, presetId, {}, "", {});
        // Guards the dereference below. It leaves only this helper, so a test that calls it goes
        // on after a failure.
        ASSERT_TRUE(result);
        Get<MatchService>().MatchFinished(std::make_shared<MatchResult>(*result));
    }
};
using RoomBarTest = RunningClient;

} // namespace

TEST_F(LobbyWidgetsTest, CountersCountAndWaitForRewardsOnShow) {
    auto coins = [&] { return std::stoi(Text("Purse/Coins/Label")); };
    SetAmount("Currency.Coins", 500);
    // The counter has to come to rest at 500, or the loss below would begin from some other
    // number.
    Wait(2);

    SetAmount("Currency.Coins", 100);
    Wait(0.2);
    EXPECT_THAT(coins(), testing::AllOf(testing::Lt(500), testing::Gt(100))) << "a loss counts at once";
    Wait(1);
    SetAmount("Currency.Coins", 200);
    Wait(0.3);
    EXPECT_EQ(coins(), 100) << "a gain waits for its particles";
    Wait(1);

    // Two holds at once, as the counter may go on only when the last of them is dropped.
    Subscription first = Get<WidgetViewModel>().HoldCurrencies(),
                 second = Get<WidgetViewModel>().HoldCurrencies();
    SetAmount("Currency.Coins", 300);
    SetAmount("Currency.Coins", 900);
    // An empty subscription in its place drops the first hold. The second still stands, so the
    // label stays at 200 though the account has 900.
    first = {};
    Wait(2);
    EXPECT_EQ(coins(), 200);
    // With the last hold gone the counter goes from 200 to the newest amount. The 300 in between
    // needs no count of its own.
    second = {};
    Wait(1.2);
    EXPECT_EQ(coins(), 900);

    // What isn't listed drops by, and what is listed doesn't. The next visit begins at the right amount.
    SetAmount("Currency.Essence", 0);
    // Both start from zero, so the gains that follow are listed as exactly 30 and 7, in the order
    // in which they came.
    SetAmount("Currency.PerkChips", 0);
    SetAmount("Currency.Essence", 30);
    Wait(0.2);
    SetAmount("Currency.PerkChips", 7);
    Wait(1.3);
    EXPECT_THAT(Texts("Wallet/Gains"), ElementsAre("30", "7"));
    Pictures("lobby_widgets");
    WaitUntilGone("Wallet/Gains/Gain");
    Click("Purse/Coins/Plus");
    WaitFor("ShopScreen/Tab1");
    // This gain comes while the shop covers the lobby, so no plate may appear for it, neither now
    // nor on the way back.
    SetAmount("Currency.Essence", 50);
    EXPECT_FALSE(TryFind("Wallet/Gains/Gain"));
    Hit(KeyCode::Escape);
    WaitForLobby();
    SetAmount("Currency.Essence", 55);
    Wait(0.3);
    // Shortly after the gain the plate still has the amount from before it. That is 50, the amount
    // set during the visit to the shop; 30 would mean the widget had missed it.
    EXPECT_THAT(Texts("Wallet/Gains"), ElementsAre("50"));
    WaitUntilGone("Wallet/Gains/Gain");

    // It doesn't stand about while a box has its show.
    first = Get<WidgetViewModel>().HoldCurrencies();
    SetAmount("Currency.Essence", 60);
    Wait(1);
    // The plate exists during the hold but is fully transparent, so the check reads its alpha and
    // doesn't look for a missing object.
    EXPECT_EQ(Find<Ui::CanvasGroup>("Wallet/Gains/Gain").Alpha, 0);
    first = {};
    Wait(1.2);
    EXPECT_EQ(Find<Ui::CanvasGroup>("Wallet/Gains/Gain").Alpha, 1);
    EXPECT_THAT(Texts("Wallet/Gains"), ElementsAre("60"));
    first = Get<WidgetViewModel>().HoldCurrencies(); // nor does one that is there already
    SetAmount("Currency.Essence", 70);
    Wait(2);
    EXPECT_EQ(Find<Ui::CanvasGroup>("Wallet/Gains/Gain").Alpha, 0);
}

TEST_F(LobbyWidgetsTest, TheCardAndTheKeysShowThePlayerAndLeadIntoRooms) {
    Account().Commands().ChangeName("Marlo");
    Cheat().SetCounter(Tests::Id("Counter.Rating"), 840);
    Frames();
    EXPECT_EQ(Text("Card/Player/Card/Name"), "Marlo");
    EXPECT_EQ(Text("Card/Player/Rating"), "840");

    Click("Card/Player/Rename");
    WaitFor("ChangeNameDialog/Close");
    Click("ChangeNameDialog/Close");

    // A career dialog waits in the quests' room, and doesn't keep the key from opening it.
    ILobbySceneModel& lobby = *FindLobby(Client->Services());
    // The type of the first pair settles what the second pair of braces becomes.
    for (auto [key, room] :
         {std::pair{"Card/Player", "ShipRoom.Profile"}, {"QuestsButton", "ShipRoom.Quests"}}) {
        // Declared inside the loop, so a room asked for by the first key can't pass for the answer
        // to the second. The subscription below writes to it and ends before it does.
        std::optional<int> asked;
        Subscription asking =
            lobby.OnChangeRoom.Subscribe([&](std::optional<int> id, auto&&...) { asked = id; });
        WaitFor(key);
        Click(key);
        EXPECT_EQ(asked, Tests::Id(room));
        Wait(2);
        // Leaves the room again, so that the next key can be found in the lobby.
        Get<GuiService>().Back();
    }
}

TEST_F(LobbyWidgetsTest, TheFlagTheAmountsAndTheLockWorkAnywhere) {
    // One board for four cases: a label with amounts, a flag without environments, a flag with two
    // of them, and a key behind a lock.
    SceneObject& board = Make(R"({"Name": "Board", "Canvas": {"SortingOrder": 250}, "Children": [
        {"Name": "Amounts", "Label": {}, "Locale": "", "ResourcesWidget": "."},
        {"Name": "Nowhere", "States": {"Enable|Disable": []}, "FeatureFlagWidget": {"_state": "."}},
        {"Name": "Everywhere", "States": {"Enable|Disable": []},
         "FeatureFlagWidget": {"_state": ".", "_enableInEnvironments": ["Development", "Production"]}},
        {"Name": "Locked", "Template": "Gui/Kit/Key", "LockedElementWidget": "UnlockPremiumPass", "Tap": "Show"}]})");
    // Services come first, as the widgets are set up in the next step and may ask for them there.
    Client->Services().SetInjectSceneObject(board);
    BaseWidgetUtility::InitWidgets(board);
    // A flag that lists no environment is off, and one that lists the running one is on.
    EXPECT_TRUE(Find<StateComponent>("Nowhere").IsIn("Disable"));
    EXPECT_TRUE(Find<StateComponent>("Everywhere").IsIn("Enable"));

    SetAmount("Currency.WispCards", 4711);
    EXPECT_THAT(Text("Board/Amounts"), testing::EndsWith(", 4711"));
    SetAmount("Currency.WispCards", 12);
    EXPECT_THAT(Text("Board/Amounts"), testing::EndsWith(", 4711"));

    Click("Board/Locked");
    WaitForText("needs the premium pass");
    Destroy(board);
    Frames();
}

TEST_F(LobbyWidgetsTest, TokensThatWereRefilledDuringAMatchAreNeverMoreThanAll) {
    WinMatch();
    PassTime(Day / 4);
    Task<> shown = Find<StateComponent>("LobbyScreen").SetValueAsync("ShowMatch");
    // Collects each different text the label has during the show. A set with one entry at the end
    // proves that the label never went above or below it, even for a moment.
    std::set<std::string> stocks;
    // The comma runs the insert at each poll and hands only the second value, whether the show is
    // over, to the wait.
    WaitUntil([&] { return stocks.insert(Text("TokenStock/Label")), shown.Done(); }, "the end of the show");
    EXPECT_THAT(stocks, testing::ElementsAre("300 left"));
}

TEST_F(LobbyWidgetsTest, AMatchRewardIsCountedInWhenTheLobbyShowsIt) {
    SetAmount("Currency.Coins", 100);
    WinMatch();
    // Read before the show: the account has the reward already, and these are the numbers the
    // labels must reach.
    int coins = Amount("Currency.Coins"), tokens = Amount("Counter.SeasonTokens");
    ASSERT_GT(coins, 100);
    ASSERT_GT(tokens, 0);
    Wait(2);

    Task<> shown = Find<StateComponent>("LobbyScreen").SetValueAsync("ShowMatch");
    // The show has to begin from the amount before the match, although the account has more by
    // now.
    WaitUntil([&] { return Text("Purse/Coins/Label") == "100"; }, "the coins from before");
    EXPECT_EQ(Text("TokenStock/Label"), "300 left");
    LogLines log;
    // Moves the goal of the token counter while its animation is still to come. Of 300 tokens 10
    // go here and the match takes its own share, so a match that gave 20 leaves 270.
    Cheat().UseLimit(Tests::Id("Limit.TokenStock"), 10); // the limit moves before the match is counted in
    WaitUntil([&] { return shown.Done(); }, "the end of the show");
    EXPECT_THAT(log.Texts, testing::Not(testing::Contains("No next value to animate")));
    EXPECT_EQ(Text("Purse/Coins/Label"), std::to_string(coins));
    EXPECT_EQ(Text("TokenStock/Label"), fmt::format("{0} left", 290 - tokens));
    EXPECT_TRUE(Sees("TokenStock/Refill"));
    Hover("TokenStock");
    Wait(0.5);
    Picture("lobby_token_stock");

    auto& stock = Find<StateComponent>("TokenStock");
    // Uses up the rest exactly: 10, the match's tokens and 290 less those tokens make 300.
    Cheat().UseLimit(Tests::Id("Limit.TokenStock"), 290 - tokens);
    EXPECT_TRUE(stock.IsIn("ReachedLimit"));
    PassTime(Day / 12);
    EXPECT_THAT(Text("TokenStock/Refill"), testing::StartsWith("1h")) << "of four, after two hours of sleep";
    // Long enough for the stock to be full again, after which there is nothing left to wait for
    // and the timer has to go.
    PassTime(2 * Day);
    EXPECT_TRUE(stock.IsIn("HasStock") && stock.IsIn("NoRefillTimer"));
    EXPECT_EQ(Text("TokenStock/Label"), "300 left");
}

TEST_F(RoomBarTest, TabsOfOpenRoomsWorkOnceThereAreTwo) {
    // Set before the launch, as the client starts with the settings it leaves behind.
    Adjust = [](SettingsContainer& settings) { settings.Cheats->LastTutorialBlockToSkip = -1; };
    Launch();
    WaitForStart();
    SceneObject& board = Make(R"({"Canvas": {}, "Children": [{"Template": "Gui/Ship/RoomBar"}]})");
    Client->Services().SetInjectSceneObject(board);
    BaseWidgetUtility::InitWidgets(board);
    // Opens a room through the account and returns the names of the tabs that are enabled then, in
    // the order of the bar.
    auto enabledAfterOpening = [&](std::string_view room) {
        Get<Meta::ClientMetaFacade>().Commands().OpenRoom(Tests::Id(room));
        std::vector<std::string> names;
        for (const auto& tab : Find("RoomBar").Children())
            if (tab->Find<StateComponent>()->IsIn("Enabled")) names.push_back(tab->Name);
        return names;
    };

    // A single open room leaves every tab off. The second turns on both, and the names come in the
    // order of the bar, not in that of opening: Heroes stands before Rating.
    EXPECT_THAT(enabledAfterOpening("ShipRoom.Rating"), ElementsAre());
    EXPECT_THAT(enabledAfterOpening("ShipRoom.Heroes"), ElementsAre("Heroes", "Rating"));
    Destroy(board);
    Frames();
}
