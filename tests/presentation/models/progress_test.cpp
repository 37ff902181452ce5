// Quests, roads and purposes, and all models over weeks of play.
#include <fmt/ranges.h>

#include "presentation/models/road_view_model.h"
#include "tests/presentation/models/models_test.h"
#include "tests/support/simulated_player.h"

using namespace Quarvel;
using namespace Tests;
using namespace testing;

namespace {

constexpr int Day = 86'400;

// The fixture plays the windows of the road screen itself. It shows nothing but keeps the claims
// it is handed in Box and Dialog, so a test decides when to call them and how often. Skipping a
// level is bought at once, as if the player had agreed.
struct Progress : ModelsTest, IRoadWindows {
    const RoadEntityModel& EnterOnSeason(
        std::vector<int> points,
        Design::RewardDescription reward = Design::StoreCurrencyRewardDescription(Id("Currency.Coins"), 5)) {
        Enter([&](Design::StaticData& design) {
            // The season's levels are replaced by the given points before the account is made.
            // Free and premium side get the same reward.
            auto& levels = design.RoadsStatic.RoadCollection.at(Id("Road.SeasonPass")).Levels;
            levels.clear();
            for (int required : points)
                levels.push_back({"", required, reward, reward});
            // The levels these purposes named may be gone now, so they are pointed at level 2. The
            // points therefore need at least two entries.
            for (auto& [id, purpose] : design.DeltaPurposesStatic.PurposesCollection)
                if (purpose.Road == Id("Road.SeasonPass")) purpose.RoadLevel = 2;
        });
        return *Lobby->Roads.Get(RoadViewType::SeasonPass).Get();
    }
    void SetTokens(int points) { Account->Cheat().SetCounter(Id("Counter.SeasonTokens"), points); }
    // An index outside the road or an element that isn't a level throws, so a wrong index can't
    // pass unnoticed.
    static const RoadLevelModel& Level(const RoadEntityModel& road, int index) {
        return dynamic_cast<const RoadLevelModel&>(*road.RoadElements().at(index));
    }

    void ShowRoadInfo(const Engine::Observable<const RoadEntityModel*>&) override {}
    void ShowSkipLevel(const Design::Price&, std::function<void()> purchase) override { purchase(); }
    Engine::Signal<> ShowRewardSequence(int, ClaimBox claim) override {
        return Box = claim, Engine::Signal<>();
    }
    void ShowRewardDialog(ClaimOne claim) override { Dialog = claim; }

    ClaimBox Box;
    ClaimOne Dialog;
};

/// All that depends on the design's rules, as lines.
std::vector<std::string> Describe(LobbyModels& lobby) {
    std::vector<std::string> lines;
    // Turns each value into a double, so that numbers, flags and states can stand in one line of
    // text and two lobbies are compared line by line.
    auto add = [&](std::string_view what, const auto&... values) {
        lines.push_back(fmt::format("{0} {1}", what, std::vector{static_cast<double>(values)...}));
    };
    add("account", lobby.Player.AccountLevel.Get(), lobby.Quests.EndDailyTime.Get(),
        lobby.Quests.EndWeekTime.Get(), lobby.Ship.UnlockedRoomsCount.Get());
    std::vector<QuestPtr> quests = lobby.Quests.AllActiveQuests();
    // Puts the quests into a fixed order, so that two lobbies listing the same ones differently
    // still compare equal.
    std::ranges::sort(quests, {},
                      [](const QuestPtr& quest) { return std::pair(quest->AdditionalId, quest->Data->Id); });
    for (const QuestPtr& quest : quests)
        add("quest", quest->Data->Id, quest->State().Get(), quest->CurrentProgress().Get(),
            quest->MaxProgress, quest->Reward().GetRewardId());
    for (int id : lobby.Roads.AllRoads()) {
        const RoadEntityModel& road = lobby.Roads.Get(id);
        add("road", id, road.EndTime->Get(), road.PremiumUnlocked->Get(), road.StartIndex.Get(),
            road.IsCompleted.Get());
    }
    if (const DeltaPurposeModel* purpose = lobby.DeltaPurposes.CurrentPurpose.Get())
        add("purpose", purpose->Static.Id, lobby.DeltaPurposes.CurrentPurposeStatus().Get(),
            purpose->DeltaTipType.Get(), purpose->DisplayCurrent.Get());
    for (const ProductCategoryModel* category : lobby.Shop.GetAvailableCategories())
        for (const ProductModel* product : category->Products())
            add("product", product->Id, product->IsAvailable->Get(),
                product->Reward().Get().value().GetRewardId(), product->Price().Get().value().Amount,
                category->RefreshTime.Get().value_or(0));
    std::vector<int> contexts = lobby.Heroes.AllHeroIds();
    // Context 0 adds the profile's items, which belong to no hero.
    contexts.push_back(0);
    for (int context : contexts)
        for (const CosmeticsItemModel* item : lobby.Cosmetics.GetItems(context))
            add("item", item->Id, item->IsUnlocked->Get(), item->IsEquipped->Get(),
                lobby.Cosmetics.GetCategory(item->Type, context)->EquippedItem.Get() == item);
    return lines;
}

} // namespace

