/*
 * Feeds made-up match results to the end-of-match views and checks what they show and in which
 * order. A plain test covers how a rating change is split at league borders. The screen test hands
 * a result over in Show, plays or skips it, compares the final texts, and goes on to the
 * statistics and the cards at the stands. The account must hold the state after the match
 * beforehand, because the screen counts up from values that lie before it.
 */
#include "client/gui/gui_service.h"
#include "client/services/content/content_service.h"
#include "client/view_components/input/tap_component.h"
#include "engine/time/frame_loop.h"
#include "presentation/match_end/end_match_view.h"
#include "presentation/match_end/result/match_result_dialog.h"
#include "presentation/match_end/result/match_result_screen.h"
#include "presentation/models/lobby_models.h"
#include "tests/app/lobby/in_lobby.h"

using namespace Engine;
using namespace Quarvel;
using Tests::Id;

namespace {

TEST(RatingChangesTest, TheWayIsCutWhereTheLeagueChanges) {
    struct Case {
        int Now, Gained;
        const char* Way; // from, to, and the thresholds of the league and of the next
    };
    // Now is the rating after the match, so the way starts at Now - Gained: 820 with 30 gained
    // runs from 790 to 800 in one league and on to 820 in the next. Landing exactly on a border
    // adds an empty part, 300>300, for the new league. A jump over a whole league still gives two
    // parts, 100>800 and 800>900. Where no next league exists, the text has 0.
    const Case table[] = {{120, 0, "120>120 0/300; "},
                          {150, 30, "120>150 0/300; "},
                          {820, 30, "790>800 300/800; 800>820 800/1500; "},
                          {300, 30, "270>300 0/300; 300>300 300/800; "},
                          {295, -10, "305>300 300/800; 300>295 0/300; "},
                          {900, 800, "100>800 0/300; 800>900 800/1500; "},
                          {2622, 22, "2600>2622 2500/0; "}};
    for (const Case& one : table) {
        std::string way;
        for (const auto& part :
             RatingViewModel(Tests::PackagedStatic().LeaguesStatic, one.Now, {{0, one.Gained}}).RatingChanges)
            way += fmt::format("{0}>{1} {2}/{3}; ", part.From, part.To, part.CurrentLeague->RequiredRating,
                               part.NextLeague ? part.NextLeague->RequiredRating : 0);
        EXPECT_EQ(way, one.Way);
    }
    // 10 after a gain of 30 would mean a start at -20, which is refused.
    EXPECT_THROW(RatingViewModel(Tests::PackagedStatic().LeaguesStatic, 10, {{0, 30}}), std::logic_error);
}

class MatchResultTest : public InLobby {
protected:
    static MatchResult::Reward Reward(const std::string& type, int value, int doublers = 0) {
        return {Id("MatchRewardType." + type), value, doublers};
    }
    // Shares are cut to whole steps, so half of 5 is 2. A share above 1 means progress past the
    // goal.
    CounterValueChange Moved(const QuestModel& quest, double fromShare, double toShare) const {
        return {{EntityType::Quest, quest.QuestStatic.Id},
                quest.AdditionalId,
                Account().Mechanics().GetCounterId(CounterLabelType::QuestVisualProgress),
                std::int64_t(quest.MaxProgress * fromShare),
                std::int64_t(quest.MaxProgress * toShare)};
    }

