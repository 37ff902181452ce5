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

/// Goes to where a currency can be had. What the shop doesn't sell is earned on the roads: the season's, or for
/// who is there already, the trophies'.
Engine::Task<> ShowSourceOfCurrencyScenario(DependencyManager& services, int currencyId);

/// Tells the analytics that a tip about the current purpose is shown. False when there is no tip.
Engine::Task<bool> DeltaPurposePreShowScenario(DependencyManager& services, DeltaTipType tipType);

} // namespace Quarvel
