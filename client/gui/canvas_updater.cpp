#include "client/gui/canvas_updater.h"

namespace Quarvel {

REGISTER_CONTENT_AS(BaseCanvasUpdater, "CanvasUpdater");

void BaseCanvasUpdater::Init(int maxOrder) {
    while (_offsets.size() < _canvases.size())
        _offsets.push_back(std::min(_canvases[_offsets.size()]->SortingOrder, maxOrder));
}

void BaseCanvasUpdater::SetSortOrder(int order) {
    Init(WindowContext().MaxOrderLayer);
    for (std::size_t i = 0; i < _canvases.size(); i++)
        if (_canvases[i]) _canvases[i]->SortingOrder = order + _offsets[i];
    for (const auto& part : _containers)
        if (part) part->SetSortOrder(order);
}

} // namespace Quarvel
