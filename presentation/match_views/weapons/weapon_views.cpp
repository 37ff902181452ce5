// The three kinds of weapon. Nothing is simulated here: shots, targets and power come from the match.
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "foundation/extensions/scene_extensions.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/abilities/ability_view.h"
#include "presentation/match_views/effects/effect_prefix.h"
#include "presentation/match_views/effects/effect_views.h"
#include "presentation/match_views/effects/renderer_effects.h"
#include "presentation/match_views/weapons/weapon_trails.h"
#include "presentation/world/level_dressing.h"

namespace Quarvel {

using namespace Engine;

namespace {

/// A weapon whose effects hang at its muzzle.
class WeaponWithEffects : public BaseWeaponViewComponent {
protected:
    // Load and LoadAtMuzzle dereference _effects, which is empty until here, so a derived Init has
    // to call this one before it loads anything.
    void Init() override {
        BaseWeaponViewComponent::Init();
        _effects.emplace(Facade(), EntityNetworkId(), &Muzzle());
    }
    void OnDisposing() override {
        BaseWeaponViewComponent::OnDisposing();
        // Still empty if the view is disposed of before its Init.
        if (_effects) _effects->Dispose();
    }

    SceneObject& Muzzle() const { return *WeaponSettings().BulletStartPoint; }
    const LoadedEffect& Load(EffectPrefix prefix) { return _effects->GetEffect(_abilityId, prefix); }
    /// For templates that aren't effects of their own. Null when there is none.
    SceneObject* LoadAtMuzzle(EffectPrefix prefix) {
        // An effect may have loaded without an object; callers then go without it.
        SceneObject* object = Load(prefix).Object();
        if (!object) return nullptr;
        object->MoveTo(Muzzle(), Keep::Local);
        GameObjectExtensions::PutOnParent(*object, true);
        return object;
    }

private:
    std::optional<LoadableEffectsAssistant> _effects;
};

} // namespace

// A weapon whose shots hit at once. The impact is shown as soon as the match reports a shot, while
// its tracer waits in _tracers for the Ray group of the frame. Power tints the tracers and feeds
// the listeners, and the target list steers the aim effect.
class HitscanWeaponViewComponent final : public WeaponWithEffects {
public:
    HitscanWeaponViewComponent() {
        _fire.On<"Shot">([this](const ShotParams& shot) { Shoot(shot); });
        // No list at all is treated like an empty one: nobody is aimed at.
        _targets.On<"TargetNetworkIds">([this](const auto& ids) { AimAt(ids.value_or(std::vector<int>())); });
        _power.On<"WeaponModifierEnablePercent">([this](float power) {
            for (const auto& settable : _settableValues)
                settable->SetValue(power);
        });
    }

private:
    void Init() override {
        WeaponWithEffects::Init();
        // The local player's own weapon has a flash of its own.
        _muzzleFlash = Load(IsLocal() ? LocalMuzzleFlashFx : MuzzleFlashFx);
        // Once he has turned to whom he shoots at, and his muzzle with him
        Join(UpdateGroup::Ray, [this] {
            // The exchange empties the queue before the loop, so each shot is emitted once, and is
            // dropped if there is no trail system.
            for (const Tracer& tracer : std::exchange(_tracers, {}))
                if (auto* trails = _trails ? _trails->Find<BulletTrailsSystem>() : nullptr)
                    trails->Emit(Muzzle().Position(), tracer.To, tracer.Tint, !IsAllied());
        });
        _hitFx = Load(HitFx);
        if (BulletTrailFx) _trails = &Facade().Entities.LoadSingleEntity(BulletTrailFx.Create(_abilityId));
        if (SceneObject* aim = LoadAtMuzzle(AimFx)) _aimFx = aim->Find<AimFxOutputComponent>();

        // Emptied first, or another Init would list the listeners twice.
        _settableValues.clear();
        // Listeners sit on the weapon and on the hit effect, inactive ones included, so _hitFx has
        // to be loaded by now. It may have no object, which counts as having no listeners.
        for (SceneObject* holder : {&Object(), _hitFx.Object()}) {
            for (auto* settable : holder ? holder->FindAllInTree<IWeaponPowerListener>(Inactive::Include)
                                         : std::vector<IWeaponPowerListener*>())
                _settableValues.emplace_back(settable);
        }
    }

