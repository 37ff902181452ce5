// Abilities that move loose bodies by force, each in a world with real physics.
#include "simulation/basics/controls.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/combat/aim_data.h"
#include "simulation/combat/soaring.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/hazards/explosions.h"
#include "simulation/movement/kinetic_attractor.h"
#include "simulation/movement/kinetic_pull.h"
#include "simulation/movement/kinetic_saturation.h"
#include "simulation/physics/impact_reaction.h"
#include "simulation/shared/consumable_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "tests/simulation/fixtures/ability_user.h"
#include "tests/simulation/fixtures/baked.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The shared world for pull, attractor and saturation. The base is built first, so its Match and
// All are ready when Hero is added.
struct KineticAbilities : AbilityUser {
    Entity Hero = AddHero(SoaringDynamicData{});

    KineticAbilities()
        : AbilityUser({"KineticPullAbilitySystem", "KineticAttractorSystem", "KineticAttractorAbilitySystem",
                       "KineticAttractorUseTargetSelectionSystem", "KineticSaturationSelectionSystem",
                       "KineticSaturationObjectSelectionSystem", "KineticSaturationApplySystem",
                       "KineticSaturationConsumableSystem", "TargetSelectionSystem",
                       "AbilityUsageCleanupSystem", "DetectionTriggerSystem", "DetectionTriggerCleanupSystem",
                       "PairedTransformSystem"}) {}
    // Any line logged and not taken during a test makes it fail here. Log belongs to the base, so
    // it still exists at this point.
    ~KineticAbilities() override { EXPECT_THAT(Log.Take(), IsEmpty()); }

    Entity AddCrate(glm::vec3 position) {
        Entity crate = Match.AddBody(position, AffectionData{});
        // Crates get category 2 and collide with everything. The detector of the saturation tests
        // looks only for category 4, so a crate cannot set it off.
        All.Get<PhysicsCollider>(crate).Filter = {2, 0xFFFFFFFF};
        return crate;
    }
    template<class... Ts>
    Entity AddAbility(Ts... components) {
        // Targets are sorted by distance, which is why the tests expect the nearest crate to be
        // aimed at unless something rules it out.
        AimConeData cone{.AimParameters = {.Height = 20, .HorizontalAngle = 60, .VerticalAngle = 60},
                         .TargetingRules = {EEntityRelations::TeamEnemy},
                         .TargetsSortingMethod = SortingMethod::SortByDistance};
        // The base has a function of the same name, which this one hides, so the call has to name
        // the base.
        return AbilityUser::AddAbility(Hero, cone, Buffer<TargetWithDistance>{},
                                       Buffer<AbilityUsageTrigger>{}, components...);
    }
    // Gives a null entity, which tests as false, while nothing is aimed at.
    Entity Aim(Entity ability) { return All.Get<KineticSaturationDynamicData>(ability).TargetEntity; }
};

} // namespace

// Pull

struct KineticPull : KineticAbilities {
    Entity Crate = AddCrate({6, 1, 0});
    Entity Explosion = All.Create(ExplosionActivationData{}, ExplosionDynamicData{}, TeamData{});
    Entity Ability = AddAbility(KineticPullImmutableData{.PullDuration = 1,
                                                         .MinimumDuration = 0.1f,
                                                         .ControlsForce = 500,
                                                         .PullForce = 500,
                                                         .MaxPullVelocity = 10,
                                                         .TrowAngle = 30 * Math::DegreesToRadians,
                                                         .ForceCurve = SampledAnimationCurve::One},
                                KineticPullDynamicData{}, KineticSaturationDynamicData{},
                                ExplosionEntityData{Explosion}, ExplosionFromCharacterData{.Radius = 3});
    // A reference, not a copy: the tests see the state change with each step, and one of them
    // shortens the pull by writing to it.
    KineticPullDynamicData& State = All.Get<KineticPullDynamicData>(Ability);

