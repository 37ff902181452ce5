// The packaged hero and its ragdoll, from their templates to a knock-down.
#include "engine/random/random.h"
#include "foundation/configs/player_configs.h"
#include "simulation/basics/entity_names.h"
#include "simulation/framework/logic_config.h"
#include "tests/log_lines.h"
#include "tests/simulation/fixtures/hero_world.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;

namespace {

// Loads the two packaged templates and keeps the entities they are baked into. Baked is filled
// when the scene is baked, so it can be read only after that.
class HeroTemplates : public SceneComponent {
public:
    std::map<std::string, Entity> Baked;
    void Bake(Baker& baker) override {
        for (const char* name : {"Hero", "HeroRagdoll"})
            Baked[name] = baker.GetEntity(Load(name));
    }
    static SceneObject* Load(const std::string& name) {
        return Assets::Load<SceneObject>("Characters/" + name);
    }
};

// Initializing the ragdoll asks for a storage; this one ignores what it is given.
struct NoStorage : ILogicComponentStorage {
    void BindPlayerId(int, int) override {}
};

// Builds one hero with his ragdoll from the packaged templates in a small world with a floor.
// Components are queued in a command buffer and exist only after it is played, which is why
// health, state and position are set afterwards. The destructor expects that nothing was logged,
// from the building of the world to the end of the test.
struct HeroContent : testing::Test {
    // Declared before the world, so it is there while the world is built and outlasts it.
    LogLines Log;
    HeroWorld world{{"AnimationRequestCleanupSystem", "TeleportationTagCleanupSystem"}};
    EntityManager& entities = world.Entities;
    Entity hero, pelvis;

    HeroContent() {
        world.AddFloor();
        SceneObject scene;
        auto& templates = scene.Add<HeroTemplates>();
        Baker(entities, entities.Create()).Bake(scene);

        CommandBuffer commands(entities);
        hero = entities.Instantiate(templates.Baked["Hero"]);
        // Each authoring component of the template sets up the hero's instance through the same
        // buffer, as nothing else in this small world would do it.
        for (auto* authoring : HeroTemplates::Load("Hero")->FindAllInTree<BaseLogicAuthoring>())
            authoring->Init({hero, &commands, &entities});
        commands.Add(hero, NetworkData{7});
        commands.Add(hero, ActiveHeroTag{});
        commands.Add(hero, ControlledHeroData{1, {}});
        commands.Add(hero, HpData{.Hp = 100, .MaxHp = 100});

        auto* config = HeroTemplates::Load("HeroRagdoll")->Find<BaseLogicConfig<RagdollConfig::InitData>>();
        config->SetManager({entities.Instantiate(templates.Baked["HeroRagdoll"]), &commands, &entities});
        NoStorage storage;
        // HeroNetworkId has to be the 7 that the hero was given above, since it is what ties the
        // ragdoll to him.
        config->Init(storage, {.NetworkId = 8, .HeroNetworkId = 7});
        // Has to come before the lines below: they use components that are still waiting in the
        // buffer.
        commands.Play();
        HpDataUtils::Init(entities, hero);
        entities.SetEnabled<EnabledStateTag>(hero, true);
        // He begins half a unit above his standing height of 1 and drops to the floor.
        entities.Get<LocalTransform>(hero).Position = {0, 1.5f, 0};
        entities.Get<BodyStateData>(hero).IsCapsuleEnabled = true;
        world.Movement(hero).CurrentMovementSpeed = 5;
        world.Step();
        // Read only after a step, when the hero refers to his ragdoll.
        pelvis = entities.Get<RagdollEntityData>(hero).Entity;
    }
    ~HeroContent() override { EXPECT_EQ(Log.Texts, std::vector<std::string>()); }

    // The angle between the hero's own up and the world's, in degrees: 0 when he stands straight.
    float Tilt() { return Math::Angle(entities.Get<LocalTransform>(hero).Rotation * Math::Up, Math::Up); }
    // Finds a bone by the end of its name and gives its place in the world, which is the last
    // column of its matrix. The rotation isn't filled in, and an unknown name gives a default
    // transform.
    LocalTransform Bone(std::string_view name) {
        for (auto [bone, label] : entities.Each<const EntityNameInitializationData, With<Parent>>()) {
            if (label.Value.ToString().ends_with(name))
                return {Transforms::ComputeWorldMatrix(entities, bone)[3]};
        }
        return {};
    }
};

} // namespace

TEST_F(HeroContent, RagdollKnowsItsPartsByTheirBones) {
    const RagdollChildEntityData& parts = entities.Get<RagdollChildEntityData>(pelvis);
    ASSERT_EQ(parts.size(), 11u);
    const BodyPartData &main = parts[0], &forearm = parts[4];
    EXPECT_EQ(main.Entity, pelvis);
    EXPECT_EQ(main.BoneId, 2);
    EXPECT_FALSE(main.AttachedTo);
    EXPECT_EQ(NameUtils::GetNameForEntity(entities, forearm.Entity), "HeroRagdoll_ElbowLeft");
    EXPECT_EQ(forearm.BoneId, 12);
    EXPECT_EQ(forearm.SyncId, 4);
    EXPECT_EQ(forearm.AttachedTo, parts[3].Entity);
    EXPECT_TRUE(entities.IsDisabled(forearm.Entity));
    EXPECT_EQ(entities.Get<DefaultCollisionFilterData>(forearm.Entity).Value.BelongsTo, 1u << 3);
    // A limb takes two joints, an elbow or a knee one.
    EXPECT_EQ(entities.Each<const PhysicsJoint>().Count(), 6 * 2 + 4 * 1u);
}

