// The rules in content/Design, as a player meets them over weeks.
#include <gmock/gmock.h>

#include "design_data/runtime/cosmetics_static_extension.h"
#include "tests/support/meta_account.h"

using namespace Quarvel;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using Tests::Id;

namespace {

// Seconds in a day. As an int, the largest jump used below, 3650 * 86400 = 315,360,000, stays well
// within range.
constexpr int Day = 86400;

// Plays the shipped design through the account's commands and cheats. A session is open before the
// test body begins, and the clock moves only when a test moves it.
struct DesignedGame : testing::Test {
    DesignedGame() { Account.Do().StartSession(); }
    // Runs after each test, so none may leave an error in the log or the two sides apart. These
    // have to be EXPECT checks: ASSERT returns from the function, which gtest does not support in
    // a destructor.
    ~DesignedGame() override {
        EXPECT_EQ(Account.Disagreement(), "");
        EXPECT_THAT(Account.Log.Errors, IsEmpty());
    }

    std::int64_t Counter(const std::string& name) const {
        return Account->Mechanics().GetValue(Id("Counter." + name));
    }
    // A session is started only at the end of the jump, so missed days and weeks are made up in
    // one go. Negative days set the clock back.
    void ComeBackAfter(int days) {
        Account.Now += days * Day;
        Account.Do().StartSession();
    }
    // Counts in the order of the weeks' keys, so the first number belongs to week 1. Weeks without
    // quests are listed with 0.
    std::vector<std::size_t> QuestsOfTheWeeks() const {
        std::vector<std::size_t> counts;
        for (int week : Quests.Weeks.OrderedKeys())
            counts.push_back(Quests.Weeks.At(week).QuestCollection.OrderedKeys().size());
        return counts;
    }
    // PlayerResults[0] is the account's own player. A failed ASSERT leaves only this helper, and
    // the test that called it goes on.
    void Play(bool isWon, int heroId, std::vector<MatchResultLog> logs = {}) {
        ResultData result = Account.NextResult(isWon);
        result.PlayerResults[0].UsedHeroes = {heroId};
        result.BattleLogs = std::move(logs);
        ASSERT_TRUE(Account.Apply(result));
    }

