// Asks once more before a level of a road, or the premium pass, is paid for.
#pragma once

#include "design_data/records/prices.h"
#include "presentation/lobby/shop/purchase_question.h"

namespace Quarvel {

class AcceptPurchaseDialogModel final : public PurchaseQuestion {
public:
    enum class DialogType { SkipRoadLevel, BattlePassPlus };
    friend ENUM_NAMES(DialogType, SkipRoadLevel, BattlePassPlus);

    /// Either action may be empty. A dialog that is dismissed runs neither.
    void SetData(DialogType type, Design::Price price, std::function<void()> purchaseAction,
                 std::function<void()> declineAction = {});

    void Show() override;

    DialogType Type = DialogType::SkipRoadLevel;
    Design::Price Price;
};

} // namespace Quarvel
