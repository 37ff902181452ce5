// How a value is put into words before it takes its place in a text. Content names one of the kinds, and the
// argument that it is for: {"Time": "Full"}, {"Index": 1, "Delimiter": {}}, {"MaxValueBorder": {"maxValue":
// 99}}.
#pragma once

#include <concepts>
#include <variant>

#include "engine/graphics/color.h"

namespace Quarvel {

struct LocaleArgument : std::variant<std::string, std::int64_t, double> {
    LocaleArgument(std::string text = {}) : variant(std::move(text)) {}
    LocaleArgument(std::string_view text) : variant(std::string(text)) {}
    LocaleArgument(const char* text) : variant(std::string(text)) {}
    LocaleArgument(double number) : variant(number) {}
    /// With the digits that it is written with: 0.1f doesn't become 0.10000000149.
    LocaleArgument(float number);
    template<std::integral Number>
    LocaleArgument(Number number) : variant(static_cast<std::int64_t>(number)) {}

    std::string ToString() const;
};

enum class TimeFormat { Seconds, MinutesAndSeconds, DaysAndHours, Full, HoursMinutesAndSeconds };
ENUM_NAMES(TimeFormat, Seconds, MinutesAndSeconds, DaysAndHours, Full, HoursMinutesAndSeconds);

struct NumberFormatters {
    /// 1 234 567
    struct DelimiterFormat {
        std::string delimiter = "\u00A0";
        int delimiterValue = 3;         ///< digits in a group
        std::string _additionalSpliter; ///< between several numbers in one text
        FIELDS(DelimiterFormat, delimiter, delimiterValue, _additionalSpliter);

        std::string Apply(const std::string& text) const;
    };
    /// 99+
    struct MaxValueBorderFormat {
        int maxValue = 0;
        std::string postfix = "+";
        FIELDS(MaxValueBorderFormat, maxValue, postfix);
    };
    struct RichTextFormat {
        std::optional<Engine::Color> color;
        bool bold = false;
        bool upperCase = false;
        std::optional<int> fontSize;
        FIELDS(RichTextFormat, color, bold, upperCase, fontSize);

        std::string Apply(std::string text) const;
    };
    /// Rounded up, and with decimals only below `minInt`.
    struct FloatFromFormat {
        int minInt = 0;
        int digitsAfterPoint = 1;
        FIELDS(FloatFromFormat, minInt, digitsAfterPoint);

        std::string Apply(double value) const;
    };

    int Index = 0;
    std::optional<DelimiterFormat> Delimiter;
    std::optional<TimeFormat> Time;
    std::optional<MaxValueBorderFormat> MaxValueBorder;
    std::optional<RichTextFormat> RichText;
    std::optional<FloatFromFormat> FloatFrom;
    FIELDS(NumberFormatters, Index, Delimiter, Time, MaxValueBorder, RichText, FloatFrom);

    /// A text that should be a number and isn't stays as it is, with a warning.
    std::string ApplyFormatter(const LocaleArgument& argument) const;
};

std::string FormatTime(std::int64_t seconds, TimeFormat format);

} // namespace Quarvel
