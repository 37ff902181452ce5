// An authored curve as equally spaced samples, so that it can lie in a component.
#pragma once

#include "engine/core/fixed_list.h"
#include "engine/math/curve.h"

namespace Quarvel::Gameplay::Core::Logic {

class SampledAnimationCurve {
public:
    SampledAnimationCurve() = default;
    /// A curve of fewer than two keys means a constant 1, whatever the multiplier.
    explicit SampledAnimationCurve(const Engine::Curve& curve, float multiplier = 1);
    static const SampledAnimationCurve One;
    static const SampledAnimationCurve Zero;

    /// The first and the last sample hold outside the curve.
    float Evaluate(float time) const;

private:
    SampledAnimationCurve(std::initializer_list<float> samples, float maxTime)
        : _sampledFloat(samples), _maxTime(maxTime) {}

    static constexpr int Capacity = 127;
    Engine::FixedList<float, Capacity> _sampledFloat;
    float _minTime = 0;
    float _maxTime = 0;
};

} // namespace Quarvel::Gameplay::Core::Logic
