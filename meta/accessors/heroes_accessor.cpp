/*
 * Keeps the levels of heroes and perk slots and the perks found for each slot, and answers
 * conditions, formulas and impacts about them. Levels rise one step at a time after AddHero, and a
 * hero's level in turn opens slots through UnlockPerkSlotIfNeeded. Slot entries are created late,
 * by EnsurePerkSlot or when a hero's upgrade opens them. StartSession gives each hero of the
 * design an entry, so having an entry doesn't mean that the hero is unlocked; the level tells
 * that.
 */
#include "meta/accessors/heroes_accessor.h"

#include <fmt/format.h>

#include "design_data/runtime/cosmetics_static_extension.h"
#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

namespace {

ControllersContext OfHero(int heroId) {
    return ControllersContext::Of(EntityType::Hero, heroId);
}

// Only looks: a missing hero or slot means no perk, and no entry is created.
bool Lists(const HeroState* hero, int slotId, int perkId) {
    const PerkSlotState* slot = hero ? hero->PerkSlots.Find(slotId) : nullptr;
    return slot && slot->AvailablePerkIds.Contains(perkId);
}

} // namespace

HeroesAccessor::HeroesAccessor(Container& rules)
    : KeyedEntityAccessor(rules.State.HeroesState->HeroCollection), _rules(rules),
      _static(rules.Static.HeroesStatic), _perks(rules.Static.PerksStatic) {
    // The providers and trackers below hold this object's address, so it must not move while the
    // rules can call them.
    rules.Entities.Register(EntityType::Hero, *this);
    rules.Condition.RegisterProvider(ConditionTemplate::ConditionHero,
                                     std::bind_front(&HeroesAccessor::CheckHero, this));
    rules.Condition.RegisterProvider(ConditionTemplate::ConditionPerk,
                                     std::bind_front(&HeroesAccessor::CheckPerk, this));
    rules.Formula.RegisterProvider(FormulaTemplate::FormulaHero,
                                   std::bind_front(&HeroesAccessor::Calculate, this));
    rules.Impact.RegisterProvider(ImpactTemplate::ImpactPerk,
                                  std::bind_front(&HeroesAccessor::Execute, this));

    rules.Analytic.Track(AnalyticStaticParam::HeroesCount,
                         [this] { return static_cast<int>(GetStateValues().size()); });
    rules.Analytic.Track(AnalyticStaticParam::Collection, [this] { return Collection(); });
    // Slots that exist but are still at level 0 don't count.
    rules.Analytic.Track(AnalyticStaticParam::PerkSlotsCount, [this] {
        return SumOverSlots([](const PerkSlotState& slot) { return slot.Level.Get() > 0 ? 1 : 0; });
    });
    rules.Analytic.Track(AnalyticStaticParam::PerksCount, [this] {
        return SumOverSlots([](const PerkSlotState& slot) { return slot.AvailablePerkIds.Count(); });
    });
}

// A hero without an entry and a locked one both give 0, so callers can't tell them apart here.
int HeroesAccessor::GetHeroLevel(int heroId) const {
    const HeroState* hero = _entries.Find(heroId);
    return hero ? hero->Level.Get() : 0;
}

std::vector<StateKey> HeroesAccessor::GetStateValues() {
    std::vector<StateKey> keys = KeyedEntityAccessor::GetStateValues();
    // The base gives all entries, and StartSession makes one even for locked heroes. The analytic
    // counts rely on this filter.
    std::erase_if(keys, [&](StateKey key) { return !IsHeroUnlocked(key.Id); });
    return keys;
}

