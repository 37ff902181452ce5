// The blows of a match: one view hands its log to the event system, the others show what that tells them.
#include "engine/math/numbers.h"
#include "engine/math/rotation.h"
#include "engine/rendering/camera.h"
#include "engine/time/frame_loop.h"
#include "foundation/characters/character.h"
#include "presentation/match/effects_system.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/effects/effect_prefix.h"

namespace Quarvel {

using namespace Engine;

// Log lines go through Dispatch to the event system; blows between others, which no line tells of,
// are worked out in FeelLoss from health and targets. For that each player's current hero is
// watched, and when it changes, Follow ends the bindings to the old hero and makes new ones.
class MatchEventsViewComponent final : public MatchView {
public:
    MatchEventsViewComponent() : MatchView(Target::Environment) {
        for (auto* log : {&_log, &_playerLogs})
            log->On<"Data">([this](const MatchResultLog& line) { Dispatch(line); });
    }

private:
    void Init() override {
        for (int logId : Facade().Helper.PlayerLogIds())
            Disposables += BindTo(logId, _playerLogs);
        for (int player : Facade().Helper.PlayerIds()) {
            Fighter& fighter = _fighters[player];
            fighter.Hero.On<"HeroNetworkId">([this, player](int hero) { Follow(player, hero); });
            fighter.Health.On<"Hp">([this, player](int hp) { FeelLoss(player, hp); });
            Disposables += BindTo(player, fighter.Hero);
        }
    }

    void OnDisposing() override {
        // The bindings to heroes are kept per fighter and not in Disposables, so they have to be
        // ended here.
        for (auto& [player, fighter] : _fighters)
            fighter.InPlay.Dispose();
    }

    void Follow(int player, int hero) {
        // No hero in play: the old bindings and the old target stay until the next hero comes.
        if (hero == 0) return;
        Facade().Events.UnbindTargetEntity(player);
        Fighter& fighter = _fighters[player];
        // Before the new health is bound: a first value of 200 then counts as 0 - 200, no loss,
        // where an old 300 would have made it a blow of 100.
        fighter.LastHp = 0;
        fighter.InPlay.Dispose();
        fighter.InPlay += BindTo(hero, fighter.Health);
        fighter.InPlay += BindTo(hero, fighter.Targets);
        fighter.InPlay += Facade().CurrentTarget.OnTarget(hero, [this, player](BaseEntityView& body) {
            // A ragdoll's own object stays behind; its main bone is where it lies.
            CharacterRuntimeInfo* info = body.RuntimeInfo();
            Facade().Events.BindTargetEntity(player,
                                             info && info->IsRagdoll ? info->MainBone.Get() : &body.Object());
        });
    }

    /// The match tells a player only of his own fights. Of others he sees who loses health, and who aims at
    /// him.
    void FeelLoss(int player, int hp) {
        Fighter& hurt = _fighters[player];
        // LastHp takes the new value before anything returns, so a loss that isn't shown now isn't
        // added to the next. From 500 to 380 is 120 lost; healing gives a negative number.
        const int lost = std::exchange(hurt.LastHp, hp) - hp, me = Facade().PlayerNetworkId();
        if (lost <= 0 || hp == 0 || player == me || IsCatchingUp()) return;
        auto aimsAtHim = [&](int other) {
            // Targets are heroes, while fighters are kept by player, hence the way through his
            // current hero.
            const auto& targets = _fighters[other].Targets.Last<"TargetNetworkIds">();
            return targets && std::ranges::count(*targets, hurt.Hero.Last<"HeroNetworkId">()) > 0;
        };
        // The local player's own fights come through the log, so a loss of someone he aims at is
        // left to that.
        if (aimsAtHim(me)) return;
        const auto by =
            std::ranges::find_if(_fighters, [&](const auto& other) { return aimsAtHim(other.first); });
        // If several aim at him, the one with the lowest player id gets the blow; if nobody does,
        // the loss isn't shown.
        if (by != _fighters.end()) Facade().Events.SeenHitEvent(by->first, player, lost);
    }

