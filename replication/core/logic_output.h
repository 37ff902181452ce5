// Everything that the simulation shows to the players of a match over the network: entities by network id,
// with a writer for each component that was asked for.
#pragma once

#include <map>
#include <unordered_map>

#include "foundation/contracts/logic_handler.h"
#include "replication/core/logic_writer.h"
#include "replication/core/traffic_profile.h"

namespace Quarvel {

class LogicOutput;

class LogicEntity final : public ISyncOutputObject {
public:
    LogicEntity(int id, LogicOutput& output) : _id(id), _output(output) {}

    void AddPlayer(int playerId);
    /// The entity's record, if the player needs anything of it.
    bool Write(DatagramWriter& writer, const FrameWidths& widths, Recipient player);
    /// What the entity had for the player in this package has arrived.
    void Confirm(int playerId, int packageId) {
        _confirmed[playerId] = std::max(_confirmed[playerId], packageId);
    }
    void Teleport();

    void MarkAsDirty(int component);
    int Id() const { return _id; }
    LogicOutput& Output() const { return _output; }
    int Confirmed(int playerId) const { return _confirmed[playerId]; }

protected:
    ISyncOutputComponent& GetOutput(int typeId) override;

private:
    int _id;
    LogicOutput& _output;
    /// In the order of their creation, which is also that on the wire.
    std::vector<std::unique_ptr<LogicComponent>> _components;
    /// Where a type's component stands among them, counted from 1; 0 for none.
    std::array<std::int8_t, SharedMatchSettings::CountTypes + 1> _places{};
    /// For each player a bit for each component that may have something for him.
    std::array<std::uint64_t, MaxPlayers> _unsent{};
    std::array<int, MaxPlayers> _confirmed{}; // for each player, see Confirm
    bool _clearCacheTimeBit = false;          // flipped by a teleport
    bool _hasTeleported = false;              // since it was last written
};

class LogicOutput final : public ILogicOutput {
public:
    explicit LogicOutput(const SharedMatchSettings& settings) : _widths(settings) {
        if (settings.EnableTrafficProfiler) Profile.emplace();
    }

    ISyncOutputObject& GetSync(int networkId) override { return Entity(networkId); }
    void Teleport(int networkId) { Entity(networkId).Teleport(); }
    void BindPlayerId(int playerId, int playerNetworkId) { _networkIds[playerId] = playerNetworkId; }

    void AddPlayer(int playerId);
    void RemovePlayer(int playerId) { std::erase(_playerIds, playerId); }
    const std::vector<int>& PlayerIds() const { return _playerIds; }

    /// Calls `add(entity's index, entity id, record)` for every entity that has something for the player.
    template<class Add>
    void Write(int playerId, int packageId, DatagramWriter& record, Add add) {
        Recipient player{playerId, _networkIds.at(playerId), packageId, CurrentTime};
        if (Profile) Profile = DebugPackageInfo{playerId, packageId};
        for (int i = 0; i < static_cast<int>(_entities.size()); i++) {
            record.Clear();
            if (_entities[i]->Write(record, _widths, player)) add(i, _entities[i]->Id(), record);
        }
    }
    /// See IDebugSyncManager::GetDebug.
    std::optional<DebugPackageInfo> TakeProfile();
    /// The records of these entities, both included, have arrived with a package.
    void Confirm(int playerId, int packageId, int firstEntity, int lastEntity);

    int CurrentTime = 0;                     // the match clock in ms
    std::optional<DebugPackageInfo> Profile; // of the last write, but for what was taken
    MisfitLog Misfits;

private:
    LogicEntity& Entity(int networkId);

    FrameWidths _widths;
    std::vector<std::unique_ptr<LogicEntity>> _entities; // in the order of their creation
    std::unordered_map<int, LogicEntity*> _byId;
    std::map<int, int> _networkIds; // of the players' entities
    std::vector<int> _playerIds;    // of the connected players
};

} // namespace Quarvel
