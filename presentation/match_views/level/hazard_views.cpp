// What a modifier brings into a level: barrels that explode, a laser from the sky, and wind.
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/canvas_system.h"
#include "presentation/match/fx_output.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

/// Once it is lit, it blinks ever faster.
class ExplosiveBarrelViewComponent final : public BaseEntityView {
public:
    // Both flags lead to one method that reads them afresh, so it doesn't matter which of them
    // changes first.
    ExplosiveBarrelViewComponent() {
        _barrel.On<"IsExploding">([this](bool) { UpdateView(); });
        _barrel.On<"CanExplode">([this](bool) { UpdateView(); });
    }

private:
    void Init() override {
        Facade().CurrentTarget.SetEntity(EntityNetworkId(), *this);
        Join(UpdateGroup::OtherLogic, [this] { Blink(); });
    }

    void OnDisable() override { Switch(_preExplosionFx, false); }

    static void Switch(const Ref<BattleFxOutputComponent>& effect, bool isOn) {
        if (effect) isOn ? effect->Play() : effect->Stop();
    }

    // The ready effect gives way once the barrel is lit. Only while it isn't lit does it get a
    // plain colour and its size of 1 back.
    void UpdateView() {
        const bool isExploding = _barrel.Last<"IsExploding">(), canExplode = _barrel.Last<"CanExplode">();
        Switch(_preExplosionFx, isExploding);
        Switch(_readyFx, canExplode && !isExploding);
        if (!isExploding) return Paint(canExplode ? _defaultColor : _disabledColor, 1);
        // The countdown starts anew here: swollen at once, and the first blink after 0.5 s with
        // the default.
        _nexBlinkTime = MainLoop().Clock.Time + _blinkTime;
        _currentBlinkPeriod = _blinkTime;
        PaintBlink(true);
    }

    void Blink() {
        if (!_barrel.Last<"IsExploding">()) return;
        // Set anew each time, so that the effect doesn't turn along with the barrel.
        if (_preExplosionFx) _preExplosionFx->Object().SetRotation(Math::Identity);
        const double now = MainLoop().Clock.Time;
        if (now < _nexBlinkTime || _currentBlinkPeriod <= 0) return;
        // Each blink shortens the wait for the next by a fixed amount: with the defaults 0.5 s,
        // then 0.49, 0.48 and so on. At 0 it stays swollen, since the check above then returns
        // until the countdown starts anew.
        _currentBlinkPeriod = std::max(_currentBlinkPeriod - _blinkDecreaseTime, 0.f);
        if (_currentBlinkPeriod == 0) return PaintBlink(true);
        PaintBlink(_isBlink);
        if (_enemyPreExplosionParticleSystem) _enemyPreExplosionParticleSystem->SetEnabled(_isBlink);
        _nexBlinkTime = now + _currentBlinkPeriod;
        _isBlink = !_isBlink;
    }

    // `_isBlink` picks the colour and `isSwollen` the size. The team is compared at each painting,
    // so a change of side shows from the next blink on.
    void PaintBlink(bool isSwollen) {
        if (_team.Last<"CurrentTeam">() == Facade().GetLocalPlayerTeam())
            Paint(_isBlink ? _friendlyColor : _friendlyColor2, isSwollen ? _friendlyScale : 1);
        else
            Paint(_isBlink ? _enemyColor : _enemyColor2, isSwollen ? _enemyScale : 1);
    }

    void Paint(const Color& color, float scale) {
        for (const auto& renderer : _renderers) {
            // Set on the renderer and not on its material, which others may share. The scale
            // replaces the object's own, so these objects have to be made for a scale of 1.
            renderer->Overrides.SetColor("_Color", color);
            renderer->Object().LocalScale = glm::vec3(scale);
        }
    }

    Ref<BattleFxOutputComponent> _readyFx, _preExplosionFx;
    std::vector<Ref<Renderer>> _renderers;
    // Seconds. With a `_blinkTime` of 0, a lit barrel is painted swollen and doesn't blink.
    float _blinkTime = 0.5f, _blinkDecreaseTime = 0.01f;
    Color _friendlyColor, _friendlyColor2, _enemyColor{1, 0, 0}, _enemyColor2{1, 0, 0};
    float _friendlyScale = 1.1f, _enemyScale = 1.2f;
    Color _defaultColor, _disabledColor = Color::Black;
    Ref<ParticleSystem> _enemyPreExplosionParticleSystem;
    FIELDS(ExplosiveBarrelViewComponent, _readyFx, _preExplosionFx, _renderers, _blinkTime,
           _blinkDecreaseTime, _friendlyColor, _friendlyColor2, _friendlyScale, _enemyColor, _enemyColor2,
           _enemyScale, _defaultColor, _disabledColor, _enemyPreExplosionParticleSystem);

