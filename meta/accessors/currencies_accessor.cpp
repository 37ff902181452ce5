/*
 * Keeps the amounts of the player's currencies and offers them to formulas, impacts and analytics.
 * AddCurrency and WithdrawCurrency change the amount first, then run the design's impact, then
 * report the flow, so the impact already sees the new balance. Execute is the other way in: it
 * answers impact nodes and writes the amount directly. A currency without an entry reads as 0, and
 * entries appear with the first addition or impact.
 */
#include "meta/accessors/currencies_accessor.h"

#include <fmt/format.h>

#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

CurrenciesAccessor::CurrenciesAccessor(Container& rules)
    : KeyedEntityAccessor(rules.State.CurrenciesState->CurrencyCollection), _rules(rules),
      _static(rules.Static.CurrenciesStatic) {
    // The callbacks registered here hold this object's address, so it has to stay in place for as
    // long as the rules can call them.
    rules.Entities.Register(EntityType::Currency, *this);
    rules.Formula.RegisterProvider(FormulaTemplate::FormulaCurrency,
                                   std::bind_front(&CurrenciesAccessor::Calculate, this));
    rules.Impact.RegisterProvider(ImpactTemplate::ImpactCurrency,
                                  std::bind_front(&CurrenciesAccessor::Execute, this));
    // Each callback keeps its own copy of param and looks the currency up when it runs, so a gap
    // in the analytic map throws then.
    for (auto param : {AnalyticStaticParam::Soft, AnalyticStaticParam::Hard, AnalyticStaticParam::Ectonium})
        rules.Analytic.Track(param, [this, param] { return GetAmount(GetAnalyticCurrencyId(param)); });
}

int CurrenciesAccessor::GetAmount(int currencyId) const {
    const CurrencyState* currency = _entries.Find(currencyId);
    return currency ? currency->Amount.Get() : 0;
}

void CurrenciesAccessor::AddCurrency(int currencyId, int amount, const Source& source) {
    _rules.Log.Info([&] { return fmt::format("Trying to add {0} of {1}", amount, currencyId); });
    if (amount < 0) throw std::invalid_argument("Couldn't add negative amount of currency");
    if (CurrencyState* held = _entries.Find(currencyId)) {
        _rules.Log.Info([&] { return fmt::format("Add {0} to existing currency {1}", amount, currencyId); });
        held->Amount.Set(WrappingAdd(held->Amount.Get(), amount));
    } else {
        _rules.Log.Info([&] { return fmt::format("Add {0} to new currency {1}", amount, currencyId); });
        // The entry gets its amount before it joins the collection, so it is never there with an
        // amount still unset.
        auto first = std::make_shared<CurrencyState>();
        first->Amount.Set(amount);
        _entries.Set(currencyId, first);
    }
    _rules.Log.Info([&] { return fmt::format("Added {0} of {1}", amount, currencyId); });

    int amountCounter = _rules.Entities.GetCounterId(CounterLabelType::CurrencyAmount);
    auto& scratch = _rules.Variable[VariableType::Controller].CounterCollection;
    _static.CurrencyCollection.at(currencyId);
    // The impact can read the amount in two ways: from this scratch counter or from Params. The
    // counter goes back to 0 afterwards, so that later formulas don't take it for a current
    // addition.
    scratch[amountCounter] = amount;
    _rules.Impact.Execute(_static.Settings->AddCurrencyImpact,
                          {.Params = {amount}, .Entity = {EntityType::Currency, currencyId}});
    scratch[amountCounter] = 0;
    Report(AnalyticEventType::Income, currencyId, amount, source);
}

void CurrenciesAccessor::WithdrawCurrency(int currencyId, int amount, const Source& source) {
    // Zero ends here without an impact or a report, unlike in AddCurrency.
    if (amount == 0) return;
    if (amount < 0) throw std::invalid_argument("Couldn't withdraw negative amount of currency");
    // The whole balance may go: 10 of 10 passes, 11 of 10 throws before anything changes. As the
    // amount is positive here, passing also proves that the entry exists and that the subtraction
    // can't go below 0.
    if (!HasEnoughCurrency(currencyId, amount))
        throw std::invalid_argument("Not enough currency to withdraw");
    _entries.At(currencyId).Amount.Set(GetAmount(currencyId) - amount);
    _rules.Impact.Execute(_static.Settings->SpendCurrencyImpact,
                          ControllersContext::Of(EntityType::Currency, currencyId));
    Report(AnalyticEventType::Expense, currencyId, amount, source);
}

void CurrenciesAccessor::WithdrawCurrency(const Design::Price& price, const Source& source) {
    if (price.Type == PriceType::VirtualPrice) WithdrawCurrency(price.CurrencyId, price.Amount, source);
}

void CurrenciesAccessor::Report(AnalyticEventType flow, int currencyId, int amount, const Source& source) {
    const Design::Currency& currency = _static.CurrencyCollection.at(currencyId);
    // A hero's currency is reported under its hero, a regular one under its own id. For other
    // types an error is logged, and the flow is still sent, without a subtype.
    std::optional<int> subType;
    if (currency.Type == CurrencyType::HeroCurrency)
        subType = currency.HeroId;
    else if (currency.Type == CurrencyType::RegularCurrency)
        subType = currencyId;
    else
        _rules.Log.Error("Can't correctly add subtype for " + Engine::EnumText(currency.Type) + " currency.",
                         "CurrenciesAccessor");
    _rules.Analytic.SendFlow(flow, amount, currency.AnalyticType, subType, source);
}

int CurrenciesAccessor::GetAnalyticCurrencyId(AnalyticStaticParam param) const {
    // The first entry for the parameter wins.
    for (const Design::CurrencyAnalyticData& entry : _static.Settings->AnalyticMap)
        if (entry.Param == param) return entry.CurrencyId;
    throw std::out_of_range("No currency stands for " + Engine::EnumText(param));
}

// The currency's id stands in the node or comes from a nested formula; with any other kind of id
// the result is 0.
double CurrenciesAccessor::Calculate(const FormulaNode& node, const ControllersContext& context) {
    if (node.EntityIdType == EntityIdType::Static) return GetAmount(node.CurrencyId);
    if (node.EntityIdType != EntityIdType::Calculate) return 0;
    return GetAmount(_rules.Formula.CalculateInt(node.CalculateId, context));
}

// Past the impacts and the reports, and even below 0.
void CurrenciesAccessor::Execute(const ImpactNode& node, const ControllersContext& context) {
    int value = _rules.Formula.CalculateInt(node.Value, context);
    if (!context.Entity) throw std::invalid_argument("An impact on a currency needs it as its context");
    // Creates the entry if needed. With an amount of 5 and a value of 3, Set gives 3, Add gives 8
    // and Increase gives 6, as it ignores the value.
    auto& amount = _entries.Ensure(context.EntityId()).Amount;
    if (node.MathType == ImpactCounterMath::Set) amount.Set(value);
    if (node.MathType == ImpactCounterMath::Add) amount.Set(WrappingAdd(amount.Get(), value));
    if (node.MathType == ImpactCounterMath::Increase) amount.Set(WrappingAdd(amount.Get(), 1));
}

} // namespace Quarvel::Meta
