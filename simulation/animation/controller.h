// An authored animation controller: a skeleton, parameters, and layers that are laid over each other.
#pragma once

#include "foundation/contracts/animation_controller.h"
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

} // namespace Quarvel::Gameplay::Core::Logic
