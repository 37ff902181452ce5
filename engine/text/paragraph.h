// A text as glyphs, and these broken into lines. Shaping is the dear part and is done once; breaking is done
// for each width.
#pragma once

#include "engine/text/font.h"
#include "engine/text/markup.h"

namespace Engine::Text {

struct Setting {
    float Size = 16;
    float Tracking = 0;       ///< added between letters, in ems
    float LineHeight = 1.35f; ///< in ems; capitals stand in the middle of their line
    bool Capitals = false;
};

class Paragraph {
public:
    struct Glyph {
        const Typeface* Face;
        std::uint32_t Index;
        std::uint32_t Letter;
        float Size, Advance;
        glm::vec2 Offset;
        float X = 0; ///< from the start of its line
    };
    struct Line {
        std::size_t First = 0, End = 0;          ///< its glyphs
        float Width = 0;                         ///< without the spaces at its end
        float Top = 0, Baseline = 0, Bottom = 0; ///< downwards from the top of the first line
    };

    Paragraph() = default;
    Paragraph(Markup markup, const Font& font, const Setting& setting);

    /// Lines end at line feeds, and where they would be wider: after a space, or else within the word.
    void Break(float width);

    const Markup& Text() const { return _markup; }
    const std::vector<Glyph>& Glyphs() const { return _glyphs; }
    /// At least one, once it is broken.
    const std::vector<Line>& Lines() const { return _lines; }
    glm::vec2 Size() const { return _size; }

private:
    void ShapeRun(const Typeface& face, std::size_t first, std::size_t end);
    void AddIcon(const Typeface& face, std::size_t letter);
    void AddLine(std::size_t first, std::size_t end);
    float SizeOf(const Letter& letter) const { return letter.Size > 0 ? letter.Size : _setting.Size; }
    char32_t CharacterAt(std::size_t glyph) const { return _markup.Letters[_glyphs[glyph].Letter].Character; }

    Markup _markup;
    Setting _setting;
    float _capitalHeight = 0;
    std::vector<Glyph> _glyphs;
    std::vector<Line> _lines;
    glm::vec2 _size{0};
    float _brokenAt = 0;
    bool _isWrapped = false;
};

} // namespace Engine::Text
