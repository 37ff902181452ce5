/*
 * Checks how missiles are taken from a pool, placed before the hero, aimed and thrown. Two plain
 * tests call MissileLaunchUtils directly; the others run a match with the systems named in the
 * fixture. There a launch takes two steps: the first turns the request on the ability into a
 * placed missile with PhysicsThrowData, the second gives that velocity to the body. The hero
 * stands at (10, 1, 0) and looks to +x, so a slot's z axis is the world's +x and its x axis the
 * world's -z.
 */
#include "simulation/basics/gameplay_tags.h"
#include "simulation/combat/soaring.h"
#include "simulation/hazards/explosions.h"
#include "simulation/physics/throw_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "tests/simulation/fixtures/launch_test.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Compares whole vectors by their distance, so the errors of all axes together must stay within a
// centimetre.
void ExpectNear(const glm::vec3& actual, const glm::vec3& expected, const std::string& what = "") {
    EXPECT_NEAR(glm::distance(actual, expected), 0, 0.01f)
        << what << ": " << actual.x << " " << actual.y << " " << actual.z;
}

// Systems are listed as strings, so the compiler won't notice when one is renamed. Both ability
// systems are among them; a test chooses one by the tag it adds to the ability.
class Launches : public LaunchTest {
protected:
    Launches()
        : LaunchTest({"MissileLaunchSystem", "PhysicsThrowSystem", "MissileTargetSelectionSystem",
                      "TargetSelectionSystem", "MissileAbilitySystem", "RocketLauncherAbilitySystem",
                      "AbilityUsageCleanupSystem", "ExplodeOnImpactSystem",
                      "ExplodableConsumableTriggerSystem", "ExplodableTriggerRequestCleanupSystem"}) {}

    /// As many slots as velocities.
    std::vector<Entity> Load(const std::vector<glm::vec3>& velocities, int poolSize) {
        std::vector<MissileLaunchParams> slots;
        for (const glm::vec3& velocity : velocities)
            slots.push_back({.Offset = {0, 0, 1}, .LinearVelocity = velocity});
        return LaunchTest::Load(slots, poolSize);
    }
    // Creating the request already moves the pool's FreeConsumableIndex on, so the next request
    // begins with the next missile.
    void Request(int amount = 1) {
        all.Add(ability, MissileLaunchUtils::CreateLaunchRequest(
                             0, amount, match.Get<MissileLaunchImmutableData>(ability), true,
                             match.Get<ConsumableEntitiesData>(ability)));
    }
    /// The velocity with which the only missile is thrown.
    glm::vec3 LaunchOne(Entity missile) {
        // Rewinds the pool, so that each call throws its first missile again.
        match.Get<ConsumableEntitiesData>(ability).FreeConsumableIndex = 0;
        Request();
        match.Step();
        EXPECT_FALSE(all.Has<MissileLaunchRequest>(ability));
        // Read between the two steps: the missile has its throw by now, and the next step must
        // hand exactly this velocity to the body.
        glm::vec3 velocity = match.Get<PhysicsThrowData>(missile).LinearVelocity;
        match.Step();
        EXPECT_EQ(match.Velocity(missile), velocity);
        return velocity;
    }
};

} // namespace

TEST(MissileLaunch, ARequestTakesFromThePoolInTurn) {
    // Start picks the first slot, not the first missile: the pool goes on from its own free index.
    // In the first row five are wanted but the pool has three, so three are taken; the slots wrap
    // around to 0, 1, 0 and the free index to 0. A start behind the last slot, an amount of 0 or
    // an empty pool gives no entries and leaves the index alone.
    struct {
        int Start, Amount, Slots, Pool;
        std::vector<float> UsedSlots;
        int NextFree;
    } cases[] = {
        {0, 5, 2, 3, {0, 1, 0}, 0},
        {0, 2, 3, 5, {0, 1}, 2},
        {1, 2, 3, 5, {1, 2}, 2},
        {2, 2, 2, 5, {}, 0},
        {0, 0, 2, 5, {}, 0},
        {0, 2, 2, 0, {}, 0},
        {0, 11, 11, 20, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10}, 11},
    };
    for (const auto& [start, amount, slots, poolSize, usedSlots, nextFree] : cases) {
        MissileLaunchImmutableData launch;
        // The delay carries the slot's number, which tells later where an entry came from.
        for (int i = 0; i < slots; i++)
            launch.LaunchParams.Add({.Delay = static_cast<float>(i)});
        ConsumableEntitiesData pool;
        for (std::uint32_t i = 0; i < static_cast<std::uint32_t>(poolSize); i++)
            pool.Entities.Add(Entity{i, 1});
        auto request = MissileLaunchUtils::CreateLaunchRequest(start, amount, launch, false, pool);
        std::vector<float> used;
        std::uint32_t next = 0;
        for (const auto& entry : request.LaunchData) {
            used.push_back(entry.LaunchParams.Delay);
            EXPECT_EQ(entry.LaunchEntity, (Entity{next++, 1}));
        }
        EXPECT_EQ(used, usedSlots);
        EXPECT_EQ(pool.FreeConsumableIndex, nextFree);
    }
}

