// Joints as authored: a component on one body names the other. Angles are in degrees, distances in metres.
//
// The side of the connected body ("...InConnectedEntity") follows from where the two bodies stand, unless
// AutoSetConnected is off.
#pragma once

#include "engine/physics/physics_authoring.h"
#include "simulation/framework/baked_authoring.h"
#include "simulation/setup/body_initialization.h"

namespace Quarvel::Gameplay::Core::Logic {

class QuarvelBaseBodyPairConnector : public BakedAuthoring {
public:
    Ref<PhysicsBodyAuthoring> ConnectedBody; ///< null: the world
    FIELDS(QuarvelBaseBodyPairConnector, ConnectedBody);

    PhysicsBodyAuthoring* LocalBody() const { return Object().Find<PhysicsBodyAuthoring>(); }
    /// Leads from the space of the own body into that of the connected one.
    JointFrame ConnectedFromLocal() const;
};

class QuarvelBaseJoint : public QuarvelBaseBodyPairConnector {
public:
    bool EnableCollision = false;                                 ///< between the two bodies
    glm::vec3 MaxImpulse{std::numeric_limits<float>::infinity()}; ///< above it the joint raises events
    FIELDS_OF(QuarvelBaseJoint, QuarvelBaseBodyPairConnector, EnableCollision, MaxImpulse);

    /// Sets the side of the connected body.
    virtual void UpdateAuto() {}

protected:
    using Joints = decltype(QuarvelJointInitializationData::JointsData);

    void AddComponents(Baker& baker) final;
    virtual Joints MakeJoints() const = 0;
};

class QuarvelBallAndSocketJoint : public QuarvelBaseJoint {
public:
    bool EditPivots = false;
    bool AutoSetConnected = true;
    glm::vec3 PositionLocal{0};
    glm::vec3 PositionInConnectedEntity{0};
    FIELDS_OF(QuarvelBallAndSocketJoint, QuarvelBaseJoint, EditPivots, AutoSetConnected, PositionLocal,
              PositionInConnectedEntity);

    void UpdateAuto() override;

protected:
    Joints MakeJoints() const override;

    /// A direction of the own body, as the connected one has it.
    void Connect(const glm::vec3& local, glm::vec3& connected) const {
        if (AutoSetConnected) connected = ConnectedFromLocal().Orientation * local;
    }
};

class QuarvelFreeHingeJoint : public QuarvelBallAndSocketJoint {
public:
    bool EditAxes = false;
    glm::vec3 HingeAxisLocal{0};
    glm::vec3 HingeAxisInConnectedEntity{0};
    FIELDS_OF(QuarvelFreeHingeJoint, QuarvelBallAndSocketJoint, EditAxes, HingeAxisLocal,
              HingeAxisInConnectedEntity);

    void UpdateAuto() override;

protected:
    Joints MakeJoints() const override;
};

class QuarvelLimitedHingeJoint : public QuarvelFreeHingeJoint {
public:
    bool EditLimits = false;
    glm::vec3 PerpendicularAxisLocal{0};
    glm::vec3 PerpendicularAxisInConnectedEntity{0};
    float MinAngle = 0;
    float MaxAngle = 0;
    FIELDS_OF(QuarvelLimitedHingeJoint, QuarvelFreeHingeJoint, EditLimits, PerpendicularAxisLocal,
              PerpendicularAxisInConnectedEntity, MinAngle, MaxAngle);

    void UpdateAuto() override;

protected:
    Joints MakeJoints() const override;
};

class QuarvelLimitedDistanceJoint : public QuarvelBallAndSocketJoint {
public:
    float MinDistance = 0;
    float MaxDistance = 0;
    FIELDS_OF(QuarvelLimitedDistanceJoint, QuarvelBallAndSocketJoint, MinDistance, MaxDistance);

protected:
    Joints MakeJoints() const override;
};

class QuarvelPrismaticJoint : public QuarvelBallAndSocketJoint {
public:
    glm::vec3 AxisLocal{0};
    glm::vec3 AxisInConnectedEntity{0};
    glm::vec3 PerpendicularAxisLocal{0};
    glm::vec3 PerpendicularAxisInConnectedEntity{0};
    float MinDistanceOnAxis = 0;
    float MaxDistanceOnAxis = 0;
    FIELDS_OF(QuarvelPrismaticJoint, QuarvelBallAndSocketJoint, AxisLocal, AxisInConnectedEntity,
              PerpendicularAxisLocal, PerpendicularAxisInConnectedEntity, MinDistanceOnAxis,
              MaxDistanceOnAxis);

    void UpdateAuto() override;

protected:
    Joints MakeJoints() const override;
};

class QuarvelRagdollJoint : public QuarvelBallAndSocketJoint {
public:
    bool EditAxes = false;
    bool EditLimits = false;
    int m_Version = 0; ///< write 1; in version 0 the perpendicular angles lay 90 degrees higher
    glm::vec3 TwistAxisLocal{0};
    glm::vec3 TwistAxisInConnectedEntity{0};
    glm::vec3 PerpendicularAxisLocal{0};
    glm::vec3 PerpendicularAxisInConnectedEntity{0};
    float MaxConeAngle = 0;
    float MinPerpendicularAngle = 0;
    float MaxPerpendicularAngle = 0;
    float MinTwistAngle = 0;
    float MaxTwistAngle = 0;
    FIELDS_OF(QuarvelRagdollJoint, QuarvelBallAndSocketJoint, EditAxes, EditLimits, m_Version, TwistAxisLocal,
              TwistAxisInConnectedEntity, PerpendicularAxisLocal, PerpendicularAxisInConnectedEntity,
              MaxConeAngle, MinPerpendicularAngle, MaxPerpendicularAngle, MinTwistAngle, MaxTwistAngle);

    void UpdateAuto() override;
    void UpgradeVersionIfNecessary();
    /// Brings the limits into their ranges and into their order.
    void OnValidate();

protected:
    Joints MakeJoints() const override;
};

class QuarvelRigidJoint : public QuarvelBallAndSocketJoint {
public:
    glm::quat OrientationLocal{1, 0, 0, 0};
    glm::quat OrientationInConnectedEntity{1, 0, 0, 0};
    FIELDS_OF(QuarvelRigidJoint, QuarvelBallAndSocketJoint, OrientationLocal, OrientationInConnectedEntity);

    void UpdateAuto() override;

protected:
    Joints MakeJoints() const override;
};

/// The connected body keeps to the locked axes of the own one.
class QuarvelLimitDOFJoint : public QuarvelBaseJoint {
public:
    std::array<bool, 3> LockLinearAxes{};
    std::array<bool, 3> LockAngularAxes{};
    FIELDS_OF(QuarvelLimitDOFJoint, QuarvelBaseJoint, LockLinearAxes, LockAngularAxes);

protected:
    Joints MakeJoints() const override;
};

} // namespace Quarvel::Gameplay::Core::Logic
