/*
 * Ties bodies together with joints, runs the world and measures whether the bodies stay within
 * what the joint allows. A test makes its bodies, then a joint entity that refers to them, and
 * mostly sets velocities that strain the joint. Where the second body is left out, the joint holds
 * the first one to a place in the world. Some limits are watched over many steps, so that a short
 * slip counts as well as the final pose.
 */
#include "tests/engine/physics_fixture.h"

using namespace Engine;
using testing::IsEmpty;

namespace {

constexpr float Pi = glm::pi<float>();

class PhysicsJoints : public PhysicsTest {
protected:
    // The joint is an entity of its own. With b left empty, the second frame of the joint is given
    // in world coordinates. The pair doesn't collide unless asked to.
    Entity Join(const PhysicsJoint& joint, Entity a, Entity b = {}, bool collide = false) {
        return entities.Create(joint, ConstrainedBodyPair{a, b, collide});
    }
    /// Runs the world and gives the greatest value seen meanwhile.
    float Greatest(int steps, auto value) {
        // Low enough for values that stay negative. The state before the first step is not
        // counted.
        float greatest = -1e9f;
        for (int i = 0; i < steps; i++) {
            Step();
            greatest = std::max<float>(greatest, value());
        }
        return greatest;
    }
    /// How far the body has turned from the identity about an axis, in radians.
    float Turn(Entity body, glm::vec3 axis) {
        glm::quat q = Rotation(body);
        // A turn by t about the axis has sin(t/2) along it and cos(t/2) in w, so atan2 gives half
        // the angle with its sign. For 1 radian about z these are 0.479 and 0.878, which give 0.5,
        // doubled to 1.
        return 2 * std::atan2(glm::dot(glm::vec3(q.x, q.y, q.z), axis), q.w);
    }
    float TurnOffAxis(Entity body, glm::vec3 axis) {
        // Rounding can lift the dot product of two unit vectors just above 1, where acos gives
        // NaN. A turn about the axis itself leaves the result at 0.
        return std::acos(std::min(glm::dot(Rotation(body) * axis, axis), 1.0f));
    }
};

/// Frames whose x axis is the world's z.
const JointFrame AlongZ = JointFrame::FromAxes({}, {0, 0, 1}, {0, 1, 0});

} // namespace

TEST_F(PhysicsJoints, FramesTakeTheirAxes) {
    EXPECT_CLOSE(AlongZ.Orientation * Math::Right, Math::Forward, 0.001f);
    EXPECT_CLOSE(AlongZ.Orientation * Math::Up, Math::Up, 0.001f);
}

TEST_F(PhysicsJoints, ABallAndSocketHoldsAPoint) {
    Entity body = Dynamic({2, 0, 0}, Cube);
    // The point 2 m to the left of the body's centre is pinned to the world's origin, so the body
    // starts level with the pin and swings down from there.
    Join(PhysicsJoint::BallAndSocket({-2, 0, 0}, {0, 0, 0}), body);
    auto apart = [&] { return glm::length(Position(body) + Rotation(body) * glm::vec3(-2, 0, 0)); };
    EXPECT_LT(Greatest(200, apart), 0.05f);
    EXPECT_LT(Greatest(200, [&] { return -Position(body).y; }), 2.05f);
    // Eight seconds have passed by now. A swing this wide passes its lowest point about every 1.7
    // s, so the 2 s watched here must include it.
    EXPECT_GT(Greatest(100, [&] { return -Position(body).y; }), 1.9f); // it swings
}

TEST_F(PhysicsJoints, AHingeTurnsAboutItsAxisOnly) {
    Entity body = Dynamic({2, 0, 0}, Cube);
    JointFrame onBody = AlongZ;
    // The frame is in the body's space: 2 m to the left of a body at x = 2 is the origin, where
    // the world's frame lies too.
    onBody.Position = {-2, 0, 0};
    Join(PhysicsJoint::Hinge(onBody, AlongZ), body);
    // Both parts would tilt the z axis, so the hinge has to take them up. The turn checked at the
    // end comes from gravity.
    Velocity(body).Angular = {5, 5, 0};
    EXPECT_LT(Greatest(200, [&] { return TurnOffAxis(body, Math::Forward); }), 0.05f);
    EXPECT_GT(std::abs(Turn(body, Math::Forward)), 0.1f);
}

TEST_F(PhysicsJoints, ALimitedHingeStopsAtBothEnds) {
    Entity base = Fixed({0, 0, 0}, Ball);
    Entity door = Floating({0, 0, 0}, Cube);
    // The angle is that of the second body against the first.
    Join(PhysicsJoint::LimitedHinge(AlongZ, AlongZ, -0.5f, 1), base, door);
    for (float speed : {5.0f, -5.0f}) {
        for (int i = 0; i < 100; i++) {
            // Set anew before each step to keep pushing against the end. At 0.1 radians a step,
            // 100 steps would turn the door by 10 if nothing stopped it.
            Velocity(door).Angular = {0, 0, speed};
            Step();
        }
        EXPECT_NEAR(Turn(door, Math::Forward), speed > 0 ? 1 : -0.5f, 0.05f);
    }
}

