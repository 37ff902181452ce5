/*
 * Checks black holes from launch to closing. A consumable hits something, or OpenAt acts as if it
 * had; the ability is then marked as activated, its trigger sphere moves to the place, and for the
 * set time bodies inside are steered towards the centre. The tests read the outcome from positions
 * and velocities. A step is 0.02 s, so the half second of the fixture is 25 steps.
 */
#include "simulation/basics/gameplay_tags.h"
#include "simulation/consumables/black_hole.h"
#include "simulation/hazards/explosions.h"
#include "simulation/shared/ragdoll_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/launch_test.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

/// Black holes of 8 metres that last half a second.
class BlackHoles : public LaunchTest {
protected:
    Entity trigger, consumable;

    BlackHoles()
        : LaunchTest({"BlackHoleLaunchAbilitySystem", "MissileLaunchSystem", "PhysicsThrowSystem",
                      "BlackholeActivateOnImpactSystem", "BlackholeAbilitySystem", "BlackHoleSystem",
                      "DetectionTriggerSystem", "DetectionTriggerCleanupSystem",
                      "ExplodableTriggerRequestCleanupSystem", "AbilityUsageCleanupSystem"}) {
        match.AddFloor();
        // Allies are detected too, since the dead among them are to be drawn; the living ones must
        // be sorted out after detection.
        trigger = AddDetector(ability, 8, EEntityRelations::TeamAlly | EEntityRelations::TeamEnemy,
                              BlackholeTriggerTag{});
        // The ability's master is the hero, and the consumable's master, set below, is the
        // ability: two links lead from the consumable to the hero.
        all.Add(ability, MasterEntityData{hero});
        all.Add(ability, BlackHoleAbilityTag{});
        all.Add(ability, BlackholeDynamicData{});
        all.Add(ability, BlackholeImmutableData{.Duration = 0.5f,
                                                .ForceCurve = SampledAnimationCurve::One,
                                                .ForceCurveMult = 1,
                                                .AttractionVelocity = 6,
                                                .MaxAcceleration = 1000,
                                                .MinimumDistanceFromGround = 2,
                                                .GroundCheckFilter = {.CollidesWith = 1}});
        consumable = Load({{.Offset = {0, 0, 1}, .LinearVelocity = {0, 0, 10}}}, 1)[0];
        all.Add(consumable, BlackHoleConsumableTag{});
        all.Add(consumable, ExplodableTriggerCustomLogicTag{});
        all.Add(consumable, MasterEntityData{ability});
        all.Add(consumable, ExplosionEntityData{all.Create(ExplosionActivationData{})});
        all.Add(consumable, ExplosionTimerDynamicData{});
    }

    auto& Settings() { return match.Get<BlackholeImmutableData>(ability); }
    bool IsOpen() { return match.Get<BlackholeDynamicData>(ability).IsActivated; }
    /// As if the consumable had hit something there.
    void OpenAt(glm::vec3 place) {
        all.SetDisabled(consumable, false);
        match.Position(consumable) = place;
        all.Add(consumable, ExplodableTriggerRequest{});
        match.Step();
    }
    /// A loose thing that nothing else touches.
    template<class... Ts>
    Entity AddThing(glm::vec3 place, Ts... components) {
        Entity thing = match.AddBody(place, AffectionData{}, std::move(components)...);
        // Tests put several of these at one place, where colliding bodies would push each other
        // apart and spoil the velocities.
        match.Get<PhysicsCollider>(thing).Filter.GroupIndex = -1;
        return thing;
    }
};

} // namespace

