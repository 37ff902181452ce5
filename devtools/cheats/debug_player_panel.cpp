/*
 * Runs the presentation of one more player and offers lines that steer it. OnConnect makes the
 * handler, gives it the restore data and then subscribes it to the datagrams. The subscription in
 * _data is also the mark of being connected: without it the two update methods do nothing.
 * OnDisconnect drops the subscription but keeps the handler.
 */
#include "devtools/cheats/debug_player_panel.h"

#include "client/view_components/states/state_component.h"
#include "network/match/client_transport_listener.h"

namespace Quarvel {

REGISTER_CONTENT(DebugPlayerPanel);

OperationList PlayerCommands(IPresentationInput& input) {
    OperationList lines;
    lines.Add("SetMove", {{"direction"}}, [&input](MoveDirection direction) {
        // In the order of MoveDirection: Back is the fourth, at index 3, and sends {0, -1}. A
        // value beyond the table sends nothing.
        constexpr MoveData moves[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
        if (auto index = static_cast<std::size_t>(direction); index < std::size(moves))
            input.SetValue<IMoveInputComponent>(moves[index]);
    });
    lines.Add("SetRotate", {{"direction"}}, [&input](RotateDirection direction) {
        if (direction != RotateDirection::Left && direction != RotateDirection::Right)
            throw std::out_of_range("direction");
        input.SetValue<IRotateInputComponent>(
            RotateData{direction == RotateDirection::Left ? -0.01f : 0.01f});
    });
    lines.Add("SetChangeAbility", [&input] { input.SetValue<IChangeAbilityInputComponent>(1); });
    lines.Add("ExecuteScenario", {{"nameScenario"}}, [](const std::string&) {});
    return lines;
}

void DebugPlayerPanel::OnConnect(const Match& match, PacketView restoreData) {
    // Made at the first connection and kept for the later ones, which hand it just their restore
    // data.
    if (!_handler) _handler = match.Factory.CreatePresentation(match.PlayerId, true, 0.2f, match.Data);
    _handler->Connect(restoreData);
    _data = match.TransportListener.OnDataReceived.Subscribe(
        [this](PacketView datagram) { _handler->Receive(datagram); });
    _state->SetValue("Connect");
    OperationList lines = PlayerCommands(_handler->Input());
    // Refers to the listener itself and not to `match`, which may be gone when the line is run.
    lines.Add("Disconnect", [&listener = match.TransportListener] { listener.Disconnect(); });
    _panel->Init(lines, nullptr);
}

void DebugPlayerPanel::OnDisconnect() {
    _data.reset();
    _state->SetValue("Disconnect");
    OperationList lines;
    lines.Add("Connect", [] {});
    _panel->Init(lines, nullptr);
}

void DebugPlayerPanel::OnUpdate() {
    if (_data) _handler->Update();
}

void DebugPlayerPanel::OnFixedUpdate() {
    if (_data) _handler->UpdateFixed();
}

} // namespace Quarvel
