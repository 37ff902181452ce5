/*
 * Sorts a granted reward into a kind and shows it in the widgets of a template. GetRewardState
 * finds the kind through the static data; it travels in Data and is the last state that SetReward
 * plays. Before that, SetReward empties the model stages and hands the result to the Show method
 * for its type. A model may arrive later than the reward, so cosmetics are put on it through the
 * subscription in _dressing, which is dropped when another reward comes or the view is disposed.
 */
#include "presentation/lobby/rewards/reward_item_view.h"

#include "client/view_components/bars/progress_bar_component.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/content/loaded_objects.h"
#include "client/view_components/states/state_drivers.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/hero_display/hero_component.h"
#include "presentation/lobby/rewards/weapon_reward_container.h"
#include "presentation/models/cosmetics_model.h"
#include "presentation/models/heroes_model.h"
#include "presentation/models/perks_model.h"
#include "presentation/models/player_model.h"
#include "presentation/perks/perk_view.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(RewardItemView);

namespace {

using RewardKind = RewardItemView::State;

// The type is asked before IsSpecial, so hero currency is HeroCards whether it is special or not.
// ShowCurrency uses the same answer to choose its widgets, so the two can't disagree.
RewardKind KindOfCurrency(const Design::Currency& currency) {
    if (currency.Type == CurrencyType::HeroCurrency) return RewardKind::HeroCards;
    if (currency.Type != CurrencyType::RegularCurrency) throw std::out_of_range("currency");
    return currency.IsSpecial ? RewardKind::SpecialCurrency : RewardKind::Currency;
}

// A type without a case becomes Empty, and Data::IsEmpty then holds although there is a reward.
RewardKind KindOfCosmetics(CosmeticsItemType type) {
    switch (type) {
    case CosmeticsItemType::ProfileAvatar:
        return RewardKind::Avatar;
    case CosmeticsItemType::ProfileCardBackground:
        return RewardKind::Background;
    case CosmeticsItemType::HeroSkin:
        return RewardKind::HeroSkin;
    case CosmeticsItemType::HeroVictoryPose:
        return RewardKind::VictoryPose;
    case CosmeticsItemType::HeroWeaponSkin:
        return RewardKind::HeroWeaponSkin;
    default:
        return RewardKind::Empty;
    }
}

} // namespace

// No reward gives Empty, which is why a missing replacement later reads as no duplicate. An
// unknown currency id is Empty too, but an unknown cosmetics id throws from at().
RewardKind GetRewardState(const Design::StaticData& design, const std::optional<RewardResult>& reward) {
    if (!reward) return RewardKind::Empty;
    if (const auto* amount = std::get_if<CurrencyRewardResult>(&*reward)) {
        const auto& currencies = design.CurrenciesStatic.CurrencyCollection;
        return currencies.contains(amount->CurrencyId) ? KindOfCurrency(currencies.at(amount->CurrencyId))
                                                       : RewardKind::Empty;
    }
    if (const auto* item = std::get_if<CosmeticsRewardResult>(&*reward))
        return KindOfCosmetics(design.CosmeticsStatic.Cosmetics.at(item->CosmeticsItemId).Type);
    if (std::holds_alternative<HeroRewardResult>(*reward)) return RewardKind::Hero;
    return std::holds_alternative<PerkRewardResult>(*reward) ? RewardKind::Perk : RewardKind::Empty;
}

void RewardItemView::SetReward(const Data& data) {
    ClearStages();
    _state->PlayState(data.IsSpecial ? State::Rare
                                     : State::Common); // first, since a rarity has its own colour
    if (const auto* currency = data.As<CurrencyRewardResult>()) ShowCurrency(*currency);
    if (const auto* hero = data.As<HeroRewardResult>()) ShowHero(hero->HeroId);
    if (const auto* perk = data.As<PerkRewardResult>()) ShowPerk(perk->PerkId);
    if (const auto* item = data.As<CosmeticsRewardResult>()) ShowCosmetics(item->CosmeticsItemId);
    // After the Show methods, because ShowCurrency may play a state of its own on the same
    // component.
    _state->PlayState(data.State);
}

void RewardItemView::Dispose() {
    BaseElement::Dispose();
    _dressing = {};
}

void RewardItemView::ClearStages() {
    // Let go before the contents are disposed, so that the old callback can't dress a model for a
    // reward that is gone.
    _dressing = {};
    for (const Ref<ContentComponent>& content : _heroContents)
        content->Dispose();
    for (const Ref<ContentComponent>& content : {_heroViewCosmeticsContent, _weaponCosmeticsContent})
        if (content) content->Dispose();
}

