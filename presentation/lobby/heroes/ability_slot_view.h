// An ability's perk slot: its level, the key that raises it, and the perks to choose from.
#pragma once

#include "presentation/lobby/heroes/upgrade_visuals.h"
#include "presentation/models/perks_model.h"

namespace Quarvel {

class ContainerComponent;
class PriceComponent;
class SelectorComponent;

/// Its states are "Locked", "Upgradable" and "NotUpgradable".
class AbilitySlotView final : public BaseElement {
public:
    /// Nothing happens when that slot is shown.
    void SetData(const SlotModel& slot);
    void Dispose() override;

private:
    void OnDisabled() override { OnAbilityLeave(); }

    void SetSlotState();
    void SetLevelBar();
    void SetPerksData();
    void FollowSelection();
    void Upgrade();
    Engine::Task<> OnSlotUpgraded();
    /// Shows what the upgrade's show has held back.
    void CatchUp();
    /// Its news have been seen then, and a change of perk is reported.
    void OnAbilityLeave();
    int SelectedPerkId() const;

    Engine::Ref<LocaleComponent> _levelLocale, _maxLevelLocale, _lockByHeroLevelLocale;
    Engine::Ref<StateComponent> _state;
    Engine::Ref<LevelBarView> _levelBar;
    Engine::Ref<PriceComponent> _price;
    Engine::Ref<SelectorComponent> _selector;
    Engine::Ref<ContainerComponent> _perksContainer;
    Engine::Ref<AbilitySlotUpgradeVisualController> _upgradeVisualController;
    FIELDS(AbilitySlotView, _levelLocale, _maxLevelLocale, _lockByHeroLevelLocale, _state, _levelBar, _price,
           _selector, _perksContainer, _upgradeVisualController);

    const SlotModel* _slot = nullptr;
    int _originalPerkId = 0;
    bool _awaitAnimation = false;
};

} // namespace Quarvel
