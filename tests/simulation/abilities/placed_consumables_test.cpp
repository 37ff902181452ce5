/*
 * Checks abilities that put a consumable on the ground before the hero: where it stands, how long
 * it stays and how a wall grows. A use takes the next consumable of the pool, enables it and
 * leaves a Launch or ReLaunch trigger in its buffer; its end disables it and leaves Destroy. Its
 * life is the deployment time followed by the lifetime, counted in steps of 0.02 seconds. A wall
 * also has a collider and a pusher as entities of their own, which must come and go with it.
 */
#include "simulation/abilities/placement_data.h"
#include "simulation/consumables/wall.h"
#include "tests/simulation/fixtures/launch_test.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

/// The hero stands a metre above the ground, at x = 10, and looks to +x.
class PlacedConsumables : public LaunchTest {
protected:
    PlacedConsumables()
        : LaunchTest({"PlaceConsumableAbilitySystem", "PlacedConsumableLifetimeLogicSystem",
                      "WallConsumableSetupLogicSystem", "HpSystem", "AbilityUsageCleanupSystem"}) {
        all.Create(EliminationSettings{});
        // Deployment takes 5 steps and the lifetime 10, so a consumable is gone after about 15.
        // The step counts in the tests depend on this.
        all.Add(ability, ConsumablePlacementAbilityData{.Distance = 5,
                                                        .MaximumDeployDistance = 3,
                                                        .IterativeDistanceIncrement = 2,
                                                        .GroundFilter = {.CollidesWith = 1},
                                                        .DeploymentTime = 0.1f,
                                                        .Lifetime = 0.2f});
    }

    auto& Settings() { return match.Get<ConsumablePlacementAbilityData>(ability); }
    void AddGround(glm::vec3 center, glm::vec3 size, glm::vec3 angles = {}) {
        Entity ground = match.AddFixed(center, PhysicsCollider(BoxShape{.Size = size}));
        match.Get<LocalTransform>(ground).Rotation = Math::FromEuler(angles);
    }
    // Empties the buffer, so each call returns just the triggers since the last one.
    std::vector<EConsumableTrigger> TakeTriggers(Entity consumable) {
        std::vector<EConsumableTrigger> triggers;
        for (const auto& trigger : std::exchange(match.Get<Buffer<ConsumableStateTrigger>>(consumable), {}))
            triggers.push_back(trigger.Value);
        return triggers;
    }
    bool IsStanding(Entity consumable) { return all.IsEnabled<EnabledStateTag>(consumable); }
};

/// A wall of 4 by 3 metres that grows within a second.
class Walls : public PlacedConsumables {
protected:
    // These members are initialised in this order before the constructor's body runs, which needs
    // all three.
    Entity wall = Load({}, 1)[0];
    Entity collider = AddPart(), pusher = AddPart();

    Walls() {
        all.Remove<PhysicsCollider>(wall);
        all.Add(wall, WallConsumableImmutableData{collider, pusher, {{4, 3, 0.5f}}});
        Settings().DeploymentTime = 1;
        Settings().Lifetime = 1;
        match.AddFloor();
    }

    Entity AddPart() {
        // Parts belong to 2 while the ground filter collides with 1, so a standing wall isn't
        // taken for ground by the next use.
        Entity part =
            match.AddFixed({0, -30, 0}, PhysicsCollider(BoxShape{.Size = {4, 3, 0.5f}}, {.BelongsTo = 2}));
        all.Add(part, PhysicsVelocity{});
        PutAway(part);
        return part;
    }
    // Looks the shape up at each call, because the box changes while the wall grows.
    float Height() { return match.Get<PhysicsCollider>(collider).Find<BoxShape>()->As<BoxShape>()->Size.y; }
};

} // namespace

