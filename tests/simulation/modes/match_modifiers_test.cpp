// The rules that make a match special: heroes who explode after their death, the wind, the laser.
#include "engine/random/random.h"
#include "simulation/basics/gameplay_tags.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/combat/soaring.h"
#include "simulation/hazards/laser_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "simulation/shared/gem_data.h"
#include "simulation/shared/match_modifier_data.h"
#include "simulation/shared/ragdoll_data.h"
#include "simulation/shared/wind_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/physics_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;
using testing::IsEmpty;

// The blast goes off at the ragdoll and not at the dead hero: the body lies at the origin while
// the victim stands at x = -50. Of the four heroes, enemy and ally are within the radius of 4,
// each 2 away from the body.
TEST(ExplosionOnDeath, HitsTheEnemiesOfWhoeverIsCredited) {
    using enum ExplosionOnDeathStaticData::Owner;
    struct Case {
        ExplosionOnDeathStaticData::Owner Credited;
        bool HasKiller, HitsVictimsTeam, HitsKillersTeam;
    };
    // A blast credited to the killer hurts the victim's team, one credited to the victim hurts the
    // killer's team. If the killer should be credited but there is none, both teams are hurt.
    for (const Case& c : {Case{Killer, true, true, false}, Case{Victim, true, false, true},
                          Case{Killer, false, true, true}}) {
        PhysicsMatch match{{"ExplosionSystem", "ExplosionOnDeathStartTimerSystem", "ExplosionOnDeathSystem"}};
        EntityManager& all = match.Entities;
        Entity killer = match.AddHero({50, 0, 0}, Team::Team1), enemy = match.AddHero({2, 0, 0}, Team::Team1);
        Entity victim = match.AddHero({-50, 0, 0}, Team::Team2),
               ally = match.AddHero({-2, 0, 0}, Team::Team2);
        Entity explosion =
            all.Create(LocalTransform{}, LocalToWorld{}, ExplosionImmutableData{}, ExplosionDynamicData{},
                       ExplosionActivationData{}, ExplosionSourceEntityData{victim},
                       ExplosionTargetSelectionImmutableData{{EEntityRelations::TeamEnemy}});
        Entity body = match.AddBody({}, EnabledStateTag{}), arm = match.AddBody({0, 3, 0}, EnabledStateTag{});
        // The arm is known only through this list, as the victim names just the body. Both have to
        // be switched off in the end.
        all.Add(body, RagdollChildEntityData{{.Entity = body}, {.Entity = arm}});
        all.Add(victim, RagdollEntityData{body});
        all.Add(victim, ExplosionEntityData{explosion});

        match.Get<HpData>(victim).Hp = 0;
        all.Add(victim, KillerData{c.HasKiller ? killer : Entity()});
        // The hero is dead for ten steps before the rule exists. The delay counts from the moment
        // the rule notices the death, otherwise 0.09 s would already be over.
        match.Step(10);
        all.Create(ExplosionOnDeathStaticData{.Damage = 30,
                                              .Radius = 4,
                                              .ExplosionOwner = c.Credited,
                                              .ExplosionDelay = 0.09f,
                                              .DestroyAdditionalDelay = 0.05f});
        // One step to notice the death, five to wait.
        match.Step(6);
        // A step is 0.02 s, so the delay of 0.09 s takes 4.5 steps, rounded up to five. The blast
        // therefore falls into the seventh step.
        EXPECT_THAT(match.Hits(enemy), IsEmpty());
        EXPECT_THAT(match.Hits(ally), IsEmpty());
        match.Step();
        // The flag is the length of the expected list: true means one hit of 30, false means none.
        EXPECT_EQ(match.Hits(enemy), std::vector<int>(c.HitsKillersTeam, 30));
        EXPECT_EQ(match.Hits(ally), std::vector<int>(c.HitsVictimsTeam, 30));
        match.Step();
        EXPECT_FALSE(all.IsDisabled(arm));
        match.Step();
        EXPECT_TRUE(all.IsDisabled(body));
        EXPECT_TRUE(all.IsDisabled(arm));
        // The hero stays dead, yet no second blast may follow.
        match.Step(20);
        EXPECT_EQ(match.Hits(enemy).size() + match.Hits(ally).size(), c.HitsKillersTeam + c.HitsVictimsTeam);
    }
}

