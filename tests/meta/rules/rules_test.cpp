// The kinds of nodes, written as designers write them, on a new account of the packaged design.
#include <gmock/gmock.h>

#include "design_data/authoring/rule_text.h"
#include "meta/logic/meta_logic.h"
#include "tests/support/meta_account.h"

using namespace Quarvel;
using namespace Quarvel::Meta;
using namespace Tests;
using namespace testing;

namespace {

// Evaluates rules directly on a Logic of its own for each test. Value, Holds and Run use the
// Context set beforehand and work in the command that the constructor opens, so one call sees what
// the last one changed.
struct Rules : Test {
    Rules() {
        // The first session is played once and kept as text. Parsing it anew gives each test a
        // state that no other test has touched.
        static const std::string document = [] {
            MetaAccount account;
            account.Do().StartSession();
            return account.Document();
        }();
        Logic.Load(*StateData::Parse(document));
        // The last second of a UTC day and of a week that starts on Monday, so StartDay lies 86399
        // seconds back and StartWeek 604799.
        Logic.BeginCommand(1704067199);
    }

    template<class Node>
    Node Read(std::string_view text) {
        return text.starts_with('{') ? Engine::Json::Read<Node>(text)
                                     : Design::RuleFromText<Node>(text, PackagedNames());
    }
    double Value(std::string_view text) { return Game.Formula.Calculate(Read<FormulaNode>(text), Context); }
    bool Holds(std::string_view text) { return Game.Condition.Check(Read<ConditionNode>(text), Context); }
    void Run(std::string_view text) { Game.Impact.Execute(Read<ImpactNode>(text), Context); }
    std::vector<std::string> Journal() { return ToStrings(Logic.Journal.GetResultChange()); }

    // Declared ahead of Logic because members are built in this order and Logic is given both.
    // Logic refers to Static and does not copy it: tests edit the design after construction and
    // the rules follow.
    Design::StaticData Static = PackagedStatic();
    RecordingMetaLog Log;
    MetaLogic Logic{Static, Log};
    Mechanics& Game = Logic.Game;
    ControllersContext Context;
};

} // namespace

TEST_F(Rules, FormulasGiveTheirValues) {
    // Parameters count from 1: GetParameter(2) is 20, while 0 and 3 lie outside and give 0. A rule
    // inside with keeps the parameters but loses the additional id of 6, hence 10 + 0.
    Context = {.Params = {10, 20}, .Entity = {EntityType::Hero, Id("Hero.Lynx")}, .AdditionalStateId = 6};
    Static.CountersStatic.ConstantEntityListCollection[1].Value = Design::LinkEntityCollection{{}, {4, 7, 9}};
    // Round takes a value, a step and a mode: 12 with step 5 goes to 10 for Min, 15 for Max and
    // the nearer 10 for Math, while 12.5 lies halfway and goes up. Max overlooks a tiny excess, so
    // 10.0003 stays 10. In the list 4, 7, 9 the element after 7 is 9, after the last comes 0, and
    // 0 asks for the first.
    for (const auto& [text, value] : std::vector<std::pair<std::string, double>>{
             {"-7 % 3", -1},
             {"1 / 0", INFINITY},
             {"pow(2, 3) - min(1, 5) * max(2, 3)", 5},
             {"log(8, 2)", 3},
             {"Math(None, 2, 3)", 0},
             {"if false then 1 else 2", 2},
             {"Round(12, 5, Min)", 10},
             {"Round(12, 5, Max)", 15},
             {"Round(12, 5, Math)", 10},
             {"Round(12.5, 5, Min)", 10},
             {"Round(12.5, 5, Math)", 15},
             {"Round(10.0003, 5, Max)", 10},
             {"Round(-2.7, 1, Math)", -1},
             {"Round(1, 0, Min)", 0},
             {"CalculateNextElement(1, 0)", 4},
             {"CalculateNextElement(1, 7)", 9},
             {"CalculateNextElement(1, 9)", 0},
             {"ConstantListIndexOf(HeroOrder, 0)",
              Game.Entities.GetConstantEntityCollection(Id("ConstantListCollection.HeroOrder")).Entities[0]},
             {"Time(Current)", 1704067199},
             {"Time(StartDay)", 1703980800},
             {"Time(StartWeek)", 1703462400},
             {"Time(StartGame)", 1699920000},
             {"Time(OneWeek) / Time(OneDay)", 7},
             {"GetParameter(2)", 20},
             {"GetParameter(3) + GetParameter(0)", 0},
             {"GetAdditionalContextId()", 6},
             {"this", Id("Hero.Lynx")},
             {"Hero(Currency, Context)", Id("Currency.LynxCards")},
             {"Hero(CalculateLevel, Link, Wisp)", 0},
             {"ClientState(Available)", 20},
             {"Hero(GetDefaultHeroCosmetics, Context, HeroSkin)", Id("CosmeticsItem.LynxSkinClassic")},
             {"with Hero(Hero.Wisp): GetParameter(1) + GetAdditionalContextId()", 10},
             {"Currency(WispCards)", 0},
             {"Rating", 0}})
        EXPECT_EQ(Value(text), value) << text;
    // None of the rows above logs an error, not even 1 / 0, which gives infinity.
    EXPECT_FALSE(Logic.Log.HasError());

    // These give 0 as well but do log an error: 5 is not in the list 4, 7, 9, and 99 is past the
    // end of HeroOrder.
    for (std::string text :
         {"CalculateNextElement(1, 5)", "ConstantListIndexOf(HeroOrder, 99)", "OnlinePresets[3]"}) {
        Logic.Log.Clear();
        EXPECT_EQ(Value(text), 0) << text;
        EXPECT_TRUE(Logic.Log.HasError()) << text;
    }
    EXPECT_THAT(Value("Rand()"), AllOf(Ge(0), Lt(1)));
}

