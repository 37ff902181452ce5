/*
 * Checks the way from a text to its glyphs: filling placeholders, decoding UTF-8, parsing markup
 * into letters, and breaking a paragraph into lines with a face for each letter. The paragraph
 * tests shape text with real fonts, so they depend on the fonts of the system.
 */
#include <gmock/gmock.h>

#include "engine/text/format.h"
#include "engine/text/paragraph.h"
#include "engine/text/utf8.h"

using namespace Engine;
using namespace Engine::Text;
using testing::ElementsAre;

namespace {

TEST(Format, FillsPlaceholders) {
    const std::tuple<const char*, Argument, const char*> cases[] = {
        {"{0}", 0.1, "0.1"},
        {"{0}", 0.1f, "0.1"},
        {"{0}", -0.0, "0"},
        {"{0}", true, "True"},
        {"{{{0}}}", std::string("x"), "{x}"},
        {"{0:0}", 2.5, "3"},
        {"{0:0}", -0.4, "0"},
        {"{0:00}", std::int64_t{7}, "07"},
        {"{0:00}", std::int64_t{-7}, "-07"},
        {"{0:0.##}", 1.5, "1.5"},
        {"{0:0.0}s", 9.96, "10.0s"},
        {"{0:F1}", 0.25, "0.3"},
        {"{0:F0}", 12.0, "12"},
        {"{0:N0}", std::int64_t{1234567}, "1,234,567"},
        {"{0:D3}", std::int64_t{5}, "005"},
        {"{0:+#;-#;0}", std::int64_t{12}, "+12"},
        {"{0:+#;-#;0}", std::int64_t{-12}, "-12"},
        {"{0:+#;-#;0}", 0.2, "0"},
        {"{0,3}|{0,-3}|", std::int64_t{1}, "  1|1  |"},
    };
    for (const auto& [format, value, text] : cases)
        EXPECT_EQ(Format(format, {value}), text) << format;
}

TEST(Format, RefusesWhatIsBroken) {
    for (const char* format : {"{1}", "{0", "0}", "{}", "{x}", "{-1}", "{0,99999999}", "{0:Q}"})
        EXPECT_THROW(Format(format, {1.0}), FormatError) << format;
}

TEST(Utf8, CountsCharactersAndSurvivesNonsense) {
    EXPECT_EQ(Length("Пилот‒😀"), 7u);
    EXPECT_EQ(Encode(Decode("aé‒😀")), "aé‒😀");
    // Each broken sequence becomes one replacement character. The literal is split because the a
    // would otherwise be read as a further hex digit.
    EXPECT_EQ(Decode("\xC0\x80"
                     "a\xE2\x80"),
              U"\uFFFDa\uFFFD");
}

// Gives the text as it is shown, with recognized tags removed.
std::string Plain(std::string_view text) {
    std::u32string plain;
    for (const Letter& letter : Markup::Parse(text).Letters)
        plain += letter.Character;
    return Encode(plain);
}

TEST(Markup, TagsNestAndWhatIsNoTagIsShown) {
    // Closing the inner colour brings back red for c. The size is far too large and is cut to
    // LargestSize.
    auto letters = Markup::Parse("<color=red>a<b><color=#0000FF>b</color>c</color></b><size=9000>d").Letters;
    EXPECT_EQ(letters[0].Color, Color::Hex(0xFF0000));
    EXPECT_EQ(letters[1].Color, Color::Hex(0xFF));
    EXPECT_TRUE(letters[2].IsBold && letters[2].Color == Color::Hex(0xFF0000));
    EXPECT_TRUE(!letters[3].Color && !letters[3].IsBold && letters[3].Size == Markup::LargestSize);

    EXPECT_EQ(Plain("<uppercase>ёж a</uppercase>b"), "ЁЖ Ab");
    EXPECT_EQ(Plain("<b><key=W></b>" + KeyTag(KeyCode::PadRightShoulder) + KeyTag(KeyCode::None)), "WRB");
    // Unknown tags, bad values and unmatched ends are shown unchanged.
    for (const char* text :
         {"1 < 2 > 0", "<key=Any>", "<i>x</i>", "<color=nope>", "<size=-3>", "<size=nan>", "</b>", "<b"})
        EXPECT_EQ(Plain(text), text);
}

// The width is given as a text and measured in the same font, so the cases need no pixel sizes;
// the extra 1 leaves room for rounding. Lines are cut out by letter indices used as byte offsets,
// so the text must be ASCII without tags.
std::vector<std::string> LinesOf(const std::string& text, const std::string& widest) {
    Font font;
    font.Faces = {"Inter"};
    Paragraph measure(Markup::Parse(widest), font, {}), paragraph(Markup::Parse(text), font, {});
    measure.Break(1e6f);
    paragraph.Break(measure.Size().x + 1);
    std::vector<std::string> lines;
    for (const Paragraph::Line& line : paragraph.Lines())
        lines.push_back(text.substr(line.First, line.End - line.First));
    return lines;
}

// Spaces at a line's end don't count towards its width. A word that is too long is cut, 7 letters
// into 3 + 3 + 1, and a line takes at least one letter even if none fits. In the last case 8 stays
// with its unit.
TEST(Paragraph, BreaksAfterSpacesAndWithinWordsThatAreTooLong) {
    EXPECT_THAT(LinesOf("nn nn nn", "nn nn"), ElementsAre("nn nn ", "nn"));
    EXPECT_THAT(LinesOf("n nnnnnnn", "nnn"), ElementsAre("n ", "nnn", "nnn", "n"));
    EXPECT_THAT(LinesOf("a\n\nb", "aaa"), ElementsAre("a\n", "\n", "b"));
    EXPECT_THAT(LinesOf("ab", ""), ElementsAre("a", "b"));
    EXPECT_THAT(LinesOf("nn 8 s.", "nn 8 "), ElementsAre("nn ", "8 s."));
}

TEST(Paragraph, LettersThatTheFontLacksComeFromTheNextFace) {
    Font font;
    font.Faces = {"League Spartan:style=Black", "Inter:style=Black"};
    Paragraph paragraph(Markup::Parse("AЖ\u2012"), font, {});
    const auto& glyphs = paragraph.Glyphs();
    EXPECT_NE(glyphs[0].Face, glyphs[1].Face);
    // Index 0 is the glyph that fonts show for a missing character.
    for (const Paragraph::Glyph& glyph : glyphs)
        EXPECT_NE(glyph.Index, 0u);
}

TEST(Paragraph, LettersThatNoFaceOfTheFontHasComeFromAnotherFontOfTheSystem) {
    Font font;
    font.Faces = {"Inter"};
    constexpr const char* onlyAmongTheIcons = "\uF2DC";
    Paragraph paragraph(Markup::Parse(onlyAmongTheIcons), font, {});
    EXPECT_NE(paragraph.Glyphs()[0].Index, 0u);
}

} // namespace