    void OnDisposing() override {
        WeaponWithEffects::OnDisposing();
        // Other weapons share the trails, so they are handed back under the key they were loaded
        // with, not destroyed here. The exchange clears the reference, so a second call does
        // nothing.
        if (_trails)
            Facade().Entities.UnloadEntity(BulletTrailFx.Create(_abilityId),
                                           std::exchange(_trails, {}).Get());
    }

    void Shoot(const ShotParams& shot) {
        if (_trails) {
            // The tint follows the power last reported: 0.25 lies a quarter of the way from the
            // low colour to the high one.
            _tracers.push_back({shot.To, Color::Lerp(_lowPowerColor, _highPowerColor,
                                                     _power.Last<"WeaponModifierEnablePercent">())});
            _muzzleFlash.Play();
        }
        // What follows is for shots that end in the level: a splash and an impact.
        if (shot.IsCharacterHit) return;
        Facade().Splash(shot.To, 0.2f);
        // Looked up at the first such shot and then kept; while none is found, each shot looks
        // again.
        if (!_level) _level = Object().Scene()->Top.FindInTree<LevelDressing>();
        // Where the dressing lets the shot pass there is no impact. A level without dressing shows
        // it everywhere.
        if (_level && !_level->StopsShot(Muzzle().Position(), shot.To)) return;
        // The small push upwards keeps the vector from being zero when the hit lies exactly at the
        // muzzle, since normalizing zero gives NaN.
        const glm::vec3 back = glm::normalize(Muzzle().Position() - shot.To + 1e-3f * Math::Up);
        // The effect faces back to the shooter but tilted up, by about 31 degrees for a level
        // shot.
        _hitFx.PlaceAt(shot.To, Math::LookRotation(back + 0.6f * Math::Up));
        constexpr float moment = 1e-3f; // in which other pellets of the shot hit elsewhere
        for (const auto& fx : _hitFx.Fx()) {
            fx->Object().LocalScale = glm::vec3(0.4f); // around a hero it is larger than he is
            fx->PlayFrom(moment);
        }
    }

    void AimAt(const std::vector<int>& ids) {
        if (!_aimFx) return;
        _aimFx->SetActive(!ids.empty());
        const int first = ids.empty() ? 0 : ids.front();
        // Only a change of the first target restarts the aim progress. After {7, 9}, a list of {7}
        // isn't new; an empty list stores 0, so 7 is new again after it.
        const bool isNew = std::exchange(_lastTargetNetworkId, first) != first;
        BaseEntityView* target = Facade().CurrentTarget.GetTarget(first);
        if (!target) return;
        // The subscription lives in a member, so following a new target replaces the old one.
        _following = Facade().CurrentTarget.OnTarget(first, [this](BaseEntityView& body) {
            if (_aimFx) _aimFx->SetTarget(&body);
        });
        if (isNew) _aimFx->ResetAimProgress();
    }

    Color _lowPowerColor, _highPowerColor;
    EffectPrefix MuzzleFlashFx, LocalMuzzleFlashFx, BulletTrailFx, HitFx, AimFx;
    FIELDS(HitscanWeaponViewComponent, _lowPowerColor, _highPowerColor, MuzzleFlashFx, LocalMuzzleFlashFx,
           BulletTrailFx, HitFx, AimFx);

