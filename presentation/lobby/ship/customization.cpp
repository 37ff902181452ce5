#include "presentation/lobby/ship/customization.h"

#include "engine/scenes/scene.h"
#include "presentation/models/ship_model.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(ShipCustomizeComponent);

void ShipCustomizeComponent::SetValue(int customizeId, Ref<IInputObserver> observer) {
    _id = customizeId;
    _observer = observer;
    const VectorData& size = *Use<ShipModel>().GetItem(customizeId).Static.Size;
    for (int x = 0; x < size.x; x++) {
        for (int y = 0; y < size.y; y++)
            Instantiate(*_gridTemplate, _gridContainer.Get()).LocalPosition = glm::vec3(x + 0.5, 0, y + 0.5);
    }
    _pivotContainer->SetPosition(glm::vec3(size.x, 0, size.y) * 0.5f);
}

void ShipCustomizeComponent::Select() {
    if (_observer->Selected == _id) return;
    _state->SetValue("Select");
    _observer->Selected = _id;
}

void ShipCustomizeComponent::Ok() {
    _state->SetValue("Unselect");
    _observer->Unselect(_currentPosition);
}

} // namespace Quarvel
