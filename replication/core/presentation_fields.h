// What the client keeps of one replicated field: the samples that have arrived, and what the views were told
// last. In a match within this process the simulation sets the fields itself, and nothing is written or read.
//
// `show(value)` tells every view of a field, `show(slot, value)` of a map.
#pragma once

#include <fmt/format.h>

#include "engine/core/function_ref.h"
#include "replication/core/codecs.h"
#include "replication/core/datagram.h"
#include "replication/core/number_filter.h"
#include "replication/core/samples.h"

namespace Quarvel {

class PresentationEntity;

/// One component of one entity on the client.
class PresentationComponent {
public:
    virtual ~PresentationComponent() = default;

    virtual void Read(DatagramReader& reader) = 0;
    /// Tells the views what is due.
    virtual void Update(const PlayoutTime& time) = 0;
    /// Whether something is waiting to be shown.
    virtual bool HasSamples() = 0;
    /// Keeps only what somebody who begins to look now can still see.
    virtual void Trim(int now) = 0;
    virtual void ClearCacheValues() = 0;
    /// Shows what the simulation has set last, at once.
    virtual void Restore() = 0;
    virtual void SetCount(FieldName field, int count) = 0;
    /// Where the simulation sets the values in a match within this process.
    virtual ISyncOutputComponent& Output() = 0;

    void Register(ISyncOutputComponent* view);
    void Unregister(ISyncOutputComponent* view);
    bool HasViews() const { return _viewCount > 0; }

    /// The simulation has set something now, at this match time.
    int MarkAsSet();

    int EntityId() const;

    PresentationEntity* Entity = nullptr;
    bool IsListed = false; // among those that are updated each frame

protected:
    virtual void Subscribe(ISyncOutputComponent* view) = 0;

    /// A view may come or go while the others are being told.
    void EachView(Engine::FunctionRef<void(ISyncOutputComponent* view)> visit);

private:
    std::vector<ISyncOutputComponent*> _views;
    int _viewCount = 0;
    int _visits = 0;
};

template<class F>
class ValueReader {
    using Value = typename F::Value;
    using Codec = Quarvel::Codec<typename F::Form>;

public:
    using Show = Engine::FunctionRef<void(const Value&)>;

    explicit ValueReader(PresentationComponent& owner) : _owner(&owner) {}

    void Set(const Value& value) {
        if (Codec::Equal(value, _set)) return;
        _set = value;
        _samples.Replace(_owner->MarkAsSet(), value);
    }

    void Read(DatagramReader& reader, const Show& show) {
        if (!reader.Read(Frame::Check)) return;
        Value value = Codec::Read(reader);
        if (reader.Type == BufferType::Data) {
            _samples.Add(reader.Time, value);
        } else {
            _samples.Restart(reader.Time);
            Tell(value, show);
        }
    }
    void Update(const PlayoutTime& time, const Show& show) {
        std::optional<Value> value;
        if constexpr (F::Kind == FieldKind::Interpolated)
            value = _samples.Interpolate(time, Codec::Blend);
        else
            value = _samples.TakeNewest(time.Now);
        if (value && !IsSame(*value, _shown)) Tell(*value, show);
    }
    void Restore(const Show& show) {
        _samples.Restart();
        Tell(_set, show);
    }
    bool HasSamples() const { return !_samples.Empty(); }
    void Trim(int now) { _samples.Trim(now); }
    void ClearCacheValues() { _samples.Restart(); }

    const Value& Shown() const { return _shown; }
    bool WasShown() const { return _wasShown; }

private:
    static bool IsSame(const Value& a, const Value& b) {
        if constexpr (std::is_floating_point_v<Value>)
            if (a != a && b != b) return true;
        return a == b;
    }
    void Tell(const Value& value, const Show& show) {
        _shown = value;
        _wasShown = true;
        show(value);
    }

    PresentationComponent* _owner;
    Samples<Value> _samples;
    Value _shown{};
    bool _wasShown = false;
    Value _set{};
};

template<class F>
class TriggerReader {
    using Value = typename F::Value;

public:
    using Show = Engine::FunctionRef<void(const Value&)>;

    explicit TriggerReader(PresentationComponent& owner) : _owner(&owner) {}

    void Set(const Value& value) { Add({_owner->MarkAsSet(), _next++, value}); }

