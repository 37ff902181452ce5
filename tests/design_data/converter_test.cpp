// From the designers' files to the document.
#include <gmock/gmock.h>

#include "design_data/authoring/converter.h"
#include "design_data/runtime/root_static.h"
#include "engine/json/json.h"
#include "tests/support/mutations.h"
#include "tests/support/temp_folder.h"

using namespace Quarvel;
using namespace Quarvel::Design;
using testing::HasSubstr;
using testing::ThrowsMessage;

namespace {

// Leaves out values that equal their defaults, which keeps the expected texts short. Empty lists
// and present but empty records still appear, so a test can tell an empty record from an absent
// one.
template<class T>
std::string Written(const T& record) {
    return Engine::Json::Write(record, Engine::Json::Defaults::LeaveOut);
}

// Returns the JSON of a record after Normalise. It normalises a second time to prove that a record
// already in order stays as it is.
template<class T>
std::string Normalised(std::string_view json) {
    T record = Engine::Json::Read<T>(json);
    Normalise(record);
    std::string once = Written(record);
    Normalise(record);
    EXPECT_EQ(Written(record), once);
    return once;
}

// Reads and converts, but without the checks that ConvertWhole adds. Most tests need only a
// fragment of a design, which those checks would refuse.
StaticData Converted(const SourceFiles& files) {
    return Convert(ReadSource(files));
}

// Wraps the nodes into a source file with one graph named G and the id 1, in the list given. The
// doubled braces are for fmt, which turns them into single ones; braces inside the arguments need
// no doubling.
SourceFiles WithGraph(std::string_view nodes, std::string_view list = "condition_collection") {
    return {{"ControllerElements.jsonc",
             fmt::format(R"({{"{0}": {{"G": {{"id": 1, "nodes": [{1}]}}}}}})", list, nodes)}};
}

TEST(Normalise, ARecordLosesTheRecordsOfOtherKindsAndKeepsTheirValues) {
    // The list of generators doesn't belong to this type, so its entry goes, while the flag beside
    // it stays: only records are dropped, not plain values. The distribution belongs to the type
    // and is created empty, so code that reads it finds a record.
    EXPECT_EQ(
        Normalised<RewardGenerator>(
            R"({"type":14023546,"use_all_generators":true,"reward_generators":[{}],"id":3,"heroes":[1]})"),
        R"({"type":14023546,"use_all_generators":true,"reward_generators":[],"id":3,"cosmetics_type_distribution":[],)"
        R"("amount_distribution":{"ranges":[]},"heroes":[1],"perks":[]})");
    // The condition and the impact are replaced by the records this type has, such as wait_control
    // with its context. The plain values hero_id and seconds survive.
    EXPECT_EQ(
        Normalised<TutorialSlide>(
            R"({"type":20761126,"wait_condition":{},"impact":{},"hero_id":4,"seconds":2})"),
        R"({"type":20761126,"wait_control":{"context":{}},"condition":{"refresh_values":{}},"states":[],"trigger_state":{},)"
        R"("active_controls":[],"condition_states":[],"seconds":2,"hero_id":4})");
    // With another type it is the states that keep their entry and the active controls that lose
    // it.
    EXPECT_EQ(
        Normalised<TutorialSlide>(R"({"type":13161326,"states":[{}],"active_controls":[{}]})"),
        R"({"type":13161326,"condition":{"refresh_values":{}},"states":[{}],"trigger_state":{},"active_controls":[],"condition_states":[]})");
    EXPECT_EQ(Normalised<MatchRewardLogic>(R"({"type":15755108,"value":1,"values":[{}]})"),
              R"({"type":15755108,"value":1,"values":[]})");
    // The list of products holds plain ids, so it stays, whereas the records price and reward go.
    EXPECT_EQ(Normalised<Product>(R"({"type":14113804,"amount":2,"price":{},"products":[1],"reward":{}})"),
              R"({"type":14113804,"amount":2,"products":[1],"rewards":[]})");
    EXPECT_EQ(Normalised<ConditionNode>(R"({"template_id":26140732,"context":{}})"),
              R"({"template_id":26140732,"link":{}})");
    // Without a type there is nothing to judge by, so even a record that another type would lose
    // is left alone.
    EXPECT_EQ(Normalised<Product>(R"({"price":{}})"), R"({"price":{},"products":[],"rewards":[]})")
        << "no kind, no change";
}

TEST(Normalise, AnInlineGeneratorTakesItsOwnersId) {
    auto generator = Engine::Json::Read<RewardGenerator>(
        R"({"type":25553582,"id":8,"reward_generator":{"type":18050306}})");
    Normalise(generator);
    // The inline generator was written without an id, so it takes the 8 of the generator that
    // contains it.
    EXPECT_EQ(generator.Element->RewardGenerator->Id, 8);
    // Changing the kind alone drops nothing; the generator that no longer fits goes with the next
    // Normalise.
    generator.Element->Type = CompositeRewardGeneratorElementType::LinkCompositeRewardGeneratorElement;
    Normalise(generator);
    EXPECT_FALSE(generator.Element->RewardGenerator);
}

TEST(Normalise, SettingsAreFoundByTheirCodes) {
    StaticData data;
    // In fresh data the settings don't exist yet, so the lookup gives null. Normalise creates
    // them, after which each code of the enum must lead to a record.
    EXPECT_EQ(GetSettings(data, SettingsType::ShipSettings).Value, nullptr);
    Normalise(data);
    for (const Engine::EnumName& code : DescribeEnum(SettingsType{}).Names)
        EXPECT_NE(GetSettings(data, static_cast<SettingsType>(code.Value)).Value, nullptr) << code.Name;
    // The lookup hands out the address of the record inside the data, not a copy, so changes made
    // through it reach the document.
    EXPECT_EQ(GetSettings(data, SettingsType{24935928}).Value,
              data.MatchmakingStatic.TeamBalancerSettings.get());
    EXPECT_EQ(GetSettings(data, SettingsType{}).Value, nullptr);
    // GetSettings brings the record it returns into order, so the part removed here is back after
    // the call. It is no plain read: the data may change under it.
    data.ShipStatic.Settings->UnlockRoom.reset();
    GetSettings(data, SettingsType::ShipSettings);
    EXPECT_TRUE(data.ShipStatic.Settings->UnlockRoom);
}

// A rule can call a graph by name, as if it were a function. The result refers to the graph by its
// id 40 and carries the arguments 5 and 7 in int_param; the graph's nodes aren't copied into it.
TEST(Convert, ALinkToAGraphBecomesAnInternalNode) {
    StaticData data =
        Converted({{"ControllerElements.jsonc", R"json({"condition_collection": {"Pair": {"id": 40,
                                    "params": [{"type": "Value"}, {"type": "Value"}], "nodes": [{"template_id": "ConditionTrue"}]}}})json"},
                   {"Ship.jsonc", R"json({"settings": {"room_locked": "not Pair(5, 7)"}})json"}});
    EXPECT_EQ(
        Written(data.ShipStatic.Settings->RoomLocked->Value),
        R"({"template_id":9575474,"value":{"template_id":9737664,"condition_id":40,"int_param":[5,7]}})");
}