TEST_F(PhysicsJoints, APrismaticJointSlidesBetweenItsEnds) {
    Entity base = Fixed({0, 0, 0}, Ball);
    Entity slider = Dynamic({0, 0, 0}, Cube);
    // The joint slides along the x axis of its frames, which points up here.
    JointFrame upright = JointFrame::FromAxes({}, Math::Up, Math::Forward);
    Join(PhysicsJoint::Prismatic(upright, upright, -2, 3), base, slider);
    // Sideways speed and spin that the joint must take away, leaving the fall to the lower end at
    // -2.
    Velocity(slider).Linear = {5, 0, 5};
    Velocity(slider).Angular = {3, 3, 3};
    Step(150);
    EXPECT_CLOSE(Position(slider), glm::vec3(0, -2, 0), 0.05f);
    // Right also moves when the body turns about the upright slide axis, so this notices a turn
    // that measuring Up would miss.
    EXPECT_LT(TurnOffAxis(slider, Math::Right), 0.02f);
    // Without the upper end this speed would carry it about 20 m up.
    Velocity(slider).Linear = {0, 20, 0};
    EXPECT_NEAR(Greatest(50, [&] { return Position(slider).y; }), 3, 0.1f);
}

TEST_F(PhysicsJoints, ALimitedDistanceIsARope) {
    Entity body = Dynamic({0, 0, 0}, Ball);
    Join(PhysicsJoint::LimitedDistance({}, {0, 1, 0}, 0, 3), body);
    // A free fall of 0.4 s covers about 0.8 m, so the distance to the anchor grows from 1 to 1.8
    // and the rope of 3 is still slack.
    Step(20);
    EXPECT_LT(Velocity(body).Linear.y, -3); // free within its length
    Step(200);
    EXPECT_NEAR(Position(body).y, -2, 0.05f);
    Velocity(body).Linear = {10, 5, 0};
    EXPECT_LT(Greatest(100, [&] { return glm::distance(Position(body), glm::vec3(0, 1, 0)); }), 3.1f);
}

TEST_F(PhysicsJoints, AFixedJointKeepsThePoseWithoutCollisionsInsideThePair) {
    Floor();
    Entity wall = Fixed({0, 5, 0}, Cube);
    Entity mine = Dynamic({0.6f, 5.2f, 0}, Cube); // inside the wall already
    entities.Get<LocalTransform>(mine).Rotation = Math::FromEuler({10, 20, 30});
    glm::vec3 place = Position(mine);
    glm::quat turn = Rotation(mine);
    // The second frame is the pose of the body as seen from the wall. The wall isn't turned, so
    // the difference of the positions will do.
    Entity joint = Join(PhysicsJoint::Fixed({}, {place - Position(wall), turn}), mine, wall);
    Step(200);
    EXPECT_CLOSE(Position(mine), place, 0.02f);
    EXPECT_LT(Math::Angle(Rotation(mine), turn), 1);

    entities.Remove<PhysicsJoint>(joint); // as joints are broken: the entity stays for the next one
    Step(100);
    EXPECT_LT(Position(mine).y, 1);
    // The wall's top is at 5.5, so the cube starts resting on it. In the one second that follows,
    // a free fall would take it almost 5 m down.
    entities.Get<LocalTransform>(mine).Position = {0, 6, 0};
    Velocity(mine) = {};
    Step(50);
    EXPECT_GT(Position(mine).y, 5.5f); // and they collide again
}

TEST_F(PhysicsJoints, AJointRestsWhileABodyIsOff) {
    Entity holder = Fixed({0, 5, 0}, Ball);
    Entity held = Dynamic({0, 3, 0}, Ball);
    Join(PhysicsJoint::BallAndSocket({0, 2, 0}, {}), held, holder);
    Step(50);
    EXPECT_NEAR(Position(held).y, 3, 0.02f);
    entities.SetDisabled(holder, true);
    // With its partner off, the joint lets go: 0.4 s of free fall lead from 3 to about 2.2.
    Step(20);
    EXPECT_LT(Position(held).y, 2.5f);
    entities.SetDisabled(holder, false);
    // The same joint works again and pulls the body back up to its length.
    Step(200);
    EXPECT_GT(Position(held).y, 2.9f);
}

