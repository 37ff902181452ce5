#include "presentation/lobby/shop/buy_battle_pass_plus_dialog.h"

#include "presentation/models/player_model.h"

namespace Quarvel {

void BuyBattlePassPlusDialogModel::Init() {
    const auto& products = Use<PlayerModel>().PremiumProducts();
    DefaultPremiumPassPrice = *products.at(DefaultPremiumPassIndex).Price;
    ImprovedPremiumPassPrice = *products.at(ImprovedPremiumPassIndex).Price;
}

} // namespace Quarvel
