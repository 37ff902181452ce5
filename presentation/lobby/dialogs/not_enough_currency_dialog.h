// Tells the player how much he lacks of which currency, and leads to where it can be had.
#pragma once

#include "client/gui/window_model.h"
#include "design_data/records/prices.h"

namespace Quarvel {

class NotEnoughCurrencyDialogModel final : public BaseWindowModel {
public:
    void Init(const Design::Price& virtualPrice);
    bool IsSold() const;
    void GoToSource() const;

    int CurrencyId = 0;
    int Missing = 0;
};

/// Goes to where a currency can be had. What the shop doesn't sell is earned on the roads: the season's, or
/// for who is there already, the trophies'.
Engine::Task<> ShowSourceOfCurrencyScenario(DependencyManager& services, int currencyId);

} // namespace Quarvel
