// Which pairs touch, what touching does, and the events that tell of it.
#include "engine/physics/simulation.h"

namespace Engine {

using namespace Physics;

namespace {

/// The part of the body that a wrapped shape belongs to: a triangle's lies further out.
const ColliderPart& PartOf(const btCollisionObjectWrapper* wrap, int& index) {
    // Shapes without a place in the collider have a negative index. A mesh's triangle leads up to
    // the mesh this way. Some shape in the chain must carry an index, or the walk would run past
    // its end.
    while (wrap->getCollisionShape()->getUserIndex() < 0)
        wrap = wrap->m_parent;
    index = wrap->getCollisionShape()->getUserIndex();
    return Body::Of(wrap->getCollisionObject()).Collider.Parts[index];
}

/// Takes the points that Bullet finds between two bodies: those of sensors never reach the solver.
class ContactResult : public btManifoldResult {
public:
    using btManifoldResult::btManifoldResult;

    bool Overlap = false; ///< with a part that raises trigger events

    // Bullet calls this for each point it finds. The normal points from B towards A, and the
    // distance is negative where the bodies overlap.
    void addContactPoint(const btVector3& normal, const btVector3& pointOnB, btScalar distance) override {
        int index0, index1;
        const PhysicsMaterial& a = PartOf(m_body0Wrap, index0).Material;
        const PhysicsMaterial& b = PartOf(m_body1Wrap, index1).Material;
        auto either = [&](CollisionResponse response) {
            return a.Response == response || b.Response == response;
        };
        // Tested before the sensors, so a part that only queries see doesn't set off a trigger
        // either.
        if (either(CollisionResponse::None)) return;
        if (either(CollisionResponse::RaiseTriggerEvents)) {
            // Bullet also offers points that are still a little apart. A sensor counts only real
            // contact, and one such point is enough for the pair.
            Overlap |= distance <= 0;
            return;
        }
        // Points with a small gap are kept, so the solver can stop a body before it sinks in.
        if (distance > m_manifoldPtr->getContactBreakingThreshold()) return;

        // The points are those of the manifold's bodies, whichever way round we know them.
        if (m_manifoldPtr->getBody0() != getBody0Internal()) std::swap(index0, index1);
        // At a distance of -0.1, A's point lies 0.1 below B's surface.
        btVector3 pointOnA = pointOnB + normal * distance;
        btVector3 localA = m_manifoldPtr->getBody0()->getWorldTransform().invXform(pointOnA);
        btVector3 localB = m_manifoldPtr->getBody1()->getWorldTransform().invXform(pointOnB);
        btManifoldPoint point(localA, localB, normal, distance);
        point.m_positionWorldOnA = pointOnA;
        point.m_positionWorldOnB = pointOnB;
        // The geometric mean: 0.4 and 0.9 give 0.6, and a part without friction makes the pair
        // slide freely. For the bounce, the livelier part decides.
        point.m_combinedFriction = std::sqrt(a.Friction * b.Friction);
        point.m_combinedRestitution = std::max(a.Restitution, b.Restitution);
        // The indices carry the parts' places to ReadCollisions, which looks up there whether a
        // part reports collisions.
        point.m_index0 = index0;
        point.m_index1 = index1;
        btPlaneSpace1(normal, point.m_lateralFrictionDir1, point.m_lateralFrictionDir2);
        // A point near an old one takes its place and inherits its impulse, from which the solver
        // starts. That keeps resting bodies steady.
        int known = m_manifoldPtr->getCacheEntry(point);
        if (known >= 0) {
            m_manifoldPtr->replaceContactPoint(point, known);
        } else {
            m_manifoldPtr->addManifoldPoint(point);
        }
    }
};

/// Whether a place is clearly within a box or a cylinder.
bool IsWellWithin(const btCollisionShape& field, const btVector3& place) {
    constexpr float clearly = 0.05f; // metres
    // The place is in the field's own space, whose origin is its middle, so one corner stands for
    // all eight. With a half size of 1, 0.9 passes as 0.95, while 0.97 fails as 1.02.
    const btVector3 away = place.absolute() + btVector3(clearly, clearly, clearly);
    if (field.getShapeType() == BOX_SHAPE_PROXYTYPE) {
        const btVector3 half = static_cast<const btBoxShape&>(field).getHalfExtentsWithMargin();
        return away.x() < half.x() && away.y() < half.y() && away.z() < half.z();
    }
    if (field.getShapeType() == CYLINDER_SHAPE_PROXYTYPE) {
        // The cylinder stands along y, so x holds its radius.
        const btVector3 half = static_cast<const btCylinderShape&>(field).getHalfExtentsWithMargin();
        return std::hypot(away.x(), away.z()) < half.x() && away.y() < half.y();
    }
    return false;
}

/// Whether a sensor feels the body for sure. Who has come into its field mostly stays there, and how deep he
/// is in it would take longest to find out.
bool SurelyFeels(const Body& sensor, const Body& body) {
    // False means only that it isn't certain, and OnPair then runs the full test. With several
    // parts, one shape alone wouldn't tell which response applies.
    if (sensor.Parts.size() != 1 || body.Parts.size() != 1 ||
        sensor.Collider.Parts[0].Material.Response != CollisionResponse::RaiseTriggerEvents ||
        body.Collider.Parts[0].Material.Response == CollisionResponse::None)
        return false;
    const btCollisionShape &field = *sensor.Parts[0].Shape, &shape = *body.Parts[0].Shape;
    // Where the body's shape lies as seen from the field, the space that IsWellWithin expects.
    const btTransform pose = sensor.PoseOf(sensor.Parts[0]).inverseTimes(body.PoseOf(body.Parts[0]));
    switch (shape.getShapeType()) {
    case CAPSULE_SHAPE_PROXYTYPE: {
        // The half height leaves out the round caps, so both ends lie on the capsule's axis,
        // inside it. Any one of the three points within the field proves an overlap.
        const btVector3 end(0, static_cast<const btCapsuleShape&>(shape).getHalfHeight(), 0);
        return IsWellWithin(field, pose.getOrigin()) || IsWellWithin(field, pose * end) ||
               IsWellWithin(field, pose * -end);
    }
    case SPHERE_SHAPE_PROXYTYPE:
    case BOX_SHAPE_PROXYTYPE:
    case CYLINDER_SHAPE_PROXYTYPE:
        // The middle of these shapes is part of them, so finding it in the field is proof enough.
        return IsWellWithin(field, pose.getOrigin());
    default:
        // The origin of a hull or a mesh may lie outside of it and would prove nothing.
        return false;
    }
}

bool RaisesEvents(const Body& body, int part) {
    return body.Collider.Parts[part].Material.Response == CollisionResponse::CollideRaiseCollisionEvents;
}

} // namespace

CollisionConfiguration::CollisionConfiguration() {
    // Bullet's general convex test finds one point at a time, on which a lying capsule would rock.
    // While fewer than 3 points are known, it repeats the test with slightly turned shapes to find
    // more at once.
    _capsuleOnFace.m_numPerturbationIterations = _capsuleOnFace.m_minimumPointsPerturbationThreshold = 3;
}

btCollisionAlgorithmCreateFunc* CollisionConfiguration::getCollisionAlgorithmCreateFunc(int typeA,
                                                                                        int typeB) {
    // The types may come in either order, so both are checked. Triangles of a mesh count as
    // polyhedral too.
    bool isCapsuleOnFace = (typeA == CAPSULE_SHAPE_PROXYTYPE && btBroadphaseProxy::isPolyhedral(typeB)) ||
                           (typeB == CAPSULE_SHAPE_PROXYTYPE && btBroadphaseProxy::isPolyhedral(typeA));
    return isCapsuleOnFace ? &_capsuleOnFace
                           : btDefaultCollisionConfiguration::getCollisionAlgorithmCreateFunc(typeA, typeB);
}

ContactDispatcher::ContactDispatcher(btCollisionConfiguration* configuration)
    : btCollisionDispatcher(configuration) {
    // From here on, OnPair decides about each pair whose bounding boxes overlap.
    setNearCallback(&OnPair);
}

// One refusal is enough. Only the first body's PassThrough list is searched, so an exception holds
// both ways round only if each body lists the other.
bool ContactDispatcher::MayTouch(const Body& a, const Body& b) const {
    if (!a.Collider.Filter.Accepts(b.Collider.Filter)) return false;
    if (std::find(a.PassThrough.begin(), a.PassThrough.end(), &b) != a.PassThrough.end()) return false;
    for (auto& filter : Hooks->PairFilters) {
        if (!filter(a.Entity, b.Entity)) return false;
    }
    return true;
}

void ContactDispatcher::OnPair(btBroadphasePair& pair, btCollisionDispatcher& dispatcher,
                               const btDispatcherInfo& info) {
    auto& self = static_cast<ContactDispatcher&>(dispatcher);
    auto* object0 = static_cast<btCollisionObject*>(pair.m_pProxy0->m_clientObject);
    auto* object1 = static_cast<btCollisionObject*>(pair.m_pProxy1->m_clientObject);
    const Body &a = Body::Of(object0), &b = Body::Of(object1);
    if (!self.MayTouch(a, b)) {
        // Contacts of the last step would go on pushing.
        self.Pairs->cleanOverlappingPair(pair, &dispatcher);
        // Cleaning frees the pair's algorithm as well, so a pair that may touch again later starts
        // as a new one.
        return;
    }
    // The first time Bullet takes note of the pair, and contacts are solved in the order of these notes.
    if (pair.m_algorithm && (SurelyFeels(a, b) || SurelyFeels(b, a))) {
        // Stored with the lower order first, so 7 and 3 become 3 and 7 whichever way round Bullet
        // holds the pair.
        self.Overlaps.emplace_back(std::minmax(a.Order, b.Order));
        return;
    }
    // These wrappers have no parent: they are the top of the chain that PartOf climbs.
    btCollisionObjectWrapper wrap0(nullptr, object0->getCollisionShape(), object0,
                                   object0->getWorldTransform(), -1, -1);
    btCollisionObjectWrapper wrap1(nullptr, object1->getCollisionShape(), object1,
                                   object1->getWorldTransform(), -1, -1);
    if (!pair.m_algorithm) {
        pair.m_algorithm = dispatcher.findAlgorithm(&wrap0, &wrap1, nullptr, BT_CONTACT_POINT_ALGORITHMS);
        if (!pair.m_algorithm) return;
    }
    ContactResult result(&wrap0, &wrap1);
    // Solid points go into the algorithm's manifold during this call, while an overlap with a
    // sensor is only noted in the result.
    pair.m_algorithm->processCollision(&wrap0, &wrap1, info, &result);
    if (result.Overlap) self.Overlaps.emplace_back(std::minmax(a.Order, b.Order));
}

// Needs the impulses that the solver has left in the points, so it must run after solving. It
// gathers the touching points, sorts them by pair and makes one event of each pair.
void PhysicsWorld::Simulation::ReadCollisions() {
    struct Touch {
        int First, Second; ///< of the two bodies, in creation order
        const btManifoldPoint* Point;
        float Side; ///< -1 where Bullet's normal leads from the first to the second
    };
    std::vector<Touch> touches;
    for (int i = 0; i < Dispatcher.getNumManifolds(); i++) {
        const btPersistentManifold& manifold = *Dispatcher.getManifoldByIndexInternal(i);
        const Body &a = Body::Of(manifold.getBody0()), &b = Body::Of(manifold.getBody1());
        if (!a.IsReported && !b.IsReported) continue;
        for (int p = 0; p < manifold.getNumContacts(); p++) {
            const btManifoldPoint& point = manifold.getContactPoint(p);
            // A point with a gap counts if the solver has pushed on it, since the bodies met
            // within the step. A gap of 0.01 without an impulse is only a near miss.
            bool isTouching = point.getDistance() <= 0 || point.getAppliedImpulse() > 0;
            if (!isTouching || (!RaisesEvents(a, point.m_index0) && !RaisesEvents(b, point.m_index1)))
                continue;
            auto [first, second] = std::minmax(a.Order, b.Order);
            // Bullet's normal leads from its second body to its first. The sign turns it so that
            // events have it lead from the second to the first in creation order.
            touches.push_back({first, second, &point, a.Order == first ? 1.0f : -1.0f});
        }
    }
    // A body of several parts has several manifolds with another one.
    std::stable_sort(touches.begin(), touches.end(), [](const Touch& x, const Touch& y) {
        return std::tie(x.First, x.Second) < std::tie(y.First, y.Second);
    });

    Collisions.clear();
    _points.clear();
    _points.reserve(touches.size()); // the events point into it
    for (std::size_t i = 0; i < touches.size(); i++) {
        const Touch& touch = touches[i];
        // Touches of the pairs (1,2), (1,2) and (1,4) give two events, with 2 points and 1. The
        // normal is that of the pair's first touch.
        if (i == 0 || touch.First != touches[i - 1].First || touch.Second != touches[i - 1].Second) {
            Collisions.push_back({_order[touch.First]->Entity, _order[touch.Second]->Entity,
                                  FromBullet(touch.Point->m_normalWorldOnB) * touch.Side});
        }
        _points.push_back(FromBullet(touch.Point->getPositionWorldOnB()));
        CollisionEvent& event = Collisions.back();
        event.EstimatedImpulse += touch.Point->getAppliedImpulse();
        std::size_t count = event.Points.size() + 1;
        // An event's points lie together at the end of the list. If it had 1 and the list now
        // holds 5, its view covers 2, starting at index 3.
        event.Points = {_points.data() + _points.size() - count, count};
    }
}

void PhysicsWorld::Simulation::ReadOverlaps() {
    // Pairs come in the broadphase's order; sorting makes the events follow the creation order of
    // the bodies.
    std::sort(Dispatcher.Overlaps.begin(), Dispatcher.Overlaps.end());
    Triggers.clear();
    for (auto& [first, second] : Dispatcher.Overlaps)
        Triggers.push_back({_order[first]->Entity, _order[second]->Entity});
}

void PhysicsWorld::Simulation::ReadJoints(float deltaTime) {
    JointImpulses.clear();
    for (const BulletJoint& joint : _joints) {
        for (const JointConstraint& constraint : joint.Joint.List()) {
            glm::vec3 impulse = joint.ImpulseOf(constraint, deltaTime);
            // One axis beyond its limit is enough, in either direction: with limits of 10, an
            // impulse of (0, -12, 3) is reported. Exactly 10 is not.
            if (glm::any(glm::greaterThan(glm::abs(impulse), constraint.MaxImpulse))) {
                JointImpulses.push_back({joint.Entity, constraint.Type, impulse});
            }
        }
    }
}

} // namespace Engine
