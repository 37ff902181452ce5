/*
 * Tests how a weapon finds targets in a cone and which of them it aims at. Selection filters by
 * team, state, reach and line of sight, then sorts and writes a buffer on the weapon. Aiming
 * builds its own list from that buffer, with at most fifteen targets, a ragdoll counted once, and
 * none while the hero can't act. Tests either run a step, which does both, or call Select directly
 * with chosen candidates and options, which refills only the buffer.
 */
#include <gmock/gmock.h>

#include "simulation/abilities/telekinesis_data.h"
#include "simulation/shared/hero_tags.h"
#include "simulation/shared/ragdoll_data.h"
#include "tests/simulation/fixtures/weapon_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using enum EEntityRelations;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct TargetSelection : testing::Test {
    WeaponWorld World;
    EntityManager& All = World.All;
    Entity Hero = World.AddHero(Team::Team1, {0, 0, 0});
    Entity Weapon = World.AddWeapon(Hero, {.AimTime = 1000});

    // The result of selection, in its order, before aiming narrows it down.
    std::vector<Entity> Selected() {
        std::vector<Entity> targets;
        for (const TargetWithDistance& target : All.Get<Buffer<TargetWithDistance>>(Weapon))
            targets.push_back(target.Target);
        return targets;
    }
    std::vector<Entity> Aimed() {
        auto& targets = World.Aim(Weapon).Targets;
        return {targets.begin(), targets.end()};
    }
};

} // namespace

TEST_F(TargetSelection, TellsFriendFromFoeAndSorts) {
    Entity far = World.AddHero(Team::Team2, {-2, 0, 9});
    Entity near = World.AddHero(Team::Team2, {0, 0, 4});
    Entity ally = World.AddHero(Team::Team1, {2, 0, 6});
    Entity crate = World.AddHero(Team::Unknown, {4, 0, 7});
    // These three must stay out of every result: one is behind the hero, one 66 degrees to the
    // side, and one about 21.9 away where the cone reaches 20.
    World.AddHero(Team::Team2, {0, 0, -4});
    World.AddHero(Team::Team2, {9, 0, 4});
    World.AddHero(Team::Team2, {-15, 0, 16});
    // Somebody of unknown team counts as an enemy too. Unsorted results keep the order of
    // creation. The distances are 4 for near, 8.1 for crate and 9.2 for far, but far is only 13
    // degrees off the middle and crate 30, so sorting by angle swaps them.
    struct {
        EEntityRelations Rules;
        SortingMethod Sorting;
        std::vector<Entity> Expected;
    } cases[] = {
        {TeamEnemy, SortingMethod::None, {far, near, crate}},
        {TeamEnemy, SortingMethod::SortByDistance, {near, crate, far}},
        {TeamEnemy, SortingMethod::SortByAngle, {near, far, crate}},
        {TeamAlly | Self, SortingMethod::SortByDistance, {Hero, ally}},
        {TeamUnknown, SortingMethod::None, {crate}},
        {Owner, SortingMethod::None, {}},
    };
    for (const auto& [rules, sorting, expected] : cases) {
        World.Cone(Weapon).TargetingRules = {rules};
        World.Cone(Weapon).TargetsSortingMethod = sorting;
        World.Step();
        EXPECT_EQ(Selected(), expected) << static_cast<int>(rules) << " " << static_cast<int>(sorting);
    }
}

TEST_F(TargetSelection, WhoeverCouldBeAimedAtHidesOthers) {
    // An obstacle hides the target only if the weapon's rules would let it be a target itself. A
    // Team1 wall is no target for a weapon that seeks enemies, so the enemy behind it is seen.
    struct {
        EEntityRelations Rules;
        Team Obstacle;
        bool IsSeen;
    } cases[] = {
        {TeamEnemy, Team::Unknown, false}, {TeamEnemy, Team::Team2, false}, {TeamEnemy, Team::Team1, true},
        {TeamAlly, Team::Unknown, true},   {TeamAlly, Team::Team2, true},   {TeamAlly, Team::Team1, false},
    };
    Entity target = World.AddHero(Team::Team2, {0, 0, 8});
    Entity wall = World.AddWall({0, 0, 4}, {3, 3, 0.2f});
    for (const auto& [rules, obstacle, isSeen] : cases) {
        World.Cone(Weapon).TargetingRules = {rules};
        // The target always fits the rules, so only the wall decides the outcome.
        All.Get<TeamData>(target).Team = rules == TeamAlly ? Team::Team1 : Team::Team2;
        All.Add(wall, TeamData{obstacle});
        World.Step();
        EXPECT_EQ(!Selected().empty(), isSeen) << static_cast<int>(rules) << static_cast<int>(obstacle);
    }
    // Some things are never looked at, and rays go by their filter.
    World.Cone(Weapon).TargetingRules = {TeamEnemy};
    All.Get<TeamData>(target).Team = Team::Team2;
    // A wall with default team data blocks the view again, which gives the two exceptions below
    // something to lift.
    All.Add(wall, TeamData{});
    World.Step();
    EXPECT_THAT(Selected(), IsEmpty());
    All.Add<AimIgnoreTag>(wall);
    World.Step();
    EXPECT_THAT(Selected(), ElementsAre(target));
    All.Remove<AimIgnoreTag>(wall);
    // The wall now belongs only to a layer that the ray's filter leaves out, so the ray passes
    // through it.
    All.Get<PhysicsCollider>(wall).Filter.BelongsTo = 2;
    World.Cone(Weapon).RaycastCollisionFilter.CollidesWith = ~2u;
    World.Step();
    EXPECT_THAT(Selected(), ElementsAre(target));
}

