/*
 * Derives all that is shown of a hero from his stored level, the player's currencies and the
 * design. The level decides the unlock state, and NextUpgrade turns both into the design entry on
 * which prices, readiness and the use of ectonium rest; where it gives null, they fall back to
 * their empty values. The constructor ties the badges to level and readiness. The collection holds
 * a model for each hero of the design and sorts them on request.
 */
#include "presentation/models/heroes_model.h"

namespace Quarvel {

// The lambdas read _helper and _design through this, and both are initialized after the computed
// members. So nothing may evaluate those before the body, where the subscriptions are made, and a
// model has to stay at its address.
HeroModel::HeroModel(int id, const Design::HeroesStatic& design, const SharedModelsHelper* helper)
    : Id(id), Static(design.HeroCollection.at(id)),
      Level([this] { return _helper ? _helper->HeroLevel(Id) : 1; }),
      UnlockState([this] { return _helper ? CalcUnlockState(Level.Get()) : HeroUnlockState::Unlocked; }),
      UpgradePrice(
          [this] { return NextUpgrade() ? OptionalPrice(*NextUpgrade()->UpgradePrice) : std::nullopt; }),
      UpgradeCardsPrice([this]() -> OptionalPrice {
          if (!NextUpgrade()) return std::nullopt;
          return Design::Price{.Type = PriceType::VirtualPrice,
                               .CurrencyId = Static.HeroCardsCurrency,
                               .Amount = NextUpgrade()->CardsCost};
      }),
      UpgradeState([this] { return Readiness(); }), EctoniumInfo([this] { return EctoniumUsage(); }),
      CurrentCareerId([this, last = 0]() mutable {
          // While the hero has no entry or no such counter, the node seen last is kept; it is 0 if
          // there was none.
          if (auto hero = _helper ? _helper->HeroEntry(Id) : nullptr) {
              int counterId = _helper->Controllers.GetCounterId(CounterLabelType::CareerNode);
              last = static_cast<int>(ShownCounter(*hero, counterId).value_or(last));
          }
          return last;
      }),
      _design(design), _helper(helper) {
    if (!helper) return;
    AlertObject upgrade = helper->Alert.Create(RoomType::Heroes, AlertType::Container, id, "entity");
    AlertObject isNew = helper->Alert.CreateSaved(RoomType::Heroes, id, AlertType::NewContainer, "entity");
    // The badge for a new hero is only ever set here, whereas the one for the upgrade goes on and
    // off with Ready.
    _alerts += Level.Subscribe([isNew](int level) {
        if (level > 0) isNew.Set(AlertPriority::New);
    });
    _alerts += UpgradeState.Subscribe([upgrade](HeroUpgradeState state) {
        upgrade.Change(state == HeroUpgradeState::Ready, AlertPriority::Upgrade);
    });
}

HeroUnlockState HeroModel::CalcUnlockState(int level) const {
    // A stored hero may be above a last level that the design has lowered since.
    return level <= 0            ? HeroUnlockState::Locked
           : level >= MaxLevel() ? HeroUnlockState::Maxed
                                 : HeroUnlockState::Unlocked;
}

const Design::HeroLevel* HeroModel::NextUpgrade() const {
    if (!_helper || CalcUnlockState(Level.Get()) != HeroUnlockState::Unlocked) return nullptr;
    // Entry 0 belongs to level 1, so the current level is the index of the next one: at level 3 it
    // is entry 3, for level 4. The check above keeps the index within the list, since a hero at
    // MaxLevel or beyond has no upgrade.
    return &_design.HeroUpgradeSettings->HeroLevels[Level.Get()];
}

HeroUpgradeState HeroModel::Readiness() const {
    const Design::HeroLevel* next = NextUpgrade();
    if (!next) return HeroUpgradeState::NotReady;
    bool hasCurrency = _helper->EnoughCurrency(*next->UpgradePrice);
    if (_helper->EnoughCurrency(Static.HeroCardsCurrency, next->CardsCost))
        return hasCurrency ? HeroUpgradeState::Ready : HeroUpgradeState::EnoughCards;
    return hasCurrency ? HeroUpgradeState::EnoughCurrency : HeroUpgradeState::NotReady;
}

EctoniumUsageInfo HeroModel::EctoniumUsage() const {
    const Design::HeroLevel* next = NextUpgrade();
    if (!next) return {};
    int required = next->CardsCost - _helper->CurrencyAmount(Static.HeroCardsCurrency);
    // With enough cards the last number is zero or negative: a cost of 50 and 60 cards give -10.
    if (required < 1) return {EctoniumState::NotNeeded, 0, required};
    int ectonium = _helper->CurrencyAmount(_design.HeroUpgradeSettings->EctoniumCurrencyId);
    if (ectonium == 0) return {EctoniumState::NothingToUse, 0, required};
    bool isEnough = ectonium >= required && _helper->EnoughCurrency(*next->UpgradePrice);
    // One ectonium stands for one card. At a cost of 50 with 30 cards, 20 are missing: 15 ectonium
    // give 15 useful of 50, and 25 give 20 of 50. The latter is enough only if the upgrade's other
    // price can be paid as well.
    return {isEnough ? EctoniumState::EnoughForUpgrade : EctoniumState::NotEnoughForUpgrade,
            std::min(ectonium, required), next->CardsCost};
}

std::vector<int> HeroModel::ViewAbilities() const {
    auto orderOf = [&](int id) {
        return _design.AbilitySlotCollection.at(_design.AbilityCollection.at(id).SlotId).Order;
    };
    std::vector<int> abilities = Static.Abilities;
    // A slot whose order is 0 or less hides its abilities, so a weapon in such a slot isn't found
    // by WeaponId either.
    std::erase_if(abilities, [&](int id) { return orderOf(id) <= 0; });
    std::ranges::stable_sort(abilities, {}, orderOf);
    return abilities;
}

int HeroModel::WeaponId() const {
    for (int id : ViewAbilities())
        if (_design.AbilityCollection.at(id).SlotId == _design.HeroUpgradeSettings->WeaponSlot) return id;
    return 0;
}

HeroesModel::HeroesModel(const Design::StaticData& design, const SharedModelsHelper* helper) {
    for (const auto& entry : design.HeroesStatic.HeroCollection)
        _heroes.Add(entry.first, entry.first, design.HeroesStatic, helper);
}

std::vector<const HeroModel*> HeroesModel::OrderedHeroes() const {
    std::vector<const HeroModel*> heroes = AllHeroes();
    std::ranges::stable_sort(heroes, {}, [](const HeroModel* hero) {
        // False sorts before true, so an owned hero of order 5 comes before a locked one of order
        // 1. Equal heroes keep their order in the table.
        return std::pair(hero->UnlockState.Get() == HeroUnlockState::Locked, hero->Static.Order);
    });
    return heroes;
}

std::vector<int> HeroesModel::AllOrderedHeroIds() const {
    std::vector<int> ids;
    for (const HeroModel* hero : OrderedHeroes())
        ids.push_back(hero->Id);
    return ids;
}

} // namespace Quarvel