    // The systems need some steps to find the crate; a use before that would have no target.
    KineticPull() { Match.Step(3); }
    // This is a counter, not a flag, so a pull has to take back exactly what it added; otherwise
    // the hero would stay ungrounded after it.
    int Ungrounded() { return All.Get<SoaringDynamicData>(Hero).ForceUngroundedCounter; }
    // The state and the counter must be back at rest in the step that ends the pull, while the
    // activation tag is checked one step later. The call therefore moves the world on by a step.
    void ExpectEnd() {
        EXPECT_FALSE(State.IsActive);
        EXPECT_EQ(Ungrounded(), 0);
        Match.Step();
        EXPECT_FALSE(All.Has<AbilityActivatedTag>(Ability));
    }
};

TEST_F(KineticPull, CarriesTheHeroToAnObjectThatHeThrowsAway) {
    EXPECT_EQ(Aim(Ability), Crate);
    Use(Ability);
    EXPECT_TRUE(CoolsDown(Ability) && All.Has<AbilityActivatedTag>(Ability));
    EXPECT_EQ(Ungrounded(), 1);
    // The crate lies along x, and the speed is held at MaxPullVelocity, 10.
    ExpectNear(Match.Velocity(Hero), {10, 0, 0});
    Match.Step(21);
    EXPECT_TRUE(State.IsActive);
    EXPECT_EQ(Match.Velocity(Crate), glm::vec3(0));
    Match.Step(3);
    // A speed of 20 at the TrowAngle of 30 degrees: 20 * cos 30 is 17.32 along the pull and 20 *
    // sin 30 is 10 upwards.
    ExpectNear(Match.Velocity(Crate), {17.32f, 10, 0});
    EXPECT_GT(glm::length(All.Get<PhysicsVelocity>(Crate).Angular), 0.1f);
    EXPECT_EQ(All.Get<AffectionData>(Crate).Affector, Hero);
    EXPECT_TRUE(All.Get<ExplosionActivationData>(Explosion).Trigger);
    // The explosion was made with an empty TeamData, so the team must have been filled in by the
    // throw.
    EXPECT_EQ(All.Get<TeamData>(Explosion).Team, Team::Team1);
    ExpectEnd();
}

TEST_F(KineticPull, ThrowsAnObjectThatTakesHalfWithHalfTheSpeedAndHalfTheSpin) {
    PhysicsVelocity whole, half;
    // The first round throws a plain crate. The multiplier is added at the end of that round, so
    // only the second throw is affected by it.
    for (PhysicsVelocity* thrown : {&whole, &half}) {
        // Position, rotation, velocity and cooldown all go back to the start; otherwise the two
        // throws would differ by more than the multiplier.
        Match.Position(Hero) = {0, 1, 0};
        Match.Position(Crate) = {6, 1, 0};
        All.Get<LocalTransform>(Crate).Rotation = Math::Identity;
        All.Get<PhysicsVelocity>(Hero) = All.Get<PhysicsVelocity>(Crate) = {};
        All.Get<AbilityCooldownData>(Ability).IsActive = false;
        Match.Step(3);
        Use(Ability);
        // The limit of 50 keeps a pull that never ends from hanging the test. The velocity is read
        // right after the last step, before anything else can change it.
        for (int i = 0; i < 50 && State.IsActive; i++)
            Match.Step();
        *thrown = All.Get<PhysicsVelocity>(Crate);
        All.Add(Crate, Buffer<ImpactReactionMaterialData>{{.LinearForceMultiplier = 0.5f}});
    }
    ExpectNear(half.Linear, whole.Linear / 2.0f, 0.1f);
    // With hardly any spin, half and whole would agree within the tolerance of 0.1 and the next
    // check would prove nothing.
    ASSERT_GT(glm::length(whole.Angular), 1);
    ExpectNear(half.Angular, whole.Angular / 2.0f, 0.1f);
}

TEST_F(KineticPull, IsSteeredOnlySideways) {
    Use(Ability);
    // Pulling back, (0, -1), changes nothing. With (1, 1) only the sideways half counts:
    // ControlsForce equals PullForce, so the hero flies at 45 degrees, and a speed of 10 splits
    // into 7.07 and 7.07. Right is towards negative z here.
    for (auto [input, velocity] : {std::pair(glm::vec2(0, -1), glm::vec3(10, 0, 0)),
                                   std::pair(glm::vec2(1, 1), glm::vec3(7.07f, 0, -7.07f))}) {
        All.Get<ControlledHeroData>(Hero).InputData.Movement = input;
        // Starting from rest, each input shows its own effect without what the previous one left.
        Match.Velocity(Hero) = {};
        Match.Step();
        ExpectNear(Match.Velocity(Hero), velocity, 0.2f);
    }
}

