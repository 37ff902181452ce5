#include "presentation/match_views/camera/game_camera.h"

#include "client/services/application/application_service.h"
#include "engine/math/rotation.h"
#include "engine/math/steering.h"
#include "engine/rendering/light.h"
#include "engine/rendering/stage.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/canvas_system.h"
#include "presentation/match/environment_pivot.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/camera/nearest_fight.h"
#include "presentation/match_views/characters/character_view.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(GameCameraViewComponent);

namespace {

constexpr float RestBetweenCuts = 6; // seconds; who is back sooner sees one, unless the fight has ended

/// What hides that place makes way, cover shows the enemy before it, and what comes close to the eye
/// dissolves.
void KeepInSight(const std::optional<glm::vec3>& place, const glm::vec3& toEnemy) {
    ShaderValues& globals = MainStage().Globals;
    if (place)
        globals.SetVector("LocalCharacterPos", {*place, 0});
    else
        globals.Remove("LocalCharacterPos");
    globals.SetVector("ToCloseEnemy", {toEnemy, 0});
    globals.SetFloat("ClearTo", 6.5f);
    globals.SetFloat("PlainFromAfar", 1);
}

/// In the picture of another camera, as at the end of the match, all of it is whole.
void ForgetHero() {
    for (const std::string_view name : {"LocalCharacterPos", "ToCloseEnemy", "ClearTo", "PlainFromAfar"})
        MainStage().Globals.Remove(name);
    MainStage().Figures.clear();
}

} // namespace

GameCameraViewComponent::GameCameraViewComponent() : MatchView(Target::LocalPlayer) {
    _player.On<"State">([this](PlayerState) { UpdateTarget(); });
    _hero.On<"HeroNetworkId">([this](int) { UpdateTarget(); });
}

void GameCameraViewComponent::Init() {
    auto target = [this] { return Facade().CurrentTarget.GetCameraTarget(_targetId); };
    Facade().Canvas.SetCamera(_camera.Get(), [this, target]() -> std::optional<glm::vec3> {
        if (_fight.Place) return _fight.Place->Position();
        return target() ? std::optional(target()->CameraFollowPosition()) : std::nullopt;
    });
    Disposables += Facade().InputProvider.OnRotate.Subscribe([this](float angle, bool force) {
        _cameraAngle = angle;
        _forceImmediateUpdate |= force;
    });
    Disposables += OnRelease(ForgetHero);
    _defaultFov = _camera->FieldOfView;
    _camera->ClearColor = CurrentFogColor();
    _camera->ClearColor.A = 1;
    _camera->ShadowFit = ShadowFit::Stable;
    _camera->HasDepthTexture = false;
    _camera->ShowsEffects = true;

    CameraTarget start{Facade().Environment.GetCameraTarget(Facade().GetLocalPlayerTeam()), _zoomParams};
    if (!start.Transform)
        throw std::runtime_error("the level has no camera pivot for the local player's team");
    Facade().Environment.PutSunBehind(Facade().GetLocalPlayerTeam());
    _cameraAngle = Math::ToEuler(start.CameraFollowRotation()).y;
    _forceImmediateUpdate = true;
    Follow(start);
    Join(UpdateGroup::Camera, [this] { Update(); });
}

void GameCameraViewComponent::Update() {
    if (!IsFollowing()) return;
    CameraTarget followed = *Facade().CurrentTarget.GetCameraTarget(_targetId);
    const bool wasAway = Facade().IsBack();
    _forceImmediateUpdate |= wasAway;
    if (Facade().Match().GetResult() && !std::exchange(_isOver, true))
        CutToLastFight(ShowsFight() ? _prevTargetPosition : followed.CameraFollowPosition());
    const bool isLive = _player.Last<"State">() == PlayerState::Live && _secondsOut == 0;
    if (!isLive) {
        followed.ZoomParams.offset -= _fallenOffset;
        _secondsOut += wasAway ? _leadingDelay : FrameTime();
        if (ShowsFight()) ShowFight(followed);
        if (wasAway) _fight.Behind = {}; // by now it would be there
    }
    const glm::vec3 place = followed.CameraFollowPosition();
    const ZoomParams lowest = followed.ZoomParams;
    _lookOver.Follow(
        Facade(), isLive ? std::optional(place) : std::nullopt, _cameraAngle, _forceImmediateUpdate,
        [&](float height, float aside) {
            return lowest.Towards(_closeZoom, height).EyeFrom(place, _cameraAngle, -_closeTurn * aside);
        });
    followed.ZoomParams = lowest.Towards(_closeZoom, _lookOver.Height());
    Follow(followed);
}