TEST_F(BlackHoles, OpenWhereTheirConsumableHitsSomething) {
    // The near face of the wall is at 20 - 0.5 = 19.5, and the hole is expected to open just short
    // of it, near 19.
    match.AddFixed({20, 5, 0}, PhysicsCollider(BoxShape{.Size = {1, 10, 10}}));
    Entity enemy = AddTarget({16, 3, 3}), ally = match.AddHero({16, 3, -3}, Team::Team1);
    Use();
    EXPECT_TRUE(match.Get<AbilityCooldownData>(ability).IsActive);
    match.Step(20);
    EXPECT_FALSE(IsOpen()) << "it flies";
    // About 18 metres at 10 m/s take some 90 steps. The limit only ends the loop if nothing opens.
    for (int i = 0; i < 100 && !IsOpen(); i++)
        match.Step();
    EXPECT_NEAR(match.Position(trigger).x, 19, 0.2f);
    EXPECT_EQ(match.Get<ConsumableDynamicData>(consumable).CurrentState, EConsumableState::None);
    EXPECT_FALSE(all.IsEnabled<EnabledStateTag>(consumable));
    EXPECT_FALSE(all.IsEnabled<ExplosionTimerDynamicData>(consumable));
    auto& explosion = match.Get<ExplosionActivationData>(match.Get<ExplosionEntityData>(consumable).Entity);
    EXPECT_TRUE(explosion.Trigger);
    EXPECT_EQ(explosion.Position, match.Position(trigger));

    // 15 steps at 6 m/s are 1.8 metres, enough to bring the enemy from more than 4 metres away to
    // under 3.
    match.Step(15);
    EXPECT_LT(glm::distance(match.Position(enemy), match.Position(trigger)), 3);
    EXPECT_GT(match.Get<CharacterMovementDynamicData>(enemy).UngroundedByForceTimer, 0.05f);
    EXPECT_EQ(match.Get<AffectionData>(enemy).Affector, hero) << "whom he now hits, he hits for this hero";
    EXPECT_EQ(match.Get<Buffer<AbilityExecutionData>>(enemy).size(), 1u);
    EXPECT_EQ(match.Velocity(ally), glm::vec3(0));
}

TEST_F(BlackHoles, OpenAboveTheGround) {
    struct {
        float Height, Expected;
    } cases[] = {{0.5f, 2}, {5, 5}, {20, 22}};
    // The same hole is opened again in each case, without closing in between. At 0.5 it is lifted
    // to the 2 metres of MinimumDistanceFromGround, at 5 it stays.
    for (const auto& [height, expected] : cases) {
        OpenAt({0, height, 0});
        EXPECT_NEAR(match.Position(trigger).y, expected, 0.01f) << height;
    }
}

TEST_F(BlackHoles, CloseAfterTheirTime) {
    // The second one takes the place of the first.
    OpenAt({0, 5, 0});
    match.Step(20);
    // Opening again starts the time anew, so the 20 steps spent by the first hole don't shorten
    // the second.
    OpenAt({10, 5, 0});
    EXPECT_EQ(match.Position(trigger).x, 10);
    // A hero who comes back as another one has his abilities switched off.
    all.SetDisabled(ability, true);
    // With the step in OpenAt 24 steps are over, 0.48 s; two more pass the 0.5. The time runs on
    // although the ability is disabled.
    match.Step(23);
    EXPECT_TRUE(IsOpen());
    match.Step(2);
    EXPECT_FALSE(IsOpen());
    EXPECT_TRUE(all.IsDisabled(trigger));
}

