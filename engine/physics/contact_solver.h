// Bullet's solver with bounded depenetration, and a look at each contact before it is solved.
#pragma once

#include <functional>
#include <vector>

#include "engine/physics/bullet.h"
#include "engine/physics/physics_world.h"

namespace Engine::Physics {

class ContactSolver : public btSequentialImpulseConstraintSolver {
public:
    const std::vector<std::function<void(SolverContact&)>>* Modifiers = nullptr;

private:
    /// Metres a second at which overlapping bodies are moved apart.
    static constexpr float MaximumDepenetration = 3;

    void convertContacts(btPersistentManifold** manifolds, int count,
                         const btContactSolverInfo& info) override;
    void Correct(btSolverConstraint& contact, const btContactSolverInfo& info) const;
    void Modify(const btPersistentManifold& manifold, int firstContact, int firstFriction, int firstRolling);
    SolverContact::Point PointOf(const btSolverConstraint& row) const;
    float ApproachSpeed(const btSolverConstraint& row) const;
    void ScaleInertia(btConstraintArray& rows, int first, const SolverContact& contact);

    std::vector<SolverContact::Point> _points;
};

} // namespace Engine::Physics
