// Celebrates one reward, or the premium pass. ShowRewardDialogScenario is the usual way to it.
#pragma once

#include "client/gui/window_model.h"
#include "presentation/lobby/rewards/reward_item_view.h"

namespace Quarvel {

class RewardDialogModel final : public BaseWindowModel {
public:
    enum class RewardDialogType { Default, PremiumPass };
    friend ENUM_NAMES(RewardDialogType, Default, PremiumPass);

    void SetData(const RewardItemView::Data& data, const RewardItemView::Data& replacement) {
        RewardData = data;
        ReplacementData = replacement;
        RewardType.Set(RewardDialogType::Default);
    }
    void SetPremiumPassData() {
        ReplacementData = {};
        RewardType.Set(RewardDialogType::PremiumPass);
    }

    RewardItemView::Data RewardData;
    RewardItemView::Data ReplacementData; ///< what a duplicate became; else empty
    Engine::Property<RewardDialogType> RewardType;
};

} // namespace Quarvel
