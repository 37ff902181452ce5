/*
 * Reads a catalog of texts and entities from a folder, checks what it holds and what it reports,
 * and writes it back. The fixture's folder starts with the definitions; a test adds its own files
 * before it calls Read, which combines them with the name table. Mistakes met while reading go to
 * the log and don't stop it, whereas FindMistakes returns what the finished content lacks. The
 * later tests run on the packaged data instead.
 */
#include "design_data/storage/content_catalog.h"

#include <gmock/gmock.h>

#include "design_data/storage/scriptable_storage.h"
#include "foundation/configs/shared_entity_components.h"
#include "tests/log_lines.h"
#include "tests/support/temp_folder.h"

namespace Quarvel {
namespace {

using namespace testing;

// Three named entities and the definitions that content files refer to. Badge is defined for both
// Locale and Sprite, so the bare name is ambiguous and a file has to write Sprite/Badge. In the
// Hero collection the question mark makes that slot optional, while Name and Icon are required.
struct Catalog : Test {
    Catalog() {
        Names.Add(EntityType::Hero, "Lynx", 1);
        Names.Add(EntityType::Hero, "Silent", 2);
        Names.Add(EntityType::Perk, "Bark", 3);
        Folder.Write("Data/EntityTypes.json", R"({
  "Definitions": {
    "Locale": {"Name": 11, "Badge": 12},
    "Sprite": {"Icon": 21, "Badge": {"Id": 22, "Default": "star"}},
    "Template": {},
    "Texture": {},
    "Color": {},
    "Gradient": {},
    "VideoClip": {}
  },
  "Collections": {"Hero": [{"Name": "Name", "ViewId": "Dialogs"}, "Icon", "Sprite/Badge?"]},
  "Localization": {"IsPost": true}
}
)");
    }
    ContentCatalog Read() { return ContentCatalog::Read(Folder.Path, Names); }

    // Declared first, so it is there before the other members and outlives them.
    LogLines Log;
    Tests::TempFolder Folder;
    Design::NameTable Names;
};

TEST_F(Catalog, FilesByTopicAreOneCatalogAndAreWrittenBackAsTheyCame) {
    Folder.Write("Texts/A.json", "{\n  \"buy\": \"Buy\",\n  \"shop\": [\"Shop\", \"Магазин\"]\n}\n");
    // The first text is the base, the second is Russian and the third English. An empty one falls
    // back to the base, so "bye" is "Bye" in Russian and "Farewell" in English.
    Folder.Write("Texts/Deep/B.json", "{\n  \"bye\": [\"Bye\", \"\", \"Farewell\"]\n}\n");
    Folder.Write("Entities/Heroes.json", R"({
  "Hero/Lynx": {"Params": ["Health"], "Name": {"Values": "Lynx", "Meta": {"hero": "x"}}},
  "4001": {"Icon": {"Glyph": "fire", "Top": "$Sun.Top"}}
}
)");
    // Hero/Lynx stands in two files; their lines add up to one entity as long as they don't name
    // the same slot.
    Folder.Write("Entities/Icons.json", R"({
  "Param/Health": {"Id": 10000, "Type": "Heal", "Name": "Health", "Icon": "heart"},
  "PerkGroup/Tough": {"Id": 10007, "Perks": ["Bark"]},
  "PerkGroup/Second": {"Id": 10001, "Perks": ["Bark"]},
  "Hero/Lynx": {"Icon": "cat", "Sprite/Badge": "Gui/Badge"}
}
)");
    ContentCatalog catalog = Read();
    EXPECT_THAT(Log.Texts, IsEmpty());

    EXPECT_THAT(catalog.Locales.GetLocales(LocaleType::Ru),
                UnorderedElementsAre(Pair("buy", "Buy"), Pair("shop", "Магазин"), Pair("bye", "Bye")));
    EXPECT_EQ(catalog.Locales.GetLocales(LocaleType::En)["bye"], "Farewell");
    const auto& content = catalog.Content;
    EXPECT_THAT(content.GetEntityLocales(LocaleType::En),
                ElementsAre(Pair(ContentId{1, 11}, "Lynx"), Pair(ContentId{10000, 11}, "Health")));
    EXPECT_THAT(content.All(ContentType::Sprite),
                ElementsAre(Key(ContentId{1, 21}), Key(ContentId{1, 22}), Key(ContentId{4001, 21}),
                            Key(ContentId{10000, 21})));
    EXPECT_THAT(content.AllParams()[0].Values, ElementsAre(MatchParamData{10000, MatchParamType::Heal}));
    // Bark is listed in two groups, yet it yields a single pair.
    EXPECT_THAT(content.AllPerkParams(), ElementsAre(Pair(3, 10007)));
    EXPECT_EQ(content.AllTechNames()[2], "Silent");
    // The next free id follows the highest one, 10007, and not the last one read, 10001. The new
    // group is still empty and leaves no trace in the files written below.
    EXPECT_EQ(content.Params.AddPerkValue().EntityId, 10008);

    FileTexts written = catalog.Write(Names);
    // The loop compares only files that exist in the folder, so the count is what catches an extra
    // one: four files of this test and the definitions.
    EXPECT_EQ(written.size(), 5u);
    for (const auto& [file, text] : Folder.Files())
        EXPECT_EQ(written[file], text);
}