TEST_F(HeroContent, WalksWithItsFeetOnTheGround) {
    world.StepSeconds(1);
    EXPECT_NEAR(world.Position(hero).y, 1, 0.01);
    // Straight ahead at a rotation of 90 degrees is along x, where the speed of 5 from the
    // constructor is expected.
    world.Input(hero) = {{0, 1}, 90};
    world.StepSeconds(1);
    EXPECT_NEAR(world.Velocity(hero).x, 5, 0.1);
    float highest = 0;
    for (int i = 0; i < 50; i++) {
        world.Step();
        // The greatest lead of the left foot over the right in 50 steps; feet that stay level
        // would leave it near 0.
        highest = std::max(highest, Bone("_FootLeft").Position.y - Bone("_FootRight").Position.y);
    }
    EXPECT_GT(highest, 0.1) << "it moves its legs";
}

TEST_F(HeroContent, FallsAndGetsUp) {
    // This input is never taken back, so he has to run along z again by himself once he is up.
    world.Input(hero) = {{0, 1}, 0};
    world.StepSeconds(1);
    const RagdollChildEntityData& parts = entities.Get<RagdollChildEntityData>(pelvis);
    ASSERT_EQ(parts.size(), 11u);
    ASSERT_TRUE(BodyStateUtils::TryFall(entities, hero, 4));
    for (int i = 0; i < 200; i++) {
        world.Step();
        for (const BodyPartData& part : parts) {
            glm::vec3 position = world.Position(part.Entity);
            // Parts that drift further than 1.2 from the pelvis would mean that the joints don't
            // hold.
            ASSERT_TRUE(glm::distance(position, world.Position(pelvis)) < 1.2f) << i;
            ASSERT_GT(position.y, -0.03f) << i;
        }
        for (int limb : {4, 6, 8, 10}) { // forearms bend forward, shins back
            auto turn = [&](Entity part) { return entities.Get<LocalTransform>(part).Rotation; };
            // Where the lower part points, seen from the part it hangs on. A straight limb gives
            // (0, -1, 0), so z is 0; bent forward by a right angle it gives z 1. Shins bend the
            // other way and have their sign turned. The limit of -0.3 allows about 17 degrees in
            // the wrong direction.
            const glm::vec3 end =
                glm::inverse(turn(parts[limb].AttachedTo)) * turn(parts[limb].Entity) * -Math::Up;
            ASSERT_GT(limb < 7 ? end.z : -end.z, -0.3f) << limb << " at " << i;
        }
    }
    for (const BodyPartData& part : parts) {
        EXPECT_LT(world.Position(part.Entity).y, 0.5f);
        EXPECT_LT(glm::length(world.Velocity(part.Entity)), 0.3f) << "it lies still";
    }
    for (int i = 0; i < 100; i++) {
        world.Step();
        // Standing height is 1, so a body thrown up while it rises shows as more than 1.2.
        ASSERT_LT(world.Position(hero).y, 1.2f) << "it doesn't leap up, " << i;
    }
    EXPECT_EQ(entities.Get<BodyStateData>(hero).CurrentState, EBodyState::Default);
    EXPECT_NEAR(world.Position(hero).y, 1, 0.1);
    EXPECT_GT(world.Velocity(hero).z, 4);
}

TEST_F(HeroContent, LivesThroughARoughDay) {
    // A fixed seed repeats the same day in each run, so a failure at step i can be found again.
    Random::Xorshift random{12345};
    // The product comes first and is a float, so the division by 10000 isn't a whole-number one. A
    // remainder of 5000 between -8 and 8 gives 0; the upper end itself is never reached.
    auto between = [&](float min, float max) {
        return min + (max - min) * (random.NextState() % 10000) / 10000;
    };
    // Each turn adds two walls and a ramp, so that both together close a square around the floor.
    for (float side : {-1.0f, 1.0f}) {
        world.AddGround({side * 10, 9, 0}, {1, 20, 21});
        world.AddGround({0, 9, side * 10}, {21, 20, 1});
        glm::quat ramp = Math::FromEuler({0, 0, side * 25});
        world.AddGround({side * 5, 0.3f, 4}, {5, 0.4f, 3}, ramp);
    }
    for (int i = 0; i < 8; i++) {
        PhysicsCollider crate(BoxShape{}, {2});
        entities.Create(LocalTransform{{between(-8, 8), 1 + i, between(-8, 8)}}, crate, PhysicsVelocity{},
                        PhysicsMass::Of(crate, 20));
    }
    int lying = 0;
    for (int i = 0; i < 3000; i++) {
        // He gets a new direction every 40 steps and is knocked down every 300, ten times in all,
        // with a random speed of the pelvis.
        if (i % 40 == 0) world.Input(hero) = {{between(-1, 1), between(-1, 1)}, between(0, 720)};
        if (i % 300 == 0) {
            BodyStateUtils::TryFall(entities, hero, between(0.1f, 3));
            world.Velocity(pelvis) = {between(-9, 9), between(0, 9), between(-9, 9)};
        }
        world.Step();
        bool stands = entities.Get<BodyStateData>(hero).CurrentState == EBodyState::Default;
        // Counts the steps since he last stood. Reaching 300, the time from one knock-down to the
        // next, would mean that he didn't get up.
        lying = stands ? 0 : lying + 1;
        ASSERT_LT(lying, 300) << i;
        for (Entity body : {hero, pelvis}) {
            glm::vec3 position = world.Position(body);
            // The walls are at 10, so even their corners are nearer than 20; whoever is further
            // away has got through them.
            ASSERT_TRUE(glm::length(position) < 20)
                << i << " " << position.x << " " << position.y << " " << position.z;
            ASSERT_GT(position.y, 0) << i;
        }
        // Only a standing hero has to be upright; while he lies his tilt doesn't matter.
        ASSERT_TRUE(!stands || Tilt() < 60) << i;
    }
}
