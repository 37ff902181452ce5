/*
 * Turns a graph, a flat list of nodes joined by ports, into one nested rule. Flatten finds the
 * root and copies it, and each port that leads somewhere is filled with a copy of its target, made
 * the same way. A port that doesn't fit, a circle or too large a result ends in a SourceError with
 * the graph's place and name.
 */
#include "design_data/authoring/graph.h"

#include <set>

#include "design_data/authoring/source_error.h"
#include "design_data/records/kinds.h"

namespace Quarvel::Design {

const Engine::Type& NodeTypeOf(ControllerType language) {
    if (language == ControllerType::Impact) return Engine::TypeOf<ImpactNode>;
    return language == ControllerType::Formula ? Engine::TypeOf<FormulaNode> : Engine::TypeOf<ConditionNode>;
}

Rule RuleOf(ControllerType language) {
    if (language == ControllerType::Impact) return ImpactNode();
    return language == ControllerType::Formula ? Rule(FormulaNode()) : Rule(ConditionNode());
}

void* NodeOf(Rule& rule) {
    return std::visit([](auto& node) -> void* { return &node; }, rule);
}

namespace {

class Flattener {
public:
    explicit Flattener(const Graph& graph) : _graph(graph) {}

    Rule FromRoot() {
        std::set<int> connected;
        for (const GraphNode& node : _graph.Nodes)
            for (const auto& [key, targets] : node.Ports)
                connected.insert(targets.begin(), targets.end());
        // The first node of the graph's own language that no port leads to is the root. Other
        // loose nodes are ignored.
        for (int i = 0; i < std::ssize(_graph.Nodes); i++)
            if (LanguageOf(i) == _graph.Type && !connected.contains(i)) return From(i);
        Fail("it has no root");
    }

private:
    /// A node that several ports lead to is copied for each, so a few nodes can make a vast rule.
    static constexpr int MaxNodes = 10000;
    // The way is measured before the node joins it, so 101 nodes in a row still pass.
    static constexpr std::size_t MaxDepth = 100;

    Rule From(int index) {
        // _way holds only the nodes from the root to here. Two ports may share a target, which is
        // then copied twice, but a target that is already on the way would never end.
        if (std::ranges::count(_way, index))
            Fail(fmt::format("the ports of node {0} lead back to it", index));
        if (++_count > MaxNodes || _way.size() > MaxDepth) Fail("it is too large");
        _way.push_back(index);
        Rule rule = _graph.Nodes[index].Rule;
        // Only the first target of a port is used.
        for (const auto& [key, targets] : _graph.Nodes[index].Ports)
            if (!targets.empty()) Connect(index, NodeOf(rule), key, targets[0]);
        _way.pop_back();
        return rule;
    }

    void Connect(int index, void* node, const std::string& key, int target) {
        const Engine::Type& type = NodeTypeOf(LanguageOf(index));
        const KindTable& kinds = *KindsOf(type);
        const Engine::Field* port = type.Record().Find(key);
        if (!port || !IsOperand(*port) || !kinds.Uses(kinds.RowOf(node), *port))
            Fail(fmt::format("node {0} has no port \"{1}\"", index, key));
        if (target < 0 || target >= std::ssize(_graph.Nodes))
            Fail(fmt::format("the port \"{0}\" of node {1} leads to no node", key, index));
        // This makes the cast below valid: the port's Box must hold the target's node type.
        if (port->Type->Element != &NodeTypeOf(LanguageOf(target)))
            Fail(fmt::format("the port \"{0}\" of node {1} can't take the {2} of node {3}", key, index,
                             Engine::SnakeCase(Engine::EnumText(LanguageOf(target))), target));
        std::visit([&]<class Node>(
                       Node&& operand) { *static_cast<Box<Node>*>(port->In(node)) = std::move(operand); },
                   From(target));
    }

    ControllerType LanguageOf(int index) const {
        // The order of the types in Rule must match the values of ControllerType.
        return static_cast<ControllerType>(_graph.Nodes[index].Rule.index());
    }

    [[noreturn]] void Fail(std::string_view message) const {
        throw SourceError(fmt::format("{0}: {1}: {2}", _graph.Place, _graph.Name, message));
    }

    const Graph& _graph;
    std::vector<int> _way;
    int _count = 0;
};

} // namespace

Rule Graph::Flatten() const {
    return Flattener(*this).FromRoot();
}

} // namespace Quarvel::Design