void HeroesAccessor::AddHero(int heroId, int level, const Source& source) {
    if (!_static.HeroCollection.contains(heroId))
        throw std::runtime_error(fmt::format("Нет героя id = {0} в коллекции героев", heroId));
    // An entry of level 0 is normal here, so the level, not the entry, shows whether the hero was
    // added before.
    HeroState& hero = _entries.Ensure(heroId);
    if (hero.Level.Get() >= 1)
        throw std::runtime_error(fmt::format("Герой id = {0} уже добавлен в коллекцию", heroId));
    _rules.Analytic.SendFlow(AnalyticEventType::Income, 1, AnalyticCurrencyType::Hero, heroId, source,
                             {EntityType::Hero, heroId});
    // The level is set before the impact runs, so its conditions and formulas see the new hero's
    // level. Perk slots aren't opened here; EnsurePerkSlot does that when a slot is first needed.
    hero.Level.Set(level);
    _rules.Impact.Execute(_static.HeroUpgradeSettings->CreateHeroImpact, OfHero(heroId));
}

void HeroesAccessor::UpgradeHero(int heroId, int level) {
    const Design::Hero& design = _static.HeroCollection.at(heroId);
    HeroState& hero = _entries.Ensure(heroId);
    // From level 3 only 4 is accepted; a repeated or skipped step throws before the impact runs.
    if (level != WrappingAdd(hero.Level.Get(), 1))
        throw std::logic_error(fmt::format("Can't upgrade hero from {0} to {1}", hero.Level.Get(), level));
    // Runs while the hero still has the old level, so formulas in the impact that read the level
    // get the one before the upgrade.
    _rules.Impact.Execute(_static.HeroUpgradeSettings->UpgradeHeroImpact, OfHero(heroId));
    hero.Level.Set(level);
    // Has to follow the new level, which UnlockPerkSlotIfNeeded compares with the design.
    for (int abilityId : design.Abilities)
        UnlockPerkSlotIfNeeded(hero, _static.AbilityCollection.at(abilityId).SlotId);
}

bool HeroesAccessor::HasPerk(int perkId) const {
    const Design::Perk& perk = _perks.PerkCollection.at(perkId);
    return Lists(_entries.Find(perk.HeroId), perk.SlotId, perkId);
}

PerkDropStatus HeroesAccessor::GetPerkDropStatus(int perkId) const {
    const Design::Perk& perk = _perks.PerkCollection.at(perkId);
    // The order of the checks decides the answer. A locked hero that has an entry passes this one
    // and is judged by level: with a drop level of 5, level 0 or 4 gives DropLevelNotReached, even
    // for a perk that is already listed.
    if (!_entries.ContainsKey(perk.HeroId)) return PerkDropStatus::NoHero;
    if (GetHeroLevel(perk.HeroId) < _static.AbilitySlotCollection.at(perk.SlotId).DropPerkHeroLevel)
        return PerkDropStatus::DropLevelNotReached;
    return HasPerk(perkId) ? PerkDropStatus::AlreadyUnlocked : PerkDropStatus::ReadyToDrop;
}

// Doesn't look at the hero's level; GetPerkDropStatus is what tells whether the perk may drop. The
// impact gets the hero as its context, not the perk.
void HeroesAccessor::AddPerk(int perkId, const Source& source) {
    if (HasPerk(perkId)) throw std::runtime_error(fmt::format("Perk {0} is already unlocked", perkId));
    const Design::Perk& perk = _perks.PerkCollection.at(perkId);
    _rules.Analytic.SendFlow(AnalyticEventType::Income, 1, AnalyticCurrencyType::Perk, perkId, source,
                             {EntityType::Perk, perkId});
    EnsurePerkSlot(_entries.At(perk.HeroId), perk.SlotId).AvailablePerkIds.Add(perkId);
    _rules.Impact.Execute(_perks.PerkSettings->UnlockPerkImpact, OfHero(perk.HeroId));
}

PerkSlotState& HeroesAccessor::EnsurePerkSlot(HeroState& hero, int slotId) {
    // The unlock is tried just once here, for a new entry. A slot that stays at level 0 is opened
    // later by UpgradeHero, for the slots of the hero's abilities.
    if (!hero.PerkSlots.ContainsKey(slotId)) {
        hero.PerkSlots.Ensure(slotId);
        UnlockPerkSlotIfNeeded(hero, slotId);
    }
    return hero.PerkSlots.At(slotId);
}

