/*
 * Registers the authored controller as content and makes a separate runtime controller from it at
 * each call of Create.
 */
#include "simulation/animation/controller.h"

#include "simulation/animation/runtime_controller.h"

namespace Quarvel::Gameplay::Core::Logic {

REGISTER_CONTENT(QuarvelAnimationController);

std::unique_ptr<IAnimationRuntimeController> QuarvelAnimationController::Create() {
    return std::make_unique<QuarvelAnimationRuntimeController>(*this);
}

} // namespace Quarvel::Gameplay::Core::Logic
