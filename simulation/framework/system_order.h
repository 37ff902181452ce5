// What happens in one step of a match, in order.
#pragma once

#include "engine/ecs/system_order.h"

namespace Quarvel::Gameplay::Core::Logic {

extern const Engine::SystemOrder SystemOrder;

} // namespace Quarvel::Gameplay::Core::Logic