void HeroesAccessor::UnlockPerkSlotIfNeeded(HeroState& hero, int slotId) {
    // Returns before Ensure, so a slot that is still closed gets no entry from here.
    if (hero.Level.Get() < _static.AbilitySlotCollection.at(slotId).UnlockPerkHeroLevel) return;
    auto& level = hero.PerkSlots.Ensure(slotId).Level;
    // Opens a closed slot and leaves an upgraded one alone: 0 becomes 1, while 4 stays 4.
    if (level.Get() == 0) level.Set(1);
}

// Not a plain read: for a hero with an entry it may create the slot and open it.
int HeroesAccessor::GetPerkSlotLevel(int heroId, int slotId) {
    HeroState* hero = _entries.Find(heroId);
    return hero ? EnsurePerkSlot(*hero, slotId).Level.Get() : 0;
}

void HeroesAccessor::UpgradePerkSlot(int heroId, int slotId, int level) {
    HeroState* hero = _entries.Find(heroId);
    if (!hero) throw std::logic_error(fmt::format("No hero {0} in collection", heroId));
    // The first level comes from the hero's level, not from an upgrade. A closed slot therefore
    // can't be upgraded at all: from 0 the next step would be 1, which is refused.
    if (level == 1) throw std::logic_error("Can't upgrade perk slot to 1st level");
    auto& current = EnsurePerkSlot(*hero, slotId).Level;
    if (level != WrappingAdd(current.Get(), 1))
        throw std::logic_error(fmt::format("Can't upgrade slot from {0} to {1}", current.Get(), level));
    current.Set(level);
}

// Covers locked heroes too, and keeps the slots' levels and the perks found.
void HeroesAccessor::DeselectAllPerks() {
    for (int heroId : _entries.OrderedKeys()) {
        auto& slots = _entries.At(heroId).PerkSlots;
        for (int slotId : slots.OrderedKeys())
            slots.At(slotId).SelectedPerkId.Set(std::nullopt);
    }
}

void HeroesAccessor::StartSession() {
    // Heroes from earlier sessions are skipped, as AddHero throws for a hero that is already
    // unlocked.
    for (const Design::AddingHero& start : _static.HeroUpgradeSettings->StartHeroes)
        if (GetHeroLevel(start.HeroId) < 1) AddHero(start.HeroId, start.Level, AnalyticSource::Init);
    for (const auto& entry : _static.HeroCollection)
        _entries.Ensure(entry.first);

    const Design::CosmeticsStatic& cosmetics = _rules.Static.CosmeticsStatic;
    for (const auto& [id, item] : cosmetics.Cosmetics) {
        if (!item.IsHeroCosmetics() || item.Rarity != cosmetics.CosmeticsSettings->DefaultRarity) continue;
        const auto& settings = CosmeticsStaticExtension::GetSettings(cosmetics, id);
        auto context = ControllersContext::Of(EntityType::CosmeticsItem, id);
        // Items that are already unlocked are passed over, so a new session doesn't equip the
        // default look again over the player's choice.
        if (_rules.Condition.Check(settings.IsUnlockedCondition, context)) continue;
        _rules.Impact.Execute(settings.UnlockImpact, context);
        _rules.Impact.Execute(settings.EquipImpact, context);
    }
}

int HeroesAccessor::SumOverSlots(int (*value)(const PerkSlotState&)) {
    int sum = 0;
    // Goes through the filtered keys, so perks and slots of locked heroes are left out.
    for (StateKey key : GetStateValues()) {
        const auto& slots = _entries.At(key.Id).PerkSlots;
        for (int slotId : slots.OrderedKeys())
            sum += value(slots.At(slotId));
    }
    return sum;
}

