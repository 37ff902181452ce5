/*
 * Checks that values computed from design rules keep up with the state of a player.
 * LogicObserverCreator turns a rule and its context into a watched value, which is evaluated again
 * when a source listed in the rule's refresh data changes, not when just any input of the formula
 * does. The first tests follow single rules through chosen commands. The last one watches many
 * rules of the packaged design at once, while a simulated player acts, and compares each shown
 * value with a fresh evaluation after every step.
 */
#include "design_data/runtime/cosmetics_static_extension.h"
#include "engine/json/json.h"
#include "foundation/logging/handler_settings.h"
#include "meta/logic/logic_observer_creator.h"
#include "tests/log_lines.h"
#include "tests/meta/meta_test.h"
#include "tests/support/simulated_player.h"

using namespace Quarvel;
using namespace Quarvel::Meta;
using namespace Tests;
using namespace testing;

namespace {

struct WatchedRules : MetaTest {
    // Builds a rule from its text with a single refresh entry, so a test decides by itself what
    // has the formula evaluated again.
    static Design::Box<Design::FormulaRoot> Formula(std::string_view text, Design::RefreshedValue refresh) {
        return Design::FormulaRoot{Design::RuleFromText<Design::FormulaNode>(text, PackagedNames()),
                                   {{1, refresh}}};
    }

    // Player comes first because Logic is built on its client.
    MetaAccount& Player = Begin();
    LogicObserverCreator Logic{*Player.Client};
};

/// What the lobby watches of the packaged design.
class WatchedDesign {
public:
    // Each Watch creates the watched value and a check that evaluates the same rule afresh. The
    // last number of a context tells apart entities with the same id: a product is watched once
    // for each category that lists it, with the category as that number.
    explicit WatchedDesign(MetaAccount& account) : _account(account), _logic(*account.Client) {
        using enum EntityType;
        auto of = ControllersContext::Of;
        const Design::StaticData& design = account->Static();
        Watch(design.PlayerStatic.Settings->AreFriendsAvailable);
        Watch(design.PlayerStatic.Settings->GetAccountLevel);
        Watch(design.PlayerStatic.Settings->RefreshSeasonTime);
        Watch(design.MatchStatic.Match->RefreshDailyTime);
        Watch(design.TasksStatic.Settings->RefreshDailyTime);
        Watch(design.TasksStatic.Settings->RefreshWeekTime);
        Watch(design.TutorialStatic.Settings->CanNewCareerBeShown);
        for (const auto& [id, refresh] : design.TimeStatic.TimeRefreshData) {
            Watch(refresh.RefreshCondition);
            Watch(refresh.TimeFormula, of(TimeRefreshData, id, 0));
        }
        for (const auto& [id, category] : design.ShopStatic.Categories) {
            Watch(category.RefreshTime, of(ProductCategory, id, 0));
            Watch(category.IsCategoryAvailable, of(ProductCategory, id, 0));
            for (int product : category.Products)
                Watch(category.IsProductAvailable, of(Product, product, id));
        }
        for (const auto& [id, node] : design.QuestStatic.CareerCollection) {
            Watch(node.IsAvailable, of(CareerNode, id, 0));
            Watch(design.QuestStatic.Settings->CheckDialogSpeakers, of(CareerNode, id, 0));
        }
        for (const auto& [id, item] : design.CosmeticsStatic.Cosmetics) {
            const auto& settings = CosmeticsStaticExtension::GetSettings(design.CosmeticsStatic, id);
            Watch(settings.IsUnlockedCondition, of(CosmeticsItem, id, 0));
            Watch(settings.IsEquippedCondition, of(CosmeticsItem, id, 0));
            Watch(settings.GetEquippedFormula, account->Mechanics().GetCosmeticsContext(id));
        }
        for (const auto& [id, room] : design.ShipStatic.RoomCollection)
            Watch(design.ShipStatic.Settings->RoomLocked, of(ShipRoom, id, 0));
        for (const auto& [id, road] : design.RoadsStatic.RoadCollection) {
            Watch(road.Available);
            Watch(road.PremiumUnlocked);
        }
        const Design::DeltaPurposesSettings& purposes = *design.DeltaPurposesStatic.Settings;
        Watch(purposes.IsMechanicAvailable);
        Watch(purposes.GetCurrentPurpose);
        for (const auto& [id, purpose] : design.DeltaPurposesStatic.PurposesCollection) {
            Watch(purposes.GetTipType, of(DeltaPurpose, id, 0));
            // Several roads may have a status rule, but a purpose is watched only with those of
            // its own road.
            for (const auto& road : purposes.RefreshCurrentPurposeDataList)
                if (road.Road == purpose.Road) Watch(road.GetStatus, of(DeltaPurpose, id, 0));
        }
        // Covers the quests that exist at this moment. Quests that arrive later are not watched
        // until a new WatchedDesign is built.
        ForEachQuest([&](const QuestPtr& quest, int additionalId) {
            auto context = of(Quest, quest->Id, additionalId);
            Watch(design.QuestStatic.Settings->AvailableComplete, context, quest);
            Watch(design.TasksStatic.Settings->CurrentProgress, context, quest);
        });
    }

