// Plays a hero's animation from the parameters that the match sends, and adds those that the client can tell
// by itself: a flinch when he is hit, a recoil when he shoots.
#include "engine/core/flags.h"
#include "engine/math/rotation.h"
#include "engine/time/frame_loop.h"
#include "foundation/characters/animation_controller.h"
#include "foundation/characters/character_settings.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/above_floor.h"
#include "presentation/match_views/characters/body_motion.h"
#include "presentation/match_views/characters/character_view.h"
#include "presentation/match_views/characters/footing.h"
#include "presentation/match_views/characters/rising.h"
#include "presentation/match_views/characters/weapon_aim.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

enum class EAssistantAnimation { None = 0, Shooting = 1, Hit = 2 };
ENUM_NAMES(EAssistantAnimation, None, Shooting, Hit);

// What the match sends goes into _runtimeController or _state as it arrives, and LayerUpdate makes
// a pose of both once a frame. It carries a rise on, runs the controller, tells _motion how he
// stands, and then lays clips, motion and floor on the bones one after another. The bones are his
// ragdoll's while that is shown during a rise, and his own otherwise.
class CharacterAnimationViewComponent final : public MatchView, public IAnimatedBody {
    using Type = EAnimationParameterType;

public:
    CharacterAnimationViewComponent() : MatchView(Target::Character) {}

    // Does nothing before Init has made the controller, or if this controller has no such trigger,
    // so callers needn't check.
    void SetTrigger(EAnimationParameter trigger) override {
        if (_runtimeController && _runtimeController->HasParameter(trigger))
            _runtimeController->SetTrigger(trigger);
    }
    void HoldOn(const glm::vec3& place, bool drawsHim) override { _motion.Exertion.HoldOn(place, drawsHim); }
    void React(Reaction reaction) override { _motion.Exertion.React(reaction); }
    // Holds for one frame: LayerUpdate clears it once _motion has seen it, so whoever lifts him
    // has to call this again each frame. The same goes for RollUp.
    void Soar() override { _state.IsOnJet = true; }
    void RollUp() override { _state.IsBall = true; }
    void Brake(const glm::vec3& speed) override { _motion.Brake(speed); }

private:
    void Init() override {
        if (!IsEnabled() || !_controller) return;
        _rising = {};
        _level = Object().Scene()->Top.FindInTree<LevelDressing>();
        // Has to exist before FollowParameters and FollowShots, which look parameters up in it.
        // The handlers for parameters keep a reference to it, so it must live as long as they are
        // subscribed.
        _runtimeController = _controller->Create();
        _character = Object().Find<BaseBodyView>();
        _footing = Object().Find<Footing>();
        FollowParameters();
        _bodyState.On<"CurrentBodyState">([this](const BodyStateNetworkData& state) {
            if (state.CurrentState == EBodyState::Ragdoll) _rising.KnockDown();
        });
        _hp.On<"Hp">([this](int hp) { SetHp(hp); });
        _point.On<"OwnerTeam">([this](Team owner) {
            if (_player.Last<"IsNearObjective">() && owner == Facade().Helper.GetTeam(PlayerNetworkId) &&
                !IsCatchingUp())
                React(Reaction::Triumph);
        });
        if (HasAny(_assistantAnimationComponents, EAssistantAnimation::Shooting)) FollowShots();
        Disposables += Facade().Taunts.OnShowTaunt(PlayerNetworkId, [this](int taunt, bool isNew) {
            if (taunt == 0 || !isNew || _lastHp <= 0 || !Object().IsActive()) return;
            _runtimeController->ResetTrigger(EAnimationParameter::TauntCancel); // a shot may have left it set
            SetTrigger(EAnimationParameter::Taunt);
        });
        Disposables += Facade()
                           .Events.Of(PlayerNetworkId)
                           .SeenHit.Subscribe([this](int damage, int, const glm::vec3& attacker) {
                               // Only the attacker and the flash come from here; the lost health
                               // reaches _motion through SetHp. The divisor below is at least 1,
                               // so a MaxHp of 0 does no harm.
                               _motion.SetAttacker(attacker);
                               _motion.LightUp(float(damage) / float(std::max(_hp.Last<"MaxHp">(), 1)));
                           });
        Join(UpdateGroup::Animation, [this] { LayerUpdate(); });
        Join(UpdateGroup::LateOtherLogic, [this] {
            const CharacterRuntimeInfo& body = *_character->RuntimeInfo();
            if (_level && IsRunning() && body.IsSeen()) KeepLooseAboveFloor(body, *_level);
        });
    }

