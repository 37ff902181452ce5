// Sorts canvases and other sorted parts as one: each keeps its authored distance from the order that it is
// given.
#pragma once

#include "client/gui/window_view.h"
#include "engine/ui/canvas.h"

namespace Quarvel {

class BaseCanvasUpdater : public Engine::SceneComponent, public ICanvasContainer {
public:
    /// Takes the canvases' present orders, up to that, for their distances. Only the first call counts.
    void Init(int maxOrder);
    void SetSortOrder(int order) override;

private:
    std::vector<Engine::Ref<Engine::Ui::Canvas>> _canvases;
    std::vector<Engine::Ref<ICanvasContainer>> _containers;
    std::vector<int> _offsets; ///< of the canvases
    FIELDS(BaseCanvasUpdater, _canvases, _containers);
};

} // namespace Quarvel
