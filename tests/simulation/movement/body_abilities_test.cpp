// Abilities whose heroes rule another body: the ball that they turn into, what they hold by telekinesis.
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/basics/controls.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/hazards/collision_damage.h"
#include "simulation/movement/turn_to_ball.h"
#include "simulation/physics/sticky.h"
#include "simulation/shared/consumable_data.h"
#include "tests/simulation/fixtures/ability_duel.h"
#include "tests/simulation/fixtures/ability_user.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

// Tries out abilities in which a hero moves a body other than his own, first with hand-made
// settings and then with the packaged content. The shared fixture gives one hero and the systems
// of both abilities; the two derived fixtures add the ability itself and the bodies, balls waiting
// in a pool or a crate to be held. A use starts the ability, a second one ends it, and
// AbilityActivatedTag on the ability says whether it is running. The tests at the end stage whole
// duels and measure damage and speed, so they depend on the content's balance.
struct BodyAbilities : AbilityUser {
    Entity Hero = AddHero(HealthRegenerationData{});

    BodyAbilities()
        : AbilityUser({"TurnToBallAbilitySystem", "RollingBallDeploySystem", "RollingBallMovementSystem",
                       "TelekinesisSelectionGrabbableSystem", "TelekinesisUseTargetSelectionSystem",
                       "TargetSelectionSystem", "TelekinesisAbilityGrabbableSelectionSystem",
                       "TelekinesisAbilityCarrySystem1", "TelekinesisUseAbilitySystem",
                       "TelekinesisDisruptAbilitySystem1", "AbilityUsageCharacterMarkerSystem",
                       "AbilityUsageCleanupSystem"}) {
        // The level and the damage per level give the multiplier that the ruled body passes on: 4
        // * 0.5 = 2, which both abilities are checked for.
        All.Get<HeroImmutableData>(Hero) = {.Level = 4, .BaseDamagePerLevel = 0.5f};
    }

    // Hides the function of the base, so that the tests need not name the hero each time.
    template<class... Ts>
    Entity AddAbility(Ts... components) {
        return AbilityUser::AddAbility(Hero, components...);
    }
    InputCommandData& Input() { return AbilityUser::Input(Hero); }
};

// Turning into a ball

struct TurnToBall : BodyAbilities {
    // Has nothing to do but be switched off while the hero rolls.
    Entity Weapon = All.Create(AbilityImmutableData{.IsWeapon = true}, EnabledStateTag{});
    Entity Ability = AddAbility(TurnToBallAbilityImmutableData{.Mass = 50,
                                                               .BallBaseHpMultiplier = 0.555f,
                                                               .MaxSpeed = 5,
                                                               .SpeedGain = 1000,
                                                               .DragXZ = 0.9f,
                                                               .DownForce = 0,
                                                               .Duration = 0.19f,
                                                               .KnockdownDuration = 2,
                                                               .CollisionDamageMult = 3},
                                ComponentDataContainer<BallConsumableImmutableData>{{0.04f, 0.2f, 0.6f}},
                                TurnToBallAbilityDynamicData{}, ConsumableEntitiesData{});
    // AddBall ties the ball to Ability and enters it in its list, so Ability has to be made first.
    std::vector<Entity> Balls{AddBall(), AddBall()};
    // A reference, so the tests see what the systems wrote last without fetching it again.
    TurnToBallAbilityDynamicData& State = All.Get<TurnToBallAbilityDynamicData>(Ability);

    TurnToBall() {
        // The weapon must be among the hero's abilities to be found. The step then prepares the
        // balls, whose health, mass and damage are checked before the first use.
        All.Get<CharacterAbilitiesCollectionData>(Hero).Abilities.Add(Weapon);
        Match.Step();
    }
    Entity AddBall() {
        Entity ball = Match.WithHealth(Match.AddBody({30, 30, 0}, AffectionData{}, MasterEntityData{Ability},
                                                     OutgoingCollisionReactionMaterialData{2},
                                                     Buffer<ConsumableStateTrigger>{}, EnabledStateTag{}));
        // A ball waits disabled and far from the hero until it is its turn. The order in which
        // they enter the list is the order of use.
        All.SetEnabled<EnabledStateTag>(ball, false);
        All.SetDisabled(ball, true);
        All.Get<ConsumableEntitiesData>(Ability).Entities.Add(ball);
        return ball;
    }
    bool IsRolling() { return All.Has<AbilityActivatedTag>(Ability); }
    float Radius(Entity ball) {
        return All.Get<PhysicsCollider>(ball).Find<SphereShape>()->As<SphereShape>()->Radius;
    }
};

