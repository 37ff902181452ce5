// Sorts canvases and other sorted parts as one: each keeps its authored distance from the order that it is
// given.
#pragma once

#include "client/gui/canvas_container.h"

namespace Quarvel {

class BaseCanvasUpdater : public Engine::SceneComponent, public ICanvasContainer {
public:
    /// Takes the present orders of the parts, up to that, for their distances. Only the first call counts.
    void Init(int maxOrder);
    void SetSortOrder(int order) override;

private:
    std::vector<Engine::Ref<Engine::Ui::Canvas>> _canvases;
    std::vector<Engine::Ref<ICanvasContainer>> _containers;
    std::vector<Engine::Ref<Engine::SortingGroup>> _sortingGroups;
    std::vector<Engine::Ref<Engine::SpriteMask>> _spriteMasks;
    std::vector<SortedPart> _list;
    FIELDS(BaseCanvasUpdater, _canvases, _containers, _sortingGroups, _spriteMasks);
};

} // namespace Quarvel
