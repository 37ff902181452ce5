/*
 * Gathers the sampled clips that a controller's layers reach and compares their bone counts with
 * the skeleton's. Blend trees are walked by FindClips and FindClipsInContainer calling each other,
 * and the first null ends the walk with a message. What was found is stripped of repeats and then
 * grouped by bone count for the log. A null is told in errorMessage, a wrong bone count in the
 * log.
 */
#include "simulation/animation/validation.h"

#include "engine/core/log.h"

namespace Quarvel::Gameplay::Core::Logic {

using namespace Engine;

namespace {

// A missing skeleton counts as 0 bones, so checked clips whose first frame has bones then fail.
std::size_t BonesCount(const QuarvelAnimationSkeleton* skeleton) {
    return skeleton ? skeleton->Bones.size() : 0;
}

/// Adds a sampled clip, or those inside a blend tree.
bool FindClips(QuarvelAnimationAbstractClip& motion, std::vector<QuarvelAnimationClip*>& clips,
               std::string& errorMessage) {
    if (auto* clip = dynamic_cast<QuarvelAnimationClip*>(&motion)) clips.push_back(clip);
    auto* container = dynamic_cast<IClipsContainer*>(&motion);
    return !container || AnimationValidationUtils::FindClipsInContainer(*container, clips, errorMessage);
}

} // namespace

bool AnimationValidationUtils::ValidateLayers(const QuarvelAnimationController& controller,
                                              std::string& errorMessage) {
    std::vector<QuarvelAnimationClip*> clips;
    for (auto& layer : controller.Layers) {
        if (!layer) {
            errorMessage = "There is null layer";
            return false;
        }
        for (auto& layerClip : layer->Clips) {
            if (!layerClip.Clip) {
                errorMessage = "Layer " + layer->Name() + " contains null layerClip.Clip";
                return false;
            }
            // The reference pose is optional: without a clip it is passed over and is no error.
            if (auto* reference = layerClip.AdditiveReferencePose.Clip.Get()) clips.push_back(reference);
            if (!FindClips(*layerClip.Clip, clips, errorMessage)) return false;
        }
    }
    // A clip may serve several layers or trees; without this step it would be counted and logged
    // once for each use.
    std::vector<QuarvelAnimationClip*> distinctClips;
    for (auto* clip : clips)
        if (std::find(distinctClips.begin(), distinctClips.end(), clip) == distinctClips.end())
            distinctClips.push_back(clip);

    // Written before the outcome is known, so callers must go by the return value, not by whether
    // there is a message.
    errorMessage = "Error in layers! See console for error details.";
    Log::Plain("Validate {0}. {1} clips total. Skeleton bones count: {2}", controller.Name(),
               distinctClips.size(), BonesCount(controller.Skeleton.Get()));
    return ValidateClips(distinctClips, controller.Skeleton.Get());
}

bool AnimationValidationUtils::FindClipsInContainer(const IClipsContainer& container,
                                                    std::vector<QuarvelAnimationClip*>& clips,
                                                    std::string& errorMessage) {
    errorMessage.clear();
    for (auto* clip : container.AllClips()) {
        if (!clip) {
            auto* asset = dynamic_cast<const Asset*>(&container);
            errorMessage = "Clip in " + (asset ? asset->Name() : "UNKNOWN") + " is null";
            return false;
        }
        if (!FindClips(*clip, clips, errorMessage)) return false;
    }
    return true;
}

bool AnimationValidationUtils::ValidateClips(const std::vector<QuarvelAnimationClip*>& clips,
                                             const QuarvelAnimationSkeleton* skeleton) {
    // Only the first frame is measured, and a clip without frames counts as 0 bones. With a
    // skeleton of 60 and clips of 60, 60 and 58, the groups are 58 (red) and 60 (white), and the
    // result is false.
    std::map<std::size_t, std::vector<std::string>> namesByBonesCount;
    for (auto* clip : clips)
        if (clip->Name().find("_Dummy") == std::string::npos)
            namesByBonesCount[clip->Frames.empty() ? 0 : clip->Frames[0].BonesData.size()].push_back(
                clip->Name());

    bool areValid = true;
    for (auto& [bonesCount, names] : namesByBonesCount) {
        bool isValid = bonesCount == BonesCount(skeleton);
        // There is no early exit, so that groups after a wrong one are logged too.
        areValid = areValid && isValid;
        Log::Plain("<color={0}>{1} clips with {2} bones: \n{3}</color>", isValid ? "white" : "red",
                   names.size(), bonesCount, fmt::join(names, "\n"));
    }
    Log::Plain("{}", areValid ? "All clips are valid" : "<color=red>Clips are NOT valid</color>");
    return areValid;
}

} // namespace Quarvel::Gameplay::Core::Logic
