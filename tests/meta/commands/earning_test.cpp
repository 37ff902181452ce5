// Matches, quests, roads and purposes.
#include "meta/mechanics/leagues.h"
#include "meta/mechanics/match_analytics.h"
#include "tests/meta/meta_test.h"

using namespace Quarvel;
using namespace Quarvel::Meta;
using namespace Tests;
using namespace testing;

namespace {

// Tests in which an account earns something: each one begins an account, usually on adjusted
// design data, acts through its commands and then reads counters, amounts and events.
struct Earning : MetaTest {
    /// The season's road with levels at 0, 100 and 200 points, which pay 1, nothing and 4 doublers on each
    /// track.
    MetaAccount& BeginOnShortRoad() {
        return Begin([&](Design::StaticData& design) {
            Design::Road& road = design.RoadsStatic.RoadCollection.at(RoadId);
            // Called once for each track, so a level's free and premium rewards are equal but
            // separate descriptions.
            auto pays = [](int amount) {
                return Design::StoreCurrencyRewardDescription(Id("Currency.Doublers"), amount);
            };
            road.Levels = {{"", 0, pays(1), pays(1)}, {"", 100}, {"", 200, pays(4), pays(4)}};
            road.UnlockLevelPrice = Costs(10, "Currency.Crystals");
            // Raises a counter when the road is completed, which lets a test see that moment.
            road.OnCompleteImpact = Does("Wins += 1");
            design.CheatStatic.Settings->CheatImpact = Does("RefreshRoad(SeasonPass)");
            // The session's own impact and the timed refreshes are taken out, so they can't change
            // the amounts that the road tests count.
            design.StartSessionStatic.StartSessionSettings->StartSessionImpact.reset();
            design.TimeStatic.TimeSettings->RefreshData.clear();
        });
    }
    static int IntOf(const AnalyticEvent& event, AnalyticDynamicParamInt key) {
        // The parameters are a list of pairs. Turned into a map they can be looked up by key, and
        // at() throws if the event lacks the key.
        return std::map(event.Lists->ParamsInt.begin(), event.Lists->ParamsInt.end()).at(key);
    }

    const int RoadId = Id("Road.SeasonPass"), Tokens = Id("Counter.SeasonTokens");
};

} // namespace

TEST_F(Earning, AMatchPaysWithinItsLimitAndDoublersPayAgain) {
    int won = Id("MatchRewardType.TokensWon"), instead = Id("MatchRewardType.CoinsForTokens"),
        limit = Id("Limit.TokenStock");
    MetaAccount& account = Begin([&](Design::StaticData& design) {
        design.MatchResultStatic.DefaultRewardSettings->WinRewards = {won};
        // The win is worth 5 tokens but the limit leaves room for 3, so the reward is cut to 3.
        // Three doublers then pay the same amount again: 6 tokens in all, and 10 - 3 = 7 doublers
        // left.
        design.MatchResultStatic.RewardTypes.at(won).Logic->Value = 5;
        design.CountersStatic.LimitCollection.at(limit).MaxValue = 3;
    });
    SetAmount("Currency.Doublers", 10);
    EXPECT_THAT(account.Apply(account.NextResult(true))->Rewards,
                ElementsAre(MatchResult::Reward{won, 3, 3}));
    EXPECT_EQ(Counter("Counter.SeasonTokens"), 6);
    EXPECT_EQ(Amount("Currency.Doublers"), 7);
    // The match has been applied already, so there is no result left to apply.
    EXPECT_FALSE(account.Do().ApplyNetworkMatchResult(false));
    EXPECT_EQ(Failure(), "No last match result in state");

    // Uses far more than the limit of 3. What remains must count as nothing, not as a negative
    // amount, and the win pays its substitute instead of tokens.
    account.Cheat().UseLimit(limit, 50);
    EXPECT_EQ(account.Apply(account.NextResult(true)).value().Rewards.at(0).TypeId, instead)
        << "overdrawn is used up";
}

