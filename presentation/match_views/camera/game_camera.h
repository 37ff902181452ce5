// The local player's camera. It waits at his team's pivot, and then follows his hero from behind. While he is
// out it goes over to the nearest fight. Once the match is decided, it shows the last one.
#pragma once

#include "engine/math/curve.h"
#include "engine/rendering/camera.h"
#include "foundation/characters/character_settings.h"
#include "presentation/match_views/camera/look_over.h"
#include "presentation/match_views/camera/shaking.h"

namespace Quarvel {

class GameCameraViewComponent final : public MatchView {
public:
    GameCameraViewComponent();

    void Shake(const glm::vec3& shakeSourcePosition, ShakePower power);
    /// His hero, or where he has fallen.
    bool IsFollowing() const;

private:
    /// What it shows while his hero is out.
    struct Fight {
        Engine::Ref<Engine::SceneObject> Place; ///< who is followed, or what is fought for
        Engine::Ref<Engine::SceneObject> Next;  ///< after a cut
        float UntilCut = 0;                     ///< seconds; below 0: since the last one
        glm::vec3 Behind{0};                    ///< on its way there
        bool IsLast = false;                    ///< it has been decided there
    };

    void Init() override;
    void UpdateTarget();
    void Update();
    /// Once his hero has been out for a while.
    bool ShowsFight() const { return _secondsOut >= _leadingDelay; }
    void ShowFight(CameraTarget& followed);
    const ZoomParams& FightZoom() const { return _fight.IsLast ? _lastZoom : _leadingZoom; }
    void CutToLastFight(const glm::vec3& seen);
    void GoTo(Engine::SceneObject& fight);
    void Follow(const CameraTarget& target);
    void UpdateBoom(const ZoomParams& zoom, bool isImmediate);
    void SetBoom(const glm::vec3& foot, float yaw, const ZoomParams& zoom);
    void UpdateFieldOfView(float distance);
    void KeepInPicture(const glm::vec3& middle, bool isImmediate);
    float DegreesToHighest() const;

    Engine::Ref<Engine::Camera> _camera;
    ZoomParams _zoomParams{0, 3, 40}; ///< while it waits
    float _fallenOffset = 0;          ///< so far it backs away from the dead, who then lie in the middle
    ZoomParams _leadingZoom;          ///< when it goes on to show the fight behind them
    ZoomParams _lastZoom;             ///< when it cuts to the last fight, below the headline
    ZoomParams _closeZoom;            ///< while an enemy touches him
    float _closeTurn = 0;             ///< degrees by which it goes aside for an enemy
    float _closeWidening = 1;         ///< of the field of view there, so that one looks down less
    float _lowestFeet = 1;            ///< from the picture's middle, 0, to its foot, 1
    LookOver _lookOver;
    float _leadingDelay = 1.5f, _leadingSmoothTime = 0.6f;
    /// Each hangs on the one before: the first turns, the second tilts, the third backs away.
    Engine::Ref<Engine::SceneObject> _targetHolder, _offsetHolder, _cameraHolder;
    Engine::Ref<SmoothRotationConfig> _rotationConfig;
    float _slopeSmoothTime = 0.1f, _slopeMaxSpeed = 360;
    float _heigthSmoothTime = 0.1f, _heigthMaxSpeed = 10;
    float _offsetSmoothTime = 0.1f, _offsetMaxSpeed = 10;
    float _yPositionSmoothTime = 0.2f, _yPositionSmoothMaxSpeed = 7;
    float _yPositionMostLag = 0.4f; ///< metres: who falls doesn't leave the picture
    Shaking _shaking;
    Engine::Curve _velocityToFOVCurve{{{0, 1}}};
    float _fovSmooth = 0.1f;
    float _cutDelay = 0.2f; ///< until something that sweeps over the picture covers it

    Watch<IPlayerOutputComponent> _player{*this};
    Watch<ICurrentHeroOutputComponent> _hero{*this};
    int _targetId = 0;
    bool _forceImmediateUpdate = false;
    float _cameraAngle = 0, _defaultFov = 0;
    float _tilt = 0;   ///< degrees
    float _raised = 0; ///< degrees by which it looks up to a fight on higher ground
    float _wantedRaised = 0, _untilLevel = 0;
    float _secondsOut = 0; ///< since his hero has died, or the last fight is shown instead of him
    bool _isOver = false;  ///< the match
    Fight _fight;
    glm::vec3 _prevTargetPosition{0};
    struct Velocities {
        float Direction = 0, Slope = 0, Height = 0, Offset = 0, Y = 0, Tilt = 0, Raised = 0;
        glm::vec3 Behind{0};
    } _velocities;

    FIELDS(GameCameraViewComponent, _camera, _zoomParams, _fallenOffset, _leadingZoom, _lastZoom, _closeZoom,
           _closeTurn, _closeWidening, _lowestFeet, FIELD_AS(_lookOver.SmoothTime, "_closeSmoothTime"),
           _leadingDelay, _leadingSmoothTime, _targetHolder, _offsetHolder, _cameraHolder, _rotationConfig,
           _slopeSmoothTime, _slopeMaxSpeed, _heigthSmoothTime, _heigthMaxSpeed, _offsetSmoothTime,
           _offsetMaxSpeed, _yPositionSmoothTime, _yPositionSmoothMaxSpeed, _yPositionMostLag,
           FIELD_AS(_shaking.Levels, "_shakeLevelSettings"), FIELD_AS(_shaking.Reach, "_maxShakeDistance"),
           FIELD_AS(_shaking.Amplitude, "_shakeAmplitude"), FIELD_AS(_shaking.Period, "_shakePeriod"),
           FIELD_AS(_shaking.Push, "_shakePush"), FIELD_AS(_shaking.ShortestTime, "_minShakeTime"),
           FIELD_AS(_shaking.LongestTime, "_maxShakeTime"), _velocityToFOVCurve, _fovSmooth, _cutDelay);
};

} // namespace Quarvel