TEST_F(Catalog, ALineForManyEntitiesHoldsWhereOneSaysNothingItself) {
    Folder.Write("Entities/All.json", R"({
  "Param/Health": {"Id": 10000, "Type": "Heal"},
  "Hero/*": {"Params": ["Health"], "Name": "Sir $Each", "Icon": "Heroes/$Each/Icon"},
  "Hero/L*": {"Icon": "never", "Sprite/Badge": "letter"},
  "Hero/Lynx": {"Name": "Lynx"}
}
)");
    ContentCatalog catalog = Read();
    EXPECT_THAT(Log.Texts, IsEmpty());
    auto& content = catalog.Content;
    auto icon = [&](int id) { return content.GetEntity(id)->Find(ContentType::Sprite, 21)->Value.Text; };
    EXPECT_EQ(icon(1), "\"Heroes/Lynx/Icon\"");
    EXPECT_EQ(icon(2), "\"Heroes/Silent/Icon\"");
    EXPECT_THAT(content.GetEntityLocales(LocaleType::En),
                UnorderedElementsAre(Pair(ContentId{1, 11}, "Lynx"), Pair(ContentId{2, 11}, "Sir Silent")));
    EXPECT_TRUE(content.GetEntity(1)->Find(ContentType::Sprite, 22));
    EXPECT_FALSE(content.GetEntity(2)->Find(ContentType::Sprite, 22));
    EXPECT_THAT(content.GetEntity(2)->Params, ElementsAre(10000));

    std::string file = "Entities/All.json";
    // Values filled in by a pattern aren't spelled out for each entity; the pattern itself is
    // written again.
    EXPECT_EQ(catalog.Write(Names)[file], Folder.Files()[file]);
    // Once a value differs from what the pattern gives, the entity gets a line of its own with
    // just that slot. The text is JSON, hence the inner quotes.
    content.GetEntity(2)->Find(ContentType::Sprite, 21)->Value.Text = "\"star\"";
    EXPECT_THAT(catalog.Write(Names)[file], HasSubstr(R"("Hero/Silent": {"Icon": "star"})"));
}

TEST_F(Catalog, EachMistakeIsReportedWithItsPlaceAndTheRestIsRead) {
    Folder.Write("Texts/A.json", R"({"k": "first", "k": "second", "n": 5, "four": ["a", "b", "c", "d"]})");
    Folder.Write("Texts/B.json", "{broken");
    Folder.Write("Entities/A.json", R"({
        "Hero/Nobody": {"Name": "x"}, "Hero/No*": {"Name": "x"}, "Param/Clash": {"Id": 1},
        "Hero/Lynx": {"Nmae": "x", "Badge": "x", "Locale/Badge": "slotless", "Name": "Lynx", "Params": ["Luck"]}})");
    Folder.Write("Entities/B.json", R"({"Hero/Lynx": {"Name": "again"}})");
    ContentCatalog catalog = Read();
    std::vector<std::string> mistakes = catalog.FindMistakes(Names);

    // The order matters here. Unknown parameters and patterns without a match come after the
    // mistakes of both files, since they can be judged only when all names are known.
    EXPECT_THAT(
        Log.Texts,
        ElementsAre(EndsWith("Texts/A.json, k: Error k value 1 = first value 2 = second"),
                    HasSubstr("Texts/A.json, n: "), HasSubstr("only three languages"),
                    HasSubstr("Texts/B.json: JSON, line 1"), EndsWith("there is no Hero named Nobody"),
                    EndsWith("the id 1 is taken"), HasSubstr("Hero/Lynx, Nmae: there is no definition Nmae"),
                    EndsWith("as in Locale/Badge"),
                    EndsWith("B.json, Hero/Lynx, Name: it stands in Entities/A.json already"),
                    EndsWith("there is no parameter Luck"), EndsWith("Hero/No*: no entity is called so")));
    // Lynx's Locale/Badge is a valid definition and is read without complaint, but the Hero
    // collection has no such slot. Silent appears although no file mentions it, and its missing
    // Sprite/Badge isn't reported because that slot is optional.
    EXPECT_THAT(mistakes, UnorderedElementsAre(HasSubstr("a Hero has no slot Locale/Badge"),
                                               HasSubstr("A.json: Hero/Lynx needs \"Icon\""),
                                               HasSubstr("Hero/Silent needs \"Name\""),
                                               HasSubstr("Hero/Silent needs \"Icon\"")));
    // Of two values for one key or slot the first is kept, within a file as well as across files.
    EXPECT_EQ(catalog.Locales.GetLocales(LocaleType::En)["k"], "first");
    EXPECT_EQ(catalog.Content.GetEntity(1)->Find(ContentType::Locale, 11)->Values.Texts[0], "Lynx");
}

