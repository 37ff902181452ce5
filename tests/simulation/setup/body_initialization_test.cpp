/*
 * Runs one initialization system at a time for a single step and checks what it makes of the
 * request components that baking leaves on an entity. Such a request is an order to be carried out
 * once: the system applies it and then removes it, even where it could not be applied. Most tests
 * therefore look both at the result and at the absence of the request. The affection test differs,
 * as it has no request and starts from the velocity of a body.
 */
#include <gtest/gtest.h>

#include "engine/ecs/transform.h"
#include "simulation/combat/affection.h"
#include "simulation/setup/body_initialization.h"
#include "tests/simulation/fixtures/test_world.h"

using namespace Quarvel::Gameplay::Core::Logic;

TEST(BodyInitialization, CenterOfMassMovesWhereThereIsAMass) {
    TestWorld world{"CenterOfMassInitializationSystem"};
    auto& entities = world.Entities;
    Entity body =
        entities.Create(CenterOfMassInitializationData{{1, 2, 3}}, PhysicsMass{.InverseMass = 0.5f});
    Entity prop = entities.Create(CenterOfMassInitializationData{{1, 2, 3}});
    // The body is disabled so that the test also shows that the system reaches disabled entities.
    entities.SetDisabled(body, true);
    world.Step();
    // Just the centre of mass changes, and the inverse mass of 0.5 has to survive. The prop has no
    // mass to change, but its request must go as well.
    EXPECT_EQ(entities.Get<PhysicsMass>(body), (PhysicsMass{.CenterOfMass = {1, 2, 3}, .InverseMass = 0.5f}));
    EXPECT_FALSE(entities.Has<CenterOfMassInitializationData>(body));
    EXPECT_FALSE(entities.Has<CenterOfMassInitializationData>(prop));
}

// The first connection has two joints and the second has one, which makes three entities. Joints
// of one connection list each other as companions, and a joint that is alone gets no such list.
TEST(BodyInitialization, EveryConnectionGetsItsJoints) {
    TestWorld world{"JointInitializationSystem"};
    auto& entities = world.Entities;
    Entity scene = entities.Create();
    Entity arm = entities.Create(SceneTag{scene}), hand = entities.Create();
    entities.SetName(arm, "UpperArm");
    entities.SetName(hand, "Hand");
    auto limb = PhysicsJoint::Ragdoll({}, {}, 1, -1, 1, -1, 1);
    PhysicsJoint hinge = PhysicsJoint::Hinge({}, {});
    // The second connection names no other body, so one side of its hinge stays empty.
    entities.Add(arm, Buffer<QuarvelJointInitializationData>{{hand, {limb[0], limb[1]}, {arm, hand, true}},
                                                             {{}, {hinge}, {arm, {}}}});
    world.Step();
    EXPECT_FALSE(entities.Has<Buffer<QuarvelJointInitializationData>>(arm));
    std::vector<Entity> joints = entities.Each<const PhysicsJoint>().ToList();
    ASSERT_EQ(joints.size(), 3u);
    // The indices rely on the joints being listed in the order of the connections: 0 and 1 are the
    // limb, 2 is the hinge.
    EXPECT_EQ(entities.Get<PhysicsJoint>(joints[1]), limb[1]);
    EXPECT_EQ(entities.Get<Buffer<JointCompanion>>(joints[0])[0].Joint, joints[1]);
    EXPECT_EQ(entities.Get<Buffer<JointCompanion>>(joints[1])[0].Joint, joints[0]);
    EXPECT_FALSE(entities.Has<Buffer<JointCompanion>>(joints[2]));
    EXPECT_EQ(entities.Get<ConstrainedBodyPair>(joints[0]).EntityB, hand);
    EXPECT_TRUE(entities.Get<ConstrainedBodyPair>(joints[0]).EnableCollision);
    EXPECT_EQ(entities.Get<SceneTag>(joints[0]).Scene, scene);
    // Names are cut to seven characters, so UpperArm becomes UpperAr, while Hand fits as it is.
    EXPECT_EQ(entities.Name(joints[0]), "joint:UpperAr+Hand");
}

TEST(BodyInitialization, BodiesCanBeAffected) {
    TestWorld world{"PhysicsAffectionInitializationSystem"};
    auto& entities = world.Entities;
    Entity body = entities.Create(PhysicsVelocity{});
    // Data that is there already must not be replaced by the default, or this body would lose its
    // persistent flag.
    Entity taken = entities.Create(PhysicsVelocity{}, AffectionData{.IsPersistent = true});
    world.Step();
    EXPECT_FALSE(entities.Get<AffectionData>(body).IsPersistent);
    EXPECT_TRUE(entities.Get<AffectionData>(taken).IsPersistent);
}

// The child gives up its own place at (9, 9, 9) for that of the parent. A request with an empty
// parent moves nothing and adds no Parent, but is removed too.
TEST(BodyInitialization, ForcedChildrenSitOnTheirParents) {
    TestWorld world{"ForcedChildInitializationSystem"};
    auto& entities = world.Entities;
    Entity parent = entities.Create(LocalTransform{{1, 2, 3}}, LocalToWorld{});
    Entity child = entities.Create(LocalTransform{{9, 9, 9}}, LocalToWorld{}, ForcedChildEntityData{parent});
    Entity orphan = entities.Create(LocalTransform{{9, 9, 9}}, LocalToWorld{}, ForcedChildEntityData{});
    world.Step();
    EXPECT_EQ(glm::vec3(entities.Get<LocalToWorld>(child).Value[3]), glm::vec3(1, 2, 3));
    EXPECT_FALSE(entities.Has<ForcedChildEntityData>(child));
    EXPECT_EQ(entities.Get<LocalTransform>(orphan).Position, glm::vec3(9));
    EXPECT_FALSE(entities.Has<Parent>(orphan));
    EXPECT_FALSE(entities.Has<ForcedChildEntityData>(orphan));
}
