#include "engine/physics/simulation.h"

namespace Engine::Physics {

namespace {

/// The first thing in a body's way that would stop it.
struct Obstacle : btCollisionWorld::ClosestConvexResultCallback {
    Obstacle(const Body& body, const btVector3& to, const ContactDispatcher& dispatcher)
        : ClosestConvexResultCallback(body.Rigid.getWorldTransform().getOrigin(), to), Self(body),
          Dispatcher(dispatcher) {}

    bool needsCollision(btBroadphaseProxy* proxy) const override {
        const Body& other = Body::Of(static_cast<btCollisionObject*>(proxy->m_clientObject));
        return &other != &Self && other.IsSolid && Dispatcher.MayTouch(Self, other);
    }

    const Body& Self;
    const ContactDispatcher& Dispatcher;
};

} // namespace

void BulletWorld::Step(float deltaTime, std::span<btTypedConstraint*> joints) {
    applyGravity();
    for (btRigidBody* body : Moving()) {
        if (!body->isKinematicObject()) body->applyDamping(deltaTime);
    }
    performDiscreteCollisionDetection();

    getSolverInfo().m_timeStep = deltaTime;
    auto* dispatcher = static_cast<btCollisionDispatcher*>(getDispatcher());
    _solved.assign(Moving().begin(), Moving().end());
    if (!_solved.empty()) {
        m_constraintSolver->solveGroup(_solved.data(), static_cast<int>(_solved.size()),
                                       dispatcher->getInternalManifoldPointer(),
                                       dispatcher->getNumManifolds(), joints.data(),
                                       static_cast<int>(joints.size()), getSolverInfo(), nullptr, dispatcher);
    }
    clearForces();

    for (btRigidBody* body : Moving()) {
        btTransform moved;
        body->predictIntegratedTransform(deltaTime * FreeShare(*body, deltaTime), moved);
        body->setCenterOfMassTransform(moved);
        updateSingleAabb(body);
    }
}

/// How much of its way a body may go. One that would leave its own place within the step could jump over a
/// wall: it stops there with its speed, and the next step lets it hit.
float BulletWorld::FreeShare(const btRigidBody& rigid, float deltaTime) const {
    const Body& body = Body::Of(&rigid);
    btVector3 way = rigid.getLinearVelocity() * deltaTime;
    if (way.length2() <= body.Radius * body.Radius || body.Motion != Motion::Dynamic || !body.IsSolid)
        return 1;
    btTransform from(btQuaternion::getIdentity(), rigid.getWorldTransform().getOrigin());
    btTransform to(btQuaternion::getIdentity(), from.getOrigin() + way);
    Obstacle obstacle(body, to.getOrigin(), static_cast<const ContactDispatcher&>(*getDispatcher()));
    // A little smaller than the body, so that it slides along walls, and touches what it has reached.
    btSphereShape ball(body.Radius * 0.9f);
    convexSweepTest(&ball, from, to, obstacle);
    return obstacle.m_closestHitFraction;
}

} // namespace Engine::Physics
