/*
 * Advances the animation controller of each active hero by one step and writes the resulting pose
 * into the local transforms of its bones. Parameters meant for this step must be set before it
 * runs.
 */
#include "simulation/animation/runtime_storage.h"
#include "simulation/combat/health_data.h"
#include "simulation/framework/quarvel_system_base.h"
#include "simulation/heroes/character_animation.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Moves the bones of the heroes.
class CharacterAnimationSystem : public QuarvelSystemBase {
    void OnUpdate() override {
        for (auto [hero, keeper, animation] :
             Entities()
                 .Each<const BoneKeeperEntityData, const QuarvelAnimationRuntimeStorage,
                       With<AnimationImmutableData, ActiveHeroTag>, IncludeDisabled>()) {
            animation.Controller->Update(DeltaTime());
            SetPose(Entities().Get<BonesCollectionData>(keeper.Entity),
                    animation.Controller->LastSimulationResult());
        }
    }

    /// Both go by ascending ids.
    void SetPose(const BonesCollectionData& character, std::span<const QuarvelAnimationBoneData> pose) {
        // One pass over both lists: with pose ids 1, 2, 4 and bones 2, 4, id 1 is skipped and both
        // bones are found. Unsorted ids would break this.
        auto next = pose.begin();
        for (const BoneData& bone : character.Bones) {
            while (next != pose.end() && next->Id < bone.BoneId)
                ++next;
            // A bone missing from the pose ends the work: bones before it are already moved, those
            // after it keep their old transforms.
            if (next == pose.end() || next->Id != bone.BoneId) {
                Log::Error("{0}", bone.BoneId);
                return;
            }
            glm::vec3 offset = bone.Entity == character.RootBone ? character.PositionOffset : glm::vec3(0);
            Entities().Get<LocalTransform>(bone.Entity) = {next->LocalPosition + offset, next->LocalScale,
                                                           next->LocalRotation};
        }
    }
};
REGISTER_SYSTEM(CharacterAnimationSystem);

} // namespace Quarvel::Gameplay::Core::Logic
