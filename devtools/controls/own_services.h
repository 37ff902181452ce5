// For views that must work before the client has its services, or without them.
#pragma once

#include "client/elements/dependency_manager.h"

namespace Quarvel {

/// Gives the empty container the little that the kit's controls need, and injects the view with it.
void InjectWithOwnServices(DependencyManager& services, Engine::SceneObject& view);

} // namespace Quarvel
