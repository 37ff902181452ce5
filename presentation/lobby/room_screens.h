// Which screen each room of the ship opens.
#pragma once

#include "client/gui/window.h"
#include "presentation/lobby/navigation/lobby_scene_model.h"
#include "presentation/models/ship_model.h"

namespace Quarvel {

/// At the page and the item that are asked for. False for a type of room that has no screen.
bool ShowRoomScreen(GuiService& gui, RoomType room, const RoomRequest& request);

/// For a room's screen that is open already: the shop turns to that page, the others stay as they are.
void TurnRoomScreen(const Window& screen, int containerIndex);

} // namespace Quarvel
