#include "presentation/match_views/characters/weapon_aim.h"

#include <glm/gtx/quaternion.hpp>

#include "engine/math/rotation.h"

namespace Quarvel {

using namespace Engine;

void PointWeapon(const CharacterRuntimeInfo& body, const SceneObject& muzzle, glm::vec3 target, float share) {
    if (share < 0.01f) return;
    SceneObject& hand = *body.TryGetTransform(SkeletonSlot::HandRight);
    // From the hand, since who stands close may be beside the muzzle.
    const glm::quat turn =
        glm::rotation(muzzle.Rotation() * Math::Forward, glm::normalize(target - hand.Position()));
    hand.SetRotation(Math::Slerp(Math::Identity, turn, share) * hand.Rotation());
}

} // namespace Quarvel
