/*
 * Tests homing missiles from the choice of a target to the hit. A use picks the nearest enemy in
 * reach, and the volley then leaves slot by slot, every missile carrying that target. Once armed,
 * a missile steers to it, follows it when the enemy changes into a ragdoll or a ball, and may look
 * for a new one if its settings allow. The fixture supplies an agile missile so that the flights
 * stay short, and the tests watch the missiles' target, state and velocity from step to step.
 */
#include "simulation/basics/gameplay_tags.h"
#include "simulation/consumables/homing_missile.h"
#include "simulation/movement/turn_to_ball.h"
#include "simulation/shared/hero_data.h"
#include "simulation/shared/ragdoll_data.h"
#include "tests/simulation/fixtures/launch_test.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

class HomingMissiles : public LaunchTest {
protected:
    // RotationSpeed is in degrees a second, which the turning test relies on for its limit per
    // step.
    const HomingMissileImmutableData Agile{.AccelerationXZ = 60,
                                           .AccelerationY = 60,
                                           .MovementSpeed = 15,
                                           .RotationSpeed = 180,
                                           .HeightAddParams = {.Curve = SampledAnimationCurve::One},
                                           .AccelerationDegradationParams = {.MaxDegradationMult = 1}};

    HomingMissiles()
        : LaunchTest({"MissileLaunchSystem", "HomingMissileSystem", "HomingMissilesAbilitySystem",
                      "PhysicsThrowSystem", "DelayedActivationSystem", "AbilityUsageCleanupSystem"}) {
        all.Add<HomingMissilesAbilityTag>(ability);
        all.Add(ability, HomingMissilesAbilityData{.AbilityActivationRadius = 20});
    }

    // Tests of this class call this Load in place of the one in LaunchTest, and so get missiles
    // that can steer.
    std::vector<Entity> Load(const std::vector<MissileLaunchParams>& slots, int poolSize) {
        std::vector<Entity> missiles = LaunchTest::Load(slots, poolSize);
        for (Entity missile : missiles)
            all.Add(missile, Agile);
        return missiles;
    }
    Entity TargetOf(Entity missile) { return match.Get<HomingMissileTargetData>(missile).TargetEntity; }
    // Missiles waiting in the pool are disabled entities, so those that aren't disabled are the
    // ones launched.
    int InPlay(const std::vector<Entity>& missiles) {
        return static_cast<int>(
            std::ranges::count_if(missiles, [&](Entity missile) { return !all.IsDisabled(missile); }));
    }
    glm::vec3 DirectionOf(Entity missile) {
        return match.Get<LocalTransform>(missile).Rotation * Math::Forward;
    }
};

} // namespace

TEST_F(HomingMissiles, AreForTheNearestEnemyInReach) {
    Entity missile = Load({{}}, 1)[0];
    // An ally, a dead enemy and one that mustn't be aimed at stand nearer than any valid target,
    // at 1, 2 and 3 from the hero; the right answer stands at 4.
    match.AddHero({11, 1, 0}, Team::Team1, AimTargetData{}, AbilityTargetTag{});
    Entity dead = AddTarget({12, 1, 0}), hidden = AddTarget({13, 1, 0});
    AddTarget({16, 1, 0});
    Entity nearest = AddTarget({10, 1, 4});
    match.Get<HpData>(dead).Hp = 0;
    all.Add<AimIgnoreTag>(hidden);
    // The nearest valid enemy is exactly 4 away and a radius of 4 doesn't reach him, so the limit
    // itself is outside.
    struct {
        float Radius;
        bool IsInReach;
    } cases[] = {{4, false}, {5, true}, {20, true}};
    for (const auto& [radius, isInReach] : cases) {
        match.Get<HomingMissilesAbilityData>(ability).AbilityActivationRadius = radius;
        // A use that finds a target starts the cooldown, which would block the next case.
        match.Get<AbilityCooldownData>(ability) = {};
        Use();
        EXPECT_EQ(match.Get<AbilityUsageRestrictionData>(ability).NoValidTargets, !isInReach) << radius;
        EXPECT_EQ(match.Get<AbilityCooldownData>(ability).IsActive, isInReach) << radius;
        EXPECT_EQ(Requested().size(), isInReach ? 1u : 0u) << radius;
        EXPECT_EQ(isInReach ? TargetOf(missile) : nearest, nearest) << radius;
    }
}

