// What every model of the lobby is made from. All of it outlives the models.
#pragma once

#include "client/services/alerts/alert_service.h"
#include "presentation/models/following.h"
#include "presentation/models/meta_time_logic.h"
#include "presentation/models/model_table.h"

namespace Quarvel {

/// None: there is nothing to buy.
using OptionalPrice = std::optional<Design::Price>;

struct SharedModelsHelper {
    AlertService& Alert;
    const Meta::StateData& State;
    const Design::StaticData& Static;
    const Meta::MetaQueries& Controllers;
    const Meta::LogicObserverCreator& Reactive;
    MetaTimeLogic& Time;

    // These read the shown state, so a Computed that asks follows the answer.
    int CurrencyAmount(int currencyId) const;
    bool EnoughCurrency(int currencyId, int amount) const { return CurrencyAmount(currencyId) >= amount; }
    /// Throws for a price in real money.
    bool EnoughCurrency(const Design::Price& price) const;
    /// The design's default while the player has no such counter.
    std::int64_t CounterValue(int counterId) const;
    /// Null without an entry.
    std::shared_ptr<const Meta::HeroState> HeroEntry(int heroId) const;
    int HeroLevel(int heroId) const;
};

} // namespace Quarvel
