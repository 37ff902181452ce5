// The document's format, and what loading makes of it.
#include <fstream>

#include <gmock/gmock.h>

#include "design_data/records/collections.h"
#include "design_data/records/kinds.h"
#include "design_data/runtime/root_static.h"
#include "engine/json/json.h"
#include "tests/support/mutations.h"

using namespace Quarvel;
using namespace Quarvel::Design;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

namespace {

/// Has every section and every record with kinds. Its line breaks are only for the eye.
std::string SmallDocument() {
    // The path is relative, so the tests have to run from the folder that holds tests/. A file
    // that can't be opened gives an empty text here, not an error.
    std::ifstream file("tests/design_data/small_document.json");
    std::string text;
    // getline drops the line break and nothing is put in its place. Indentation would stay in the
    // text, and so in what is compared byte for byte.
    for (std::string line; std::getline(file, line);)
        text += line;
    return text;
}

template<class T>
std::string Compact(const T& record) {
    return Engine::Json::Write(record, Engine::Json::Defaults::LeaveOut);
}

std::string LoadedCondition(std::string_view json) {
    // The record is pasted in as text under the id 1, so a case may also close its own value and
    // go on with another key. Doubled braces are single ones to fmt.
    StaticData data =
        Load(fmt::format(R"({{"controller_elements_static":{{"condition_collection":{{"1":{0}}}}}}})", json));
    return Compact(data.ControllerElementsStatic.ConditionCollection.at(1));
}

TEST(Document, IsWrittenBackByteForByte) {
    std::string text = SmallDocument();
    RootStatic root(text);
    EXPECT_EQ(root.GetSerializeData(), text);
    EXPECT_EQ(Serialize(root.Data()), text);
    // Write without LeaveOut also writes the fields that hold their defaults; loading that and
    // serializing it has to drop them again.
    EXPECT_EQ(Serialize(Load(Engine::Json::Write(root.Data()))), text) << "with every default spelt out";
    EXPECT_THAT(CollectionOf(EntityType::Hero)->Ids(root.Data()), ElementsAre(12, 7));
}

TEST(Document, AnEmptyOneHasAllSectionsAndNoSettings) {
    StaticData data = Load("{}");
    // Counts the sections, so a new one in StaticData changes this number.
    EXPECT_EQ(StaticData::DescribeRecord().Fields.size(), 27u);
    EXPECT_TRUE(IsReset(Engine::TypeOf<StaticData>, &data));
    // Settings that the document lacks throw when they are read, with their name, instead of
    // passing for defaults.
    EXPECT_THAT([&] { return data.PerksStatic.PerkSettings->SlotUpgradePrices; },
                ThrowsMessage<std::logic_error>(HasSubstr("PerkSettings")));
    EXPECT_THAT([&] { data.HeroesStatic.HeroCollection.at(5); },
                ThrowsMessage<std::out_of_range>(HasSubstr("Hero with id 5")));
}

TEST(Document, ARuleKeepsOnlyWhatItsKindUses) {
    // Each pair is a condition and what is left of it after loading. Values that the kind has no
    // use for go, also inside nested records: road_id is dropped from the impact 1, while its
    // needed_execute stays. The 0 within int_param stays too, since leaving out defaults is for
    // fields and not for list items. The last case repeats the key 1, and nothing of the first
    // record's count is left.
    std::pair<const char*, const char*> cases[] = {
        {R"({"template_id":11407120,"value1":{},"value2":{"template_id":0,"win":true}})",
         R"({"template_id":11407120})"},
        {R"({"template_id":9575474,"value":{"template_id":12345,"count":3}})",
         R"({"template_id":9575474,"value":{"template_id":12345}})"},
        {R"({"template_id":8400498,"value":{"template_id":8400498},"scene_id":"a"})",
         R"({"template_id":8400498})"},
        {R"({"template_id":9737664,"condition_id":7,"int_param":[3,0,12]})",
         R"({"template_id":9737664,"condition_id":7,"int_param":[3,0,12]})"},
        {R"({"template_id":24495686,"impact":{"template_id":1,"road_id":2,"needed_execute":{"template_id":8400498}}})",
         R"({"template_id":24495686,"impact":{"template_id":1,"needed_execute":{"template_id":8400498}}})"},
        {"null", "{}"},
        {R"({"template_id":9712110,"count":2},"1":{"template_id":9712110})", R"({"template_id":9712110})"},
    };
    for (auto [json, loaded] : cases)
        EXPECT_EQ(LoadedCondition(json), loaded);
}

TEST(Document, OtherRecordsDropTheValuesOfOtherKindsButTheDocumentKeepsThem) {
    RootStatic root(R"({"cosmetics_static":{"cosmetics":{"4":{"type":15990292,"rarity":2,"id":5,"hero":7}}},
                        "client_element_static":{"client_state_elements":{"1":{}}},
                        "quest_static":{"settings":{"rewards":{"2":{}}}}})");
    // The typed record loses the hero, because this cosmetic's type doesn't use it; the text that
    // the root hands out still has it.
    EXPECT_EQ(Compact(root.Data().CosmeticsStatic.Cosmetics.at(4)), R"({"type":15990292,"rarity":2,"id":5})");
    EXPECT_THAT(root.GetSerializeData(), HasSubstr(R"("hero":7)"));
    EXPECT_TRUE(root.Data().ClientElementStatic.ClientStateElements.empty()) << "a Latin c makes another key";
    EXPECT_TRUE(root.Data().QuestStatic.Settings->Rewards.contains(QuestType::Weekly));
}

