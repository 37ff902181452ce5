/*
 * Turns authored joints into the initialization data from which physics joints are made. The base
 * AddComponents drives the work: UpdateAuto brings the values up to date, MakeJoints builds the
 * joints from them, and the result goes into a buffer along with the connected entity. Each kind
 * of joint supplies its own MakeJoints, and those with more axes extend UpdateAuto by calling the
 * simpler joint's version first. The values on the connected side are derived from the local side
 * and the current poses of both bodies when AutoSetConnected is on.
 */
#include "simulation/setup/authoring/joint_authoring.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(QuarvelBallAndSocketJoint);
REGISTER_CONTENT(QuarvelFreeHingeJoint);
REGISTER_CONTENT(QuarvelLimitedHingeJoint);
REGISTER_CONTENT(QuarvelLimitedDistanceJoint);
REGISTER_CONTENT(QuarvelPrismaticJoint);
REGISTER_CONTENT(QuarvelRagdollJoint);
REGISTER_CONTENT(QuarvelRigidJoint);
REGISTER_CONTENT(QuarvelLimitDOFJoint);

// Gives the pose of the own body as seen from the connected one. With the own body at (5, 0, 0)
// and the connected one unrotated at (2, 0, 0) the position is (3, 0, 0). A missing body counts as
// a default frame, so a joint without a connected body is attached relative to the world. Scale
// isn't part of the frame.
JointFrame QuarvelBaseBodyPairConnector::ConnectedFromLocal() const {
    auto pose = [](const PhysicsBodyAuthoring* body) {
        return body ? JointFrame{body->Object().Position(), body->Object().Rotation()} : JointFrame();
    };
    JointFrame own = pose(LocalBody()), connected = pose(ConnectedBody.Get());
    glm::quat toConnected = glm::inverse(connected.Orientation);
    return {toConnected * (own.Position - connected.Position), toConnected * own.Orientation};
}

void QuarvelBaseJoint::AddComponents(Baker& baker) {
    // Has to come before MakeJoints, which reads the connected values that are written here.
    UpdateAuto();
    Joints joints = MakeJoints();
    // A joint that restricts nothing leaves the entity without an entry. QuarvelLimitDOFJoint uses
    // this when no axis is locked.
    if (joints.empty()) return;
    // One authored joint may consist of several physics joints, as the ragdoll does, and the limit
    // is set on each of them separately.
    for (PhysicsJoint& joint : joints)
        joint.SetMaxImpulse(MaxImpulse);
    Entity connected = baker.GetEntity(ConnectedBody, Placement::Dynamic);
    // A body may have several joints.
    baker.AddBuffer<QuarvelJointInitializationData>().push_back(
        {connected, joints, {baker.Self(), connected, EnableCollision}});
}

void QuarvelBallAndSocketJoint::UpdateAuto() {
    // Switched off, the authored connected position is kept, even if it doesn't meet the local
    // one.
    if (!AutoSetConnected) return;
    JointFrame frame = ConnectedFromLocal();
    // A point is rotated first and then moved; directions, such as the axes of the other joints,
    // must not get the move.
    PositionInConnectedEntity = frame.Position + frame.Orientation * PositionLocal;
}
QuarvelBaseJoint::Joints QuarvelBallAndSocketJoint::MakeJoints() const {
    return {PhysicsJoint::BallAndSocket(PositionLocal, PositionInConnectedEntity)};
}

void QuarvelFreeHingeJoint::UpdateAuto() {
    // The position comes from the simpler joint, and this one adds its axis. The limited hinge
    // goes on in the same way with the perpendicular axis.
    QuarvelBallAndSocketJoint::UpdateAuto();
    Connect(HingeAxisLocal, HingeAxisInConnectedEntity);
}
QuarvelBaseJoint::Joints QuarvelFreeHingeJoint::MakeJoints() const {
    // Content gives no perpendicular for a free hinge, so one is made from the axis. Leaving out
    // the smaller of y and z keeps it from being zero: the axis (0, 0, 1) gives (-1, 0, 0), while
    // the first formula would give (0, 0, 0). The two sides are worked out separately and may
    // differ in their turn about the axis, which a free hinge allows.
    auto frame = [](const glm::vec3& position, const glm::vec3& axis) {
        bool isUpright = std::abs(axis.y) > std::abs(axis.z);
        glm::vec3 perpendicular = isUpright ? glm::vec3(-axis.y, axis.x, 0) : glm::vec3(-axis.z, 0, axis.x);
        return JointFrame::FromAxes(position, axis, perpendicular);
    };
    return {PhysicsJoint::Hinge(frame(PositionLocal, HingeAxisLocal),
                                frame(PositionInConnectedEntity, HingeAxisInConnectedEntity))};
}

void QuarvelLimitedHingeJoint::UpdateAuto() {
    QuarvelFreeHingeJoint::UpdateAuto();
    Connect(PerpendicularAxisLocal, PerpendicularAxisInConnectedEntity);
}
// Unlike the free hinge, this one needs the authored perpendicular axes, as the angle between them
// is what the limits are measured by. Angles are authored in degrees and handed over in radians.
QuarvelBaseJoint::Joints QuarvelLimitedHingeJoint::MakeJoints() const {
    return {PhysicsJoint::LimitedHinge(
        JointFrame::FromAxes(PositionLocal, HingeAxisLocal, PerpendicularAxisLocal),
        JointFrame::FromAxes(PositionInConnectedEntity, HingeAxisInConnectedEntity,
                             PerpendicularAxisInConnectedEntity),
        glm::radians(MinAngle), glm::radians(MaxAngle))};
}

