/*
 * Builds Bullet shapes from the parts of a collider and measures how far a point is from such a
 * shape. MakePart has ShapeMaker build the shape and PoseMaker place it, and expresses the result
 * in the frame of the Bullet body. Distance takes one of three ways: a direct formula for
 * capsules, Bullet's general search for other convex shapes, and that same search on each nearby
 * triangle of a mesh.
 */
#include "engine/physics/bullet_shapes.h"

#include <algorithm>

#include <BulletCollision/CollisionShapes/btScaledBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btPointCollector.h>
#include <glm/gtx/quaternion.hpp>

namespace Engine::Physics {

namespace {

/// Bullet rounds hulls and triangles by a margin of its own, which would hold bodies above the ground.
constexpr float HullMargin = 0.005f;
/// Flat shapes have no inside to find: nothing is thinner than this.
constexpr float Thinnest = 0.001f;

// Gives each shape's place in the collider's space. Scale moves the centres and leaves the
// orientations alone.
struct PoseMaker {
    float Scale;

    btTransform At(const glm::vec3& center, const glm::quat& orientation = {1, 0, 0, 0}) const {
        return ToBullet(center * Scale, orientation);
    }
    btTransform operator()(const SphereShape& sphere) const { return At(sphere.Center); }
    btTransform operator()(const BoxShape& box) const { return At(box.Center, box.Orientation); }
    btTransform operator()(const CylinderShape& cylinder) const {
        return At(cylinder.Center, cylinder.Orientation);
    }
    btTransform operator()(const CapsuleShape& capsule) const {
        // Bullet's capsules stand along y, so the pose turns y onto the line between the two ends.
        // Ends that coincide have no direction to normalise and keep the identity.
        glm::vec3 way = capsule.Vertex1 - capsule.Vertex0;
        if (way.y < 0) way = -way; // upright capsules keep the body's axes
        glm::quat orientation = glm::length(way) > 1e-6f
                                    ? glm::rotation(glm::vec3(0, 1, 0), glm::normalize(way))
                                    : glm::quat(1, 0, 0, 0);
        return At((capsule.Vertex0 + capsule.Vertex1) * 0.5f, orientation);
    }
    // The points of hulls and meshes are already in the collider's space.
    btTransform operator()(const ConvexShape&) const { return btTransform::getIdentity(); }
    btTransform operator()(const MeshShape&) const { return btTransform::getIdentity(); }
};

/// A mesh with the tree that Bullet finds its triangles by.
struct MeshTree {
    // Bullet only borrows the indices and vertices, so the mesh must outlive this and its arrays
    // must not move. The const_casts are there because Bullet's parameters aren't const.
    explicit MeshTree(const TriangleMesh& mesh)
        : Triangles(static_cast<int>(mesh.Indices.size() / 3), const_cast<int*>(mesh.Indices.data()),
                    3 * sizeof(int), static_cast<int>(mesh.Vertices.size()),
                    const_cast<float*>(&mesh.Vertices.data()->x), sizeof(glm::vec3)),
          Shape(&Triangles, true) {
        Shape.setMargin(0);
    }
    // Declared before Shape, whose constructor reads it to build the tree.
    btTriangleIndexVertexArray Triangles;
    btBvhTriangleMeshShape Shape;
};

// The tree is built on first use and kept with the mesh, so that colliders of any scale share it.
btBvhTriangleMeshShape& TreeOf(const TriangleMesh& mesh) {
    if (!mesh.Tree) mesh.Tree = std::make_shared<MeshTree>(mesh);
    return static_cast<MeshTree*>(mesh.Tree.get())->Shape;
}

struct ShapeMaker {
    float Scale;
    const btTransform& Frame;

    // A size of 0.02 at scale 0.01 would be 0.0002 and becomes 0.001.
    float Size(float size) const { return std::max(size * Scale, Thinnest); }

    std::unique_ptr<btCollisionShape> operator()(const SphereShape& sphere) const {
        return std::make_unique<btSphereShape>(Size(sphere.Radius));
    }
    std::unique_ptr<btCollisionShape> operator()(const CapsuleShape& capsule) const {
        // Bullet counts the height between the centres of the round ends, without the caps, so the
        // radius isn't added.
        float height = glm::distance(capsule.Vertex0, capsule.Vertex1) * Scale;
        return std::make_unique<btCapsuleShape>(Size(capsule.Radius), height);
    }
    std::unique_ptr<btCollisionShape> operator()(const BoxShape& box) const {
        // Bullet wants half the size. The lower bound applies to the whole, before it is halved.
        return std::make_unique<btBoxShape>(btVector3(Size(box.Size.x), Size(box.Size.y), Size(box.Size.z)) *
                                            0.5f);
    }
    std::unique_ptr<btCollisionShape> operator()(const CylinderShape& cylinder) const {
        float radius = Size(cylinder.Radius);
        return std::make_unique<btCylinderShape>(btVector3(radius, Size(cylinder.Height) * 0.5f, radius));
    }
    std::unique_ptr<btCollisionShape> operator()(const ConvexShape& convex) const {
        auto hull = std::make_unique<btConvexHullShape>();
        // Hulls carry the frame in their points, and MakePart therefore leaves their pose at
        // identity. Doing both would move them twice.
        btTransform toFrame = Frame.inverse();
        for (const glm::vec3& point : *convex.Points)
            hull->addPoint(toFrame * ToBullet(point * Scale), false);
        // Adding the points with false put off the bounds, which are worked out here once for all
        // of them.
        hull->recalcLocalAabb();
        hull->setMargin(HullMargin);
        return hull;
    }
    std::unique_ptr<btCollisionShape> operator()(const MeshShape& mesh) const {
        btVector3 scale(Scale, Scale, Scale);
        // The scale sits in a thin wrapper around the shared tree. The wrapper only points to it,
        // so the mesh has to live as long as the shape.
        return std::make_unique<btScaledBvhTriangleMeshShape>(&TreeOf(*mesh.Mesh), scale);
    }
};

// Treats the point as a sphere of radius 0. A point inside the shape gets a negative distance from
// the penetration solver.
btPointCollector Gjk(const btConvexShape& shape, const btTransform& pose, const btVector3& point,
                     float maximum) {
    btVoronoiSimplexSolver simplex;
    btGjkEpaPenetrationDepthSolver inside;
    btSphereShape dot(0);
    btGjkPairDetector detector(&shape, &dot, &simplex, &inside);
    btGjkPairDetector::ClosestPointInput input;
    input.m_transformA = pose;
    input.m_transformB = btTransform(btQuaternion::getIdentity(), point);
    // For a hull with a margin of 0.005 and a maximum of 1, the search goes to 1.005. Callers
    // compare the result with the maximum again.
    float reach = maximum + shape.getMargin(); // it measures between the shapes' cores
    input.m_maximumDistanceSquared = reach * reach;
    btPointCollector found;
    detector.getClosestPoints(input, found, nullptr);
    return found;
}

// Bullet calls this for the triangles near the point. Each hit lowers Maximum, so a later triangle
// replaces it only if it is no farther away.
struct NearestTriangle : btTriangleCallback {
    btVector3 Point; ///< in the mesh's space
    std::optional<ShapeDistance> Best;
    float Maximum;

