// The words of the design's files, both of their JSON and of their rules. Every piece of text is a view into
// its file, and so knows its place.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Quarvel::Design {

struct SourceText {
    /// "Quest.jsonc:12".
    std::string Place(std::string_view at) const;
    /// Throws a SourceError.
    [[noreturn]] void Fail(std::string_view at, std::string_view message) const;

    std::string Name;
    std::string_view Text;
};

struct Token {
    enum class Kind { End, Name, Number, Quoted, Sign };
    Token::Kind Type = Kind::End;
    std::string_view Text; // with its quotes
};

/// Skips white space, and comments from // to the end of the line.
class Tokens {
public:
    Tokens(const SourceText& file, std::string_view range);

    const Token& Peek(std::size_t ahead = 0) const;
    const Token& Last() const { return _tokens[_next - 1]; }
    Token Next();
    bool AtEnd() const { return Peek().Type == Token::Kind::End; }
    /// Steps over this sign or word, if it comes next.
    bool Take(std::string_view text);
    void Expect(std::string_view text);
    std::string_view Name();
    [[noreturn]] void Unexpected(std::string_view expected) const;

    /// Refuses what is nested so deeply that code which follows it by recursion would be in danger.
    void CheckDepth(int depth) const;

    const SourceText& File;

private:
    std::vector<Token> _tokens;
    std::size_t _next = 0;
};

} // namespace Quarvel::Design