TEST(PackagedContent, IsWithoutMistakesAndKnowsTheFixedDefinitions) {
    LogLines log;
    EXPECT_THAT(
        ContentCatalog::Read(Engine::Assets::Root(), Packaged::Names()).FindMistakes(Packaged::Names()),
        IsEmpty());
    EXPECT_THAT(log.Texts, IsEmpty());
    EXPECT_EQ(PrefixOf(ContentType::Template, "Battle"), HardCodeIds::BattleContentPrefix);
    EXPECT_EQ(PrefixOf(ContentType::Template, "MuzzleFlashLocal"),
              HardCodeIds::MuzzleFlashLocalContentPrefix);

    EXPECT_EQ(Engine::Json::Read<LocaleKey>(R"("common_ok")").Value, "common_ok");
    // Reading a key, a name or a prefix from JSON checks it against the packaged content, so a
    // misspelt reference fails at once and not when it is used.
    EXPECT_THROW(Engine::Json::Read<LocaleKey>(R"("common_okay")"), Engine::Json::Error);
    EXPECT_THROW(Engine::Json::Read<NamedId>(R"("Hero/Nobody")"), Engine::Json::Error);
    EXPECT_THROW(Engine::Json::Read<ContentPrefixId<ContentType::Sprite>>(R"("Name")"), Engine::Json::Error);
}

TEST(PackagedContent, HasARecordForEveryAnalyticsEventAndParameter) {
    const ScriptableAnalyticStorage& storage = ScriptableStorage::Load().Analytic();
    for (auto [value, name] : DescribeEnum(AnalyticEventType{}).Names)
        EXPECT_TRUE(storage.GetData(static_cast<AnalyticEventType>(value))) << name;
    // Compares the number of records with the number of enum names, so a new enum value needs a
    // record before this passes again.
    auto isWhole = []<class Key>(const ScriptableAnalyticStorage::Params<Key>& params) {
        return params.size() == DescribeEnum(Key{}).Names.size();
    };
    EXPECT_TRUE(isWhole(storage.BoolParams) && isWhole(storage.IntParams) && isWhole(storage.FloatParams));
    EXPECT_TRUE(isWhole(storage.ObjectParams) && isWhole(storage.EntityParams) &&
                isWhole(storage.StaticParams));
}

TEST(MatchTemplates, AreFoundByIdAndUnknownOnesAreOneEmptyObject) {
    Engine::SceneObject player;
    player.Add<PlayerSharedEntityComponent>();
    CoreConfigPresentationStorage configs;
    // The empty entry must be skipped in the search. The storage holds plain pointers, so the
    // object is declared before it and lives longer.
    configs.Configs = {nullptr, &player};
    EXPECT_EQ(&configs.GetConfig(HardCodeIds::BattlePlayerConfigId), &player);
    EXPECT_TRUE(configs.GetConfig(-1).Components().empty());
    // A caller with an unknown id gets a usable object without components. It is shared, so nobody
    // should change it.
    EXPECT_EQ(&configs.GetConfig(-1), &configs.GetConfig(-2));
}

} // namespace
} // namespace Quarvel
