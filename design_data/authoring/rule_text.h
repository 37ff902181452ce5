// A single rule from its text, for tests and tools: RuleFromText<FormulaNode>("Rating / 2", names).
#pragma once

#include "design_data/authoring/names.h"
#include "design_data/records/rule_nodes.h"

namespace Quarvel::Design {

/// Throws a SourceError.
void ReadRuleText(std::string_view text, const NameTable& names, const Engine::Type& type, void* node);

template<class Node>
Node RuleFromText(std::string_view text, const NameTable& names = {}) {
    Node node;
    ReadRuleText(text, names, Engine::TypeOf<Node>, &node);
    return node;
}

} // namespace Quarvel::Design