// Telekinesis

struct Telekinesis : BodyAbilities {
    // The crate is held with its near side 3 metres away and 0.5 above its old height. The curves
    // of One leave force and slowing as they are, whatever the mass.
    Entity Ability = AddAbility(
        NetworkData{7},
        TelekinesisImmutableData{
            .TargetingRules = {EEntityRelations::TeamEnemy},
            .GrabConeParameters = {.Height = 10, .HorizontalAngle = 40, .VerticalAngle = 40},
            .GrabCollisionFilter = {1, 1},
            .GrabVisibilityFilter = {1, 1},
            .GrabTargetsSortingMethod = SortingMethod::SortByDistance,
            .CaptureData = {1, 3, true},
            .CarryData = {.VerticalOffset = 0.5f,
                          .SlowingFactorMassCurve = SampledAnimationCurve::One,
                          .GrabForce = 40,
                          .GrabForceMassMultCurve = SampledAnimationCurve::One,
                          .PullingVelocityLimit = 100,
                          .AngularVelocityMultCurve = SampledAnimationCurve(Curve{{{0, 8}, {1, 8}}}),
                          .DisruptionDistance = 9},
            .ThrowData = {.ThrowVelocity = 15, .MaxAcceleration = 5000}},
        TelekinesisDynamicData{}, Buffer<TargetWithDistance>{}, Buffer<AbilityUsageTrigger>{});
    TelekinesisDynamicData& State = All.Get<TelekinesisDynamicData>(Ability);
    // Within the cone's height of 10 but farther than 3 metres, so it has to be pulled in after
    // the capture.
    Entity Crate = AddCrate({6, 1, 0});

    // Gives the selection time to find the crate, so a test may use the ability at once.
    Telekinesis() { Match.Step(3); }
    // Crates belong to Team2 because the targeting rules accept nothing but enemies.
    template<class... Ts>
    Entity AddCrate(glm::vec3 position, Ts... components) {
        return Match.AddBody(position, AffectionData{}, TeamData{Team::Team2}, components...);
    }
    bool Holds() { return All.Has<AbilityActivatedTag>(Ability); }
    // The steps after the cooldown are needed because the target was dropped with it and has to be
    // selected again.
    void Recover() {
        All.Get<AbilityCooldownData>(Ability) = {};
        Match.Step(2);
    }
};

} // namespace

