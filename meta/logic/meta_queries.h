// What the presentation may ask of the meta logic. Each answer is for the present moment, and whatever a rule
// changes on the way is taken back. A Computed that asks here depends on nothing by that.
#pragma once

#include "design_data/records/counters.h"
#include "design_data/runtime/controllers_context.h"
#include "design_data/runtime/results.h"
#include "foundation/analytics/analytic_tracker.h"

namespace Quarvel::Meta {

class MetaLogic;

class MetaQueries {
public:
    using ConditionProvider = std::function<bool(const Design::ConditionNode&, const ControllersContext&)>;

    explicit MetaQueries(MetaLogic& logic) : _logic(logic) {}

    // An absent condition holds, an absent formula is 0.
    bool Check(const Design::Box<Design::ConditionRoot>& condition,
               const ControllersContext& context = {}) const;
    double Calculate(const Design::Box<Design::FormulaRoot>& formula,
                     const ControllersContext& context = {}) const;
    double Calculate(const Design::Box<Design::FormulaNode>& formula,
                     const ControllersContext& context) const;
    int CalculateInt(const Design::Box<Design::FormulaRoot>& formula,
                     const ControllersContext& context = {}) const;
    int CalculateInt(const Design::Box<Design::FormulaNode>& formula,
                     const ControllersContext& context) const;
    /// For the conditions that only the presentation can answer, as long as the result is kept. A second one
    /// for a kind throws.
    [[nodiscard]] std::shared_ptr<const void> RegisterProvider(ConditionTemplate kind,
                                                               ConditionProvider provider);

    std::int64_t GetCurrentTime() const;
    int GetLevel() const;
    int GetAvatar() const;
    int GetCardBackground() const;
    ControllersContext GetCosmeticsContext(int cosmeticsId) const;
    bool IsHeroUnlocked(int heroId) const { return GetHeroLevel(heroId) > 0; }
    int GetHeroLevel(int heroId) const;
    int GetCounterId(CounterLabelType type) const;
    std::int64_t GetValue(CounterLabelType type) const { return GetValue(GetCounterId(type)); }
    std::int64_t GetValue(int counterId) const { return GetValue({}, counterId); }
    /// Of the entity's entry; without one, the player's own.
    std::int64_t GetValue(IndexEntity entity, int counterId) const;
    int CurrentWeek() const;
    bool IsRoadCompleted(int roadId) const;
    int GetSubProductId(int productId, int categoryId) const;
    int GetHeroCurrency(int productId, int categoryId) const;
    PlayerMatchStartParams GetMatchParamData() const;
    bool IsLocalMatchmaking() const;
    double LastMatchesWinRate(int consideredMatchesCount) const;
    bool HasRequestInvite(const std::string& playerId) const;
    bool IsInviteSent(const std::string& playerId) const;
    int TestQuery(int) const { return 0; }

    /// What the commands since the last call have paid because its time to be claimed was over.
    std::vector<RewardContainer> TakeUnclaimedRewards();
    /// What the commands since the last call have to tell analytics.
    std::vector<AnalyticEvent> GetCurrentEvents();
    IAnalyticTracker& GetTracker();

private:
    MetaLogic& _logic;
    std::shared_ptr<MetaLogic*> _alive = std::make_shared<MetaLogic*>(&_logic);
};

} // namespace Quarvel::Meta
