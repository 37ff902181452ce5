/*
 * Runs both sides of a match on one shared LocalMatch: the simulation sets values in its Output,
 * the views read those same objects, and inputs go straight into its Inputs list. Each cycle moves
 * the shared clock, then lets the listener take the inputs, and empties the list at the end. Both
 * Init and the first presentation Connect start that clock.
 */
#include "replication/core/local_match.h"

#include <fmt/format.h>

#include "foundation/logging/module_logs.h"

namespace Quarvel {

void LocalLogicHandler::Init(ILogicSyncListener& listener) {
    LogicHandler::Init(listener);
    _match->Time.Start();
    RealtimeHandlerUtility::Info(
        fmt::format("LocalTimeManager. Logic Init : \n_serverTime: {0} \nCurrentTime = {1}",
                    _match->Time.StartTime(), CurrentTime()));
}

void LocalLogicHandler::Clear() {
    RealtimeHandlerUtility::Info("LocalTimeManager. Logic Dispose");
    _match->LogicIsCleared = true;
}

void LocalLogicHandler::StartCycle(float deltaTime) {
    _match->Time.UpdateCurrentTime(deltaTime);
    _match->Output.LogicTime = CurrentTime();
    if (_listener) _listener->GetReceive();
}

ISyncOutputObject& LocalLogicHandler::GetSync(int networkId) {
    // After Clear, a late setter still gets an object to write to, but from a separate output, so
    // nothing of it reaches the views.
    if (!_match->LogicIsCleared) return _match->Output.Entity(networkId);
    RealtimeHandlerUtility::Error(
        fmt::format("Error TryCreateLogicObject. Get object id = {0} before dispose", networkId));
    return _match->AfterClear.Entity(networkId);
}

std::vector<std::uint8_t> LocalLogicHandler::Connect(int playerId) {
    SetStatus(playerId, true);
    DatagramWriter snapshot;
    // Header and end mark are enough, as the values themselves are shared.
    WritePlayerHeader(snapshot, FrameWidths(_match->Settings), 0, CurrentTime(), playerId);
    snapshot.Write(Frame::Type, EndOfList);
    return {snapshot.Bytes().begin(), snapshot.Bytes().end()};
}

// At first the clock begins again, so what was set before is shown now, or it would mix with what comes. For
// who comes back it goes on, since cooldowns end at times that were set long ago.
bool LocalPresentationHandler::Connect(PacketView) {
    _match->Output.Restore();
    _isConnected = true;
    if (std::exchange(_hasBegun, true)) return true;
    const int startTime = _match->Time.CurrentTime();
    _match->Time.Start();
    // This time came from the clock before its restart, so it goes back to 0 until the next
    // StartCycle.
    _match->Output.LogicTime = 0;
    RealtimeHandlerUtility::Info(
        fmt::format("LocalTimeManager. Presentation Init : \nstart time: {0} \nPresentationTime: {1} ",
                    startTime, CurrentTime()));
    return true;
}

void LocalPresentationHandler::Clear() {
    RealtimeHandlerUtility::Info("LocalTimeManager. Dispose");
    _match->Output.Close();
}

void LocalPresentationHandler::Send(const ISyncInputComponent& input, int typeId) {
    // An unknown type id does nothing; a player not yet bound by BindPlayerId gets network id 0.
    _inputs.Find(typeId,
                 [&](auto& local) { local.Set(input, _match->NetworkIds[_playerId], _match->Inputs); });
}

void LocalPresentationHandler::Play() {
    if (_isConnected) PresentationHandler::Play(_match->Time.OffsetTime(), _match->Time.OffsetTime());
}

} // namespace Quarvel
