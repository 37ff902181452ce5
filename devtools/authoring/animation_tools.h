// What the animators' tools work on: a queue of changes to a controller's parameters. Whenever another set of
// parameters is chosen, each change is checked against it.
#pragma once

#include "simulation/animation/parameter_set.h"

namespace Quarvel::Editor::AnimationTools {

using Gameplay::Core::Logic::QuarvelAnimationParameterSet;
using ParameterSetRef = Engine::Ref<QuarvelAnimationParameterSet>;

struct AnimationParameterChangeSettings {
    ParameterSetRef ParameterSet;
    int Parameter = QuarvelAnimationParameterSet::VALUE_NONE;
    /// The parameter's. It says which value counts.
    EAnimationParameterType Type = EAnimationParameterType::None;
    bool BoolValue = false;
    int IntValue = 0;
    float FloatValue = 0;
    FIELDS(AnimationParameterChangeSettings, ParameterSet, Parameter, Type, BoolValue, IntValue, FloatValue);

    /// A parameter that the set lacks becomes none.
    void ChangeParameterSet(ParameterSetRef set);
    void ProcessParameterValueChanged();
};

/// One step of the queue.
struct AnimationParameterChangeEntry {
    ParameterSetRef ParameterSet;
    std::vector<AnimationParameterChangeSettings> Parameters;
    bool IsFrameBased = false; ///< FramesAmount counts, and not Time
    float Time = 0;
    int FramesAmount = 0;
    int RepeatAmount = 0;
    FIELDS(AnimationParameterChangeEntry, ParameterSet, FIELD_AS(Parameters, "_parameters"), IsFrameBased,
           Time, FramesAmount, RepeatAmount);

    void ChangeParameterSet(ParameterSetRef set);
    AnimationParameterChangeSettings AddNewParameter() const { return {.ParameterSet = ParameterSet}; }
};

struct QuarvelAnimationParametersChangeSettings {
    ParameterSetRef ParameterSet;
    std::vector<AnimationParameterChangeEntry> Changes;
    FIELDS(QuarvelAnimationParametersChangeSettings, ParameterSet, FIELD_AS(Changes, "_changes"));

    void ChangeParameterSet(ParameterSetRef set);
    AnimationParameterChangeEntry AddNewChange() const { return {.ParameterSet = ParameterSet}; }
};

struct QuarvelAnimationParametersChangePreset final : Engine::Asset {
    QuarvelAnimationParametersChangeSettings ParametersQueue;
    FIELDS(QuarvelAnimationParametersChangePreset, FIELD_AS(ParametersQueue, "_parametersQueue"));
};

} // namespace Quarvel::Editor::AnimationTools
