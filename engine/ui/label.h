// A text in a rectangle. It may have the tags of engine/text/markup.h.
#pragma once

#include "engine/text/paragraph.h"
#include "engine/ui/graphic.h"
#include "engine/ui/layout.h"

namespace Engine::Ui {

/// Lines that are wider than the rectangle wrap, if the label says so; otherwise the text gets smaller.
class Label final : public Graphic {
public:
    Label() { Hit = false; }

    const std::string& Text() const { return _text; }
    void SetText(std::string text);
    /// As it is read on the screen: without its tags, and before it is put into capitals.
    std::string PlainText() const;
    void SetFontSize(float size);
    /// Off for what players have written.
    void SetHasTags(bool hasTags);

    Ui::Align Align = Align::Center;
    float Outline = 0;
    std::optional<Engine::Color> OutlineColor;
    float Drop = 0; ///< a copy in the outline's colour stands so much lower
    /// What players have written is cut instead, unless this lets it get smaller first.
    float LeastSize = std::numeric_limits<float>::infinity();

    /// Only so many letters are drawn, each where it stands in the whole text.
    int VisibleLetters = std::numeric_limits<int>::max();
    int LetterCount() const { return static_cast<int>(Shaped().Text().Letters.size()); }

    /// The id of the link at that place on the screen.
    std::optional<std::string> LinkAt(glm::vec2 screenPoint) const;
    /// The letter's cell in local space; behind the last letter, one without width.
    Box LetterBox(int letter) const;

    void SetOutline(float width) { Outline = width; }
    void SetDrop(float drop) { Drop = drop; }
    ACTIONS_OF(Label, Graphic, SetText, SetFontSize, SetOutline, SetDrop);

    std::optional<float> Measure(int axis) override;
    void Draw(Painter& painter) override;
    void OnFieldsWritten() override { Reshape(); }

private:
    /// How the paragraph lies in the rectangle.
    struct Frame {
        Box Room;
        float Scale, Top, AlignX;
        /// Of a place that is `x` along the line and `down` from the paragraph's top.
        glm::vec2 At(const Engine::Text::Paragraph::Line& line, float x, float down) const {
            return {Room.Min.x + (Room.Size().x - line.Width * Scale) * AlignX + x * Scale,
                    Top - down * Scale};
        }
    };

    Engine::Text::Paragraph& Shaped() const;
    Frame Fit() const;
    void Reshape();

    std::string _text;
    Ref<Engine::Text::Font> _font;
    Engine::Text::Setting _setting;
    bool _wraps = false;
    bool _hasTags = true;
    mutable std::optional<Engine::Text::Paragraph> _paragraph;
    Subscription _layout; ///< of the keys that it names

    FIELDS(Label, FIELD_AS(_text, "Text"), FIELD_AS(_font, "Font"), FIELD_AS(_setting.Size, "Size"),
           FIELD_AS(_setting.Tracking, "Tracking"), FIELD_AS(_setting.LineHeight, "LineHeight"),
           FIELD_AS(_setting.Capitals, "Capitals"), FIELD_AS(_wraps, "Wraps"), FIELD_AS(_hasTags, "HasTags"),
           Color, Hit, Material, Align, Outline, OutlineColor, Drop, LeastSize);
};

} // namespace Engine::Ui
