/*
 * Looks up bones by id, by exact name or by likeness of names, and keeps bone choices valid when
 * their skeleton changes. The lookups scan the bone list in order and return pointers into it,
 * which last only until that list changes. A single choice is carried over to a new skeleton by
 * id, a limited bone set by name.
 */
#include "simulation/animation/skeleton.h"

#include "foundation/extensions/string_extensions.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(QuarvelAnimationSkeleton);
REGISTER_CONTENT(QuarvelAnimationLimitedBoneSet);

const SkeletonBoneData* QuarvelAnimationSkeleton::Find(int boneId) const {
    for (auto& bone : Bones)
        if (bone.Id == boneId) return &bone;
    return nullptr;
}

const SkeletonBoneData* QuarvelAnimationSkeleton::Find(std::string_view boneName) const {
    for (auto& bone : Bones)
        if (bone.Name == boneName) return &bone;
    return nullptr;
}

const SkeletonBoneData* QuarvelAnimationSkeleton::FindApproximately(std::string_view boneName) const {
    std::vector<std::string_view> names;
    for (auto& bone : Bones)
        names.push_back(bone.Name);
    // The names were gathered in the order of Bones, so the index found fits both lists.
    int found = FindBoneNameApproximately(boneName, names);
    return found < 0 ? nullptr : &Bones[found];
}

// Names must match exactly, and inactive objects count too. Bones of the skeleton that the model
// lacks don't matter.
bool QuarvelAnimationSkeleton::IsSuitable(const Engine::SceneObject& bonesRoot) const {
    auto objects = bonesRoot.Tree(Engine::Inactive::Include);
    return std::all_of(objects.begin(), objects.end(), [&](auto* object) {
        auto* bone = Find(object->Name);
        return bone && bone->Id != NONE;
    });
}

int FindBoneNameApproximately(std::string_view name, std::span<const std::string_view> names) {
    std::string lowerName = StringExtensions::ToLower(name);
    int found = -1;
    double best = 0;
    for (std::size_t i = 0; i < names.size(); i++) {
        double similarity =
            StringExtensions::CalculateSimilarity(StringExtensions::ToLower(names[i]), lowerName);
        // Similarities of 0.3, 0.7 and 0.7 give index 1: the first is below the threshold, and the
        // last doesn't exceed the best.
        if (similarity < QuarvelAnimationSkeleton::BONE_NAME_SIMILARITY_TRESHOLD || similarity <= best)
            continue;
        best = similarity;
        found = static_cast<int>(i);
    }
    return found;
}

void SkeletonBoneChoice::SetSkeleton(QuarvelAnimationSkeleton* skeleton) {
    Skeleton = skeleton;
    if (!Skeleton || !Skeleton->Find(Bone)) Bone = QuarvelAnimationSkeleton::NONE;
}

void QuarvelAnimationLimitedBoneSet::SetSkeleton(QuarvelAnimationSkeleton* skeleton) {
    Skeleton = skeleton;
    // The old entries are taken out first, as their flags are still needed while the list is
    // rebuilt. Without a skeleton the list stays empty and the flags are lost.
    std::vector<BoneLimitData> old = std::exchange(Bones, {});
    if (!Skeleton) return;
    for (auto& bone : Skeleton->Bones) {
        auto known =
            std::find_if(old.begin(), old.end(), [&](auto& entry) { return entry.BoneName == bone.Name; });
        BoneLimitData entry{{Skeleton, bone.Id}};
        // A bone whose name wasn't in the old list starts disabled. The id comes from the new
        // skeleton.
        entry.isEnabled = known != old.end() && known->isEnabled;
        entry.BoneName = bone.Name;
        Bones.push_back(std::move(entry));
    }
}

} // namespace Quarvel::Gameplay::Core::Logic
