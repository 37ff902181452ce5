/*
 * Checks the systems and helpers that the rest of the simulation stands on: timers, switching
 * entities on and off, following, world matrices, and the start and end of a match. Most tests
 * build a world with just the system they name, create a few entities, step once or more and read
 * the components back. Helpers of the system base are reached through a small test system, either
 * called directly or from within its update. The last test works on a complete SimulationWorld and
 * looks at which of its systems are on.
 */
#include <gtest/gtest.h>

#include "engine/ecs/transform.h"
#include "simulation/basics/quar_transform_aspect.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/framework/simulation_world.h"
#include "simulation/modes/system_switches.h"
#include "simulation/shared/battle_timer_data.h"
#include "simulation/shared/detection_trigger_data.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/test_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

TEST(FrameworkSystems, DurationRunsDownToZero) {
    TestWorld world{"DurationSystem"};
    Entity entity = world.Entities.Create(DurationData{1, 0.05f});
    Entity disabled = world.Entities.Create(DurationData{1, 1});
    world.Entities.SetDisabled(disabled, true);
    // A step takes 0.02 s. The third would lead from 0.01 to -0.01, but the value stops at 0 and
    // stays there.
    for (float left : {0.03f, 0.01f, 0.0f, 0.0f}) {
        world.Step();
        EXPECT_NEAR(world.Entities.Get<DurationData>(entity).RemainingDuration, left, 1e-6);
    }
    EXPECT_EQ(world.Entities.Get<DurationData>(disabled).RemainingDuration, 1);
}

TEST(FrameworkSystems, SwitchTakesTheEntityAwayAtTheEndOfTheStep) {
    TestWorld world{"EnabledStateActualizationSystem"};
    Entity part = world.Entities.Create(DurationData{});
    // The part has no tag of its own; it goes and comes back with the whole because it is in the
    // list of linked entities.
    Entity whole = world.Entities.Create(EnabledStateTag{}, Buffer<LinkedEntity>{{part}});
    Entity untagged = world.Entities.Create(DurationData{});
    // Switched off by hand and without the tag, so the system must leave it alone and not bring it
    // back at the end.
    world.Entities.SetDisabled(untagged, true);
    world.Step();
    EXPECT_FALSE(world.Entities.IsDisabled(whole));

    world.Entities.SetEnabled<EnabledStateTag>(whole, false);
    world.Step();
    EXPECT_TRUE(world.Entities.IsDisabled(whole));
    EXPECT_TRUE(world.Entities.IsDisabled(part));
    // A step without a change must not bring the entity back.
    world.Step();
    EXPECT_TRUE(world.Entities.IsDisabled(whole));

    // The tag has to be found on an entity that is already disabled, or nothing could ever be
    // switched on again.
    world.Entities.SetEnabled<EnabledStateTag>(whole, true);
    world.Step();
    EXPECT_FALSE(world.Entities.IsDisabled(whole));
    EXPECT_FALSE(world.Entities.IsDisabled(part));
    EXPECT_TRUE(world.Entities.IsDisabled(untagged));
}

TEST(FrameworkSystems, JumpIsMarkedForOneStep) {
    TestWorld world{"TeleportationTagCleanupSystem"};
    Entity entity = world.Entities.Create(TeleportationTag{});
    // The mark has to go from disabled entities too. It is only switched off and stays on the
    // entity, which spares adding it anew for the next jump.
    world.Entities.SetDisabled(entity, true);
    world.Step();
    EXPECT_TRUE(world.Entities.Has<TeleportationTag>(entity));
    EXPECT_FALSE(world.Entities.IsEnabled<TeleportationTag>(entity));
}

// Position and rotation are taken over, while the follower keeps its own scale of 1 although the
// target has 5. A disabled follower stays where it is unless its pairing is the one that always
// applies.
TEST(FrameworkSystems, FollowersGoWhereTheirTargetIs) {
    TestWorld world{"PairedTransformSystem"};
    auto& entities = world.Entities;
    glm::quat turned = Math::FromEuler({0, 90, 0});
    Entity target = entities.Create(LocalTransform{{1, 2, 3}, 5, turned}, LocalToWorld{});
    auto follower = [&](auto pairing, bool disabled) {
        Entity entity = entities.Create(LocalTransform{}, LocalToWorld{}, pairing);
        entities.SetDisabled(entity, disabled);
        return entity;
    };
    Entity enabled = follower(TransformPairingData{target}, false);
    Entity resting = follower(TransformPairingData{target}, true);
    Entity always = follower(TransformAlwaysPairingData{target}, true);
    // This target exists but has no transform, so its follower must stay put.
    Entity lost = follower(TransformPairingData{entities.Create()}, false);
    world.Step();
    auto at = [&](Entity entity) { return entities.Get<LocalTransform>(entity); };
    EXPECT_EQ(at(enabled).Position, glm::vec3(1, 2, 3));
    EXPECT_EQ(at(enabled).Rotation, turned);
    EXPECT_EQ(at(enabled).Scale, 1);
    EXPECT_EQ(at(always).Position, glm::vec3(1, 2, 3));
    EXPECT_EQ(at(resting).Position, glm::vec3(0));
    EXPECT_EQ(at(lost).Position, glm::vec3(0));
}

