/*
 * Shows the hero as a rolling ball while the ability is on. SetActivated swaps his model for the
 * ball and back. In between, Roll takes the way covered since the last frame and derives from it
 * the ball's turning, its stretch and the dust. Bounce holds the state of the spring, which Roll
 * feeds with the velocity and Hit with shots, and Shape puts its result on the scene objects.
 */
#include "presentation/match_views/abilities/ball_ability_view.h"

#include "client/services/audio/audio_component.h"
#include "engine/math/steering.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/time/frame_loop.h"
#include "presentation/match_views/abilities/ability_view.h"
#include "presentation/match_views/characters/blows.h"
#include "presentation/match_views/effects/renderer_effects.h"

namespace Quarvel {

using namespace Engine;

// Rolls the ball about the level axle across its way, then brings its own right side nearer to
// that axle, by maxAlignment degrees at most. A way of 0.5 at a radius of 1 is half a radian,
// about 28.6 degrees.
glm::quat RollBall(const glm::quat& rotation, const glm::vec3& way, float radius, float maxAlignment) {
    glm::vec3 axle = glm::cross(Math::Up, way);
    // At rest, or going straight up or down, there is no axle to normalize, and a zero one adds no
    // roll.
    axle = glm::length(axle) > 0.00001f ? glm::normalize(axle) : glm::vec3(0);
    const glm::quat rolled = Math::FromEuler(axle * glm::degrees(glm::length(way) / radius)) * rotation;
    const glm::vec3 right = rotation * Math::Right;
    const glm::quat aligned = Math::FromToRotation(right, axle) * rolled;
    const float angle = Math::Angle(right, axle);
    // With 30 degrees to go and 3 allowed, it takes a tenth of the turn. An angle of 0 goes the
    // first way, so nothing is divided by it.
    return glm::normalize(
        angle <= maxAlignment ? aligned : Math::SlerpUnclamped(rolled, aligned, maxAlignment / angle));
}

namespace {

/// A ball gives in where it hits something, springs back, and is drawn out by its speed.
class Bounce {
public:
    /// How much longer it is along its Axis.
    float Follow(const glm::vec3& velocity, float seconds) {
        constexpr float following = 12, hard = 4, hardest = 10; // metres a second
        constexpr float longest = 0.16f, slight = 0.5f;
        // _pace lags behind the velocity, so a sudden change opens a gap between them, while a
        // gentle one hardly does.
        _pace = Math::Approach(_pace, velocity, following, seconds);
        _since += seconds;
        const glm::vec3 change = velocity - _pace;
        const float blow = glm::length(change), speed = glm::length(velocity);
        // A gap of 6 gives a power of 0.6, and from 10 on it is 1. For the first 0.225 seconds
        // after a blow no other is taken, so the spring can be seen.
        if (blow > hard && _since > Settled / 2) {
            Axis = change / blow;
            _power = std::min(blow / hardest, 1.f);
            _since = _long = _light = 0;
            // Caught up at once, or the same change would count as a blow again.
            _pace = velocity;
        }
        // A fading swing that flattens first. At full power the ball is about 36% shorter after
        // 0.06 seconds and about 14% longer after 0.22; by 0.45 little is left.
        if (_since < Settled) return -0.55f * _power * std::exp(-6 * _since) * std::sin(20 * _since);
        // A very slow ball keeps its axis, as the direction of so small a velocity is unsteady,
        // and that of none can't be had.
        if (speed > slight) Axis = velocity / speed;
        // At 5 metres a second it tends to 0.1, and from 8 on to the limit of 0.16.
        return _long = Math::Approach(_long, std::min(0.02f * speed, longest), 8, seconds);
    }