    void Read(DatagramReader& reader, const Show&) {
        while (reader.Read(Frame::Check)) {
            int index = reader.Read(Frame::TriggerIndex);
            int time = reader.Time + reader.Read(Frame::OffsetTime);
            Value value = Codec<typename F::Form>::Read(reader);
            if (index < 0) throw std::out_of_range("an event has no number");
            if (auto number = _known.Accept(index)) Add({time, *number, std::move(value)});
        }
    }
    /// Events that are due together come in the order in which they were raised.
    void Update(const PlayoutTime& time, const Show& show) {
        auto end =
            std::find_if(_events.begin(), _events.end(), [&](const Event& e) { return e.Time > time.Now; });
        if (end == _events.begin()) return;
        std::vector<Event> due(std::make_move_iterator(_events.begin()), std::make_move_iterator(end));
        _events.erase(_events.begin(), end);
        for (const Event& event : due)
            show(event.Value);
    }
    void Restore(const Show&) {}
    bool HasSamples() const { return !_events.empty(); }
    void Trim(int) {}
    void ClearCacheValues() {
        _events.clear();
        _known.Reset();
    }

private:
    struct Event {
        int Time;
        std::int64_t Number;
        typename F::Value Value;
    };
    void Add(Event event) {
        auto isBefore = [](const Event& a, const Event& b) {
            return std::pair(a.Time, a.Number) < std::pair(b.Time, b.Number);
        };
        _events.insert(std::upper_bound(_events.begin(), _events.end(), event, isBefore), std::move(event));
        if (_events.size() > TriggerNumbers / 2) _events.erase(_events.begin()); // nobody has looked for long
    }

    PresentationComponent* _owner;
    std::vector<Event> _events; // by time, then number
    NumberFilter _known{TriggerNumbers};
    std::int64_t _next = 0;
};

template<class F>
using PlainPresentationState =
    std::conditional_t<F::Kind == FieldKind::Trigger, TriggerReader<F>, ValueReader<F>>;

template<class F, int FixedCount>
class PresentationMapState final : public ISyncMapData<typename F::Value> {
    using Value = typename F::Value;

public:
    using Show = Engine::FunctionRef<void(int slot, const Value&)>;

    explicit PresentationMapState(PresentationComponent& owner) : _owner(&owner) { SetCount(FixedCount); }

    int Count() const override { return static_cast<int>(_slots.size()); }
    /// Simulation, views and content all say the same count; only a new one begins afresh.
    void SetCount(int count) override {
        if (count != Count())
            _slots = std::vector<PlainPresentationState<F>>(count, PlainPresentationState<F>(*_owner));
    }
    void SetValue(int index, const Value& value) override { _slots.at(index).Set(value); }

    void Read(DatagramReader& reader, const Show& show) {
        if (!reader.Read(Frame::Check)) return;
        // Nothing in a datagram says how many slots follow.
        if (_slots.empty())
            throw std::runtime_error(
                fmt::format("Entity id = {0}: nobody has counted the slots of a map", _owner->EntityId()));
        EachSlot(show, [&](auto& slot, auto& showSlot) { slot.Read(reader, showSlot); });
    }
    void Update(const PlayoutTime& time, const Show& show) {
        EachSlot(show, [&](auto& slot, auto& showSlot) { slot.Update(time, showSlot); });
    }
    void Restore(const Show& show) {
        EachSlot(show, [&](auto& slot, auto& showSlot) { slot.Restore(showSlot); });
    }
    /// Tells a new view what the others know.
    void Subscribe(ISyncMapData<Value>& view) {
        if (view.Count() > 0) SetCount(view.Count());
        if constexpr (F::Kind != FieldKind::Trigger)
            for (int i = 0; i < Count(); i++)
                if (_slots[i].WasShown()) view.SetValue(i, _slots[i].Shown());
    }
    bool HasSamples() const {
        return std::any_of(_slots.begin(), _slots.end(), [](const auto& slot) { return slot.HasSamples(); });
    }
    void Trim(int now) {
        for (auto& slot : _slots)
            slot.Trim(now);
    }
    void ClearCacheValues() {
        for (auto& slot : _slots)
            slot.ClearCacheValues();
    }

private:
    /// By index, since a view that is told something may change the count.
    template<class Visit>
    void EachSlot(const Show& show, Visit visit) {
        for (int i = 0; i < Count(); i++) {
            auto showSlot = [&](const Value& value) { show(i, value); };
            visit(_slots[i], showSlot);
        }
    }

    PresentationComponent* _owner;
    std::vector<PlainPresentationState<F>> _slots;
};

} // namespace Quarvel
