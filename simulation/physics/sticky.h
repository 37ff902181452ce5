// Consumables that cling to what they hit, until it is switched off or they are launched anew.
#pragma once

#include "engine/ecs/command_buffer.h"
#include "engine/physics/collision_filter.h"
#include "simulation/basics/entities.h"
#include "simulation/physics/joint_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

// On a body that can stick

struct StickOnImpact {
    Engine::CollisionFilter CollisionFilter; ///< what it sticks to
};
/// Switched on while it sticks.
struct StickyData {
    static constexpr bool Enableable = true;
    Entity StickedTo;
    Entity JointEntity; ///< null until there is one
};
/// Switched on in the step in which two bodies are to be joined.
struct JointCreationRequestData {
    static constexpr bool Enableable = true;
    Entity EntityA;
    Entity EntityB;
    CustomJointType JointType = CustomJointType::None;
};
/// It was launched and hasn't hit anything yet.
struct WaitingForStickyData {};

namespace StickyObjectUtils {

/// Frees the body and stops it. Nothing sticks any more at once; the joint goes with the buffer.
void PrepareForLaunch(EntityManager& entities, CommandBuffer& commands, Entity entity);
/// Everything at once.
void PrepareForLaunch(EntityManager& entities, Entity entity);

} // namespace StickyObjectUtils

} // namespace Quarvel::Gameplay::Core::Logic
