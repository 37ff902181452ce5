/*
 * Copies each packet of a client connection, with its time, into one record. The subscriptions
 * made in the constructor drive it: OnSent also notes when the connect packet went out, and
 * OnReceived, on the result packet, hands the record to the storage and then ends both
 * subscriptions. From there on nothing more is recorded.
 */
#include "devtools/replays/replay_write_processor.h"

#include <fmt/chrono.h>

#include "engine/core/log.h"
#include "engine/time/calendar.h"
#include "engine/time/frame_loop.h"
#include "foundation/logging/module_logs.h"
#include "network/transport/transport_message_parser.h"

namespace Quarvel {

using namespace Engine;

namespace {

float RecordingTime() {
    return static_cast<float>(MainLoop().Clock.RealTime);
}

// The first byte of a packet tells its kind, so an empty packet is of no kind and its first byte
// is never read.
bool IsOfKind(PacketView packet, TransportMessage kind) {
    return !packet.empty() && TransportMessage(packet[0]) == kind;
}

} // namespace

ReplayWriteProcessor::ReplayWriteProcessor(ITransportClientConnection& transport,
                                           const IMatchMetaProvider& meta, IReplayWriteStorage& storage)
    : _storage(storage), _replay{.StartData = meta.StartData(), .PlayerId = meta.PlayerId()},
      _received(transport.OnInDataReceived.Subscribe([this](PacketView packet) { OnReceived(packet); })),
      _sent(transport.OnOutDataReceived.Subscribe([this](PacketView packet) { OnSent(packet); })) {}

void ReplayWriteProcessor::OnReceived(PacketView packet) {
    const int length = static_cast<int>(packet.size());
    // Added before the kind is looked at, so that the result packet is itself the last received
    // one in the record.
    _replay.InData.push_back({RecordingTime(), {packet.begin(), packet.end()}, length});
    ClientHandlerUtility::Trace(
        fmt::format("Write replay data in {0} length = {0} time = {1}", length, RecordingTime()),
        ClientLogType::Replay);
    if (!IsOfKind(packet, TransportMessage::SendResult)) return;

    const std::string id = fmt::format("replay_{0:%m/%d/%Y_%H_%M_%S}", fmt::gmtime(Calendar::Now()));
    Log::Guard([&] { _storage.SetReplayData(id, std::exchange(_replay, {})); }); // the match must still end
    _sent.reset();
    _received.reset();
}

void ReplayWriteProcessor::OnSent(PacketView packet) {
    _replay.OutData.push_back(
        {RecordingTime(), {packet.begin(), packet.end()}, 0, static_cast<int>(packet.size())});
    if (IsOfKind(packet, TransportMessage::Connect)) _replay.ConnectTime = RecordingTime();
}

} // namespace Quarvel
