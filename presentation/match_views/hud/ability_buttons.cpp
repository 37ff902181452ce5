// The buttons of the local hero's abilities. Keys and game pads use an ability through its button too.
#include "client/services/input/input_service.h"
#include "client/services/input/touch_controls.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/math/numbers.h"
#include "engine/time/frame_loop.h"
#include "engine/ui/canvas.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/hud/hud_arithmetic.h"
#include "presentation/match_views/hud/hud_keys.h"

namespace Quarvel {

using namespace Engine;

/// Its states are "Inactive", "Active", "Cooldown" and "Activate". How it looks is told apart at a glance:
/// "Ready", "Running", "Resting" with its seconds or how far it is charged, "Blocked" where neither tells why
/// it can't be used, and "Aimless" for want of a target.
class AbilityViewComponent final : public SceneComponent,
                                   public Injectable,
                                   public IDirectInputButton,
                                   private Watches {
public:
    // The handlers only write into _status and the spans of time; Draw turns them into what is
    // seen. Two of them read *_abilityNetworkId, so they may run only while the button has an
    // ability. Show sets the id before it binds and Clear drops the bindings before the id.
    AbilityViewComponent() {
        _ability.On<"AbilityStackOutputData">([this](const AbilityStackOutputData& stack) {
            SetEnd(_refills[*_abilityNetworkId], stack.StackCooldownEndTime);
            _status.StackData = stack;
        });
        _ability.On<"State">([this](AbilityState state) { _status.State = state; });
        _ability.On<"IsActivationBlocked">(
            [this](bool isBlocked) { _status.IsActivationBlocked = isBlocked; });
        _ability.On<"CooldownEndTime">([this](int time) {
            SetEnd(_rests[*_abilityNetworkId], time);
            _status.CooldownEndTime = time;
        });
        _ultimate.On<"UltimateChargeProgress">([this](float progress) { _status.Progress = progress; });
        _usage.On<"IsAbilityActive">([this](bool isActive) { _status.IsAbilityActive = isActive; });
    }

    std::vector<int> SlotIds;

    /// It lasts as long as what it gives.
    Subscription Init(MatchFacade& facade) {
        _facade = &facade;
        auto held = std::make_shared<DisposableList>();
        *held += facade.InputProvider.AddConsumer(*this);
        *held += OnRelease([this] { Clear(); });
        if (_keyLabel) *held += ShowKey(Use<InputService>(), *_keyLabel, AbilityButtonId());
        TrySet(_notReadyNotification, "NotReadyNotificationInit");
        // The button starts without an ability, its object inactive until Show.
        Clear();
        return held;
    }

    // The bindings go first, since the handlers and Draw read the id that is reset next. _refills
    // and _rests stay, so an ability that is shown again still knows when its wait began.
    void Clear() {
        _bindings.Dispose();
        _abilityNetworkId.reset();
        Object().SetActive(false);
    }

    void Show(int networkId, int abilityId, const AbilityPresentationData& data) {
        Clear();
        Object().SetActive(true);
        _abilityNetworkId = networkId;
        _content->SetValue(abilityId);
        // A new status leaves nothing of the last ability behind. Only IsLying is carried over: it
        // comes through SetLying from the hero's body, and no binding of the ability would bring
        // it back.
        _status = {.IsUltimate = data.IsUltimateAbility,
                   .NeedsTarget = data.NeedsTarget,
                   .IsLying = _status.IsLying};
        for (ISyncOutputComponent* watch : AllWatches())
            _bindings += _facade->Bind(networkId, *watch);
        _bindings += _facade->Groups.Bind(UpdateGroup::Hud, [this] { Draw(); });
        // Without this the looks of the last ability would stay until the next Hud update.
        Draw();
    }

    void SetLying(bool isLying) { _status.IsLying = isLying; }

    InputButtonType AbilityButtonId() const override { return _touchButton->Button; }
    bool ShouldWait(double sinceOther) const override {
        return _abilityNetworkId && _status.ShouldWait(sinceOther);
    }
    /// A press is answered here, whatever it came from.
    std::optional<int> AbilityNetworkId() override {
        // OnClick comes before the check, so that a refused press still tells its reason. The
        // caller gets an id only if the ability is available.
        if (!_abilityNetworkId) return std::nullopt;
        OnClick();
        return _status.IsAvailable() ? _abilityNetworkId : std::nullopt;
    }

private:
    void OnClick() {
        if (!_facade->InputProvider.IsEnabled()) return; // while he waits to come back they say nothing
        const std::string_view reason = _status.NotReadyReason();
        if (reason.empty()) return _state->PlayState("Activate");
        if (!_notReadyNotification) return;
        // The reason is part of the key: "NoTarget" gives "NotReadyNotificationNoTarget".
        _notReadyNotification->SetValue(fmt::format("NotReadyNotification{0}", reason));
        _notReadyNotification->PlayState("NotReadyNotificationShow");
    }

    struct Refill {
        int Start = 0, End = 0; // in match time

        // From 0 at Start to 1 at End: a span from 1000 to 5000 gives 0.25 at 2000. From End on it
        // is 1, which also keeps a span without length from dividing by zero.
        float Progress(int now) const {
            return now < End ? static_cast<float>(now - Start) / static_cast<float>(End - Start) : 1;
        }
    };

    // Keeps the start of a span for which only an end is told. Ends that are over change nothing,
    // nor do those less than 2 from the known one, or the fill would jump back to 0 at each small
    // correction.
    void SetEnd(Refill& refill, int end) const {
        const int now = _facade->CurrentTime();
        if (end <= now || std::abs(end - refill.End) < 2) return;
        // One that has begun while the line was down takes as long as the last.
        const int length = _facade->Output().IsRestoring() ? refill.End - refill.Start : 0;
        // Usually a span starts now. While restoring, after a span from 1000 to 5000, an end of
        // 11000 told at 9000 gives a start of 7000, so the fill stands at half. An end of 14000
        // would give 10000; the minimum makes it 9000, as a start in the future would make the
        // progress negative.
        refill = {length > 0 ? std::min(now, end - length) : now, end};
    }

    void Draw() {
        int now = _facade->CurrentTime();
        // In Respawn the state component keeps the state it had.
        if (_status.State != AbilityState::Respawn) _state->SetValue(_status.State);
        constexpr float changesPerSecond = 4; // a target may come and go
        // From 0.3 to 1 this takes 0.175 seconds, so a target that flickers doesn't make the
        // button flicker.
        _mainCanvasGroup->Alpha =
            Math::MoveTowards(_mainCanvasGroup->Alpha, _status.IsAvailable() ? 1 : _disabledAlpha,
                              changesPerSecond * FrameTime());
        const float cooldown = _status.CooldownRemainingTime(now);
        // An ultimate shows its charge and never a countdown, so counting and charging exclude
        // each other and can share the text in _cooldown.
        const bool isCounting = cooldown > 0 && !_status.IsUltimate;
        const bool isCharging = _status.IsUltimate && _status.Progress < 1;
        _icon->Object().SetActive(!_status.IsAbilityActive);
        _cancelImage->Object().SetActive(_status.IsAbilityActive);
        const std::string_view reason = _status.NotReadyReason();
        // Rounded up, so 2.1 seconds show as 3 and the text never says 0 while it counts.
        if (isCounting) _cooldown->SetValue(static_cast<int>(std::ceil(cooldown)));
        // Cut off, not rounded: 0.999 shows 99%, so a full hundred never shows before the charge
        // is complete.
        if (isCharging) _cooldown->SetValue(fmt::format("{0}%", static_cast<int>(100 * _status.Progress)));
        const int stacks = _status.StackData.StackCount;
        // A count of -1 stands for an ability without stacks, which hides the counter.
        _stackRoot->SetActive(stacks != -1);
        if (stacks != -1) _stackCount->SetValue(stacks);
        // An ability that has had no refill gets an empty span here, which counts as complete.
        const Refill& refill = _refills[*_abilityNetworkId];
        _stackRoundProgress->FillAmount = refill.Progress(now);
        // In Cooldown the ability's own rest fills the ring; in the other states a countdown
        // belongs to the refill of its stacks.
        const Refill& rest = _status.State == AbilityState::Cooldown ? _rests[*_abilityNetworkId] : refill;
        _charge->FillAmount = isCounting ? rest.Progress(now) : _status.Progress;
        if (_filling) _filling->FillAmount = isCharging && !_status.IsAbilityActive ? _status.Progress : 0;

        float remaining = _duration.Last<"RemainingDuration">(), total = _duration.Last<"TotalDuration">();
        // The check of the total also guards the division below. With 3 of 4 seconds remaining the
        // bar is filled to 0.75.
        bool isRunning = remaining > 1e-6f && total > 0;
        _durationBar->Object().SetActive(isRunning);
        if (isRunning) _durationBar->FillAmount = remaining / total;
        // The bar of the duration takes the place of the charge while it runs.
        _charge->Object().SetActive((isCounting || _status.IsUltimate) && !isRunning);

        // The first case that holds wins, so an ability that both rests and lacks a target is
        // "Resting", not "Aimless". A running duration alone counts as "Running" only for an
        // ultimate.
        _state->SetValue(_status.IsAbilityActive || (isRunning && _status.IsUltimate) ? "Running"
                         : isCounting || isCharging                                   ? "Resting"
                         : reason.empty()                                             ? "Ready"
                         : reason == "NoTarget"                                       ? "Aimless"
                                                                                      : "Blocked");
    }

    Ref<TouchButton> _touchButton;
    Ref<Ui::CanvasGroup> _mainCanvasGroup;
    Ref<ContentComponent> _content;
    Ref<StateComponent> _state, _notReadyNotification;
    Ref<SceneObject> _stackRoot;
    Ref<Ui::Image> _icon, _cancelImage, _stackRoundProgress, _durationBar;
    Ref<Ui::Image> _charge;  ///< fills as the ability comes back
    Ref<Ui::Image> _filling; ///< an ultimate's icon, in the colour of its hero, up to how far it is charged
    Ref<LocaleComponent> _stackCount, _cooldown;
    Ref<Ui::Label> _keyLabel; ///< below the keycap
    float _disabledAlpha = 0.3f;

    Watch<IAbilityOutputComponent> _ability{*this};
    Watch<IUltimateAbilityOutputComponent> _ultimate{*this};
    Watch<IAbilityUsageStateOutputComponent> _usage{*this};
    Watch<IDurationOutputComponent> _duration{*this};

    MatchFacade* _facade = nullptr;
    // Empty while the button has no ability.
    std::optional<int> _abilityNetworkId;
    AbilityStatus _status;
    std::map<int, Refill> _refills, _rests; ///< by the ability's id: its button may go and come back
    DisposableList _bindings;

    FIELDS(AbilityViewComponent, SlotIds, _touchButton, _mainCanvasGroup, _content, _state, _stackRoot, _icon,
           _stackRoundProgress, _stackCount, _charge, _durationBar, _disabledAlpha, _cancelImage, _cooldown,
           _notReadyNotification, _keyLabel, _filling);
};
REGISTER_CONTENT(AbilityViewComponent);

/// Gives each ability of the local hero to the first button that serves its slot.
class AbilityButtonsViewComponent final : public MatchView {
public:
    AbilityButtonsViewComponent() : MatchView(Target::LocalHero) {
        // The ids are stored even before Init, which deals them out later. Equal ids are passed
        // over, because Assign clears and binds each button anew. No value clears them all.
        _active.On<"ActiveAbilityNetworkIds">([this](const std::optional<std::vector<int>>& ids) {
            if (std::exchange(_activeAbilityNetworkIds, ids) != ids) Assign(ids.value_or(std::vector<int>()));
        });
        _body.On<"CurrentBodyState">([this](const BodyStateNetworkData& body) {
            // Buttons without an ability are told too, since Show takes over what they know.
            for (const Ref<AbilityViewComponent>& button : _ability)
                button->SetLying(body.CurrentState != EBodyState::Default);
        });
    }

private:
    void Init() override {
        for (const Ref<AbilityViewComponent>& button : _ability)
            Disposables += button->Init(Facade());
        // Must be set before the call below, or Assign would return at once.
        _isReady = true;
        if (_activeAbilityNetworkIds) Assign(*_activeAbilityNetworkIds);
    }
    void OnDisposing() override {
        _isReady = false;
        // Otherwise the same ids told again would not count as a change.
        _activeAbilityNetworkIds.reset();
    }

