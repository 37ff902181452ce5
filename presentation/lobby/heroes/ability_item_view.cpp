/*
 * Fills keys for a hero's abilities, with icon, readiness for an upgrade and selected perk.
 * FillList hands each row its ids, and SetData looks up the models and subscribes to the slot's
 * perk.
 */
#include "presentation/lobby/heroes/ability_item_view.h"

#include "client/view_components/lists/container_component.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/perks_model.h"
#include "presentation/perks/match_param_component.h"

namespace Quarvel {

REGISTER_CONTENT(AbilityItemView);

void AbilityItemView::FillList(ContainerComponent& list, const HeroModel& hero) {
    list.SetData(hero.ViewAbilities(), [heroId = hero.Id](int abilityId, ItemView& view) {
        view.GetItemComponent<AbilityItemView>().SetData(heroId, abilityId);
    });
}

void AbilityItemView::SetData(int heroId, int abilityId) {
    SetId(abilityId);
    // A row can be filled again with another ability; the subscription to the former slot must not
    // go on changing it.
    Disposables.Dispose();
    _content->SetValue(abilityId);
    TrySet(_hero, heroId);

    const HeroModel& hero = *Use<HeroesModel>().Get(heroId);
    // Both are needed: the hero is ready for his next level, and this ability has figures.
    bool isReady = hero.UpgradeState.Peek() == HeroUpgradeState::Ready &&
                   !MatchParams::OfAbility(Use<ContentService>(), hero, abilityId).empty();
    TrySet(_state, isReady ? "ReadyForUpgrade" : "NotReadyForUpgrade");

    const SlotModel* slot = Use<PerksModel>().GetHeroSlots(heroId)->GetSlot(abilityId);
    // An ability without a slot shows "None" and has nothing to follow.
    if (slot == nullptr) return SetSelectedPerk(nullptr);
    Disposables += slot->SelectedPerk.Subscribe([this](const PerkModel* perk) { SetSelectedPerk(perk); });
    if (const PerkModel* perk = slot->SelectedPerk.Peek()) _perkView->SetData(*perk);
}

void AbilityItemView::SetSelectedPerk(const PerkModel* perk) {
    if (perk == nullptr) return _statePerk->SetValue("None");
    _statePerk->SetValue(perk->Index);
    _statePerk->SetValue(perk->Static.Type);
}

} // namespace Quarvel
