/*
 * Checks how values become words, first through number formatters read from JSON, then through a
 * LocaleComponent that puts them into the placeholders of a key's text. The text found for a key
 * comes in square brackets here, which tells it from a bare value or a label left as written. A
 * value may come late or be one too few, and then the placeholders stay visible.
 */
#include "client/view_components/texts/locale_component.h"
#include "engine/json/json.h"
#include "tests/client/elements_fixture.h"
#include "tests/log_lines.h"

namespace Quarvel {
namespace {

using Locales = Tests::ElementsFixture;

TEST(Formatters, PutValuesIntoWords) {
    auto check = [](const char* formatter, std::vector<std::pair<LocaleArgument, const char*>> cases) {
        for (const auto& [value, text] : cases)
            EXPECT_EQ(Engine::Json::Read<NumberFormatters>(formatter).ApplyFormatter(value), text)
                << formatter;
    };
    LogLines lines;
    // The fraction is cut off, not rounded, and both halves of "12000/50000" are grouped
    // separately. What isn't a number passes unchanged but logs a line.
    check(R"({"Delimiter": {"delimiter": " ", "_additionalSpliter": "/"}})",
          {{1234567, "1 234 567"},
           {-100, "-100"},
           {-1000.9, "-1 000"},
           {"12000/50000", "12 000/50 000"},
           {"a", "a"}});
    check(R"({"Delimiter": {"delimiterValue": 0}})", {{1234, "1234"}});
    // At most the two largest units are shown: 90000 is 86400 + 3600, so "1d 1h". Less than a
    // minute still counts as "1m".
    check(R"({"Time": "Full"})", {{0, "1m"},
                                  {61, "1m"},
                                  {3720, "1h 2m"},
                                  {7200.5, "2h 0m"},
                                  {"90000", "1d 1h"},
                                  {366 * 86400, "1y 1d"},
                                  {"soon", "soon"}});
    check(R"({"Time": "HoursMinutesAndSeconds"})", {{3599, "59:59"}, {3600, "1:00:00"}});
    // Minutes don't turn into hours: 3725 is 62 * 60 + 5.
    check(R"({"Time": "MinutesAndSeconds"})", {{3725, "62<color=white>:</color>05"}});
    check(R"({"Time": "DaysAndHours"})", {{90000, "1d 01h"}});
    check(R"({"MaxValueBorder": {"maxValue": 99}})", {{99, "99"}, {150, "99+"}});
    // Tenths are rounded up, so 3.21 gives "3.3", and from 10 on there are no decimals, which 9.96
    // reaches by rounding. As a float 0.1 is slightly more than a tenth, yet it must not become
    // "0.2".
    check(R"({"FloatFrom": {"minInt": 10}})",
          {{3.21, "3.3"}, {9.96, "10"}, {12.34, "12"}, {0.1f, "0.1"}, {2, "2.0"}});
    // The last two digits of the colour, its alpha, are left out of the tag.
    check(R"({"RichText": {"color": "#349EFF80", "bold": true, "upperCase": true, "fontSize": 30}})",
          {{2.5, "<size=30><uppercase><b><color=#349EFF>2.5</color></b></uppercase></size>"}});
    // The list must match exactly, so the numeric cases, among them the one with a slash, may log
    // nothing.
    EXPECT_THAT(lines.Texts, testing::ElementsAre("Couldn't parse a to long", "Couldn't parse soon to long"));
}

TEST_F(Locales, ValuesFillThePlaceholdersEachThroughItsLastFormatter) {
    // Formatters without an Index belong to placeholder 0, and the later one wins: 5 becomes
    // "<b>5</b>" although the border of 3 comes first. The third formatter serves placeholder 1.
    auto& locale =
        Make<LocaleComponent>(R"({"Label": "", "Locale": {"_localeKey": "{0} in {1}", "_argFormatters": [
        {"MaxValueBorder": {"maxValue": 3}}, {"RichText": {"bold": true}}, {"Index": 1, "Time": "Full"}]}})");
    EXPECT_EQ(locale.Value(), "[{0} in {1}]");
    locale.SetValues(5, 3720);
    EXPECT_EQ(locale.Value(), "[<b>5</b> in 1h 2m]");

    Player.ExpectError("Canvas");
    // One value is too few for two placeholders, so the error is logged and the text shows no
    // half-filled sentence.
    EXPECT_EQ(locale.SetValue(7).Value(), "[{0} in {1}]");
    locale.SetLocaleKey("only {0}");
    EXPECT_EQ(locale.SetValue(7).Value(), "[only <b>7</b>]");
}

TEST_F(Locales, WithoutAKeyItShowsBareValuesAndTakesNoKey) {
    auto& locale = Make<LocaleComponent>(R"({"Label": "as written", "Locale": ""})");
    locale.SetLocaleKey("other");
    EXPECT_EQ(locale.Value(), "as written");
    // Braces inside a value are plain text and aren't taken for a placeholder.
    EXPECT_EQ(locale.SetValue("{name}").Value(), "{name}");

    Player.ExpectError("there is no text with the key no_such_key");
    Make(R"({"Label": "", "Locale": "no_such_key"})");
}

TEST_F(Locales, ALinkedTextWaitsForAllItsValues) {
    auto& locale =
        Make<LocaleComponent>(R"({"Label": "", "Locale": {"_localeKey": "{0} x{1}", "IsCustomLink": true,
                                             "_countParam": 2, "_initializeValues": {"0": 1}}})");
    // The 3 is kept for {1}, but nothing is filled in until the content value for {0} has come
    // too.
    EXPECT_EQ(locale.SetValue(3).Value(), "[{0} x{1}]");
    locale.SetContentValue("Coins", 0);
    EXPECT_EQ(locale.Value(), "[Coins x3]");
    EXPECT_EQ(locale.SetValue(4).Value(), "[Coins x4]");
    locale.Dispose();
    // A disposed component ignores new values and keeps its last text.
    EXPECT_EQ(locale.SetValue(5).Value(), "[Coins x4]");
}

} // namespace
} // namespace Quarvel
