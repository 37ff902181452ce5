// What the client keeps of one replicated field: the samples that have arrived, and what the views were told
// last. In a match within this process the simulation sets the fields itself, and nothing is written or read.
//
// `show(value)` tells every view of a field, `show(slot, value)` of a map.
#pragma once

#include <fmt/format.h>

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
    virtual void SetCount(std::string_view field, int count) = 0;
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
    template<class Visit>
    void EachView(Visit visit) {
        _visits++;
        for (std::size_t i = 0; i < _views.size(); i++)
            if (_views[i]) visit(_views[i]);
        if (--_visits == 0) std::erase(_views, nullptr);
    }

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
    using Declared = F;

    explicit ValueReader(PresentationComponent& owner) : _owner(&owner) {}

    void Set(const Value& value) {
        if (Codec::Equal(value, _set)) return;
        _set = value;
        _samples.Replace(_owner->MarkAsSet(), value);
    }

    template<class Show>
    void Read(DatagramReader& reader, Show show) {
        if (!reader.Read(Frame::Check)) return;
        Value value = Codec::Read(reader);
        if (reader.Type == BufferType::Data) {
            _samples.Add(reader.Time, value);
        } else {
            _samples.Restart(reader.Time);
            Tell(value, show);
        }
    }
    template<class Show>
    void Update(const PlayoutTime& time, Show show) {
        std::optional<Value> value;
        if constexpr (F::Kind == FieldKind::Interpolated)
            value = _samples.Interpolate(time, Codec::Blend);
        else
            value = _samples.TakeNewest(time.Now);
        if (value && !IsSame(*value, _shown)) Tell(*value, show);
    }
    template<class Show>
    void Restore(Show show) {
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
    template<class Show>
    void Tell(const Value& value, Show show) {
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
    using Declared = F;

    explicit TriggerReader(PresentationComponent& owner) : _owner(&owner) {}

    void Set(const Value& value) { Add({_owner->MarkAsSet(), _next++, value}); }

    template<class Show>
    void Read(DatagramReader& reader, Show) {
        while (reader.Read(Frame::Check)) {
            int index = reader.Read(Frame::TriggerIndex);
            int time = reader.Time + reader.Read(Frame::OffsetTime);
            Value value = Codec<typename F::Form>::Read(reader);
            if (index < 0) throw std::out_of_range("an event has no number");
            if (auto number = _known.Accept(index)) Add({time, *number, std::move(value)});
        }
    }
    /// Events that are due together come in the order in which they were raised.
    template<class Show>
    void Update(const PlayoutTime& time, Show show) {
        auto end =
            std::find_if(_events.begin(), _events.end(), [&](const Event& e) { return e.Time > time.Now; });
        if (end == _events.begin()) return;
        std::vector<Event> due(std::make_move_iterator(_events.begin()), std::make_move_iterator(end));
        _events.erase(_events.begin(), end);
        for (const Event& event : due)
            show(event.Value);
    }
    template<class Show>
    void Restore(Show) {}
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

template<class F>
class PresentationMapState final : public ISyncMapData<typename F::Value> {
public:
    using Declared = F;

    explicit PresentationMapState(PresentationComponent& owner) : _owner(&owner) { SetCount(F::FixedCount); }

    int Count() const override { return static_cast<int>(_slots.size()); }
    /// Simulation, views and content all say the same count; only a new one begins afresh.
    void SetCount(int count) override {
        if (count != Count())
            _slots = std::vector<PlainPresentationState<F>>(count, PlainPresentationState<F>(*_owner));
    }
    void SetValue(int index, const typename F::Value& value) override { _slots.at(index).Set(value); }

    template<class Show>
    void Read(DatagramReader& reader, Show show) {
        if (!reader.Read(Frame::Check)) return;
        // Nothing in a datagram says how many slots follow.
        if (_slots.empty())
            throw std::runtime_error(fmt::format("Entity id = {0}: nobody has counted the slots of {1}",
                                                 _owner->EntityId(), std::string_view(F::Key)));
        EachSlot([&](auto& slot, int i) { slot.Read(reader, [&](const auto& value) { show(i, value); }); });
    }
    template<class Show>
    void Update(const PlayoutTime& time, Show show) {
        EachSlot([&](auto& slot, int i) { slot.Update(time, [&](const auto& value) { show(i, value); }); });
    }
    template<class Show>
    void Restore(Show show) {
        EachSlot([&](auto& slot, int i) { slot.Restore([&](const auto& value) { show(i, value); }); });
    }
    /// Tells a new view what the others know.
    void Subscribe(ISyncMapData<typename F::Value>& view) {
        if (view.Count() > 0) SetCount(view.Count());
        if constexpr (F::Kind != FieldKind::Trigger)
            EachSlot([&](auto& slot, int i) {
                if (slot.WasShown()) view.SetValue(i, slot.Shown());
            });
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
    /// A view that is told something may change the count.
    template<class Visit>
    void EachSlot(Visit visit) {
        for (int i = 0; i < Count(); i++)
            visit(_slots[i], i);
    }

    PresentationComponent* _owner;
    std::vector<PlainPresentationState<F>> _slots;
};

template<class F>
using PresentationState = std::conditional_t<F::IsMap, PresentationMapState<F>, PlainPresentationState<F>>;

} // namespace Quarvel
