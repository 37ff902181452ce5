/*
 * Sorts each player's inputs by type into shared lists, through a set of readers per player that
 * remembers what his client has counted.
 */
#include "replication/core/logic_input.h"

#include "replication/core/inputs.h"

namespace Quarvel {

struct LogicInput::Player {
    int NetworkId = 0;
    InputStates<InputReader> Readers;
};

LogicInput::LogicInput(const FrameWidths& widths) : _widths(widths) {}
LogicInput::~LogicInput() = default;

void LogicInput::BindPlayerId(int playerId, int playerNetworkId) {
    // Binding an id again replaces its readers, so what they had counted is gone.
    _players[playerId] = std::make_unique<Player>();
    _players[playerId]->NetworkId = playerNetworkId;
}

void LogicInput::RemovePlayerId(int playerId) {
    if (auto player = _players.find(playerId); player != _players.end())
        player->second->Readers.Each([](auto& reader) { reader.ClearPlayerData(); });
}

void LogicInput::Read(DatagramReader& reader, int playerId) {
    Player& player = *_players.at(playerId);
    // A type of 0 ends the inputs; what follows in the datagram is left to the caller.
    while (int type = reader.Read(Frame::Type))
        player.Readers.Find(type, [&]<class Input>(InputReader<Input>& input) {
            input.Read(reader, _widths, player.NetworkId, Lists.GetList<Input>());
        });
}

} // namespace Quarvel