TEST_F(PlacedConsumables, StandOnTheFarthestGroundThatCanBeReached) {
    Entity consumable = Load({}, 1)[0];
    // Without a collider, the consumable of one case can't be hit by the search for ground in the
    // next.
    all.Remove<PhysicsCollider>(consumable);
    AddGround({0, -0.5f, 0}, {25, 1, 10}); // until x = 12.5
    // Its top is at y = -5 and it ends at x = 19.5; the top of the first is at y = 0.
    AddGround({16, -5.5f, 0}, {7, 1, 10}); // below it
    struct {
        const char* What;
        glm::vec3 Hero;
        float Increment;
        glm::vec3 Expected;
    } cases[] = {
        {"at full distance", {5, 1, 0}, 2, {10, 0, 0}},
        {"far below him", {10, 1, 0}, 2, {15, -5, 0}},
        {"where there is ground at all", {17, 1, 0}, 2, {19, -5, 0}},
        {"the last attempt is where he stands", {18, 1, 0}, 10, {18, -5, 0}},
        {"without ground before him himself", {21, 1, 0}, 2, {21, 1, 0}},
        {"without attempts himself", {5, 1, 0}, 0, {5, 1, 0}},
        {"high up within reach", {5, -1, 0}, 2, {7, 0, 0}},
    };
    // From x = 5 the full distance leads to 10. From 17 it would lead to 22, past all ground, so
    // the place moves in to 19. If no attempt finds ground, or an increment of 0 allows none, the
    // consumable gets the hero's own position, height included.
    for (const auto& [what, position, increment, expected] : cases) {
        match.Position(hero) = position;
        Settings().IterativeDistanceIncrement = increment;
        Use();
        EXPECT_NEAR(glm::distance(match.Position(consumable), expected), 0, 0.01f)
            << what << ": " << match.Position(consumable).x << " " << match.Position(consumable).y;
        EXPECT_NEAR((match.Get<LocalTransform>(consumable).Rotation * Math::Forward).x, 1, 0.01f) << what;
    }
}

TEST_F(PlacedConsumables, StandBeforeAPostAndNotOnIt) {
    Entity consumable = Load({}, 1)[0];
    all.Remove<PhysicsCollider>(consumable);
    match.AddFloor();
    constexpr PhysicsMaterial slippery{.CustomTags = 3};
    // The post covers x from 11.5 to 12.5, just where the full distance of 10 + 2 ends. One
    // increment less leads to the floor at 11.
    match.AddFixed({12, 1, 0}, PhysicsCollider(BoxShape{.Size = {1, 2, 1}}, {}, slippery));
    Settings().Distance = 2;
    Settings().IterativeDistanceIncrement = 1;
    Use();
    EXPECT_NEAR(glm::distance(match.Position(consumable), glm::vec3(11, 0, 0)), 0, 0.01f);
}

TEST_F(PlacedConsumables, StandUprightUnlessTheyFollowTheSlope) {
    Entity consumable = Load({}, 1)[0];
    all.Remove<PhysicsCollider>(consumable);
    AddGround({10, -2, 0}, {30, 1, 30}, {30, 0, 0});
    // The ground leans about the x axis, across the hero's view; Up turned by the same angles is
    // its normal.
    glm::vec3 slope = Math::FromEuler({30, 0, 0}) * Math::Up;
    for (bool follows : {false, true}) {
        Settings().UseSurfaceNormal = follows;
        Use();
        glm::vec3 up = match.Get<LocalTransform>(consumable).Rotation * Math::Up;
        EXPECT_NEAR(glm::distance(up, follows ? slope : Math::Up), 0, 0.01f);
    }
}

TEST_F(PlacedConsumables, GoWhenTheirTimeIsOverOrTheyAreDestroyed) {
    using enum EConsumableTrigger;
    std::vector<Entity> pool = Load({}, 2);
    for (Entity consumable : pool)
        match.WithHealth(consumable, 50);
    // A consumable can come out of the pool dead, so placing it has to fill its health up again.
    match.Get<HpData>(pool[0]).Hp = 0;
    Use();
    EXPECT_TRUE(match.Get<AbilityCooldownData>(ability).IsActive);
    EXPECT_EQ(match.Get<HpData>(pool[0]).Hp, 50);
    match.Step(5);
    auto& placement = match.Get<ConsumablePlacementDynamicData>(pool[0]);
    EXPECT_EQ(ConsumablePlacementDataUtils::GetDeploymentRatio(placement), 1);
    // One of the 10 steps is over: 0.02 / 0.2. Eight more leave it standing at 0.9, and another
    // two pass its end.
    EXPECT_NEAR(ConsumablePlacementDataUtils::GetLifetimeRatio(placement), 0.1f, 0.01f);
    match.Step(8);
    EXPECT_TRUE(IsStanding(pool[0]));
    match.Step(2);
    EXPECT_FALSE(IsStanding(pool[0]));
    EXPECT_EQ(match.Get<ConsumableDynamicData>(pool[0]).CurrentState, EConsumableState::None);
    EXPECT_THAT(TakeTriggers(pool[0]), ElementsAre(Launch, Destroy));

    Use();
    match.Step();
    HpDataUtils::AddDamage(all, pool[1], {}, {}, Damage(50), ImpactSource::Projectile);
    match.Step();
    EXPECT_FALSE(IsStanding(pool[1]));
    // This one comes too late to count, also for the next one.
    HpDataUtils::AddDamage(all, pool[1], {}, {}, Damage(50), ImpactSource::Projectile);
    match.Step(2);
    EXPECT_THAT(TakeTriggers(pool[1]), ElementsAre(Launch, Destroy));

    // Both stand, so the older one moves, and begins anew.
    Use();
    match.Step(5);
    Use();
    match.Step(5);
    // By the end at least 18 steps have passed since pool[0] was first placed, more than its whole
    // life, so it stands only because this use restarted its time. It moves without a Destroy in
    // between.
    Use();
    match.Step(8);
    EXPECT_TRUE(IsStanding(pool[0]) && IsStanding(pool[1]));
    EXPECT_THAT(TakeTriggers(pool[0]), ElementsAre(Launch, ReLaunch));
    EXPECT_THAT(TakeTriggers(pool[1]), ElementsAre(Launch));
}

