/*
 * Builds the world from the physics and match system orders, makes it the default, and updates it
 * with the frame's delta time in the main loop's simulation phase.
 */
#include "simulation/framework/simulation_world.h"

#include "engine/physics/physics_systems.h"
#include "engine/time/frame_loop.h"
#include "simulation/framework/ecs_helper.h"
#include "simulation/framework/system_order.h"

namespace Quarvel::Gameplay::Core::Logic {

SimulationWorld::SimulationWorld() : World("QuarvelWorld", {Engine::Physics::Order, SystemOrder}) {
    EcsHelper::Create(*this);
    Default = this;
    // The callback captures this, so it must not run once the world is gone.
    _frame = Engine::MainLoop().On(Engine::Phase::Simulation,
                                   [this] { Update(Engine::MainLoop().Clock.DeltaTime); });
}

} // namespace Quarvel::Gameplay::Core::Logic
