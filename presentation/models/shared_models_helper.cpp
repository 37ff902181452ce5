/*
 * Answers questions about the player's currencies, counters and heroes from the shown state,
 * giving 0, null or the design's default where there is no entry.
 */
#include "presentation/models/shared_models_helper.h"

namespace Quarvel {

int SharedModelsHelper::CurrencyAmount(int currencyId) const {
    const auto& currency = State.CurrenciesState->CurrencyCollection.GetProperty(currencyId).Get();
    return currency ? currency->Amount.Shown().Get() : 0;
}

bool SharedModelsHelper::EnoughCurrency(const Design::Price& price) const {
    if (price.Type == PriceType::NoPrice) return true;
    if (price.Type == PriceType::VirtualPrice) return EnoughCurrency(price.CurrencyId, price.Amount);
    throw std::invalid_argument("No currency pays a price of the kind " + Engine::EnumText(price.Type));
}

std::int64_t SharedModelsHelper::CounterValue(int counterId) const {
    // The argument of value_or is evaluated every time, so a counter missing from the design makes
    // at throw even when the player has a value for it.
    return ShownCounter(*State.CountersState, counterId)
        .value_or(Static.CountersStatic.CounterCollection.at(counterId).DefaultValue);
}

std::shared_ptr<const Meta::HeroState> SharedModelsHelper::HeroEntry(int heroId) const {
    return State.HeroesState->HeroCollection.GetProperty(heroId).Get();
}

int SharedModelsHelper::HeroLevel(int heroId) const {
    auto hero = HeroEntry(heroId);
    return hero ? hero->Level.Shown().Get() : 0;
}

} // namespace Quarvel
