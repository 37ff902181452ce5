// The formulas of arithmetic, constants, the context and the time.
#include <random>

#include <fmt/format.h>

#include "meta/rules/container.h"
#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

namespace {

using Context = const ControllersContext&;

// The returned 0 becomes the value of the formula, so a provider can report a bad id or index and
// end in one statement, and the calculation around it goes on.
double Complain(Container& rules, const std::string& message, std::string_view provider) {
    rules.Log.Error(message, provider);
    return 0;
}

double Math(Container& rules, const FormulaNode& node, Context context) {
    // Both operands are calculated before the operator is looked at, so whatever they log or send
    // happens even if the result is then 0.
    double first = rules.Formula.Calculate(node.Value1, context);
    double second = rules.Formula.Calculate(node.Value2, context);
    // This range test relies on the order of the enum: the operators must stay together between
    // Mult and Mod. A value outside them gives 0 instead of an error.
    bool isOperator =
        node.OperatorType >= MathOperatorType::Mult && node.OperatorType <= MathOperatorType::Mod;
    return isOperator ? MathOperatorUtility::Combine(node.OperatorType, first, second) : 0;
}

/// To a multiple of the factor.
double Round(Container& rules, const FormulaNode& node, Context context) {
    // With value 17 and factor 5 the quotient is 3.4, so whole is 3 and rest about 0.4: Min gives
    // 15, Max 20 and Math 15. With 18 the rest is about 0.6 and Math gives 20.
    double value = rules.Formula.Calculate(node.Formula, context);
    double factor = rules.Formula.CalculateInt(node.RoundFactor, context);
    double whole = Truncate(value / factor);
    double rest = value / factor - whole;
    switch (node.RoundType) {
    case RoundType::Min:
        return factor * whole;
    case RoundType::Max:
        // The small margin keeps a floating point remainder from lifting a value to the next
        // multiple: 20.0005 with factor 10 leaves a rest of about 0.00005 and stays 20.
        return factor * (rest >= 0.0001 ? whole + 1 : whole);
    case RoundType::Math:
        return factor * (std::abs(rest) >= 0.5 ? whole + 1 : whole);
    }
    ThrowOutOfRange("RoundType");
}

double Constant(Container& rules, const FormulaNode& node, Context) {
    // For an entity the constant is a link, and the formula's value is the id it points to,
    // without its kind.
    return node.IsEntity ? rules.Entities.GetConstantEntity(node.ConstantEntity).EntityId
                         : rules.Static.CountersStatic.ConstantCollection.at(node.ConstantValue).Value;
}

double ElementAt(Container& rules, const FormulaNode& node, Context context) {
    int index = rules.Formula.CalculateInt(node.IndexValue, context);
    const std::vector<int>& list = rules.Entities.GetConstantEntityCollection(node.ConstantList).Entities;
    // The index counts from 0, and the signed size keeps a negative index from being compared as a
    // huge unsigned number. In the list 4, 7, 9 index 2 gives 9, while 3 is logged and gives 0.
    if (index >= 0 && index < std::ssize(list)) return list[index];
    return Complain(rules,
                    fmt::format("no correct index = {0} count list= {1}. return 0", index, list.size()),
                    "FormulaConstantListContainsProvider");
}

double MapEntry(Container& rules, const FormulaNode& node, Context context) {
    int key = rules.Formula.CalculateInt(node.Key, context);
    const auto& map = rules.Entities.GetConstantEntityMap(node.ConstantMap).Entities;
    // The map holds formulas, not numbers. Just the one under the key is calculated, in the
    // context of this node.
    if (const Design::FormulaRoot* root = map.Find(key)) return rules.Formula.Calculate(root->Value, context);
    return Complain(rules, fmt::format("no correct key = {0} in map {1}. return 0", key, map.size()),
                    "FormulaConstantMapProvider");
}

/// After 0 comes the first, and after the last comes 0.
double NextElement(Container& rules, const FormulaNode& node, Context context) {
    constexpr auto provider = "FormulaGetCollectionProvider";
    int listId = rules.Formula.CalculateInt(node.CalculateCollectionId, context);
    const std::vector<int>& list = rules.Entities.GetConstantEntityCollection(listId).Entities;
    // This check has to precede the access to the first element below.
    if (list.empty()) return Complain(rules, fmt::format("EmptyCollection id = {0}", listId), provider);
    int current = rules.Formula.CalculateInt(node.CalculateCurrentElement, context);
    // 0 is the mark for "nothing chosen yet" and is handled before the search, so it needn't be in
    // the list.
    if (current == 0) return list[0];
    // In the list 4, 7, 9 the steps are 0 to 4, 4 to 7, 7 to 9 and 9 to 0. The search stops at the
    // first match, so elements should be unique: in 4, 7, 4, 9 the walk goes between 4 and 7 and
    // never gets to 9.
    auto found = std::ranges::find(list, current);
    if (found == list.end())
        return Complain(rules, fmt::format("No contains value = {0} in collection id = {1}", current, listId),
                        provider);
    return ++found == list.end() ? 0 : *found;
}

double CosmeticsHero(Container& rules, const FormulaNode& node, Context context) {
    // One type is supported, and another one throws rather than passing as 0.
    if (node.FormulaCosmeticsType != FormulaCosmeticsType::GetContext)
        ThrowOutOfRange("FormulaCosmeticsType");
    return rules.GetCosmeticsContext(context.EntityId()).EntityId();
}

double OfPurpose(Container& rules, const FormulaNode& node, Context context) {
    // The entity of the context must be a purpose here. The lookup comes before the switch, so an
    // unknown id fails whatever the node asks for.
    const Design::DeltaPurpose& purpose =
        rules.Static.DeltaPurposesStatic.PurposesCollection.at(context.EntityId());
    switch (node.DeltaPurposeFormulaType) {
    case DeltaPurposeFormulaType::GetRoad:
        return purpose.Road;
    case DeltaPurposeFormulaType::GetRoadLevel:
        return purpose.RoadLevel;
    case DeltaPurposeFormulaType::GetThreshold:
        return purpose.ScoreThreshold;
    }
    ThrowOutOfRange("DeltaPurposeFormulaType");
}

double Time(Container& rules, const FormulaNode& node, Context) {
    switch (node.TimeType) {
    case TimeType::Current:
        return rules.Time.CurrentTime();
    case TimeType::StartDay:
        return rules.Time.StartDayTime();
    case TimeType::StartWeek:
        return rules.Time.StartWeekTime();
    case TimeType::StartGame:
        return rules.State.PlayerState->StartTime.Get();
    case TimeType::OneDay:
        return TimeController::OneDayOffset;
    case TimeType::OneWeek:
        return TimeController::OneWeekOffset;
    }
    ThrowOutOfRange("TimeType");
}

double SharedFormula(Container& rules, const FormulaNode& node, Context context) {
    // The text is built inside a function handed to the log, so this code does no formatting
    // itself.
    rules.Log.Trace([&] {
        return fmt::format("Calculate formula internal id = {0} context = {1}", node.FormulaId,
                           context.ToString());
    });
    const FormulaNode& formula = rules.Static.ControllerElementsStatic.FormulaCollection.at(node.FormulaId);
    // A parameter is either passed on from the caller, with Index as its position from 0, or Index
    // is itself the value. If the caller has 10 and 20, a Parameter with Index 1 and a plain entry
    // with Index 7 give 20 and 7.
    std::vector<int> params;
    if (node.InternalParams)
        for (const Design::InternalParam& param : *node.InternalParams)
            params.push_back(param.ParamType == Design::InternalParam::Type::Parameter
                                 ? context.Params.at(param.Index)
                                 : param.Index);
    // This one goes last, after the listed parameters, and is calculated in the caller's context,
    // so it still sees the caller's parameters and not the new ones.
    if (node.FormulaParam) params.push_back(rules.Formula.CalculateInt(node.FormulaParam, context));
    return rules.Formula.Calculate(formula, ControllersContext::Create(std::move(params), context));
}

} // namespace

