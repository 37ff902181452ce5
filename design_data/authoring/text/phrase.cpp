/*
 * Turns tokens into a tree of Phrases by recursive descent, without asking what the names mean.
 * Expression goes through the levels of operators down to Postfix and Primary, while Statement
 * reads things to do and comes back to expressions for their parts. Make joins parts to a phrase.
 * Depth is checked in two ways: Nesting counts the parser's own recursion, and Make the height of
 * the tree. Tokens behind the parsed piece are left for the caller.
 */
#include "design_data/authoring/text/phrase.h"

#include <algorithm>

#include <fmt/format.h>

namespace Quarvel::Design {

namespace {

class PhraseParser {
    using Form = Phrase::Form;

public:
    explicit PhraseParser(Tokens& tokens) : _tokens(tokens) {}

    // Reads operands one level tighter than its own sign. In 1 + 2 * 3, the level of + takes 1,
    // and then asks the next level for its right side, which returns 2 * 3 as a whole.
    Phrase Expression(std::size_t level = 0) {
        // From the loosest to the tightest. "not" and the minus sign stand before their operand.
        static const std::vector<std::string_view> Levels[] = {
            {"or"},     {"and"},         {"not"}, {"<", "<=", "==", "!=", ">=", ">", "in"},
            {"+", "-"}, {"*", "/", "%"}, {"-"}};
        if (level == std::size(Levels)) return Postfix();
        if (Levels[level].size() == 1 && (Levels[level][0] == "not" || Levels[level][0] == "-")) {
            if (!NextIs(Levels[level])) return Expression(level + 1);
            Nesting nesting(*this);
            std::string_view sign = _tokens.Next().Text;
            // The operand is read at the same level, so the sign can be repeated, as in "not not
            // a". As "not" is looser than comparisons, "not a == b" negates the comparison, while
            // -a * b multiplies by b what the minus gave.
            return Make(Form::Operator, sign, {Expression(level)});
        }
        Phrase left = Expression(level + 1);
        while (NextIs(Levels[level])) {
            std::string_view sign = _tokens.Next().Text;
            // What was read so far becomes the left part, so equal levels group from the left: 8 -
            // 4 - 2 is (8 - 4) - 2.
            left = Make(Form::Operator, sign, {std::move(left), Expression(level + 1)});
        }
        return left;
    }

    Phrase Block() {
        _tokens.Expect("{");
        Phrase block = Statements();
        _tokens.Expect("}");
        return block;
    }

    Phrase Statements() {
        // The next token gives even an empty block a place for messages.
        std::string_view at = _tokens.Peek().Text;
        std::vector<Phrase> statements;
        while (!_tokens.AtEnd() && _tokens.Peek().Text != "}")
            if (!_tokens.Take(";")) statements.push_back(Statement());
        // Semicolons were skipped wherever they stood, so they are optional between statements and
        // make none themselves.
        return Make(Form::Block, at, std::move(statements));
    }

private:
    // Counts one level more while it lives, so a return from anywhere in a method counts down
    // again.
    struct Nesting {
        explicit Nesting(PhraseParser& parser) : Depth(parser._depth) { parser._tokens.CheckDepth(++Depth); }
        ~Nesting() { Depth--; }
        int& Depth;
    };

    // The elements of a braced list are evaluated in order, which all that follows relies on.
    Phrase Statement() {
        Nesting nesting(*this);
        std::string_view at = _tokens.Peek().Text;
        // Has three parts even without an else: the last is then an empty Phrase.
        if (_tokens.Take("if")) return Make(Form::Operator, at, {Expression(), Block(), Otherwise()});
        if (_tokens.Take("while") || _tokens.Take("repeat") || _tokens.Take("with"))
            return Make(Form::Operator, at, {Expression(), Block()});
        if (_tokens.Take("each") || _tokens.Take("random"))
            return Make(Form::Operator, at, {Candidates(), Block()});
        if (_tokens.Take("add")) return Make(Form::Operator, at, {Expression(), After("to").Postfix()});
        if (_tokens.Take("remove")) return Make(Form::Operator, at, {Expression(), After("from").Postfix()});
        if (_tokens.Take("clear")) return Make(Form::Operator, at, {Postfix()});

        if (_tokens.Peek().Type != Token::Kind::Name) _tokens.Unexpected("something to do");
        Phrase subject = Postfix();
        if (NextIs({"=", "+=", "-="})) {
            std::string_view sign = _tokens.Next().Text;
            return Make(Form::Operator, sign, {std::move(subject), Expression()});
        }
        // Only a name or a call can take a block. For anything else the brace stays, and is
        // refused where the next statement should begin.
        if (_tokens.Peek().Text != "{" || (subject.Shape != Form::Name && subject.Shape != Form::Call))
            return subject;
        // So foo(1) { ... } is a call of foo with 1 and the block, and foo { ... } one with the
        // block alone. It goes through Make again so that the block counts for the depth.
        subject.Parts.push_back(Block()); // is the last argument
        return Make(Form::Call, subject.At, std::move(subject.Parts));
    }

