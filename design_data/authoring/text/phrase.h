// The grammar of written rules. A phrase is only form: what its names mean, and whether it is a condition, a
// formula or an impact, is for rule_reader.h to say. RULES.md describes the language.
#pragma once

#include "design_data/authoring/text/tokens.h"

namespace Quarvel::Design {

struct Phrase {
    enum class Form {
        Nothing, // a part that was left out
        Number,
        Quoted,
        Name,
        Call,       // At(Parts...)
        Member,     // Parts[0].At
        Index,      // Parts[0][Parts[1]]
        List,       // [Parts...]
        Block,      // { Parts... }
        Operator,   // At is its sign or first word, Parts are its operands as they are written
        Candidates, // [saved] At [where ...]; Parts are "saved" and the condition
    };

    bool Is(std::string_view sign) const { return Shape == Form::Operator && At == sign; }
    explicit operator bool() const { return Shape != Form::Nothing; }

    Form Shape = Form::Nothing;
    std::string_view At;
    std::vector<Phrase> Parts;
    std::string_view Key; // of an argument that has one
    int Depth = 0;
};

Phrase ParseExpression(Tokens& tokens);
/// In braces.
Phrase ParseBlock(Tokens& tokens);
/// Up to the end of the text, as a block.
Phrase ParseStatements(Tokens& tokens);

} // namespace Quarvel::Design
