/*
 * Pays out a finished match and prepares the next one. The result waits in the state; applying it
 * pays the chosen reward types, runs the design's impacts, clears the result, and then updates
 * counters, purposes, win history and matchmaking priorities. The network variant uses the
 * design's own finish impact and tells analytics afterwards. The steps work on shared accessors,
 * so their order decides what later steps read and what the returned outcome contains.
 */
#include "meta/mechanics/match_mechanic.h"

#include "meta/mechanics/leagues.h"
#include "meta/mechanics/match_analytics.h"

namespace Quarvel::Meta {

MatchResult MatchMechanic::ApplyNetworkMatchResult(bool receivedInLobby) {
    // Held here because ApplyMatchResult clears the state's result, which analytics needs
    // afterwards. With no result that call throws before the pointer is dereferenced.
    std::shared_ptr<const ResultData> result = _meta.State.LastMatchResult().Get();
    MatchResult outcome = ApplyMatchResult(_meta.Static.MatchStatic.Match->FinishImpact);
    SendMatchFinishAnalyticEvent(_meta, *result, receivedInLobby, outcome.Rewards);
    return outcome;
}

MatchResult MatchMechanic::ApplyMatchResult(const Box<Design::ImpactRoot>& finishImpact) {
    _meta.Log.Info([] { return "Trying to apply match result"; });
    std::shared_ptr<const ResultData> result = _meta.State.LastMatchResult().Get();
    if (!result) throw std::runtime_error("No last match result in state");
    // Drops the changes recorded so far, so that the pop after the impacts reports those of this
    // match alone.
    _meta.CounterChanges.PopChanges();

    bool isWon = result->Won(_meta.PlayerId());
    MatchResult outcome{.MatchResultType = isWon ? MatchResultType::Victory : MatchResultType::Defeat};
    for (int typeId : RewardTypesOf(*result))
        if (auto reward = Pay(typeId, {AnalyticSource::Match, {outcome.MatchResultType}}))
            outcome.Rewards.push_back(*reward);
    _meta.Impact.Execute(finishImpact);
    if (isWon) _meta.Impact.Execute(_meta.Static.MatchStatic.Match->OnMatchWon);

    MatchState& state = *_meta.State.MatchState;
    state.LastAppliedMatchId.Set(result->MatchId.empty() ? std::nullopt : std::optional(result->MatchId));
    // From here on a repeated call throws instead of paying twice. The local pointer keeps the
    // data alive for the steps below.
    _meta.State.LastMatchResult().Set(nullptr);
    outcome.CountersChanges = _meta.CounterChanges.PopChanges();

    CountersAccessor& counters = _meta.Counters;
    // Must follow the rewards and impacts, since either may move the rating: a maximum of 1200
    // becomes 1230 at rating 1230 and stays at rating 1180.
    counters.Set(
        counters.GetCounterId(CounterLabelType::MaxRating),
        std::max(counters.GetValue(CounterLabelType::MaxRating), counters.GetValue(CounterLabelType::Rating)),
        AnalyticSource::Match);
    _purposes.TryUpdateDeltaPurpose();
    UpdatePriorities(*result);
    // The newest match is the lowest bit: after 101, a win gives 1011 and a defeat 1010.
    state.WinningHistoryBitmap.Set(state.WinningHistoryBitmap.Get() << 1 | isWon);
    if (const auto* me = result->GetData(_meta.PlayerId()); me && me->LastUsedHeroId != 0)
        counters.Set(counters.GetCounterId(CounterLabelType::LastPlayedHero), me->LastUsedHeroId,
                     AnalyticSource::Match);
    return outcome;
}

std::vector<int> MatchMechanic::RewardTypesOf(const ResultData& result) const {
    const Design::LevelConfig& config =
        _meta.Static.MatchStatic.LevelConfigCollection.at(result.LevelPresetId);
    const Design::MatchRewardsSettings& settings =
        config.OverrideRewards ? *config.RewardSettings
                               : *_meta.Static.MatchResultStatic.DefaultRewardSettings;
    // A copy, because MVP rewards are appended to it. They do not depend on winning: lose rewards
    // {4} and MVP rewards {7} give {4, 7}.
    std::vector<int> ids = result.Won(_meta.PlayerId()) ? settings.WinRewards : settings.LoseRewards;
    if (result.MVPId == _meta.PlayerId())
        ids.insert(ids.end(), settings.MVPRewards.begin(), settings.MVPRewards.end());
    return ids;
}

std::optional<MatchResult::Reward> MatchMechanic::Pay(int rewardTypeId, const Source& source) {
    const auto& types = _meta.Static.MatchResultStatic.RewardTypes;
    auto left = [&](int limitId) { return std::max(_meta.Counters.GetCurrentLimit(limitId), 0); };
    // The switch is made once. A replacement whose own limit is used up is not replaced again but
    // paid as 0.
    if (int limitId = types.at(rewardTypeId).LimitId; limitId != 0 && left(limitId) == 0) {
        rewardTypeId = types.at(rewardTypeId).AfterLimitRewardId;
        if (rewardTypeId == 0) return std::nullopt;
    }

    const Design::MatchRewardType& type = types.at(rewardTypeId);
    MatchResult::Reward reward{.TypeId = rewardTypeId, .Value = CalcRewardValue(*type.Logic)};
    if (type.LimitId != 0) {
        // The last payment under a limit may be partial: 50 with 30 left pays 30.
        reward.Value = std::min(reward.Value, left(type.LimitId));
        _meta.Counters.UseLimit(type.LimitId, reward.Value);
    }
    ApplyRewardToTarget(*type.Target, reward.Value, source);
    if (type.DoublersCurrencyId != 0) {
        // One doubler adds one unit: 30 earned with 12 doublers in stock pays 42 and withdraws 12,
        // while Value stays 30. The added part is not charged to the limit.
        reward.UsedDoublers = std::min(reward.Value, _meta.Currencies.GetAmount(type.DoublersCurrencyId));
        _meta.Currencies.WithdrawCurrency(type.DoublersCurrencyId, reward.UsedDoublers, source);
        ApplyRewardToTarget(*type.Target, reward.UsedDoublers, source);
    }
    return reward;
}

int MatchMechanic::CalcRewardValue(const Design::MatchRewardLogic& logic) const {
    if (logic.Type == MatchRewardLogicType::ConstMatchRewardLogic) return logic.Value;
    if (logic.Type != MatchRewardLogicType::LeagueMatchRewardLogic)
        throw std::runtime_error("Unknown MatchRewardLogic type");
    // Read anew for each payment, so an earlier reward of the same match that changes this counter
    // can decide the league of a later one.
    int rating = static_cast<int>(
        _meta.Counters.GetValue(_meta.Static.MatchmakingStatic.RatingSettings->RatingCounterId));
    int leagueId = LeagueMechanic::FindLeagueByRating(_meta.Static.LeaguesStatic, rating).Id;
    for (const Design::LeagueReward& reward : logic.Values)
        if (reward.LeagueId == leagueId) return reward.Value;
    throw std::runtime_error("A match reward has no value for league " + std::to_string(leagueId));
}

void MatchMechanic::ApplyRewardToTarget(const Design::MatchRewardTarget& target, int value,
                                        const Source& source) {
    if (target.Type == MatchRewardTargetType::CounterMatchRewardTarget)
        _meta.Counters.Add(target.CounterId, value, source);
    else if (target.Type == MatchRewardTargetType::CurrencyMatchRewardTarget)
        _meta.Currencies.AddCurrency(target.CurrencyId, value, source);
    else
        throw std::runtime_error("Unknown type of match reward target " + Engine::EnumText(target.Type));
}

void MatchMechanic::UpdatePriorities(const ResultData& result) {
    const Design::MatchStatic& design = _meta.Static.MatchStatic;
    const Design::MatchModifier* modifier = design.FindModifier(result.ModifierType);
    if (!modifier)
        throw std::runtime_error("No match modifier is of the type " + Engine::EnumText(result.ModifierType));
    LogicRandom random = _meta.Random.GetDefaultLogicRandom();
    _meta.Match.UpdateModeAndLevelPriorities(design.LevelConfigCollection.at(result.LevelPresetId).GameMode,
                                             result.LevelId, random);
    _meta.Match.UpdateModifierPriorities(modifier->Id, random);
}

} // namespace Quarvel::Meta
