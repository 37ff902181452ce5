// Abilities that move their own hero or change him, each in a world with real physics.
#include "simulation/abilities/ability_timers.h"
#include "simulation/abilities/launch_data.h"
#include "simulation/abilities/telekinesis_data.h"
#include "simulation/basics/controls.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/combat/soaring.h"
#include "simulation/hazards/explosions.h"
#include "simulation/movement/blink.h"
#include "simulation/movement/damage_self.h"
#include "simulation/movement/force_wave.h"
#include "simulation/movement/gravity_lift.h"
#include "simulation/movement/invisible_ability.h"
#include "simulation/movement/jetpack.h"
#include "simulation/shared/consumable_data.h"
#include "simulation/shared/gem_data.h"
#include "tests/simulation/fixtures/ability_user.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Length of one simulation step in seconds. Durations below are given in it, and a force becomes a
// velocity change through it: 50 * 0.02 = 1 per step.
constexpr float Step = 0.02f;

// The base is constructed first, with the systems that are to run, and only then does the Hero
// initializer put a hero into that world. Derived fixtures rely on this order, because their own
// initializers already hand him abilities.
struct SelfAbilities : AbilityUser {
    Entity Hero = AddHero();

    SelfAbilities()
        : AbilityUser({"JetpackFlyAbilitySystem", "JetpackSlideAbilitySystem", "GravityLiftSystem",
                       "ActiveTimerSystem", "DelayedActivationSystem", "BlinkAbilitySystem",
                       "DamageSelfAbilitySystem", "ForceWaveAbilitySystem", "GravityLiftAbilitySystem1",
                       "InvisibleAbilitySystem", "InvisibleAbilityDeactivationTrackingSystem",
                       "AbilityUsageCleanupSystem"}) {}

    Entity AddHero() {
        // The ray starts 0.25 above his origin and soaring reaches 1.25, so the origin rests 1.25
        // - 0.25 = 1 above the ground. That is why the blink tests expect y = 1 on ground at
        // height 0 and y = 3 on ground at height 2.
        Entity hero = AbilityUser::AddHero(
            SoaringDynamicData{}, SoaringImmutableData{.RaycastOffset = {0, 0.25f, 0}, .Height = 1.25f});
        // The capsule reaches from -0.8 to 0.8 and is 0.5 wide to each side. He belongs to layer 4
        // and collides with layer 1 only; a finished blink has to give back exactly this filter.
        All.Add(hero, PhysicsCollider(CapsuleShape{{0, -0.3f, 0}, {0, 0.3f, 0}, 0.5f}, {4, 1}));
        return hero;
    }
    template<class... Ts>
    Entity AddAbility(Ts... components) {
        return AbilityUser::AddAbility(Hero, components...);
    }
    // Returns a reference, so that tests can steer by assignment. In these tests y = 1 leads along
    // the world's +x and x = 1 along its -z.
    glm::vec2& Input() { return AbilityUser::Input(Hero).Movement; }
    // Above zero while an ability keeps him off the ground. An ability that raises it must lower
    // it exactly once when it ends.
    int Ungrounded() { return All.Get<SoaringDynamicData>(Hero).ForceUngroundedCounter; }
};

} // namespace

// The cost is a tenth of the maximum, rounded down, but at least 1: 15 gives 1.5 and costs 1,
// while 5 gives 0.5 and still costs 1.
TEST_F(SelfAbilities, DamageSelfCostsATenth) {
    Entity ability = AddAbility(DamageSelfAbilityData{});
    for (auto [maxHp, cost] : {std::pair(100, 10), std::pair(15, 1), std::pair(5, 1)}) {
        Match.Get<HpData>(Hero).MaxHp = maxHp;
        Use(ability);
        EXPECT_EQ(Match.Hits(Hero).back(), cost);
        EXPECT_TRUE(CoolsDown(ability));
    }
    // Without ActiveAbilityData a request has no effect, so the list of hits stays at three.
    All.Remove<ActiveAbilityData>(ability);
    Use(ability);
    EXPECT_THAT(Match.Hits(Hero), ElementsAre(10, 1, 1)) << "it is out of play";

    // What the ability does besides may end later. That costs nothing.
    Entity dash = AddAbility(DamageSelfAbilityData{}, JetpackDynamicData{},
                             JetpackSlideImmutableData{.SlideDuration = Step});
    // The slide lasts one step, so its end falls into the steps that follow. MaxHp is still 5 from
    // the loop, hence a single further hit of 1.
    Use(dash);
    Match.Step(3);
    EXPECT_THAT(Match.Hits(Hero), ElementsAre(10, 1, 1, 1));
}

