// The bar over a player's hero: name, health in cells, a timer, gems, and what the local player has done to
// him.
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/core/log.h"
#include "engine/math/curve.h"
#include "engine/math/numbers.h"
#include "engine/rendering/camera.h"
#include "engine/scenes/scene.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "presentation/match/canvas_system.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/hud/bot_bar.h"
#include "presentation/match_views/hud/hud_arithmetic.h"
#include "presentation/match_views/hud/taunt_view.h"

namespace Quarvel {

using namespace Engine;

/// A cell that flies off. Its state is "GoAlly" or "GoEnemy".
class HealthBarElementAnimationComponent final : public SceneComponent {
public:
    // Being active marks a cell as taken. It becomes free for the next loss when its time has run
    // out and OnUpdate switches it off.
    void Show(bool isAlly) {
        Object().SetActive(true);
        _stateComponent->PlayState(isAlly ? "GoAlly" : "GoEnemy");
        _lifeTimeCurrent = _lifeTime;
    }

private:
    void OnUpdate() override {
        if ((_lifeTimeCurrent -= MainLoop().Clock.DeltaTime) <= 0) Object().SetActive(false);
    }

    Ref<StateComponent> _stateComponent;
    float _lifeTime = 0.3f;
    double _lifeTimeCurrent = 0;
    FIELDS(HealthBarElementAnimationComponent, _stateComponent, _lifeTime);
};
REGISTER_CONTENT(HealthBarElementAnimationComponent);

/// Damage or healing as a number, on an object with a label that is active meanwhile. What comes while it
/// shows is added.
class HealthImpactNumberComponent final : public SceneComponent {
public:
    // The size follows the sum so far, while the pop follows the latest blow alone: after 50 and
    // then 15 the number reads 65, but pops by only 15 / 60 = 0.25. The time starts anew, so the
    // number stays as long as blows keep coming. The bar sends only heals for allies and only
    // damage for enemies, so the two never mix in one sum.
    void Show(int delta, bool isHeal) {
        Object().SetActive(true);
        constexpr float fullBlow = 60;
        _damageValue += delta;
        _pop = std::min(static_cast<float>(delta) / fullBlow, 1.0f);
        _timer = 0;
        // The place of the sum between the two limits. With limits of 0 and 100 and sizes from 24
        // to 48, a sum of 50 gives 0.5 and a size of 36. Beyond the limits the size stays at its
        // end.
        float share = Math::Clamp01(static_cast<float>(std::abs(_damageValue) - _minDamageValue) /
                                    (_maxDamageValue - _minDamageValue));
        _text->SetText(std::to_string(_damageValue));
        _text->SetFontSize(std::ceil(share * (_maxTextSize - _minTextSize) + _minTextSize));
        _text->Color = isHeal ? _healColor : Color::Lerp(_damageColor, _heavyDamageColor, share);
        _text->OutlineColor = isHeal ? _healColorOutline : _damageColorOutline;
    }
    // Forgets the sum as well, so that the next blow starts from zero.
    void Hide() {
        _damageValue = 0;
        _timer.reset();
        Object().SetActive(false);
    }
    // Driven by the bar that owns it and not by an update of its own. It does nothing while no
    // number shows.
    void UpdateComponent(float seconds) {
        if (!_timer) return;
        float timer = *_timer += seconds;
        if (timer >= _lifeTime + _fadeOutTime) return Hide();
        // Full until the lifetime is over, then fading: with 1 and 0.2 seconds it is 1 at 0.5, 0.5
        // at 1.1, and hidden from 1.2 on.
        _text->Color.A = Math::Clamp01(1 - (timer - _lifeTime) / _fadeOutTime);
        // The drift waits for its delay first; before that the clamp keeps the curve at its start.
        float drift =
            _lifeTimeOffsetCurve.Evaluate(Math::Clamp01((timer - _lifeTimeOffsetDelay) / _lifeTime));
        _text->GetRect().SetShift(_lifeTimeOffset * drift);
        // The pop mixes between a steady size of 1 and the full curve, so a blow of 60 or more
        // follows the curve entirely.
        Object().LocalScale = glm::vec3(glm::mix(1.0f, _scaleCurve.Evaluate(timer / _lifeTime), _pop));
    }

private:
    Ref<Ui::Label> _text;
    float _lifeTime = 1, _fadeOutTime = 0.2f, _lifeTimeOffsetDelay = 0.3f;
    glm::vec2 _lifeTimeOffset{0.1f};
    Curve _lifeTimeOffsetCurve{{{0, 0}, {1, 1}}}, _scaleCurve{{{0, 1}}};
    int _minDamageValue = 0, _maxDamageValue = 1, _minTextSize = 24, _maxTextSize = 24;
    Color _damageColor, _heavyDamageColor, _healColor, _damageColorOutline, _healColorOutline;
    int _damageValue = 0;
    float _pop = 0;              ///< from 0 to 1 for a heavy blow: the ticks of a beam don't make it tremble
    std::optional<float> _timer; ///< while it shows
    FIELDS(HealthImpactNumberComponent, _text, _lifeTime, _fadeOutTime, _lifeTimeOffset, _lifeTimeOffsetCurve,
           _lifeTimeOffsetDelay, _minDamageValue, _maxDamageValue, _minTextSize, _maxTextSize, _damageColor,
           _heavyDamageColor, _healColor, _scaleCurve, _damageColorOutline, _healColorOutline);
};
REGISTER_CONTENT(HealthImpactNumberComponent);

// The news from the watches is kept in fields and turned into states at once, while what moves
// smoothly, such as margins, number and timer, is drawn once a frame in LayerLateUpdate. Hits and
// heals come by another way, as events of the player or bot that the bar stands for.
class PlayerHudOutputComponent final : public MatchView, public IBotBar {
public:
    PlayerHudOutputComponent() : MatchView(Target::Hero) {
        _health.On<"MaxHp">([this](int maxHp) { SetMaxHp(maxHp); });
        _health.On<"Hp">([this](int hp) { SetHp(hp); });
        // After a blink the bar goes with its usual delay, but when the hero turns into a ball it
        // goes at once. An enemy who becomes invisible also loses it at once, as a bar that
        // lingers would tell where he is.
        _blink.On<"IsActivated">([this](bool isOn) { SetHidden(isOn, false); });
        _ball.On<"IsActivated">([this](bool isOn) { SetHidden(isOn, isOn); });
        _invisible.On<"InvisibleEnabled">([this](bool isOn) { ActualizeEnabledState(isOn && !_isAllyTeam); });
        _body.On<"CurrentBodyState">([this](const BodyStateNetworkData& body) { SetBodyState(body); });
        _gems.On<"Gems">([this](int gems) {
            SetState(gems > 0 ? "ShowGems" : "HideGems");
            // Only a rise plays the effect: from 3 to 5 it does, from 5 to 0 it doesn't. The new
            // count is remembered even while catching up, so the next change is compared with the
            // right one.
            if (gems > std::exchange(_lastGems, gems) && !IsCatchingUp())
                _stateComponent->PlayState("TakeGem");
            _gemsLabel->SetValue(gems);
        });
        _invincible.On<"NoDamage">([this](bool isOn) { SetState(isOn ? "Invincible" : "NotInvincible"); });
        _duration.On<"RemainingDuration">([this](float seconds) {
            _remainingDuration = seconds;
            ActualizeTimerGroup();
        });
    }

private:
    void Create() override {
        // The view owns the copy and the image gets only a pointer to it, so the copy has to live
        // as long as the image uses it.
        _ownBarMaterial = _barMaterial->Copy(); // each bar has its margins
        _healthBarRoot->Object().Find<Ui::Image>()->Material = _ownBarMaterial.get();
        // The size of the pool is also the limit of cells that can fly at the same time.
        for (int i = 0; i < _healthBarElementAnimationPoolSize; i++) {
            _flyingCells.push_back(
                &Instantiate(*_healthBarElementAnimationPrefab, &_healthBarRoot->Object()));
            _flyingCells.back()->Object().SetActive(false);
        }
    }

