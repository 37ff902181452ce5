/*
 * Answers casts and overlap questions with Bullet in two stages. Search asks the broadphase for
 * bodies whose boxes lie near the place or way, filters them and visits their parts; Caster or
 * OverlapSphere then measures each part exactly. Parts come in no useful order, so Cast shortens
 * the way with each hit, while CastAll and OverlapSphere collect first and sort afterwards.
 * Caster's Limit is the state that ties a cast together: the fraction of the way that is still of
 * interest.
 */
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include "engine/physics/simulation.h"

namespace Engine {

using namespace Physics;

namespace {

using PartVisitor = FunctionRef<void(const Body& body, int part)>;

/// Goes through the parts of all bodies near a place or a way that the query may see.
struct Search {
    const btBroadphaseInterface& Broadphase;
    const CollisionFilter& Filter;
    Triggers TriggerParts;
    PartVisitor Visit;

    void Within(const btVector3& min, const btVector3& max) const;
    /// The box moves along the way; min and max are relative to it.
    void Along(const btVector3& from, const btVector3& to, const btVector3& min, const btVector3& max) const;
    bool VisitBody(const btBroadphaseProxy* proxy) const;
};

// Bullet has one callback type for boxes and one for rays. This sends both to the same VisitBody.
template<class Callback>
struct SearchCallback : Callback {
    explicit SearchCallback(const Search& search) : Owner(search) {}
    bool process(const btBroadphaseProxy* proxy) override { return Owner.VisitBody(proxy); }
    const Search& Owner;
};

bool Search::VisitBody(const btBroadphaseProxy* proxy) const {
    const Body& body = Body::Of(static_cast<btCollisionObject*>(proxy->m_clientObject));
    if (!Filter.Accepts(body.Collider.Filter)) return true;
    for (std::size_t i = 0; i < body.Parts.size(); i++) {
        // Parts and Collider.Parts run in parallel, so one index serves both. Triggers are told
        // apart by part, as a body may mix them with solid ones.
        bool isTrigger = body.Collider.Parts[i].Material.Response == CollisionResponse::RaiseTriggerEvents;
        if (!isTrigger || TriggerParts == Triggers::Seen) Visit(body, static_cast<int>(i));
    }
    return true;
}

void Search::Within(const btVector3& min, const btVector3& max) const {
    SearchCallback<btBroadphaseAabbCallback> callback(*this);
    // Bullet's query isn't declared const, hence the cast.
    const_cast<btBroadphaseInterface&>(Broadphase).aabbTest(min, max, callback);
}

void Search::Along(const btVector3& from, const btVector3& to, const btVector3& min,
                   const btVector3& max) const {
    float length = from.distance(to);
    // A way without length has no direction to divide by, so the box is tested where it stands.
    // NaN ends up here too.
    if (!(length > 0)) return Within(from + min, from + max);
    SearchCallback<btBroadphaseRayCallback> callback(*this);
    btVector3 direction = (to - from) / length;
    for (int i = 0; i < 3; i++) {
        // Bullet expects the inverse of the unit direction, with a large number in place of a
        // division by 0. From the origin to (0,0,-4) the inverse is (large, large, -1), the signs
        // are 0, 0, 1, and m_lambda_max is 4.
        callback.m_rayDirectionInverse[i] = direction[i] == 0 ? BT_LARGE_FLOAT : 1 / direction[i];
        callback.m_signs[i] = callback.m_rayDirectionInverse[i] < 0;
    }
    callback.m_lambda_max = length;
    const_cast<btBroadphaseInterface&>(Broadphase).rayTest(from, to, callback, min, max);
}

ColliderHit HitOn(const Body& body, int part, const btVector3& position, const btVector3& normal) {
    return {body.Entity, part, body.Collider.Parts[part].Material.CustomTags, FromBullet(position),
            FromBullet(normal)};
}

/// What Bullet reports for one part; both kinds of result name their members alike.
template<class Callback, class Result>
struct PartResult : Callback {
    btVector3 Normal{0, 0, 0};
    btVector3 Point{0, 0, 0};
    const btTransform& Pose;