// Clamping matters because converting a NaN or a double outside the int range is undefined in C++.
// Below zero, -2.7 gives -2 and not -3.
TEST_F(Rules, TheIntegerFormRoundsHalvesDownAndSaturates) {
    for (auto [value, whole] : {std::pair{2.5, 2},
                                {2.51, 3},
                                {-2.5, -2},
                                {-2.7, -2},
                                {1e300, INT_MAX},
                                {-1e300, INT_MIN},
                                {double(NAN), 0}})
        EXPECT_EQ(Game.Formula.CalculateInt(
                      Box<FormulaNode>({.TemplateId = FormulaTemplate::FormulaValue, .Value = value}), {}),
                  whole);
}

TEST_F(Rules, ConditionsGiveTheirAnswers) {
    Context.Params = {5};
    Run("Wins = 0; add 3 to SoldToday; add 4 to temp.SoldToday");
    // Counter asks for an entry, not a value: Wins holds 0 and passes, Rating has none. Doubles
    // are compared exactly, so 0.1 + 0.2 is not 0.3, but a list is searched by whole numbers,
    // where the half added to Hero.Willow drops away. An all over an empty selection fails,
    // against the usual convention.
    for (const auto& [text, holds] :
         std::vector<std::pair<std::string, bool>>{{"true and not true", false},
                                                   {"false or 2 >= 2", true},
                                                   {"0.1 + 0.2 == 0.3", false},
                                                   {"Equal(1, None, 1)", false},
                                                   {"Parameter(1, 5)", true},
                                                   {"Parameter(0, 5) or Parameter(2, 5)", false},
                                                   {"Counter(Wins)", true},
                                                   {"Counter(Rating)", false},
                                                   {"3 in SoldToday", true},
                                                   {"4 in SoldToday", false},
                                                   {"4 in temp.SoldToday", true},
                                                   {"Hero.Willow + 0.5 in HeroOrder", true},
                                                   {"Hero.Lynx in HeroOrder", false},
                                                   {"Hero(Link, Lynx)", true},
                                                   {"Hero(Link, Wisp)", false},
                                                   {"Perk(Hero.Lynx, Perk.Choke)", false},
                                                   {"any Hero: Hero(Context)", true},
                                                   {"all Hero: Hero(Context)", false},
                                                   {"all saved Hero: Hero(Context)", true},
                                                   {"all Hero where false: true", false},
                                                   {"with Hero(5): true", false},
                                                   {"with Road.Profile: Road(IsAvailable)", true},
                                                   {"LastResult(MatchResult, false)", false}})
        EXPECT_EQ(Holds(text), holds) << text;
}

