/*
 * Builds the models of heroes, of slots for those of their abilities whose slot has a nonzero
 * Order, and of the perks in each slot. PerksModel makes the heroes, a hero its slots and a slot
 * its perks. A perk keeps a reference to its slot, so a slot must stay at its address. Values are
 * computed from the state through SlotModel::Entry; while that gives null, a slot has level 0, no
 * selection and no unlocked perks. Subscriptions turn changes of these values into badges.
 */
#include "presentation/models/perks_model.h"

namespace Quarvel {

// Static is found through Ability, so Ability must stay declared before it in the class.
PerkModel::PerkModel(const SharedModelsHelper& helper, const SlotModel& slot, int index)
    : Slot(slot), Ability(helper.Static.HeroesStatic.AbilityCollection.at(slot.AbilityId)),
      Static(helper.Static.PerksStatic.PerkCollection.at(Ability.PerkIds.at(index))), Index(index),
      HeroId(slot.HeroId), IsUnlocked([this] {
          auto entry = Slot.Entry();
          return entry && entry->AvailablePerkIds.Shown().Contains(Static.Id);
      }) {
    _alert = IsUnlocked.Subscribe([this, &helper](bool isUnlocked) {
        if (isUnlocked)
            helper.Alert
                .CreateSaved(RoomType::Heroes, HeroId, Ability.Id, AlertType::NewContainer, Static.Id,
                             "perk_unlocked")
                .Set(AlertPriority::New);
    });
}

SlotModel::SlotModel(const SharedModelsHelper& helper, int heroId, const Design::Ability& ability)
    : Static(helper.Static.HeroesStatic.AbilitySlotCollection.at(ability.SlotId)), HeroId(heroId),
      AbilityId(ability.Id),
      MaxLevel(static_cast<int>(helper.Static.PerksStatic.PerkSettings->SlotUpgradePrices.size())),
      Level([this] { return Entry() ? Entry()->Level.Shown().Get() : 0; }), SelectedPerk([this] {
          // Without a selection this looks up id 0, which gives null as long as the slot has no
          // perk with that id.
          return Entry() ? GetPerk(Entry()->SelectedPerkId.Shown().Get().value_or(0)) : nullptr;
      }),
      IsUnlocked([this] {
          return _helper.HeroEntry(HeroId) && _helper.HeroLevel(HeroId) >= Static.UnlockPerkHeroLevel;
      }),
      UpgradePrice([this]() -> OptionalPrice {
          // Prices are indexed by the current level. With 4 prices, levels 0 to 3 have one and
          // level 4 has none, which Readiness takes for Maxed.
          if (Level.Get() < 0 || Level.Get() >= MaxLevel) return std::nullopt;
          return _helper.Static.PerksStatic.PerkSettings->SlotUpgradePrices[Level.Get()];
      }),
      UpgradeState([this] { return Readiness(); }), _helper(helper) {
    for (int index = 0; index < std::ssize(ability.PerkIds); index++)
        _perks.Add(ability.PerkIds[index], helper, *this, index);

    // Once, when it has been seen open and has been seen without a selection, together or not.
    _alerts += Following([this] { return std::pair(IsUnlocked.Get(), Entry() && !SelectedPerk.Get()); },
                         [this, wasOpen = false, wasVacant = false](std::pair<bool, bool> now) mutable {
                             // The flags go only from false to true. A change to (true, false) and
                             // a later one to (false, true) announce at the second, and from then
                             // on this returns at once.
                             if (wasOpen && wasVacant) return;
                             wasOpen |= now.first;
                             wasVacant |= now.second;
                             if (wasOpen && wasVacant) AnnounceOpening();
                         });
    AlertObject upgrade =
        helper.Alert.Create(RoomType::Heroes, heroId, AbilityId, AlertType::Container, "slot");
    _alerts += UpgradeState.Subscribe([upgrade](SlotUpgradeState state) {
        upgrade.Change(state == SlotUpgradeState::Ready, AlertPriority::SecondaryUpgrade);
    });
}

std::shared_ptr<const Meta::PerkSlotState> SlotModel::Entry() const {
    auto hero = _helper.HeroEntry(HeroId);
    return hero ? hero->PerkSlots.GetProperty(Static.Id).Get() : nullptr;
}

SlotUpgradeState SlotModel::Readiness() const {
    // The order counts: a slot without available perks is Empty even at the highest level, and the
    // price is read only after the check that there is one.
    if (!Entry() || Entry()->AvailablePerkIds.Shown().empty()) return SlotUpgradeState::Empty;
    if (!IsUnlocked.Get()) return SlotUpgradeState::NotReady;
    if (!UpgradePrice.Get()) return SlotUpgradeState::Maxed;
    return _helper.EnoughCurrency(*UpgradePrice.Get()) ? SlotUpgradeState::Ready : SlotUpgradeState::NotReady;
}

void SlotModel::AnnounceOpening() const {
    auto announce = [this](const auto&... steps) {
        _helper.Alert.Create(RoomType::Heroes, HeroId, AbilityId, AlertType::NewContainer, steps...)
            .Set(AlertPriority::New);
    };
    for (const PerkModel* perk : Perks()) {
        if (!perk->IsUnlocked.Peek()) continue;
        // Repeated with the same target for each unlocked perk; with none unlocked, nothing is
        // announced.
        announce("slot");
        announce(perk->Static.Id, "slot_unlocked");
    }
}

HeroSlotsModel::HeroSlotsModel(int heroId, const SharedModelsHelper* helper) {
    if (!helper) return;
    const Design::HeroesStatic& design = helper->Static.HeroesStatic;
    for (int id : design.HeroCollection.at(heroId).Abilities) {
        const Design::Ability& ability = design.AbilityCollection.at(id);
        if (design.AbilitySlotCollection.at(ability.SlotId).Order != 0)
            _slots.Add(id, *helper, heroId, ability);
    }
}

std::vector<const PerkModel*> HeroSlotsModel::HeroPerks() const {
    std::vector<const PerkModel*> perks;
    for (const SlotModel* slot : _slots.All())
        std::ranges::copy(slot->Perks(), std::back_inserter(perks));
    return perks;
}

std::vector<const SlotModel*> HeroSlotsModel::OrderedSlots() const {
    std::vector<const SlotModel*> slots = _slots.All();
    // Equal orders keep the sequence of the hero's abilities.
    std::ranges::stable_sort(slots, {}, [](const SlotModel* slot) { return slot->Static.Order; });
    return slots;
}

PerksModel::PerksModel(const Design::StaticData& design, const SharedModelsHelper* helper) {
    // The map keeps plain pointers, which hold because _heroes owns the models at fixed addresses.
    // A perk id that two heroes share ends at the later one.
    for (const auto& entry : design.HeroesStatic.HeroCollection)
        for (const PerkModel* perk : _heroes.Add(entry.first, entry.first, helper).HeroPerks())
            _perks[perk->Static.Id] = perk;
}

} // namespace Quarvel
