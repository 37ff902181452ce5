// Abilities that play effects, and those that change how their hero looks.
#include "presentation/match_views/abilities/ability_effect_views.h"

#include "engine/math/numbers.h"
#include "engine/rendering/effects/ribbons.h"
#include "engine/scenes/scene.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/flight.h"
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

/// Its effect is on for as long as the ability is. Another one may say that it's over.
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
    }
    void ProcessUsageTriggerInternal(EAbilityUsageTrigger trigger) override {
        if (trigger == EAbilityUsageTrigger::Activated || trigger == EAbilityUsageTrigger::Deactivated)
            Switch(trigger == EAbilityUsageTrigger::Activated);
    }
    bool IsOn() const { return _isOn; }
    const EffectPrefix& ActiveEffect() const { return _activeEffect; }
    virtual void Switch(bool isOn) {
        if (std::exchange(_isOn, isOn) == isOn) return;
        Actualize(isOn);
        if (!isOn) PlayHere(_endEffect);
    }
    virtual void Actualize(bool isActivated) {
        isActivated ? PlayHere(_activeEffect) : GetEffect(_activeEffect).Stop();
    }

private:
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
            PlaceFlames(*Character->RuntimeInfo());
            if (!_isPushing && _ground.Last<"IsGrounded">()) AbilityFxViewComponent::Switch(false);
        });
    }
    /// They burn below his soles. None may be called as a bone, or what he wears there would follow it.
    void PlaceFlames(const CharacterRuntimeInfo& hero) {
        const SceneObject& effect = *GetEffect(ActiveEffect()).Object();
        for (const auto& [name, slot] : {std::pair("LeftFlame", SkeletonSlot::FootLeft),
                                         std::pair("RightFlame", SkeletonSlot::FootRight)}) {
            SceneObject *flame = effect.FindChild(name), *foot = hero.TryGetTransform(slot);
            if (!flame || !foot) continue;
            flame->SetPosition(foot->Position());
            flame->SetRotation(foot->Rotation());
        }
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
            constexpr float nothing = 0.1f; // what is told last may be a little more than 0
            if (IsCatchingUp() || remaining < nothing) Switch(remaining >= nothing);
            if (remaining < _fadeOutDuration) Glow(remaining / _fadeOutDuration);
        });
    }

private:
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

/// A part of a hero, as it was posed at a moment.
class TraceRenderer final : public Renderer {
public:
    /// So far from where the part is.
    void Take(Renderer& part, const glm::vec3& away = {}) {
        _part = &part;
        _pose = part.Place({});
        const glm::mat4 shift = glm::translate(glm::mat4(1), away);
        _bounds = part.WorldBounds().Moved(shift);
        _pose.ToWorld = shift * _pose.ToWorld;
        for (glm::mat4& bone : _pose.Bones)
            bone = shift * bone;
    }

    Bounds WorldBounds() const override { return _bounds; }
    PlacedMesh Place(const View& view) override {
        if (!_part) return {};
        return {_part->Place(view).Mesh, _pose.ToWorld, _pose.Bones};
    }
    bool IsDrawnWithEachMaterial() const override { return true; }

private:
    Ref<Renderer> _part;
    Bounds _bounds;
    PlacedMesh _pose;
};

/// He ducks, dives through the air with a streak behind him, and gives in where he stops. A trace of him
/// stays where he left.
class BlinkAbilityViewComponent final : public BaseAbilityViewComponent {
public:
    BlinkAbilityViewComponent() {
        _blink.On<"IsActivated">([this](bool isActivated) {
            if (std::exchange(_lastBlinkEnabledValue, isActivated) == isActivated) return;
            if (!IsCatchingUp()) isActivated ? Leave() : Arrive();
            Character->RuntimeInfo()->SetIsInBlink(isActivated);
            isActivated ? ProcessUsageStart() : ProcessUsageEnd();
        });
    }

