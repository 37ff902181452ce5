/*
 * Checks what authored weapons and launchers become when they are baked or set up for a match.
 * ContentObject takes component names with JSON fields and either bakes them into an entity or
 * hands out the authoring objects themselves. The weapon tests cover the state each kind gets, a
 * shot in a small world and the damage shown in the lobby. The launch tests go through Spawn,
 * which runs Init with a command buffer, except for the smart throw, which is baked.
 */
#include <gmock/gmock.h>

#include "simulation/abilities/launch_data.h"
#include "simulation/combat/aim_cone_authoring.h"
#include "simulation/framework/logic_config.h"
#include "simulation/weapons/weapon_authoring.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/baked.h"
#include "tests/simulation/fixtures/weapon_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::Pair;
using testing::SizeIs;

namespace {

// Compares by distance, so the tolerance of 0.01 holds for the whole vector and not for each axis.
// The coordinates are printed on failure.
void ExpectNear(const glm::vec3& actual, const glm::vec3& expected) {
    EXPECT_NEAR(glm::distance(actual, expected), 0, 0.01f) << actual.x << " " << actual.y << " " << actual.z;
}

} // namespace

TEST(WeaponAuthoring, EachKindHasItsOwnState) {
    // The delay of 0.5 is authored in every row but reaches only the melee weapon; the others keep
    // 0. The first row names no type and behaves as a firing weapon, and "None" still gets its
    // WeaponImmutableData.
    struct {
        const char* Fields;
        bool Fires, Swings, NeverMisses, ShowsShots;
        float ShotDelay;
    } cases[] = {
        {R"({"_shotDelay": 0.5})", true, false, false, true, 0},
        {R"({"_shotDelay": 0.5, "_weaponType": "LaserWeapon"})", true, false, true, false, 0},
        {R"({"_shotDelay": 0.5, "_weaponType": "MeleeWeapon"})", false, true, true, true, 0.5f},
        {R"({"_shotDelay": 0.5, "_weaponType": "None"})", false, false, false, true, 0},
    };
    for (const auto& [fields, fires, swings, neverMisses, showsShots, shotDelay] : cases) {
        EntityManager entities;
        Entity weapon =
            ContentObject{{"WeaponAuthoring", fields}, {"WeaponModifiersAuthoring", "{}"}}.Bake(entities);
        EXPECT_EQ(entities.Has<WeaponDynamicData>(weapon), fires) << fields;
        EXPECT_EQ(entities.Has<Buffer<BulletsBufferOutput>>(weapon), fires) << fields;
        EXPECT_EQ(entities.Has<MeleeWeaponDynamicData>(weapon), swings) << fields;
        EXPECT_EQ(entities.Has<Buffer<MeleeStateData>>(weapon), swings) << fields;
        EXPECT_EQ(entities.Has<WeaponNeverMissTag>(weapon), neverMisses) << fields;
        EXPECT_EQ(entities.Has<SyncBulletShotsTag>(weapon), showsShots) << fields;
        EXPECT_EQ(entities.Get<WeaponImmutableData>(weapon).ShotDelay, shotDelay) << fields;
    }
}

TEST(WeaponAuthoring, OldNamesAreReadToo) {
    // Three spellings of the same field have to end in DamageMultiplier, and "_pushForse" is the
    // spelling that is read for PushForce. The doubled braces are plain braces to fmt.
    for (const char* name : {"_damageFraction", "_damagePercentage", "_baseDamageMultiplier"}) {
        EntityManager entities;
        ContentObject gun{{"WeaponAuthoring", fmt::format(R"({{"{}": 7, "_pushForse": 3}})", name)},
                          {"WeaponModifiersAuthoring", "{}"}};
        auto& weapon = entities.Get<WeaponImmutableData>(gun.Bake(entities));
        EXPECT_EQ(weapon.DamageMultiplier, 7) << name;
        EXPECT_EQ(weapon.PushForce, 3);
    }
}

