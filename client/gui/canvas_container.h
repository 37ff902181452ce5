// What a window sorts among the others: each part keeps its authored distance from the window's order.
#pragma once

#include "engine/rendering/effects/sprite_mask.h"
#include "engine/rendering/sorting_group.h"
#include "engine/ui/canvas.h"

namespace Quarvel {

/// Something below a window that is drawn in an order of its own, and isn't a canvas.
class ICanvasContainer {
public:
    virtual ~ICanvasContainer() = default;
    virtual void SetSortOrder(int order) = 0;
};

/// Takes the order of the window.
using SortedPart = std::function<void(int order)>;

// They note the distance that there is when they are made, but none above maxOrder.

SortedPart CanvasContainer(Engine::Ref<Engine::Ui::Canvas> canvas, int maxOrder);
SortedPart SortingGroupContainer(Engine::Ref<Engine::SortingGroup> group, int maxOrder);
/// Of a custom range it moves both ends. The back one may be anywhere.
SortedPart SpriteMaskContainer(Engine::Ref<Engine::SpriteMask> mask, int maxOrder);

/// One that looks after its own distances.
SortedPart InnerContainer(Engine::Ref<ICanvasContainer> container);

} // namespace Quarvel
