// An authored animation layer: its motions, and the transitions that lead from one to another.
#pragma once

#include "simulation/animation/motions.h"
#include "simulation/animation/skeleton.h"

namespace Quarvel::Gameplay::Core::Logic {

struct QuarvelAnimationLayer;

enum class EAnimationLayerType { Override = 1, Additive };
ENUM_NAMES(EAnimationLayerType, Override, Additive);

struct QuarvelAnimationLayerClip {
    /// What an additive layer's motion is measured against.
    struct ReferencePoseSettings {
        Engine::Ref<QuarvelAnimationClip> Clip; // none: the motion's own first frame
        float Time = 0;
        FIELDS(ReferencePoseSettings, Clip, Time);
    };

    int Id = 0; // unique in the layer
    std::string Name;
    Engine::Ref<QuarvelAnimationAbstractClip> Clip;
    float PlaySpeed = 1; // below 0: backwards
    ReferencePoseSettings AdditiveReferencePose;
    FIELDS(QuarvelAnimationLayerClip, Id, Name, Clip, PlaySpeed, AdditiveReferencePose);
};

struct QuarvelAnimationTransitionCondition {
    Engine::Ref<QuarvelAnimationParameterSet> ParameterSet;
    EAnimationParameterType ParameterType = EAnimationParameterType::None; // follows from the parameter
    int Parameter = QuarvelAnimationParameterSet::VALUE_NONE;
    EAnimationParameterEquality EqualityType = EAnimationParameterEquality::Equal; // of integers and floats
    bool ValueBool = false;
    int ValueInt = 0;
    float ValueFloat = 0;
    FIELDS(QuarvelAnimationTransitionCondition, ParameterSet, ParameterType, Parameter, EqualityType,
           ValueBool, ValueInt, ValueFloat);

    void SetParameterSet(QuarvelAnimationParameterSet* set);
    std::string ToString() const;
};

struct QuarvelAnimationTransition {
    Engine::Ref<QuarvelAnimationParameterSet> ParameterSet;
    Engine::Ref<QuarvelAnimationLayer> Layer; // the owner, known while it is edited
    int From = 0;                             // a layer clip's id; below 0: any clip
    int To = 0;
    bool IsMuted = false;
    bool HasExitTime = false;
    float ExitNormalizedTime = 0; // in cycles of the clip that is left; above 1 counts as 1
    bool FixedDuration = false;   // whether the duration is in seconds or in cycles of the clip that is left
    float TransitionDuration = 0;
    bool CanTransitionToSelf = false;
    std::vector<QuarvelAnimationTransitionCondition> TransitionConditions; // all must hold
    FIELDS(QuarvelAnimationTransition, ParameterSet, From, To, IsMuted, HasExitTime, ExitNormalizedTime,
           FixedDuration, TransitionDuration, CanTransitionToSelf, TransitionConditions);

    void SetParameterSet(QuarvelAnimationParameterSet* set);
    std::string ToString() const;
};

struct QuarvelAnimationLayerWeightSettings {
    Engine::Ref<QuarvelAnimationParameterSet> ParameterSet;
    float Weight = 1;
    bool ControlledByParameter = false;
    int Parameter = 0;
    bool UseSmoothTransition = false;
    float SmoothTransitionSpeed = 1; // weight a second
    FIELDS(QuarvelAnimationLayerWeightSettings, ParameterSet, Weight, ControlledByParameter, Parameter,
           UseSmoothTransition, SmoothTransitionSpeed);

    void SetParameterSet(QuarvelAnimationParameterSet* set);
};

struct QuarvelAnimationLayer : Engine::Asset {
    int _nextClipId = 0;
    EAnimationLayerType LayerType = EAnimationLayerType::Override;
    bool IsMuted = false;
    QuarvelAnimationLayerWeightSettings WeightSettings;
    Engine::Ref<QuarvelAnimationParameterSet> ParameterSet;
    Engine::Ref<QuarvelAnimationLimitedBoneSet> AffectedBoneSet; // none: all bones
    int DefaultClip = -1;
    std::vector<QuarvelAnimationLayerClip> Clips;
    std::vector<QuarvelAnimationTransition> Transitions; // the earlier has priority
    FIELDS(QuarvelAnimationLayer, _nextClipId, LayerType, IsMuted, WeightSettings, ParameterSet,
           AffectedBoneSet, DefaultClip, Clips, Transitions);

    QuarvelAnimationLayerClip AddNewClip() { return {.Id = _nextClipId++}; }
    QuarvelAnimationTransition AddNewTransition() { return {.ParameterSet = ParameterSet, .Layer = this}; }
};

} // namespace Quarvel::Gameplay::Core::Logic
