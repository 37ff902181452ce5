/*
 * Prepares loaded clips, moves blend trees to another parameter set and works out how long a tree
 * lasts. Both kinds of tree list their motions through ClipsOf, and the shared Duration walks that
 * list.
 */
#include "simulation/animation/motions.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(QuarvelAnimationClip);
REGISTER_CONTENT(QuarvelAnimationBlendTree1D);
REGISTER_CONTENT(QuarvelAnimationBlendTree2D);

namespace {

template<class Entries>
std::vector<QuarvelAnimationAbstractClip*> ClipsOf(const Entries& entries) {
    // Entries without a motion stay in the list as null, so index i still means entry i.
    std::vector<QuarvelAnimationAbstractClip*> clips;
    for (auto& entry : entries)
        clips.push_back(entry.Clip.Get());
    return clips;
}

} // namespace

void QuarvelAnimationClip::OnLoaded() {
    for (QuarvelAnimationFrameData& frame : Frames) {
        for (QuarvelAnimationBoneData& bone : frame.BonesData)
            bone.LocalRotation = glm::normalize(bone.LocalRotation);
    }
}

// Motions of 1.2 and 0.8 seconds and an empty entry give 1.2; no motions give 0. A nested tree
// answers with its own longest motion.
float QuarvelAnimationBlendTree::Duration() const {
    float longest = 0;
    for (auto* clip : AllClips())
        if (clip) longest = std::max(longest, clip->Duration());
    return longest;
}

// Changes this tree's own reference only; the motions in its entries keep theirs.
void QuarvelAnimationBlendTree1D::SetParameterSet(QuarvelAnimationParameterSet* set) {
    ParameterSet = set;
    Parameter = QuarvelAnimationParameterSet::Keep(set, Parameter);
}

std::vector<QuarvelAnimationAbstractClip*> QuarvelAnimationBlendTree1D::AllClips() const {
    return ClipsOf(BlendlineEntries);
}

void QuarvelAnimationBlendTree2D::SetParameterSet(QuarvelAnimationParameterSet* set) {
    ParameterSet = set;
    Parameter1 = QuarvelAnimationParameterSet::Keep(set, Parameter1);
    Parameter2 = QuarvelAnimationParameterSet::Keep(set, Parameter2);
}

std::vector<QuarvelAnimationAbstractClip*> QuarvelAnimationBlendTree2D::AllClips() const {
    return ClipsOf(BlendlineEntries);
}

} // namespace Quarvel::Gameplay::Core::Logic
