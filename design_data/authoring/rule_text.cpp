/*
 * Reads a rule's text into the given node, then throws the mistakes gathered in the vocabulary as
 * one error.
 */
#include "design_data/authoring/rule_text.h"

#include "design_data/authoring/text/rule_reader.h"

namespace Quarvel::Design {

void ReadRuleText(std::string_view text, const NameTable& names, const Engine::Type& type, void* node) {
    Vocabulary words{names, {"text", text}};
    RuleReader(words).ReadText(text, type, node);
    Refuse(words.Mistakes);
}

} // namespace Quarvel::Design
