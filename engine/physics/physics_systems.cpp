/*
 * Runs a physics step as three systems that build, simulate and export one shared PhysicsWorld, in
 * the order that the table sets.
 */
#include "engine/physics/physics_systems.h"

namespace Engine::Physics {

REGISTER_SYSTEM(PhysicsBuildSystem);
REGISTER_SYSTEM(PhysicsStepSystem);
REGISTER_SYSTEM(PhysicsExportSystem);

const SystemOrder Order{
    "Engine.Physics",
    {
        {"FixedStepGroup", {"PhysicsGroup"}},
        {"PhysicsGroup",
         {Place("PhysicsBuildSystem").First(), Place("PhysicsSimulationGroup").After("PhysicsBuildSystem"),
          Place("PhysicsExportSystem").After("PhysicsSimulationGroup"), Place("AfterPhysicsGroup").Last()}},
        {"PhysicsSimulationGroup", {Place("PhysicsStepSystem").Last()}},
        {"AfterPhysicsGroup", {}},
    }};

void PhysicsBuildSystem::OnCreate() {
    // The singleton points at a member of this system, so it's good only as long as the system
    // lives. The other two systems reach the world through it.
    Entities().Create(PhysicsWorldSingleton{&_physics});
}

void PhysicsStepSystem::OnUpdate() {
    Entities().GetSingleton<PhysicsWorldSingleton>()->Simulate(DeltaTime());
}

void PhysicsExportSystem::OnUpdate() {
    Entities().GetSingleton<PhysicsWorldSingleton>()->Export(Entities());
}

} // namespace Engine::Physics