TEST(MatchModifiers, GoWithTheMatch) {
    PhysicsMatch match{{"MatchModifierCleanupSystem"}};
    std::vector<Entity> modifiers{match.Entities.Create(CommonMatchModifiersData{}),
                                  match.Entities.Create(LaserStaticData{}),
                                  match.Entities.Create(ExplosionOnDeathStaticData{})};
    match.Step(2);
    // Running has to be tried first, because a destroyed modifier would not come back. The
    // entities stay as long as the system is enabled, and the first step after it is switched off
    // removes them.
    for (bool isRunning : {true, false}) {
        match.FindSystem("MatchModifierCleanupSystem")->Enabled = isRunning;
        match.Step();
        for (Entity modifier : modifiers)
            EXPECT_EQ(match.Entities.Exists(modifier), isRunning);
    }
}

namespace {

constexpr int WindLink = 7;

// The rules start on an entity of their own and are moved to the scene object with the same link
// id in the first step. A test therefore steps once before it reads the wind's state from Wind.
struct Winds : testing::Test {
    PhysicsMatch Match{{"WindInitializeSystem", "WindsMatchModifierSystem"}};
    EntityManager& All = Match.Entities;
    /// At once at full strength; two steps of calm, then three in which it blows.
    WindModifierStaticData Settings{.LinkId = WindLink,
                                    .FirstWaveTime = 0.03f,
                                    .Duration = {0.05f, 0.05f},
                                    .Timeout = {0.03f, 0.03f},
                                    .Force = {10, 10},
                                    .MaxSpeed = 5,
                                    .UngroundedCharactersMultiplier = 3,
                                    .UngroundedRagdollsMultiplier = 2};
    Entity Wind = Match.AddFixed({0, 90, 0}, {});

    void SetUp() override { All.Add(Wind, SceneObjectLinkedData{WindLink}); }
    // The rules are created from Settings as they are at this moment, so a test changes Settings
    // before it calls this.
    Entity AddRules(const FixedList<float, 15>& angles) {
        return All.Create(Settings, WindModifierDynamicData{.Angles = angles});
    }
    // Returns right after the step in which a wave began. A wave already blowing is waited out
    // first, otherwise two calls in a row would see the same one. The rules must have reached Wind
    // before, since the state is read from there.
    void WaitForWave() {
        auto isInWave = [&] { return Match.Get<WindModifierDynamicData>(Wind).IsInWave; };
        while (isInWave())
            Match.Step();
        while (!isInWave())
            Match.Step();
    }
};

} // namespace

TEST_F(Winds, PushWhatIsLoose) {
    Entity rules = AddRules({0});
    // Each call gives a place 10 further along x, so the bodies keep clear of one another.
    auto place = [x = 0.0f]() mutable { return glm::vec3(x += 10, 0, 0); };
    Entity standing = Match.AddHero(place(), Team::Team1), jumping = Match.AddHero(place(), Team::Team2);
    Match.Get<CharacterMovementDynamicData>(standing).IsGrounded = true;
    Entity crate = Match.AddBody(place()), gem = Match.AddBody(place(), GemData{});
    Entity flying = Match.AddBody(place(), GroundedSyncData{});
    // The body names itself as its ragdoll and carries GroundedSyncData, so it is treated as a
    // ragdoll off the ground.
    All.Add(flying, RagdollPartData{flying, {}});
    Entity ghost = Match.AddBody(place(), AffectionData{}), fast = Match.AddBody(place());
    Match.Get<PhysicsCollider>(ghost).Filter = CollisionFilter::Zero();
    // A speed of 6 is above MaxSpeed, which is 5. The body moves against the wind and still gets
    // no push, so the limit regards the speed and not its direction.
    Match.Velocity(fast) = {-6, 0, 0};
    // As long as this entity exists no wave begins, though ten steps are far more than the two
    // calm ones. The rules move to Wind all the same.
    Entity delay = All.Create(FirstHeroesSpawnDelay{});
    Match.Step(10);
    EXPECT_FALSE(All.Exists(rules));
    EXPECT_FALSE(Match.Get<WindModifierDynamicData>(Wind).WasFirstWave);

    All.Destroy(delay);
    Match.Step();
    WaitForWave();
    // The step that begins the wave already pushes: a force of 10 for 0.02 s gives 0.2. The hero
    // in the air gets three times as much, the ragdoll twice.
    EXPECT_FLOAT_EQ(Match.Velocity(standing).x, 0.2f);
    EXPECT_FLOAT_EQ(Match.Velocity(jumping).x, 0.6f);
    EXPECT_FLOAT_EQ(Match.Velocity(crate).x, 0.2f);
    EXPECT_FLOAT_EQ(Match.Velocity(flying).x, 0.4f);
    EXPECT_EQ(Match.Velocity(gem).x, 0);
    EXPECT_EQ(Match.Velocity(ghost).x, 0);
    EXPECT_EQ(Match.Velocity(fast).x, -6);
    // Whatever is pushed remembers the wind as its Affector. The ghost collides with nothing, so
    // it is neither pushed nor marked.
    EXPECT_EQ(Match.Get<AffectionData>(standing).Affector, Wind);
    EXPECT_FALSE(Match.Get<AffectionData>(ghost).Affector);
}