TEST_F(HomingMissiles, LeaveOneAfterTheOther) {
    // Delays count from one slot to the next, in slot order and not from the moment of use: the
    // first missile waits 0.09 s, the second nothing more, the third another 0.1 s. In steps of
    // 0.02 s that makes five steps, then none, then five.
    std::vector<Entity> missiles = Load({{.Delay = 0.09f}, {.Delay = 0}, {.Delay = 0.1f}}, 3);
    Entity target = AddTarget({16, 1, 0});
    Use();
    auto& restriction = match.Get<AbilityUsageRestrictionData>(ability);
    EXPECT_TRUE(restriction.Activating);
    AddTarget({11, 1, 0}); // nearer, but too late
    std::vector<int> inPlay;
    for (int i = 0; i < 13; i++) {
        // The cooldown starts when the last missile is asked for, which shows here one use before
        // that missile counts as in play. Uses until then neither restart the volley nor add to
        // it.
        EXPECT_EQ(match.Get<AbilityCooldownData>(ability).IsActive, i >= 10) << i;
        Use(); // in vain
        inPlay.push_back(InPlay(missiles));
    }
    EXPECT_THAT(inPlay, ElementsAre(0, 0, 0, 0, 0, 2, 2, 2, 2, 2, 3, 3, 3)) << "two are due together";
    for (Entity missile : missiles)
        EXPECT_EQ(TargetOf(missile), target);
}

TEST_F(HomingMissiles, StayWithADeadHero) {
    std::vector<Entity> missiles = Load({{.Delay = 0}, {.Delay = 0.1f}}, 2);
    AddTarget({16, 1, 0});
    Use();
    match.Step(2);
    // The hero dies between the two missiles. The first flies on, while the second is dropped
    // together with the rest of the activation, so no cooldown starts either.
    match.Get<HpData>(hero).Hp = 0;
    match.Step(10);
    EXPECT_EQ(InPlay(missiles), 1);
    EXPECT_FALSE(match.Get<AbilityUsageRestrictionData>(ability).Activating);
    EXPECT_FALSE(match.Get<AbilityCooldownData>(ability).IsActive);
    match.Get<HpData>(hero).Hp = 100;
    match.Step(10);
    EXPECT_EQ(InPlay(missiles), 1) << "the volley is forgotten";
}

TEST_F(HomingMissiles, TurnToTheirTargetOnceTheyAreArmed) {
    // The missile leaves along +x while the target stands off to the side along -z, so it has to
    // make a real turn.
    Entity missile = Load({{.Offset = {0, 3, 0}, .LinearVelocity = {0, 0, 10}}}, 1)[0];
    match.Get<HomingMissilesAbilityData>(ability).MissileActivationDelay = 0.1f;
    Entity target = AddTarget({10, 1, -15});
    Use();
    match.Step(5);
    // Held by reference, so the later check reads the state as it is after three more steps.
    auto& state = match.Get<ConsumableDynamicData>(missile).CurrentState;
    EXPECT_EQ(state, EConsumableState::WaitingForActivation);
    EXPECT_EQ(match.Velocity(missile), glm::vec3(10, 0, 0));
    match.Step(3);
    EXPECT_EQ(state, EConsumableState::Active);
    float nearest = 100;
    glm::vec3 direction = DirectionOf(missile);
    for (int i = 0; i < 100; i++) {
        match.Step();
        // 180 degrees a second allow 3.6 degrees in a step of 0.02 s; the rest is tolerance.
        EXPECT_LE(Math::Angle(direction, DirectionOf(missile)), 180 * 0.02f + 0.1f) << i;
        direction = DirectionOf(missile);
        nearest = std::min(nearest, glm::distance(match.Position(missile), match.Position(target)));
    }
    EXPECT_LT(nearest, 1.1f) << "it touches him";
}

