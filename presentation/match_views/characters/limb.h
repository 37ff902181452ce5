// Legs and arms that bend until their foot or hand is where it belongs.
#pragma once

#include <array>
#include <optional>

#include "foundation/characters/character.h"

namespace Quarvel {

constexpr float FarthestStep = 2; ///< metres in a frame; who goes further was put there

/// Where a bone is and how it is turned, in the frame of another.
struct BonePose {
    glm::vec3 Place{0};
    glm::quat Turn{1, 0, 0, 0};

    static BonePose Of(const Engine::SceneObject& bone) { return {bone.LocalPosition, bone.LocalRotation}; }
    /// In the frame of another that it hangs on.
    static BonePose Of(const Engine::SceneObject& bone, const Engine::SceneObject& frame);

    /// As seen from another bone in the same frame.
    BonePose From(const BonePose& other) const {
        const glm::quat back = glm::inverse(other.Turn);
        return {back * (Place - other.Place), back * Turn};
    }
    /// What is in this bone's frame, seen from outside.
    BonePose operator*(const BonePose& part) const { return {Place + Turn * part.Place, Turn * part.Turn}; }
};

struct Limb {
    Engine::SceneObject &Upper, &Lower, &End;
    bool IsLeg = false;

    /// With the place of what the limb hangs on.
    BonePose EndOf(const BonePose& parent) const {
        return parent * BonePose::Of(Upper) * BonePose::Of(Lower) * BonePose::Of(End);
    }
    /// The end comes as near to its goal as the limb is long. A knee points where its foot does.
    void Reach(const BonePose& parent, const BonePose& goal) const;
    /// No leg folds up altogether: a foot that swings through below the hip stays so far from it, but above
    /// the floor.
    glm::vec3 BelowHip(const BonePose& hips, const glm::vec3& ankle) const;
    /// As Reach for an arm, or a share of the way there. Without a turn, the hand goes on from the forearm.
    void ReachWithElbowOut(const BonePose& parent, glm::vec3 place, std::optional<glm::quat> turn,
                           float share) const;

private:
    void StepTo(const BonePose& parent, const BonePose& goal) const;
};

Limb Arm(const CharacterRuntimeInfo& body, SkeletonSlot shoulder, SkeletonSlot elbow, SkeletonSlot hand);
/// The left one first.
std::array<Limb, 2> Legs(const CharacterRuntimeInfo& body);

/// His feet stay where they are, or go where they are put, while his hips move.
struct StandingLegs {
    explicit StandingLegs(const CharacterRuntimeInfo& body);

    const Engine::SceneObject& Hips;
    std::array<Limb, 2> Limbs;
    std::array<BonePose, 2> Feet; ///< in the frame that the hips are in

    /// Once the hips are where they belong.
    void Stand() const;
};

} // namespace Quarvel
