/*
 * Derives bone records from lists of names and matches the parts of a ragdoll to bones. Each fill
 * method clears its result first, so it can run again after a change, and without a usable model
 * the result stays empty. A name that matches nothing is passed over silently, save for the root
 * in FillBonesMap.
 */
#include "simulation/animation/character_bones.h"

#include "engine/core/log.h"
#include "foundation/extensions/string_extensions.h"

namespace Quarvel::Gameplay::Core::Logic {

using namespace Engine;

void CharacterServerBonesData::FillServerBoneUsageData(const Character3DModelInfo* model) {
    ServerBoneUsageData.clear();
    if (!Character3DModelInfo::CheckSetup(model)) return;
    std::vector<std::string_view> names;
    for (auto& bone : model->Skeleton->Bones) {
        // Records and names grow in step, so an index found in one fits the other. Both flags stay
        // off until a listed name claims the bone; when two names match the same bone, the later
        // one decides IsSyncable.
        ServerBoneUsageData.push_back({{model->Skeleton, bone.Id}});
        names.push_back(bone.Name);
    }
    for (auto& serverBone : ServerBonesList) {
        int found = FindBoneNameApproximately(serverBone.Name, names);
        if (found < 0) continue;
        ServerBoneUsageData[found].IsEnabled = true;
        ServerBoneUsageData[found].IsSyncable = serverBone.IsSyncable;
    }
}

// A name without a match leaves no gap, so the indexes of the bones after it move down by one.
void CharacterRagdollBonesData::FillRagdollBoneData(const Character3DModelInfo* model) {
    RagdollBoneData.clear();
    if (!Character3DModelInfo::CheckSetup(model)) return;
    for (auto& ragdollBone : RagdollBonesList)
        if (auto* bone = model->Skeleton->FindApproximately(ragdollBone.Name))
            RagdollBoneData.push_back({model->Skeleton, bone->Id});
}

// Records for bones 4 and 9, in this order, give 0 to 4 and 1 to 9.
std::map<int, int> CharacterRagdollBonesData::SyncToBoneIdMap() const {
    std::map<int, int> map;
    for (std::size_t i = 0; i < RagdollBoneData.size(); i++)
        map[static_cast<int>(i)] = RagdollBoneData[i].Bone;
    return map;
}

// Changes the skeleton only; bone ids and body parts stay as they were until FillBonesMap matches
// them anew.
void BoneToTransformMap::ProcessNewModelAssigned() {
    for (Entry& entry : Entries)
        entry.Skeleton = Skeleton();
}

void BoneToTransformMap::FillBonesMap(SceneObject& root) {
    Entries.clear();
    QuarvelAnimationSkeleton* skeleton = Skeleton();
    if (!skeleton) return;
    for (SceneObject* object : root.Tree(Inactive::Include)) {
        auto* bone = skeleton->FindApproximately(object->Name);
        if (!bone) {
            if (object == &root)
                Log::Error("Bone associations error: failed to get valid bone id for {} body part",
                           object->Name);
            continue;
        }
        auto similarity = [&](const SceneObject& part) {
            return StringExtensions::CalculateSimilarity(StringExtensions::ToLower(part.Name),
                                                         StringExtensions::ToLower(bone->Name));
        };
        auto known = std::find_if(Entries.begin(), Entries.end(),
                                  [&](Entry& entry) { return entry.BoneId == bone->Id; });
        // A further part for a known bone is added if its name, case aside, is at least as close
        // as that of the bone's first entry. That entry stays, so a bone can have several.
        if (known == Entries.end() || similarity(*object) >= similarity(*known->BodyPart))
            Entries.push_back({skeleton, object, bone->Id});
    }
}

int BoneToTransformMap::GetBoneId(const SceneObject* bodyPart) const {
    // Testing the argument keeps null from matching an entry whose own part is empty.
    for (const Entry& entry : Entries)
        if (bodyPart && entry.BodyPart.Get() == bodyPart) return entry.BoneId;
    return QuarvelAnimationSkeleton::NONE;
}

} // namespace Quarvel::Gameplay::Core::Logic
