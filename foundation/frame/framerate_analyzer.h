// Measures how smoothly the client runs during a stretch of play.
#pragma once

#include <deque>
#include <optional>

#include "foundation/frame/engine_calls_provider.h"
#include "foundation/frame/percentiles_calculator.h"

namespace Quarvel {

/// Frames per second: a reading every half second, and the average of the last second.
class FramerateCounter {
public:
    void Update(float deltaTime);

    float Fps = 0;
    bool FpsIsReady = false;
    float AvgFps = 0;
    bool AvgFpsIsReady = false;

private:
    static constexpr float UPDATE_INTERVAL = 0.5f;
    static constexpr int RECALC_ACCUM_THRESHOLD = 1000;

    void UpdateAverage(float deltaTime);

    float _accum = 0;
    int _frames = 0;
    float _timeleft = UPDATE_INTERVAL;
    std::deque<float> _deltaTimeHistory;
    float _deltaTimeAccum = 0;
    int _recalcAccumCounter = 0;
};

class IFramerateAnalyzer {
public:
    virtual ~IFramerateAnalyzer() = default;
    virtual void StartNew() = 0;
    virtual void Stop() = 0;
    /// -1 before the first measurement.
    virtual int GetFps(float percentile) = 0;
    virtual int GetAvgFps(float percentile) = 0;
};

/// The results can be read until the next start.
class FramerateAnalyzer : public IFramerateAnalyzer, public IUpdateListener {
public:
    explicit FramerateAnalyzer(IEngineCallsProvider& provider,
                               const Engine::FrameClock& clock = Engine::MainLoop().Clock)
        : _engineCallsProvider(provider), _clock(clock) {}

    void StartNew() override;
    void Stop() override { _updates.reset(); }
    int GetFps(float percentile) override;
    int GetAvgFps(float percentile) override;
    void Update() override;

private:
    struct Measurement {
        FramerateCounter FpsCounter;
        PercentilesCalculator FpsCalculator{0, 120, 1};
        PercentilesCalculator AvgFpsCalculator{0, 120, 1};
    };

    IEngineCallsProvider& _engineCallsProvider;
    const Engine::FrameClock& _clock;
    std::optional<Measurement> _measurement;
    Engine::Subscription _updates;
};

} // namespace Quarvel
