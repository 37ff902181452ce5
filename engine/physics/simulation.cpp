/*
 * Mirrors entities that have a collider and a transform into Bullet bodies, steps them and writes
 * the outcome back. Build brings the bodies in line with the components and then makes the joints,
 * Simulate steps the world and collects its events, and Export hands the poses and velocities of
 * moving bodies to their entities. A body remembers what its entity last said, and Export renews
 * that memory, so that the next Build can tell which values were changed from elsewhere.
 * Body.Frame links both spaces: Bullet's transform is the entity's world pose times Frame.
 */
#include "engine/physics/simulation.h"

#include "engine/core/log.h"

namespace Engine {

using namespace Physics;

namespace {

bool IsFinite(const glm::vec3& v) {
    // One infinite or NaN component spoils the sum, and opposite infinities add up to NaN, so one
    // test covers all three.
    return std::isfinite(v.x + v.y + v.z);
}

btTransform ToBullet(const LocalTransform& pose) {
    // The scale is left out because a Bullet transform has none; Reshape works it into the shapes.
    return Physics::ToBullet(pose.Position, glm::normalize(pose.Rotation));
}

bool IsIdentity(const btTransform& transform) {
    constexpr float tolerance = 1e-6f;
    // W is squared because q and -q are the same turn. It is the cosine of half the angle, so
    // turns below about 0.002 radians pass.
    return transform.getOrigin().length2() < tolerance * tolerance &&
           transform.getRotation().getW() * transform.getRotation().getW() > 1 - tolerance;
}

LocalTransform PoseOf(const glm::mat4& matrix) {
    // Takes the scale to be the same along all axes: a first column of (0, 2, 0) gives 2. It is
    // divided out first because quat_cast expects a pure rotation.
    float scale = glm::length(glm::vec3(matrix[0]));
    return {glm::vec3(matrix[3]), scale, glm::normalize(glm::quat_cast(glm::mat3(matrix) / scale))};
}

} // namespace

Body::Body(Engine::Entity entity)
    : Entity(entity), Rigid(btRigidBody::btRigidBodyConstructionInfo(0, nullptr, &Compound)) {
    // Body::Of casts this pointer back, so a Body must keep its address; the unique_ptr in _bodies
    // sees to that when the vector grows.
    Rigid.setUserPointer(this);
    Rigid.setActivationState(DISABLE_DEACTIVATION);
    // Keeps the world from putting its own gravity on the body, which gets a scaled one in Build.
    Rigid.setFlags(Rigid.getFlags() | BT_DISABLE_WORLD_GRAVITY);
}

PhysicsWorld::Simulation::Simulation() {
    Dispatcher.Pairs = Broadphase.getOverlappingPairCache();
    World.getDispatchInfo().m_useContinuous = false; // a body's box is where the body is
    // Bodies that lie deeper in each other are moved apart without getting any speed from it.
    World.getSolverInfo().m_splitImpulsePenetrationThreshold = -0.01f;
}

PhysicsWorld::Simulation::~Simulation() {
    // _bodies is destroyed before World, which would otherwise be left with pointers to dead
    // bodies.
    for (auto& body : _bodies) {
        if (body) Remove(*body);
    }
}

void PhysicsWorld::Simulation::Remove(Body& body) {
    if (body.InWorld) World.removeRigidBody(&body.Rigid);
    body.InWorld = false;
}

void PhysicsWorld::Simulation::Build(EntityManager& entities, const glm::vec3& gravity) {
    _build++;
    // The old order becomes the list of candidates for removal, and both vectors keep their
    // memory.
    _before.swap(_order);
    _order.clear();
    for (auto [entity, collider, transform] : entities.Each<const PhysicsCollider, const LocalTransform>()) {
        if (entity.Index >= _bodies.size()) _bodies.resize(entity.Index + 1);
        std::unique_ptr<Body>& body = _bodies[entity.Index];
        // An index can come back with another entity. The old body must then leave _before as
        // well, or the loop below would read it after it was freed.
        if (!body || body->Entity != entity) {
            if (body) {
                Remove(*body);
                std::erase(_before, body.get());
            }
            body = std::make_unique<Body>(entity);
        }
        body->BuiltIn = _build;
        body->Order = static_cast<int>(_order.size());
        body->PassThrough.clear();
        _order.push_back(body.get());
        Follow(entities, *body, collider, transform);
        if (body->Motion == Motion::Dynamic) {
            const auto* factor = entities.Find<PhysicsGravityFactor>(entity);
            // The factor scales the acceleration: (0, -10, 0) with a factor of 0.5 gives (0, -5,
            // 0).
            body->Rigid.setGravity(Physics::ToBullet(gravity * (factor ? factor->Value : 1)));
            const auto* damping = entities.Find<PhysicsDamping>(entity);
            // Set to zero without the component, since the body outlives the build and would keep
            // its earlier damping.
            body->Rigid.setDamping(damping ? damping->Linear : 0, damping ? damping->Angular : 0);
        }
    }
    // What wasn't met in this build has lost its entity or one of the two components. The stale
    // pointers left in _before are never followed: the next build swaps them into _order and
    // clears it.
    for (Body* body : _before) {
        if (body->BuiltIn == _build) continue;
        Remove(*body);
        _bodies[body->Entity.Index].reset();
    }
    // Comes last because joints need the final Frame and Pose of both bodies, and Find must no
    // longer return those just dropped.
    BuildJoints(entities);
}

void PhysicsWorld::Simulation::Follow(EntityManager& entities, Body& body, const PhysicsCollider& collider,
                                      const LocalTransform& transform) {
    const auto* velocity = entities.Find<PhysicsVelocity>(body.Entity);
    const auto* mass = entities.Find<PhysicsMass>(body.Entity);
    const auto* override = entities.Find<PhysicsMassOverride>(body.Entity);
    bool isHeld = !mass || mass->InverseMass <= 0 || (override && override->IsKinematic);
    // Without a velocity a body is fixed, even if it has a mass. With one, it is dynamic only if
    // its inverse mass is positive and no override holds it.
    Motion motion = !velocity ? Motion::Fixed : isHeld ? Motion::Kinematic : Motion::Dynamic;
    PhysicsMass newMass = velocity && mass ? *mass : PhysicsMass{.InverseMass = 0};
    // A child's transform is relative to its parent, while Bullet and body.Pose work in world
    // space.
    LocalTransform pose = entities.Has<Parent>(body.Entity)
                              ? PoseOf(Transforms::ComputeWorldMatrix(entities, body.Entity))
                              : transform;

    body.Collider.Filter = collider.Filter;
    bool reshaped = !body.InWorld || motion != body.Motion || newMass != body.Mass ||
                    pose.Scale != body.Pose.Scale || collider.Parts != body.Collider.Parts;
    if (reshaped) {
        // Collision groups are given when a body is added, so one that turns fixed or stops being
        // so must be taken out and added again below. Kinematic and dynamic bodies share a group
        // and can stay.
        bool changesSides = (motion == Motion::Fixed) != (body.Motion == Motion::Fixed);
        if (changesSides) Remove(body);
        body.Collider.Parts = collider.Parts;
        body.Motion = motion;
        body.Mass = newMass;
        Reshape(body, pose.Scale);
    }
    // A new shape can bring a new Frame, so Bullet's transform must be set again even where the
    // entity's pose is unchanged.
    bool moved = reshaped || pose.Position != body.Pose.Position || pose.Rotation != body.Pose.Rotation;
    if (moved) Place(body, pose);
    if (!body.InWorld) {
        // Fixed bodies never meet each other.
        constexpr int fixed = 1, moving = 2;
        // A pair needs each group in the other's mask: two fixed bodies give 1 & 2 = 0, a fixed
        // and a moving one 1 & 3 = 1 and 2 & 2 = 2.
        if (motion == Motion::Fixed) {
            World.addRigidBody(&body.Rigid, fixed, moving);
        } else {
            World.addRigidBody(&body.Rigid, moving, fixed | moving);
        }
        body.InWorld = true;
    }
    if (motion == Motion::Fixed) return;
    PhysicsVelocity wanted = override && override->SetVelocityToZero ? PhysicsVelocity{} : *velocity;
    // A body that was turned takes its spin along.
    if (moved || wanted.Linear != body.Velocity.Linear || wanted.Angular != body.Velocity.Angular) {
        Drive(body, wanted);
    }
}

/// Makes the Bullet shapes and the mass anew. The Bullet body itself stays: the solver remembers it.
void PhysicsWorld::Simulation::Reshape(Body& body, float scale) {
    if (body.Motion != Motion::Fixed) {
        body.Frame = Physics::ToBullet(body.Mass.CenterOfMass * scale, body.Mass.InertiaOrientation);
    } else if (body.Collider.Parts.size() == 1) {
        // A lone part of a fixed body lends its own pose to the Frame, so that it needs no offset
        // and no compound around it.
        body.Frame = Physics::PoseOf(body.Collider.Parts[0].Shape, scale);
    } else {
        body.Frame.setIdentity();
    }

    // The compound only points to its children. They are let go here, before the assignment to
    // body.Parts frees the old shapes.
    while (body.Compound.getNumChildShapes() > 0)
        body.Compound.removeChildShapeByIndex(body.Compound.getNumChildShapes() - 1);
    std::vector<BulletPart> parts;
    for (const ColliderPart& part : body.Collider.Parts)
        parts.push_back(MakePart(part, static_cast<int>(parts.size()), scale, body.Frame));
    btCollisionShape* shape = &body.Compound;
    if (parts.size() == 1 && IsIdentity(parts[0].Pose)) {
        shape = parts[0].Shape.get();
    } else {
        for (BulletPart& part : parts)
            body.Compound.addChildShape(part.Pose, part.Shape.get());
    }
    body.Rigid.setCollisionShape(shape);
    // Cached pairs hold algorithms and contacts made for the old shape, so they go before that
    // shape does.
    if (body.InWorld) Dispatcher.Pairs->cleanProxyFromPairs(body.Rigid.getBroadphaseProxy(), &Dispatcher);
    body.Parts = std::move(parts);
    body.IsReported = false;
    body.Core = nullptr;
    body.CoreRadius = 0;
    for (const BulletPart& part : body.Parts) {
        CollisionResponse response = body.Collider.Parts[part.Shape->getUserIndex()].Material.Response;
        body.IsReported |= response == CollisionResponse::CollideRaiseCollisionEvents;
        btVector3 min, max;
        part.Shape->getAabb(btTransform::getIdentity(), min, max);
        // Half the thinnest side of the shape's box: 2 by 1 by 4 gives 0.5. Parts that aren't
        // solid don't count, and of equal ones the first stays.
        float radius = (max - min)[(max - min).minAxis()] * 0.5f;
        if (!IsSolid(response) || radius <= body.CoreRadius) continue;
        // Points into body.Parts, so it is valid only until the parts are replaced, and is chosen
        // after the move.
        body.Core = &part;
        body.CoreRadius = radius;
    }

    bool isDynamic = body.Motion == Motion::Dynamic;
    // Bullet wants mass and inertia themselves and reads 0 as immovable: an inverse mass of 0.25
    // becomes 4, and an inverse inertia of 0 stays 0 and blocks turns about that axis.
    auto inverse = [](float value) { return value > 0 ? 1 / value : 0; };
    glm::vec3 inertia = body.Mass.InverseInertia;
    body.Rigid.setMassProps(isDynamic ? inverse(body.Mass.InverseMass) : 0,
                            isDynamic ? btVector3(inverse(inertia.x), inverse(inertia.y), inverse(inertia.z))
                                      : btVector3(0, 0, 0));
    int flags = body.Motion == Motion::Dynamic     ? 0
                : body.Motion == Motion::Kinematic ? btCollisionObject::CF_KINEMATIC_OBJECT
                                                   : btCollisionObject::CF_STATIC_OBJECT;
    // Must follow setMassProps, which marks any body of mass 0 as static, kinematic ones too.
    body.Rigid.setCollisionFlags(flags);
}

void PhysicsWorld::Simulation::Place(Body& body, const LocalTransform& pose) {
    body.Pose = pose;
    // Written as a negated comparison so that a NaN length is refused as well.
    if (!IsFinite(pose.Position) || !(glm::length(pose.Rotation) > 0.5f)) {
        Log::Error("{} was put to no place in the world; its body stays where it was", body.Entity);
        return;
    }
    // With no rotation, an entity at x = 10 whose Frame lies at x = 1 puts the Bullet body at 11.
    btTransform transform = ToBullet(pose) * body.Frame;
    body.Rigid.setCenterOfMassTransform(transform);
    // updateAabbs does nothing in this world, so the box has to be moved here for queries to find
    // the body.
    if (body.InWorld) World.updateSingleAabb(&body.Rigid);
}

void PhysicsWorld::Simulation::Drive(Body& body, const PhysicsVelocity& velocity) {
    body.Velocity = velocity;
    if (!IsFinite(velocity.Linear) || !IsFinite(velocity.Angular)) {
        Log::Error("{} was given no velocity; its body keeps the one it had", body.Entity);
        return;
    }
    body.Rigid.setLinearVelocity(Physics::ToBullet(velocity.Linear));
    // The spin is given along the Bullet body's own axes and turned into world space, so Place
    // must have run first.
    body.Rigid.setAngularVelocity(body.Rigid.getWorldTransform().getBasis() *
                                  Physics::ToBullet(velocity.Angular));
}

void PhysicsWorld::Simulation::BuildJoints(EntityManager& entities) {
    _joints.clear();
    for (auto [entity, joint, pair] : entities.Each<const PhysicsJoint, const ConstrainedBodyPair>()) {
        Body* a = Find(pair.EntityA);
        Body* b = Find(pair.EntityB);
        // A pair without an EntityB ties the body to the world, which is no reason to skip it.
        if (!a || (!b && pair.EntityB)) continue; // one of them is switched off or gone
        // Brings a joint frame from the entity's space into the Bullet body's: position 2 at scale
        // 3 is 6, and less a Frame offset of 1 it is 5. Without a body the frame is already in
        // world space.
        auto frame = [](const Body* body, const JointFrame& joint) {
            float scale = body ? body->Pose.Scale : 1;
            btTransform inEntity = Physics::ToBullet(joint.Position * scale, joint.Orientation);
            return body ? body->Frame.inverseTimes(inEntity) : inEntity;
        };
        // Done before the test for motion, so that two joined kinematic bodies are noted too,
        // though they get no constraint.
        if (b && !pair.EnableCollision) {
            a->PassThrough.push_back(b);
            b->PassThrough.push_back(a);
        }
        bool moves = a->Motion == Motion::Dynamic || (b && b->Motion == Motion::Dynamic);
        if (!moves) continue;
        btRigidBody& other = b ? b->Rigid : btTypedConstraint::getFixedBody();
        _joints.emplace_back(entity, joint, a->Rigid, frame(a, joint.FrameA), other, frame(b, joint.FrameB));
    }
}

void PhysicsWorld::Simulation::Simulate(PhysicsWorld& hooks, float deltaTime) {
    Dispatcher.Hooks = &hooks;
    Dispatcher.Overlaps.clear();
    Solver.Modifiers = &hooks.ContactModifiers;
    // The pointers hold for the step because a deque doesn't move its elements and only Build
    // changes _joints.
    std::vector<btTypedConstraint*> joints;
    for (BulletJoint& joint : _joints)
        joints.push_back(&joint);
    World.Step(deltaTime, joints);
    ReadCollisions();
    ReadOverlaps();
    ReadJoints(deltaTime);
}

void PhysicsWorld::Simulation::Export(EntityManager& entities) {
    for (Body* body : _order) {
        if (body->Motion == Motion::Fixed) continue;
        auto* transform = entities.Find<LocalTransform>(body->Entity);
        auto* velocity = entities.Find<PhysicsVelocity>(body->Entity);
        // Components may have been removed since the last Build.
        if (!transform || !velocity) continue;
        const btTransform& rigid = body->Rigid.getWorldTransform();
        // Undoes what Place did: 11 with a Frame offset of 1 gives 10 again.
        btTransform pose = rigid * body->Frame.inverse();
        body->Pose.Position = FromBullet(pose.getOrigin());
        body->Pose.Rotation = FromBullet(pose.getRotation());
        body->Velocity.Linear = FromBullet(body->Rigid.getLinearVelocity());
        // A vector times a matrix multiplies by the transpose, which turns the world spin back
        // into the body's axes, the reverse of Drive.
        body->Velocity.Angular = FromBullet(body->Rigid.getAngularVelocity() * rigid.getBasis());
        *velocity = body->Velocity;
        LocalTransform local = body->Pose;
        if (const auto* parent = entities.Find<Parent>(body->Entity)) {
            // With an unturned, unscaled parent at x = 10, a body at 12 gives a local 2. The scale
            // isn't written back.
            local = PoseOf(glm::inverse(Transforms::ComputeWorldMatrix(entities, parent->Value)) *
                           body->Pose.ToMatrix());
        }
        transform->Position = local.Position;
        transform->Rotation = local.Rotation;
    }
}

} // namespace Engine