TEST_F(BlackHoles, DrawLooseThingsAndTheDeadOfBothTeams) {
    Entity living = match.AddHero({50, 1, 0}, Team::Team1), dead = match.AddHero({55, 1, 0}, Team::Team1);
    match.Get<HpData>(dead).Hp = 0;
    // A ragdoll part names its root, and the root's master is the hero whose life or death
    // decides.
    Entity livingRoot = all.Create(MasterEntityData{living}), deadRoot = all.Create(MasterEntityData{dead});
    struct {
        const char* What;
        Entity Body;
        bool IsDrawn;
    } cases[] = {
        {"a crate", AddThing({3, 5, 0}), true},
        {"a crate of the team", AddThing({3, 5, 0}, TeamData{Team::Team1}), true},
        {"who acts for an ally", AddThing({3, 5, 0}, TeamData{Team::Team1}, HeroControllableEntityTag{}),
         false},
        {"who acts for an enemy", AddThing({3, 5, 0}, TeamData{Team::Team2}, HeroControllableEntityTag{}),
         true},
        {"an ally who lies", AddThing({3, 5, 0}, TeamData{Team::Team1}, RagdollPartData{livingRoot}), false},
        {"a dead ally", AddThing({3, 5, 0}, TeamData{Team::Team1}, RagdollPartData{deadRoot}), true},
        {"what ignores it", AddThing({3, 5, 0}, BlackholeIgnoreTag{}), false},
        {"what can't be moved", AddThing({3, 5, 0}), false},
    };
    // Makes the body of the last row immovable, so that row must stay last.
    match.Get<PhysicsMass>(std::end(cases)[-1].Body).InverseMass = 0;
    // The hole is at 0 and the bodies at 3, so the pull of 6 m/s shows as -6. MaxAcceleration of
    // 1000 allows 20 m/s a step, enough to reach it at once.
    OpenAt({0, 5, 0});
    match.Step(2);
    for (const auto& [what, body, isDrawn] : cases)
        EXPECT_NEAR(match.Velocity(body).x, isDrawn ? -6 : 0, 0.01f) << what;
}

TEST_F(BlackHoles, SteerBodiesToTheVelocityOfTheirPlace) {
    // Strength grows evenly from 0 in the centre to 1 at 8 metres, so at 4 metres the wanted
    // velocity is -6 * 4 / 8 = -3.
    Settings().ForceCurve = SampledAnimationCurve(Curve{{{.Time = 0, .Value = 0}, {.Time = 1, .Value = 1}}});
    Settings().MaxAcceleration = 100; // 2 m/s a step
    // The pull changes a velocity by at most 2 a step: -2 reaches -3, but 12 only comes down to
    // 10. Braking takes more off a body that moves away, though it stops at 0 and doesn't turn
    // back.
    struct {
        const char* What;
        float Distance, Velocity, Braking, Expected;
    } cases[] = {
        {"half strength", 4, -2, 1, -3}, {"at the edge", 8, -5, 1, -6},
        {"in the centre", 0, 1, 1, 0},   {"faster than it can steer", 4, 12, 0, 10},
        {"braked besides", 4, 12, 1, 2}, {"stopped", 4, 12, 5, 0},
    };
    // Only the reach of detection grows; strength is still measured by the 8 metres given to
    // AddDetector. The body for the edge case starts at 8.1.
    match.Get<PhysicsCollider>(trigger).Find<SphereShape>()->As<SphereShape>()->Radius = 20;
    Settings().Duration = 100;
    OpenAt({0, 5, 0});
    match.Step();
    Entity thing = AddThing({});
    for (const auto& [what, distance, velocity, braking, expected] : cases) {
        Settings().AdditionalVelocityDampeningMult = braking;
        // Set back by one step of travel, so that the body has the listed distance after moving: 4
        // - 12 * 0.02 = 3.76 leads to 4.
        match.Position(thing) = {distance - velocity * 0.02f, 5, 0};
        match.Velocity(thing) = {velocity, 0, 0};
        match.Step();
        EXPECT_NEAR(match.Velocity(thing).x, expected, 0.02f) << what;
    }
}

TEST_F(BlackHoles, OfNobodyAreTold) {
    LogLines log;
    match.AddHero({2, 5, 0}, Team::Team2);
    OpenAt({0, 5, 0});
    // The hole is open when its settings vanish, and the step must then log exactly one line.
    all.Remove<BlackholeImmutableData>(ability);
    match.Step();
    EXPECT_THAT(log.Take(),
                ElementsAre(testing::HasSubstr("no BlackholeDynamicData data found on master entity\n")));
}
