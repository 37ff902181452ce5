// The roads on the lobby and in their rooms, worked as a player does.
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/ui/image.h"
#include "presentation/lobby/player_card/player_card_view.h"
#include "presentation/lobby/roads/road_view.h"
#include "presentation/models/lobby_models.h"
#include "tests/app/lobby/in_lobby.h"

#include <gmock/gmock.h>

using namespace Engine;
using namespace Quarvel;
using testing::AllOf, testing::Contains, testing::ContainsRegex, testing::HasSubstr, testing::IsEmpty,
    testing::IsSupersetOf, testing::MatchesRegex, testing::Not;

namespace {

// Drives the lobby through paths, texts and cheats. A level of a road is addressed by what its
// sign says, since its index in the list changes as the list scrolls.
class RoadsTest : public InLobby {
protected:
    // Runs frames after the change, so that the views have caught up by the time a test reads
    // them.
    void SetCounter(std::string_view name, int value) {
        Cheat().SetCounter(Tests::Id(name), value);
        Frames();
    }
    void Open(RoomType room) {
        EnterRoom(room);
        Wait(1);
    }
    /// The path of the level whose sign says that; empty while the list has no view for it.
    std::string Level(std::string_view sign) const {
        // Counts up until the first index without a view, so it relies on the views being numbered
        // without a gap.
        for (int index = 0; TryFind(fmt::format("Road/List/Level[{0}]", index)); index++) {
            std::string path = fmt::format("Road/List/Level[{0}]", index);
            if (Text(path + "/Sign") == sign) return path;
        }
        // A caller that appends "/Claim" to this gets a path that names no level. Tests that want
        // a level out of sight therefore compare the bare result with IsEmpty.
        return {};
    }
};

TEST_F(RoadsTest, TheSeasonsRewardsAreClaimedInOrderAndThePassOpensTheUpperRow) {
    // The bar then reads 90 of 130 towards level 4, so 390 tokens lie behind it: levels 1 to 3 are
    // reached, and 40 more tokens would complete the fourth.
    SetCounter("Counter.SeasonTokens", 480);
    SetAmount("Currency.Crystals", 1000);
    Open(RoomType::SeasonPass);
    EXPECT_EQ(Text("SeasonPassScreen/Next/Bar"), "90 / 130");
    EXPECT_EQ(Text("SeasonPassScreen/Next/Level"), "4");
    EXPECT_THAT(Text("SeasonPassScreen/Ends"), MatchesRegex("Ends in [0-9]+d [0-9]+h"));

    // Taken before two clicks that must claim nothing, one on a reward out of turn and one in the
    // row that needs the pass, and compared after both.
    int essence = Amount("Currency.Essence");
    Click(Level("3") + "/Free/Card"); // reached, but not the next
    WaitForText("One at a time");
    WaitUntilGone("AdviceDialog");
    Click(Level("1") + "/Premium/Card");
    WaitFor("BuyBattlePassPlusDialog/Close");
    Back(2);
    EXPECT_EQ(Amount("Currency.Essence"), essence);
    EXPECT_TRUE(IsIn(Level("2") + "/Free", RoadRewardState::NotReadyToClaim));
    EXPECT_TRUE(Sees(Level("1") + "/Premium/Padlock"));

    Click(Level("1") + "/Free/Claim");
    TapThrough("RewardSequenceScreen");
    Wait(1);
    Pictures("season_pass");
    int coins = Amount("Currency.Coins");
    Click(Level("2") + "/Free/Card");
    // Read straight after the click: the coins are credited at once, and only the state of the
    // card needs the second that follows.
    EXPECT_EQ(Amount("Currency.Coins"), coins + 50);
    Wait(1);
    EXPECT_TRUE(IsIn(Level("2") + "/Free", RoadRewardState::Claimed));
    EXPECT_TRUE(Sees(Level("3") + "/Free/Claim"));

    // Skipping goes through a dialog that names the price, here 30 crystals. Afterwards the offer
    // has moved from level 4 to level 5, because just the next unreached level carries it.
    int crystals = Amount("Currency.Crystals");
    Click(Level("4") + "/Skip");
    Wait(1);
    Click("AcceptPurchaseDialog/Price");
    Wait(1);
    EXPECT_EQ(Amount("Currency.Crystals"), crystals - 30);
    EXPECT_EQ(TryFind(Level("4") + "/Skip"), nullptr);
    EXPECT_TRUE(Sees(Level("5") + "/Skip"));

    Click("SeasonPassScreen/Premium/Buy");
    WaitFor("BuyBattlePassPlusDialog/Close");
    Wait(0.5);
    Back(2);
    // The dialog is merely opened and left again; the pass itself is bought by a command, and the
    // open screen has to pick that up by itself.
    Account().Commands().BuyPremiumProduct(0);
    Wait(1);
    EXPECT_TRUE(Sees("SeasonPassScreen/Premium/Owned"));
    EXPECT_TRUE(Sees(Level("1") + "/Premium/Claim"));
    EXPECT_EQ(TryFind(Level("1") + "/Premium/Padlock"), nullptr);
    Pictures("season_pass_premium");

    // Scrolls on until level 31 has a view. The limit of 20 turns keeps the loop from running
    // forever if it never gets one.
    for (int turns = 0; turns < 20 && Level("31").empty(); turns++) {
        Scroll("SeasonPassScreen/Road/List", -10);
        Wait(0.5);
    }
    // The list keeps views for the part in sight only, so by now the start of the road has lost
    // its own.
    EXPECT_THAT(Level("1"), IsEmpty());
    Pictures("season_pass_finale");

    Click("SeasonPassScreen/Help");
    WaitForText("beat the calendar");
    Wait(0.5);
    Pictures("road_info");
    Click("RoadInfoDialog/Ok");
    WaitUntilGone("RoadInfoDialog");
}

TEST_F(RoadsTest, TheProfileAndTheRatingShowWhereThePlayerStands) {
    SetCounter("Counter.Experience", 205);
    SetCounter("Counter.Rating", 930);
    SetAmount("Currency.Glitter", 1000);
    for (const char* item : {"KestrelSkinFestive", "AvatarRoyal"})
        Account().Commands().BuyCosmeticsItem(Tests::Id(std::string("CosmeticsItem.") + item));
    Open(RoomType::Profile);
    EXPECT_TRUE(Sees(Level("2") + "/Claim"));
    // Times(1) makes a second "205 XP" on the road a failure too, not just a missing one.
    EXPECT_THAT(Texts("ProfileScreen/Road"), Contains("205 XP").Times(1));
    Pictures("profile_road");

    Click("ProfileScreen/Tabs/Own");
    Wait(1);
    EXPECT_EQ(Text("ProfileScreen/Collection/Bar"), "1 / 9");
    EXPECT_THAT(Texts("ProfileScreen/Pages/Own/Card"),
                IsSupersetOf({Get<PlayerModel>().Name.Peek(), std::string("Gold league")}));
    Pictures("profile_card");
    EXPECT_TRUE(Sees("Tabs/Own/Badge/Disc") && Sees("Customize/Badge/Disc")) << "of the new avatar";
    Click("ProfileScreen/Customize");
    WaitFor("ProfileCardCustomizationScreen/Back");
    Wait(1);
    Back(2);
    EXPECT_TRUE(Sees("ProfileScreen/Customize")) << "it returns to the tab that it was on";
    // The badge marks the new avatar as unseen; a visit to the customization has used it up.
    EXPECT_FALSE(Sees("Customize/Badge/Disc"));
    Back(2);

    // With everything up to 930 claimed, the list opens further along and level 30 gets no view.
    // Level 800, where the Gold league begins, is still in sight.
    Cheat().ClaimAllRoadReward(Tests::Id("Road.Trophies"));
    Open(RoomType::Rating);
    EXPECT_THAT(Level("30"), IsEmpty()) << "the list starts at the next reward";
    EXPECT_THAT(Texts(Level("800")), Contains("Gold league"));
    Pictures("rating_road");
    Click("RatingScreen/Tabs/Leagues");
    Wait(1);
    EXPECT_TRUE(IsIn("RatingScreen/Leagues/List/League[1]", "Passed"));
    EXPECT_THAT(Texts("RatingScreen/Leagues/List/League[2]"),
                IsSupersetOf({"You are here", "800+", "+26", "-14"}));
    Pictures("rating_leagues");
}

TEST_F(RoadsTest, ACardShowsTheLeagueOfARatingAndANameAsItIsWritten) {
    SceneObject& sheet =
        Make(R"({"Name": "Sheet", "Canvas": 800, "Children": [{"Template": "Gui/Player/Card"}]})");
    // The sheet is made by the test and not by a scene of the lobby, so it is handed to the
    // injection here, before its card is used.
    Client->Services().SetInjectSceneObject(sheet);
    auto& card = Find<PlayerCardView>("Sheet/Card");
    // 299 and 300 lie on both sides of a boundary. A rating of -1 is expected to end in the same
    // league as 9000, not in the lowest one.
    const std::pair<int, const char*> leagues[] = {
        {299, "Bronze league"}, {300, "Silver league"}, {9000, "Star league"}, {-1, "Star league"}};
    for (auto [rating, league] : leagues) {
        card.SetRating(rating);
        Frames();
        EXPECT_EQ(Text("Sheet/League"), league) << rating;
    }
    // Text that looks like markup has to stay visible letter by letter instead of turning the name
    // bold.
    card.SetName("<b>Bold");
    Frames();
    EXPECT_EQ(Text("Sheet/Card/Name"), "<b>Bold");
}

TEST_F(RoadsTest, LevelsAheadStayDarkHoweverOftenTheRoadIsScrolled) {
    Wait(1); // its sign comes where he has just agreed to the terms
    Open(RoomType::Rating);
    // Six notches ahead, seven back and six ahead again. The one extra notch back makes sure that
    // the start is reached, so views that showed reached levels come to show levels ahead.
    for (int notches : {-6, 7, -6}) {
        for (int i = 0; i < std::abs(notches); i++) {
            Scroll("RatingScreen/Road/List", notches > 0 ? 1 : -1);
            Wait(0.5);
        }
    }
    // The first view gives the colour that the others are held against. One that kept its
    // brightness from a reached level would differ from it.
    const Color dark = Find<Ui::Image>("Road/List/Level[0]/Sign").Top;
    int inSight = 1; // one of them has shown the start of the road
    for (; TryFind(fmt::format("Road/List/Level[{0}]", inSight)); inSight++)
        EXPECT_EQ(Find<Ui::Image>(fmt::format("Road/List/Level[{0}]/Sign", inSight)).Top, dark) << inSight;
    // Guards against passing with hardly anything compared: at least five views means four
    // comparisons.
    EXPECT_GE(inSight, 5);
}

TEST_F(RoadsTest, DeltaIntroducesEachGoalOnceAndTheGoalLeadsToItsRoad) {
    WaitForText("Got it");
    EXPECT_THAT(Texts("Goal"), IsSupersetOf({"Earn your first box", "0 / 40"}));
    EXPECT_TRUE(Sees("Goal/Tip/First"));
    Pictures("goal_tip");
    Click("Goal/Tip/First");
    WaitUntilGone("Goal/Tip");
    Restart();
    Wait(6);
    EXPECT_EQ(TryFind("Goal/Tip"), nullptr);

    // 60 is more than the goal of 40 needs, and the bar stops at 40 / 40. The surplus isn't lost:
    // the next goal starts with 60 - 40 = 20 of its 120.
    SetCounter("Counter.Experience", 60);
    EXPECT_EQ(Text("Goal/Plate/Bar"), "40 / 40");
    EXPECT_TRUE(Sees("Goal/Plate/Claim"));
    Click("Goal/Plate");
    WaitFor("ProfileScreen/Back");
    Wait(1);
    Click(Level("2") + "/Claim");
    TapThrough("RewardSequenceScreen");
    Wait(1);
    Back(2);
    WaitForText("A new goal");
    EXPECT_THAT(Texts("Goal"), IsSupersetOf({"Find the fourth hero", "20 / 120"}));

    WaitForText("Got it");
    // Leaves before the tip can count as read, so it has to come again on the return, this time
    // with its whole text at once. Three more seconds in sight are enough for it to stay away
    // afterwards.
    Open(RoomType::Rating);
    Back(1);
    WaitUntil([&] { return TryFind("Goal/Tip"); }, "the tip: nobody reads as fast as that");
    Wait(0.5);
    EXPECT_TRUE(SeesText("Got it")) << "all of it is there at once";
    Wait(3);
    Open(RoomType::Rating);
    Back(1);
    Wait(6);
    EXPECT_EQ(TryFind("Goal/Tip"), nullptr) << "he has read it, and gone on without a click";
}

TEST_F(RoadsTest, AfterAMatchTheGoalCountsItsPointsInAndTheDailyDropPays) {
    Wait(1);
    Hover("PlayInfo");
    Wait(0.5);
    EXPECT_THAT(Text("PlayInfo/Tip"),
                AllOf(HasSubstr("gifts in 11h 59m"), HasSubstr("300/300"), Not(HasSubstr("More"))));
    SetCounter("Counter.WinsToday", 1);   // so that a gift is due, however the match ends
    SetCounter("Counter.Experience", 39); // and the goal reached

    ShortenMatches(10);
    EnterMatch();
    LeaveResult();
    WaitUntil([&] { return TryFind("Goal/Plate"); }, "the lobby");
    // The account already has the new points while the plate still shows 39 / 40: the lobby first
    // shows the old number and counts up from there. The next checks have to run before that
    // happens.
    ASSERT_GT(Amount("Counter.Experience"), 39);
    EXPECT_EQ(Find<LocaleComponent>("Goal/Plate/Bar/Label").Value(), "39 / 40");
    EXPECT_FALSE(IsIn("Goal", "ReadyToClaim"));
    // The gift is paid some time after the lobby appears, so the amount before it is kept and the
    // wait looks for exactly forty more.
    int coins = Amount("Currency.Coins");
    WaitUntil([&] { return Amount("Currency.Coins") == coins + 40; }, "the gift");
    EXPECT_EQ(Text("Goal/Plate/Bar"), "40 / 40");
    EXPECT_TRUE(IsIn("Goal", "ReadyToClaim"));
    EXPECT_TRUE(Sees("Drops/Drop[0]/Check"));
    // The counter started at 1, so it stands at 2 after a win and at 1 otherwise, and the second
    // drop is judged by whichever it was.
    EXPECT_TRUE(IsIn("Drops/Drop[1]/Link", Amount("Counter.WinsToday") == 2 ? "Obtained" : "NotObtained"));

    WaitForLobby();
    Hover("PlayInfo");
    Wait(1);
    EXPECT_THAT(Text("PlayInfo/Tip"), ContainsRegex("2[0-9][0-9]/300.*More of them in 3h"));
    Pictures("lobby_after_match");

    // Three wins are counted beforehand, so the title must say that all is collected however this
    // second match ends.
    SetCounter("Counter.WinsToday", 3);
    Account().Commands().ClaimNextReward(Tests::Id("Road.DailyDrop"), false);
    EnterMatch();
    LeaveResult();
    TapThrough("RewardSequenceScreen");
    Wait(1);
    WaitForLobby();
    EXPECT_EQ(Text("Drops/Title"), "All yours today");

    // The tip is open while the day passes and is read without hovering again, so it has to
    // refresh in place.
    Hover("PlayInfo");
    PassTime(Day);
    EXPECT_THAT(Text("PlayInfo/Tip"), AllOf(HasSubstr("300/300"), Not(HasSubstr("More"))));
    EXPECT_EQ(TryFind("Drops/Drop[0]/Check"), nullptr);
    EXPECT_TRUE(IsIn("Drops/Drop[0]/Link", "NotObtained"));
    Click("Drops/Plate");
    WaitForText("the shelf is full again");
}

TEST_F(RoadsTest, ThePlayerHearsOfANewSeasonAlsoOfOneThatCameWhileHeWasAway) {
    Open(RoomType::Quest);
    // Here the season changes while the client runs. Further down it changes between Quit and
    // Restart, where moving the skipped seconds stands for the time away.
    PassTime(28 * Day);
    EXPECT_EQ(TryFind("AdviceDialog"), nullptr) << "not before he is back on his ship";
    Back(2);
    WaitForText("A new season begins");
    WaitUntilGone("AdviceDialog");

    Quit();
    SkippedSeconds += 28 * Day;
    Restart();
    WaitForText("A new season begins");
    Wait(0.5);
    Pictures("new_season");
    WaitUntilGone("AdviceDialog");
    Wait(3);
    EXPECT_EQ(TryFind("AdviceDialog"), nullptr) << "it is said once";
}

TEST_F(RoadsTest, WhatWasNotClaimedInTimeComesInABox) {
    // Nothing is claimed before the season ends, so all that these tokens and the pass had earned
    // must arrive in the box.
    SetCounter("Counter.PremiumPass", 1);
    SetCounter("Counter.SeasonTokens", 3900);
    Quit();
    SkippedSeconds += 28 * Day;
    Restart();
    WaitForText("A new season");
    Wait(1);
    Pictures("season_box");
    Back(0);
    WaitUntil([&] { return Sees("Summary/Cards"); }, "all that was in it");
    Wait(4);
    Pictures("season_box_summary");
    EXPECT_THAT(Text("Summary/Cards"), AllOf(HasSubstr("Fireworks"), HasSubstr("Crystals")));
    // Read while the summary still stands. The comparison at the end then shows that neither
    // closing it nor the box for the day's wins adds crystals.
    const int crystals = Amount("Currency.Crystals");
    TapThrough("RewardSequenceScreen");

    // One win is left uncollected when the day changes, which brings the second kind of box.
    SetCounter("Counter.WinsToday", 1);
    PassTime(Day);
    WaitForText("Gifts for your wins");
    Wait(1);
    Picture("day_box");
    TapThrough("RewardSequenceScreen");
    Wait(3);
    EXPECT_FALSE(Sees("RewardSequenceScreen")) << "it comes once";
    EXPECT_EQ(Amount("Currency.Crystals"), crystals);
}

} // namespace
