/*
 * Pays out the levels of a road in order, the default and the premium track apart. A claim finds
 * the next level from the points last claimed, compares it with the road's counter, grants the
 * reward, records the claim and only then runs what the road does at its end. That impact may
 * refresh the road, which leads back here through the provider registered in the constructor: it
 * claims what is left and then resets the record.
 */
#include "meta/mechanics/road_mechanic.h"

#include <fmt/format.h>

namespace Quarvel::Meta {

namespace {

constexpr int MaxRepeats = 100; // of a road's end, when all is claimed at once

} // namespace

// The lambda keeps this object's address, so the object must not move or die while the impact
// controller can still run it.
RoadMechanic::RoadMechanic(Accessors& meta, RewardMechanic& rewards, DeltaPurposesMechanic& purposes)
    : _meta(meta), _rewards(rewards), _purposes(purposes) {
    // Before a road starts again, the player gets what he has earned on it.
    meta.Impact.RegisterProvider(ImpactTemplate::ImpactRefreshRoad,
                                 [this](const ImpactNode& node, const auto&) {
                                     auto paid = ClaimAll(node.RoadId);
                                     // Only the client keeps the containers, for showing; the
                                     // rewards were already granted while claiming.
                                     if (!_meta.Data.IsServer)
                                         std::ranges::move(paid, std::back_inserter(Unclaimed));
                                     _meta.Roads.ResetClaimedRewards(node.RoadId);
                                 });
}

RewardMechanic::Containers RoadMechanic::ClaimAll(int roadId, const ControllersContext& context) {
    const Design::Road& road = _meta.Roads.GetRoad(roadId);
    RewardMechanic::Containers claimed;
    auto claimTrack = [&](bool isPremium) {
        // What a road does at its end can open levels again, for ever.
        for (std::size_t left = road.Levels.size() + MaxRepeats; left > 0; left--) {
            auto reward = ClaimNextReward(roadId, isPremium, true);
            if (!reward) return;
            std::ranges::move(reward->Containers, std::back_inserter(claimed));
        }
    };
    claimTrack(false);
    // Checked after the first track is paid, so what its rewards and the road's end have changed
    // already counts here.
    if (_meta.Condition.Check(road.PremiumUnlocked, context)) claimTrack(true);
    return claimed;
}

std::optional<RewardCommandResult> RoadMechanic::ClaimNextReward(int roadId, bool isPremium,
                                                                 bool optimistic) {
    auto stop = [&](std::string_view reason) {
        if (!optimistic) _meta.Log.Error(reason, "RoadMechanic");
        return std::nullopt;
    };
    const Design::Road& road = _meta.Roads.GetRoad(roadId);
    if (!_meta.Condition.Check(road.Available)) return stop("Road is not available!");
    int index = FirstLevelAbove(road, _meta.Roads.GetLastClaimedRewardPoints(roadId, isPremium));
    if (index == std::ssize(road.Levels)) return stop("All levels are already claimed!");
    const Design::RoadLevel& level = road.Levels[index];
    // Exactly enough is enough: a level that requires 20 points is refused at 19 and paid at 20.
    if (std::int64_t points = _meta.Counters.GetValue(road.CounterId); points < level.RequiredPoints)
        return stop(fmt::format("{0} is not enough to claim reward for {1}", points, level.RequiredPoints));

    const Box<Design::RewardDescription>& reward = isPremium ? level.PremiumReward : level.Reward;
    // A level without a reward on this track is still recorded as claimed. It gives an empty
    // result rather than none, so ClaimAll goes on to the next level.
    RewardCommandResult result = reward ? Give(*reward, roadId, isPremium) : RewardCommandResult::Empty();
    _meta.Roads.ClaimNextReward(roadId, level.RequiredPoints, isPremium);
    _meta.Analytic.Send(AnalyticEvent(AnalyticEventType::RoadLevelUp)
                            .AddParam(AnalyticDynamicParamEntity::Name, roadId)
                            .AddParam(AnalyticDynamicParamInt::Level, index)
                            .AddParam(AnalyticDynamicParamBool::IsPremium, isPremium));
    // The claim must be recorded by now: the check has to see it, and if the impact resets the
    // road, a later record would spoil the reset.
    if (_meta.Roads.IsRoadCompleted(roadId)) {
        _meta.Log.Info([] { return "Road completed, execute impact"; });
        _meta.Impact.Execute(road.OnCompleteImpact);
    }
    _purposes.TryUpdateDeltaPurpose();
    return result;
}

RewardCommandResult RoadMechanic::Give(const Design::RewardDescription& reward, int roadId, bool isPremium) {
    Source source(AnalyticSource::Road, {roadId, isPremium ? "Premium" : "Default"});
    bool isBox = reward.Type == RewardDescriptionType::RewardGeneratorLink;
    if (isBox)
        _meta.Analytic.SendFlow(AnalyticEventType::Income, 1, AnalyticCurrencyType::Box,
                                reward.RewardGenerator.Id, source);
    // Added after the income of the box was sent, so that event names the road and track alone,
    // while the contents also name the box.
    source.SubSources.emplace_back(isBox ? AnalyticSource::Box
                                   : reward.Type == RewardDescriptionType::CosmeticsRewardDescription
                                       ? AnalyticSource::Default
                                       : AnalyticSource::Direct);
    return _rewards.GenerateAndApplyRewards(reward, source);
}

} // namespace Quarvel::Meta