TEST(TransformAspect, InTheWorldOnlyFreeEntitiesMove) {
    EntityManager entities;
    LogLines log;
    Entity parent =
        entities.Create(LocalTransform{{0, 1, 0}, 2, Math::FromEuler({0, 90, 0})}, LocalToWorld{});
    Entity child = entities.Create(LocalTransform{{0, 0, 1}, 3}, LocalToWorld{}, Parent{parent});
    // No system runs in this test, so the child's matrix has to be worked out by hand before the
    // aspect reads it.
    entities.Get<LocalToWorld>(child).Value = Transforms::ComputeWorldMatrix(entities, child);
    QuarTransformAspect free(entities, parent), held(entities, child);

    LocalTransform world = held.WorldTransform();
    // The parent's scale makes 2 of the child's offset of 1, its quarter turn takes z to x, and
    // its own position adds 1 in y. The scale is reported as 1, not as the product of 2 and 3.
    EXPECT_NEAR(glm::distance(world.Position, glm::vec3(2, 1, 0)), 0, 1e-5);
    EXPECT_EQ(world.Scale, 1);
    EXPECT_NEAR(glm::distance(held.Forward(), glm::vec3(1, 0, 0)), 0, 1e-5);
    // Each of the three setters refuses an entity with a parent: it logs one line and leaves the
    // local transform as it was.
    held.SetWorldPosition({5, 5, 5});
    held.SetWorldRotation(Math::Identity);
    held.SetWorldTransform({});
    EXPECT_EQ(held.LocalTransform.Position, glm::vec3(0, 0, 1));
    EXPECT_EQ(log.Take(), (std::vector<std::string>{
                              "Setting world position for parented entity failed: not implemented",
                              "Setting world rotation for parented entity failed: not implemented",
                              "Setting world transform for parented entity failed: not implemented"}));

    free.SetWorldPosition({5, 5, 5});
    // The new position shows in the matrix at once, with no step in between.
    EXPECT_EQ(free.WorldMatrix()[3], glm::vec4(5, 5, 5, 1));
    glm::vec4 back = free.InverseWorldMatrix() * free.WorldMatrix() * glm::vec4(1, 2, 3, 1);
    EXPECT_NEAR(glm::distance(back, glm::vec4(1, 2, 3, 1)), 0, 1e-4);
}

// The witness notes the matrix as it stands when its own update runs, in the middle of the step.
// Without the tag it still sees the untouched one; with it, the matrix is already computed.
TEST(FrameworkSystems, TaggedMatricesAreReadyWithinTheStep) {
    struct Witness : QuarvelSystemBase {
        glm::vec3 Seen{0};
        void OnUpdate() override {
            for (auto [entity, matrix] : Entities().Each<const LocalToWorld, With<Parent>>())
                Seen = matrix.Value[3];
        }
    };
    TestWorld world{"CustomLocalToWorldSystem"};
    auto& witness = world.AddSystem<Witness>();
    Entity parent = world.Entities.Create(LocalTransform{{0, 1, 0}, 2});
    Entity child = world.Entities.Create(LocalTransform{{0, 1, 0}}, LocalToWorld{}, Parent{parent});
    world.Step();
    EXPECT_EQ(witness.Seen, glm::vec3(0));
    world.Entities.Add<CustomLocalToWorldComputationTag>(child);
    // Moving the parent tells a new matrix from an old one: now it is 2 + 2 * 1 = 4, while the
    // former place would give 1 + 2 * 1 = 3.
    world.Entities.Get<LocalTransform>(parent).Position.y = 2;
    world.Step();
    EXPECT_EQ(witness.Seen, glm::vec3(0, 4, 0));
}

namespace {

// A system whose update does whatever a test puts into Act, by default nothing. The using
// declarations at its end make helpers of the base callable from the tests.
struct Actor : QuarvelSystemBase {
    std::vector<std::string> Diary;
    Entity Owned;
    std::function<void(Actor&)> Act = [](Actor&) {};

