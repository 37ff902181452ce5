// The arithmetic of lists that scroll, along their axis. A position is normalised: 0 at the left or bottom.
#pragma once

namespace Quarvel {

struct ListMeasures {
    int Count = 0;
    float ItemSize = 0, Gap = 0;
    float PaddingStart = 0;
    float Padding = 0; ///< at both ends together
    float Viewport = 0;

    float Step() const { return ItemSize + Gap; }
    float TotalSize() const { return ItemSize * Count + Gap * (Count - 1) + Padding; }

    /// The position that has the item in the middle, as far as the ends allow.
    float PositionOf(int index) const;
    /// The other way round; -1 without items.
    int ItemAt(float position) const;

    // Where only the items in sight have views

    int ViewCount() const;
    /// One before the first in sight.
    int FirstShown(float position) const;
    float PlaceOf(int index) const { return PaddingStart + ItemSize * index + Gap * (index - 1); }
    /// A position that has the item in sight.
    float PositionNear(int index) const;

private:
    float PositionAt(float offset) const;
};

} // namespace Quarvel
