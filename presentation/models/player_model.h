// The player's own values: his level, name, counters and currencies, the limits that refill with time, and
// the social networks that he can join.
#pragma once

#include "presentation/models/shared_models_helper.h"

namespace Quarvel {

class PlayerModel {
public:
    explicit PlayerModel(const SharedModelsHelper& helper);

    std::vector<int> Currencies() const;
    const std::vector<Design::PremiumProduct>& PremiumProducts() const {
        return _helper.Static.PlayerStatic.Settings->PremiumProducts;
    }
    /// These two give the same one each time.
    const Engine::Observable<std::int64_t>& GetCounterValue(CounterLabelType label) const;
    const Engine::Observable<int>& GetCurrencyById(int currencyId) const;

    const Engine::Computed<int> AccountLevel;
    const Engine::Computed<std::string> Name; // empty until he has one

private:
    const SharedModelsHelper& _helper;
    mutable std::map<int, Engine::Computed<std::int64_t>> _counters;
    mutable std::map<int, Engine::Computed<int>> _currencies;
};

/// The state changes only by commands; what has refilled since is worked out here.
class LimitModel {
public:
    LimitModel(const SharedModelsHelper& helper, const Design::Limit& limit);
    /// For an id that is no limit: 0 of 1, and no refill.
    LimitModel();

    const int Max;
    const Engine::Computed<int> Current;
    /// None while nothing refills.
    const Engine::Computed<std::optional<int>> NextRefillTimestamp;
};

class LimitsModel {
public:
    explicit LimitsModel(const SharedModelsHelper& helper);
    /// Without limits, for a level that is started by itself.
    LimitsModel() = default;

    const LimitModel& Get(int id) const { return _limits.contains(id) ? _limits.at(id) : _fallback; }

private:
    std::map<int, LimitModel> _limits;
    LimitModel _fallback;
};

/// Has a badge until its reward is claimed.
class SocialNetworkModel {
public:
    SocialNetworkModel(const SharedModelsHelper& helper, int networkId);

    const Design::SocialNetwork& Static;
    const Engine::Computed<bool> Claimed;

private:
    Engine::Subscription _alert;
};

class SocialNetworksModel {
public:
    explicit SocialNetworksModel(const SharedModelsHelper& helper);

    /// Throws for an unknown id.
    const SocialNetworkModel& Get(int networkId) const { return _networks.at(networkId); }

private:
    std::map<int, SocialNetworkModel> _networks;
};

} // namespace Quarvel