TEST(Convert, AGraphIsFlattenedFromItsRoot) {
    // Converts one graph and returns it as nested JSON. WithGraph gives it the id 1, hence the
    // lookup.
    auto flat = [](std::string_view nodes) {
        return Written(Converted(WithGraph(nodes)).ControllerElementsStatic.ConditionCollection.at(1));
    };
    // The root is the condition that no port leads to, here node 2. Nodes 0 and 3 are led to by
    // its port, and node 1 is a formula, which can't be the root of a condition. Of the two links
    // in value1 only the first is taken, and the empty value2 is left out, so nodes 1 and 3
    // vanish.
    EXPECT_EQ(flat(R"({"template_id": "ConditionTrue"}, {"template_id": "FormulaRand"},
                      {"template_id": "ConditionConjunction", "ports": {"value1": [0, 3], "value2": []}}, {"template_id": "ConditionRoad"})"),
              R"({"template_id":11407120,"value1":{"template_id":8400498}})");
    // A node that two ports share is written out twice, because the nested form has no way to
    // point at a common node.
    EXPECT_EQ(
        flat(
            R"({"template_id": "ConditionDisjunction", "ports": {"value1": [1], "value2": [1]}}, {"template_id": "ConditionTrue"})"),
        R"({"template_id":9537774,"value1":{"template_id":8400498},"value2":{"template_id":8400498}})");

    // A graph can in turn call a rule by name. What is linked to the port formula_param becomes
    // the argument, and its 2.6 must arrive unrounded.
    SourceFiles files = WithGraph(
        R"({"template_id": "FormulaInternal", "formula_id": "Twice", "ports": {"formula_param": [1]}},
                                     {"template_id": "FormulaValue", "value": 2.6})",
        "formula_collection");
    files["a.rules"] = "formula Twice(x) = 2 * x";
    EXPECT_THAT(Written(Converted(files).ControllerElementsStatic.FormulaCollection.at(1)),
                HasSubstr(R"("internal_params":[],"formula_param":{"template_id":21581472,"value":2.6})"));
}

