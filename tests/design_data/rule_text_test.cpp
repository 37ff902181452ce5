// Rules as designers write them, and what the client is told to watch for them.
#include <gmock/gmock.h>

#include "design_data/authoring/converter.h"
#include "design_data/authoring/rule_text.h"
#include "engine/json/json.h"

using namespace Quarvel;
using namespace Quarvel::Design;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

namespace {

// Checks the rule language against a tiny vocabulary of named ids, from parsing up to the refresh
// values that conversion derives. Rule text is parsed with the names read from Words, and the
// resulting node is compared as JSON, either with a record spelt out by hand or with a longer
// wording of the same rule. The later tests add a file to a copy of Words and read the whole
// source, because shared formulas and refresh values need more than one rule. The ids are distinct
// across the JSON files, so a wrong lookup shows; Twin is deliberately both a counter and a
// constant.
const SourceFiles Words = {
    {"Counters.jsonc", R"({"counter_collection": {"A": {"id": 1}, "B": {"id": 2}, "Twin": {"id": 3}},
                           "constant_collection": {"Ten": {"id": 10}, "Twin": {"id": 11}},
                           "constant_entity_collection": {"Best": {"id": 12, "value": "Hero.Lynx"}},
                           "constant_entity_list_collection": {"Both": {"id": 13, "value": "[Hero.Lynx, Hero.Wisp]"}},
                           "constant_entity_map": {"Worth": {"id": 14, "value": {"entity_type": "Hero", "entities": {"Lynx": "B"}}}}})"},
    {"Heroes.jsonc", R"({"hero_collection": {"Lynx": {"id": 21}, "Wisp": {"id": 22}}})"},
    {"Currencies.jsonc", R"({"currency_collection": {"Coins": {"id": 31}}})"},
    {"Roads.jsonc", R"({"road_collection": {"Season": {"id": 41, "counter_id": "B"}}})"},
    {"Interface.jsonc", R"({"window_id": {"Shop": 5}, "control_id": {"Play": 6}})"},
    {"a.rules", "formula Sum(x, Hero y) = x + y + this.A  condition Shows(Window w) = Window(w)  formula "
                "Own(Hero h) = with Hero(h): this.A"}};

/// The same rule spelt as a record.
template<class Node>
void ExpectSame(std::initializer_list<std::pair<std::string_view, std::string_view>> cases) {
    NameTable names = ReadSource(Words).Names;
    // Both sides become a Node and are written without defaults, so the record may leave out
    // fields and order its keys freely.
    for (auto [text, json] : cases)
        EXPECT_EQ(Engine::Json::Write(RuleFromText<Node>(text, names), Engine::Json::Defaults::LeaveOut),
                  Engine::Json::Write(Engine::Json::Read<Node>(json), Engine::Json::Defaults::LeaveOut))
            << text;
}

/// The same rule in other words.
template<class Node>
void ExpectAlike(std::initializer_list<std::pair<std::string_view, std::string_view>> cases) {
    NameTable names = ReadSource(Words).Names;
    // Both wordings go through the same parser, so this proves only that they agree; ExpectSame
    // ties the words to actual fields.
    auto read = [&](std::string_view text) {
        return Engine::Json::Write(RuleFromText<Node>(text, names), Engine::Json::Defaults::LeaveOut);
    };
    for (auto [text, other] : cases)
        EXPECT_EQ(read(text), read(other)) << text;
}

// A named argument goes to its own field, and a bare one to the next field that accepts its kind.
// In QuestState(week_id: -1, true, Complete), -1 is placed by name, true lands in has_state and
// Complete becomes state 2. Context is no hero, so Hero(Context) fills select_entity_type instead
// of hero_id.
TEST(RuleText, ArgumentsGoToTheNextFieldThatCanTakeThem) {
    ExpectSame<ConditionNode>({
        {"Hero(Lynx)", R"({"template_id":"ConditionHero","hero_id":21})"},
        {"Hero(Context)", R"({"template_id":"ConditionHero","select_entity_type":1})"},
        {"QuestState(week_id: -1, true, Complete)",
         R"({"template_id":"ConditionQuestState","week_id":-1,"has_state":true,"state":2})"},
        {"Scene('Ship')", R"({"template_id":"ConditionScene","scene_id":"Ship"})"},
        {"Control(Play, Hero.Wisp)",
         R"({"template_id":"ConditionControl","control_id":6,"context":{"type":6781330,"entity":{"entity_type":"Hero","entity_id":22}}})"},
        {"DeltaPurpose", R"({"template_id":"DeltaPurposeCondition"})"},
    });
    // As a formula an entity name is simply its id, so Hero.Wisp is the value 22, while this needs
    // a nested node that works the id out when the rule runs.
    ExpectSame<FormulaNode>({
        {"Currency(Coins)", R"({"template_id":"FormulaCurrency","currency_id":31})"},
        {"Currency(this)",
         R"({"template_id":"FormulaCurrency","entity_id_type":1,"calculate_id":{"template_id":"FormulaGetEntityId"}})"},
        {"Hero.Wisp", R"({"template_id":"FormulaValue","value":22})"},
        {"-2.5", R"({"template_id":"FormulaValue","value":-2.5})"},
    });
}