    void processTriangle(btVector3* corners, int, int) override {
        btTriangleShape triangle(corners[0], corners[1], corners[2]);
        triangle.setMargin(0);
        btPointCollector found = Gjk(triangle, btTransform::getIdentity(), Point, Maximum);
        if (!found.m_hasResult || found.m_distance > Maximum) return;
        // Not below 0, because Gjk squares it: -0.1 would reach as far as 0.1.
        Maximum = std::max(found.m_distance, 0.0f);
        // The search returns the point on the dot and the direction from there to the triangle.
        // Going the distance that way gives the point on the triangle.
        Best = {found.m_pointInWorld + found.m_normalOnBInWorld * found.m_distance, found.m_distance};
    }
};

/// A hero's middle lies on his capsule's axis, where the general search is slowest.
ShapeDistance DistanceToCapsule(const btCapsuleShape& capsule, const btTransform& pose,
                                const btVector3& point) {
    btVector3 local = pose.invXform(point);
    float half = capsule.getHalfHeight();
    // The nearest point of the axis. With a half height of 1 and a radius of 0.5, a local point
    // (3, 5, 0) gives (0, 1, 0), a way of length 5, a distance of 4.5 and the surface point (0.3,
    // 1.4, 0).
    btVector3 onAxis(0, std::clamp(local.y(), -half, half), 0);
    btVector3 way = local - onAxis;
    // From the axis itself every sideways direction is equally near, so x will do. The distance is
    // then minus the radius.
    btVector3 direction = way.fuzzyZero() ? btVector3(1, 0, 0) : way.normalized();
    return {pose * (onAxis + direction * capsule.getRadius()), way.length() - capsule.getRadius()};
}

} // namespace

btTransform PoseOf(const ColliderShape& shape, float scale) {
    return std::visit(PoseMaker{scale}, shape);
}

BulletPart MakePart(const ColliderPart& part, int index, float scale, const btTransform& frame) {
    BulletPart made{std::visit(ShapeMaker{scale, frame}, part.Shape), btTransform::getIdentity()};
    // Places the part relative to the frame: with the frame at (0, 1, 0) and unturned, a sphere at
    // (0, 3, 0) gets (0, 2, 0).
    if (!part.As<ConvexShape>()) made.Pose = frame.inverseTimes(PoseOf(part.Shape, scale));
    // Lets whoever gets this shape back from Bullet tell which part it was.
    made.Shape->setUserIndex(index);
    return made;
}

std::optional<ShapeDistance> Distance(const btCollisionShape& shape, const btTransform& pose,
                                      const btVector3& point, float maximum) {
    // Keeps an infinite maximum out of the sums below: this bound can still be squared in a float.
    maximum = std::min(maximum, BT_LARGE_FLOAT);
    if (shape.getShapeType() == CAPSULE_SHAPE_PROXYTYPE) {
        ShapeDistance found = DistanceToCapsule(static_cast<const btCapsuleShape&>(shape), pose, point);
        return found.Distance <= maximum ? std::optional(found) : std::nullopt;
    }
    if (shape.isConvex()) {
        btPointCollector found = Gjk(static_cast<const btConvexShape&>(shape), pose, point, maximum);
        if (!found.m_hasResult || found.m_distance > maximum) return {};
        return ShapeDistance{found.m_pointInWorld + found.m_normalOnBInWorld * found.m_distance,
                             found.m_distance};
    }
    NearestTriangle nearest;
    // The triangles are visited in the mesh's own space. The pose only turns and moves, so
    // distances are the same there, and just the point found has to be brought back.
    nearest.Point = pose.inverse() * point;
    nearest.Maximum = maximum;
    btVector3 reach(maximum, maximum, maximum);
    // The cast relies on MakePart, whose shapes are either convex or meshes. The box around the
    // point lets the tree skip triangles that are out of reach.
    static_cast<const btConcaveShape&>(shape).processAllTriangles(&nearest, nearest.Point - reach,
                                                                  nearest.Point + reach);
    if (nearest.Best) nearest.Best->Point = pose * nearest.Best->Point;
    return nearest.Best;
}

} // namespace Engine::Physics