    // The account can get another client while remaining the same object, and the observers here
    // belong to the client they were built on. The remembered pointer tells whether that is still
    // the current one.
    bool IsOf(const MetaAccount& account) const { return _client == account.Client.get(); }
    /// Those that show something else than their rules say by now.
    std::set<std::string> Stale() const {
        std::set<std::string> stale;
        for (const auto& check : _checks)
            stale.insert(check());
        // A check that passes returns an empty text. The set folds these into one entry, which is
        // removed here, so an empty set means that everything is up to date.
        stale.erase("");
        return stale;
    }

private:
    using QuestPtr = std::shared_ptr<const QuestData>;

    void Watch(const Design::Box<Design::ConditionRoot>& root, const ControllersContext& context = {},
               const QuestPtr& quest = nullptr) {
        Keep(_logic.GetReactiveCondition(root, context), root, context, quest);
    }
    void Watch(const Design::Box<Design::FormulaRoot>& root, const ControllersContext& context = {},
               const QuestPtr& quest = nullptr) {
        Keep(_logic.GetReactiveFormula(root, context), root, context, quest);
    }
    template<class T, class Root>
    void Keep(Watched<T> shown, const Root& root, const ControllersContext& context, const QuestPtr& quest) {
        // The design may leave a rule unset, and then there is nothing to compare.
        if (!root) return;
        // The rule is captured by reference and this by pointer, the rest by value. The design
        // must therefore outlive the checks, and the object must stay where it was built, which is
        // why the test below constructs it in place.
        _checks.push_back([=, this, &root] {
            // The watched value of a quest that has left the state has nothing to be measured
            // against, so it counts as up to date.
            if (quest && !IsThere(quest)) return std::string();
            T now{};
            if constexpr (std::is_same_v<T, bool>)
                now = _account->Mechanics().Check(root, context);
            else
                now = _account->Mechanics().Calculate(root, context);
            return now == shown->Peek()
                       ? ""
                       : fmt::format("{0} is shown as {1} for {2}", now, shown->Peek(), context.ToString());
        });
    }

    void ForEachQuest(const std::function<void(const QuestPtr&, int additionalId)>& visit) const {
        const QuestsState& quests = *_account->State().QuestsState;
        // Without a fixed additional id each record passes its own key. Daily quests get 0, weekly
        // ones the number of their week, and a career quest stored under 7 gets 7.
        auto visitAll = [&](const StateMap<QuestData>& records, std::optional<int> additionalId) {
            for (int key : records.OrderedKeys())
                visit(records.Share(key), additionalId.value_or(key));
        };
        visitAll(quests.DailyCollection, 0);
        for (int week : quests.Weeks.OrderedKeys())
            visitAll(quests.Weeks.At(week).QuestCollection, week);
        visitAll(quests.CurrentCareerQuests, std::nullopt);
    }
    bool IsThere(const QuestPtr& quest) const {
        bool isThere = false;
        // Compares the records themselves rather than their ids, so a new quest that reuses an id
        // does not stand in for the watched one.
        ForEachQuest([&](const QuestPtr& other, int) { isThere |= other == quest; });
        return isThere;
    }

    MetaAccount& _account;
    const ClientMetaFacade* _client = _account.Client.get();
    LogicObserverCreator _logic;
    std::vector<std::function<std::string()>> _checks;
};

} // namespace

TEST_F(WatchedRules, AreEvaluatedOnlyWhenWhatTheyListChanges) {
    // The formula reads two counters but lists only Wins. Setting Matches to 10 therefore leaves
    // the sum at 1, and the next change of Wins brings in both: 2 + 10 = 12. After Dispose it
    // stays at 12 although Wins is 3.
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
    // A condition without a rule shows false.
    EXPECT_FALSE(Logic.GetReactiveCondition({})->Get());
}

