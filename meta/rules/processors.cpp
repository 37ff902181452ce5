/*
 * Hands each condition, formula or impact node to the provider registered for its template id.
 * Providers may evaluate further nodes, so a command can become a recursion, which the Budget
 * limits in depth and in loop passes. A formula's double can be rounded to an int, and an impact
 * first asks the condition controller whether it may run.
 */
#include "meta/rules/processors.h"

#include <fmt/format.h>

#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

namespace {

template<class Node>
struct Family;
template<>
struct Family<ConditionNode> {
    static constexpr auto Name = "ConditionProcessor", Missing = "no register condition checker type = ",
                          Opening = "condition: {0}, context = {1}";
};
template<>
struct Family<FormulaNode> {
    static constexpr auto Name = "FormulaProcessor", Missing = "no register formula calculator type = ",
                          Opening = "formula: {0}, context = {1}";
};
template<>
struct Family<ImpactNode> {
    static constexpr auto Name = "ImpactProcessor", Missing = "no register impact executor type = ",
                          Opening = "impact: {0} context = {1}";
};

std::string ResultText(bool holds) {
    return holds ? "result = True" : "result = False";
}

std::string ResultText(double value) {
    return fmt::format("result = {0}", value);
}

} // namespace

Budget::Nested::Nested(Budget& budget) : _budget(budget) {
    // Checked before the count rises: 200 levels may be open, the 201st throws. A constructor that
    // throws gets no destructor call, so the count stays equal to the levels that are open.
    if (budget._depth == MaxDepth)
        throw std::runtime_error("The rules are nested too deeply, or call themselves");
    budget._depth++;
}

void Budget::Pass() {
    // The 10,000th pass still goes through, the next one throws. Leaving a loop gives nothing
    // back; only Reset does.
    if (++_passes > MaxPasses) throw std::runtime_error("A loop of the rules doesn't end");
}

template<class Node, class Result>
void Processor<Node, Result>::RegisterProvider(Template id, Provider provider) {
    if (std::is_same_v<Node, ConditionNode> && _providers.contains(id))
        throw std::logic_error(Engine::EnumText(id) + " has a provider already");
    _providers[id] = std::move(provider);
}

template<class Node, class Result>
Result Processor<Node, Result>::Evaluate(const Node& node, const ControllersContext& context) {
    auto provider = _providers.find(node.TemplateId);
    if (provider == _providers.end()) {
        _log.Error(Family<Node>::Missing + Engine::EnumText(node.TemplateId), Family<Node>::Name);
        // The cast gives true for a condition and 1.0 for a formula; for an impact it is a cast to
        // void, which drops the 1.
        return static_cast<Result>(1);
    }
    // Held until the provider returns or throws, so that nodes evaluated inside it count as deeper
    // ones.
    Budget::Nested nested(_budget);
    if (!_log.Wants(LogLogicType::Trace)) return provider->second(node, context);

    _log.Trace(
        [&] {
            return fmt::format(Family<Node>::Opening, Engine::EnumText(node.TemplateId), context.ToString());
        },
        TraceSymbol::Plus);
    if constexpr (std::is_void_v<Result>) {
        provider->second(node, context);
        _log.Trace([] { return "finish execute"; }, TraceSymbol::Minus);
    } else {
        Result result = provider->second(node, context);
        _log.Trace([&] { return ResultText(result); }, TraceSymbol::Minus);
        return result;
    }
}

// The member bodies stand in this file, so other files can link only to these three.
template class Processor<ConditionNode, bool>;
template class Processor<FormulaNode, double>;
template class Processor<ImpactNode, void>;

int FormulaController::CalculateInt(const Box<FormulaNode>& node, const ControllersContext& context) {
    // 2.5 gives 2, 2.6 gives 3 and -2.7 gives -2. An absent formula gives 0.
    return RoundFormula(Calculate(node, context));
}

int FormulaController::CalculateInt(const Box<Design::FormulaRoot>& root, const ControllersContext& context) {
    return RoundFormula(Calculate(root, context));
}

void ImpactController::Execute(const ImpactNode& node, const ControllersContext& context) {
    // When the condition fails, Evaluate isn't reached, so even a missing provider goes
    // unreported.
    if (_condition.Check(node.NeededExecute, context)) Evaluate(node, context);
}

void ImpactController::Execute(const Box<ImpactNode>& node, const ControllersContext& context) {
    if (node) Execute(*node, context);
}

void ImpactController::Execute(const Design::ImpactRoot& root, const ControllersContext& context) {
    _log.Trace([&] { return "!!!!!!!!!!!Start root impact context = " + context.ToString(); });
    Execute(root.Value, context);
    _log.Trace([&] { return "!!!!!!!!!!!Finish root impact context = " + context.ToString(); });
}

void ImpactController::Execute(const Box<Design::ImpactRoot>& root, const ControllersContext& context) {
    if (root) Execute(*root, context);
}

void ThrowOutOfRange(std::string_view name) {
    throw std::out_of_range(fmt::format("The value of {0} is out of range", name));
}

} // namespace Quarvel::Meta
