// Small animation assets for tests. The pose of a bone is told by its x position.
#pragma once

#include "simulation/animation/runtime_controller.h"
#include "tests/log_lines.h"

namespace Quarvel::Gameplay::Core::Logic {

// Builds a three-bone skeleton, a parameter set and clips in memory, so that a test can check a
// blend by one number per bone. The constructor fills the skeleton and the parameters; Clip and
// Condition read them later, so a bone added afterwards is missing from clips made before. Clips
// are kept in a deque, whose elements stay in place as it grows, so references returned by Clip
// remain valid.
struct AnimationContent {
    QuarvelAnimationSkeleton Skeleton;
    QuarvelAnimationParameterSet ParameterSet;
    std::deque<QuarvelAnimationClip> Clips;

    AnimationContent() {
        Skeleton.Bones = {{10, "Pelvis"}, {20, "Chest"}, {30, "Head"}};
        ParameterSet.Path = "Parameters";
        for (const char* name :
             {"ForwardSpeed", "StrafeSpeed", "AimWeight", "Fire", "Hit", "IsGrounded", "TauntIndex"}) {
            auto parameter = ParameterSet.CreateNewParameter();
            parameter.Name = name;
            // The result of FindParameter is dereferenced, so each name in the list must be one
            // that it finds.
            parameter.Type =
                AnimationParameterHelper::GetParameterType(*AnimationParameterHelper::FindParameter(name));
            ParameterSet.Parameters.push_back(parameter);
        }
    }

    int Id(std::string_view parameter) const { return ParameterSet.GetId(parameter); }

    /// At 10 frames a second; the first and the last bone go through `xs`, the one between stays at 7.
    QuarvelAnimationClip& Clip(std::vector<float> xs, bool isLooping = true) {
        QuarvelAnimationClip& clip = Clips.emplace_back();
        clip.Path = "Clip" + std::to_string(Clips.size());
        clip.FPS = 10;
        clip.IsLooping = isLooping;
        // Three values have two gaps between them and give 0.2 s; a single one gives length 0. The
        // size is unsigned, so `xs` needs at least one value.
        clip.Length = static_cast<float>(xs.size() - 1) / 10;
        for (std::size_t i = 0; i < xs.size(); i++) {
            auto& frame = clip.Frames.emplace_back();
            frame.Time = static_cast<float>(i) / 10;
            for (auto& bone : Skeleton.Bones)
                frame.BonesData.push_back({bone.Id, {bone.Id == 20 ? 7 : xs[i], 0, 0}, {1, 0, 0, 0}, 1});
        }
        return clip;
    }

    QuarvelAnimationTransitionCondition Condition(std::string_view parameter) {
        QuarvelAnimationTransitionCondition condition;
        condition.Parameter = Id(parameter);
        // The condition is given the address of this object's set, so keep the object in place
        // while the condition is in use.
        condition.SetParameterSet(&ParameterSet);
        return condition;
    }
};

// Keeps the order of the bones: the first frame of Clip({4, 5}) reads {4, 7, 4}.
inline std::vector<float> Xs(Pose pose) {
    std::vector<float> xs;
    for (auto& bone : pose)
        xs.push_back(bone.LocalPosition.x);
    return xs;
}

} // namespace Quarvel::Gameplay::Core::Logic