void RegisterFormulas(Container& rules) {
    using enum FormulaTemplate;
    using Node = const FormulaNode&;
    FormulaController& formulas = rules.Formula;

    // The providers here share one signature, so they fit in one list; the first element spells
    // out std::pair to fix its type. Each is bound to a reference to the container, which must
    // therefore outlive the registered formulas.
    for (auto [id, provider] : {std::pair{FormulaMath, &Math},
                                {FormulaRound, &Round},
                                {FormulaConstant, &Constant},
                                {FormulaConstantListIndexOf, &ElementAt},
                                {FormulaConstantMap, &MapEntry},
                                {FormulaCalculateNextElement, &NextElement},
                                {FormulaCosmetics, &CosmeticsHero},
                                {DeltaPurposeFormula, &OfPurpose},
                                {FormulaTime, &Time},
                                {FormulaInternal, &SharedFormula}})
        formulas.RegisterProvider(id, std::bind_front(provider, std::ref(rules)));

    formulas.RegisterProvider(FormulaValue, [](Node node, Context) { return node.Value; });
    formulas.RegisterProvider(FormulaClientState,
                              [](Node node, Context) { return static_cast<int>(node.State); });
    formulas.RegisterProvider(FormulaGetEntityId, [](Node, Context context) { return context.EntityId(); });
    formulas.RegisterProvider(FormulaGetAdditionalContextId,
                              [](Node, Context context) { return context.AdditionalStateId; });
    // Positions count from 1 here, unlike those in InternalParams. With the parameters 20, 7, 3
    // the position 1 gives 20, while 0 and 4 give 0 without a message.
    formulas.RegisterProvider(FormulaGetParameter, [](Node node, Context context) {
        bool isGiven = node.IndexParam >= 1 && node.IndexParam <= std::ssize(context.Params);
        return isGiven ? context.Params[node.IndexParam - 1] : 0;
    });
    // Just the chosen branch is calculated, so errors or events of the other don't occur.
    // Capturing `formulas` by reference refers to the controller itself and remains valid after
    // this function returns.
    formulas.RegisterProvider(FormulaIf, [&](Node node, Context context) {
        return formulas.Calculate(rules.Condition.Check(node.If, context) ? node.Then : node.Else, context);
    });
    // The backend draws another number, so this one must never decide a change of the state.
    formulas.RegisterProvider(FormulaRand, [](Node, Context) { return std::random_device()() * 0x1p-32; });
}

} // namespace Quarvel::Meta
