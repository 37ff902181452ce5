// Abilities that play an effect for as long as they are on.
#include "presentation/match_views/abilities/ability_effect_views.h"

#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/effects/renderer_effects.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(BaseAbilityWithEffectViewComponent);

void BaseAbilityWithEffectViewComponent::Init() {
    BaseAbilityViewComponent::Init();
    _glowsFor = 0;
    if (_glowSeconds == 0) return;
    Join(UpdateGroup::Renderers, [this] {
        constexpr float fading = 0.5f, power = 0.9f;
        if (_glowsFor == 0) return;
        _glowsFor = std::max(_glowsFor - FrameTime(), 0.f);
        SetGlow(*Character->RuntimeInfo(), _glow, power * std::min(_glowsFor / fading, 1.f));
        Character->RuntimeInfo()->SetMood(Mood::Glad);
    });
}

void BaseAbilityWithEffectViewComponent::ProcessUsageTriggerInternal(EAbilityUsageTrigger trigger) {
    using enum EAbilityUsageTrigger;
    if (trigger == Activated && !IsCatchingUp()) _glowsFor = _glowSeconds;
    PlayHere(trigger == Activated     ? _activatedEffect
             : trigger == Deactivated ? _deactivatedEffect
             : trigger == Triggered   ? _triggeredEffect
                                      : EffectPrefix());
}

/// Its effect is on for as long as the ability is. Another one may say that it's over. What is called
/// EarLeftFlame in it burns on that bone. None may be called as the bone itself, or what he wears there would
/// follow it.
class AbilityFxViewComponent : public BaseAbilityViewComponent {
public:
    /// Whoever comes back has missed the triggers.
    AbilityFxViewComponent() {
        _usage.On<"IsAbilityActive">([this](bool isActive) { Switch(isActive); });
    }

protected:
    void Init() override {
        BaseAbilityViewComponent::Init();
        Actualize(_isOn = false);
        Join(UpdateGroup::OtherLogic, [this] {
            // The line may have been lost between the trigger and what tells that the ability is on.
            if (Facade().IsBack() && !IsActive()) Switch(false);
            if (_isOn) PlaceFlames();
        });
    }
    void ProcessUsageTriggerInternal(EAbilityUsageTrigger trigger) override {
        if (trigger == EAbilityUsageTrigger::Activated || trigger == EAbilityUsageTrigger::Deactivated)
            Switch(trigger == EAbilityUsageTrigger::Activated);
    }
    virtual bool IsActive() const { return _usage.Last<"IsAbilityActive">(); }
    bool IsOn() const { return _isOn; }
    virtual void Switch(bool isOn) {
        if (std::exchange(_isOn, isOn) == isOn) return;
        Actualize(isOn);
        if (!isOn) PlayHere(_endEffect);
    }
    virtual void Actualize(bool isActivated) {
        isActivated ? PlayHere(_activeEffect) : GetEffect(_activeEffect).Stop();
    }

private:
    void PlaceFlames() {
        constexpr std::string_view flame = "Flame";
        const SceneObject* hips = Character->RuntimeInfo()->TryGetTransform(SkeletonSlot::Pelvis);
        const SceneObject* effect = GetEffect(_activeEffect).Object();
        if (!hips || !effect) return;
        const std::vector<SceneObject*> body = hips->Tree(Inactive::Include);
        for (const auto& part : effect->Children()) {
            if (!part->Name.ends_with(flame)) continue;
            const auto name = std::string_view(part->Name).substr(0, part->Name.size() - flame.size());
            const auto bone = std::ranges::find(body, name, &SceneObject::Name);
            if (bone == body.end()) continue;
            part->SetPosition((*bone)->Position());
            part->SetRotation((*bone)->Rotation());
        }
    }

    EffectPrefix _activeEffect, _endEffect;
    bool _isOn = false;

public:
    FIELDS_OF(AbilityFxViewComponent, BaseAbilityViewComponent, _activeEffect, _endEffect);
};
REGISTER_CONTENT(AbilityFxViewComponent);

/// A jet carries the hero until he lands. The match says only how long it pushes him. Of who comes back after
/// that it is known that he is in the air, and has used it lately.
class JetViewComponent final : public AbilityFxViewComponent {
public:
    JetViewComponent() {
        auto catchUp = [this](const auto&) {
            const bool isInAir = !_ground.Last<"IsGrounded">();
            if (IsCatchingUp() && isInAir && _ability.Last<"State">() == AbilityState::Cooldown)
                AbilityFxViewComponent::Switch(true);
        };
        _ground.On<"IsGrounded">(catchUp);
        _ability.On<"State">(catchUp);
    }

private:
    void Init() override {
        AbilityFxViewComponent::Init();
        Disposables += BindTo(CharacterNetworkId, _ground);
        Join(UpdateGroup::OtherLogic, [this] {
            if (!IsOn()) return;
            if (auto* body = Character->Object().Find<IAnimatedBody>()) body->Soar();
            if (!_isPushing && _ground.Last<"IsGrounded">()) AbilityFxViewComponent::Switch(false);
        });
    }
    void Switch(bool isPushing) override {
        _isPushing = isPushing;
        if (isPushing) AbilityFxViewComponent::Switch(true);
    }

    Watch<IGroundedOutputComponent> _ground;
    Watch<IAbilityOutputComponent> _ability{*this};
    bool _isPushing = false;
};
REGISTER_CONTENT(JetViewComponent);

/// The hero glows as well, and less so towards the end. Of this ability the match doesn't say whether it is
/// active, but how long it still lasts.
class FortifyViewComponent final : public AbilityFxViewComponent {
public:
    FortifyViewComponent() {
        _duration.On<"RemainingDuration">([this](float remaining) {
            if (IsCatchingUp() || !IsActive()) Switch(IsActive());
            if (remaining < _fadeOutDuration) Glow(remaining / _fadeOutDuration);
        });
    }

private:
    bool IsActive() const override {
        constexpr float nothing = 0.1f; // what is told last may be a little more than 0
        return _duration.Last<"RemainingDuration">() >= nothing;
    }
    void Actualize(bool isActivated) override {
        AbilityFxViewComponent::Actualize(isActivated);
        Glow(isActivated);
    }
    void Glow(float strength) { SetGlow(*Character->RuntimeInfo(), _color, strength * _power); }

    Color _color;
    float _fadeOutDuration = 0.5f;
    float _power = 0;
    FIELDS_OF(FortifyViewComponent, AbilityFxViewComponent, _color, _fadeOutDuration, _power);

    Watch<IDurationOutputComponent> _duration{*this};
};
REGISTER_CONTENT(FortifyViewComponent);

} // namespace Quarvel