TEST_F(Progress, AQuestThatIsDrawnAgainStartsAnewAndCanBeClaimed) {
    MetaAccount& account = Enter();
    QuestsModel& quests = Lobby->Quests;
    QuestPtr old, again;
    // Goes on day by day until the quest completed the day before is drawn again, for 30 days at
    // most. The lookup after each day gives null if the quest isn't among the new ones.
    for (int day = 0; day < 30 && !again; day++) {
        old = quests.Get(quests.GetDailyTasks().at(0), QuestType::Daily, 0);
        account.Cheat().CompleteQuest(old->Data->Id, 0, 0, false);
        EXPECT_EQ(old->State().Get(), TaskClientState::ReadyToClaim);
        // With the old news cleared, a badge seen after the loop can only come from the new draw.
        Alerts.CreateView("Quest.Daily.0.new").Clear(true);
        Pass(Day);
        EXPECT_FALSE(HasBadge("Quest.Daily.0", old->Data->Id, "progress"));
        again = quests.Get(old->Data->Id, QuestType::Daily, 0);
    }
    // The quest has to be a new model. The old one was completed and would bring its state along.
    ASSERT_TRUE(again && again != old);
    int id = again->Data->Id;
    EXPECT_EQ(again->State().Get(), TaskClientState::Progress);
    EXPECT_EQ(again->CurrentProgress().Get(), 0);
    EXPECT_TRUE(HasBadge("Quest.Daily.0.new", id));

    account.Cheat().CompleteQuest(id, 0, 0, false);
    // A quest ready to be claimed stands first in the list, and once claimed it moves to the end.
    EXPECT_EQ(quests.GetDailyTasks().front(), id);
    EXPECT_TRUE(account.Do().CompleteTasks(id, 0));
    EXPECT_EQ(again->State().Get(), TaskClientState::Complete);
    EXPECT_EQ(quests.GetDailyTasks().back(), id);
    EXPECT_FALSE(again->HasAlert.Get());
}

TEST_F(Progress, QuestsThatEndWhileTheGameIsClosedLeaveNoBadges) {
    Meta::ClientMetaFacade& facade = *Enter().Client;
    // Without the updaters it is left to StartSession to begin the new day, as after a start of
    // the game.
    Time->IsUpdate = false;
    const auto& badges = Alerts.CreateView("Quest.Daily.0.new");
    for (int day = 0; day < 12; day++) {
        SCOPED_TRACE(day);
        // Three quests are new on each day; a badge left over from the day before would make the
        // number larger.
        EXPECT_EQ(badges.Data().Get().Value, 3);
        // Cleared on odd days only, so days on which the player saw the news and days on which he
        // didn't are both followed by a new session.
        if (day % 2) badges.Clear(true);
        // The models are gone while the day passes and return after the session has begun, so they
        // can't remove the badges of ended quests as it happens.
        Lobby.reset();
        Account->Now += Day;
        StartSession(facade, Alerts);
        Lobby.emplace(Alerts, facade, *Reactive, *Time);
    }
}