    /// He is in the second team, with Fenn as his squad.
    void Show(bool isWon, MatchResult earned, bool isFirstTime = false) {
        MoveTo({1, 1}); // a match lies between two results: he has clicked elsewhere
        Wait(1);
        const std::string& me = Account().State().TechnicalState.Id;
        int avatar = Id("CosmeticsItem.AvatarRoyal");
        ResultData result{
            .WinnerTeam = isWon ? Team::Team2 : Team::Team1,
            .GameModeType = GameModeType::GemGrab,
            .Team1Score = 7,
            .Team2Score = 12,
            .MVPId = "fenn",
            .PlayerResults = {
                {.PlayerId = "ivy",
                 .Team = Team::Team1,
                 .Name = "<b>Ivy</b>",
                 .AvatarId = avatar,
                 .Eliminations = 4},
                {.PlayerId = me,
                 .Team = Team::Team2,
                 .AvatarId = avatar,
                 .Eliminations = 14,
                 .Assists = 5,
                 .Deaths = 3,
                 .HeroResultData = {{.HeroId = 3101, .FinalHits = 7}, {.HeroId = 3102, .FinalHits = 2}},
                 .SquadId = "s"},
                {.PlayerId = "fenn",
                 .Team = Team::Team2,
                 .Name = "Fennimore the Third",
                 .AvatarId = avatar,
                 .SquadId = "s"},
                {.PlayerId = "bot", .Team = Team::Team2, .IsBot = true, .Name = "Brix", .AvatarId = avatar}}};
        auto container = std::make_shared<ResultContainer>(
            ResultContainer{result, std::make_shared<MatchResult>(std::move(earned)), me});
        Get<GuiService>().Get<MatchResultScreenModel>().Show([&](MatchResultScreenModel& model) {
            model.Init(container, []() -> Task<> { co_await MainLoop().After(0.5); });
            // Without the line-up there is no Continue key to wait for, so Show returns at once
            // and the test can catch the first count.
            model.SkipTeamsShowing = isFirstTime;
        });
        if (!isFirstTime) WaitFor("ResultScreen/Continue");
    }
    // The extra click falls on the spot where the leave key was. It must not get through to the
    // play key, or the search for a match would start.
    void Leave() {
        WaitFor("ResultScreen/Leave");
        Click("ResultScreen/Leave");
        WaitUntilGone("ResultScreen");
        Hit(KeyCode::MouseLeft); // Play lies there by now
        Wait(0.5);
        EXPECT_FALSE(SeesText("Finding rivals"));
    }
};

TEST_F(MatchResultTest, TheBlocksPlayInTurnOrAreSkippedAndEachMatchShowsOnlyItsOwn) {
    UnlockAll();
    // 820 is the rating after the win, so the screen has to start from 820 - 30 = 790. Likewise
    // 170 doublers are what is left of 195 after 20 + 5 were used.
    Cheat().SetCounter(Id("Counter.Rating"), 820);
    SetAmount("Currency.Doublers", 170);
    std::vector<QuestPtr> quests = Get<QuestsModel>().AllActiveQuests();
    // With a goal of 1, a half would be cut to 0 and nothing would move.
    std::erase_if(quests, [](const QuestPtr& quest) { return quest->MaxProgress < 2 || quest->IsSquad(); });
    ASSERT_GE(quests.size(), 4u);
    // quests[1] appears twice; its steps join into one from 0 to past the goal, which makes it the
    // one that has gained most. quests[3] was full before the match and must not appear, so three
    // quests remain.
    MatchResult win{.Rewards = {Reward("RatingWon", 30), Reward("TokensWon", 20, 20),
                                Reward("ExperienceWon", 30), Reward("TokensOfTheBest", 5, 5),
                                Reward("ExperienceOfTheBest", 10), Reward("CoinsWon", 25)},
                    .CountersChanges = {Moved(*quests[0], 0, 0.5), Moved(*quests[1], 0, 0.5),
                                        Moved(*quests[2], 0.5, 0.7), Moved(*quests[1], 0.5, 2),
                                        Moved(*quests[3], 1, 2)}};
    // Shared by the played, the skipped and the first-time runs, which must end alike. The 50
    // tokens are 20 + 5 and 25 from doublers, the 40 experience 30 + 10.
    auto expectFinalValues = [&] {
        EXPECT_EQ(Text("Rating/Content"), "Gold league Sapphire league 820 / 1\u00A0500 Victory +30");
        EXPECT_EQ(Text("Tokens/Content"), "+50 Season tokens Victory +20 Best player +5 Token doublers +25");
        EXPECT_EQ(Text("Doublers/Label"), "170");
        EXPECT_EQ(Text("ResultScreen/Others"), "+25 Coins +40 Experience");
        EXPECT_TRUE(Sees("Quests/Quest[2]/Done"))
            << "the one that has gained most is on top, and was made last";
        EXPECT_FALSE(TryFind("Quests/Quest[3]")) << "one was full before";
        EXPECT_GT(BoxOf("Quests/Quest[2]").Min.y, BoxOf("Quests/Quest[1]").Min.y);
    };

    Show(true, win);
    Wait(1);
    EXPECT_TRUE(SeesText("Victory"));
    EXPECT_TRUE(Find<InputTapComponent>("ResultScreen/Continue").Interactable());
    Click("ResultScreen/Continue");
    EXPECT_FALSE(Find<InputTapComponent>("ResultScreen/Continue").Interactable()) << "it has been heard";
    WaitUntil([&] { return Sees("Others/Other"); }, "the coins");
    EXPECT_LT(BoxOf("ResultScreen/Outcome").Max.x, BoxOf("Others/Other").Min.x) << "it has made room";
    // The waits follow the order of the blocks: rating up to the border, rating in the new league,
    // doublers before they are used, quests. The tokens must still be hidden while the rating
    // counts.
    WaitForText("790 / 800");
    EXPECT_FALSE(Sees("Season/Tokens"));
    WaitForText("800 / 1\u00A0500");
    WaitForText("195");
    WaitUntil([&] { return Sees("ResultScreen/Quests"); }, "the quests");
    EXPECT_TRUE(Sees("Quests/Quest[2]")) << "it doesn't come empty";
    WaitFor("ResultScreen/Leave");
    Wait(1.5);
    expectFinalValues();
    Pictures("result_blocks");
    Leave();

    // The back key takes the same way, and leaves out nothing either.
    for (bool isByKey : {false, true}) {
        auto press = [&](const char* key) { isByKey ? Hit(KeyCode::Escape) : Click(key); };
        Show(true, win);
        press("ResultScreen/Continue");
        // 792 lies between 790 and 800, so the skip comes in the middle of the first count.
        WaitForText("792 / 800");
        press("ResultScreen/Skip");
        for (double pause : {0.2, 0.6}) {
            Wait(pause);
            if (!isByKey) Hit(KeyCode::MouseLeft); // the key that leaves lies there by now
        }
        Wait(1);
        expectFinalValues();
        press("ResultScreen/Leave");
        WaitUntilGone("ResultScreen");
    }

    // A first-timer has no line-up, and so no key that could start his rewards again.
    Show(true, win, true);
    WaitForText("790 / 800");
    EXPECT_FALSE(TryFind("ResultScreen/Continue"));
    WaitFor("ResultScreen/Leave");
    Wait(1.5);
    expectFinalValues();
    Leave();

    // A loss with more quests than a page holds: the second page plays when it is turned to.
    Cheat().SetCounter(Id("Counter.Rating"), 295);
    // From 305 the loss of 10 leads down across the border at 300, so the league shown at the end
    // is Bronze.
    MatchResult loss{.Rewards = {Reward("RatingLost", -10), Reward("ExperienceLost", 20)}};
    for (int i = 0; i < 4; i++)
        loss.CountersChanges.push_back(Moved(*quests[i], 0, 0.5));
    Show(false, loss);
    Click("ResultScreen/Continue");
    WaitFor("ResultScreen/Leave");
    Wait(1);
    EXPECT_EQ(Text("Rating/Content"), "Bronze league Silver league 295 / 300 No victory -10");
    EXPECT_TRUE(SeesText("No tokens"));
    EXPECT_FALSE(Sees("Doublers"));
    EXPECT_TRUE(Sees("Quests/Quest[0]"));
    Picture("result_defeat");
    Click("Quests/Keys/Next");
    Wait(1);
    EXPECT_TRUE(Sees("Quests/Quest[3]"));
    EXPECT_FALSE(Sees("Quests/Quest[0]"));

    Click("ResultScreen/Statistics");
    WaitFor("MatchResultDialog/Allies/Player[1]/Invite");
    Wait(0.5);
    // His own team's score comes first, though his team is the second in the result.
    EXPECT_EQ(Text("MatchResultDialog/Score"), "12 7");
    // 9 is the sum of the final hits of both heroes, 7 + 2; then come eliminations, assists and
    // deaths.
    EXPECT_TRUE(Text("Allies/Player[0]").ends_with("9 14 5 3"));
    // Markup in a player's name must be shown as it was typed.
    EXPECT_EQ(Text("Enemies/Player/Name"), "<b>Ivy</b>");
    EXPECT_TRUE(Sees("Allies/Player[1]/Mvp") && Sees("Allies/Links/1/Down") && Sees("Allies/Links/2/Up"));
    EXPECT_FALSE(TryFind("Allies/Player[0]/Invite") || TryFind("Allies/Player[2]/Invite") ||
                 TryFind("Allies/Links/3/Dot"));
    Pictures("result_statistics");
    Click("Allies/Player[1]/Invite");
    EXPECT_TRUE(Sees("Allies/Player[1]/Sent"));
    EXPECT_TRUE(Account().State().FriendsState->SentInviteCollection.Contains("fenn"));
    Hit(KeyCode::Escape);
    Leave();

    // At the stands, only a stranger's card offers friendship.
    SceneObject& stands = Make(R"({"Name": "Stands", "Canvas": {"SortingOrder": 250}})");
    const std::string me = Account().State().TechnicalState.Id;
    // Ivy comes last because her card has to stay for the click on Add. The others are hidden
    // after their check, so that the paths under Stands lead to the next card.
    for (const std::string& id : {me, std::string("fenn"), std::string("bot"), std::string("ivy")}) {
        SceneObject& card =
            Get<ContentService>().Instantiate(*Assets::Load<SceneObject>("Gui/MatchEnd/NameLabel"), &stands);
        card.Find<EndMatchViewComponent>()->SetData({.PlayerId = id, .IsBot = id == "bot", .Name = id},
                                                    id != "ivy", id == "ivy");
        Frames(2);
        EXPECT_EQ(Sees("Stands/Mvp"), id == "ivy") << id;
        EXPECT_EQ(Sees("Stands/Keys"), id == "ivy") << id;
        if (id != "ivy") card.SetActive(false);
    }
    Picture("result_card");
    Click("Stands/Add");
    EXPECT_TRUE(Account().State().FriendsState->SentInviteCollection.Contains("ivy"));
}

} // namespace