    void Init() override {
        MatchFacade& facade = Facade();
        _isAllyTeam = IsAllied();
        SetState(_isAllyTeam ? "PlayerHpBar" : "EnemyHpBar");
        if (!IsLocal()) _ownBarMaterial->SetColor("_Color3", _isAllyTeam ? _allyEmpty : _enemyEmpty);
        // Without a player id there is nobody to name yet; ShowBot then gives the name and follows
        // the entity instead.
        if (PlayerNetworkId != 0) StandFor(PlayerNetworkId, facade.Helper.GetPlayerName(PlayerNetworkId));
        SetState(IsLocal() ? "Local" : "NotLocal");
        // FitWidth writes its result to this same scale, so the original has to be read before it
        // is called.
        _scale = _healthBarRoot->Object().LocalScale.x;
        FitWidth();
        _number->Hide();
        _tauntsView->Init(facade, PlayerNetworkId);
        // The flag and the state have to agree, as ActualizeEnabledState does nothing when the
        // flag doesn't change.
        _lastEnabled = false;
        SetState("DisabledInstant");
        Join(UpdateGroup::CanvasHud, [this] { LayerLateUpdate(); });
    }

    void ShowBot(const std::string& name) override { StandFor(EntityNetworkId(), name); }

    // The id is that of a player or, for a bot, of its entity: hits and heals are looked up under
    // it.
    void StandFor(int networkId, const std::string& name) {
        for (const Ref<LocaleComponent>& label : _nameLabels)
            label->SetValue(name);
        const auto& events = Facade().Events.Of(networkId);
        Disposables +=
            events.Hit.Subscribe([this](int value, int owner, const glm::vec3&) { SetHit(value, owner); });
        Disposables +=
            events.Heal.Subscribe([this](int value, int owner, const glm::vec3&) { SetHeal(value, owner); });
    }

