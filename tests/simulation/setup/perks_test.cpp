/*
 * Checks how the perks chosen for a hero become effects on him and his abilities. The first three
 * tests read a JSON table into PerksLevelPreset, which turns perk ids and levels into pairs of
 * type and factor in the start data of a match. The others go on from such pairs: AddPerkInitData
 * puts them on an entity, PerkInitializationSystem uses them up while it works out the hero's
 * stats, and ApplyPerksToEntity multiplies them into component fields. The last test compares the
 * whole enum with the packaged abilities.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/json/json.h"
#include "engine/scenes/assets.h"
#include "engine/scenes/baker.h"
#include "simulation/abilities/launch_data.h"
#include "simulation/combat/aim_data.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/combat/hero_stats.h"
#include "simulation/consumables/homing_missile.h"
#include "simulation/framework/perks.h"
#include "simulation/heroes/character_movement.h"
#include "simulation/movement/jump_pad.h"
#include "simulation/setup/presets/perks_level_preset.h"
#include "simulation/shared/ability_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/test_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;
using enum PerkModifierType;

namespace {

/// Effects as "Type value".
std::vector<std::pair<PerkModifierType, float>> Pairs(const std::vector<StartPerkData>& effects) {
    std::vector<std::pair<PerkModifierType, float>> pairs;
    for (auto& [type, value] : effects)
        pairs.emplace_back(type, value);
    return pairs;
}

// Perk 1 of hero 10 raises his health and his ability 20, perk 2 an ability 30 that isn't its own.
const char* Table = R"({"_perks": [
    {"Id": 1, "HeroId": 10, "AbilityId": 20, "Modifiers": [
        {"_heroId": 10, "_abilityId": 20, "Type": 100, "BaseValue": 1, "ValuePerLevel": 0.25},
        {"_heroId": 10, "_abilityId": 20, "Type": 200, "BaseValue": 1, "ValuePerLevel": -0.5}]},
    {"Id": 2, "HeroId": 10, "AbilityId": 20, "Modifiers": [
        {"_heroId": 10, "_abilityId": 20, "Type": 202, "IsCustomEntity": true, "CustomEntityId": 30,
         "BaseValue": 2}]},
    {"Id": 3, "HeroId": 10, "AbilityId": 20, "Modifiers": [{"_abilityId": 20}]},
    {"Id": 1, "HeroId": 11, "AbilityId": 40, "Modifiers": []}],
    "TestList": [{"HeroId": 11, "PerkId": 9, "Level": 1}, {"HeroId": 10, "PerkId": 2, "Level": 5}]})";

// Holds the table as a preset and start data with one player, whose only hero is 10. Hero 11 has
// rows in the table but isn't in the match, so they must leave hero 10 alone.
struct PerkTable : testing::Test {
    PerksLevelPreset Preset;
    StartData Data;
    LogLines Log;

    PerkTable() {
        Json::Read(Table, TypeOf<PerksLevelPreset>, &Preset);
        Data.Players.resize(1);
        Data.Players[0].Heroes = {{.Id = 10}};
    }
    // Replaces the chosen levels, given as perk id and level, and runs the preset on the same
    // start data again. The result refers into Data, so a later call also changes what an earlier
    // reference shows.
    StartHeroData& Apply(std::vector<Perk> levels) {
        StartHeroData& hero = Data.Players[0].Heroes[0];
        hero.PerkLevels = std::move(levels);
        Preset.Initialize(Data);
        return hero;
    }
};

} // namespace

TEST_F(PerkTable, LevelsBecomeEffects) {
    StartHeroData& hero = Apply({{1, 3}, {2, 1}});
    // An effect is BaseValue + level * ValuePerLevel, here 1 + 3 * 0.25 = 1.75.
    EXPECT_THAT(Pairs(hero.PerkData), ElementsAre(Pair(HeroHp, 1.75f)));
    ASSERT_THAT(hero.Abilities, SizeIs(2));
    EXPECT_EQ(hero.Abilities[0].Id, 20);
    // 1 - 3 * 0.5 would be -0.5.
    EXPECT_THAT(Pairs(hero.Abilities[0].PerkData), ElementsAre(Pair(AbilityCooldown, 0))); // not below 0
    // IsCustomEntity sends the modifier to CustomEntityId 30 instead of its _abilityId 20. The
    // start data names neither ability, the preset adds both entries.
    EXPECT_EQ(hero.Abilities[1].Id, 30);
    EXPECT_THAT(Pairs(hero.Abilities[1].PerkData), ElementsAre(Pair(WeaponFireRate, 2)));
    EXPECT_THAT(Log.Take(), IsEmpty());

    // A second match begins with the same record.
    EXPECT_THAT(Apply({{1, 3}}).PerkData, SizeIs(1));
}

TEST_F(PerkTable, WhatCantBeAppliedIsReported) {
    StartHeroData& hero = Apply({{3, 1}, {1, 1}, {1, 9}});
    // The first level given for perk 1 counts: 1 + 1 * 0.25 = 1.25, where level 9 would give 3.25.
    EXPECT_THAT(Pairs(hero.PerkData), ElementsAre(Pair(HeroHp, 1.25f)));
    // Further log lines are allowed, and their order doesn't matter.
    EXPECT_THAT(Log.Take(),
                testing::IsSupersetOf(
                    {HasSubstr("twice"), HasSubstr("Can't apply Perk-3 to Hero or any abilities.")}));
}

TEST_F(PerkTable, CanBeTried) {
    // The levels now come from TestList and the player's own are ignored, so perk 1 leaves no
    // health effect. Only the list's entry for hero 10 fits.
    Preset.UseTestData = true;
    StartHeroData& hero = Apply({{1, 3}});
    EXPECT_THAT(hero.PerkData, IsEmpty());
    // Perk 2 has no ValuePerLevel, so level 5 still gives 2.
    EXPECT_THAT(Pairs(hero.Abilities[1].PerkData), ElementsAre(Pair(WeaponFireRate, 2)));
    // Asks for perk 1 at level 2: 1 + 2 * 0.25 = 1.5 and 1 - 2 * 0.5 = 0. Hero 11 also has a perk
    // 1, but without modifiers, and that one isn't found.
    EXPECT_THAT(Preset.GetModifiers(1, 2), ElementsAre(Pair(HeroHp, 1.5f), Pair(AbilityCooldown, 0)));
}

TEST(Perks, TooManyAreRefusedAsAWhole) {
    LogLines log;
    EntityManager entities;
    CommandBuffer commands(entities);
    Entity hero = entities.Create(), other = entities.Create(), plain = entities.Create();
    // 63 effects still fit. A list of 64 isn't cut down to 63 but dropped with one line in the
    // log, and an empty list adds no component and logs nothing.
    PerkUtils::AddPerkInitData(commands, hero, std::vector<StartPerkData>(63));
    PerkUtils::AddPerkInitData(commands, other, std::vector<StartPerkData>(64));
    PerkUtils::AddPerkInitData(commands, plain, {});
    commands.Play();
    EXPECT_EQ(entities.Get<PerkInitData>(hero).Perks.size(), 63);
    EXPECT_FALSE(entities.Has<PerkInitData>(other));
    EXPECT_FALSE(entities.Has<PerkInitData>(plain));
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("Perk count (64) is to large for ")));
}

TEST(Perks, HeroesAreMadeAnewInTheFirstStep) {
    TestWorld world{"PerkInitializationSystem"};
    HeroImmutableData data{.Level = 3};
    data.HeroParameters.Health = {1000, 0.05f, 4, 3};
    data.HeroParameters.Movement = {
        .BaseSpeed = 10, .BaseSpeedPerLevel = 0.1f, .BaseAimSpeedPerLevel = 1, .BaseAimBackwardSpeed = 2};
    Entity hero =
        world.Entities.Create(data, HpData{.Hp = 5}, HealthRegenerationData{}, BuffableHeroSpeedData{},
                              PerkInitData{{{HeroHp, 1.1f},
                                            {HeroHp, 1.2f},
                                            {HeroRegenerationRate, 1.25f},
                                            {HeroRegenerationRate, 1.25f},
                                            {HeroBackwardsAimSpeed, 2},
                                            {AbilityCooldown, 9}}});
    // The system has to find the hero although he is disabled.
    world.Entities.SetDisabled(hero, true);
    world.Step();
    // The effects are used up, so a later step can't multiply them in again.
    EXPECT_FALSE(world.Entities.Has<PerkInitData>(hero));
    auto& hp = world.Entities.Get<HpData>(hero);
    // Level 3 gives 1000 * (1 + 3 * 0.05) = 1150, and both health perks multiply it: 1150 * 1.1 *
    // 1.2 = 1518.
    EXPECT_EQ(hp.MaxHp, 1518);
    EXPECT_EQ(hp.Hp, 0);
    auto& regeneration = world.Entities.Get<HealthRegenerationData>(hero);
    // The rate is authored as 3 percent and rounded to a whole percentage after each perk.
    EXPECT_EQ(regeneration.BuffableHealthPercentRegen.Value(), 0.05f); // 3.75 is 4, 5 is 5
    EXPECT_EQ(regeneration.StartDelay, 4);
    auto& speed = world.Entities.Get<BuffableHeroSpeedData>(hero);
    // 10 * (1 + 3 * 0.1) = 13, with no perk for it.
    EXPECT_EQ(speed.RunBuffableSpeedData.ForwardValue.Value(), 13);
    // 2 * (1 + 3 * 1) = 8, which the perk doubles.
    EXPECT_EQ(speed.AimBuffableSpeedData.BackwardValue.Value(), 16);
}

// Each perk here has the factor 2, so a field it names doubles and the fields next to it stay.
TEST(Perks, ChangeWhatTheyName) {
    EntityManager entities;
    using Explosion = ComponentDataContainer<ExplosionFromCharacterData>;
    using Missile = ComponentDataContainer<HomingMissileImmutableData>;
    Entity ability = entities.Create(
        AimConeData{{BuffableValue(8)}, {.Height = 8, .HorizontalAngle = 30}},
        JumpPadAbilityData{.JumpForce = {1, 2, 3}},
        MissileLaunchImmutableData{{{.LinearVelocity = {1, 0, 0}}, {.LinearVelocity = {0, 1, 0}}}},
        ExplosionFromCharacterData{.BaseDamageMultiplier = 1, .PerkModifier = ClusterGrenadeFragmentsDamage},
        Explosion{{.BaseDamageMultiplier = 1, .PerkModifier = ExplosionDamage}},
        Missile{{.MovementSpeed = 5}});
    std::vector<StartPerkData> perks;
    for (auto type : {AimConeHeight, JumpPadForce, ConsumableSmartLaunchDirection, ExplosionDamage,
                      HomingMissileMovementSpeed})
        perks.push_back({type, 2});
    PerkUtils::ApplyPerksToEntity(entities, ability, perks);
    auto& cone = entities.Get<AimConeData>(ability);
    EXPECT_EQ(cone.AimParameters.Height, 16);
    EXPECT_EQ(cone.AimParameters.HorizontalAngle, 30);
    // The height is kept twice, and the buffable distance has to follow the cone.
    EXPECT_EQ(cone.AimDistanceBuff.Value.Value(), 16);
    EXPECT_EQ(entities.Get<JumpPadAbilityData>(ability).JumpForce, glm::vec3(2, 4, 6));
    EXPECT_EQ(entities.Get<MissileLaunchImmutableData>(ability).LaunchParams[1].LinearVelocity,
              glm::vec3(0, 2, 0));
    // An explosion names the perk that scales it. This one waits for
    // ClusterGrenadeFragmentsDamage, which isn't in the list, while the one in the container names
    // ExplosionDamage and doubles.
    EXPECT_EQ(entities.Get<ExplosionFromCharacterData>(ability).BaseDamageMultiplier, 1);
    EXPECT_EQ(entities.Get<Explosion>(ability).Data.BaseDamageMultiplier, 2);
    EXPECT_EQ(entities.Get<Missile>(ability).Data.MovementSpeed, 10);
}

/// All heroes and abilities that are packaged, with what a match adds to them.
TEST(Perks, EveryStatIsSomewhere) {
    EntityManager entities;
    // The launch data gets one default entry, since an empty list would have nothing to scale.
    std::vector<Entity> all{entities.Create(
        HeroImmutableData{}, CharacterMovementImmutableData{}, AbilityImmutableData{}, StackImmutableData{},
        UltimateAbilityImmutableData{}, MissileLaunchImmutableData{{{}}},
        AutomaticExplodableActivationImmutableData{}, ExplosionDelayImmutableData{})};
    for (auto& file : std::filesystem::directory_iterator(Assets::Root() / "Abilities")) {
        Baker baker(entities, entities.Create());
        auto* ability = Assets::Load<SceneObject>("Abilities/" + file.path().stem().string());
        baker.Bake(*ability);
        all.push_back(baker.GetEntity(ability));
    }
    // Copies a component with its size, so that zero bytes don't end the string. Comparing bytes
    // also works for NaN, which as a float is unequal even to itself.
    auto bytes = [&](Entity entity, const ComponentType& type) {
        return std::string(static_cast<const char*>(entities.FindRaw(entity, type)), type.Size);
    };
    for (auto& [value, name] : DescribeEnum(PerkModifierType::None).Names) {
        PerkModifierType type{static_cast<int>(value)};
        EXPECT_EQ(PerkUtils::IsHeroModifier(type), name.starts_with("Hero")) << name;
        EXPECT_EQ(PerkUtils::IsAbilityModifier(type), value >= 200) << name;
        std::set<const ComponentType*> changed;
        for (Entity entity : all) {
            // Taken anew for each type, because the NaN of earlier types stays in the components.
            std::map<const ComponentType*, std::string> before;
            for (const ComponentType* component : entities.Types(entity))
                before[component] = bytes(entity, *component);
            // What is 0 becomes something else only by this factor.
            PerkUtils::ApplyPerksToEntity(entities, entity, {{{type, NAN}}});
            for (auto& [component, old] : before)
                if (bytes(entity, *component) != old) changed.insert(component);
        }
        // Counts component types, not entities: a perk may change many abilities, but through one
        // type of component. A type that isn't valid must change nothing.
        EXPECT_EQ(changed.size(), PerkUtils::IsValid(type) ? 1 : 0) << name;
    }
}
