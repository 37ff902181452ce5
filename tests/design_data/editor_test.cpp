// The designer's side, on a copy of the packaged content.
#include <gmock/gmock.h>

#include "design_data/editor/designer_tool.h"
#include "design_data/editor/dialog_editing.h"
#include "design_data/editor/entity_kinds.h"
#include "design_data/editor/links.h"
#include "engine/scenes/assets.h"
#include "engine/ui/video_player.h"
#include "foundation/configs/shared_entity_components.h"
#include "tests/log_lines.h"
#include "tests/support/http_server.h"
#include "tests/support/packaged_paths.h"
#include "tests/support/temp_folder.h"

namespace Quarvel {
namespace {

using namespace testing;
using Words = std::vector<std::string>;

// Gives each test a folder of its own with a copy of the content. Tests change it through the tool
// with Try or Do, or by hand with Replace, and then look at the output, the log, the files, or a
// registry from Open.
struct Designer : Test {
    Designer() { Tests::CopyContentToEdit(Folder.Path); }

    /// Each run reads the files anew, like a process of its own.
    int Try(const Words& words) {
        // The stream is shared by all runs of a test; emptied here, it holds the output of the
        // last run alone.
        Out.str("");
        return RunDesignerTool(Folder.Path, words, Out);
    }
    std::string Do(const Words& words) {
        // Takes out the earlier lines, so that Log.Texts afterwards is about this run. A test that
        // looks at the log after several calls of Do sees just the last one's lines.
        Log.Take();
        // Expects success, so a bare Do in a test is a check too. It reads words[0] and needs at
        // least one word.
        EXPECT_EQ(Try(words), 0) << words[0] << ": " << PrintToString(Log.Texts);
        return Out.str();
    }
    void Replace(const std::string& file, const std::string& old, const std::string& with) {
        std::string text = Folder.Files().at(file);
        // Changes the first occurrence. If the old text isn't there, find gives npos and replace
        // throws, so a test can't go on with content it failed to change.
        Folder.Write(file, text.replace(text.find(old), old.size(), with));
    }
    EditorDataProcessor& Open() {
        // Reads the files as they are now. Opening again destroys the previous store and registry,
        // so references and links taken from them must not be used after that.
        Store.emplace(Folder.Path);
        return Registry.emplace(Store->Workspace, &*Store);
    }

