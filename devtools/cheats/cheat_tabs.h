// The lines of the cheat panels, a function for each tab. The services outlive the lines.
#pragma once

#include "client/elements/dependency_manager.h"
#include "devtools/panels/operation.h"

namespace Quarvel {

// In the lobby
OperationList MetaCheats(DependencyManager& services);
OperationList TechnicalCheats(DependencyManager& services);
/// What a player can ask for, as far as it gives no answer.
OperationList CommandCheats(DependencyManager& services);
/// One experiment turns the object about.
OperationList PrototypeCheats(DependencyManager& services, Engine::SceneObject& object);

/// In a match. The host heeds them only where its settings allow cheats.
OperationList CoreCheats();

} // namespace Quarvel
