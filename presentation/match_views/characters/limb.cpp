/*
 * Bends a limb of two bones so that its end gets to a goal, by turning the bones and never moving
 * them. Poses are composed down the chain in the frame of the limb's parent, the joint is found
 * from the triangle of both bones and the reach, and the turns are written back as local ones.
 * Arms keep the side to which they are bent, while legs take theirs from the foot. StandingLegs
 * uses this to hold both feet while the hips move.
 */
#include "presentation/match_views/characters/limb.h"

#include <glm/gtx/quaternion.hpp>

#include "engine/math/rotation.h"

namespace Quarvel {

using namespace Engine;

BonePose BonePose::Of(const SceneObject& bone, const SceneObject& frame) {
    BonePose pose;
    // Goes up from the bone and puts each parent in front. If it doesn't meet the frame, it ends
    // at the top of the tree.
    for (const SceneObject* object = &bone; object && object != &frame; object = object->Parent())
        pose = Of(*object) * pose;
    return pose;
}

void Limb::Reach(const BonePose& parent, const BonePose& goal) const {
    if (IsLeg) return StepTo(parent, goal);
    const BonePose upper = parent * BonePose::Of(Upper), lower = upper * BonePose::Of(Lower);
    const glm::vec3 thigh = lower.Place - upper.Place, shin = lower.Turn * End.LocalPosition;
    const float upperLength = glm::length(thigh), lowerLength = glm::length(shin);
    const glm::vec3 reach = goal.Place - upper.Place;
    const float shortest = std::max(0.1f, 1.001f * std::abs(upperLength - lowerLength));
    // Kept just inside what both bones can span, so that they always form a triangle and the elbow
    // neither locks nor folds flat.
    const float length = glm::clamp(glm::length(reach), shortest, 0.999f * (upperLength + lowerLength));
    const glm::vec3 way = glm::normalize(reach);
    // The law of cosines: how far along the reach the elbow lies. Bones of 0.3 and 0.25 with a
    // length of 0.4 give 0.234 along and 0.187 aside.
    const float along =
        (upperLength * upperLength + length * length - lowerLength * lowerLength) / (2 * length);
    const float aside = std::sqrt(std::max(upperLength * upperLength - along * along, 0.f));
    // It swings there as it is, and then bends as a hinge does.
    const glm::quat swing = Math::FromToRotation(thigh + shin, way);
    const glm::vec3 bent = swing * thigh, side = bent - way * glm::dot(bent, way);
    // The elbow stays on the side where it is. A straight limb has none, and the lower bound keeps
    // that from dividing by zero.
    const glm::vec3 newThigh = way * along + side * (aside / std::max(glm::length(side), 1e-4f));
    const glm::vec3 newShin = way * length - newThigh;

    const glm::quat newUpper = Math::FromToRotation(bent, newThigh) * swing * upper.Turn;
    const glm::quat newLower = Math::FromToRotation(swing * shin, newShin) * swing * lower.Turn;
    // Each local turn is taken against the new turn of the bone above it, not the old one.
    Upper.LocalRotation = glm::inverse(parent.Turn) * newUpper;
    Lower.LocalRotation = glm::inverse(newUpper) * newLower;
    End.LocalRotation = glm::inverse(newLower) * goal.Turn;
}

void Limb::StepTo(const BonePose& parent, const BonePose& goal) const {
    const float half = glm::length(Lower.LocalPosition); // thigh and shin are as long
    const glm::vec3 reach = goal.Place - (parent * BonePose::Of(Upper)).Place;
    // Just short of straight, which keeps the root below above zero.
    const float length = std::min(glm::length(reach), 1.999f * half);
    const glm::vec3 way = glm::normalize(reach);
    // A knee is a hinge that points where the foot does, however the leg was bent so far.
    const glm::vec3 axis = glm::normalize(glm::cross(glm::cross(way, goal.Turn * Math::Right), way)),
                    ahead = glm::cross(way, axis);
    // With halves of 0.4 and a length of 0.64, the knee is 0.24 ahead of the line from hip to
    // ankle.
    const glm::vec3 out = std::sqrt(half * half - length * length / 4) * ahead;
    // A leg bone runs along its own down. How thigh and shin were turned before doesn't matter
    // here.
    auto turned = [&](const glm::vec3& bone) { return Math::LookRotation(glm::cross(bone, axis), -bone); };
    const glm::quat thigh = turned(length / 2 * way + out), shin = turned(length / 2 * way - out);
    Upper.LocalRotation = glm::inverse(parent.Turn) * thigh;
    Lower.LocalRotation = glm::inverse(thigh) * shin;
    End.LocalRotation = glm::inverse(shin) * goal.Turn;
}

glm::vec3 Limb::BelowHip(const BonePose& hips, const glm::vec3& ankle) const {
    constexpr float folded = 0.3f, soft = 0.15f, standing = 0.06f; // metres
    const glm::vec3 down = hips.Turn * -Math::Up, reach = ankle - (hips * BonePose::Of(Upper)).Place;
    const float deep = glm::dot(reach, down), aside = glm::length(reach - deep * down) / folded;
    // Right below the hip the ankle must be 0.3 deep, and the farther aside it is, the less.
    const float least = folded * std::exp(-aside * aside),
                near = std::max(soft - std::abs(deep - least), 0.f);
    // A soft maximum, so the foot doesn't jerk as it meets the limit: 0.2 deep is lowered by
    // 0.104, 0.3 still by 0.0375, and from 0.45 on nothing changes.
    const float lower = std::max(least - deep, 0.f) + near * near / (4 * soft);
    // It is lowered by no more than its height above 0.06, and not at all if it is below that.
    return ankle + std::min(lower, std::max(ankle.y - standing, 0.f)) * down;
}

void Limb::ReachWithElbowOut(const BonePose& parent, glm::vec3 place, std::optional<glm::quat> turn,
                             float share) const {
    struct Arm {
        BonePose Upper, Lower, End;
    };
    auto pose = [&] {
        const BonePose upper = parent * BonePose::Of(Upper), lower = upper * BonePose::Of(Lower);
        return Arm{upper, lower, lower * BonePose::Of(End)};
    };
    // Taken before the arm is overwritten, since the blend at the end starts from it.
    const Arm before = pose();
    const glm::quat hand = End.LocalRotation;
    const glm::quat hanging = glm::rotation(glm::normalize(Lower.LocalPosition), -Math::Up);
    const float side = std::copysign(1.f, Upper.LocalPosition.x);
    // The arm first gets a fixed pose, out to its side with a bent elbow, because Reach keeps the
    // side of the bend it finds.
    Upper.LocalRotation = Math::FromEuler({-20, 0, 50 * side}) * hanging;
    Lower.LocalRotation = Math::FromEuler({-60, 0, 0});
    Reach(parent, {place, turn.value_or(Math::Identity)});
    if (!turn) End.LocalRotation = Math::Identity;
    if (share >= 1) return;

    // On its way the hand stays in front of his shoulder or beside it, wherever it comes from.
    const Arm after = pose();
    const glm::quat goal = End.LocalRotation;
    const glm::vec3 from = before.End.Place - before.Upper.Place, to = after.End.Place - after.Upper.Place;
    glm::vec3 way = glm::mix(glm::normalize(from), glm::normalize(to), share);
    // Where both directions nearly oppose each other their mix shrinks towards zero, and this
    // pushes the hand out and forwards instead. Where they agree it adds nothing.
    way += (1 - glm::length(way)) * (parent.Turn * glm::vec3(side, 0, 0.5f));
    // Both poses are swung until their hands lie along the same way, and only then blended. With a
    // share of 0 this leaves the arm as it was.
    const glm::quat fromTurn = Math::FromToRotation(from, way), toTurn = Math::FromToRotation(to, way);
    auto turned = [&](BonePose Arm::*bone) {
        return Math::Slerp(fromTurn * (before.*bone).Turn, toTurn * (after.*bone).Turn, share);
    };
    const glm::quat upper = turned(&Arm::Upper), lower = turned(&Arm::Lower);
    Upper.LocalRotation = glm::inverse(parent.Turn) * upper;
    Lower.LocalRotation = glm::inverse(upper) * lower;
    End.LocalRotation = Math::Slerp(hand, goal, share);
}

Limb Arm(const CharacterRuntimeInfo& body, SkeletonSlot shoulder, SkeletonSlot elbow, SkeletonSlot hand) {
    return {*body.TryGetTransform(shoulder), *body.TryGetTransform(elbow), *body.TryGetTransform(hand)};
}

std::array<Limb, 2> Legs(const CharacterRuntimeInfo& body) {
    using enum SkeletonSlot;
    auto leg = [&](SkeletonSlot thigh, SkeletonSlot shin, SkeletonSlot foot) {
        // The last value marks it as a leg, which sends Reach to StepTo.
        return Limb{*body.TryGetTransform(thigh), *body.TryGetTransform(shin), *body.TryGetTransform(foot),
                    true};
    };
    return {leg(ThighLeft, ShinLeft, FootLeft), leg(ThighRight, ShinRight, FootRight)};
}

// Feet is worked out from Hips and Limbs, so it has to stay declared after them.
StandingLegs::StandingLegs(const CharacterRuntimeInfo& body)
    : Hips(*body.TryGetTransform(SkeletonSlot::Pelvis)),
      Limbs(Legs(body)), Feet{Limbs[0].EndOf(BonePose::Of(Hips)), Limbs[1].EndOf(BonePose::Of(Hips))} {}

void StandingLegs::Stand() const {
    // The hips are read anew here, while Feet still holds what was noted or put there.
    for (std::size_t i = 0; i < Limbs.size(); i++)
        Limbs[i].Reach(BonePose::Of(Hips),
                       {Limbs[i].BelowHip(BonePose::Of(Hips), Feet[i].Place), Feet[i].Turn});
}

} // namespace Quarvel
