/*
 * Turns a value into the words that stand for it in a text. ApplyFormatter picks the one kind of
 * format that applies, reads the number out of the value where that kind needs one, and passes it
 * on to the kind's own function. Whatever can't be parsed goes through Unparsed, which logs a
 * warning and returns the text unchanged.
 */
#include "client/view_components/texts/number_formatters.h"

#include "engine/core/log.h"
#include "engine/core/parse_number.h"
#include "engine/math/numbers.h"
#include "engine/text/format.h"

namespace Quarvel {

using namespace Engine;

namespace {

constexpr std::int64_t MINUTE = 60, HOUR = 3600, DAY = 86400, YEAR = 365 * DAY;

template<class Number>
std::optional<Number> Parse(std::string_view text) {
    if (text.starts_with('+')) text.remove_prefix(1);
    return ParseNumber<Number>(text);
}

/// Towards zero.
std::string WholeText(const LocaleArgument& argument) {
    // 2.9 becomes "2" and -2.9 becomes "-2". The bound keeps the cast within the range of int64;
    // larger numbers and NaN fall through to ToString, as do strings and integers.
    auto* number = std::get_if<double>(&argument);
    return number && std::abs(*number) < 9e18 ? std::to_string(std::int64_t(*number)) : argument.ToString();
}

std::string Unparsed(const std::string& text, std::string_view wanted) {
    Log::Warning("Couldn't parse {0} to {1}", text, wanted);
    return text;
}

/// The largest unit that there is, and the next.
std::string FullTime(std::int64_t v) {
    if (v >= YEAR) return fmt::format("{0}y {1}d", v / YEAR, v % YEAR / DAY);
    if (v >= DAY) return fmt::format("{0}d {1}h", v / DAY, v % DAY / HOUR);
    if (v >= HOUR) return fmt::format("{0}h {1}m", v / HOUR, v % HOUR / MINUTE);
    // Anything under a minute, zero included, shows as "1m".
    return fmt::format("{0}m", std::abs(v) < MINUTE ? 1 : v % HOUR / MINUTE);
}

} // namespace

LocaleArgument::LocaleArgument(float number)
    : variant(Parse<double>(fmt::format("{}", number)).value_or(number)) {}

std::string LocaleArgument::ToString() const {
    return std::visit([](const auto& value) { return Text::ToText(value); },
                      static_cast<const variant&>(*this));
}

std::string FormatTime(std::int64_t v, TimeFormat format) {
    switch (format) {
    case TimeFormat::MinutesAndSeconds:
        // Minutes aren't wrapped into hours: 3725 gives 62 and 05.
        return Text::Format("{0:0}<color=white>:</color>{1:00}", {v / MINUTE, v % MINUTE});
    case TimeFormat::DaysAndHours:
        return Text::Format("{0:0}d {1:00}h", {v / DAY, v % DAY / HOUR});
    case TimeFormat::HoursMinutesAndSeconds:
        // 125 gives "2:05", while 3725 gives "1:02:05".
        if (v < HOUR) return Text::Format("{0:0}:{1:00}", {v % HOUR / MINUTE, v % MINUTE});
        return Text::Format("{0:0}:{1:00}:{2:00}", {v / HOUR, v % HOUR / MINUTE, v % MINUTE});
    case TimeFormat::Full:
        return FullTime(v);
    default:
        return std::to_string(v);
    }
}

std::string NumberFormatters::DelimiterFormat::Apply(const std::string& text) const {
    if (auto number = Parse<std::int64_t>(text)) {
        std::string digits = std::to_string(*number);
        int first = *number < 0;
        // Works from the right, so an insertion doesn't shift the places still to come: "1234567"
        // is cut at 4, then at 1. For a negative number the loop stops behind the sign, so no
        // delimiter follows the minus. A group size of zero would never move on, hence the test
        // for it.
        for (int at = int(digits.size()) - delimiterValue; delimiterValue > 0 && at > first;
             at -= delimiterValue)
            digits.insert(at, delimiter);
        return digits;
    }
    // With "/" as the splitter, "1000/2000" is cut at the first one and both halves are grouped
    // separately; the recursion on the rest finds further splitters. An empty splitter would match
    // at once and recurse without end, so it counts as none.
    size_t split = _additionalSpliter.empty() ? text.npos : text.find(_additionalSpliter);
    if (split == text.npos) return Unparsed(text, "long");
    std::string head = Apply(text.substr(0, split));
    return head + _additionalSpliter + Apply(text.substr(split + _additionalSpliter.size()));
}

std::string NumberFormatters::RichTextFormat::Apply(std::string text) const {
    // Tags are wrapped from the inside out: colour innermost, size outermost.
    if (color) text = fmt::format("<color={0}>{1}</color>", color->WithAlpha(1).ToHex(), text);
    if (bold) text = "<b>" + text + "</b>";
    if (upperCase) text = "<uppercase>" + text + "</uppercase>";
    if (fontSize) text = fmt::format("<size={0}>{1}</size>", *fontSize, text);
    return text;
}

std::string NumberFormatters::FloatFromFormat::Apply(double value) const {
    // With one digit, 1.21 becomes 12.1, is raised to 13 and ends as 1.3. The limit is compared
    // after rounding: with a minInt of 10, 9.95 becomes 10 and is shown without decimals.
    for (int i = 0; i < digitsAfterPoint; i++)
        value *= 10;
    value = std::ceil(value);
    for (int i = 0; i < digitsAfterPoint; i++)
        value /= 10;
    if (value >= minInt) return std::to_string(Math::ToInt(value));
    return Text::ToText(value, fmt::format("F{0}", digitsAfterPoint));
}

std::string NumberFormatters::ApplyFormatter(const LocaleArgument& argument) const {
    std::string text = argument.ToString();
    // The order of these tests decides when several kinds are set: only the first one applies, and
    // they aren't combined.
    if (Delimiter) return Delimiter->Apply(WholeText(argument));
    if (RichText) return RichText->Apply(text);
    if (FloatFrom) {
        auto number = Parse<double>(text);
        return number ? FloatFrom->Apply(*number) : Unparsed(text, "double");
    }
    if (!Time && !MaxValueBorder) return text;

    auto whole = Parse<std::int64_t>(WholeText(argument));
    if (!whole) return Unparsed(text, "long");
    if (Time) return FormatTime(*whole, *Time);
    // With a maxValue of 99, 99 stays "99" and 100 becomes "99+".
    if (*whole <= MaxValueBorder->maxValue) return std::to_string(*whole);
    return fmt::format("{0}{1}", MaxValueBorder->maxValue, MaxValueBorder->postfix);
}

} // namespace Quarvel
