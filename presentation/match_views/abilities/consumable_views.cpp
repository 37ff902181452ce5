// What abilities throw and put down. A template says which effects start and stop at each of its events; the
// kinds differ in what they add to that.
#include "engine/math/rotation.h"
#include "engine/time/frame_loop.h"
#include "foundation/extensions/collection_extensions.h"
#include "presentation/match/effects_system.h"
#include "presentation/match/entity_view.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/abilities/ball_ability_view.h"
#include "presentation/match_views/effects/effect_prefix.h"

namespace Quarvel {

using namespace Engine;

// Turns the match's triggers into effects by way of the rules. A kind adds to this by overriding
// ProcessConsumableTrigger for what happens before the player's eyes, CatchUp for what he finds on
// his return, and FxRoot for the object that the effects assistant is given.
class BaseConsumableViewComponent : public BaseEntityView {
public:
    explicit BaseConsumableViewComponent(Target target = Target::Entity) : BaseEntityView(target) {
        _state.On<"StateTrigger">([this](EConsumableTrigger trigger) {
            // Sent ahead of this view's own handling, so listeners also hear of triggers that an
            // override then drops, such as an Activate within its cooldown.
            Facade().Events.ConsumableTriggerEvent(EntityNetworkId(), trigger);
            ProcessConsumableTrigger(trigger);
        });
        _state.On<"State">([this](EConsumableState state) {
            if (IsCatchingUp()) CatchUp(state);
        });
    }

protected:
    virtual SceneObject& FxRoot() const { return Object(); }
    virtual void ProcessConsumableTrigger(EConsumableTrigger trigger) {
        PlayEffects(trigger, Object().Position(), Math::Identity);
    }

    /// Whoever comes back has missed the triggers.
    virtual void CatchUp(EConsumableState /*state*/) {}

    void Init() override {
        // Can't move to the constructor: a virtual call there would not reach a derived FxRoot.
        // Effect dereferences the optional, so an override of Init has to call this one before it
        // asks for effects.
        _fxAssistant.emplace(Facade(), EntityNetworkId(), &FxRoot());
        // Each effect that a rule starts or stops is asked for once now, with the result dropped,
        // so that its first request doesn't wait for a trigger.
        for (const ConsumableTriggerFxRule& rule : _triggerRules) {
            for (EffectPrefix fx : rule.StartRules)
                Effect(fx);
            for (const StopFxRule& stop : rule.StopRules)
                Effect(stop.Fx);
        }
    }
    void OnDisposing() override {
        // Still empty if Init has never run.
        if (_fxAssistant) _fxAssistant->Dispose();
    }

    int ConsumableId() const { return Facade().Helper.GetConsumableId(EntityNetworkId()); }

    /// Of several rules for one event the last holds.
    void PlayEffects(EConsumableTrigger trigger, const glm::vec3& position, const glm::quat& rotation,
                     bool stops = true) {
        const auto* rule =
            CollectionExtensions::FindLast(_triggerRules, trigger, &ConsumableTriggerFxRule::Trigger);
        if (!rule) return;
        // Three passes in this order: place, stop, play. An effect that a rule both stops and
        // starts is thus restarted at the new place; stopping last would end what has just begun.
        for (EffectPrefix fx : rule->StartRules)
            Effect(fx).PlaceAt(position, rotation);
        for (const StopFxRule& stop : rule->StopRules)
            if (stops) Effect(stop.Fx).Stop(stop.ParticleStopBehavior == StopBehavior::StopEmittingAndClear);
        for (EffectPrefix fx : rule->StartRules)
            Effect(fx).Play();
    }