TEST_F(PlacedConsumables, StandAnewHoweverOldTheyAre) {
    Entity consumable = Load({}, 1)[0];
    // The ages lie around the natural end at 15 steps, so the second use meets the consumable
    // before, at and after it. Each time a full new life must follow: standing after 5 steps, gone
    // after 15 more.
    for (int age = 10; age < 18; age++) {
        Use();
        match.Step(age);
        Use();
        match.Step(5);
        EXPECT_TRUE(IsStanding(consumable)) << age;
        match.Step(15);
        EXPECT_FALSE(IsStanding(consumable)) << age;
    }
}

TEST_F(Walls, GrowOutOfTheGroundAndLiftWhoeverStandsThere) {
    Entity victim = AddTarget({15, 0.5f, 0});
    match.Get<PhysicsGravityFactor>(victim).Value = 1;
    match.Get<PhysicsCollider>(victim).Filter.BelongsTo = 2; // he isn't ground
    Use();
    match.Step();
    EXPECT_TRUE(IsStanding(collider) && IsStanding(pusher));
    EXPECT_EQ(Height(), 0);
    EXPECT_NEAR(glm::distance(match.Position(collider), {15, 0, 0}), 0, 0.01f);
    // The pusher begins just below the ground, under the feet of whoever stands there.
    EXPECT_NEAR(match.Position(pusher).y, -0.1f, 0.001f);
    match.Step(25);
    EXPECT_NEAR(Height(), 1.3f, 0.1f);
    // His middle was half a metre above the floor and must now be as far above the wall's top.
    EXPECT_NEAR(match.Position(victim).y, Height() + 0.5f, 0.2f);
    match.Step(30);
    EXPECT_NEAR(Height(), 2.9f, 0.1f);
    // The 50 steps of deployment are over, and a pusher that kept its velocity would go on
    // lifting.
    EXPECT_EQ(match.Velocity(pusher), glm::vec3(0));

    // Put up again somewhere else, it leaves nothing behind.
    all.Destroy(victim);
    // Turned to +z, he puts the wall at (10, 0, 5). The ball then takes its old place, where
    // neither collider nor pusher may touch it.
    match.Get<LocalTransform>(hero).Rotation = Math::Identity;
    Use();
    Entity ball = match.AddBody({15, 1, 0});
    match.Step(5);
    EXPECT_EQ(match.Position(ball), glm::vec3(15, 1, 0));
    EXPECT_LT(Height(), 0.5f);
    EXPECT_NEAR(glm::distance(match.Position(collider), {10, 0, 5}), 0, 0.01f);
    // 100 steps are the two seconds of deployment and lifetime together.
    match.Step(100);
    EXPECT_FALSE(IsStanding(wall) || IsStanding(collider) || IsStanding(pusher));

    // Nor does it begin where it ended.
    match.Get<LocalTransform>(hero).Rotation = Math::FromEuler({0, Right, 0});
    match.Position(ball) = {10, 1, 5};
    Use();
    match.Step(3);
    EXPECT_EQ(match.Position(ball), glm::vec3(10, 1, 5));
}
