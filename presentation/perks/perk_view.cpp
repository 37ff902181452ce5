/*
 * Copies a perk's data into a badge, and into a reward view that fills its badges, figures and
 * slot state from the same perk. The data is read once, so SetData has to be called again after a
 * change.
 */
#include "presentation/perks/perk_view.h"

#include "client/view_components/texts/locale_component.h"
#include "presentation/models/perks_model.h"
#include "presentation/perks/match_param_component.h"

namespace Quarvel {

REGISTER_CONTENT(PerkView);
REGISTER_CONTENT(PerkRewardView);

void PerkView::SetData(const PerkModel& perk) {
    SetId(perk.Static.Id);
    TrySet(_state, perk.Index);
    TrySet(_state, perk.Static.Type);
    TrySet(_abilityContent, perk.Ability.Id);
}

void PerkRewardView::SetData(const PerkModel& perk) {
    for (const auto& badge : _perkViews)
        badge->SetData(perk);
    // SetPerkValue keeps a reference to the perk's slot, so the slot has to outlive these figures.
    if (_perkParams) _perkParams->SetPerkValue(perk);
    TrySet(_heroContent, perk.HeroId);
    TrySet(_abilityContent, perk.Ability.Id);
    if (_slotState) _slotState->PlayState(perk.Slot.IsUnlocked.Peek() ? "SlotOpen" : "SlotLocked");
    TrySet(_slotLevel, perk.Slot.Static.UnlockPerkHeroLevel);
}

} // namespace Quarvel
