#include "meta/logic/logic_observer_creator.h"
#include "tests/log_lines.h"
#include "tests/meta/meta_test.h"

using namespace Quarvel;
using namespace Quarvel::Meta;
using namespace Tests;
using namespace testing;

namespace {

struct WatchedRules : MetaTest {
    static Design::Box<Design::FormulaRoot> Formula(std::string_view text, Design::RefreshedValue refresh) {
        return Design::FormulaRoot{Design::RuleFromText<Design::FormulaNode>(text, PackagedNames()),
                                   {{1, refresh}}};
    }

    MetaAccount& Player = Begin();
    LogicObserverCreator Logic{*Player.Client};
};

} // namespace

TEST_F(WatchedRules, AreEvaluatedOnlyWhenWhatTheyListChanges) {
    auto root = Formula("Wins + Matches", {.Type = RefreshType::Counter, .CounterId = {Id("Counter.Wins")}});
    Watched<double> sum = Logic.GetReactiveFormula(root);
    Player.Cheat().SetCounter(Id("Counter.Wins"), 1);
    Player.Cheat().SetCounter(Id("Counter.Matches"), 10);
    EXPECT_EQ(sum->Get(), 1);
    Player.Cheat().SetCounter(Id("Counter.Wins"), 2);
    EXPECT_EQ(sum->Get(), 12);

    Logic.Dispose();
    Player.Cheat().SetCounter(Id("Counter.Wins"), 3);
    EXPECT_EQ(sum->Get(), 12);
    EXPECT_FALSE(Logic.GetReactiveCondition({})->Get());
}

TEST_F(WatchedRules, FollowEntitiesPoolsAndRoadsOfThePackagedDesign) {
    const Design::StaticData& design = Player->Static();
    int skin = Id("CosmeticsItem.LynxSkinFestive");
    const auto& rules = design.CosmeticsStatic.CosmeticsSettings->SettingsMap.at(CosmeticsType::HeroSkin);
    auto context = ControllersContext::Of(EntityType::CosmeticsItem, skin);
    auto isUnlocked = Logic.GetReactiveCondition(rules.IsUnlockedCondition, context);
    auto isWorn = Logic.GetReactiveCondition(rules.IsEquippedCondition, context);
    auto claimed = Formula("Road(Rewards, Link, Career)",
                           {.Type = RefreshType::LastClaimedReward,
                            .Entity = Design::LinkEntity{EntityType::Road, Id("Road.Career")},
                            .LastClaimedRewardType = LastClaimedRewardType::Default});
    auto levels = Logic.GetReactiveFormula(claimed);

    Player.Cheat().SetCounter(Id("Counter.CareerStars"), 99);
    Player.Cheat().UnlockCosmeticsItemCheat(skin);
    EXPECT_TRUE(isUnlocked->Get());
    EXPECT_FALSE(isWorn->Get());
    Player.Do().EquipCosmeticsItem(skin);
    EXPECT_TRUE(isWorn->Get());
    Player.Do().ClaimNextReward(Id("Road.Career"), false);
    EXPECT_EQ(levels->Get(), 1);
}

TEST_F(WatchedRules, TakeOtherSourcesFromTheClient) {
    Engine::Property<int> window;
    Logic.AddObserver(RefreshType::Window,
                      [&](const auto&, auto recheck) { return window.Subscribe([=](int) { recheck(); }); });
    auto root = Formula("Time(Current)", {.Type = RefreshType::Window});
    auto time = Logic.GetReactiveFormula(root);
    Player.Now += 5;
    EXPECT_EQ(time->Get(), Player.Now - 5);
    window.Set(1);
    EXPECT_EQ(time->Get(), Player.Now);
}

TEST_F(WatchedRules, ReportAQuestThatIsNotThere) {
    LogLines lines;
    auto root = Formula("1", {.Type = RefreshType::Counter, .CounterType = CounterType::Entity});
    EXPECT_EQ(Logic.GetReactiveFormula(root, ControllersContext::Of(EntityType::Quest, 5, 2))->Get(), 1);
    EXPECT_THAT(lines.Texts, Contains(HasSubstr("No quest 5 for week 2 in weekly quests state")));
}