TEST(Convert, RulesAreTrimmedToTheirKindAndOtherRecordsAreNot) {
    // As the designers' tool leaves them after a change of their kinds.
    Source source;
    // The points and Then don't belong to this kind of impact, but NeededExecute does. Unlike
    // Normalise, the conversion removes the plain value 3 from a rule as well.
    ImpactNode impact{.TemplateId = ImpactTemplate::ImpactMatchResult, .RequiredPoints = 3};
    impact.NeededExecute = ConditionNode{.TemplateId = ConditionTemplate::ConditionTrue};
    impact.Then.emplace();
    source.Data.ShipStatic.Settings.emplace().UnlockRoom.emplace().Value = impact;
    // A price is no rule, so its amount stays although NoPrice has no use for one.
    source.Data.PerksStatic.PerkSettings.emplace().SlotUpgradePrices = {
        {.Type = PriceType::NoPrice, .Amount = 3}};
    StaticData data = Convert(source);
    EXPECT_EQ(Written(data.ShipStatic.Settings->UnlockRoom->Value),
              R"({"template_id":15768418,"needed_execute":{"template_id":8400498},"rewards":[]})");
    EXPECT_EQ(data.PerksStatic.PerkSettings->SlotUpgradePrices.at(0).Amount, 3);
}

// Each case holds a source with one mistake and a part of the message it must cause. A mistake
// found while reading is placed by file and line; one that shows only in the finished records is
// placed by file and path.
TEST(Convert, EachMistakeIsToldWithItsPlace) {
    auto file = [](const char* name, const char* text) { return SourceFiles{{name, text}}; };
    std::pair<SourceFiles, const char*> cases[] = {
        {file("Heroes.jsonc", "{\"hero_collection\": {\"Lynx\": {\"id\": 1}},\n\"hero_upgrade_settings\": "
                              "{\"start_heroes\": [{\"hero_id\": \"Lyns\"}]}}"),
         "Heroes.jsonc:2: there is no Hero named Lyns; is Lynx meant?"},
        {file("Heroes.jsonc",
              R"({"hero_collection": {"A": {"id": 1}}, "ragdoll_collection": {"B": {"id": 1}}})"),
         "Heroes.jsonc:1: the id 1 belongs to the Hero A already"},
        {file("Heroes.jsonc", R"({"hero_collection": {"A": {"id": 1}, "A": {"id": 2}}})"),
         "Heroes.jsonc:1: the key \"A\" comes twice"},
        {file("Heroes.jsonc", R"({"hero_collection": {"A": {}}})"), "A needs an id above 0"},
        {file("Heroes.jsonc", R"({"hero_collection": {"A": {"id": 1, "speed": 2}}})"),
         "Hero has no \"speed\""},
        {file("Heroes.jsonc", R"({"hero_collection": {"A": {"id": 1, "order": 1.5}}})"),
         "1.5 doesn't fit: expected a whole number"},
        {file("Heroes.jsonc", R"({"hero_collection": {"A": {"id": 1, "abilities": [77]}}})"),
         "Heroes.jsonc: hero_collection.A.abilities.1: there is no Ability with id 77"},
        {file("Heroes.jsonc", "{\n\n\"hero_collection\": {} {}"), "Heroes.jsonc:3: expected , or }, found {"},
        {file("Heros.jsonc", "{}"), "Heros.jsonc:1: the design has no section"},
        {file("Quest.jsonc", R"({"settings": {"rewards": {"Daily": {}, "1": {}}}})"),
         "the key \"1\" comes twice"},
        {file(
             "Ship.jsonc",
             R"({"settings": {"room_locked": {"value": {"template_id": "ConditionInternal", "condition_id": 9}}}})"),
         "Ship.jsonc: settings.room_locked.value.condition_id: there is no Condition with id 9"},
        {file("Ship.jsonc", R"({"settings": {"room_locked": "Internal"}})"),
         "settings.room_locked.value: it calls no rule"},
        {file("Ship.jsonc", R"({"settings": {"room_locked": {"value": {"template_id": 12345}}}})"),
         "12345 is no kind of ConditionNode"},
        {file("Ship.jsonc", R"({"settings": {"unlock_room": "While { Shop }"}})"),
         "a loop without \"while\" never ends"},
        {file("Rules/a.rules", "condition A = B\n\ncondition B = true and A"), "it leads back to itself"},
        {file("Rules/a.rules", "\nimpact A { A }"), "Rules/a.rules:2: A: it leads back to itself: A > A"},
        {{{"Tasks.jsonc", R"({"task_collection": {"T": {"id": 1, "available": "IsEasy"}}})"},
          {"a.rules", "condition IsEasy = any Quest where Quest(Context, Daily): true"}},
         "it leads back to itself"},
        {file("Roads.jsonc", R"({"road_collection": {"R": {"id": 1, "available": "Road"}}})"),
         "Roads.jsonc: road_collection.R: it leads back to itself: R > R"},
        {file("Ship.jsonc", R"({"settings": {"room_locked": {"value": {"template_id": "ConditionEqual"}}}})"),
         R"(a comparison needs its "equal_type")"},
        {file("Shop.jsonc",
              "{\"products\": {\"A\": {\"id\": 1, \"type\": \"StaticProduct\",\n\"amount\": 4}}}"),
         R"(Shop.jsonc:2: StaticProduct has no "amount")"},
        {file("Shop.jsonc", R"({"products": {"A": {"id": 1, "amount": 4}}})"),
         R"(Product without "type" has no "amount")"},
        {{{"Shop.jsonc", R"({"products": {"A": {"id": 1, "type": "StaticProduct", "reward": "100 Box"}}})"},
          {"RewardGenerators.jsonc", R"({"reward_generator_collection": {"Box": {"id": 2}}})"}},
         R"(RewardGeneratorLink has no "amount")"},
        {file(
             "Ship.jsonc",
             R"({"settings": {"unlock_room": {"value": {"template_id": "ImpactClearQuests", "then": "Shop"}}}})"),
         R"(ImpactClearQuests has no "then")"},
        {file("Shop.jsonc",
              R"({"products": {"A": {"id": 1, "type": "HeroCardsRandomProduct", "amount": -4}}})"),
         "Shop.jsonc: products.A.amount: it is below 0"},
        {file("Rules/a.rules", "formula A(x) = x formula B = A"),
         "Rules/a.rules:1: B: A takes 1 arguments, not 0"},
        {file("Rules/a.rules", "formula Time = 1"), "Time is a word of the language"},
        {{{"a.rules", "formula A = M[1]"},
          {"Counters.jsonc",
           R"({"constant_entity_map": {"M": {"id": 1, "value": {"entity_type": "ConstantMapCollection", "entities": {"M": "A"}}}}})"}},
         "it leads back to itself"},
        {file(
             "Shop.jsonc",
             R"({"products": {"A": {"id": 1, "type": "LogicProduct", "products": ["B"]}, "B": {"id": 2, "type": "RandomProduct", "rewards": [{"product": "A"}]}}})"),
         "Shop.jsonc: products.A: it leads back to itself: A > B > A"},
        {file(
             "RewardGenerators.jsonc",
             R"({"reward_generator_collection": {"A": {"id": 1, "type": "MultiplierRewardGenerator", "reward_generator": "A"}}})"),
         "A > A"},
        {file("Interface.jsonc", R"({"windows": {"Lobby": 1}})"), "The interface has no \"windows\""},
        {file("ControllerElements.jsonc", R"({"rules": {}})"), "has no \"rules\""},
        {WithGraph(""), "ControllerElements.jsonc:1: G: it has no root"},
        {WithGraph(R"({"template_id": "ConditionNegation", "ports": {"value": [0]}})"), "G: it has no root"},
        {WithGraph(
             R"({"template_id": "ConditionNegation", "ports": {"value": [1]}}, {"template_id": "ConditionNegation", "ports": {"value": [1]}})"),
         "the ports of node 1 lead back to it"},
        {WithGraph(
             R"({"template_id": "ConditionNegation", "ports": {"value": [1]}}, {"template_id": "FormulaRand"})"),
         "can't take the formula of node 1"},
        {WithGraph(R"({"template_id": "ConditionNegation", "ports": {"value": [5]}})"), "leads to no node"},
        {WithGraph(
             R"({"template_id": "ConditionNegation", "ports": {"value1": [1]}}, {"template_id": "ConditionTrue"})"),
         "node 0 has no port \"value1\""},
    };
    // Both the type and the text are checked: another exception, or none, fails the case.
    for (const auto& [files, message] : cases)
        EXPECT_THAT([&] { Converted(files); }, ThrowsMessage<SourceError>(HasSubstr(message)));
}