TEST_F(Earning, TheBattleLogAdvancesAQuestWhichIsThenClaimedOnce) {
    int quest = Id("Quest.NormalDamage");
    // Two matches of 120 damage are needed for 240, so the quest is half done after the first.
    MetaAccount& account = Begin(
        [&](Design::StaticData& design) { design.QuestStatic.QuestCollection.at(quest).MaxProgress = 240; });
    account.Cheat().GenerateAllQuests();
    ResultData result = account.NextResult(false);
    result.BattleLogs = {{.OwnerId = 1, .TargetId = 3, .Value = 120}};
    MatchResult outcome = account.Apply(result).value();
    EXPECT_EQ(outcome.MatchResultType, MatchResultType::Defeat);
    // The change names the quest, its old progress 0 and its new progress 120.
    EXPECT_THAT(outcome.CountersChanges,
                Contains(CounterValueChange{{EntityType::Quest, quest}, 0, Id("Counter.Progress"), 0, 120}));
    EXPECT_EQ(std::ranges::count(Events(AnalyticEventType::QuestProgressDiff),
                                 IndexEntity{EntityType::Quest, quest}, &AnalyticEvent::Entity),
              1);
    // A claim at 120 of 240 is refused and must not use up the quest, since it is claimed
    // successfully below.
    EXPECT_FALSE(account.Do().CompleteTasks(quest, 0));
    EXPECT_EQ(Failure(), "error update task. value = 120 maxValue = 240");

    account->ApplyLocalMatchResult(result);
    EXPECT_FALSE(account.Do().CompleteTasks(quest, 0)) << "the backend can't see the log of a local match";
    // This second counted match brings 120 + 120 = 240. The claim then pays once, and the next
    // finds no active quest.
    account.Apply(result);
    EXPECT_FALSE(account.Do().CompleteTasks(quest, 0).value().IsEmpty());
    EXPECT_FALSE(account.Do().CompleteTasks(quest, 0));
    EXPECT_THAT(Failure(), EndsWith("no active"));
}

TEST_F(Earning, ACareerQuestIsOfferedTakenAndNeverReopened) {
    MetaAccount& account = Begin();
    int lynx = Id("Hero.Lynx");
    // Generating only offers the quest. It has to be activated with its exact id before it can be
    // completed and claimed, and an id that is off by one is refused.
    account.Do().GenerateCareerQuest(lynx);
    // The quest is shared, not copied, so its id stays usable after the quest has been claimed.
    auto quest = account->State().QuestsState->CurrentCareerQuests.Share(lynx);
    EXPECT_EQ(quest->State.Get(), QuestState::Available);
    EXPECT_FALSE(account.Do().SetCareerQuestActive(lynx, quest->Id + 1));
    EXPECT_TRUE(account.Do().SetCareerQuestActive(lynx, quest->Id));
    account.Cheat().CompleteQuest(quest->Id, 0, lynx, false);
    EXPECT_TRUE(account.Do().CompleteTasks(quest->Id, lynx));
    EXPECT_GT(Amount("Currency.LynxCards"), 0);
    // Activating a claimed quest again must have no effect, or the cards could be collected twice.
    account.Do().SetCareerQuestActive(lynx, quest->Id);
    EXPECT_FALSE(account.Do().CompleteTasks(quest->Id, lynx));
    EXPECT_TRUE(account.Cheat().CheckQuestSpeakers(Id("CareerNode.Lynx1")));
    EXPECT_FALSE(account.Cheat().CheckQuestSpeakers(Id("CareerNode.Wisp1")));
}