    void InitializeInternal() override {
        Diary.push_back("start");
        // The entity is handed over to the match. The diary shows that it has already been removed
        // by the time CleanupInternal runs, so clean-up code can't count on such entities.
        AddMatchBuffer(Owned = Entities().Create());
    }
    void OnUpdate() override { Act(*this); }
    void CleanupInternal() override { Diary.push_back(Entities().Exists(Owned) ? "still there" : "gone"); }

    using QuarvelSystemBase::FinishGame;
    using QuarvelSystemBase::MarkTeleporting;
    using QuarvelSystemBase::SetEnabled;
    using QuarvelSystemBase::SetEntityEnabled;
    using QuarvelSystemBase::TryActivateDetector;
    using QuarvelSystemBase::TryChangeDetectorActiveState;
};

struct Starter : QuarvelInitializationSystemBase {
    int Starts = 0;
    void Initialize() override { Starts++; }
};

struct Bot : QuarvelAISystemBase {
    std::vector<std::uint32_t> Draws;
    // Takes one number per update, so the list shows both how often the system ran and where its
    // random sequence began.
    void OnUpdate() override { Draws.push_back(_random.NextState()); }
};

} // namespace

TEST(SystemBase, EachMatchStartsAndEndsOnce) {
    TestWorld world{};
    auto& actor = world.AddSystem<Actor>();
    auto& starter = world.AddSystem<Starter>();
    auto& bot = world.AddSystem<Bot>();
    // Adding a system doesn't start it; that happens in the first step in which it is on.
    EXPECT_FALSE(actor.IsStarted());
    for (int match = 0; match < 2; match++) {
        actor.Enabled = starter.Enabled = bot.Enabled = true;
        world.Step(3);
        EXPECT_TRUE(actor.IsStarted());
        EXPECT_TRUE(world.Entities.Exists(actor.Owned));
        actor.Enabled = starter.Enabled = bot.Enabled = false;
        // The match ends for the systems in a step that finds them switched off, not at the
        // assignment above.
        world.Step();
        EXPECT_FALSE(actor.IsStarted());
        // One start for each match, though the system was on for three steps.
        EXPECT_EQ(starter.Starts, match + 1);
    }
    EXPECT_EQ(actor.Diary, (std::vector<std::string>{"start", "gone", "start", "gone"}));
    ASSERT_EQ(bot.Draws.size(), 6u);
    // Three draws in each of two matches make six. The fixed first value and the equal halves show
    // that every match begins with the same seed, so a bot's choices can be repeated.
    EXPECT_EQ(bot.Draws[0], 31682556u);
    EXPECT_TRUE(std::equal(bot.Draws.begin(), bot.Draws.begin() + 3, bot.Draws.begin() + 3));
}

TEST(SystemBase, SwitchesAreToldToThePlayers) {
    TestWorld world{"StartCycleSystem"};
    auto& actor = world.AddSystem<Actor>();
    auto& entities = world.Entities;
    Entity part = entities.Create(EnabledStateTag{});
    Entity ragdoll =
        entities.Create(EnabledStateTag{}, SyncEnabledStateTag{}, NetworkData{7}, TeleportationTag{});
    // A new tag is switched on, so it is turned off first; otherwise the check further down would
    // hold even if MarkTeleporting did nothing.
    entities.SetEnabled<TeleportationTag>(ragdoll, false);
    RagdollChildEntityData parts{{.Entity = part}};
    // Runs inside the step below. The part is switched off only through the list that goes with
    // the ragdoll.
    actor.Act = [&](Actor& self) {
        self.SetEnabled(ragdoll, parts, false);
        self.SetEntityEnabled(ragdoll, false);
        self.MarkTeleporting(ragdoll);
    };
    world.Step();
    auto& output = entities.GetSingleton<Buffer<SyncEnabledStateOutput>>();
    ASSERT_EQ(output.size(), 2u);
    EXPECT_EQ(output[1].NetworkId, 7);
    EXPECT_FALSE(output[1].Data);
    EXPECT_TRUE(entities.IsEnabled<TeleportationTag>(ragdoll));
    EXPECT_FALSE(Actor::IsEntityEnabled(entities, part));
    // An empty entity counts as off, but an existing one without the tag counts as on.
    EXPECT_FALSE(Actor::IsEntityEnabled(entities, {}));
    EXPECT_TRUE(Actor::IsEntityEnabled(entities, entities.Create()));
}