void GameCameraViewComponent::ShowFight(CameraTarget& followed) {
    constexpr float near = 9; // metres
    if (!_fight.Place) _prevTargetPosition = followed.CameraFollowPosition();
    _fight.UntilCut -= RealFrameTime();
    if (_fight.Next) {
        if (_fight.UntilCut <= 0) {
            GoTo(*std::exchange(_fight.Next, {}));
            _fight.Behind = {};
            _forceImmediateUpdate = true;
        }
    } else if (SceneObject* place = FindNearestFight(Facade(), _prevTargetPosition, _fight.Place.Get());
               place && place != _fight.Place.Get()) {
        const glm::vec3 way = place->Position() - _prevTargetPosition - _fight.Behind;
        const bool isSoonBack = _player.Last<"RespawnTime">() <= 1; // that is a cut, too
        const bool isOver = Facade().Match().GetResult().has_value();
        const float rest = _fight.Place && IsDeserted(Facade(), *_fight.Place) ? 1 : RestBetweenCuts;
        if (std::hypot(way.x, way.z) < near) {
            GoTo(*place);
        } else if (_fight.UntilCut < -rest && !isSoonBack && !isOver) { // a way there would rush over roofs
            _fight.Next = place;
            _fight.UntilCut = _cutDelay;
            Facade().OnCut();
        }
    }
    if (!_fight.Place) return;
    followed = {_fight.Place, FightZoom()};
    for (int axis = 0; axis < 3; axis++)
        _fight.Behind[axis] = Math::SmoothDamp(_fight.Behind[axis], 0, _velocities.Behind[axis],
                                               _leadingSmoothTime, 100, FrameTime());
}

/// While the headline drops.
void GameCameraViewComponent::CutToLastFight(const glm::vec3& seen) {
    SceneObject* place = FindLastFight(Facade(), seen, _cameraAngle);
    if (!place) return;
    _fight = {.Next = place, .IsLast = true};
    _secondsOut = std::max(_secondsOut, _leadingDelay);
}

void GameCameraViewComponent::GoTo(SceneObject& fight) {
    const glm::vec3 place = fight.Position();
    _fight.Behind += _prevTargetPosition - place;
    _prevTargetPosition = place;
    _cameraAngle = FindClearLook(Facade(), place, _cameraAngle, FightZoom());
    _fight.Place = &fight;
}

void GameCameraViewComponent::UpdateTarget() {
    if (_player.Last<"State">() != PlayerState::Live) return;
    if (_secondsOut > 0 && Facade().Match().GetResult()) return; // he sees the end of the last fight
    _targetId = _hero.Last<"HeroNetworkId">();
    _forceImmediateUpdate = true;
    _secondsOut = 0;
    _fight = {.UntilCut = -RestBetweenCuts};
}

bool GameCameraViewComponent::IsFollowing() const {
    PlayerState state = _player.Last<"State">();
    return Facade().CurrentTarget.GetCameraTarget(_targetId) && state != PlayerState::Wait &&
           state != PlayerState::FirstSpawn;
}

void GameCameraViewComponent::Follow(const CameraTarget& target) {
    bool isImmediate = std::exchange(_forceImmediateUpdate, false);
    if (isImmediate) _velocities = {};
    glm::vec3 followed = target.CameraFollowPosition();
    if (!_fight.Place) followed += ShownBehind(Facade().CurrentTarget.GetTarget(_targetId));
    const glm::vec3 shake = _shaking.Follow(_targetHolder->Rotation() * Math::Forward, FrameTime());
    UpdateBoom(target.ZoomParams, isImmediate);
    UpdateFieldOfView(isImmediate ? 0 : glm::distance(_prevTargetPosition, followed));
    _prevTargetPosition = followed;

    glm::vec3 position = followed + _fight.Behind + shake;
    if (!isImmediate) {
        const float from = Math::Clamp(_targetHolder->Position().y, position.y - _yPositionMostLag,
                                       position.y + _yPositionMostLag);
        position.y = Math::SmoothDamp(from, position.y, _velocities.Y, _yPositionSmoothTime,
                                      _yPositionSmoothMaxSpeed, FrameTime());
    }
    _targetHolder->SetPosition(position);
    KeepInPicture(followed + _fight.Behind, isImmediate);
    if (Camera::Main() != _camera.Get()) return ForgetHero();
    // His own body until it bursts. A fight goes on where a mate has fallen.
    const bool isThere = _fight.Place || (target.Transform->IsActive() &&
                                          !HasBurst(Facade().CurrentTarget.GetTarget(_targetId)));
    KeepInSight(isThere ? std::optional(followed) : std::nullopt, _lookOver.ToEnemy());
    MainStage().Figures = Facade().CurrentTarget.HeroPositions();
}

void GameCameraViewComponent::UpdateBoom(const ZoomParams& zoom, bool isImmediate) {
    float yaw = _cameraAngle, slope = zoom.slope, height = zoom.Height(), offset = zoom.offset;
    if (!isImmediate) {
        const float time = RealFrameTime();
        auto calmed = [&](float smoothTime) { return ShowsFight() ? _leadingSmoothTime : smoothTime; };
        yaw = Math::SmoothDampAngle(Math::ToEuler(_targetHolder->Rotation()).y, yaw, _velocities.Direction,
                                    calmed(_rotationConfig->DirectionSmoothTime),
                                    _rotationConfig->DirectionMaxSpeed, time);
        slope = Math::SmoothDampAngle(Math::ToEuler(_offsetHolder->LocalRotation).x, slope, _velocities.Slope,
                                      calmed(_slopeSmoothTime), _slopeMaxSpeed, time);
        height = Math::SmoothDamp(_cameraHolder->LocalPosition.z, height, _velocities.Height,
                                  calmed(_heigthSmoothTime), _heigthMaxSpeed, time);
        offset = Math::SmoothDamp(_offsetHolder->LocalPosition.z, offset, _velocities.Offset,
                                  calmed(_offsetSmoothTime), _offsetMaxSpeed, time);
    }
    SetBoom(_targetHolder->Position(), yaw, {-height, offset, slope});
}