TEST_F(Earning, MatchesRotateAndAreRemembered) {
    MetaAccount& account = Begin();
    std::set<int> presets;
    // Each match shifts the history by one bit, with the newest at the bottom: loss, loss, loss,
    // win, loss, win gives 000101, which is 5.
    for (bool isWon : {false, false, false, true, false, true}) {
        PlayerMatchStartParams played = account->Mechanics().GetMatchParamData();
        // Read before the match is applied, because applying it moves on to the next one. The
        // modifier has to differ between the two.
        presets.insert(played.PresetId);
        account.Apply(account.NextResult(isWon));
        EXPECT_NE(account->Mechanics().GetMatchParamData().ModifierId, played.ModifierId);
    }
    EXPECT_GE(presets.size(), 3u);
    EXPECT_EQ(account->State().MatchState->WinningHistoryBitmap.Get(), 5u);
    // The rate divides by the number asked for, not by the matches played: the last two hold one
    // win, 1 / 2 = 0.5, and for 40 the two wins among six matches give 2 / 40 = 0.05. Asking for
    // none gives 1 and avoids a division by zero.
    for (auto [count, rate] : {std::pair{0, 1.0}, {2, 0.5}, {40, 0.05}})
        EXPECT_EQ(account->Mechanics().LastMatchesWinRate(count), rate);
    EXPECT_EQ(Counter("Counter.MaxRating"), Counter("Counter.Rating"));

    // The configured modifier is taken over, but a level that doesn't fit the mode's preset is
    // replaced by one that does.
    account.Cheat().ConfigureNextMatch(Id("GameMode.GemGrab"), Id("Level.Arena"), Id("MatchModifier.Laser"));
    PlayerMatchStartParams next = account->Mechanics().GetMatchParamData();
    EXPECT_EQ(next.LevelId, Id("Level.GemArena")) << "the preset has no other";
    EXPECT_EQ(next.ModifierId, Id("MatchModifier.Laser"));
    EXPECT_EQ(next.ModeAndLevelPriority, 1000);
}

TEST_F(Earning, NoModeStaysAwayForLong) {
    MetaAccount& account = Begin();
    for (int i = 0; i < 3; i++)
        account.Apply(account.NextResult(true)); // the lesson, and what is to practise it
    for (int round = 0; round < 5; round++) {
        // A new set for each round, while the account's history runs on. All four presets must
        // therefore come up in every stretch of twelve matches, not just once in sixty.
        std::set<int> presets;
        for (int match = 0; match < 12; match++) {
            presets.insert(account->Mechanics().GetMatchParamData().PresetId);
            account.Apply(account.NextResult(false));
        }
        EXPECT_EQ(presets.size(), 4u) << "round " << round;
    }
}

TEST_F(Earning, AnalyticsHearOfMatchesAndNeverFailThem) {
    MetaAccount& account = Begin();
    ResultData result = account.NextResult(true);
    // Marking this player as a bot doesn't keep his hero out of the statistics: the 70 damage set
    // here is what the event below reports.
    result.PlayerResults[0].IsBot = true;
    result.PlayerResults[0].HeroResultData = {{.HeroId = Id("Hero.Lynx"),
                                               .AbilitiesDamage = {{Id("Ability.Frenzy"), 70}},
                                               .Perks = {Id("Perk.NineLives")}}};
    EXPECT_TRUE(account.Apply(result));
    AnalyticEvent stats = Events(AnalyticEventType::HeroStats).at(0);
    // The event has numbered places for abilities instead of ids, and Frenzy belongs in the third.
    EXPECT_EQ(IntOf(stats, AnalyticDynamicParamInt::Ability3Damage), 70);
    EXPECT_EQ(*std::map(stats.Lists->ParamsObject.begin(), stats.Lists->ParamsObject.end())
                   .at(AnalyticDynamicParamObject::PerkBuild)
                   .As<std::string>(),
              "B---");
    // A result without players gives the analytics nothing to describe. The match must still be
    // applied, only without its finish event.
    result.PlayerResults.clear();
    result.MatchId = "another";
    EXPECT_TRUE(account.Apply(result));
    EXPECT_THAT(Events(AnalyticEventType::MatchFinish), IsEmpty());

    // The first three have no team set and so share one, with ratings that aren't sorted: the
    // median of 10, 30 and 21 is 21, not the 30 in the middle of the list. Only the last player is
    // an enemy.
    StartData start{.Players = {{.PlayerId = "abc", .Rating = 10},
                                {.Rating = 30},
                                {.Rating = 21},
                                {.IsBot = true},
                                {.Team = Team::Team2}},
                    .LevelPresetId = result.LevelPresetId};
    AnalyticEvent event = MatchStartEvent(account->Static(), start, "abc");
    using enum AnalyticDynamicParamInt;
    EXPECT_THAT(event.Lists->ParamsInt, ElementsAre(Pair(BotsCount, 1), Pair(MedianTeamRating, 21),
                                                    Pair(AllyPlayers, 3), Pair(EnemyPlayers, 1)));
}

