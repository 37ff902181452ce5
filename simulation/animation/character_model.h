// A character's model: which scene objects play the bones of the animation's skeleton.
#pragma once

#include "foundation/characters/character.h"
#include "simulation/animation/skeleton.h"

namespace Quarvel::Gameplay::Core::Logic {

class Character3DModelInfo;

/// Turns for the bones of a model that was built in other axes than the skeleton.
struct CharacterBoneTransformAdjustment {
    struct BoneAdjustment {
        std::string TechnicalName; // as the artist calls the bone
        Engine::Ref<Engine::SceneObject> Transform;
        glm::vec3 Rotation{0}; // Euler angles in degrees
        FIELDS(BoneAdjustment, TechnicalName, Transform, Rotation);
    };

    bool IsActive = false;
    glm::vec3 MainBoneRotationAdjustment{0}; // Euler angles in degrees
    std::vector<BoneAdjustment> BoneAdjustments;
    FIELDS(CharacterBoneTransformAdjustment, IsActive, MainBoneRotationAdjustment, BoneAdjustments);

    /// For editors: finds the object of each adjustment by its name.
    void FillBoneAdjustmentTransforms(const Character3DModelInfo* model);
};

class Character3DModelInfo : public Engine::SceneComponent {
public:
    CharacterRuntimeInfo::Renderers MainRenderers;
    Engine::Ref<Engine::SceneObject> ModelRoot;
    Engine::Ref<Engine::SceneObject> BonesRoot;
    Engine::Ref<Engine::SceneObject> MainBone;
    CharacterBoneTransformAdjustment BoneTransformAdjustments;
    Engine::Ref<QuarvelAnimationSkeleton> Skeleton;
    bool IsTemporaryModel = false; // the match takes no bones from it
    FIELDS(Character3DModelInfo, MainRenderers, ModelRoot, BonesRoot, MainBone, BoneTransformAdjustments,
           Skeleton, IsTemporaryModel);

    bool HasValidSetup() const { return ModelRoot && BonesRoot && MainBone && Skeleton; }
    /// Reports what is missing.
    static bool CheckSetup(const Character3DModelInfo* model);

    /// Everything below this object that plays a bone, by bone id.
    std::map<int, BoneTransformData> GenerateBoneToTransformMap(bool logErrors) const;

    struct CachedTransforms {
        ModelBones Bones;
        SlotTransforms Slots;
    };
    /// The active objects below the bones' root, for views. Before anything poses them.
    CachedTransforms GetCachedTransforms() const;
};

} // namespace Quarvel::Gameplay::Core::Logic
