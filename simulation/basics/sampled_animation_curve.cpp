/*
 * Turns an authored curve into evenly spaced samples and reads values between them by linear
 * interpolation.
 */
#include "simulation/basics/sampled_animation_curve.h"

namespace Quarvel::Gameplay::Core::Logic {

// A single sample with equal times makes the position NaN in Evaluate, which then returns that
// sample for any time.
const SampledAnimationCurve SampledAnimationCurve::One({1}, 0);
const SampledAnimationCurve SampledAnimationCurve::Zero({0}, 0);

SampledAnimationCurve::SampledAnimationCurve(const Engine::Curve& curve, float multiplier) {
    if (curve.Keys.size() < 2) {
        *this = SampledAnimationCurve({1, 1}, 1);
        return;
    }
    _minTime = curve.Keys.front().Time;
    _maxTime = curve.Keys.back().Time;
    for (int i = 0; i < Capacity; i++) {
        // Capacity samples have Capacity - 1 gaps, so the last one falls on the last key.
        float time = _minTime + (_maxTime - _minTime) / (Capacity - 1) * static_cast<float>(i);
        _sampledFloat.Add(curve.Evaluate(time) * multiplier);
    }
}

float SampledAnimationCurve::Evaluate(float time) const {
    if (_sampledFloat.empty()) {
        Engine::Log::Error("Length should be more than zero!");
        return 0;
    }
    std::size_t last = _sampledFloat.size() - 1;
    // On a curve from 0 to 2 with 127 samples, time 0.5 gives 31.5, halfway between samples 31 and
    // 32.
    float at = (time - _minTime) / (_maxTime - _minTime) * static_cast<float>(last);
    // A curve without length divides by 0: it has its first value everywhere.
    if (!(at > 0) || std::isinf(at)) return _sampledFloat[0];
    // Returning here keeps i + 1 below within the list.
    if (at >= static_cast<float>(last)) return _sampledFloat[last];
    auto i = static_cast<std::size_t>(at);
    return _sampledFloat[i] + (at - std::floor(at)) * (_sampledFloat[i + 1] - _sampledFloat[i]);
}

} // namespace Quarvel::Gameplay::Core::Logic
