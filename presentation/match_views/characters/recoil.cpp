/*
 * Adds the kick of a shot on top of a finished pose. Shoot only notes the strength and starts the
 * clock; Apply turns the time since then into one number that moves hips, chest, head and arms
 * together. The weapon is pointed again once the trunk has turned and only then driven back, so
 * that the kick starts from the line to the target. Apply also advances the clock, so it belongs
 * in a frame once.
 */
#include "presentation/match_views/characters/recoil.h"

#include "engine/math/steering.h"
#include "presentation/match_views/characters/limb.h"
#include "presentation/match_views/characters/weapon_aim.h"

namespace Quarvel {

using namespace Engine;

/// Out within a picture or two, back beyond where he was, and there.
static float Driven(float seconds) {
    // The push is full after 0.03 s. Some 0.18 s later the cosine has carried it past rest, to
    // about -0.2, and the exponential lets it die away.
    constexpr float out = 0.03f, held = 0.03f, settling = 8, swing = 15; // seconds, and rates
    const float back = std::max(seconds - held, 0.f);
    return glm::smoothstep(0.f, out, seconds) * std::exp(-settling * back) * std::cos(swing * back);
}

void Recoil::Shoot(float kicks) {
    _kicks = kicks;
    _since = 0;
}

void Recoil::Apply(const CharacterRuntimeInfo& body, const WeaponViewSettings& weapon,
                   const glm::vec3& target, float share, bool isBurning, float deltaTime) {
    using enum SkeletonSlot;
    constexpr float far = 0.25f, high = 0.35f, lift = 0.45f; // metres, and radians
    constexpr float withBoth = 0.45f; // of the way back, or the stock would go through him
    const SceneObject &muzzle = *weapon.BulletStartPoint, &root = *body.BonesRoot;
    // A strong shot also takes longer: 4 kicks peak after 0.06 s, not 0.03. The clock moves on
    // only afterwards, so the first frame after Shoot gets 0.
    const float kick = share * _kicks * Driven(_since / std::sqrt(std::max(_kicks, 1.f)));
    _since += deltaTime;

    SceneObject &chest = *body.TryGetTransform(Chest), &head = *body.TryGetTransform(Head);
    const glm::quat face = head.Rotation(), stand = root.Rotation();
    // However many kicks there are, this stays between -1 and 1, and so the offsets below are its
    // limits.
    const float shown = std::tanh((isBurning ? 0.7f : 1.8f) * kick); // a beam only shakes it
    const StandingLegs legs(body);
    SceneObject& hips = *body.TryGetTransform(Pelvis);
    hips.LocalPosition += shown * glm::vec3(-0.16f, -0.04f, -0.14f);
    hips.LocalRotation = Math::FromEuler(shown * glm::vec3(-6, 10, 12)) * hips.LocalRotation;
    legs.Stand();
    // Who stands sideways to shoot is turned far enough, or he would whip round as it lets go of him.
    const glm::vec3 ahead = glm::inverse(stand) * chest.Rotation() * Math::Forward;
    // In radians, by how much the chest is already turned to the right of the root: up to 0.2 it
    // gets all 30 degrees, at 0.55 half of them, from 0.9 none.
    const float room = 1 - glm::smoothstep(0.2f, 0.9f, std::atan2(ahead.x, ahead.z));
    const glm::quat shoulder = Math::FromEuler(shown * glm::vec3(-10, 30 * room, 14));
    chest.SetRotation(stand * shoulder * glm::inverse(stand) * chest.Rotation());
    head.SetRotation(Math::Slerp(head.Rotation(), face, 0.8f));
    PointWeapon(body, muzzle, target, share);

    const SceneObject* grip = weapon.SecondGrip.Get();
    const float free = grip ? withBoth : 1;
    const Limb arm = Arm(body, ShoulderRight, ElbowRight, HandRight),
               other = Arm(body, ShoulderLeft, ElbowLeft, HandLeft);
    // How the left hand lies on the grip, taken before the right arm moves, so that it can be put
    // back there at the end.
    const BonePose held = grip ? BonePose::Of(other.End, root).From(BonePose::Of(*grip, root)) : BonePose();
    BonePose hand = BonePose::Of(arm.End, root);
    const glm::vec3 barrel = BonePose::Of(muzzle, root).Turn * Math::Forward;
    hand.Place += shown * (high * Math::Up - free * far * barrel);
    // A barrel that points almost straight up or down gives no axis to normalize. The lift ignores
    // negative values, so the swing back doesn't dip the muzzle.
    if (const glm::vec3 across = glm::cross(barrel, Math::Up); !isBurning && glm::length(across) > 0.1f)
        hand.Turn = glm::angleAxis(lift * std::max(shown, 0.f), glm::normalize(across)) * hand.Turn;
    arm.Reach(BonePose::Of(*arm.Upper.Parent(), root), hand);
    if (grip) other.Reach(BonePose::Of(*other.Upper.Parent(), root), BonePose::Of(*grip, root) * held);
}

} // namespace Quarvel
