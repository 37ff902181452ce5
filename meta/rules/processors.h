// The interpreter of the three rule languages. It knows no kind of node: each has a provider, a function that
// is registered under the node's template id and is handed the node and the context.
#pragma once

#include <functional>
#include <unordered_map>

#include "design_data/records/rules.h"
#include "design_data/runtime/controllers_context.h"
#include "meta/engine/logger.h"

namespace Quarvel::Meta {

using Design::Box;
using Design::ConditionNode;
using Design::FormulaNode;
using Design::ImpactNode;

/// Keeps rules that never end from hanging or crashing the game: the command fails, on both sides alike.
class Budget {
public:
    static constexpr int MaxDepth = 200;
    static constexpr int MaxPasses = 10'000; // of all loops of one command together

    /// One step deeper, for as long as it lives.
    class Nested {
    public:
        explicit Nested(Budget& budget);
        Nested(const Nested&) = delete;
        ~Nested() { _budget._depth--; }

    private:
        Budget& _budget;
    };

    void Pass();
    void Reset() { _passes = 0; }

private:
    int _depth = 0;
    int _passes = 0;
};

template<class Node, class Result>
class Processor {
public:
    using Template = decltype(Node::TemplateId);
    using Provider = std::function<Result(const Node&, const ControllersContext&)>;

    Processor(Logger& log, Budget& budget) : _log(log), _budget(budget) {}

    /// A second one for a condition throws; the others replace the first.
    void RegisterProvider(Template id, Provider provider);
    void UnregisterProvider(Template id) { _providers.erase(id); }

protected:
    /// Without a provider there is an error line: the condition holds, the formula is 1, the impact does
    /// nothing.
    Result Evaluate(const Node& node, const ControllersContext& context);

    Logger& _log;

private:
    Budget& _budget;
    std::unordered_map<Template, Provider> _providers;
};

/// An absent condition holds.
class ConditionController : public Processor<ConditionNode, bool> {
public:
    using Processor::Processor;

    bool Check(const ConditionNode& node, const ControllersContext& context) {
        return Evaluate(node, context);
    }
    bool Check(const Box<ConditionNode>& node, const ControllersContext& context) {
        return !node || Check(*node, context);
    }
    bool Check(const Box<Design::ConditionRoot>& root, const ControllersContext& context = {}) {
        return !root || Check(root->Value, context);
    }
};

/// An absent formula is 0.
class FormulaController : public Processor<FormulaNode, double> {
public:
    using Processor::Processor;

    double Calculate(const FormulaNode& node, const ControllersContext& context) {
        return Evaluate(node, context);
    }
    double Calculate(const Box<FormulaNode>& node, const ControllersContext& context) {
        return node ? Calculate(*node, context) : 0;
    }
    double Calculate(const Box<Design::FormulaRoot>& root, const ControllersContext& context = {}) {
        return root ? Calculate(root->Value, context) : 0;
    }
    /// See RoundFormula.
    int CalculateInt(const Box<FormulaNode>& node, const ControllersContext& context);
    int CalculateInt(const Box<Design::FormulaRoot>& root, const ControllersContext& context = {});
};

/// An impact runs only if its NeededExecute holds.
class ImpactController : public Processor<ImpactNode, void> {
public:
    ImpactController(Logger& log, Budget& budget, ConditionController& condition)
        : Processor(log, budget), _condition(condition) {}

    void Execute(const ImpactNode& node, const ControllersContext& context);
    void Execute(const Box<ImpactNode>& node, const ControllersContext& context);
    void Execute(const Design::ImpactRoot& root, const ControllersContext& context = {});
    void Execute(const Box<Design::ImpactRoot>& root, const ControllersContext& context = {});

private:
    ConditionController& _condition;
};

/// For a value that its enum doesn't have.
[[noreturn]] void ThrowOutOfRange(std::string_view name);

} // namespace Quarvel::Meta
