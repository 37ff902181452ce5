// Colours along a way from 0 to 1. Colour and opacity have keys of their own.
//
// Content writes one colour, a list of colours at even steps (["#FFD23F", "#FF7A24", "#221A44 0"]), or the
// keys:
// {"ColorKeys": [{"Color": "#FFD23F", "Time": 0}],
//  "AlphaKeys": [{"Alpha": 1, "Time": 0.7}, {"Alpha": 0, "Time": 1}]}
#pragma once

#include "engine/graphics/color.h"

namespace Engine {

struct GradientColorKey {
    Engine::Color Color;
    float Time = 0;
    bool operator==(const GradientColorKey&) const = default;
    FIELDS(GradientColorKey, Color, Time);
};

struct GradientAlphaKey {
    float Alpha = 1;
    float Time = 0;
    bool operator==(const GradientAlphaKey&) const = default;
    FIELDS(GradientAlphaKey, Alpha, Time);
};

struct Gradient {
    /// Each in the order of their times.
    std::vector<GradientColorKey> ColorKeys;
    std::vector<GradientAlphaKey> AlphaKeys;
    bool operator==(const Gradient&) const = default;

    /// The colours, with their opacities, at even steps.
    static Gradient Through(const std::vector<Color>& colors);
    /// The first and the last key hold outside the keys. Without keys it is opaque white.
    Color Evaluate(float time) const;
};

template<>
struct WrittenAs<Gradient> {
    using Form = JsonText;
    static JsonText Save(const Gradient& gradient);
    static void Load(const JsonText& form, Gradient& gradient);
};

} // namespace Engine
