/*
 * Ties the bones of a skeleton to scene objects by their names. GenerateBoneToTransformMap
 * searches the whole object, inactive parts included, while GetCachedTransforms takes the active
 * objects below the bones' root and also notes slots and offsets. Adjustments accept names that
 * are merely close and are resolved ahead of use.
 */
#include "simulation/animation/character_model.h"

#include "engine/core/log.h"

namespace Quarvel::Gameplay::Core::Logic {

using namespace Engine;

REGISTER_CONTENT(Character3DModelInfo);

void CharacterBoneTransformAdjustment::FillBoneAdjustmentTransforms(const Character3DModelInfo* model) {
    if (!Character3DModelInfo::CheckSetup(model)) return;
    std::vector<SceneObject*> objects = model->MainBone->Tree(Inactive::Include);
    std::vector<std::string_view> names;
    for (SceneObject* object : objects)
        names.push_back(object->Name);
    // Names stand in the order of the objects, so the index found fits both. An adjustment without
    // a match keeps the Transform it had.
    for (BoneAdjustment& adjustment : BoneAdjustments) {
        int found = FindBoneNameApproximately(adjustment.TechnicalName, names);
        if (found >= 0) adjustment.Transform = objects[found];
    }
}

// Null is reported and gives false, so callers can pass a model they haven't tested.
bool Character3DModelInfo::CheckSetup(const Character3DModelInfo* model) {
    if (!model)
        Log::Error("No character model set!");
    else if (!model->HasValidSetup())
        Log::Error("Character model has invalid setup!");
    return model && model->HasValidSetup();
}

std::map<int, BoneTransformData> Character3DModelInfo::GenerateBoneToTransformMap(bool logErrors) const {
    std::map<int, BoneTransformData> map;
    if (!HasValidSetup()) {
        // Logged whatever logErrors says; that switch is for single bones without an object.
        Log::Error("Bone-to-transform map generation failed: character model setup is ivalid");
        return map;
    }
    std::vector<SceneObject*> objects = Object().Tree(Inactive::Include);
    for (auto& bone : Skeleton->Bones) {
        // The name must match exactly, and of several objects with the same name the first in the
        // tree is taken.
        auto found = std::find_if(objects.begin(), objects.end(),
                                  [&](auto* object) { return object->Name == bone.Name; });
        if (found != objects.end())
            map[bone.Id] = {bone, *found};
        else if (logErrors)
            Log::Error("Bone-to-transform map generation error: failed to find transform for {0} ({1}) bone",
                       bone.Name, bone.Id);
    }
    return map;
}

Character3DModelInfo::CachedTransforms Character3DModelInfo::GetCachedTransforms() const {
    CachedTransforms cached;
    if (!Skeleton || !BonesRoot) {
        Log::Error("Bones view initialization failed: skeleton is invalid");
        return cached;
    }
    for (SceneObject* object : BonesRoot->Tree(Inactive::SkipBelow)) {
        auto* bone = Skeleton->Find(object->Name);
        if (!bone) continue;
        // Keeps how far the object is from the bone's place: at height 1.1 for a bone at 1 the
        // offset is 0.1. If two objects yield the same bone or slot, the later one stays.
        cached.Bones[bone->Id] = {object, object->LocalPosition - bone->Place};
        cached.Slots[bone->Slot] = object;
    }
    // Set after the loop, so the root holds this slot even if a bone has claimed it.
    cached.Slots[SkeletonSlot::Bottom] = BonesRoot;
    return cached;
}

} // namespace Quarvel::Gameplay::Core::Logic
