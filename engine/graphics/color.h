// Colours as they are written and shown: four numbers from 0 to 1, without any gamma conversion.
//
// Content writes "#RRGGBB", "#RRGGBBAA", [r, g, b] or [r, g, b, a]. A number behind a text is its
// opacity: "#221A44 0.5".
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/core/fields.h"

namespace Engine {

struct Color {
    float R = 1, G = 1, B = 1, A = 1;

    constexpr Color() = default;
    constexpr Color(float r, float g, float b, float a = 1) : R(r), G(g), B(b), A(a) {}
    Color(const glm::vec4& value) : R(value.r), G(value.g), B(value.b), A(value.a) {}
    operator glm::vec4() const { return {R, G, B, A}; }
    bool operator==(const Color&) const = default;

    /// Hex(0xFF8800) is orange.
    static constexpr Color Hex(std::uint32_t rgb, float alpha = 1) {
        return {(rgb >> 16 & 255) / 255.f, (rgb >> 8 & 255) / 255.f, (rgb & 255) / 255.f, alpha};
    }
    /// "#RRGGBB" or "#RRGGBBAA"; nothing for any other text.
    static std::optional<Color> FromHex(std::string_view text);
    /// Any text that content may write for a colour.
    static std::optional<Color> Parse(std::string_view text);
    /// `t` is clamped to 0..1.
    static Color Lerp(const Color& from, const Color& to, float t);

    constexpr Color WithAlpha(float alpha) const { return {R, G, B, alpha}; }
    glm::vec3 Rgb() const { return {R, G, B}; }
    /// "#RRGGBB", with the opacity behind it unless that is full.
    std::string ToHex() const;
    /// Four bytes as they lie in a picture or a vertex: red first.
    std::uint32_t Packed() const;
    static Color Unpack(std::uint32_t bytes);

    constexpr Color operator*(const Color& tint) const {
        return {R * tint.R, G * tint.G, B * tint.B, A * tint.A};
    }

    static const Color White, Black, Clear;
};

inline constexpr Color Color::White{1, 1, 1, 1};
inline constexpr Color Color::Black{0, 0, 0, 1};
inline constexpr Color Color::Clear{0, 0, 0, 0};

template<>
struct WrittenAs<Color> {
    using Form = JsonText;
    static JsonText Save(const Color& color);
    static void Load(const JsonText& form, Color& color);
};

} // namespace Engine