    /// False while the last time is less than `cooldown` ago.
    bool MayActivate(float cooldown) {
        // A true answer also starts the next wait, so ask once for an event and only when it will
        // be acted on. With a cooldown of 0.5 and a success at 10.0, a call at 10.3 is refused
        // without prolonging the wait, and one at 10.5 passes.
        if (MainLoop().Clock.Time < _nextActivationTime) return false;
        _nextActivationTime = MainLoop().Clock.Time + cooldown;
        return true;
    }

private:
    struct StopFxRule {
        EffectPrefix Fx;
        StopBehavior ParticleStopBehavior = StopBehavior::StopEmittingAndClear;
        FIELDS(StopFxRule, Fx, ParticleStopBehavior);
    };
    struct ConsumableTriggerFxRule {
        EConsumableTrigger Trigger = EConsumableTrigger::None;
        std::vector<EffectPrefix> StartRules;
        std::vector<StopFxRule> StopRules;
        FIELDS(ConsumableTriggerFxRule, Trigger, StartRules, StopRules);
    };

    // The consumable's id is looked up at each call, so the rules need to hold nothing but
    // prefixes.
    const LoadedEffect& Effect(ContentPrefixSettings prefix) {
        return _fxAssistant->GetEffect(ConsumableId(), prefix);
    }

    std::vector<ConsumableTriggerFxRule> _triggerRules;
    Watch<IConsumableStateOutputComponent> _state{*this};
    std::optional<LoadableEffectsAssistant> _fxAssistant;
    double _nextActivationTime = 0;

    FIELDS(BaseConsumableViewComponent, _triggerRules);
};

// The rules alone are enough for this kind.
class DefaultConsumableViewOutputComponent final : public BaseConsumableViewComponent {};
REGISTER_CONTENT(DefaultConsumableViewOutputComponent);

/// The ball that a hero turns into, with a bar of its own meanwhile.
class BallConsumableViewOutputComponent final : public BaseConsumableViewComponent {
public:
    BallConsumableViewOutputComponent() : BaseConsumableViewComponent(Target::Ability) {
        _ball.On<"IsActivated">([this](bool isActivated) {
            ContentId id{ConsumableId(), _hudPrefabContent.Prefix};
            // The earlier bar goes first, whether the ball starts or ends, so a repeated start
            // replaces it and there is at most one. With the prefix NONE none is loaded.
            Facade().Entities.UnloadEntity(id, std::exchange(_inst, {}).Get());
            if (isActivated && id.Prefix != ContentPrefixSettings::NONE)
                _inst = &Facade().Entities.LoadEntity(EntityNetworkId(), id);
        });
        _hp.On<"Hp">([this](int hp) {
            // A fall from 100 to 75 with a maximum of 100 gives a share of 0.25. Healing makes
            // `lost` negative, and so does a first value above zero, as `_lastHp` begins at 0;
            // neither counts as a hit. The fall to 0 isn't passed on either.
            const int lost = std::exchange(_lastHp, hp) - hp;
            if (lost > 0 && hp > 0 && !IsCatchingUp()) Hit(float(lost) / float(_hp.Last<"MaxHp">()));
        });
    }

private:
    void Init() override {
        BaseConsumableViewComponent::Init();
        Disposables += BindTo(EntityNetworkId(), _hp); // not the hero's
    }

    void Hit(float share) const {
        // The ball is looked up at each hit, as it belongs to the hero's body and not to this
        // view. Without a body, or without a ball on it, the hit is dropped.
        const BaseEntityView* hero = Facade().BodyOf(PlayerNetworkId);
        if (auto* ball = hero ? hero->Object().FindInTree<IBallBody>() : nullptr) ball->Hit(share);
    }

    void ProcessConsumableTrigger(EConsumableTrigger trigger) override {
        BaseConsumableViewComponent::ProcessConsumableTrigger(trigger);
        // Only a change of trigger touches the smoke: Trigger starts it and any other one stops
        // it. The last trigger is noted even when no smoke is set.
        if (std::exchange(_trigger, trigger) != trigger && _smoke)
            trigger == EConsumableTrigger::Trigger ? _smoke->Play() : _smoke->Stop();
    }