TEST_F(TurnToBall, TheHeroRollsForHisTime) {
    // 0.555 of the hero's 100 is 55.5, and the fraction is cut off.
    EXPECT_EQ(Match.Get<HpData>(Balls[0]).MaxHp, 55);
    EXPECT_EQ(All.Get<PhysicsMass>(Balls[1]).InverseMass, 1 / 50.0f);
    // The ball's own 2 times the CollisionDamageMult of 3.
    EXPECT_EQ(All.Get<OutgoingCollisionReactionMaterialData>(Balls[1]).DamageMultiplier, 6);
    // Kept for the end: the hero's filter is emptied while he rolls and has to come back
    // unchanged.
    CollisionFilter filter = All.Get<PhysicsCollider>(Hero).Filter;
    Match.Get<HpData>(Balls[0]).Hp = 0; // it was destroyed the last time
    Match.Get<HpData>(Hero).Hp = 49;

    Use(Ability);
    Entity ball = State.BallEntity;
    EXPECT_EQ(ball, Balls[0]);
    EXPECT_TRUE(IsRolling() && !All.IsDisabled(ball));
    EXPECT_FALSE(CoolsDown(Ability)) << "not before he is back";
    EXPECT_EQ(Match.Get<HpData>(ball).Hp, 55);
    ExpectNear(Match.Velocity(ball), {1, 0, 0});
    // Before the player has steered, the ball already gets the input for straight ahead.
    EXPECT_EQ(State.Input.Movement, glm::vec2(0, 1));
    // The hero is inside the ball, so his own body must not collide with it or with anything else.
    EXPECT_EQ(All.Get<PhysicsCollider>(Hero).Filter, CollisionFilter::Zero());
    EXPECT_TRUE(All.Has<NoPhysicalHeroTag>(Hero) && All.Has<AimIgnoreTag>(Hero));
    EXPECT_FALSE(All.IsEnabled<HealthRegenerationData>(Hero) || All.IsEnabled<EnabledStateTag>(Weapon));
    // What the ball hits is put down to the hero and this ability.
    auto& affection = All.Get<AffectionData>(ball);
    EXPECT_TRUE(affection.Affector == Hero && affection.AffectorAbility == Ability && affection.IsPersistent);
    EXPECT_EQ(affection.AdditionalDamageMultiplier, 2);
    EXPECT_EQ(All.Get<ForceCollisionKnockdownData>(ball).KnockdownTime, 2);
    EXPECT_EQ(All.Get<Buffer<AbilityExecutionData>>(Hero).size(), 1u) << "he was nearly dead";

    Input() = {{0, 1}, 0}; // towards +z
    Match.Step(2);
    // 0.4 is halfway between the 0.2 and 0.6 given to the consumable; two steps later the radius
    // is at its full size.
    EXPECT_NEAR(Radius(ball), 0.4f, 1e-5) << "it grows";
    Match.Step(2);
    EXPECT_NEAR(Radius(ball), 0.6f, 1e-5);
    // The hero is carried along and turned to where the ball goes, so he comes out at the right
    // place and facing the right way.
    ExpectNear(Match.Position(Hero), Match.Position(ball));
    ExpectNear(All.Get<LocalTransform>(Hero).Rotation * Math::Forward, {0, 0, 1});
    Match.Step(7);
    EXPECT_TRUE(IsRolling());
    // A copy, since the next step ends the roll and the hero has to leave with at least this
    // speed.
    glm::vec3 velocity = Match.Velocity(ball);
    EXPECT_GT(velocity.z, 1);

    Match.Step();
    EXPECT_FALSE(IsRolling());
    EXPECT_TRUE(CoolsDown(Ability));
    EXPECT_EQ(State.BallEntity, Entity());
    EXPECT_TRUE(All.IsDisabled(ball));
    EXPECT_GE(Match.Velocity(Hero).z, velocity.z);
    EXPECT_EQ(All.Get<PhysicsCollider>(Hero).Filter, filter);
    EXPECT_FALSE(All.Has<NoPhysicalHeroTag>(Hero) || All.Has<AimIgnoreTag>(Hero));
    EXPECT_TRUE(All.IsEnabled<HealthRegenerationData>(Hero) && All.IsEnabled<EnabledStateTag>(Weapon));

    // Balls[0] was used above, so Balls[1] comes next and then the first again. The second use in
    // each round ends the roll before its time.
    for (Entity next : {Balls[1], Balls[0]}) {
        Use(Ability);
        EXPECT_EQ(State.BallEntity, next);
        Use(Ability);
        EXPECT_FALSE(IsRolling()) << "he wanted his body back";
    }
}

TEST_F(TurnToBall, WhoeverFallsEndsIt) {
    // The roll outlasts the change by one step and is over after the next, so each case checks
    // both steps.
    auto endsAfter = [&](auto change) {
        Use(Ability);
        Match.Step(2);
        change();
        Match.Step();
        EXPECT_TRUE(IsRolling());
        Match.Step();
        EXPECT_FALSE(IsRolling());
    };
    // The ball is looked up inside the function, after the use, because another one is taken each
    // time.
    endsAfter([&] { Match.Get<HpData>(State.BallEntity).Hp = 0; });
    endsAfter([&] { Match.Get<HpData>(Hero).Hp = 0; });
    // The fall of the hero was the case before; he has to live again to start the next roll.
    Match.Get<HpData>(Hero).Hp = 100;
    // With his capsule switched off the hero doesn't get his collision back when the roll ends, as
    // he does after an ordinary one.
    endsAfter([&] {
        All.Get<BodyStateData>(Hero).CurrentState = EBodyState::Ragdoll;
        All.Get<BodyStateData>(Hero).IsCapsuleEnabled = false;
    });
    EXPECT_TRUE(All.Has<AimIgnoreTag>(Hero));
    EXPECT_EQ(All.Get<PhysicsCollider>(Hero).Filter, CollisionFilter::Zero())
        << "his body doesn't stand in his ragdoll";
}

