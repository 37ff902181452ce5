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

static const SceneObject* MuzzleOf(const CharacterRuntimeInfo& body) {
    const auto* weapon =
        body.TryGetTransform(SkeletonSlot::ItemRight)->FindInTree<WeaponViewSettings>(Inactive::Include);
    return weapon ? weapon->BulletStartPoint.Get() : nullptr;
}

void TurnWeapon(const CharacterRuntimeInfo& body, const glm::vec3& way, float share) {
    const SceneObject* muzzle = MuzzleOf(body);
    const glm::vec3 hand = body.TryGetTransform(SkeletonSlot::HandRight)->Position();
    if (muzzle) PointWeapon(body, *muzzle, hand + way, share);
}

void KeepWeaponUp(const CharacterRuntimeInfo& body) {
    const SceneObject* muzzle = MuzzleOf(body);
    const glm::vec3 way = muzzle ? muzzle->Rotation() * Math::Forward : Math::Up;
    const glm::vec3 level(way.x, 0, way.z);
    if (way.y < 0 && glm::length(level) > 0.01f) TurnWeapon(body, level, 1);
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
