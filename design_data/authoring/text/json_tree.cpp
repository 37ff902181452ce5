/*
 * Parses JSON with comments into a tree of views into the text, and joins new text from such
 * trees. ParseJsonValue and ParseJsonChildren call each other down the nesting. KeepLayout
 * compares three trees and gives the pieces to JoinPieces. The trees own no text, so what was
 * parsed has to outlive them.
 */
#include "design_data/authoring/text/json_tree.h"

#include <algorithm>

#include <fmt/format.h>

namespace Quarvel::Design {

const JsonTree* JsonTree::Member(std::string_view key) const {
    auto member = std::ranges::find(Children, key, &JsonTree::Key);
    return member == Children.end() ? nullptr : &*member;
}

std::string_view JsonTree::NewLead() const {
    std::string_view last = Children.empty() ? "" : Children.back().Lead;
    // Keeps the last line break and what follows it, without comments on the lines above: a Lead
    // of a line break, a comment, a line break and four spaces gives the line break and four
    // spaces.
    std::size_t lineBreak = last.rfind('\n');
    return lineBreak == last.npos ? " " : last.substr(lineBreak);
}

static JsonTree ParseJsonValue(Tokens& tokens, int depth);

// Reaches from the last token taken to the next one, so it has to be called before that one is
// taken.
static std::string_view GapBeforeNext(const Tokens& tokens) {
    return {tokens.Last().Text.end(), tokens.Peek().Text.begin()};
}

static void ParseJsonChildren(Tokens& tokens, JsonTree& tree, std::string_view closing, int depth) {
    while (tokens.Peek().Text != closing) {
        if (!tree.Children.empty() && !tokens.Take(",")) tokens.Unexpected(fmt::format(", or {0}", closing));
        // Measured behind the comma, so a comment there belongs to the child that follows. After a
        // comma a child must come: one right before the closing bracket is refused.
        std::string_view lead = GapBeforeNext(tokens), key;
        if (closing == "}") {
            if (!tokens.Peek().Text.starts_with('"')) tokens.Unexpected("a key in quotes");
            key = JsonTree{.Span = tokens.Next().Text}.Inside();
            if (tree.Member(key)) tokens.File.Fail(key, fmt::format("the key \"{0}\" comes twice", key));
            tokens.Expect(":");
        }
        JsonTree& child = tree.Children.emplace_back(ParseJsonValue(tokens, depth + 1));
        child.Lead = lead;
        child.Key = key;
    }
    tree.Tail = GapBeforeNext(tokens);
    tokens.Next();
}

static JsonTree ParseJsonValue(Tokens& tokens, int depth) {
    tokens.CheckDepth(depth);
    JsonTree tree;
    const char* begin = tokens.Peek().Text.data();
    if (tokens.Take("{")) {
        ParseJsonChildren(tokens, tree, "}", depth);
    } else if (tokens.Take("[")) {
        ParseJsonChildren(tokens, tree, "]", depth);
    } else {
        // The minus is a token of its own; as begin was set before it, the Span of -5 holds both.
        tokens.Take("-");
        if (tokens.AtEnd() || tokens.Peek().Type == Token::Kind::Sign) tokens.Unexpected("a value");
        tokens.Next();
    }
    tree.Span = {begin, tokens.Last().Text.end()};
    return tree;
}

JsonTree ParseJsonTree(const SourceText& file) {
    Tokens tokens(file, file.Text);
    JsonTree tree = ParseJsonValue(tokens, 0);
    if (!tokens.AtEnd()) tokens.Unexpected("the end");
    return tree;
}

std::string JoinPieces(const JsonTree& tree, const std::vector<JsonPiece>& pieces) {
    std::string text(1, tree.Span.front());
    for (const auto& [was, piece] : pieces) {
        bool isFirst = text.size() == 1;
        std::string_view lead = was ? was->Lead : tree.NewLead();
        // A lone space is set anew, as the child may have moved: when 1 is removed from [1, 2],
        // the result is [2] without a space in front.
        if (lead.size() < 2 && lead != "\n") lead = isFirst ? "" : " ";
        text.append(isFirst ? "" : ",").append(lead).append(piece);
    }
    return text.append(tree.Tail) + tree.Span.back();
}

std::string KeepLayout(const JsonTree& file, const JsonTree& before, const JsonTree& now) {
    if (now.Span == before.Span) return std::string(file.Span);
    // Only objects are merged member by member; a changed list or plain value is taken whole from
    // `now`.
    if (!now.IsObject() || now.Children.empty() || !before.IsObject() || !file.IsObject())
        return std::string(now.Span);
    std::vector<JsonPiece> pieces;
    for (const JsonTree& member : now.Children) {
        const JsonTree* saidBefore = before.Member(member.Key);
        // A member whose key is new but whose text equals that of a vanished one counts as
        // renamed: from "a": 1 to "b": 1, b keeps the white space, comments and spelling that the
        // file has for a.
        for (const JsonTree& other : before.Children) // It may have another name only.
            if (!saidBefore && other.Span == member.Span && !now.Member(other.Key)) saidBefore = &other;
        const JsonTree* was = file.Member(saidBefore ? saidBefore->Key : member.Key);
        std::string value =
            was && saidBefore ? KeepLayout(*was, *saidBefore, member) : std::string(member.Span);
        pieces.emplace_back(was, fmt::format("\"{0}\": {1}", member.Key, value));
    }
    return JoinPieces(file, pieces);
}

} // namespace Quarvel::Design
