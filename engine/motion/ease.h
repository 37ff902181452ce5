// How a motion spends its time: each ease turns the share of the time into the share of the way.
#pragma once

#include "engine/math/curve.h"

namespace Engine {

// clang-format off
enum class Ease {
    Unset, ///< as OutQuad
    Linear,
    InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic,
    InQuart, OutQuart, InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo, InOutExpo,
    InCirc, OutCirc, InOutCirc, InElastic, OutElastic, InOutElastic, InBack, OutBack, InOutBack,
    InBounce, OutBounce, InOutBounce,
    Flash, InFlash, OutFlash, InOutFlash, ///< there, back and there again
    Zero,                                 ///< there at once
    Custom                                ///< along a curve
};
// clang-format on
ENUM_NAMES(Ease, Unset, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic,
           InOutCubic, InQuart, OutQuart, InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo,
           InOutExpo, InCirc, OutCirc, InOutCirc, InElastic, OutElastic, InOutElastic, InBack, OutBack,
           InOutBack, InBounce, OutBounce, InOutBounce, Flash, InFlash, OutFlash, InOutFlash, Zero, Custom);

/// `time` is clamped to 0..1. A custom ease stretches its curve so that the last key lies at 1.
float Evaluate(Ease ease, float time, const Curve& custom = {});

} // namespace Engine
