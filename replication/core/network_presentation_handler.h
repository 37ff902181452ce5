// The client's side of a match over the network.
#pragma once

#include "foundation/logging/repeats.h"
#include "replication/core/acknowledgement.h"
#include "replication/core/clocks.h"
#include "replication/core/presentation_handler.h"
#include "replication/core/presentation_input.h"

namespace Quarvel {

// Receive fills the clock, the output and the received ids; Play and WriteInput draw on them
// later. The fields are built in the order below, which matters: _received is given _widths, and
// _datagram is given _writeTrace, depending on _hasTrace.
class NetworkPresentationHandler final : public PresentationHandler {
public:
    NetworkPresentationHandler(const SharedMatchSettings& settings, const Engine::FrameClock& clock,
                               bool serverWaits, int playerId, Quarvel::StartData data);

    IPresentationInput& Input() override { return _input; }
    PresentationOutput& Output() override { return _output; }

    bool Connect(PacketView snapshot) override;
    void Disconnect() override;
    void Receive(PacketView datagram) override;

protected:
    // The client's side goes by PresentationTime, while outgoing datagrams carry the clock's own
    // CurrentTime.
    int CurrentTime() const override { return _time.PresentationTime(); }
    void WriteInput() override;
    void Play() override;

private:
    bool AgreesWithLast(int streamId, int time);
    void Read(DatagramReader& reader, int streamId);
    void WriteDatagram();

    FrameWidths _widths;
    PresentationTimeManager _time;
    PresentationOutput _output;
    PresentationInput _input;
    ReceivedDatagrams _received;
    // Replaced by each datagram that is checked, accepted or not; Connect sets both to 0.
    std::pair<int, int> _last; // stream id and time of the datagram that came last
    Repeats _faults;           // in the server's datagrams
    DatagramTrace _writeTrace, _readTrace;
    bool _hasTrace;
    DatagramWriter _datagram;
    // The id of the next datagram. Connect doesn't reset it, so ids keep rising across reconnects.
    int _packageId = 2000;
};

} // namespace Quarvel