TEST(MissileLaunch, AThrowIsFoundByItsAngle) {
    // The target is 10 metres away on level ground, where a throw needs a speed of sqrt(9.81 * 10
    // / sin(2 * angle)). Of the angles tried, the one whose speed is nearest to the desired one
    // wins.
    MissileSmartLaunchData settings{.DesiredVelocity = 10, .MinAngle = 0, .MaxAngle = 80, .AngleStep = 1};
    // Returns -1 for no throw, which no length can be. The settings are captured by reference, so
    // later changes to them count.
    auto speed = [&](float desired) {
        auto velocity = MissileLaunchUtils::FindThrow(settings, {0, 0, 0}, {6, 0, 8}, desired);
        return velocity ? glm::length(*velocity) : -1;
    };
    // 15 needs sin(2 * angle) = 98.1 / 225, about 12.9 or 77.1 degrees. Whole degrees only come
    // close, 13 with 14.96, hence the wide tolerance.
    EXPECT_NEAR(speed(15), 15, 0.2f);
    EXPECT_NEAR(speed(1), std::sqrt(9.81f * 10), 0.01f) << "45 degrees needs the least";
    // Steep and flat throws are equally fast: the lower angle wins.
    settings.MinAngle = 30;
    // Leaves 30 and 60 degrees, which both need 10.6. Over the ground that is 9.2 at 30 degrees
    // but 5.3 at 60, so the steep throw is nearer to 5 once only Z counts.
    settings.AngleStep = 30;
    auto velocity = MissileLaunchUtils::FindThrow(settings, {0, 0, 0}, {0, 0, 10}, 5);
    EXPECT_GT(velocity->z, velocity->y);
    settings.UseOnlyZForDesiredVelocity = true;
    velocity = MissileLaunchUtils::FindThrow(settings, {0, 0, 0}, {0, 0, 10}, 5);
    EXPECT_LT(velocity->z, velocity->y) << "it is the slower one over the ground";

    // MinAngle is still 30, so 29 leaves an empty range, while 30 shows that both ends belong to
    // it.
    settings.MaxAngle = 29;
    EXPECT_EQ(speed(10), -1) << "no angle at all";
    settings.MaxAngle = 30;
    EXPECT_GT(speed(10), 0) << "exactly one";
    settings.MaxAngle = 80;
    // 1e-9 is positive, but adding it to a float of 30 changes nothing, so a plain loop would hang
    // on it just as on 0.
    for (float step : {0.0f, -1.0f, 1e-9f}) {
        settings.AngleStep = step;
        EXPECT_GT(speed(10), 0) << "a step of " << step << " ends";
    }
}

TEST_F(Launches, PutMissilesBeforeTheHeroAndThrowThem) {
    std::vector<Entity> missiles = Load({{0, 0, 8}, {0, 2, 8}}, 3);
    // A missile that already waits for its activation must keep this state, while the other one
    // becomes Active.
    match.Get<ConsumableDynamicData>(missiles[1]).CurrentState = EConsumableState::WaitingForActivation;
    match.Velocity(missiles[0]) = {0, 50, 0}; // of its last flight
    // The detector is an entity of its own, so the launch has to move and enable it along with its
    // missile.
    Entity detector = all.Create(LocalTransform{}, LocalToWorld{}, EnabledStateTag{});
    all.SetEnabled<EnabledStateTag>(detector, false);
    all.Add(missiles[0], DetectorEntityData{detector});
    Request(2);
    match.Step();
    EXPECT_TRUE(all.IsEnabled<EnabledStateTag>(detector));
    ExpectNear(match.Position(detector), {11, 1, 0});
    EXPECT_EQ(match.Velocity(missiles[0]), glm::vec3(0)) << "it waits in the hand";
    for (int i : {0, 1}) {
        ExpectNear(match.Position(missiles[i]), {11, 1, 0});
        EXPECT_EQ(match.Get<TeamData>(missiles[i]).Team, Team::Team1);
        EXPECT_EQ(match.Get<OwnerCharacterDynamicData>(missiles[i]).Entity, hero);
        EXPECT_FALSE(all.IsDisabled(missiles[i]));
    }
    EXPECT_EQ(match.Get<ConsumableDynamicData>(missiles[0]).CurrentState, EConsumableState::Active);
    EXPECT_EQ(match.Get<ConsumableDynamicData>(missiles[1]).CurrentState,
              EConsumableState::WaitingForActivation);
    // The slot's {0, 2, 8} is (8, 2, 0) in the world: a missile points along its own throw, not
    // along the hero's view.
    ExpectNear(match.Get<LocalTransform>(missiles[1]).Rotation * Math::Forward,
               glm::normalize(glm::vec3(8, 2, 0)));
    EXPECT_TRUE(all.IsDisabled(missiles[2]));
    match.Step();
    ExpectNear(match.Velocity(missiles[0]), {8, 0, 0});
    EXPECT_FALSE(all.Has<MissileLaunchRequest>(ability));
}

