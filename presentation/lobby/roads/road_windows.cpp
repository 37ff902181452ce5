/*
 * Opens the dialogs and reward shows that roads lead to, each through a service resolved at the
 * moment of the call. The two dialogs are filled in by a callback handed to Show, while the two
 * reward shows go as tasks to the transition service. Purchases and claims are only moved along;
 * whoever receives them decides when they run.
 */
#include "presentation/lobby/roads/road_windows.h"

#include "client/gui/gui_service.h"
#include "client/gui/transition_service.h"
#include "presentation/lobby/rewards/reward_scenarios.h"
#include "presentation/lobby/roads/road_info_dialog.h"
#include "presentation/lobby/shop/accept_purchase_dialog.h"

namespace Quarvel {

using namespace Engine;

namespace {

// Drops the scenario's bool, so that the transition service gets a task without a result. The
// claim is taken by value and lives in the coroutine's frame; services is a reference and must
// outlive the show.
Task<> OpenBox(DependencyManager& services, int rewardGeneratorId, GetRewards claim) {
    Task<bool> show = ShowRewardSequenceScenario(services, rewardGeneratorId, std::move(claim));
    co_await show;
}

} // namespace

void RoadWindows::ShowRoadInfo(const Observable<const RoadEntityModel*>& road) {
    _services.Resolve<GuiService>().Get<RoadInfoDialogModel>().Show(
        [&](RoadInfoDialogModel& dialog) { dialog.Init(road); });
}

void RoadWindows::ShowSkipLevel(const Design::Price& price, std::function<void()> purchase) {
    _services.Resolve<GuiService>().Get<AcceptPurchaseDialogModel>().Show(
        [&](AcceptPurchaseDialogModel& dialog) {
            dialog.SetData(AcceptPurchaseDialogModel::DialogType::SkipRoadLevel, price, std::move(purchase));
        });
}

Signal<> RoadWindows::ShowRewardSequence(int rewardGeneratorId, ClaimBox claim) {
    return _services.Resolve<TransitionService>().ExecuteAsync(
        OpenBox(_services, rewardGeneratorId, std::move(claim)));
}

// Unlike ShowRewardSequence it passes no signal back, so the caller can't wait for the end.
void RoadWindows::ShowRewardDialog(ClaimOne claim) {
    _services.Resolve<TransitionService>().ExecuteAsync(
        ShowRewardDialogScenario(_services, std::move(claim)));
}

RoadViewModel MakeRoadViewModel(DependencyManager& services, RoadViewType type) {
    return {type, services.Resolve<RoadsModel>(), services.Resolve<Meta::ClientMetaFacade>(),
            services.Resolve<IRoadWindows>()};
}

} // namespace Quarvel