// Healing and damage both work out from a base of 10 here: 0.25 * 10 = 2.5 is healed as 2, since
// halves go to the even number, and 2 * 10 = 20 is the damage of the explosion.
TEST_F(SelfAbilities, AForceWaveHealsAndExplodes) {
    Entity explosion = All.Create(ExplosionActivationData{}, ExplosionDynamicData{}, TeamData{});
    Entity ability = AddAbility(ForceWaveAbilityImmutableData{0.25f}, ExplosionEntityData{explosion},
                                ExplosionFromCharacterData{.BaseDamageMultiplier = 2, .Radius = 6});
    Use(ability);
    auto& healing = HpDataUtils::GetHealingBuffer(All, Match.Get<HpData>(Hero));
    ASSERT_EQ(healing.size(), 1u);
    EXPECT_EQ(healing[0].Data.Value, 2) << "of 2.5, the even one";
    // The explosion was created with an empty TeamData and empty parameters, so team, damage,
    // radius and position must all have been written by the ability before it set the trigger.
    EXPECT_EQ(All.Get<TeamData>(explosion).Team, Team::Team1);
    EXPECT_EQ(All.Get<ExplosionDynamicData>(explosion).Params.DamageValue.Value(), 20);
    EXPECT_EQ(All.Get<ExplosionDynamicData>(explosion).Params.Radius, 6);
    EXPECT_TRUE(All.Get<ExplosionActivationData>(explosion).Trigger);
    EXPECT_EQ(All.Get<ExplosionActivationData>(explosion).Position, Match.Position(Hero));
}

// Blink

struct Blink : SelfAbilities {
    // A blink of 0.1 s takes five steps of 0.02 s. The filter finds layer 1 only, which grounds
    // and walls belong to; anything on another layer neither carries nor stops him.
    Entity Ability = AddAbility(
        BlinkAbilityImmutableData{
            .BlinkTime = 0.1f, .BlinkDistance = 5.5f, .BlinkMaxHeight = 3, .LayersFilter = {0xFFFFFFFF, 1}},
        BlinkAbilityDynamicData{});
    // A reference into the component itself, so it shows the state after each step. One test adds
    // a tag to the ability and reads on through it, so it has to survive such changes of the
    // entity.
    BlinkAbilityDynamicData& State = All.Get<BlinkAbilityDynamicData>(Ability);

    /// Its top lies at this height.
    Entity AddGround(float fromX, float toX, float height = 0) {
        // The box is 1 high, so its centre lies half a unit below the wanted top. From -10 to 3 it
        // is 13 wide around x = -3.5.
        return Match.AddFixed({(fromX + toX) / 2, height - 0.5f, 0},
                              PhysicsCollider(BoxShape{.Size = {toX - fromX, 1, 20}}, {1, 0xFFFFFFFF}));
    }
    bool IsHidden() { return All.Has<InvisibleTag>(Hero); }
    CollisionFilter Filter() { return All.Get<PhysicsCollider>(Hero).Filter; }
};

