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
};

} // namespace Quarvel::Gameplay::Core::Logic
