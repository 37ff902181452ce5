// The physics of a world: what touched what in the last simulation, and questions about where bodies are.
//
//     auto& physics = *entities.GetSingleton<PhysicsWorldSingleton>();
//     auto ground = physics.Cast({.From = from, .To = to, .Filter = filter});
//     if (ground) height = ground->Position.y;
//
// All answers are about the world as this step's simulation left it. What systems move, switch or destroy
// afterwards counts from the next simulation on.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/core/function_ref.h"
#include "engine/ecs/entity_manager.h"
#include "engine/ecs/transform.h"
#include "engine/physics/body.h"
#include "engine/physics/joint.h"

namespace Engine {

/// Two bodies touch, at least one of them with a part that raises collision events. One event a pair; A is
/// the one that was created first.
struct CollisionEvent {
    Entity EntityA;
    Entity EntityB;
    glm::vec3 Normal; ///< from B to A
    float EstimatedImpulse;
    std::span<const glm::vec3> Points; ///< at least one
};

/// A body overlaps a part that raises trigger events, which may belong to A or B. One event a pair.
struct TriggerEvent {
    Entity EntityA;
    Entity EntityB;
};

/// A joint held with more than its MaxImpulse.
struct JointImpulseEvent {
    Entity Joint;
    JointConstraint::Kind Type;
    glm::vec3 Impulse; ///< on the axes of frame A
};

/// A part of a body that a query found.
struct ColliderHit {
    Engine::Entity Entity;
    int Part;                ///< its place in the collider
    std::uint8_t CustomTags; ///< of its material
    glm::vec3 Position;      ///< on its surface
    glm::vec3 Normal;        ///< away from it
};
struct CastHit : ColliderHit {
    float Fraction; ///< of the way
};
struct DistanceHit : ColliderHit {
    float Distance; ///< 0 or less inside
};

/// Whether a query sees parts that raise trigger events.
enum class Triggers { Seen, Ignored };

/// A ray, unless something with a size is cast in its place.
struct PhysicsCast {
    glm::vec3 From{0};
    glm::vec3 To{0};
    CollisionFilter Filter;
    Triggers TriggerParts = Triggers::Seen;
    float Radius = 0;                          ///< of a sphere
    const PhysicsCollider* Collider = nullptr; ///< its convex parts, with their own space at From
    glm::quat Rotation{1, 0, 0, 0};            ///< of the collider
};

/// Two touching bodies just before the solver works on them.
struct SolverContact {
    struct Point {
        float EffectiveMass;
        float VelocityToReach; ///< along the normal; negative while the bodies may still approach
    };

    Entity EntityA;
    Entity EntityB;
    std::span<Point> Points;
    bool UseInertiaFactors = false;
    float InverseInertiaFactorA = 1; ///< 0: this contact doesn't turn body A
    float InverseInertiaFactorB = 1;
};

class PhysicsWorld {
public:
    PhysicsWorld();
    ~PhysicsWorld();
    PhysicsWorld(const PhysicsWorld&) = delete;

    glm::vec3 Gravity{0, -9.81f, 0};

    // What happened in the last simulation, in the order in which the bodies were created

    std::span<const CollisionEvent> CollisionEvents() const;
    std::span<const TriggerEvent> TriggerEvents() const;
    std::span<const JointImpulseEvent> JointImpulseEvents() const;
    std::vector<CollisionEvent> CollisionEventsOf(Entity entity) const;
    std::vector<TriggerEvent> TriggerEventsOf(Entity entity) const;

    // Questions

    /// What the cast meets first.
    std::optional<CastHit> Cast(const PhysicsCast& cast) const;
    /// One hit for each part of a body that it meets, from near to far.
    std::vector<CastHit> CastAll(const PhysicsCast& cast) const;
    /// Whether the cast meets a body that counts. It ends at the first, however far away.
    bool IsBlocked(const PhysicsCast& cast, FunctionRef<bool(Entity)> counts) const;
    /// Every part within the radius, in the order in which the bodies were created.
    std::vector<DistanceHit> OverlapSphere(const glm::vec3& center, float radius,
                                           const CollisionFilter& filter = {},
                                           Triggers triggerParts = Triggers::Seen) const;

    // Hooks for the next simulation only. Systems in front of PhysicsStepSystem add them each step

    /// False lets two bodies pass through each other.
    std::vector<std::function<bool(Entity a, Entity b)>> PairFilters;
    /// Each may change a contact in turn.
    std::vector<std::function<void(SolverContact& contact)>> ContactModifiers;

    // The steps of a simulation, for the systems that run them

    /// Makes the bodies follow the entities.
    void Build(EntityManager& entities);
    void Simulate(float deltaTime);
    /// Writes where the bodies have come to.
    void Export(EntityManager& entities);
    /// Forgets every body and all that the solver remembers: what follows is as in a new world.
    void Reset();

private:
    struct Simulation;
    std::unique_ptr<Simulation> _simulation;
};

/// On one entity of every world that has physics.
struct PhysicsWorldSingleton {
    PhysicsWorld* Physics = nullptr;

    PhysicsWorld* operator->() const { return Physics; }
    PhysicsWorld& operator*() const { return *Physics; }
};

} // namespace Engine