TEST(Document, ARefreshKeepsAbsentSettingsAndWhatWasHandedOut) {
    RootStatic root(SmallDocument());
    // These references are taken before the refreshes on purpose: callers may hold on to them, so
    // Init has to keep the objects where they are.
    const HeroesStatic& heroes = root.Data().HeroesStatic;
    const Hero& hero = heroes.HeroCollection.at(12);

    // The key x is no id. The refusal has to come before anything is replaced, so text and records
    // are the same afterwards.
    EXPECT_THAT([&] { root.Init(R"({"heroes_static":{"hero_collection":{"x":{}}}})"); },
                ThrowsMessage<Engine::Json::Error>(HasSubstr("heroes_static.hero_collection.x")));
    EXPECT_EQ(root.GetSerializeData(), SmallDocument());
    EXPECT_EQ(&heroes.HeroCollection.at(12), &hero);

    // The collection is replaced as a whole, 12 and 7 by 1, but the settings that this text
    // doesn't mention keep their values. Hero 12 is out of the collection and must still be
    // readable through the old reference.
    root.Init(R"({"heroes_static":{"hero_collection":{"1":{"id":1}}}})");
    EXPECT_THAT(CollectionOf(EntityType::Hero)->Ids(root.Data()), ElementsAre(1));
    EXPECT_EQ(heroes.HeroUpgradeSettings->EctoniumCurrencyId, 2);
    EXPECT_THAT(hero.Abilities, ElementsAre(3, 1));
}

TEST(Document, ADamagedOneLoadsOrIsRefusedWithAPlace) {
    std::string text = SmallDocument();
    // A fixed seed makes a failing mutation come back in the next run.
    Engine::Random::Generator random(1);
    int loaded = 0;
    for (int i = 0; i < 2000; i++) {
        try {
            Serialize(Load(Tests::Mutated(text, random)));
            loaded++;
        } catch (const Engine::Json::Error& error) {
            ASSERT_THAT(error.what(), testing::ContainsRegex("^JSON, .+: "));
        }
    }
    // Without this the test would also pass if nearly all mutations were refused and hardly any
    // got as far as Serialize.
    EXPECT_GT(loaded, 100);
}

TEST(Collections, EveryKindHasOneAndEveryCodeItsRow) {
    for (const Engine::EnumName& kind : DescribeEnum(EntityType{}).Names)
        EXPECT_EQ(CollectionOf(static_cast<EntityType>(kind.Value)) != nullptr, kind.Value != 0) << kind.Name;

    // Each type is visited once, which keeps shared rows from being counted twice and ends the
    // walk on records that contain themselves.
    std::set<const Engine::Type*> seen;
    std::size_t rows = 0;
    auto visit = [&](auto& self, const Engine::Type& type) -> void {
        if (!seen.insert(&type).second) return;
        if (type.Element) self(self, *type.Element);
        if (!type.Record) return;
        for (const Engine::Field& field : type.Record().Fields)
            self(self, *field.Type);
        if (const KindTable* kinds = KindsOf(type)) {
            rows += kinds->Rows.size();
            // Compares a count with a bool: exactly one row for a code other than 0, and none for
            // 0.
            for (const Engine::EnumName& code : kinds->Discriminator->Type->Enum().Names)
                EXPECT_EQ(std::ranges::count(kinds->Rows, code.Name, &KindTable::Row::Name), code.Value != 0)
                    << code.Name;
        }
    };
    visit(visit, Engine::TypeOf<StaticData>);
    EXPECT_EQ(rows, 115u);
}

TEST(Collections, AddAndRemoveByKind) {
    StaticData data = Load(SmallDocument());
    const Collection& heroes = *CollectionOf(EntityType::Hero);
    heroes.Add(data, 20);
    // The last argument is the place: 12, 7, 20 becomes 12, 21, 7, 20, and without 12 it is 21, 7,
    // 20.
    heroes.Add(data, 21, 1);
    EXPECT_TRUE(heroes.Remove(data, 12));
    EXPECT_FALSE(heroes.Remove(data, 12));
    EXPECT_THAT(heroes.Ids(data), ElementsAre(21, 7, 20));
    EXPECT_EQ(data.HeroesStatic.HeroCollection.at(21).Id, 21);
    EXPECT_EQ(static_cast<const Hero*>(heroes.Find(data, 7))->Order, 2);
}

} // namespace
