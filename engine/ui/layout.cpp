/*
 * Measures and places children in rows, columns and grids, one axis at a time. Measure works out
 * what the children need, and Arrange gives each its inset and size through Drive. Loose children
 * are left out of both. A grid needs its X pass before its Y pass: the first only sets widths, and
 * the second finds the places on both axes.
 */
#include "engine/ui/layout.h"

void Engine::WrittenAs<Engine::Ui::Padding>::Load(const Form& form, Ui::Padding& padding) {
    std::size_t count = form.size();
    if (count != 1 && count != 2 && count != 4) throw std::runtime_error("a padding has 1, 2 or 4 numbers");
    // The remainder repeats a short form: [8, 4] gives left 8, top 4, right 8, bottom 4, and [5]
    // gives 5 all round. The check above keeps the count from being 0 or 3.
    padding = {form[0], form[1 % count], form[2 % count], form[3 % count]};
}

namespace Engine::Ui {

REGISTER_CONTENT(Row);
REGISTER_CONTENT(Column);
REGISTER_CONTENT(Grid);

namespace {

/// The size that a child has by itself, if any.
std::optional<float> OwnSize(const Rect& item, int axis) {
    return item.Values().Sizing[axis] == Sizing::Fixed ? item.Size()[axis] : item.Measure(axis);
}

int LinesFor(int count, int perLine) {
    // Rounds up without fractions: 7 in lines of 3 give 6 / 3 + 1 = 3.
    return count == 0 ? 0 : (count - 1) / perLine + 1;
}

} // namespace

std::vector<Rect*> Layout::Items() const {
    std::vector<Rect*> items = GetRect().Children();
    std::erase_if(items, [](const Rect* item) { return item->Values().IsLoose; });
    return items;
}

float Layout::StartOffset(int axis, float extent) const {
    // Spare turns negative when the content is too large; centred content then sticks out equally
    // on both sides.
    float spare = GetRect().Size()[axis] - extent - Padding.Along(axis);
    return Padding.Before(axis) + spare * AlignFactor(Align, axis);
}

// ---- rows and columns

std::optional<float> Stack::Measure(int axis) {
    float extent = 0;
    int count = 0;
    for (const Rect* item : GetRect().Children()) {
        if (item->Values().IsLoose) continue;
        float size = OwnSize(*item, axis).value_or(item->Values().MinSize[axis]);
        extent = axis == _axis ? extent + size + (count++ > 0 ? Gap : 0) : std::max(extent, size);
    }
    return extent + Padding.Along(axis);
}

void Stack::Arrange(int axis) {
    axis == _axis ? ArrangeAlong() : ArrangeAcross();
}

void Stack::ArrangeAlong() {
    struct Slot {
        Rect* Item;
        float Size, Grow, Give;
    };
    std::vector<Slot> slots;
    slots.reserve(GetRect().Children().size());
    // Starting at -Gap cancels the gap after the last child: three of 100 with a gap of 10 come to
    // 320.
    float extent = -Gap, grow = 0, give = 0;
    for (Rect* item : GetRect().Children()) {
        const Placement& place = item->Values();
        if (place.IsLoose) continue;
        std::optional<float> own = place.Grow > 0 ? std::nullopt : OwnSize(*item, _axis);
        float least = place.MinSize[_axis], size = own.value_or(least);
        // A row that is too narrow squeezes its texts.
        bool gives = _axis == X && place.Sizing[X] != Sizing::Fixed;
        // A child that neither grows nor measures gets a share of 1, as if its Grow were 1.
        slots.push_back({item, size, place.Grow > 0 ? place.Grow : own ? 0 : 1, gives ? size - least : 0});
        extent += size + Gap;
        grow += slots.back().Grow;
        give += slots.back().Give;
    }
    float spare = GetRect().Size()[_axis] - Padding.Along(_axis) - extent;
    float perGrow = spare > 0 && grow > 0 ? spare / grow : 0;
    // The limit of -1 stops at the minimum sizes. With 30 too little and children that can give 40
    // and 20, each gives half: 20 and 10.
    float perGive = spare < -0.01f && give > 0 ? std::max(spare / give, -1.f) : 0;

    if (Reverse) std::ranges::reverse(slots);
    float inset = StartOffset(_axis, extent + grow * perGrow + give * perGive);
    for (const Slot& slot : slots) {
        float size = slot.Size + slot.Grow * perGrow + slot.Give * perGive;
        slot.Item->Drive(_axis, inset, size);
        inset += size + Gap;
    }
}

void Stack::ArrangeAcross() {
    int axis = 1 - _axis;
    float room = GetRect().Size()[axis] - Padding.Along(axis);
    for (Rect* item : GetRect().Children()) {
        const Placement& place = item->Values();
        if (place.IsLoose) continue;
        float size = std::min(room, place.MaxSize[axis]);
        if (place.Sizing[axis] != Sizing::Free) size = OwnSize(*item, axis).value_or(0);
        if (place.Sizing[axis] == Sizing::Fit && axis == X) size = std::min(size, room);
        item->Drive(axis, StartOffset(axis, size), size);
    }
}

// ---- grids

glm::ivec2 Grid::Room(int count) const {
    if (Columns > 0) return {Columns, std::max(LinesFor(count, Columns), 1)};
    if (Rows > 0) return {std::max(LinesFor(count, Rows), 1), Rows};
    glm::ivec2 room(std::numeric_limits<int>::max());
    for (int axis : {X, Y}) {
        float step = Cell[axis] + Gap[axis], length = GetRect().Size()[axis] - Padding.Along(axis);
        // A line of n cells takes n steps less one gap, so the gap is added first: 320 with cells
        // of 100 and gaps of 10 holds 330 / 110 = 3. The lower limit of 1 keeps Arrange from
        // dividing by zero.
        if (step > 0)
            room[axis] = static_cast<int>(std::clamp((length + Gap[axis] + 0.001f) / step, 1.f, 1e9f));
    }
    return room;
}

std::optional<float> Grid::Measure(int axis) {
    int count = static_cast<int>(Items().size()), along = IsVertical ? Y : X;
    glm::ivec2 cells = Room(count);
    if (ConstraintCount() == 0) cells[1 - along] = LinesFor(count, cells[along]);
    return Extent(axis, std::min(cells[axis], count)) + Padding.Along(axis);
}

void Grid::Arrange(int axis) {
    std::vector<Rect*> items = Items();
    int count = static_cast<int>(items.size()), along = IsVertical ? Y : X;
    if (axis == X || count == 0) {
        for (Rect* item : items)
            item->Drive(X, 0, Cell.x);
        return;
    }
    glm::ivec2 room = Room(count), used;
    int perLine = room[along];
    used[along] = std::min(perLine, count);
    used[1 - along] = std::min(room[1 - along], LinesFor(count, perLine));
    // Of 7 items in lines of 3 the last line has 6 % 3 + 1 = 1; of 6 items it has 3, not 0.
    int inLastLine = (count - 1) % perLine + 1;
    auto corner = static_cast<int>(StartCorner);
    // Corner lists the right corners at odd places and the lower ones from 2 on.
    glm::bvec2 isMirrored(corner % 2 == 1, corner >= 2);

    for (int i = 0; i < count; i++) {
        for (int side : {X, Y}) {
            int cell = side == along ? i % perLine : i / perLine;
            if (isMirrored[side]) cell = used[side] - 1 - cell;
            bool isOnItsOwn = AlignsLastLine && side == along && i >= count - inLastLine;
            float start = StartOffset(side, Extent(side, isOnItsOwn ? inLastLine : used[side]));
            items[i]->Drive(side, start + cell * (Cell[side] + Gap[side]), Cell[side]);
        }
    }
}

} // namespace Engine::Ui
