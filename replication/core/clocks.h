// Match time on both sides, in whole milliseconds since the match began.
#pragma once

#include <climits>
#include <vector>

#include "engine/time/frame_clock.h"
#include "foundation/settings/match_settings.h"

namespace Quarvel {

/// Rounds what a float step like 0.02f lacks.
inline int ToMilliseconds(double seconds) {
    return static_cast<int>(seconds * 1000 + 0.001);
}

/// The server's clock: the sum of the simulation's steps.
class LogicTimeManager {
public:
    int CurrentTime() const { return static_cast<int>(_microseconds / 1000); }
    void UpdateCurrentTime(float deltaTime) { _microseconds += std::llround(deltaTime * 1e6); }
    void Init() { _microseconds = 0; }

private:
    std::int64_t _microseconds = 0;
};

/// The last samples in their order of arrival.
class Timings {
public:
    explicit Timings(int capacity) : _capacity(std::max(capacity, 1)) {}

    void Add(int timing);
    void Modify(int delta);
    void Clear() { _timings.clear(); }
    int Min() const { return *std::min_element(_timings.begin(), _timings.end()); }
    // Each is 0 when there are none.
    /// The sample that this share of them lies below.
    int Percentile(float share) const;
    /// The upper one of two in the middle.
    int Median() const { return Percentile(0.5f); }
    int Average() const;
    int Deviation() const;

private:
    std::size_t _capacity;
    std::vector<int> _timings;
    mutable std::vector<int> _sorted; // room for Percentile, which is asked every frame
};

/// The client's clock. It estimates the server's time, and shows the match so far behind it that the samples
/// to show have arrived. That delay follows the network.
class PresentationTimeManager {
public:
    /// A server in this process waits for a frame that takes long, any other doesn't.
    PresentationTimeManager(const SharedMatchSettings& settings, const Engine::FrameClock& clock,
                            bool serverWaits = false);

    bool IsInited() const { return _isInited; }
    /// The server's time now, as far as the client can know it.
    int CurrentTime() const { return ToMilliseconds(Now() - _startTime); }
    /// The match time to show now.
    int PresentationTime() const { return CurrentTime() + _presentationOffset; }
    int OffsetTime() const { return _presentationOffset; }
    int MedianDelay() const { return _delay.Median(); }

    void SetStartTime(int startTime);
    /// For each datagram that arrives.
    void SetServerTime(int serverTime);
    /// Once a frame, after its datagrams.
    void Update();
    void Stop() { _isInited = false; }

private:
    double Now() const { return _serverWaits ? _clock.Time : _clock.RealTime; }

    const SharedMatchSettings& _settings;
    const Engine::FrameClock& _clock;
    const bool _serverWaits;
    bool _isInited = false;
    double _startTime = 0;       // when match time was 0
    int _presentationOffset = 0; // survives a reconnection
    int _maxServerTime = INT_MIN;
    int _lastMaxServerTime = INT_MIN; // at the last update
    Timings _history;                 // how far the newest sample lay ahead of what was shown, frame by frame
    Timings _delay;                   // the same for each datagram
};

/// Both clocks of a match within this process. The views follow at a fixed distance.
class LocalTimeManager {
public:
    explicit LocalTimeManager(const Engine::FrameClock& clock) : _clock(clock) {}

    int CurrentTime() const { return _logic.CurrentTime(); }
    int PresentationTime() const { return ToMilliseconds(_clock.Time - _startTime) - _offsetTime; }
    int OffsetTime() const { return _offsetTime; }
    double StartTime() const { return _startTime; } // by the frame clock

    void Init(float fixedTime) { _offsetTime = ToMilliseconds(fixedTime * 2.5); }
    void UpdateCurrentTime(float deltaTime) { _logic.UpdateCurrentTime(deltaTime); }
    /// Match time begins again.
    void Start();

private:
    const Engine::FrameClock& _clock;
    LogicTimeManager _logic;
    double _startTime = 0;
    int _offsetTime = 0;
};

} // namespace Quarvel