    Watch<IWeaponModifierEnablePercentOutputComponent> _power{*this};
    Watch<ICurrentTargetsOutputComponent> _targets{*this};
    Watch<IWeaponFireOutputComponent> _fire{*this};
    struct Tracer {
        glm::vec3 To;
        Color Tint;
    };
    std::vector<Tracer> _tracers; ///< of this frame
    LoadedEffect _muzzleFlash, _hitFx;
    Ref<LevelDressing> _level;
    Ref<SceneObject> _trails; ///< shared by all who have this weapon
    Ref<AimFxOutputComponent> _aimFx;
    std::vector<Ref<IWeaponPowerListener>> _settableValues;
    Subscription _following;
    // 0 stands for nobody.
    int _lastTargetNetworkId = 0;
};
REGISTER_CONTENT(HitscanWeaponViewComponent);

// A lasting ray from the muzzle. Power sets its width and colour, the target list its end, and the
// Ray group redraws it each frame. The handlers use _ray unchecked, so Init must have made it
// before the first report.
class LaserWeaponViewComponent final : public WeaponWithEffects {
public:
    LaserWeaponViewComponent() {
        _power.On<"WeaponModifierEnablePercent">([this](float power) { ShowPower(power); });
        _targets.On<"TargetNetworkIds">([this](const auto& ids) { AimAt(ids.value_or(std::vector<int>())); });
    }

private:
    void Init() override {
        WeaponWithEffects::Init();
        _visualSettings = Facade().Helper.GetLaserSettings(_abilityId);
        _ray.emplace(*Ref(LoadAtMuzzle(RayFx)));
        // The side is read once, here; a later change of team doesn't recolour the edge.
        _ray->SetEdge(IsAllied() ? _allyColor : _enemyColor);
        Join(UpdateGroup::Ray, [this] { _ray->Update(); });
    }

    void ShowPower(float power) {
        // Without power the scale stays 0, which ends the ray. Returning before the colour is set
        // lets it break up in the colour it had.
        _ray->Scale = 0;
        if (power <= 0.0001f) return;
        // Between scales of 1 and 3, a power of 0.5 gives 2, and a power of 1.4 is clamped and
        // gives 3.
        _ray->Scale =
            glm::mix(_visualSettings.DefaultScale, _visualSettings.MaxDamageScale, Math::Clamp01(power));
        _ray->SetColor(Color::Lerp(_visualSettings.DefaultColor, _visualSettings.MaxDamageColor, power));
    }

    void AimAt(const std::vector<int>& ids) {
        if (ids.empty()) {
            // The subscription goes first, so that its callback can't set the target again after
            // it is cleared.
            _following.reset();
            _ray->AimTarget = {};
        } else if (Facade().CurrentTarget.GetTarget(ids.front())) {
            // Only the first id counts, as a ray has one end. The callback hands over the body to
            // point at.
            _following = Facade().CurrentTarget.OnTarget(
                ids.front(), [this](BaseEntityView& body) { _ray->AimTarget = &body; });
        }
    }

    EffectPrefix RayFx;
    Color _allyColor, _enemyColor;
    FIELDS(LaserWeaponViewComponent, RayFx, _allyColor, _enemyColor);

    Watch<IWeaponModifierEnablePercentOutputComponent> _power{*this};
    Watch<ICurrentTargetsOutputComponent> _targets{*this};
    LaserWeaponVisualSettings _visualSettings;
    std::optional<WeaponRay> _ray;
    Subscription _following;
};
REGISTER_CONTENT(LaserWeaponViewComponent);

// A blow is shown by the trail at the muzzle, which starts when the match enters the swing state
// or the player uses an ability. Without a swing effect both are ignored.
class MeleeWeaponViewComponent final : public WeaponWithEffects {
public:
    MeleeWeaponViewComponent() {
        _melee.On<"CurrentState">([this](int state) {
            if (static_cast<EMeleeState>(state) == EMeleeState::Swing && _swing) _swing->Strike(!IsAllied());
        });
    }

private:
    void Init() override {
        WeaponWithEffects::Init();
        Load(HitFx);
        if (SceneObject* swing = LoadAtMuzzle(SwingFx))
            _swing = swing->FindInTree<MeleeSwing>(Inactive::Include);
        // Sweep shows the trail without the sound and leaves the time of the last blow alone, so a
        // real blow right after it is still heard.
        Disposables += Facade().Events.Of(PlayerNetworkId).AbilityUse.Subscribe([this](int) {
            if (_swing) _swing->Sweep(!IsAllied());
        });
    }

    EffectPrefix SwingFx, HitFx;
    FIELDS(MeleeWeaponViewComponent, SwingFx, HitFx);

    Watch<IMeleeWeaponOutputComponent> _melee{*this};
    Ref<MeleeSwing> _swing;
};
REGISTER_CONTENT(MeleeWeaponViewComponent);

} // namespace Quarvel
