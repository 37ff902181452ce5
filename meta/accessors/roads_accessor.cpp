/*
 * Keeps two claim marks for each road, free and premium, and lets formulas, conditions and impacts
 * read or move them. The points earned are not stored here: they are a counter that the road
 * names, so a road's level follows from the counter and its claimed rewards from the mark.
 * Claiming stores the points it is given without comparing them with the counter or the levels, so
 * the caller must have chosen them rightly.
 */
#include "meta/accessors/roads_accessor.h"

#include <fmt/format.h>

#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

int FirstLevelAbove(const Design::Road& road, std::optional<std::int64_t> points) {
    // An empty optional compares below any number, so without points even a level that needs 0 is
    // above. With levels at 0, 100 and 250, 100 points give 2 and 250 give 3. The search stops at
    // the first hit and so relies on rising levels.
    auto above = [&](const Design::RoadLevel& level) { return level.RequiredPoints > points; };
    return static_cast<int>(std::ranges::find_if(road.Levels, above) - road.Levels.begin());
}

RoadsAccessor::RoadsAccessor(Container& rules)
    : _rules(rules), _roads(rules.State.RoadsState->RoadCollection) {
    rules.Formula.RegisterProvider(FormulaTemplate::FormulaRoad,
                                   std::bind_front(&RoadsAccessor::Calculate, this));
    rules.Condition.RegisterProvider(ConditionTemplate::ConditionRoad,
                                     [this](const ConditionNode& node, const auto& context) {
                                         const Design::Road& road = GetRoad(context.EntityId());
                                         if (node.ConditionRoadType != ConditionRoadType::IsAvailable)
                                             ThrowOutOfRange("ConditionRoadType");
                                         return _rules.Condition.Check(road.Available, context);
                                     });
    rules.Impact.RegisterProvider(ImpactTemplate::ImpactRoad, [this](const ImpactNode& node, const auto&) {
        ClaimNextReward(node.RoadId, node.RequiredPoints, false); // whatever the node says of the track
    });
}

std::optional<int> RoadsAccessor::GetLastClaimedRewardPoints(int roadId, bool isPremium) const {
    const RoadState* road = _roads.Find(roadId);
    // A road without a record and a track with nothing claimed look the same to the caller: both
    // are empty.
    if (!road) return std::nullopt;
    return (isPremium ? road->LastClaimedPremiumRewardPoints : road->LastClaimedRewardPoints).Get();
}

bool RoadsAccessor::CanClaimPremiumRewards(int roadId) const {
    return _rules.Condition.Check(GetRoad(roadId).PremiumUnlocked);
}

bool RoadsAccessor::IsRoadCompleted(int roadId) const {
    const Design::Road& road = GetRoad(roadId);
    if (!_roads.ContainsKey(roadId) || road.Levels.empty()) return false;
    auto isDone = [&](bool isPremium) {
        // An empty mark is below any number, so a track with no claim is never done, even if its
        // last level needs 0 points.
        return GetLastClaimedRewardPoints(roadId, isPremium) >= road.Levels.back().RequiredPoints;
    };
    return (!CanClaimPremiumRewards(roadId) || isDone(true)) && isDone(false);
}

void RoadsAccessor::ClaimNextReward(int roadId, int requiredPoints, bool isPremium) {
    // Called for its throw: an id that the design lacks stops here, before Ensure can make a
    // record for it.
    GetRoad(roadId);
    RoadState& road = _roads.Ensure(roadId);
    if (isPremium && !CanClaimPremiumRewards(roadId))
        throw std::runtime_error(fmt::format("Premium is not unlocked for {0}", roadId));
    (isPremium ? road.LastClaimedPremiumRewardPoints : road.LastClaimedRewardPoints).Set(requiredPoints);
}

void RoadsAccessor::ResetClaimedRewards(int roadId) {
    GetRoad(roadId);
    RoadState& road = _roads.Ensure(roadId);
    // Empty and not 0, since 0 would be the mark of a claimed level that needs no points.
    road.LastClaimedRewardPoints.Set(std::nullopt);
    road.LastClaimedPremiumRewardPoints.Set(std::nullopt);
}

double RoadsAccessor::Calculate(const FormulaNode& node, const ControllersContext& context) {
    if (node.SelectEntityType != SelectEntityType::Link && node.SelectEntityType != SelectEntityType::Context)
        ThrowOutOfRange("SelectEntityType");
    int roadId = node.SelectEntityType == SelectEntityType::Link ? node.Road : context.EntityId();
    const Design::Road& road = GetRoad(roadId);
    int claimed = GetLastClaimedRewardPoints(roadId, node.IsPremium).value_or(0);
    switch (node.FormulaRoadType) {
    case FormulaRoadType::Level:
        // With levels at 50, 100 and 250, a counter of 120 and a mark of 50, Level is 2 while
        // Rewards is 1.
        return FirstLevelAbove(road, _rules.Entities.GetValue({}, road.CounterId));
    case FormulaRoadType::Rewards:
        return FirstLevelAbove(road, claimed);
    case FormulaRoadType::Points:
        return claimed;
    case FormulaRoadType::RoadCounterId:
        return road.CounterId;
    case FormulaRoadType::LevelRequiredPoints:
        // The index is cut to a whole number and must name an existing level. With three levels an
        // index of 3, which Level gives at the end of the road, throws.
        return road.Levels.at(Truncate(_rules.Formula.Calculate(node.GetLevelIndex, context))).RequiredPoints;
    }
    ThrowOutOfRange("FormulaRoadType");
}

} // namespace Quarvel::Meta
