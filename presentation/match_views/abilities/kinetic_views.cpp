/*
 * Draws the beams of three abilities that take hold of things from afar and tells the hero's body
 * where to hold on. A shared base makes the roots that beams start from, hangs the beams there and
 * keeps track of which of two is shown. Two of the views choose their beam whenever a watched
 * value changes and leave only its end point to a frame job. The third has a row of beams, one for
 * each target, and both switches and moves them in its frame job.
 */
#include "presentation/match_views/abilities/kinetic_views.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/math/steering.h"
#include "engine/time/frame_loop.h"
#include "foundation/extensions/scene_extensions.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/abilities/ability_effect_views.h"
#include "presentation/match_views/effects/renderer_effects.h"

namespace Quarvel {

using namespace Engine;

/// On a hero's model, below the slot GloveBase.
class GloveGlow final : public SceneComponent, public IHiddenOnRagdoll {
public:
    // May be unset; whoever colours the glow checks for that.
    Ref<Renderer> MainRenderer;
    FIELDS(GloveGlow, FIELD_AS(MainRenderer, "_mainRenderer"));
};
REGISTER_CONTENT(GloveGlow);

class BaseKineticView : public BaseAbilityWithEffectViewComponent {
protected:
    /// Where beams start: on the hero, turned by so many degrees.
    SceneObject& CreateFxRoot(std::string name, const glm::vec3& adjustment) {
        SceneObject& root = Object().AddChild(std::move(name));
        // Without a slot the root stays a plain child of this view's object. The rotation is
        // written after the binding, so that binding can't overwrite it.
        if (_fxSkeletonSlot != SkeletonSlot::None)
            Character->RuntimeInfo()->BindTransform(_fxSkeletonSlot, root);
        root.LocalRotation = Math::FromEuler(adjustment);
        return root;
    }

    /// It starts switched off. Null when there is none.
    static Ref<TelekinesisFx> PutBeam(SceneObject* effect, SceneObject& root) {
        if (!effect) return {};
        effect->MoveTo(root, Keep::Local);
        GameObjectExtensions::PutOnParent(*effect, false);
        // Null as well if the effect has no TelekinesisFx on it, though by then it has been moved
        // to the root.
        return effect->Find<TelekinesisFx>();
    }

    /// Shows at most one of two beams.
    void Choose(const Ref<TelekinesisFx>& first, bool showsFirst, const Ref<TelekinesisFx>& second,
                bool showsSecond) {
        // Callers must not ask for both: each beam would be switched on, but only the first would
        // be remembered and moved. Their conditions exclude each other by testing the same flag
        // both ways. A missing beam is skipped.
        if (first) first->SetBeamEnabled(showsFirst);
        if (second) second->SetBeamEnabled(showsSecond);
        _currentEffect = showsFirst ? first : showsSecond ? second : Ref<TelekinesisFx>();
    }

    /// With his whole body.
    void HoldOn(const glm::vec3& place, bool drawsHim) {
        // The frame jobs repeat this for as long as the hold lasts. Without an animated body
        // nothing happens.
        if (auto* body = Character->Object().Find<IAnimatedBody>()) body->HoldOn(place, drawsHim);
    }

    /// The match says that the hero holds on to something, but not with which of his abilities.
    bool IsInUse() const { return _usage.Last<"IsAbilityActive">(); }

    SkeletonSlot _fxSkeletonSlot = SkeletonSlot::None;
    glm::vec3 _fxTargetingRotationAdjustment{0};
    // Null while neither beam is shown, and then the frame jobs move no end point. Only Choose
    // sets it, so it stays null in the attractor, which has its own row.
    Ref<TelekinesisFx> _currentEffect;

public:
    FIELDS_OF(BaseKineticView, BaseAbilityWithEffectViewComponent, _fxSkeletonSlot,
              _fxTargetingRotationAdjustment);
};

/// A beam to each body that is drawn in. The local player's glove glows while a hero is among them.
class KineticAttractorAbilityViewComponent final : public BaseKineticView {
    void Init() override {
        BaseKineticView::Init();
        SceneObject* glove = Character->RuntimeInfo()->TryGetTransform(SkeletonSlot::GloveBase);
        // Inactive ones are searched too, because the next line switches the glow off for everyone
        // but the local player.
        _gloveGlow = glove ? glove->FindInTree<GloveGlow>(Inactive::Include) : nullptr;
        if (_gloveGlow) _gloveGlow->Object().SetActive(IsLocal());
        SetGloveGlowAlpha(0);

        SceneObject& root = CreateFxRoot("rootTargeting", _fxTargetingRotationAdjustment);
        // Emptied first, so that the index of a beam stays the index of its target.
        _fxes.clear();
        for (int i = 0; i < _fxCount; i++) {
            // All beams are made beforehand, so targets beyond `_fxCount` get none. The prefab is
            // itself a TelekinesisFx, so PutBeam finds one on each copy and LayerUpdate needs no
            // null check.
            SceneObject& beam = Facade().Entities.Instantiate(EntityNetworkId(), _fxPrefab->Object());
            beam.Name = fmt::format("{0}_{1}", beam.Name, i);
            _fxes.push_back(PutBeam(&beam, root));
        }
        Join(UpdateGroup::OtherLogic, [this] { LayerUpdate(); });
    }

