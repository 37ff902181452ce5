#include "presentation/match_views/characters/weapon_aim.h"

#include <glm/gtx/quaternion.hpp>

#include "engine/math/steering.h"
#include "presentation/match_views/characters/weapon_view_settings.h"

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

static const WeaponViewSettings* WeaponOf(const CharacterRuntimeInfo& body) {
    return body.TryGetTransform(SkeletonSlot::ItemRight)->FindInTree<WeaponViewSettings>(Inactive::Include);
}

void TurnWeapon(const CharacterRuntimeInfo& body, const glm::vec3& way, float share) {
    const WeaponViewSettings* weapon = WeaponOf(body);
    const glm::vec3 hand = body.TryGetTransform(SkeletonSlot::HandRight)->Position();
    if (weapon && weapon->BulletStartPoint) PointWeapon(body, *weapon->BulletStartPoint, hand + way, share);
}

void LayWeaponFlat(const CharacterRuntimeInfo& body) {
    const WeaponViewSettings* weapon = WeaponOf(body);
    if (!weapon || !weapon->Renderer) return;
    // Not where it shoots: he may hold it by that end.
    SceneObject& hand = *body.TryGetTransform(SkeletonSlot::HandRight);
    const glm::vec3 way = glm::normalize(weapon->Renderer->WorldBounds().Center() - hand.Position());
    const glm::vec3 flat(way.x, glm::clamp(way.y, 0.f, 0.3f), way.z);
    if (flat.y != way.y) hand.SetRotation(glm::rotation(way, glm::normalize(flat)) * hand.Rotation());
}

void WeaponAim::Follow(const SceneObject& body, std::optional<glm::vec3> target, bool isDashing,
                       float freeHands, float deltaTime) {
    constexpr float stay = 1; // seconds
    constexpr glm::vec3 ahead{0, 1, 8};
    _target = target ? glm::inverse(body.Rotation()) * (*target - body.Position())
                     : Math::Approach(_target, ahead, 8, deltaTime);
    _sinceTarget = target ? 0 : _sinceTarget + freeHands * deltaTime;
    const bool aims = _sinceTarget < stay && !isDashing;
    _share = Math::Approach(_share, aims ? 1.f : 0.f, aims ? 20 : 6, deltaTime);
}

glm::vec3 WeaponAim::PlaceFrom(const SceneObject& body) const {
    return body.Position() + body.Rotation() * _target;
}

} // namespace Quarvel