TEST_F(Winds, RiseAndFall) {
    Settings.Duration = {0.19f, 0.19f};
    // Fading in takes four steps, so each adds 0.02 / 0.08 = 0.25. Fading out follows the time
    // that is left: 0.12 s into the wave 0.07 s remain, which gives 0.07 / 0.08 = 0.875.
    Settings.FadeInTime = Settings.FadeOutTime = 0.08f;
    AddRules({0});
    Entity crate = Match.AddBody({});
    Match.Step();
    WaitForWave();
    std::vector<float> pushes;
    for (float last = 0; Match.Get<WindModifierDynamicData>(Wind).IsInWave; Match.Step()) {
        float speed = Match.Velocity(crate).x;
        // The gain in speed since the step before, as a share of the 0.2 that the full force
        // gives.
        pushes.push_back((speed - std::exchange(last, speed)) / 0.2f);
    }
    using testing::FloatNear;
    constexpr float E = 0.001f;
    EXPECT_THAT(pushes, ElementsAre(0, FloatNear(0.25f, E), FloatNear(0.5f, E), FloatNear(0.75f, E),
                                    FloatNear(1, E), FloatNear(1, E), FloatNear(0.875f, E),
                                    FloatNear(0.625f, E), FloatNear(0.375f, E), FloatNear(0.125f, E)));
}

TEST_F(Winds, ComeFromEverySideInTurn) {
    // The angles are in radians and below pi, so atan2 gives them back unchanged.
    AddRules({0, 1, 2, 3});
    Match.Step();
    std::vector<float> angles;
    for (int i = 0; i < 12; i++) {
        WaitForWave();
        glm::vec3 force = Match.Get<WindModifierDynamicData>(Wind).Force;
        EXPECT_FLOAT_EQ(glm::length(force), 10);
        angles.push_back(std::round(std::atan2(force.z, force.x)));
    }
    EXPECT_EQ(angles[0], 0);
    // Twelve waves are three rounds of four. The order within a round is free, but no angle may
    // come again before the others have had their turn.
    for (int i = 0; i < 12; i += 4)
        EXPECT_THAT(std::vector(angles.begin() + i, angles.begin() + i + 4),
                    testing::UnorderedElementsAre(0, 1, 2, 3));
}

TEST_F(Winds, AreCalmWithoutAnythingToBlow) {
    for (bool hasWind : {true, false}) {
        // The fixture's own match already has a linked object, so the case without one needs a
        // match of its own. Each case lacks one thing: first the angles, then the object.
        PhysicsMatch match{{"WindInitializeSystem", "WindsMatchModifierSystem"}};
        if (hasWind) match.Entities.Create(SceneObjectLinkedData{WindLink});
        Entity crate = match.AddBody({});
        match.Entities.Create(Settings, WindModifierDynamicData{.Angles = hasWind ? FixedList<float, 15>{}
                                                                                  : FixedList<float, 15>{0}});
        match.Step(20);
        EXPECT_EQ(match.Velocity(crate), glm::vec3(0));
        // Rules without angles stay and do nothing, rules without a matching object are gone.
        EXPECT_EQ(match.Entities.SingletonEntity<WindModifierStaticData>() != Entity(), hasWind);
    }
}

namespace {

struct Laser : testing::Test {
    LogLines Log;
    PhysicsMatch Match{
        {"DetectionTriggerSystem", "LaserSystem", "LaserAffectSystem", "DetectionTriggerCleanupSystem"}};
    EntityManager& All = Match.Entities;
    // AddLaser uses Match and All, so this member has to be declared after both.
    Entity Line = AddLaser();

    Entity AddLaser() {
        // The cylinder reports what touches it and pushes nothing away by itself.
        PhysicsMaterial sensor{.Response = CollisionResponse::RaiseTriggerEvents};
        Entity laser =
            Match.AddFixed({}, PhysicsCollider(CylinderShape{.Height = 20, .Radius = 1}, {2}, sensor));
        All.Add(laser, EnabledStateTag{});
        All.Add(laser, DetectionTriggerData{});
        All.Add(laser, TargetingRulesData{});
        All.Add(laser, Buffer<DetectionTriggerStimulus>());
        All.Add(laser, DetectionTriggerActivationRequest{});
        // One field around the origin, 12 by 12, so it reaches 6 to each side.
        All.Add(laser, LaserData{{{{0, 0}, {12, 12}}}});
        return laser;
    }
    Entity AddRules(const LaserStaticData& settings, const LaserDynamicData& state = {}) {
        return All.Create(settings, state, CommonMatchModifiersData{MatchModifierType::Laser});
    }
    static int Sum(const std::vector<int>& hits) { return std::accumulate(hits.begin(), hits.end(), 0); }
};

} // namespace

