/*
 * Checks how match content is chosen and created: which scene objects a match admits, how
 * components link to each other, which presets a level gets, and what MatchCreator makes from
 * start data. For the last part one fixture acts as config loader, creator and storage at once.
 * Its objects carry recording layers, so a test sets up links and Data, calls Create and then
 * reads what each object was initialised with. Network ids come from a plain counter, which makes
 * them show the order of creation.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/core/log.h"
#include "foundation/configs/match_creator.h"

using namespace Quarvel;
using testing::ElementsAre;
using Available = SceneObjectConfig::Available;
using TutorialType = SceneObjectConfig::TutorialAvailableType;

TEST(SceneObjectConfig, ObjectsAreThereInTheirMatches) {
    using enum MatchModifierType;
    struct Case {
        Available Rule;
        MatchModifierType Modifier;
        GameModeType Mode;
        bool IsTutorial, IsThere;
    };
    auto any = GameModeType::None;
    for (auto [rule, modifier, mode, isTutorial, isThere] : {
             // Where a rule both demands and excludes Laser, the demand wins. A rule bound to a
             // mode still admits a match whose mode is None. Show overrides an unmet modifier
             // inside a tutorial and keeps the object out of other matches.
             Case{{}, Winds, GameModeType::GemGrab, false, true},
             Case{{.ExceptModifier = Winds}, Winds, any, false, false},
             Case{{.ExceptModifier = Winds}, Laser, any, false, true},
             Case{{.MatchModifier = Laser}, Laser, any, false, true},
             Case{{.MatchModifier = Laser}, None, any, false, false},
             Case{{.MatchModifier = Laser, .ExceptModifier = Laser}, Laser, any, false, true},
             Case{
                 {._gameModeType = GameModeType::CapturePoint}, None, GameModeType::FlashPoint, false, false},
             Case{{._gameModeType = GameModeType::CapturePoint}, None, any, false, true},
             Case{{.MatchModifier = Laser, .TutorialType = TutorialType::Show}, None, any, true, true},
             Case{{.TutorialType = TutorialType::Show}, None, any, false, false},
             Case{{.TutorialType = TutorialType::Hide}, None, any, true, false},
         }) {
        StartData data;
        data.ModifierType() = modifier;
        data.GameModeType = mode;
        // Id 0 already makes the match a tutorial, so code can't detect one by testing for a
        // nonzero id.
        if (isTutorial) data.TutorialId = 0;
        EXPECT_EQ(rule.Has(data), isThere) << Engine::EnumText(modifier) << Engine::EnumText(mode);
    }
}

TEST(SharedEntityComponents, TemplatesLinkWhatTheyAreMadeFor) {
    AbilitySharedEntityComponent ability;
    ability.Explosion = 5;
    // The result tells whether anything changed: 5 is already linked, so this is false. A kind the
    // component has no link for gives false as well, as Ragdoll does below.
    EXPECT_FALSE(ability.SetObject(EntityType::Explosion, 5));
    EXPECT_TRUE(ability.SetObject(EntityType::Explosion, 4));
    EXPECT_EQ(ability.Explosion, 4);
    EXPECT_TRUE(ability.SetObject(EntityType::AbilitySlot, 2));
    EXPECT_EQ(ability.SlotId, 2);
    EXPECT_FALSE(ability.SetObject(EntityType::Ragdoll, 1));
    HeroSharedEntityComponent hero;
    hero.Abilities = {1, 3};
    // Order counts: {3, 1} replaces {1, 3}, and only the repeated call reports no change.
    EXPECT_TRUE(hero.SetCollection(EntityType::Ability, {3, 1}));
    EXPECT_FALSE(hero.SetCollection(EntityType::Ability, {3, 1}));
    EXPECT_FALSE(hero.SetCollection(EntityType::Hero, {1}));
    // The player's id is fixed and needs no SetId.
    EXPECT_EQ(PlayerSharedEntityComponent().Id(), 600000);
}

TEST(LevelStorage, APresetReplacesSomeOfTheLevelsPresets) {
    auto contentRoot = std::exchange(Engine::Assets::Root(), "tests/simulation/content");
    auto* levels = Engine::Assets::Load<CoreConfigLogicStorage>("Data/Levels");
    // Restored before the assertion, which returns from the test on failure and would leave the
    // changed root to later tests.
    Engine::Assets::Root() = contentRoot;
    ASSERT_TRUE(levels);
    EXPECT_THAT(levels->GetConfig(7, 0), ElementsAre(60, 50));
    // With 3, 60 stays while 50 gives way to 51 and 70; with 4 the list is the same as with 0.
    EXPECT_THAT(levels->GetConfig(7, 3), ElementsAre(60, 51, 70));
    EXPECT_THAT(levels->GetConfig(7, 4), ElementsAre(60, 50));
    EXPECT_THAT(levels->GetConfig(8, 0), ElementsAre(51, 70));
    EXPECT_EQ(levels->GetLevel(7), "Yard");
    // An unknown id gives an empty name and an unknown name gives -1. Names are matched by case.
    EXPECT_EQ(levels->GetLevel(9), "");
    EXPECT_EQ(levels->FindLevel("Field"), 8);
    EXPECT_EQ(levels->FindLevel("field"), -1);
}

namespace {

/// Creates a match from objects that are no entities, and writes down who got which id.
template<class TData>
struct Noting : BaseLayerConfig<ILogicComponentStorage, TData> {
    // One entry per Init call, in call order, so the size tells how often the object was created.
    std::vector<TData> Made;
    void Init(ILogicComponentStorage&, const TData& data) override { Made.push_back(data); }
};

// On an ability it replaces the configured numbers of sub-consumables with 4. Used as the layer of
// an object, it stands for one that has nothing to create on this side.
struct Splitting : Engine::SceneComponent, ISubConsumablesDataProvider {
    int ChildrenAmount() const override { return 4; }
};

// Sets up level 7 with one player, whose hero 10 has ability 20 and ragdoll 40. Tests change the
// links or Data before Create.
class MatchCreatorTest : public testing::Test,
                         public IConfigLoader,
                         public ISyncCreator<ILogicComponentStorage>,
                         public ILogicComponentStorage {
protected:
    // Bases are built before members, so _levels isn't constructed yet when the base receives it
    // and must not be read there.
    MatchCreatorTest() : IConfigLoader(_levels) {
        Engine::Log::SetTerminal(false);
        _listener =
            Engine::Log::AddListener([this](const Engine::Log::Line& line) { Lines.push_back(line.Text); });
        Level = &Add<LevelSharedEntityComponent, SceneRootConfig, Noting<SceneRootConfig::InitData>>(7);
        Player = &Add<PlayerSharedEntityComponent, PlayerConfig, Noting<PlayerConfig::InitData>>(0);
        Hero = &Add<HeroSharedEntityComponent, HeroConfig, Noting<HeroConfig::InitData>>(10);
        Ability = &Add<AbilitySharedEntityComponent, AbilityConfig, Noting<AbilityConfig::InitData>>(20);
        Ragdoll = &Add<RagdollSharedEntityComponent, RagdollConfig, Noting<RagdollConfig::InitData>>(40);
        Hero->Find<HeroSharedEntityComponent>()->Abilities = {20};
        Hero->Find<HeroSharedEntityComponent>()->Ragdoll = 40;
        Data.LevelId = 7;
        Data.Players.resize(1);
        Data.Players[0].Heroes = {{.Id = 10, .Level = 1}};
    }
    ~MatchCreatorTest() override {
        // The listener writes to Lines through this, so it has to go before the members are
        // destroyed.
        Engine::Log::RemoveListener(_listener);
        Engine::Log::SetTerminal(true);
    }

    template<class Meta, class Config, class Layer>
    Engine::SceneObject& Add(int id) {
        // Objects are held by pointer, so references returned earlier stay valid when the vector
        // grows.
        auto& object = *_objects.emplace_back(std::make_unique<Engine::SceneObject>());
        auto& meta = object.Add<Meta>();
        // A component without a matching SetId still compiles here and keeps its own id.
        if constexpr (requires { meta.SetId(EntityType::None, id); }) meta.SetId(EntityType::None, id);
        object.Add<Config>();
        object.Add<Layer>();
        return object;
    }
    Engine::SceneObject& AddConsumable(int id) {
        return Add<ConsumableSharedEntityComponent, ConsumableConfig, Noting<ConsumableConfig::InitData>>(id);
    }
    // TData must be the type whose Noting layer the object was added with.
    template<class TData>
    const std::vector<TData>& Made(const Engine::SceneObject* object) {
        return object->Find<Noting<TData>>()->Made;
    }
    // Each call uses a new MatchCreator but the same fixture: LastId, Lines and Made carry on
    // unless the test resets them.
    void Create() {
        MatchCreator(static_cast<ISyncCreator<ILogicComponentStorage>&>(*this), *this).Create(Data);
    }

    Engine::SceneObject* GetConfigObject(int id) override {
        for (auto& object : _objects) {
            // Relies on each object having come through Add, which gives it an id component.
            if (object->Find<ISharedEntityComponent>()->Id() == id) return object.get();
        }
        return nullptr;
    }
    void InitConfigData(Engine::SceneObject&) override {}
    ILogicComponentStorage& Storage() override { return *this; }
    // Counts before returning, so the first id is 1.
    int NextNetworkId() override { return ++LastId; }
    void BindPlayerId(int, int) override {}

    StartData Data;
    int LastId = 0;
    std::vector<std::string> Lines;
    Engine::SceneObject *Level, *Player, *Hero, *Ability, *Ragdoll;

private:
    CoreConfigLogicStorage _levels;
    std::vector<std::unique_ptr<Engine::SceneObject>> _objects;
    int _listener;
};

} // namespace

TEST_F(MatchCreatorTest, AnAbilityMayOverrideHowOftenItsConsumablesSplit) {
    Ability->Find<AbilitySharedEntityComponent>()->Consumable = 22;
    Ability->Add<Splitting>();
    Engine::SceneObject& grenade = AddConsumable(22);
    Engine::SceneObject& splinter = AddConsumable(23);
    Engine::SceneObject& spark = AddConsumable(24);
    // Pairs of id and amount. The ability's 4 replaces the 2 and 3 here, while the splinter's own
    // 1 below stays.
    grenade.Find<ConsumableConfig>()->_subConsumables = {{23, 2}, {24, 3}};
    splinter.Find<ConsumableConfig>()->_subConsumables = {{24, 1}};
    // Ability 20 is listed twice but made once, and the first entry's perks are the ones it gets.
    Data.Players[0].Heroes[0].Abilities = {{20, {{PerkModifierType::None, 2}}}, {20, {}}};
    Create();
    EXPECT_EQ(Made<ConsumableConfig::InitData>(&grenade).size(), 1u);
    EXPECT_EQ(Made<ConsumableConfig::InitData>(&splinter).size(), 4u);
    // Four come straight from the grenade and one from each of the four splinters.
    EXPECT_EQ(Made<ConsumableConfig::InitData>(&spark).size(), 4u + 4u);
    // level, player, log, hero, ability, grenade, splinter, its spark
    const auto& first = Made<ConsumableConfig::InitData>(&spark).front();
    // Creation goes depth first: the first splinter makes its spark before the second splinter
    // takes an id.
    EXPECT_EQ(first.NetworkId, 8);
    EXPECT_EQ(first.ParentNetworkId, 7);
    EXPECT_EQ(first.HeroNetworkId, 4);
    // The perk given to the ability reaches consumables two levels down.
    EXPECT_EQ(first.PerkData.at(0).Value, 2);
    EXPECT_EQ(Made<AbilityConfig::InitData>(Ability).at(0).StartData->PerkData.size(), 1u);
}

TEST_F(MatchCreatorTest, WhatHasNoPartOnThisSideTakesNoId) {
    // Its layer is no BaseLayerConfig, so there is nothing to initialise for ability 21.
    Add<AbilitySharedEntityComponent, AbilityConfig, Splitting>(21);
    Hero->Find<HeroSharedEntityComponent>()->Abilities = {21, 20};
    Create();
    const auto& ability = Made<AbilityConfig::InitData>(Ability).at(0);
    // Level, player, log and hero take 1 to 4, and 21 takes none. It still counts for Order, which
    // is the place in the hero's list.
    EXPECT_EQ(ability.NetworkId, 5);
    EXPECT_EQ(ability.Order, 1);
    EXPECT_FALSE(ability.StartData);
    EXPECT_THAT(Lines, ElementsAre("create players", "No auth id = 21"));
}

TEST_F(MatchCreatorTest, ALevelThatListsNoObjectsMeansAllOfThem) {
    auto& crate = Level->AddChild("Yard").AddChild("Crate").Add<SceneObjectConfig>();
    auto& ball = Level->AddChild("Ball").Add<SceneObjectConfig>();
    auto& root = *Level->Find<SceneRootConfig>();
    // The search goes below direct children too: the crate sits under the yard. One listed object
    // is enough to turn it off.
    EXPECT_THAT(root.Objects(), ElementsAre(Engine::Ref(&crate), Engine::Ref(&ball)));
    root._levelDynamicObjects = {&ball};
    EXPECT_THAT(root.Objects(), ElementsAre(Engine::Ref(&ball)));
}

TEST_F(MatchCreatorTest, SceneIdsMustStayAboveThoseThatAreDrawn) {
    Engine::SceneObject object("Crate");
    auto& config = object.Add<SceneObjectConfig>();
    Level->Find<SceneRootConfig>()->_levelDynamicObjects = {&config};
    // Six ids are drawn from 1 on, so 7 is the lowest that fits and 2046 the highest. A misfit
    // adds a second log line to the usual one.
    for (auto [sceneId, fits] : {std::pair(6, false), {7, true}, {2046, true}, {2047, false}}) {
        config.SceneId = sceneId;
        // Without the reset the drawn ids would grow each round and overtake 7.
        LastId = 0;
        Lines.clear();
        Create();
        EXPECT_EQ(Lines.size(), fits ? 1u : 2u) << sceneId;
    }
}