TEST_F(PhysicsJoints, ALimbKeepsItsConeItsPlaneAndItsTwist) {
    // The arm points along x. It may leave its axis by 1 radian, turn towards +y by 0.2 and away by 0.6.
    for (glm::vec3 push : {glm::vec3(0, 0, 1), glm::vec3(0, 0, -1), glm::vec3(0, 1, 0), glm::vec3(1, 0, 0)}) {
        Entity body = Fixed({0, 0, 0}, Ball);
        Entity arm = Floating({0, 0, 0}, PhysicsCollider(BoxShape{}));
        std::vector<Entity> joints;
        for (const PhysicsJoint& joint : PhysicsJoint::Ragdoll({}, {}, 1, -0.2f, 0.6f, -0.3f, 0.3f))
            joints.push_back(Join(joint, body, arm));
        for (int i = 0; i < 150; i++) {
            // Angular velocity is given in the body's own space, so the push about a world axis is
            // turned into it first. Three seconds at 3 radians a second go far past the widest
            // limit.
            Velocity(arm).Angular = glm::inverse(Rotation(arm)) * push * 3.0f;
            Step();
        }
        // A positive turn about z moves the arm towards +y, hence 0.2, and a negative one away,
        // hence 0.6. About y the cone of 1 stops it, and about x the twist of 0.3.
        float expected = push.z > 0 ? 0.2f : push.z < 0 ? 0.6f : push.y > 0 ? 1 : 0.3f;
        EXPECT_NEAR(Turn(arm, push), expected, 0.08f) << push.x << push.y << push.z;
        // The next push uses the same place and must not meet these bodies.
        for (Entity entity : {body, arm, joints[0], joints[1]})
            entities.Destroy(entity);
    }
}

TEST_F(PhysicsJoints, GenericOnesCanBeSprings) {
    // 1 kg on a spring of 1 Hz: it hangs lower by g / (2 pi f)^2, and swings once a second when undamped.
    JointConstraint spring{.Axes = {true, true, true}, .SpringFrequency = 1, .SpringDamping = 1};
    Entity calm = Dynamic({0, 0, 0}, Ball);
    Join(PhysicsJoint::Generic({}, {}, {{spring}}), calm);
    spring.SpringDamping = 0.02f;
    Entity lively = Dynamic({5, 0, 0}, Ball);
    Join(PhysicsJoint::Generic({}, {{5, 0, 0}}, {{spring}}), lively);
    // About 0.25 m for 1 Hz.
    float sag = 9.81f / (4 * Pi * Pi);
    float calmest = 0, liveliest = 0;
    for (int i = 0; i < 50; i++) {
        Step();
        calmest = std::min(calmest, Position(calm).y);
        liveliest = std::min(liveliest, Position(lively).y);
    }
    EXPECT_NEAR(calmest, -sag, 0.03f);
    // Without damping it would swing down to twice the sag, about 0.5 m, within the first half
    // second. The damped one barely passes the sag.
    EXPECT_LT(liveliest, -1.5f * sag);
    Step(200);
    EXPECT_NEAR(Position(calm).y, -sag, 0.02f);
}

TEST_F(PhysicsJoints, GenericOnesLockAxes) {
    Entity body = Dynamic({0, 0, 0}, Cube);
    // Locks the height, so gravity can't pull the body down, while x and z stay free.
    JointConstraint y{.Axes = {false, true, false}};
    JointConstraint turn{.Type = JointConstraint::Kind::Angular, .Axes = {true, false, true}};
    Join(PhysicsJoint::Generic({}, {}, {{y, turn}}), body);
    Velocity(body) = {{1, 0, 2}, {1, 1, 1}};
    Step(50);
    // One second at the speeds given above, with y held.
    EXPECT_CLOSE(Position(body), glm::vec3(1, 0, 2), 0.05f);
    EXPECT_LT(TurnOffAxis(body, Math::Up), 0.05f);
    EXPECT_GT(Turn(body, Math::Up), 0.8f);
    EXPECT_THROW(PhysicsJoint::Generic({}, {}, {{y, y, y, y}}), std::length_error);
}

TEST_F(PhysicsJoints, TellWhenTheyHoldTooMuch) {
    Entity body = Dynamic({0, 0, 0}, Ball, 10);
    PhysicsJoint joint = PhysicsJoint::Fixed({}, {});
    // The limit applies to each axis by itself, so just y can go beyond its 5 Ns here.
    joint.SetMaxImpulse({1e9f, 5, 1e9f});
    Entity entity = Join(joint, body);
    Step(50);
    EXPECT_THAT(physics.JointImpulseEvents(), IsEmpty()); // it carries 10 kg * 9.81 m/s2 * 0.02 s = 2 Ns
    // Stopping this takes 10 kg * 100 m/s = 1000 Ns, far more than 5, but along x, where the limit
    // is 1e9.
    Velocity(body).Linear = {100, 0, 0};
    Step();
    EXPECT_THAT(physics.JointImpulseEvents(), IsEmpty());
    Velocity(body).Linear = {0, -1, 0};
    Step();
    ASSERT_EQ(physics.JointImpulseEvents().size(), 1u);
    EXPECT_EQ(physics.JointImpulseEvents()[0].Joint, entity);
    // Stopping 10 kg at 1 m/s takes 10 Ns, and the weight adds 2 during the step.
    EXPECT_NEAR(std::abs(physics.JointImpulseEvents()[0].Impulse.y), 12, 1);
    EXPECT_EQ(physics.JointImpulseEvents()[0].Type, JointConstraint::Kind::Linear);
}