TEST_F(Blink, CarriesTheHeroToTheGroundAheadUnseenAndUntouched) {
    AddGround(-10, 3);
    AddGround(3, 10, 2);
    Use(Ability);
    // Set after the blink has begun, so that the check for zero velocity at its end means
    // something.
    Match.Velocity(Hero) = {3, 3, 3};
    EXPECT_TRUE(CoolsDown(Ability));
    EXPECT_TRUE(IsHidden() && All.Has<ImmortalHeroTag>(Hero) && All.Has<NoPhysicalHeroTag>(Hero));
    EXPECT_EQ(Filter(), CollisionFilter::Zero());
    ExpectNear(State.TargetPosition, {5.5f, 3, 0}, 0.02f);
    ExpectNear(Match.Position(Hero), glm::mix(State.StartPosition, State.TargetPosition, 0.2f));
    // Use has already run one step: 0.02 / 0.1 = 0.2. Three more steps make 0.8 and leave the
    // blink active, and the fifth ends it.
    EXPECT_NEAR(State.Progress, 0.2f, 1e-5);
    Match.Step(3);
    EXPECT_TRUE(State.IsActive);
    Match.Step();
    EXPECT_FALSE(State.IsActive || IsHidden() || All.Has<ImmortalHeroTag>(Hero) ||
                 All.Has<NoPhysicalHeroTag>(Hero));
    EXPECT_EQ(Match.Position(Hero), State.TargetPosition);
    EXPECT_EQ(Match.Velocity(Hero), glm::vec3(0));
    EXPECT_EQ(Filter(), (CollisionFilter{4, 1}));
    EXPECT_FALSE(State.ThrowGemsProgress.has_value());
}

// A blink whose end lies over ground keeps its length, as 5.5 * 0.5 = 2.75 does on ground that
// ends at 3. Otherwise it is shortened, and the expected numbers lie whole units below the full
// distance: 5.5 - 3 = 2.5 ahead and 5.5 - 4 = 1.5 backwards.
TEST_F(Blink, ReachesAsFarAsThereIsGround) {
    Entity ground = AddGround(-2, 3);
    struct {
        const char* What;
        glm::vec2 Input;
        bool IsBorder;
        float Reach;
    } cases[] = {{"no ground farther away", {0, 1}, false, 2.5f},
                 {"half a stick", {0, 0.5f}, false, 2.75f},
                 {"back", {0, -1}, false, -1.5f},
                 {"only the border of the world", {0, 1}, true, 0}};
    for (const auto& [what, input, isBorder, reach] : cases) {
        Match.Position(Hero) = {0, 1, 0};
        Match.Step();
        // The tag is not taken off again, so this case has to stay the last one. Ground that is a
        // border doesn't count, and without any other he stays where he was.
        if (isBorder) All.Add<WorldBorderTag>(ground);
        Input() = input;
        Use(Ability);
        EXPECT_NEAR(State.TargetPosition.x, reach, 0.02f) << what;
        // With the step inside Use this makes six, one more than a blink needs, so the next case
        // starts with an idle ability.
        Match.Step(5);
        EXPECT_FALSE(State.IsActive) << what;
    }
}

// The near face of the wall is at 6 - 1.5 = 4.5. At x = 4.5 the capsule would still be in the
// wall, at 3.5 its front is at 4 and clear of it. The wall is 20 high, too much for a
// BlinkMaxHeight of 3.
TEST_F(Blink, StopsInFrontOfWalls) {
    AddGround(-10, 10);
    Match.AddFixed({6, 10, 0}, PhysicsCollider(BoxShape{.Size = {3, 20, 20}}, {1, 0xFFFFFFFF}));
    Use(Ability);
    ExpectNear(State.TargetPosition, {3.5f, 1, 0}, 0.02f);
}

// The border spans 3.75 to 4.25, and the ground at 5.5 behind it would do by itself. At 3.5 the
// front of the capsule would be at 4 and inside the border, so he stops at 2.5.
TEST_F(Blink, StaysInTheWorldWhenThereIsGroundBehindItsBorder) {
    AddGround(-10, 10);
    Entity border =
        Match.AddFixed({4, 1, 0}, PhysicsCollider(BoxShape{.Size = {0.5f, 3, 20}}, {1, 0xFFFFFFFF}));
    All.Add<WorldBorderTag>(border);
    Use(Ability);
    ExpectNear(State.TargetPosition, {2.5f, 1, 0}, 0.02f);
}

