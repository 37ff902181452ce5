// How far the player has claimed each road. A track's mark is the points of its last claimed level.
#pragma once

#include "meta/rules/container.h"

namespace Quarvel::Meta {

/// The index of the first level that needs more points, or the number of levels. Without points it is 0.
int FirstLevelAbove(const Design::Road& road, std::optional<std::int64_t> points);

class RoadsAccessor {
public:
    explicit RoadsAccessor(Container& rules);

    const Design::Road& GetRoad(int roadId) const {
        return _rules.Static.RoadsStatic.RoadCollection.at(roadId);
    }
    std::optional<int> GetLastClaimedRewardPoints(int roadId, bool isPremium) const;
    bool CanClaimPremiumRewards(int roadId) const;
    /// The premium track counts only while it is unlocked.
    bool IsRoadCompleted(int roadId) const;

    /// Only moves the mark.
    void ClaimNextReward(int roadId, int requiredPoints, bool isPremium);
    void ResetClaimedRewards(int roadId);
    void Clear() { _roads.Clear(); }

private:
    double Calculate(const FormulaNode& node, const ControllersContext& context);

    Container& _rules;
    StateMap<RoadState>& _roads;
};

} // namespace Quarvel::Meta