    void ProcessUsageStart() { PlayEffect(_usageStartEffect); }
    void ProcessUsageEnd() { PlayEffect(_usageEndEffect); }
    ACTIONS(BlinkAbilityViewComponent, ProcessUsageStart, ProcessUsageEnd);

private:
    struct UsageEffectSettings {
        EffectPrefix Effect;
        glm::vec3 PositionOffset{0}; ///< in the world
        FIELDS(UsageEffectSettings, Effect, PositionOffset);
    };
    /// What shows a part of him while he himself is hidden.
    struct Part {
        Ref<Renderer> Shown;
        TraceRenderer *Trace, *OnWay;
    };

    void Init() override {
        BaseAbilityViewComponent::Init();
        GetEffect(_usageStartEffect.Effect);
        GetEffect(_usageEndEffect.Effect);
        Fade(_traceLeft = 0);
        Hide();
        Join(UpdateGroup::Renderers, [this] {
            if (_traceLeft > 0) Fade(_traceLeft = std::max(_traceLeft - FrameTime(), 0.f));
            if (_lastBlinkEnabledValue) ShowOnWay();
        });
    }

    void Leave() {
        const CharacterRuntimeInfo& hero = *Character->RuntimeInfo();
        _start = hero.Transform->Position();
        _seconds = 0;
        Duck(hero);
        std::size_t count = 0;
        for (const auto* renderers : {&hero.MainRenderers(), &hero.OtherRenderers()}) {
            for (const Ref<Renderer>& renderer : *renderers) {
                if (!dynamic_cast<MeshRenderer*>(renderer.Get()) || !renderer->IsRunning()) continue;
                auto add = [this] { return &Object().AddChild("Trace").Add<TraceRenderer>(); };
                if (count == _parts.size()) _parts.push_back({{}, add(), add()});
                Part& part = _parts[count++];
                part.Shown = renderer;
                part.Trace->Materials = _traceMaterials;
                part.Trace->Take(*renderer);
                part.OnWay->Materials = renderer->Materials;
                part.OnWay->Overrides = renderer->Overrides;
            }
        }
        for (; count < _parts.size(); count++)
            _parts[count].Shown = {};
        Fade(_traceLeft = 0);
    }
    /// He is on his way at once, but shown to duck first.
    void ShowOnWay() {
        constexpr float ducking = 0.04f, diving = 0.07f; // seconds
        const bool hasDucked = _seconds > ducking;
        _seconds += FrameTime();
        const glm::vec3 way = Character->RuntimeInfo()->Transform->Position() - _start;
        const float done = Math::Clamp01((_seconds - ducking) / diving);
        if (done > 0) Dive(*Character->RuntimeInfo(), way);
        if (done > 0 && !hasDucked) Fade(_traceLeft = _traceSeconds);
        if (_streak) _streak->Object().SetPosition(_start + done * way);
        for (const Part& part : _parts) {
            if (!part.Shown) continue;
            part.OnWay->SetEnabled(true);
            part.OnWay->Take(*part.Shown, (done - 1) * way);
        }
    }
    void Hide() {
        for (const Part& part : _parts)
            part.OnWay->SetEnabled(false);
    }
    void Arrive() {
        constexpr float speed = 9; // metres a second that he still has
        Hide();
        const glm::vec3 way = Character->RuntimeInfo()->Transform->Position() - _start;
        auto* body = Character->Object().Find<IAnimatedBody>();
        if (body && glm::length(way) > 1) body->Brake(speed * glm::normalize(way));
    }

    void Fade(float left) {
        if (_streak) _streak->IsEmitting = left > 0;
        for (const Part& part : _parts) {
            part.Trace->SetEnabled(left > 0 && part.Shown);
            part.Trace->Overrides.SetFloat("_Power", 2 * left / _traceSeconds); // dense at first
        }
    }
    void Reveal() override {
        Hide();
        if (std::exchange(_lastBlinkEnabledValue, false)) Character->RuntimeInfo()->SetIsInBlink(false);
    }
    void PlayEffect(const UsageEffectSettings& settings) {
        const SceneObject& hero = *Character->RuntimeInfo()->Transform;
        GetEffect(settings.Effect).PlaceAt(hero.Position() + settings.PositionOffset, hero.Rotation());
        GetEffect(settings.Effect).Play();
    }