TEST_F(TargetSelection, MeasuresToThePointThatIsAimedAt) {
    Entity target = World.AddHero(Team::Team2, {3, 0, 3});
    World.Place(target).Rotation = Math::FromEuler({0, 90, 0}); // its own forward is +x
    // The offset turns with the target: 3 back along its forward, which is +x, leads from (3, 0,
    // 3) to (0, 0, 3). That is straight ahead at distance 3, although the body stands at 45
    // degrees.
    All.Get<AimTargetData>(target).Offset = {0, 0, -3};
    World.Step();
    auto& found = All.Get<Buffer<TargetWithDistance>>(Weapon);
    ASSERT_EQ(found.size(), 1u);
    EXPECT_NEAR(found[0].Distance, 3, 1e-4);
    EXPECT_NEAR(found[0].Angle, 0, 0.1);

    // The apex may lie beside the hero; the angle is still the hero's.
    TargetSelectionUtils::Select(All, {Weapon}, {target}, {.PositionOffset = {1, 0, 0}});
    EXPECT_NEAR(found[0].Distance, std::sqrt(10.0f), 1e-4);
    EXPECT_NEAR(found[0].Angle, 0, 0.1);
    World.Cone(Weapon).TargetingRules = {Self};
    // An apex 2 above the hero makes him a target at distance 2, and the angle to himself is 0.
    TargetSelectionUtils::Select(All, {Weapon}, {Hero}, {.PositionOffset = {0, 2, 0}});
    EXPECT_EQ(found[0].Distance, 2);
    EXPECT_EQ(found[0].Angle, 0);
}

TEST_F(TargetSelection, EachFilterLeavesSomebodyOut) {
    using enum FilterOptions;
    Entity plain = World.AddHero(Team::Team1, {0, 0, 4});
    Entity disabled = World.AddHero(Team::Team1, {1, 0, 4});
    Entity ignored = World.AddHero(Team::Team1, {2, 0, 4});
    Entity down = World.AddHero(Team::Team1, {-1, 0, 4});
    Entity invisible = World.AddHero(Team::Team1, {-2, 0, 4});
    Entity controlled = World.AddHero(Team::Team1, {0, 1, 4});
    All.SetEnabled<EnabledStateTag>(disabled, false);
    All.Add<AimIgnoreTag>(ignored);
    All.Add<IncapacitatedTag>(down);
    All.Add<InvisibleTag>(invisible);
    All.Add<HeroControllableEntityTag>(controlled);
    World.Cone(Weapon).TargetingRules = {TeamAlly};
    World.Cone(Weapon).TargetsSortingMethod = SortingMethod::None;
    std::vector<Entity> all = {plain, disabled, ignored, down, invisible, controlled};
    // Each option on its own removes exactly one hero. None removes nobody, since erasing an empty
    // entity from the list changes nothing.
    std::pair<FilterOptions, Entity> cases[] = {{IgnoreDisabledEntities, disabled},
                                                {RespectAimIgnoreTag, ignored},
                                                {IgnoreIncapacitated, down},
                                                {IgnoreInvisible, invisible},
                                                {IgnoreFriendlyControllable, controlled},
                                                {None, Entity{}}};
    for (auto [option, missing] : cases) {
        // Called directly, so that the single option given here is the only filter.
        TargetSelectionUtils::Select(All, {Weapon}, all, {option});
        std::vector<Entity> expected = all;
        std::erase(expected, missing);
        EXPECT_EQ(Selected(), expected) << static_cast<int>(option);
    }
}

TEST_F(TargetSelection, TelekinesisHasAConeOfItsOwn) {
    Entity near = World.AddHero(Team::Team2, {0, 0, 2});
    Entity far = World.AddHero(Team::Team2, {2, 0, 5});
    auto select = [&] {
        TargetSelectionUtils::Select(All, {Weapon}, {near, far}, {.IsGrab = true});
        return Selected();
    };
    // Fills the buffer first, so the empty results below show that a grab which finds nothing also
    // clears what was there.
    World.Step();
    EXPECT_THAT(Selected(), ElementsAre(near, far));
    EXPECT_THAT(select(), IsEmpty());
    TelekinesisImmutableData grab;
    grab.TargetingRules = {TeamEnemy};
    // far is about 5.4 away and 22 degrees to the side, outside this cone on both counts.
    grab.GrabConeParameters = {.Height = 3, .HorizontalAngle = 10, .VerticalAngle = 10};
    All.Add(Weapon, grab);
    EXPECT_THAT(select(), ElementsAre(near));
    // Without an owner there is nobody to measure from, so nothing is selected.
    All.Remove<OwnerCharacterImmutableData>(Weapon);
    EXPECT_THAT(select(), IsEmpty());
}

