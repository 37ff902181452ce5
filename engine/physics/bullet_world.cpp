#include "engine/physics/simulation.h"

namespace Engine::Physics {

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
        body->predictIntegratedTransform(deltaTime * FreeShare(Body::Of(body), deltaTime), moved);
        body->setCenterOfMassTransform(moved);
        updateSingleAabb(body);
    }
}

/// How much of its way a body may go. One that would leave its own place within the step could jump over a
/// wall: it stops there with its speed, and the next step lets it hit.
float BulletWorld::FreeShare(Body& body, float deltaTime) const {
    btVector3 way = body.Rigid.getLinearVelocity() * deltaTime;
    bool isFast = way.length2() > body.CoreRadius * body.CoreRadius;
    // If it hit nothing there, the obstacle was beside its core only.
    bool mayStop = isFast && body.Core && body.Motion == Motion::Dynamic && !body.WasStopped;
    body.WasStopped = false;
    if (!mayStop) return 1;

    btVector3 from = body.PoseOf(*body.Core).getOrigin();
    float free = 1;
    PhysicsCast cast{.From = FromBullet(from), .To = FromBullet(from + way), .Filter = body.Collider.Filter};
    // A little thinner than the body, so that it slides along walls, and touches what it has reached.
    cast.Radius = body.CoreRadius * 0.9f;
    RunCast(*getBroadphase(), cast, [&](const Body& other, const CastHit& hit) {
        // What it only grazes, it can't jump over, and a wall beside it doesn't tell whether the floor is
        // near.
        bool stops = &other != &body && -way.dot(ToBullet(hit.Normal)) > body.CoreRadius / 2 &&
                     IsSolid(other.Collider.Parts[hit.Part].Material.Response) &&
                     static_cast<const ContactDispatcher*>(getDispatcher())->MayTouch(body, other);
        if (stops) free = hit.Fraction;
        return free;
    });
    body.WasStopped = free < 1;
    return free;
}

} // namespace Engine::Physics