    Watch<ITeamOutputComponent> _team{*this};
    Watch<IExplosionBarrelOutputComponent> _barrel{*this};
    double _nexBlinkTime = 0;
    float _currentBlinkPeriod = 0;
    bool _isBlink = false;
};
REGISTER_CONTENT(ExplosiveBarrelViewComponent);

class LaserViewComponent final : public MatchView {
public:
    LaserViewComponent() {
        _state.On<"IsEnabled">([this](bool isEnabled) { Switch(isEnabled); });
        // The end effect comes a little before the laser goes: with 0.15 s left it plays, as that
        // is below 0.2, and the switching off that follows finds it already played.
        _duration.On<"RemainingDuration">([this](float remaining) {
            if (remaining < _endTime) PlayEndEffect();
        });
        _laser.On<"SurfaceNormal">([this](const glm::vec3& normal) {
            _groundNormalObject->SetRotation(Math::LookRotation(normal));
        });
    }

private:
    void OnDisposing() override { Switch(false); }

    void Switch(bool isEnabled) {
        // When switched off, they are cleared as well, so their particles vanish with the beam
        // instead of living out their time.
        for (const auto& system : _particleSystems) {
            if (system)
                isEnabled ? system->Play()
                          : system->Stop(WithChildren::Yes, StopBehavior::StopEmittingAndClear);
        }
        if (_beam) _beam->SetActive(isEnabled);
        // Switching on arms the end effect again. Switching off, also on disposal, plays it unless
        // the duration has already done so.
        isEnabled ? void(_wasEndEffect = false) : PlayEndEffect();
    }

    void PlayEndEffect() {
        // The flag is set before the look at catching up, so an end that passes meanwhile counts
        // as played and isn't made up for later.
        if (std::exchange(_wasEndEffect, true) || IsCatchingUp()) return;
        for (const auto& effect : _endEffects) {
            if (effect) effect->Play();
        }
    }

    std::vector<Ref<ParticleSystem>> _particleSystems, _endEffects;
    Ref<SceneObject> _beam, _groundNormalObject;
    float _endTime = 0.2f;
    FIELDS(LaserViewComponent, _particleSystems, _beam, _endTime, _endEffects, _groundNormalObject);

    Watch<ILaserOutputComponent> _laser{*this};
    Watch<IDurationOutputComponent> _duration{*this};
    Watch<IEnabledStateOutputComponent> _state{*this};
    bool _wasEndEffect = true; ///< a laser that was never on has no end
};
REGISTER_CONTENT(LaserViewComponent);

/// On the camera or above it: the wind is shown around this. Without one, around the camera.
class WindTarget final : public SceneComponent {};
REGISTER_CONTENT(WindTarget);

/// Its particles start a while before each wave, and stop shortly before its end.
class WindViewComponent final : public MatchView {
    void OnUpdate() override {
        if (!IsStarted()) return;
        const float remaining = _wind.Last<"RemainingTime">();
        // With the defaults, it starts once 3 s or less are left outside a wave, and stops once 1
        // s or less is left of the wave. At exactly 0 nothing is decided, and the wind stays as it
        // was.
        if (remaining != 0) Blow(_wind.Last<"IsInWave">() ? remaining > _endTime : remaining <= _warmupTime);
        Camera* camera = Facade().Canvas.Camera();
        if (!_isRunning || !camera) return;
        const auto* target = camera->Object().FindInParents<WindTarget>();
        Object().SetPosition((target ? target->Object() : camera->Object()).Position());
    }

    void OnDisposing() override { Blow(false); }

    void Blow(bool isWanted) {
        // This is called in update after update, so it goes on only when the wish has changed.
        if (std::exchange(_isRunning, isWanted) == isWanted || !_windTransform) return;
        // The direction is taken once, at the start. A force of 0.1 or less hardly has one, so the
        // former rotation stays.
        if (const glm::vec3& force = _wind.Last<"Force">(); isWanted && glm::length(force) > 0.1f)
            _windTransform->SetRotation(Math::LookRotation(force));
        for (ParticleSystem* system : _windTransform->FindAllInTree<ParticleSystem>(Inactive::Include))
            isWanted ? system->Play() : system->Stop();
    }

    Ref<SceneObject> _windTransform;
    float _warmupTime = 3, _endTime = 1;
    FIELDS(WindViewComponent, _windTransform, _warmupTime, _endTime);

    Watch<IWindOutputComponent> _wind{*this};
    bool _isRunning = false;
};
REGISTER_CONTENT(WindViewComponent);

} // namespace Quarvel
