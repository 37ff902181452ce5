/*
 * Makes functions that move a canvas, group, mask or inner container along with its window. Each
 * holds a Ref and the distance noted when it was made, and does nothing once its part is gone.
 */
#include "client/gui/canvas_container.h"

namespace Quarvel {

using namespace Engine;

namespace {

template<class T>
SortedPart KeepDistance(Ref<T> part, int maxOrder) {
    // With a maxOrder of 5, an order of 7 is noted as 5, and a window at 100 puts the part at 105.
    // The offset is never read again, so repeated calls don't add up.
    return [part, offset = std::min(part->SortingOrder, maxOrder)](int order) {
        if (part) part->SortingOrder = order + offset;
    };
}

} // namespace

SortedPart CanvasContainer(Ref<Ui::Canvas> canvas, int maxOrder) {
    return KeepDistance(std::move(canvas), maxOrder);
}

SortedPart SortingGroupContainer(Ref<SortingGroup> group, int maxOrder) {
    return KeepDistance(std::move(group), maxOrder);
}

SortedPart SpriteMaskContainer(Ref<SpriteMask> mask, int maxOrder) {
    const bool hasRange = mask->IsCustomRangeActive;
    // A mask made without a range notes 0, so if one is switched on later, its back end lands on
    // the window's own order.
    const int back = hasRange ? mask->BackSortingOrder : 0;
    const int front = std::min(hasRange ? mask->FrontSortingOrder : mask->SortingOrder, maxOrder);
    return [=](int order) {
        if (!mask) return;
        // The range may have been switched on or off since.
        if (!mask->IsCustomRangeActive) {
            mask->SortingOrder = order + front;
            return;
        }
        mask->FrontSortingOrder = order + front;
        mask->BackSortingOrder = order + back;
    };
}

SortedPart InnerContainer(Ref<ICanvasContainer> container) {
    return [container](int order) {
        if (container) container->SetSortOrder(order);
    };
}

} // namespace Quarvel
