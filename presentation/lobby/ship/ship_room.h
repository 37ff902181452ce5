// A room of the ship in the lobby's scene, and the list of them all. A room mirrors its model and the lobby
// in its states, asks to be opened when it is tapped, and knows its places.
#pragma once

#include "client/elements/context.h"
#include "presentation/lobby/navigation/lobby_scene_model.h"
#include "presentation/lobby/ship/character_pivots.h"
#include "presentation/lobby/ship/customization.h"
#include "presentation/models/ship_model.h"

namespace Quarvel {

class LinkIdComponent;

class ShipRoomComponent final : public BaseElement,
                                public IInputObserver,
                                public ICanvasTargetObject,
                                public IContext {
public:
    int Id() const;
    RoomType Type() const { return _room->Static.Type; }
    const Engine::Observable<ShipRoomState>& RoomState() const { return _room->RoomState; }
    const Engine::Observable<int>& ContextId() const override { return _contextId; }
    const Engine::SceneObject& CameraPivot() const { return *_cameraPivot; }
    glm::vec2 CellSize() const { return _cellSize; }

    /// Both follow the model, which must stay, until the subscription is dropped.
    [[nodiscard]] Engine::Subscription SetModel(ILobbySceneModel& model);
    [[nodiscard]] Engine::Subscription SetModel(ICustomizationSceneModel& model);
    /// Puts the state into "Dialog" while one waits here to be tapped, else into "NoDialog".
    [[nodiscard]] Engine::Subscription MarkDialogIn(Engine::Ref<StateComponent> state) const;

    void SelectRoom();
    ACTIONS(ShipRoomComponent, SelectRoom);

    /// Those of that kind that are switched on, also while the room hides its heroes.
    template<class Pivot>
    std::vector<Pivot*> GetPivots() const {
        return _heroPivotContainer->FindAllInTree<Pivot>(Engine::Inactive::SkipBelow);
    }

    Engine::Ref<Engine::Ui::Rect> RectTransform; ///< of its title
    Engine::Ui::Rect& ElementRect() const override { return *RectTransform; }
    glm::vec3 TargetPosition() const override { return _pivotRoom->Position(); }

    glm::ivec2 GetGridPosition(glm::vec2 position) const override;
    void Unselect(glm::ivec2 newPosition) override;

private:
    void OnIniting() override;
    Engine::Task<> Open();
    Engine::Task<> ShowTap();
    void Create(int itemId);

    Engine::Ref<LinkIdComponent> _id;
    Engine::Ref<Engine::SceneObject> _heroPivotContainer, _dynamicItemTemplate, _cameraPivot, _pivotRoom;
    Engine::Ref<StateComponent> _state;
    glm::vec2 _cellSize{1};
    float _tapAnimationLength = 0.5f, _showRoomDelay = 0.15f;
    FIELDS(ShipRoomComponent, _id, _heroPivotContainer, _dynamicItemTemplate, _cameraPivot, _pivotRoom,
           _state, _cellSize, _tapAnimationLength, _showRoomDelay);

    const ShipRoomModel* _room = nullptr;
    ILobbySceneModel* _lobbyModel = nullptr;
    ICustomizationSceneModel* _customizationModel = nullptr;
    Engine::Property<int> _contextId;
};

class SharedSceneContainer final : public Engine::SceneComponent {
public:
    void Init();
    /// None before Init.
    const std::vector<Engine::Ref<ShipRoomComponent>>& Rooms() const { return _registered; }
    /// Null when there is none.
    ShipRoomComponent* GetRoom(int id) const;
    ShipRoomComponent* GetRoom(RoomType type) const;

private:
    std::vector<Engine::Ref<ShipRoomComponent>> _rooms, _registered;
    FIELDS(SharedSceneContainer, _rooms);
};

} // namespace Quarvel
