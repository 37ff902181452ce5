// Where physics stands in a step. Give Physics::Order to a world together with the game's own tables.
//
// PhysicsGroup makes bodies of the entities, simulates them and writes them back; then run the groups that
// the game adds to it, and AfterPhysicsGroup last. Systems that hook into the simulation go into
// PhysicsSimulationGroup.
#pragma once

#include "engine/ecs/system_order.h"
#include "engine/physics/physics_world.h"

namespace Engine::Physics {

extern const SystemOrder Order;

class PhysicsBuildSystem : public System {
public:
    void OnCreate() override;
    void OnStopRunning() override { _physics.Reset(); }
    void OnUpdate() override { _physics.Build(Entities()); }

private:
    PhysicsWorld _physics;
};

class PhysicsStepSystem : public System {
public:
    void OnUpdate() override;
};

class PhysicsExportSystem : public System {
public:
    void OnUpdate() override;
};

} // namespace Engine::Physics