QuarvelBaseJoint::Joints QuarvelLimitedDistanceJoint::MakeJoints() const {
    return {
        PhysicsJoint::LimitedDistance(PositionLocal, PositionInConnectedEntity, MinDistance, MaxDistance)};
}

void QuarvelPrismaticJoint::UpdateAuto() {
    QuarvelBallAndSocketJoint::UpdateAuto();
    Connect(AxisLocal, AxisInConnectedEntity);
    Connect(PerpendicularAxisLocal, PerpendicularAxisInConnectedEntity);
}
QuarvelBaseJoint::Joints QuarvelPrismaticJoint::MakeJoints() const {
    return {PhysicsJoint::Prismatic(JointFrame::FromAxes(PositionLocal, AxisLocal, PerpendicularAxisLocal),
                                    JointFrame::FromAxes(PositionInConnectedEntity, AxisInConnectedEntity,
                                                         PerpendicularAxisInConnectedEntity),
                                    MinDistanceOnAxis, MaxDistanceOnAxis)};
}

void QuarvelRagdollJoint::UpdateAuto() {
    // Comes first so that MakeJoints gets limits that are upgraded, within range and in order,
    // even if the content was not validated before.
    OnValidate();
    QuarvelBallAndSocketJoint::UpdateAuto();
    Connect(TwistAxisLocal, TwistAxisInConnectedEntity);
    Connect(PerpendicularAxisLocal, PerpendicularAxisInConnectedEntity);
}

// Content of version 0 has its perpendicular angles 90 degrees higher: 0 to 180 becomes -90 to 90.
// Setting the version keeps a second call, which AddComponents brings about through UpdateAuto,
// from shifting them again.
void QuarvelRagdollJoint::UpgradeVersionIfNecessary() {
    if (m_Version >= 1) return;
    MinPerpendicularAngle -= 90;
    MaxPerpendicularAngle -= 90;
    m_Version = 1;
}

void QuarvelRagdollJoint::OnValidate() {
    // The upgrade has to precede the limits. Old angles of 45 and 135 become -45 and 45; limited
    // to 90 first, they would end up as -45 and 0.
    UpgradeVersionIfNecessary();
    // Limits both ends and swaps them if they are the wrong way round. With a limit of 90, a
    // minimum of 120 and a maximum of -20 become 90 and -20, and then -20 and 90.
    auto order = [](float& min, float& max, float limit) {
        min = std::clamp(min, -limit, limit);
        max = std::clamp(max, -limit, limit);
        if (max < min) std::swap(min, max);
    };
    MaxConeAngle = std::clamp(MaxConeAngle, 0.0f, 180.0f);
    order(MinPerpendicularAngle, MaxPerpendicularAngle, 90);
    order(MinTwistAngle, MaxTwistAngle, 180);
}

QuarvelBaseJoint::Joints QuarvelRagdollJoint::MakeJoints() const {
    // A ragdoll comes as two physics joints that work together, so both have to be returned. The
    // base class then gives them the same maximum impulse and connected entity.
    auto [limb, plane] = PhysicsJoint::Ragdoll(
        JointFrame::FromAxes(PositionLocal, TwistAxisLocal, PerpendicularAxisLocal),
        JointFrame::FromAxes(PositionInConnectedEntity, TwistAxisInConnectedEntity,
                             PerpendicularAxisInConnectedEntity),
        glm::radians(MaxConeAngle), glm::radians(MinPerpendicularAngle), glm::radians(MaxPerpendicularAngle),
        glm::radians(MinTwistAngle), glm::radians(MaxTwistAngle));
    return {limb, plane};
}

void QuarvelRigidJoint::UpdateAuto() {
    QuarvelBallAndSocketJoint::UpdateAuto();
    // In automatic mode the orientation follows from the poses of the bodies. Otherwise both are
    // authored by hand and may not have unit length, which a rotation needs, so they are
    // normalized.
    if (AutoSetConnected) {
        OrientationInConnectedEntity = ConnectedFromLocal().Orientation * OrientationLocal;
    } else {
        OrientationLocal = glm::normalize(OrientationLocal);
        OrientationInConnectedEntity = glm::normalize(OrientationInConnectedEntity);
    }
}
QuarvelBaseJoint::Joints QuarvelRigidJoint::MakeJoints() const {
    return {PhysicsJoint::Fixed({PositionLocal, OrientationLocal},
                                {PositionInConnectedEntity, OrientationInConnectedEntity})};
}

QuarvelBaseJoint::Joints QuarvelLimitDOFJoint::MakeJoints() const {
    std::vector<JointConstraint> locks;
    // Collects a constraint for a group of axes only if at least one is locked, so with only
    // linear locks the list holds a single entry.
    auto lock = [&](JointConstraint::Kind kind, const std::array<bool, 3>& axes) {
        if (axes != std::array<bool, 3>{}) locks.push_back({.Type = kind, .Axes = axes});
    };
    lock(JointConstraint::Kind::Linear, LockLinearAxes);
    lock(JointConstraint::Kind::Angular, LockAngularAxes);
    if (locks.empty()) return {};
    // Holds the bodies as they are placed while baking: the own side is the default frame and the
    // other side is that frame seen from the connected body. AutoSetConnected isn't consulted
    // here.
    return {PhysicsJoint::Generic({}, ConnectedFromLocal(), locks)};
}

} // namespace Quarvel::Gameplay::Core::Logic
