// Layouts place the active children of their rectangle, except those that are "loose".
#pragma once

#include "engine/ui/rect.h"

namespace Engine::Ui {

enum class Align { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };
ENUM_NAMES(Align, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight);

/// 0, 0.5 or 1: from the left, or from the top.
inline float AlignFactor(Align align, int axis) {
    return (axis == X ? static_cast<int>(align) % 3 : static_cast<int>(align) / 3) / 2.f;
}

/// Written as [all], [sides, top and bottom] or [left, top, right, bottom].
struct Padding {
    float Left = 0, Top = 0, Right = 0, Bottom = 0;

    float Before(int axis) const { return axis == X ? Left : Top; }
    float Along(int axis) const { return axis == X ? Left + Right : Top + Bottom; }
};

/// After changing a field from code, call OnFieldsWritten.
class Layout : public Control {
public:
    Ui::Padding Padding;
    Ui::Align Align = Align::TopLeft;

    bool IsLayout() const final { return true; }
    void OnFieldsWritten() final { GetRect().MarkContentChanged(); }

protected:
    std::vector<Rect*> Items() const;
    /// Where something of that extent begins, from the left or top edge.
    float StartOffset(int axis, float extent) const;
};

/// One child after the other. A child with a size of its own keeps it; the others get what their text or
/// layout measures. Those that "grow", or have nothing to measure, share what is left. Across, they are
/// stretched.
class Stack : public Layout {
public:
    float Gap = 0;
    bool Reverse = false;
    FIELDS(Stack, Gap, Padding, Align, Reverse);

    std::optional<float> Measure(int axis) override;
    void Arrange(int axis) override;

protected:
    explicit Stack(int axis) : _axis(axis) { Align = axis == X ? Align::Left : Align::Top; }

private:
    void ArrangeAlong();
    void ArrangeAcross();

    int _axis;
};

class Row final : public Stack {
public:
    Row() : Stack(X) {}
};

class Column final : public Stack {
public:
    Column() : Stack(Y) {}
};

enum class Corner { UpperLeft, UpperRight, LowerLeft, LowerRight };
ENUM_NAMES(Corner, UpperLeft, UpperRight, LowerLeft, LowerRight);

/// Cells of one size. With neither Columns nor Rows there are as many as fit.
class Grid final : public Layout {
public:
    glm::vec2 Cell{100};
    glm::vec2 Gap{0};
    int Columns = 0, Rows = 0;
    Corner StartCorner = Corner::UpperLeft;
    bool IsVertical = false;     ///< columns are filled first
    bool AlignsLastLine = false; ///< a last line that isn't full is aligned on its own
    FIELDS(Grid, Cell, Gap, Padding, Align, Columns, Rows, StartCorner, IsVertical, AlignsLastLine);

    /// The number of columns or of rows, whichever is fixed.
    int ConstraintCount() const { return Columns > 0 ? Columns : Rows; }

    std::optional<float> Measure(int axis) override;
    void Arrange(int axis) override;

private:
    /// How many columns and rows there is room for.
    glm::ivec2 Room(int count) const;
    float Extent(int axis, int cells) const {
        return cells * Cell[axis] + std::max(cells - 1, 0) * Gap[axis];
    }
};

} // namespace Engine::Ui

template<>
struct Engine::WrittenAs<Engine::Ui::Padding> {
    using Form = std::vector<float>;
    static Form Save(const Ui::Padding& padding) {
        return {padding.Left, padding.Top, padding.Right, padding.Bottom};
    }
    static void Load(const Form& form, Ui::Padding& padding);
};
