// A vignette before the camera, which pulses while the hero is badly hurt or lies on the ground.
#include "engine/graphics/screen.h"
#include "engine/math/curve.h"
#include "engine/math/numbers.h"
#include "engine/rendering/camera.h"
#include "engine/rendering/renderer.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_view.h"

namespace Quarvel {

using namespace Engine;

class CameraBloodEffectViewComponent final : public MatchView {
public:
    CameraBloodEffectViewComponent() : MatchView(Target::LocalHero) {
        _hp.On<"Hp">([this](int hp) {
            if (std::exchange(_lastHealthValue, hp) <= 0 && hp > 0)
                _disabledUntil = MainLoop().Clock.Time + 0.5;
        });
    }

private:
    struct VignetteScaleParams {
        float FixedSize = 0;
        Curve FovMultiplier;
        float OriginalSizeRatio = 1;
        float MaxDisplayFov = 180;
        FIELDS(VignetteScaleParams, FixedSize, FovMultiplier, OriginalSizeRatio, MaxDisplayFov);
    };

    void Init() override {
        _renderer->OwnMaterial().SetMainColor(_lowHealthColor);
        _renderer->SetEnabled(false);
        _startTime = MainLoop().Clock.Time;
        Join(UpdateGroup::Camera, [this] {
            UpdateVignette();
            CoverScreen();
        });
    }

    void UpdateVignette() {
        const FrameClock& clock = MainLoop().Clock;
        auto maxHp = static_cast<float>(_hp.Last<"MaxHp">());
        bool isLow = maxHp > 0 && _lowHealthPercentage >= static_cast<float>(_lastHealthValue) / maxHp;
        bool isDown = _body.Last<"CurrentBodyState">().CurrentState == EBodyState::Ragdoll;
        bool shows = clock.Time > _disabledUntil && _lastHealthValue > 0 && (isLow || isDown) &&
                     _camera->FieldOfView < _scaleParams.MaxDisplayFov;

        _enabledValue = Math::Clamp01(_enabledValue + static_cast<float>(clock.DeltaTime) /
                                                          (shows ? _enableTime : -_disableTime));
        _renderer->SetEnabled(_enabledValue > 0 && !Facade().Match().GetResult());
        if (_enabledValue <= 0) _targetColor.reset();

        float pulse = _pulseCurve.Evaluate(static_cast<float>(
            std::fmod(clock.Time - _startTime, _pulseCurve.Keys.at(_pulseCurve.Keys.size() - 1).Time)));
        for (const Ref<Material>& material : _renderer->OwnMaterials())
            material->SetFloat("_Fade", 1 - (1 - pulse) * _enabledValue);

        bool hadColor = _targetColor.has_value();
        if (isLow || isDown)
            _targetColor = !isDown ? _lowHealthColor : isLow ? _knockedLowHealthColor : _knockedColor;
        Material& material = _renderer->OwnMaterial();
        if (_targetColor)
            material.SetMainColor(Color::Lerp(material.MainColor(), *_targetColor, hadColor ? 0.1f : 1));
    }

    void CoverScreen() {
        float fov = _camera->FieldOfView;
        float size = glm::distance(_camera->Object().Position(), _root->Position()) * _scaleParams.FixedSize *
                     fov * _scaleParams.FovMultiplier.Evaluate(fov);
        _root->LocalScale = {_scaleParams.OriginalSizeRatio * size * MainScreen().Aspect(), size, 1};
    }

    Ref<Camera> _camera;
    Ref<SceneObject> _root;
    Ref<Renderer> _renderer;
    float _enableTime = 0.1f, _disableTime = 1;
    Curve _pulseCurve;
    Color _lowHealthColor, _knockedColor, _knockedLowHealthColor;
    float _lowHealthPercentage = 0.25f;
    VignetteScaleParams _scaleParams;

    Watch<IHpOutputComponent> _hp{*this};
    Watch<IBodyStateOutputComponent> _body{*this};
    int _lastHealthValue = 0;
    double _startTime = 0, _disabledUntil = 0;
    std::optional<Color> _targetColor;
    float _enabledValue = 0;

    FIELDS(CameraBloodEffectViewComponent, _camera, _root, _renderer, _enableTime, _disableTime, _pulseCurve,
           _lowHealthColor, _knockedColor, _knockedLowHealthColor, _lowHealthPercentage, _scaleParams);
};
REGISTER_CONTENT(CameraBloodEffectViewComponent);

} // namespace Quarvel
