// Shows a product of the shop once more before it is paid for.
#pragma once

#include "client/gui/window_model.h"
#include "design_data/records/prices.h"

namespace Quarvel {

class ProductModel;

class AcceptPurchaseProductDialogModel final : public BaseWindowModel {
public:
    /// Takes what the product offers now. Either action may be empty; a dialog that is dismissed runs
    /// neither.
    void SetData(const ProductModel& product, std::function<void()> purchaseAction,
                 std::function<void()> declineAction = {});
    void Purchase() const;
    void Decline() const;

    int CategoryId = 0, ProductId = 0;
    std::optional<Design::Price> Price;
    Design::RewardDescription Reward;

private:
    std::function<void()> _purchaseAction, _declineAction;
};

} // namespace Quarvel
