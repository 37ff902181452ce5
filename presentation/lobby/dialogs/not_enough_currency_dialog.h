// Tells the player which currency he lacks, and leads to where it can be had.
#pragma once

#include "client/gui/window_model.h"
#include "design_data/records/prices.h"

namespace Quarvel {

class NotEnoughCurrencyDialogModel final : public BaseWindowModel {
public:
    void Init(const Design::Price& virtualPrice) { CurrencyId = virtualPrice.CurrencyId; }
    bool IsSold() const;
    void GoToSource() const;

    int CurrencyId = 0;
};

} // namespace Quarvel
