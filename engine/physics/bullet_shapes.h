// The Bullet shapes of a collider.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/physics/bullet.h"
#include "engine/physics/collider.h"

namespace Engine::Physics {

struct BulletPart {
    std::unique_ptr<btCollisionShape> Shape; ///< its user index is the part's place in the collider
    btTransform Pose;                        ///< in the frame that the shapes were made for
};

/// The shape of one part, in a frame that is given within the body's own space.
BulletPart MakePart(const ColliderPart& part, int index, float scale, const btTransform& frame);

/// Where a part sits in the body: a frame in which its shape needs no offset.
btTransform PoseOf(const ColliderShape& shape, float scale);

struct ShapeDistance {
    btVector3 Point; ///< on the shape
    float Distance;  ///< 0 or less inside
};
/// Nothing when the point is farther than the maximum.
std::optional<ShapeDistance> Distance(const btCollisionShape& shape, const btTransform& pose,
                                      const btVector3& point, float maximum);

} // namespace Engine::Physics