    Ref<ParticleSystem> _smoke;
    EffectPrefix _hudPrefabContent;
    Watch<IBallAbilityOutputComponent> _ball{*this};
    Watch<IHpOutputComponent> _hp;
    int _lastHp = 0;
    EConsumableTrigger _trigger = EConsumableTrigger::None;
    Ref<SceneObject> _inst;

    FIELDS_OF(BallConsumableViewOutputComponent, BaseConsumableViewComponent, _smoke, _hudPrefabContent);
};
REGISTER_CONTENT(BallConsumableViewOutputComponent);

// Remembers where the pad lies, so that launching it elsewhere can show the old one breaking up.
class JumppadConsumableViewOutputComponent final : public BaseConsumableViewComponent {
    void ProcessConsumableTrigger(EConsumableTrigger trigger) override {
        // The cooldown is only asked for Activate, so no other trigger uses it up. A refused
        // Activate skips the rules as well.
        if (trigger == EConsumableTrigger::Activate && !MayActivate(_jumpEffectCooldown)) return;
        BaseConsumableViewComponent::ProcessConsumableTrigger(trigger);
        if (trigger == EConsumableTrigger::Destroy) {
            // Forgotten, so that the next Launch doesn't play the Destroy effects a second time
            // for a pad that is already gone.
            _lastPlacedPosition.reset();
            _jumppadObjectFX->Stop();
        } else if (trigger == EConsumableTrigger::Launch) {
            // The old place has to be used before it is overwritten below. The `false` leaves out
            // the stop rules of Destroy, which could otherwise end the Launch effects that the
            // base has just started.
            if (_lastPlacedPosition)
                PlayEffects(EConsumableTrigger::Destroy, *_lastPlacedPosition, Math::Identity, false);
            _lastPlacedPosition = Object().Position();
            _jumppadObjectFX->Play();
        }
    }
    void CatchUp(EConsumableState state) override {
        // With the state None no pad lies anywhere, so the next Launch has no old one to break up.
        // Any other state counts as a pad at the present place.
        _lastPlacedPosition.reset();
        if (state != EConsumableState::None) _lastPlacedPosition = Object().Position();
    }

    Ref<BattleFxOutputComponent> _jumppadObjectFX;
    float _jumpEffectCooldown = 0.5f;
    std::optional<glm::vec3> _lastPlacedPosition;

    FIELDS_OF(JumppadConsumableViewOutputComponent, BaseConsumableViewComponent, _jumppadObjectFX,
              _jumpEffectCooldown);
};
REGISTER_CONTENT(JumppadConsumableViewOutputComponent);

/// Its effects stay upright, however it lies.
class MineConsumableViewOutputComponent final : public BaseConsumableViewComponent {
    // Init calls this through the base, so `_effectRoot` has to be set in the content: it is
    // dereferenced without a check.
    SceneObject& FxRoot() const override { return *_effectRoot; }
    // Done at each update and not once, since the mine may go on turning after Init.
    void OnUpdate() override { _effectRoot->SetRotation(Math::Identity); }

