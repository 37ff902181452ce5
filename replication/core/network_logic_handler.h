// The server's side of a match over the network.
#pragma once

#include "foundation/logging/repeats.h"
#include "replication/core/clocks.h"
#include "replication/core/logic_buffer_mechanic.h"
#include "replication/core/logic_handler.h"
#include "replication/core/logic_input.h"

namespace Quarvel {

// Joins the server's clock, output, input and sending buffer behind the interface that the host
// and the simulation use. The order of the fields matters, since they are built in it: _input is
// given _widths, and _buffer is given _writeTrace, depending on _hasTrace.
class NetworkLogicHandler final : public LogicHandler {
public:
    NetworkLogicHandler(const SharedMatchSettings& settings, Quarvel::StartData data);

    /// Lives as long as the match is hosted.
    const std::shared_ptr<const std::string> MatchId = std::make_shared<std::string>(StartData().MatchId);

    ILogicOutput& Output() override { return _output; }
    // Holds the inputs of one cycle, as StartCycle empties the lists.
    ILogicInput& Input() override { return _input.Lists; }

    std::vector<std::uint8_t> Connect(int playerId) override;
    void Disconnect(int playerId) override;
    void Receive(int playerId, PacketView datagram) override;
    HealthInfo GetInfo() const override { return _buffer.GetInfo(); }
    // The profile is taken, not copied: a second call returns nothing until another write has
    // filled it.
    std::optional<DebugPackageInfo> GetDebug() override { return _output.TakeProfile(); }

protected:
    void StartCycle(float deltaTime) override;
    void EndCycle() override;
    void Teleportation(int networkId) override { _output.Teleport(networkId); }
    int CurrentTime() const override { return _time.CurrentTime(); }
    void BindPlayerId(int playerId, int playerNetworkId) override;

private:
    /// Forgets what is known of the player's client.
    void RemovePlayer(int playerId);
    void Read(int playerId, DatagramReader& reader, std::size_t length);

    FrameWidths _widths;
    LogicTimeManager _time;
    LogicOutput _output;
    LogicInput _input;
    DatagramTrace _writeTrace, _readTrace;
    bool _hasTrace;
    LogicBufferMechanic _buffer;
    // Indexed by player id, so that each player's faults are counted apart.
    std::array<Repeats, MaxPlayers> _faults; // in the players' datagrams
};

} // namespace Quarvel
