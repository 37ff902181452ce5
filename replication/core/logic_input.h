// Takes the players' inputs out of their datagrams into the lists that the simulation reads.
#pragma once

#include <map>

#include "foundation/contracts/logic_handler.h"
#include "replication/core/inputs.h"

namespace Quarvel {

class LogicInput {
public:
    explicit LogicInput(const FrameWidths& widths) : _widths(widths) {}

    void BindPlayerId(int playerId, int playerNetworkId) {
        _players.insert_or_assign(playerId, Player{playerNetworkId, {}});
    }
    /// Forgets what a player's client has counted so far, not whose entity he is.
    void RemovePlayerId(int playerId) {
        if (auto player = _players.find(playerId); player != _players.end())
            player->second.Readers.Each([](auto& reader) { reader.ClearPlayerData(); });
    }
    /// Throws for a player who isn't in the match.
    void Read(DatagramReader& reader, int playerId) {
        Player& player = _players.at(playerId);
        while (int type = reader.Read(Frame::Type))
            player.Readers.Find(type, [&]<class Input>(InputReader<Input>& input) {
                input.Read(reader, _widths, player.NetworkId, Lists.GetList<Input>());
            });
    }

    ILogicInput Lists;

private:
    struct Player {
        int NetworkId;
        InputStates<InputReader> Readers;
    };

    FrameWidths _widths;
    std::map<int, Player> _players;
};

} // namespace Quarvel
