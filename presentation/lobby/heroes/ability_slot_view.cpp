/*
 * Shows an ability's slot: its level, the price of the next one, and its perks to choose from.
 * SetData leaves the former slot, fills the view and subscribes to the new slot, whose changes
 * then redraw the state and the level bar. During the show of an upgrade the bar is held back, and
 * CatchUp brings it and the perks up to date afterwards. Leaving a slot settles its alerts and
 * reports a changed perk.
 */
#include "presentation/lobby/heroes/ability_slot_view.h"

#include "client/gui/gui_service.h"
#include "client/view_components/input/selection.h"
#include "client/view_components/input/tap_component.h"
#include "client/view_components/lists/container_component.h"
#include "foundation/analytics/analytic_event.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/common/price_component.h"
#include "presentation/lobby/dialogs/advice_dialog.h"
#include "presentation/perks/perk_view.h"

namespace Quarvel {

using namespace Engine;

namespace {

void ClearNewPerkAlerts(AlertService& alerts, const SlotModel& slot) {
    alerts.CreateView(RoomType::Heroes, slot.HeroId, slot.AbilityId, AlertType::NewContainer).Clear(true);
}

} // namespace

/// One perk of a slot. It is "NotAvailable" until it is found, "Locked" while its slot is, and then
/// "Available"; and "Notable" while an open slot is empty, else "Ordinary".
class PerkInfoView final : public BaseContextElement {
public:
    void SetData(const PerkModel& perk) {
        _perk = &perk;
        SetId(perk.Static.Id);
        // Rows are refilled by CatchUp, so the subscriptions of the earlier filling have to go
        // first.
        Disposables.Dispose();
        TrySet(_abilityContent, perk.Ability.Id);
        _perkView->SetData(perk);
        auto update = [this](const auto&) { SetState(); };
        // This first subscription also sets the initial state; the other two report changes alone,
        // so that it isn't set three times.
        Disposables += perk.IsUnlocked.Subscribe(update);
        Disposables += perk.Slot.IsUnlocked.SubscribeToChanges(update);
        Disposables += perk.Slot.SelectedPerk.SubscribeToChanges(update);
        _input->SetTapListener([this] { SelectPerk(); });
    }

    void ShowTooltip() {
        ShowAdvice(Use<GuiService>(), AdviceDialogModel::MessageType::UpgradeHeroFirst,
                   std::to_string(_perk->Slot.Static.UnlockPerkHeroLevel));
    }

private:
    // Two values go to the same component, one for availability and one for the mark. A found perk
    // in an open, empty slot gets "Available" and "Notable" and can be tapped; one not yet found
    // gets "NotAvailable" and "Notable" and can't.
    void SetState() {
        bool isFound = _perk->IsUnlocked.Peek(), isOpen = _perk->Slot.IsUnlocked.Peek();
        _visualState->SetValue(!isFound ? "NotAvailable" : isOpen ? "Available" : "Locked");
        _visualState->SetValue(isOpen && !_perk->Slot.SelectedPerk.Peek() ? "Notable" : "Ordinary");
        _input->SetInteractable(isFound && isOpen);
    }

    // The row isn't redrawn here: that follows from the subscription to the slot's SelectedPerk.
    void SelectPerk() {
        Use<Meta::ClientMetaFacade>().Commands().SelectPerk(_perk->Static.Id);
        ClearNewPerkAlerts(Use<AlertService>(), _perk->Slot);
    }

    Ref<StateComponent> _visualState;
    Ref<ContentComponent> _abilityContent;
    Ref<PerkView> _perkView;
    Ref<InputTapComponent> _input;
    FIELDS_OF(PerkInfoView, BaseContextElement, _visualState, _abilityContent, _perkView, _input);
    ACTIONS(PerkInfoView, ShowTooltip);