TEST_F(Progress, ASessionThatCantStartIsReported) {
    // The loop's body never changes SeasonWeek. It is skipped as long as the week isn't 7 and
    // never ends by itself when it is, so the counter switches the failure on: the first session
    // starts and the second doesn't.
    Enter([](Design::StaticData& design) {
        design.StartSessionStatic.StartSessionSettings->StartSessionImpact =
            Does("while SeasonWeek == 7 { Wins += 1 }");
    });
    StartSession(*Account->Client, Alerts);
    EXPECT_THAT(Lines.Take(), IsEmpty());
    Account->Cheat().SetCounter(Id("Counter.SeasonWeek"), 7);
    StartSession(*Account->Client, Alerts);
    EXPECT_THAT(Lines.Take(), Contains(HasSubstr("The session can't start")));
}

TEST_F(Progress, ADayThatFailsToBeginIsTriedAgainOnceAMinute) {
    Enter([](Design::StaticData& design) {
        design.TimeStatic.TimeRefreshData.at(Id("TimeRefreshData.Day")).RefreshImpacts = {
            Does("while SeasonWeek == 7 { Wins += 1 }")};
    });
    Account->Cheat().SetCounter(Id("Counter.SeasonWeek"), 7);
    std::size_t before = Account->Log.Exceptions.size();
    Pass(Day);
    // The first try comes with the new day and the second 60 s later. A third would be due after
    // 120 s, so 119 frames of one second see exactly two failures.
    for (int frame = 0; frame < 119; frame++)
        Pass(1);
    EXPECT_EQ(Account->Log.Exceptions.size(), before + 2);
}

TEST_F(Progress, APurposeThatGoesWithItsSeasonMakesRoomForTheNextAtOnce) {
    MetaAccount& account = Enter();
    // Sets up a purpose bound to the season, which ends within the 28 days below. Its start of
    // 2600 must not count against the next purpose, which shows 30 of 40 from the experience
    // alone.
    account.Cheat().SetCounter(Id("Counter.CurrentPurpose"), Id("DeltaPurpose.SeasonFinale"));
    account.Cheat().SetCounter(Id("Counter.PurposeStart"), 2600);
    account.Cheat().SetCounter(Id("Counter.Experience"), 30);
    Pass(28 * Day);
    // The counter is still 0, so the model already picks the next purpose before a session has
    // stored it.
    EXPECT_EQ(Counter("Counter.CurrentPurpose"), 0);
    const DeltaPurposeModel* next = Lobby->DeltaPurposes.CurrentPurpose.Get();
    ASSERT_TRUE(next);
    // Kept to be compared after the session has started: storing the purpose must not move the bar
    // the player has seen.
    std::pair shown(next->DisplayCurrent.Get(), next->DisplayRightBound.Get());
    EXPECT_EQ(shown, std::pair(30, 40));

    account.Do().StartSession();
    EXPECT_EQ(Counter("Counter.CurrentPurpose"), next->Static.Id);
    EXPECT_EQ(std::pair(next->DisplayCurrent.Get(), next->DisplayRightBound.Get()), shown);
}

TEST_F(Progress, ACareerQuestCountsInMatchesOnceTakenAndTheLastOneEndsTheCareer) {
    MetaAccount& account = Enter();
    QuestsModel& quests = Lobby->Quests;
    const int kestrel = Id("Hero.Kestrel");
    for (const char* chapter : {"Quest.CareerPlay", "Quest.CareerDamage"}) {
        SCOPED_TRACE(chapter);
        EXPECT_FALSE(quests.AreAllCareerQuestsCompleted(kestrel));
        QuestPtr quest = quests.GetCurrentOrNextCareerQuest(kestrel);
        ASSERT_TRUE(quest && quest->Data->Id == Id(chapter));
        // The quest is known but doesn't count in matches until it is made active, and then just
        // for its own hero. Once completed it drops out again, even before its reward is claimed.
        EXPECT_THAT(quests.GetActiveMatchQuestsByHero(kestrel), Not(Contains(quest)));
        account.Do().SetCareerQuestActive(kestrel, Id(chapter));
        EXPECT_THAT(quests.GetActiveMatchQuestsByHero(kestrel), Contains(quest));
        EXPECT_THAT(quests.GetActiveMatchQuestsByHero(Id("Hero.Lynx")), Not(Contains(quest)));

        account.Cheat().CompleteQuest(Id(chapter), 0, kestrel, false);
        EXPECT_THAT(quests.GetActiveMatchQuestsByHero(kestrel), Not(Contains(quest)));
        EXPECT_TRUE(account.Do().CompleteTasks(Id(chapter), kestrel));
        // The next chapter is set by an updater, so a frame has to run before the career is looked
        // at.
        Pass(0);
        EXPECT_FALSE(quests.GetCurrentOrNextCareerQuest(kestrel)) << "the next one waits for his level";
        // The highest level fulfils whatever level the next chapter asks for. In the second round
        // nothing is left to open, which ends the career.
        account.Cheat().UpgradeHeroToLevel(kestrel, Lobby->Heroes.Get(kestrel)->MaxLevel());
        Pass(0);
    }
    EXPECT_TRUE(quests.AreAllCareerQuestsCompleted(kestrel));
}

