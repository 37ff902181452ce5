// Gives phrases their meaning: makes the nodes of rules from them, and the small records that can be said in
// a few words, such as "100 Coins".
#pragma once

#include "design_data/authoring/graph.h"
#include "design_data/authoring/text/phrase.h"
#include "design_data/authoring/text/vocabulary.h"
#include "design_data/records/kinds.h"

namespace Quarvel::Design {

class RuleReader {
public:
    explicit RuleReader(Vocabulary& words, std::span<const GraphParam> params = {})
        : _words(words), _params(params) {}

    /// A rule node or another record, from a piece of the file.
    void ReadText(std::string_view text, const Engine::Type& type, void* record);
    void Read(const Phrase& phrase, const Engine::Type& type, void* value);

    /// Whether a kind of the record goes by this name.
    static bool IsKind(const Engine::Type& type, std::string_view name);

private:
    // ---- rule_reader.cpp: the words and signs of the three languages
    ConditionNode Condition(const Phrase& phrase);
    ConditionNode Membership(const Phrase& value, const Phrase& holder);
    FormulaNode Formula(const Phrase& phrase);
    FormulaNode Named(const Phrase& phrase);
    FormulaNode SharedFormula(const Phrase& call);
    ImpactNode Impact(const Phrase& phrase);
    ImpactNode CounterImpact(const Phrase& phrase);
    Box<ImpactNode> Body(const Phrase& block);
    /// Of "with", and of the words that go through candidates.
    template<class Node>
    void ChooseContext(const Phrase& phrase, Node& node);
    std::pair<int, CounterType> CounterOf(const Phrase& phrase);
    std::vector<int> Constants(const Phrase& call);
    /// From 1; 0 for what is no parameter.
    int ParameterOf(const Phrase& phrase) const;

    // ---- record_phrases.cpp: what is the same for all records
    template<class Node>
    Node ByKind(const Phrase& call) {
        Node node;
        ReadKind(call, Engine::TypeOf<Node>, &node);
        return node;
    }
    void ReadKind(const Phrase& call, const Engine::Type& type, void* record);
    void ReadRecord(const Phrase& phrase, const Engine::Type& type, void* record);
    bool Fits(const Phrase& phrase, const Engine::Type& type) const;
    IndexEntity EntityOf(const Phrase& phrase);
    /// A number, or the id of Kind.Name.
    std::optional<double> ConstantOf(const Phrase& phrase);
    int Whole(const Phrase& phrase);
    [[noreturn]] void Expected(std::string_view what, const Phrase& phrase) const;

    Vocabulary& _words;
    std::span<const GraphParam> _params;
};

} // namespace Quarvel::Design
