/*
 * Answers questions about the account by running the rules inside a MetaLogic::Query. The
 * temporary lives until the end of the return statement, so the result is complete before the
 * destructor rolls back whatever the rules wrote to the state. Inside a command the query is
 * passive, and the answer reflects the changes made so far. RegisterProvider is the exception: it
 * goes to the rules directly, because its effect must last.
 */
#include "meta/logic/meta_queries.h"

#include "meta/logic/meta_logic.h"

namespace Quarvel::Meta {

using Query = MetaLogic::Query;

// The rules may write to the state or the variables while they evaluate, and still this can be
// const for the caller, since the query takes both back.
bool MetaQueries::Check(const Box<Design::ConditionRoot>& condition,
                        const ControllersContext& context) const {
    return Query(_logic)->Condition.Check(condition, context);
}

double MetaQueries::Calculate(const Box<Design::FormulaRoot>& formula,
                              const ControllersContext& context) const {
    return Query(_logic)->Formula.Calculate(formula, context);
}

// For a single node of a formula, where the overload above takes a whole root.
double MetaQueries::Calculate(const Box<FormulaNode>& formula, const ControllersContext& context) const {
    return Query(_logic)->Formula.Calculate(formula, context);
}

int MetaQueries::CalculateInt(const Box<Design::FormulaRoot>& formula,
                              const ControllersContext& context) const {
    return Query(_logic)->Formula.CalculateInt(formula, context);
}

int MetaQueries::CalculateInt(const Box<FormulaNode>& formula, const ControllersContext& context) const {
    return Query(_logic)->Formula.CalculateInt(formula, context);
}

// The provider stays registered for as long as the caller keeps the returned handle.
std::shared_ptr<const void> MetaQueries::RegisterProvider(ConditionTemplate kind,
                                                          ConditionProvider provider) {
    _logic.Game.Condition.RegisterProvider(
        kind, [provider](const ConditionNode& node, const ControllersContext& context) {
            bool holds = false;
            // What the provider reads must not become a dependency of whoever asked for the
            // condition.
            Engine::Reactive::Untracked([&] { holds = provider(node, context); });
            return holds;
        });
    // The handle may outlive the logic, so it holds it weakly and does nothing once the logic is
    // gone.
    return Engine::OnRelease([alive = std::weak_ptr(_alive), kind] {
        if (auto logic = alive.lock()) (*logic)->Game.Condition.UnregisterProvider(kind);
    });
}

// Outside a command, making the outermost query first sets the time from the clock, if there is
// one. Inside a command the time stays as it was at the start.
std::int64_t MetaQueries::GetCurrentTime() const {
    return Query(_logic)->Time.CurrentTime();
}

int MetaQueries::GetLevel() const {
    return Query(_logic)->Player.GetLevel();
}

int MetaQueries::GetAvatar() const {
    return Query(_logic)->Player.GetAvatar();
}

int MetaQueries::GetCardBackground() const {
    return Query(_logic)->Player.GetCardBackground();
}

ControllersContext MetaQueries::GetCosmeticsContext(int cosmeticsId) const {
    return Query(_logic)->GetCosmeticsContext(cosmeticsId);
}

int MetaQueries::GetHeroLevel(int heroId) const {
    return Query(_logic)->Heroes.GetHeroLevel(heroId);
}

int MetaQueries::GetCounterId(CounterLabelType type) const {
    return Query(_logic)->Counters.GetCounterId(type);
}

std::int64_t MetaQueries::GetValue(IndexEntity entity, int counterId) const {
    return Query(_logic)->Entities.GetValue(entity, counterId);
}

int MetaQueries::CurrentWeek() const {
    return Query(_logic)->Quests.CurrentWeek();
}

bool MetaQueries::IsRoadCompleted(int roadId) const {
    return Query(_logic)->Roads.IsRoadCompleted(roadId);
}

// The product comes before the category, the reverse of BuyProduct. Both are plain ints, so the
// compiler won't notice a swap.
int MetaQueries::GetSubProductId(int productId, int categoryId) const {
    return Query(_logic)->Shop.GetSubProductId(productId, categoryId);
}

int MetaQueries::GetHeroCurrency(int productId, int categoryId) const {
    return Query(_logic)->Shop.GetHeroCurrency(productId, categoryId);
}

PlayerMatchStartParams MetaQueries::GetMatchParamData() const {
    return Query(_logic)->Match.GetMatchParamData();
}

bool MetaQueries::IsLocalMatchmaking() const {
    return Query(_logic)->Match.IsLocalMatchmaking();
}

double MetaQueries::LastMatchesWinRate(int consideredMatchesCount) const {
    return Query(_logic)->Match.LastMatchesWinRate(consideredMatchesCount);
}

bool MetaQueries::HasRequestInvite(const std::string& playerId) const {
    return Query(_logic)->Friends.HasRequestInvite(playerId);
}

bool MetaQueries::IsInviteSent(const std::string& playerId) const {
    return Query(_logic)->Friends.IsInviteSent(playerId);
}

// The end of the query restores the state and the variables but not this list, so each reward is
// handed out once and a second call gives none until new ones arrive.
std::vector<RewardContainer> MetaQueries::TakeUnclaimedRewards() {
    Query query(_logic);
    auto rewards = std::exchange(query->RoadRewards.Unclaimed, {});
    // Points of a counter are no reward that can be shown.
    std::erase_if(rewards, [](const RewardContainer& reward) {
        return std::holds_alternative<CounterRewardResult>(reward.OriginalReward);
    });
    // Merged first, so that the order is that of the final entries.
    return query->Rewards.SortRewards(query->Rewards.MergeRewards(rewards));
}

std::vector<AnalyticEvent> MetaQueries::GetCurrentEvents() {
    return Query(_logic)->Analytic.GetCurrentEvents();
}

// The reference outlives the query made here, so calls on the tracker run outside it. It points
// into the logic and is valid only as long as that exists.
IAnalyticTracker& MetaQueries::GetTracker() {
    return Query(_logic)->Analytic;
}

} // namespace Quarvel::Meta
