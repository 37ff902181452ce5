/*
 * Offers the premium pass at two prices. The default one goes through a confirmation dialog and
 * ends with a reward dialog, the improved one is bought at once. Both end in BuyPremiumPass, which
 * sends the command, shows the bonus box if the result holds rewards and reports whether the
 * purchase went through. Init must run before the view reads the prices.
 */
#include "presentation/lobby/shop/buy_battle_pass_plus_dialog.h"

#include "client/gui/gui_service.h"
#include "client/gui/transition_service.h"
#include "engine/time/frame_loop.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/common/price_component.h"
#include "presentation/lobby/common/widget_view_model.h"
#include "presentation/lobby/rewards/reward_dialog.h"
#include "presentation/lobby/rewards/reward_scenarios.h"
#include "presentation/lobby/shop/accept_purchase_dialog.h"
#include "presentation/models/player_model.h"
#include "presentation/models/roads_model.h"

namespace Quarvel {

using namespace Engine;

/// It closes with either purchase: the command doesn't ask whether the player has the pass already.
class BuyBattlePassPlusDialog final : public BaseDialog<BuyBattlePassPlusDialogModel> {
    void OnIniting() override {
        _defaultPriceComponent->SetData(Model().DefaultPremiumPassPrice, [this] { ConfirmDefaultPass(); });
        _improvedPriceComponent->SetData(Model().ImprovedPremiumPassPrice, [this] {
            // After a failed purchase the dialog stays open for another try.
            if (Model().BuyImprovedPremiumPass()) Close();
        });
    }

    void ConfirmDefaultPass() {
        Use<GuiService>().Get<AcceptPurchaseDialogModel>().Show([this](AcceptPurchaseDialogModel& dialog) {
            dialog.SetData(AcceptPurchaseDialogModel::DialogType::BattlePassPlus,
                           Model().DefaultPremiumPassPrice, [self = Ref(this)] {
                               // Holds a Ref and not a bare this, as this dialog may be gone when
                               // the answer comes.
                               if (self) self->BuyDefaultPass();
                           });
        });
    }

    void BuyDefaultPass() {
        if (!Model().BuyDefaultPremiumPass()) return;
        Close();
        // Celebrate is static and gets the service passed in, so the task doesn't rest on this
        // dialog, which may be gone by the next frame.
        Use<TransitionService>().ExecuteAsync(Celebrate(Use<GuiService>()));
    }

    /// A frame later the confirmation has let go of the fade.
    static Task<> Celebrate(GuiService& gui) {
        co_await MainLoop().NextFrame();
        gui.Get<RewardDialogModel>().Show([](RewardDialogModel& dialog) { dialog.SetPremiumPassData(); });
    }

    Ref<PriceComponent> _defaultPriceComponent, _improvedPriceComponent;
    FIELDS_OF(BuyBattlePassPlusDialog, BaseView, _defaultPriceComponent, _improvedPriceComponent);
};
REGISTER_CONTENT(BuyBattlePassPlusDialog);
REGISTER_WINDOW(BuyBattlePassPlusDialogModel, "Gui/Dialogs/BuyBattlePassPlusDialog");

void ShowBuyPremiumPassDialog(GuiService& gui) {
    gui.Get<BuyBattlePassPlusDialogModel>().Show([](auto& dialog) { dialog.Init(); });
}

void BuyBattlePassPlusDialogModel::Init() {
    const auto& products = Use<PlayerModel>().PremiumProducts();
    // Both products must exist and carry a price: at() and the dereference allow for no gap.
    DefaultPremiumPassPrice = *products.at(DefaultPremiumPassIndex).Price;
    ImprovedPremiumPassPrice = *products.at(ImprovedPremiumPassIndex).Price;
}

void BuyBattlePassPlusDialogModel::Show() {
    Disposables += OnSeasonEnd(Use<RoadsModel>(), [this] { Close(); });
}

bool BuyBattlePassPlusDialogModel::BuyPremiumPass(int index) const {
    // The box's show takes the hold over, so that the counters don't tell what is in it.
    Subscription hold = Use<WidgetViewModel>().HoldCurrencies();
    std::optional<RewardCommandResult> result =
        Use<Meta::ClientMetaFacade>().Commands().BuyPremiumProduct(index);
    // An empty result is still a purchase: it returns true without a box, and only a missing
    // result returns false.
    if (result && !result->IsEmpty()) {
        int box = Use<PlayerModel>().PremiumProducts().at(index).BonusRewardGenerator;
        // The containers are copied into the lambda because result ends with this call, while the
        // scenario may go on.
        Use<TransitionService>().ExecuteAsync(
            ShowRewardSequenceScenario(Services(), box, [rewards = result->Containers] { return rewards; }));
    }
    return result.has_value();
}

} // namespace Quarvel