    void ProcessUsageTriggerInternal(EAbilityUsageTrigger trigger) override {
        BaseKineticView::ProcessUsageTriggerInternal(trigger);
        const CharacterRuntimeInfo& hero = *Character->RuntimeInfo();
        // The additional effect belongs to the moment of activation, and a model without the slot
        // goes without it.
        if (trigger != EAbilityUsageTrigger::Activated || !hero.TryGetTransform(_additionalEffectSlot))
            return;
        for (const auto& fx : GetEffect(_additionalEffect).Fx()) {
            // Bound at each use and before playing, so that the effect starts out at the slot.
            hero.BindTransform(_additionalEffectSlot, fx->Object());
            fx->Play();
        }
    }

    void LayerUpdate() {
        const auto& ids = _attractor.Last<"TargetNetworkIds">();
        glm::vec3 middle(0);
        float held = 0;
        for (std::size_t i = 0; i < _fxes.size(); i++) {
            // Beam i goes with the i-th id. With 2 ids and 4 beams the last two get a null target
            // and are switched off, as is one whose target is further away than
            // `_maximumVisibleDistance`.
            const BaseEntityView* target =
                ids && i < ids->size() ? Facade().CurrentTarget.GetTarget((*ids)[i]) : nullptr;
            _fxes[i]->SetBeamEnabled(target && glm::distance(Object().Position(), target->TargetPosition()) <=
                                                   _maximumVisibleDistance);
            // A beam that has just been switched off may have a null target, so this has to stay
            // ahead of the lines that use it.
            if (!_fxes[i]->Enabled()) continue;
            _fxes[i]->UpdatePoint(target->TargetPosition(), 4 * FrameTime());
            middle += target->TargetPosition();
            held++;
        }
        // He holds on to the average of the targets whose beams show: (2, 0, 0) and (4, 0, 0) give
        // (3, 0, 0). With none there is nothing to divide by, and he isn't told to hold.
        if (held > 0) HoldOn(middle / held, false);
        const float alpha = _attractor.Last<"HasHero">();
        // With a fade time of 0.5 and a frame of 0.1 seconds the alpha moves by 0.2, so a full
        // change takes five such frames. A fade time of 0 sets it at once and avoids the division.
        SetGloveGlowAlpha(_fadeTime > 0 ? Math::MoveTowards(_currentAlpha, alpha, FrameTime() / _fadeTime)
                                        : alpha);
    }

    void SetGloveGlowAlpha(float alpha) {
        // Noted even without a glow, as the next fade step starts from it.
        _currentAlpha = alpha;
        if (_gloveGlow && _gloveGlow->MainRenderer)
            _gloveGlow->MainRenderer->Overrides.SetColor("_Color", Color::White.WithAlpha(alpha));
    }

    int _fxCount = 0;
    Ref<TelekinesisFx> _fxPrefab;
    float _maximumVisibleDistance = 15;
    SkeletonSlot _additionalEffectSlot = SkeletonSlot::None;
    EffectPrefix _additionalEffect;
    float _fadeTime = 0.5f;
    FIELDS_OF(KineticAttractorAbilityViewComponent, BaseKineticView, _fxCount, _fxPrefab,
              _maximumVisibleDistance, _additionalEffectSlot, _additionalEffect, _fadeTime);