TEST_F(TargetSelection, BuffsReachFurther) {
    Entity target = World.AddHero(Team::Team2, {0, 0, 25});
    AimConeData& cone = World.Cone(Weapon);
    cone.AimDistanceBuff.Value = BuffableValue(cone.AimParameters.Height);
    World.Step();
    EXPECT_THAT(Selected(), IsEmpty());
    // 30% on top of 20 gives 26, enough for the target at 25.
    cone.AimDistanceBuff.Value.AddBuff(0.3f, 10, Hero);
    World.Step();
    EXPECT_THAT(Selected(), ElementsAre(target));
    EXPECT_EQ(cone.AimDistanceBuff.Value.Value(), 26);
}

TEST_F(TargetSelection, WeaponsAimAtTheBestFifteen) {
    // All twenty lie within reach, the outermost about 15.6 away and 40 degrees aside.
    for (int i = 0; i < 20; i++)
        World.AddHero(Team::Team2, {i - 10, 0, 12});
    World.Step();
    std::vector<Entity> best = Selected();
    ASSERT_EQ(best.size(), 20u);
    // Aiming keeps the front of the sorted list, so the order of selection decides who is dropped.
    best.resize(15);
    EXPECT_EQ(Aimed(), best);
}

TEST_F(TargetSelection, ARagdollIsOneTarget) {
    Entity root = World.AddHero(Team::Team2, {0, 0, 9});
    Entity other = World.AddHero(Team::Team2, {2, 0, 6});
    Entity head = World.AddHero(Team::Team2, {0, 0, 4});
    Entity foot = World.AddHero(Team::Team2, {-2, 0, 5});
    for (Entity part : {root, head, foot})
        All.Add(part, RagdollPartData{root, {}});
    World.Step();
    // head and foot are seen but reported as their root, and only once. root comes first because
    // head is nearer than other.
    EXPECT_THAT(Aimed(), ElementsAre(root, other));
    // Whether it lives is told by the part that was seen.
    World.Hp(head) = 0;
    World.Hp(foot) = 0;
    // root itself still has health, yet it is dropped along with its dead parts.
    World.Step();
    EXPECT_THAT(Aimed(), ElementsAre(other));
}

TEST_F(TargetSelection, SomeHeroesCantAim) {
    Entity target = World.AddHero(Team::Team2, {0, 0, 4});
    // Applies one hindrance, expects no targets, lifts it again and expects the target back, so
    // that each case starts from a weapon that can aim.
    auto expectNoAim = [&](const char* why, auto change, auto undo) {
        // Cleared so that the check below proves the step fills it in even when there is nothing
        // to aim at.
        World.Aim(Weapon).AttackerCharacter = {};
        change();
        World.Step();
        EXPECT_THAT(Aimed(), IsEmpty()) << why;
        EXPECT_EQ(World.Aim(Weapon).AttackerCharacter, Hero) << why;
        undo();
        World.Step();
        EXPECT_THAT(Aimed(), ElementsAre(target)) << why;
    };
    // Both references are used while tags are added to and removed from the hero, so these
    // components must stay in place.
    auto& block = All.Get<ActionsBlockData>(Hero);
    auto& restriction = All.Get<AbilityUsageRestrictionData>(Weapon);
    expectNoAim(
        "dead", [&] { World.Hp(Hero) = 0; }, [&] { World.Hp(Hero) = 10; });
    expectNoAim(
        "invisible", [&] { All.Add<InvisibleTag>(Hero); }, [&] { All.Remove<InvisibleTag>(Hero); });
    expectNoAim(
        "down", [&] { All.Add<IncapacitatedTag>(Hero); }, [&] { All.Remove<IncapacitatedTag>(Hero); });
    expectNoAim(
        "blocked", [&] { block.IsBlockedByRagdollState = true; }, [&] { block = {}; });
    expectNoAim(
        "restricted", [&] { restriction.Activating = true; }, [&] { restriction = {}; });

    // A hero who is out of play leaves everything as it is; a weapon that is, lets go.
    All.SetEnabled<EnabledStateTag>(Hero, false);
    // A dead target would normally be dropped. That it stays shows the aim wasn't updated at all.
    World.Hp(target) = 0;
    World.Step();
    EXPECT_THAT(Aimed(), ElementsAre(target));
    // Hero and target are restored first, so the empty aim can only come from the disabled weapon.
    World.Hp(target) = 10;
    All.SetEnabled<EnabledStateTag>(Hero, true);
    All.SetEnabled<EnabledStateTag>(Weapon, false);
    World.Step();
    EXPECT_THAT(Aimed(), IsEmpty());
}