TEST_F(TurnToBall, TheBallIsDrivenOnTheGround) {
    auto& settings = All.Get<TurnToBallAbilityImmutableData>(Ability);
    // Long enough that the many steps below don't end the roll.
    settings.Duration = 100;
    Use(Ability);
    Entity ball = State.BallEntity;
    // The first step takes in the input, and by then the velocity has changed. It is set
    // afterwards, so that the second step shows one tick of driving from a known value. The 90 is
    // the yaw, which turns forward from +z to +x.
    auto roll = [&](glm::vec2 movement, glm::vec3 velocity) {
        Input() = {movement, 90};
        Match.Step(); // takes the input
        Match.Velocity(ball) = velocity;
        Match.Step();
        return Match.Velocity(ball);
    };
    auto lastTrigger = [&] { return All.Get<Buffer<ConsumableStateTrigger>>(ball).back().Value; };
    // Drag leaves 0.9 of x and z, and the fall of -9 is untouched.
    ExpectNear(roll({0, 0}, {2, -9, 1}), {1.8f, -9, 0.9f});
    // The slightest input drives with full force: 1000 / 50 = 20, in a step of 0.02 that is 0.4,
    // and drag leaves 0.36.
    ExpectNear(roll({0, 0.1f}, {0, 0, 0}), {0.36f, 0, 0});
    // The push gives 0.4 in x, and drag makes it 0.36 and 27. The whole is then cut to the
    // MaxSpeed of 5 with its direction kept, so x becomes 0.36 * 5 / 27 = 0.066.
    ExpectNear(roll({0, 1}, {0, 0, 30}), {0.066f, 0, 5}, 0.01f);
    EXPECT_EQ(lastTrigger(), EConsumableTrigger::None) << "it flies";
    settings.DownForce = 100;
    // 100 / 50 * 0.02 = 0.04 is taken from the upward speed, and no drag is applied to y.
    ExpectNear(roll({0, 0}, {0, 1, 0}), {0, 0.96f, 0});
    settings.DownForce = 0;

    // The middle is at -0.5 and the box is 1 high, so the ground is at 0. The ball of radius 0.6
    // starts 0.15 above it and still counts as grounded.
    Match.AddFixed({0, -0.5f, 0}, PhysicsCollider(BoxShape{.Size = {50, 1, 50}}));
    Match.Position(ball) = {0, 0.75f, 0};
    // On the ground the trigger depends on speed as well: at 4 it fires, at 3 it does not.
    roll({0, 0}, {4, 0, 0});
    EXPECT_TRUE(State.IsGrounded);
    EXPECT_EQ(lastTrigger(), EConsumableTrigger::Trigger);
    roll({0, 0}, {3, 0, 0});
    EXPECT_EQ(lastTrigger(), EConsumableTrigger::None);
}

TEST_F(Telekinesis, TakesTheNearestObjectThatMayBeHeld) {
    EXPECT_EQ(State.TargetEntity, Crate);
    // Four candidates that stand nearer than the crate, each refused for another reason: the
    // ignore tag, being sticky, being a hero, and a collision filter that doesn't match the
    // ability's.
    AddCrate({3, 1, 1.5f}, TelekinesisIgnoreTag{});
    AddCrate({3, 1, -1.5f}, StickyData{});
    Match.AddHero({4.5f, 1, 2}, Team::Team2);
    All.Get<PhysicsCollider>(AddCrate({3, 2.5f, 0})).Filter = {2, 1};
    Match.Step(2);
    EXPECT_EQ(State.TargetEntity, Crate);
    Entity nearer = AddCrate({4, 1, 0});
    Match.Step(2);
    EXPECT_EQ(State.TargetEntity, nearer);
    // While the ability cools down it must not offer a target that couldn't be taken.
    All.Get<AbilityCooldownData>(Ability).IsActive = true;
    Match.Step();
    EXPECT_EQ(State.TargetEntity, Entity());
}