TEST_F(Rules, BothOperandsAreEvaluatedAndTheFirstOneFirst) {
    // A condition with a side effect, which makes visible what was evaluated and in which order.
    auto effect = [&](std::string_view impact) {
        return ConditionNode{.TemplateId = ConditionTemplate::ConditionImpact,
                             .Impact = Read<ImpactNode>(impact)};
    };
    ConditionNode either{.TemplateId = ConditionTemplate::ConditionDisjunction,
                         .Value1 = effect("Wins = 3"),
                         .Value2 = effect("Wins = Wins * 2")};
    ConditionNode both{.TemplateId = ConditionTemplate::ConditionConjunction,
                       .Value1 = Read<ConditionNode>("false"),
                       .Value2 = either};
    EXPECT_FALSE(Game.Condition.Check(both, {}));
    // This is 3 * 2. Stopping early in either node, or swapping the two assignments, would not end
    // at 6.
    EXPECT_EQ(Value("Wins"), 6);
}

TEST_F(Rules, ImpactsChangeWhatTheySay) {
    // A repeat takes its count once: 2.5 gives three turns, and raising Wins inside does not
    // lengthen the loop. A while tests again on each turn: 1, 3, 9, 27, 81, 243. Increase adds one
    // whatever number follows it: Doublers go to 4, 5, then 5 - 7 = -2. A random pick without
    // candidates runs nothing and is worth 0.
    for (const auto& [impact, formula, value] : std::vector<std::tuple<std::string, std::string, double>>{
             {"Wins = 0; repeat 2.5 { Wins += 1 }", "Wins", 3},
             {"Wins = 2; repeat Wins { Wins += 1 }", "Wins", 4},
             {"Wins = 1; while Wins < 100 { Wins = Wins * 3 }", "Wins", 243},
             {"Wins = -2.9; if Wins == -2 { Wins = 7 } else { Wins = 8 }", "Wins", 7},
             {"Wins = 1; Counter(Wins, Increase, 10)", "Wins", 2},
             {"temp.Wins = 4; temp.Wins += 1", "temp.Wins", 5},
             {"each saved Hero { this.Wins = 2 }", "sum Hero: this.Wins", 6},
             {"Wins = 0; each HeroOrder { Wins += 1 }", "Wins", 6},
             {"random Hero where this == Hero.Wisp { Wins = this }", "Wins", Id("Hero.Wisp")},
             {"Wins = 1; random Hero where false { Wins = 2 }", "Wins + (random Hero where false: this)", 1},
             {"with Currency.Doublers { Currency(Set, 4); Currency(Increase, 9); Currency(Add, -7) }",
              "Currency(Doublers)", -2},
             {"Road(Career, 4)", "Road(Points, Link, Career)", 4},
             {"Perk(Hero.Lynx, Perk.Choke)", "if Perk(Hero.Lynx, Perk.Choke) then 1 else 0", 1}}) {
        Run(impact);
        EXPECT_EQ(Value(formula), value) << impact;
    }
}

