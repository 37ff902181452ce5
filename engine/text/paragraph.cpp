/*
 * Shapes the letters into glyphs once, in the constructor, and cuts these into lines in Break for
 * the width that is asked. Neighbours with the same face are shaped together, while icons stand
 * alone. A glyph remembers its letter, from which size and character are read later. Lines, size
 * and the glyphs' X have meaning only after Break.
 */
#include "engine/text/paragraph.h"

#include "engine/text/utf8.h"

namespace Engine::Text {

Paragraph::Paragraph(Markup markup, const Font& font, const Setting& setting)
    : _markup(std::move(markup)), _setting(setting), _capitalHeight(font.CapitalHeight()) {
    std::vector<Letter>& letters = _markup.Letters;
    if (setting.Capitals) {
        for (Letter& letter : letters)
            letter.Character = ToUpper(letter.Character);
    }
    auto faceOf = [&](std::size_t i) { return &font.FaceFor(letters[i].Character, letters[i].IsBold); };
    for (std::size_t first = 0, end; first < letters.size(); first = end) {
        end = first + 1;
        if (letters[first].Icon >= 0) {
            AddIcon(font.IconFace(), first);
            continue;
        }
        const Typeface* face = faceOf(first);
        while (end < letters.size() && letters[end].Icon < 0 && faceOf(end) == face)
            end++;
        ShapeRun(*face, first, end);
    }
}

void Paragraph::ShapeRun(const Typeface& face, std::size_t first, std::size_t end) {
    std::u32string run;
    // Control characters go to the shaper as spaces. The letter itself keeps its line feed, which
    // Break looks for.
    for (std::size_t i = first; i < end; i++)
        run += std::max(_markup.Letters[i].Character, U' ');
    // A stand-in is drawn so that its capitals are as high as the font's own.
    float match = _capitalHeight / face.CapitalHeight();
    for (const ShapedGlyph& glyph : face.Shape(run)) {
        auto letter = static_cast<std::uint32_t>(first + glyph.Character);
        float size = SizeOf(_markup.Letters[letter]) * match;
        _glyphs.push_back({&face, glyph.Index, letter, size, (glyph.Advance + _setting.Tracking) * size,
                           glyph.Offset * size});
    }
}

void Paragraph::AddIcon(const Typeface& face, std::size_t letter) {
    float textSize = SizeOf(_markup.Letters[letter]), size = textSize * 1.15f;
    std::uint32_t glyph = face.GlyphNamed(_markup.Names[_markup.Letters[letter].Icon]);
    // Puts the icon's middle at half the height of the capitals: with size 16, capitals of 0.7 and
    // a middle of 0.3 the offset is 5.6 - 18.4 * 0.3 = 0.08.
    glm::vec2 offset(0, textSize * _capitalHeight / 2 - size * face.Middle());
    _glyphs.push_back({&face, glyph, static_cast<std::uint32_t>(letter), size, size, offset});
}

void Paragraph::Break(float width) {
    width += 0.01f; // what was measured must fit again
    // When nothing was wrapped, any width that holds the widest line gives the same lines.
    if (!_lines.empty() && (width == _brokenAt || (!_isWrapped && width >= _size.x))) return;
    _brokenAt = width;
    _isWrapped = false;
    _lines.clear();
    _size = {};
    auto isAt = [&](std::size_t glyph, char32_t least, char32_t last) {
        return glyph < _glyphs.size() && CharacterAt(glyph) >= least && CharacterAt(glyph) <= last;
    };
    auto isUnit = [&](std::size_t i) {
        // Asked for the glyph after a space: "5 m" stays together, "5 km" may be parted. Below 2,
        // i - 2 wraps round to a huge index, which isAt turns down.
        return isAt(i - 2, '0', '9') && isAt(i, 'a', 'z') && !isAt(i + 1, 'a', 'z');
    };
    std::size_t first = 0, afterSpace = 0;
    float x = 0;
    for (std::size_t i = 0; i < _glyphs.size();) {
        char32_t character = CharacterAt(i);
        x += _glyphs[i].Advance;
        // Spaces may hang over the edge. A line's first glyph stays in any case, or the loop would
        // not advance.
        bool isTooWide = character != ' ' && i > first && x - _setting.Tracking * _glyphs[i].Size > width;
        if (character == '\n' || isTooWide) {
            // With advances of 10 and a width of 35, "ab cd" is too wide at c; the line ends after
            // the space, and c is measured again from 0.
            std::size_t end = character == '\n' ? i + 1 : afterSpace > first ? afterSpace : i;
            _isWrapped |= character != '\n';
            AddLine(first, end);
            i = first = end;
            x = 0;
        } else if (i++; character == ' ' && !isUnit(i)) {
            afterSpace = i;
        }
    }
    AddLine(first, _glyphs.size());
}

void Paragraph::AddLine(std::size_t first, std::size_t end) {
    Line line{.First = first, .End = end, .Top = _size.y};
    float x = 0, size = first == end ? _setting.Size : 0;
    for (std::size_t i = first; i < end; i++) {
        Glyph& glyph = _glyphs[i];
        glyph.X = x;
        x += glyph.Advance;
        if (CharacterAt(i) > ' ') line.Width = x - _setting.Tracking * glyph.Size;
        size = std::max(size, SizeOf(_markup.Letters[glyph.Letter]));
    }
    // With size 16, line height 1.35 and capitals of 0.7 the baseline is at 16.4 of 21.6, which
    // leaves 5.2 above and below the capitals.
    line.Baseline = line.Top + size * (_setting.LineHeight + _capitalHeight) / 2;
    line.Bottom = line.Top + size * _setting.LineHeight;
    _size = {std::max(_size.x, line.Width), line.Bottom};
    _lines.push_back(line);
}

} // namespace Engine::Text