    void OnEnable() override {
        _forceVisible = true;
        // In the middle of a rise he keeps the _motion that he has; otherwise he gets a fresh one
        // below.
        if (_rising.IsGoingOn()) return; // so far his ragdoll was shown
        const SceneObject* item =
            _character ? _character->RuntimeInfo()->TryGetTransform(SkeletonSlot::ItemRight) : nullptr;
        // The id decides for how long he seems to have been seen: 10 gives 3 seconds. IsSolid is
        // set after this, because the assignment replaces all of _motion, its callback included.
        _motion = {item ? item->FindInTree<WeaponViewSettings>(Inactive::Include) : nullptr,
                   static_cast<float>(PlayerNetworkId % 7)};
        _motion.IsSolid = [this](const glm::vec3& from, const glm::vec3& to) {
            return (_level && _level->StandsBetween(from, to)) || IsThingBetween(Facade(), from, to);
        };
    }

    void FollowParameters() {
        IAnimationRuntimeController& runtime = *_runtimeController;
        const int lying = runtime.GetParameterId(EAnimationParameter::StandupLoop);
        const int landing = runtime.GetParameterId(EAnimationParameter::Land);
        _parameters.On<"TriggerParameters">([=, this, &runtime](int index, bool isSet) {
            int id = runtime.GetParameterId(Type::Trigger, index);
            if (id == landing && _footing->IsOnFeet()) return; // he only hops
            // This also writes StandupState, so his way up is known by the time the controller
            // acts on the trigger.
            if (isSet && id == lying) BeginToRise();
            isSet ? runtime.SetTrigger(id) : runtime.ResetTrigger(id);
            // The message brings only an index, but Exertion wants the parameter itself, so it is
            // found by comparing ids.
            for (const auto& [parameter, type] : runtime.ListParams())
                if (isSet && id == runtime.GetParameterId(parameter))
                    _motion.Exertion.Begin(parameter, *_casts);
        });
        const int dashing = runtime.GetParameterId(EAnimationParameter::IsDashing);
        _parameters.On<"BoolParameters">([=, this, &runtime](int index, bool value) {
            const int id = runtime.GetParameterId(Type::Boolean, index);
            runtime.SetBool(id, value);
            if (id == dashing) _state.IsDashing = value;
        });
        const int wayUp = runtime.GetParameterId(EAnimationParameter::StandupState);
        _parameters.On<"IntParameters">([=, &runtime](int index, int value) {
            const int id = runtime.GetParameterId(Type::Integer, index);
            // StandupState is written by BeginToRise and FollowRising instead, from _rising.Way().
            if (id != wayUp) runtime.SetInt(id, value); // that depends on how he is shown
        });
        const int forward = runtime.GetParameterId(EAnimationParameter::ForwardSpeed);
        const int strafe = runtime.GetParameterId(EAnimationParameter::StrafeSpeed);
        const int turn = runtime.GetParameterId(EAnimationParameter::TurnSpeed);
        const int aim = runtime.GetParameterId(EAnimationParameter::AimWeight);
        _parameters.On<"FloatParameters">([=, this, &runtime](int index, float value) {
            const int id = runtime.GetParameterId(Type::Float, index);
            // Turn and aim are kept as sent, because LayerUpdate overwrites both in the controller
            // each frame with values that it derives from these.
            if (id == turn) _turn = value;
            if (id == aim) _raised = value;
            runtime.SetFloat(id, value);
            if (id == forward) _state.Way.y = value;
            if (id == strafe) _state.Way.x = value;
        });
    }

    /// Null while his own body is shown.
    RagdollViewComponent* ShownRagdoll() const {
        return dynamic_cast<RagdollViewComponent*>(Facade().CurrentTarget.GetTarget(CharacterNetworkId));
    }

    glm::vec3 PlaceOf(const RagdollViewComponent* ragdoll) const {
        return ragdoll ? ragdoll->Object().Position()
                       : _character->RuntimeInfo()->BonesRoot->Parent()->Position();
    }

    /// Metres above the floor.
    float Height(const glm::vec3& place) const {
        constexpr float step = 0.5f; // what is higher is beside him
        const auto floor = _level ? _level->FloorBelow(place + step * Math::Up) : std::nullopt;
        // The search starts above the place, so one that has sunk a little into the floor still
        // finds it and gets a negative height. Without a level or a floor he is infinitely high,
        // and every test for being low enough fails.
        return floor ? place.y - *floor : INFINITY;
    }

