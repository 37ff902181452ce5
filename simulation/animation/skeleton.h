// The bones of a character. Poses are arrays in the skeleton's order; everything else names a bone by its id.
#pragma once

#include "engine/scenes/assets.h"
#include "foundation/characters/bone_data.h"
#include "simulation/animation/parameter_set.h"

namespace Quarvel::Gameplay::Core::Logic {

struct QuarvelAnimationSkeleton : Engine::Asset {
    static constexpr int NONE = -1;
    static constexpr double BONE_NAME_SIMILARITY_TRESHOLD = 0.4;

    std::vector<SkeletonBoneData> Bones;
    FIELDS(QuarvelAnimationSkeleton, Bones);

    const SkeletonBoneData* Find(int boneId) const;
    const SkeletonBoneData* Find(std::string_view boneName) const;
    /// The bone whose name is most like this one, or null when none is much like it.
    const SkeletonBoneData* FindApproximately(std::string_view boneName) const;
    /// Whether it has a bone for every object below and including the root.
    bool IsSuitable(const Engine::SceneObject& bonesRoot) const;
};

/// Which of the names is most like the given one, whatever their letters' case. The first of equals wins; -1
/// when none is much like it.
int FindBoneNameApproximately(std::string_view name, std::span<const std::string_view> names);

/// A choice of one bone. It falls back to none when the bone is missing in a newly assigned skeleton.
struct SkeletonBoneChoice {
    Engine::Ref<QuarvelAnimationSkeleton> Skeleton;
    int Bone = QuarvelAnimationSkeleton::NONE;
    FIELDS(SkeletonBoneChoice, Skeleton, Bone);

    void SetSkeleton(QuarvelAnimationSkeleton* skeleton);
};

/// The bones that an animation layer may write.
struct QuarvelAnimationLimitedBoneSet : Engine::Asset {
    struct BoneLimitData : SkeletonBoneChoice {
        bool isEnabled = false;
        std::string BoneName;
        FIELDS_OF(BoneLimitData, SkeletonBoneChoice, isEnabled, BoneName);
    };

    Engine::Ref<QuarvelAnimationSkeleton> Skeleton;
    std::vector<BoneLimitData> Bones;
    FIELDS(QuarvelAnimationLimitedBoneSet, Skeleton, Bones);

    /// Makes an entry for each bone of the skeleton; the flags follow the bones by name.
    void SetSkeleton(QuarvelAnimationSkeleton* skeleton);
};

} // namespace Quarvel::Gameplay::Core::Logic