TEST_F(KineticPull, EndsWithoutAThrowWhenTheHeroCannotGetThere) {
    // Each case names what stops the pull, does it, and says how many steps the pull may still
    // take to end. The case that destroys the crate has to stay last, since the others need it.
    struct {
        const char* What;
        std::function<void()> Prevent;
        int Steps;
    } cases[] = {
        {"he fell", [&] { All.Get<BodyStateData>(Hero).CurrentState = EBodyState::Ragdoll; }, 1},
        {"he died", [&] { Match.Get<HpData>(Hero).Hp = 0; }, 1},
        {"he is held back",
         [&] {
             // With an inverse mass of zero no force can move him. His velocity is cleared as
             // well, because he would otherwise keep the speed he already has.
             All.Get<PhysicsMass>(Hero).InverseMass = 0;
             Match.Velocity(Hero) = {};
         },
         7},
        {"he has no time", [&] { State.TimeRemain = 0.05f; }, 3},
        {"it is gone", [&] { All.Destroy(Crate); }, 1},
    };
    for (const auto& [what, prevent, steps] : cases) {
        SCOPED_TRACE(what);
        Match.Position(Hero) = {0, 1, 0};
        Match.Velocity(Hero) = {};
        // The use in the previous case started the cooldown, which would block this one.
        All.Get<AbilityCooldownData>(Ability).IsActive = false;
        Match.Step(3);
        Use(Ability);
        // The second use comes while the pull is running and must not raise the counter again.
        Use(Ability);
        ASSERT_TRUE(State.IsActive);
        EXPECT_EQ(Ungrounded(), 1) << "though it was used twice";
        prevent();
        Match.Step(steps);
        ExpectEnd();
        // What the cases change on the hero is put back after each of them, whichever it was, so
        // that none affects the next.
        All.Get<BodyStateData>(Hero).CurrentState = EBodyState::Default;
        Match.Get<HpData>(Hero).Hp = 100;
        All.Get<PhysicsMass>(Hero).InverseMass = 1;
        // After the last case the crate no longer exists, so its velocity may be read only when it
        // does.
        EXPECT_TRUE(!All.Exists(Crate) || Match.Velocity(Crate) == glm::vec3(0));
    }
    EXPECT_FALSE(All.Get<ExplosionActivationData>(Explosion).Trigger);

    All.Get<AbilityCooldownData>(Ability).IsActive = false;
    Match.Step(3);
    Use(Ability);
    // A use without a target is refused and costs no cooldown.
    EXPECT_FALSE(State.IsActive || CoolsDown(Ability)) << "there is nothing to be pulled to";
}

// Attractor

