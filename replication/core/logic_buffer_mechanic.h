// Packs what a player needs of a step into datagrams of limited size, and remembers which entities each one
// carried until the player has confirmed it.
#pragma once

#include <deque>
#include <map>

#include "engine/core/function_ref.h"
#include "foundation/contracts/transport.h"
#include "replication/core/acknowledgement.h"
#include "replication/core/logic_output.h"

namespace Quarvel {

class LogicBufferMechanic {
public:
    using Send = Engine::FunctionRef<void(Datagram datagram)>;

    LogicBufferMechanic(const SharedMatchSettings& settings, DatagramTrace* trace)
        : _widths(settings), _maxBits(MaxBitsInPackage(settings)), _record(trace), _datagram(trace),
          _trace(trace) {}

    void ConnectPlayer(int playerId) { _received.emplace(playerId, _widths); }
    void DisconnectPlayer(int playerId);
    bool IsConnected(int playerId) const { return _received.contains(playerId); }
    ReceivedDatagrams& Received(int playerId) { return _received.at(playerId); }

    /// Sends the player everything that he needs of the output, in one datagram or several.
    void Write(int playerId, LogicOutput& output, Send send);
    std::vector<std::uint8_t> WriteRestore(int playerId, LogicOutput& output);
    /// Releases what a datagram carried.
    void Confirm(int playerId, int streamId, LogicOutput& output);
    HealthInfo GetInfo() const;

private:
    static constexpr std::size_t MAX_CONFIRM_PACKAGES_COUNT = 300;

    struct SentDatagram {
        int StreamId;
        int PlayerId;
        int PackageId;
        int FirstEntity;
        int LastEntity;
        bool IsConfirmed = false;
    };

    void Open(int time, bool hasData);
    void Close(int playerId, Send send);
    void WriteConfirmations(int playerId, int time, Send send);

    FrameWidths _widths;
    int _maxBits;
    int _packageId = 0; // counts the writes to any player
    int _streamId = 0;  // counts the datagrams to any player
    DatagramWriter _record;
    DatagramWriter _datagram;
    DatagramTrace* _trace;
    SentDatagram _open{};
    std::deque<SentDatagram> _sent; // by stream id
    std::map<int, ReceivedDatagrams> _received;
};

} // namespace Quarvel