    /// Others' shots flatten it on the floor, and it hops, which is seen from any side.
    void Hit(float share) {
        // The root lifts small shares: 0.04 gives 0.32, 0.01 is raised to 0.3, and from about 0.39
        // on it is 1.
        const float power = glm::clamp(1.6f * std::sqrt(share), 0.3f, 1.f);
        if (_since < Settled / 2 && power <= _power) return; // or a beam would hold it down
        Axis = Math::Up;
        _power = power;
        _light = FlashOfHit(share);
        _since = _long = 0;
    }
    /// How bright they make it.
    float Flash() const { return _light * ShareOfFlash(_since); }

    glm::vec3 Axis = Math::Up;

private:
    static constexpr float Settled = 0.45f; // seconds

    glm::vec3 _pace{0};           // its velocity of late
    // _since begins past Settled, so a new Bounce doesn't swing from a blow that never was.
    float _power = 0, _since = 1; // of the last blow, and seconds since
    float _long = 0;              // by its speed
    float _light = 0;             // of the last hit
};

} // namespace

class TurnToBallAbilityViewComponent final : public BaseAbilityViewComponent, public IBallBody {
public:
    TurnToBallAbilityViewComponent() {
        _hp.On<"Hp">([this](int hp) {
            if (hp < 1) _ballView->TryForceActive(false);
        });
        _ball.On<"IsActivated">([this](bool isActivated) { SetActivated(isActivated); });
        _rolling.On<"Value">([this](float speed) {
            // From 3 to 13, a speed of 8 is told as 0.5. Speeds beyond the ends go below 0 or
            // above 1, as nothing is cut here.
            Tell(_rollingSpeedParamName,
                 (speed - _minVelocityValue) / (_maxVelocityValue - _minVelocityValue));
        });
        _rolling.On<"IsGrounded">([this](bool isGrounded) { Tell(_isGroundedParamName, isGrounded); });
    }

    void Hit(float share) override { _bounce.Hit(share); }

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
        // The ball is checked because the view may be enabled before Init has found it.
        if (_ballView && !_isActivated) _ballView->TryForceActive(false);
    }

    void OnDisposing() override {
        BaseAbilityViewComponent::OnDisposing();
        _hiding.Drop();
    }

    void SetActivated(bool isActivated) {
        if (std::exchange(_isActivated, isActivated) == isActivated) return;
        // Whoever switches back within the delay would otherwise have his model hidden after he
        // has left the ball.
        _hiding.Drop();
        UpdateSound();
        _bounce = {};
        // Needs the fresh _bounce, whose Axis is up: together with a stretch of 0 it takes off the
        // last tilt and scale.
        Shape(0);
        const bool isAlive = _hp.Last<"Hp">() > 0;
        if (isActivated && isAlive) {
            _hiding = HideModelSoon();
            // Starts from here, or the first step would hold all the way he went on foot since the
            // last time.
            _prevPos = Object().Position();
            _rolled = Character->RuntimeInfo()->Transform->Rotation();
        } else {
            Character->RuntimeInfo()->SetIsInRollingBall(false);
        }
        // Sound, shape and model are put right for the dead as well, but the change itself is
        // played for the living alone.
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
        // Acts on a change alone, as this runs at each report of the speed, and the sound would
        // start over every time.
        if (_rollingSound && _rollingSound->IsActive() != isRolling)
            isRolling ? _rollingSound->Play() : _rollingSound->Stop();
    }

    void Roll() {
        if (!_isActivated) return;
        if (auto* body = Character->Object().Find<IAnimatedBody>()) body->RollUp();
        SceneObject& ball = _ballView->Object();
        if (!ball.IsActive()) return;
        const float seconds = FrameTime();
        // The velocity is divided by this. Leaving before _prevPos moves on keeps the way for the
        // next frame.
        if (seconds <= 0) return;
        const glm::vec3 position = Object().Position();
        glm::vec3 way = position - std::exchange(_prevPos, position);
        // So long a leap is no rolling: it neither turns the ball, nor stretches it, nor raises
        // dust.
        if (glm::length(way) > FarthestStep) way = {};
        // 180 degrees a second make 3 in a frame of a sixtieth.
        _rolled = RollBall(_rolled, way, _sphereRadius, _visualAlignSpeed * seconds);
        Shape(_bounce.Follow(way / seconds, seconds));
        if (_rolling.Last<"IsGrounded">()) RaiseDust(position, way, seconds);
    }