TEST_F(Rules, CountersAreJournalledAndReportedStepByStep) {
    Context = ControllersContext::Of(EntityType::Hero, Id("Hero.Lynx"));
    // The list grows to 3, 5, 3, as duplicates are kept; remove takes out the first 3 and leaves
    // 5, 3.
    Run("this.Wins += 5; this.Wins = 5; add 3 to this.Wins; add 5 to this.Wins; add 3 to this.Wins; remove 3 "
        "from this.Wins");
    std::string hero = "heroes_state.hero_collection." + std::to_string(Id("Hero.Lynx")),
                wins = std::to_string(Id("Counter.Wins"));
    EXPECT_EQ(Journal().at(0), "[" + hero + ".counter_collection]:[map]:[set]:[" + wins + ", {}]");
    EXPECT_EQ(Journal().at(1), "[" + hero + ".counter_collection." + wins + ".value]:[value]:[set]:[5]");
    EXPECT_THAT(Journal().back(), EndsWith(":[[5,3]]"));
    // One report for the step from 0 to 5. Setting 5 again is no change, and edits of the list are
    // not reported here.
    EXPECT_THAT(Game.CounterChanges.PopChanges(),
                ElementsAre(CounterValueChange{Context.Entity, 0, Id("Counter.Wins"), 0, 5}));

    std::size_t before = Journal().size();
    Context = ControllersContext::Of(EntityType::Currency, Id("Currency.WispCards"));
    Run("this.Wins = 1; clear this.Wins");
    EXPECT_EQ(Journal().size(), before) << "it has no entry";
    Context = {};
    EXPECT_THROW(Run("this.Wins = 1"), std::runtime_error);
    EXPECT_THROW(Run("Currency(Add, 1)"), std::invalid_argument) << "of which currency?";
}

TEST_F(Rules, ADrawStoresItsSeedBeforeTheInnerRuleRuns) {
    Run("random Hero { Wins = 1 }");
    // The advanced seed is written first, so a draw inside the inner rule would go on from it and
    // not repeat the outer one. The counter's two changes, entry and value, come after.
    EXPECT_THAT(Journal(), ElementsAre(StartsWith("[random_seeds]"), StartsWith("[counters_state"), _));
}

TEST_F(Rules, AListOfQuestsFindsTheirWeeksEvenWhenNested) {
    int weekly = Logic.State.QuestsState->Weeks.At(1).QuestCollection.OrderedKeys().at(0);
    Static.CountersStatic.ConstantEntityListCollection.at(Id("ConstantListCollection.PerkOrder")).Value =
        Design::LinkEntityCollection{EntityType::Quest, {weekly, weekly}};
    // The quest belongs to week 1, so two passes give 1 + 1 = 2. The inner loop over heroes must
    // hand the week back when it is done, or the outer rule would add the wrong id.
    Run("each PerkOrder { each HeroOrder { temp.Wins += 1 }; Wins += GetAdditionalContextId() }");
    EXPECT_EQ(Value("Wins"), 2);
}

TEST_F(Rules, SharedRulesGetTheirParameters) {
    Static.ControllerElementsStatic.FormulaCollection[1] =
        Read<FormulaNode>("GetParameter(1) * 100 + GetParameter(2) + GetParameter(3)");
    Context.Params = {10, 20};
    using enum Design::InternalParam::Type;
    // The call passes 7, then the caller's parameter at index 1, counted from 0 and so 20, and
    // FormulaParam as the caller works it out, 10 / 2 = 5. The shared formula counts from 1: 7 *
    // 100 + 20 + 5 = 725.
    FormulaNode call{.TemplateId = FormulaTemplate::FormulaInternal,
                     .FormulaId = {1},
                     .InternalParams = {{{7, Value}, {1, Parameter}}},
                     .FormulaParam = Read<FormulaNode>("GetParameter(1) / 2")};
    EXPECT_EQ(Game.Formula.Calculate(call, Context), 725);
    // A link past the caller's parameters throws, whereas GetParameter gives 0.
    EXPECT_THROW(Game.Formula.Calculate(call, {}), std::out_of_range);
}

TEST_F(Rules, ThoseThatNeverEndFail) {
    // The shared impact calls itself, which must end in an exception before the stack runs out.
    Static.ControllerElementsStatic.ImpactCollection[1] = {.TemplateId = ImpactTemplate::ImpactInternal,
                                                           .ImpactId = {1}};
    EXPECT_THROW(Game.Impact.Execute(Static.ControllerElementsStatic.ImpactCollection[1], {}),
                 std::runtime_error);
    EXPECT_EQ(Value("1 + 1"), 2);
    // The second text has an infinite count. The third would end, but after 25 million turns, so
    // the budget limits long loops as well as endless ones.
    for (std::string text : {"while true { temp.Wins = 1 }", "repeat 1 / 0 { temp.Wins = 1 }",
                             "repeat 5000 { repeat 5000 { temp.Wins = 1 } }"}) {
        // With the budget used up by the text before, the next one would throw at once and prove
        // nothing.
        Game.Budget.Reset();
        EXPECT_THROW(Run(text), std::runtime_error) << text;
    }
}

