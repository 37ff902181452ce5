// Furnishing a room: an item is put on the room's grid, moved, and set down. No screen leads here yet.
#pragma once

#include "client/view_components/input/touch_region.h"
#include "client/view_components/states/state_component.h"

namespace Quarvel {

class ICustomizationSceneModel {
public:
    virtual ~ICustomizationSceneModel() = default;
    int CurrentRoom = 0;
    /// With the id of the item that is to be put into the room.
    Engine::Event<int> OnNewObject;
    virtual void SetNewPosition(int itemId, glm::ivec2 cell) = 0;
};

/// The room in which an item is moved.
class IInputObserver {
public:
    virtual ~IInputObserver() = default;
    std::optional<int> Selected;
    virtual glm::ivec2 GetGridPosition(glm::vec2 position) const = 0;
    virtual void Unselect(glm::ivec2 newPosition) = 0;
};

/// An item, with a cell below it for each that it covers.
class ShipCustomizeComponent final : public BaseElement {
public:
    void SetValue(int customizeId, Engine::Ref<IInputObserver> observer);
    void Select();
    void UpdatePosition(glm::vec2 position) { _currentPosition = _observer->GetGridPosition(position); }
    void Ok();
    ACTIONS(ShipCustomizeComponent, Select, Ok);

private:
    Engine::Ref<Engine::SceneObject> _gridContainer, _gridTemplate, _pivotContainer;
    Engine::Ref<StateComponent> _state;
    Engine::Ref<IInputObserver> _observer;
    int _id = 0;
    glm::ivec2 _currentPosition{0};
    FIELDS(ShipCustomizeComponent, _gridContainer, _gridTemplate, _pivotContainer, _state);
};

/// Which cell of a room's grid is pointed at.
class CustomizeController final : public Engine::SceneComponent, public IEventSystemObserver {
public:
    Engine::Property<bool> Active;

    void SetRoom(glm::vec2 cellSize);
    void Select(int id, glm::vec2 position) override;
    void Unselect(int, glm::vec2) override { SetActive(false); }
    void UpdatePosition(glm::vec2) override {}
    /// None outside the grid.
    std::optional<glm::ivec2> GetPosition() const;

private:
    void SetActive(bool isActive);

    Engine::Ref<StateComponent> _state;
    glm::vec2 _cellSize{1}, _startPoint{0};
    glm::ivec2 _maxCell{7, 5};
    FIELDS(CustomizeController, _state);
};

} // namespace Quarvel