TEST_F(Laser, ComesInWavesAndFollowsTheNearest) {
    Engine::Random::Seed(1); // once in some thousand times it finds no place to begin
    // In steps of 0.02 s the wave takes 49.5, the first calm 4.5 and the later ones 9.5, rounded
    // up to 50, 5 and 10. Half a step to spare keeps rounding errors from shifting the counts.
    Entity state = AddRules({.Duration = 0.99f,
                             .FirstSpawnTime = 0.09f,
                             .Cooldown = 0.19f,
                             .Speed = 5,
                             .RaycastGroundRadius = 0.25f,
                             .BaseDamagePerSecond = 100,
                             .BanRadiusAroundPlayers = 2,
                             .MaxRadiusAroundPlayers = 3,
                             .GroundFilter = {0xFFFFFFFF, 1}});
    auto addGround = [&](float top) {
        return Match.AddFixed({0, top - 0.5f, 0}, PhysicsCollider(BoxShape{.Size = {100, 1, 100}}, {1}));
    };
    addGround(-3);
    // This one lies above the real ground, but it is marked as the border of the world and must
    // not be taken for ground.
    All.Add<WorldBorderTag>(addGround(20));
    Entity hero = Match.AddHero({1, 0, 1}, Team::Team1), far = Match.AddHero({40, 0, 0}, Team::Team2);
    // This takes the heroes off layer 1, which the search for ground looks at.
    Match.Get<PhysicsCollider>(hero).Filter = Match.Get<PhysicsCollider>(far).Filter = {4};
    Entity delay = All.Create(FirstHeroesSpawnDelay{});
    Match.Step(20);
    EXPECT_TRUE(All.IsDisabled(Line));

    All.Destroy(delay);
    // One step ends the wave that never was, five are calm.
    Match.Step(6);
    EXPECT_TRUE(All.IsDisabled(Line));
    Match.Step();
    EXPECT_FALSE(All.IsDisabled(Line));
    // Measured flat, because the line stands at the height of the ground and not at that of the
    // hero.
    auto distance = [&] {
        glm::vec3 way = Match.Position(Line) - Match.Position(hero);
        return std::hypot(way.x, way.z);
    };
    float start = distance();
    EXPECT_GE(start, 2);
    EXPECT_LE(start, 3);
    // The top of the ground is at -3, and the line goes RaycastGroundRadius, 0.25, below it.
    EXPECT_NEAR(Match.Position(Line).y, -3.25f, 0.01f);
    Match.Step(10);
    // Ten steps at a speed of 5 are 5 * 0.2 = 1.
    EXPECT_NEAR(distance(), start - 1, 0.001f);
    // At most 2 are left to go, which takes 20 of these steps. Then the line has to rest exactly
    // on the hero and not run past.
    Match.Step(40);
    EXPECT_EQ(distance(), 0);
    EXPECT_GT(Sum(Match.Hits(hero)), 0);
    EXPECT_EQ(Sum(Match.Hits(far)), 0);
    EXPECT_TRUE(Match.Get<LaserDynamicData>(state).IsInWave);
    Match.Step();
    EXPECT_TRUE(All.IsDisabled(Line));
    Match.Step(10);
    EXPECT_TRUE(All.IsDisabled(Line));

    // Nobody is left to begin near.
    int errors = 0;
    int listener = Engine::Log::AddListener(
        [&](const Engine::Log::Line& line) { errors += line.Type >= Engine::Log::Kind::Error; });
    Match.Get<HpData>(hero).Hp = 0;
    All.Add(far, InvincibilityData{});
    EXPECT_THAT(Log.Take(), IsEmpty());
    Match.Step(3);
    // Three steps without a place to begin give one message, not one for each step.
    EXPECT_THAT(Log.Take(), ElementsAre("Line not found"));
    // Back to calm with no time left over, so the next step tries to begin a wave again, this time
    // without any field to draw a point from.
    Match.Get<LaserDynamicData>(state) = {.IsInWave = false};
    Match.Get<LaserData>(Line).Fields.clear();
    Match.Step();
    EXPECT_THAT(Log.Take(), ElementsAre("Laser first point not found"));
    EXPECT_EQ(errors, 0) << "it may happen in any match";
    // The listener refers to the local errors, so it has to go before that variable does.
    Engine::Log::RemoveListener(listener);
    EXPECT_TRUE(All.IsDisabled(Line));
}