TEST_F(WatchedRules, FollowEntitiesPoolsAndRoadsOfThePackagedDesign) {
    const Design::StaticData& design = Player->Static();
    int skin = Id("CosmeticsItem.LynxSkinFestive");
    const auto& rules = design.CosmeticsStatic.CosmeticsSettings->SettingsMap.at(CosmeticsType::HeroSkin);
    auto context = ControllersContext::Of(EntityType::CosmeticsItem, skin);
    auto isUnlocked = Logic.GetReactiveCondition(rules.IsUnlockedCondition, context);
    auto isWorn = Logic.GetReactiveCondition(rules.IsEquippedCondition, context);
    // This formula is refreshed by the claims on one road, so a single ClaimNextReward takes it to
    // 1.
    auto claimed = Formula("Road(Rewards, Link, Career)",
                           {.Type = RefreshType::LastClaimedReward,
                            .Entity = Design::LinkEntity{EntityType::Road, Id("Road.Career")},
                            .LastClaimedRewardType = LastClaimedRewardType::Default});
    auto levels = Logic.GetReactiveFormula(claimed);

    Player.Cheat().SetCounter(Id("Counter.CareerStars"), 99);
    Player.Cheat().UnlockCosmeticsItemCheat(skin);
    // Unlocking the item must not show it as worn; that takes the equip command below.
    EXPECT_TRUE(isUnlocked->Get());
    EXPECT_FALSE(isWorn->Get());
    Player.Do().EquipCosmeticsItem(skin);
    EXPECT_TRUE(isWorn->Get());
    Player.Do().ClaimNextReward(Id("Road.Career"), false);
    EXPECT_EQ(levels->Get(), 1);
}

TEST_F(WatchedRules, TakeOtherSourcesFromTheClient) {
    Engine::Property<int> window;
    // Registers the source for rules that refresh with the window: each change of the property
    // calls recheck. It is copied into the handler because it is needed long after this call
    // returns.
    Logic.AddObserver(RefreshType::Window,
                      [&](const auto&, auto recheck) { return window.Subscribe([=](int) { recheck(); }); });
    auto root = Formula("Time(Current)", {.Type = RefreshType::Window});
    auto time = Logic.GetReactiveFormula(root);
    // Moving the clock evaluates nothing, so the old time stays until the window changes.
    Player.Now += 5;
    EXPECT_EQ(time->Get(), Player.Now - 5);
    window.Set(1);
    EXPECT_EQ(time->Get(), Player.Now);
}

TEST_F(WatchedRules, ReportAQuestThatIsNotThere) {
    LogLines lines;
    auto root = Formula("1", {.Type = RefreshType::Counter, .CounterType = CounterType::Entity});
    // The quest id is 5 and the additional id 2 is the week. The missing quest is only logged, and
    // the formula still gives its 1.
    EXPECT_EQ(Logic.GetReactiveFormula(root, ControllersContext::Of(EntityType::Quest, 5, 2))->Get(), 1);
    EXPECT_THAT(lines.Texts, Contains(HasSubstr("No quest 5 for week 2 in weekly quests state")));
}

TEST_F(WatchedRules, TellInTestModeWhatHasThemEvaluatedAgain) {
    LogHandler::SetSettings(
        Engine::Json::Read<HandlerSettings>(R"({"_types": [{"Type": "SharedModels", "Level": 1}]})"));
    LogLines lines;
    auto root = Formula("Wins", {.Type = RefreshType::Counter, .CounterId = {Id("Counter.Wins")}});
    auto silent = Logic.GetReactiveFormula(root);
    // The third argument turns tracing on. The untraced twin watches the same rule and must log
    // nothing, so each list below holds the lines of one value only.
    auto traced = Logic.GetReactiveFormula(root, {}, true);
    // The two texts must not match each other's lines: "Update " with its space does not occur in
    // "UpdateData ".
    const auto marked = HasSubstr("UpdateData ConditionCounterObserver");
    const auto fired = HasSubstr("Update ConditionCounterObserver");
    EXPECT_THAT(lines.Take(), ElementsAre(marked));
    Player.Cheat().SetCounter(Id("Counter.Matches"), 1);
    EXPECT_THAT(lines.Take(), ElementsAre(fired)) << "the first command fires it in any case";
    // From the second command on, a counter that the rule does not list causes no line; a change
    // of Wins gives both, first marked, then fired.
    Player.Cheat().SetCounter(Id("Counter.Matches"), 2);
    EXPECT_THAT(lines.Take(), IsEmpty());
    Player.Cheat().SetCounter(Id("Counter.Wins"), 1);
    EXPECT_THAT(lines.Take(), ElementsAre(marked, fired));
    EXPECT_EQ(traced->Get(), 1);
    // Puts the default log settings back so that the level chosen above does not carry over to
    // other tests.
    LogHandler::SetSettings(HandlerSettings());
}

TEST_F(WatchedRules, AreNeverStaleWhateverAPlayerDoes) {
    SimulatedPlayer player(Player, 4);
    std::optional<WatchedDesign> watched(Player);
    for (int step = 0; step < 1000; step++) {
        if (step % 50 == 0) watched.emplace(Player); // with the quests that have come
        player.DoAnything();
        // An action may leave the account with a new client, for which the old observers no longer
        // speak, so they are rebuilt before anything is compared. Together with the rebuild every
        // 50 steps this keeps the watched set current.
        if (!watched->IsOf(Player)) watched.emplace(Player);
        // Stops at the first step that leaves a stale value, so the message points at the action
        // that caused it.
        ASSERT_THAT(watched->Stale(), IsEmpty());
    }
    Player.Restart(); // in case he is in a tutorial
}
