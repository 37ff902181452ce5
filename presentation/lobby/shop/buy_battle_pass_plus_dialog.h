// Offers the season's two premium passes side by side.
#pragma once

#include "client/gui/window_model.h"
#include "design_data/records/prices.h"

namespace Quarvel {

class GuiService;

class BuyBattlePassPlusDialogModel final : public BaseWindowModel {
public:
    static constexpr int DefaultPremiumPassIndex = 0, ImprovedPremiumPassIndex = 1;

    /// Before it is shown.
    void Init();
    void Show() override;
    /// Shows the box that comes with the pass, if any. False when the command has failed.
    bool BuyPremiumPass(int index) const;
    bool BuyDefaultPremiumPass() const { return BuyPremiumPass(DefaultPremiumPassIndex); }
    bool BuyImprovedPremiumPass() const { return BuyPremiumPass(ImprovedPremiumPassIndex); }

    Design::Price DefaultPremiumPassPrice, ImprovedPremiumPassPrice;
};

void ShowBuyPremiumPassDialog(GuiService& gui);

} // namespace Quarvel
