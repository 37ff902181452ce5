#include "presentation/match_views/abilities/ball_ability_view.h"

#include "client/services/audio/audio_component.h"
#include "engine/math/steering.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/time/frame_loop.h"
#include "presentation/match_views/abilities/ability_view.h"
#include "presentation/match_views/effects/renderer_effects.h"

namespace Quarvel {

using namespace Engine;

glm::quat RollBall(const glm::quat& rotation, const glm::vec3& way, float radius, float maxAlignment) {
    glm::vec3 axle = glm::cross(Math::Up, way);
    axle = glm::length(axle) > 0.00001f ? glm::normalize(axle) : glm::vec3(0);
    const glm::quat rolled = Math::FromEuler(axle * glm::degrees(glm::length(way) / radius)) * rotation;
    const glm::vec3 right = rotation * Math::Right;
    const glm::quat aligned = Math::FromToRotation(right, axle) * rolled;
    const float angle = Math::Angle(right, axle);
    return glm::normalize(
        angle <= maxAlignment ? aligned : Math::SlerpUnclamped(rolled, aligned, maxAlignment / angle));
}

class TurnToBallAbilityViewComponent final : public BaseAbilityViewComponent {
public:
    TurnToBallAbilityViewComponent() {
        _hp.On<"Hp">([this](int hp) {
            if (hp < 1) _ballView->TryForceActive(false);
        });
        _ball.On<"IsActivated">([this](bool isActivated) { SetActivated(isActivated); });
        _rolling.On<"Value">([this](float speed) {
            Tell(_rollingSpeedParamName,
                 (speed - _minVelocityValue) / (_maxVelocityValue - _minVelocityValue));
        });
        _rolling.On<"IsGrounded">([this](bool isGrounded) { Tell(_isGroundedParamName, isGrounded); });
    }

private:
    void Init() override {
        BaseAbilityViewComponent::Init();
        if (_rollingSound) _rollingSound->ResetParameters();
        _ballView = Object().FindInTree<BallFxView>(Inactive::Include);
        _ballView->TryForceActive(false);
        Join(UpdateGroup::LateOtherLogic, [this] { Roll(); });
        Join(UpdateGroup::Renderers, [this] { LookLikeHim(); });
    }

    /// Who was knocked out of it comes back without.
    void OnEnable() override {
        if (_ballView && !_isActivated) _ballView->TryForceActive(false);
    }

    void OnDisposing() override {
        BaseAbilityViewComponent::OnDisposing();
        _hiding.Drop();
    }

    void SetActivated(bool isActivated) {
        if (std::exchange(_isActivated, isActivated) == isActivated) return;
        _hiding.Drop();
        UpdateSound();
        const bool isAlive = _hp.Last<"Hp">() > 0;
        if (isActivated && isAlive) {
            _hiding = HideModelSoon();
            _prevPos = Object().Position();
            _ballView->Object().LocalRotation = Character->RuntimeInfo()->Transform->Rotation();
        } else {
            Character->RuntimeInfo()->SetIsInRollingBall(false);
        }
        if (!isAlive) return;
        _ballView->PlayAnimation(isActivated);
        if (_dust) _dust->Play();
    }

    Task<> HideModelSoon() {
        co_await MainLoop().After(_modelDisableDelay);
        Character->RuntimeInfo()->SetIsInRollingBall(true);
    }

    void Tell(const std::string& parameter, float value) {
        if (_rollingSound) _rollingSound->SetParameter({parameter, value});
        UpdateSound();
    }

    void UpdateSound() {
        const bool isRolling = _isActivated && _rolling.Last<"Value">() > _minVelocityValue;
        if (_rollingSound && _rollingSound->IsActive() != isRolling)
            isRolling ? _rollingSound->Play() : _rollingSound->Stop();
    }

    void Roll() {
        if (!_isActivated) return;
        if (auto* body = Character->Object().Find<IAnimatedBody>()) body->RollUp();
        SceneObject& ball = _ballView->Object();
        if (!ball.IsActive()) return;
        const glm::vec3 position = Object().Position();
        Object().SetRotation(Math::Identity);
        ball.LocalRotation = RollBall(ball.LocalRotation, position - std::exchange(_prevPos, position),
                                      _sphereRadius, _visualAlignSpeed * FrameTime());
    }

    /// Whatever marks him or shows him through walls does so with the ball.
    void LookLikeHim() {
        if (!_ballView->Object().IsActive()) return;
        const Renderer& hero = *Character->RuntimeInfo()->MainRenderers().at(0);
        for (Renderer* shell : _ballView->Object().FindAllInTree<Renderer>()) {
            shell->Materials = hero.Materials;
            shell->Overrides = hero.Overrides;
        }
    }

    float _modelDisableDelay = 0.5f;
    float _visualAlignSpeed = 180; ///< degrees a second
    float _minVelocityValue = 3, _maxVelocityValue = 13;
    float _sphereRadius = 1;
    Ref<ParticleSystem> _dust; ///< of either change
    Ref<AudioComponent> _rollingSound;
    std::string _rollingSpeedParamName, _isGroundedParamName;
    FIELDS_OF(TurnToBallAbilityViewComponent, BaseAbilityViewComponent, _modelDisableDelay, _visualAlignSpeed,
              _minVelocityValue, _maxVelocityValue, _sphereRadius, _dust, _rollingSound,
              _rollingSpeedParamName, _isGroundedParamName);

    Watch<IHpOutputComponent> _hp{*this};
    Watch<IBallAbilityOutputComponent> _ball{*this};
    Watch<IBallAbilityParamsOutputComponent> _rolling{*this};
    Ref<BallFxView> _ballView;
    Task<> _hiding;
    glm::vec3 _prevPos{0};
    bool _isActivated = false;
};
REGISTER_CONTENT(TurnToBallAbilityViewComponent);

} // namespace Quarvel