// A circle is judged by the rule together with the entity it is asked about. The same rule may
// come up twice on the way, as long as it is asked about another entity.
TEST(Convert, OnlyARuleThatAsksItselfLeadsInACircle) {
    // The first argument is the rule of Profile and the second that of Trophies, the reverse of
    // their order in the file. With the rule "true" a road asks nothing further and ends the
    // chain.
    auto roads = [](const char* profile, const char* trophies, const char* rules = "") -> SourceFiles {
        return {{"Roads.jsonc",
                 fmt::format(R"~({{"road_collection": {{"Trophies": {{"id": 1, "available": "{0}"}},
                 "Profile": {{"id": 2, "available": "{1}"}}}}}})~",
                             trophies, profile)},
                {"a.rules", rules}};
    };
    // The rules of tasks ask through quests: EasyWin leads to the task Win and EasyPlay to Play.
    // The quests in between don't appear in the reported circle.
    auto tasks = [](const char* win, const char* play) -> SourceFiles {
        return {{"Tasks.jsonc", fmt::format(R"~({{"task_collection": {{"Win": {{"id": 1, "available": "{0}"}},
                 "Play": {{"id": 2, "available": "{1}"}}}}}})~",
                                            win, play)},
                {"Quest.jsonc", R"({"quest_collection": {"EasyWin": {"id": 3, "task_id": "Win"},
                 "EasyPlay": {"id": 4, "task_id": "Play"}}})"}};
    };
    // "with" sets the entity that the rule behind the colon is asked about, so the trophies text
    // asks whether the road Trophies is available, whichever road it is written on.
    const char *trophies = "with Road.Trophies: Road(IsAvailable)",
               *profile = "with Road.Profile: Road(IsAvailable)",
               *play = "with Quest.EasyPlay: Quest(Context, Daily)",
               *win = "with Quest.EasyWin: Quest(Context, Daily)",
               *isOpen = "condition IsOpen = Road(IsAvailable)";
    // In the second case IsOpen is asked for Profile and leads on to Trophies, where it ends. In
    // the fifth, Profile asks IsOpen without naming another road, so the question comes back to
    // Profile itself. Asking for any road does the same, because Profile is one of them.
    const std::pair<SourceFiles, const char*> cases[] = {
        {roads(trophies, "true"), nullptr},
        {roads("with Road.Trophies: IsOpen", "true", isOpen), nullptr},
        {roads(trophies, profile), "Trophies > Profile > Trophies"},
        {roads("with Road.Trophies: IsOpen", "with Road.Profile: IsOpen", isOpen),
         "Trophies > IsOpen > Profile > IsOpen > Trophies"},
        {roads("IsOpen", "true", isOpen), "Profile > IsOpen > Profile"},
        {roads(profile, "true"), "Profile > Profile"},
        {roads("any Road where Road(IsAvailable): true", "true"), "Profile > Profile"},
        {tasks(play, "true"), nullptr},
        {tasks(play, win), "Win > Play > Win"},
        {tasks(win, "true"), "Win > Win"},
    };
    // A null circle marks a source that must convert. Otherwise the message has to end with the
    // whole chain, so a longer one would fail.
    for (const auto& [files, circle] : cases)
        if (circle)
            EXPECT_THAT([&] { Converted(files); }, ThrowsMessage<SourceError>(EndsWith(circle)));
        else
            EXPECT_NO_THROW(Converted(files)) << PrintToString(files);
}

