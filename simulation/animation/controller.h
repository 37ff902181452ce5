// An authored animation controller: a skeleton, parameters, and layers that are laid over each other.
#pragma once

#include "foundation/characters/animation_controller.h"
#include "simulation/animation/layer.h"

namespace Quarvel::Gameplay::Core::Logic {

struct QuarvelAnimationController : BaseAnimationController {
    Engine::Ref<QuarvelAnimationSkeleton> Skeleton;
    Engine::Ref<QuarvelAnimationParameterSet> ParameterSet;
    std::vector<Engine::Ref<QuarvelAnimationLayer>> Layers; // the first is the base
    FIELDS(QuarvelAnimationController, Skeleton, ParameterSet, Layers);

    std::unique_ptr<IAnimationRuntimeController> Create() override;
    /// For editors: which parameters the transitions ask for.
    std::string ParametersInUse() const;
};

/// A parameter while an editor previews a controller: what is asked for, and what the animator has.
struct QuarvelAnimationPreviewParameter {
    int Id = 0;
    EAnimationParameterType Type = EAnimationParameterType::None;
    std::string Name;
    int TriggerRequest = 0; // 1: set it, -1: reset it
    bool ValueBool = false;
    bool AnimatorValueBool = false;
    int ValueInt = 0;
    int AnimatorValueInt = 0;
    float ValueFloat = 0;
    float AnimatorValueFloat = 0;
    FIELDS(QuarvelAnimationPreviewParameter, Id, Type, Name, TriggerRequest, ValueBool, AnimatorValueBool,
           ValueInt, AnimatorValueInt, ValueFloat, AnimatorValueFloat);

    void Set() { TriggerRequest = 1; }
    void Reset() { TriggerRequest = -1; }
};

struct QuarvelAnimationPreviewParametersCollection {
    std::vector<QuarvelAnimationPreviewParameter> Parameters;
    FIELDS(QuarvelAnimationPreviewParametersCollection, Parameters);
};

} // namespace Quarvel::Gameplay::Core::Logic