// Lists locked heroes as well, with level 0, unlike the counts above. Slots with nothing selected
// are left out, and a perk is given the level of its slot.
HeroDataCollection HeroesAccessor::Collection() const {
    HeroDataCollection collection;
    for (int heroId : _entries.OrderedKeys()) {
        auto& hero = collection.Heroes.emplace_back();
        hero.Id = heroId;
        hero.Level = GetHeroLevel(heroId);
        const auto& slots = _entries.At(heroId).PerkSlots;
        for (int slotId : slots.OrderedKeys())
            if (auto perkId = slots.At(slotId).SelectedPerkId.Get())
                hero.Perks.push_back({.Id = *perkId, .Level = slots.At(slotId).Level.Get()});
    }
    return collection;
}

int HeroesAccessor::DefaultCosmetics(int heroId, CosmeticsType type) const {
    const Design::CosmeticsStatic& cosmetics = _rules.Static.CosmeticsStatic;
    // The first match in the order of the collection is taken.
    for (const auto& [id, item] : cosmetics.Cosmetics)
        if (item.IsHeroCosmetics() && item.Hero == heroId &&
            item.Rarity == cosmetics.CosmeticsSettings->DefaultRarity &&
            CosmeticsStaticExtension::GetCosmeticsType(item) == type)
            return id;
    throw std::runtime_error(fmt::format("Hero {0} has no default {1}", heroId, Engine::EnumText(type)));
}

bool HeroesAccessor::CheckHero(const ConditionNode& node, const ControllersContext& context) {
    if (node.SelectEntityType != SelectEntityType::Link && node.SelectEntityType != SelectEntityType::Context)
        ThrowOutOfRange("SelectEntityType");
    int heroId = node.SelectEntityType == SelectEntityType::Link ? node.HeroId : context.EntityId();
    // Under IsProgress the check also leaves an entry behind. Its result doesn't change, since a
    // new entry still counts as locked.
    if (_rules.Data.IsProgress) _entries.Ensure(heroId);
    return IsHeroUnlocked(heroId);
}

bool HeroesAccessor::CheckPerk(const ConditionNode& node, const ControllersContext& context) {
    // The hero comes from the node, whereas HasPerk takes the one that the perk belongs to.
    // Without an entry the perk's formula isn't evaluated.
    const HeroState* hero = _entries.Find(_rules.Formula.CalculateInt(node.GetHero, context));
    if (!hero) return false;
    int perkId = _rules.Formula.CalculateInt(node.GetPerk, context);
    return Lists(hero, _perks.PerkCollection.at(perkId).SlotId, perkId);
}

double HeroesAccessor::Calculate(const FormulaNode& node, const ControllersContext& context) {
    // Any other selector gives 0, which the cases below then look up like a normal id.
    int heroId = node.SelectEntityType == SelectEntityType::Context ? context.EntityId()
                 : node.SelectEntityType == SelectEntityType::Link  ? node.LinkedHeroId
                                                                    : 0;
    switch (node.FormulaHeroType) {
    case FormulaHeroType::CalculateCareerQuestsCollectionId:
        return _static.HeroCollection.at(heroId).CareerQuests;
    case FormulaHeroType::CalculateLevel:
        return GetHeroLevel(heroId);
    case FormulaHeroType::Currency:
        return _static.HeroCollection.at(heroId).HeroCardsCurrency;
    case FormulaHeroType::GetDefaultHeroCosmetics:
        return DefaultCosmetics(heroId, node.CosmeticsType);
    }
    ThrowOutOfRange("FormulaHeroType");
}

// Unlike AddPerk it neither checks nor reports.
void HeroesAccessor::Execute(const ImpactNode& node, const ControllersContext& context) {
    // A hero without an entry is skipped quietly. As in CheckPerk, the node names the hero and the
    // design gives the perk's slot.
    HeroState* hero = _entries.Find(_rules.Formula.CalculateInt(node.GetHero, context));
    if (!hero) return;
    int perkId = _rules.Formula.CalculateInt(node.GetPerk, context);
    EnsurePerkSlot(*hero, _perks.PerkCollection.at(perkId).SlotId).AvailablePerkIds.Add(perkId);
}

} // namespace Quarvel::Meta
