// Switches single systems, for cheats and for the tutorial.
#pragma once

#include <span>

#include "engine/ecs/world.h"
#include "foundation/contracts/system_types.h"
#include "simulation/modes/tutorial_data.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace EcsSystemHelper {

/// Some numbers mean no system; they change nothing.
void ChangeSystem(Engine::World& world, EcsSystemType type, bool enabled);
void ChangeSystemGroup(Engine::World& world, EcsSystemGroupType type, bool enabled);

} // namespace EcsSystemHelper

namespace SystemUtils {

/// Those that are off for the whole match may be skipped.
void ProcessSystems(Engine::World& world, std::span<const TutorialDisableSystemData> systems, bool enabled,
                    bool skipMatch = false);

} // namespace SystemUtils

} // namespace Quarvel::Gameplay::Core::Logic
