// A shared rule as it is authored: with a name, declared parameters, and nodes.
#pragma once

#include "design_data/records/rule_nodes.h"

namespace Quarvel::Design {

enum class ParamType { Link, Value, Window };
ENUM_NAMES(ParamType, Link, Value, Window);

struct GraphParam {
    int Id = 0;
    std::string Description; // its name
    ParamType Type = ParamType::Value;
    Quarvel::EntityType EntityType{}; // of a link
    FIELDS(GraphParam, Id, Description, Type, EntityType);
};

/// In the order of ControllerType.
using Rule = std::variant<ImpactNode, FormulaNode, ConditionNode>;

const Engine::Type& NodeTypeOf(ControllerType language);
/// A fresh node of kind 0.
Rule RuleOf(ControllerType language);
/// The node inside, of the type of its language.
void* NodeOf(Rule& rule);

/// An operand stands in the rule itself, or is the node that the port with its key leads to.
struct GraphNode {
    Design::Rule Rule;
    Engine::OrderedMap<std::string, std::vector<int>> Ports; // indices of nodes; only the first counts
};

struct Graph {
    /// The root, with all that its ports lead to inside it. The root is the first node of the graph's
    /// language to which no port leads. Throws when there is none, and for a port that is unknown, leads
    /// nowhere, to another language, or in a circle.
    Rule Flatten() const;

    ControllerType Type{};
    int Id = 0;
    std::string Name;
    std::string Place; // its file and line
    std::vector<GraphParam> Params;
    std::vector<GraphNode> Nodes;
};

} // namespace Quarvel::Design
