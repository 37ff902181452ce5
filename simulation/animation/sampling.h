// Reads poses out of sampled clips and blends them, for the bones that a layer writes.
#pragma once

#include "simulation/animation/motions.h"
#include "simulation/animation/skeleton.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A record for each bone, in the skeleton's order.
using Pose = std::span<const QuarvelAnimationBoneData>;

class QuarvelAnimationRuntimeAffectedBones {
public:
    /// Without a bone set, or with one that allows no bone or all of them, every bone is affected.
    QuarvelAnimationRuntimeAffectedBones(const QuarvelAnimationSkeleton* skeleton,
                                         const QuarvelAnimationLimitedBoneSet* set);

    bool IsAffected(int boneId) const {
        if (_boneIds.empty()) return true;
        if (boneId >= 0 && boneId < 64) return _firstBones >> boneId & 1;
        return std::binary_search(_boneIds.begin(), _boneIds.end(), boneId);
    }
    /// All bones of the skeleton, or null.
    std::span<const SkeletonBoneData> Skeleton() const { return _skeleton; }

private:
    std::span<const SkeletonBoneData> _skeleton;
    std::vector<int> _boneIds;     // sorted; empty: no restriction
    std::uint64_t _firstBones = 0; // a bit for each id below 64, since this is asked for every bone
};

namespace QuarvelAnimationUtils {

/// Writes the pose at a time into the places of `result` that `index` lists. A negative time plays backwards.
/// The frames are the clip's own or others in their stead.
void Simulate(const QuarvelAnimationClip& clip, std::span<const QuarvelAnimationFrameData> frames, float time,
              const QuarvelAnimationRuntimeAffectedBones& affectedBones,
              std::span<QuarvelAnimationBoneData> result, std::span<const int> index);

/// Where only one of two bones is affected, its pose is taken as it is.
void LerpSimilarBoneCollections(Pose from, Pose to, float ratio,
                                const QuarvelAnimationRuntimeAffectedBones& affectedBones,
                                std::span<QuarvelAnimationBoneData> result, std::span<const int> index);

} // namespace QuarvelAnimationUtils

} // namespace Quarvel::Gameplay::Core::Logic
