/*
 * Feeds a recording to the match connection by a clock of its own. WaitCreateMatch subscribes to
 * the transport's OnConnect, so it has to come before Connect, which starts the clock through
 * Play. Update then queues the packets that are due, and GetReserveEvents hands them out at the
 * next poll. After a snapshot the clock stands until the client sends something.
 */
#include "network/replay/replay_service.h"

#include <fmt/format.h>

#include "foundation/logging/module_logs.h"

namespace Quarvel {

using namespace Engine;

void ReplayTransportConnection::Connect(const std::string&, int, std::function<void()> callback) {
    _pending.clear(); // of a replay that was left
    OnConnect();
    callback();
}

void ReplayTransportConnection::GetReserveEvents() {
    // The queue is emptied before the loop, so a handler may connect anew or queue more without
    // disturbing the walk. What is added meanwhile waits for the next poll.
    for (const auto& packet : std::exchange(_pending, {}))
        OnInDataReceived(packet);
}

Task<MatchAddress> ReplayReadProcessor::WaitCreateMatch() {
    _connecting = _transport.OnConnect.Subscribe([this] { Play(); });
    co_return MatchAddress{.Success = true};
}

void ReplayReadProcessor::Play() {
    // With a ConnectTime of 40 and a first packet at 12 the clock starts at 12. With the first
    // packet at 41 it starts at 40, and the second between them is kept.
    _time = _data.ConnectTime;
    // The match had reconnected: what it was sent before that is played, too.
    if (!_data.InData.empty()) _time = std::min<double>(_time, _data.InData[0].Time);
    _updates = _calls.Register([this] { Update(); });
    _connecting.reset();
}

void ReplayReadProcessor::Update() {
    if (_preparing) return;
    const FrameClock& clock = MainLoop().Clock;
    _time += clock.RealDeltaTime * clock.TimeScale; // the match didn't wait for slow pictures
    // Several packets may be due at once, and they go out in recorded order. _preparing is tested
    // again before each, since the one just queued may be a snapshot; _next has moved past it by
    // then, so it isn't queued twice.
    for (; !_preparing && _next < _data.InData.size() && _data.InData[_next].Time <= _time; _next++) {
        const auto& [time, bytes, length] = _data.InData[_next];
        ClientHandlerUtility::Trace(
            fmt::format("Read replay data. index = {0} data = {1} length = {2} time = {3}", _next,
                        bytes.size(), length, time),
            ClientLogType::Replay);
        const PacketView packet = PacketView(bytes).first(std::min<std::size_t>(length, bytes.size()));
        _transport.SetDataForReplay(packet);
        auto message = _parser.Parse(packet);
        if (message &&
            (message->Kind == TransportMessage::StartRestore || message->Kind == TransportMessage::Restore))
            WaitForViews(time);
    }
}

// Until the client shows the snapshot it drops what comes. A server sends that again, a recording can't. The
// client's first words after the snapshot say that it is ready.
void ReplayReadProcessor::WaitForViews(double snapshotTime) {
    // A snapshot of time 10.00 may be reached at 10.03. Setting the clock back to 10.00 keeps the
    // distance to the packets after it.
    _time = snapshotTime;
    _preparing = _transport.OnOutDataReceived.Subscribe([this](PacketView) { _preparing.reset(); });
}

std::shared_ptr<ResultContainer> ReplayReadProcessor::GetResultContainer(const ResultData& data) {
    const auto& players = StartData().Players;
    auto me = std::ranges::find(players, PlayerId(), &StartPlayerData::PlayerMatchId);
    return std::make_shared<ResultContainer>(
        ResultContainer{.Result = data, .PlayerId = me == players.end() ? "" : me->PlayerId, .Meta = this});
}

Task<bool> ReplayReadProcessor::WaitFinishMatch() {
    Clear();
    co_return true;
}

void ReplayReadProcessor::Clear() {
    _connecting.reset();
    _preparing.reset();
    _updates.reset();
}

std::shared_ptr<IMatchMetaProvider> ReplayService::LoadReplay(const std::string& id) {
    std::optional<ReplayData> data = _storage.GetReplayData(id);
    if (!data) throw std::runtime_error("There is no replay " + id);
    // Comes after the check, so an unknown id throws and leaves the running replay alone. The old
    // clock must stop here, since both would feed the same transport.
    Dispose();
    return _current = std::make_shared<ReplayReadProcessor>(_calls, _transport, std::move(*data));
}

void ReplayService::Dispose() {
    if (_current) _current->Clear();
}

} // namespace Quarvel