    // Bullet passes over hits beyond the closest fraction, so starting at the limit saves work. If
    // nothing is hit the value stays there, which is how the casts recognize a miss.
    PartResult(const btTransform& pose, float limit) : Pose(pose) { this->m_closestHitFraction = limit; }
    btScalar addSingleResult(Result& result, bool isInWorld) override {
        // A normal in the part's own space is turned into the world by the part's pose.
        Normal = isInWorld ? result.m_hitNormalLocal : Pose.getBasis() * result.m_hitNormalLocal;
        // Ray results have no such member, so Point stays 0 for them and CastRay works out the
        // place from the fraction.
        if constexpr (requires { result.m_hitPointLocal; }) Point = result.m_hitPointLocal;
        // Storing the fraction makes the next hit in the same part, such as another triangle,
        // count only if it's nearer.
        return this->m_closestHitFraction = result.m_hitFraction;
    }
};
using RayResult = PartResult<btCollisionWorld::RayResultCallback, btCollisionWorld::LocalRayResult>;
using ShapeResult = PartResult<btCollisionWorld::ConvexResultCallback, btCollisionWorld::LocalConvexResult>;

/// One cast through the world. Parts are met in any order; Report says how far the rest is still of interest.
struct Caster {
    const btBroadphaseInterface& Broadphase;
    const PhysicsCast& Cast;
    FunctionRef<bool(const Body& body)> Counts; ///< what doesn't isn't measured
    FunctionRef<float(const Body& body, const CastHit& hit)> Report;
    // 1 is the whole way. Report's answer replaces it after each hit, and at 0 the remaining parts
    // are skipped.
    float Limit = 1;

