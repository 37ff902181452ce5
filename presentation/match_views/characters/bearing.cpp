#include "presentation/match_views/characters/bearing.h"

#include "engine/math/rotation.h"
#include "presentation/match_views/characters/limb.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(Bearing);

void Bearing::Wait(const CharacterRuntimeInfo& body, float share, float seconds) const {
    if (share < 0.01f) return;
    auto wave = [](float times) { return std::sin(2 * std::numbers::pi_v<float> * times); };
    const float breath = wave(seconds / Breath), late = wave(seconds / Breath - 0.15f);
    const float aside = share * Shift * std::tanh(3 * wave(seconds / (2 * Patience)));
    const float deep = 60 * share * Depth; // degrees

    auto turn = [&](SkeletonSlot slot, glm::vec3 degrees) {
        SceneObject& bone = *body.TryGetTransform(slot);
        bone.LocalRotation = bone.LocalRotation * Math::FromEuler(degrees);
    };
    SceneObject& hips = *body.TryGetTransform(SkeletonSlot::Pelvis);
    StandingLegs legs(body);
    // Who hovers treads the air, once a second, and swings above his feet like a bell.
    const float treading = share * Treading, swing = wave(0.5f * seconds);
    for (int i = 0; i < 2; i++) {
        const float beat = seconds + 0.5f * static_cast<float>(i);
        legs.Feet[i].Place += treading * glm::vec3(-0.6f * swing, 0.5f * wave(beat + 0.25f), wave(beat));
    }
    for (BonePose& foot : legs.Feet)
        foot.Place.x *= glm::mix(1.f, Astride, share);
    hips.LocalPosition.y -= share * Crouch;
    hips.LocalPosition += treading * glm::vec3(0.3f * swing, 0.4f * wave(seconds - 0.1f), 0);
    hips.LocalPosition += glm::vec3(aside, -share * Depth * (0.5f + 0.5f * breath), 0);
    turn(SkeletonSlot::Pelvis, {0, 20 * treading * swing, 70 * aside - 45 * treading * swing});
    legs.Stand();
    turn(SkeletonSlot::Spine, {deep * breath, 0, -130 * aside});
    turn(SkeletonSlot::Chest, {deep * late, 0, 0});
    turn(SkeletonSlot::Neck, {-1.6f * deep * late, 0, 50 * aside});
}

/// What he carries stays beside him, seen from where it points.
static BonePose Carrier(const CharacterRuntimeInfo& body, float aside = 0) {
    const BonePose chest = BonePose::Of(*body.TryGetTransform(SkeletonSlot::Chest), *body.BonesRoot);
    return {chest.Place, Math::Slerp(glm::angleAxis(aside, Math::Up), chest.Turn, 0.2f)};
}

/// By a share of its way there, and by a share of a step ahead.
static void PutHand(const CharacterRuntimeInfo& body, const Limb& arm, const Bearing::Hand& hand, float share,
                    float ahead = 0, float aside = 0, bool isEmpty = false) {
    if (share < 0.01f) return;
    const SceneObject& root = *body.BonesRoot;
    const BonePose chest = Carrier(body, aside);
    // Up and out, too, since most see him from behind.
    const glm::vec3 swing(std::copysign(0.55f, hand.Place.x) * ahead, 0.5f + 0.25f * ahead, 0.65f);
    const glm::quat turn = Math::FromEuler({-0.3f * ahead * hand.Swing, -0.4f * ahead * hand.Swing, 0}) *
                           Math::FromEuler(hand.Pointing) * Math::FromEuler({-90, 0, 0});
    glm::vec3 place = (chest * BonePose{hand.Place + ahead * hand.Pump * swing}).Place;
    place.y = std::max(place.y, 0.15f); // above the floor, from which he may be getting up
    arm.ReachWithElbowOut(BonePose::Of(*arm.Upper.Parent(), root), place,
                          isEmpty ? std::nullopt : std::optional(chest.Turn * turn), share);
}

void Bearing::Carry(const CharacterRuntimeInfo& body, float right, float left, float standing,
                    float step) const {
    using enum SkeletonSlot;
    Hand held = Right;
    if (Leaning) {
        // Who gets up leans on it, too. It stands aslant beside him until he is upright.
        constexpr glm::vec3 aslant{45, 40, 0};
        const float high = BonePose::Of(*body.TryGetTransform(Chest), *body.BonesRoot).Place.y;
        const glm::vec3 pointing = glm::mix(aslant, Leaning->Pointing, glm::smoothstep(0.7f, 1.05f, high));
        // It stands where it is while he sways.
        held.Place = glm::mix(Right.Place, BonePose{Leaning->Place}.From(Carrier(body)).Place, standing);
        held.Pointing = glm::mix(held.Pointing, pointing, standing);
        SceneObject& item = *body.TryGetTransform(ItemRight);
        item.LocalPosition = glm::mix(item.LocalPosition, Leaning->End, right * standing);
        item.LocalRotation = item.LocalRotation * Math::FromEuler({-180 * right * standing, 0, 0});
    }
    PutHand(body, Arm(body, ShoulderRight, ElbowRight, HandRight), held, right, step);
    if (!Left) return;
    const Limb arm = Arm(body, ShoulderLeft, ElbowLeft, HandLeft);
    for (SceneObject* bone : {&arm.Lower, &arm.End}) // or a broad back would hide it
        bone->LocalPosition *= 1 + 0.15f * left * std::abs(step);
    PutHand(body, arm, *Left, left, -step, 0, Left->Pointing == glm::vec3(0));
}

void Bearing::Aim(const CharacterRuntimeInfo& body, float aside, float share, float step) const {
    using enum SkeletonSlot;
    constexpr float across = 0.6f;   // radians
    constexpr float pumping = 0.24f; // metres
    constexpr float stretch = 1.35f; // sleeves hide that his arm gets so much longer
    if (!Aiming) return;
    Hand held = *Aiming;
    held.Pump = pumping;
    aside += std::clamp(-aside, 0.f, across); // or his head would hide the muzzle
    const Limb arm = Arm(body, ShoulderRight, ElbowRight, HandRight);
    for (SceneObject* bone : {&arm.Lower, &arm.End})
        bone->LocalPosition *= glm::mix(1.f, stretch, share);
    PutHand(body, arm, held, share, step, aside);
}

void Glance::Apply(const CharacterRuntimeInfo& body, bool isIdle, float deltaTime) {
    constexpr float patience = 4, look = 0.9f, far = 70;
    _idle = isIdle ? _idle + deltaTime : 0;
    if (_idle > 2 * patience + 2 * look) _idle -= patience + 2 * look;
    const float wanted = _idle < patience              ? 0
                         : _idle < patience + look     ? -far
                         : _idle < patience + 2 * look ? far
                                                       : 0;
    _turn = glm::mix(wanted, _turn, std::exp(-9 * deltaTime));
    if (std::abs(_turn) < 0.5f) return;
    for (auto [slot, share] : {std::pair(SkeletonSlot::Chest, 0.3f), std::pair(SkeletonSlot::Neck, 0.7f)}) {
        SceneObject& bone = *body.TryGetTransform(slot);
        bone.LocalRotation = Math::FromEuler({0, share * _turn, 0}) * bone.LocalRotation;
    }
}

} // namespace Quarvel