TEST_F(Blink, EndsWhenTheHeroFalls) {
    AddGround(-10, 10);
    Use(Ability);
    auto& body = All.Get<BodyStateData>(Hero);
    // State and capsule are changed by hand, as a fall would leave them. The blink must notice
    // this in the next step, long before its time is over.
    body.CurrentState = EBodyState::Ragdoll;
    body.IsCapsuleEnabled = false;
    Match.Step();
    EXPECT_FALSE(State.IsActive || IsHidden());
    // Unlike a blink that runs its course, this one must not give the old filter back.
    EXPECT_EQ(Filter(), CollisionFilter::Zero()) << "his ragdoll would be hit by his own body";
}

// A refused use changes nothing and starts no cooldown, and it says why in the log. Each Take
// returns only the lines since the one before, so both messages are checked alone.
TEST_F(Blink, RefusesWithoutATrace) {
    AddGround(-10, 10);
    All.Remove<ControlledHeroData>(Hero);
    Use(Ability);
    EXPECT_FALSE(State.IsActive || IsHidden() || CoolsDown(Ability));
    EXPECT_THAT(Log.Take(), ElementsAre(testing::HasSubstr("has no ControlledHeroData present!")));
    All.Add<ControlledHeroData>(Hero);
    Use(Ability);
    glm::vec3 target = State.TargetPosition;
    Use(Ability);
    EXPECT_THAT(Log.Take(), ElementsAre("Blink ability is active yet!"));
    EXPECT_EQ(State.TargetPosition, target);
    // Two steps have passed, one in each Use: 0.1 - 2 * 0.02 = 0.06. The second request was
    // refused, but the running blink still got its step.
    EXPECT_NEAR(State.RemainBlinkTime, 0.06f, 1e-5) << "it goes on";
}

// The same missing ControlledHeroData as in the refusal above, but with no health left it is an
// expected state: the request is dropped without a message.
TEST_F(Blink, IsDroppedWhenTheHeroHasJustDied) {
    All.Get<HpData>(Hero).Hp = 0;
    All.Remove<ControlledHeroData>(Hero);
    Use(Ability);
    EXPECT_FALSE(State.IsActive || CoolsDown(Ability));
    EXPECT_THAT(Log.Take(), ElementsAre());
}

TEST_F(Blink, ABarrierTakesGemsOnTheWay) {
    AddGround(-10, 10);
    All.Create(GemGrabModeStaticData{.GroundCastRadius = 0.1f, .GemBarrierFilter = {0xFFFFFFFF, 2}});
    // A trigger on layer 2. The filter of the blink doesn't see it and lets him through, while
    // GemBarrierFilter looks for just this layer.
    Match.AddFixed({2.25f, 1, 0}, PhysicsCollider(BoxShape{.Size = {0.5f, 4, 4}}, {2, 0xFFFFFFFF},
                                                  {.Response = CollisionResponse::RaiseTriggerEvents}));
    Use(Ability);
    ASSERT_TRUE(State.ThrowGemsProgress.has_value());
    // The near face lies at 2.25 - 0.25 = 2 of 5.5 units, a progress of about 0.36. The tolerance
    // amounts to 0.11 units, a little more than the cast radius of 0.1.
    EXPECT_NEAR(*State.ThrowGemsProgress, 2 / 5.5f, 0.02f);
}

// Invisibility

struct Invisible : Blink {
    Entity Cloak = AddAbility(InvisibleAbilityImmutableData{true}, InvisibleAbilityDynamicData{});
    int& Hp = Match.Get<HpData>(Hero).Hp;
};

