/*
 * Poses the parts of a ragdoll after the bones of a character model. Parts and bones are both
 * keyed by the skeleton's bone id, and for each bone that the ragdoll data lists, the part takes
 * over the position and the rotation, less the model's own adjustment.
 */
#include "devtools/authoring/ragdoll_setup_helper.h"

#include "simulation/animation/character_info.h"

namespace Quarvel {

using namespace Gameplay::Core::Logic;

REGISTER_CONTENT(RagdollSetupHelper);

namespace {

/// By which the model's bone is turned against the skeleton's.
glm::quat AdjustmentOf(const SceneObject& bone, const CharacterBoneTransformAdjustment& adjustments) {
    if (!adjustments.IsActive) return Math::Identity;
    const glm::quat main = Math::FromEuler(adjustments.MainBoneRotationAdjustment);
    // The first entry with the bone's name wins, and its rotation is applied on top of the main
    // one. Bones without an entry get the main rotation alone.
    for (const auto& own : adjustments.BoneAdjustments)
        if (own.Transform && own.Transform->Name == bone.Name) return main * Math::FromEuler(own.Rotation);
    return main;
}

} // namespace

void RagdollSetupHelper::MatchRagdollToModel() {
    if (!LogicConfig) return Log::Error("Logic config is NULL!");
    const auto* info = dynamic_cast<QuarvelCharacterInfo*>(LogicConfig->CharacterNetworkInfo.Get());
    if (!info || !info->CharacterModel || !info->CharacterModel->Skeleton)
        return Log::Error("Character model is INVALID!");
    const Character3DModelInfo& model = *info->CharacterModel;
    const auto bones = model.GenerateBoneToTransformMap(false);

    std::map<int, SceneObject*> parts;
    // Parts whose name matches no bone are passed over. If two match the same bone, the later one
    // takes its place.
    for (SceneObject* part : LogicConfig->GetBodyParts())
        if (auto* bone = model.Skeleton->FindApproximately(part->Name)) parts[bone->Id] = part;

    for (const SkeletonBoneChoice& choice : info->RagdollBones.RagdollBoneData) {
        if (!parts.contains(choice.Bone)) {
            Log::Error("Failed to find transform for {0} bone id", choice.Bone);
        } else if (bones.contains(choice.Bone)) {
            const SceneObject& bone = *bones.at(choice.Bone).Transform;
            parts[choice.Bone]->SetPosition(bone.Position());
            // Undoes the adjustment from the right, as the bone's rotation is the skeleton's times
            // the adjustment. About one axis, a bone at 120 with an adjustment of 90 gives the
            // part 30.
            parts[choice.Bone]->SetRotation(bone.Rotation() *
                                            glm::inverse(AdjustmentOf(bone, model.BoneTransformAdjustments)));
        }
    }
}

} // namespace Quarvel
