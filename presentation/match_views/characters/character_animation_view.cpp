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
#include "presentation/match_views/characters/bearing.h"
#include "presentation/match_views/characters/blows.h"
#include "presentation/match_views/characters/both_hands.h"
#include "presentation/match_views/characters/character_view.h"
#include "presentation/match_views/characters/exertion.h"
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
    void HoldOn(const glm::vec3& place, bool drawsHim) override { _exertion.HoldOn(place, drawsHim); }

private:
    void Init() override {
        if (!IsEnabled() || !_controller) return;
        _runtimeController = _controller->Create();
        _character = Object().Find<BaseBodyView>();
        _seconds = static_cast<float>(PlayerNetworkId % 7); // or two of a kind would breathe as one
        FollowParameters();
        _hp.On<"Hp">([this](int hp) { SetHp(hp); });
        if (HasAny(_assistantAnimationComponents, EAssistantAnimation::Shooting)) FollowShots();
        Disposables += Facade().Taunts.OnShowTaunt(PlayerNetworkId, [this](int taunt, bool isNew) {
            if (taunt == 0 || !isNew || _lastHp <= 0 || !Object().IsActive()) return;
            _runtimeController->ResetTrigger(EAnimationParameter::TauntCancel); // a shot may have left it set
            SetTrigger(EAnimationParameter::Taunt);
        });
        Disposables +=
            Facade().Events.Of(PlayerNetworkId).Hit.Subscribe([this](int, int, const glm::vec3& attacker) {
                _attacker = attacker;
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
        _kick = weapon ? weapon->Kick : 0;
        _isBeam = weapon && weapon->IsBeam;
        _blows = {};
        _hasShot = false;
        _exertion = {};
        _lost = _pointing = 0;
        _sinceTarget = 100;
    }

    void FollowParameters() {
        IAnimationRuntimeController& runtime = *_runtimeController;
        _parameters.On<"TriggerParameters">([this, &runtime](int index, bool isSet) {
            int id = runtime.GetParameterId(Type::Trigger, index);
            isSet ? runtime.SetTrigger(id) : runtime.ResetTrigger(id);
            using enum EAnimationParameter;
            for (EAnimationParameter deed : {Ability1, Ability2, AbilityUlt, Melee})
                if (isSet && id == runtime.GetParameterId(deed)) _exertion.Begin(deed);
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
        _parameters.On<"FloatParameters">([=, this, &runtime](int index, float value) {
            const int id = runtime.GetParameterId(Type::Float, index);
            if (id == turn) _turn = value;
            runtime.SetFloat(id, value);
            if (id == forward) _way.y = value;
            if (id == strafe) _way.x = value;
        });
    }

    void FollowShots() {
        _fire.On<"Shot">([this](const ShotParams&) {
            _hasShot = true;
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
        const int lost = std::exchange(_lastHp, hp) - hp;
        bool isHit = lost > 0 && HasAny(_assistantAnimationComponents, EAssistantAnimation::Hit);
        if (isHit)
            _lost += static_cast<float>(lost) / static_cast<float>(std::max(_hp.Last<"MaxHp">(), lost));
        double now = MainLoop().Clock.RealTime;
        if (!isHit || now <= _nextAvailableHitTime) return;
        _nextAvailableHitTime = now + _animationGameplaySettingsPreset->HitAnimationCooldown;
        _runtimeController->SetTrigger(EAnimationParameter::Hit);
    }

    /// For a while after his last target he still aims, and comes to point straight ahead. An ability has his
    /// hands until what he throws is gone, and takes none of that while.
    void FollowTarget(const SceneObject& body, float freeHands) {
        constexpr float stay = 1, throwing = 0.22f, back = 0.1f; // seconds
        const auto& ids = _targets.Last<"TargetNetworkIds">();
        const BaseEntityView* target =
            ids && !ids->empty() ? Facade().CurrentTarget.GetTarget(ids->front()) : nullptr;
        _target = target ? glm::inverse(body.Rotation()) * (target->TargetPosition() - body.Position())
                         : glm::mix(glm::vec3(0, 1, 8), _target, std::exp(-8 * FrameTime()));
        _sinceTarget = target ? 0 : _sinceTarget + freeHands * FrameTime();
        const float wanted = _sinceTarget < stay && !_isDashing;
        _pointing = glm::mix(wanted, _pointing, std::exp(-(wanted > 0 ? 20 : 6) * FrameTime()));
        if (freeHands < 1 && _acting == 0) _balance.Gather();
        _acting = freeHands < 1 ? _acting + FrameTime() : 0;
        _aimingHand = _pointing * std::max(freeHands, Math::Clamp01((_acting - throwing) / back));
    }

    /// Whoever isn't known to have hit him stands before him.
    void FeelBlows(const SceneObject& body) {
        constexpr float beat = 0.1f; // seconds between the kicks of a beam
        const glm::vec3 ahead = body.Rotation() * Math::Forward;
        _burning = _isBeam && _isFiring ? _burning + FrameTime() : 0;
        if (_burning > beat) {
            _burning = std::fmod(_burning, beat);
            _hasShot = true;
        }
        if (std::exchange(_hasShot, false)) {
            _blows.Shoot(_kick);
            _balance.Push(-0.1f * _kick * ahead);
        }
        const float lost = std::exchange(_lost, 0.f);
        const auto attacker = std::exchange(_attacker, {});
        if (lost <= 0) return;
        glm::vec3 way = attacker ? body.Position() - *attacker : -ahead;
        way.y = 0;
        way = glm::length(way) > 0.1f ? glm::normalize(way) : -ahead;
        _blows.Hit(glm::inverse(body.Rotation()) * way, lost);
        _balance.Push(way * lost);
    }

    /// The dead don't move, and nobody poses the bones of a hero who isn't seen.
    void LayerUpdate() {
        if (_lastHp < 1) return;
        const float settled = std::exp(-10 * FrameTime());
        const bool isGrounded = _ground.Last<"IsGrounded">();
        _onFeet = glm::mix(isGrounded && !_isDashing ? 1.f : 0.f, _onFeet, settled);
        _run = glm::mix(_way, _run, settled);
        // Who turns on the spot steps by himself.
        _runtimeController->SetFloat(EAnimationParameter::TurnSpeed, glm::length(_way) > 0.2f ? _turn : 0);
        _runtimeController->Update(FrameTime() * _gait->Pace(_run));
        const CharacterRuntimeInfo& info = *_character->RuntimeInfo();
        const SceneObject& root = *info.BonesRoot;
        const float freeHands = 1 - _runtimeController->LayerWeight("Action");
        FollowTarget(root, freeHands);
        FeelBlows(root);
        auto isSeen = [](const Ref<Renderer>& renderer) { return renderer->IsVisible(); };
        if (std::exchange(_forceVisible, false) || std::ranges::any_of(info.MainRenderers(), isSeen)) {
            info.SetResult(_runtimeController->LastSimulationResult());
            _gait->Apply(info, _run);
            const float moving = std::min(2 * glm::length(_run), 1.f);
            _bearing->Wait(info, (1 - moving) * _onFeet, _seconds += FrameTime());
            _exertion.Apply(info, (1 - moving) * _onFeet, FrameTime());
            _balance.Apply(info, isGrounded, FrameTime());
            // A free left hand swings as he runs, and keeps his balance in the air.
            const float carrying = freeHands * (1 - _pointing);
            _bearing->Carry(info, carrying, _secondGrip ? 0 : carrying * (1 - 0.5f * moving) * _onFeet);
            _exertion.Reach(info, 1 - _pointing);
            _blows.Apply(info, FrameTime());
            if (_muzzle) {
                PointWeapon(info, *_muzzle, root.Position() + root.Rotation() * _target, _aimingHand);
                _blows.KickWeapon(info, *_muzzle);
            }
            if (_secondGrip) HoldWithBothHands(info, *_secondGrip, freeHands * _onFeet);
        } else {
            _balance.Reset();
            _blows = {};
            _exertion = {};
        }
    }

    Ref<BaseAnimationController> _controller;
    Ref<Gait> _gait;
    Ref<Bearing> _bearing;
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
    Blows _blows;
    Exertion _exertion;
    bool _hasShot = false; // since the last frame
    float _lost = 0;       // of his health, since then
    float _kick = 0;       // of his weapon
    bool _isBeam = false;
    float _burning = 0;                 // seconds since its last kick
    std::optional<glm::vec3> _attacker; // where he stood, if it was a hero
    Ref<SceneObject> _secondGrip, _muzzle;
    glm::vec3 _target{0};                  // the last one's place, seen from him
    float _sinceTarget = 100, _acting = 0; // seconds
    float _pointing = 0, _aimingHand = 0;  // how far the weapon would be on its way there, and is
    float _turn = 0;                       // as sent
    float _seconds = 0;                    // in which he has been seen
    bool _isDashing = false;
    float _onFeet = 0;          // how far he is over his last jump or dash
    glm::vec2 _way{0}, _run{0}; // as sent, and as shown: right and forward, in shares of the usual run

    FIELDS(CharacterAnimationViewComponent, _controller, _gait, _bearing, _animationGameplaySettingsPreset,
           _assistantAnimationComponents);
};
REGISTER_CONTENT(CharacterAnimationViewComponent);

} // namespace Quarvel
