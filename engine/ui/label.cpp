/*
 * Turns marked-up text into glyphs that fit a rectangle, and finds letters and links in it again.
 * The shaped paragraph is a cache: changes to the text or its setting drop it through Reshape, and
 * Shaped builds it when next asked. Measuring and fitting break this same paragraph at different
 * widths, so drawing and letter lookup call Fit before they read its lines.
 */
#include "engine/ui/label.h"

#include <cmath>

#include "engine/input/input.h"
#include "engine/text/utf8.h"
#include "engine/ui/look.h"

namespace Engine::Ui {

REGISTER_CONTENT(Label);

using Engine::Text::Markup;
using Engine::Text::Paragraph;

namespace {

const Engine::Text::Font& FontOr(const Ref<Engine::Text::Font>& font) {
    return font ? *font : MainLook().DefaultFont();
}

} // namespace

void Label::SetText(std::string text) {
    if (text == _text) return;
    _text = std::move(text);
    Reshape();
}

// Parses the text anew instead of reading the cached paragraph, which Fit may have cut short.
std::string Label::PlainText() const {
    std::u32string characters;
    for (const Engine::Text::Letter& letter : Markup::Parse(_text, _hasTags).Letters) {
        if (letter.Icon < 0) characters += letter.Character;
    }
    return Engine::Text::Encode(characters);
}

void Label::SetFontSize(float size) {
    if (std::exchange(_setting.Size, size) != size) Reshape();
}

void Label::SetHasTags(bool hasTags) {
    if (std::exchange(_hasTags, hasTags) != hasTags) Reshape();
}

void Label::Reshape() {
    _paragraph.reset();
    if (IsRunning()) GetRect().MarkContentChanged();
    if (!_layout && _text.find("<key=") != _text.npos)
        _layout = MainInput().LayoutChanged.Subscribe([this] { Reshape(); });
}

Paragraph& Label::Shaped() const {
    if (!_paragraph) _paragraph.emplace(Markup::Parse(_text, _hasTags), FontOr(_font), _setting);
    return *_paragraph;
}

std::optional<float> Label::Measure(int axis) {
    Paragraph& paragraph = Shaped();
    // Height depends on where lines wrap, so for a wrapping label the width of the rectangle has
    // to be settled before Y is measured.
    paragraph.Break(axis == Y && _wraps ? GetRect().Size().x : Placement::Unbounded);
    return std::ceil(paragraph.Size()[axis]);
}

Label::Frame Label::Fit() const {
    Paragraph& paragraph = Shaped();
    Box room = GetRect().LocalBox();
    float width = room.Size().x;
    paragraph.Break(_wraps && width > 0 ? width : Placement::Unbounded);
    if (!_hasTags && !_wraps && width > 0) {
        // The smallest allowed scale, turned into a width: at size 30, LeastSize 20 and width 100,
        // 150 may remain and is later scaled by 2/3. An infinite LeastSize leaves just the width.
        float longest = std::max(width, width * _setting.Size / LeastSize);
        for (Markup text = paragraph.Text(); paragraph.Size().x > longest && text.Letters.size() > 1;) {
            // The last letter goes and the one before it becomes the ellipsis: "Hello" turns into
            // "Hel…", then "He…".
            text.Letters.pop_back();
            text.Letters.back().Character = U'…';
            paragraph = Paragraph(text, FontOr(_font), _setting);
            paragraph.Break(Placement::Unbounded);
        }
    }
    float scale = width > 0 && paragraph.Size().x > width ? width / paragraph.Size().x : 1;
    float top = room.Max.y - (room.Size().y - paragraph.Size().y * scale) * AlignFactor(Align, Y);
    return {room, scale, top, AlignFactor(Align, X)};
}

Box Label::LetterBox(int letter) const {
    Frame frame = Fit();
    const Paragraph& paragraph = Shaped();
    const Paragraph::Line* line = nullptr;
    float left = 0, right = 0;
    for (const Paragraph::Line& next : paragraph.Lines()) {
        line = &next;
        left = right = 0;
        for (std::size_t i = next.First; i < next.End; i++) {
            const Paragraph::Glyph& glyph = paragraph.Glyphs()[i];
            // Both edges move behind the glyph first, so a search that runs past the end leaves a
            // box of no width there.
            left = right = glyph.X + glyph.Advance;
            if (static_cast<int>(glyph.Letter) >= letter)
                return {frame.At(next, glyph.X, next.Bottom), frame.At(next, right, next.Top)};
        }
    }
    return {frame.At(*line, left, line->Bottom), frame.At(*line, right, line->Top)};
}

std::optional<std::string> Label::LinkAt(glm::vec2 screenPoint) const {
    glm::vec2 point = GetRect().ScreenToLocal(screenPoint);
    const Markup& text = Shaped().Text();
    for (int i = 0; i < std::min(LetterCount(), VisibleLetters); i++) {
        if (int link = text.Letters[i].Link; link >= 0 && LetterBox(i).Contains(point))
            return text.Names[link];
    }
    return std::nullopt;
}

void Label::Draw(Painter& painter) {
    if (_text.empty()) return;
    Frame frame = Fit();
    const Paragraph& paragraph = Shaped();
    // The label's alpha goes into Here for the whole text, so letters without a colour of their
    // own take Color at alpha 1, or it would count twice.
    painter.Here.Alpha *= Color.A;
    std::vector<Painter::Glyph> glyphs;
    for (const Paragraph::Line& line : paragraph.Lines()) {
        // Half the drop upwards centres face and copy together: with a Drop of 4, the face stands
        // 2 higher and the copy 2 lower.
        const glm::vec2 start = painter.Snapped(frame.At(line, 0, line.Baseline) + glm::vec2(0, Drop / 2));
        for (std::size_t i = line.First; i < line.End; i++) {
            const Paragraph::Glyph& glyph = paragraph.Glyphs()[i];
            if (static_cast<int>(glyph.Letter) >= VisibleLetters) break;
            const Engine::Color color =
                paragraph.Text().Letters[glyph.Letter].Color.value_or(Color.WithAlpha(1));
            glyphs.push_back({glyph.Face, glyph.Index,
                              start + (glm::vec2(glyph.X, 0) + glyph.Offset) * frame.Scale,
                              glyph.Size * frame.Scale, color, color});
        }
    }
    const Engine::Color ink = OutlineColor.value_or(MainLook().Ink);
    painter.DrawGlyphs(glyphs, {.Outline = Outline, .Color = ink, .Drop = Drop, .Shadow = ink});
}

} // namespace Engine::Ui