TEST_F(HomingMissiles, FollowTheirTargetIntoAnotherBody) {
    Entity missile = Load({{.LinearVelocity = {0, 0, 1}}}, 1)[0];
    Entity target = AddTarget({20, 1, 0});
    Use();
    match.Step(2);
    // Steps once before comparing, so a change of body has to be noticed within a single step.
    auto becomes = [&](Entity body) {
        match.Step();
        return TargetOf(missile) == body;
    };

    // He falls, and gets up again.
    Entity ragdoll = match.WithHealth(
        all.Create(LocalTransform{}, LocalToWorld{}, SceneTag{match.Scene}, EnabledStateTag{}));
    // Of the ragdoll's two entries only the trunk has AbilityTargetTag, and so it is the one the
    // missile goes for.
    Entity trunk = match.WithHealth(all.Create(LocalTransform{}, LocalToWorld{}, SceneTag{match.Scene},
                                               AbilityTargetTag{}, RagdollPartData{ragdoll}));
    all.Add(ragdoll, RagdollChildEntityData{{.Entity = ragdoll}, {.Entity = trunk}});
    all.Add(ragdoll, MasterHpData{true, target});
    all.Add(target, RagdollEntityData{ragdoll});
    // The hero himself can't be aimed at while he lies, which sends the missile to his other body.
    all.Add<AimIgnoreTag>(target);
    EXPECT_TRUE(becomes(trunk));
    all.Remove<AimIgnoreTag>(target);
    all.SetDisabled(trunk, true);
    EXPECT_TRUE(becomes(target));

    // He rolls.
    Entity ball = match.WithHealth(all.Create(LocalTransform{}, LocalToWorld{}, SceneTag{match.Scene},
                                              HeroControllableEntityTag{}, MasterEntityData{target}));
    // The ball is found through the hero's abilities: the one holding BallEntity is in his
    // collection and marked as activated.
    Entity turn = all.Create(TurnToBallAbilityDynamicData{.BallEntity = ball}, AbilityActivatedTag{});
    all.Add(target, CharacterAbilitiesCollectionData{{turn}});
    all.Add<AimIgnoreTag>(target);
    EXPECT_TRUE(becomes(ball));
    all.Add<AimIgnoreTag>(ball);
    // Now both bodies carry AimIgnoreTag. The missile goes back to the hero all the same, and lets
    // go of him only when his health is gone.
    EXPECT_TRUE(becomes(target));
    match.Get<HpData>(target).Hp = 0;
    EXPECT_TRUE(becomes({}));
}

TEST_F(HomingMissiles, LookForATargetWhenTheyHaveNone) {
    Entity missile = Load({{.LinearVelocity = {0, 0, 10}}}, 1)[0];
    Entity first = AddTarget({14, 1, 12}), second = AddTarget({19, 1, 14});
    Use();
    match.Step(2);
    auto& target = match.Get<HomingMissileTargetData>(missile);
    HomingMissileUtils::SetTarget(all, target, Entity());
    match.Step(10);
    EXPECT_EQ(match.Velocity(missile), glm::vec3(10, 0, 0)) << "it knows no place to steer to";

    HomingMissileUtils::SetTarget(all, target, first);
    // He dies after being made the target. Losing him ends the homing on an entity, but the place
    // is still known and the missile bends towards it.
    match.Get<HpData>(first).Hp = 0;
    match.Step();
    EXPECT_FALSE(target.HasTarget) << "it may not look for another";
    EXPECT_GT(match.Velocity(missile).z, 0) << "it goes where he was";

    auto& settings = match.Get<HomingMissileImmutableData>(missile);
    settings.CanRetarget = true;
    // The second enemy is about 16 from the launch point and about 5 from where the first one
    // died. At a radius of 8 he comes into reach only on the way there, hence the loop.
    settings.NewTargetSeekRadius = 8;
    for (int i = 0; i < 100 && !target.HasTarget; i++)
        match.Step();
    EXPECT_EQ(target.TargetEntity, second);
}