TEST_F(Launches, StraightUpIsADirectionToo) {
    Entity missile = Load({{0, 5, 0}}, 1)[0];
    ExpectNear(LaunchOne(missile), {0, 5, 0});
    // Looking straight up is the special case in which the usual up vector is parallel to the view
    // and gives no sideways axis for a rotation.
    ExpectNear(match.Get<LocalTransform>(missile).Rotation * Math::Forward, Math::Up);
}

TEST_F(Launches, FollowTheHeroTheWorldOrTheTarget) {
    Entity missile = Load({{1, 0, 4}}, 1)[0];
    auto& slot = match.Get<MissileLaunchImmutableData>(ability).LaunchParams[0];
    auto& target = match.Get<MissileAimTargetData>(ability).Target;
    ExpectNear(LaunchOne(missile), {4, 0, -1}, "the hero's frame");
    // Stays set until the end, so the later cases show that a target goes before it: even the hero
    // as his own target brings his frame back.
    slot.IgnoreOwnerRotation = true;
    ExpectNear(LaunchOne(missile), {1, 0, 4}, "the world's");
    target = hero;
    ExpectNear(LaunchOne(missile), {4, 0, -1}, "at himself");
    // From (10, 1, 1) straight back along x, at a point beside the target's middle.
    target = AddTarget({0, 0, 1}, {0, 1, 0});
    // Forward is now -x and the slot's x axis +z, which turns {1, 0, 4} into (-4, 0, 1).
    ExpectNear(LaunchOne(missile), {-4, 0, 1}, "at the target");
    all.Destroy(target);
    ExpectNear(LaunchOne(missile), {1, 0, 4}, "the target is gone");
}

TEST_F(Launches, TakeOverSomeOfTheHerosVelocity) {
    Entity missile = Load({{0, 0, 4}}, 1)[0];
    // The first factor counts when he moves with the throw, the second when he moves against it: 4
    // + 0.5 * 2 = 5, but 4 - 0.25 * 2 = 3.5. The share also shrinks with the cosine of the angle
    // between both, so sideways adds nothing. In the last row, half of (2, 0, 2) is (1, 0, 1),
    // times 0.7071.
    all.Add(ability, ConsumableOwnerLaunchForceModifierData{0.5f, 0.25f});
    struct {
        glm::vec3 HeroVelocity, Expected;
    } cases[] = {{{0, 0, 0}, {4, 0, 0}},
                 {{2, 0, 0}, {5, 0, 0}},
                 {{-2, 0, 0}, {3.5f, 0, 0}},
                 {{0, 0, 2}, {4, 0, 0}},
                 // 45 degrees: 1 / sqrt(2) of it counts
                 {{2, 0, 2}, {4 + 0.7071f, 0, 0.7071f}}};
    for (const auto& [velocity, expected] : cases) {
        // The steps of the launch before have moved him.
        match.Position(hero) = {10, 1, 0};
        match.Velocity(hero) = velocity;
        ExpectNear(LaunchOne(missile), expected, fmt::format("{} {}", velocity.x, velocity.z));
    }
}

