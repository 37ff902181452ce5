// The lobby's camera. Dragging and zooming move a point (x along the ship, y up, z the depth), from which the
// pose follows: far out the camera swings around the ship, close in it looks straight ahead. It glides in
// when the lobby opens, and flies into rooms and back.
//
// The pose is placed every frame, so the scene's states switch this component off while a room is framed.
#pragma once

#include "client/services/input/gestures.h"
#include "client/view_components/states/signals.h"
#include "engine/math/curve.h"
#include "engine/motion/clip_player.h"
#include "presentation/lobby/ship/ship_room.h"

namespace Quarvel {

struct CameraPose {
    glm::vec3 Position{0};
    glm::quat Rotation{1, 0, 0, 0};
};

/// Where the point may go, and the pose that belongs to it.
struct CameraRange {
    glm::vec4 Bounds{0};                ///< least x, least y, width, height
    glm::vec2 ZoomBounds{-80, -25};     ///< of z, from zoomed out to zoomed in
    glm::vec3 ZoomOutCameraPosition{0}; ///< what it swings around
    float MaxZoomOutAngle = 75;         ///< at the ends of x
    float CameraXAngle = 10;
    Engine::Curve RotationCurve; ///< from swinging (0) to straight (1), by the zoom ratio
    FIELDS(CameraRange, Bounds, ZoomBounds, ZoomOutCameraPosition, MaxZoomOutAngle, CameraXAngle,
           RotationCurve);

    float GetZoomRatio(float depth) const;
    /// The delta is taken off. Zooming out draws x back to the middle.
    glm::vec3 Moved(glm::vec3 point, glm::vec3 delta) const;
    CameraPose PoseAt(glm::vec3 point) const;
};

class CameraController final : public BaseCameraController,
                               public ITouchListener,
                               public IParamAsyncSignalHandler {
public:
    Engine::Property<bool> IsMovingToPosition, IsMovingWelcome;
    Engine::Property<bool> IsPreStarting{true};
    const Engine::Computed<bool> IsMoving{[this] { return IsMovingToPosition.Get() || IsPreStarting.Get(); }};

    Engine::Task<> MoveRoom(int id, bool isAnimation);
    Engine::Task<> MoveRoom(RoomType type, bool isAnimation);
    /// To the whole ship.
    Engine::Task<> Back();

    void MoveWelcome() { Tasks.Start(FlyWelcome()); }
    void SkipCameraPreStart() { _preStartTimer = _preStartDuration; }
    void HandleZoom(float zoomDelta);
    ACTIONS(CameraController, MoveWelcome, SkipCameraPreStart, HandleZoom);

    StateComponent* State() const override { return _state.Get(); }
    Engine::Task<> CustomSignal() override;

    void TouchesBegan(int index, Positions positions) override;
    void TouchesMoved(Positions positions) override;
    void TouchesEnded(int index, Positions positions) override;
    void Scroll(float delta, glm::vec2 position) override;

    void Dispose() override;

private:
    void OnIniting() override;
    void OnEnabled() override;
    void OnDisabled() override { _listening = {}; }
    void OnUpdating() override { Place(); }

    void Place();
    void Glide();
    CameraPose Pose() const { return {_camera->Position(), _camera->Rotation()}; }
    void SetPose(const CameraPose& pose);
    bool IsFreePlay() const;
    Engine::Task<> Frame(const ShipRoomComponent* room, std::string asked, bool isAnimation);
    Engine::Task<> MoveToPosition(CameraPose target, glm::vec3 internalPosition);
    Engine::Task<> FlyWelcome();
    void SetFlying(bool isFlying);

    Engine::Ref<Engine::SceneObject> _camera;
    Engine::Ref<SharedSceneContainer> _positions;
    Engine::Ref<StateComponent> _state;
    Engine::Ref<Engine::ClipPlayer> _welcomeAnimation;
    CameraRange _range;
    glm::vec3 _startPosition{16.78881f, 17.15524f, -49.64137f}, _preStartPosition{0};
    float _preStartDuration = 0.5f, _maxTime = 0;
    float _sensetivity = 0.1f, _zoomSpeed = 5, _zoomTouchMult = 0.2f;
    Engine::Curve _sensetivityFromZoom, _preStartLerpCurve, _roomCurve;
    FIELDS(CameraController, _camera, _positions, _state, _welcomeAnimation, _range, _startPosition,
           _preStartPosition, _preStartDuration, _maxTime, _sensetivity, _zoomSpeed, _zoomTouchMult,
           _sensetivityFromZoom, _preStartLerpCurve, _roomCurve);

    glm::vec3 _cameraInternalPosition{0}, _cameraMoveDelta{0};
    glm::vec2 _prevTouchPos{0};
    float _prevTouchDistance = 0, _preStartTimer = 0;
    bool _isTouchActive = false, _isZooming = false;
    Engine::Subscription _listening;
};

} // namespace Quarvel
