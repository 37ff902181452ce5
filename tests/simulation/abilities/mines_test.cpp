/*
 * Tests mines of two kinds: sticky ones, which are thrown and arm themselves once they hang on
 * something, and fields, which are laid out before the hero and arm after a while. Load makes
 * mines with a detector, an explosion and a fuse, and LoadSticky or MakeField then adds what makes
 * them one kind or the other. A mine goes from WaitingForActivation to Active, where its detector
 * is on, and back to None when it explodes. The tests follow that path and also check which mine
 * is taken when the pool has run out.
 */
#include "simulation/basics/gameplay_tags.h"
#include "simulation/hazards/explosions.h"
#include "simulation/hazards/mine_data.h"
#include "simulation/physics/sticky.h"
#include "simulation/physics/throw_data.h"
#include "tests/simulation/fixtures/launch_test.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Mines : public LaunchTest {
protected:
    Mines()
        : LaunchTest({"MissileLaunchSystem", "PhysicsThrowSystem", "StickOnImpactSystem",
                      "JointsCreationSystem", "DetectionTriggerSystem", "ExplosionTriggerSystem",
                      "ExplodableMineAbilitySystem", "StyckyEntityJointWatchSystem", "MineFieldAbilitySystem",
                      "DelayedActivationSystem", "ExplosionTimerSystem", "ExplodableConsumableTriggerSystem",
                      "ExplodableTriggerRequestCleanupSystem", "AbilityUsageCleanupSystem"}) {
        all.Add(ability, ExplosionFromCharacterData{.BaseDamageMultiplier = 1});
    }

    /// Mines with detectors, and fuses that burn for a minute.
    std::vector<Entity> Load(const std::vector<MissileLaunchParams>& slots, int poolSize) {
        std::vector<Entity> mines = LaunchTest::Load(slots, poolSize);
        for (Entity mine : mines) {
            // The detector is a separate entity, reached through DetectorEntityData, and Detects
            // asks whether that one is enabled.
            AddDetector(mine, 9, EEntityRelations::TeamEnemy, ExplosionTriggerTag{});
            all.Add(mine, ExplosionEntityData{all.Create(ExplosionActivationData{}, ExplosionDynamicData{})});
            all.Add(mine, ExplodableMineImmutableData{.DetectionRadius = 3});
            all.Add(mine, AutomaticExplodableActivationImmutableData{60});
            all.Add(mine, ExplosionTimerDynamicData{});
            // The fuse is off while the mine lies in the pool; being thrown is what lights it.
            all.SetEnabled<ExplosionTimerDynamicData>(mine, false);
        }
        return mines;
    }
    std::vector<Entity> LoadSticky(int poolSize) {
        all.Add<ExplodableMineAbilityTag>(ability);
        std::vector<Entity> mines = Load({{.Offset = {0, 0, 1}, .LinearVelocity = {0, 0, 20}}}, poolSize);
        for (Entity mine : mines) {
            // StickOnImpact is active from the beginning, while StickyData and the joint request
            // are switched off until the mine has hit something.
            all.Add(mine, StickOnImpact{});
            all.Add(mine, StickyData{});
            all.SetEnabled<StickyData>(mine, false);
            all.Add(mine, JointCreationRequestData{});
            all.SetEnabled<JointCreationRequestData>(mine, false);
        }
        return mines;
    }
    // Call this after Load: it copies the launch slots the ability has at that moment and tags the
    // mines that are already in its pool.
    void MakeField() {
        all.Add<MineFieldAbilityTag>(ability);
        all.Add(ability, MineFieldAbilityData{match.Get<MissileLaunchImmutableData>(ability), 0.1f});
        for (Entity mine : match.Get<ConsumableEntitiesData>(ability).Entities)
            all.Add<MineFieldConsumableTag>(mine);
    }
    EConsumableState State(Entity mine) { return match.Get<ConsumableDynamicData>(mine).CurrentState; }
    bool Detects(Entity mine) {
        return all.IsEnabled<EnabledStateTag>(match.Get<DetectorEntityData>(mine).Entity);
    }
};

} // namespace

TEST_F(Mines, StickToAWallAndWaitThereForAnEnemy) {
    Entity mine = LoadSticky(1)[0];
    // The wall is 1 thick around x = 15, so its near face is at 14.5 and the mine comes to rest
    // with its centre at about 14. From x = 11 at a speed of 20 that takes some eight steps: after
    // two it is still flying, after twenty-two it has long stuck.
    Entity wall = match.AddFixed({15, 1, 0}, PhysicsCollider(BoxShape{.Size = {1, 8, 8}}));
    Use();
    EXPECT_TRUE(match.Get<AbilityCooldownData>(ability).IsActive);
    EXPECT_EQ(State(mine), EConsumableState::WaitingForActivation);
    match.Step(2);
    EXPECT_FALSE(Detects(mine)) << "it flies";
    match.Step(20);
    EXPECT_EQ(match.Get<StickyData>(mine).StickedTo, wall);
    EXPECT_EQ(State(mine), EConsumableState::Active);
    EXPECT_NEAR(match.Position(mine).x, 14, 0.3f);

    // The mine hangs near (14, 1, 0) and detects within 3. The enemy is first about 5.4 away and
    // then, at (12, 1, 2), about 2.8.
    Entity enemy = AddTarget({12, 1, 5});
    match.Step(5);
    EXPECT_EQ(State(mine), EConsumableState::Active) << "he is too far away";
    match.Position(enemy) = {12, 1, 2};
    match.Step(5);
    EXPECT_EQ(State(mine), EConsumableState::None);
    EXPECT_TRUE(match.Get<ExplosionActivationData>(match.Get<ExplosionEntityData>(mine).Entity).Trigger);
    // Exploding undoes everything that sticking did, down to the joint, so that the mine can be
    // thrown again from the pool.
    EXPECT_FALSE(all.IsEnabled<StickyData>(mine));
    EXPECT_FALSE(Detects(mine));
    EXPECT_THAT(all.Each<With<PhysicsJoint>>().ToList(), IsEmpty()) << "it doesn't hang there any more";
}

