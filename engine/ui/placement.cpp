/*
 * Reads a line of words about a rectangle and turns it into anchors, pivot, position and size.
 * Apply cuts the line up with Words and gathers what concerns x and y in two AxisWords;
 * ApplyToAxis then works on the low and high edge of one axis, each a share of the parent plus a
 * distance, and writes them back. As this happens after the last word, sides, sizes and pivots may
 * come in any order.
 */
#include "engine/ui/placement.h"

#include <fmt/format.h>

#include "engine/core/parse_number.h"

namespace Engine::Ui {

namespace {

/// A share of the parent and a distance: "24", "50%", "50%-8".
struct Length {
    float Share = 0, Units = 0;
    // Tells "0%" from a plain number. Only the middle asks for it, and sums and products drop it.
    bool HasShare = false;

    Length operator+(Length other) const { return {Share + other.Share, Units + other.Units}; }
    Length operator*(float factor) const { return {Share * factor, Units * factor}; }
    Length operator-(Length other) const { return *this + other * -1; }
};

/// What a line says of one axis.
struct AxisWords {
    std::optional<Length> Low, High, Middle, Size;
    std::optional<float> Pivot;
    bool Fits = false;
};

class Words {
public:
    explicit Words(std::string_view line) : _rest(line) {}

    /// Empty at the end.
    std::string_view Next() {
        _rest.remove_prefix(std::min(_rest.find_first_not_of(' '), _rest.size()));
        std::string_view word = _rest.substr(0, _rest.find(' '));
        _rest.remove_prefix(word.size());
        return word;
    }
    Length NextLength() { return LengthOf(Next()); }
    float NextNumber() { return NextLength().Units; }
    void ReadSize(AxisWords& axis) {
        std::string_view word = Next();
        axis.Fits = word == "fit";
        // With "fit" the size is present but zero, so the axis still gets pinned as with any other
        // size.
        axis.Size = axis.Fits ? Length{} : LengthOf(word);
    }

private:
    static Length LengthOf(std::string_view word) {
        auto number = [&](std::string_view text) {
            text.remove_prefix(text.starts_with('+'));
            if (auto value = ParseNumber<float>(text)) return *value;
            throw std::runtime_error(fmt::format("\"{0}\" is no length", word));
        };
        // For "50%-8" the part before the sign gives a share of 0.5, and the part after it -8
        // units.
        std::size_t percent = word.find('%');
        if (percent == word.npos) return {0, number(word)};
        return {number(word.substr(0, percent)) / 100,
                word.ends_with('%') ? 0 : number(word.substr(percent + 1)), true};
    }

    std::string_view _rest;
};

void ApplyToAxis(const AxisWords& words, int axis, Placement& place) {
    Length low{place.AnchorMin[axis], place.OffsetMin()[axis]},
        high{place.AnchorMax[axis], place.OffsetMax()[axis]};
    const Length whole{1, 0}, size = words.Size.value_or(high - low);
    float& pivot = place.Pivot[axis];
    bool wasStretched = low.Share != high.Share;
    Length middle = words.Middle.value_or(Length{});
    // A middle without a percentage counts from the parent's centre: "x 50" is 50 units to the
    // right of it, "x 25%" a quarter of the way across.
    if (!middle.HasShare) middle.Share = 0.5f;
    auto pin = [&](Length at, float newPivot) {
        pivot = newPivot;
        low = at - size * pivot;
        high = low + size;
    };

    if (words.Low && words.High) {
        low = *words.Low;
        high = whole - *words.High;
        pivot = 0.5f;
        place.Sizing[axis] = Sizing::Free;
    } else if (wasStretched && !words.Size && (words.Low || words.High)) {
        // A stretched axis stays stretched: the named side moves, and the other keeps its anchor
        // and offset.
        words.Low ? low = *words.Low : high = whole - *words.High;
    } else if (words.Low) {
        pin(*words.Low, 0);
    } else if (words.High) {
        // For "right 24 w 200" high becomes {1, -24} and low {1, -224}. Both anchors are then 1,
        // the size is 200 and, with the pivot at 1, the position is -24.
        pin(whole - *words.High, 1);
    } else if (words.Middle || (words.Size && wasStretched)) {
        // A stretched axis has no fixed place to keep, so "w 200" alone centres it, from -100 to
        // 100 about the middle.
        pin(middle, 0.5f);
    } else if (words.Size) {
        pin(low + (high - low) * pivot, pivot);
    }
    if (words.Size)
        place.Sizing[axis] = words.Fits ? Sizing::Fit : size.Share != 0 ? Sizing::Free : Sizing::Fixed;

    // Both edges are settled by now, so another pivot doesn't move the rectangle; only Position is
    // measured to a different point.
    pivot = words.Pivot.value_or(pivot);
    place.AnchorMin[axis] = low.Share;
    place.AnchorMax[axis] = high.Share;
    place.SizeDelta[axis] = high.Units - low.Units;
    place.Position[axis] = low.Units + place.SizeDelta[axis] * pivot;
}

} // namespace

// The inverse of OffsetMin and OffsetMax. It uses the present pivot, so a change of pivot has to
// come before.
void Placement::SetOffsets(glm::vec2 min, glm::vec2 max) {
    SizeDelta = max - min;
    Position = min + SizeDelta * Pivot;
}

void Placement::Apply(std::string_view line) {
    if (line.empty()) return;
    AxisWords x, y;
    Words words(line);
    // clang-format off
    for (std::string_view word; !(word = words.Next()).empty();) {
        if (word == "left") x.Low = words.NextLength();
        else if (word == "right") x.High = words.NextLength();
        else if (word == "bottom") y.Low = words.NextLength();
        else if (word == "top") y.High = words.NextLength();
        else if (word == "x") x.Middle = words.NextLength();
        else if (word == "y") y.Middle = words.NextLength();
        else if (word == "center") x.Middle = y.Middle = Length{};
        else if (word == "fill") x.Low = x.High = y.Low = y.High = Length{};
        else if (word == "inset") x.Low = x.High = y.Low = y.High = words.NextLength();
        else if (word == "w") words.ReadSize(x);
        else if (word == "h") words.ReadSize(y);
        else if (word == "size") words.ReadSize(x), y.Size = x.Size, y.Fits = x.Fits;
        else if (word == "pivot") x.Pivot = words.NextNumber(), y.Pivot = words.NextNumber();
        else if (word == "min-w") MinSize.x = words.NextNumber();
        else if (word == "min-h") MinSize.y = words.NextNumber();
        else if (word == "max-w") MaxSize.x = words.NextNumber();
        else if (word == "max-h") MaxSize.y = words.NextNumber();
        else if (word == "grow") Grow = words.NextNumber();
        else if (word == "loose") IsLoose = true;
        else throw std::runtime_error(fmt::format("\"{0}\" says nothing about a rectangle", word));
    }
    // clang-format on
    ApplyToAxis(x, 0, *this);
    ApplyToAxis(y, 1, *this);
}

} // namespace Engine::Ui
