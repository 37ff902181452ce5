/*
 * Turns a clip and a time into a pose: Simulate() picks the two frames around the time and their
 * ratio, and LerpSimilarBoneCollections() blends them bone by bone. The affected bones decide
 * which records are blended and which are copied. Poses are addressed by position, while the
 * affected bones are asked by id.
 */
#include "simulation/animation/sampling.h"

#include "engine/math/numbers.h"

namespace Quarvel::Gameplay::Core::Logic {

QuarvelAnimationRuntimeAffectedBones::QuarvelAnimationRuntimeAffectedBones(
    const QuarvelAnimationSkeleton* skeleton, const QuarvelAnimationLimitedBoneSet* set) {
    // Only a view of the skeleton's bones is kept, so the skeleton must outlive this object.
    if (skeleton) _skeleton = skeleton->Bones;
    if (!set) return;
    for (auto& entry : set->Bones)
        if (entry.isEnabled) _boneIds.push_back(entry.Bone);
    // The binary search in IsAffected() needs sorted ids, and the size comparison below needs them
    // without duplicates. A set as large as the skeleton is emptied, since empty means no
    // restriction.
    std::sort(_boneIds.begin(), _boneIds.end());
    _boneIds.erase(std::unique(_boneIds.begin(), _boneIds.end()), _boneIds.end());
    if (_boneIds.size() == _skeleton.size()) _boneIds.clear();
    for (int id : _boneIds)
        if (id >= 0 && id < 64) _firstBones |= std::uint64_t{1} << id;
}

void QuarvelAnimationUtils::Simulate(const QuarvelAnimationClip& clip,
                                     std::span<const QuarvelAnimationFrameData> frames, float time,
                                     const QuarvelAnimationRuntimeAffectedBones& affectedBones,
                                     std::span<QuarvelAnimationBoneData> result, std::span<const int> index) {
    if (frames.empty()) return;
    // The remainder keeps the sign of the time, so a looping clip still plays backwards: with a
    // length of 1, -2.25 becomes -0.25.
    float t = clip.IsLooping ? std::fmod(time, clip.Length) : time;
    float distance = std::abs(t);
    int last = static_cast<int>(frames.size()) - 1;
    auto frameAt = [&](float seconds) {
        return std::clamp(Engine::Math::ToInt(seconds / (1.0f / static_cast<float>(clip.FPS))), 0, last);
    };

    // A time of exactly 0 enters none of the branches and gives the first frame.
    int from = 0, to = 0;
    float ratio = 1;
    if (distance >= clip.Length) { // the end, played backwards too
        from = to = last;
    } else if (t > 0) {
        from = frameAt(distance);
        to = std::min(from + 1, last);
        // On the last frame both indices are equal; the ratio then stays 1 rather than dividing by
        // zero.
        if (from < to) ratio = (distance - frames[from].Time) / (frames[to].Time - frames[from].Time);
    } else if (t < 0) {
        // Backwards, the later frame is the source. At -0.375 in a clip of length 1, between
        // frames at 0.75 and 0.5, the ratio is (0.375 + 0.75 - 1) / 0.25 = 0.5.
        to = frameAt(clip.Length - distance);
        from = std::min(to + 1, last);
        if (to < from)
            ratio = (distance + frames[from].Time - clip.Length) / (frames[from].Time - frames[to].Time);
    }
    LerpSimilarBoneCollections(frames[from].BonesData, frames[to].BonesData, ratio, affectedBones, result,
                               index);
}

void QuarvelAnimationUtils::LerpSimilarBoneCollections(
    Pose from, Pose to, float ratio, const QuarvelAnimationRuntimeAffectedBones& affectedBones,
    std::span<QuarvelAnimationBoneData> result, std::span<const int> index) {
    // Places that the index doesn't list keep what they held. Each listed one must exist in both
    // poses and in the result.
    for (int k : index) {
        if (!affectedBones.IsAffected(from[k].Id))
            result[k] = to[k];
        else if (!affectedBones.IsAffected(to[k].Id))
            result[k] = from[k];
        else
            result[k] = from[k].Lerp(to[k], ratio);
    }
}

} // namespace Quarvel::Gameplay::Core::Logic
