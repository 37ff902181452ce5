/*
 * Moves the lobby camera by way of an internal point, from which PoseAt derives the pose. Touches
 * and the wheel only add to _cameraMoveDelta; Place spends that sum on its next update, within the
 * limits of the range, and the opening glide sets the point itself. Flights write the pose
 * directly and hold IsMovingToPosition meanwhile, which keeps Place from overwriting it and input
 * switched off. A separate component widens the field of view on narrow screens.
 */
#include "presentation/lobby/ship/camera_controller.h"

#include "client/gui/tutorial_service.h"
#include "client/services/input/input_service.h"
#include "engine/core/log.h"
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(CameraController);

namespace {

constexpr float LeastZoomStep = 0.01f;

} // namespace

// Gives 0 when zoomed out and 1 when zoomed in. With bounds of -80 and -25, a depth of -52.5 gives
// 27.5 / 55 = 0.5. Equal bounds give 0 instead of a division by zero.
float CameraRange::GetZoomRatio(float depth) const {
    return ZoomBounds.x == ZoomBounds.y
               ? 0
               : Math::Clamp01((depth - ZoomBounds.x) / (ZoomBounds.y - ZoomBounds.x));
}

glm::vec3 CameraRange::Moved(glm::vec3 point, glm::vec3 delta) const {
    glm::vec3 moved{Math::Clamp(point.x - delta.x, Bounds.x, Bounds.x + Bounds.z),
                    Math::Clamp(point.y - delta.y, Bounds.y, Bounds.y + Bounds.w),
                    Math::Clamp(point.z - delta.z, ZoomBounds.x, ZoomBounds.y)};
    // Positive only when zooming out. From -25 to -52.5 within the default bounds the ratio falls
    // from 1 to 0.5, so x goes half of the way to the centre. Zooming in gives a negative value,
    // which is clamped to 0 and leaves x alone.
    float zoomedOut = GetZoomRatio(point.z) - GetZoomRatio(moved.z);
    moved.x = glm::mix(moved.x, ZoomOutCameraPosition.x, Math::Clamp01(zoomedOut));
    return moved;
}

CameraPose CameraRange::PoseAt(glm::vec3 point) const {
    const glm::vec3& centre = ZoomOutCameraPosition;
    // The share of the width, where a range without width counts as its middle. With 75 degrees at
    // the ends, shares of 0, 0.25 and 0.5 give angles of -75, -37.5 and 0.
    float along = Bounds.z == 0 ? 0.5f : (point.x - Bounds.x) / Bounds.z;
    float angle = glm::radians(MaxZoomOutAngle * (along - 0.5f) * 2);
    // A point on a circle around the centre, at the centre's height, whose radius is the distance
    // in depth. At angle 0 it lies straight toward lower z.
    glm::vec3 swung = centre + std::abs(point.z - centre.z) * glm::vec3(std::sin(angle), 0, -std::cos(angle));
    float straight = Math::Clamp01(RotationCurve.Evaluate(GetZoomRatio(point.z)));
    glm::quat turned =
        Math::Slerp(Math::LookRotation(centre - swung), Math::FromEuler({CameraXAngle, 0, 0}), straight);
    // Position and turn blend by the same share, so at 1 the camera is at the point itself. Only
    // the yaw of the blend is kept; the pitch stays at CameraXAngle and there is no roll.
    return {glm::mix(swung, point, straight), Math::FromEuler({CameraXAngle, Math::ToEuler(turned).y, 0})};
}

// ---- each frame

void CameraController::OnIniting() {
    _cameraInternalPosition = _preStartPosition;
    _preStartTimer = 0;
    IsPreStarting.Set(true);
    SetPose(_range.PoseAt(_cameraInternalPosition));
}

void CameraController::OnEnabled() {
    _listening = Use<InputService>().AddListener(*this);
}

void CameraController::Dispose() {
    BaseCameraController::Dispose();
    _listening = {};
}

