/*
 * Cuts a text into tokens at once, dropping spaces and comments, and then lets a parser walk over
 * them with one cursor. Tokens are views into the file's text, and their addresses give the line
 * for a mistake, so the text must outlive them.
 */
#include "design_data/authoring/text/tokens.h"

#include <algorithm>

#include <fmt/format.h>

#include "design_data/authoring/source_error.h"

namespace Quarvel::Design {

std::string SourceText::Place(std::string_view at) const {
    return fmt::format("{0}:{1}", Name, std::count(Text.data(), at.data(), '\n') + 1);
}

void SourceText::Fail(std::string_view at, std::string_view message) const {
    throw SourceError(fmt::format("{0}: {1}", Place(at), message));
}

namespace {

bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}

bool IsLetter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
}

Token FirstToken(const SourceText& file, std::string_view text) {
    std::size_t end = 1;
    if (IsLetter(text[0])) {
        while (end < text.size() && (IsLetter(text[end]) || IsDigit(text[end])))
            end++;
        return {Token::Kind::Name, text.substr(0, end)};
    }
    if (IsDigit(text[0])) {
        auto goesOn = [&](char c) {
            // A sign belongs to a number only right after an 'e': "1e-5" is one token, but "1-5"
            // is three.
            return IsDigit(c) || c == '.' || c == 'e' || ((c == '-' || c == '+') && text[end - 1] == 'e');
        };
        while (end < text.size() && goesOn(text[end]))
            end++;
        return {Token::Kind::Number, text.substr(0, end)};
    }
    if (text[0] == '"' || text[0] == '\'') {
        // A backslash skips the next character too, so `end` may pass the end of the text; hence
        // the `>=` below.
        while (end < text.size() && text[end] != text[0] && text[end] != '\n')
            end += text[end] == '\\' ? 2 : 1;
        if (end >= text.size() || text[end] != text[0]) file.Fail(text, "this text doesn't end in its line");
        return {Token::Kind::Quoted, text.substr(0, end + 1)};
    }
    bool isPair = text.size() > 1 && text[1] == '=' && std::string_view("<>=!+-").find(text[0]) != text.npos;
    return {Token::Kind::Sign, text.substr(0, isPair ? 2 : 1)};
}

} // namespace

Tokens::Tokens(const SourceText& file, std::string_view range) : File(file) {
    while (!range.empty()) {
        if (range[0] == ' ' || range[0] == '\n' || range[0] == '\t' || range[0] == '\r')
            range.remove_prefix(1);
        else if (range.starts_with("//"))
            range.remove_prefix(std::min(range.find('\n'), range.size()));
        else
            range.remove_prefix(_tokens.emplace_back(FirstToken(file, range)).Text.size());
    }
    // The end token is an empty view at the end of the range, so mistakes there still have a place
    // and `Peek` has something to return.
    _tokens.push_back({Token::Kind::End, range});
}

const Token& Tokens::Peek(std::size_t ahead) const {
    return _tokens[std::min(_next + ahead, _tokens.size() - 1)];
}

Token Tokens::Next() {
    Token token = Peek();
    if (!AtEnd()) _next++;
    return token;
}

bool Tokens::Take(std::string_view text) {
    if (Peek().Text != text) return false;
    Next();
    return true;
}

void Tokens::Expect(std::string_view text) {
    if (!Take(text)) Unexpected(text);
}

std::string_view Tokens::Name() {
    if (Peek().Type != Token::Kind::Name) Unexpected("a name");
    return Next().Text;
}

void Tokens::Unexpected(std::string_view expected) const {
    File.Fail(Peek().Text,
              fmt::format("expected {0}, found {1}", expected, AtEnd() ? "the end" : Peek().Text));
}

void Tokens::CheckDepth(int depth) const {
    // Depth 100 still passes and 101 fails; the caller does the counting.
    if (depth > 100) File.Fail(Peek().Text, "this is nested too deeply");
}

} // namespace Quarvel::Design
