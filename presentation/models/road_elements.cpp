/*
 * Turns the player's counter and claim marks on one road into what its levels and milestones show.
 * RoadStanding holds the shared reactive inputs; elements and rewards refer to it from their
 * Computed lambdas, so it must outlive them and stay where it is. From it each reward works out
 * its state, and each level its skip button and alerts. The bars also need the points of the
 * neighbouring elements, which the road fills in after construction.
 */
#include "presentation/models/road_elements.h"

#include "client/view_components/bars/milestone_progress.h"
#include "meta/rules/numbers.h"

namespace Quarvel {

namespace {

using ClaimMark = Meta::StateValue<std::optional<int>> Meta::RoadState::*;

// The result is none in two cases: the road has no record yet, or its record carries no mark. The
// record is looked up on every call, so one that appears later is found.
std::function<std::optional<int>()> MarkOf(const SharedModelsHelper& helper, int roadId, ClaimMark mark) {
    return [&helper, roadId, mark]() -> std::optional<int> {
        const auto& record = helper.State.RoadsState->RoadCollection.GetProperty(roadId).Get();
        if (!record) return std::nullopt;
        return ((*record).*mark).Shown().Get();
    };
}

Design::RewardDescription RewardOf(const Design::RoadLevel& level, bool isPremium) {
    const auto& reward = isPremium ? level.PremiumReward : level.Reward;
    return reward ? *reward : Design::RewardDescription();
}

RoomType AlertRoomOf(RoadViewType type) {
    switch (type) {
    case RoadViewType::Profile:
        return RoomType::Profile;
    case RoadViewType::Trophies:
        return RoomType::Rating;
    case RoadViewType::SeasonPass:
        return RoomType::SeasonPass;
    case RoadViewType::Career:
        return RoomType::Quest;
    default:
        return RoomType::None;
    }
}

} // namespace

RoadStanding::RoadStanding(const SharedModelsHelper& helper, const Design::Road& road)
    : Road(road), CounterValue([&helper, &road] { return helper.CounterValue(road.CounterId); }),
      LastClaimedRewardPoints(MarkOf(helper, road.Id, &Meta::RoadState::LastClaimedRewardPoints)),
      LastClaimedPremiumRewardPoints(
          MarkOf(helper, road.Id, &Meta::RoadState::LastClaimedPremiumRewardPoints)),
      PremiumUnlocked(helper.Reactive.GetReactiveCondition(road.PremiumUnlocked)) {}

RoadElementModel::RoadElementModel(const RoadStanding& standing, int label, int requiredPoints,
                                   int milestoneId)
    : Label(label), RequiredPoints(requiredPoints), MilestoneId(milestoneId),
      LeftProgressBarValue([this, &standing] { return ProgressOf(standing).Left; }),
      RightProgressBarValue([this, &standing] { return ProgressOf(standing).Right; }),
      ShowCurrentProgressMark([this, &standing] { return ProgressOf(standing).ShowsMark; }) {}

MilestoneProgress RoadElementModel::ProgressOf(const RoadStanding& standing) const {
    return MilestoneProgress::At(static_cast<float>(standing.CounterValue.Get()), RequiredPoints,
                                 PrevRequiredPoints, NextRequiredPoints);
}

RoadRewardModel::RoadRewardModel(const RoadStanding& standing, int levelIndex, bool isPremium)
    : RoadId(standing.Road.Id), Reward(RewardOf(standing.Road.Levels.at(levelIndex), isPremium)),
      IsLocked([&standing, isPremium] { return isPremium && !standing.PremiumUnlocked->Get(); }),
      CurrentState([this, &standing, levelIndex, isPremium] {
          // Take levels at 100, 200 and 300 points, a mark of 100 and a counter of 350 on an
          // unlocked track. The first is Claimed, the second ReadyToClaim, and the third
          // NotReadyToClaim because 100 is below 200. With a counter of 250 the third is
          // Unavailable.
          const auto& levels = standing.Road.Levels;
          // No mark compares below every number.
          std::optional<int> mark =
              (isPremium ? standing.LastClaimedPremiumRewardPoints : standing.LastClaimedRewardPoints).Get();
          // Claims are tested before the counter and the lock, so a claimed reward stays Claimed
          // even while its track is locked.
          if (mark >= levels[levelIndex].RequiredPoints) return RoadRewardState::Claimed;
          if (standing.CounterValue.Get() < levels[levelIndex].RequiredPoints)
              return RoadRewardState::Unavailable;
          bool isNext = levelIndex == 0 || mark >= levels[levelIndex - 1].RequiredPoints;
          return isNext && !IsLocked.Get() ? RoadRewardState::ReadyToClaim : RoadRewardState::NotReadyToClaim;
      }),
      RemainingPoints([&standing, levelIndex] {
          double points = static_cast<double>(standing.CounterValue.Get());
          // With 150 points of 200 this gives 50; past the level the difference is negative and is
          // held at 0.
          return std::max(0, Meta::Truncate(standing.Road.Levels[levelIndex].RequiredPoints - points));
      }) {}

RoadLevelModel::RoadLevelModel(AlertService& alerts, const RoadStanding& standing, int index, int label)
    : RoadElementModel(standing, label, standing.Road.Levels.at(index).RequiredPoints),
      RoadLevel(standing.Road.Levels[index]), Reward(standing, index, false),
      PremiumReward(standing, index, true), ShowSkipLevelButton([this, &standing, index] {
          // True between the previous level and this one: with levels at 100 and 200, from 100
          // points up to 199. The index test comes first because the first level has no
          // predecessor to read.
          std::int64_t points = standing.CounterValue.Get();
          return index > 0 && standing.Road.Levels[index - 1].RequiredPoints <= points &&
                 points < RequiredPoints;
      }) {
    RoomType room = AlertRoomOf(standing.Road.ViewType);
    if (room == RoomType::None) return;
    for (const RoadRewardModel* reward : {&Reward, &PremiumReward}) {
        AlertObject alert =
            alerts.Create(room, standing.Road.Id, index, reward == &Reward ? "normal" : "premium");
        // The lambdas point at this level's own rewards, so the level must not move. _alerts is
        // declared last and is therefore destroyed before them.
        _alerts += Following(
            [reward] {
                RoadRewardState state = reward->CurrentState.Get();
                // ReadyToClaim already implies an open track, so the lock test matters for
                // NotReadyToClaim: a reached reward behind an unclaimed one raises an alert, one
                // on a locked track doesn't.
                return !reward->IsLocked.Get() &&
                       (state == RoadRewardState::NotReadyToClaim || state == RoadRewardState::ReadyToClaim);
            },
            [alert](bool isWaiting) { alert.Change(isWaiting, AlertPriority::None); });
    }
}

} // namespace Quarvel