TEST(RuleText, SignsAndWordsStandForKinds) {
    // A comparison binds tighter than not, then comes and, then or. The where clause false is
    // stored as not true.
    ExpectAlike<ConditionNode>({
        {"A < 1 or not B >= 2 and true",
         "Disjunction(Equal(A, Less, 1), Conjunction(Negation(Equal(B, MoreEqual, 2)), True))"},
        {"this in this.A", "CounterPool(A, GetEntityId(), Entity)"},
        {"B in Both", "ConstantListContains(Both, B)"},
        {"any saved Hero where false: A != 0",
         "ChangeContext(A != 0, All, entity_type: Hero, entity_value_type: State, where_condition: not true, "
         "logic_type: Disjunction)"},
        {"with Hero.Lynx: true", "ChangeContext(true, Calculate, 21, entity_type: Hero)"},
    });
    // Operators of equal rank group from the left: 1 - 2 is taken first, and 3 * -A is multiplied
    // before % Ten applies. Minus before a counter becomes 0 - A, whereas a literal such as -2.5
    // stays one value.
    ExpectAlike<FormulaNode>({
        {"1 - 2 - 3 * -A % Ten",
         "Math(Diff, Math(Diff, 1, 2), Math(Mod, Math(Mult, 3, Math(Diff, 0, Counter(A))), Constant(Ten)))"},
        {"min(temp.A, pow(2, Best))",
         "Math(Min, Counter(A, RootControllerData), Math(Pow, 2, Constant(Best, true)))"},
        {"if true then Both[0] else Worth[this]",
         "If(true, ConstantListIndexOf(Both, 0), ConstantMap(Worth, this))"},
        {"max Hero: this.A", "ChangeContext(this.A, All, entity_type: Hero, operator_type: Max)"},
    });
    // Statements need no separator, and -= becomes adding 0 - B. An if around a single Shop folds
    // into its needed_execute; when that inner if has already folded, the outer one stays an If
    // node. Seven statements are spread over four container parts as 2, 2, 2 and 1, in their
    // written order.
    ExpectAlike<ImpactNode>({
        {"A += 1; this.B = 2 temp.A -= B", "Container({Counter(A, Add, 1)}, {Counter(B, Set, 2, Entity)}, "
                                           "{Counter(A, Add, 0 - B, RootControllerData)})"},
        {"add 1 to A remove 2 from A clear A",
         "CounterPool(A, Add, 1) CounterPool(A, Remove, 2) CounterPool(A, Clear)"},
        {"if true { Shop }", "Shop(needed_execute: true)"},
        {"if true { if false { Shop } }", "If(true) { Shop(needed_execute: false) }"},
        {"if true { A = 1 } else if false { A = 2 }", "If(true, {A = 1}, {if false { A = 2 }})"},
        {"repeat 2 { while true { Shop } }", "For(2) { While(true) { Shop } }"},
        {"each Both { Shop }", "ChangeContext({Shop}, Constant, constant: Both)"},
        {"random Hero { Shop }", "ChangeContext({Shop}, Random, entity_type: Hero)"},
        {"A=1 A=2 A=3 A=4 A=5 A=6 A=7", "Container({A=1 A=2}, {A=3 A=4}, {A=5 A=6}, {A=7})"},
    });
}

// In Sum(b, A) the first argument passes on Outer's own parameter b, which has index 1 counting
// from 0, and the last is a real formula, kept apart in FormulaParam as counter 1.
TEST(RuleText, ASharedFormulaTakesConstantsParametersAndALastFormula) {
    SourceFiles files = Words;
    files["b.rules"] = "formula Outer(a, b) = Sum(b, A)";
    Source source = ReadSource(files);
    // The graph is a reference obtained from source, so source has to stay alive while it is used.
    const Graph& graph =
        *source.FindGraph(ControllerType::Formula, source.Names.IdOf(ControllerType::Formula, "Outer"));
    auto call = std::get<FormulaNode>(graph.Flatten());
    EXPECT_EQ(Engine::Json::Write(call.InternalParams), R"([{"Index":1,"ParamType":1,"Formula":null}])");
    EXPECT_EQ(call.FormulaParam->CounterId, 1);
    EXPECT_EQ(source.FindGraph(ControllerType::Formula, call.FormulaId)->Params.at(1).EntityType,
              EntityType::Hero);
    EXPECT_THAT(*RuleFromText<ConditionNode>("Shows(Window.Shop)", source.Names).IntParam, ElementsAre(5));
}