TEST_F(Telekinesis, CarriesAnObjectBeforeTheHeroAndThrowsIt) {
    Use(Ability);
    EXPECT_TRUE(Holds());
    EXPECT_NEAR(State.GrabStartDistance, 3.5f, 0.01f) << "its near side at 3 metres";
    // The crate came from Team2 and joins the team of its holder, as the last value of CaptureData
    // demands.
    EXPECT_EQ(All.Get<TeamData>(Crate).Team, Team::Team1);
    // Time for the crate to be pulled in and to come to rest; the tolerance below leaves room for
    // a little swing.
    Match.Step(200);
    ExpectNear(Match.Position(Crate), {3.5f, 1.5f, 0}, 0.1f);
    EXPECT_TRUE(All.Has<ControlledByTelekinesisTag>(Crate));
    auto& affection = All.Get<AffectionData>(Crate);
    EXPECT_TRUE(affection.Affector == Hero && affection.AffectorAbility == Ability);
    EXPECT_EQ(affection.AdditionalDamageMultiplier, 2);

    // The hero now looks along +z instead of +x, and the crate has to swing round to stay before
    // him.
    All.Get<LocalTransform>(Hero).Rotation = Math::Identity;
    Match.Step(200);
    ExpectNear(Match.Position(Crate), {0, 1.5f, 3.5f}, 0.1f);
    // It keeps the same side towards the hero: its right pointed along +x before, as he did, and
    // now points along +z.
    ExpectNear(All.Get<LocalTransform>(Crate).Rotation * Math::Right, {0, 0, 1}, 0.05f);

    // While something is held, a use is the throw, at the ThrowVelocity of 15 in the direction he
    // looks.
    Use(Ability);
    ExpectNear(Match.Velocity(Crate), {0, 0, 15}, 0.01f);
    EXPECT_TRUE(CoolsDown(Ability));
    EXPECT_FALSE(Holds() || All.Has<ControlledByTelekinesisTag>(Crate));
    EXPECT_EQ(All.Get<Buffer<AbilityUsageTrigger>>(Ability).back().Value, EAbilityUsageTrigger::Triggered);
}

TEST_F(Telekinesis, ThrowsAtWhomTheHeroAimsAt) {
    // With an aim cone the throw goes to the enemy in it and not straight ahead.
    All.Add(Ability, AimConeData{.AimParameters = {.Height = 20, .HorizontalAngle = 40, .VerticalAngle = 40},
                                 .RaycastCollisionFilter = CollisionFilter::Zero(),
                                 .TargetingRules = {EEntityRelations::TeamEnemy}});
    Entity enemy = Match.AddHero({10, 1, 4}, Team::Team2);
    Use(Ability);
    Match.Step(100);
    Use(Ability);
    // The direction is measured from the point where the crate is held.
    glm::vec3 way = glm::normalize(Match.Position(enemy) - State.GrabWorldPoint);
    ExpectNear(Match.Velocity(Crate), way * 15.0f, 0.01f);
}

