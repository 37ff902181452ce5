// A curve as authored: keys in the order of their times, and a smooth way between them.
#pragma once

#include <vector>

#include "engine/core/fields.h"

namespace Engine {

struct CurveKey {
    float Time = 0;
    float Value = 0;
    float InTangent = 0; ///< the slope on the side of the earlier key
    float OutTangent = 0;
    FIELDS(CurveKey, Time, Value, InTangent, OutTangent);
};

struct Curve {
    std::vector<CurveKey> Keys;
    FIELDS(Curve, Keys);

    /// The first and the last value hold outside the keys. Without keys it is 0.
    float Evaluate(float time) const;
};

/// Numbers at even steps from 0 to 1, with straight lines between them. Without any it is 1.
float EvaluateSteps(const std::vector<float>& steps, float time);

} // namespace Engine
