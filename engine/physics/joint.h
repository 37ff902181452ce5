// Joints are entities of their own: a PhysicsJoint says how two bodies hold each other, a ConstrainedBodyPair
// says which.
#pragma once

#include <array>
#include <limits>
#include <span>

#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>

#include "engine/ecs/entity.h"

namespace Engine {

/// Where a joint is fastened to a body, in the body's own space. Its x axis is the joint's main one.
struct JointFrame {
    glm::vec3 Position{0};
    glm::quat Orientation{1, 0, 0, 0};

    bool operator==(const JointFrame&) const = default;

    /// The perpendicular becomes y, as near as it can.
    static JointFrame FromAxes(const glm::vec3& position, const glm::vec3& axis,
                               const glm::vec3& perpendicular);
};

/// Keeps the frames of the two bodies together on some axes of frame A.
///
/// One linear axis: the way along it. Several: the distance. One angular axis: the turn about it. Two: the
/// angle between the frames' remaining axes. Three: the whole turn. Metres and radians.
struct JointConstraint {
    enum class Kind : std::uint8_t { Linear, Angular };

    static constexpr float StiffFrequency = 74341.31f;
    static constexpr float StiffDamping = 2530.126f;

    Kind Type = Kind::Linear;
    std::array<bool, 3> Axes{};
    float Min = 0;
    float Max = 0;
    float SpringFrequency = StiffFrequency;
    float SpringDamping = StiffDamping; ///< 1 settles without swinging
    /// An impulse above this on an axis raises a JointImpulseEvent; it doesn't weaken the joint.
    glm::vec3 MaxImpulse{std::numeric_limits<float>::infinity()};

    bool operator==(const JointConstraint&) const = default;
};

struct PhysicsJoint {
    enum class Kind : std::uint8_t {
        BallAndSocket,
        Hinge,
        LimitedHinge,
        Prismatic,
        LimitedDistance,
        Fixed,
        Ragdoll,
        Generic
    };

    JointFrame FrameA;
    JointFrame FrameB;
    Kind Type = Kind::Generic;
    std::uint8_t ConstraintCount = 0;
    std::array<JointConstraint, 3> Constraints{};

    bool operator==(const PhysicsJoint&) const = default;

    std::span<JointConstraint> List() { return {Constraints.data(), ConstraintCount}; }
    std::span<const JointConstraint> List() const { return {Constraints.data(), ConstraintCount}; }
    void SetMaxImpulse(const glm::vec3& impulse);

    static PhysicsJoint BallAndSocket(const glm::vec3& anchorA, const glm::vec3& anchorB);
    /// Turns about the x axis of the frames.
    static PhysicsJoint Hinge(const JointFrame& a, const JointFrame& b);
    static PhysicsJoint LimitedHinge(const JointFrame& a, const JointFrame& b, float minAngle,
                                     float maxAngle);
    /// Slides along the x axis of the frames.
    static PhysicsJoint Prismatic(const JointFrame& a, const JointFrame& b, float minDistance,
                                  float maxDistance);
    static PhysicsJoint LimitedDistance(const glm::vec3& anchorA, const glm::vec3& anchorB, float minDistance,
                                        float maxDistance);
    static PhysicsJoint Fixed(const JointFrame& a, const JointFrame& b);
    /// A limb takes two joints: how far it leaves its axis and twists about it, and how far it tilts from
    /// the plane across A's perpendicular axis.
    static std::array<PhysicsJoint, 2> Ragdoll(const JointFrame& a, const JointFrame& b, float maxConeAngle,
                                               float minPerpendicularAngle, float maxPerpendicularAngle,
                                               float minTwistAngle, float maxTwistAngle);
    static PhysicsJoint Generic(const JointFrame& a, const JointFrame& b,
                                std::span<const JointConstraint> constraints);
};

struct ConstrainedBodyPair {
    Entity EntityA;
    Entity EntityB; ///< null: the world
    bool EnableCollision = false;
};

/// On a joint that works together with others, as the two of a limb: one element for each other one.
struct JointCompanion {
    Entity Joint;
};

} // namespace Engine
