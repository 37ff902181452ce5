/*
 * Fills numbered placeholders in a text and writes numbers by pictures such as #,0.00. Format
 * splits off each placeholder, Filled picks its argument and pads it, and ToText turns the value
 * into text. For a number with a specifier, its shortest decimal digits are rounded and laid out
 * as strings, so no binary rounding comes in after that. Malformed placeholders and unknown
 * letters throw FormatError.
 */
#include "engine/text/format.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>

#include <fmt/format.h>

#include "engine/core/parse_number.h"

namespace Engine::Text {

namespace {

// A longer count is cut to 99 digits; a wider field is refused.
constexpr int MostDigits = 99, WidestField = 1000;

/// A number as its decimal digits, which are rounded as people do: halves away from zero.
struct Digits {
    bool IsNegative;
    std::string Whole, Fraction;

    // -12.5 becomes IsNegative, 12 and 5. Without a point, all after the sign is Whole and
    // Fraction is empty.
    explicit Digits(std::string_view text) : IsNegative(text.starts_with('-')) {
        text.remove_prefix(IsNegative);
        std::size_t point = std::min(text.find('.'), text.size());
        Whole = text.substr(0, point);
        Fraction = text.substr(std::min(point + 1, text.size()));
    }

    bool IsZero() const { return (Whole + Fraction).find_first_not_of('0') == std::string::npos; }