    Tests::MetaAccount Account; // begins on a Tuesday
    // Members are set up in the order of their declaration, so Account has to stay above the two
    // references that are taken from it. Quests points into the live state and holds only as long
    // as that object is not replaced.
    const Design::StaticData& Game = Account->Static();
    const Meta::QuestsState& Quests = *Account->State().QuestsState;
};

TEST_F(DesignedGame, EachDayHasThreeDifferentQuestsAndAllComeUp) {
    std::map<int, int> dealt;
    // The next day begins in the loop's own step, so the first round looks at the quests dealt by
    // the constructor's session.
    for (int day = 0; day < 60; day++, ComeBackAfter(1)) {
        std::set<int> tasks;
        std::set<QuestDifficulty> difficulties;
        for (int id : Quests.DailyCollection.OrderedKeys()) {
            tasks.insert(Game.QuestStatic.QuestCollection.at(id).TaskId);
            difficulties.insert(Game.QuestStatic.QuestCollection.at(id).Difficulty);
            dealt[id]++;
        }
        ASSERT_THAT(tasks, SizeIs(3));
        ASSERT_THAT(difficulties, SizeIs(3));
    }
    for (const auto& [id, quest] : Game.QuestStatic.QuestCollection) {
        if (quest.Type != QuestType::Daily) continue;
        // The comparison works both ways: an ordinary daily quest must come more than 3 times in
        // the 60 days, and one that needs a squad at most 3 times. For a quest that was not dealt,
        // dealt[id] gives 0.
        EXPECT_EQ(dealt[id] > 3, quest.TaskId != Id("Task.PlayInSquad"))
            << id << " came " << dealt[id] << " times";
    }
}

TEST_F(DesignedGame, MissedWeeksAreMadeUpAndASeasonStartsFromNothing) {
    EXPECT_THAT(QuestsOfTheWeeks(), ElementsAre(4, 0, 0, 0));
    ComeBackAfter(14);
    // Two weeks are skipped in one jump, and the weeks in between get their quests as well as the
    // current one.
    EXPECT_THAT(QuestsOfTheWeeks(), ElementsAre(4, 4, 4, 0));
    Account.Cheat().AddCurrency(Id("Currency.Crystals"), 170);
    Account.Do().BuyPremiumProduct(0);
    Account.Cheat().AddCounter(Id("Counter.SeasonTokens"), 130);

    // The account begins on a Tuesday, one day into the season. After 14 + 12 = 26 days it is on
    // the season's last day, still in week 4, and one more day completes the 28.
    ComeBackAfter(12);
    EXPECT_EQ(Account->Mechanics().CurrentWeek(), 4);
    EXPECT_EQ(Counter("Season"), 1);
    ComeBackAfter(1);
    EXPECT_EQ(Counter("Season"), 2);
    EXPECT_THAT(QuestsOfTheWeeks(), ElementsAre(4, 0, 0, 0));
    // Tokens and pass belong to one season. They are cleared only after the rewards they had
    // earned were paid, which the boxes below show.
    EXPECT_THAT((std::array{Counter("SeasonTokens"), Counter("PremiumPass")}), Each(0));
    EXPECT_EQ(Counter("BoxesOpened"), 2) << "the level that he had reached, and its premium reward";
}

TEST_F(DesignedGame, TheSeasonsFinaleIsAPurposeOnceItIsNearAndUntilThePassHasPaidIt) {
    int finale = Id("DeltaPurpose.SeasonFinale"), season = Id("Road.SeasonPass");
    // Fulfils a purpose by giving its road the points it asks for and claiming what that opens,
    // then tells which purpose follows. RoadLevel counts from 1 and Levels from 0, hence the - 1.
    auto complete = [&](int purposeId) {
        const Design::DeltaPurpose& purpose = Game.DeltaPurposesStatic.PurposesCollection.at(purposeId);
        const Design::Road& road = Game.RoadsStatic.RoadCollection.at(purpose.Road);
        Account.Cheat().SetCounter(road.CounterId, road.Levels.at(purpose.RoadLevel - 1).RequiredPoints);
        Account.Cheat().ClaimAllRoadReward(purpose.Road);
        return Counter("CurrentPurpose");
    };
    for (int tokens : {2599, 2600}) {
        Account.Cheat().SetCounter(Id("Counter.SeasonTokens"), tokens);
        // One check for both sides of the threshold: at 2599 tokens the next purpose must not be
        // the finale, and at 2600 it must be.
        EXPECT_EQ(complete(static_cast<int>(Counter("CurrentPurpose"))) == finale, tokens == 2600);
    }
    // Far enough to enter the next season, where the old finale must no longer be the purpose,
    // though there must still be one.
    ComeBackAfter(27);
    EXPECT_THAT(Counter("CurrentPurpose"), testing::AllOf(testing::Ne(finale), testing::Ne(0)));

    Account.Cheat().SetCounter(Id("Counter.SeasonTokens"), 3800);
    ASSERT_EQ(complete(static_cast<int>(Counter("CurrentPurpose"))), finale);
    Account.Cheat().AddCounter(Id("Counter.SeasonTokens"), 100);
    Account.Cheat().SetCounter(Id("Counter.PremiumPass"), 1);
    for (bool isPremium : {false, true}) {
        EXPECT_EQ(Counter("CurrentPurpose"), finale);
        // The claim happens in the condition and the loop ends at the first refusal, so the body
        // stays empty. The free track goes first: with it emptied and the premium track still
        // unpaid, the finale has to remain the purpose.
        while (Account.Cheat().ClaimNextRoadReward(season, isPremium)) {
        }
    }
    EXPECT_THAT(Counter("CurrentPurpose"), testing::AllOf(testing::Ne(finale), testing::Ne(0)));
}

TEST_F(DesignedGame, ASeasonGoesOnBeyondItsFinaleAndItsEndPaysWhatWasNotClaimed) {
    int season = Id("Road.SeasonPass"), levelsReached = 33;
    const std::vector<Design::RoadLevel>& levels = Game.RoadsStatic.RoadCollection.at(season).Levels;
    for (bool hasPass : {false, true}) {
        SCOPED_TRACE(hasPass);
        // Plays one season and returns how many boxes it opened. The tokens are 7 more than the
        // last level reached needs, so there is also an unfinished level, which must pay nothing
        // and not carry over.
        auto boxesOfASeason = [&](int claims) {
            std::int64_t before = Counter("BoxesOpened");
            Account.Cheat().SetCounter(Id("Counter.SeasonTokens"),
                                       levels.at(levelsReached - 1).RequiredPoints + 7);
            Account.Cheat().SetCounter(Id("Counter.PremiumPass"), hasPass);
            // With the pass there are two tracks, so 33 claims mean 66 rewards. Without it, track
            // <= hasPass lets only the free track through.
            for (int i = 0; i < claims; i++)
                for (int track = 0; track <= hasPass; track++)
                    EXPECT_TRUE(Account.Do().ClaimNextReward(season, track == 1)) << i;
            ComeBackAfter(28);
            EXPECT_EQ(Counter("SeasonTokens"), 0);
            return Counter("BoxesOpened") - before;
        };
        // Claiming each level by hand and claiming none must open the same number of boxes. Both
        // calls run through a full season of their own, so it does not matter which is evaluated
        // first.
        EXPECT_EQ(boxesOfASeason(levelsReached), boxesOfASeason(0));
    }
}

TEST_F(DesignedGame, NoNumberOfTokensKeepsTheNextSeasonFromBeginning) {
    // The largest int leaves no room for adding to it and lies far beyond the designed levels.
    // Paying out the season must still come to an end and let the new one start.
    Account.Cheat().SetCounter(Id("Counter.SeasonTokens"), std::numeric_limits<int>::max());
    Account.Cheat().SetCounter(Id("Counter.PremiumPass"), 1);
    Account.Now += 28 * Day;
    // Calls StartSession itself instead of ComeBackAfter, because here its result matters.
    EXPECT_TRUE(Account.Do().StartSession());
    EXPECT_EQ(Counter("Season"), 2);
    EXPECT_EQ(Counter("SeasonTokens"), 0);
}

// A lesson that breaks off is begun again.
TEST_F(DesignedGame, TheLessonsGiftIsGivenOnce) {
    int before = Account.Amount(Id("Currency.Coins"));
    // A repeated slide is accepted, so the lesson can go on, but the 25 coins are paid the first
    // time only.
    for (int i = 0; i < 3; i++)
        EXPECT_TRUE(Account.Do().ExecuteImpactTutorial(Id("TutorialSlide.AboardGift")));
    EXPECT_EQ(Account.Amount(Id("Currency.Coins")), before + 25);
}

TEST_F(DesignedGame, NoSkippedLevelAndNoBoxPaysForItself) {
    int season = Id("Road.SeasonPass"), crystals = Id("Currency.Crystals");
    Account.Cheat().AddCurrency(crystals, 100'000);
    Account.Cheat().SetCounter(Id("Counter.PremiumPass"), 1);
    for (int level = 0; level < 40; level++) {
        // Taken before the level is bought and compared after both of its rewards are claimed, so
        // crystals among the rewards are set against the price.
        int before = Account.Amount(crystals);
        Account.Do().UnlockCurrentLevel(season);
        for (bool isPremium : {false, true})
            EXPECT_TRUE(Account.Do().ClaimNextReward(season, isPremium)) << level;
        EXPECT_LT(Account.Amount(crystals), before) << level;
    }
    for (int productId : Game.ShopStatic.Categories.at(Id("ProductCategory.Boxes")).Products)
        for (int i = 0; i < 100; i++) {
            int before = Account.Amount(crystals);
            EXPECT_TRUE(Account.Do().BuyProduct(Id("ProductCategory.Boxes"), productId));
            EXPECT_LT(Account.Amount(crystals), before) << productId;
        }
}

TEST_F(DesignedGame, AClockThatRanAheadHoldsUpNothingOnceItIsRight) {
    for (int days : {10, 400, 3650}) {
        SCOPED_TRACE(days);
        ComeBackAfter(days);
        // The sessions held in the future have left their marks in the state. Setting the clock
        // back must not make the game wait until that future is reached again.
        ComeBackAfter(-days);
        // Read after the return, since the trip ahead may have counted days and seasons of its
        // own.
        std::int64_t played = Counter("DaysPlayed"), season = Counter("Season");
        ComeBackAfter(1);
        EXPECT_EQ(Counter("DaysPlayed"), played + 1);
        ComeBackAfter(6);
        EXPECT_THAT(QuestsOfTheWeeks(), ElementsAre(4, 4, 0, 0));
        // The steps 1 + 6 + 21 add up to 28 days, one full season, so each round of the loop
        // starts at the same place within a season.
        ComeBackAfter(21);
        EXPECT_EQ(Counter("Season"), season + 1);
        EXPECT_THAT(QuestsOfTheWeeks(), ElementsAre(4, 0, 0, 0));
    }
}

TEST_F(DesignedGame, AFinishedQuestPaysAsMuchToWhoComesTooLate) {
    // Finishes the quests of one kind on a new account, claims them or leaves them to expire, and
    // returns what the player owns afterwards.
    auto wealthAfter = [](QuestType type, bool isClaimed) {
        Tests::MetaAccount account;
        account.Do().StartSession();
        const Meta::QuestsState& quests = *account->State().QuestsState;
        // 1 for weekly and 0 for daily quests. It serves as a condition, as the id that the quest
        // commands take along, and as a factor in the expected count.
        int week = type == QuestType::Weekly;
        for (int id : (week ? quests.Weeks.At(1).QuestCollection : quests.DailyCollection).OrderedKeys()) {
            account.Cheat().CompleteQuest(id, week, 0, false);
            if (isClaimed) account.Do().CompleteTasks(id, week);
        }
        // The events so far are fetched and dropped, so that the count below is about those of the
        // new session.
        account->Mechanics().GetCurrentEvents();
        account.Now += week ? 28 * Day : Day;
        account.Do().StartSession();
        EXPECT_EQ(account.Disagreement(), "");
        EXPECT_EQ(std::ranges::count(account->Mechanics().GetCurrentEvents(), AnalyticEventType::QuestExpired,
                                     &AnalyticEvent::Type),
                  4 * week)
            << "the day's, which he left alone, and the one that needs the pass";
        std::map<int, std::int64_t> wealth;
        // Currencies and counters go into one map under their ids, so a single comparison covers
        // them and also notices a currency that one side lacks.
        for (int id : account->State().CurrenciesState->CurrencyCollection.OrderedKeys())
            wealth[id] = account.Amount(id);
        for (const char* counter : {"Counter.SeasonTokens", "Counter.QuestsDone"})
            wealth[Id(counter)] = account->Mechanics().GetValue(Id(counter));
        return wealth;
    };
    for (QuestType type : {QuestType::Daily, QuestType::Weekly}) {
        EXPECT_EQ(wealthAfter(type, false), wealthAfter(type, true));
        EXPECT_EQ(wealthAfter(type, true)[Id("Counter.QuestsDone")], 3) << "one of a week's needs the pass";
    }
}

TEST_F(DesignedGame, ARefreshThatIsNotDueChangesNothing) {
    int picks = Id("ProductCategory.DailyPicks"), gift = Id("Product.DailyGift");
    ASSERT_TRUE(Account.Do().BuyProduct(picks, gift));
    std::string before = Account.Document();
    // Bought today, the gift would be on offer again if one of these refreshes ran early, so the
    // unchanged document proves that none did.
    for (int id : Game.TimeStatic.TimeSettings->RefreshData)
        Account.Do().ExecuteTimeRefresh(id);
    EXPECT_EQ(Account.Document(), before);

    // Asks the category's own rule about the gift, with the product and its category as context,
    // as a purchase would have to satisfy it.
    auto isOffered = [&] {
        return Account->Mechanics().Check(Game.ShopStatic.Categories.at(picks).IsProductAvailable,
                                          ControllersContext::Of(EntityType::Product, gift, picks));
    };
    EXPECT_FALSE(isOffered());
    Account.Now += Day;
    Account.Do().ExecuteTimeRefresh(Id("TimeRefreshData.Day"));
    EXPECT_TRUE(isOffered());
}

TEST_F(DesignedGame, WhoSkipsTheLessonsPlaysElsewhereInEachMatch) {
    Account.Cheat().SkipCheatTutorial(0);
    int last = 0;
    for (int i = 0; i < 5; i++) {
        ResultData result = Account.NextResult(true);
        // exchange stores the new level and returns the one before it, so each match is compared
        // with its predecessor. The 0 at the start matches no level.
        EXPECT_NE(std::exchange(last, result.LevelId), result.LevelId) << i;
        Account.Apply(result);
    }
}

TEST_F(DesignedGame, EveryLevelAndModifierGetsItsShare) {
    ResultData first = Account.NextResult(true);
    EXPECT_EQ(first.LevelId, Id("Level.TutorialArena"));
    Account.Apply(first);
    for (const char* level : {"Level.MovingPointArena", "Level.GemArena"}) {
        ResultData easy = Account.NextResult(false);
        EXPECT_EQ(easy.LevelId, Id(level)) << "elsewhere than the lesson, with what it has taught";
        EXPECT_THAT(easy.ModifierType, testing::AnyOf(MatchModifierType::None, MatchModifierType::MedKits));
        Account.Apply(easy);
    }

    std::map<int, int> levels;
    std::set<MatchModifierType> modifiers;
    // The loop above ended with this level, so the first of the 200 matches is already held to the
    // rule against repeats.
    int last = Id("Level.GemArena");
    for (int i = 0; i < 200; i++) {
        ResultData result = Account.NextResult(i % 2);
        EXPECT_NE(std::exchange(last, result.LevelId), result.LevelId) << i;
        levels[result.LevelId]++;
        modifiers.insert(result.ModifierType);
        Account.Apply(result);
    }
    // With four levels an even share would be 50 of 200 matches. The bound of 35 leaves room for
    // chance but not for a level that is rarely chosen.
    EXPECT_THAT(levels, testing::AllOf(SizeIs(4), Each(testing::Pair(testing::_, testing::Ge(35)))));
    EXPECT_THAT(modifiers, SizeIs(7));
    EXPECT_FALSE(Account->Mechanics().IsLocalMatchmaking());
    Account.Cheat().SetCounter(Id("Counter.PlaysOffline"), 1);
    EXPECT_TRUE(Account->Mechanics().IsLocalMatchmaking());
}

TEST_F(DesignedGame, EachQuestCountsWhatItsTextSays) {
    constexpr int Me = 1, Ally = 2, Enemy = 3;
    const int kestrel = Id("Hero.Kestrel"), carbine = Id("Ability.Carbine"), talons = Id("Ability.Talons");
    // OwnerHeroId is Kestrel for every line, even those of the ally and the enemy, so a quest that
    // looked at the hero and not at the owner would count too much.
    auto line = [&](MatchLogType type, int ability, int owner, int target, int value) {
        return MatchResultLog{.LogType = type,
                              .AbilityIds = {ability},
                              .OwnerId = owner,
                              .OwnerHeroId = kestrel,
                              .TargetId = target,
                              .Value = value};
    };
    // Brings in the quests named below, since a normal day deals three daily quests and a week
    // four.
    Account.Cheat().GenerateAllQuests();
    for (const char* preset : {"HoldThePoint", "ChaseThePoint", "FlashPoint", "GemGrab"})
        for (bool isWon : {false, true}) {
            ResultData result = Account.NextResult(isWon);
            result.LevelPresetId = Id(std::string("LevelConfig.") + preset);
            auto& me = result.PlayerResults[0];
            me.Eliminations = 3;
            // Three heroes are listed so that the quest about playing a certain hero counts,
            // whichever of them it asks for.
            me.UsedHeroes = {kestrel, Id("Hero.Bulwark"), Id("Hero.Lynx")};
            result.MVPId = isWon ? me.PlayerId : "enemy";
            using enum MatchLogType;
            // Beside each line that counts stand others that must not: damage to an ally, damage
            // and gems of the enemy, and abilities used by the ally. Their values are large or
            // uneven, so a wrong one shows in the sum.
            result.BattleLogs = {
                line(Damage, carbine, Me, Enemy, 500),  line(Damage, carbine, Me, Ally, 40),
                line(Damage, carbine, Enemy, Me, 9000), line(ExecuteAbility, Id("Ability.Mortar"), Me, 0, 2),
                line(ExecuteAbility, talons, Me, 0, 1), line(ExecuteAbility, talons, Ally, 0, 60),
                line(GemCollect, 0, Me, 0, 6),          line(GemCollect, 0, Enemy, 0, 70)};
            ASSERT_TRUE(Account.Apply(result));
        }
    // Eight matches are played, four presets lost and won once each. Damage is 8 * 500 = 4000,
    // eliminations 8 * 3 = 24, gems 8 * 6 = 48, and abilities 8 * (2 + 1) = 24, of which the
    // talons alone make the 8 ultimates. EasyWin stays at 1 although four matches were won.
    const std::map<std::string, int> perQuest{
        {"WeeklyPlay", 8},         {"WeeklyPlayHero", 8},        {"WeeklyWin", 4},
        {"WeeklyBeTheBest", 4},    {"WeeklyWinCapturePoint", 2}, {"WeeklyWinFlashPoint", 1},
        {"WeeklyDamage", 4000},    {"WeeklyEliminate", 24},      {"WeeklyUseUltimates", 8},
        {"WeeklyCollectGems", 48}, {"HardUseAbilities", 24},     {"EasyWin", 1}};
    for (const auto& [name, progress] : perQuest) {
        int id = Id("Quest." + name);
        const auto& quests =
            name.starts_with("Weekly") ? Quests.Weeks.At(1).QuestCollection : Quests.DailyCollection;
        EXPECT_EQ(quests.At(id).CounterOrZero(Id("Counter.Progress")), progress) << name;
    }
}

TEST_F(DesignedGame, ACareerCountsItsOwnHeroAndItsSecondChapterWaitsForHisLevel) {
    int kestrel = Id("Hero.Kestrel"), first = Id("Quest.CareerPlay"), second = Id("Quest.CareerDamage");
    // Has the quest generated before reading it, so it tells what the hero would be offered now
    // and not what was offered last time.
    auto offered = [&] {
        Account.Do().GenerateCareerQuest(kestrel);
        return static_cast<int>(Quests.CurrentCareerQuests.At(kestrel).Id);
    };
    auto progress = [&](int quest) {
        return Account->Mechanics().Calculate(Game.TasksStatic.Settings->CurrentProgress,
                                              ControllersContext::Of(EntityType::Quest, quest, kestrel));
    };
    Account.Do().SetCareerQuestActive(kestrel, offered());
    for (int hero : {kestrel, Id("Hero.Lynx"), kestrel, kestrel, kestrel})
        Play(false, hero);
    // Four of the five matches were played with Kestrel, yet progress reads 3: it stops where the
    // quest can be completed.
    EXPECT_EQ(progress(first), 3);
    ASSERT_TRUE(Account.Do().CompleteTasks(first, kestrel));
    // The first chapter is done, but the hero's level is too low for the second, so the offer does
    // not move on until the upgrade below.
    EXPECT_EQ(offered(), first);

    Account.Cheat().UpgradeHeroToLevel(kestrel, 3);
    ASSERT_EQ(offered(), second);
    Account.Do().SetCareerQuestActive(kestrel, second);
    // LogType is left at its default, which counts as damage here. The hero is a parameter, so
    // that damage dealt with another hero can be shown not to count: 700 and not 750.
    auto damage = [](int hero, int value) {
        return MatchResultLog{.OwnerId = 1, .OwnerHeroId = hero, .TargetId = 3, .Value = value};
    };
    Play(true, kestrel, {damage(kestrel, 700), damage(Id("Hero.Lynx"), 50)});
    EXPECT_EQ(progress(second), 700);
    Play(true, kestrel, {damage(kestrel, 1000000)});
    ASSERT_TRUE(Account.Do().CompleteTasks(second, kestrel));
    // Called for its effect: when no further chapter follows, the finished one stays in place with
    // the state Complete.
    offered();
    EXPECT_EQ(Quests.CurrentCareerQuests.At(kestrel).State.Get(), QuestState::Complete);
    EXPECT_EQ(Counter("CareerStars"), 2);
}

// A daily quest is found under any additional id, which the client chooses.
TEST_F(DesignedGame, ADailyQuestCannotBeClaimedAsAChapterOfItsHero) {
    int quest = Id("Quest.NormalPlayHero");
    Account.Cheat().SetQuest(quest);
    // The quest picks its hero when it is dealt and keeps the choice in a counter, so the matches
    // below have to be played with that one.
    int hero = static_cast<int>(Quests.DailyCollection.At(quest).CounterOrZero(Id("Counter.QuestHero")));
    auto chapter = [&] {
        return Account->Mechanics().GetValue({EntityType::Hero, hero}, Id("Counter.Chapter"));
    };
    std::int64_t before = chapter();
    Play(true, hero);
    Play(true, hero);
    // For a career quest the second argument is the hero. Passing it with a daily quest still
    // completes the quest, but must bring neither a star nor a new chapter.
    ASSERT_TRUE(Account.Do().CompleteTasks(quest, hero));
    EXPECT_EQ(Counter("CareerStars"), 0);
    EXPECT_EQ(chapter(), before);
}

TEST_F(DesignedGame, DoublersThatAMatchUsesUpAreNoPurchase) {
    Account.Cheat().AddCurrency(Id("Currency.Doublers"), 1);
    Play(true, Id("Hero.Kestrel"));
    EXPECT_EQ(Account->State().CurrenciesState->CurrencyCollection.At(Id("Currency.Doublers")).Amount.Get(),
              0);
    // Using up a doubler lowers a currency just as buying does, so this makes sure that the match
    // is not counted as a purchase.
    EXPECT_EQ(Counter("Purchases"), 0);
}

TEST_F(DesignedGame, EachItemCanBeWornInPlaceOfTheDefault) {
    const Design::CosmeticsStatic& cosmetics = Game.CosmeticsStatic;
    const Meta::MetaQueries& rules = Account->Mechanics();
    for (const auto& [id, item] : cosmetics.Cosmetics) {
        const Design::CosmeticsTypeSettings& settings = CosmeticsStaticExtension::GetSettings(cosmetics, id);
        auto context = ControllersContext::Of(EntityType::CosmeticsItem, id);
        bool isDefault = item.Rarity == cosmetics.CosmeticsSettings->DefaultRarity;
        // Compared with isDefault, so both directions are checked: default items are unlocked and
        // worn from the start, and other items are neither.
        EXPECT_EQ(rules.Check(settings.IsUnlockedCondition, context), isDefault) << id;
        EXPECT_EQ(rules.Check(settings.IsEquippedCondition, context), isDefault) << id;
        Account.Cheat().UnlockCosmeticsItemCheat(id);
        Account.Do().EquipCosmeticsItem(id);
        EXPECT_TRUE(rules.Check(settings.IsEquippedCondition, context)) << id;
        // The formula must name this very item as the one worn, which fails if equipping it had
        // left the default in its place.
        EXPECT_EQ(rules.CalculateInt(settings.GetEquippedFormula, rules.GetCosmeticsContext(id)), id);
    }
}

} // namespace