    /// Longer by a share, or flatter against what it has hit.
    void Shape(float stretch) {
        SceneObject& ball = _ballView->Object();
        Object().SetRotation(Math::FromToRotation(Math::Up, _bounce.Axis));
        // It gets thinner as it gets longer, which keeps its volume nearly the same: 0.1 makes it
        // 1.1 long and 0.95 wide.
        Object().LocalScale = glm::vec3(1 - 0.5f * stretch, 1 + stretch, 1 - 0.5f * stretch);
        // A flattened ball moves towards what it hit, so that its side stays there: at -0.36 it
        // reaches 0.64 of the radius from its centre, which shifts by the other 0.36. Stretched
        // upwards it hops, at 0.14 by 0.35 of the radius; a level stretch lifts nothing.
        const float lifted = std::min(stretch, 0.f) + 2.5f * std::max(stretch * _bounce.Axis.y, 0.f);
        // The division undoes the scale that the parent has just been given along this axis.
        ball.LocalPosition.y = lifted * _sphereRadius / (1 + stretch);
        // Set in the world after the parent has turned, or the tilt towards the axis would turn
        // the ball too.
        ball.SetRotation(_rolled);
    }

    /// To both sides, where the ball doesn't hide it.
    void RaiseDust(const glm::vec3& place, const glm::vec3& way, float seconds) {
        constexpr float apart = 0.9f; // metres
        const float far = glm::length(way);
        // Slower than _minVelocityValue it raises none, and so a way of 0 isn't divided by below.
        if (!_dust || far < _minVelocityValue * seconds) return;
        const glm::vec3 ahead = way / far, aside = glm::cross(ahead, Math::Up);
        // Goes by distance, not by frames, and keeps the rest: 0.8 left over and 1.2 more make two
        // puffs and leave 0.2.
        for (_rolledFar += far; _rolledFar > apart; _rolledFar -= apart) {
            _dustSide = -_dustSide;
            // Starts low at the ball's flank and takes 0.3 of its velocity along, so it falls
            // behind while it drifts outwards and up.
            _dust->Emit(1, {.Position = place + _sphereRadius * (0.8f * _dustSide * aside - 0.9f * Math::Up),
                            .Velocity = 0.3f / seconds * way + 3 * _dustSide * aside + Math::Up});
        }
    }

    /// Whatever marks him or shows him through walls does so with the ball.
    void LookLikeHim() {
        if (!_ballView->Object().IsActive()) return;
        const Renderer& hero = *Character->RuntimeInfo()->MainRenderers().at(0);
        for (Renderer* shell : _ballView->Object().FindAllInTree<Renderer>()) {
            shell->Materials = hero.Materials;
            shell->Overrides = hero.Overrides;
            // After the hero's overrides have been copied, or they would replace the flash.
            shell->Overrides.SetFloat("_Flash", _bounce.Flash());
        }
    }

    float _modelDisableDelay = 0.5f;
    float _visualAlignSpeed = 180; ///< degrees a second
    // The lower one is also the speed from which the ball sounds and raises dust.
    float _minVelocityValue = 3, _maxVelocityValue = 13;
    float _sphereRadius = 1;
    Ref<ParticleSystem> _dust; ///< of either change, and as it rolls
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
    glm::quat _rolled = Math::Identity; // in the world
    Bounce _bounce;
    float _rolledFar = 0, _dustSide = 1; // since the last dust, and on which side that was
    bool _isActivated = false;
};
REGISTER_CONTENT(TurnToBallAbilityViewComponent);

} // namespace Quarvel