TEST_F(KineticAbilities, AnAttractorLinesBodiesUpFromLeftToRight) {
    Entity ability = AddAbility(
        KineticAttractorAbilityImmutableData{
            .Distance = 4, .Time = 1, .StopDistance = 0.5f, .DistanceDampeningFactor = 0.5f, .Maxtargets = 2},
        KineticAttractorAbilityDynamicData{});
    auto& state = All.Get<KineticAttractorAbilityDynamicData>(ability);
    auto targets = [&] { return std::vector(state.Targets.begin(), state.Targets.end()); };
    // From the hero the distances are about 6.3 for right, 7.3 for left and 5 for middle. The two
    // nearest would be middle and right; the list instead starts from the left and is cut off at
    // Maxtargets, 2.
    Entity right = AddCrate({6, 1, -2}), left = AddCrate({7, 1, 2}), middle = AddCrate({5, 1, 0});
    Match.Step(3);
    EXPECT_FALSE(state.HasHero);
    Use(ability);
    EXPECT_TRUE(CoolsDown(ability));
    EXPECT_THAT(targets(), ElementsAre(left, middle)) << "not the nearest";
    EXPECT_EQ(All.Get<KineticAttractorData>(left).TimeLeft, 1);

    // One arrives and one is taken away; each leaves the list.
    for (int i = 0; i < 50 && All.Has<KineticAttractorData>(left); i++)
        Match.Step();
    // The two places lie at Distance 4, on either side of the middle line. The tolerance equals
    // StopDistance, 0.5, so a body may halt that far from its place.
    ExpectNear(Match.Position(left), {4, 1, 0.667f}, 0.5f);
    EXPECT_EQ(Match.Velocity(left), glm::vec3(0));
    EXPECT_EQ(All.Get<AffectionData>(left).Affector, Hero);
    Match.Step(50);
    ExpectNear(Match.Position(middle), {4, 1, -0.667f}, 0.5f);
    EXPECT_THAT(targets(), IsEmpty());
    // The third crate was over the limit and has not been moved.
    ExpectNear(Match.Position(right), {6, 1, -2});

    // Out of reach.
    All.Get<AbilityCooldownData>(ability).IsActive = false;
    Entity enemy = Match.AddHero({8, 1, 3}, Team::Team2);
    Match.Step(2);
    // It was false with only crates in view, and it turns true before the ability is used.
    EXPECT_TRUE(state.HasHero);
    Use(ability);
    EXPECT_THAT(targets(), ElementsAre(enemy, left));
    // Beyond the cone's height of 20, the enemy loses both his place in the list and his attractor
    // data, while the crate stays a target.
    Match.Position(enemy) = {30, 1, 0};
    Match.Step(2);
    EXPECT_THAT(targets(), ElementsAre(left));
    EXPECT_FALSE(All.Has<KineticAttractorData>(enemy));
}

// Enemy himself is ignored by the aim, so he is found through Body, a ragdoll part whose master he
// is. The target list names Enemy either way, but the attractor data goes on Body when he is dead
// and on Enemy when he lives.
struct KineticAttractor : KineticAbilities {
    Entity Enemy = Match.AddHero({7, 1, 3}, Team::Team2, AimIgnoreTag{}), Body = AddCrate({7, 1, 0});

    /// The enemy lies dead.
    KineticAttractor() {
        All.Add(Body, RagdollPartData{Body, {}});
        All.Add(Body, MasterEntityData{Enemy});
        All.Add(Body, HpData{});
        // The list refers to Body itself, so it can only be filled once that entity exists.
        RagdollChildEntityData parts;
        parts.push_back({.Entity = Body});
        All.Add(Body, std::move(parts));
        All.Add<EnabledStateTag>(Body);
    }
    Entity AddAttractor() {
        return AddAbility(KineticAttractorAbilityImmutableData{.Distance = 4, .Time = 1},
                          KineticAttractorAbilityDynamicData{});
    }
    std::vector<Entity> Targets(Entity ability) {
        auto& targets = All.Get<KineticAttractorAbilityDynamicData>(ability).Targets;
        return {targets.begin(), targets.end()};
    }
};

TEST_F(KineticAttractor, LetsGoOfABodyWhoseHeroReturns) {
    Entity ability = AddAttractor();
    Match.Step(3);
    Use(ability);
    EXPECT_THAT(Targets(ability), ElementsAre(Enemy));
    Match.Step(2);
    // Switching the body off stands for the hero's return; the target must then leave the list.
    QuarvelSystemBase::SetEntityEnabled(All, Body, false);
    Match.Step(60);
    EXPECT_THAT(Targets(ability), IsEmpty());
}

TEST_F(KineticAttractor, LetsGoOfABodyThatAnotherDraws) {
    All.Get<HpData>(Body).Hp = 1;
    // He cannot be moved and so never arrives, which keeps the first attractor's data on him until
    // the end of the test.
    All.Get<PhysicsMass>(Enemy).InverseMass = 0;
    Entity first = AddAttractor(), second = AddAttractor();
    Match.Step(3);
    Use(first);
    EXPECT_THAT(Targets(first), ElementsAre(Enemy));
    // He dies between the two uses: the first draws Enemy, the second draws Body. Both mean the
    // same target, so the second use must take him off the first list.
    All.Get<HpData>(Body).Hp = 0;
    Use(second);
    EXPECT_THAT(Targets(first), IsEmpty());
    EXPECT_THAT(Targets(second), ElementsAre(Enemy));
    for (int i = 0; i < 40 && All.Has<KineticAttractorData>(Body); i++)
        Match.Step();
    // This has to hold for the next check to mean anything: the second list must empty when Body
    // is done, even though Enemy still carries data from the first.
    ASSERT_TRUE(All.Has<KineticAttractorData>(Enemy)) << "by the first, as he lived then";
    EXPECT_THAT(Targets(second), IsEmpty());
}

