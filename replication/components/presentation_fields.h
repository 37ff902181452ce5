// What the client keeps of one replicated field: the samples that have arrived, and what the views were told
// last. In a match within this process the simulation sets the fields itself, and nothing is written or read.
#pragma once

#include <fmt/format.h>

#include "engine/core/log.h"
#include "replication/components/value_codec.h"
#include "replication/core/number_filter.h"
#include "replication/core/presentation_reader.h"

namespace Quarvel {

/// Where a field, or a slot of a map, belongs.
template<class T>
struct FieldPlace {
    PresentationComponent* Owner;
    const ValueCodec<T>* Codec;
    int Field;
    int Slot = -1; // none

    /// A view that fails keeps nobody else from being told.
    void Tell(ISyncField& view, const T& value) const {
        Engine::Log::Guard([&] {
            if (Slot < 0) return static_cast<ISyncValue<T>&>(view).Set(value);
            auto& map = static_cast<ISyncMapData<T>&>(view);
            if (map.Count() == 0 || Slot < map.Count()) map.SetValue(Slot, value);
        });
    }
    void TellAll(const T& value) const {
        Owner->EachView(Field, [&](ISyncField& view) { Tell(view, value); });
    }
};

template<class T>
class ValueReader final : public ISyncValue<T>, public PresentationField {
public:
    explicit ValueReader(FieldPlace<T> place) : _place(place) {}

    void Set(const T& value) override {
        if (_place.Codec->Equal(value, _set)) return;
        _set = value;
        _samples.Replace(_place.Owner->MarkAsSet(), value);
    }

    void Read(DatagramReader& reader) override {
        if (!reader.Read(Frame::Check)) return;
        T value = _place.Codec->Read(reader);
        if (reader.Type == BufferType::Data) {
            _samples.Add(reader.Time, value);
        } else {
            _samples.Restart(reader.Time);
            Show(value);
        }
    }
    void Update(const PlayoutTime& time) override {
        auto blend = _place.Codec->Blend;
        std::optional<T> value = blend ? _samples.Interpolate(time, blend) : _samples.TakeNewest(time.Now);
        if (value) Show(*value);
    }
    void Restore() override {
        _samples.Restart();
        Show(_set);
    }
    void Subscribe(ISyncField& view) override {
        if (IsKnown()) _place.Tell(view, _shown);
    }
    bool HasSamples() const override { return !_samples.Empty(); }
    void Trim(int now) override { _samples.Trim(now); }
    void ClearCacheValues() override { _samples.Restart(); }

private:
    static bool IsSame(const T& a, const T& b) {
        if constexpr (std::is_floating_point_v<T>)
            if (a != a && b != b) return true;
        return a == b;
    }
    /// A slot has no default that its views were told.
    bool IsKnown() const { return _place.Slot < 0 || _wasShown; }
    /// Views take what they are told for news, after a reconnect too: a snapshot holds every value.
    void Show(const T& value) {
        if (IsKnown() && IsSame(value, _shown)) return;
        _shown = value;
        _wasShown = true;
        _place.TellAll(value);
    }

    FieldPlace<T> _place;
    Samples<T> _samples;
    T _shown{};
    bool _wasShown = false;
    T _set{};
};

template<class T>
class TriggerReader final : public ISyncValue<T>, public PresentationField {
public:
    explicit TriggerReader(FieldPlace<T> place) : _place(place) {}

    void Set(const T& value) override { Add({_place.Owner->MarkAsSet(), _next++, value}); }

    void Read(DatagramReader& reader) override {
        while (reader.Read(Frame::Check)) {
            int index = reader.Read(Frame::TriggerIndex);
            int time = reader.Time + reader.Read(Frame::OffsetTime);
            T value = _place.Codec->Read(reader);
            if (index < 0) throw std::out_of_range("an event has no number");
            if (auto number = _known.Accept(index)) Add({time, *number, std::move(value)});
        }
    }
    /// Events that are due together come in the order in which they were raised.
    void Update(const PlayoutTime& time) override {
        while (!_events.empty() && _events.front().Time <= time.Now) {
            T value = std::move(_events.front().Value);
            _events.erase(_events.begin());
            _place.TellAll(value);
        }
    }
    void Restore() override {}
    void Subscribe(ISyncField&) override {}
    bool HasSamples() const override { return !_events.empty(); }
    void Trim(int) override {}
    void ClearCacheValues() override {
        _events.clear();
        _known.Reset();
    }

private:
    struct Event {
        int Time;
        std::int64_t Number;
        T Value;
    };
    void Add(Event event) {
        auto place = _events.end();
        while (place != _events.begin() &&
               std::pair(event.Time, event.Number) < std::pair(place[-1].Time, place[-1].Number))
            --place;
        _events.insert(place, std::move(event));
        if (_events.size() > TriggerNumbers / 2) _events.erase(_events.begin()); // nobody has looked for long
    }

    FieldPlace<T> _place;
    std::vector<Event> _events; // by time, then number
    NumberFilter _known{TriggerNumbers};
    std::int64_t _next = 0;
};

template<class T, class Slot>
class MapReader final : public ISyncMapData<T>, public PresentationField {
public:
    MapReader(FieldPlace<T> place, int count) : _place(place) { SetCount(count); }

    int Count() const override { return static_cast<int>(_slots.size()); }
    /// Simulation and content say the same count; only a new one begins afresh.
    void SetCount(int count) override {
        if (count == Count()) return;
        _slots.clear();
        for (int slot = 0; slot < count; slot++)
            _slots.emplace_back(FieldPlace<T>{_place.Owner, _place.Codec, _place.Field, slot});
    }
    void SetValue(int index, const T& value) override { _slots.at(index).Set(value); }

    void Read(DatagramReader& reader) override {
        if (!reader.Read(Frame::Check)) return;
        // Nothing in a datagram says how many slots follow.
        if (_slots.empty())
            throw std::runtime_error(fmt::format("Entity id = {0}: nobody has counted the slots of a map",
                                                 _place.Owner->EntityId()));
        for (Slot& slot : _slots)
            slot.Read(reader);
    }
    void Update(const PlayoutTime& time) override {
        for (Slot& slot : _slots)
            slot.Update(time);
    }
    void Restore() override {
        for (Slot& slot : _slots)
            slot.Restore();
    }
    /// A view may know fewer slots than travel, so its count only stands in where there is none.
    void Subscribe(ISyncField& view) override {
        if (_slots.empty()) SetCount(static_cast<ISyncMapData<T>&>(view).Count());
        for (Slot& slot : _slots)
            slot.Subscribe(view);
    }
    bool HasSamples() const override {
        return std::any_of(_slots.begin(), _slots.end(), [](const Slot& slot) { return slot.HasSamples(); });
    }
    void Trim(int now) override {
        for (Slot& slot : _slots)
            slot.Trim(now);
    }
    void ClearCacheValues() override {
        for (Slot& slot : _slots)
            slot.ClearCacheValues();
    }

private:
    FieldPlace<T> _place;
    std::vector<Slot> _slots;
};

} // namespace Quarvel