TEST_F(Invisible, IsSwitchedOnAndOff) {
    Use(Cloak);
    EXPECT_TRUE(IsHidden() && All.Has<AbilityActivatedTag>(Cloak));
    // The cooldown begins when the cloak is taken off, not when it is put on.
    EXPECT_FALSE(CoolsDown(Cloak));
    Match.Step(3);
    Use(Cloak);
    EXPECT_FALSE(IsHidden() || All.Has<AbilityActivatedTag>(Cloak));
    EXPECT_TRUE(CoolsDown(Cloak));
}

TEST_F(Invisible, EndsWhenTheHeroIsHurt) {
    Hp = 50;
    Use(Cloak);
    // The drop from 50 to 40 right after the use goes unnoticed, because health is first
    // remembered in the step after it. From then on every step compares with the one before: 60 is
    // a gain and the second 60 no change.
    for (int hp : {40, 60, 60}) {
        Hp = hp;
        Match.Step();
        EXPECT_TRUE(IsHidden()) << hp;
    }
    // Still more than the 40 seen earlier, but less than the last 60, and that is what counts.
    Hp = 59;
    Match.Step();
    EXPECT_FALSE(IsHidden());
    EXPECT_TRUE(CoolsDown(Cloak));

    All.Get<InvisibleAbilityImmutableData>(Cloak).DeactivateByTakingDamage = false;
    Use(Cloak);
    // Lets the cloak remember the present health first. Without this step the drop to 10 would go
    // unnoticed anyway and the check would prove nothing.
    Match.Step();
    Hp = 10;
    Match.Step();
    EXPECT_TRUE(IsHidden());
    // Being incapacitated ends the cloak even when damage is set not to.
    All.Add<IncapacitatedTag>(Hero);
    Match.Step();
    EXPECT_FALSE(IsHidden());
}

TEST_F(Invisible, EndsWithTheUseOfAnotherAbility) {
    Entity wound = AddAbility(DamageSelfAbilityData{});
    All.Add<KeepInvisibilityOnActivationTag>(wound);
    Use(Cloak);
    Use(wound);
    Match.Step();
    EXPECT_TRUE(IsHidden()) << "that one is quiet";
    All.Remove<KeepInvisibilityOnActivationTag>(wound);
    // A request that no player made, written by hand instead of through Use. It must not end the
    // cloak, although the quiet tag is gone.
    All.Add(wound, AbilityUseRequest{.IsManual = false});
    Match.Step(2);
    EXPECT_TRUE(IsHidden()) << "nobody used it";
    Use(wound);
    // The use is noticed in one step and the cloak ends in the next, so he is still hidden here.
    // The request that passes between the two must be gone afterwards.
    EXPECT_TRUE(IsHidden());
    Match.Step();
    EXPECT_FALSE(IsHidden());
    EXPECT_FALSE(All.Has<DeactivateInvisibleAbilityRequest>(Cloak));
}

// Both abilities share one InvisibleTag, so whichever ends first must leave it to the other. At
// first the blink ends the cloak and hides him until its own fifth step, 1 + 1 + 3; with the quiet
// tag the cloak outlives the blink.
TEST_F(Invisible, LastsAsLongAsAnyAbilityHidesTheHero) {
    AddGround(-10, 10);
    Use(Cloak);
    Use(Ability);
    Match.Step();
    EXPECT_FALSE(All.Has<AbilityActivatedTag>(Cloak));
    EXPECT_TRUE(IsHidden()) << "he still blinks";
    Match.Step(3);
    EXPECT_FALSE(IsHidden());

    All.Add<KeepInvisibilityOnActivationTag>(Ability);
    Use(Cloak);
    Use(Ability);
    Match.Step(6);
    EXPECT_FALSE(State.IsActive);
    EXPECT_TRUE(IsHidden()) << "the cloak goes on";
}

// Jetpacks

