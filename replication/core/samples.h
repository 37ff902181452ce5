// What a client has received of one value and not shown yet, each with the match time at which it was true.
#pragma once

#include <algorithm>
#include <climits>
#include <optional>
#include <vector>

namespace Quarvel {

/// The moment that the client shows, in match time (ms).
struct PlayoutTime {
    int Now = 0;
    int Oldest = 0;    // older samples are not blended any more
    int ClearTime = 0; // the entity jumped here: nothing is blended across it
};

template<class T>
class Samples {
public:
    bool Empty() const { return _samples.empty(); }

    /// The first sample of a time stays. One that comes after a newer one was shown is late: its value is
    /// history.
    void Add(int time, const T& value) {
        auto place = Place(time);
        if (time < _dropped || (place != _samples.end() && place->Time == time)) return;
        _samples.insert(place, {time, value});
        if (_samples.size() > MaxCount) Drop(1);
    }
    /// The last sample of a time stays.
    void Replace(int time, const T& value) {
        auto place = Place(time);
        if (place != _samples.end() && place->Time == time)
            place->Value = value;
        else
            _samples.insert(place, {time, value});
    }
    /// Forgets everything; samples older than `time` are late from now on.
    void Restart(int time = INT_MIN) {
        _samples.clear();
        _dropped = time;
    }

    /// The newest value that is due. Older ones are never shown.
    std::optional<T> TakeNewest(int now) {
        int due = Place(now + 1) - _samples.begin();
        if (due == 0) return std::nullopt;
        return Drop(due);
    }

    /// The value between the samples around now; the newest one when the time has passed it. `blend` takes
    /// two values and how far the time is from the first to the second.
    template<class Blend>
    std::optional<T> Interpolate(const PlayoutTime& time, Blend blend) {
        if (time.ClearTime <= time.Now) {
            int before = Place(time.ClearTime) - _samples.begin();
            if (before > 0) {
                T last = Drop(before);
                if (Empty()) return last;
            }
        }
        if (Empty()) return std::nullopt;
        int old = Place(time.Oldest) - _samples.begin();
        if (old == static_cast<int>(_samples.size())) return Drop(old);
        if (old > 0) Drop(old);

        auto next = Place(time.Now);
        if (next == _samples.end()) return _samples.back().Value;
        if (next->Time == time.Now && next == _samples.begin()) return next->Value;
        if (next == _samples.begin()) return std::nullopt;
        auto previous = next - 1;
        if (previous->Time < time.ClearTime && time.ClearTime <= next->Time) return previous->Value;
        float t = static_cast<float>(time.Now - previous->Time) / (next->Time - previous->Time);
        return blend(previous->Value, next->Value, t);
    }

    /// Keeps what somebody who begins to look now can still see.
    void Trim(int now) {
        int due = Place(now + 1) - _samples.begin();
        if (due > 1) Drop(due - 1);
    }

private:
    struct Sample {
        int Time;
        T Value;
    };
    static constexpr std::size_t MaxCount = 256; // more than any playout delay leaves waiting

    /// The first sample that isn't older than this.
    auto Place(int time) {
        return std::lower_bound(_samples.begin(), _samples.end(), time,
                                [](const Sample& sample, int time) { return sample.Time < time; });
    }
    /// Drops the oldest and gives the newest of them.
    T Drop(int count) {
        auto last = _samples.begin() + (count - 1);
        _dropped = last->Time;
        T value = std::move(last->Value);
        _samples.erase(_samples.begin(), last + 1);
        return value;
    }

    std::vector<Sample> _samples; // by time
    int _dropped = INT_MIN;
};

} // namespace Quarvel