TEST_F(Rules, AKindWithoutAProviderIsAnErrorLineAndNoFailure) {
    // Without a provider a condition holds, a formula is 1 and an impact does nothing; each leaves
    // its line in the log and evaluation goes on.
    EXPECT_TRUE(Holds("DialogShown()"));
    EXPECT_EQ(Value(R"({"template_id":77})"), 1);
    Run(R"({"template_id":15768418})");
    EXPECT_THAT(Logic.Log.CurrentMessage(),
                AllOf(HasSubstr("no register condition checker type = ConditionDialogShown"),
                      HasSubstr("no register formula calculator type = 77"),
                      HasSubstr("no register impact executor type = ImpactMatchResult")));

    auto never = [](const ConditionNode&, const ControllersContext&) { return false; };
    // The provider lasts as long as the returned handle, so the handle must be kept. A kind takes
    // one provider at a time, and after reset() the default answer is back.
    auto registered = Logic.Queries.RegisterProvider(ConditionTemplate::ConditionDialogShown, never);
    EXPECT_FALSE(Holds("DialogShown()"));
    EXPECT_THROW((void)Logic.Queries.RegisterProvider(ConditionTemplate::ConditionDialogShown, never),
                 std::logic_error);
    registered.reset();
    EXPECT_TRUE(Holds("DialogShown()"));
}

TEST_F(Rules, ATraceShowsHowTheyNest) {
    Log.Level = LogLogicType::Trace;
    Holds("not 1 > 2");
    // Indent and number are part of the expected text, so a change in the layout of the trace
    // shows here.
    EXPECT_THAT(Logic.Log.CurrentMessage(),
                HasSubstr("\n      \"4\":\"formula: FormulaValue, context = \","));
    EXPECT_THAT(Logic.Log.CurrentMessage(), HasSubstr("\"result = True\",\n\nend"));
}

TEST_F(Rules, TheBattleLogCountsOnlyWhatTheNodeAsksFor) {
    int lynx = Id("Hero.Lynx"), weapon = Id("Ability.Scattergun"), ultimate = Id("Ability.Frenzy");
    auto line = [&](MatchLogType type, int ability, int owner, int target, int value) {
        return MatchResultLog{.LogType = type,
                              .AbilityIds = {ability},
                              .OwnerId = owner,
                              .OwnerHeroId = lynx,
                              .TargetId = target,
                              .Value = value};
    };
    ResultData result = MetaAccount().NextResult(true);
    result.PlayerResults[0].UsedHeroes = {lynx};
    result.PlayerResults[0].Assists = 4;
    using enum MatchLogType;
    // The player is 1, his ally 2 and an enemy 3. The damage values take different decimal places,
    // so a sum tells which lines went in: 111 is the player's three hits without the ally's 1000.
    result.BattleLogs = {line(Damage, weapon, 1, 3, 1),      line(Damage, ultimate, 1, 2, 10),
                         line(Damage, weapon, 1, 1, 100),    line(Damage, weapon, 2, 3, 1000),
                         line(UseAbility, weapon, 1, 0, 20), line(UseAbility, ultimate, 1, 0, 300)};
    Logic.State.LastMatchResult().Load(std::make_shared<ResultData>(result));

    for (const auto& [arguments, sum] :
         std::vector<std::pair<std::string, int>>{{"Damage", 111},
                                                  {"Damage, Enemy", 1},
                                                  {"Damage, Ally", 10},
                                                  {"Damage, My", 100},
                                                  {"Heal", 0},
                                                  {"Damage, hero_id: Hero.Lynx", 111},
                                                  {"Damage, hero_id: Hero.Wisp", 0},
                                                  {"Damage, ability_id: Ability.Frenzy", 10},
                                                  {"UseAbility, is_ultimate: true", 300},
                                                  {"UseAbility, hero_id: Hero.Lynx, is_ultimate: true", 300},
                                                  {"UseAbility, Enemy", 0}}) {
        Run("Wins = 0; IncreaseMatchLog { Wins += BattleLogResult(" + arguments + ") }");
        EXPECT_EQ(Value("Wins"), sum) << arguments;
    }
    EXPECT_EQ(Value("LastResult(Assists)"), 4);
    EXPECT_TRUE(Holds("LastResult(MatchResult, true) and not LastResult(IsMVP) and not LastResult(IsSquad)"));
    EXPECT_TRUE(Holds("with Hero.Lynx: LastResult(HasHero)"));
}