TEST_F(Progress, NothingIsRefreshedDuringAMatch) {
    MetaAccount& account = Enter();
    Time->IsUpdate = false;
    Pass(2 * Day);
    // The end of the day is already past and still unchanged, so the frame in between has
    // refreshed nothing.
    EXPECT_LT(Lobby->Quests.EndDailyTime.Get(), account.Now);
    Time->IsUpdate = true;
    Pass(0);
    // One frame is enough to catch up on both days: the new end lies ahead of the clock again.
    EXPECT_GT(Lobby->Quests.EndDailyTime.Get(), account.Now);
}

TEST_F(Progress, APremiumQuestWaitsForThePassAndTheScreenOpensWhereThereIsNews) {
    MetaAccount& account = Enter();
    QuestsModel& quests = Lobby->Quests;
    QuestPtr premium = quests.Get(quests.GetWeeklyTasks(1).back(), QuestType::Weekly, 1);
    EXPECT_EQ(premium->State().Get(), TaskClientState::Locked);
    EXPECT_THAT(quests.AllActiveQuests(), Not(Contains(premium)));
    // Without any news the screen opens on the daily quests. After the pass is bought, the premium
    // quests are the news and it opens on them.
    Alerts.CreateView(RoomType::Quest).Clear(true);
    EXPECT_THAT(quests.GetCollectionInfoToShow(), FieldsAre(QuestType::Daily, 0, false, false));

    SetAmount("Currency.Crystals", 100'000);
    account.Do().BuyPremiumProduct(0);
    EXPECT_EQ(premium->State().Get(), TaskClientState::Progress);
    EXPECT_THAT(quests.GetCollectionInfoToShow(), FieldsAre(QuestType::Weekly, 1, true, false));
}

TEST_F(Progress, RewardsAreClaimedInOrderAndPremiumOnesNeedThePass) {
    using enum RoadRewardState;
    const RoadEntityModel& road = EnterOnSeason({10, 20, 30});
    RoadViewModel view(RoadViewType::SeasonPass, Lobby->Roads, *Account->Client, *this);
    const RoadLevelModel &first = Level(road, 0), &second = Level(road, 1);
    SetTokens(25);
    EXPECT_EQ(first.Label, 1);
    EXPECT_THAT(road.Progress.Get(), FieldsAre(25, &second, &Level(road, 2), 3));
    // With 25 points the second level's 20 are reached, but its reward stays locked behind the
    // first. Opening it changes nothing, as the next check shows.
    EXPECT_EQ(second.Reward.CurrentState.Get(), NotReadyToClaim);
    view.OpenItem(false, second.Reward);
    EXPECT_EQ(road.NextToClaimReward().Get(), &first.Reward);
    view.OpenItem(false, first.Reward);
    EXPECT_EQ(first.Reward.CurrentState.Get(), Claimed);
    EXPECT_EQ(second.Reward.CurrentState.Get(), ReadyToClaim);
    // The road now starts at the second level, as nothing can be claimed on the first without the
    // pass.
    EXPECT_EQ(road.StartIndex.Get(), 1);

    EXPECT_EQ(first.PremiumReward.CurrentState.Get(), NotReadyToClaim);
    EXPECT_FALSE(HasBadge(RoomType::SeasonPass, road.Road.Id, 0));
    SetAmount("Currency.Crystals", 100'000);
    Account->Do().BuyPremiumProduct(0);
    EXPECT_EQ(first.PremiumReward.CurrentState.Get(), ReadyToClaim);
    EXPECT_TRUE(HasBadge(RoomType::SeasonPass, road.Road.Id, "0.premium"));
    // The pass makes the first level's premium reward claimable, so the start goes back to it.
    EXPECT_EQ(road.StartIndex.Get(), 0);

    EXPECT_TRUE(Level(road, 2).ShowSkipLevelButton.Get());
    // The third level needs 30 points and 5 are missing. The fixture agrees to the purchase at
    // once, which leaves none.
    view.ShowSkipLevelDialog(road.Road.Id);
    EXPECT_EQ(Level(road, 2).Reward.RemainingPoints.Get(), 0);
}

TEST_F(Progress, TheBarsMeetHalfWayAlsoBetweenEqualLevels) {
    const RoadEntityModel& road = EnterOnSeason({50, 100, 200, 200});
    struct Case {
        int Points;
        float Left, Right;
        bool Mark;
    };
    // The level at 100 owns the way from 75, half way from 50, to 150, half way to 200. At 90 its
    // left bar is (90 - 75) / 25 = 0.6, and at 125 its right one is (125 - 100) / 50 = 0.5. The
    // mark is shown from 75 on and has gone at 150, where the next level takes over.
    for (Case at : {Case{74, 0, 0, false},
                    {75, 0, 0, true},
                    {90, 0.6f, 0, true},
                    {125, 1, 0.5f, true},
                    {150, 1, 1, false}}) {
        SetTokens(at.Points);
        EXPECT_THAT(Level(road, 1).LeftProgressBarValue.Get(), Optional(FloatEq(at.Left))) << at.Points;
        EXPECT_THAT(Level(road, 1).RightProgressBarValue.Get(), Optional(FloatEq(at.Right))) << at.Points;
        EXPECT_EQ(Level(road, 1).ShowCurrentProgressMark.Get(), at.Mark) << at.Points;
    }
    // Both last levels need 200, so there is no distance to divide by. The left bar has to jump
    // from 0 to 1, and the last level has no right one.
    EXPECT_EQ(Level(road, 3).LeftProgressBarValue.Get(), 0);
    SetTokens(200);
    EXPECT_EQ(Level(road, 3).LeftProgressBarValue.Get(), 1);
    EXPECT_EQ(Level(road, 3).RightProgressBarValue.Get(), std::nullopt);
}

TEST_F(Progress, ADialogClaimsWhenItAsksAndShowsNothingForAFailedClaim) {
    const RoadEntityModel& road =
        EnterOnSeason({10, 20}, Design::StoreCurrencyRewardDescription(Id("Currency.LynxCards"), 5));
    SetTokens(10);
    // The view model is a temporary and gone after this statement, so the claim kept in Dialog
    // must work without it.
    RoadViewModel(RoadViewType::SeasonPass, Lobby->Roads, *Account->Client, *this)
        .OpenItem(false, Level(road, 0).Reward);
    // Hero cards open a dialog, and the reward stays unclaimed until the dialog calls what it was
    // given.
    EXPECT_EQ(Level(road, 0).Reward.CurrentState.Get(), RoadRewardState::ReadyToClaim);
    RewardContainer cards{CurrencyRewardResult{Id("Currency.LynxCards"), 5}};
    EXPECT_EQ(Dialog()->Containers, std::vector{cards});
    // A second call claims nothing, since the reward is already taken, and returns an empty
    // result.
    EXPECT_FALSE(Dialog());
}

TEST_F(Progress, TheDailyDropIsClaimedAfterEachWinUntilItIsEmpty) {
    MetaAccount& account = Enter();
    account.Cheat().SkipCheatTutorial(0); // its match does not count
    for (int wins = 1; wins <= 4; wins++) {
        // A new view model is made for each match and learns from the applied result that it was
        // won.
        DailyDropRoadViewModel drop(Lobby->Roads, *account.Client, *this,
                                    account.Apply(account.NextResult(true)));
        EXPECT_EQ(drop.MatchesData.Get().IsLastWon, true);
        // Showing the reward uses up the win, so the same match can't bring it twice.
        drop.TryShowReward(drop.MatchesData.Get());
        EXPECT_EQ(drop.MatchesData.Get().IsLastWon, std::nullopt);
        if (Box) {
            EXPECT_TRUE(Box());
            // Takes the claim out of Box for the next round and calls it once more, which has to
            // fail because the reward is already given.
            EXPECT_FALSE(std::exchange(Box, nullptr)());
        }
        EXPECT_EQ(drop.RoadModel.Get()->IsCompleted.Get(), wins >= 3);
    }
    // Four wins give three drops: the third completes the road, and the fourth finds nothing to
    // claim.
    EXPECT_EQ(std::ranges::count(Sent, AnalyticEventType::DailyDrop, &AnalyticEvent::Type), 3);
}

TEST_F(Progress, ARelativePurposeCountsFromTheLevelAtWhichItWasSet) {
    const RoadEntityModel& road = EnterOnSeason({100, 250, 500});
    ASSERT_EQ(road.Road.ScoreShowType, RoadScoreShowType::Relative);
    Design::DeltaPurpose design =
        Account->Static.Data().DeltaPurposesStatic.PurposesCollection.begin()->second;
    design.Road = road.Road.Id;
    design.RoadLevel = 2;
    DeltaPurposeModel purpose(Lobby->Helper, design, 0);
    SetTokens(180);
    // The bar runs from the last level reached at the start to the purpose's level at 250. A start
    // of 120 lies past 100, so 180 points show as 80 of 150. A start of 40 is below the first
    // level and counts from 0. A start of 600 is held at 250, which leaves a bar of no length and
    // -70.
    for (auto [start, left, current] : {std::tuple{120, 100, 80}, {40, 0, 180}, {600, 250, -70}}) {
        Account->Cheat().SetCounter(Id("Counter.PurposeStart"), start);
        EXPECT_EQ(purpose.DisplayRightBound.Get(), 250 - left);
        EXPECT_EQ(purpose.DisplayCurrent.Get(), current);
    }
    // The tokens already include the match. From 100 to 180 the whole reward lies below the goal
    // of 250.
    EXPECT_EQ(purpose.ClampMatchReward(80), 80);
    SetTokens(300);
    // From 220 to 300 only 30 of the 80 lead up to the goal; from 260 to 300 none of the 40 do.
    EXPECT_EQ(purpose.ClampMatchReward(80), 30);
    EXPECT_EQ(purpose.ClampMatchReward(40), 0);
}

// A rule whose refresh values miss something goes stale without a sound.
TEST_F(Progress, OverASeasonAndARejectedBatchTheModelsEqualFreshOnes) {
    MetaAccount& account = Enter();
    SimulatedPlayer player(account, 1);
    // Builds a second lobby over the same account, with alerts of its own, and compares both as
    // text. Lobby has followed each change since the start, while the fresh one reads the present
    // state, so a value that missed a change shows up as a differing line.
    auto isFresh = [&] {
        MemoryStorage device;
        AlertService alerts(device);
        LobbyModels fresh(alerts, *account.Client, *Reactive, *Time);
        EXPECT_THAT(Describe(*Lobby), ContainerEq(Describe(fresh)));
        // The expectation doesn't end the test from inside the lambda; the result lets the caller
        // stop at the first day that differs.
        return !HasFailure();
    };
    // Nine rounds of four days make 36 days, more than the 28 after which the season has changed
    // in the test above.
    for (int day = 0; day < 36; day += 4) {
        for (int match = 0; match < 5; match++)
            account.Apply(player.PlayMatch());
        ASSERT_TRUE(isFresh()) << "played on day " << day;
        player.Collect();
        player.Spend();
        // Lets the updaters see what was collected and spent before the models are compared.
        Pass(0);
        ASSERT_TRUE(isFresh()) << "collected on day " << day;
        Pass(4 * Day);
    }
    // Sends what was done so far, so that the rejection below can't reach back to it.
    account.Send();
    Pass(8 * Day);
    account.Apply(player.PlayMatch());
    account.Send();
    player.Collect();
    account.Cheat().AddCounter(Id("Counter.Experience"), 100'000);
    // Makes the batch fail that also holds the collected rewards and the added experience. The
    // models have already followed those changes and have to match the account again after the
    // rejection.
    account->Processor().Run("ChangeError", {});
    account.Send();
    EXPECT_EQ(account.Rejections, 1);
    EXPECT_TRUE(isFresh());
    // Equal models aren't enough: a lookup that failed on the way would have left one of these
    // lines in the log.
    EXPECT_THAT(Lines.Take(), Not(Contains(AnyOf(HasSubstr("No quest"), HasSubstr("No cosmetics"),
                                                 HasSubstr("doesn't exist"), HasSubstr("has no state")))));
}