TEST_F(Telekinesis, DropsTheObjectWhenSomethingComesBetween) {
    // The crate has to stay an enemy's, or it could not be selected again in the next round.
    All.Get<TelekinesisImmutableData>(Ability).CaptureData.TryChangeGrabbedOwnership = false;
    Entity other = AddAbility(NetworkData{8});
    // Added in advance but switched off, so that a cause needs no more than to switch it on.
    All.Add(Crate, StickyData{});
    All.SetEnabled<StickyData>(Crate, false);
    // One crate serves for all causes, so its destruction has to remain the last. A new cause
    // belongs before it, with whatever it changes undone at the end of the loop.
    std::function<void()> causes[] = {
        [&] { All.SetEnabled<TeleportationTag>(Crate, true); },
        [&] { All.SetEnabled<StickyData>(Crate, true); },
        [&] { All.SetEnabled<TeleportationTag>(Hero, true); },
        [&] { All.Add<IncapacitatedTag>(Hero); },
        [&] { Match.Get<HpData>(Hero).Hp = 0; },
        [&] { All.Get<BodyStateData>(Hero).CurrentState = EBodyState::StandingUp; },
        [&] {
            // Another ability of the same hero begins, with the network id 8 given to it above.
            All.Add(Hero, CharacterAbilityUsageMarker{8, other, {true, EAbilityUsagePhase::Start}});
        },
        [&] {
            // 11 metres away is beyond the DisruptionDistance of 9.
            Match.Position(Crate) = {11, 1, 0};
        },
        [&] { All.SetDisabled(Crate, true); },
        [&] { All.Destroy(Crate); },
    };
    for (int i = 0; auto& cause : causes) {
        // Puts the crate back at rest and within reach before Recover, which has to find it as the
        // target.
        Match.Position(Crate) = {3, 1, 0};
        Match.Velocity(Crate) = {};
        Recover();
        Use(Ability);
        Match.Step(5);
        EXPECT_TRUE(Holds()) << i;
        cause();
        Match.Step();
        EXPECT_FALSE(Holds()) << i;
        EXPECT_TRUE(CoolsDown(Ability)) << i;
        EXPECT_EQ(State.TargetEntity, Entity()) << i;
        // One step more, because the crate is near and a use that was left over would take it up
        // again.
        Match.Step();
        EXPECT_FALSE(Holds()) << i << ": the end is no new use";

        // Undoes what the causes did to the crate and the hero, whichever of them it was this
        // time.
        All.SetEnabled<StickyData>(Crate, false);
        All.Remove<IncapacitatedTag>(Hero);
        Match.Get<HpData>(Hero).Hp = 100;
        All.Get<BodyStateData>(Hero).CurrentState = EBodyState::Default;
        if (All.IsDisabled(Crate)) All.SetDisabled(Crate, false);
        i++;
    }
}

TEST(BodyAbilityContent, AHeftedCrateHitsTheEnemy) {
    // Declared before the duel, so it is in place when the duel is set up and lasts until that is
    // gone.
    LentAbility lent(Packaged::Heft);
    Duel duel(Packaged::Kestrel);
    Entity ability = duel.Ability(Packaged::Heft), crate;
    // The level's crate is known by its mass of 40, and the tolerance allows for the rounding of
    // the inverse. A body that can't be moved has an inverse mass of 0 and never matches.
    for (auto [body, mass] : duel.All.Each<const PhysicsMass, With<SyncPositionTag>, Without<HpData>>()) {
        if (std::abs(1 / mass.InverseMass - 40) < 0.1f) crate = body;
    }
    ASSERT_TRUE(crate);
    QuarTransformAspect(duel.All, crate).SetWorldPosition({-14, 0.1f, 10.5f});
    // The selection has to notice the crate at its new place before the ability is used.
    duel.Step(10);
    EXPECT_EQ(duel.All.Get<TelekinesisDynamicData>(ability).TargetEntity, crate);
    AbilityUtils::AddUseRequest(duel.All, ability, true);
    duel.StepSeconds(2);
    // It lay at 0.1, so this height means that it was lifted.
    EXPECT_GT(duel.Position(crate).y, 0.5f);
    EXPECT_LT(glm::length(duel.All.Get<PhysicsVelocity>(crate).Linear), 1) << "it floats quietly";
    int hp = duel.Hp(duel.Victim);
    AbilityUtils::AddUseRequest(duel.All, ability, true);
    duel.StepSeconds(1.5f);
    EXPECT_LT(duel.Hp(duel.Victim), hp - 100);
    EXPECT_FALSE(duel.CanUse(ability)) << "it cools down";
}

/// How Magpie takes up a crate at that distance, and how fast it flies a moment after he has thrown it.
std::pair<bool, float> Heft(const std::vector<Perk>& perks, float distance) {
    ArenaMatch::Player magpie(Packaged::Magpie);
    magpie.Perks = perks;
    Duel duel(magpie);
    Entity ability = duel.Ability(Packaged::Heft), crate;
    for (auto [body, mass] : duel.All.Each<const PhysicsMass, With<SyncPositionTag>, Without<HpData>>()) {
        if (std::abs(1 / mass.InverseMass - 40) < 0.1f) crate = body;
        // The crate is sent away with the others and brought back below, so it is the one body
        // left near him.
        QuarTransformAspect(duel.All, body).SetWorldPosition({25, 1, 0}); // where it doesn't tempt him
    }
    QuarTransformAspect(duel.All, duel.Victim).SetWorldPosition({14, 1, 10.5f});
    QuarTransformAspect(duel.All, crate).SetWorldPosition({-18 + distance, 0.1f, 10.5f});
    duel.Step(10);
    AbilityUtils::AddUseRequest(duel.All, ability, true);
    duel.StepSeconds(2);
    // Read before the second use, which would end the hold.
    bool holds = duel.All.Has<AbilityActivatedTag>(ability);
    AbilityUtils::AddUseRequest(duel.All, ability, true);
    // Soon after the throw, while the crate still has its speed.
    duel.Step(5);
    return {holds, glm::length(duel.All.Get<PhysicsVelocity>(crate).Linear)};
}

