// A joint as rows for Bullet's solver. It remembers nothing from step to step.
#pragma once

#include "engine/physics/bullet.h"
#include "engine/physics/joint.h"

namespace Engine::Physics {

class BulletJoint : public btTypedConstraint {
public:
    /// The frames are in the spaces of the Bullet bodies.
    BulletJoint(Engine::Entity entity, const PhysicsJoint& joint, btRigidBody& a, const btTransform& frameA,
                btRigidBody& b, const btTransform& frameB);

    /// What held the constraint in the last step, on the axes of frame A.
    glm::vec3 ImpulseOf(const JointConstraint& constraint, float deltaTime) const;

    const Engine::Entity Entity;
    const PhysicsJoint Joint;

private:
    struct Row {
        btVector3 Axis;
        float Value; ///< how far the bodies are apart along or about the axis
        float Min, Max;
    };

    void getInfo1(btConstraintInfo1* info) override;
    void getInfo2(btConstraintInfo2* info) override;
    void setParam(int, btScalar, int) override {}
    btScalar getParam(int, int) const override { return 0; }

    void AddLinear(const JointConstraint& constraint);
    void AddAngular(const JointConstraint& constraint);
    void Add(const JointConstraint& constraint, const Row& row);

    btTransform _frameA, _frameB;
    btJointFeedback _feedback{};

    // While getInfo2 runs
    btTransform _worldA, _worldB;
    btConstraintInfo2* _info = nullptr;
    int _row = 0;
};

} // namespace Engine::Physics
