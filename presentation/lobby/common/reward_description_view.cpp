/*
 * Turns a reward description into what its view shows: Init empties the second slot, Fill puts the
 * data into the parts for that type, and the name that Fill returns becomes the view's state.
 * Currencies and the items of a linked reward both end in ShowAmount, which picks the look and
 * fills the icon and labels. A second item goes to a nested view of the same class.
 */
#include "presentation/lobby/common/reward_description_view.h"

#include "client/view_components/content/content_component.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "engine/core/log.h"
#include "meta/logic/client_meta_facade.h"

namespace Quarvel {

REGISTER_CONTENT(RewardDescriptionView);

void RewardDescriptionView::Init(const Design::RewardDescription& reward) {
    TrySet(_heroItemState, "Disable");
    // Fill turns the second slot on only for a link with two or more items, so it is emptied
    // first; otherwise a view used before would still show the former item there.
    ShowSecond(nullptr);
    _state->SetValue(Fill(reward));
}

const char* RewardDescriptionView::Fill(const Design::RewardDescription& reward) {
    const Design::StaticData& design = Use<Meta::ClientMetaFacade>().Static();
    switch (reward.Type) {
    case RewardDescriptionType::None:
        return "None";
    case RewardDescriptionType::RewardGeneratorLink:
        _linkIconComponent->SetValue(reward.RewardGenerator);
        return "RewardGeneratorView";
    case RewardDescriptionType::CurrencyRewardDescription:
        ShowAmount(reward.Currency, reward.Amount);
        return "CurrencyRewardView";
    case RewardDescriptionType::LinkRewardDescription:
        if (const auto& items = design.RewardGeneratorsStatic.RewardCollection.at(reward.RewardId).Values;
            !items.empty()) {
            // Two items have a place: of three, the first is shown here, the second in the nested
            // view, and the third not at all.
            ShowItem(items.front());
            if (items.size() > 1) ShowSecond(&items[1]);
        }
        return "CurrencyRewardView";
    case RewardDescriptionType::CosmeticsRewardDescription: {
        CosmeticsItemType type = design.CosmeticsStatic.Cosmetics.at(reward.CosmeticsItem).Type;
        bool isAvatar = type == CosmeticsItemType::ProfileAvatar;
        if (!isAvatar && type != CosmeticsItemType::ProfileCardBackground)
            throw std::logic_error(fmt::format("{0} view is not implemented", Engine::EnumText(type)));
        (isAvatar ? _avatarContent : _cardBackgroundContent)->SetValue(reward.CosmeticsItem);
        return isAvatar ? "AvatarRewardView" : "CardBackgroundRewardView";
    }
    }
    Engine::Log::Error("Unknown type: {0}", Engine::EnumText(reward.Type));
    return "None";
}

void RewardDescriptionView::ShowSecond(const Design::RewardItem* item) {
    if (!_second) return;
    if (item) _second->ShowItem(*item);
    _second->_state->SetValue(item ? "CurrencyRewardView" : "None");
}

void RewardDescriptionView::ShowItem(const Design::RewardItem& item) {
    bool isCurrency = item.Type == RewardItemType::RewardCurrencyItem;
    ShowAmount(isCurrency ? int(item.CurrencyId) : int(item.CounterId), item.Amount);
}

void RewardDescriptionView::ShowAmount(int entityId, int amount) {
    // The view is pooled, so a counter must not keep the look of the cards that were there before it.
    const auto& currencies = Use<Meta::ClientMetaFacade>().Static().CurrenciesStatic.CurrencyCollection;
    // The id may be a counter's, so contains has to come before at, which throws for an id that
    // isn't among the currencies.
    bool isCards =
        currencies.contains(entityId) && currencies.at(entityId).Type == CurrencyType::HeroCurrency;
    _state->SetValue(isCards ? "HeroCards" : "RegularCurrency");
    if (isCards) TrySet(_heroContent, currencies.at(entityId).HeroId);
    _currencyIconComponent->SetValue(entityId);
    TrySet(_currencyAmountLabel, amount);
    TrySet(_heroCardsAmountLabel, amount);
}

} // namespace Quarvel