TEST_F(Launches, SmartThrowsReachTheirTarget) {
    Entity missile = Load({{0, 0, 0}}, 1)[0];
    all.Get<PhysicsGravityFactor>(missile).Value = 1;
    all.Add(ability, MissileSmartLaunchData{.DesiredVelocity = 12,
                                            .MinAngle = -75,
                                            .MaxAngle = 75,
                                            .AngleStep = 1,
                                            .DefaultTargetDistance = 8,
                                            .DefaultThrowFromStartPoint = true,
                                            .InheritOwnerVelocity = true});
    // Solves the fall for the later of its two times, when the missile comes down through this
    // height, and returns where it is then. It starts at the slot's point, a metre before the
    // hero.
    auto landsAt = [&](glm::vec3 velocity, float height) {
        glm::vec3 start(11, 1, 0);
        float time =
            (velocity.y + std::sqrt(velocity.y * velocity.y + 2 * 9.81f * (start.y - height))) / 9.81f;
        return start + velocity * time - glm::vec3(0, 9.81f / 2 * time * time, 0);
    };
    // Without a target the throw goes DefaultTargetDistance ahead of the start point: 11 + 8 = 19.
    ExpectNear(landsAt(LaunchOne(missile), 1), {19, 1, 0}, "before the hero");
    // The soaring height is taken off the landing point, which lowers it from 1 to 0.
    all.Add(hero, SoaringImmutableData{.Height = 1});
    ExpectNear(landsAt(LaunchOne(missile), 0), {19, 0, 0}, "on the ground");

    match.Get<MissileAimTargetData>(ability).Target = AddTarget({11, -2, 10});
    glm::vec3 standing = LaunchOne(missile);
    ExpectNear(landsAt(standing, -2), {11, -2, 10}, "at the target");
    // His velocity is inherited only where it helps: running towards the target makes the throw
    // faster, running away leaves it as if he stood.
    match.Velocity(hero) = {0, 0, 4};
    match.Position(hero) = {10, 1, 0};
    EXPECT_GT(glm::length(LaunchOne(missile)), glm::length(standing) + 2) << "running there";
    match.Velocity(hero) = {0, 0, -4};
    // One step of 0.02 seconds at 4 m/s takes him the 0.08 back to z = 0.
    match.Position(hero) = {10, 1, 0.08f}; // he is back when he throws
    ExpectNear(LaunchOne(missile), standing, "running away");
    match.Velocity(hero) = {0, 0, 0};
    match.Position(hero) = {10, 1, 0};

    // With smart settings the slot's velocity is read as angles: 90 degrees about y turn (x, y, z)
    // into (z, y, -x).
    match.Get<MissileLaunchImmutableData>(ability).LaunchParams[0].LinearVelocity = {0, 90, 0};
    ExpectNear(LaunchOne(missile), {standing.z, standing.y, -standing.x}, "turned by the slot's angles");
    // Above MaxAngle, so no angle is left, and the same {0, 90, 0} counts as a velocity of length
    // 90.
    match.Get<MissileSmartLaunchData>(ability).MinAngle = 76;
    ExpectNear(glm::vec3(glm::length(LaunchOne(missile))), glm::vec3(90), "no throw: as a plain velocity");
}

TEST_F(Launches, GiveExplosionsTheHerosStrength) {
    Entity missile = Load({{0, 0, 8}}, 1)[0];
    Entity explosion = all.Create(ExplosionDynamicData{});
    all.Add(missile, ExplosionEntityData{explosion});
    all.Add(missile, AutomaticExplodableActivationImmutableData{2});
    all.Add(missile, ExplosionTimerDynamicData{});
    // The timer starts disabled, so only the launch can have enabled it.
    all.SetEnabled<ExplosionTimerDynamicData>(missile, false);
    all.Add(ability, ExplosionFromCharacterData{.BaseDamageMultiplier = 3, .Radius = 5});
    LaunchOne(missile);
    const ExplosionParams& params = match.Get<ExplosionDynamicData>(explosion).Params;
    EXPECT_EQ(params.DamageValue.Value(), 30);
    EXPECT_EQ(params.Radius, 5);
    EXPECT_TRUE(all.IsEnabled<ExplosionTimerDynamicData>(missile));
}

TEST_F(Launches, TakeAMissileBackAtAnyMomentOfItsFlight) {
    Entity missile = Load({{0, 0, 20}}, 1)[0];
    all.Add<ExplodeOnImpact>(missile);
    all.Add(missile, ExplosionEntityData{all.Create(ExplosionActivationData{})});
    // The near face is at x = 14.5, less than 3.5 metres from the start.
    match.AddFixed({15, 1, 0}, PhysicsCollider(BoxShape{.Size = {1, 4, 4}}));
    auto& state = match.Get<ConsumableDynamicData>(missile).CurrentState;
    auto launchAndFly = [&](int steps) {
        Request();
        match.Step(1 + steps);
    };
    int steps = 1;
    // Each pass lets the missile fly one step longer and then launches it again in flight, as the
    // pool has no other. Four steps after that it must be at 12.2: one step throws it, three move
    // it by 20 * 0.02 = 0.4 each from x = 11. Anything left of the broken-off flight would show
    // here.
    for (launchAndFly(steps); state == EConsumableState::Active; launchAndFly(++steps)) {
        launchAndFly(4);
        ASSERT_EQ(state, EConsumableState::Active) << "taken back after " << steps << " steps";
        ExpectNear(match.Position(missile), {12.2f, 1, 0}, std::to_string(steps));
    }
    EXPECT_GT(steps, 5) << "it explodes at the wall";
}

