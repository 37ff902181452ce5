/*
 * Runs two coroutines on behalf of the lobby: one clears the windows and then moves to a room, the
 * other reports a purpose tip. Both look up what they need through the services and end quietly
 * when it isn't there.
 */
#include "presentation/lobby/navigation/lobby_scenarios.h"

#include "client/gui/gui_service.h"
#include "foundation/analytics/analytic_event.h"

namespace Quarvel {

using namespace Engine;

Task<> ShowRoomIgnoreStackScenario(DependencyManager& services, RoomType room, RoomRequest request) {
    const ILobbySceneModel* before = FindLobby(services);
    if (before == nullptr) co_return;
    int roomId = services.Resolve<ShipModel>().IdOf(room);
    WindowLogic& windows = services.Resolve<GuiService>().Logic();
    // In the room already, only dialogs are closed and its screen stays. With the whole ship
    // shown, CurrentRoom is empty and equals no id, so everything is closed.
    Task<> closing =
        before->CurrentRoom.Peek() == roomId ? windows.CloseAllDialogs(true) : windows.CloseAll(true, false);
    co_await closing;

    // Looked up again because the pointer from before the wait may no longer be valid.
    ILobbySceneModel* lobby = FindLobby(services); // a match may have been found meanwhile
    if (lobby == nullptr) co_return;
    request.IsAnimation = !lobby->CurrentRoom.Peek();
    request.ShowForce = true; // he has asked for what is in there
    lobby->ShowRoom(roomId, request);
}

Task<bool> DeltaPurposePreShowScenario(DependencyManager& services, DeltaTipType tipType) {
    if (tipType == DeltaTipType::NoTip) co_return false;
    // A new tip type must be added here and to the status below, or it ends in this exception.
    if (tipType != DeltaTipType::FirstTip && tipType != DeltaTipType::Tip)
        throw std::out_of_range(fmt::format("_tipType: {0}", EnumText(tipType)));
    const DeltaPurposeModel* purpose = services.Resolve<DeltaPurposesModel>().CurrentPurpose.Peek();
    if (purpose == nullptr) co_return false;

    auto current = static_cast<float>(purpose->DisplayCurrent.Peek());
    auto goal = static_cast<float>(purpose->DisplayRightBound.Peek());
    AnalyticHandler::Send(AnalyticEvent(AnalyticEventType::DeltaPurpose)
                              .AddParam(AnalyticDynamicParamInt::Index, purpose->Index)
                              .AddParam(AnalyticDynamicParamEntity::Name, purpose->Static.Id)
                              .AddParam(AnalyticDynamicParamInt::Progress,
                                        goal == 0 ? 0 : static_cast<int>(current * 100 / goal))
                              .AddParam(AnalyticDynamicParamObject::Status,
                                        tipType == DeltaTipType::Tip ? "In Progress" : "New"));
    co_return true;
}

} // namespace Quarvel
