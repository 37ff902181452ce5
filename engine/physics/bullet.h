// Between our vectors and Bullet's. Only the .cpp files of this folder see Bullet.
#pragma once

#include <BulletCollision/CollisionDispatch/btConvexConvexAlgorithm.h>
#include <btBulletDynamicsCommon.h>
#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>

namespace Engine::Physics {

inline btVector3 ToBullet(const glm::vec3& v) {
    return {v.x, v.y, v.z};
}
inline btQuaternion ToBullet(const glm::quat& q) {
    return {q.x, q.y, q.z, q.w};
}
inline btTransform ToBullet(const glm::vec3& position, const glm::quat& rotation) {
    return btTransform(ToBullet(rotation), ToBullet(position));
}
inline glm::vec3 FromBullet(const btVector3& v) {
    return {v.x(), v.y(), v.z()};
}
inline glm::quat FromBullet(const btQuaternion& q) {
    return {q.w(), q.x(), q.y(), q.z()};
}

} // namespace Engine::Physics
