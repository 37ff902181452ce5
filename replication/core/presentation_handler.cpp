/*
 * Drives the client's side of a match from two calls. The setting UpdateInputFixed decides which
 * of them exchanges datagrams, while the views are played to in Update alone, after any exchange
 * made there.
 */
#include "replication/core/presentation_handler.h"

#include "foundation/logging/module_logs.h"

namespace Quarvel {

PresentationHandler::~PresentationHandler() {
    RealtimeHandlerUtility::Info("Dispose Presentation Handler");
}

void PresentationHandler::SetResult(const ResultData& result) {
    if (_finishListener) _finishListener->SetResult(result);
}

bool PresentationHandler::TrySetPlayerId(int playerId, int playerNetworkId) {
    if (playerId != _playerId) return false;
    Output().SetPlayerNetworkId(playerNetworkId);
    return true;
}

void PresentationHandler::Update() {
    if (!_settings.UpdateInputFixed) Exchange();
    Play();
}

void PresentationHandler::UpdateFixed() {
    if (_settings.UpdateInputFixed) Exchange();
}

void PresentationHandler::Exchange() {
    if (!_listener) return;
    _listener->GetReserveEvents();
    WriteInput();
}

// Listener and views get the same time, read once. Without a listener the views are still updated.
void PresentationHandler::Play(int offsetTime, int medianDelay) {
    int time = CurrentTime();
    if (_listener) _listener->PlayDataInTime(time, offsetTime, medianDelay);
    Output().Update(time);
}

} // namespace Quarvel
