#include "presentation/match_views/characters/limb.h"

#include <glm/gtx/quaternion.hpp>

#include "engine/math/rotation.h"

namespace Quarvel {

using namespace Engine;

BonePose BonePose::Of(const SceneObject& bone, const SceneObject& frame) {
    BonePose pose;
    for (const SceneObject* object = &bone; object && object != &frame; object = object->Parent())
        pose = Of(*object) * pose;
    return pose;
}

void Limb::Reach(const BonePose& parent, const BonePose& goal) const {
    const BonePose upper = parent * BonePose::Of(Upper), lower = upper * BonePose::Of(Lower);
    const glm::vec3 thigh = lower.Place - upper.Place, shin = lower.Turn * End.LocalPosition;
    const float upperLength = glm::length(thigh), lowerLength = glm::length(shin);
    const glm::vec3 reach = goal.Place - upper.Place;
    const float shortest = std::max(0.1f, 1.001f * std::abs(upperLength - lowerLength));
    const float length = glm::clamp(glm::length(reach), shortest, 0.999f * (upperLength + lowerLength));
    const glm::vec3 way = glm::normalize(reach);
    const float along =
        (upperLength * upperLength + length * length - lowerLength * lowerLength) / (2 * length);
    const float aside = std::sqrt(std::max(upperLength * upperLength - along * along, 0.f));
    // A straight limb has no side but that to which its joint bends.
    const glm::vec3 bent = thigh + parent.Turn * Bends;
    const glm::vec3 side = bent - way * glm::dot(bent, way);
    const glm::vec3 newThigh = way * along + side * (aside / std::max(glm::length(side), 1e-4f));
    const glm::vec3 newShin = way * length - newThigh;

    const glm::quat newUpper = glm::rotation(thigh / upperLength, glm::normalize(newThigh)) * upper.Turn;
    const glm::quat newLower = glm::rotation(shin / lowerLength, glm::normalize(newShin)) * lower.Turn;
    Upper.LocalRotation = glm::inverse(parent.Turn) * newUpper;
    Lower.LocalRotation = glm::inverse(newUpper) * newLower;
    End.LocalRotation = glm::inverse(newLower) * goal.Turn;
}

void Limb::ReachWithElbowOut(const BonePose& parent, glm::vec3 place, std::optional<glm::quat> turn,
                             float share) const {
    const std::array<SceneObject*, 3> bones{&Upper, &Lower, &End};
    std::array<glm::quat, 3> before;
    for (int i = 0; i < 3; i++)
        before[i] = bones[i]->LocalRotation;
    const glm::quat hanging = glm::rotation(glm::normalize(Lower.LocalPosition), -Math::Up);
    Upper.LocalRotation = Math::FromEuler({-20, 0, std::copysign(50.f, Upper.LocalPosition.x)}) * hanging;
    Lower.LocalRotation = Math::FromEuler({-60, 0, 0});
    Reach(parent, {place, turn.value_or(Math::Identity)});
    if (!turn) End.LocalRotation = Math::Identity;
    for (int i = 0; i < 3; i++)
        bones[i]->LocalRotation = Math::Slerp(before[i], bones[i]->LocalRotation, share);
}

Limb Arm(const CharacterRuntimeInfo& body, SkeletonSlot shoulder, SkeletonSlot elbow, SkeletonSlot hand) {
    return {*body.TryGetTransform(shoulder), *body.TryGetTransform(elbow), *body.TryGetTransform(hand)};
}

std::array<Limb, 2> Legs(const CharacterRuntimeInfo& body) {
    using enum SkeletonSlot;
    auto leg = [&](SkeletonSlot thigh, SkeletonSlot shin, SkeletonSlot foot) {
        return Limb{*body.TryGetTransform(thigh), *body.TryGetTransform(shin), *body.TryGetTransform(foot),
                    0.15f * Math::Forward};
    };
    return {leg(ThighLeft, ShinLeft, FootLeft), leg(ThighRight, ShinRight, FootRight)};
}

StandingLegs::StandingLegs(const CharacterRuntimeInfo& body)
    : Hips(*body.TryGetTransform(SkeletonSlot::Pelvis)),
      Limbs(Legs(body)), Feet{Limbs[0].EndOf(BonePose::Of(Hips)), Limbs[1].EndOf(BonePose::Of(Hips))} {}

void StandingLegs::Stand() const {
    for (std::size_t i = 0; i < Limbs.size(); i++)
        Limbs[i].Reach(BonePose::Of(Hips), Feet[i]);
}

} // namespace Quarvel