void CameraController::Place() {
    if (IsMovingToPosition.Peek()) return;
    if (_isTouchActive || _isZooming) {
        // The exchange empties the sum, so no movement is counted twice. _isZooming lets the wheel
        // through while no finger is down, and holds for one update only.
        _cameraInternalPosition = _range.Moved(_cameraInternalPosition, std::exchange(_cameraMoveDelta, {}));
        _isZooming = false;
    }
    // Comes after the drag and sets the point outright, so dragging can't divert the glide.
    if (IsPreStarting.Peek()) Glide();
    SetPose(_range.PoseAt(_cameraInternalPosition));
}

void CameraController::Glide() {
    _preStartTimer += FrameTime();
    // SkipCameraPreStart sets the timer to the duration, so the next frame's time carries it past.
    // The share is then exactly 1, whatever the curve ends on.
    bool isOver = _preStartTimer > _preStartDuration;
    float share = isOver ? 1 : Math::Clamp01(_preStartLerpCurve.Evaluate(_preStartTimer / _preStartDuration));
    _cameraInternalPosition = glm::mix(_preStartPosition, _startPosition, share);
    IsPreStarting.Set(!isOver);
}

void CameraController::SetPose(const CameraPose& pose) {
    _camera->SetPosition(pose.Position);
    _camera->SetRotation(pose.Rotation);
}

// ---- fingers and the wheel

bool CameraController::IsFreePlay() const {
    return Use<TutorialService>().FreePlay().Peek();
}

void CameraController::TouchesBegan(int index, Positions positions) {
    if (!IsFreePlay() || index != 0) return;
    _prevTouchPos = positions[0];
    _isTouchActive = true;
    _cameraMoveDelta = {};
}

void CameraController::TouchesMoved(Positions positions) {
    if (!IsFreePlay()) return;
    if (IsMoving.Peek()) {
        // Followed even while the camera moves by itself, so that the drag doesn't jump once that
        // is over.
        _prevTouchPos = positions[0];
    } else if (positions.size() == 1) {
        float factor =
            _sensetivity * _sensetivityFromZoom.Evaluate(_range.GetZoomRatio(_cameraInternalPosition.z));
        // Moved takes the delta off, so the point goes against the finger. At a sensitivity of 0.1
        // and a curve value of 1, a move of 30 to the right lowers x by 3.
        _cameraMoveDelta += glm::vec3((positions[0] - _prevTouchPos) * factor, 0);
        _prevTouchPos = positions[0];
    } else if (positions.size() == 2) {
        float distance = glm::distance(positions[0], positions[1]);
        float before = std::exchange(_prevTouchDistance, distance);
        // The first event of a pinch finds a distance of 0 and only records its own. After that,
        // going from 100 to 110 at a multiplier of 0.2 is a zoom of 2.
        if (before > 0.0001f) HandleZoom((distance - before) * _zoomTouchMult);
    }
}

void CameraController::TouchesEnded(int, Positions positions) {
    if (!IsFreePlay()) return;
    _prevTouchDistance = 0;
    if (positions.empty()) {
        _isTouchActive = false;
    } else {
        // The finger that stays becomes the new reference, and what is pending is dropped, or the
        // point would leap by the gap between two fingers.
        _cameraMoveDelta = {};
        _prevTouchPos = positions[0];
    }
}

void CameraController::Scroll(float delta, glm::vec2) {
    if (!IsMoving.Peek()) HandleZoom(delta);
}

void CameraController::HandleZoom(float zoomDelta) {
    if (std::abs(zoomDelta) < LeastZoomStep) return;
    _isZooming = true;
    // Negative because Moved subtracts: a zoom of 2 at speed 5 brings z 10 nearer to the ship.
    _cameraMoveDelta.z -= _zoomSpeed * zoomDelta;
}

// ---- flights

Task<> CameraController::MoveRoom(int id, bool isAnimation) {
    return Frame(_positions->GetRoom(id), std::to_string(id), isAnimation);
}