// Saturation

struct KineticSaturation : KineticAbilities {
    Entity Crate = AddCrate({5, 1, 0}), Other = AddCrate({8, 1, 4});
    // He waits far outside ThrowRadius, 3, until a test brings him near.
    Entity Enemy = Match.AddHero({5, 1, -20}, Team::Team2);
    Entity Ability = AddAbility(KineticSaturationAbilityData{.SaturationActivationTime = 0.1f,
                                                             .SaturationDuration = 2,
                                                             .JumpDelay = 0.1f,
                                                             .JumpVelocity = 4.9f,
                                                             .MaxVelocityForJump = 3,
                                                             .ThrowVelocity = 15,
                                                             .MaxThrowDelay = 0.2f,
                                                             .ThrowRadius = 3},
                                KineticSaturationDynamicData{}, ConsumableEntitiesData{});
    // It notices only category 4 and enemies of Team1. Its place comes from Charge, to which the
    // constructor pairs it.
    Entity Detector = All.Create(LocalTransform{}, LocalToWorld{}, SceneTag{Match.Scene},
                                 TeamData{Team::Team1}, TargetingRulesData{EEntityRelations::TeamEnemy},
                                 DetectionTriggerData{}, Buffer<DetectionTriggerStimulus>{},
                                 PhysicsCollider(SphereShape{.Radius = 1}, {1, 4},
                                                 {.Response = CollisionResponse::RaiseTriggerEvents}));
    // The only charge of the ability. It knows its ability, hero and detector, and the ability
    // finds it through the list filled in the constructor.
    Entity Charge =
        All.Create(LocalTransform{}, LocalToWorld{}, KineticSaturationConsumableData{},
                   ConsumableDynamicData{}, Buffer<ConsumableStateTrigger>{}, MasterEntityData{Ability},
                   OwnerCharacterImmutableData{Hero}, DetectorEntityData{Detector}, TeleportationTag{});

    KineticSaturation() {
        All.Get<PhysicsCollider>(Enemy).Filter = {4, 0xFFFFFFFF};
        All.Get<ConsumableEntitiesData>(Ability).Entities.Add(Charge);
        All.Add(Detector, TransformAlwaysPairingData{Charge});
        // Added and then switched off: the component has to be present before it can be enabled or
        // disabled.
        All.Add<DetectionTriggerActivationRequest>(Detector);
        All.SetEnabled<DetectionTriggerActivationRequest>(Detector, false);
        // Both start out put away, as they are again once a charge has ended.
        for (Entity entity : {Detector, Charge}) {
            All.Add<EnabledStateTag>(entity);
            All.SetEnabled<EnabledStateTag>(entity, false);
            All.SetDisabled(entity, true);
        }
        Match.Step(3);
    }
    // The tag marks a charged crate and also keeps the aim from choosing it again.
    bool IsCharged(Entity crate) { return All.Has<KineticSaturationIgnoreTag>(crate); }
};