TEST_F(Earning, ARoadIsClaimedLevelByLevelAndCanBeBought) {
    MetaAccount& account = BeginOnShortRoad();
    // With 150 points the levels at 0 and 100 are reached. The first claim pays a doubler, the
    // second succeeds with nothing to pay, and the third stops at 200.
    account.Cheat().SetCounter(Tokens, 150);
    EXPECT_FALSE(account.Do().ClaimNextReward(RoadId, false).value().IsEmpty());
    EXPECT_TRUE(account.Do().ClaimNextReward(RoadId, false).value().IsEmpty());
    // Taken before the two refused claims and compared after them: a command that fails must leave
    // no trace in the account's state.
    std::string before = account.Document();
    EXPECT_FALSE(account.Do().ClaimNextReward(RoadId, false));
    EXPECT_THAT(account.Log.Errors, ElementsAre(HasSubstr("150 is not enough to claim reward for 200")));
    EXPECT_FALSE(account.Do().ClaimNextReward(RoadId, true));
    EXPECT_THAT(Failure(), StartsWith("Premium is not unlocked for"));
    EXPECT_EQ(account.Document(), before);

    SetAmount("Currency.Crystals", 20);
    // Unlocking adds the distance between the levels 100 and 200, not just the missing 50, so 150
    // becomes 250. It costs 10 of the 20 crystals.
    EXPECT_TRUE(account.Do().UnlockCurrentLevel(RoadId));
    EXPECT_EQ(Counter("Counter.SeasonTokens"), 250);
    // At 250 the last level is behind, so there is nothing to unlock and the remaining 10 crystals
    // must not be taken.
    EXPECT_FALSE(account.Do().UnlockCurrentLevel(RoadId));
    EXPECT_EQ(Amount("Currency.Crystals"), 10);
    // Claims the level at 200, the last one, which completes the road and raises the wins to 1.
    account.Do().ClaimNextReward(RoadId, false);
    EXPECT_EQ(Counter("Counter.Wins"), 1);

    SetAmount("Currency.Crystals", 999);
    // Buying premium pays nothing by itself. It opens a second track with unclaimed levels, so the
    // road no longer counts as completed.
    EXPECT_TRUE(account.Do().BuyPremiumProduct(0).value().IsEmpty());
    EXPECT_FALSE(account->Mechanics().IsRoadCompleted(RoadId));
}

TEST_F(Earning, ARoadPaysWhatIsDueBeforeItStartsAgain) {
    MetaAccount& account = BeginOnShortRoad();
    account.Cheat().SetCounter(Tokens, 200);
    // Set directly instead of buying, so that both tracks are due when the road is refreshed.
    account.Cheat().SetCounter(Id("Counter.PremiumPass"), 1);
    account->CommandsTech().ExecuteCheatImpact();
    // Each track owes 1 + 0 + 4 doublers, 10 together, although nothing was claimed by hand.
    EXPECT_EQ(Amount("Currency.Doublers"), 10);
    // What the refresh paid is gathered into one reward for the player to see. Taking it empties
    // the list, so it can't be shown twice.
    EXPECT_THAT(account->Mechanics().TakeUnclaimedRewards(),
                ElementsAre(RewardContainer{CurrencyRewardResult{Id("Currency.Doublers"), 10}}));
    EXPECT_THAT(account->Mechanics().TakeUnclaimedRewards(), IsEmpty());
    EXPECT_EQ(Compact(account->State().RoadsState->RoadCollection.At(RoadId)), "{}");
}

