/*
 * Carries out the player's actions on a road and the automatic claim after a daily match. OpenItem
 * checks a reward's state and passes a ready one to ClaimReward, which either sends the claim
 * command at once or hands it to a window to run later. DailyDropRoadViewModel joins the last
 * match's outcome to the win count; TryShowReward uses up that outcome, claims the next reward if
 * it is ready and reports to analytics.
 */
#include "presentation/models/road_view_model.h"

#include "engine/core/log.h"

namespace Quarvel {

void RoadViewModel::ShowSkipLevelDialog(int rewardRoadId) const {
    if (const RoadEntityModel* road = RoadModel.Peek())
        _windows.ShowSkipLevel(*road->Road.UnlockLevelPrice, [&commands = _facade.Commands(), rewardRoadId] {
            commands.UnlockCurrentLevel(rewardRoadId);
        });
}

void RoadViewModel::OpenItem(bool isPremium, const RoadRewardModel& reward) const {
    switch (reward.CurrentState.Peek()) {
    case RoadRewardState::Unavailable:
        return Engine::Log::Plain("Reward is not available yet");
    case RoadRewardState::NotReadyToClaim:
        return Engine::Log::Plain("Reward is not ready to claim");
    case RoadRewardState::Claimed:
        return Engine::Log::Plain("Reward is already claimed");
    case RoadRewardState::ReadyToClaim:
        ClaimReward(isPremium, reward);
    }
}

// The command names only the road and the track, not the level, and the state isn't tested here.
// Callers must therefore pass the reward that is ready, as OpenItem and TryShowReward do; its
// description only decides how the claim is shown.
Engine::Signal<> RoadViewModel::ClaimReward(bool isPremium, const RoadRewardModel& reward) const {
    auto claim = [&commands = _facade.Commands(), roadId = reward.RoadId, isPremium] {
        return commands.ClaimNextReward(roadId, isPremium);
    };
    const Design::RewardDescription& what = reward.Reward;
    if (!OpensWindow(what)) {
        claim();
        return Engine::Signal<>::Completed();
    }
    if (what.Type == RewardDescriptionType::RewardGeneratorLink)
        return _windows.ShowRewardSequence(what.RewardGenerator,
                                           [claim]() -> std::optional<std::vector<RewardContainer>> {
                                               auto result = claim();
                                               if (!result || result->IsEmpty()) return std::nullopt;
                                               return result->Containers;
                                           });
    // The dialog gets the command unrun, so the completed signal below doesn't mean that the
    // reward has been claimed.
    _windows.ShowRewardDialog(claim);
    return Engine::Signal<>::Completed();
}

bool RoadViewModel::OpensWindow(const Design::RewardDescription& reward) const {
    switch (reward.Type) {
    case RewardDescriptionType::RewardGeneratorLink:
    case RewardDescriptionType::CosmeticsRewardDescription:
        return true;
    case RewardDescriptionType::CurrencyRewardDescription:
        return _facade.Static().CurrenciesStatic.CurrencyCollection.at(reward.Currency).Type ==
               CurrencyType::HeroCurrency;
    default:
        return false;
    }
}

DailyDropRoadViewModel::DailyDropRoadViewModel(const RoadsModel& roads, const Meta::ClientMetaFacade& facade,
                                               IRoadWindows& windows,
                                               const std::optional<MatchResult>& lastMatch)
    : RoadViewModel(RoadViewType::DailyDrop, roads, facade, windows), MatchesData([this] {
          return WonMatchesData{RoadModel.Get() ? RoadModel.Get()->Progress.Get().CounterValue : 0,
                                _isLastWon.Get()};
      }) {
    if (lastMatch) _isLastWon.Set(lastMatch->MatchResultType == MatchResultType::Victory);
}

Engine::Signal<> DailyDropRoadViewModel::TryShowReward(WonMatchesData matchesData) {
    // The outcome is cleared even when nothing gets claimed, so one match is dealt with once.
    // matchesData is a copy and still holds the old outcome for the test further down.
    _isLastWon.Set(std::nullopt);
    const RoadEntityModel* road = RoadModel.Peek();
    const RoadRewardModel* next = road ? road->NextToClaimReward().Peek() : nullptr;
    AnalyticEvent event(AnalyticEventType::DailyDrop);
    event.AddParam(AnalyticDynamicParamInt::Progress, matchesData.WonCount);

    // NextToClaimReward keeps its last value once everything is claimed, and it may also name a
    // level not yet reached, so the state has to be tested here.
    if (next && next->CurrentState.Peek() == RoadRewardState::ReadyToClaim) {
        event.AddParam(AnalyticDynamicParamObject::Status, "Claim");
        if (next->Reward.Type != RewardDescriptionType::None)
            event.AddParam(AnalyticDynamicParamEntity::RewardType, next->Reward.GetRewardId());
        AnalyticHandler::Send(event);
        return ClaimReward(false, *next);
    }
    // A loss and a missing outcome both fail the comparison with true. With a last level at 5
    // wins, a count of 5 can still report progress and 6 can't.
    if (matchesData.IsLastWon == true && road && !road->Road.Levels.empty() &&
        matchesData.WonCount <= road->Road.Levels.back().RequiredPoints)
        AnalyticHandler::Send(event.AddParam(AnalyticDynamicParamObject::Status, "In Progress"));
    return Engine::Signal<>::Completed();
}

} // namespace Quarvel
