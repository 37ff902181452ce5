// The nodes that evaluate their inner rule for other entities: a named one, all of a kind, or one by chance.
#include "meta/rules/container.h"

namespace Quarvel::Meta {

namespace {

/// What the three families have in common.
template<class Node>
class ContextChange {
public:
    // Holds the node and the outer context by reference, so it must live no longer than the call
    // that evaluates the node.
    ContextChange(Container& rules, const Node& node, const ControllersContext& outer)
        : _rules(rules), _node(node), _outer(outer) {}

    ControllersContext Of(IndexEntity entity, int additionalStateId = 0) const {
        return ControllersContext::Create(entity, additionalStateId, _outer);
    }

    // The formula for the id runs in the outer context. Callers decide what an empty entity means:
    // conditions test for it, formulas and impacts do not.
    IndexEntity Calculated() const {
        return _rules.Entities.Get(_rules.Formula.CalculateInt(_node.GetContext, _outer), _node.EntityType);
    }

    /// Each is visited before the next one is filtered.
    void ForAll(Engine::FunctionRef<void(const ControllersContext&)> visit) const {
        // The candidates are listed once, at the start, but filtered one at a time. An impact run
        // for the first can make the second pass or fail, yet it adds nobody to the list.
        for (StateKey key : Candidates())
            if (ControllersContext context = Of(key); Passes(context)) visit(context);
    }

    /// One draw for each candidate that is tried. The seed is stored before the inner rule runs.
    std::optional<StateKey> Draw() {
        std::vector<StateKey> candidates = Candidates();
        LogicRandom random = _rules.Random.GetDefaultLogicRandom();
        while (!candidates.empty()) {
            // With candidates 4, 7 and 9 and a draw of 5, index 5 % 3 = 2 picks 9. If 9 fails it
            // is removed and the next draw is taken modulo 2, so there are three tries at most.
            _lastTried = candidates[random.Next() % candidates.size()];
            if (Passes(Of(_lastTried))) return _lastTried;
            candidates.erase(std::ranges::find(candidates, _lastTried));
        }
        return std::nullopt;
    }

    /// Conditions and formulas are evaluated even if nobody passes.
    ControllersContext DrawOrNobody() {
        if (auto chosen = Draw()) return Of(*chosen);
        // Over the state, the context gets id 0 with the additional id of the last candidate that
        // failed; otherwise it gets the empty entity.
        return IsOverState() ? Of(StateKey{0, _lastTried.AdditionalStateId}) : Of(IndexEntity{});
    }

    ControllersContext Of(StateKey key) const {
        return Of(_rules.Entities.Get(key.Id, _node.EntityType), key.AdditionalStateId);
    }

    bool IsOverState() const { return _node.EntityValueType == EntityValueType::State; }

private:
    // Returns a list of its own, so impacts that run during a visit can change the state without
    // disturbing the loop.
    std::vector<StateKey> Candidates() const {
        if (IsOverState()) return _rules.Entities.GetStateValues(_node.EntityType);
        std::vector<StateKey> keys;
        for (IndexEntity entity : _rules.Entities.Get(_node.EntityType))
            keys.push_back({entity.Id});
        return keys;
    }

    // For an impact node the pre-impact comes first, so the condition can test what it has set. It
    // also runs for candidates that are then rejected.
    bool Passes(const ControllersContext& context) const {
        if constexpr (std::is_same_v<Node, ImpactNode>) _rules.Impact.Execute(_node.WherePreImpact, context);
        return _rules.Condition.Check(_node.WhereCondition, context);
    }

