/*
 * Swings what the right hand holds by rotating the hand in world space on top of the pose it
 * finds, so that pose has to be set first. PointWeapon turns it towards a place, TurnWeapon gives
 * it a direction instead, and leaning and laying aside build on that. WeaponAim holds what lasts
 * between frames: a target relative to the body, and a share that Follow eases towards 1 or 0.
 */
#include "presentation/match_views/characters/weapon_aim.h"

#include <glm/gtx/quaternion.hpp>

#include "engine/math/steering.h"
#include "presentation/match_views/characters/weapon_view_settings.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

void PointWeapon(const CharacterRuntimeInfo& body, const SceneObject& muzzle, glm::vec3 target, float share) {
    if (share < 0.01f) return;
    SceneObject& hand = *body.TryGetTransform(SkeletonSlot::HandRight);
    // First from the hand, since who stands close may be beside the muzzle; and then the shot leaves along
    // it.
    glm::vec3 from = hand.Position();
    // The share counts in each pass: at 0.5 the first closes half the angle and the second about
    // half of what is left.
    for (int i = 0; i < 2; i++) {
        const glm::quat turn =
            glm::rotation(muzzle.Rotation() * Math::Forward, glm::normalize(target - from));
        hand.SetRotation(Math::Slerp(Math::Identity, turn, share) * hand.Rotation());
        const glm::vec3 reach = muzzle.Position() - hand.Position();
        // So near, the line from the muzzle would swing wildly or point backwards, so the turn
        // from the hand stands.
        if (glm::distance(target, hand.Position()) < 2 * glm::length(reach)) return;
        from = muzzle.Position();
    }
}

static const WeaponViewSettings* WeaponOf(const CharacterRuntimeInfo& body) {
    return body.TryGetTransform(SkeletonSlot::ItemRight)->FindInTree<WeaponViewSettings>(Inactive::Include);
}

void TurnWeapon(const CharacterRuntimeInfo& body, const glm::vec3& way, float share) {
    const WeaponViewSettings* weapon = WeaponOf(body);
    const glm::vec3 hand = body.TryGetTransform(SkeletonSlot::HandRight)->Position();
    // The target is one metre off for a unit way, so a muzzle more than half a metre from the hand
    // gets a single pass.
    if (weapon && weapon->BulletStartPoint) PointWeapon(body, *weapon->BulletStartPoint, hand + way, share);
}

void RollWeapon(const CharacterRuntimeInfo& body, float share) {
    const WeaponViewSettings* weapon = WeaponOf(body);
    if (!weapon || !weapon->Renderer) return;
    const glm::quat held = weapon->Renderer->Object().Rotation();
    const glm::vec3 shaft = held * Math::Up, side = held * Math::Right;
    // World up without its part along the shaft. Side is square to the shaft as well, so the turn
    // below spins the weapon about it and keeps its direction.
    const glm::vec3 up = Math::Up - shaft * shaft.y;
    if (glm::length(up) < 0.1f) return; // it stands
    // Taking the sign of side.y picks the nearer flat side, so it never rolls more than a quarter
    // turn.
    const glm::quat turn = glm::rotation(side, std::copysign(1.f, side.y) * glm::normalize(up));
    SceneObject& hand = *body.TryGetTransform(SkeletonSlot::HandRight);
    hand.SetRotation(Math::Slerp(Math::Identity, turn, share) * hand.Rotation());
}

void KeepWeaponAboveFloor(const CharacterRuntimeInfo& body, const LevelDressing& floors, float sinks) {
    constexpr float step = 0.3f, steepest = 0.6f; // what is higher is beside him, what is steeper an edge
    constexpr float fist = 0.25f;                 // metres about it, which the arm keeps above the floor
    const WeaponViewSettings* weapon = WeaponOf(body);
    if (!weapon || !weapon->Renderer) return;
    SceneObject& hand = *body.TryGetTransform(SkeletonSlot::HandRight);
    const glm::vec3 start = hand.Position(), way = weapon->Renderer->WorldBounds().Center() - start;
    const glm::vec3 level = glm::vec3(way.x, 0, way.z);
    const float length = glm::length(level);
    const auto here = floors.FloorBelow(start + step * Math::Up),
               there = floors.FloorBelow(start + level + step * Math::Up);
    if (!here || length < 0.01f) return;
    float slope = std::atan2(there.value_or(*here) - *here, length);
    if (std::abs(slope) > steepest) slope = 0;
    // How far the hand is below the sloping floor, measured square to it; negative while it is
    // above.
    const float deep = (*here - start.y) * std::cos(slope);

    // In the plane in which it turns up about the hand
    const glm::mat4 place = weapon->Renderer->Object().WorldMatrix();
    // The furthest it may sink, in radians. Each vertex can only raise this.
    float angle = -0.5f;
    for (const MeshVertex& vertex : weapon->Renderer->Model->Triangles().Vertices) {
        const glm::vec3 point = glm::vec3(place * glm::vec4(vertex.Position, 1)) - start;
        if (glm::dot(point, way) < fist * glm::length(way)) continue;
        const float along = glm::dot(point, level) / length, far = std::hypot(along, point.y);
        // The lowest angle at which this vertex clears the floor. With the hand 0.3 m above level
        // ground and a vertex 1 m out, that is asin(-0.3), about -0.30; a vertex now at -0.41 asks
        // for 0.11 upwards.
        const float least = slope + std::asin(glm::clamp(deep / far, -1.f, 1.f));
        angle = std::max(angle, least - std::atan2(point.y, along));
    }
    // Only sinking goes by the share; lifting out of the floor is done in full.
    if (angle < 0) angle *= sinks;
    hand.SetRotation(glm::angleAxis(angle, glm::cross(level / length, Math::Up)) * hand.Rotation());
}

