/*
 * Puts the left hand on the grip in steps that build on each other. The chest turns first, while
 * head and right hand keep their places relative to the bones' root. Then the right hand, and the
 * weapon with it, is drawn in by what even a stretched left arm can't span. Last the left arm is
 * lengthened as needed and reaches for the grip.
 */
#include "presentation/match_views/characters/both_hands.h"

#include "engine/math/rotation.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr glm::vec3 Palm{0, -0.06f, 0}; // what is drawn of the hand, from its bone
constexpr float Stretch = 1.35f;             // sleeves hide that an arm gets so much longer
constexpr float Mitt = 0.1f;                 // it touches from so far
constexpr float ShoulderAhead = 25;          // degrees

} // namespace

void HoldWithBothHands(const CharacterRuntimeInfo& body, const SceneObject& grip, float share) {
    using enum SkeletonSlot;
    if (share < 0.01f) return;
    const SceneObject& root = *body.BonesRoot;
    const Limb left = Arm(body, ShoulderLeft, ElbowLeft, HandLeft),
               right = Arm(body, ShoulderRight, ElbowRight, HandRight);
    SceneObject &chest = *body.TryGetTransform(Chest), &head = *body.TryGetTransform(Head);
    const glm::quat face = BonePose::Of(head, root).Turn;
    // Read before the chest turns, since the turn would carry the arm along; the right hand is
    // brought back here below.
    BonePose hand = BonePose::Of(right.End, root);
    const BonePose gripInHand = BonePose::Of(grip, right.End);
    chest.LocalRotation = Math::FromEuler({0, share * ShoulderAhead, 0}) * chest.LocalRotation;
    head.LocalRotation = glm::inverse(BonePose::Of(*head.Parent(), root).Turn) * face;

    const BonePose leftSide = BonePose::Of(*left.Upper.Parent(), root);
    const glm::vec3 shoulder = (leftSide * BonePose::Of(left.Upper)).Place;
    const float length = glm::length(left.Lower.LocalPosition) + glm::length(left.End.LocalPosition);
    auto held = [&] { return (hand * gripInHand).Place - leftSide.Turn * Palm; };
    const float missing = glm::distance(held(), shoulder) - Stretch * length - Mitt;
    // At full share, an arm of 0.5 and a hold 0.8 away leave 0.8 - 0.675 - 0.1 = 0.025, by which
    // the weapon comes nearer.
    if (missing > 0) hand.Place -= share * missing * glm::normalize(held() - shoulder);
    right.Reach(BonePose::Of(*right.Upper.Parent(), root), hand);

    const float stretched = glm::clamp(glm::distance(held(), shoulder) / (0.97f * length), 1.f, Stretch);
    left.Lower.LocalPosition *= glm::mix(1.f, stretched, share);
    left.End.LocalPosition *= glm::mix(1.f, stretched, share);
    left.ReachWithElbowOut(leftSide, held(), {}, share);
}

} // namespace Quarvel