    const PerkModel* _perk = nullptr;
};
REGISTER_CONTENT(PerkInfoView);
REGISTER_CONTENT(AbilitySlotView);

void AbilitySlotView::SetData(const SlotModel& slot) {
    // The dialog may pass the same slot repeatedly. Returning here keeps a running show and the
    // perk that the slot had at the start.
    if (_slot == &slot) return;
    // Has to come before _slot is replaced, since it reports on the old one.
    OnAbilityLeave();
    _slot = &slot;
    _originalPerkId = SelectedPerkId();
    // Leaving stops the task before it reaches CatchUp, so the flag is lowered by hand; otherwise
    // the new slot's level bar would be held back.
    _awaitAnimation = false;
    _upgradeVisualController->Reset();
    _maxLevelLocale->SetValue(slot.MaxLevel);
    _lockByHeroLevelLocale->SetValue(slot.Static.UnlockPerkHeroLevel);

    SetPerksData();
    FollowSelection();
    auto update = [this](const auto&) {
        SetSlotState();
        if (!_awaitAnimation) SetLevelBar();
    };
    Disposables += slot.UpgradeState.Subscribe(update);
    Disposables += slot.IsUnlocked.SubscribeToChanges(update);
    Disposables += slot.Level.SubscribeToChanges(update);
    Disposables += slot.UpgradePrice.Subscribe([this](const OptionalPrice& price) {
        _price->SetData(
            price, [this] { Upgrade(); }, false);
    });
}

// The perk already selected is marked without a report. Later selections move the mark and send a
// click; a change to none does neither.
void AbilitySlotView::FollowSelection() {
    const PerkModel* selected = _slot->SelectedPerk.Peek();
    selected ? _selector->SetForceIndex(selected->Index) : _selector->DeselectAll();
    Disposables += _slot->SelectedPerk.SubscribeToChanges([this](const PerkModel* perk) {
        if (perk == nullptr) return;
        _selector->SetIndex(perk->Index);
        AnalyticHandler::Send(AnalyticEvent(AnalyticEventType::Click)
                                  .AddParam(AnalyticDynamicParamEntity::Name, perk->Static.Id));
    });
}

void AbilitySlotView::SetSlotState() {
    if (!_slot->IsUnlocked.Peek()) {
        _state->SetValue("Locked");
        return _selector->DeselectAll();
    }
    SlotUpgradeState state = _slot->UpgradeState.Peek();
    // In these two states there is a next level, whether or not it can be had now. All others
    // count as "NotUpgradable".
    bool hasNext = state == SlotUpgradeState::NotReady || state == SlotUpgradeState::Ready;
    _state->SetValue(hasNext ? "Upgradable" : "NotUpgradable");
}

void AbilitySlotView::SetLevelBar() {
    _levelBar->SetData(_slot->Level.Peek(), false,
                       [slot = _slot] { return slot->UpgradeState.Peek() == SlotUpgradeState::Ready; });
    _levelLocale->SetValue(_slot->Level.Peek());
}

void AbilitySlotView::SetPerksData() {
    _perksContainer->SetData(_slot->Perks(), [](const PerkModel* perk, ItemView& row) {
        row.GetItemComponent<PerkInfoView>().SetData(*perk);
        row.GetItemComponent<MatchParamComponent>().SetPerkValue(*perk);
    });
}

void AbilitySlotView::Upgrade() {
    // A second upgrade cuts the show of the first short, and starts from its numbers.
    Tasks.Clear();
    // If the first upgrade led from level 3 to 4 and its show is still running, 4 is drawn now,
    // and the second show starts from there.
    if (_awaitAnimation) CatchUp();
    Tasks.Start(OnSlotUpgraded());
}

Task<> AbilitySlotView::OnSlotUpgraded() {
    // Raised before the command, because a change of level reaches the subscriber in SetData,
    // which would otherwise move the bar ahead of the animation.
    _awaitAnimation = true;
    Use<Meta::ClientMetaFacade>().Commands().BuyPerkSlotUpgrade(_slot->HeroId, _slot->Static.Id);
    co_await _upgradeVisualController->PlayAnimations();
    CatchUp();
}

// The flag is lowered first, so that later changes of the slot draw the level bar again. The perks
// are refilled for their figures.
void AbilitySlotView::CatchUp() {
    _awaitAnimation = false;
    SetLevelBar();
    SetPerksData();
}

int AbilitySlotView::SelectedPerkId() const {
    const PerkModel* perk = _slot->SelectedPerk.Peek();
    return perk ? perk->Static.Id : 0;
}

// Taking _slot out makes a second call harmless: it finds null and reports nothing. The perk is
// compared with the one at the start, so going from 5 to 7 and back to 5 sends no event.
void AbilitySlotView::OnAbilityLeave() {
    Disposables.Dispose();
    Tasks.Clear();
    if (_slot == nullptr) return;
    int perkId = SelectedPerkId();
    const SlotModel& slot = *std::exchange(_slot, nullptr);
    // An open slot goes on asking for a perk.
    if (perkId != 0 || !slot.IsUnlocked.Peek()) ClearNewPerkAlerts(Use<AlertService>(), slot);
    if (perkId == _originalPerkId) return;
    AnalyticHandler::Send(AnalyticEvent(AnalyticEventType::PerkChanged)
                              .AddParam(AnalyticDynamicParamEntity::From, _originalPerkId)
                              .AddParam(AnalyticDynamicParamEntity::To, perkId)
                              .AddParam(AnalyticDynamicParamEntity::HeroId, slot.HeroId)
                              .AddParam(AnalyticDynamicParamEntity::SlotId, slot.Static.Id)
                              .AddParam(AnalyticDynamicParamInt::Level, slot.Level.Peek()));
}

void AbilitySlotView::Dispose() {
    BaseElement::Dispose();
    // Otherwise SetData would take the same slot for one already shown and return without
    // subscribing.
    _slot = nullptr;
}

} // namespace Quarvel