void GameCameraViewComponent::SetBoom(const glm::vec3& foot, float yaw, const ZoomParams& zoom) {
    _targetHolder->SetPosition(foot);
    _targetHolder->SetRotation(Math::FromEuler({0, yaw, 0}));
    _offsetHolder->LocalRotation = Math::FromEuler({zoom.slope, -_closeTurn * _lookOver.Aside(), 0});
    _offsetHolder->LocalPosition = {0, 0, zoom.offset};
    _cameraHolder->LocalPosition = {0, 0, zoom.Height()};
}

void GameCameraViewComponent::UpdateFieldOfView(float distance) {
    const float time = FrameTime();
    if (time <= 0) return;
    float goal = _defaultFov * _velocityToFOVCurve.Evaluate(distance / time) *
                 glm::mix(1.f, _closeWidening, _lookOver.Height());
    _camera->FieldOfView = glm::mix(_camera->FieldOfView, goal, Math::Clamp01(_fovSmooth));
}

/// The eye looks down after whoever runs, falls or is thrown towards the picture's foot, where his bar is.
void GameCameraViewComponent::KeepInPicture(const glm::vec3& middle, bool isImmediate) {
    constexpr float soft = 1;          // degrees, on either side of where it begins
    constexpr float smoothTime = 0.1f; // it doesn't follow each swing of a shake
    const glm::vec3 feet =
        glm::inverse(_offsetHolder->Rotation()) * (middle - Math::Up - _cameraHolder->Position());
    const float lowest = std::atan(_lowestFeet * std::tan(glm::radians(_camera->FieldOfView) / 2)),
                beyond = glm::degrees(std::atan2(-feet.y, feet.z) - lowest),
                begun = Math::Clamp(beyond + soft, 0, 2 * soft),
                tilt = std::max(beyond, begun * begun / (4 * soft));
    _tilt = isImmediate ? tilt : Math::SmoothDamp(_tilt, tilt, _velocities.Tilt, smoothTime, 90, FrameTime());

    constexpr float rest = 3, rising = 0.4f, sinking = 0.9f; // seconds: it doesn't nod with each leap
    const float wanted = DegreesToHighest();
    _untilLevel -= FrameTime();
    if (wanted >= _wantedRaised || _untilLevel <= 0) {
        _wantedRaised = wanted;
        _untilLevel = rest;
    }
    const float calm = _wantedRaised > _raised ? rising : sinking;
    _raised = isImmediate
                  ? _wantedRaised
                  : Math::SmoothDamp(_raised, _wantedRaised, _velocities.Raised, calm, 20, FrameTime());
    _cameraHolder->LocalRotation = Math::FromEuler({_tilt - _raised, 0, 0});
}

/// How far the eye must look up so that the row at the top hides none of the others. His own place in the
/// picture sets the limit.
float GameCameraViewComponent::DegreesToHighest() const {
    constexpr float most = 3.6f, farthest = 30;    // degrees, metres
    constexpr float head = 1.2f;                   // metres above a hero's middle
    constexpr float halfRow = 0.95f, below = 0.7f; // as shares of half the picture's height
    const float half = std::tan(glm::radians(_camera->FieldOfView) / 2);
    float highest = 0;
    for (int player : Facade().Helper.PlayerIds()) {
        const BaseEntityView* body = Facade().BodyOf(player);
        if (!body || !body->Object().IsActive() || player == Facade().PlayerNetworkId()) continue;
        const glm::vec3 way = glm::inverse(_offsetHolder->Rotation()) *
                              (body->Object().Position() + head * Math::Up - _cameraHolder->Position());
        if (way.z <= 0 || way.z > farthest || std::abs(way.x) > halfRow * half * way.z) continue;
        highest = std::max(highest, glm::degrees(std::atan2(way.y, way.z) - std::atan(below * half)));
    }
    return std::min(highest, most);
}

void GameCameraViewComponent::Shake(const glm::vec3& shakeSourcePosition, ShakePower power) {
    _shaking.Begin(power, glm::distance(_camera->Object().Position(), shakeSourcePosition));
}

/// Beside a camera: draws as many pixels as the player's settings say.
class CameraResolutionScale final : public SceneComponent, public Injectable {
    void OnLateUpdate() override {
        auto* application = TryUse<ApplicationService>();
        Object().Find<Camera>()->ResolutionScale =
            application ? static_cast<float>(application->ResolutionScale()) / 100 : 1;
    }
};
REGISTER_CONTENT(CameraResolutionScale);

} // namespace Quarvel