    // Whole and fraction are rounded as one string, so a carry passes the point. 9.96 to one
    // decimal: 99 is kept, the 6 carries through both nines, and 00 gets a 1 in front and is split
    // into 10 and 0. The sign is kept, also when nothing but zeros is left.
    Digits Rounded(std::size_t decimals) const {
        bool carry = Fraction.size() > decimals && Fraction[decimals] >= '5';
        std::string all = Whole + Fraction;
        all.resize(Whole.size() + decimals, '0');
        for (auto digit = all.rbegin(); carry && digit != all.rend(); digit++) {
            carry = *digit == '9';
            *digit = carry ? '0' : *digit + 1;
        }
        if (carry) all.insert(0, "1");
        Digits rounded = *this;
        rounded.Whole = all.substr(0, all.size() - decimals);
        rounded.Fraction = all.substr(all.size() - decimals);
        return rounded;
    }
};

/// By a picture of 0 (a digit always), # (a digit if it matters), a point and commas, amid other text.
std::string Pictured(const Digits& number, std::string_view picture) {
    std::size_t first = picture.find_first_of("0#."), last = picture.find_last_of("0#");
    // No place for a digit: the section is plain text, such as a word for zero.
    if (last == picture.npos) return std::string(picture);
    std::string_view places = picture.substr(first, last + 1 - first);
    std::string_view whole = places.substr(0, places.find('.'));
    std::string_view fraction = places.substr(std::min(whole.size() + 1, places.size()));

    Digits digits = number.Rounded(fraction.size());
    // Without a 0 in the fraction rfind gives npos, and npos + 1 is 0: all trailing zeros may go.
    std::size_t leastWhole = std::ranges::count(whole, '0'), leastFraction = fraction.rfind('0') + 1;
    // A lone zero counts only if the picture asks for it: 0.5 is .5 by #.## and 0.5 by 0.##.
    if (digits.Whole == "0") digits.Whole.clear();
    if (digits.Whole.size() < leastWhole) digits.Whole.insert(0, leastWhole - digits.Whole.size(), '0');
    while (digits.Fraction.size() > leastFraction && digits.Fraction.ends_with('0'))
        digits.Fraction.pop_back();
    // Where the comma stands does not matter. From the right, 1234567 becomes 1234,567 and then
    // 1,234,567.
    if (whole.find(',') != whole.npos) {
        for (int place = static_cast<int>(digits.Whole.size()) - 3; place > 0; place -= 3)
            digits.Whole.insert(place, ",");
    }
    return fmt::format("{0}{1}{2}{3}{4}", picture.substr(0, first), digits.Whole,
                       digits.Fraction.empty() ? "" : ".", digits.Fraction, picture.substr(last + 1));
}

std::string BySections(const Digits& number, std::string_view picture) {
    std::string_view sections[3];
    for (std::string_view& section : sections) {
        section = picture.substr(0, picture.find(';'));
        picture.remove_prefix(std::min(section.size() + 1, picture.size()));
    }
    auto [positive, negative, zero] = sections;
    // A negative section writes the sign itself: -3.25 by 0.0;(0.0) is (3.3).
    bool hasOwnSign = number.IsNegative && !negative.empty();
    std::string_view section = hasOwnSign ? negative : positive;
    std::size_t point = section.find('.'), last = section.find_last_of("0#");
    // Judged after rounding: -0.004 by 0.00 is 0.00, without a minus.
    if (number.Rounded(point < last ? last - point : 0).IsZero())
        return Pictured(Digits("0"), zero.empty() ? positive : zero);
    return (number.IsNegative && !hasOwnSign ? "-" : "") + Pictured(number, section);
}

/// The picture that a letter with a count, such as F1, stands for.
std::string PictureOf(std::string_view specifier) {
    std::optional<int> count = ParseNumber<int>(specifier.substr(1));
    // Anything but a letter with an optional count is a picture already.
    if (!std::isalpha(static_cast<unsigned char>(specifier[0])) || (specifier.size() > 1 && !count))
        return std::string(specifier);
    auto zeros = [&](int usual) {
        return std::string(std::clamp(count.value_or(usual), 0, MostDigits), '0');
    };
    std::string decimals = count == 0 ? "" : "." + zeros(2);
    switch (std::toupper(specifier[0])) {
    case 'F':
        return "0" + decimals;
    case 'N':
        return "#,0" + decimals;
    case 'D':
        return count == 0 ? "0" : zeros(1);
    }
    throw FormatError(fmt::format("{0} is no format for a number", specifier));
}

template<class Number>
std::string NumberText(Number number, std::string_view specifier) {
    char buffer[400];
    char* end;
    if constexpr (std::is_floating_point_v<Number>) {
        if (std::isnan(number)) return "NaN";
        if (std::isinf(number)) return number < 0 ? "-Infinity" : "Infinity";
        // Without a precision this gives the fewest digits that read back as the same number, so
        // the double 1.005 is 1.01 by F2, though its binary value lies just below 1.005.
        end = std::to_chars(buffer, std::end(buffer), number, std::chars_format::fixed).ptr;
    } else {
        end = std::to_chars(buffer, std::end(buffer), number).ptr;
    }
    std::string_view shortest(buffer, end);
    // Negative zero would come out as -0.
    if (specifier.empty()) return number == 0 ? "0" : std::string(shortest);
    return BySections(Digits(shortest), PictureOf(specifier));
}

/// What stands between the braces: index[,width][:specifier].
std::string Filled(std::string_view hole, std::span<const Argument> arguments) {
    // 0,-8:F1 is argument 0 by F1, aligned left in a field of eight. Only the first colon divides,
    // so a specifier may hold commas and colons.
    std::string_view head = hole.substr(0, hole.find(':')), indexText = head.substr(0, head.find(','));
    std::optional<int> index = ParseNumber<int>(indexText);
    std::optional<int> width = head == indexText ? 0 : ParseNumber<int>(head.substr(indexText.size() + 1));
    if (!index || !width || *width < -WidestField || *width > WidestField)
        throw FormatError(fmt::format("{{{0}}} is no placeholder", hole));
    if (*index < 0 || *index >= std::ssize(arguments))
        throw FormatError(fmt::format("there is no argument for {{{0}}}", hole));
    std::string text = ToText(arguments[*index], hole.substr(std::min(head.size() + 1, hole.size())));
    return *width < 0 ? fmt::format("{0:<{1}}", text, -*width) : fmt::format("{0:>{1}}", text, *width);
}

} // namespace

std::string ToText(const Argument& value, std::string_view specifier) {
    auto text = [&]<class T>(const T& held) -> std::string {
        if constexpr (std::is_same_v<T, std::string>)
            return held;
        else if constexpr (std::is_same_v<T, bool>)
            return held ? "True" : "False";
        else
            return NumberText(held, specifier);
    };
    return std::visit(text, value);
}

std::string Format(std::string_view format, std::span<const Argument> arguments) {
    std::string text;
    for (std::size_t i = 0; i < format.size(); i++) {
        char c = format[i];
        if (c != '{' && c != '}') {
            text += c;
        } else if (i + 1 < format.size() && format[i + 1] == c) {
            // A doubled brace stands for one; i skips the second.
            text += format[i++];
        } else {
            // An opening brace runs to the next closing one; a closing brace that gets here has no
            // partner.
            std::size_t end = c == '{' ? format.find('}', i) : format.npos;
            if (end == format.npos) throw FormatError(fmt::format("a brace stands alone in \"{0}\"", format));
            text += Filled(format.substr(i + 1, end - i - 1), arguments);
            i = end;
        }
    }
    return text;
}

} // namespace Engine::Text
