// Checks for the authors of animation: whether a controller refers to nothing that is missing, and whether
// all its clips were sampled with the skeleton's bones.
#pragma once

#include "simulation/animation/controller.h"

namespace Quarvel::Gameplay::Core::Logic::AnimationValidationUtils {

/// The details are written to the log.
bool ValidateLayers(const QuarvelAnimationController& controller, std::string& errorMessage);

/// Adds the sampled clips that a blend tree reaches; false at the first missing one.
bool FindClipsInContainer(const IClipsContainer& container, std::vector<QuarvelAnimationClip*>& clips,
                          std::string& errorMessage);

bool ValidateClips(const std::vector<QuarvelAnimationClip*>& clips, const QuarvelAnimationSkeleton* skeleton);

} // namespace Quarvel::Gameplay::Core::Logic::AnimationValidationUtils