TEST(RuleText, MistakesAreNamed) {
    NameTable names = ReadSource(Words).Names;
    // Each message names the word at fault and what was expected there. A formula has no literal
    // true, so that word is looked up as a counter. Sum(B, 1) fails because a formula may only be
    // the last argument. Lines count from 1, so a mistake after the line break is reported at
    // text:2.
    std::pair<const char*, const char*> cases[] = {
        {"A = true", "there is no Counter named true"},
        {"if A { Shop }", "A means nothing here"},
        {"if A + 1 { Shop }", "expected a condition, found +"},
        {"A = B > 1", "expected a formula, found >"},
        {"A = Twin", "Twin is the name of several things"},
        {"A = Sum(B, 1)", "expected a whole number or Kind.Name, found B"},
        {"if Hero(Lyns) { Shop }", "Hero has no use for Lyns here"},
        {"Shop(count: 1)", "Shop has no \"count\""},
        {"each Heroes { Shop }", "Heroes is no kind of entity"},
        {"A = 1\nif true { A = (2 }", "text:2: expected ), found }"},
        {"A = 1.2.3", "expected a number"},
        {"Lynx.A = 1", "expected a counter"},
    };
    for (auto [text, message] : cases)
        EXPECT_THAT([&] { RuleFromText<ImpactNode>(text, names); },
                    ThrowsMessage<SourceError>(HasSubstr(message)))
            << text;
    // Input nested 100000 deep must end in a SourceError and not exhaust the stack. The chain 1 +
    // 1 + ... has no brackets at all, yet it is refused as well.
    for (std::string_view piece : {"(", "- ", "1 + ", "Both["}) {
        std::string endless;
        for (int i = 0; i < 100000; i++)
            endless += piece;
        EXPECT_THAT([&] { RuleFromText<FormulaNode>(endless, names); },
                    ThrowsMessage<SourceError>(HasSubstr("too deeply")));
    }
}

TEST(RefreshValues, FollowFromWhatARuleReads) {
    // Watches are numbered from 1 and repeated reads are merged: the first rule reads A twice but
    // watches it once, and temp.B and Ten add nothing. Reads are followed through shared formulas
    // and data: Sum brings in its this.A, Worth brings in counter B from its entries, and the road
    // Season brings in B through its counter_id. Refresh values written by hand come first, so
    // Dialog keeps 1 and the derived Scene gets 2.
    std::pair<const char*, const char*> cases[] = {
        {R"("A > 0 and 1 in A and temp.B > Ten")", R"({"1":{"type":332,"counter_id":1}})"},
        {R"j("Sum(1, Worth[1]) > 0")j",
         R"({"1":{"type":332,"counter_id":1,"counter_type":1},"2":{"type":332,"counter_id":2}})"},
        {R"("with Hero.Wisp: this.A > 0")",
         R"({"1":{"type":332,"counter_id":1,"counter_type":1,"context_type":2,"get_entity":{"template_id":21581472,"value":22},"entity_type":14484184}})"},
        // The client would evaluate the id without the call's parameters, so it watches every hero.
        {R"j("Own(Hero.Wisp) > 0")j",
         R"({"1":{"type":332,"counter_id":1,"counter_type":1,"context_type":1,"entity":{"entity_type":14484184,"entity_id":21}},)"
         R"("2":{"type":332,"counter_id":1,"counter_type":1,"context_type":1,"entity":{"entity_type":14484184,"entity_id":22}}})"},
        {R"j("Road(Level, Season) > Road(Points, Season, true)")j",
         R"({"1":{"type":332,"counter_id":2},"2":{"type":6,"entity":{"entity_type":10073378,"entity_id":41},"last_claimed_reward_type":2}})"},
        {R"j("Window(Shop, true) or Scene or MatchChangeHeroHp")j",
         R"({"1":{"type":1,"on_showing_start":true},"2":{"type":5},"3":{"type":3}})"},
        {R"({"value": "Scene", "refresh_values": {"1": {"type": "Dialog"}}})",
         R"({"1":{"type":4,"entity":{}},"2":{"type":5}})"},
    };
    for (auto [root, watched] : cases) {
        SourceFiles files = Words;
        // Each root is pasted in as raw JSON, so it brings its own quotes or braces, and the
        // doubled braces around it come out single.
        files["Ship.jsonc"] = fmt::format(R"({{"settings": {{"room_locked": {0}}}}})", root);
        EXPECT_EQ(
            Engine::Json::Write(Convert(ReadSource(files)).ShipStatic.Settings->RoomLocked->RefreshValues,
                                Engine::Json::Defaults::LeaveOut),
            watched)
            << root;
    }
}

} // namespace
