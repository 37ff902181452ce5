// Shows a product of the shop once more before it is paid for.
#pragma once

#include "design_data/records/prices.h"
#include "presentation/lobby/shop/purchase_question.h"

namespace Quarvel {

class ProductModel;

class AcceptPurchaseProductDialogModel final : public PurchaseQuestion {
public:
    /// Takes what the product offers now. Either action may be empty; a dialog that is dismissed runs
    /// neither.
    void SetData(const ProductModel& product, std::function<void()> purchaseAction,
                 std::function<void()> declineAction = {});

    int CategoryId = 0, ProductId = 0;
    std::optional<Design::Price> Price;
    Design::RewardDescription Reward;
};

} // namespace Quarvel
