/*
 * Turns the state and the design into observable values about the player. The lambdas refer to the
 * helper, which must outlive the models. For a limit, ShownUse reads the record, TickingNow gives
 * the time and makes the value follow it, and Meta::Refilled works out the use that is left.
 * Counters and currencies are made at the first request, limits and networks for the whole design
 * at the start.
 */
#include "presentation/models/player_model.h"

#include <ranges>

#include "engine/reactive/depend_on.h"
#include "meta/accessors/counters_accessor.h"
#include "meta/rules/numbers.h"

namespace Quarvel {

namespace {

Meta::LimitUse ShownUse(const SharedModelsHelper& helper, int limitId) {
    const auto& record = helper.State.CountersState->LimitCollection.GetProperty(limitId).Get();
    if (!record) return {};
    return {record->UsedValue.Shown().Get(), record->LastRefillTimestamp.Shown().Get()};
}

/// The frame's time only says when to look again: a command may have stamped a later second.
std::int64_t TickingNow(const SharedModelsHelper& helper) {
    Engine::DependOn(helper.Time.Now());
    return helper.Controllers.GetCurrentTime();
}

} // namespace

PlayerModel::PlayerModel(const SharedModelsHelper& helper)
    : AccountLevel(
          [level = helper.Reactive.GetReactiveFormula(helper.Static.PlayerStatic.Settings->GetAccountLevel)] {
              return WholeValue(level->Get());
          }),
      Name([&helper] { return helper.State.PlayerState->Name.Shown().Get().value_or(""); }), _helper(helper) {
}

std::vector<int> PlayerModel::Currencies() const {
    auto ids = _helper.Static.CurrenciesStatic.CurrencyCollection | std::views::keys;
    return {ids.begin(), ids.end()};
}

const Engine::Observable<std::int64_t>& PlayerModel::GetCounterValue(CounterLabelType label) const {
    int id = _helper.Controllers.GetCounterId(label);
    // The result is dropped: this is here to check the id before an entry is kept for it.
    _helper.Static.CountersStatic.CounterCollection.at(id);
    // Made at the first request and then reused. A std::map doesn't move its elements, so
    // references given out earlier hold when others are added.
    return _counters.try_emplace(id, [this, id] { return _helper.CounterValue(id); }).first->second;
}

const Engine::Observable<int>& PlayerModel::GetCurrencyById(int currencyId) const {
    return _currencies
        .try_emplace(currencyId, [this, currencyId] { return _helper.CurrencyAmount(currencyId); })
        .first->second;
}

LimitModel::LimitModel(const SharedModelsHelper& helper, const Design::Limit& limit)
    : Max(limit.MaxValue), Current([&helper, &limit] {
          return limit.MaxValue -
                 Meta::Refilled(ShownUse(helper, limit.Id), limit, TickingNow(helper)).UsedValue;
      }),
      NextRefillTimestamp([&helper, &limit]() -> std::optional<int> {
          std::optional<int> last = ShownUse(helper, limit.Id).LastRefillTimestamp;
          // This also keeps the remainder below from dividing by zero.
          if (!last || limit.RefillSeconds <= 0) return std::nullopt;
          // The next refill falls on a whole number of periods after the last. With a period of
          // 100, a last refill at 1000 and now at 1250, passed is 250, the remainder 50 and the
          // result 1300. A stamp ahead of now counts as 0 passed, which gives now plus a full
          // period.
          std::int64_t now = TickingNow(helper), passed = std::max<std::int64_t>(now - *last, 0);
          return Meta::Truncate(
              static_cast<double>(now + limit.RefillSeconds - passed % limit.RefillSeconds));
      }) {}

LimitModel::LimitModel()
    : Max(1), Current([] { return 0; }), NextRefillTimestamp([] { return std::nullopt; }) {}

LimitsModel::LimitsModel(const SharedModelsHelper& helper) {
    for (const auto& [id, limit] : helper.Static.CountersStatic.LimitCollection)
        _limits.try_emplace(id, helper, limit);
}

SocialNetworkModel::SocialNetworkModel(const SharedModelsHelper& helper, int networkId)
    : Static(helper.Static.SocialNetworkStatic.SocialNetworkCollection.at(networkId)),
      Claimed([&helper, networkId] {
          const auto& record =
              helper.State.SocialNetworksState->SocialNetworkCollection.GetProperty(networkId).Get();
          // Without a record the reward counts as unclaimed, so the alert is told that there is
          // something to show.
          return record && record->JoinRewardClaimed.Shown().Get();
      }),
      _alert(Claimed.Subscribe([alert = helper.Alert.Create(AlertType::SocialNetwork, networkId)](
                                   bool isClaimed) { alert.Change(!isClaimed, AlertPriority::Free); })) {}

SocialNetworksModel::SocialNetworksModel(const SharedModelsHelper& helper) {
    for (const auto& entry : helper.Static.SocialNetworkStatic.SocialNetworkCollection)
        _networks.try_emplace(entry.first, helper, entry.first);
}

} // namespace Quarvel