TEST_F(Rules, ALimitRefillsByWholePeriods) {
    // Full at 5, with one coming back per 3600 seconds. Taking 3 leaves 2, so there are 3 after
    // 7199 seconds and 4 after 7200.
    Static.CountersStatic.LimitCollection[1] = {.MaxValue = 5, .RefillSeconds = 3600, .RefillValue = 1};
    auto leftAfter = [&, start = Logic.Data.CurrentTime](int seconds) {
        Logic.Data.CurrentTime = start + seconds;
        return Game.Counters.GetCurrentLimit(1);
    };
    EXPECT_EQ(Game.Counters.TryAddWithLimit(Id("Counter.Wins"), 1, 3, AnalyticSource::Cheat), 3);
    EXPECT_EQ(leftAfter(7199), 3);
    // Asking also stores the refill and its time. Otherwise the next question, 3601 seconds after
    // the start, would give 3.
    EXPECT_EQ(leftAfter(7200), 4);
    EXPECT_EQ(leftAfter(7200 - 3599), 4); // a clock that was a little ahead
    EXPECT_EQ(leftAfter(7200 + 3599), 4);
    const int past = -99999; // one that is set back
    // A clock set back further than one period keeps the 4 and counts anew from there, so the
    // fifth comes 3600 seconds after past.
    EXPECT_EQ(leftAfter(past), 4);
    EXPECT_EQ(leftAfter(past + 3599), 4);
    EXPECT_EQ(leftAfter(past + 3600), 5);
    EXPECT_EQ(leftAfter(999999), 5);
    // A limit that is full again keeps no values in its entry.
    EXPECT_EQ(Compact(Logic.State.CountersState->LimitCollection.At(1)), "{}");
    // Nine are asked for and the five left are given. Wins then holds 3 + 5 = 8, so withdrawing 9
    // throws.
    EXPECT_EQ(Game.Counters.TryAddWithLimit(Id("Counter.Wins"), 1, 9, AnalyticSource::Cheat), 5);
    EXPECT_THROW(Game.Counters.Withdraw(Id("Counter.Wins"), 9, AnalyticSource::Cheat), std::out_of_range);
}

TEST_F(Rules, AQueryLeavesNoChangeBehind) {
    // Closes the command that the fixture opened, so the queries below run outside one.
    Logic.UndoCommand();
    std::string before = Logic.State.ToJson();
    // A random pick advances the seed, which would change the state. The query leaves the document
    // as it was, and one log line tells of the attempt.
    Box<Design::ConditionRoot> drawing({.Value = Read<ConditionNode>("random Hero: true")});
    EXPECT_TRUE(Logic.Queries.Check(drawing));
    EXPECT_EQ(Logic.State.ToJson(), before);
    EXPECT_THAT(Log.Lines, ElementsAre(EndsWith("no progressCommand")));

    EXPECT_FALSE(Logic.Queries.Check(Design::ConditionRoot{.Value = Read<ConditionNode>("Hero(Context)")}));
    EXPECT_EQ(Log.Lines.size(), 1u) << "asking about a hero without an entry is no change";
}
