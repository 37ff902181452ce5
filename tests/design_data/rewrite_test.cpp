// Tools change the designers' files as a careful person would.
#include <gmock/gmock.h>

#include "design_data/authoring/converter.h"
#include "design_data/authoring/rule_text.h"
#include "design_data/runtime/root_static.h"

using namespace Quarvel;
using namespace Quarvel::Design;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;
using testing::ThrowsMessage;

namespace {

// Edits a small design in memory and checks which files RewriteSource gives back and with what
// text. A typical test alters Now, both its data and its name table, then calls Changed, which
// rewrites against Files and compares the converted result with the converted Now. Files is
// declared before Now because Now is read from it, and Heroes refers into Now, so edits made
// through it reach the rewrite.
class Rewrite : public testing::Test {
protected:
    /// Whatever is written must read back as what was meant.
    SourceFiles Changed() {
        SourceFiles changed = RewriteSource(Now, Files), all = changed;
        // insert skips keys that are already present, so a rewritten file wins over its original
        // and the untouched files fill in the rest.
        all.insert(Files.begin(), Files.end());
        EXPECT_EQ(Serialize(Convert(ReadSource(all))), Serialize(Convert(Now)));
        return changed;
    }

    SourceFiles Files = {{"Heroes.jsonc", R"(// Ours.
{
  "hero_collection": {
    // The cat.
    "Lynx": {"id": 1, "order": 2, "abilities": ["Claw"]},
    "Wisp": {"id": 2}
  },
  "ability_collection": {"Claw": {"id": 3}, "Bite": {"id": 4}},
  "hero_upgrade_settings": {"create_hero_impact": "if Hero(Lynx)  { Greet }"}
}
)"},
                         {"a.rules", "impact Greet { with Hero.Lynx { Shop } } // Lynx"}};
    Source Now = ReadSource(Files);
    Entities<EntityType::Hero, Hero>& Heroes = Now.Data.HeroesStatic.HeroCollection;
};

// The comments and the double space in Files must survive too: with no value changed, no file may
// come back.
TEST_F(Rewrite, NothingChangesWithoutNeed) {
    Normalise(Now.Data);
    EXPECT_THAT(Changed(), IsEmpty());
    EXPECT_THAT(RewriteSource(ReadSource(), ReadSourceFiles(SourceFolder())), IsEmpty());
}

// Setting Order to 0 drops its key, and ability ids 4 and 3 are written as Bite and Claw. Wisp
// moves from id 2 to 7 in the collection and the name table alike, because the two have to agree.
TEST_F(Rewrite, ValuesAndEntitiesChangeInPlace) {
    Heroes.at(1).Order = 0;
    Heroes.at(1).Abilities = {4, 3};
    Heroes.at(1).MinPlayerLevelForBots = 5;
    Heroes.erase(2);
    Now.Names.Remove(EntityType::Hero, 2);
    Heroes[7] = {.Abilities = {4}, .Id = 7};
    Now.Names.Add(EntityType::Hero, "Wisp", 7);
    EXPECT_THAT(Changed(), ElementsAre(Pair("Heroes.jsonc", R"(// Ours.
{
  "hero_collection": {
    // The cat.
    "Lynx": {"id": 1, "abilities": ["Bite", "Claw"], "min_player_level_for_bots": 5},
    "Wisp": {"id": 7, "abilities": ["Bite"]}
  },
  "ability_collection": {"Claw": {"id": 3}, "Bite": {"id": 4}},
  "hero_upgrade_settings": {"create_hero_impact": "if Hero(Lynx)  { Greet }"}
}
)")));
}

// The name is swapped as a JSON key and inside rule text, spacing kept, but the trailing comment
// in a.rules still says Lynx.
TEST_F(Rewrite, ANameChangesWhereverItStandsForItsEntity) {
    Now.Names.Rename(EntityType::Hero, 1, "Bobcat");
    Heroes.at(2).Order = 1;
    SourceFiles changed = Changed();
    EXPECT_EQ(changed["a.rules"], "impact Greet { with Hero.Bobcat { Shop } } // Lynx");
    EXPECT_THAT(changed["Heroes.jsonc"], HasSubstr("// The cat.\n    \"Bobcat\": {\"id\": 1, \"order\": 2"));
    EXPECT_THAT(changed["Heroes.jsonc"], HasSubstr("if Hero(Bobcat)  { Greet }"));
}

TEST_F(Rewrite, NewSectionsRulesAndListsGetTheirFiles) {
    // Play must be named before the rule below is parsed, since RuleFromText looks its words up in
    // Now.Names.
    Now.Names.Add(DropdownType::ControlId, "Play", 1);
    Now.Data.ShipStatic.Settings.emplace().RoomLocked.emplace().Value =
        RuleFromText<ConditionNode>("Hero(Wisp) or Control(Play, Hero.Lynx)", Now.Names);
    Now.Data.ShopStatic.Categories[9] = {
        .Flags = ProductCategoryFlags::NeedsConfirmation | ProductCategoryFlags::NeedsResult, .Id = 9};
    Now.Names.Add(EntityType::ProductCategory, "Deals", 9);
    SourceFiles changed = Changed();
    EXPECT_THAT(changed["Ship.jsonc"], HasSubstr(R"({"template_id": "ConditionHero", "hero_id": "Wisp"})"));
    EXPECT_THAT(changed["Interface.jsonc"], HasSubstr(R"("Play": 1)"));
    // contains is used here because operator[] would add an empty entry for a missing file.
    EXPECT_FALSE(changed.contains("Heroes.jsonc"));
}

TEST_F(Rewrite, WhatIsStillNamedCantBeRemoved) {
    Heroes.erase(1);
    Now.Names.Remove(EntityType::Hero, 1);
    EXPECT_THAT([&] { RewriteSource(Now, Files); },
                ThrowsMessage<SourceError>(HasSubstr("a.rules:1: the Hero Lynx is still named here")));
}

TEST_F(Rewrite, ThePackagedDesignCanBeWrittenFromNothing) {
    Now = ReadSource();
    Files = ReadSourceFiles(SourceFolder());
    // The rules stay and still name entities, so the loop below has to supply those names again.
    std::erase_if(Files, [](const auto& file) { return file.first.extension() == ".jsonc"; });
    for (const Collection& collection : Collections()) {
        if (!std::holds_alternative<EntityType>(collection.Kind)) continue;
        // Only the names that the rules need, in place of the entities.
        std::string name(collection.Section->Name.substr(0, collection.Section->Name.rfind("Static")));
        std::string& text = Files[name + ".jsonc"];
        // Several collections can share one file. The first opens the object; a later one trims
        // the closing brace and adds a comma, so {"a": {}} becomes {"a": {}, before the next
        // member.
        text = text.empty() ? "{" : text.substr(0, text.size() - 1) + ",";
        std::vector<std::string> entities;
        for (const auto& [entity, id] : Now.Names.Of(collection.Kind))
            entities.push_back(fmt::format(R"("{0}": {{"id": {1}}})", entity, id));
        // The doubled braces close both the collection and the file's object, which leaves the
        // text complete after each pass.
        text += fmt::format(R"("{0}": {{{1}}}}})", collection.Member->Key, fmt::join(entities, ","));
    }
    EXPECT_GT(Changed().size(), 20u);
}

} // namespace