Task<> CameraController::MoveRoom(RoomType type, bool isAnimation) {
    return Frame(_positions->GetRoom(type), EnumText(type), isAnimation);
}

// The name is taken by value, since the callers pass temporaries and the coroutine may outlive
// them. Even an unknown room ends the opening glide, so that IsMoving doesn't stay set on its
// account.
Task<> CameraController::Frame(const ShipRoomComponent* room, std::string asked, bool isAnimation) {
    if (room == nullptr) {
        Log::Error("Invalid room type: {0}", asked);
    } else {
        CameraPose pose{room->CameraPivot().Position(), room->CameraPivot().Rotation()};
        if (isAnimation) {
            _state->PlayState("ZoomIn");
            co_await MoveToPosition(pose, {});
        } else {
            SetPose(pose);
        }
    }
    IsPreStarting.Set(false);
}

Task<> CameraController::Back() {
    _state->PlayState("ZoomOut");
    // The target pose comes from this same point, so Place takes over after the flight without a
    // jump.
    _cameraInternalPosition = _startPosition;
    Task<> flight = MoveToPosition(_range.PoseAt(_startPosition), _startPosition);
    Use<InputService>().SetInputDisabled(false); // the rooms' titles take clicks by now, and so do the rooms
    return flight;
}

// Blends from the pose at the start, not from the last frame's, so the curve alone shapes the
// flight. A _maxTime of 0 skips the loop and lands at once.
Task<> CameraController::MoveToPosition(CameraPose target, glm::vec3 internalPosition) {
    SetFlying(true);
    CameraPose start = Pose();
    for (float time = 0; time < _maxTime;) {
        float share = Math::Clamp01(_roomCurve.Evaluate(time / _maxTime));
        SetPose({glm::mix(start.Position, target.Position, share),
                 Math::Slerp(start.Rotation, target.Rotation, share)});
        time += FrameTime();
        co_await MainLoop().NextFrame(); // before the titles are placed, so that they don't lag
    }
    SetPose(target);
    // Must be set before the flying flag is cleared, or Place could start from the old point.
    _cameraInternalPosition = internalPosition;
    SetFlying(false);
}

// Counts as a flight for as long as the clip plays, so Place and input both stay out of its way.
Task<> CameraController::FlyWelcome() {
    IsMovingWelcome.Set(true);
    SetFlying(true);
    _welcomeAnimation->Play();
    co_await _welcomeAnimation->Ended();
    SetFlying(false);
}

void CameraController::SetFlying(bool isFlying) {
    IsMovingToPosition.Set(isFlying);
    Use<InputService>().SetInputDisabled(isFlying);
}

Task<> CameraController::CustomSignal() {
    // Jumps there without a flight; other signal types finish at once.
    if (SignalType == SignalType::HeroRoom) co_await MoveRoom(RoomType::Heroes, false);
}

/// On a screen that is narrower than the one it was set up for, its camera still shows the same width.
class CameraWidthKeeper final : public SceneComponent {
    void OnCreate() override { _fieldOfView = Object().Find<Camera>()->FieldOfView; }

    void OnUpdate() override {
        Camera& camera = *Object().Find<Camera>();
        glm::vec2 pixels = glm::max(camera.Pixels(), 1);
        // Never below 1, so wider screens keep their field of view. At 1024 by 768 it is 16/9 *
        // 0.75 = 1.33, which turns 60 degrees into about 75. It works from the angle stored at
        // creation, as the camera's own would grow again every frame.
        float growth = std::max(1.0f, _aspect * pixels.y / pixels.x);
        camera.FieldOfView = 2 * glm::degrees(std::atan(growth * std::tan(glm::radians(_fieldOfView / 2))));
    }

    float _aspect = 16.0f / 9, _fieldOfView = 0;
    FIELDS(CameraWidthKeeper, _aspect);
};
REGISTER_CONTENT(CameraWidthKeeper);

} // namespace Quarvel