TEST(WeaponAuthoring, AnAuthoredWeaponFires) {
    WeaponWorld world;
    EntityManager& all = world.All;
    Entity hero = world.AddHero(Team::Team1, {0, 0, 0});
    // 5 away, well within the cone height of 10 authored below.
    Entity enemy = world.AddHero(Team::Team2, {0, 0, 5});
    Entity weapon =
        ContentObject{{"WeaponAuthoring", R"({"_aimTime": 0, "_fireRate": 1})"},
                      {"WeaponModifiersAuthoring", "{}"},
                      {"AimConeAuthoring", R"({"AimConeSettings": {"ConeParameters": {"Height": 10}}})"},
                      {"ScatterConeAuthoring",
                       R"({"ConeParameters": {"Height": 6, "HorizontalAngle": 1, "VerticalAngle": 1}})"},
                      {"ScatterPatternAuthoring",
                       R"({"_bulletsInRadius": [4, 2],
                      "_coneSettings": {"Height": 6, "HorizontalAngle": 1, "VerticalAngle": 1}})"}}
            .Bake(all);
    // The sum over the rings, 4 + 2.
    EXPECT_EQ(all.Get<ScatterPatternData>(weapon).ShootsTotal, 6);
    // The height of the authored cone is also the start value of the buffable distance.
    EXPECT_EQ(world.Cone(weapon).AimDistanceBuff.Value.Value(), 10);
    EXPECT_EQ(world.Cone(weapon).RaycastCollisionFilter, CollisionFilter());
    // The rest comes from its ability and its hero.
    all.Add(weapon, OwnerCharacterImmutableData{hero});
    all.Add(weapon, AbilityCooldownData{});
    all.Add(weapon, AbilityUsageRestrictionData{});
    all.Add(weapon, ActiveAbilityData{});
    world.Step(2);
    EXPECT_EQ(world.Hp(enemy), 975);
    EXPECT_THAT(world.TakeShots(weapon), SizeIs(1));
}

// Expected holds the value without and with the fire state modifiers. One shot counts 25, and a
// burst lasts its shots divided by the fire rate plus the pause: in the second row 3 * 25 / (3 / 2
// is not the time, as only the 2 gaps count) gives 75 / (2 / 2 + 0.5) = 50.
TEST(WeaponAuthoring, TheLobbySeesDamagePerSecond) {
    struct {
        const char* Weapon;
        const char* Modifiers;
        std::pair<float, float> Expected;
    } cases[] = {
        {R"({"_fireRate": 2})", "[]", {50, 50}},
        {R"({"_fireRate": 2, "_fireRoundCount": 3, "_fireRoundInterval": 0.5})", "[]", {50, 50}},
        {R"({"_fireRoundInterval": 2})", R"([{"Type": "FireRate", "Value": 9}])", {12, 12}},
        // All count here, while the weapon itself heeds the first.
        {R"({"_fireRate": 2})",
         R"([{"Type": "DamageFraction", "Value": 2}, {"Type": "DamageFraction", "Value": 3},
             {"Type": "FireRate", "Value": 2}])",
         {50, 600}},
        {R"({"_calculateDamageAsDPS": true, "_baseDamageMultiplier": 0.25})",
         R"([{"Type": "DamageFraction", "Value": 2}])",
         {2.5f, 5}},
    };
    for (const auto& [weapon, modifiers, expected] : cases) {
        ContentObject gun{
            {"WeaponAuthoring", weapon},
            {"WeaponModifiersAuthoring", fmt::format(R"({{"_fireStateModifiers": {}}})", modifiers)}};
        // Asks the authoring object itself, so nothing has to be baked.
        auto* provider = gun.Object.Find<IMatchAbilityParamProvider>();
        EXPECT_EQ(provider->GetValue(HeroNumbers(0), 1), expected) << weapon;
    }

    ContentObject gun{
        {"WeaponAuthoring", R"({"_fireRate": 2, "_fireRoundCount": 3, "_fireRoundInterval": 1})"},
        {"WeaponModifiersAuthoring", "{}"}};
    auto* provider = gun.Object.Find<IMatchAbilityParamProvider>();
    HeroNumbers hero(0);
    // 75 damage in 2 / 2 + 1 = 2 seconds is 37.5, rounded to 38.
    EXPECT_EQ(provider->GetValue(hero, 1).first, 38);
    hero.Perks = {{PerkModifierType::WeaponDamage, 2.0f}};
    // The damage perk works before rounding: 150 / 2 = 75, not twice 38.
    EXPECT_EQ(provider->GetValue(hero, 1).first, 75);
    hero.Perks = {{PerkModifierType::WeaponFireRate, 2.0f}};
    // At a rate of 4 the two gaps take 0.5 seconds, so 75 / (0.5 + 1) = 50.
    EXPECT_EQ(provider->GetValue(hero, 1).first, 50) << "the pause between bursts stays";
}

