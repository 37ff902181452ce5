// Raising heroes and their perk slots. In both tables of prices, index L is the step from level L to the
// next.
#include <fmt/format.h>

#include "meta/commands/command_table.h"
#include "meta/mechanics/mechanics.h"

namespace Quarvel::Meta {

namespace {

// The level a hero or slot has now is also the index of the step out of it. With a table of five
// entries, level 4 pays entry 4 to reach level 5, and level 5 throws because no entry is left. A
// negative level passes the comparison and is stopped by at(). The result refers into the given
// table and lives as long as that does.
template<class Step>
const Step& StepFrom(int level, const std::vector<Step>& steps) {
    if (level >= std::ssize(steps))
        throw std::logic_error(
            fmt::format("Can't upgrade to level {0} out of {1} possible levels", level + 1L, steps.size()));
    return steps.at(level);
}

// Takes the level before the upgrade and derives the new one as from + 1, so callers pass the
// level they read before they raised it.
AnalyticEvent UpgradeEvent(AnalyticSource type, int id, int from) {
    return AnalyticEvent(AnalyticEventType::Upgrade)
        .AddParam(AnalyticDynamicParamEntity::Name, id)
        .AddParam(AnalyticDynamicParamObject::Type, type)
        .AddParam(AnalyticDynamicParamInt::To, from + 1)
        .AddParam(AnalyticDynamicParamInt::From, from);
}

} // namespace

void HeroesModule::BuyHeroUpgrade(Mechanics& meta, int heroId) {
    const Design::HeroesStatic& design = meta.Static.HeroesStatic;
    // Read once, before anything changes: the step, the new level and the event are all worked out
    // from this value.
    int level = meta.Heroes.GetHeroLevel(heroId);
    // Without this check StepFrom would sell the step at index 0 as an ordinary upgrade.
    if (level == 0) throw std::logic_error("Can't upgrade hero to level 1, it should be unlocked instead");
    const Design::HeroLevel& step = StepFrom(level, design.HeroUpgradeSettings->HeroLevels);
    // Both payments come before the level is raised, so an exception from either leaves the hero
    // at his old level and sends no event.
    meta.Currencies.WithdrawCurrency(design.HeroCollection.at(heroId).HeroCardsCurrency, step.CardsCost,
                                     AnalyticSource::Hero);
    if (step.UpgradePrice) meta.Currencies.WithdrawCurrency(*step.UpgradePrice, AnalyticSource::Hero);
    meta.Heroes.UpgradeHero(heroId, level + 1);
    meta.Analytic.Send(UpgradeEvent(AnalyticSource::Hero, heroId, level));
}

// One for one, and no more than the next level lacks.
void HeroesModule::ConvertEctoniumToHeroCards(Mechanics& meta, int heroId) {
    const Design::HeroSettings& settings = *meta.Static.HeroesStatic.HeroUpgradeSettings;
    int level = meta.Heroes.GetHeroLevel(heroId);
    if (level == 0) throw std::logic_error("Can't convert ectonium for locked hero");
    // The same bound as in StepFrom; it keeps the index valid for the read of CardsCost below.
    if (level >= std::ssize(settings.HeroLevels))
        throw std::logic_error("Can't convert ectonium for maxed hero");
    int cards = meta.Static.HeroesStatic.HeroCollection.at(heroId).HeroCardsCurrency;
    // Widened to 64 bits before the subtraction. The difference is negative when the player holds
    // more cards than the step costs.
    std::int64_t missing =
        std::int64_t{settings.HeroLevels.at(level).CardsCost} - meta.Currencies.GetAmount(cards);
    // If the step costs 50 and the player has 30 cards and 12 ectonium, 20 are missing and 12 are
    // converted; with 40 ectonium it would be 20. With 60 cards the difference is -10, which is
    // raised to 0, so nothing is taken.
    int amount = static_cast<int>(std::min<std::int64_t>(
        meta.Currencies.GetAmount(settings.EctoniumCurrencyId), std::max<std::int64_t>(missing, 0)));
    meta.Currencies.WithdrawCurrency(settings.EctoniumCurrencyId, amount, AnalyticSource::Hero);
    meta.Currencies.AddCurrency(cards, amount, AnalyticSource::Hero);
}

void PerksModule::BuyPerkSlotUpgrade(Mechanics& meta, int heroId, int perkSlotId) {
    if (!meta.Heroes.IsHeroUnlocked(heroId))
        throw std::logic_error(
            fmt::format("Hero {0} is locked, can't upgrade his perk slot {1}", heroId, perkSlotId));
    int level = meta.Heroes.GetPerkSlotLevel(heroId, perkSlotId);
    if (level < 1)
        throw std::logic_error(
            fmt::format("Perk slot {0} for {1} is locked, can't upgrade", perkSlotId, heroId));
    // Level 0 was refused above, so this command doesn't read entry 0 of the prices.
    meta.Currencies.WithdrawCurrency(StepFrom(level, meta.Static.PerksStatic.PerkSettings->SlotUpgradePrices),
                                     AnalyticSource::Perk);
    meta.Heroes.UpgradePerkSlot(heroId, perkSlotId, level + 1);
    // The event names the slot, so the hero it belongs to is added as a parameter of its own.
    meta.Analytic.Send(UpgradeEvent(AnalyticSource::PerkSlot, perkSlotId, level)
                           .AddParam(AnalyticDynamicParamEntity::HeroId, heroId));
}

// A perk knows its hero and its slot, so its id is enough to find both. The checks go from the
// hero to the slot to the perk, and the selection is written after the last of them.
void PerksModule::SelectPerk(Mechanics& meta, int perkId) {
    const Design::Perk& perk = meta.Static.PerksStatic.PerkCollection.at(perkId);
    HeroState* hero = meta.Heroes.TryGetHero(perk.HeroId);
    if (!hero) throw std::logic_error(fmt::format("Hero {0} is locked", perk.HeroId));
    // Reaching the required level is enough: if the slot asks for 5, a hero at 5 passes and one at
    // 4 throws.
    if (hero->Level.Get() <
        meta.Static.HeroesStatic.AbilitySlotCollection.at(perk.SlotId).UnlockPerkHeroLevel)
        throw std::logic_error(fmt::format("Slot {0} is locked for hero {1}", perk.SlotId, perk.HeroId));
    PerkSlotState& slot = meta.Heroes.EnsurePerkSlot(*hero, perk.SlotId);
    if (!slot.AvailablePerkIds.Contains(perkId))
        throw std::logic_error(fmt::format("Perk {0} is not unlocked", perkId));
    slot.SelectedPerkId.Set(perkId);
}

} // namespace Quarvel::Meta
