// Plays a hero's animation from the parameters that the match sends, and adds those that the client can tell
// by itself: a flinch when he is hit, a recoil when he shoots.
#include "engine/core/flags.h"
#include "engine/math/numbers.h"
#include "engine/time/frame_loop.h"
#include "foundation/characters/animation_controller.h"
#include "foundation/characters/character_settings.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/abilities/ability_view.h"
#include "presentation/match_views/characters/balance.h"
#include "presentation/match_views/characters/both_hands.h"
#include "presentation/match_views/characters/character_view.h"
#include "presentation/match_views/characters/gait.h"
#include "presentation/match_views/characters/weapon_aim.h"

namespace Quarvel {

using namespace Engine;

enum class EAssistantAnimation { None = 0, Shooting = 1, Hit = 2 };
ENUM_NAMES(EAssistantAnimation, None, Shooting, Hit);

class CharacterAnimationViewComponent final : public MatchView, public IAnimatedBody {
    using Type = EAnimationParameterType;

public:
    CharacterAnimationViewComponent() : MatchView(Target::Character) {}

    void SetTrigger(EAnimationParameter trigger) override {
        if (_runtimeController && _runtimeController->HasParameter(trigger))
            _runtimeController->SetTrigger(trigger);
    }

private:
    void Init() override {
        if (!IsEnabled() || !_controller) return;
        _runtimeController = _controller->Create();
        _character = Object().Find<BaseBodyView>();
        FollowParameters();
        _hp.On<"Hp">([this](int hp) { SetHp(hp); });
        if (HasAny(_assistantAnimationComponents, EAssistantAnimation::Shooting)) FollowShots();
        Disposables += Facade().Taunts.OnShowTaunt(PlayerNetworkId, [this](int taunt, bool isNew) {
            if (taunt == 0 || !isNew || _lastHp <= 0 || !Object().IsActive()) return;
            _runtimeController->ResetTrigger(EAnimationParameter::TauntCancel); // a shot may have left it set
            SetTrigger(EAnimationParameter::Taunt);
        });
        Join(UpdateGroup::Animation, [this] { LayerUpdate(); });
    }

    void OnEnable() override {
        _forceVisible = true;
        const SceneObject* item =
            _character ? _character->RuntimeInfo()->TryGetTransform(SkeletonSlot::ItemRight) : nullptr;
        const auto* weapon = item ? item->FindInTree<WeaponViewSettings>(Inactive::Include) : nullptr;
        _secondGrip = weapon ? weapon->SecondGrip : nullptr;
        _muzzle = weapon ? weapon->BulletStartPoint : nullptr;
    }

    void FollowParameters() {
        IAnimationRuntimeController& runtime = *_runtimeController;
        _parameters.On<"TriggerParameters">([&runtime](int index, bool isSet) {
            int id = runtime.GetParameterId(Type::Trigger, index);
            isSet ? runtime.SetTrigger(id) : runtime.ResetTrigger(id);
        });
        const int dashing = runtime.GetParameterId(EAnimationParameter::IsDashing);
        _parameters.On<"BoolParameters">([=, this, &runtime](int index, bool value) {
            const int id = runtime.GetParameterId(Type::Boolean, index);
            runtime.SetBool(id, value);
            if (id == dashing) _isDashing = value;
        });
        _parameters.On<"IntParameters">([&runtime](int index, int value) {
            runtime.SetInt(runtime.GetParameterId(Type::Integer, index), value);
        });
        const int forward = runtime.GetParameterId(EAnimationParameter::ForwardSpeed);
        const int strafe = runtime.GetParameterId(EAnimationParameter::StrafeSpeed);
        const int turn = runtime.GetParameterId(EAnimationParameter::TurnSpeed);
        const int aim = runtime.GetParameterId(EAnimationParameter::AimWeight);
        _parameters.On<"FloatParameters">([=, this, &runtime](int index, float value) {
            const int id = runtime.GetParameterId(Type::Float, index);
            if (id == turn) _turn = value;
            if (id == aim) _aim = value;
            runtime.SetFloat(id, value);
            if (id == forward) _way.y = value;
            if (id == strafe) _way.x = value;
        });
    }

    void FollowShots() {
        _fire.On<"Shot">([this](const ShotParams&) {
            SetTrigger(EAnimationParameter::Fire);
            SetTrigger(EAnimationParameter::TauntCancel);
        });
        if (!_runtimeController->HasParameter(EAnimationParameter::IsFiring)) return;
        auto updateFiring = [this](const auto&) {
            const auto& targets = _targets.Last<"TargetNetworkIds">();
            bool isFiring =
                targets && !targets->empty() && _modifier.Last<"WeaponModifierEnablePercent">() > 0;
            if (std::exchange(_isFiring, isFiring) != isFiring)
                _runtimeController->SetBool(EAnimationParameter::IsFiring, isFiring);
        };
        _targets.On<"TargetNetworkIds">(updateFiring);
        _modifier.On<"WeaponModifierEnablePercent">(updateFiring);
    }

