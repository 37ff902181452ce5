/*
 * Feeds the real duration of each frame to a counter, which makes two rates of it, a short reading
 * and a running average. Once a rate is ready, its rounded value goes into a histogram of its own
 * in every frame, and the getters ask these histograms for percentiles. Stopping only drops the
 * registration, so the histograms stay.
 */
#include "foundation/frame/framerate_analyzer.h"

#include <numeric>

#include "engine/math/numbers.h"

namespace Quarvel {

void FramerateCounter::Update(float deltaTime) {
    // A frame that took no time has no rate.
    if (!(deltaTime > 0)) return;

    _timeleft -= deltaTime;
    _accum += 1 / deltaTime;
    _frames++;
    // The reading is the mean of the frames' own rates, not frames divided by time: frames of
    // 0.125 and 0.5 seconds have the rates 8 and 2 and read as 5.
    if (_timeleft <= 0) {
        Fps = _accum / static_cast<float>(_frames);
        FpsIsReady = true;
        _timeleft = UPDATE_INTERVAL;
        _accum = 0;
        _frames = 0;
    }
    UpdateAverage(deltaTime);
}

void FramerateCounter::UpdateAverage(float deltaTime) {
    // The running sum drifts: from time to time it is made anew.
    if (++_recalcAccumCounter > RECALC_ACCUM_THRESHOLD) {
        _deltaTimeAccum =
            static_cast<float>(std::accumulate(_deltaTimeHistory.begin(), _deltaTimeHistory.end(), 0.0));
        _recalcAccumCounter = 0;
    }
    _deltaTimeHistory.push_back(deltaTime);
    _deltaTimeAccum += deltaTime;
    // An old frame goes only if the rest still covers a second. With frames of 0.25 seconds, the
    // fifth makes 1.25, the first is dropped, and 4 frames in 1 second remain.
    while (_deltaTimeAccum - _deltaTimeHistory.front() >= 1) {
        _deltaTimeAccum -= _deltaTimeHistory.front();
        _deltaTimeHistory.pop_front();
    }
    if (_deltaTimeAccum >= 1) {
        AvgFps = static_cast<float>(_deltaTimeHistory.size()) / _deltaTimeAccum;
        AvgFpsIsReady = true;
    }
}

void FramerateAnalyzer::StartNew() {
    // The measurement has to exist before the registration, since Update uses it without a check.
    _measurement.emplace();
    _updates = _engineCallsProvider.Register(*this);
}

int FramerateAnalyzer::GetFps(float percentile) {
    return _measurement ? _measurement->FpsCalculator.GetPercentile(percentile) : -1;
}

int FramerateAnalyzer::GetAvgFps(float percentile) {
    return _measurement ? _measurement->AvgFpsCalculator.GetPercentile(percentile) : -1;
}

void FramerateAnalyzer::Update() {
    FramerateCounter& counter = _measurement->FpsCounter;
    counter.Update(static_cast<float>(_clock.RealDeltaTime));
    if (counter.FpsIsReady) _measurement->FpsCalculator.AddMeasure(Engine::Math::RoundToInt(counter.Fps));
    if (counter.AvgFpsIsReady)
        _measurement->AvgFpsCalculator.AddMeasure(Engine::Math::RoundToInt(counter.AvgFps));
}

} // namespace Quarvel
