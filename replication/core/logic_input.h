// Takes the players' inputs out of their datagrams into the lists that the simulation reads.
#pragma once

#include <map>

#include "foundation/contracts/logic_handler.h"
#include "replication/core/datagram.h"

namespace Quarvel {

class LogicInput {
public:
    explicit LogicInput(const FrameWidths& widths);
    ~LogicInput();

    void BindPlayerId(int playerId, int playerNetworkId);
    /// Forgets what a player's client has counted so far, not whose entity he is.
    void RemovePlayerId(int playerId);
    /// Throws for a player who isn't in the match.
    void Read(DatagramReader& reader, int playerId);

    ILogicInput Lists;

private:
    struct Player;

    FrameWidths _widths;
    std::map<int, std::unique_ptr<Player>> _players;
};

} // namespace Quarvel
