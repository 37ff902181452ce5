#include "simulation/animation/controller.h"

#include <fmt/format.h>

#include "simulation/animation/runtime_controller.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(QuarvelAnimationController);

std::unique_ptr<IAnimationRuntimeController> QuarvelAnimationController::Create() {
    return std::make_unique<QuarvelAnimationRuntimeController>(*this);
}

std::string QuarvelAnimationController::ParametersInUse() const {
    std::vector<std::string> names;
    for (auto& layer : Layers) {
        if (!layer || !ParameterSet) continue;
        for (auto& transition : layer->Transitions) {
            for (auto& condition : transition.TransitionConditions) {
                std::string name = ParameterSet->GetName(condition.Parameter);
                if (std::find(names.begin(), names.end(), name) == names.end()) names.push_back(name);
            }
        }
    }
    return "Parameters in use:" +
           (names.empty() ? " no parameters" : fmt::format("\n - {}", fmt::join(names, "\n - ")));
}

} // namespace Quarvel::Gameplay::Core::Logic
