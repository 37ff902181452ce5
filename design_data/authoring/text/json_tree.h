// JSON with comments, as a tree that keeps every character: what is not changed can be written back as it
// was.
#pragma once

#include "design_data/authoring/text/tokens.h"

namespace Quarvel::Design {

struct JsonTree {
    bool IsObject() const { return Span.starts_with('{'); }
    bool IsArray() const { return Span.starts_with('['); }
    bool IsText() const { return Span.starts_with('"'); }
    /// Of a text: what stands between its quotes.
    std::string_view Inside() const { return Span.substr(1, Span.size() - 2); }
    /// Null when there is none.
    const JsonTree* Member(std::string_view key) const;
    /// What a new child's Lead is, so that it stands like the last one.
    std::string_view NewLead() const;

    std::string_view Lead; // white space and comments before it, or before its key
    std::string_view Key;  // without quotes
    std::string_view Span;
    std::vector<JsonTree> Children;
    std::string_view Tail; // white space and comments before the closing bracket
};

/// Throws with the place, also for a key that comes twice.
JsonTree ParseJsonTree(const SourceText& file);

/// A child's text with its key, and which child of the old tree it was, or null.
using JsonPiece = std::pair<const JsonTree*, std::string>;
/// The text of a tree that has other children now, with the white space and comments that it had.
std::string JoinPieces(const JsonTree& tree, const std::vector<JsonPiece>& pieces);

/// The text `now`, but what a file says of all that `before` said, too. Those two are laid out by a tool.
std::string KeepLayout(const JsonTree& file, const JsonTree& before, const JsonTree& now);

} // namespace Quarvel::Design