    Watch<IKineticAttractorOutputComponent> _attractor{*this};
    std::vector<Ref<TelekinesisFx>> _fxes;
    Ref<GloveGlow> _gloveGlow;
    float _currentAlpha = 0;
};
REGISTER_CONTENT(KineticAttractorAbilityViewComponent);

/// A beam to what the hero pulls himself to; the local player sees beforehand what that would be.
class KineticPullAbilityViewComponent final : public BaseKineticView {
public:
    KineticPullAbilityViewComponent() {
        _pull.On<"IsActivated">([this](bool isActivated) {
            // Letting go clears this, but activation alone doesn't set it; that takes the usage
            // trigger. As both handlers call ActualizeFx, the beam appears after the later of the
            // two, whichever comes first.
            _isPulling &= isActivated;
            ActualizeFx();
        });
        // ActualizeFx reads these values afresh, so a change of any of them has to call it, or the
        // beam would keep its old choice.
        _pull.On<"TargetNetworkId">([this](int) { ActualizeFx(); });
        _ability.On<"IsActivationBlocked">([this](bool) { ActualizeFx(); });
        _ability.On<"State">([this](AbilityState) { ActualizeFx(); });
        _ability.On<"AbilityStackOutputData">([this](const AbilityStackOutputData& stack) {
            // With no stack left and a cooldown that ends at 12, this is true at 10. One stack
            // left, or an end already past, gives false.
            _hiddenByStackCooldown =
                stack.StackCount < 1 && Facade().CurrentTime() < stack.StackCooldownEndTime;
        });
    }

private:
    void Init() override {
        BaseKineticView::Init();
        _activation = PutBeam(GetEffect(_activationEffect).Object(),
                              CreateFxRoot(Object().Name + "_rootActive", _fxActiveRotationAdjustment));
        // The activation beam above is made for everybody, the aiming beam and the marker only for
        // the local player. For others both stay null, which the later checks allow for.
        if (IsLocal()) {
            _targeting =
                PutBeam(GetEffect(_targetingEffect).Object(),
                        CreateFxRoot(Object().Name + "_rootTargeting", _fxTargetingRotationAdjustment));
            if (_aimMarkerPrefab)
                _aimMarker = Facade().Entities.Instantiate(0, *_aimMarkerPrefab, false).Find<IAimMarker>();
            if (_aimMarker) _aimMarker->SetTarget(0);
        }
        Join(UpdateGroup::TransformDependency, [this] { LayerUpdate(); });
    }

    void ProcessUsageTriggerInternal(EAbilityUsageTrigger trigger) override {
        BaseKineticView::ProcessUsageTriggerInternal(trigger);
        // Other triggers leave it as it is; only the handler of IsActivated takes it back.
        _isPulling |= trigger == EAbilityUsageTrigger::Activated;
        ActualizeFx();
    }

    // Looked up anew at each call and null if the id leads to no view, so each use needs its own
    // check.
    BaseEntityView* Grabbed() const {
        return Facade().CurrentTarget.GetTarget(_pull.Last<"TargetNetworkId">());
    }

    void ActualizeFx() {
        const bool isActivated = _pull.Last<"IsActivated">();
        const bool isReady = !_ability.Last<"IsActivationBlocked">() &&
                             _ability.Last<"State">() != AbilityState::Cooldown && !_hiddenByStackCooldown;
        // Aiming needs `isActivated` to be false and pulling needs it to be true, which keeps the
        // two beams apart as Choose requires. The marker follows the aiming condition, with 0 for
        // no target.
        const bool isTargeting = IsLocal() && Grabbed() && !isActivated && isReady;
        Choose(_activation, isActivated && _isPulling && Grabbed(), _targeting, isTargeting);
        if (_aimMarker) _aimMarker->SetTarget(isTargeting ? _pull.Last<"TargetNetworkId">() : 0);
    }

    void LayerUpdate() {
        const BaseEntityView* grabbed = Grabbed();
        const glm::vec3 place = grabbed ? grabbed->TargetPosition() : Object().Position();
        // On a change of target `_behind` becomes the gap between the new place and the old end,
        // so `_end` must still be last frame's. With the end at 2 and the new place at 10 it is
        // -8, and as it shrinks to 0 the end glides from 2 to 10. A target that merely moves is
        // followed directly, since only the gap is smoothed. With no target the place is this
        // view's own object.
        if (std::exchange(_lastGrabbed, grabbed) != grabbed) _behind = _end - place;
        _behind = Math::Approach(_behind, glm::vec3(0), AimGlides, FrameTime());
        _end = place + _behind;
        if (_currentEffect) _currentEffect->UpdatePoint(_end, 2 * FrameTime());
        // The same three conditions as for the activation beam, so body and beam agree on when he
        // pulls.
        if (grabbed && _isPulling && _pull.Last<"IsActivated">()) HoldOn(grabbed->TargetPosition(), true);
        if (auto* silhouette =
                IsLocal() && grabbed ? grabbed->Object().Find<SilhouetteWeaponTarget>() : nullptr)
            silhouette->SetIsTarget(true);
    }

