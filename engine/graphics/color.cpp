/*
 * Converts colours between text, packed bytes and four floats. Parse splits off an opacity and
 * leaves the rest to FromHex; Load sends JSON strings through Parse and reads arrays itself. Text
 * that can't be read gives an empty optional, which Load turns into an exception. Mind the byte
 * order: Hex takes red from the high end of its number, while Packed and Unpack keep it in the
 * lowest byte.
 */
#include "engine/graphics/color.h"

#include <charconv>

#include <fmt/format.h>

#include "engine/core/parse_number.h"
#include "engine/json/json.h"

namespace Engine {

std::optional<Color> Color::FromHex(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    std::uint32_t value = 0;
    // from_chars stops at the first character that isn't a hex digit, so the end must be reached
    // for the text to count.
    if (std::from_chars(text.data() + 1, text.data() + text.size(), value, 16).ptr !=
        text.data() + text.size())
        return {};
    // "#FF880080" splits into 0xFF8800 and an opacity of 128 / 255, about 0.5.
    return text.size() == 7 ? Hex(value) : Hex(value >> 8, (value & 255) / 255.f);
}

std::optional<Color> Color::Parse(std::string_view text) {
    float opacity = 1;
    if (auto space = text.find(' '); space != text.npos) {
        auto number = ParseNumber<float>(text.substr(space + 1));
        if (!number) return {};
        opacity = *number;
        text = text.substr(0, space);
    }
    std::optional<Color> color = FromHex(text);
    // Multiplied, not replaced: "#221A4480 0.5" ends with an opacity of about 0.25.
    if (color) color->A *= opacity;
    return color;
}

Color Color::Lerp(const Color& from, const Color& to, float t) {
    // A t that is not a number becomes 0 in fmax and gives `from`.
    return glm::mix(glm::vec4(from), glm::vec4(to), std::fmin(std::fmax(t, 0.f), 1.f));
}

std::string Color::ToHex() const {
    std::uint32_t bytes = Packed();
    std::string text = fmt::format("#{:02X}{:02X}{:02X}", bytes & 255, bytes >> 8 & 255, bytes >> 16 & 255);
    return bytes >> 24 == 255 ? text : text + fmt::format("{:02X}", bytes >> 24);
}

std::uint32_t Color::Packed() const {
    auto byte = [](float value) {
        // Adding 0.5 rounds to the nearest byte, so 0.5 becomes 128 and unpacked bytes pack to the
        // same value again. Negative numbers and NaN fail the comparison and become 0.
        return value > 0 ? static_cast<std::uint32_t>(std::min(value, 1.f) * 255 + 0.5f) : 0u;
    };
    return byte(R) | byte(G) << 8 | byte(B) << 16 | byte(A) << 24;
}

Color Color::Unpack(std::uint32_t bytes) {
    return {(bytes & 255) / 255.f, (bytes >> 8 & 255) / 255.f, (bytes >> 16 & 255) / 255.f,
            (bytes >> 24) / 255.f};
}

JsonText WrittenAs<Color>::Save(const Color& color) {
    return {Json::Write(glm::vec4(color))};
}

void WrittenAs<Color>::Load(const JsonText& form, Color& color) {
    if (form.Text.starts_with('[')) {
        auto parts = Json::Read<std::vector<float>>(form.Text);
        // Three numbers mean full opacity; any count other than three or four is refused.
        if (parts.size() == 3) parts.push_back(1);
        if (parts.size() != 4) throw Json::Error(form.Text + " is no colour");
        color = {parts[0], parts[1], parts[2], parts[3]};
    } else if (auto parsed = Color::Parse(Json::Read<std::string>(form.Text))) {
        color = *parsed;
    } else {
        throw Json::Error(form.Text + " is no colour");
    }
}

} // namespace Engine
