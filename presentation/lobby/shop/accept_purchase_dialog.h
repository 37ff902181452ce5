// Asks once more before a level of a road, or the premium pass, is paid for.
#pragma once

#include "client/gui/window_model.h"
#include "design_data/records/prices.h"

namespace Quarvel {

class AcceptPurchaseDialogModel final : public BaseWindowModel {
public:
    enum class DialogType { SkipRoadLevel, BattlePassPlus };
    friend ENUM_NAMES(DialogType, SkipRoadLevel, BattlePassPlus);

    /// Either action may be empty. A dialog that is dismissed runs neither.
    void SetData(DialogType type, Design::Price price, std::function<void()> purchaseAction,
                 std::function<void()> declineAction = {});
    void Purchase() const;
    void Decline() const;

    DialogType Type = DialogType::SkipRoadLevel;
    Design::Price Price;

private:
    std::function<void()> _purchaseAction, _declineAction;
};

} // namespace Quarvel