TEST_F(Mines, TakeTheirTimeOnceTheyStick) {
    Entity mine = LoadSticky(1)[0];
    // 0.4 s are twenty steps, counted from the impact. The mine hits after some eight steps, so it
    // is still idle after twenty and armed after forty.
    match.Get<ExplodableMineImmutableData>(mine).PostStickActivationTime = 0.4f;
    match.AddFixed({15, 1, 0}, PhysicsCollider(BoxShape{.Size = {1, 8, 8}}));
    all.Add(ability, PhysicsThrowOptions::AllEnabled());
    Use();
    match.Step(20);
    ASSERT_TRUE(all.IsEnabled<StickyData>(mine));
    EXPECT_FALSE(Detects(mine));
    match.Step(20);
    EXPECT_TRUE(Detects(mine));
}

TEST_F(Mines, OfASmallPoolTheOldestIsThrownAnew) {
    std::vector<Entity> mines = LoadSticky(3);
    match.AddFixed({15, 1, 0}, PhysicsCollider(BoxShape{.Size = {1, 8, 8}}));
    for (int i : {0, 1, 2}) {
        Use();
        EXPECT_THAT(Requested(), ElementsAre(mines[i])) << "those that aren't in play go first";
        match.Step(20);
        // The hero turns 12 degrees further after each throw, so that the mines hit the wall side
        // by side and not one another.
        match.Get<LocalTransform>(hero).Rotation = Math::FromEuler({0, Right + 12 * (i + 1.0f), 0});
    }
    // The oldest is the one whose fuse has the least time left, whatever its place in the pool:
    // mines[0] was thrown first, but with 2 s left mines[1] is now the one to go.
    match.Get<ExplosionTimerDynamicData>(mines[1]).Value = 2;
    Use();
    EXPECT_THAT(Requested(), ElementsAre(mines[1]));
    EXPECT_FALSE(Detects(mines[1]));
    EXPECT_FALSE(all.IsEnabled<StickyData>(mines[1]));
    match.Step(2);
    // A joint left over from the wall would hold the mine back; it was thrown at 20 and has lost
    // next to nothing.
    EXPECT_GT(glm::length(match.Velocity(mines[1])), 19) << "its old joint is gone";

    // Mines without fuses can't be chosen; then nothing is thrown.
    for (Entity mine : mines)
        all.Remove<ExplosionTimerDynamicData>(mine);
    match.Step(20);
    Use();
    EXPECT_THAT(Requested(), IsEmpty());
    EXPECT_EQ(State(mines[1]), EConsumableState::Active);
}

TEST_F(Mines, OfAFieldLieBeforeTheHeroWhoLaidIt) {
    std::vector<Entity> mines = Load({{.Offset = {-2, 0, 5}}, {.Offset = {2, 0, 5}}}, 2);
    MakeField();
    Use();
    EXPECT_TRUE(match.Get<AbilityCooldownData>(ability).IsActive);
    match.Step(3);
    // The hero at (10, 1, 0) faces +x, so the offset's z leads along +x and its x along -z: {-2,
    // 0, 5} ends up at (15, 1, 2).
    EXPECT_NEAR(glm::distance(match.Position(mines[0]), {15, 1, 2}), 0, 0.01f);
    EXPECT_NEAR(glm::distance(match.Position(mines[1]), {15, 1, -2}), 0, 0.01f);
    // The mines take their places at once but are armed later: they still wait after 0.06 s and
    // are ready by 0.18 s.
    EXPECT_EQ(State(mines[0]), EConsumableState::WaitingForActivation);
    match.Step(6);
    for (Entity mine : mines) {
        EXPECT_EQ(State(mine), EConsumableState::Active);
        EXPECT_TRUE(Detects(mine));
    }
}

TEST_F(Mines, OfAFieldKeepTheirPlacesWhileTheHeroTurns) {
    // As with missiles, a delay counts from the slot before. The first mine is laid at once, the
    // second 0.05 s later, and the third, with no delay of its own, together with the second.
    std::vector<Entity> mines =
        Load({{.Offset = {0, 0, 4}}, {.Offset = {3, 0, 4}, .Delay = 0.05f}, {.Offset = {-3, 0, 4}}}, 3);
    MakeField();
    Use();
    match.Step();
    // Turned like this, the hero would have the second mine at (13, 1, 4). It still goes to (14,
    // 1, -3), because the direction is the one he had when he used the ability.
    match.Get<LocalTransform>(hero).Rotation = Math::Identity;
    // A use while mines are still to come neither starts a new field nor brings on the cooldown,
    // which waits for the last mine.
    Use();
    EXPECT_FALSE(match.Get<AbilityCooldownData>(ability).IsActive);
    match.Step(5);
    EXPECT_TRUE(match.Get<AbilityCooldownData>(ability).IsActive);
    EXPECT_NEAR(glm::distance(match.Position(mines[0]), {14, 1, 0}), 0, 0.01f);
    EXPECT_NEAR(glm::distance(match.Position(mines[1]), {14, 1, -3}), 0, 0.01f);
    EXPECT_NEAR(glm::distance(match.Position(mines[2]), {14, 1, 3}), 0, 0.01f) << "due together";
}
