/*
 * Builds the joints between two bodies from at most three linear or angular constraints. The named
 * kinds go through Make, which has Generic copy the constraints into the joint and then sets its
 * type. Constraints speak of the axes of frame A with x as the main one, so the three axis sets
 * choose between x, the two axes across it, and the whole space. A ragdoll limb is the one kind
 * that needs two joints.
 */
#include "engine/physics/joint.h"

#include <glm/glm.hpp>

#include "engine/math/rotation.h"

namespace Engine {

namespace {

constexpr auto Linear = JointConstraint::Kind::Linear;
constexpr auto Angular = JointConstraint::Kind::Angular;

constexpr std::array<bool, 3> AllAxes{true, true, true};
constexpr std::array<bool, 3> MainAxis{true, false, false};
constexpr std::array<bool, 3> OtherAxes{false, true, true};

// With min and max left out, the axes are held at zero offset or zero turn. The spring stays stiff
// and MaxImpulse infinite, as the field defaults have it.
JointConstraint Limit(JointConstraint::Kind type, std::array<bool, 3> axes, float min = 0, float max = 0) {
    return {.Type = type, .Axes = axes, .Min = min, .Max = max};
}

PhysicsJoint Make(PhysicsJoint::Kind type, const JointFrame& a, const JointFrame& b,
                  std::initializer_list<JointConstraint> constraints) {
    PhysicsJoint joint = PhysicsJoint::Generic(a, b, constraints);
    joint.Type = type;
    return joint;
}

} // namespace

JointFrame JointFrame::FromAxes(const glm::vec3& position, const glm::vec3& axis,
                                const glm::vec3& perpendicular) {
    // The two directions must not be zero or parallel, or the cross product has no direction. They
    // needn't be at right angles: axis (1,0,0) with perpendicular (1,1,0) gives z = (0,0,1), and
    // crossing that with the axis gives y = (0,1,0).
    glm::vec3 z = glm::cross(axis, perpendicular);
    // Looking along z with y up puts x where the axis is.
    return {position, Math::LookRotation(z, glm::cross(z, axis))};
}

void PhysicsJoint::SetMaxImpulse(const glm::vec3& impulse) {
    for (JointConstraint& constraint : List())
        constraint.MaxImpulse = impulse;
}

PhysicsJoint PhysicsJoint::Generic(const JointFrame& a, const JointFrame& b,
                                   std::span<const JointConstraint> constraints) {
    PhysicsJoint joint{a, b};
    // Checked before copying, since the loop below would otherwise write behind the array. Slots
    // that aren't filled keep their defaults, so joints built from equal input compare equal.
    if (constraints.size() > joint.Constraints.size()) {
        throw std::length_error("a joint takes at most three constraints");
    }
    for (const JointConstraint& constraint : constraints)
        joint.Constraints[joint.ConstraintCount++] = constraint;
    return joint;
}

PhysicsJoint PhysicsJoint::BallAndSocket(const glm::vec3& anchorA, const glm::vec3& anchorB) {
    // The distance between the anchors is held at 0 and no angle is limited, so the bodies turn
    // freely about the common point.
    return Make(Kind::BallAndSocket, {anchorA}, {anchorB}, {Limit(Linear, AllAxes)});
}

PhysicsJoint PhysicsJoint::Hinge(const JointFrame& a, const JointFrame& b) {
    // Holding the two axes across x keeps the x axes of both frames in line, which leaves the turn
    // about x free.
    return Make(Kind::Hinge, a, b, {Limit(Angular, OtherAxes), Limit(Linear, AllAxes)});
}

PhysicsJoint PhysicsJoint::LimitedHinge(const JointFrame& a, const JointFrame& b, float minAngle,
                                        float maxAngle) {
    return Make(
        Kind::LimitedHinge, a, b,
        {Limit(Angular, MainAxis, minAngle, maxAngle), Limit(Angular, OtherAxes), Limit(Linear, AllAxes)});
}

PhysicsJoint PhysicsJoint::Prismatic(const JointFrame& a, const JointFrame& b, float minDistance,
                                     float maxDistance) {
    // The last constraint holds the distance from the x axis at 0, so the slide along x is the one
    // movement left.
    return Make(Kind::Prismatic, a, b,
                {Limit(Linear, MainAxis, minDistance, maxDistance), Limit(Angular, AllAxes),
                 Limit(Linear, OtherAxes)});
}

PhysicsJoint PhysicsJoint::LimitedDistance(const glm::vec3& anchorA, const glm::vec3& anchorB,
                                           float minDistance, float maxDistance) {
    return Make(Kind::LimitedDistance, {anchorA}, {anchorB},
                {Limit(Linear, AllAxes, minDistance, maxDistance)});
}

PhysicsJoint PhysicsJoint::Fixed(const JointFrame& a, const JointFrame& b) {
    return Make(Kind::Fixed, a, b, {Limit(Linear, AllAxes), Limit(Angular, AllAxes)});
}

std::array<PhysicsJoint, 2> PhysicsJoint::Ragdoll(const JointFrame& a, const JointFrame& b,
                                                  float maxConeAngle, float minPerpendicularAngle,
                                                  float maxPerpendicularAngle, float minTwistAngle,
                                                  float maxTwistAngle) {
    PhysicsJoint cone = Make(Kind::Ragdoll, a, b,
                             {Limit(Angular, MainAxis, minTwistAngle, maxTwistAngle),
                              Limit(Angular, OtherAxes, 0, maxConeAngle), Limit(Linear, AllAxes)});
    // The angle between A's perpendicular axis and B's main one.
    constexpr float quarter = glm::half_pi<float>();
    JointFrame perpendicular = a;
    // Multiplied from the right, the quarter turn happens in the frame's own space and brings its
    // x axis to where y was.
    perpendicular.Orientation = a.Orientation * glm::angleAxis(quarter, Math::Forward);
    // At rest the two axes stand at a right angle, so the limits are counted from there: -0.3 and
    // 0.3 become about 1.27 and 1.87. This joint has no linear constraint and relies on the cone
    // joint to hold the limb in place.
    PhysicsJoint plane =
        Make(Kind::Ragdoll, perpendicular, b,
             {Limit(Angular, OtherAxes, quarter + minPerpendicularAngle, quarter + maxPerpendicularAngle)});
    return {cone, plane};
}

} // namespace Engine