    Phrase Otherwise() {
        if (!_tokens.Take("else")) return {};
        // An "else if" is a statement within the last part, so a chain of them nests.
        return _tokens.Peek().Text == "if" ? Statement() : Block();
    }

    // Its two parts have fixed places: the word "saved", then the condition after "where". Either
    // is an empty Phrase when it isn't written. The kind is the phrase's own text.
    Phrase Candidates() {
        Phrase saved = _tokens.Peek().Text == "saved" ? Make(Form::Name, _tokens.Name(), {}) : Phrase();
        std::string_view kind = _tokens.Name();
        return Make(Form::Candidates, kind,
                    {std::move(saved), _tokens.Take("where") ? Expression() : Phrase()});
    }

    Phrase Postfix() {
        // Each step wraps what came before, so a.b[c] is an index into the member b of a.
        Phrase phrase = Primary();
        while (true) {
            std::string_view at = _tokens.Peek().Text;
            if (_tokens.Take(".")) {
                std::string_view name = _tokens.Name();
                phrase = Make(Form::Member, name, {std::move(phrase)});
            } else if (_tokens.Take("[")) {
                Nesting nesting(*this);
                phrase = Make(Form::Index, at, {std::move(phrase), Expression()});
                _tokens.Expect("]");
            } else {
                return phrase;
            }
        }
    }

    Phrase Primary() {
        Nesting nesting(*this);
        Token token = _tokens.Peek();
        std::string_view at = token.Text;
        if (at == "{") return Block();
        if (_tokens.Take("[")) return Make(Form::List, at, Arguments("]"));
        if (_tokens.Take("(")) {
            Phrase inner = Expression();
            _tokens.Expect(")");
            // Brackets leave no phrase of their own: the shape of the tree holds the grouping.
            return inner;
        }
        if (token.Type == Token::Kind::Sign || token.Type == Token::Kind::End) _tokens.Unexpected("a value");
        // Such a word starts a fold only if a name follows, so min(a, b) is still a call. This has
        // to be asked before the word is taken, since it looks one token past it.
        bool isFold = NextIs({"any", "all", "sum", "min", "max", "random"}) &&
                      _tokens.Peek(1).Type == Token::Kind::Name;
        _tokens.Next();
        if (token.Type == Token::Kind::Number) return Make(Form::Number, at, {});
        if (token.Type == Token::Kind::Quoted) return Make(Form::Quoted, at, {});
        // As a value, unlike as a statement, it needs an else. That part is a full expression: in
        // "if a then b else c + 1" the sum belongs to the else.
        if (at == "if")
            return Make(Form::Operator, at,
                        {Expression(), After("then").Expression(), After("else").Expression()});
        if (at == "with") return Make(Form::Operator, at, {Postfix(), After(":").Expression()});
        if (isFold) return Make(Form::Operator, at, {Candidates(), After(":").Expression()});
        return _tokens.Take("(") ? Make(Form::Call, at, Arguments(")")) : Make(Form::Name, at, {});
    }

    std::vector<Phrase> Arguments(std::string_view closing) {
        std::vector<Phrase> arguments;
        while (!_tokens.Take(closing)) {
            if (!arguments.empty() && !_tokens.Take(","))
                _tokens.Unexpected(fmt::format(", or {0}", closing));
            // A colon as the second token marks a named argument; otherwise Key stays empty. In
            // f(a, x: 2) only the 2 has a key.
            std::string_view key = _tokens.Peek(1).Text == ":" ? _tokens.Name() : std::string_view();
            if (!key.empty()) _tokens.Expect(":");
            arguments.emplace_back(Expression()).Key = key;
        }
        return arguments;
    }

    // Returns the parser so that the call for what follows the word can be chained to it.
    PhraseParser& After(std::string_view word) {
        _tokens.Expect(word);
        return *this;
    }

    bool NextIs(const std::vector<std::string_view>& texts) const {
        return std::ranges::count(texts, _tokens.Peek().Text);
    }

    Phrase Make(Form shape, std::string_view at, std::vector<Phrase> parts) const {
        Phrase phrase{shape, at, std::move(parts)};
        // A long sum such as 1 + 1 + 1 is read in a loop, without deeper recursion, yet its tree
        // grows by a level with each sign. Nesting doesn't see that, so the height is checked
        // here.
        for (const Phrase& part : phrase.Parts)
            phrase.Depth = std::max(phrase.Depth, part.Depth + 1);
        _tokens.CheckDepth(phrase.Depth);
        return phrase;
    }

    Tokens& _tokens;
    int _depth = 0;
};

} // namespace

Phrase ParseExpression(Tokens& tokens) {
    return PhraseParser(tokens).Expression();
}

Phrase ParseBlock(Tokens& tokens) {
    return PhraseParser(tokens).Block();
}

Phrase ParseStatements(Tokens& tokens) {
    return PhraseParser(tokens).Statements();
}

} // namespace Quarvel::Design