    Container& _rules;
    const Node& _node;
    const ControllersContext& _outer;
    StateKey _lastTried;
};

// A named or calculated entity that is not found makes the condition false without evaluating it.
// By chance or by constant, the inner condition is evaluated even for the empty entity.
bool CheckElsewhere(Container& rules, const ConditionNode& node, const ControllersContext& outer) {
    ContextChange change(rules, node, outer);
    auto check = [&](const ControllersContext& context) {
        return rules.Condition.Check(node.Condition, context);
    };
    auto checkIfAny = [&](IndexEntity entity) { return entity && check(change.Of(entity)); };
    switch (node.ContextType) {
    case ChangeContextType::Concrete:
        return checkIfAny(rules.Entities.Get(*node.Link));
    case ChangeContextType::All: {
        std::vector<bool> answers;
        // No answer ends the loop early, so impacts inside the condition run for each candidate
        // that passes the filter.
        change.ForAll([&](const ControllersContext& context) { answers.push_back(check(context)); });
        return MathOperatorUtility::Check(node.LogicType, answers);
    }
    case ChangeContextType::Context:
        return check(outer);
    case ChangeContextType::Calculate:
        return checkIfAny(change.Calculated());
    case ChangeContextType::Random:
        return check(change.DrawOrNobody());
    case ChangeContextType::Constant:
        return check(change.Of(rules.Entities.Get(rules.Entities.GetConstantEntity(node.Constant))));
    }
    ThrowOutOfRange("ContextType");
}

double CalculateElsewhere(Container& rules, const FormulaNode& node, const ControllersContext& outer) {
    ContextChange change(rules, node, outer);
    auto calculate = [&](const ControllersContext& context) {
        return rules.Formula.Calculate(node.Formula, context);
    };
    switch (node.ContextType) {
    case ChangeContextType::Concrete:
        // Gives the id itself, such as 12 for entity 12, and does not evaluate the inner formula.
        // A constant below does the same.
        return node.Link->EntityId;
    case ChangeContextType::All: {
        std::vector<double> values;
        change.ForAll([&](const ControllersContext& context) { values.push_back(calculate(context)); });
        return MathOperatorUtility::Calculate(node.OperatorType, values);
    }
    case ChangeContextType::Context:
        return calculate(outer);
    case ChangeContextType::Calculate:
        return calculate(change.Of(change.Calculated()));
    case ChangeContextType::Random:
        return calculate(change.DrawOrNobody());
    case ChangeContextType::Constant:
        if (IndexEntity entity = rules.Entities.Get(rules.Entities.GetConstantEntity(node.Constant)))
            return entity.Id;
        throw std::runtime_error("The constant " + std::to_string(node.Constant) + " names no entity");
    }
    // Reached only with a context type that has no case above; conditions and impacts throw there.
    return 0;
}

void ExecuteElsewhere(Container& rules, const ImpactNode& node, const ControllersContext& outer) {
    ContextChange change(rules, node, outer);
    auto execute = [&](const ControllersContext& context) { rules.Impact.Execute(node.Impact, context); };
    switch (node.ContextType) {
    case ChangeContextType::Concrete:
        for (int id : node.Links->Entities)
            execute(change.Of(rules.Entities.Get(id, node.Links->EntityType)));
        return;
    case ChangeContextType::All:
        return change.ForAll(execute);
    case ChangeContextType::Context:
        return execute(outer);
    case ChangeContextType::Calculate:
        return execute(change.Of(change.Calculated()));
    case ChangeContextType::Random:
        // If nobody passes, nothing runs, unlike in conditions and formulas. Over the state a
        // chosen id of 0 is skipped as well, though its draw is spent.
        if (auto chosen = change.Draw(); chosen && (chosen->Id != 0 || !change.IsOverState()))
            execute(change.Of(*chosen));
        return;
    case ChangeContextType::Constant: {
        const Design::LinkEntityCollection& list = rules.Entities.GetConstantEntityCollection(node.Constant);
        std::map<int, int> additionalIds;
        // Collected before the first impact runs, so what the impacts change does not alter the
        // ids used. Zero is left out and the last one wins: entries 5/0, 5/2 and 5/3, in that
        // order, give entity 5 the additional id 3. An id without one gets 0 from operator[]
        // below.
        for (StateKey key : rules.Entities.GetStateValues(list.EntityType))
            if (key.AdditionalStateId != 0) additionalIds[key.Id] = key.AdditionalStateId;
        for (int id : list.Entities)
            execute(change.Of(rules.Entities.Get(id, list.EntityType), additionalIds[id]));
        return;
    }
    }
    ThrowOutOfRange("ContextType");
}

} // namespace

void RegisterContextChanges(Container& rules) {
    // Without std::ref, bind_front would try to copy the container, whose copy constructor is
    // deleted.
    rules.Condition.RegisterProvider(ConditionTemplate::ConditionChangeContext,
                                     std::bind_front(CheckElsewhere, std::ref(rules)));
    rules.Formula.RegisterProvider(FormulaTemplate::FormulaChangeContext,
                                   std::bind_front(CalculateElsewhere, std::ref(rules)));
    rules.Impact.RegisterProvider(ImpactTemplate::ImpactChangeContext,
                                  std::bind_front(ExecuteElsewhere, std::ref(rules)));
}

} // namespace Quarvel::Meta
