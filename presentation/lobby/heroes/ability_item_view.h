// An ability as a key: its icon, the perk that it wears, and a mark while the hero's next level would raise
// it.
#pragma once

#include "presentation/perks/perk_view.h"

namespace Quarvel {

class ContainerComponent;
class HeroModel;

class AbilityItemView final : public BaseContextElement {
public:
    /// Fills a list of such keys with the abilities that the hero shows.
    static void FillList(ContainerComponent& list, const HeroModel& hero);

    void SetData(int heroId, int abilityId);
    /// Null: none.
    void SetSelectedPerk(const PerkModel* perk);

private:
    Engine::Ref<ContentComponent> _content;
    Engine::Ref<ContentComponent> _hero; ///< whose it is
    Engine::Ref<StateComponent> _state, _statePerk;
    Engine::Ref<PerkView> _perkView;
    FIELDS_OF(AbilityItemView, BaseContextElement, _content, _hero, _state, _statePerk, _perkView);
};

} // namespace Quarvel
