// The sign that hangs before a room: whether the room is open, whether somebody there wants to talk, and, if
// it is told of one, how far the player is on a road.
#pragma once

#include "presentation/lobby/ship/ship_room.h"
#include "presentation/models/roads_model.h"

namespace Quarvel {

class CameraController;
class LocaleComponent;
class ProgressBarComponent;
class RewardDescriptionView;

class RoomTitleView final : public BaseElement {
public:
    /// The room has the lobby's model by then.
    void SetData(ShipRoomComponent& room);
    void SetRoadData(RoadViewType roadType);

    /// As a tap on the room itself.
    void SelectRoom();
    ACTIONS(RoomTitleView, SelectRoom);

private:
    Engine::Task<> ShowLater(ShipRoomState state);
    void ShowRoad(const RoadEntityModel& road);
    Engine::Task<> SetProgress(const RoadEntityModel& road, RoadProgress progress);

    Engine::Ref<StateComponent> _state;
    Engine::Ref<ProgressBarComponent> _progressBarComponent;
    Engine::Ref<RewardDescriptionView> _reward;
    Engine::Ref<ContentComponent> _progressBarContent;
    Engine::Ref<LocaleComponent> _singleValue;
    NamedId _seasonPassRoomId;
    Engine::Ref<Engine::SceneObject> _particlePivotRect;
    float _unlockedStatePlayDelay = 3, _preProgressAnimationDelay = 1.5f;
    FIELDS(RoomTitleView, _state, _progressBarComponent, _reward, _progressBarContent, _singleValue,
           _seasonPassRoomId, _particlePivotRect, _unlockedStatePlayDelay, _preProgressAnimationDelay);

    Engine::Ref<ShipRoomComponent> _room;
    Engine::Ref<CameraController> _camera;
    Engine::DisposableList _ofRoad;
    Engine::Task<> _filling;
};

} // namespace Quarvel
