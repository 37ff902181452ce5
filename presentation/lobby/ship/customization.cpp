/*
 * Lays an item out over the grid cells it covers, and finds the cell of a room that was pointed
 * at. An item shares its selection with the room through the observer: Select writes the item's id
 * there, and Ok hands back the cell that UpdatePosition kept last. SetValue has to come first,
 * since the others use the observer untested.
 */
#include "presentation/lobby/ship/customization.h"

#include "engine/scenes/scene.h"
#include "presentation/models/ship_model.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(ShipCustomizeComponent);
REGISTER_CONTENT(CustomizeController);

void ShipCustomizeComponent::SetValue(int customizeId, Ref<IInputObserver> observer) {
    _id = customizeId;
    _observer = observer;
    const VectorData& size = *Use<ShipModel>().GetItem(customizeId).Static.Size;
    // A 2 by 3 item gets six cells, centred at x 0.5 and 1.5 and at z 0.5 to 2.5.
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

void CustomizeController::SetRoom(glm::vec2 cellSize) {
    _cellSize = cellSize;
    _maxCell = cellSize;
    SetActive(false);
}

void CustomizeController::Select(int, glm::vec2 position) {
    _startPoint = position;
    SetActive(true);
}

void CustomizeController::SetActive(bool isActive) {
    _state->SetValue(isActive ? "Active" : "NoActive");
    Active.Set(isActive);
}

std::optional<glm::ivec2> CustomizeController::GetPosition() const {
    glm::vec2 cell = _startPoint / _cellSize, most = _maxCell;
    // The fraction is tested because the conversion below cuts towards zero: -0.4 would otherwise
    // pass as cell 0.
    bool isInside = cell.x >= 0 && cell.x <= most.x && cell.y >= 0 && cell.y <= most.y;
    return isInside ? std::optional<glm::ivec2>(cell) : std::nullopt;
}

} // namespace Quarvel