    void Run();
    void CastRay();
    void CastShape(const btConvexShape& shape, const btTransform& inCollider);
};

void Caster::Run() {
    if (Cast.Collider) {
        for (const ColliderPart& part : Cast.Collider->Parts) {
            BulletPart made = MakePart(part, 0, 1, btTransform::getIdentity());
            // Bullet can sweep convex shapes only, so other parts of the collider are left out.
            // The parts that are cast share Limit, so a hit by one can shorten the way for the
            // next.
            if (made.Shape->isConvex()) CastShape(static_cast<btConvexShape&>(*made.Shape), made.Pose);
        }
    } else if (Cast.Radius > 0) {
        CastShape(btSphereShape(Cast.Radius), btTransform::getIdentity());
    } else {
        CastRay();
    }
}

void Caster::CastRay() {
    btVector3 from = ToBullet(Cast.From), to = ToBullet(Cast.To), none(0, 0, 0);
    btTransform start(btQuaternion::getIdentity(), from), end(btQuaternion::getIdentity(), to);
    auto visit = [&](const Body& body, int part) {
        if (Limit <= 0 || !Counts(body)) return;
        btTransform pose = body.PoseOf(body.Parts[part]);
        // Wraps the part's own shape and pose, so that the hit belongs to this part and not to the
        // body as a whole.
        btCollisionObjectWrapper wrap(nullptr, body.Parts[part].Shape.get(), &body.Rigid, pose, -1, -1);
        RayResult result(pose, Limit);
        // Chooses Bullet's GJK ray test for convex shapes over its faster, approximate default.
        result.m_flags = btTriangleRaycastCallback::kF_UseGjkConvexCastRaytest;
        btCollisionWorld::rayTestSingleInternal(start, end, &wrap, result);
        float fraction = result.m_closestHitFraction;
        // Also drops a hit exactly at the limit. For Cast this means that of two equally near
        // parts the one met first stays.
        if (fraction >= Limit) return;
        // From (0,10,0) to the origin, a fraction of 0.25 gives the place (0,7.5,0).
        Limit = Report(body, {HitOn(body, part, from.lerp(to, fraction), result.Normal), fraction});
    };
    Search{Broadphase, Cast.Filter, Cast.TriggerParts, visit}.Along(from, to, none, none);
}

void Caster::CastShape(const btConvexShape& shape, const btTransform& inCollider) {
    // Start and end have the same rotation: the shape slides along the way without turning.
    btTransform start = Physics::ToBullet(Cast.From, Cast.Rotation) * inCollider;
    btTransform end = Physics::ToBullet(Cast.To, Cast.Rotation) * inCollider;
    btVector3 min, max;
    // Takes the rotation without the position, because Along wants the box relative to the way.
    // With the position included it would count twice.
    shape.getAabb(btTransform(start.getBasis()), min, max);
    auto visit = [&](const Body& body, int part) {
        if (Limit <= 0 || !Counts(body)) return;
        btTransform pose = body.PoseOf(body.Parts[part]);
        btCollisionObjectWrapper wrap(nullptr, body.Parts[part].Shape.get(), &body.Rigid, pose, -1, -1);
        ShapeResult result(pose, Limit);
        btCollisionWorld::objectQuerySingleInternal(&shape, start, end, &wrap, result, 0);
        float fraction = result.m_closestHitFraction;
        if (fraction >= Limit) return;
        Limit = Report(body, {HitOn(body, part, result.Point, result.Normal), fraction});
    };
    Search{Broadphase, Cast.Filter, Cast.TriggerParts, visit}.Along(start.getOrigin(), end.getOrigin(), min,
                                                                    max);
}

} // namespace

void Physics::RunCast(const btBroadphaseInterface& broadphase, const PhysicsCast& cast,
                      FunctionRef<float(const Body& body, const CastHit& hit)> report) {
    // Every body counts here; filter and triggers have been dealt with by Search.
    Caster{broadphase, cast, [](const Body&) { return true; }, report}.Run();
}

std::optional<CastHit> PhysicsWorld::Cast(const PhysicsCast& cast) const {
    std::optional<CastHit> nearest;
    auto report = [&](const Body&, const CastHit& hit) {
        nearest = hit;
        // The hit's fraction becomes the new limit, so a later report can only be nearer and may
        // simply overwrite this one.
        return hit.Fraction;
    };
    RunCast(_simulation->Broadphase, cast, report);
    return nearest;
}

std::vector<CastHit> PhysicsWorld::CastAll(const PhysicsCast& cast) const {
    std::vector<std::pair<int, CastHit>> found;
    auto report = [&](const Body& body, const CastHit& hit) {
        found.emplace_back(body.Order, hit);
        // Keeps the whole way open, so that parts behind this one are found too.
        return 1.0f;
    };
    RunCast(_simulation->Broadphase, cast, report);
    std::sort(found.begin(), found.end(), [](const auto& a, const auto& b) {
        // Equal fractions are settled by the order of the bodies and then by part, so the result
        // doesn't depend on how the broadphase went through them.
        return std::tie(a.second.Fraction, a.first, a.second.Part) <
               std::tie(b.second.Fraction, b.first, b.second.Part);
    });
    std::vector<CastHit> hits;
    for (auto& [order, hit] : found)
        hits.push_back(hit);
    return hits;
}

bool PhysicsWorld::IsBlocked(const PhysicsCast& cast, FunctionRef<bool(Entity)> counts) const {
    bool isBlocked = false;
    // Asked before the part is measured, so counts also hears of bodies that the cast then misses,
    // and may hear of one body several times.
    auto countsBody = [&](const Body& body) { return counts(body.Entity); };
    auto report = [&](const Body&, const CastHit&) {
        isBlocked = true;
        // One hit is enough: a limit of 0 makes the visits that follow return at once.
        return 0.0f;
    };
    Caster{_simulation->Broadphase, cast, countsBody, report}.Run();
    return isBlocked;
}

std::vector<DistanceHit> PhysicsWorld::OverlapSphere(const glm::vec3& center, float radius,
                                                     const CollisionFilter& filter,
                                                     Triggers triggerParts) const {
    std::vector<std::pair<int, DistanceHit>> found;
    btVector3 middle = ToBullet(center), reach(radius, radius, radius);
    auto visit = [&](const Body& body, int part) {
        auto nearest = Distance(*body.Parts[part].Shape, body.PoseOf(body.Parts[part]), middle, radius);
        if (!nearest) return;
        // From the nearest surface point to the center, turned round when the center is inside so
        // that it still points out of the part. With a floor at height 0 and the center at -0.2,
        // the difference (0,-0.2,0) becomes (0,0.2,0).
        btVector3 away = (middle - nearest->Point) * (nearest->Distance < 0 ? -1 : 1);
        // A center right on the surface leaves no direction to normalize, so the normal is taken
        // as up.
        btVector3 normal = away.fuzzyZero() ? btVector3(0, 1, 0) : away.normalized();
        found.emplace_back(body.Order,
                           DistanceHit{HitOn(body, part, nearest->Point, normal), nearest->Distance});
    };
    // The box around the sphere also takes in bodies at its corners; the distance test in visit
    // sorts those out.
    Search{_simulation->Broadphase, filter, triggerParts, visit}.Within(middle - reach, middle + reach);
    std::sort(found.begin(), found.end(), [](const auto& a, const auto& b) {
        return std::tie(a.first, a.second.Part) < std::tie(b.first, b.second.Part);
    });
    std::vector<DistanceHit> hits;
    for (auto& [order, hit] : found)
        hits.push_back(hit);
    return hits;
}

} // namespace Engine
