/*
 * Turns outputs of the match into effects: an aim beam, explosions, and impacts from a pool.
 * Watches call the handlers set in the constructors when a value arrives, and these place and
 * start effects, for an explosion those that Create has gathered. The beam also runs each frame,
 * where BeamEnd supplies the end point and the remaining thickness by which its root is turned and
 * scaled.
 */
#include "presentation/match_views/effects/effect_views.h"

#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/time/frame_loop.h"
#include "presentation/match/match_facade.h"

namespace Quarvel {

using namespace Engine;

LoadedEffect EffectsBelow(SceneObject& object) {
    std::vector<BattleFxOutputComponent*> all =
        object.FindAllInTree<BattleFxOutputComponent>(Inactive::SkipBelow);
    return LoadedEffect(object, {all.begin(), all.end()});
}

void BeamEnd::Follow(const BaseEntityView* target) {
    constexpr float fading = 0.2f; // seconds
    if (target) Place = target->TargetPosition();
    // Without a target Place stays put and the share runs out in 0.2 seconds: frames of 0.05 give
    // 0.75, 0.5, 0.25 and 0.
    Left = target ? 1 : std::max(Left - FrameTime() / fading, 0.f);
}

REGISTER_CONTENT(AimFxOutputComponent);

void AimFxOutputComponent::Init() {
    if (!_battleFx) _battleFx = EffectsBelow(Object());
    const bool isAllys = TeamOrOwners(Team::Unknown) == Facade().GetLocalPlayerTeam();
    if (auto* line = _rootTransform->Find<Renderer>())
        line->Overrides.SetColor("_Color", isAllys ? _allyColor : _enemyColor);
    Join(UpdateGroup::LateOtherLogic, [this] { LayerLateUpdate(); });
}

void AimFxOutputComponent::SetActive(bool isActive) {
    // A caller may repeat the same state; only a change starts or stops the effects.
    if (std::exchange(_isActive, isActive) == isActive) return;
    isActive ? _battleFx.Play() : _battleFx.Stop();
}

void AimFxOutputComponent::LayerLateUpdate() {
    // Switched off counts as having no target, so the beam thins out instead of vanishing at once.
    _end.Follow(_isActive ? _target.Get() : nullptr);
    const glm::vec3 way = _end.Place - _rootTransform->Position();
    _rootTransform->SetRotation(Math::LookRotation(way));
    const float step = _scaleTime <= 0 ? 1 : Math::Clamp01(FrameTime() / _scaleTime);
    // Covers a part of what is left, so growth slows towards the end: with 0.5 and frames of 0.05
    // it goes 0, 0.1, 0.19. A time of 0 or less gives the full length at once.
    _laserScaleProgress = glm::mix(_laserScaleProgress, 1.0f, step);
    const float across = _end.Left * _sidesScale;
    _rootTransform->LocalScale = {across, across, _end.Left > 0 ? glm::length(way) * _laserScaleProgress : 0};
}

class ExplosionViewOutputComponent final : public BaseEntityView {
public:
    ExplosionViewOutputComponent() {
        _explosion.On<"ExplosionPosition">([this](const glm::vec3& position) {
            Facade().Events.ExplosionEvent(EntityNetworkId(), position);
            PlaceAt(position);
            _fx.Play();
            Facade().Splash(position, 2);
        });
        _duration.On<"RemainingDuration">([this](float remaining) {
            // Only while catching up: of a total of 5 with 3 remaining, the effects start 2
            // seconds in. Otherwise the position above starts them.
            if (IsCatchingUp() && remaining > 0) ShowRest(_duration.Last<"TotalDuration">() - remaining);
        });
    }

private:
    void Create() override { _fx = EffectsBelow(Object()); }

    void PlaceAt(const glm::vec3& position) {
        for (const auto& fx : _fx.Fx()) {
            fx->Object().SetPosition(position);
            // An explosion doesn't take over how its entity is turned.
            fx->Object().SetRotation(Math::Identity);
        }
    }

    /// Of one that lasts, for those who have missed the beginning. What has exploded still stands there.
    void ShowRest(float elapsed) {
        const int source = Facade().Helper.GetParent(EntityNetworkId());
        // Without a body for the parent the effects play from where they are.
        if (const BaseEntityView* view = Facade().CurrentTarget.GetTarget(source))
            PlaceAt(view->Object().Position());
        for (const auto& fx : _fx.Fx())
            fx->PlayFrom(elapsed);
    }

    Watch<IExplosionOutputComponent> _explosion{*this};
    Watch<IDurationOutputComponent> _duration{*this};
    LoadedEffect _fx;
};
REGISTER_CONTENT(ExplosionViewOutputComponent);

/// Plays its entity's impacts from the level's pool.
class EffectViewOutputComponent final : public MatchView {
public:
    EffectViewOutputComponent() {
        _effect.On<"EffectTrigger">([this](const auto& trigger) { Facade().Effects.EffectTrigger(trigger); });
        _worldEffect.On<"EffectTrigger">(
            [this](const auto& trigger) { Facade().Effects.WorldEffectTrigger(trigger); });
    }

private:
    Watch<IPlayEffectOutputComponent> _effect{*this};
    Watch<IPlayWorldEffectOutputComponent> _worldEffect{*this};
};
REGISTER_CONTENT(EffectViewOutputComponent);

/// The same from a pool of its own.
class LoadableEffectViewOutputComponent final : public BaseEffectPool {
public:
    LoadableEffectViewOutputComponent() {
        _effect.On<"EffectTrigger">([this](const auto& trigger) { EffectTrigger(trigger); });
        _worldEffect.On<"EffectTrigger">([this](const auto& trigger) { WorldEffectTrigger(trigger); });
    }

private:
    Watch<IPlayEffectOutputComponent> _effect{*this};
    Watch<IPlayWorldEffectOutputComponent> _worldEffect{*this};
};
REGISTER_CONTENT(LoadableEffectViewOutputComponent);

} // namespace Quarvel