TEST(WeaponAuthoring, ModifiersChangeNothingUnlessSaid) {
    EntityManager entities;
    ContentObject gun{{"WeaponModifiersAuthoring",
                       R"({"_fireStateModifiers": [{"Type": 4, "Value": 2}, {"Type": 4, "Value": 3},
                                                 {"Type": 6, "Value": 5}]})"}};
    // The type is the index into the collection. Of the two entries for 4 the first one, 2, is
    // taken, 6 gets its 5, and what isn't named stays at the neutral factor 1.
    ModifierCollection expected{1, 1, 1, 1, 2, 1, 5};
    EXPECT_EQ(entities.Get<WeaponModifiersData>(gun.Bake(entities)).Modifiers, expected);
    auto& authoring = *gun.Object.Find<WeaponModifiersAuthoring>();
    // The authored modifiers show in the gizmo only when the switch is on and the argument is
    // false; otherwise it gets the defaults.
    EXPECT_EQ(authoring.GetModifiersForGizmo(false), ModifierCollection::Default);
    authoring.ShowAimGizmosWithMultipliers = true;
    EXPECT_EQ(authoring.GetModifiersForGizmo(false), expected);
    EXPECT_EQ(authoring.GetModifiersForGizmo(true), ModifierCollection::Default);
}

namespace {

/// What a match writes for an ability that may launch three consumables.
MissileLaunchImmutableData Spawn(std::string_view name, std::string_view fields) {
    // Takes the launch authoring by name, since each kind is found through its base
    // BaseLogicAuthoring. AbilityConfig sets the limit of three that the launch amount is held
    // against.
    ContentObject gun{{"AbilitySharedEntityComponent", R"({"Consumable": 5})"},
                      {"AbilityConfig", R"({"_maxConsumablesAmount": 3})"},
                      {name, std::string(fields)}};
    EntityManager entities;
    CommandBuffer commands(entities);
    Entity ability = entities.Create();
    gun.Object.Find<BaseLogicAuthoring>()->Init({ability, &commands, &entities});
    // Init only records its changes, so they have to be played before the ability is read.
    commands.Play();
    EXPECT_TRUE(entities.Has<Buffer<TargetWithDistance>>(ability));
    // Returned as a copy, because the entities end with this function.
    return entities.Get<MissileLaunchImmutableData>(ability);
}

} // namespace

TEST(LaunchAuthoring, RocketsFlyStraight) {
    auto launch = Spawn("RocketAbilityConsumableLaunchAuthoring", R"({"_launchAmount": 2, "_launchSettings": [
        {"Offset": [1, 2, 3], "Direction": [0, 3, 4], "Force": 10, "AngularVelocity": [4, 5, 6],
         "LaunchDelay": 0.5},
        {"Direction": [0, 0, 0], "Force": 10}]})");
    ASSERT_THAT(launch.LaunchParams, SizeIs(2));
    ExpectNear(launch.LaunchParams[0].Offset, {1, 2, 3});
    // The direction is normalized before the force is applied: (0, 3, 4) has the length 5, so 10
    // gives (0, 6, 8).
    ExpectNear(launch.LaunchParams[0].LinearVelocity, {0, 6, 8});
    ExpectNear(launch.LaunchParams[0].AngularVelocity, {4, 5, 6});
    EXPECT_EQ(launch.LaunchParams[0].Delay, 0.5f);
    // A direction of zero must give no velocity. Dividing by its length would give NaN, which
    // fails the comparison.
    ExpectNear(launch.LaunchParams[1].LinearVelocity, {0, 0, 0});
}