    LogLines Log;
    Tests::TempFolder Folder;
    std::ostringstream Out;
    // Declared before Registry and therefore destroyed after it, as the registry is built on this
    // store's workspace.
    std::optional<FileDesignStore> Store;
    std::optional<EditorDataProcessor> Registry;
};

TEST_F(Designer, ANewHeroHasItsPlaceholdersAndReachesTheGameOnceHeIsWhole) {
    const std::string before = Folder.Files()["static_data.json"];
    // The verb prints the new id, which is how the test learns it.
    int id = std::stoi(Do({"add", "Hero", "Hero_01"}));
    EXPECT_THAT(Log.Texts, Contains(HasSubstr(R"(Hero_01: it needs "career_quests")")));
    Log.Take();
    // A hero with gaps may be saved in the design, but convert refuses him, names each gap and
    // leaves static_data.json as it was.
    EXPECT_EQ(Try({"convert"}), 1);
    EXPECT_THAT(Log.Texts, IsSupersetOf({HasSubstr(R"(Entities/Heroes.json: Hero/Hero_01 needs "Role")"),
                                         HasSubstr(R"(Hero/Hero_01 needs "Color")"),
                                         HasSubstr("there is no Template Heroes/Hero_01/Weapon")}));
    EXPECT_EQ(Folder.Files()["static_data.json"], before);
    // The placeholder is made of the entity's name and the item's, one for each of the three
    // texts.
    EXPECT_THAT(Do({"show", "Hero/Hero_01"}),
                HasSubstr(R"(Role: ["[Hero_01_Role]","[Hero_01_Role]","[Hero_01_Role]"])"));
    int copy = std::stoi(Do({"copy", "Hero/Hero_01"}));
    EXPECT_GT(copy, id) << "also within the same second";
    // An entity can be named by its bare id as well as by kind and name. The copy has the same
    // gaps as the hero and would keep convert from succeeding below.
    Do({"remove", std::to_string(copy)});

    Do({"link", "Hero/Hero_01", "hero_cards_currency", "LynxCards"});
    Do({"link", "Hero/Hero_01", "career_quests", "LynxCareer"});
    // Fills the gaps one at a time, each in a run of its own. The first pair is spelt out because
    // the braces after it take their type from it.
    for (auto [item, value] : {std::pair{"Role", "Scout"},
                               {"Description", "First of many."},
                               {"Icon", "cat"},
                               {"Color", "$Sun.Top"},
                               {"Weapon", "Heroes/Lynx/Weapon"},
                               {"Hit", "Views/Hits/Lynx"},
                               {"HeavyHit", "Views/Hits/Lynx/Heavy"},
                               {"FinalHit", "Views/Hits/FinalLynx"}})
        Do({"item", "set", "Hero/Hero_01", item, value});
    std::string looks;
    // Makes a common and a rarer look of each type, with ids counted up from 99000: the skins are
    // 99001 and 99002, and the last victory pose is 99006.
    for (int item = 99000;
         auto [type, rare] :
         {std::pair{"HeroSkin", "Epic"}, {"HeroWeaponSkin", "Rare"}, {"HeroVictoryPose", "Rare"}})
        for (const char* rarity : {"Common", rare}) {
            item++;
            looks +=
                fmt::format(R"("Look{0}": {{"id": {0}, "type": "{1}", "hero": "Hero_01", "rarity": "{2}"}},)",
                            item, type, rarity);
        }
    // Each look ends with a comma, so put before an existing key they leave the file well formed.
    Replace("Design/Cosmetics.jsonc", R"("AvatarRookie": )", looks + R"("AvatarRookie": )");
    Do({"convert"});
    // The id has to be both in the file that static-data writes to the given path and in the
    // static_data.json that convert has replaced.
    Do({"static-data", Folder.Path / "out.json"});
    EXPECT_THAT(Folder.Files()["out.json"], HasSubstr(fmt::format("\"id\":{0}", id)));
    EXPECT_THAT(Folder.Files()["static_data.json"], HasSubstr(fmt::format("\"id\":{0}", id)));
}

TEST_F(Designer, LookingFailingAndRefreshingChangeNoFile) {
    auto before = Folder.Files();
    // Each run with its exit code: 0 for verbs that just show or refresh, 1 for a change that is
    // refused, 2 for a wrong number of words. Several refusals are about limits: rows count from
    // 1, so levels.0 is refused like levels.999, and a progress can't be -3. All runs share one
    // folder, so a new case must leave it unchanged as well.
    const std::pair<Words, int> runs[] = {
        {{"list", "Hero"}, 0},
        {{"refresh"}, 0},
        {{"link", "Quest/EasyWin", "task_id"}, 0},
        {{"dropdown", "TutorialStep"}, 0},
        {{"add", "Hero", "Lynx"}, 1},
        {{"add", "Hero", "Empty"}, 1},
        {{"remove", "Hero/Lynx"}, 1},
        {{"link", "Quest/EasyWin", "task_id", "Nothing"}, 1},
        {{"slot", "add", "Hero", "Icon"}, 1},
        {{"definition", "add", "Sprite", "Icon"}, 1},
        {{"item", "remove", "Hero/Lynx", "Name"}, 1},
        {{"text", "add", "common_ok", "Fine"}, 1},
        {{"link", "Product/DailyChips", "products", "DailyChips"}, 1},
        {{"item", "set", "Hero/Lynx", "Color", "nonsense"}, 1},
        {{"item", "set", "Hero/Lynx", "Icon", "no_such_glyph"}, 1},
        {{"item", "set", "Hero/Lynx", "Icon", "Gui/Nothing"}, 1},
        {{"item", "set", "Hero/Lynx", "Battle", "Views/Nothing"}, 1},
        {{"item", "set", "Currency/Coins", "Particle", "Gui/Nothing"}, 1},
        {{"item", "set", "Currency/Coins", "Clip", "Gui/Nothing"}, 1},
        {{"slot", "add", "Emoji", "Glow?", "nonsense"}, 1},
        {{"slot", "set", "Hero", "Color", "$Nothing"}, 1},
        {{"definition", "set", "Color", "nonsense"}, 1},
        {{"export"}, 1},
        {{"link", "Road/Profile", "levels.0.reward.currency", "Coins"}, 1},
        {{"link", "Road/Profile", "levels.999.reward.currency", "Coins"}, 1},
        {{"link", "Dialog/Lynx1", "pivots.1", "Empty"}, 1},
        {{"link", "Road/Profile", "levels.2.reward.currency", "Crystals"}, 1}, // a box
        {{"slot", "add", "Emoji", "Portrait"}, 1},                             // without a value for all
        {{"set", "Quest/EasyWin", "difficulty", "Impossible"}, 1},
        {{"set", "Quest/EasyWin", "max_progress", "many"}, 1},
        {{"set", "Quest/EasyWin", "id", "99"}, 1},
        {{"set", "Quest/EasyWin", "max_progress", "-3"}, 1},
        {{"set", "Product/ToyBox", "amount", "3"}, 1}, // it has none
        {{"slot", "add", "Task", "Story"}, 1},
        {{"slot", "set", "Ability", "Color"}, 1},
        {{"slot", "remove", "Hero", "Clip"}, 1},
        {{"item", "set", "Task/Win", "Icon", ""}, 1},
        {{"item", "set", "Task/Win", "Description", " "}, 1},
        {{"text", "add", "new_key", ""}, 1},
        {{"level", "Arenaa"}, 1},
        {{"perk", "Perk/Gust", "Hero/Lynx", "Ability/Veil"}, 1}, // of another hero
        {{"set", "Level/Arena", "level_name", "Arenaa"}, 1},
        {{"add", "Emoji", "Glad", "more"}, 2},
        {{"static-data", Folder.Path / "out.json", "more"}, 2},
        {{"export", "UI", "more"}, 2},
        {{}, 2},
    };
    for (const auto& [words, code] : runs) {
        EXPECT_EQ(Try(words), code) << PrintToString(words);
        // Compared after each run and not once at the end, so that the message names the run that
        // wrote something.
        EXPECT_TRUE(Folder.Files() == before) << PrintToString(words);
    }
}

TEST_F(Designer, EachVerbsChangeIsThereForTheNextRun) {
    // Each step is a change, a second run that looks, and what that run must print. The steps
    // build on each other, so their order matters. Win is renamed first, which is why its clone is
    // called Triumph_Copy. The pivots go from Left, Right to Left, Right, Middle, and without the
    // first to Right, Middle. The impact's parameter is 0 when linked and 2 after param. The
    // optional Portrait slot shows up two steps later, on Emoji/Cool.
    const std::tuple<Words, Words, const char*> steps[] = {
        {{"rename", "Task/Win", "Triumph"}, {"show", "Quest/EasyWin"}, "task_id: Triumph"},
        {{"link", "Quest/EasyWin", "task_id", "--clone", "1"},
         {"show", "Task/Triumph_Copy"},
         "Take the prize"},
        {{"link", "Dialog/Lynx1", "pivots", "--new", "Middle"},
         {"show", "Dialog/Lynx1"},
         "Left, Right, Middle"},
        {{"link", "Dialog/Lynx1", "pivots", "--remove", "1"},
         {"show", "Dialog/Lynx1"},
         "pivots: Right, Middle"},
        {{"link", "Task/Play", "post_create_impact", "DealDaily"},
         {"show", "Task/Play"},
         R"("int_param":[0])"},
        {{"param", "Task/Play", "post_create_impact", "difficulty", "2"},
         {"show", "Task/Play"},
         R"("int_param":[2])"},
        {{"item", "set", "Ability/Dash", "Color", "#FF0000"}, {"show", "Ability/Dash"}, "Color: \"#FF0000\""},
        {{"item", "remove", "Ability/Dash", "Color"}, {"show", "Ability/Dash"}, "Color can be added"},
        {{"slot", "add", "Emoji", "Portrait?"}, {"refresh"}, ""},
        {{"item", "set", "Emoji/Cool", "Name", "Chill"}, {"show", "Emoji/Cool"}, "Portrait can be added"},
        {{"text", "add", "new_key", "New"}, {"text"}, "new_key"},
        {{"dropdown", "WindowId", "Attic"}, {"dropdown", "WindowId"}, "Attic"},
        {{"dropdown", "SceneObject", "Gate"}, {"dropdown", "SceneObject"}, "Gate"},
        {{"level", "Showcase"}, {"show", "Level/Showcase"}, "level_name: \"Showcase\""},
        {{"perk", "Perk/Gust", "Hero/Wisp", "Ability/Veil", "Ability/Dash"},
         {"show", "Perk/Gust"},
         "FirstAbility"},
    };
    for (const auto& [change, look, seen] : steps) {
        Do(change);
        EXPECT_THAT(Do(look), HasSubstr(seen)) << PrintToString(change);
    }
}

TEST_F(Designer, AChangeLeavesTheOtherLinesOfItsFileAlone) {
    const Words changes[] = {{"item", "set", "Emoji/Cool", "Name", "Chill"},
                             {"definition", "add", "Sprite", "Banner"},
                             {"slot", "add", "Emoji", "Banner?"}};
    auto lines = [&] {
        // A multiset, since the same line can occur many times in a file and each one counts. The
        // file's name is put before it, so that a line moved to another file is noticed.
        std::multiset<std::string> all;
        for (const auto& [name, text] : Folder.Files()) {
            std::istringstream file(text);
            for (std::string line; std::getline(file, line);)
                all.insert(name + ": " + line);
        }
        return all;
    };
    for (const Words& change : changes) {
        auto before = lines();
        Do(change);
        std::vector<std::string> isNew;
        // What is there now and wasn't before. The function needs both sides sorted, which a
        // multiset is.
        std::ranges::set_difference(lines(), before, std::back_inserter(isNew));
        EXPECT_THAT(isNew, SizeIs(1)) << PrintToString(change);
        // One new line and the same number in all means that one existing line was rewritten, and
        // that none was added, lost or reformatted.
        EXPECT_EQ(lines().size(), before.size()) << PrintToString(change);
    }
}

TEST_F(Designer, LinksInTheRowsOfListsAndMapsAreReached) {
    // In a path, rows count from 1: levels.1 is Levels[0] below, and value.entities.2 is the row
    // at begin()[1].
    Do({"link", "Road/Profile", "levels.1.reward.currency", "Crystals"});
    Do({"link", "Dialog/Lynx1", "pivots.1", "Right"});
    Do({"link", "27001", "value.entities.2", "WeekOfSeason"});

    // Opened after the runs, because a registry from before them wouldn't have their changes.
    EditorDataProcessor& registry = Open();
    auto id = [&](Design::LinkKind kind, const char* name) { return registry.Names.IdOf(kind, name); };
    EXPECT_EQ(registry.Root.RoadsStatic.RoadCollection.at(id(EntityType::Road, "Profile"))
                  .Levels[0]
                  .Reward->Currency.Id,
              id(EntityType::Currency, "Crystals"));
    EXPECT_THAT(Do({"show", "Dialog/Lynx1"}), HasSubstr("pivots: Right, Right"));
    const auto& rows = registry.Root.CountersStatic.ConstantEntityMap.at(27001).Value->Entities;
    EXPECT_EQ(rows.begin()[1].second.Value->FormulaId.Id, id(ControllerType::Formula, "WeekOfSeason"));
}

TEST(EntityKinds, OnlyThoseOfAMatchAreSharedAndTheirTemplatesGetOneComponent) {
    auto flags = [](EntityType kind) {
        return std::pair(GetDefaultEntity(kind)->IsShared, GetDefaultEntity(kind)->IsContent);
    };
    // The pair is IsShared and then IsContent.
    EXPECT_THAT(flags(EntityType::Hero), Pair(true, true));
    EXPECT_THAT(flags(EntityType::Quest), Pair(false, true));
    EXPECT_THAT(flags(EntityType::ClientStateElement), Pair(false, false));
    EXPECT_EQ(GetDefaultEntity(EntityType::TutorialSlide)->SerializableType, "TutorialSlide");
    EXPECT_FALSE(GetDefaultEntity(EntityType::None));

    Engine::SceneObject object;
    // A quest isn't shared and adds no component. The hero comes twice to show that a second
    // update finds the component that is there and doesn't add another.
    for (EntityType kind : {EntityType::Quest, EntityType::Hero, EntityType::Hero})
        UpdateDefaultSharedEntity(kind, object);
    EXPECT_THAT(object.FindAll<ISharedEntityComponent>(),
                ElementsAre(object.Find<HeroSharedEntityComponent>()));
}

TEST_F(Designer, ValuesThatTheGameCanReadAreTaken) {
    // The counterpart of the values refused in LookingFailingAndRefreshingChangeNoFile: Do fails
    // the test if one of these is turned down. They cover a view, a named colour, a glyph, an
    // object in JSON and a definition.
    Do({"item", "set", "Hero/Lynx", "Battle", "Views/Hero"});
    Do({"item", "set", "Hero/Lynx", "Color", "$Sun.Top"});
    Do({"item", "set", "Hero/Lynx", "Icon", "star"});
    Do({"item", "set", "Hero/Lynx", "Portrait", R"({"Glyph": "water", "Top": "$Grape.Top"})"});
    Do({"definition", "set", "Glow", R"(["#FFFFFF", "#FFFFFF 0"])"});
    EXPECT_THAT(Do({"show", "Hero/Lynx"}), AllOf(HasSubstr("Views/Hero"), HasSubstr("$Sun.Top")));
}

TEST_F(Designer, ACallKeepsItsGuardAndTheFormulaThatIsItsLastArgument) {
    // A formula with two parameters, so that one can be a number while the other is itself a
    // formula.
    Folder.Write("Design/Rules/Sum.rules", "formula Both(a, b) = a + b\n");
    // Puts a call behind a condition. In the data the condition becomes needed_execute, which has
    // to survive when param changes the argument from 1 to 2.
    Replace("Design/Tasks.jsonc", R"("ChooseQuestHero")", R"("if Won { DealDaily(1) }")");
    Replace("Design/Shop.jsonc", "if AccountLevel < 12 then 0 else 1", "Both(1, Wins)");
    Do({"param", "Task/PlayHero", "post_create_impact", "difficulty", "2"});
    EXPECT_THAT(Do({"show", "Task/PlayHero"}),
                AllOf(HasSubstr("needed_execute"), HasSubstr(R"("int_param":[2])")));
    // Both(1, Wins) becomes Both(7, Wins): changing a must leave the formula in b, stored as
    // formula_param. Giving b the number 0 then replaces that formula, and formula_param is gone.
    Do({"param", "Product/DailyChips", "get_product_index", "a", "7"});
    EXPECT_THAT(Do({"show", "Product/DailyChips"}), HasSubstr("formula_param"));
    Do({"param", "Product/DailyChips", "get_product_index", "b", "0"});
    EXPECT_THAT(Do({"show", "Product/DailyChips"}), Not(HasSubstr("formula_param")));
}

TEST_F(Designer, ARemovedLevelLeavesTheTableOfLevels) {
    Do({"level", "Showcase"});
    Do({"copy", "Level/Showcase"});
    // The copy shares the scene's name, so the table may lose the name only with the last level
    // that uses it.
    Do({"remove", "Level/Showcase"});
    EXPECT_THAT(Folder.Files()["Data/Levels.json"], HasSubstr("Showcase")) << "the copy's";
    Do({"remove", "Level/Showcase_Copy"});
    EXPECT_THAT(Folder.Files()["Data/Levels.json"], Not(HasSubstr("Showcase")));
}

TEST_F(Designer, TheRegistryIsTheEditorsStorageWhileAVerbRuns) {
    NameIds heroes;
    // The listener is called while the verb is still running, which is the one moment when the
    // test can see the storage that the tool has put in place.
    int listener = Engine::Log::AddListener([&](const Engine::Log::Line& line) {
        if (line.Type == Engine::Log::Kind::Plain)
            heroes = EditorDataHelper::Storage().GetEntities(EntityType::Hero);
    });
    Do({"dropdown", "SceneObject", "Gate"});
    // Must come before the end of the test, as the listener writes to a local variable.
    Engine::Log::RemoveListener(listener);
    EXPECT_TRUE(heroes.contains("Lynx"));
    // After the run the storage no longer gives the tool's registry, whose store is gone by then.
    EXPECT_FALSE(EditorDataHelper::Storage().GetEntities(EntityType::Hero).contains("Lynx"));
}

TEST_F(Designer, GlitterHasATextureAndCoinsAClip) {
    EditorDataProcessor& registry = Open();
    auto path = [&](const char* currency, ContentType type) {
        auto* content = registry.Content.GetEntity(registry.Names.IdOf(EntityType::Currency, currency));
        // The item's value is kept as JSON text, so the path has to be read out of its quotes.
        return Engine::Json::Read<std::string>(content->Items[type].at(0).Value.Text);
    };
    auto* texture = Engine::Assets::Load<Engine::Texture>(path("Glitter", ContentType::Texture));
    auto* clip = Engine::Assets::Load<Engine::Ui::VideoClip>(path("Coins", ContentType::VideoClip));
    ASSERT_TRUE(texture && clip);
    EXPECT_EQ(texture->Size().x, 32);
    EXPECT_EQ(clip->Frames.size(), 4u);
    // Loading reports trouble in the log, so both assets have to load without a line there.
    EXPECT_THAT(Log.Texts, IsEmpty());
}

TEST_F(Designer, TheRowsOfAMapKeepTheirFormulas) {
    const std::string map = "27001";
    auto rows = [&] {
        // Opens anew each time, because the runs in between change the files and not a registry
        // that is already open.
        EditorDataProcessor& registry = Open();
        return FieldAt(registry.GetEntityForIndex(27001), "value");
    };
    // Returns a copy of the rows, which stays valid when the next call opens another registry.
    auto formulas = [&] { return static_cast<Design::LinkEntityMap*>(rows().Value)->Entities; };
    auto chosen = [&] {
        // Has to come first: rows() replaces the registry that the next line uses.
        Design::AnyRecord value = rows();
        return EntityLink::Of(*Registry, value)->Chosen();
    };
    // Kept as text before the changes, to be compared with the row that the clone ends up in.
    std::string third = Engine::Json::Write(formulas().begin()[2].second);

    // Removing the first row moves GemGrab to place 1 and FlashPoint to place 2. The clone then
    // takes FlashPoint's place, and CapturePoint is put at the end. So the formula that was third
    // is now second and has to be the same.
    ASSERT_EQ(Try({"link", map, "value", "--remove", "1"}), 0);
    ASSERT_EQ(Try({"link", map, "value", "--clone", "2"}), 0);
    ASSERT_EQ(Try({"link", map, "value", "CapturePoint"}), 0);
    EXPECT_THAT(chosen(), ElementsAre("GemGrab", "FlashPoint_Copy", "MovingPoint", "CapturePoint"));
    EXPECT_EQ(Engine::Json::Write(formulas().begin()[1].second), third);

    // Entities of the old kind can't stay in a map of heroes, so changing the kind empties it.
    ASSERT_EQ(Try({"link", map, "value", "--kind", "Hero"}), 0);
    EXPECT_THAT(chosen(), IsEmpty());
}

TEST_F(Designer, WithoutAStoreNothingIsMadeAndNoLinkIsLost) {
    Open();
    // Shares the workspace of the open store but gets no store itself, so it can read everything
    // and has nothing to make new entities with.
    EditorDataProcessor game(Store->Workspace, nullptr);
    EXPECT_EQ(game.AddEntity(EntityType::Hero, "New"), 0);
    EXPECT_EQ(game.SetScene("Attic"), 0);
    // The 0 that SetScene returns means that nothing was made; it must not end up as the id of a
    // level.
    EXPECT_THAT(Store->Workspace.Levels.SceneConfigs,
                Not(Contains(Field(&CoreConfigLogicStorage::LevelData::Id, 0))));
    auto link = EntityLink::Of(
        game, FieldAt(game.GetEntityForIndex(game.Names.IdOf(EntityType::Quest, "EasyWin")), "task_id"));
    // Cloning needs a new entity. As none can be made, the link has to stay on Win and not become
    // empty.
    link->Clone(0);
    EXPECT_THAT(link->Chosen(), ElementsAre("Win"));
}

TEST_F(Designer, ACallKeepsItsValuesWhenAParameterIsPutBeforeThem) {
    Design::Source& source = Open().Workspace.Source;
    // A graph made by hand in the workspace, with one parameter. The reference is valid until
    // pop_back below.
    Design::Graph& graph = source.Graphs.emplace_back();
    graph.Type = ControllerType::Impact;
    graph.Id = 77;
    graph.Params = {{5, "b"}};
    ControllerLink link{ControllerType::Impact, 77};
    link.Refresh(source);
    link.Params.at(0).Value = 9;
    // Parameter b moves from place 0 to place 1, and Refresh has to carry its 9 along instead of
    // leaving it to a.
    graph.Params = {{3, "a"}, {5, "b"}};
    link.Refresh(source);
    EXPECT_EQ(link.Params.at(1).Value, 9);
    // Without its graph the link can't be kept: Refresh sets the index to 0 and says so in the
    // log.
    source.Graphs.pop_back();
    link.Refresh(source);
    EXPECT_EQ(link.Index, 0);
    EXPECT_THAT(Log.Texts, Contains(HasSubstr("is dropped")));
}

TEST_F(Designer, SavingQuestsAndTasksKeepsWhatDependsOnThemInLine) {
    // Win is the task of EasyWin, so marking it with a hero is what makes saving the quest fill
    // the map QuestCards and the list CardQuests.
    Do({"link", "Task/Win", "post_create_impact", "MarkCardQuest"});
    Do({"param", "Task/Win", "post_create_impact", "hero", "Lynx"});
    Do({"link", "Task/Play", "finish_match_impact", "CountUsesOf"});
    Do({"param", "Task/Play", "finish_match_impact", "ability", "Flicker"});
    Do({"save", "Quest/EasyWin"});
    EditorDataProcessor& registry = Open();
    auto id = [&](Design::LinkKind kind, const char* name) { return registry.Names.IdOf(kind, name); };
    auto& counters = registry.Root.CountersStatic;
    // References into the open registry, so the saves and the removal below show in them at once.
    auto& rows =
        counters.ConstantEntityMap.at(id(EntityType::ConstantMapCollection, "QuestCards")).Value->Entities;
    auto& quests =
        counters.ConstantEntityListCollection.at(id(EntityType::ConstantListCollection, "CardQuests"))
            .Value->Entities;
    // The run of save above has already entered the quest. Saving it again must find that entry
    // and not add a second.
    EXPECT_EQ(quests.size(), 1u);

    int quest = id(EntityType::Quest, "EasyWin");
    registry.SaveObject(quest);
    EXPECT_EQ(rows.size(), 1u);
    // The currency isn't given anywhere here; it follows from the hero in the task's impact, Lynx,
    // whose cards are LynxCards.
    EXPECT_EQ(rows.at(quest).Value->CurrencyId.Id, id(EntityType::Currency, "LynxCards"));
    EXPECT_THAT(quests, ElementsAre(quest));
    // Without the task the quest marks no hero any more, so the next save has to take it out of
    // both collections.
    registry.RemoveEntity(id(EntityType::Task, "Win"));
    registry.SaveObject(quest);
    EXPECT_TRUE(rows.empty() && quests.empty());

    registry.SaveObject(id(EntityType::Task, "Play"));
    const Design::Task& task = registry.Root.TasksStatic.TaskCollection.at(id(EntityType::Task, "Play"));
    // Here the hero is derived as well: the task names just the ability Flicker, and the save
    // finds that it belongs to Lynx. The parameters are in a fixed order, first the hero and then
    // the ability.
    EXPECT_EQ(task.Available->Value->HeroId.Id, id(EntityType::Hero, "Lynx"));
    EXPECT_THAT(*task.PostCreateImpact->Value->IntParam,
                ElementsAre(id(EntityType::Hero, "Lynx"), id(EntityType::Ability, "Flicker")));
}

TEST_F(Designer, ASaveThatLacksWhatItNeedsChangesNoFile) {
    Do({"link", "Task/Win", "post_create_impact", "MarkCardQuest"}); // of no hero
    Do({"link", "Task/Play", "finish_match_impact", "CountUsesOf"});
    Do({"param", "Task/Play", "finish_match_impact", "ability", "Flicker"});
    // Turns the number of this schema into a negative one, so that saving Task/Play can't find
    // what it needs. Quest/EasyWin fails for another reason, the hero missing above.
    Replace("Data/EntityTypes.json", R"("TaskSchemaSetAbility": )", R"("TaskSchemaSetAbility": -)");
    const auto before = Folder.Files();
    for (const char* entity : {"Quest/EasyWin", "Task/Play"})
        EXPECT_EQ(Try({"save", entity}), 1) << entity;
    EXPECT_TRUE(Folder.Files() == before);
}

TEST_F(Designer, AnExchangeWithTheTranslatorsEndsWhateverTheServiceDoes) {
    using Server = Tests::HttpServer;
    Server server;
    // The environment belongs to the whole process, so the test takes the key out again at its
    // end.
    setenv("QUARVEL_LOCALE_KEY", "k3y", 1);
    // With room for no values in a batch the texts could never all be sent. The export has to fail
    // at once, before the first request.
    Replace("Data/EntityTypes.json", R"("Address": "")",
            R"("MaxSendValues": 0, "TimeoutSeconds": 60, "Address": ")" + server.Url() + '"');
    EXPECT_EQ(Try({"export"}), 1);
    EXPECT_THAT(server.Requests, IsEmpty()) << "batches of no records";

    // The server answers each request with a full page of 1000 records, so there is never a short
    // page to mark the end. The import stops by itself after 10 pages, which is 10000 records, and
    // says so.
    const std::vector<std::string> page(1000, R"({"id": "common_ok", "cells": []})");
    server.Answer = [&](const auto&) {
        return Server::Reply{200, fmt::format("[{0}]", fmt::join(page, ","))};
    };
    Do({"import", "UI"});
    EXPECT_EQ(server.Requests.size(), 10u);
    EXPECT_THAT(Log.Texts, Contains("Only the first 10000 records of the view ui are read"));

    server.Answer = [](const auto&) { return Server::Reply{.Manner = Server::Manner::Silent}; };
    // Lowered from 60 seconds, since the import now waits until the time is up and then has to
    // fail.
    Replace("Data/EntityTypes.json", R"("TimeoutSeconds": 60)", R"("TimeoutSeconds": 0.1)");
    EXPECT_EQ(Try({"import", "UI"}), 1);
    unsetenv("QUARVEL_LOCALE_KEY");
}

TEST_F(Designer, TextsGoToTheTranslatorsInBatchesAndComeBack) {
    Tests::HttpServer server;
    setenv("QUARVEL_LOCALE_KEY", "k3y", 1);
    Replace("Data/EntityTypes.json", R"("Address": "")", R"("Address": ")" + server.Url() + '"');
    // Leaves the texts written below as the only ones in the folder, so that the number of
    // requests can be foretold.
    std::filesystem::remove_all(Folder.Path / "Texts");
    // Makes the keys t0 to t1999. The first has a value of its own, to be recognised in the first
    // request's body.
    std::string texts = R"({"t0": "Zero")";
    for (int i = 1; i < 2000; i++)
        texts += fmt::format(R"(, "t{0}": "Text")", i);
    Folder.Write("Texts/All.json", texts + "}");

    Do({"export", "UI"});
    ASSERT_EQ(server.Requests.size(), 3u);
    EXPECT_EQ(server.Requests[0].Method + server.Requests[0].Target, "PATCH/v1/views/ui/records");
    EXPECT_EQ(server.Requests[0].Headers["authorization"], "ApiKey k3y");
    EXPECT_THAT(server.Requests[0].Body,
                StartsWith(R"([{"id":"t0","path":"","cells":[{"columnId":"source","value":"Zero"}]})"));
    // The last request carries an empty list, after the records have gone out in the ones before
    // it.
    EXPECT_EQ(server.Requests[2].Body, "[]");
    EXPECT_THAT(Log.Texts, Not(Contains(HasSubstr("k3y"))));

    server.Answer = [](const Tests::HttpServer::Request& request) -> Tests::HttpServer::Reply {
        // The target is the encoded form of {"offset": 0, "limit": 1000}. The records are given
        // for that first page, and any other page is empty, which ends the import.
        if (!request.Target.ends_with("?page=%7B%22offset%22%3A+0%2C+%22limit%22%3A+1000%7D"))
            return {200, "[]"};
        return {
            200,
            R"([{"id": "abc", "cells": []}, {"id": "3103_101", "cells": [{"columnId": "ru", "value": "Рысь"}]},
                         {"id": "t0", "cells": [{"columnId": "ru", "value": "Ноль"}, {"columnId": "en", "value": null}]}])"};
    };
    EXPECT_EQ(Try({"import"}), 0);
    // An id that is neither a known text nor an entity's is reported and passed over; the import
    // still ends with 0 and takes the other records.
    EXPECT_THAT(Log.Texts, Contains("no locale id = abc"));
    const ContentCatalog& catalog = Open().Workspace.Catalog;
    EXPECT_EQ(catalog.Locales.GetLocales(LocaleType::Ru)["t0"], "Ноль");
    // The id 3103_101 is split at the underscore into the two numbers of this key. The extra
    // parentheses keep the macro from taking the comma in the braces for one between its
    // arguments.
    EXPECT_EQ((catalog.Content.GetEntityLocales(LocaleType::Ru)[{3103, 101}]), "Рысь");

    // A refused key has to end the import with an error, though the body by itself would be a
    // valid empty page.
    server.Answer = [](const auto&) { return Tests::HttpServer::Reply{401, "[]"}; };
    Log.Take();
    EXPECT_EQ(Try({"import", "UI"}), 1);
    EXPECT_THAT(Log.Texts, Contains("Something is wrong. Please check your key again"));
    unsetenv("QUARVEL_LOCALE_KEY");
}

TEST_F(Designer, ACopiedDialogHasItsOwnLines) {
    // Kept to compare with after the copy is gone: removing the copy must not touch the lines of
    // the original.
    std::string lines = Do({"show", "Dialog/Lynx1"});
    Do({"copy", "Dialog/Lynx1"});
    EXPECT_THAT(Do({"show", "Dialog/Lynx1_Copy"}), Not(HasSubstr("Lynx1_1,")));
    Do({"remove", "Dialog/Lynx1_Copy"});
    EXPECT_EQ(Do({"show", "Dialog/Lynx1"}), lines);
    // The copy's slides have to go together with their dialog.
    EXPECT_THAT(Do({"list", "Slide"}), Not(HasSubstr("Copy")));
}

TEST_F(Designer, AfterASaveThatFailsTheWorkspaceIsWhatTheFilesHold) {
    EditorDataProcessor& registry = Open();
    int hero = registry.Names.IdOf(EntityType::Hero, "Lynx");
    // Other entities still refer to Lynx, so the design without him can't be committed.
    registry.RemoveEntity(hero);
    EXPECT_ANY_THROW(registry.Commit());
    // The failed commit has also undone the removal in memory. Otherwise the next commit, of an
    // emoji that has nothing to do with it, would fail for the same reason.
    EXPECT_EQ(registry.NameOf(hero), "Lynx");
    registry.AddEntity(EntityType::Emoji, "Proud");
    registry.Commit();
    EXPECT_THAT(Do({"list", "Emoji"}), HasSubstr("Proud"));
}

TEST_F(Designer, ASaveThatFailsHalfwayIsTakenBack) {
    std::filesystem::remove(Folder.Path / "static_data.json"); // the last one to be replaced
    // A folder with a file in it now has the name of the file to be written, so replacing that one
    // fails after the others have been replaced. Those must get their old content back.
    Folder.Write("static_data.json/InTheWay", "");
    const auto before = Folder.Files();
    EXPECT_EQ(Try({"copy", "Dialog/Kestrel1"}), 1);
    EXPECT_THAT(Log.Texts, Contains(HasSubstr("static_data.json can't be written")));
    EXPECT_TRUE(Folder.Files() == before);
}

TEST_F(Designer, WhatOtherFilesNameIsFollowedOrStays) {
    Folder.Write("Panels/Start.json",
                 R"({"Content": {"Icon": "./Face"}, "SpritePrefix": "Portrait", "Children": [
  {"Name": "Tracer", "Text": "start_agree", "States": {"Room/Friends": ["text ./Label common_ok"]}},
  {"LinkIdComponent": "ShipRoom/Friends"}, {"LinkIdComponent": "ShipRoom/$Room"},
  {"Template": "Gui/Key", "With": {"Room": "Shop"}}]}
)");
    const auto before = Folder.Files();
    const std::pair<Words, const char*> refused[] = {
        {{"definition", "rename", "Icon", "Badge"}, "Panels/Start.json:1: it names the definition Icon"},
        {{"definition", "rename", "Portrait", "Face"},
         "Panels/Start.json:1: it names the definition Portrait"},
        {{"definition", "add", "Template", "Icon"}, "Panels/Start.json:1: it names the definition Icon"},
        {{"slot", "remove", "Ability", "Icon"}, "Panels/Start.json:1: it names the definition Icon"},
        {{"text", "remove", "start_agree"}, "Panels/Start.json:2: it names the text start_agree"},
        {{"text", "remove", "common_ok"}, "Panels/Start.json:2: it names the text common_ok"},
        {{"remove", "ShipRoom/Friends"}, "Panels/Start.json:3: it names the entity ShipRoom/Friends"},
        {{"rename", "ShipRoom/Shop", "Stall"}, "Panels/Start.json:4: it names the entity ShipRoom/Shop"},
    };
    for (const auto& [words, place] : refused) {
        Log.Take();
        EXPECT_EQ(Try(words), 1) << PrintToString(words);
        EXPECT_THAT(Log.Texts, Contains(HasSubstr(place)));
        EXPECT_TRUE(Folder.Files() == before) << PrintToString(words);
    }
    Do({"definition", "rename", "Tracer", "Trail"}); // here only an object is called so
    Do({"text", "remove", "common_cancel"});
    // An entity written with its full name is followed instead of refused: the panel itself is
    // rewritten.
    Do({"rename", "ShipRoom/Friends", "Pals"});
    std::string followed = before.at("Panels/Start.json");
    followed.replace(followed.find("ShipRoom/Friends"), 16, "ShipRoom/Pals");
    EXPECT_EQ(Folder.Files()["Panels/Start.json"], followed);
}

TEST(ContentNames, ATextThatTheCodeBesideAsksForStays) {
    Tests::TempFolder checkout;
    checkout.Write("CMakeLists.txt", "");
    checkout.Write("client/bot.cpp", "\nauto name = texts.Get(\"bot_name\");");
    checkout.Write("content/Gui/Bot.json", "{}");
    ContentNames before;
    before.Texts = {"bot_name", "bot"};
    // A name that is in the first set and not in the second counts as removed. Nothing is renamed
    // here.
    auto follow = [&](const ContentNames& now) { FollowNames(checkout.Path / "content", {}, before, now); };
    EXPECT_THAT([&] { follow({}); }, ThrowsMessage<std::runtime_error>(HasSubstr("client/bot.cpp:2: ")));
    // Now just bot is removed. The code has it only as a part of bot_name and of a file's name,
    // which are no uses of the text, so the call must not throw.
    ContentNames now;
    now.Texts = {"bot_name"};
    follow(now);
}

TEST_F(Designer, WhatSomebodyElseHasChangedMeanwhileIsNotWrittenOver) {
    EditorDataProcessor& registry = Open();
    // Both files are changed after the registry has read them, as by another person with an
    // editor.
    Replace("Design/Quest.jsonc", R"("max_progress": 2)", R"("max_progress": 3)");
    Replace("Texts/Common.json", "{", R"({"by_hand": "Mine",)");
    const auto before = Folder.Files();
    registry.AddEntity(EntityType::Emoji, "Proud");
    EXPECT_ANY_THROW(registry.Commit());
    EXPECT_TRUE(Folder.Files() == before);
    // Added again because the failed commit has dropped it and read the files anew. With the
    // changes now known, the second commit goes through and leaves them alone.
    registry.AddEntity(EntityType::Emoji, "Proud");
    registry.Commit();
    EXPECT_EQ(Folder.Files()["Design/Quest.jsonc"], before.at("Design/Quest.jsonc"));
    EXPECT_EQ(Folder.Files()["Texts/Common.json"], before.at("Texts/Common.json"));
}

TEST_F(Designer, ATaskWithoutItsWordsIsRefused) {
    // A task with an id and a type but no texts, put into the file by hand and so past the checks
    // of the verbs.
    Replace("Design/Tasks.jsonc", R"("Win": )", R"("Assist": {"id": 30099, "type": "Common"}, "Win": )");
    const auto before = Folder.Files();
    EXPECT_EQ(Try({"convert"}), 1);
    EXPECT_THAT(Log.Texts, Contains(HasSubstr(R"(Task/Assist needs "Description")")));
    EXPECT_TRUE(Folder.Files() == before);
}

TEST_F(Designer, ATemplateThatNobodyHasFilledInIsMissingAndATextIsSeenAtOnce) {
    // Reads the files anew for each call and gives the first text item of the task, which is its
    // name.
    auto shown = [&](const char* task, LocaleType type) {
        EditorDataProcessor& registry = Open();
        return registry.Content.GetEntity(registry.Names.IdOf(EntityType::Task, task))
            ->Items[ContentType::Locale]
            .at(0)
            .Values.Shown(type);
    };
    // Built in the form in which static_data.json has it, to search for the task there.
    const std::string id = fmt::format("\"id\":{0}", std::stoi(Do({"add", "Task", "Assist"})));
    EXPECT_EQ(Try({"convert"}), 1);
    Do({"item", "set", "Task/Assist", "Name", "Lend a hand"});
    EXPECT_EQ(shown("Assist", LocaleType::En), "Lend a hand");
    Do({"item", "set", "Task/Assist", "Description", "Assist {0} times"});
    Do({"set", "Task/Assist", "type", "Common"});
    // The impact lacks its hero, which is worth a warning and no refusal: Do still expects
    // success, and the next verb gives the hero.
    Do({"link", "Task/Assist", "finish_match_impact", "MarkCardQuest"});
    EXPECT_THAT(Log.Texts, Contains(HasSubstr("MarkCardQuest needs its hero")));
    Do({"param", "Task/Assist", "finish_match_impact", "hero", "Lynx"});
    // The task still lacks its icon, so the changes so far are saved in the design while the
    // game's data stays without it. Setting the icon is what lets it through.
    EXPECT_THAT(Folder.Files()["static_data.json"], Not(HasSubstr(id)));
    Do({"item", "set", "Task/Assist", "Icon", "account-multiple"});
    EXPECT_THAT(Folder.Files()["static_data.json"], HasSubstr(id)) << "the design is whole";

    Do({"item", "set", "Task/Win", "Name", R"(["Win", "Победа", "Victory"])"});
    // A plain value after a list of three replaces what is shown in English and must leave the
    // Russian translation.
    Do({"item", "set", "Task/Win", "Name", "Triumph"});
    EXPECT_EQ(shown("Win", LocaleType::En), "Triumph");
    EXPECT_EQ(shown("Win", LocaleType::Ru), "Победа");
    // A slot without a question mark is required, so it comes with a value that the existing tasks
    // get at once.
    Do({"slot", "add", "Task", "Story", "Once upon a time"});
    EXPECT_THAT(Do({"show", "Task/Win"}), HasSubstr("Story: \"Once upon a time\""));
}

TEST_F(Designer, AMovedSlideIsNumberedAnewAlsoAfterARestart) {
    DialogEditing editing(Open());
    int dialog = editing.CreateNewDialog("Chat");
    // Deleting the first slide leaves one, called Chat_1, so a name made from the number of slides
    // alone would be given twice.
    int gone = editing.CreateNewSlide(dialog), first = editing.CreateNewSlide(dialog);
    editing.DeleteSlide(dialog, gone);
    int second = editing.CreateNewSlide(dialog), third = editing.CreateNewSlide(dialog);
    EXPECT_EQ(Registry->NameOf(second), "Chat_2") << "Chat_1 is taken";
    editing.SetSpeaker(third, Registry->Names.IdOf(EntityType::Hero, "Lynx"));
    editing.SetText(third, LocaleType::SourceEn, "Meow.");
    // The first slide can't go higher and stays. Then the third passes the second, which gives
    // first, third, second.
    editing.Up(dialog, first);
    editing.Up(dialog, third);
    Registry->Commit();

    // Open replaces the registry that the first editing object works on, so that object must not
    // be used from here on. The ids stay valid.
    DialogEditing restarted(Open());
    EXPECT_THAT(restarted.Slides(dialog), ElementsAre(first, third, second));
    const ContentItem& line = Registry->Content.GetEntity(third)->Items[ContentType::Locale].at(0);
    // The number follows the slide's new place, counted from 1: the third slide made is now the
    // second line. The dialog's name and the speaker are kept with it for the translators.
    EXPECT_THAT(line.Meta, ElementsAre(Pair("dialog", "Chat"), Pair("replic", "2"), Pair("hero", "Lynx")));
    // The text was set as SourceEn, and English shows it as long as it has none of its own.
    EXPECT_EQ(line.Values.Shown(LocaleType::En), "Meow.");
    // Grouped by speaker: two slides without one, and the one that Lynx speaks.
    EXPECT_THAT(restarted.SlidesBySpeaker(dialog),
                ElementsAre(Pair(_, ElementsAre(first, second)), Pair(_, ElementsAre(third))));
    restarted.DeleteDialog(dialog);
    Registry->Commit();
    EXPECT_THAT(Do({"list", "Slide"}), Not(HasSubstr("Chat")));
}

} // namespace
} // namespace Quarvel
