// What the server keeps of one replicated field: its value or events, and which players still need them. A
// field that is needed is written into every package until a package that carried it is confirmed.
#pragma once

#include <array>

#include "replication/core/codecs.h"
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

class LogicEntity;

/// One component of one entity on the server.
class LogicComponent {
public:
    virtual ~LogicComponent() = default;
    /// Writes the component's record, if the player needs anything of it.
    virtual bool Write(DatagramWriter& writer, const Recipient& player) = 0;
    /// A player who joins needs every value, but no event from before.
    virtual void AddPlayer(int playerId) = 0;
    virtual ISyncOutputComponent& Output() = 0;
    virtual const std::string& Name() const = 0;

    /// Something of it is new for every player.
    void MarkAsDirty();
    /// The match clock in ms.
    int CurrentTime() const;
    std::span<const int> PlayerIds() const;
    bool IsNeeded(const Delivery& delivery) const;

    LogicEntity* Entity = nullptr;
    int Index = 0; // among the entity's components
};

template<class F>
class ValueState {
public:
    explicit ValueState(LogicComponent& owner) : _owner(owner) {}

    void Set(const typename F::Value& value) {
        if (Codec<typename F::Form>::Equal(value, _value)) return;
        _value = value;
        _delivery.RequireAll();
        _owner.MarkAsDirty();
    }
    void AddPlayer(int playerId) { _delivery.Require(playerId); }
    bool IsNeeded(const Recipient& player) const {
        return _delivery.IsNeeded(player.PlayerId, player.Confirmed);
    }
    void Write(DatagramWriter& writer, const Recipient& player) {
        writer.Write(Frame::Check, 1);
        Codec<typename F::Form>::Write(writer, _value);
        _delivery.Sent(player);
    }

private:
    LogicComponent& _owner;
    typename F::Value _value{};
    Delivery _delivery;
};

template<class F>
class TriggerState {
public:
    explicit TriggerState(LogicComponent& owner) : _owner(owner) {}

    void Set(const typename F::Value& value) {
        std::erase_if(_pending, [&](const Event& event) { return !_owner.IsNeeded(event.Delivery); });
        _pending.push_back({_next++, _owner.CurrentTime(), value});
        for (int playerId : _owner.PlayerIds())
            _pending.back().Delivery.Require(playerId);
        // Events half the numbers apart could be taken for each other.
        while (_pending.size() > MaxCountTriggers || _next - _pending.front().Number > TriggerNumbers / 2)
            _pending.erase(_pending.begin());
        _owner.MarkAsDirty();
    }
    void AddPlayer(int playerId) {
        for (Event& event : _pending)
            event.Delivery.Release(playerId);
    }
    bool IsNeeded(const Recipient& player) const {
        return std::any_of(_pending.begin(), _pending.end(),
                           [&](const Event& e) { return IsNeeded(e, player); });
    }
    void Write(DatagramWriter& writer, const Recipient& player) {
        for (Event& event : _pending) {
            if (!IsNeeded(event, player)) continue;
            writer.Write(Frame::Check, 1);
            writer.Write(Frame::TriggerIndex, event.Number % TriggerNumbers);
            writer.Write(Frame::OffsetTime, event.Time - player.Time);
            Codec<typename F::Form>::Write(writer, event.Value);
            event.Delivery.Sent(player);
        }
        writer.Write(Frame::Check, 0);
    }

private:
    static constexpr std::size_t MaxCountTriggers = 30;

    struct Event {
        int Number;
        int Time;
        typename F::Value Value;
        Quarvel::Delivery Delivery = {};
    };
    static bool IsNeeded(const Event& event, const Recipient& player) {
        if constexpr (F::IsPerPlayer)
            if (!event.Value.Check(player.NetworkId)) return false;
        return event.Delivery.IsNeeded(player.PlayerId, player.Confirmed);
    }

    LogicComponent& _owner;
    std::vector<Event> _pending; // by age
    int _next = 0;
};

template<class F>
using PlainLogicState = std::conditional_t<F::Kind == FieldKind::Trigger, TriggerState<F>, ValueState<F>>;

/// Every slot is a field of its own. All of them are written as soon as one is needed, since nothing names a
/// slot.
template<class F, int FixedCount>
class LogicMapState final : public ISyncMapData<typename F::Value> {
public:
    explicit LogicMapState(LogicComponent& owner) : _owner(owner) { SetCount(FixedCount); }

    int Count() const override { return static_cast<int>(_slots.size()); }
    /// The slots begin afresh, and no player needs them before they are set.
    void SetCount(int count) override {
        _slots = std::vector<PlainLogicState<F>>(count, PlainLogicState<F>(_owner));
    }
    void SetValue(int index, const typename F::Value& value) override { _slots.at(index).Set(value); }

    void AddPlayer(int playerId) {
        for (auto& slot : _slots)
            slot.AddPlayer(playerId);
    }
    bool IsNeeded(const Recipient& player) const {
        return std::any_of(_slots.begin(), _slots.end(),
                           [&](const auto& slot) { return slot.IsNeeded(player); });
    }
    void Write(DatagramWriter& writer, const Recipient& player) {
        writer.Write(Frame::Check, 1);
        for (auto& slot : _slots) {
            if (slot.IsNeeded(player))
                slot.Write(writer, player);
            else
                writer.Write(Frame::Check, 0);
        }
    }

private:
    LogicComponent& _owner;
    std::vector<PlainLogicState<F>> _slots;
};

} // namespace Quarvel
