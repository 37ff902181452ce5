// Abilities whose heroes rule another body: the ball that they turn into, what they hold by telekinesis.
#include "simulation/abilities/consumable_data.h"
#include "simulation/framework/controls.h"
#include "simulation/movement/turn_to_ball_data.h"
#include "simulation/physics/collision_damage.h"
#include "tests/log_lines.h"
#include "tests/simulation/ability_duel.h"
#include "tests/simulation/physics_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

namespace {

// The order of the members matters: All refers into Match, and AddHero() uses both while Hero is
// being initialised.
struct BodyAbilities : testing::Test {
    LogLines Log;
    PhysicsMatch Match{{"TurnToBallAbilitySystem", "RollingBallDeploySystem", "RollingBallMovementSystem",
                        "AbilityUsageCleanupSystem"}};
    EntityManager& All = Match.Entities;
    Entity Hero = AddHero();

    /// Faces +x, 1 metre above the ground at the origin, and nothing pulls him down.
    Entity AddHero() {
        Entity hero = Match.AddHero({0, 1, 0}, Team::Team1, ControlledHeroData{}, HealthRegenerationData{},
                                    CharacterAbilitiesCollectionData{});
        // Four levels of 0.5 each make the factor 2 that the ball's AffectionData is expected to
        // carry.
        All.Get<HeroImmutableData>(hero) = {.Level = 4, .BaseDamagePerLevel = 0.5f};
        All.Get<BodyStateData>(hero).IsCapsuleEnabled = true;
        // Forward is +z, so a quarter turn about y makes him face +x; the ball's first velocity of
        // {1, 0, 0} depends on it.
        All.Get<LocalTransform>(hero).Rotation = Math::FromEuler({0, 90, 0});
        return hero;
    }
    template<class... Ts>
    Entity AddAbility(Ts... components) {
        Entity ability =
            All.Create(OwnerCharacterImmutableData{Hero}, AbilityImmutableData{.Cooldown = 3},
                       AbilityCooldownData{}, ActiveAbilityData{}, TeamData{Team::Team1}, components...);
        All.Get<CharacterAbilitiesCollectionData>(Hero).Abilities.Add(ability);
        return ability;
    }
    // The request is already handled when this returns, since a step follows it. While the hero
    // rolls, the same call ends the roll instead of starting one.
    void Use(Entity ability) {
        All.Add(ability, AbilityUseRequest{.IsManual = true});
        Match.Step();
    }
    // Compares with the full Cooldown of 3, so it holds only as long as nothing has run off yet.
    bool CoolsDown(Entity ability) { return All.Get<AbilityCooldownData>(ability).RemainTime == 3; }
    InputCommandData& Input() { return All.Get<ControlledHeroData>(Hero).InputData; }
};

void ExpectNear(const glm::vec3& value, const glm::vec3& expected, float tolerance = 0.001f) {
    EXPECT_NEAR(glm::distance(value, expected), 0, tolerance) << value.x << ' ' << value.y << ' ' << value.z;
}

// Turning into a ball

struct TurnToBall : BodyAbilities {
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
    // AddBall() refers to Ability, so the balls have to be declared after it. With two of them a
    // test can see that the ability takes them in turn.
    std::vector<Entity> Balls{AddBall(), AddBall()};
    TurnToBallAbilityDynamicData& State = All.Get<TurnToBallAbilityDynamicData>(Ability);

