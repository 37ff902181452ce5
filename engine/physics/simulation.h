// The Bullet world behind a PhysicsWorld, and how entities and their bodies follow each other.
#pragma once

#include <deque>

#include "engine/core/function_ref.h"
#include "engine/physics/bullet_joint.h"
#include "engine/physics/bullet_shapes.h"
#include "engine/physics/contact_solver.h"
#include "engine/physics/physics_world.h"

namespace Engine::Physics {

enum class Motion { Fixed, Kinematic, Dynamic };

struct Body {
    explicit Body(Engine::Entity entity);

    Engine::Entity Entity;
    int Order = 0;   ///< its place among all bodies, in creation order
    int BuiltIn = 0; ///< the last build that met the entity
    bool InWorld = false;

    // What the entity said when the body last followed it
    PhysicsCollider Collider;
    PhysicsMass Mass;
    Physics::Motion Motion = Motion::Fixed;
    LocalTransform Pose; ///< in the world
    PhysicsVelocity Velocity;

    // What was made of it. Bullet wants its origin in the centre of mass and its axes along the inertia's
    btTransform Frame = btTransform::getIdentity(); ///< of the Bullet body, in the entity's space
    std::vector<BulletPart> Parts;
    btCompoundShape Compound{false}; ///< holds the parts unless a single one needs no offset
    btRigidBody Rigid;
    const BulletPart* Core = nullptr;     ///< the thickest part that collides
    float CoreRadius = 0;                 ///< of a ball that fits into it
    bool WasStopped = false;              ///< in front of an obstacle, by the last step
    bool IsReported = false;              ///< some part raises collision events
    std::vector<const Body*> PassThrough; ///< joined bodies that it doesn't collide with

    btTransform PoseOf(const BulletPart& part) const { return Rigid.getWorldTransform() * part.Pose; }
    static Body& Of(const btCollisionObject* object) { return *static_cast<Body*>(object->getUserPointer()); }
};

/// Tells of what a cast meets, in any order. The report says up to which fraction it still wants to hear
/// more.
void RunCast(const btBroadphaseInterface& broadphase, const PhysicsCast& cast,
             FunctionRef<float(const Body& body, const CastHit& hit)> report);

/// With the one contact that Bullet finds at a time, an upright capsule would rock its way into a wall.
class CollisionConfiguration : public btDefaultCollisionConfiguration {
public:
    CollisionConfiguration();
    btCollisionAlgorithmCreateFunc* getCollisionAlgorithmCreateFunc(int typeA, int typeB) override;

private:
    btConvexConvexAlgorithm::CreateFunc _capsuleOnFace{m_pdSolver};
};

/// Decides each step anew which pairs touch, and sorts out what touching means.
class ContactDispatcher : public btCollisionDispatcher {
public:
    explicit ContactDispatcher(btCollisionConfiguration* configuration);

    bool MayTouch(const Body& a, const Body& b) const;

    const PhysicsWorld* Hooks = nullptr;
    btOverlappingPairCache* Pairs = nullptr;
    std::vector<std::pair<int, int>> Overlaps; ///< with parts that raise trigger events, by creation order

private:
    static void OnPair(btBroadphasePair& pair, btCollisionDispatcher& dispatcher,
                       const btDispatcherInfo& info);
};

/// Bullet's world without sleep and islands.
class BulletWorld : public btDiscreteDynamicsWorld {
public:
    using btDiscreteDynamicsWorld::btDiscreteDynamicsWorld;

    void Step(float deltaTime, std::span<btTypedConstraint*> joints);
    /// Boxes follow whenever a body moves, so that queries find it where it is.
    void updateAabbs() override {}

private:
    std::span<btRigidBody*> Moving() {
        int count = m_nonStaticRigidBodies.size();
        return {count > 0 ? &m_nonStaticRigidBodies[0] : nullptr, static_cast<std::size_t>(count)};
    }
    float FreeShare(Body& body, float deltaTime) const;

    std::vector<btCollisionObject*> _solved;
};

} // namespace Engine::Physics

namespace Engine {

struct PhysicsWorld::Simulation {
    Simulation();
    ~Simulation();

    void Build(EntityManager& entities, const glm::vec3& gravity);
    void Simulate(PhysicsWorld& hooks, float deltaTime);
    void Export(EntityManager& entities);

    Physics::Body* Find(Entity entity) const {
        Physics::Body* body = entity.Index < _bodies.size() ? _bodies[entity.Index].get() : nullptr;
        return body && body->Entity == entity ? body : nullptr;
    }

    Physics::CollisionConfiguration Configuration;
    Physics::ContactDispatcher Dispatcher{&Configuration};
    btDbvtBroadphase Broadphase;
    Physics::ContactSolver Solver;
    Physics::BulletWorld World{&Dispatcher, &Broadphase, &Solver, &Configuration};

    std::vector<CollisionEvent> Collisions;
    std::vector<TriggerEvent> Triggers;
    std::vector<JointImpulseEvent> JointImpulses;

private:
    void Follow(EntityManager& entities, Physics::Body& body, const PhysicsCollider& collider,
                const LocalTransform& transform);
    void Reshape(Physics::Body& body, float scale);
    void Place(Physics::Body& body, const LocalTransform& pose);
    void Drive(Physics::Body& body, const PhysicsVelocity& velocity);
    void Remove(Physics::Body& body);
    void BuildJoints(EntityManager& entities);
    void ReadCollisions();
    void ReadOverlaps();
    void ReadJoints(float deltaTime);

    std::vector<std::unique_ptr<Physics::Body>> _bodies; ///< by the entity's index
    std::vector<Physics::Body*> _order;                  ///< in creation order
    std::vector<Physics::Body*> _before;                 ///< those of the build before
    std::deque<Physics::BulletJoint> _joints;            ///< stateless: made anew for each step
    std::vector<glm::vec3> _points;                      ///< of the collision events
    int _build = 0;
};

} // namespace Engine
