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
        return &other != &Self && IsSolid(other) && Dispatcher.MayTouch(Self, other);
    }
    static bool IsSolid(const Body& body) {
        return std::any_of(
            body.Collider.Parts.begin(), body.Collider.Parts.end(), [](const ColliderPart& part) {
                return part.Material.Response == CollisionResponse::Collide ||
                       part.Material.Response == CollisionResponse::CollideRaiseCollisionEvents;
            });
    }

    const Body& Self;
    const ContactDispatcher& Dispatcher;
};

} // namespace

void BulletWorld::Step(float deltaTime, std::span<btTypedConstraint*> joints) {
    applyGravity();
    predictUnconstraintMotion(deltaTime);
    for (btRigidBody* body : Moving()) {
        if (body->isKinematicObject()) {
            body->predictIntegratedTransform(deltaTime, body->getInterpolationWorldTransform());
        }
    }
    createPredictiveContacts(deltaTime);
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
    integrateTransforms(deltaTime);
    for (btRigidBody* body : Moving()) {
        if (!body->isKinematicObject()) continue;
        btTransform moved;
        body->predictIntegratedTransform(deltaTime, moved);
        body->setCenterOfMassTransform(moved);
        body->setInterpolationWorldTransform(moved);
    }
    clearForces();
    updateAabbs(); // queries look for the bodies where they are now
}

void BulletWorld::updateAabbs() {
    for (btRigidBody* body : Moving())
        updateSingleAabb(body);
}

/// A body that would leave its own place within the step could jump over a wall: what it would meet becomes a
/// contact now.
void BulletWorld::createPredictiveContacts(btScalar deltaTime) {
    releasePredictiveContacts();
    const auto& dispatcher = static_cast<const ContactDispatcher&>(*getDispatcher());
    for (btRigidBody* rigid : Moving()) {
        const Body& body = Body::Of(rigid);
        btVector3 way = rigid->getLinearVelocity() * deltaTime;
        if (body.Motion != Motion::Dynamic || way.length2() <= body.Radius * body.Radius) continue;
        if (!Obstacle::IsSolid(body)) continue;
        btTransform from(btQuaternion::getIdentity(), rigid->getWorldTransform().getOrigin());
        btTransform to(btQuaternion::getIdentity(), from.getOrigin() + way);
        Obstacle obstacle(body, to.getOrigin(), dispatcher);
        // Smaller than the body, so that it may slide along a wall.
        btSphereShape ball(body.Radius * 0.5f);
        convexSweepTest(&ball, from, to, obstacle);
        if (!obstacle.hasHit()) continue;

        const btCollisionObject* other = obstacle.m_hitCollisionObject;
        const btVector3& normal = obstacle.m_hitNormalWorld;
        btVector3 nearest = from.getOrigin() - normal * body.Radius;
        float distance = -way.dot(normal) * obstacle.m_closestHitFraction + ball.getRadius() - body.Radius;
        btManifoldPoint point(rigid->getWorldTransform().invXform(nearest),
                              other->getWorldTransform().invXform(obstacle.m_hitPointWorld), normal,
                              std::max(distance, 0.0f));
        point.m_positionWorldOnA = nearest;
        point.m_positionWorldOnB = obstacle.m_hitPointWorld;
        btPersistentManifold* manifold = getDispatcher()->getNewManifold(rigid, other);
        m_predictiveManifolds.push_back(manifold);
        manifold->addManifoldPoint(point, true);
    }
}

} // namespace Engine::Physics
