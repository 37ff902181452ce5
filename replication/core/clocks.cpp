#include "replication/core/clocks.h"

#include <numeric>

namespace Quarvel {

void Timings::Add(int timing) {
    if (_timings.size() == _capacity) _timings.erase(_timings.begin());
    _timings.push_back(timing);
}

void Timings::Modify(int delta) {
    for (int& timing : _timings)
        timing += delta;
}

int Timings::Percentile(float share) const {
    if (_timings.empty()) return 0;
    _sorted = _timings;
    int count = static_cast<int>(_sorted.size());
    auto place = _sorted.begin() + std::clamp(static_cast<int>(count * share), 0, count - 1);
    std::nth_element(_sorted.begin(), place, _sorted.end());
    return *place;
}

int Timings::Average() const {
    if (_timings.empty()) return 0;
    return static_cast<int>(std::accumulate(_timings.begin(), _timings.end(), 0.0) / _timings.size());
}

int Timings::Deviation() const {
    if (_timings.empty()) return 0;
    double average = Average(), squares = 0;
    for (int timing : _timings)
        squares += (average - timing) * (average - timing);
    return static_cast<int>(std::sqrt(squares / _timings.size()));
}

PresentationTimeManager::PresentationTimeManager(const SharedMatchSettings& settings,
                                                 const Engine::FrameClock& clock, bool serverWaits)
    : _settings(settings), _clock(clock), _serverWaits(serverWaits),
      _history(settings.UpdatesCountAccountedInDelay), _delay(settings.DelayTimingsCount - 1) {}

void PresentationTimeManager::SetStartTime(int startTime) {
    _isInited = true;
    _startTime = Now() - startTime / 1000.0;
    // As long as nothing came over the old line, what is shown stood still, and fell behind.
    if (_presentationOffset < -_settings.MaxRewindValueForSmoothRewind) _presentationOffset = 0;
    _maxServerTime = _lastMaxServerTime = INT_MIN;
    _history.Clear();
    _delay.Clear();
}

void PresentationTimeManager::SetServerTime(int serverTime) {
    _maxServerTime = std::max(_maxServerTime, serverTime);
    _delay.Add(serverTime - PresentationTime());
}

// As long as the worst margin of the last frames lies outside the band, what is shown drifts towards the
// desired margin, or jumps there when it is far off.
void PresentationTimeManager::Update() {
    if (_maxServerTime == INT_MIN) return;
    // The margins of a gap say nothing about the road behind it.
    if (_maxServerTime > _lastMaxServerTime + _settings.MaxRewindValueForSmoothRewind) _history.Clear();
    _lastMaxServerTime = _maxServerTime;
    _history.Add(_maxServerTime - PresentationTime());
    int worst = _history.Min();
    if (worst >= _settings.MinNextPacketTime && worst <= _settings.MaxNextPacketTime) return;
    int step = worst - _settings.DesiredNextPacketTime;
    if (std::abs(step) < _settings.MaxRewindValueForSmoothRewind)
        step = std::clamp(step, -_settings.SmoothRewindValue, _settings.SmoothRewindValue);
    _presentationOffset += step;
    _history.Modify(-step);
    _delay.Modify(-step);
}

void LocalTimeManager::Start() {
    _logic.Init();
    _startTime = _clock.Time;
}

} // namespace Quarvel
