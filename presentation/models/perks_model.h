// The heroes' perk slots, one for each ability that has a place in the interface, and the perks that go into
// them. Badges show a slot that has opened or can be upgraded, and a perk that was found.
#pragma once

#include "presentation/models/shared_models_helper.h"

namespace Quarvel {

enum class SlotUpgradeState { Empty, NotReady, Ready, Maxed };
ENUM_NAMES(SlotUpgradeState, Empty, NotReady, Ready, Maxed);

class SlotModel;

class PerkModel {
public:
    PerkModel(const SharedModelsHelper& helper, const SlotModel& slot, int index);

    const SlotModel& Slot;
    const Design::Ability& Ability;
    const Design::Perk& Static;
    const int Index; // among those of its ability
    const int HeroId;
    const Engine::Computed<bool> IsUnlocked;

private:
    Engine::Subscription _alert;
};

class SlotModel {
public:
    SlotModel(const SharedModelsHelper& helper, int heroId, const Design::Ability& ability);

    const std::vector<const PerkModel*>& Perks() const { return _perks.All(); }
    const PerkModel* GetPerk(int perkId) const { return _perks.Find(perkId); }

    const Design::AbilitySlot& Static;
    const int HeroId, AbilityId, MaxLevel;
    const Engine::Computed<int> Level;
    const Engine::Computed<const PerkModel*> SelectedPerk;
    const Engine::Computed<bool> IsUnlocked; // by the hero's level
    const Engine::Computed<OptionalPrice> UpgradePrice;
    const Engine::Computed<SlotUpgradeState> UpgradeState;

private:
    friend PerkModel;

    /// Null while the state has none.
    std::shared_ptr<const Meta::PerkSlotState> Entry() const;
    SlotUpgradeState Readiness() const;
    void AnnounceOpening() const;

    const SharedModelsHelper& _helper;
    ModelTable<PerkModel> _perks;
    Engine::DisposableList _alerts;
};

class HeroSlotsModel {
public:
    /// Without a helper it has no slots.
    HeroSlotsModel(int heroId, const SharedModelsHelper* helper);

    std::vector<const PerkModel*> HeroPerks() const;
    std::vector<const SlotModel*> OrderedSlots() const;
    const SlotModel* GetSlot(int abilityId) const { return _slots.Find(abilityId); }

private:
    ModelTable<SlotModel> _slots;
};

class PerksModel {
public:
    explicit PerksModel(const SharedModelsHelper& helper) : PerksModel(helper.Static, &helper) {}
    /// Without a helper it serves a level that is started by itself.
    explicit PerksModel(const Design::StaticData& design, const SharedModelsHelper* helper = nullptr);

    const Engine::OrderedMap<int, const PerkModel*>& AllPerks() const { return _perks; }
    /// Null for an id that is no hero.
    const HeroSlotsModel* GetHeroSlots(int heroId) const { return _heroes.Find(heroId); }

private:
    ModelTable<HeroSlotsModel> _heroes;
    Engine::OrderedMap<int, const PerkModel*> _perks;
};

} // namespace Quarvel
