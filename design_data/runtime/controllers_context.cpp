/*
 * Builds altered copies of the context that rules are evaluated in, prints a context as text, and
 * does the arithmetic and logic for lists of operands. Each Create takes the old context by value,
 * replaces one part and returns it, so the caller's own context stays as it was unless it is moved
 * in. Calculate folds its operands through Combine, while Check counts how many conditions held.
 */
#include "design_data/runtime/controllers_context.h"

#include <fmt/format.h>

namespace Quarvel {

// Parts that are unset are left out, so a fresh context gives an empty string. An entity counts as
// unset when its id is 0, whatever its kind.
std::string ControllersContext::ToString() const {
    std::string text;
    if (Entity.Id != 0)
        text += fmt::format("EntityId = {0}, type = {1}, ", Entity.Id, Engine::EnumText(Entity.Kind));
    if (std::string log = CurrentLog.ToString(); !log.empty())
        text += fmt::format("CurrentLog = [{0}], ", log);
    if (!Params.empty()) text += fmt::format("Params = [{0}]", fmt::join(Params, ", "));
    return text;
}

ControllersContext ControllersContext::Create(std::vector<int> newParams, ControllersContext old) {
    old.Params = std::move(newParams);
    return old;
}

// Passes 0 because the additional id tells apart states of the former entity and would mean
// nothing for the new one.
ControllersContext ControllersContext::Create(IndexEntity newEntity, ControllersContext old) {
    return Create(newEntity, 0, std::move(old));
}

ControllersContext ControllersContext::Create(IndexEntity newEntity, int additionalStateId,
                                              ControllersContext old) {
    old.Entity = newEntity;
    old.AdditionalStateId = additionalStateId;
    return old;
}

ControllersContext ControllersContext::Create(const MatchResultLog& log, ControllersContext old) {
    old.CurrentLog = log;
    return old;
}

double MathOperatorUtility::Combine(MathOperatorType type, double a, double b) {
    switch (type) {
    case MathOperatorType::Mult:
        return a * b;
    case MathOperatorType::Sum:
        return a + b;
    case MathOperatorType::Pow:
        return std::pow(a, b);
    case MathOperatorType::Min:
        // std::min returns its first argument when the comparison is false, as it is with NaN. A
        // NaN in b would thus be lost, while one in a comes through by itself; the same goes for
        // Max.
        return std::isnan(b) ? b : std::min(a, b);
    case MathOperatorType::Max:
        return std::isnan(b) ? b : std::max(a, b);
    case MathOperatorType::Div:
        return a / b;
    case MathOperatorType::Diff:
        return a - b;
    case MathOperatorType::Log:
        return std::log(a) / std::log(b);
    case MathOperatorType::Mod:
        return std::fmod(a, b);
    default:
        return a;
    }
}

// The first value is the start and not an operand of a neutral element: Diff over 10, 3, 2 gives
// 5, and Pow over 2, 3, 2 gives 64. A single value comes back unchanged with any operator.
double MathOperatorUtility::Calculate(MathOperatorType type, std::span<const double> values) {
    if (values.empty()) return 0;
    double result = values[0];
    for (double value : values.subspan(1))
        result = Combine(type, result, value);
    return result;
}

bool MathOperatorUtility::Check(LogicOperatorType type, const std::vector<bool>& values) {
    if (values.empty()) return false;
    auto held = std::count(values.begin(), values.end(), true);
    if (type == LogicOperatorType::Conjunction) return held == std::ssize(values);
    // Any operator other than the two named ones yields the first value alone.
    return type == LogicOperatorType::Disjunction ? held > 0 : values[0];
}

} // namespace Quarvel
