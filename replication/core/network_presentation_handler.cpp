/*
 * Runs the client's end of the connection. Connect reads a snapshot and starts the clock at its
 * time; Receive, Play and WriteInput do nothing while the clock isn't inited. Receive hands the
 * server's time, values and confirmations to the clock, the output and the input, and notes the
 * stream ids, which WriteDatagram confirms along with sending the player's inputs. A bad snapshot
 * or a failed write ends in ForceDisconnect, a bad datagram only in the log.
 */
#include "replication/core/network_presentation_handler.h"

#include <fmt/format.h>

#include "foundation/logging/module_logs.h"

namespace Quarvel {

NetworkPresentationHandler::NetworkPresentationHandler(const SharedMatchSettings& settings,
                                                       const Engine::FrameClock& clock, bool serverWaits,
                                                       int playerId, Quarvel::StartData data)
    : PresentationHandler(settings, playerId, std::move(data)), _widths(settings),
      _time(settings, clock, serverWaits), _output(settings), _received(_widths),
      _hasTrace(LogHandler::IsEnable("Realtime", LogPriority::Trace)),
      _datagram(_hasTrace ? &_writeTrace : nullptr) {
    RealtimeHandlerUtility::Info(fmt::format("Start presentation player id = {0}", playerId));
}

bool NetworkPresentationHandler::Connect(PacketView snapshot) {
    RealtimeHandlerUtility::Info(fmt::format("Start Restore client playerId = {0}", _playerId));
    // Ids and times of a former connection must not decide what is accepted in this one.
    _received = ReceivedDatagrams(_widths);
    _last = {};
    int time = 0;
    // Captures by reference, so the text shows the time as far as it was read: 0 if the reader
    // couldn't even be built.
    auto describe = [&] {
        return fmt::format("Presentation restore message time = {0} length = ({1}): \n{2}", time,
                           snapshot.size(), _readTrace.Text());
    };
    try {
        DatagramReader reader(snapshot, BufferType::Restore, _widths, _hasTrace ? &_readTrace : nullptr);
        time = reader.Time;
        // Neither this value nor the packet type is used; reading them brings the reader to the
        // records.
        reader.Read(_widths.PlayerId);
        reader.ReadPacketType();
        _output.ClearCacheValues();
        _output.Read(reader);
        if (_hasTrace) RealtimeHandlerUtility::Info(describe());
        RealtimeHandlerUtility::Info(fmt::format("Restore Update time = {0}", time));
        // Comes after the whole snapshot was read, so a bad one never sets the clock.
        _time.SetStartTime(time);
        RealtimeHandlerUtility::Info(fmt::format("Finish Restore client playerId = {0}", _playerId));
        return true;
    } catch (const std::exception& exception) {
        RealtimeHandlerUtility::Error(exception);
        RealtimeHandlerUtility::Error(describe());
    }
    if (_listener) _listener->ForceDisconnect();
    return false;
}

void NetworkPresentationHandler::Disconnect() {
    _received = ReceivedDatagrams(_widths);
    _time.Stop();
}

void NetworkPresentationHandler::Receive(PacketView datagram) {
    if (!_time.IsInited()) return;
    try {
        DatagramReader reader(datagram, BufferType::Data, _widths, _hasTrace ? &_readTrace : nullptr);
        int streamId = reader.Read(_widths.PackageId);
        // The time check stands first so that it notes every datagram that gets here, even one
        // that is then refused. If it fails, TryStartReceive isn't called for the id.
        if (!AgreesWithLast(streamId, reader.Time) || !_received.TryStartReceive(streamId)) return;
        _time.SetServerTime(reader.Time);
        if (_listener) _listener->ReadPackage(reader.Time, streamId);
        Read(reader, streamId);
        if (_hasTrace)
            RealtimeHandlerUtility::Trace(
                fmt::format("Presentation read message packageId = {0} streamId = {1} ({2}): \n{3}",
                            reader.PackageId, streamId, datagram.size(), _readTrace.Text()));
    } catch (const std::exception& exception) {
        if (auto times = _faults.Count(_time.CurrentTime() / 1000.0))
            RealtimeHandlerUtility::Error(
                fmt::format("Error presentation read message ({0}): \n{1}{2} times, last: {3}",
                            datagram.size(), _readTrace.Text(), *times, exception.what()));
    }
}

/// Every step sends a datagram at least, so two of them lie no more steps apart than their ids, and no
/// further than a connection outlives. A damaged time would put what is shown out of order for long.
bool NetworkPresentationHandler::AgreesWithLast(int streamId, int time) {
    // The new pair is kept even when it is refused. A damaged time thus costs this datagram and
    // perhaps the next, and after a real jump in time the following datagram agrees again.
    auto [lastId, lastTime] = std::exchange(_last, {streamId, time});
    // Works for datagrams that come out of order, too. With steps of 50 ms, ids 10 and 13 give 4
    // steps, so their times may lie 200 ms apart, unless DisconnectTimeout is lower.
    int steps = std::abs(streamId - lastId) + 1;
    int gap = std::min(steps * ToMilliseconds(_settings.FixedTime), _settings.Client.DisconnectTimeout);
    // An id of 0 stands for no datagram since Connect, so the first one passes.
    return lastId == 0 || std::abs(time - lastTime) <= gap;
}

/// One that turns out to be damaged confirms nothing: an event would never be sent again.
void NetworkPresentationHandler::Read(DatagramReader& reader, int streamId) {
    int confirmed = -1;
    for (;;) {
        switch (reader.ReadPacketType()) {
        case WritePacketType::Data:
            _output.Read(reader);
            _received.Add(streamId);
            break;
        case WritePacketType::Confirmation:
            // An id that wasn't given out yet can't be confirmed, so it is ignored. With
            // _packageId at 2005, the ids 2003, 2009 and 2004 leave 2004.
            if (int id = reader.Read(_widths.PackageId); id < _packageId) confirmed = std::max(confirmed, id);
            break;
        case WritePacketType::End:
            _input.Confirm(confirmed);
            return;
        case WritePacketType::None:
            throw std::runtime_error(
                fmt::format("Error message id = {0} streamId = {1} packageType = 0, message length = {2}",
                            reader.PackageId, streamId, reader.Offset() / 8 + 1));
        }
    }
}

void NetworkPresentationHandler::Play() {
    if (!_time.IsInited()) return;
    _time.Update();
    PresentationHandler::Play(_time.OffsetTime(), _time.MedianDelay());
}

void NetworkPresentationHandler::WriteInput() {
    if (!_time.IsInited()) return;
    _writeTrace.Clear();
    try {
        WriteDatagram();
        _listener->Send(_datagram.Bytes());
    } catch (const std::exception& exception) {
        RealtimeHandlerUtility::Error(exception);
        RealtimeHandlerUtility::Error(
            fmt::format("Presentation error write message : \n{0}", _writeTrace.Text()));
        _listener->ForceDisconnect();
    }
}

void NetworkPresentationHandler::WriteDatagram() {
    // Counted up before anything can throw, so an id isn't used again after a failed write.
    int packageId = _packageId++;
    int time = _time.CurrentTime();
    _datagram.Clear();
    WritePlayerHeader(_datagram, _widths, packageId, time, _playerId);
    _input.Write(_datagram, _widths, packageId, time);
    while (std::optional<int> id = _received.Take()) {
        // The inputs are already written; confirmations get the room that is left. Ids that don't
        // fit, this one included, are dropped by the break and the Clear below, not kept for the
        // next datagram.
        if (_datagram.Offset() + Frame::PacketType.Bits + _widths.PackageId.Bits >
            MaxBitsInPackage(_settings))
            break;
        WriteConfirmation(_datagram, _widths, *id);
    }
    _received.Clear();
    _datagram.Write(WritePacketType::End);
    if (_hasTrace)
        RealtimeHandlerUtility::Trace(fmt::format("Presentation write message ({0}): \n{1}",
                                                  _datagram.Bytes().size(), _writeTrace.Text()));
}

} // namespace Quarvel