    // The cells of the former hero say nothing about this one, so the next loss is counted from
    // full health.
    void OnChangeEntityId(int, int) override { _lastHPInCells.reset(); }
    void SetState(StateId state) { _stateComponent->SetValue(std::move(state)); }

    // ---- health

    void SetMaxHp(int maxHp) {
        _cells.MaxHp = maxHp;
        // A count made with the old maximum can't be compared with one made with the new.
        _lastHPInCells.reset();
        FitWidth();
    }

    /// The bars of others tell who is strong by their length. From afar they are shorter, or there would be
    /// no room for those of heroes side by side. The own one stays out of the fight.
    void FitWidth() {
        // Until the maximum is known there is no width, and the own bar would be divided by it.
        if (_cells.MaxHp <= 0) return;
        const auto width = static_cast<float>(_cells.Width());
        float& scale = _healthBarRoot->Object().LocalScale.x;
        // The own bar always comes out at the same length: a width of 200 gets a scale of 130 /
        // 200 = 0.65. Those of others keep their width in proportion and shrink only with
        // distance.
        scale = IsLocal() ? _ownWidth / width : _scale * ShareOfWidth();
        Ui::Rect::Of(Object()).SetSize(Ui::X, width * scale);
        _healthBarRoot->SetSize(Ui::X, width);
    }

    // Full up to 12 metres, then falling with distance: 12 / 15 = 0.8 at 15 metres. At 20 it would
    // be 0.6, but it stops at 0.7. Without a camera or a hero to measure from, the bar keeps its
    // full length.
    float ShareOfWidth() const {
        constexpr float close = 12, least = 0.7f; // metres from the eye
        const Camera* eye = Facade().Canvas.Camera();
        const BaseEntityView* hero = Facade().CurrentTarget.GetTarget(EntityNetworkId());
        if (!eye || !hero) return 1;
        const float metres = glm::distance(eye->Object().Position(), hero->Object().Position());
        return std::clamp(close / std::max(metres, close), least, 1.0f);
    }

    void SetHp(int hp) {
        // The new health has to be stored before the two calls below, since both read it. It
        // starts at -1, so the first value of a living hero counts as a rise and no cells fly.
        bool isRising = std::exchange(_hp, hp) < hp;
        ActualizeTimerGroup();
        ActualizeEnabledState(false);
        if (_cells.MaxHp <= 0) return;
        // When no earlier count is known, the loss is measured from full health.
        int now = _cells.CellsOf(hp), before = _lastHPInCells.value_or(_cells.CellsOf(_cells.MaxHp));
        // Stored before the loop, which counts its own copy up, and also while catching up, so
        // that old losses don't fly later.
        _lastHPInCells = now;
        if (IsCatchingUp()) return;
        for (const auto& cell : _flyingCells) {
            // Each free cell takes the place of one that was lost: from 9 cells to 6, three fly
            // from places 6, 7 and 8. Cells still in flight are passed over, and if too few are
            // free, the rest of the loss isn't shown flying.
            if (isRising || now >= before || cell->Object().IsActiveSelf()) continue;
            Ui::Rect::Of(cell->Object()).SetAnchoredPosition({now++ * HealthCells::CellWidth, 0});
            cell->Show(_isAllyTeam);
        }
    }

