/*
 * Gathers the four kinds of part into one list of functions and passes each new order to them. The
 * list is built at the first sorting, unless Init was called before.
 */
#include "client/gui/canvas_updater.h"

#include "client/gui/window_context.h"

namespace Quarvel {

REGISTER_CONTENT_AS(BaseCanvasUpdater, "CanvasUpdater");

void BaseCanvasUpdater::Init(int maxOrder) {
    // Once sorted, the parts hold the window's order too, so noting them again would take 103 for
    // a distance of 3.
    if (!_list.empty()) return;
    for (const auto& canvas : _canvases)
        _list.push_back(CanvasContainer(canvas, maxOrder));
    for (const auto& part : _containers)
        _list.push_back(InnerContainer(part));
    for (const auto& group : _sortingGroups)
        _list.push_back(SortingGroupContainer(group, maxOrder));
    for (const auto& mask : _spriteMasks)
        _list.push_back(SpriteMaskContainer(mask, maxOrder));
}

void BaseCanvasUpdater::SetSortOrder(int order) {
    Init(WindowContext().MaxOrderLayer);
    for (const SortedPart& part : _list)
        part(order);
}

} // namespace Quarvel