TEST_F(Earning, ARoadWhoseEndOpensItsLastLevelAgainPaysSoOftenAndThenStartsAgain) {
    MetaAccount& account = Begin([&](Design::StaticData& design) {
        Design::Road& road = design.RoadsStatic.RoadCollection.at(RoadId);
        road.Levels = {{"", 100},
                       {"", 200, Design::StoreCurrencyRewardDescription(Id("Currency.Doublers"), 1)}};
        // Completing the road puts it back to 100 points, which makes the level at 200 claimable
        // again. Claiming everything that is due would never end without a bound.
        road.OnCompleteImpact = Does("Road(SeasonPass, required_points: 100, is_premium: true)");
        design.CheatStatic.Settings->CheatImpact = Does("RefreshRoad(SeasonPass)");
    });
    account.Cheat().SetCounter(Tokens, 200);
    EXPECT_TRUE(account->CommandsTech().ExecuteCheatImpact());
    // Every repetition pays one doubler, so the amount tells how often the last level was claimed.
    // The test fixes a range and not the exact bound.
    EXPECT_THAT(Amount("Currency.Doublers"), AllOf(Gt(50), Lt(200)));
    EXPECT_EQ(Compact(account->State().RoadsState->RoadCollection.At(RoadId)), "{}");
}

TEST_F(Earning, APurposeWaitsForItsClaimAndThenTheNextFollows) {
    MetaAccount& account = Begin();
    int first = static_cast<int>(Counter("Counter.CurrentPurpose"));
    const Design::DeltaPurpose& purpose = account->Static().DeltaPurposesStatic.PurposesCollection.at(first);
    const Design::Road& road = account->Static().RoadsStatic.RoadCollection.at(purpose.Road);
    // The purpose counts road levels from 1 and the list from 0. The counter is set to exactly the
    // points which that level requires.
    account.Cheat().SetCounter(road.CounterId, road.Levels.at(purpose.RoadLevel - 1).RequiredPoints);
    account.Do().StartSession();
    // Having the points isn't enough: a new session leaves the purpose as it is, and only claiming
    // the road's reward moves it on.
    EXPECT_EQ(Counter("Counter.CurrentPurpose"), first);
    account.Cheat().ClaimAllRoadReward(purpose.Road);
    EXPECT_THAT(Counter("Counter.CurrentPurpose"), AllOf(Ne(first), Ne(0)));
    // Purposes are numbered from 0 in the event, so the first one finished reports index 0.
    EXPECT_EQ(IntOf(Events(AnalyticEventType::DeltaPurpose).at(0), AnalyticDynamicParamInt::Index), 0);
}

TEST(Leagues, FollowFromTheRating) {
    Design::LeaguesStatic leagues;
    // Leagues 1 and 3 need the same rating and 2 needs none, so neither the ids nor their order
    // follow the ratings.
    for (auto [id, rating] : {std::pair{1, 100}, {2, 0}, {3, 100}})
        leagues.LeagueCollection[id] = {.RequiredRating = rating, .Id = id};
    EXPECT_EQ(LeagueMechanic::FindLeagueByRating(leagues, 99).Id, 2);
    // Reaching the required rating exactly is enough, and of two leagues that need 100 the lower
    // id wins.
    EXPECT_EQ(LeagueMechanic::FindLeagueByRating(leagues, 100).Id, 1);
    EXPECT_EQ(LeagueMechanic::FindNextLeagueByRating(leagues, 0)->Id, 1);
    // The next league has to need more than the current rating. At 100 no such league is left and
    // the result is null.
    EXPECT_EQ(LeagueMechanic::FindNextLeagueByRating(leagues, 100), nullptr);
    // Below the lowest requirement there is no league at all; this is an error, unlike the missing
    // next league above.
    EXPECT_THROW(LeagueMechanic::FindLeagueByRating(leagues, -1), std::logic_error);
}