TEST(LaunchAuthoring, GrenadesLandAtTheirDistance) {
    LogLines log;
    auto launch = Spawn("GrenadeAbilityConsumableLaunchAuthoring",
                        R"({"_launchAmount": 4, "_singleSettingsForAllConsumables": true,
                            "_firstConsumableLaunchDelay": 2, "_launchSettings": [
        {"Offset": [0, 0.1, 0], "Direction": [0, 0, 1], "Distance": 10, "LaunchDelay": 0.5}]})");
    EXPECT_THAT(log.Texts,
                ElementsAre("Ability Object consumables launch amount (4) is greater than max amount (3)!"));
    // The amount of 4 is cut to the limit of 3, and the single setting is used for each of them.
    ASSERT_THAT(launch.LaunchParams, SizeIs(3));
    // _firstConsumableLaunchDelay replaces the delay of the first launch only; the others keep the
    // 0.5 of the setting.
    float delays[] = {2, 0.5f, 0.5f};
    for (int i = 0; i < 3; i++) {
        // The speed follows from the distance: at 22.15 the 10 are covered in about 0.45 seconds.
        ExpectNear(launch.LaunchParams[i].LinearVelocity, {0, 0, 22.15f});
        EXPECT_EQ(launch.LaunchParams[i].Delay, delays[i]);
    }
    // Without any settings the launch list is empty, but the component is still there.
    EXPECT_THAT(Spawn("GrenadeAbilityConsumableLaunchAuthoring", "{}").LaunchParams, SizeIs(0));
}

TEST(LaunchAuthoring, SmartThrowsAreBakedAsTheyAre) {
    EntityManager entities;
    Entity ability = ContentObject{{"ConsumableSmartLaunchAuthoring",
                                    R"({"_launchAmount": 3, "_singleSettingsForAllConsumables": true,
                      "_firstConsumableLaunchDelay": 2, "_minAngle": -30,
                      "_launchSettings": [{"Direction": [0, 30, 0], "LaunchDelay": 0.5}]})"},
                                   {"OwnerVelocityLaunchForceModifierAuthoring",
                                    R"({"_backwardVelocityMultiplier": 0.5})"}}
                         .Bake(entities);
    auto& launch = entities.Get<MissileLaunchImmutableData>(ability).LaunchParams;
    // Baking keeps the one authored setting and doesn't repeat it for the amount of 3, unlike the
    // grenades above.
    ASSERT_THAT(launch, SizeIs(1));
    // The direction is taken with its length and not normalized.
    ExpectNear(launch[0].LinearVelocity, {0, 30, 0});
    EXPECT_EQ(launch[0].Delay, 2);
    auto& smart = entities.Get<MissileSmartLaunchData>(ability);
    // Only the minimum is authored; 75 is the default of the maximum.
    EXPECT_THAT(std::pair(smart.MinAngle, smart.MaxAngle), Pair(-30, 75));
    EXPECT_TRUE(entities.Has<Buffer<TargetWithDistance>>(ability));
    auto& owner = entities.Get<ConsumableOwnerLaunchForceModifierData>(ability);
    // The forward multiplier isn't authored and stays at 1.
    EXPECT_THAT(std::pair(owner.OwnerForwardVelocityMultiplier, owner.OwnerBackwardVelocityMultiplier),
                Pair(1, 0.5f));
}