    Ref<SceneObject> _aimMarkerPrefab;
    EffectPrefix _targetingEffect, _activationEffect;
    glm::vec3 _fxActiveRotationAdjustment{0};
    FIELDS_OF(KineticPullAbilityViewComponent, BaseKineticView, _aimMarkerPrefab, _targetingEffect,
              _activationEffect, _fxActiveRotationAdjustment);

    Watch<IAbilityOutputComponent> _ability{*this};
    Watch<ITelekinesisOutputComponent> _pull{*this};
    Ref<TelekinesisFx> _targeting, _activation;
    Ref<IAimMarker> _aimMarker;
    const BaseEntityView* _lastGrabbed = nullptr; ///< only compared
    glm::vec3 _end{0}, _behind{0};                ///< of the beam, which glides over to the next target
    bool _hiddenByStackCooldown = false;
    bool _isPulling = false; ///< from its use until the hero lets go; it is never "active" as a lift is
};
REGISTER_CONTENT(KineticPullAbilityViewComponent);

/// A beam to what the hero holds, or would lift.
class TelekinesisAbilityViewComponent final : public BaseKineticView {
public:
    TelekinesisAbilityViewComponent() {
        _usage.On<"IsAbilityActive">([this](bool) { ActualizeFx(); });
        _grip.On<"IsActivated">([this](bool) { ActualizeFx(); });
        _grip.On<"TargetNetworkId">([this](int) { ActualizeFx(); });
    }

private:
    void Init() override {
        BaseKineticView::Init();
        // Both beams are made for every player, as the two owner-only settings may let others see
        // either of them.
        _targeting = PutBeam(GetEffect(_targetingEffect).Object(),
                             CreateFxRoot("rootTargeting", _fxTargetingRotationAdjustment));
        _hold = PutBeam(GetEffect(_holdEffect).Object(), CreateFxRoot("rootHold", _fxHoldRotationAdjustment));
        Join(UpdateGroup::OtherLogic, [this] {
            // Without a target the beam's end lies at this view's own object.
            if (_currentEffect)
                _currentEffect->UpdatePoint((Grabbed() ? Grabbed()->FollowTransform() : Object()).Position(),
                                            2 * FrameTime());
            // IsInUse is asked too, since the grip alone doesn't tell whether he is using an
            // ability at this moment.
            if (Grabbed() && _grip.Last<"IsActivated">() && IsInUse())
                HoldOn(Grabbed()->FollowTransform().Position(), false);
        });
    }

    BaseEntityView* Grabbed() const {
        return Facade().CurrentTarget.GetTarget(_grip.Last<"TargetNetworkId">());
    }

    void ActualizeFx() {
        const bool isHolding = _grip.Last<"IsActivated">();
        // The owner sees his beam whenever there is a target. For others the setting of the
        // current phase decides: with the defaults they see the beam while he holds something, but
        // not while he aims.
        const bool isShown =
            Grabbed() && (IsLocal() || !(isHolding ? _showHoldForOwnerOnly : _showTargetingForOwnerOnly));
        // If the grip is activated but no ability is in use, neither beam shows: the first
        // condition lacks IsInUse and the second rules out holding.
        Choose(_hold, isShown && isHolding && IsInUse(), _targeting, isShown && !isHolding);
    }

    EffectPrefix _targetingEffect, _holdEffect;
    glm::vec3 _fxHoldRotationAdjustment{0};
    bool _showTargetingForOwnerOnly = true, _showHoldForOwnerOnly = false;
    FIELDS_OF(TelekinesisAbilityViewComponent, BaseKineticView, _targetingEffect, _holdEffect,
              _fxHoldRotationAdjustment, _showTargetingForOwnerOnly, _showHoldForOwnerOnly);

    Watch<ITelekinesisOutputComponent> _grip{*this};
    Ref<TelekinesisFx> _targeting, _hold;
};
REGISTER_CONTENT(TelekinesisAbilityViewComponent);

} // namespace Quarvel
