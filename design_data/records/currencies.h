// What a player can hold an amount of.
#pragma once

#include "design_data/records/rules.h"
#include "foundation/analytics/analytic_names.h"

namespace Quarvel {

enum class CurrencyType { None = 0, HeroCurrency = 7567462, RegularCurrency = 16058110 };
ENUM_NAMES(CurrencyType, None, HeroCurrency, RegularCurrency);

namespace Design {

struct Currency {
    CurrencyType Type{};
    Link<EntityType::Hero> HeroId; // whose cards these are
    AnalyticCurrencyType AnalyticType{};
    int Id = 0;
    int RewardPriority = 0; // lower ones come first in a list of rewards
    bool IsSpecial = false;
    FIELDS(Currency, Type, HeroId, AnalyticType, Id, RewardPriority, IsSpecial);
    KINDS(Type, HeroCurrency(HeroId), RegularCurrency(RewardPriority, IsSpecial));
};

struct CurrencyAnalyticData {
    AnalyticStaticParam Param{};
    Link<EntityType::Currency> CurrencyId;
    FIELDS(CurrencyAnalyticData, Param, CurrencyId);
};

struct CurrenciesSettings {
    Box<ImpactRoot> SpendCurrencyImpact;
    Box<ImpactRoot> AddCurrencyImpact;
    std::vector<CurrencyAnalyticData> AnalyticMap;
    FIELDS(CurrenciesSettings, SpendCurrencyImpact, AddCurrencyImpact, AnalyticMap);
};

struct CurrenciesStatic {
    Entities<EntityType::Currency, Currency> CurrencyCollection;
    Box<CurrenciesSettings> Settings;
    FIELDS(CurrenciesStatic, CurrencyCollection, Settings);
};

} // namespace Design
} // namespace Quarvel