    /// Where he is going to stand; or as the match has him, if that is so high.
    glm::vec3 StandingPlace(const RagdollViewComponent* ragdoll, float high = 1.2f) const {
        const glm::vec3 place = PlaceOf(ragdoll);
        const float height = Height(place);
        // With the usual limit, a place at 3 over a floor at 2.2 is 0.8 high and becomes 2.2,
        // while one 1.5 high stays as it is. An infinite height stays out of the subtraction, too.
        return height < high ? place - height * Math::Up : place;
    }

    void BeginToRise() {
        constexpr float lying = 0.9f; // metres; on somebody else, too
        if (const auto* ragdoll = ShownRagdoll()) {
            // Only from this height on is _rising given the limbs, and a fall comes before the
            // getting up. If no ragdoll is shown, _rising stays as it was and still tells the way
            // below.
            const bool falls = Height(PlaceOf(ragdoll)) >= lying;
            _rising = {*ragdoll->RuntimeInfo(), StandingPlace(ragdoll, lying),
                       falls ? std::optional(ragdoll->Limbs()) : std::nullopt};
        }
        _runtimeController->SetInt(EAnimationParameter::StandupState, _rising.Way());
    }

    bool TouchesFloor() const {
        constexpr float touching = 0.1f; // metres
        return Height(_rising.Place()) < touching;
    }

    void FollowRising(const RagdollViewComponent* ragdoll) {
        constexpr float lying = 0.3f; // metres
        const bool isInAir = _rising.Falls() || _rising.Unfolds();
        // In the air the floor counts only within 0.3 m, or he would be drawn down to it long
        // before he lands. Once he gets up, the wider usual limit holds.
        _rising.Follow(isInAir ? StandingPlace(ragdoll, lying) : StandingPlace(ragdoll),
                       Height(PlaceOf(ragdoll)), FrameTime());
        // What follows ends a fall: he lands on the floor or on a thing, or he unfolds in the air
        // if that takes too long.
        if (!_rising.Falls() || _rising.StaysDown()) return;
        const bool isOnThing = !ragdoll && _ground.Last<"IsGrounded">();
        if (isOnThing || TouchesFloor()) {
            if (!ragdoll) _footing->Hit();
            // Landing comes first, as StandupState is read from _rising right after it, and the
            // triggers that start the clips come last.
            _rising.Land(ragdoll ? *ragdoll->RuntimeInfo() : *_character->RuntimeInfo(),
                         StandingPlace(ragdoll));
            _runtimeController->SetInt(EAnimationParameter::StandupState, _rising.Way());
            SetTrigger(EAnimationParameter::StandupLoop);
            SetTrigger(EAnimationParameter::Standup);
        } else if (_rising.IsLate()) {
            _rising.Unfold(ragdoll ? *ragdoll->RuntimeInfo() : *_character->RuntimeInfo());
            SetTrigger(EAnimationParameter::Reset);
        }
    }

    void FollowShots() {
        _fire.On<"Shot">([this](const ShotParams& shot) {
            _motion.Shoot(shot.To);
            SetTrigger(EAnimationParameter::Fire);
            SetTrigger(EAnimationParameter::TauntCancel);
        });
        const bool hasParameter = _runtimeController->HasParameter(EAnimationParameter::IsFiring);
        // He fires only with a target and a modifier above zero. Either may change last, so both
        // subscriptions call this and it reads both values anew.
        auto updateFiring = [=, this](const auto&) {
            const auto& targets = _targets.Last<"TargetNetworkIds">();
            _state.IsFiring =
                targets && !targets->empty() && _modifier.Last<"WeaponModifierEnablePercent">() > 0;
            if (hasParameter) _runtimeController->SetBool(EAnimationParameter::IsFiring, _state.IsFiring);
        };
        _targets.On<"TargetNetworkIds">(updateFiring);
        _modifier.On<"WeaponModifierEnablePercent">(updateFiring);
    }