    // The step lets the system prepare the balls before any use: the first test reads their
    // health, mass and damage factor without having rolled.
    TurnToBall() {
        All.Get<CharacterAbilitiesCollectionData>(Hero).Abilities.Add(Weapon);
        Match.Step();
    }
    Entity AddBall() {
        Entity ball = Match.WithHealth(Match.AddBody({30, 30, 0}, AffectionData{}, MasterEntityData{Ability},
                                                     OutgoingCollisionReactionMaterialData{2},
                                                     Buffer<ConsumableStateTrigger>{}, EnabledStateTag{}));
        // A ball waits for its turn with its tag off and its whole entity disabled.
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

} // namespace

TEST_F(TurnToBall, TheHeroRollsForHisTime) {
    // With a MaxHp of 100 for the hero, 0.555 makes 55.5, and the fraction is cut. The next two
    // are 1 / Mass, and the ball's own 2 times the CollisionDamageMult of 3.
    EXPECT_EQ(Match.Get<HpData>(Balls[0]).MaxHp, 55);
    EXPECT_EQ(All.Get<PhysicsMass>(Balls[1]).InverseMass, 1 / 50.0f);
    EXPECT_EQ(All.Get<OutgoingCollisionReactionMaterialData>(Balls[1]).DamageMultiplier, 6);
    // Kept because the roll replaces it with Zero(); the end of the test wants this very value
    // back.
    CollisionFilter filter = All.Get<PhysicsCollider>(Hero).Filter;
    Match.Get<HpData>(Balls[0]).Hp = 0; // it was destroyed the last time
    // Low health makes this use leave an AbilityExecutionData on the hero, which is checked below.
    Match.Get<HpData>(Hero).Hp = 49;

    Use(Ability);
    Entity ball = State.BallEntity;
    EXPECT_EQ(ball, Balls[0]);
    EXPECT_TRUE(IsRolling() && !All.IsDisabled(ball));
    EXPECT_FALSE(CoolsDown(Ability)) << "not before he is back";
    EXPECT_EQ(Match.Get<HpData>(ball).Hp, 55);
    ExpectNear(Match.Velocity(ball), {1, 0, 0});
    // Before any input arrives, the ball takes straight ahead as its movement.
    EXPECT_EQ(State.Input.Movement, glm::vec2(0, 1));
    EXPECT_EQ(All.Get<PhysicsCollider>(Hero).Filter, CollisionFilter::Zero());
    EXPECT_TRUE(All.Has<NoPhysicalHeroTag>(Hero) && All.Has<AimIgnoreTag>(Hero));
    EXPECT_FALSE(All.IsEnabled<HealthRegenerationData>(Hero) || All.IsEnabled<EnabledStateTag>(Weapon));
    auto& affection = All.Get<AffectionData>(ball);
    EXPECT_TRUE(affection.Affector == Hero && affection.AffectorAbility == Ability && affection.IsPersistent);
    EXPECT_EQ(affection.AdditionalDamageMultiplier, 2);
    EXPECT_EQ(All.Get<ForceCollisionKnockdownData>(ball).KnockdownTime, 2);
    EXPECT_EQ(All.Get<Buffer<AbilityExecutionData>>(Hero).size(), 1u) << "he was nearly dead";

    Input() = {{0, 1}, 0}; // towards +z
    Match.Step(2);
    // Halfway between 0.2 and 0.6: growth takes 0.04 s, and three steps after the request it is
    // half done.
    EXPECT_NEAR(Radius(ball), 0.4f, 1e-5) << "it grows";
    Match.Step(2);
    EXPECT_NEAR(Radius(ball), 0.6f, 1e-5);
    ExpectNear(Match.Position(Hero), Match.Position(ball));
    ExpectNear(All.Get<LocalTransform>(Hero).Rotation * Math::Forward, {0, 0, 1});
    // The step in Use() and those since make 12 in all, and he still rolls; the 13th, below,
    // brings him back.
    Match.Step(7);
    EXPECT_TRUE(IsRolling());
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

    // The first roll took Balls[0], so the turn goes on with Balls[1] and then returns. The
    // cooldown that has begun doesn't stop Use() here.
    for (Entity next : {Balls[1], Balls[0]}) {
        Use(Ability);
        EXPECT_EQ(State.BallEntity, next);
        Use(Ability);
        EXPECT_FALSE(IsRolling()) << "he wanted his body back";
    }
}

TEST_F(TurnToBall, WhoeverFallsEndsIt) {
    // Starts a roll, lets it run for two steps and applies the change. The end shows in the second
    // step after that, not in the first, so both are checked.
    auto endsAfter = [&](auto change) {
        Use(Ability);
        Match.Step(2);
        change();
        Match.Step();
        EXPECT_TRUE(IsRolling());
        Match.Step();
        EXPECT_FALSE(IsRolling());
    };
    endsAfter([&] { Match.Get<HpData>(State.BallEntity).Hp = 0; });
    endsAfter([&] { Match.Get<HpData>(Hero).Hp = 0; });
    // Without health the next roll would end for the old reason, and the ragdoll would prove
    // nothing.
    Match.Get<HpData>(Hero).Hp = 100;
    // This case comes last, since it leaves the hero in his ragdoll, with his capsule off and
    // still without collisions.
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
    // Long enough that no roll() below runs into the end of the ability.
    settings.Duration = 100;
    Use(Ability);
    Entity ball = State.BallEntity;
    // The velocity is set by hand between the two steps, so the second shows what one step of
    // driving makes of it. The heading of 90 turns a forward movement to +x.
    auto roll = [&](glm::vec2 movement, glm::vec3 velocity) {
        Input() = {movement, 90};
        Match.Step(); // takes the input
        Match.Velocity(ball) = velocity;
        Match.Step();
        return Match.Velocity(ball);
    };
    auto lastTrigger = [&] { return All.Get<Buffer<ConsumableStateTrigger>>(ball).back().Value; };
    // Drag takes a tenth of x and z and leaves the fall of -9 alone.
    ExpectNear(roll({0, 0}, {2, -9, 1}), {1.8f, -9, 0.9f});
    // A tilt of 0.1 pushes as hard as a full one: 1000 / 50 over a step of 0.02 s is 0.4, and drag
    // leaves 0.36.
    ExpectNear(roll({0, 0.1f}, {0, 0, 0}), {0.36f, 0, 0});
    // Push and drag give {0.36, 0, 27}, which is then shortened to the MaxSpeed of 5, so x becomes
    // 0.36 * 5 / 27 = 0.066.
    ExpectNear(roll({0, 1}, {0, 0, 30}), {0.066f, 0, 5}, 0.01f);
    EXPECT_EQ(lastTrigger(), EConsumableTrigger::None) << "it flies";
    settings.DownForce = 100;
    ExpectNear(roll({0, 0}, {0, 1, 0}), {0, 0.96f, 0});
    settings.DownForce = 0;

    Match.AddFixed({0, -0.5f, 0}, PhysicsCollider(BoxShape{.Size = {50, 1, 50}}));
    // The top of the box lies at y = 0. The ball has grown to 0.6 by now, so it hangs 0.15 above
    // the ground and still counts as grounded.
    Match.Position(ball) = {0, 0.75f, 0};
    roll({0, 0}, {4, 0, 0});
    EXPECT_TRUE(State.IsGrounded);
    EXPECT_EQ(lastTrigger(), EConsumableTrigger::Trigger);
    roll({0, 0}, {3, 0, 0});
    EXPECT_EQ(lastTrigger(), EConsumableTrigger::None);
}

TEST(BodyAbilityContent, ATumblingHeroRunsHisEnemyOver) {
    LentAbility lent(2301);
    Duel duel(ArenaMatch::Kestrel);
    Entity ability = duel.Ability(2301);
    int hp = duel.Hp(duel.Victim), own = duel.Hp(duel.Attacker);
    AbilityUtils::AddUseRequest(duel.All, ability, true);
    bool hasFallen = false;
    for (int i = 0; i < 150; i++) {
        duel.Steer(duel.Attacker, {-2, 1, 10.5f}, {-2, 1, 10.5f});
        duel.Step();
        // He may be up again before the loop ends, so a fall in any step is remembered.
        hasFallen |= duel.All.Get<BodyStateData>(duel.Victim).CurrentState == EBodyState::Ragdoll;
    }
    EXPECT_TRUE(hasFallen);
    EXPECT_LT(duel.Hp(duel.Victim), hp - 50);
    EXPECT_EQ(duel.Hp(duel.Attacker), own);
    // By now the roll is over: he has to stand on the ground again, while the cooldown still runs.
    duel.StepSeconds(3);
    EXPECT_FALSE(duel.CanUse(ability)) << "it cools down";
    EXPECT_NEAR(duel.Position(duel.Attacker).y, 1, 0.1f);
    EXPECT_TRUE(duel.All.Get<CharacterMovementDynamicData>(duel.Attacker).IsGrounded);
}
