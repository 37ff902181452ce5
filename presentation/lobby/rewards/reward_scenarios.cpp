/*
 * Runs a command that grants rewards and ends once they have been shown. Both scenarios stop early
 * if the command yields nothing; otherwise they turn its results into view data, each with its
 * kind, and wait for the window to close. The sequence also keeps its box in UnseenBoxes until no
 * reward is left unseen, and shows the screen again for those that were cut off.
 */
#include "presentation/lobby/rewards/reward_scenarios.h"

#include "client/gui/gui_service.h"
#include "meta/logic/client_meta_facade.h"
#include "presentation/lobby/common/widget_view_model.h"
#include "presentation/lobby/navigation/free_moment.h"
#include "presentation/lobby/rewards/reward_dialog.h"
#include "presentation/lobby/rewards/reward_sequence_model.h"
#include "presentation/lobby/rewards/unseen_boxes.h"

namespace Quarvel {

using namespace Engine;

namespace {

RewardItemView::Data ItemData(DependencyManager& services, const std::optional<RewardResult>& reward,
                              bool isSpecial) {
    return {GetRewardState(services.Resolve<Meta::ClientMetaFacade>().Static(), reward), reward, isSpecial};
}

} // namespace

Task<bool> ShowRewardDialogScenario(DependencyManager& services, GetReward getReward) {
    // Taken before getReward, or the counters could show the new amounts ahead of the reward.
    // Being local, it lets go at each co_return.
    Subscription holding = services.Resolve<WidgetViewModel>().HoldCurrencies();
    std::optional<RewardCommandResult> result = getReward();
    if (!result || result->IsEmpty()) co_return false;

    auto& gui = services.Resolve<GuiService>();
    auto dialog = gui.Get<RewardDialogModel>();
    const RewardContainer& reward = result->Containers.front();
    dialog.Model().SetData(ItemData(services, reward.OriginalReward, false),
                           ItemData(services, reward.ReplacementReward, false));
    Task<> showing = gui.WaitWindowCloseFinish(dialog);
    co_await showing;
    co_return true;
}

Task<bool> ShowRewardSequenceScenario(DependencyManager& services, int rewardGeneratorId,
                                      GetRewards getRewards) {
    Subscription holding = services.Resolve<WidgetViewModel>().HoldCurrencies();
    std::optional<std::vector<RewardContainer>> containers = getRewards();
    if (!containers || containers->empty()) co_return false;

    auto& unseenBoxes = services.Resolve<UnseenBoxes>();
    // Kept before the screen is shown and forgotten only when nothing is unseen, so a box that is
    // cut short stays on record.
    const int number = unseenBoxes.Keep(rewardGeneratorId, *containers);
    std::vector<RewardSequenceData> rewards;
    for (const RewardContainer& one : *containers)
        rewards.push_back({ItemData(services, one.OriginalReward, one.IsSpecial),
                           ItemData(services, one.ReplacementReward, one.IsSpecial), one.IsSpecial});

    auto& gui = services.Resolve<GuiService>();
    while (true) {
        auto screen = gui.Get<RewardSequenceScreenModel>();
        // Shared, because the action that fills it belongs to the window and not to this loop.
        auto unseen = std::make_shared<std::vector<RewardSequenceData>>();
        if (screen) // asked as it goes, since another box may use the model right after
            screen.Get()->AddAction(WindowPhase::HideStart,
                                    [unseen, &model = screen.Model()] { *unseen = model.UnseenRewards(); });
        Task<> showing =
            gui.WaitWindowCloseFinish(screen, [&] { screen.Model().SetData(rewardGeneratorId, rewards); });
        co_await showing;
        // If two of five rewards were out when the screen began to hide, the next pass shows the
        // other three, starting again from a closed box.
        rewards = *unseen;
        if (rewards.empty()) {
            unseenBoxes.Forget(number);
            co_return true;
        }
        // A match has been found, which closes everything. He sees the rest when he is back.
        holding.reset();
        co_await WaitForFreeMoment(services, Interruption::Window);
    }
}

} // namespace Quarvel