TEST(BodyAbilityContent, PerksOfHeftReachFartherAndThrowFaster) {
    constexpr int fastball = 9821, longFingers = 9822; // 4 and 8 % a level
    // The run without perks is the measure for the others, so a change of the ability's balance
    // doesn't break the comparison.
    auto [holds, usualSpeed] = Heft({}, 4);
    EXPECT_TRUE(holds);
    // Five levels at 4 % make 20 %. 15 is asked for, to leave room for what the crate loses in
    // flight.
    EXPECT_GT(Heft({{fastball, 5}}, 4).second, usualSpeed * 1.15f);
    // 19 metres are out of reach until five levels at 8 % add 40 % to it.
    EXPECT_FALSE(Heft({}, 19).first);
    EXPECT_TRUE(Heft({{longFingers, 5}}, 19).first);
}

TEST(BodyAbilityContent, ATumblingHeroRunsHisEnemyOver) {
    LentAbility lent(Packaged::Tumble);
    Duel duel(Packaged::Kestrel);
    Entity ability = duel.Ability(Packaged::Tumble);
    int hp = duel.Hp(duel.Victim), own = duel.Hp(duel.Attacker);
    AbilityUtils::AddUseRequest(duel.All, ability, true);
    // Gathered over the whole run, since the victim may be on his feet again by the end.
    bool hasFallen = false;
    for (int i = 0; i < 150; i++) {
        // Steered anew before each step, at one point all the way.
        duel.Steer(duel.Attacker, {-2, 1, 10.5f}, {-2, 1, 10.5f});
        duel.Step();
        hasFallen |= duel.All.Get<BodyStateData>(duel.Victim).CurrentState == EBodyState::Ragdoll;
    }
    EXPECT_TRUE(hasFallen);
    EXPECT_LT(duel.Hp(duel.Victim), hp - 50);
    // The collision must hurt the victim and not the one who rolls.
    EXPECT_EQ(duel.Hp(duel.Attacker), own);
    // Long enough for the roll to end; after it the hero has to stand on the ground at his usual
    // height and not be stuck in it.
    duel.StepSeconds(4);
    EXPECT_FALSE(duel.CanUse(ability)) << "it cools down";
    EXPECT_NEAR(duel.Position(duel.Attacker).y, 1, 0.1f);
    EXPECT_TRUE(duel.All.Get<CharacterMovementDynamicData>(duel.Attacker).IsGrounded);
}

TEST(BodyAbilityContent, APerkMakesEvenTheFastestBallHitHarder) {
    // Each call plays a duel of its own with the same steering, so the perks are the one
    // difference between two results.
    auto damage = [](const std::vector<Perk>& perks) {
        ArenaMatch::Player pangolin(Packaged::Pangolin);
        pangolin.Perks = perks;
        Duel duel(pangolin);
        int hp = duel.Hp(duel.Victim);
        AbilityUtils::AddUseRequest(duel.All, duel.Ability(Packaged::Tumble), true);
        for (int i = 0; i < 150; i++) {
            duel.Steer(duel.Attacker, {-2, 1, 10.5f}, {-2, 1, 10.5f});
            duel.Step();
        }
        return static_cast<float>(hp - duel.Hp(duel.Victim));
    };
    constexpr int strike = 9721; // 6 % a level
    float usual = damage({});
    // Without this a ball that misses would pass the next check, as 0 is also 1.3 times 0.
    EXPECT_GT(usual, 0);
    // Five levels at 6 % make 30 %. The tolerance of 3 is for health in whole numbers, which
    // rounds each hit.
    EXPECT_NEAR(damage({{strike, 5}}), usual * 1.3f, 3);
}
