/*
 * Bakes joint components placed on a small two-body scene and compares the resulting joint lists
 * with expected frames, limits and body pairs. A test adds joints to the arm, sets their fields
 * and then calls Bake, which converts the scene into entities and hands back the first joint list
 * it meets. Fields have to be set before Bake, because the checks read the baked list and not the
 * components. The framework builds the fixture anew for each test, so no joint carries over.
 */
#include <gtest/gtest.h>

#include "simulation/setup/authoring/joint_authoring.h"

using namespace Quarvel::Gameplay::Core::Logic;

namespace {

/// An arm at (0, 2, 0), turned by 90 degrees, and a hand a metre in front of it.
struct JointAuthoring : testing::Test {
    // Must stay above arm and hand: members are initialised in order of declaration, and both are
    // made by AddBody, which puts them into this scene.
    SceneObject scene;
    SceneObject& arm = AddBody("Arm", {0, 2, 0});
    SceneObject& hand = AddBody("Hand", {0, 2, 1});
    EntityManager entities;

    // The turn makes the arm's axes differ from the hand's, so a connected frame merely copied
    // from the arm would fail the checks.
    JointAuthoring() { arm.LocalRotation = Math::FromEuler({0, 90, 0}); }
    SceneObject& AddBody(const char* name, glm::vec3 position) {
        SceneObject& body = scene.AddChild(name);
        body.LocalPosition = position;
        body.Add<PhysicsShapeAuthoring>();
        body.Add<PhysicsBodyAuthoring>();
        return body;
    }
    template<class T>
    T& Join() {
        T& joint = arm.Add<T>();
        joint.ConnectedBody = hand.Find<PhysicsBodyAuthoring>();
        return joint;
    }
    // Stops at the first entity that has a joint list, so joints spread over several bodies would
    // go unseen. An empty result means that no list was baked or that the first one was empty.
    Buffer<QuarvelJointInitializationData> Bake() {
        Baker(entities, entities.Create()).Bake(scene);
        for (auto [entity, joints] : entities.Each<const Buffer<QuarvelJointInitializationData>>())
            return joints;
        return {};
    }
};

// Compares by distance because rotating through quaternions leaves small rounding errors that an
// exact comparison would reject.
void ExpectClose(const glm::vec3& a, const glm::vec3& b) {
    EXPECT_LT(glm::distance(a, b), 1e-5) << a.x << " " << a.y << " " << a.z;
}
glm::vec3 Axis(const JointFrame& frame) {
    return frame.Orientation * glm::vec3(1, 0, 0);
}

} // namespace

TEST_F(JointAuthoring, ConnectedSideFollowsFromWhereTheBodiesStand) {
    auto& hinge = Join<QuarvelFreeHingeJoint>();
    hinge.PositionLocal = {1, 0, 0};
    hinge.HingeAxisLocal = {1, 0, 0};
    hinge.EnableCollision = true;
    auto joints = Bake();
    ASSERT_EQ(joints.size(), 1u);
    // The anchor (1, 0, 0) turns to (0, 0, -1) in the world and, with the arm at (0, 2, 0), lies
    // at (0, 2, -1). Seen from the hand at (0, 2, 1) that is (0, 0, -2).
    const PhysicsJoint& joint = joints[0].JointsData[0];
    // The arm's x axis points to the world's -z.
    ExpectClose(joint.FrameB.Position, {0, 0, -2});
    ExpectClose(Axis(joint.FrameA), {1, 0, 0});
    ExpectClose(Axis(joint.FrameB), {0, 0, -1});
    EXPECT_EQ(entities.Name(joints[0].BodyPair.EntityA), "Arm");
    EXPECT_EQ(entities.Name(joints[0].BodyPair.EntityB), "Hand");
    EXPECT_EQ(joints[0].AttachedTo, joints[0].BodyPair.EntityB);
    EXPECT_TRUE(joints[0].BodyPair.EnableCollision);
}

TEST_F(JointAuthoring, ConnectedSideMayBeAuthored) {
    auto& rigid = Join<QuarvelRigidJoint>();
    rigid.AutoSetConnected = false;
    rigid.PositionInConnectedEntity = {5, 0, 0};
    // Has length 2 on purpose: the expected joint holds (0, 0, 1, 0), so baking has to normalise
    // what was authored.
    rigid.OrientationInConnectedEntity = {0, 0, 2, 0};
    auto joints = Bake();
    EXPECT_EQ(joints[0].JointsData[0], PhysicsJoint::Fixed({}, {{5, 0, 0}, {0, 0, 1, 0}}));
}

