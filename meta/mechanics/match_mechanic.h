// Turns the result of a match into progress: rewards, the design's impacts, and the choice of the next match.
#pragma once

#include "meta/accessors/accessors.h"
#include "meta/mechanics/delta_purposes_mechanic.h"

namespace Quarvel::Meta {

class MatchMechanic {
public:
    MatchMechanic(Accessors& meta, DeltaPurposesMechanic& purposes) : _meta(meta), _purposes(purposes) {}

    /// Both use up the state's last match result, and throw when there is none.
    MatchResult ApplyNetworkMatchResult(bool receivedInLobby);
    MatchResult ApplyMatchResult(const Box<Design::ImpactRoot>& finishImpact);

private:
    std::vector<int> RewardTypesOf(const ResultData& result) const;
    /// None if its limit is used up and nothing takes its place.
    std::optional<MatchResult::Reward> Pay(int rewardTypeId, const Source& source);
    int CalcRewardValue(const Design::MatchRewardLogic& logic) const;
    void ApplyRewardToTarget(const Design::MatchRewardTarget& target, int value, const Source& source);
    void UpdatePriorities(const ResultData& result);

    Accessors& _meta;
    DeltaPurposesMechanic& _purposes;
};

} // namespace Quarvel::Meta
