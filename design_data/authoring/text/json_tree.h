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

    std::string_view Lead; // white space and comments before it, or before its key
    std::string_view Key;  // without quotes
    std::string_view Span;
    std::vector<JsonTree> Children;
    std::string_view Tail; // white space and comments before the closing bracket
};

/// Throws with the place, also for a key that comes twice.
JsonTree ParseJsonTree(const SourceText& file);

} // namespace Quarvel::Design