    void SetHp(int hp) {
        // The new value is stored before any return, so what he loses while the view catches up
        // isn't counted again at the next hit. A first value of 100 gives -100 and passes as no
        // loss.
        const int lost = std::exchange(_lastHp, hp) - hp;
        if (lost <= 0 || IsCatchingUp() || !HasAny(_assistantAnimationComponents, EAssistantAnimation::Hit))
            return;
        // The loss is above zero here, so the divisor is too, and the share is at most 1 even if
        // MaxHp is smaller than the loss. From 200 to 150 of 200 gives 0.25.
        _motion.Hurt(static_cast<float>(lost) / static_cast<float>(std::max(_hp.Last<"MaxHp">(), lost)));
        const double now = MainLoop().Clock.RealTime;
        // The cooldown holds back only the clip; _motion has already been told of the loss.
        if (now <= _nextAvailableHitTime) return;
        _nextAvailableHitTime = now + _animationGameplaySettingsPreset->HitAnimationCooldown;
        _runtimeController->SetTrigger(EAnimationParameter::Hit);
    }

    std::optional<glm::vec3> PlaceOfTarget() const {
        const auto& ids = _targets.Last<"TargetNetworkIds">();
        const BaseEntityView* target =
            ids && !ids->empty() ? Facade().CurrentTarget.GetTarget(ids->front()) : nullptr;
        return target ? std::optional(target->TargetPosition()) : std::nullopt;
    }

    glm::vec3 FloorNormal() const {
        constexpr float steepest = 0.8f; // or it is an edge
        const glm::vec3& normal = _ground.Last<"UnderlyingSurfaceNormal">();
        // For a normal of length 1 the limit is a slope of about 37 degrees; anything steeper is
        // treated as level.
        return normal.y > steepest ? normal : Math::Up;
    }

    /// The match may turn a bot right round within a step: he is shown to come after.
    glm::quat ShownTurn(const glm::quat& turn) {
        constexpr float fastest = 900, rate = 13; // degrees a second
        // At 60 frames a second he may turn 15 degrees in a frame. If the match turns him by 180,
        // the other 165 go into _behind with the opposite sign and fade over the next frames.
        // Without a last heading the turn counts as 0.
        const float heading = Math::ToEuler(turn).y, most = fastest * FrameTime(),
                    turned = Math::DeltaAngle(std::exchange(_heading, heading).value_or(heading), heading);
        _behind -= turned - glm::clamp(turned, -most, most);
        _behind = Math::Approach(Math::DeltaAngle(0, _behind), 0.f, rate, FrameTime());
        return Math::FromEuler({0, _behind, 0}) * turn;
    }

