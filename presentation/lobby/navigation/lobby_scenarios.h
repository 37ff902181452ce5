// Short sequences of the lobby, for TransitionService::ExecuteAsync.
#pragma once

#include "presentation/lobby/navigation/lobby_scene_model.h"
#include "presentation/models/delta_purposes_model.h"
#include "presentation/models/ship_model.h"

namespace Quarvel {

/// Goes to a room from wherever the player is, closing what is in the way. The camera flies only when it
/// comes from the whole ship, whatever the request says.
Engine::Task<> ShowRoomIgnoreStackScenario(DependencyManager& services, RoomType room,
                                           RoomRequest request = {});

/// Tells the analytics that a tip about the current purpose is shown. False when there is no tip.
Engine::Task<bool> DeltaPurposePreShowScenario(DependencyManager& services, DeltaTipType tipType);

} // namespace Quarvel
