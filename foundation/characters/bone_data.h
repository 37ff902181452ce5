// The words for a character's skeleton: its bones, the slots that things are attached to, and the pose of a
// bone.
#pragma once

#include <glm/gtc/quaternion.hpp>
#include <glm/vec3.hpp>

#include "engine/core/fields.h"

namespace Quarvel {

enum class SkeletonSlot {
    None,
    Pelvis,
    Spine,
    Chest,
    Neck,
    Head,
    ShoulderLeft,
    ElbowLeft,
    HandLeft,
    ShoulderRight,
    ElbowRight,
    HandRight,
    ThighLeft,
    ShinLeft,
    FootLeft,
    ThighRight,
    ShinRight,
    FootRight,
    ItemLeft,
    ItemRight,
    Belt,
    Hair,
    Jetpack,
    LaunchPoint,
    Bottom,
    GloveBase
};
ENUM_NAMES(SkeletonSlot, None, Pelvis, Spine, Chest, Neck, Head, ShoulderLeft, ElbowLeft, HandLeft,
           ShoulderRight, ElbowRight, HandRight, ThighLeft, ShinLeft, FootLeft, ThighRight, ShinRight,
           FootRight, ItemLeft, ItemRight, Belt, Hair, Jetpack, LaunchPoint, Bottom, GloveBase);

struct SkeletonBoneData {
    int Id = 0;
    std::string Name;
    SkeletonSlot Slot = SkeletonSlot::None;
    glm::vec3 Place{0}; // at rest, from its parent
    FIELDS(SkeletonBoneData, Id, Name, Slot, Place);
};

/// Where one bone stands, relative to its parent bone.
struct QuarvelAnimationBoneData {
    static constexpr int NONE = -1;

    int Id = 0;
    glm::vec3 LocalPosition{0};
    glm::quat LocalRotation{0, 0, 0, 0};
    float LocalScale = 0;

    bool IsSame(const QuarvelAnimationBoneData& other) const { return Id == other.Id; }
    /// Compares the poses within a small tolerance, not the ids.
    bool IsValuesEqual(const QuarvelAnimationBoneData& other) const;
    /// Keeps the id of this bone.
    QuarvelAnimationBoneData Lerp(const QuarvelAnimationBoneData& other, float ratio) const;
    std::string ToString() const;
};

} // namespace Quarvel

/// Clips hold thousands of them, so each is written as nine numbers in the order of its fields.
template<>
struct Engine::WrittenAs<Quarvel::QuarvelAnimationBoneData> {
    using Form = std::array<float, 9>;
    static Form Save(const Quarvel::QuarvelAnimationBoneData& bone);
    static void Load(const Form& form, Quarvel::QuarvelAnimationBoneData& bone);
};