    void Dispatch(const MatchResultLog& line) {
        MatchEventSystem& events = Facade().Events;
        switch (line.LogType) {
        case MatchLogType::Damage:
            return events.DamageEvent(line.OwnerId, line.TargetId, line.Value, line.IsFinalHit);
        case MatchLogType::Heal:
            return events.HealEvent(line.OwnerId, line.TargetId, line.Value);
        case MatchLogType::Elimination:
            return events.EliminationEvent(line.OwnerId, line.TargetId);
        case MatchLogType::FinishHit:
            return events.LastHitEvent(line.OwnerId, line.TargetId);
        case MatchLogType::MedKitHeal:
            return events.MedkitHealEvent(line.OwnerId);
        default:
            return;
        }
    }

    Watch<IMatchLogOutputComponent> _log{*this}, _playerLogs;
    struct Fighter {
        Watch<ICurrentHeroOutputComponent> Hero;
        Watch<IHpOutputComponent> Health;
        Watch<ICurrentTargetsOutputComponent> Targets;
        int LastHp = 0;
        DisposableList InPlay; ///< ends with his hero
    };
    // By player id. A map leaves its nodes in place when others are added, so the bound watches
    // don't move.
    std::map<int, Fighter> _fighters;
};
REGISTER_CONTENT(MatchEventsViewComponent);

/// Plays the effects that the content has for a player's hero in play, or for a consumable.
class BaseHeroEffectView : public MatchView {
protected:
    BaseHeroEffectView() : MatchView(Target::Hero) {}

    /// They are loaded ahead, so that the first blow costs no time.
    virtual std::vector<EffectPrefix> Effects() const = 0;

    void OnChangeEntityId(int /*lastValue*/, int value) override {
        // The effects of the last hero go first; with an id of 0 none follow, and Body() then
        // gives null.
        OnDisposing();
        if (value == 0) return;
        _designId = Facade().Helper.GetHeroOrConsumableId(value);
        _effects.emplace(Facade(), value, &Object());
        for (EffectPrefix prefix : Effects())
            _effects->GetEffect(_designId, prefix);
    }

    void OnDisposing() override {
        if (_effects) _effects->Dispose();
        _effects.reset();
    }

    BaseEntityView* Body() const {
        // Effect and EffectOf read _effects without asking, so callers check Body() first.
        return _effects ? Facade().CurrentTarget.GetTarget(EntityNetworkId()) : nullptr;
    }
    bool ExplodesOnDeath() const {
        return Facade().Helper.MatchModifier == MatchModifierType::ExplosionOnDeath;
    }

    const LoadedEffect& Effect(EffectPrefix prefix) { return _effects->GetEffect(_designId, prefix); }
    /// The one of who has done it.
    const LoadedEffect& EffectOf(int player, EffectPrefix prefix) {
        const int hero = Facade().Heroes.GetCurrentHeroId(player);
        // Someone with no hero in play lends no effect, so the struck hero's own is played.
        return hero ? _effects->GetEffect(Facade().Helper.GetHeroOrConsumableId(hero), prefix)
                    : Effect(prefix);
    }
    void Play(EffectPrefix prefix, const glm::vec3& position, const glm::quat& rotation = Math::Identity) {
        Play(Effect(prefix), position, rotation);
    }
    void Play(const LoadedEffect& effect, const glm::vec3& position, const glm::quat& rotation) {
        Object().SetPosition(position);
        effect.PlaceAt(position, rotation);
        effect.Play();
    }

private:
    std::optional<LoadableEffectsAssistant> _effects;
    int _designId = 0;
};

// Shows blows and the final hit on a hero. ShowHit limits how often an effect appears, by
// importance, and gathers the damage of the blows it leaves out, so that the next one shown is
// larger. Its size comes from that sum, the time since the last one, whose hero it is and the
// camera's distance.
class HitViewComponent final : public BaseHeroEffectView {
    std::vector<EffectPrefix> Effects() const override {
        return {_hitEffectFx, _heavyHitEffectFx, _finalHitEffectFx, _finalHitExplosionOnDeathEffectFx};
    }