TEST_F(KineticSaturation, AChargedObjectHopsAndFliesAtWhoeverComesNear) {
    EXPECT_EQ(Aim(Ability), Crate);
    Use(Ability);
    EXPECT_TRUE(CoolsDown(Ability) && IsCharged(Crate));
    ExpectNear(Match.Position(Charge), {5, 1, 0});
    Match.Step(20);
    EXPECT_EQ(Match.Velocity(Crate), glm::vec3(0)) << "nobody is there";
    EXPECT_FALSE(Aim(Ability)) << "it cools down";

    // Now 2.5 from the crate, within ThrowRadius. JumpDelay holds the hop back, so nothing moves
    // after four steps, but after eight the crate rises at JumpVelocity, 4.9.
    Match.Position(Enemy) = {5, 1, -2.5f};
    Match.Step(4);
    EXPECT_EQ(Match.Velocity(Crate), glm::vec3(0));
    Match.Step(4);
    ExpectNear(Match.Velocity(Crate), {0, 4.9f, 0});
    // He leaves between the hop and the throw, yet the crate must still fly towards his last
    // place, at ThrowVelocity, 15.
    Match.Position(Enemy) = {5, 1, -20};
    Match.Step(12);
    glm::vec3 velocity = Match.Velocity(Crate);
    EXPECT_NEAR(glm::length(velocity), 15, 0.01f);
    EXPECT_LT(velocity.z, -10) << "to where he was seen last";
    EXPECT_FALSE(IsCharged(Crate) || All.Has<TransformPairingData>(Charge));
    EXPECT_TRUE(All.IsDisabled(Charge) && All.IsDisabled(Detector));
    EXPECT_EQ(All.Get<AffectionData>(Crate).Affector, Hero);
}

TEST_F(KineticSaturation, AChargeThatIsNeededElsewhereLeavesItsObject) {
    Use(Ability);
    // Cleared by hand so that the ability can be used again while its charge is still on the first
    // crate.
    All.Get<AbilityCooldownData>(Ability).IsActive = false;
    Match.Step(10);
    EXPECT_EQ(Aim(Ability), Other) << "the nearer one has a charge";
    Use(Ability);
    // With a single charge, the second use must take it off the first crate, and the mark moves
    // with it.
    EXPECT_TRUE(IsCharged(Other) && !IsCharged(Crate));
    Match.Step();
    ExpectNear(Match.Position(Charge), Match.Position(Other));
    // Long enough for SaturationDuration, 2, to run out without an enemy near.
    Match.Step(120);
    EXPECT_FALSE(IsCharged(Other)) << "nobody came";
    EXPECT_TRUE(All.IsDisabled(Charge));

    // It ends with its object, too.
    All.Get<AbilityCooldownData>(Ability).IsActive = false;
    Match.Step(2);
    // Neither crate is marked any more, so the charge goes to the nearer one, which is destroyed
    // below.
    Use(Ability);
    Match.Step();
    EXPECT_FALSE(All.IsDisabled(Charge));
    All.Destroy(Crate);
    Match.Step();
    EXPECT_TRUE(All.IsDisabled(Charge));
}

// Authoring

TEST(KineticAbilityAuthoring, ValuesReachTheirSystems) {
    EntityManager entities;
    Entity pull = BakeComponent(entities, "KineticPullAbilityAuthoring", R"({"_pullDuration": 0.6})");
    auto& settings = entities.Get<KineticPullImmutableData>(pull);
    // The JSON sets no minimum; it comes out no longer than the pull itself, 0.6.
    EXPECT_EQ(settings.MinimumDuration, 0.6f);
    // 30 degrees in radians, as the tests above also pass it.
    EXPECT_FLOAT_EQ(settings.TrowAngle, 0.5235988f);
    EXPECT_TRUE(entities.Has<Buffer<TargetWithDistance>>(pull));
    // Factors of 0 and -2 are baked as 1, while 3 is kept. The doubled braces in the format string
    // give single ones in the JSON.
    for (auto [factor, baked] : {std::pair("0", 1), std::pair("-2", 1), std::pair("3", 3)}) {
        Entity attractor = BakeComponent(entities, "KineticAttractorAbilityAuthoring",
                                         fmt::format(R"({{"_distanceDampeningFactor": {}}})", factor));
        EXPECT_EQ(entities.Get<KineticAttractorAbilityImmutableData>(attractor).DistanceDampeningFactor,
                  baked);
    }
    // Log lines are collected from here on, so the one expected belongs to the bake that follows.
    LogLines log;
    BakeComponent(entities, "KineticSaturationAbilityAuthoring", "{}");
    EXPECT_THAT(log.Take(), ElementsAre(testing::HasSubstr("can't be baked"))) << "it has no filter";
}