    /// In the bar's parent.
    float FillPosition(float hp) const {
        const SceneObject& bar = _healthBarRoot->Object();
        // The fill is measured from the middle of the bar: with a size of 200, a scale of 0.5 and
        // a fill of 0.75, the place is 0.25 * 200 * 0.5 = 25 to the right of it.
        return bar.LocalPosition.x +
               (_cells.FillValue(hp) - 0.5f) * _healthBarRoot->Size().x * bar.LocalScale.x;
    }

    void SetHit(int value, int ownerId) {
        // Only what the local player does is told here; the blows of others just change the
        // health.
        if (value == 0 || ownerId != Facade().PlayerNetworkId()) return;
        if (_isAllyTeam) return Log::Plain("HIT FROM ALLY");
        if (_ball.Last<"IsActivated">()) return; // the ball has a bar of its own, which tells it
        // Added to what hasn't melted away yet, so quick blows join into one stretch behind the
        // health.
        _hitHP += value;
        _number->Show(value, false);
    }

    void SetHeal(int value, int ownerId) {
        if (_hp <= 0 || ownerId != Facade().PlayerNetworkId()) return;
        _isAllyTeam ? _number->Show(value, true) : Log::Plain("HEAL FROM ENEMY");
    }

    // ---- whether it is seen

    void SetHidden(bool isHidden, bool isImmediate) {
        _isBlinkEnabled = isHidden;
        ActualizeEnabledState(isImmediate);
    }

    // Blinking or being a ball, having no health, or being an invisible enemy: one of these hides
    // the bar. It may be called with any news, as only a real change gets past the check of the
    // last answer.
    void ActualizeEnabledState(bool isImmediate) {
        bool isEnabled =
            !_isBlinkEnabled && _hp >= 1 && (!_invisible.Last<"InvisibleEnabled">() || _isAllyTeam);
        if (std::exchange(_lastEnabled, isEnabled) == isEnabled) return;
        // A hiding that still waits for its delay must not strike a bar that has come back.
        Tasks.Clear();
        if (isEnabled) {
            _tauntsView->SetViewActive(true);
            return SetState("Enabled");
        }
        _hitHP = _hitHPVelocity = 0;
        isImmediate |= _hideDelay == 0;
        // At once goes before the kill: a hero who dies when no delay is wanted gets
        // "DisabledInstant", not "DisabledByKill".
        SetState(isImmediate ? "DisabledInstant" : _hp < 1 ? "DisabledByKill" : "Disabled");
        // Number and taunts stay for the same delay, so that the last blow can still be read.
        Tasks.Start(HideNumberAfter(isImmediate ? 0 : _hideDelay));
    }

    Task<> HideNumberAfter(float seconds) {
        co_await MainLoop().After(seconds);
        _number->Hide();
        _tauntsView->SetViewActive(false);
    }

    // ---- the timer

    void SetBodyState(const BodyStateNetworkData& body) {
        // Only a new state starts the time, or the same one told again would make the stun longer.
        if (std::exchange(_currentBodyState, body.CurrentState) == body.CurrentState) return;
        if (body.CurrentState == EBodyState::Ragdoll && _hp > 0) {
            // Lying and standing up count as one: 2 seconds until the state ends and 1.2 to stand
            // up give 3.2. The end is kept as a moment of the match, so it needs no counting down.
            _stunTotalTime = Facade().Helper.GetHeroStandupTime(EntityNetworkId()) + body.StateEndTimer;
            _stunEnd = MatchSeconds() + _stunTotalTime;
        }
        ActualizeTimerGroup();
    }

    /// It goes on while the line is down.
    double MatchSeconds() const { return Facade().CurrentTime() / 1000.0; }
    bool IsStunned() const {
        // The end alone isn't enough: a hero who is back in the default state or dead isn't
        // stunned, even if time is left.
        return _hp > 0 && _currentBodyState != EBodyState::Default && _stunEnd > MatchSeconds();
    }

    void ActualizeTimerGroup() {
        // A stun shows the timer for everyone, a remaining duration only for allies. The local
        // player has a pair of states of his own for lying and being up.
        SetState(IsStunned() || (_isAllyTeam && _remainingDuration > 0) ? "ShowTimer" : "HideTimer");
        if (IsLocal())
            SetState(IsStunned() ? "OwnLying" : "OwnUp");
        else
            SetState(IsStunned() ? "Lying" : "Up");
    }

