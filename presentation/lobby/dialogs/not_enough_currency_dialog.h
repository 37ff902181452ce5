// Tells the player how much he lacks of which currency, and leads to where it can be had. Cards that his
// ectonium can stand in for are his at once.
#pragma once

#include "client/gui/window_model.h"
#include "presentation/models/heroes_model.h"

namespace Quarvel {

class NotEnoughCurrencyDialogModel final : public BaseWindowModel {
public:
    void Init(const Design::Price& virtualPrice);
    bool IsSold() const;
    void GoToSource() const;
    /// The hero whose missing cards the player's ectonium can become. Null for none.
    const HeroModel* FilledHero() const;
    void UseEctonium() const;

    int CurrencyId = 0;
    int Missing = 0;
};

/// Goes to where a currency can be had. What the shop doesn't sell is earned on the roads: the season's, or
/// for who is there already, the trophies'.
Engine::Task<> ShowSourceOfCurrencyScenario(DependencyManager& services, int currencyId);

} // namespace Quarvel