TEST(Convert, AllMistakesAreToldAtOnceAndOnlyThose) {
    // Lose has a taken id and a misspelt type, yet its name still counts as declared: quest B may
    // refer to it without causing a further message. Only Wim is an unknown task.
    SourceFiles files = {
        {"Tasks.jsonc", R"({"task_collection": {"Win": {"id": 1}, "Lose": {"id": 1, "type": "Comon"}}})"},
        {"Quest.jsonc", R"({"quest_collection": {
  "A": {"id": 2, "task_id": "Wim", "dificulty": "Easy"},
  "B": {"id": 3, "task_id": "Lose", "max_progress": "x"}}})"},
        {"Ship.jsonc", R"({"settings": {"room_locked": "1 +"}})"},
        {"a.rules", "impact Pay {\n  Coins += 1\n  Gems += 1\n}"}};
    try {
        // Reading alone must already throw, and one exception carries all the messages, a line for
        // each. Reaching FAIL means that the mistakes went unnoticed.
        ReadSource(files);
        FAIL();
    } catch (const SourceError& mistakes) {
        std::istringstream lines(mistakes.what());
        std::vector<std::string> told;
        for (std::string line; std::getline(lines, line);)
            told.push_back(line);
        // The matcher allows any order but no surplus line, so a mistake that merely follows from
        // another one would show up here.
        EXPECT_THAT(
            told,
            testing::UnorderedElementsAre(
                HasSubstr("the id 1 belongs to the Task Win already"),
                HasSubstr("Comon is none of None, ConcreteHero, AllHero, Common, Mode; is Common meant?"),
                "Quest.jsonc:2: there is no Task named Wim; is Win meant?",
                "Quest.jsonc:2: Quest has no \"dificulty\"; is difficulty meant?",
                HasSubstr("Quest.jsonc:3: \"x\" doesn't fit"), HasSubstr("Ship.jsonc:1: "),
                "a.rules:2: there is no Counter named Coins", "a.rules:3: there is no Counter named Gems"));
    }
}