    Ref<SceneObject> _effectRoot;
    FIELDS_OF(MineConsumableViewOutputComponent, BaseConsumableViewComponent, _effectRoot);
};
REGISTER_CONTENT(MineConsumableViewOutputComponent);

// Like the jump pad it keeps its last place, but with the rotation, and the match tells it by a
// trigger of its own, ReLaunch, that it has moved.
class PlaceableConsumableViewOutputComponent final : public BaseConsumableViewComponent {
    void ProcessConsumableTrigger(EConsumableTrigger trigger) override {
        // With the default cooldown of 0 each Activate passes, since the clock is never below the
        // time of the last one.
        if (trigger == EConsumableTrigger::Activate && !MayActivate(_activationEffectCooldown)) return;
        // Stands in for the base's handling, which would play the effects unturned; calling both
        // would play them twice.
        PlayEffects(trigger, Object().Position(), Object().Rotation());
        // Has to come before CatchUp below, which overwrites the old place with the new one. Here
        // the stop rules of Destroy do run.
        if (trigger == EConsumableTrigger::ReLaunch)
            PlayEffects(EConsumableTrigger::Destroy, _lastPlacedPosition, _lastPlacedRotation);
        if (trigger == EConsumableTrigger::Destroy) _placedObjectFx->Stop(true);
        if (trigger != EConsumableTrigger::Launch && trigger != EConsumableTrigger::ReLaunch) return;
        // Called only to note the place; the state passed is ignored.
        CatchUp(EConsumableState::Active);
        _placedObjectFx->Play();
    }
    void CatchUp(EConsumableState) override {
        _lastPlacedPosition = Object().Position();
        _lastPlacedRotation = Object().Rotation();
    }

    Ref<BattleFxOutputComponent> _placedObjectFx;
    float _activationEffectCooldown = 0;
    glm::vec3 _lastPlacedPosition{0};
    glm::quat _lastPlacedRotation = Math::Identity;

    FIELDS_OF(PlaceableConsumableViewOutputComponent, BaseConsumableViewComponent, _placedObjectFx,
              _activationEffectCooldown);
};
REGISTER_CONTENT(PlaceableConsumableViewOutputComponent);

/// It draws its trail from the moment that it homes in.
class RocketConsumableViewOutputComponent final : public BaseConsumableViewComponent {
    void Init() override {
        BaseConsumableViewComponent::Init();
        _trailRoot->SetActive(false);
    }
    void ProcessConsumableTrigger(EConsumableTrigger trigger) override {
        BaseConsumableViewComponent::ProcessConsumableTrigger(trigger);
        // Activate switches the trail on, Launch and Destroy switch it off, and any other trigger
        // leaves it as it is.
        if (trigger == EConsumableTrigger::Launch || trigger == EConsumableTrigger::Destroy ||
            trigger == EConsumableTrigger::Activate)
            _trailRoot->SetActive(trigger == EConsumableTrigger::Activate);
    }
    void CatchUp(EConsumableState state) override {
        // The state Active stands in for the Activate trigger that was missed.
        _trailRoot->SetActive(state == EConsumableState::Active);
    }

    Ref<SceneObject> _trailRoot;
    FIELDS_OF(RocketConsumableViewOutputComponent, BaseConsumableViewComponent, _trailRoot);
};
REGISTER_CONTENT(RocketConsumableViewOutputComponent);

/// Keeps trails from drawing a streak when their entity jumps.
class ConsumableTrailViewComponent final : public MatchView {
public:
    ConsumableTrailViewComponent() {
        _place.On<"Position">([this](const glm::vec3& position) {
            // The last position is replaced on small steps too, so the distance is that between
            // two neighbouring updates. A step of 0.5 is drawn as usual; one of 2 is above the
            // limit and brings all points to the new position, so that no line spans the gap.
            if (glm::distance(std::exchange(_lastKnownPosition, position), position) <=
                TELEPORTARTION_DISTANCE)
                return;
            for (const auto& trail : _trailRenderers)
                trail->MoveAllPoints(position);
        });
    }
    void SetEmitting(bool isEmitting) {
        for (const auto& trail : _trailRenderers)
            trail->IsEmitting = isEmitting;
    }
    ACTIONS(ConsumableTrailViewComponent, SetEmitting);

private:
    static constexpr float TELEPORTARTION_DISTANCE = 0.65f;

    std::vector<Ref<TrailRenderer>> _trailRenderers;
    Watch<ITransformOutputComponent> _place{*this};
    glm::vec3 _lastKnownPosition{0};
    FIELDS(ConsumableTrailViewComponent, _trailRenderers);
};
REGISTER_CONTENT(ConsumableTrailViewComponent);

} // namespace Quarvel