    void LayerLateUpdate() {
        const float seconds = FrameTime();
        // The stretch behind the health melts towards zero, by at most 100 health a second with
        // the default speed.
        if (_hitHP > 0)
            _hitHP = Math::SmoothDamp(_hitHP, 0, _hitHPVelocity, _hitHPSmoothTime, _hitHPMaxSpeed, seconds);
        if (_hp < 1) _hitHP = 0;
        _number->UpdateComponent(seconds);
        // The distance changes with each frame. It has to come before the margins, which are
        // worked out from the scale set here.
        if (!IsLocal()) FitWidth();
        constexpr int least = 7; // who lives on little shows that he lives: less of his bar would look empty
        // With a maximum of 700, a hero with 30 health is drawn with 100. One without health is
        // drawn as he is.
        const int shown = _hp > 0 ? std::max(_hp, _cells.MaxHp / least) : _hp;
        _ownBarMaterial->SetFloat("_Margin1", FillPosition(static_cast<float>(shown)));
        // The second margin lies ahead of the health by what was just taken, so the loss stays
        // visible for a moment.
        _ownBarMaterial->SetFloat("_Margin2", FillPosition(_hp + _hitHP));

        float total = _duration.Last<"TotalDuration">();
        // The stun goes first if both run: with 0.8 of 3.2 seconds left, the ring is at 0.25.
        // Without a total there is nothing to divide by, and it is empty.
        _stunTimeBar->FillAmount = IsStunned()
                                       ? static_cast<float>(_stunEnd - MatchSeconds()) / _stunTotalTime
                                   : total > 0 ? _remainingDuration / total
                                               : 0;
        // Counted down here between two values from the watch, each of which replaces it.
        if (_remainingDuration > 0) _remainingDuration -= seconds;
    }

    std::vector<Ref<LocaleComponent>> _nameLabels;
    Ref<StateComponent> _stateComponent;
    Ref<Ui::Rect> _healthBarRoot;
    Ref<Ui::Image> _stunTimeBar;
    Ref<Material> _barMaterial; ///< for the image of the root
    Ref<HealthBarElementAnimationComponent> _healthBarElementAnimationPrefab;
    int _healthBarElementAnimationPoolSize = 0;
    Ref<HealthImpactNumberComponent> _number;
    Ref<LocaleComponent> _gemsLabel;
    Ref<MatchTauntViewComponent> _tauntsView;
    float _hideDelay = 0.4f, _hitHPSmoothTime = 0.2f, _hitHPMaxSpeed = 100, _ownWidth = 130;
    Color _allyEmpty, _enemyEmpty; ///< where health is lost, so that an empty bar still tells whose it is
    HealthCells _cells;

    Watch<IHpOutputComponent> _health{*this};
    Watch<IBlinkAbilityOutputComponent> _blink{*this};
    Watch<IBallAbilityOutputComponent> _ball{*this};
    Watch<IEnableInvisibleOutputComponent> _invisible{*this};
    Watch<IBodyStateOutputComponent> _body{*this};
    Watch<ICharacterGemsOutputComponent> _gems{*this};
    Watch<IInvincibleOutputComponent> _invincible{*this};
    Watch<IDurationOutputComponent> _duration{*this};

    std::unique_ptr<Material> _ownBarMaterial;
    std::vector<Ref<HealthBarElementAnimationComponent>> _flyingCells;
    // Below zero until the first value comes, which keeps the bar hidden.
    int _hp = -1;
    int _lastGems = 0;
    // Empty when there is nothing to compare with: at the start, after a new maximum and after a
    // change of entity.
    std::optional<int> _lastHPInCells;
    float _scale = 1;                     ///< along the bar, when its hero is close
    float _hitHP = 0, _hitHPVelocity = 0; ///< what the local player has just taken from him
    EBodyState _currentBodyState = EBodyState::None;
    // In seconds of the match, on the clock of MatchSeconds, while the total below is a length of
    // time.
    double _stunEnd = 0;
    float _stunTotalTime = 0, _remainingDuration = 0;
    bool _isAllyTeam = false, _isBlinkEnabled = false, _lastEnabled = false;

    FIELDS(PlayerHudOutputComponent, _nameLabels, _stateComponent, _hideDelay, _healthBarRoot, _barMaterial,
           FIELD_AS(_cells.HealthPerCell, "_healthPerCell"), _healthBarElementAnimationPrefab,
           _healthBarElementAnimationPoolSize, _hitHPSmoothTime, _hitHPMaxSpeed, _number, _stunTimeBar,
           _gemsLabel, _tauntsView, _ownWidth, _allyEmpty, _enemyEmpty);
};
REGISTER_CONTENT(PlayerHudOutputComponent);

} // namespace Quarvel
