// The server's side of every output component: takes the values that the simulation sets, and writes to each
// player what he doesn't have yet.
#pragma once

#include <array>

#include "foundation/contracts/output_fields.h"
#include "replication/core/datagram.h"

namespace Quarvel {

inline constexpr int MaxPlayers = 8; // player ids 0 to 7

/// For whom a record is written.
struct Recipient {
    int PlayerId = 0;
    int NetworkId = 0; // of the player's own entity
    int PackageId = 0;
    int Time = 0;      // match time in ms
    int Confirmed = 0; // the newest package with a record of this entity that has arrived at the player
};

/// For every player the first package that carried a value. He has it once he has confirmed that package or a
/// later one, since all of them carry it.
class Delivery {
public:
    void Require(int playerId) { _first[playerId] = NotSent; }
    void RequireAll() { _first.fill(NotSent); }
    void Release(int playerId) { _first[playerId] = NotNeeded; }
    void Sent(const Recipient& player) {
        _first[player.PlayerId] = std::min(_first[player.PlayerId], player.PackageId);
    }
    bool IsNeeded(int playerId, int confirmedPackage) const { return _first[playerId] > confirmedPackage; }

private:
    static constexpr int NotNeeded = -1, NotSent = INT_MAX;

    std::array<int, MaxPlayers> _first = [] {
        std::array<int, MaxPlayers> none;
        none.fill(NotNeeded);
        return none;
    }();
};

/// What the server keeps of one field (components/logic_fields.h).
class LogicField {
public:
    virtual bool IsNeeded(const Recipient& player) const = 0;
    virtual void Write(DatagramWriter& writer, const Recipient& player) = 0;
    virtual void AddPlayer(int playerId) = 0;

protected:
    ~LogicField() = default;
};

class LogicEntity;

/// One component of one entity on the server.
class LogicComponent {
public:
    /// Throws for a number that is no type id. `index` is its place among the entity's components.
    LogicComponent(int typeId, LogicEntity& entity, int index);

    /// Writes the component's record, if the player needs anything of it.
    bool Write(DatagramWriter& writer, const Recipient& player);
    /// A player who joins needs every value, but no event from before.
    void AddPlayer(int playerId);
    ISyncOutputComponent& Output() { return *_output; }
    std::string Name() const { return Engine::TypeName(typeid(*_output)); }

    /// Something of it is new for every player.
    void MarkAsDirty();
    /// The match clock in ms.
    int CurrentTime() const;
    std::span<const int> PlayerIds() const;
    bool IsNeeded(const Delivery& delivery) const;

private:
    LogicEntity& _entity;
    int _index;
    std::unique_ptr<ISyncOutputComponent> _output;
    std::vector<LogicField*> _fields; // those of the output, seen from this side
};

} // namespace Quarvel
