#include "presentation/match_views/characters/recoil.h"

#include "engine/math/steering.h"
#include "presentation/match_views/characters/limb.h"
#include "presentation/match_views/characters/weapon_aim.h"

namespace Quarvel {

using namespace Engine;

void Recoil::Shoot(float kicks) {
    _kicks = kicks;
    _since = 0;
}

void Recoil::Apply(const CharacterRuntimeInfo& body, const WeaponViewSettings& weapon,
                   const glm::vec3& target, float share, bool isBurning, float deltaTime) {
    using enum SkeletonSlot;
    constexpr float driven = 0.02f, settling = 16; // seconds, and a rate
    constexpr float far = 0.34f, highest = 0.3f;   // metres, and radians
    constexpr float withBoth = 0.45f;              // of it, or the stock would go through him
    const SceneObject &muzzle = *weapon.BulletStartPoint, &root = *body.BonesRoot;
    const float heavy = std::sqrt(std::max(_kicks, 1.f)), kick = share * _kicks *
                                                                 std::exp(-settling / heavy * _since) *
                                                                 glm::smoothstep(0.f, driven, _since);
    _since += deltaTime;

    SceneObject &chest = *body.TryGetTransform(Chest), &head = *body.TryGetTransform(Head);
    const glm::quat face = head.Rotation(), stand = root.Rotation();
    const glm::quat shoulder = Math::FromEuler({-6 * kick, 16 * kick, -8 * kick});
    chest.SetRotation(stand * shoulder * glm::inverse(stand) * chest.Rotation());
    head.SetRotation(Math::Slerp(head.Rotation(), face, 0.8f));
    PointWeapon(body, muzzle, target, share);

    const SceneObject* grip = weapon.SecondGrip.Get();
    const float free = grip ? withBoth : 1;
    const Limb arm = Arm(body, ShoulderRight, ElbowRight, HandRight),
               other = Arm(body, ShoulderLeft, ElbowLeft, HandLeft);
    const BonePose held = grip ? BonePose::Of(other.End, root).From(BonePose::Of(*grip, root)) : BonePose();
    BonePose hand = BonePose::Of(arm.End, root);
    const glm::vec3 barrel = BonePose::Of(muzzle, root).Turn * Math::Forward;
    hand.Place -= free * far * kick * barrel;
    if (const glm::vec3 across = glm::cross(barrel, Math::Up); !isBurning && glm::length(across) > 0.1f)
        hand.Turn = glm::angleAxis(free * highest * std::tanh(kick), glm::normalize(across)) * hand.Turn;
    arm.Reach(BonePose::Of(*arm.Upper.Parent(), root), hand);
    if (grip) other.Reach(BonePose::Of(*other.Upper.Parent(), root), BonePose::Of(*grip, root) * held);
}

} // namespace Quarvel