    void Assign(const std::vector<int>& networkIds) {
        if (!_isReady) return; // the first hero is bound before Init
        // With an empty list the keys keep the colour they had.
        if (!networkIds.empty()) TrySet(_hero, Facade().Helper.GetHeroId(EntityNetworkId()));
        for (const Ref<AbilityViewComponent>& button : _ability)
            button->Clear();
        // An ability without data, or whose slot no button serves, is left out. Buttons in use
        // aren't skipped, so of two abilities for one slot the later replaces the earlier.
        for (int networkId : networkIds) {
            int abilityId = Facade().Helper.GetAbilityId(networkId);
            const AbilityPresentationData* data = Facade().Helper.TryGetAbilityData(abilityId);
            auto serves = [&](const auto& button) {
                return data && std::ranges::count(button->SlotIds, data->SlotId) > 0;
            };
            if (auto button = std::ranges::find_if(_ability, serves); button != _ability.end())
                (*button)->Show(networkId, abilityId, *data);
        }
    }

    std::vector<Ref<AbilityViewComponent>> _ability;
    Ref<ContentComponent> _hero; ///< whose colour the keys have
    Watch<IActiveAbilitiesOutputComponent> _active{*this};
    Watch<IBodyStateOutputComponent> _body{*this};
    std::optional<std::vector<int>> _activeAbilityNetworkIds;
    bool _isReady = false;
    FIELDS(AbilityButtonsViewComponent, _ability, _hero);
};
REGISTER_CONTENT(AbilityButtonsViewComponent);

} // namespace Quarvel
