// The world in which all matches of the process are played, one after the other. The main loop updates it.
#pragma once

#include "engine/core/event.h"
#include "engine/ecs/world.h"

namespace Quarvel::Gameplay::Core::Logic {

class SimulationWorld : public Engine::World {
public:
    SimulationWorld();

private:
    Engine::Subscription _frame;
};

} // namespace Quarvel::Gameplay::Core::Logic