// Tries rules of growing depth, from "true" up to 199 times "not". Each must either survive the
// whole way through Convert, Serialize and Load or be refused with the message about nesting; a
// document that can be written but not loaded again would fail the test.
TEST(Convert, ARuleThatIsTooDeepToBeWrittenIsRefused) {
    std::string nots;
    int converted = 0;
    for (int depth = 0; depth < 200; depth++, nots += "not ") {
        try {
            Load(Serialize(Converted({{"a.rules", "condition A = " + nots + "true"}})));
            converted++;
        } catch (const SourceError& error) {
            ASSERT_THAT(error.what(), HasSubstr("nested too deeply"));
        }
    }
    // Without this the test would also pass if each depth were refused. At least 41 have to work.
    EXPECT_GT(converted, 40);
}

// Damages the packaged design in one spot per case and expects ConvertWhole to name the gap. These
// rules concern how records fit together, for example that a hero has skins of the right rarities
// or that a league shows the rating change a match really pays.
TEST(Convert, WhatTheGameTakesForGrantedIsAskedFor) {
    struct Case {
        const char *File, *Old, *New, *Gap;
    };
    // Old is replaced by New in File, and Gap is part of the message expected. Raising a range's
    // minimum from 3 to 9 while its maximum stays 7 gives "9 is above its max_value 7". Turning
    // the 1 of DailyChips into a 2 asks for a product that isn't there, as these are counted from
    // 0, unlike the entries of a path.
    const Case cases[] = {
        {"Heroes.jsonc", R"(, "career_quests": "WispCareer")", "",
         R"(Heroes.jsonc: hero_collection.Wisp: it needs "career_quests")"},
        {"Counters.jsonc", R"("[CareerNode.Wisp1, CareerNode.Wisp2]")",
         R"({"entity_type": "CareerNode", "entities": []})",
         "hero_collection.Wisp: its career has no chapter"},
        {"Cosmetics.jsonc", R"("hero": "Wisp", "rarity": "Epic")", R"("hero": "Wisp", "rarity": "Common")",
         "hero_collection.Wisp: it needs a HeroSkin of a rarity that bots draw"},
        {"Cosmetics.jsonc", R"("hero": "Wisp", "rarity": "Common")", R"("hero": "Wisp", "rarity": "Epic")",
         "hero_collection.Wisp: it needs one HeroSkin of the default rarity"},
        {"Quest.jsonc", R"("difficulty": "Hard", "task_id": "BeTheBest")", R"("task_id": "BeTheBest")",
         "Quest.jsonc: quest_collection.WeeklyBeTheBest: settings.rewards has nothing for its type and "
         "difficulty, Weekly and None"},
        {"Quest.jsonc", R"(, "task_id": "BeTheBest")", "", R"(WeeklyBeTheBest: it needs "task_id")"},
        {"Match.jsonc", R"("available_levels": ["GemArena"],)", "",
         "Match.jsonc: level_config_collection.GemGrab: it needs a level"},
        {"Heroes.jsonc", R"(, "upgrade_price": "1900 Coins")", "",
         R"(Heroes.jsonc: hero_upgrade_settings.hero_levels.10: it needs "upgrade_price")"},
        {"Heroes.jsonc", R"({"hero_id": "Lynx", "level": 1})", R"({"hero_id": "Lynx"})",
         R"(hero_upgrade_settings.start_heroes.3: it needs "level")"},
        {"Leagues.jsonc", R"("required_rating": 0)", R"("required_rating": 10)",
         "Leagues.jsonc: league_collection: no league begins at 0"},
        {"DeltaPurposes.jsonc",
         R"~({"road": "Trophies", "get_status": "StatusOn(Road.Trophies, PurposeLevel)"},)~", "",
         "purposes_collection.SilverLeague: settings.refresh_current_purpose_data_list has no status"},
        {"DeltaPurposes.jsonc", R"("road": "Trophies", "road_level": 23)",
         R"("road": "Trophies", "road_level": 26)",
         "purposes_collection.StarLeague: its road has no level 26"},
        {"MatchResult.jsonc", R"({"league_id": "Gold", "value": 26},)", "",
         "MatchResult.jsonc: reward_types.RatingWon: it has no value for the league Gold"},
        {"Leagues.jsonc", R"("win_rating_change": 26)", R"("win_rating_change": 27)",
         "league_collection.Gold: it shows a change of the rating by 27, but a match pays 26"},
        {"Shop.jsonc", R"(, "price": "25 Crystals")", "", R"(Shop.jsonc: products.ToyBox: it needs "price")"},
        {"Shop.jsonc", R"(, "type": "StaticProduct", "reward": "DailyGift", "price": "NoPrice")", "",
         R"(products.DailyGift: it needs "type")"},
        {"Shop.jsonc", R"(if AccountLevel < 12 then 0 else 1)", "if AccountLevel < 12 then 0 else 2",
         "products.DailyChips: it has no product 2; the first is 0"},
        {"Quest.jsonc", R"(, "max_progress": 12)", "", R"(EasyEliminate: it needs "max_progress")"},
        {"Heroes.jsonc", R"("perk_ids": ["Gust", "Unquiet"])", R"("perk_ids": ["Gust"])",
         "perk_collection.Unquiet: no ability of its hero and slot has it"},
        {"Shop.jsonc", R"("product": "EssenceFlask", )", "",
         R"(Shop.jsonc: products.DailyExtra.rewards.1: it needs "product")"},
        {"Cosmetics.jsonc", R"("rarity": "Common", "order": 0)", R"("order": 0)", R"(it needs "rarity")"},
        {"Tasks.jsonc", R"(, "finish_match_impact": "if Won { temp.Gained = 1 }")", "",
         R"(Tasks.jsonc: task_collection.Win: it needs "finish_match_impact")"},
        {"Roads.jsonc", R"("required_points": 80,)", R"("required_points": 30,)",
         "road_collection.Trophies: level 2 asks for no more than the one before"},
        {"RewardGenerators.jsonc", R"({"min_value": 3, "max_value": 7, "weight": 1})",
         R"({"min_value": 3, "max_value": 7})",
         R"(FewCrystals.amount_distribution: the weights of its "ranges" sum to 0)"},
        {"RewardGenerators.jsonc", R"({"min_value": 3, "max_value": 7,)",
         R"({"min_value": 9, "max_value": 7,)",
         R"(FewCrystals.amount_distribution.ranges.1: its "min_value" 9 is above its "max_value" 7)"},
        {"RewardGenerators.jsonc", R"("max_value": 1.3)", R"("max_value": 0.3)",
         R"(ranges.1: its "min_value" 0.7 is above its "max_value" 0.3)"},
        {"Cosmetics.jsonc", R"({"max_player_rating": 0, "probability": 0.15})",
         R"({"max_player_rating": 900, "probability": 0.15})", "must begin at the rating 0"},
        {"Cosmetics.jsonc", R"({"max_player_rating": 800, "probability": 0.4})",
         R"({"max_player_rating": 0, "probability": 0.4})", "must stand by rising rating"},
        {"RewardGenerators.jsonc", R"("heroes_count": 1, "currency_amount": 8)", R"("heroes_count": 1)",
         R"(reward_generator_collection.FewCards: it needs "currency_amount")"},
        {"Rules/Quests.rules", "condition Won = LastResult(MatchResult, true)",
         "condition Won = LastResult(MatchResult, true) and DialogShown",
         "an impact asks ConditionDialogShown, which the backend can't answer"},
        {"Counters.jsonc", R"({"type": "MaxRating", "counter_id": "MaxRating"},)", "",
         "settings.counter_type_collection: it needs one counter of the type MaxRating"},
    };
    const SourceFiles packaged = ReadSourceFiles(SourceFolder());
    // The untouched design has to pass first; otherwise a message below might come from the design
    // and not from the damage.
    EXPECT_NO_THROW(ConvertWhole(ReadSource(packaged)));
    for (const Case& each : cases) {
        SourceFiles files = packaged;
        std::string& text = files.at(each.File);
        // Only the first occurrence is replaced, so Old must be long enough to hit the right spot.
        // If it is no longer found, replace throws std::out_of_range, and a case that has gone
        // stale fails instead of testing an undamaged design.
        text.replace(text.find(each.Old), std::strlen(each.Old), each.New);
        // The plain conversion must still accept the text, which proves that the gap is found by
        // the checks of ConvertWhole and isn't a mistake in the case itself.
        EXPECT_NO_THROW(Converted(files)) << each.Gap;
        EXPECT_THAT([&] { ConvertWhole(ReadSource(files)); },
                    ThrowsMessage<SourceError>(HasSubstr(each.Gap)));
    }
}

TEST(Convert, ADamagedSourceConvertsOrIsRefusedWithAPlace) {
    const SourceFiles packaged = ReadSourceFiles(SourceFolder());
    // A fixed seed repeats the same damage on each run, so a failure can be reproduced. The
    // generator lives across the loop and goes on from file to file.
    Engine::Random::Generator random(2);
    for (const auto& [path, text] : packaged) {
        // Starts from the intact files each time, so just one file is damaged.
        SourceFiles files = packaged;
        files[path] = Tests::Mutated(text, random);
        try {
            // Damage that still reads as a valid design must also survive being written and
            // loaded. An exception other than SourceError isn't caught here and fails the test.
            Load(Serialize(Converted(files)));
        } catch (const SourceError& error) {
            // The message must begin with the path of a source file. The pattern allows only
            // letters and slashes before the ending, so a file name with a digit or an underscore
            // would need it widened.
            EXPECT_THAT(error.what(), testing::ContainsRegex("^[A-Za-z/]+\\.(jsonc|rules):"));
        }
    }
}

} // namespace