TEST_F(Laser, BurnsAllWithOneRemainder) {
    // Without this system the line stays enabled where it was made, and its effect can be seen by
    // itself.
    Match.FindSystem("LaserSystem")->Enabled = false;
    // 25 a second is 0.5 a step. Hits are whole numbers, so the half is carried into the next
    // step: 0, 1, 0, 1.
    AddRules({.BaseDamagePerSecond = 25});
    Entity first = Match.AddHero({0, 3, 0}, Team::Team1);
    Match.Step(4);
    EXPECT_THAT(Match.Hits(first), ElementsAre(0, 1, 0, 1));
    // The hero stands far from the laser and is burnt through the ragdoll: its parts name root,
    // and root names the hero.
    Entity second = Match.AddHero({50, 0, 0}, Team::Team2), root = All.Create(MasterEntityData{second});
    for (float height : {-2.0f, -4.0f})
        Match.AddBody({0, height, 0}, RagdollPartData{root, {}});
    Match.Step(3);
    // The remainder passes from hero to hero. In each step first gets 0.5, which is a hit of 0
    // with 0.5 left, then second gets 0.5 + 0.5 = 1 and nothing is left. Two parts in the laser
    // still make one hit a step.
    EXPECT_THAT(Match.Hits(first), ElementsAre(0, 1, 0, 1, 0, 0, 0));
    EXPECT_THAT(Match.Hits(second), ElementsAre(1, 1, 1));
}

TEST_F(Laser, PushesLooseThings) {
    Match.FindSystem("LaserSystem")->Enabled = false;
    Entity rules = AddRules({.Force = 10, .Acceleration = 5});
    Entity crate = Match.AddBody({0.5f, 0, 0}), hero = Match.AddHero({-0.6f, 0, 0}, Team::Team1);
    Match.Get<PhysicsMass>(crate).InverseMass = 0.25f;
    using enum LaserForceType;
    struct Case {
        LaserForceType Type;
        bool IsMassDepended;
        glm::vec3 Velocity;
    };
    // Without the mass Acceleration counts: 5 * 0.02 = 0.1. With it Force is multiplied by the
    // inverse mass: 10 * 0.25 * 0.02 = 0.05.
    for (const Case& c :
         {Case{Down, false, {0, -0.1f, 0}}, Case{Down, true, {0, -0.05f, 0}},
          Case{AwayFormLaser, false, {0.1f, 0, 0}}, Case{AwayFormLaser, true, {0.05f, 0, 0}}}) {
        auto& settings = Match.Get<LaserStaticData>(rules);
        settings.ForceType = c.Type;
        settings.IsMassDepended = c.IsMassDepended;
        // Place and speed are put back so that each case measures the push of a single step.
        Match.Position(crate) = {0.5f, 0, 0};
        Match.Get<PhysicsVelocity>(crate) = {};
        Match.Step();
        EXPECT_LT(glm::distance(Match.Velocity(crate), c.Velocity), 0.0001f);
        // Pressed down at the laser, beside its middle, it tips over.
        EXPECT_EQ(Match.Get<PhysicsVelocity>(crate).Angular.z > 0, c.Type == Down && c.IsMassDepended);
        EXPECT_EQ(Match.Velocity(hero), glm::vec3(0));
    }
}

TEST(LaserFields, LieAnywhereInTheWorld) {
    LaserField field{{10, 20}, {2, 8}, glm::radians(90.0f)};
    EXPECT_EQ(field.GetArea(), 16);
    EXPECT_LT(glm::distance(field.WorldToLocal({7, 20}), glm::vec2(0, 3)), 0.0001f);
    EXPECT_TRUE(field.IsWorldIn({7, 20}));
    // Turned by 90 degrees the field is 8 wide along x and 2 along y. So 3 along x is inside, and
    // 3 along y is outside.
    EXPECT_FALSE(field.IsWorldIn({10, 23}));
    // Half the size is 1 by 4, so this is a corner, and the edge belongs to the field.
    EXPECT_TRUE(field.IsLocalIn({-1, 4}));
    for (int i = 0; i < 100; i++) {
        glm::vec2 way = field.GetWorldRandomIn() - field.Center;
        EXPECT_LE(std::abs(way.x), 4.0001f);
        EXPECT_LE(std::abs(way.y), 1.0001f);
    }
}