TEST_F(JointAuthoring, WithoutAnotherBodyTheWorldHolds) {
    // Added without Join, so ConnectedBody stays unset and the second frame is given in world
    // space: the arm's own origin becomes (0, 2, 0).
    auto& joint = arm.Add<QuarvelBallAndSocketJoint>();
    joint.MaxImpulse = {1, 2, 3};
    auto joints = Bake();
    PhysicsJoint expected = PhysicsJoint::BallAndSocket({}, {0, 2, 0});
    expected.SetMaxImpulse({1, 2, 3});
    EXPECT_EQ(joints[0].JointsData[0], expected);
    EXPECT_FALSE(joints[0].AttachedTo);
    EXPECT_FALSE(joints[0].BodyPair.EntityB);
}

TEST_F(JointAuthoring, SeveralJointsOfABodyShareItsList) {
    Join<QuarvelLimitedDistanceJoint>().MaxDistance = 3;
    auto& slide = Join<QuarvelPrismaticJoint>();
    slide.AxisLocal = {0, 0, 1};
    slide.PerpendicularAxisLocal = {0, 1, 0};
    slide.MaxDistanceOnAxis = 2;
    auto& door = Join<QuarvelLimitedHingeJoint>();
    door.HingeAxisLocal = {0, 1, 0};
    door.PerpendicularAxisLocal = {0, 0, 1};
    door.MinAngle = -90;
    // A disabled joint is left out, so four joints on the arm give a list of three, in the order
    // they were added.
    Join<QuarvelBallAndSocketJoint>().SetEnabled(false);
    auto joints = Bake();
    ASSERT_EQ(joints.size(), 3u);
    // From the hand at (0, 2, 1), the arm's origin at (0, 2, 0) is (0, 0, -1). The minimum of 0
    // was not authored.
    EXPECT_EQ(joints[0].JointsData[0], PhysicsJoint::LimitedDistance({}, {0, 0, -1}, 0, 3));
    EXPECT_EQ(joints[1].JointsData[0].Type, PhysicsJoint::Kind::Prismatic);
    // The arm's z axis, turned by 90 degrees about y, points to the world's x, and the hand is not
    // turned.
    ExpectClose(Axis(joints[1].JointsData[0].FrameB), {1, 0, 0});
    const PhysicsJoint& hinge = joints[2].JointsData[0];
    EXPECT_EQ(hinge.Type, PhysicsJoint::Kind::LimitedHinge);
    EXPECT_NEAR(hinge.List()[0].Min, -glm::half_pi<float>(), 1e-5);
}

TEST_F(JointAuthoring, LimbsTakeTwoJointsAndOldOnesAreUpgraded) {
    auto& limb = Join<QuarvelRagdollJoint>();
    limb.TwistAxisLocal = {0, 1, 0};
    limb.PerpendicularAxisLocal = {0, 0, 1};
    limb.MaxConeAngle = 200;
    limb.MaxPerpendicularAngle = 90;
    // The twist limits are authored the wrong way round; baking swaps them, so the minimum ends as
    // -20.
    limb.MinTwistAngle = 20;
    limb.MaxTwistAngle = -20;
    auto joints = Bake();
    ASSERT_EQ(joints[0].JointsData.size(), 2u);
    // The upgrade moves the perpendicular range down by 90 degrees, so a maximum of 90 becomes 0.
    // It writes to the authored component itself, which is why the checks read limb and not the
    // baked list.
    EXPECT_EQ(limb.m_Version, 1);
    EXPECT_EQ(limb.MinPerpendicularAngle, -90);
    EXPECT_EQ(limb.MaxPerpendicularAngle, 0);
    EXPECT_EQ(limb.MaxConeAngle, 180);
    EXPECT_EQ(limb.MinTwistAngle, -20);
    // The version now stands at 1, so a second upgrade must change nothing; shifting again would
    // give -180.
    limb.UpgradeVersionIfNecessary();
    EXPECT_EQ(limb.MinPerpendicularAngle, -90);
}

TEST_F(JointAuthoring, LockedAxesMakeOneJoint) {
    // The comma adds the joint before baking. With no axis locked it yields no joint, and it stays
    // on the arm beside the next one without adding to the count.
    EXPECT_TRUE((Join<QuarvelLimitDOFJoint>(), Bake()).empty());
    Join<QuarvelLimitDOFJoint>().LockAngularAxes = {true, false, true};
    auto joints = Bake();
    ASSERT_EQ(joints.size(), 1u);
    auto constraints = joints[0].JointsData[0].List();
    ASSERT_EQ(constraints.size(), 1u);
    EXPECT_EQ(constraints[0].Type, JointConstraint::Kind::Angular);
    EXPECT_EQ(constraints[0].Axes, (std::array{true, false, true}));
}