    void Init() override {
        const MatchEventSystem::PlayerEvents& events = Facade().Events.Of(PlayerNetworkId);
        Disposables += events.SeenHit.Subscribe(
            [this](int damage, int by, const glm::vec3& from) { ShowHit(damage, by, from); });
        Disposables +=
            events.FinalHit.Subscribe([this](const glm::vec3& direction) { ShowFinalHit(direction); });
    }

    /// What breaks off flies on. The harder, the larger.
    void ShowHit(int damage, int by, const glm::vec3& from) {
        const double now = MainLoop().Clock.Time;
        const float share = float(damage) / float(std::max(_hp.Last<"MaxHp">(), 1));
        const bool isHeavy = share >= _heavyShare;
        const int me = Facade().PlayerNetworkId();
        const bool concernsPlayer = by == me || PlayerNetworkId == me;
        // 0 and 1 are light and heavy blows among others, 2 and 3 those that the local player
        // deals or takes.
        const int importance = 2 * concernsPlayer + isHeavy;
        // Added before the check below, so a blow that comes too soon still counts in the size of
        // the next.
        _lost += share;
        if (!Body() || now <= _nextTimes[importance]) return;
        // A heavy blow that concerns the player (3) holds back all four kinds for the cooldown; a
        // light one among others (0) holds back only its own.
        std::fill_n(_nextTimes.begin(), importance + 1, now + _hitEffectCooldown);
        const LoadedEffect& effect = EffectOf(by, isHeavy ? _heavyHitEffectFx : _hitEffectFx);
        effect.SetConcernsPlayer(concernsPlayer);
        const glm::vec3 middle = Body()->TargetPosition();
        // The small upward part gives a direction even if the blow comes from the very middle of
        // the body.
        const glm::vec3 way = glm::normalize(middle - from + 1e-3f * Math::Up);
        // Blows in quick succession are smaller: 0.3 seconds after the last one shown gives 0.85,
        // and from 0.6 on it is 1.
        const float fresh =
            glm::mix(0.7f, 1.f, Math::Clamp01(float(now - std::exchange(_shown, now)) / 0.6f));
        const float own = PlayerNetworkId == me ? 0.7f : 1; // whom the camera follows
        const float size = fresh * own * SizeOf(std::exchange(_lost, 0.f)) * Farness(middle);
        for (const auto& fx : effect.Fx())
            fx->Object().LocalScale = glm::vec3(size);
        constexpr float above = 0.2f, goldenAngle = 137.5f;
        // Each is turned by a further 137.5 degrees about its way, so that successive ones don't
        // look alike.
        Play(effect, middle + above * Math::Up,
             Math::LookRotation(way + 0.35f * Math::Up) *
                 Math::FromEuler({0, 0, goldenAngle * float(_count++)}));
    }

    // The root lets small blows differ: a share of 0.01 gives 0.88, 0.04 gives 1.06, and from
    // about 0.08 on it stays at 1.2.
    static float SizeOf(float share) { return glm::clamp(0.7f + 1.8f * std::sqrt(share), 0.8f, 1.2f); }

    /// From afar they are drawn larger.
    static float Farness(const glm::vec3& place) {
        constexpr float near = 16, most = 1.5f; // metres
        const Camera* eye = Camera::Main();
        // Up to 16 m the size is left alone, 20 m gives 1.25, and from 24 m on it is 1.5.
        return eye ? glm::clamp(glm::distance(eye->Object().Position(), place) / near, 1.f, most) : 1;
    }

    void ShowFinalHit(glm::vec3 direction) {
        BaseEntityView* body = Body();
        if (!body) return;
        direction.y = 0;
        // A blow from straight above, or without a direction, leaves nothing after flattening, and
        // a rotation can't be made from that; the way he faces stands in.
        if (glm::dot(direction, direction) < 1e-10f) direction = body->Object().Rotation() * Math::Forward;
        const SceneObject* bone =
            body->RuntimeInfo() ? body->RuntimeInfo()->TryGetTransform(_finalHitFxSlot) : nullptr;
        // The exploding kind also needs his health to be 0. The effect looks against the direction
        // of the hit, from the chosen bone or, where there is none, from the body's own place.
        Play(ExplodesOnDeath() && _hp.Last<"Hp">() == 0 ? _finalHitExplosionOnDeathEffectFx
                                                        : _finalHitEffectFx,
             (bone ? *bone : body->Object()).Position(), Math::LookRotation(-direction));
    }