void RewardItemView::ShowCurrency(const CurrencyRewardResult& reward) {
    const auto& currencies = Use<Meta::ClientMetaFacade>().Static().CurrenciesStatic.CurrencyCollection;
    if (!currencies.contains(reward.CurrencyId)) return;
    const Design::Currency& currency = currencies.at(reward.CurrencyId);
    if (KindOfCurrency(currency) == State::HeroCards) return ShowHeroCards(currency.HeroId, reward);

    TrySet(currency.IsSpecial ? _specialCurrencyContent : _currencyContent, reward.CurrencyId);
    TrySet(currency.IsSpecial ? _specialCurrencyCount : _currencyCount, reward.Amount);
    // A currency can have a look of its own, found by its id. Without a mapping, or an entry in
    // it, nothing more is played.
    if (auto look = _entityToState ? _entityToState->TryGetState(reward.CurrencyId) : std::nullopt)
        _state->PlayState(*look);
}

void RewardItemView::ShowHeroCards(int heroId, const CurrencyRewardResult& reward) {
    TrySet(_heroCardsContent, heroId);
    TrySet(_heroCardsCount, reward.Amount);
    const HeroModel& hero = *Use<HeroesModel>().Get(heroId);
    _state->SetValue(hero.UpgradeState.Peek());
    if (!_heroCardsProgressBar) return;

    const OptionalPrice& price = hero.UpgradeCardsPrice.Peek();
    // Only a VirtualPrice counts as a number of cards. No price, or one of another type, leaves 0
    // and hides the bar.
    int needed = price && price->Type == PriceType::VirtualPrice ? price->Amount : 0;
    int owned = Use<PlayerModel>().GetCurrencyById(reward.CurrencyId).Peek();
    _heroCardsProgressBar->Object().SetActive(needed > 0); // not at his last level
    _heroCardsProgressBar->StopAnimation();
    // The balance is taken to include the reward already. With 30 owned, 10 of them new, and 50
    // needed, the bar has 20 as its current value, 30 as its next and 50 as its maximum.
    _heroCardsProgressBar->SetMax(float(needed))
        .SetCurrent(float(owned - reward.Amount))
        .SetNext(float(owned));
}

void RewardItemView::ShowHero(int heroId) {
    for (const Ref<ContentComponent>& content : _heroContents)
        content->SetValue(heroId);
    TrySet(_heroState, "Run");
}

void RewardItemView::ShowPerk(int perkId) {
    const auto& perks = Use<PerksModel>().AllPerks();
    if (!perks.contains(perkId)) return;
    TrySet(_perkContent, perkId);
    if (_perkView) _perkView->SetData(*perks.at(perkId));
}

void RewardItemView::ShowCosmetics(int itemId) {
    // Set before the lookup, so this content gets the id even when the model knows no such item
    // and the rest is left out.
    TrySet(_cosmeticsGeneralContent, itemId);
    const CosmeticsItemModel* item = Use<CosmeticsModel>().Get(itemId);
    if (item == nullptr) return;
    TrySet(_rarityContent, item->Rarity.Id);
    if (_rarityState) _rarityState->PlayState(item->Rarity.Id); // also when the last had the same
    if (item->Type == CosmeticsType::ProfileAvatar) return TrySet(_avatarContent, itemId);
    if (item->Type == CosmeticsType::ProfileCardBackground) return TrySet(_cardBackgroundContent, itemId);

    TrySet(_heroContent, item->Static.Hero);
    if (item->Type == CosmeticsType::HeroWeaponSkin) {
        TrySet(_weaponCosmeticsContent, itemId);
        if (!_weaponContainer) return;
        // The holder may come after this method has returned, so the id is captured by value, and
        // an empty holder is passed over.
        _dressing = _weaponContainer->Get<WeaponRewardContainerComponent>()->Subscribe(
            [itemId](const Ref<WeaponRewardContainerComponent>& holder) {
                if (holder) holder->SetWeapon(itemId);
            });
    } else {
        // This content takes the hero's id, not the item's; the callback below puts the item on
        // him.
        TrySet(_heroViewCosmeticsContent, item->Static.Hero);
        if (!_heroContainer) return;
        _dressing =
            _heroContainer->Get<BaseHeroComponent>()->Subscribe([itemId](const Ref<BaseHeroComponent>& hero) {
                if (hero) hero->SetCharacterCosmetics(itemId);
            });
    }
}

} // namespace Quarvel