TEST_F(SelfAbilities, AJetpackPushesUpAndWhereThePlayerSteers) {
    // JumpForce gives 50 * 0.02 = 1 per step, times JumpDirection: 2 upwards and 1 along the
    // steering. The 9 is there to show that the sideways part of the direction is not used.
    Entity explosion = All.Create(ExplosionActivationData{}, ExplosionDynamicData{}, TeamData{});
    Entity ability = AddAbility(JetpackFlyImmutableData{.JumpDirection = {9, 2, 1},
                                                        .JumpForce = 50,
                                                        .JumpTime = 2.5f * Step,
                                                        .JumpCurve = SampledAnimationCurve::One,
                                                        .ControlsLossDuration = 0.5f},
                                JetpackDynamicData{}, ExplosionEntityData{explosion},
                                ExplosionFromCharacterData{.BaseDamageMultiplier = 1});
    Match.Step();
    Match.Velocity(Hero) = {1, -5, 0};
    Input() = {0, 0.5f};
    Use(ability);
    // The fall of -5 is wiped out before the push, so y is 2. Half a stick gives half the
    // horizontal push: 1 + 0.5 = 1.5.
    ExpectNear(Match.Velocity(Hero), {1.5f, 2, 0});
    EXPECT_EQ(Ungrounded(), 1);
    EXPECT_EQ(All.Get<MovementBlockData>(Hero).Timer, 0.5f);
    EXPECT_TRUE(All.Get<ExplosionActivationData>(explosion).Trigger);
    EXPECT_TRUE(All.Has<AbilityActivatedTag>(ability) && CoolsDown(ability));
    Input() = {-1, 0};
    Match.Step();
    // The direction follows the stick in every step: full left adds 1 along z and nothing along x.
    ExpectNear(Match.Velocity(Hero), {1.5f, 4, 1});

    // Asked again on the way, it begins anew, but ends once.
    All.Get<JetpackFlyImmutableData>(ability).HorizontalForceDependsOnMovementVelocity = false;
    Input() = {0, 0};
    Use(ability);
    // Without the dependence on movement an idle stick still gives the full push forward. The rise
    // is kept on a restart, 4 + 2 = 6; only a fall is wiped out.
    ExpectNear(Match.Velocity(Hero), {2.5f, 6, 1});
    Match.Step(2);
    // A JumpTime of 2.5 steps gives three pushes, counted anew from the second use: one in Use and
    // two here.
    ExpectNear(Match.Velocity(Hero), {4.5f, 10, 1});
    // Two uses, but the counter was raised only once; otherwise a single end could not bring it
    // back to 0.
    EXPECT_EQ(Ungrounded(), 1);
    All.Remove<ActiveAbilityData>(ability);
    Match.Step();
    ExpectNear(Match.Velocity(Hero), {4.5f, 10, 1});
    EXPECT_EQ(Ungrounded(), 0) << "he comes down, though the ability has left play";
    EXPECT_FALSE(All.Has<AbilityActivatedTag>(ability));
    EXPECT_EQ(All.Get<AbilityUseRequest>(ability).Phase, EAbilityUsagePhase::End);
    Match.Step(2);
    ExpectNear(Match.Velocity(Hero), {4.5f, 10, 1});
}

