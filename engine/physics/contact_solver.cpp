/*
 * Adjusts the rows that Bullet builds for each contact before its solver iterates over them. For
 * one manifold after another, Bullet appends its rows to shared pools, then the depenetration is
 * bounded and the bounce completed, and last the modifiers may change what is left. Modifiers see
 * a target velocity and an effective mass per point, which are worked out from a row and then
 * written back by the reverse formula.
 */
#include "engine/physics/contact_solver.h"

#include "engine/physics/simulation.h"

namespace Engine::Physics {

void ContactSolver::convertContacts(btPersistentManifold** manifolds, int count,
                                    const btContactSolverInfo& info) {
    for (int i = 0; i < count; i++) {
        // Bullet appends to the pools, so whatever lies beyond these sizes after the call belongs
        // to this manifold.
        int firstContact = m_tmpSolverContactConstraintPool.size();
        int firstFriction = m_tmpSolverContactFrictionConstraintPool.size();
        int firstRolling = m_tmpSolverContactRollingFrictionConstraintPool.size();
        convertContact(manifolds[i], info);
        for (int row = firstContact; row < m_tmpSolverContactConstraintPool.size(); row++)
            Correct(m_tmpSolverContactConstraintPool[row], info);
        // Modifiers must point to a list by now, even if to an empty one. A manifold that yielded
        // no rows isn't shown to them.
        if (!Modifiers->empty() && firstContact < m_tmpSolverContactConstraintPool.size()) {
            Modify(*manifolds[i], firstContact, firstFriction, firstRolling);
        }
    }
}

void ContactSolver::Correct(btSolverConstraint& contact, const btContactSolverInfo& info) const {
    // The right-hand sides are impulses, a velocity times this effective mass. With a mass of 2
    // the limit of 3 metres a second becomes 6.
    float mass = contact.m_jacDiagABInv;
    contact.m_rhsPenetration = std::min(contact.m_rhsPenetration, MaximumDepenetration * mass);

    // Bullet slows a body down to close the last gap gently, and lets it bounce with what is left. It shall
    // bounce with all it had, in the step in which it arrives.
    const auto& point = *static_cast<const btManifoldPoint*>(contact.m_originalContactPoint);
    // The speed that would close the gap within just this step.
    float gap = point.getDistance() / info.m_timeStep;
    float speed = -ApproachSpeed(contact);
    if (gap <= 0 || point.m_combinedRestitution <= 0 || speed < info.m_restitutionVelocityThreshold) return;
    // Say the gap needs 0.5, the speed is 4 and the restitution 0.5: Bullet aims at 2 - 0.5 = 1.5,
    // and adding the gap restores 2. At a speed of 0.3 the body doesn't arrive yet, so the bounce
    // of 0.15 is taken out and waits for a later step.
    contact.m_rhs += mass * (speed > gap ? gap : -point.m_combinedRestitution * speed);
}

/// The speed along the row's direction before solving, as Bullet has put it into the row.
float ContactSolver::ApproachSpeed(const btSolverConstraint& row) const {
    // The result is negative while the bodies approach. The external impulses bring in this step's
    // forces, which the row already accounts for.
    const btSolverBody& a = m_tmpSolverBodyPool[row.m_solverBodyIdA];
    const btSolverBody& b = m_tmpSolverBodyPool[row.m_solverBodyIdB];
    return row.m_contactNormal1.dot(a.m_linearVelocity + a.m_externalForceImpulse) +
           row.m_relpos1CrossNormal.dot(a.m_angularVelocity + a.m_externalTorqueImpulse) +
           row.m_contactNormal2.dot(b.m_linearVelocity + b.m_externalForceImpulse) +
           row.m_relpos2CrossNormal.dot(b.m_angularVelocity + b.m_externalTorqueImpulse);
}

// Undoes Bullet's formula, impulse = (target - approach) * mass. With a mass of 2, right-hand
// sides of 6 and 2 and an approach of -3, the target is 8 / 2 - 3 = 1.
SolverContact::Point ContactSolver::PointOf(const btSolverConstraint& row) const {
    float mass = row.m_jacDiagABInv;
    if (mass <= 0) return {0, 0};
    return {mass, (row.m_rhs + row.m_rhsPenetration) / mass + ApproachSpeed(row)};
}

void ContactSolver::Modify(const btPersistentManifold& manifold, int firstContact, int firstFriction,
                           int firstRolling) {
    btConstraintArray& rows = m_tmpSolverContactConstraintPool;
    _points.clear();
    for (int i = firstContact; i < rows.size(); i++)
        _points.push_back(PointOf(rows[i]));
    SolverContact contact{Body::Of(manifold.getBody0()).Entity, Body::Of(manifold.getBody1()).Entity,
                          _points};
    // Each modifier sees what the ones before it have changed.
    for (auto& modify : *Modifiers)
        modify(contact);

    for (int i = firstContact; i < rows.size(); i++) {
        btSolverConstraint& row = rows[i];
        SolverContact::Point old = PointOf(row), point = _points[i - firstContact];
        if (old.EffectiveMass <= 0) continue;
        // What only moves the bodies apart keeps its share of the velocity.
        float share = old.VelocityToReach != 0 ? point.VelocityToReach / old.VelocityToReach : 1;
        // If 1 of an old target of 4 was depenetration and a modifier halves the target to 2, 0.5
        // of it remains depenetration.
        float apart = row.m_rhsPenetration / old.EffectiveMass * share;
        row.m_rhs = (point.VelocityToReach - apart - ApproachSpeed(row)) * point.EffectiveMass;
        row.m_rhsPenetration = apart * point.EffectiveMass;
        row.m_jacDiagABInv = point.EffectiveMass;
    }
    if (!contact.UseInertiaFactors) return;
    // Friction and rolling rows get the same factors as the normal ones, so that the whole contact
    // agrees on how easily the bodies turn.
    ScaleInertia(rows, firstContact, contact);
    ScaleInertia(m_tmpSolverContactFrictionConstraintPool, firstFriction, contact);
    ScaleInertia(m_tmpSolverContactRollingFrictionConstraintPool, firstRolling, contact);
}

// The angular component is the spin that a unit of impulse gives. Scaling it acts like scaling the
// inverse inertia, but for this contact only; a factor of 0 keeps the contact from turning the
// body.
void ContactSolver::ScaleInertia(btConstraintArray& rows, int first, const SolverContact& contact) {
    for (int i = first; i < rows.size(); i++) {
        btSolverConstraint& row = rows[i];
        auto scale = [&](int body, btVector3& turn, float factor) {
            // Bullet has started with the last step's impulse already: take the difference back.
            m_tmpSolverBodyPool[body].internalApplyImpulse(btVector3(0, 0, 0), turn * (factor - 1),
                                                           row.m_appliedImpulse);
            // This has to follow the correction, which needs the unscaled value: with a factor of
            // 0 it applies -1 times the old spin and so cancels it.
            turn *= factor;
        };
        scale(row.m_solverBodyIdA, row.m_angularComponentA, contact.InverseInertiaFactorA);
        scale(row.m_solverBodyIdB, row.m_angularComponentB, contact.InverseInertiaFactorB);
    }
}

} // namespace Engine::Physics
