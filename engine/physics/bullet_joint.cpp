/*
 * Turns the constraints of a joint into rows for Bullet's solver. In each step Bullet asks
 * getInfo1 for the number of rows and then has getInfo2 fill them: AddLinear and AddAngular
 * measure how far the two frames are apart, and Add writes the axes, the wanted speed and the
 * limits of the impulse. The world frames that getInfo2 stores are used again by ImpulseOf, which
 * reads the solver's feedback after the step.
 */
#include "engine/physics/bullet_joint.h"

#include <algorithm>

namespace Engine::Physics {

namespace {

bool IsLocked(const JointConstraint& constraint) {
    return constraint.Min == 0 && constraint.Max == 0;
}

int CountAxes(const JointConstraint& constraint) {
    return constraint.Axes[0] + constraint.Axes[1] + constraint.Axes[2];
}

btVector3 Column(const btTransform& frame, int axis) {
    return frame.getBasis().getColumn(axis);
}

// Keeps a vector of almost no length from being divided by that length.
btVector3 NormalisedOr(const btVector3& vector, const btVector3& otherwise) {
    return vector.length2() > SIMD_EPSILON * SIMD_EPSILON ? vector.normalized() : otherwise;
}

} // namespace

BulletJoint::BulletJoint(Engine::Entity entity, const PhysicsJoint& joint, btRigidBody& a,
                         const btTransform& frameA, btRigidBody& b, const btTransform& frameB)
    : btTypedConstraint(D6_SPRING_2_CONSTRAINT_TYPE, a, b), Entity(entity), Joint(joint), _frameA(frameA),
      _frameB(frameB) {
    // Has the solver write the forces it applied to where ImpulseOf reads them.
    setJointFeedback(&_feedback);
}

// Must agree with what getInfo2 adds, as Bullet reserves just this many rows. A constraint locked
// on three axes and one with limits on a single axis make 3 + 1 = 4.
void BulletJoint::getInfo1(btConstraintInfo1* info) {
    info->m_numConstraintRows = 0;
    for (const JointConstraint& constraint : Joint.List())
        info->m_numConstraintRows += IsLocked(constraint) ? CountAxes(constraint) : 1;
    info->nub = 0;
}

void BulletJoint::getInfo2(btConstraintInfo2* info) {
    _worldA = m_rbA.getWorldTransform() * _frameA;
    _worldB = m_rbB.getWorldTransform() * _frameB;
    _info = info;
    _row = 0;
    for (const JointConstraint& constraint : Joint.List()) {
        constraint.Type == JointConstraint::Kind::Linear ? AddLinear(constraint) : AddAngular(constraint);
    }
}

void BulletJoint::AddLinear(const JointConstraint& constraint) {
    btVector3 apart = _worldB.getOrigin() - _worldA.getOrigin();
    // Locked axes are held one by one, and a single axis has a signed value. Several axes with
    // limits share one row for their common distance: with x and y constrained and the frames (3,
    // 4, 7) apart, it is 5.
    bool eachAxis = IsLocked(constraint) || CountAxes(constraint) == 1;
    btVector3 distance(0, 0, 0);
    for (int i = 0; i < 3; i++) {
        if (!constraint.Axes[i]) continue;
        btVector3 axis = Column(_worldA, i);
        float value = apart.dot(axis);
        if (eachAxis) Add(constraint, {axis, value, constraint.Min, constraint.Max});
        distance += axis * value;
    }
    if (eachAxis) return;
    // A distance has no lower end at 0, where it has no direction either.
    float min = constraint.Min > 0 ? constraint.Min : -BT_LARGE_FLOAT;
    btVector3 axis = NormalisedOr(distance, Column(_worldA, 0));
    Add(constraint, {axis, distance.length(), min, constraint.Max});
}

void BulletJoint::AddAngular(const JointConstraint& constraint) {
    btQuaternion turn = _worldB.getRotation() * _worldA.getRotation().inverse();
    // A quaternion and its negative are the same turn. With w at 0 or more it is the shorter way
    // round: 270 degrees about an axis becomes -90.
    if (turn.w() < 0) turn = -turn;
    btVector3 turnAxis(turn.x(), turn.y(), turn.z());
    int axes = CountAxes(constraint);

    if (axes == 1) {
        int i = constraint.Axes[0] ? 0 : constraint.Axes[1] ? 1 : 2;
        btVector3 axis = Column(_worldA, i);
        // Only the part of the turn about this axis counts, signed and within half a turn either
        // way.
        float angle = 2 * std::atan2(turnAxis.dot(axis), turn.w());
        Add(constraint, {axis, angle, constraint.Min, constraint.Max});
        return;
    }
    btVector3 error;
    float angle;
    if (axes == 3) {
        angle = 2 * std::atan2(turnAxis.length(), turn.w());
        error = NormalisedOr(turnAxis, Column(_worldA, 0)) * angle;
    } else {
        // With two axes constrained, the frames may spin about the third. What counts is how far
        // that third axis of B leans away from A's.
        int free = !constraint.Axes[0] ? 0 : !constraint.Axes[1] ? 1 : 2;
        btVector3 a = Column(_worldA, free), b = Column(_worldB, free);
        angle = a.angle(b);
        // If the two are parallel or opposite, their cross product has no direction. The next axis
        // of A is at right angles to the free one, so it can stand in.
        error = NormalisedOr(a.cross(b), Column(_worldA, (free + 1) % 3)) * angle;
    }
    if (IsLocked(constraint)) {
        for (int i = 0; i < 3; i++) {
            btVector3 axis = Column(_worldA, i);
            if (constraint.Axes[i]) Add(constraint, {axis, error.dot(axis), 0, 0});
        }
        return;
    }
    float min = constraint.Min > 0 ? constraint.Min : -BT_LARGE_FLOAT;
    Add(constraint, {NormalisedOr(error, Column(_worldA, 0)), angle, min, constraint.Max});
}

void BulletJoint::Add(const JointConstraint& constraint, const Row& row) {
    int at = _row++ * _info->rowskip;
    btVector3 angularA = row.Axis, angularB = -row.Axis;
    if (constraint.Type == JointConstraint::Kind::Linear) {
        // Both arms reach to the same point, B's frame, so that the opposite pushes on the two
        // bodies add no spin to the pair.
        angularA = (_worldB.getOrigin() - m_rbA.getWorldTransform().getOrigin()).cross(row.Axis);
        angularB = -(_worldB.getOrigin() - m_rbB.getWorldTransform().getOrigin()).cross(row.Axis);
    }
    for (int i = 0; i < 3; i++) {
        bool isLinear = constraint.Type == JointConstraint::Kind::Linear;
        _info->m_J1linearAxis[at + i] = isLinear ? row.Axis[i] : 0;
        _info->m_J2linearAxis[at + i] = isLinear ? -row.Axis[i] : 0;
        _info->m_J1angularAxis[at + i] = angularA[i];
        _info->m_J2angularAxis[at + i] = angularB[i];
    }

    // A damped spring of this frequency closes such a share of the error in one step, and gives way by
    // this share of its mass.
    float step = SIMD_2_PI * constraint.SpringFrequency / _info->fps;
    // At 60 steps a second, a frequency of 30 and a damping of 1 make step 3.14, closing 3.14 /
    // 5.14 = 0.61 and softness 1 / (3.14 * 5.14) = 0.06.
    float closing = step / (2 * constraint.SpringDamping + step);
    float softness = 1 / (step * (2 * constraint.SpringDamping + step));

    // The row's speed is that at which the value falls.
    float& speed = _info->m_constraintError[at];
    float& lowest = _info->m_lowerLimit[at];
    float& highest = _info->m_upperLimit[at];
    // Inside the limit, the value may just reach it within this step. Beyond it, only the spring's
    // share is made good. With 0.2 of room at 60 steps a second the speed is 12.
    auto approach = [&](float room) { return room * _info->fps * (room > 0 ? 1 : closing); };
    float aboveMin = row.Value - row.Min, belowMax = row.Max - row.Value;
    if (row.Min == row.Max) {
        // Works both ways, so the impulse keeps both signs.
        speed = aboveMin * closing * _info->fps;
    } else if (aboveMin < belowMax) {
        speed = approach(aboveMin);
        // The row may only slow the fall towards Min or raise the value, never pull it down. At
        // Max it is the reverse.
        highest = 0;
    } else {
        speed = -approach(belowMax);
        lowest = 0;
    }
    // An absent limit gives a huge room, which is multiplied by the step rate above.
    speed = std::clamp(speed, -BT_LARGE_FLOAT, BT_LARGE_FLOAT);

    if (softness < 0.001f) return;
    // Bullet's rows are stiff: what a soft spring would push is the most that this one may.
    auto mobility = [&](const btRigidBody& body, const btVector3& angular) {
        float linear = constraint.Type == JointConstraint::Kind::Linear ? body.getInvMass() : 0;
        return linear + angular.dot(body.getInvInertiaTensorWorld() * angular);
    };
    auto velocity = [&](const btRigidBody& body, const btVector3& linear, const btVector3& angular) {
        // What the gathered forces, such as gravity, will add in this step isn't in the body's
        // velocity yet.
        btVector3 falling = body.getTotalForce() * (body.getInvMass() / _info->fps);
        return linear.dot(body.getLinearVelocity() + falling) + angular.dot(body.getAngularVelocity());
    };
    btVector3 linear = constraint.Type == JointConstraint::Kind::Linear ? row.Axis : btVector3(0, 0, 0);
    float now = velocity(m_rbA, linear, angularA) + velocity(m_rbB, -linear, angularB);
    // The impulse that would reach the wanted speed at once, lessened by the softness: at 1 it is
    // half.
    float push = (speed - now) / ((mobility(m_rbA, angularA) + mobility(m_rbB, angularB)) * (1 + softness));
    // 0 stays within the limits. A push of 3 leaves 0 to 3 and one of -2 leaves -2 to 0, unless a
    // side was already shut above.
    lowest = std::max(lowest, std::min(push, 0.0f));
    highest = std::min(highest, std::max(push, 0.0f));
}

// Meaningful after a step, with deltaTime as the length of that step: the feedback holds forces,
// and time makes them impulses. Axes that aren't constrained stay 0.
glm::vec3 BulletJoint::ImpulseOf(const JointConstraint& constraint, float deltaTime) const {
    btVector3 impulse = _feedback.m_appliedForceBodyA;
    if (constraint.Type == JointConstraint::Kind::Angular) {
        btVector3 arm = _worldB.getOrigin() - m_rbA.getWorldTransform().getOrigin();
        // The torque on A includes what the linear rows cause by their arm. Taking that away, with
        // the same point as in Add, leaves the angular rows' own share.
        impulse = _feedback.m_appliedTorqueBodyA - arm.cross(impulse);
    }
    impulse = impulse * deltaTime;
    glm::vec3 onAxes{0};
    for (int i = 0; i < 3; i++) {
        if (constraint.Axes[i]) onAxes[i] = impulse.dot(Column(_worldA, i));
    }
    return onAxes;
}

} // namespace Engine::Physics
