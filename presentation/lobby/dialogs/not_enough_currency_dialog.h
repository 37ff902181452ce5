// Tells the player which currency he lacks, and leads to the page of the shop that has it.
#pragma once

#include "client/gui/window_model.h"
#include "design_data/records/lobby.h"
#include "design_data/records/prices.h"

namespace Quarvel {

class NotEnoughCurrencyDialogModel final : public BaseWindowModel {
public:
    void Init(const Design::Price& virtualPrice) { CurrencyId = virtualPrice.CurrencyId; }
    void GoToRoom(RoomType room) const;

    int CurrencyId = 0;
};

} // namespace Quarvel