    UsageEffectSettings _usageStartEffect, _usageEndEffect;
    Renderer::MaterialList _traceMaterials;
    float _traceSeconds = 0.18f; ///< his own camera follows him through it
    Ref<TrailRenderer> _streak;
    FIELDS_OF(BlinkAbilityViewComponent, BaseAbilityViewComponent, _usageStartEffect, _usageEndEffect,
              _traceMaterials, _traceSeconds, _streak);

    Watch<IBlinkAbilityOutputComponent> _blink{*this};
    bool _lastBlinkEnabledValue = false;
    std::vector<Part> _parts;
    glm::vec3 _start{0};
    float _seconds = 0; // since he left
    float _traceLeft = 0;
};
REGISTER_CONTENT(BlinkAbilityViewComponent);

/// Allies see the hero as a ghost, enemies not at all.
class InvisibleAbilityViewComponent final : public BaseAbilityViewComponent {
public:
    InvisibleAbilityViewComponent() {
        _invisible.On<"InvisibleEnabled">([this](bool isOn) {
            if (std::exchange(_isOn, isOn) == isOn) return;
            isOn ? Vanish() : Return();
            if (IsCatchingUp()) return; // the puff would give away where he is
            if (const Ref<SceneObject>& effect = isOn ? _enterFx : _exitFx) {
                effect->SetActive(false);
                effect->SetActive(true);
            }
        });
    }

private:
    void Create() override {
        for (auto [original, effect] :
             {std::pair(_enableEffectPrefab, &_enterFx), std::pair(_disableEffectPrefab, &_exitFx)}) {
            if (!original) continue;
            *effect = &Instantiate(*original, &Object());
            (*effect)->SetActive(false);
        }
    }

    /// The materials are noted only now: other views change them after this one has started. An outline isn't
    /// to come back with him.
    void Vanish() {
        const CharacterRuntimeInfo& hero = *Character->RuntimeInfo();
        for (auto* outline : Character->Object().FindAllInTree<SilhouetteWeaponTarget>(Inactive::Include))
            outline->SetIsTarget(false);
        for (const auto* renderers :
             {&std::as_const(_invisibilityParts), &hero.MainRenderers(), &hero.OtherRenderers()}) {
            for (const Ref<Renderer>& renderer : *renderers) {
                _defaultMaterials.emplace_back(renderer,
                                               std::exchange(renderer->Materials, _invisibleMaterials));
                if (!IsAllied()) renderer->SetEnabled(false);
            }
        }
    }

    void Reveal() override { Return(); }

    void Return() {
        for (; !_defaultMaterials.empty(); _defaultMaterials.pop_back()) {
            const auto& [renderer, materials] = _defaultMaterials.back();
            if (!renderer) continue;
            renderer->Materials = materials;
            if (!IsAllied()) renderer->SetEnabled(true);
        }
    }

    Renderer::MaterialList _invisibleMaterials;
    Ref<SceneObject> _enableEffectPrefab, _disableEffectPrefab; ///< they play when they become active
    CharacterRuntimeInfo::Renderers _invisibilityParts;         ///< besides the hero's
    FIELDS_OF(InvisibleAbilityViewComponent, BaseAbilityViewComponent, _invisibleMaterials,
              _enableEffectPrefab, _disableEffectPrefab, _invisibilityParts);

    Watch<IEnableInvisibleOutputComponent> _invisible{*this};
    std::vector<std::pair<Ref<Renderer>, Renderer::MaterialList>> _defaultMaterials;
    Ref<SceneObject> _enterFx, _exitFx;
    bool _isOn = false;
};
REGISTER_CONTENT(InvisibleAbilityViewComponent);

} // namespace Quarvel