TEST_F(SelfAbilities, ASlideKeepsItsDirection) {
    // A duration of 1.5 steps gives two pushes of 50 * 0.02 = 1 each, together 2. The slide ends
    // in the step of its last push.
    Entity ability = AddAbility(JetpackSlideImmutableData{.SlideForce = 50,
                                                          .SlideDuration = 1.5f * Step,
                                                          .SlideCurve = SampledAnimationCurve::One},
                                JetpackDynamicData{});
    Match.Step();
    for (auto [input, push] :
         {std::pair(glm::vec2(0), glm::vec3(2, 0, 0)), std::pair(glm::vec2(0.5f, 0), glm::vec3(0, 0, -1))}) {
        Match.Velocity(Hero) = {};
        Input() = input;
        Use(ability);
        EXPECT_EQ(Ungrounded(), 1);
        // Steering after the start must not matter: the direction and strength taken at the use
        // hold for the second push too. An idle stick means full strength ahead, half a stick half
        // of it.
        Input() = {1, 1};
        Match.Step();
        ExpectNear(Match.Velocity(Hero), push);
        EXPECT_EQ(Ungrounded(), 0);
        EXPECT_EQ(All.Get<AbilityUseRequest>(ability).Phase, EAbilityUsagePhase::End);
        Match.Step(2);
        ExpectNear(Match.Velocity(Hero), push);
        EXPECT_FALSE(All.Has<AbilityActivatedTag>(ability));
    }
    // One without a duration pushes once.
    All.Get<JetpackSlideImmutableData>(ability).SlideDuration = 0;
    // The stick is still at {1, 1} from the loop. Its length is not cut to 1, so the single push
    // has the length of the square root of 2. The slide begins and ends within Use.
    Match.Velocity(Hero) = {};
    Use(ability);
    EXPECT_EQ(Ungrounded(), 0);
    EXPECT_NEAR(glm::length(Match.Velocity(Hero)), glm::sqrt(2.0f), 0.001f);
    EXPECT_FALSE(All.Has<AbilityActivatedTag>(ability));
}

// Gravity lift

struct GravityLift : SelfAbilities {
    Entity Lift = AddLift();
    Entity Ability = AddAbility(GravityLiftAbilityImmutableData{{.MaxHeight = 5,
                                                                 .AerialDragXZ = 20,
                                                                 .LevitationForce = 2500,
                                                                 .LevitationVelocityLimit = 6,
                                                                 .LevitationForceHeightDependency = Half(),
                                                                 .LevitationVelocityLimitToHeightDependency =
                                                                     SampledAnimationCurve::One},
                                                                {0xFFFFFFFF, 1},
                                                                0.1f,
                                                                0.2f},
                                MissileLaunchImmutableData{}, ConsumableEntitiesData{});

    GravityLift() {
        // Two units ahead of the hero, so one at x = -3 gets his lift at x = -1.
        All.Get<MissileLaunchImmutableData>(Ability).LaunchParams.Add({.Offset = {0, 0, 2}});
        All.Get<ConsumableEntitiesData>(Ability).Entities.Add(Lift);
        All.Add(Lift, MasterEntityData{Ability});
        Match.AddFixed({0, -0.5f, 0}, PhysicsCollider(BoxShape{.Size = {50, 1, 50}}, {1, 1}));
        Match.Step();
    }
    /// Far away, and out of play.
    Entity AddLift() {
        // A trigger of radius 3: bodies pass through it, and those inside are the ones the lift
        // acts on.
        Entity lift =
            Match.AddFixed({20, 30, 0}, PhysicsCollider(SphereShape{.Radius = 3}, {},
                                                        {.Response = CollisionResponse::RaiseTriggerEvents}));
        All.Add(lift, GravityLiftConsumableTag{});
        All.Add(lift, ConsumableDynamicData{});
        All.Add(lift, Buffer<ConsumableStateTrigger>());
        All.Add(lift, OwnerCharacterImmutableData{Hero});
        All.Add(lift, TeleportationTag{});
        All.Add(lift, EnabledStateTag{});
        All.SetEnabled<EnabledStateTag>(lift, false);
        All.SetDisabled(lift, true);
        return lift;
    }
    /// 1 at the ground, 0 at the top.
    static SampledAnimationCurve Half() {
        // Both slopes are -1, which makes the curve a straight line, so at half of MaxHeight it
        // gives 0.5.
        return SampledAnimationCurve(Curve{{{0, 1, -1, -1}, {1, 0, -1, -1}}});
    }
    std::vector<EConsumableTrigger> Triggers() {
        std::vector<EConsumableTrigger> triggers;
        for (auto [value] : All.Get<Buffer<ConsumableStateTrigger>>(Lift))
            triggers.push_back(value);
        return triggers;
    }
};

