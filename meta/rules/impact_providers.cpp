// The impacts that steer others: branch, loops, sequence and call.
#include <fmt/format.h>

#include "meta/rules/container.h"

namespace Quarvel::Meta {

void RegisterImpacts(Container& rules) {
    using enum ImpactTemplate;
    using Node = const ImpactNode&;
    using Context = const ControllersContext&;
    ImpactController& impacts = rules.Impact;

    impacts.RegisterProvider(ImpactIf, [&](Node node, Context context) {
        impacts.Execute(rules.Condition.Check(node.If, context) ? node.Then : node.Else, context);
    });
    impacts.RegisterProvider(ImpactWhile, [&](Node node, Context context) {
        // The condition is checked before each pass, so the body may not run at all, and it has to
        // change something the condition reads for the loop to end that way. The budget is told
        // after each pass.
        for (; rules.Condition.Check(node.While, context); rules.Budget.Pass())
            impacts.Execute(node.Do, context);
    });
    impacts.RegisterProvider(ImpactFor, [&](Node node, Context context) {
        // The count is calculated once, so the iterations can't change it. It stays a fraction in
        // the comparison: 2.5 gives three passes, 0 or less none.
        double count = rules.Formula.Calculate(node.Count, context);
        for (int i = 0; i < count; i++, rules.Budget.Pass())
            impacts.Execute(node.Iteration, context);
    });
    impacts.RegisterProvider(ImpactContainer, [&](Node node, Context context) {
        // The slots run in this order, so a later impact sees what an earlier one changed.
        for (const auto* slot : {&node.Impact1, &node.Impact2, &node.Impact3, &node.Impact4, &node.Impact5})
            impacts.Execute(*slot, context);
    });
    impacts.RegisterProvider(ImpactInternal, [&](Node node, Context context) {
        rules.Log.Trace([&] {
            return fmt::format("Execute impact internal id = {0} context = {1}", node.ImpactId,
                               context.ToString());
        });
        // An id of 0 is logged and skipped, while another unknown id fails in the lookup below.
        if (node.ImpactId == 0)
            return rules.Log.Error("Empty impact internal context = " + context.ToString(),
                                   "TechnicalAccessor");
        // Without IntParam the called impact gets an empty list of parameters.
        impacts.Execute(rules.Static.ControllerElementsStatic.ImpactCollection.at(node.ImpactId),
                        ControllersContext::Create(node.IntParam.value_or(std::vector<int>()), context));
    });
}

} // namespace Quarvel::Meta
