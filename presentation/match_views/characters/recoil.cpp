#include "presentation/match_views/characters/recoil.h"

#include "engine/math/steering.h"
#include "presentation/match_views/characters/limb.h"
#include "presentation/match_views/characters/weapon_aim.h"

namespace Quarvel {

using namespace Engine;

void Recoil::Shoot(float kicks) {
    _kicks = kicks;
    _since = 0;
    _side = -_side;
}

void Recoil::Apply(const CharacterRuntimeInfo& body, const WeaponViewSettings& weapon,
                   const glm::vec3& target, float share, bool isBurning, float deltaTime) {
    using enum SkeletonSlot;
    constexpr float driven = 0.02f, settling = 15;      // seconds, and a rate
    constexpr float shooting = 0.045f, thrown = 0.075f; // seconds after the shot
    constexpr float resting = 0.06f, aside = 0.22f, far = 0.5f;
    constexpr float back = 50;        // for the next one, within some frames
    constexpr float withBoth = 0.45f; // of the throw, or the stock would go through him
    const SceneObject &muzzle = *weapon.BulletStartPoint, &root = *body.BonesRoot;
    const float heavy = std::max(_kicks, 1.f), left = std::exp(-settling / heavy * _since),
                kick = share * _kicks * left * glm::smoothstep(0.f, driven, _since);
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
    hand.Place += free * kick *
                  (glm::vec3(0.08f + 0.08f * _side, 0.15f, 0) -
                   0.3f * (BonePose::Of(muzzle, root).Turn * Math::Forward));
    arm.Reach(BonePose::Of(*arm.Upper.Parent(), root), hand);

    glm::vec2 out(0);
    if (!isBurning) {
        const float throws = glm::smoothstep(shooting, thrown, _since) *
                             std::exp(-settling / heavy * std::max(_since - thrown, 0.f));
        out = free * _kicks * throws * glm::vec2(0.4f + 0.12f * _side, 0.35f);
        // From behind and above, one that points ahead between shots seems to point up.
        if (!grip) out.x += far * glm::smoothstep(resting, aside, _since);
    }
    out *= share;
    for (int i = 0; i < 2; i++)
        _out[i] = out[i] < _out[i] ? Math::Approach(_out[i], out[i], back, deltaTime) : out[i];
    const glm::vec3 across = glm::cross(muzzle.Rotation() * Math::Forward, Math::Up);
    if (glm::length(across) > 0.1f)
        arm.End.SetRotation(glm::angleAxis(_out.x, Math::Up) *
                            glm::angleAxis(_out.y, glm::normalize(across)) * arm.End.Rotation());
    if (grip) other.Reach(BonePose::Of(*other.Upper.Parent(), root), BonePose::Of(*grip, root) * held);
}

} // namespace Quarvel
