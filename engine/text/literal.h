// For what players have written, where it stands among the tags of markup.h.
#pragma once

#include <string>
#include <string_view>

namespace Engine::Text {

/// Shown as it is, whatever tags it seems to have.
inline std::string Literal(std::string_view text) {
    std::string literal;
    for (char byte : text)
        byte == '<' ? literal.append("<lt>") : literal.append(1, byte);
    return literal;
}

} // namespace Engine::Text
