// The conditions that know nothing of the player. Both operands are always evaluated, the first one first:
// they may run impacts and draw.
#include <fmt/format.h>

#include "meta/rules/container.h"

namespace Quarvel::Meta {

namespace {

// Compares exactly, without a tolerance: 0.1 + 0.2 is not Equal to 0.3. With NaN on either side
// only NoEqual holds, and an unknown operator gives false.
bool Compare(EqualOperatorType type, double a, double b) {
    switch (type) {
    case EqualOperatorType::More:
        return a > b;
    case EqualOperatorType::Less:
        return a < b;
    case EqualOperatorType::Equal:
        return a == b;
    case EqualOperatorType::MoreEqual:
        return a >= b;
    case EqualOperatorType::LessEqual:
        return a <= b;
    case EqualOperatorType::NoEqual:
        return a != b;
    default:
        return false;
    }
}

} // namespace

// The lambdas outlive this call and refer to the container itself, so it must stay at its address
// as long as they can run.
void RegisterConditions(Container& rules) {
    using enum ConditionTemplate;
    using Node = const ConditionNode&;
    using Context = const ControllersContext&;
    ConditionController& conditions = rules.Condition;

    conditions.RegisterProvider(ConditionTrue, [](Node, Context) { return true; });
    conditions.RegisterProvider(ConditionNegation, [&](Node node, Context context) {
        return !conditions.Check(node.Value, context);
    });
    conditions.RegisterProvider(ConditionConjunction, [&](Node node, Context context) {
        bool first = conditions.Check(node.Value1, context);
        // The stored result stands to the right of &&, so the second check runs even if the first
        // has failed. Swapped, its impacts and draws would be skipped.
        return conditions.Check(node.Value2, context) && first;
    });
    conditions.RegisterProvider(ConditionDisjunction, [&](Node node, Context context) {
        bool first = conditions.Check(node.Value1, context);
        return conditions.Check(node.Value2, context) || first;
    });
    conditions.RegisterProvider(ConditionEqual, [&](Node node, Context context) {
        // Kept in a local because C++ leaves the order in which a call's arguments are evaluated
        // open, and draws must come in a fixed order.
        double first = rules.Formula.Calculate(node.FormulaValue1, context);
        return Compare(node.EqualType, first, rules.Formula.Calculate(node.FormulaValue2, context));
    });
    conditions.RegisterProvider(ConditionParameter, [](Node node, Context context) {
        // IndexParam counts from 1: with the parameters 7 and 9, index 2 is compared with 9. The
        // range is tested first, so index 0 or 3 gives false and reads nothing.
        return node.IndexParam >= 1 && node.IndexParam <= std::ssize(context.Params) &&
               context.Params[node.IndexParam - 1] == node.ValueParam;
    });
    conditions.RegisterProvider(ConditionImpact, [&](Node node, Context context) {
        rules.Impact.Execute(node.Impact, context);
        // The answer does not depend on the impact, so in a conjunction the other operand decides.
        return true;
    });
    conditions.RegisterProvider(ConditionConstantListContains, [&](Node node, Context context) {
        int id = rules.Formula.CalculateInt(node.GetEntityId, context);
        return std::ranges::count(rules.Entities.GetConstantEntityCollection(node.ConstantList).Entities,
                                  id) > 0;
    });
    conditions.RegisterProvider(DeltaPurposeCondition, [&](Node node, Context context) {
        // The id of the context's entity is used as the id of the purpose.
        const auto& purpose = rules.Static.DeltaPurposesStatic.PurposesCollection.at(context.EntityId());
        if (node.DeltaPurposeConditionType != DeltaPurposeConditionType::IsPremiumReward)
            ThrowOutOfRange("DeltaPurposeConditionType");
        return purpose.IsPremium;
    });
    conditions.RegisterProvider(ConditionInternal, [&](Node node, Context context) {
        rules.Log.Trace([&] {
            return fmt::format("Check condition internal id = {0} context = {1}", node.ConditionId,
                               context.ToString());
        });
        // IntParam is handed to the shared condition through a new context built on the current
        // one; a node without it hands over an empty list.
        return conditions.Check(
            rules.Static.ControllerElementsStatic.ConditionCollection.at(node.ConditionId),
            ControllersContext::Create(node.IntParam.value_or(std::vector<int>()), context));
    });
}

} // namespace Quarvel::Meta
