/*
 * Fills a card from a quest, or from a career slot that has none. Both ways begin with Dispose, so
 * that a card used again doesn't follow its former quest. A quest's state, progress and premium
 * look are then followed as they change, while a slot is drawn once.
 */
#include "presentation/lobby/common/quest_item_view.h"

#include "client/view_components/bars/progress_bar_component.h"
#include "client/view_components/content/content_component.h"
#include "presentation/lobby/common/reward_description_view.h"

namespace Quarvel {

REGISTER_CONTENT(QuestItemView);

void QuestItemView::SetValue(QuestPtr quest) {
    Dispose();
    _state->SetValue("Card");
    _cardContent->SetValue(quest->TaskStatic.Id);
    _locale->SetValue(WholeValue(quest->MaxProgress));
    SetData(quest->Data.get());
    _rewardDescriptionView->Init(quest->Reward());
    _progressBar->SetMax(quest->MaxProgress);

    Disposables += quest->State().Subscribe([this](TaskClientState state) { _state->PlayState(state); });
    Disposables += quest->CurrentProgress().Subscribe([this, max = quest->MaxProgress](double progress) {
        // Progress beyond the goal is held at the goal: 12 of 10 shows as 10.
        _progressBar->SetCurrent(std::min(progress, max));
    });
    // This also keeps the quest for as long as the card shows it.
    Disposables += Following(
        [quest] {
            return !quest->Data->IsPremium.Shown().Get() ? "Default"
                   : quest->AvailablePremium().Get()     ? "PremiumUnlocked"
                                                         : "PremiumLocked";
        },
        [this](const char* state) { _state->SetValue(state); });
}

void QuestItemView::SetSlotValue(const CareerSlot& slot) {
    if (slot.Quest) return SetValue(slot.Quest);
    Dispose();
    _state->SetValue("Slot");
    // Comes after "Slot", as a quest's own state comes after "Card": first the kind of card, then
    // its condition.
    _state->SetValue(slot.State);
    TrySet(_slotContent, slot.HeroId);
    if (slot.LockedCompanionId) TrySet(_companionContent, *slot.LockedCompanionId);
}

} // namespace Quarvel