/// From the hand to the floor, on which it stands.
static float LengthOfWeapon(const CharacterRuntimeInfo& body) {
    constexpr float thick = 0.24f; // of a hammer, beyond its middle
    const WeaponViewSettings* weapon = WeaponOf(body);
    const SceneObject& hand = *body.TryGetTransform(SkeletonSlot::HandRight);
    if (!weapon || !weapon->BulletStartPoint) return thick;
    return glm::distance(weapon->BulletStartPoint->Position(), hand.Position()) + thick;
}

float HeightToLean(const CharacterRuntimeInfo& body) {
    constexpr float most = 0.72f; // metres
    return std::min(most, LengthOfWeapon(body));
}

void LeanOnWeapon(const CharacterRuntimeInfo& body, float share) {
    TurnWeapon(body, -Math::Up, share);
    SceneObject& item = *body.TryGetTransform(SkeletonSlot::ItemRight);
    // A length of 1 m leaves 0.28 m above the leaning height, so the item slides up through the
    // hand by that much.
    item.SetPosition(item.Position() + share * (LengthOfWeapon(body) - HeightToLean(body)) * Math::Up);
}

void LayWeaponAside(const CharacterRuntimeInfo& body, const LevelDressing& floors) {
    constexpr float lying = 0.35f, standing = 0.85f; // metres
    const SceneObject &hips = *body.MainBone, &chest = *body.TryGetTransform(SkeletonSlot::Chest);
    const glm::vec3 hand = body.TryGetTransform(SkeletonSlot::HandRight)->Position();
    const float floor = floors.FloorBelow(hips.Position()).value_or(hips.Position().y - 1);
    // 1 up to 0.35 m above the floor, 0.5 at 0.6 m, 0 from 0.85 m on. Without a floor the height
    // counts as 1 m, so nothing is laid down.
    const float lies = 1 - glm::smoothstep(lying, standing, hips.Position().y - floor);
    glm::vec3 aside =
        hand - 0.5f * (hips.Position() + chest.Position()) + 0.2f * (chest.Rotation() * Math::Right);
    aside.y = 0;
    if (glm::length(aside) > 0.01f) TurnWeapon(body, glm::normalize(aside), lies);
    RollWeapon(body, lies);
    // Last, since turning and rolling may both push it into the floor.
    KeepWeaponAboveFloor(body, floors, lies);
}

void WeaponAim::Follow(const SceneObject& body, std::optional<glm::vec3> target, bool isDashing,
                       float freeHands, float deltaTime) {
    constexpr glm::vec3 ahead{0, 1, 8};
    const glm::vec3 wanted = target ? glm::inverse(body.Rotation()) * (*target - body.Position()) : ahead;
    _target = Math::Approach(_target, wanted, target ? 30 : 8, deltaTime);
    // With freeHands at 0 the wait stands still, and he stays ready.
    _sinceTarget = target ? 0 : _sinceTarget + freeHands * deltaTime;
    _aims = _sinceTarget < Ready && !isDashing;
    _sinceShot += deltaTime;
    _share = Math::Approach(_share, _aims ? 1.f : 0.f,
                            _sinceShot < Shooting ? 60
                            : _aims               ? 11
                                                  : 6,
                            deltaTime);
}

// Skips the easing of Follow, so PlaceFrom gives the shot's place at once; the share catches up at
// the fast rate in the next calls of Follow.
void WeaponAim::Shoot(const SceneObject& body, const glm::vec3& place) {
    _target = glm::inverse(body.Rotation()) * (place - body.Position());
    _sinceTarget = _sinceShot = 0;
}

glm::vec3 WeaponAim::PlaceFrom(const SceneObject& body) const {
    return body.Position() + body.Rotation() * _target;
}

} // namespace Quarvel