TEST_F(GravityLift, StandsOnTheGroundBelowItsOwnerForItsTime) {
    Match.Position(Hero) = {-3, 4, 1};
    Use(Ability);
    ExpectNear(Match.Position(Lift), {-1, 0, 1}, 0.02f);
    EXPECT_FALSE(All.IsDisabled(Lift));
    Entity body = Match.AddBody({-1, 2.5f, 1}, AffectionData{});
    Match.Velocity(body) = {3, 0, 0};
    // Unfolding takes 0.1 s, which is five steps with the one in Use, so nothing moves yet. The
    // field then works for 0.2 s, and the steps below go beyond both times.
    Match.Step(4);
    EXPECT_EQ(Match.Velocity(body).y, 0) << "it isn't unfolded yet";
    Match.Step(2);
    EXPECT_GT(Match.Velocity(body).y, 0);
    Match.Step(12);
    EXPECT_TRUE(All.IsDisabled(Lift));
    EXPECT_THAT(Triggers(), ElementsAre(EConsumableTrigger::Activate, EConsumableTrigger::Destroy));
    EXPECT_EQ(All.Get<ConsumableDynamicData>(Lift).CurrentState, EConsumableState::None);

    // The ground ends at x = 25. The use is spent all the same: the cooldown starts though no lift
    // appears.
    Match.Position(Hero) = {40, 4, 0};
    Use(Ability);
    EXPECT_TRUE(All.IsDisabled(Lift)) << "there is no ground";
    EXPECT_TRUE(CoolsDown(Ability));
}

TEST_F(GravityLift, CarriesUpWhateverMayBeCarried) {
    Use(Ability);
    // The lift stands only 2 units ahead of him and reaches 3, so he has to leave its field.
    Match.Position(Hero) = {-20, 1, 0};
    Match.Step(7);
    glm::vec3 place = Match.Position(Lift);
    auto push = [&]<class... Ts>(float height, glm::vec3 velocity, Ts... tags) {
        Entity body = Match.AddBody(place + glm::vec3(0, height, 0), AffectionData{}, tags...);
        Match.Velocity(body) = velocity;
        // Keeps the lift in play for all the pushes; its own 0.2 s would run out among them.
        All.Get<ActiveTimerData>(Lift).Timer = 10;
        Match.Step();
        glm::vec3 result = Match.Velocity(body);
        // A body that may be carried is credited to the owner of the lift; one with an excluding
        // tag must keep an empty Affector.
        EXPECT_EQ(All.Get<AffectionData>(body).Affector, sizeof...(Ts) == 0 ? Hero : Entity());
        All.Destroy(body);
        return result;
    };
    // Drag takes 20 * 0.02 = 0.4 off the horizontal speed. The force at half height gives 2500 *
    // 0.5 * 0.02 = 25, and the expected 0.5 fits a mass of 50.
    ExpectNear(push(2.5f, {3, 0, 0}), {2.6f, 0.5f, 0}, 0.01f);
    // Drag of 0.4 on a speed of 0.3 stops the body and doesn't turn it round.
    ExpectNear(push(2.5f, {0.3f, 0, 0}), {0, 0.5f, 0}, 0.01f);
    // At the limit of 6 neither the force nor the drag is applied.
    ExpectNear(push(2.5f, {3, 6, 0}), {3, 6, 0});
    ExpectNear(push(2.5f, {3, 0, 0}, GravityLiftIgnoreTag{}), {3, 0, 0});
    ExpectNear(push(2.5f, {3, 0, 0}, ControlledByTelekinesisTag{}), {3, 0, 0});
    EXPECT_THAT(Log.Take(), IsEmpty());

    // These parameters come onto the lift with the use, so they can only be changed after it. A
    // height relative to 0 has no meaning: the step logs an error and leaves the velocity alone.
    All.Get<GravityLiftParametersData>(Lift).MaxHeight = 0;
    ExpectNear(push(2.5f, {3, 0, 0}), {3, 0, 0});
    EXPECT_THAT(Log.Take(), ElementsAre("Gravity lift logic error: max height 0 is invalid!"));
}
