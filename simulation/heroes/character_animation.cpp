#include "simulation/heroes/character_animation.h"

namespace Quarvel::Gameplay::Core::Logic {

std::optional<LocalTransform> BonesUtils::GetRagdollPose(const EntityManager& entities,
                                                         const BonesCollectionData& bones, int boneId) {
    for (const BoneData& bone : bones.Bones) {
        if (bone.BoneId != boneId) continue;
        // The matrix that the bone has is as old as the last step.
        glm::mat4 matrix = Transforms::ComputeWorldMatrix(entities, bone.Entity);
        LocalTransform pose{matrix[3], 1, Math::LookRotation(matrix[2], matrix[1])};
        if (bones.UseRotationAdjustment)
            pose.Rotation = pose.Rotation * glm::inverse(bone.RotationAdjustment);
        return pose;
    }
    return {};
}

} // namespace Quarvel::Gameplay::Core::Logic
