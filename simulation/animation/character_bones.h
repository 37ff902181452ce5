// Which bones of a character the match simulates and replicates, and which belong to its ragdoll. Artists
// list them by names that needn't be quite right; the records derived from the lists are stored with the
// character.
#pragma once

#include "simulation/animation/character_model.h"

namespace Quarvel::Gameplay::Core::Logic {

struct CharacterServerBonesData {
    struct ServerBoneInfo {
        std::string Name;
        bool IsSyncable = false; // replicated
        FIELDS(ServerBoneInfo, Name, IsSyncable);
    };
    struct BoneUsageInfo : SkeletonBoneChoice {
        bool IsEnabled = false; // simulated
        bool IsSyncable = false;
        FIELDS_OF(BoneUsageInfo, SkeletonBoneChoice, IsEnabled, IsSyncable);
    };

    std::vector<ServerBoneInfo> ServerBonesList;
    std::vector<BoneUsageInfo> ServerBoneUsageData; // derived: one for each bone of the skeleton
    FIELDS(CharacterServerBonesData, ServerBonesList, ServerBoneUsageData);

    void FillServerBoneUsageData(const Character3DModelInfo* model);
};

struct CharacterRagdollBonesData {
    struct RagdollBoneInfo {
        std::string Name;
        FIELDS(RagdollBoneInfo, Name);
    };

    std::vector<RagdollBoneInfo> RagdollBonesList;
    std::vector<SkeletonBoneChoice> RagdollBoneData; // derived: a bone's place is its index on the wire
    FIELDS(CharacterRagdollBonesData, RagdollBonesList, RagdollBoneData);

    void FillRagdollBoneData(const Character3DModelInfo* model);
    std::map<int, int> SyncToBoneIdMap() const;
};

/// Which body part of a ragdoll stands for which bone.
struct BoneToTransformMap {
    struct Entry {
        Engine::Ref<QuarvelAnimationSkeleton> Skeleton;
        Engine::Ref<Engine::SceneObject> BodyPart;
        int BoneId = QuarvelAnimationSkeleton::NONE;
        FIELDS(Entry, Skeleton, BodyPart, BoneId);
    };

    Engine::Ref<Character3DModelInfo> CharacterModel;
    std::vector<Entry> Entries;
    FIELDS(BoneToTransformMap, CharacterModel, Entries);

    QuarvelAnimationSkeleton* Skeleton() const {
        return CharacterModel ? CharacterModel->Skeleton.Get() : nullptr;
    }
    void ProcessNewModelAssigned();
    /// Finds the bones of everything below and including the root by name.
    void FillBonesMap(Engine::SceneObject& root);
    int GetBoneId(const Engine::SceneObject* bodyPart) const;
};

} // namespace Quarvel::Gameplay::Core::Logic