TEST(SystemBase, DetectorsGoWithTheirOwner) {
    TestWorld world{};
    auto& entities = world.Entities;
    auto& actor = world.AddSystem<Actor>();
    Entity detector = entities.Create(LocalTransform{{9, 9, 9}}, LocalToWorld{}, EnabledStateTag{},
                                      PhysicsCollider(SphereShape{{0, 1, 0}, 2}));
    Entity owner = entities.Create(LocalTransform{{1, 2, 3}}, LocalToWorld{}, DetectorEntityData{detector});
    auto place = [&] { return entities.Get<LocalTransform>(detector).Position; };

    // Switching off leaves the detector where it is, even though the last argument is true here as
    // well.
    actor.TryChangeDetectorActiveState(owner, false, true);
    EXPECT_FALSE(entities.IsEnabled<EnabledStateTag>(detector));
    EXPECT_EQ(place(), glm::vec3(9));
    // With false at the end the detector comes on at its old place; with true, as in the next
    // call, it moves to its owner first.
    actor.TryActivateDetector(owner, 5, false);
    EXPECT_TRUE(entities.IsEnabled<EnabledStateTag>(detector));
    EXPECT_EQ(place(), glm::vec3(9));
    actor.TryActivateDetector(owner, 6, true);
    EXPECT_EQ(place(), glm::vec3(1, 2, 3));
    auto* sphere = entities.Get<PhysicsCollider>(detector).Find<SphereShape>()->As<SphereShape>();
    // Only the radius follows the argument; the sphere keeps its own centre of (0, 1, 0).
    EXPECT_EQ(*sphere, (SphereShape{{0, 1, 0}, 6}));
    // This owner names no detector, and the call has to get by without one.
    actor.TryActivateDetector(entities.Create(DetectorEntityData{}), 1, true);
}

// The first winner stays, both against a second call in the same step and against the calls of the
// next step, which name the other team.
TEST(SystemBase, FirstCallDecidesTheMatch) {
    TestWorld world{};
    Entity timer = world.Entities.Create(BattleTimerData{});
    auto& actor = world.AddSystem<Actor>();
    Team winner = Team::Team2;
    actor.Act = [&](Actor& self) {
        self.FinishGame(winner);
        self.FinishGame(Team::Team1);
    };
    world.Step();
    winner = Team::Team1;
    world.Step();
    EXPECT_EQ(world.Entities.Get<FinishBattleData>(timer).WinnerTeam, Team::Team2);
}

TEST(SystemSwitches, FindSystemsByNumberAndByName) {
    LogLines log;
    SimulationWorld world;
    auto isOn = [&](std::string_view name) { return world.FindSystem(name)->Enabled; };
    EcsSystemHelper::ChangeSystem(world, EcsSystemType::TechnicalSystem, true);
    EXPECT_TRUE(isOn("TechnicalSystem"));
    EcsSystemHelper::ChangeSystemGroup(world, EcsSystemGroupType::LogicGroup, true);
    EXPECT_TRUE(isOn("LogicGroup"));
    // Numbers without a system, beyond the last one too, change nothing.
    for (int type : {6, 7, 25, 28, 49, 128, -1})
        EcsSystemHelper::ChangeSystem(world, static_cast<EcsSystemType>(type), true);
    std::vector<std::string> on;
    for (auto& system : world.Systems())
        if (system->Enabled) on.push_back(system->Name);
    // The order is that of the world's own list, not that in which the two were switched on.
    EXPECT_EQ(on, (std::vector<std::string>{"LogicGroup", "TechnicalSystem"}));

    std::array<TutorialDisableSystemData, 3> systems{
        {{"DurationSystem", false}, {"StartCycleSystem", true}, {"NoSystem", false}}};
    // With the last argument true, an entry whose flag is set isn't switched on, so
    // StartCycleSystem stays off. The second call leaves that argument out, and then the flag
    // makes no difference.
    SystemUtils::ProcessSystems(world, systems, true, true);
    EXPECT_TRUE(isOn("DurationSystem"));
    EXPECT_FALSE(isOn("StartCycleSystem"));
    // Only the first two entries, so that the unknown name is reported a single time.
    SystemUtils::ProcessSystems(world, std::span(systems).first(2), true);
    EXPECT_TRUE(isOn("StartCycleSystem"));
    // The whole log is this one line, so the numbers without a system above were passed over
    // silently.
    EXPECT_EQ(log.Take(), std::vector<std::string>{"Failed to detect system NoSystem for tutorial"});
}
