/*
 * Samples authored curves with cubic Hermite segments, and evenly spaced tables with straight
 * lines.
 */
#include "engine/math/curve.h"

#include <algorithm>
#include <cmath>

#include "engine/math/numbers.h"

namespace Engine {

float Curve::Evaluate(float time) const {
    if (Keys.empty()) return 0;
    // Finds the first key after `time`, so b.Time > a.Time below even where keys share a time, and
    // `length` isn't 0.
    auto next = std::upper_bound(Keys.begin(), Keys.end(), time,
                                 [](float at, const CurveKey& key) { return at < key.Time; });
    if (next == Keys.begin()) return Keys.front().Value;
    if (next == Keys.end()) return Keys.back().Value;
    const CurveKey& a = next[-1];
    const CurveKey& b = *next;
    float length = b.Time - a.Time;
    float t = (time - a.Time) / length;
    float rest = 1 - t;
    return rest * rest * ((1 + 2 * t) * a.Value + t * length * a.OutTangent) +
           t * t * ((3 - 2 * t) * b.Value - rest * length * b.InTangent);
}

float EvaluateSteps(const std::vector<float>& steps, float time) {
    if (steps.empty()) return 1;
    // Of 4 steps, 0.5 gives place 1.5, halfway between steps 1 and 2; at 1 the min below keeps the
    // index in range.
    float place = Math::Clamp01(time) * (steps.size() - 1);
    auto before = static_cast<std::size_t>(place);
    return std::lerp(steps[before], steps[std::min(before + 1, steps.size() - 1)], place - before);
}

} // namespace Engine
