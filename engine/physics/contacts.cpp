// Which pairs touch, what touching does, and the events that tell of it.
#include "engine/physics/simulation.h"

namespace Engine {

using namespace Physics;

namespace {

/// The part of the body that a wrapped shape belongs to: a triangle's lies further out.
const ColliderPart& PartOf(const btCollisionObjectWrapper* wrap, int& index) {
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

    void addContactPoint(const btVector3& normal, const btVector3& pointOnB, btScalar distance) override {
        int index0, index1;
        const PhysicsMaterial& a = PartOf(m_body0Wrap, index0).Material;
        const PhysicsMaterial& b = PartOf(m_body1Wrap, index1).Material;
        auto either = [&](CollisionResponse response) {
            return a.Response == response || b.Response == response;
        };
        if (either(CollisionResponse::None)) return;
        if (either(CollisionResponse::RaiseTriggerEvents)) {
            Overlap |= distance <= 0;
            return;
        }
        if (distance > m_manifoldPtr->getContactBreakingThreshold()) return;

        bool isSwapped = m_manifoldPtr->getBody0() != m_body0Wrap->getCollisionObject();
        btVector3 pointOnA = pointOnB + normal * distance;
        btVector3 localA = getBody0Internal()->getWorldTransform().invXform(pointOnA);
        btVector3 localB = getBody1Internal()->getWorldTransform().invXform(pointOnB);
        if (isSwapped) {
            std::swap(localA, localB);
            std::swap(index0, index1);
        }
        btManifoldPoint point(localA, localB, normal, distance);
        point.m_positionWorldOnA = pointOnA;
        point.m_positionWorldOnB = pointOnB;
        point.m_combinedFriction = std::sqrt(a.Friction * b.Friction);
        point.m_combinedRestitution = std::max(a.Restitution, b.Restitution);
        point.m_index0 = index0;
        point.m_index1 = index1;
        btPlaneSpace1(normal, point.m_lateralFrictionDir1, point.m_lateralFrictionDir2);
        int known = m_manifoldPtr->getCacheEntry(point);
        if (known >= 0) {
            m_manifoldPtr->replaceContactPoint(point, known);
        } else {
            m_manifoldPtr->addManifoldPoint(point);
        }
    }
};

bool RaisesEvents(const Body& body, int part) {
    auto raises = [](const ColliderPart& part) {
        return part.Material.Response == CollisionResponse::CollideRaiseCollisionEvents;
    };
    // A contact foreseen for a fast body doesn't know the part.
    const auto& parts = body.Collider.Parts;
    return part >= 0 ? raises(parts[part]) : std::any_of(parts.begin(), parts.end(), raises);
}

bool Touches(const btManifoldPoint& point) {
    return point.getDistance() <= 0 || point.getAppliedImpulse() > 0;
}

} // namespace

ContactDispatcher::ContactDispatcher(btCollisionConfiguration* configuration)
    : btCollisionDispatcher(configuration) {
    setNearCallback(&OnPair);
}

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
        return;
    }
    btCollisionObjectWrapper wrap0(nullptr, object0->getCollisionShape(), object0,
                                   object0->getWorldTransform(), -1, -1);
    btCollisionObjectWrapper wrap1(nullptr, object1->getCollisionShape(), object1,
                                   object1->getWorldTransform(), -1, -1);
    if (!pair.m_algorithm) {
        pair.m_algorithm = dispatcher.findAlgorithm(&wrap0, &wrap1, nullptr, BT_CONTACT_POINT_ALGORITHMS);
        if (!pair.m_algorithm) return;
    }
    ContactResult result(&wrap0, &wrap1);
    pair.m_algorithm->processCollision(&wrap0, &wrap1, info, &result);
    if (result.Overlap) self.Overlaps.emplace_back(&a, &b);
}

void PhysicsWorld::Simulation::ReadCollisions() {
    struct Contact {
        int OrderA, OrderB;
        btPersistentManifold* Manifold;
    };
    // A body of several parts has several manifolds with another one.
    std::vector<Contact> contacts;
    std::size_t points = 0;
    for (int i = 0; i < Dispatcher.getNumManifolds(); i++) {
        btPersistentManifold* manifold = Dispatcher.getManifoldByIndexInternal(i);
        const Body &a = Body::Of(manifold->getBody0()), &b = Body::Of(manifold->getBody1());
        for (int p = 0; p < manifold->getNumContacts(); p++) {
            const btManifoldPoint& point = manifold->getContactPoint(p);
            if (!Touches(point)) continue;
            if (!RaisesEvents(a, point.m_index0) && !RaisesEvents(b, point.m_index1)) continue;
            contacts.push_back({a.Order, b.Order, manifold});
            points += manifold->getNumContacts();
            break;
        }
    }
    std::stable_sort(contacts.begin(), contacts.end(), [](const Contact& x, const Contact& y) {
        return std::tie(x.OrderA, x.OrderB) < std::tie(y.OrderA, y.OrderB);
    });

    Collisions.clear();
    _points.clear();
    _points.reserve(points); // the events point into it
    const Contact* last = nullptr;
    for (const Contact& contact : contacts) {
        if (!last || last->OrderA != contact.OrderA || last->OrderB != contact.OrderB) {
            Collisions.push_back({_order[contact.OrderA]->Entity, _order[contact.OrderB]->Entity});
        }
        last = &contact;
        CollisionEvent& event = Collisions.back();
        std::size_t known = event.Points.size();
        for (int p = 0; p < contact.Manifold->getNumContacts(); p++) {
            const btManifoldPoint& point = contact.Manifold->getContactPoint(p);
            if (!Touches(point)) continue;
            if (known++ == 0) event.Normal = FromBullet(point.m_normalWorldOnB);
            event.EstimatedImpulse += point.getAppliedImpulse();
            _points.push_back(FromBullet(point.getPositionWorldOnB()));
        }
        event.Points = {_points.data() + _points.size() - known, known};
    }
}

void PhysicsWorld::Simulation::ReadOverlaps() {
    auto& overlaps = Dispatcher.Overlaps;
    std::sort(overlaps.begin(), overlaps.end(), [](const auto& x, const auto& y) {
        return std::tie(x.first->Order, x.second->Order) < std::tie(y.first->Order, y.second->Order);
    });
    Triggers.clear();
    for (auto& [a, b] : overlaps)
        Triggers.push_back({a->Entity, b->Entity});
}

void PhysicsWorld::Simulation::ReadJoints(float deltaTime) {
    JointImpulses.clear();
    for (const BulletJoint& joint : _joints) {
        for (const JointConstraint& constraint : joint.Joint.List()) {
            glm::vec3 impulse = joint.ImpulseOf(constraint, deltaTime);
            if (glm::any(glm::greaterThan(glm::abs(impulse), constraint.MaxImpulse))) {
                JointImpulses.push_back({joint.Entity, constraint.Type, impulse});
            }
        }
    }
}

} // namespace Engine