    void SetHp(int hp) {
        bool isHit = std::exchange(_lastHp, hp) > hp &&
                     HasAny(_assistantAnimationComponents, EAssistantAnimation::Hit);
        double now = MainLoop().Clock.RealTime;
        if (!isHit || now <= _nextAvailableHitTime) return;
        _nextAvailableHitTime = now + _animationGameplaySettingsPreset->HitAnimationCooldown;
        _runtimeController->SetTrigger(EAnimationParameter::Hit);
    }

    /// For a while after his last target he still aims the same way. An ability has his hands until what he
    /// throws is gone, and takes none of that while.
    void FollowTarget(const SceneObject& body, float freeHands) {
        constexpr float stay = 1, throwing = 0.22f, back = 0.1f; // seconds
        const auto& ids = _targets.Last<"TargetNetworkIds">();
        const BaseEntityView* target =
            ids && !ids->empty() ? Facade().CurrentTarget.GetTarget(ids->front()) : nullptr;
        if (target) _target = glm::inverse(body.Rotation()) * (target->TargetPosition() - body.Position());
        _sinceTarget = target ? 0 : _sinceTarget + freeHands * FrameTime();
        const float wanted = _sinceTarget < stay && !_isDashing;
        _pointing = glm::mix(wanted, _pointing, std::exp(-(wanted > 0 ? 20 : 6) * FrameTime()));
        _acting = freeHands < 1 ? _acting + FrameTime() : 0;
        _aimingHand = _pointing * std::max(freeHands, Math::Clamp01((_acting - throwing) / back));
    }

    /// The dead don't move, and nobody poses the bones of a hero who isn't seen.
    void LayerUpdate() {
        if (_lastHp < 1) return;
        const float settled = std::exp(-10 * FrameTime());
        const bool isFree = _isDashing || !_ground.Last<"IsGrounded">(); // the left hand, to keep his balance
        const float wanted = isFree ? 0 : std::max(_aim, std::min(2 * glm::length(_way), 1.f));
        _bothHands = glm::mix(wanted, _bothHands, settled);
        _run = glm::mix(_way, _run, settled);
        // Who turns on the spot steps by himself.
        _runtimeController->SetFloat(EAnimationParameter::TurnSpeed, glm::length(_way) > 0.2f ? _turn : 0);
        _runtimeController->Update(FrameTime() * _gait->Pace(_run));
        const CharacterRuntimeInfo& info = *_character->RuntimeInfo();
        const SceneObject& root = *info.BonesRoot;
        const float freeHands = 1 - _runtimeController->LayerWeight("Action");
        FollowTarget(root, freeHands);
        auto isSeen = [](const Ref<Renderer>& renderer) { return renderer->IsVisible(); };
        if (std::exchange(_forceVisible, false) || std::ranges::any_of(info.MainRenderers(), isSeen)) {
            info.SetResult(_runtimeController->LastSimulationResult());
            _gait->Apply(info, _run);
            _balance.Apply(info, _ground.Last<"IsGrounded">(), FrameTime());
            if (_muzzle)
                PointWeapon(info, *_muzzle, root.Position() + root.Rotation() * _target, _aimingHand);
            if (_secondGrip) HoldWithBothHands(info, *_secondGrip, freeHands * _bothHands);
        } else {
            _balance.Reset();
        }
    }

    Ref<BaseAnimationController> _controller;
    Ref<Gait> _gait;
    Ref<QuarvelAnimationGameplaySettingsPreset> _animationGameplaySettingsPreset;
    EAssistantAnimation _assistantAnimationComponents{};

    Watch<IAnimationParametersOutputComponent> _parameters{*this};
    Watch<IGroundedOutputComponent> _ground{*this};
    Watch<IHpOutputComponent> _hp{*this};
    Watch<IWeaponFireOutputComponent> _fire{*this};
    Watch<IWeaponModifierEnablePercentOutputComponent> _modifier{*this};
    Watch<ICurrentTargetsOutputComponent> _targets{*this};

    std::unique_ptr<IAnimationRuntimeController> _runtimeController;
    Ref<BaseBodyView> _character;
    int _lastHp = 0;
    double _nextAvailableHitTime = 0;
    bool _isFiring = true;
    bool _forceVisible = false;
    Balance _balance;
    Ref<SceneObject> _secondGrip, _muzzle;
    glm::vec3 _target{0};                  // the last one's place, seen from him
    float _sinceTarget = 100, _acting = 0; // seconds
    float _pointing = 0, _aimingHand = 0;  // how far the weapon would be on its way there, and is
    float _turn = 0, _aim = 0;             // as sent
    bool _isDashing = false;
    float _bothHands = 0;       // how far the left hand is on its way to the grip
    glm::vec2 _way{0}, _run{0}; // as sent, and as shown: right and forward, in shares of the usual run

    FIELDS(CharacterAnimationViewComponent, _controller, _gait, _animationGameplaySettingsPreset,
           _assistantAnimationComponents);
};
REGISTER_CONTENT(CharacterAnimationViewComponent);

} // namespace Quarvel