    /// The dead don't move, and nobody poses the bones of a hero who isn't seen.
    void LayerUpdate() {
        // _lastHp starts at 0, so he isn't posed before his first health has arrived, either.
        if (_lastHp < 1) {
            _rising = {};
            return;
        }
        if (_rising.StaysDown() && (TouchesFloor() || _rising.Rests()))
            _rising = {}; // his ragdoll lies there, or on somebody
        const bool isRising = _rising.IsGoingOn();
        RagdollViewComponent* ragdoll = isRising ? ShownRagdoll() : nullptr;
        if (ragdoll) ragdoll->LeaveToHero();
        // Comes before the controller's update, so that triggers set on landing or unfolding count
        // in this same frame.
        if (isRising) FollowRising(ragdoll);
        // Who turns on the spot steps by himself.
        _runtimeController->SetFloat(EAnimationParameter::TurnSpeed,
                                     glm::length(_state.Way) > 0.2f ? _turn : 0);
        // Who still aims keeps it up, or his arms would sink before they carry it.
        _kept = _motion.IsAiming() ? std::max(_kept, _raised) : _raised;
        _runtimeController->SetFloat(EAnimationParameter::AimWeight, _kept);
        // A rise counts as standing except while he unfolds in the air. Otherwise the match
        // decides, or _footing, whose word doesn't count on the jet.
        const bool isOnFeet = (isRising && !_rising.Unfolds()) || _ground.Last<"IsGrounded">() ||
                              (_footing->IsOnFeet() && !_state.IsOnJet); // which lifts him at once
        _runtimeController->SetBool(EAnimationParameter::IsGrounded, isOnFeet);
        // Run() is still that of the last frame here, since _motion follows _state only further
        // down.
        _runtimeController->Update(FrameTime() * _rising.Pace(), _gait->Pace(_motion.Run()));
        const CharacterRuntimeInfo& body = ragdoll ? *ragdoll->RuntimeInfo() : *_character->RuntimeInfo();
        _state.IsGrounded = isOnFeet;
        _state.IsRising = isRising;
        _state.Floor = FloorNormal();
        // Read after the update, so it is this frame's weight: a full action layer leaves no hands
        // free.
        _state.FreeHands = 1 - _runtimeController->LayerWeight("Action");
        _state.Target = PlaceOfTarget();
        if (Facade().IsBack()) _motion.Rest();
        // Forgetting the heading lets him start without a lag when he is seen again; otherwise a
        // turn made out of sight would be played late.
        if (isRising || Facade().IsBack() || !body.IsSeen()) _heading.reset();
        if (!_heading) _behind = 0;
        const glm::quat turn = isRising ? glm::quat() : ShownTurn(body.BonesRoot->Parent()->Rotation());
        // Set before Follow, so that _motion gets the body as it is shown and not as the match has
        // it.
        if (!isRising) body.BonesRoot->SetRotation(turn);
        _motion.Follow(_state, *body.BonesRoot, FrameTime());
        _state.IsOnJet = _state.IsBall = false;

        // Whoever gets up out of sight is posed until he stands, or his bones would stay where he lay.
        const bool isPosed = std::exchange(_forceVisible, isRising) || isRising;
        if (!isPosed && !body.IsSeen()) return _motion.Rest();
        body.SetResult(_runtimeController->LastSimulationResult());
        if (isRising) {
            body.BonesRoot->SetPosition(_rising.Place());
            body.BonesRoot->SetRotation(_rising.Facing(Object().Rotation()));
        } else {
            // Set once more, so that the shown turn holds whatever the clips have done to the
            // root.
            body.BonesRoot->SetRotation(turn);
        }
        // The order matters from here on: _motion changes the clips' pose, the rise is laid over
        // it, and the floor corrects the outcome before he pushes himself off it. Settle then
        // moves what swings, which is why the floor has to correct him a second time.
        _motion.Apply(body, *_gait, *_bearing, FrameTime());
        if (isRising) {
            _rising.Apply(body);
            if (_level) KeepAboveFloor(body, *_level);
            if (!_rising.Unfolds()) _rising.PushOff(body, _bearing->IsHeavy());
        }
        _motion.Settle(body, FrameTime());
        if (isRising && _level) {
            KeepAboveFloor(body, *_level); // whatever swings
            KeepWeaponAboveFloor(body, *_level);
        }
        // Scaling comes after all floor corrections, so those work on the pose before it is
        // enlarged or deformed.
        BodyMotion::EnlargeFromAfar(body);
        _motion.Deform(body);
    }

    Ref<BaseAnimationController> _controller;
    Ref<Gait> _gait;
    Ref<Bearing> _bearing;
    Ref<Casts> _casts;
    Ref<QuarvelAnimationGameplaySettingsPreset> _animationGameplaySettingsPreset;
    EAssistantAnimation _assistantAnimationComponents{};

    Watch<IAnimationParametersOutputComponent> _parameters{*this};
    Watch<IGroundedOutputComponent> _ground{*this};
    Watch<IBodyStateOutputComponent> _bodyState{*this};
    Watch<IHpOutputComponent> _hp{*this};
    Watch<IWeaponFireOutputComponent> _fire{*this};
    Watch<IWeaponModifierEnablePercentOutputComponent> _modifier{*this};
    Watch<ICurrentTargetsOutputComponent> _targets{*this};
    Watch<ICapturepointOutputComponent> _point{*this};
    Watch<IPlayerOutputComponent> _player{*this};

    std::unique_ptr<IAnimationRuntimeController> _runtimeController;
    Ref<BaseBodyView> _character;
    Ref<Footing> _footing;
    Ref<LevelDressing> _level;
    BodyMotion _motion;
    Rising _rising;
    BodyMotion::State _state;
    float _turn = 0, _raised = 0;  // as sent
    std::optional<float> _heading; // in the last frame, in degrees
    float _behind = 0;             // and how far he still has to turn
    float _kept = 0;               // how far he keeps his weapon up
    int _lastHp = 0;
    double _nextAvailableHitTime = 0;
    // Has him posed in the next frame even if he isn't seen; set on enabling and during a rise.
    bool _forceVisible = false;

    FIELDS(CharacterAnimationViewComponent, _controller, _gait, _bearing, _casts,
           _animationGameplaySettingsPreset, _assistantAnimationComponents);
};
REGISTER_CONTENT(CharacterAnimationViewComponent);

} // namespace Quarvel