TEST_F(Launches, AreDroppedWhenTheAbilityLeftPlay) {
    Entity missile = Load({{0, 0, 8}}, 1)[0];
    Request();
    // The ability goes between request and launch. The request must vanish all the same, or it
    // would still be waiting when the ability returns.
    all.SetDisabled(ability, true);
    match.Step();
    EXPECT_TRUE(all.IsDisabled(missile));
    EXPECT_FALSE(all.Has<MissileLaunchRequest>(ability));
}

TEST_F(Launches, OfMissilesAimAtTheBestTargetAlive) {
    Load({{0, 0, 8}, {0, 0, 8}}, 2);
    all.Add<BasicMissileAbilityTag>(ability);
    auto& target = match.Get<MissileAimTargetData>(ability).Target;
    // The invisible and the dead one are nearer than the living one, so distance alone would
    // choose wrongly.
    Entity invisible = AddTarget({12, 1, 0}), dead = AddTarget({14, 1, 0.5f}),
           alive = AddTarget({16, 1, -0.5f});
    all.Add<InvisibleTag>(invisible);
    match.Get<HpData>(dead).Hp = 0;
    match.Step(); // targets are selected from the second step on

    target = hero;
    Use();
    EXPECT_EQ(target, hero) << "without a cone it stays";
    EXPECT_EQ(match.Get<AbilityCooldownData>(ability).RemainTime, 3);
    EXPECT_EQ(Requested().size(), 2u);

    all.Add(ability, AimConeData{.AimParameters = {.Height = 20, .HorizontalAngle = 45, .VerticalAngle = 45},
                                 .TargetingRules = {EEntityRelations::TeamEnemy},
                                 .TargetsSortingMethod = SortingMethod::SortByDistance});
    match.Get<AimConeData>(ability).AimDistanceBuff.Value = BuffableValue(20);
    match.Get<AimConeData>(ability).RaycastCollisionFilter = {0, 0};
    // With a cone each use chooses anew. It replaces even the hero as target, and leaves an empty
    // entity when nobody is alive.
    Use();
    EXPECT_EQ(target, alive);
    match.Get<HpData>(alive).Hp = 0;
    Use();
    EXPECT_EQ(target, Entity());
    auto& candidates = match.Get<Buffer<TargetWithDistance>>(ability);
    // Emptied by hand, so entries could only come from a new search.
    candidates.clear();
    match.Step();
    EXPECT_THAT(candidates, IsEmpty()) << "nobody looks for targets while the ability isn't used";
}

TEST_F(Launches, OfRocketsTakeThoseBackThatStillFly) {
    std::vector<Entity> rockets = Load({{0, 0, 8}, {0, 1, 8}}, 4);
    all.Add<RocketLauncherAbilityTag>(ability);
    Use();
    // The refused use must not take rockets from the pool either: the next one still begins with
    // rockets[0].
    EXPECT_THAT(Requested(), IsEmpty()) << "it has no explosion";
    all.Add(ability, ExplosionFromCharacterData{});
    Use();
    EXPECT_THAT(Requested(), ElementsAre(rockets[0], rockets[1]));
    Use();
    EXPECT_THAT(Requested(), ElementsAre(rockets[2], rockets[3]));
    match.Step(10);
    EXPECT_GT(match.Position(rockets[0]).x, 12);
    // Two rockets per use from a pool of four, so the third use comes round to the first two in
    // flight. They are disabled at once and start again a step later, while rockets[2] stays in
    // play.
    Use();
    EXPECT_THAT(Requested(), ElementsAre(rockets[0], rockets[1]));
    EXPECT_TRUE(all.IsDisabled(rockets[0]));
    EXPECT_FALSE(all.IsDisabled(rockets[2]));
    match.Step();
    EXPECT_FALSE(all.IsDisabled(rockets[0]));
    ExpectNear(match.Position(rockets[0]), {11, 1, 0});
}