    float _hitEffectCooldown = 0.5f;
    SkeletonSlot _finalHitFxSlot = SkeletonSlot::Pelvis;
    float _heavyShare = 1; ///< of his health, from which a blow has an effect of its own
    EffectPrefix _hitEffectFx, _heavyHitEffectFx, _finalHitEffectFx, _finalHitExplosionOnDeathEffectFx;
    FIELDS(HitViewComponent, _hitEffectCooldown, _finalHitFxSlot, _heavyShare, _hitEffectFx,
           _heavyHitEffectFx, _finalHitEffectFx, _finalHitExplosionOnDeathEffectFx);

    Watch<IHpOutputComponent> _hp{*this};
    std::array<double, 4> _nextTimes{}; ///< by importance: a blow makes only lesser ones wait
    double _shown = 0;                  ///< when the last one was
    float _lost = 0;                    ///< a share of his health, since then
    int _count = 0;
};
REGISTER_CONTENT(HitViewComponent);

/// Where the dead explode, it shows that one is about to.
class HeroExplosionViewComponent final : public BaseHeroEffectView {
    std::vector<EffectPrefix> Effects() const override { return {_effectFx}; }

    void Init() override {
        Disposables += Facade().Events.Of(PlayerNetworkId).Death.Subscribe([this] {
            if (ExplodesOnDeath() && Body()) Play(_effectFx, Body()->TargetPosition());
        });
        Join(UpdateGroup::TransformDependency, [this] {
            if (ExplodesOnDeath() && Body()) Object().SetPosition(Body()->TargetPosition());
        });
    }

    EffectPrefix _effectFx;
    FIELDS(HeroExplosionViewComponent, _effectFx);
};
REGISTER_CONTENT(HeroExplosionViewComponent);

/// On a hero: shows that he has picked up gems, or lost some.
class InteractionWithGemsViewComponent final : public MatchView {
public:
    InteractionWithGemsViewComponent() {
        _carried.On<"Gems">([this](int gems) {
            const int before = std::exchange(_gems, gems);
            if (gems == before) return;
            if (gems > before) return _collectFx.Play();
            // Set to where he is at the moment of the loss, unlike the other effect, which Init
            // ties to a bone.
            if (SceneObject* thrown = _throwFx.Object()) thrown->SetPosition(Object().Position());
            _throwFx.Play();
        });
    }

private:
    void Init() override {
        const int hero = Facade().Helper.GetHeroId(EntityNetworkId());
        _effects.emplace(Facade(), EntityNetworkId(), nullptr);
        _collectFx = _effects->GetEffect(hero, _collectEffectFx);
        _throwFx = _effects->GetEffect(hero, _throwEffectFx);
        // Content may lack this effect; then there is no object to tie to the bone.
        if (_collectFx)
            Ref(Object().Find<BaseEntityView>())
                ->RuntimeInfo()
                ->BindTransform(_hitFxSlot, *_collectFx.Object());
    }

    void OnDisposing() override {
        if (_effects) _effects->Dispose();
    }

    SkeletonSlot _hitFxSlot = SkeletonSlot::Pelvis;
    EffectPrefix _collectEffectFx, _throwEffectFx;
    FIELDS(InteractionWithGemsViewComponent, _hitFxSlot, _collectEffectFx, _throwEffectFx);

    Watch<ICharacterGemsOutputComponent> _carried{*this};
    std::optional<LoadableEffectsAssistant> _effects;
    LoadedEffect _collectFx, _throwFx;
    int _gems = 0;
};
REGISTER_CONTENT(InteractionWithGemsViewComponent);

} // namespace Quarvel
