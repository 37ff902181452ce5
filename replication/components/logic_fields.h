// What the server keeps of one replicated field: its value or events, and which players still need them. A
// field that is needed is written into every package until a package that carried it is confirmed.
#pragma once

#include "replication/components/value_codec.h"
#include "replication/core/logic_writer.h"

namespace Quarvel {

template<class T>
class ValueState final : public ISyncValue<T>, public LogicField {
public:
    ValueState(LogicComponent& owner, const ValueCodec<T>& codec) : _owner(owner), _codec(codec) {}

    void Set(const T& value) override {
        if (_codec.Equal(value, _value)) return;
        _value = value;
        _delivery.RequireAll();
        _owner.MarkAsDirty();
    }
    void AddPlayer(int playerId) override { _delivery.Require(playerId); }
    bool IsNeeded(const Recipient& player) const override {
        return _delivery.IsNeeded(player.PlayerId, player.Confirmed);
    }
    void Write(DatagramWriter& writer, const Recipient& player) override {
        writer.Write(Frame::Check, 1);
        _codec.Write(writer, _value);
        _delivery.Sent(player);
    }

private:
    LogicComponent& _owner;
    const ValueCodec<T>& _codec;
    T _value{};
    Delivery _delivery;
};

template<class T, bool IsPerPlayer>
class TriggerState final : public ISyncValue<T>, public LogicField {
public:
    TriggerState(LogicComponent& owner, const ValueCodec<T>& codec) : _owner(owner), _codec(codec) {}

    void Set(const T& value) override {
        std::erase_if(_pending, [&](const Event& event) { return !_owner.IsNeeded(event.Delivery); });
        _pending.push_back({_next++, _owner.CurrentTime(), value});
        for (int playerId : _owner.PlayerIds())
            _pending.back().Delivery.Require(playerId);
        // Events half the numbers apart could be taken for each other.
        while (_pending.size() > MaxCountTriggers || _next - _pending.front().Number > TriggerNumbers / 2)
            _pending.erase(_pending.begin());
        _owner.MarkAsDirty();
    }
    void AddPlayer(int playerId) override {
        for (Event& event : _pending)
            event.Delivery.Release(playerId);
    }
    bool IsNeeded(const Recipient& player) const override {
        return std::any_of(_pending.begin(), _pending.end(),
                           [&](const Event& e) { return IsNeeded(e, player); });
    }
    void Write(DatagramWriter& writer, const Recipient& player) override {
        for (Event& event : _pending) {
            if (!IsNeeded(event, player)) continue;
            writer.Write(Frame::Check, 1);
            writer.Write(Frame::TriggerIndex, event.Number % TriggerNumbers);
            writer.Write(Frame::OffsetTime, event.Time - player.Time);
            _codec.Write(writer, event.Value);
            event.Delivery.Sent(player);
        }
        writer.Write(Frame::Check, 0);
    }

private:
    static constexpr std::size_t MaxCountTriggers = 30;

    struct Event {
        int Number;
        int Time;
        T Value;
        Quarvel::Delivery Delivery = {};
    };
    static bool IsNeeded(const Event& event, const Recipient& player) {
        if constexpr (IsPerPlayer)
            if (!event.Value.Check(player.NetworkId)) return false;
        return event.Delivery.IsNeeded(player.PlayerId, player.Confirmed);
    }

    LogicComponent& _owner;
    const ValueCodec<T>& _codec;
    std::vector<Event> _pending; // by age
    int _next = 0;
};

/// Every slot is a field of its own. All of them are written as soon as one is needed, since nothing names a
/// slot.
template<class T, class Slot>
class LogicMapState final : public ISyncMapData<T>, public LogicField {
public:
    LogicMapState(LogicComponent& owner, const ValueCodec<T>& codec, int count)
        : _owner(owner), _codec(codec) {
        SetCount(count);
    }

    int Count() const override { return static_cast<int>(_slots.size()); }
    /// The slots begin afresh, and no player needs them before they are set.
    void SetCount(int count) override { _slots = std::vector<Slot>(count, Slot(_owner, _codec)); }
    void SetValue(int index, const T& value) override { _slots.at(index).Set(value); }

    void AddPlayer(int playerId) override {
        for (auto& slot : _slots)
            slot.AddPlayer(playerId);
    }
    bool IsNeeded(const Recipient& player) const override {
        return std::any_of(_slots.begin(), _slots.end(),
                           [&](const auto& slot) { return slot.IsNeeded(player); });
    }
    void Write(DatagramWriter& writer, const Recipient& player) override {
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
    const ValueCodec<T>& _codec;
    std::vector<Slot> _slots;
};

} // namespace Quarvel
