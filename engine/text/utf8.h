// Texts are UTF-8; people count characters.
#pragma once

#include <string>
#include <string_view>

namespace Engine::Text {

/// Takes the first character off a text that isn't empty. A byte that makes no sense gives U+FFFD.
char32_t TakeCharacter(std::string_view& text);

std::u32string Decode(std::string_view text);
std::string Encode(std::u32string_view characters);
inline std::size_t Length(std::string_view text) {
    return Decode(text).size();
}

/// For Latin and Cyrillic letters.
char32_t ToUpper(char32_t character);

} // namespace Engine::Text
