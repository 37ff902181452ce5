// The player's currencies. Every addition and withdrawal runs the design's impact and is reported.
#pragma once

#include "meta/rules/container.h"

namespace Quarvel::Meta {

class CurrenciesAccessor final : public KeyedEntityAccessor<CurrencyState> {
public:
    explicit CurrenciesAccessor(Container& rules);

    int GetAmount(int currencyId) const;
    bool HasEnoughCurrency(int currencyId, int amount) const { return GetAmount(currencyId) >= amount; }
    /// Even 0 is a full addition.
    void AddCurrency(int currencyId, int amount, const Source& source);
    /// Throws when there isn't enough.
    void WithdrawCurrency(int currencyId, int amount, const Source& source);
    /// Only a price in currency takes anything.
    void WithdrawCurrency(const Design::Price& price, const Source& source);

private:
    void Report(AnalyticEventType flow, int currencyId, int amount, const Source& source);
    int GetAnalyticCurrencyId(AnalyticStaticParam param) const;
    double Calculate(const FormulaNode& node, const ControllersContext& context);
    void Execute(const ImpactNode& node, const ControllersContext& context);

    Container& _rules;
    const Design::CurrenciesStatic& _static;
};

} // namespace Quarvel::Meta
