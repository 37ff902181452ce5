// The values of which each particle draws its own.
#pragma once

#include "engine/graphics/gradient.h"

namespace Engine {

/// Content writes a number, or [least, most].
struct FloatRange {
    float Min = 0, Max = 0;

    constexpr FloatRange(float value = 0) : Min(value), Max(value) {}
    constexpr FloatRange(float min, float max) : Min(min), Max(max) {}
    bool operator==(const FloatRange&) const = default;

    float At(float chance) const { return Min + (Max - Min) * chance; }
};

/// A colour, a gradient, or anything between two of either. Content writes one as it writes a gradient, and
/// two as {"Min": ..., "Max": ...}.
struct MinMaxGradient {
    Gradient Min, Max;

    MinMaxGradient() = default;
    MinMaxGradient(const Color& color) : MinMaxGradient(color, color) {}
    MinMaxGradient(const Color& min, const Color& max)
        : Min(Gradient::Through({min})), Max(Gradient::Through({max})) {}
    MinMaxGradient(const Gradient& gradient) : Min(gradient), Max(gradient) {}
    bool operator==(const MinMaxGradient&) const = default;

    Color Evaluate(float time, float chance = 0) const {
        return Color::Lerp(Min.Evaluate(time), Max.Evaluate(time), chance);
    }
    /// The same colours with this opacity throughout.
    MinMaxGradient WithAlpha(float alpha) const;
};

template<>
struct WrittenAs<FloatRange> {
    using Form = JsonText;
    static JsonText Save(const FloatRange& range);
    static void Load(const JsonText& form, FloatRange& range);
};

template<>
struct WrittenAs<MinMaxGradient> {
    using Form = JsonText;
    static JsonText Save(const MinMaxGradient& value);
    static void Load(const JsonText& form, MinMaxGradient& value);
};

} // namespace Engine
