/*
 * Keeps a queue of parameter changes in line with the chosen parameter set. A new set is passed
 * from the queue to its steps and on to their single changes, where the parameter is checked and
 * its type looked up again. The empty types are registered so that content naming them can be
 * loaded.
 */
#include "devtools/authoring/animation_tools.h"

namespace Quarvel::Editor::AnimationTools {

REGISTER_CONTENT(QuarvelAnimationParametersChangePreset);

// Content may name these. They mark where an editor's tools work, and mean nothing to the game.
struct QuarvelAnimationClipBaker final : Engine::Asset {};
REGISTER_CONTENT(QuarvelAnimationClipBaker);
struct QuarvelAnimationClipPreview final : Engine::SceneComponent {};
REGISTER_CONTENT(QuarvelAnimationClipPreview);
struct QuarvelAnimationControllerPreview final : Engine::SceneComponent {};
REGISTER_CONTENT(QuarvelAnimationControllerPreview);
struct QuarvelAnimationParametersChangeQueue final : Engine::SceneComponent {};
REGISTER_CONTENT(QuarvelAnimationParametersChangeQueue);

void AnimationParameterChangeSettings::ChangeParameterSet(ParameterSetRef set) {
    ParameterSet = set;
    // The parameter has to be settled before the type is looked up, because the type follows from
    // both the set and the parameter.
    Parameter = QuarvelAnimationParameterSet::Keep(set.Get(), Parameter);
    ProcessParameterValueChanged();
}

// Call it after setting Parameter directly. Without a set, or with a parameter the set lacks, Type
// becomes None; the stored values are not reset.
void AnimationParameterChangeSettings::ProcessParameterValueChanged() {
    const auto* description = ParameterSet ? ParameterSet->Find(Parameter) : nullptr;
    Type = description ? description->Type : EAnimationParameterType::None;
}

void AnimationParameterChangeEntry::ChangeParameterSet(ParameterSetRef set) {
    ParameterSet = set;
    // Every change holds its own reference to the set, so assigning the field of the step alone
    // would leave them on the old one.
    for (AnimationParameterChangeSettings& change : Parameters)
        change.ChangeParameterSet(set);
}

void QuarvelAnimationParametersChangeSettings::ChangeParameterSet(ParameterSetRef set) {
    ParameterSet = set;
    for (AnimationParameterChangeEntry& step : Changes)
        step.ChangeParameterSet(set);
}

} // namespace Quarvel::Editor::AnimationTools
