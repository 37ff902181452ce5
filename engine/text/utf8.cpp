/*
 * Converts between UTF-8 and code points and finds capitals. Decode calls TakeCharacter until the
 * text is used up; as that takes at least one byte, even broken text comes to an end.
 */
#include "engine/text/utf8.h"

#include <bit>

namespace Engine::Text {

char32_t TakeCharacter(std::string_view& text) {
    constexpr char32_t replacement = 0xFFFD, least[] = {0, 0, 0x80, 0x800, 0x10000};
    auto first = static_cast<unsigned char>(text.front());
    text.remove_prefix(1);
    int length = std::countl_one(first);
    if (length == 0) return first;
    if (length == 1 || length > 4) return replacement;
    char32_t character = first & (0x7F >> length);
    for (int i = 1; i < length; i++) {
        // The byte that doesn't fit is left for the next call: C3 41 gives U+FFFD and then A.
        if (text.empty() || (text.front() & 0xC0) != 0x80) return replacement;
        character = character << 6 | (text.front() & 0x3F);
        text.remove_prefix(1);
    }
    bool isSurrogate = character >= 0xD800 && character <= 0xDFFF;
    return character < least[length] || character > 0x10FFFF || isSurrogate ? replacement : character;
}

std::u32string Decode(std::string_view text) {
    std::u32string characters;
    while (!text.empty())
        characters += TakeCharacter(text);
    return characters;
}

std::string Encode(std::u32string_view characters) {
    std::string text;
    for (char32_t c : characters) {
        int following = c < 0x80 ? 0 : c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
        // Cut to its low byte, the shifted mask is C0, E0 or F0. U+00E9 gives C0 | 3 = C3, and
        // then A9.
        text += static_cast<char>(following == 0 ? c : 0xFF80 >> following | c >> 6 * following);
        while (following-- > 0)
            text += static_cast<char>(0x80 | (c >> 6 * following & 0x3F));
    }
    return text;
}

char32_t ToUpper(char32_t c) {
    auto within = [c](char32_t first, char32_t last) { return c >= first && c <= last; };
    if (within('a', 'z') || (within(0xE0, 0xFE) && c != 0xF7) || within(0x430, 0x44F)) return c - 0x20;
    if (within(0x450, 0x45F)) return c - 0x50;
    // Further on, capitals and small letters alternate.
    if (c == 0x131) return 'I';
    if (within(0x100, 0x137) || within(0x14A, 0x177) || within(0x48A, 0x4BF)) return c & ~1u;
    // Here the capitals are the odd ones: 0x13A becomes 0x139.
    if (within(0x139, 0x148) || within(0x179, 0x17E)) return c - (c % 2 == 0);
    return c;
}

} // namespace Engine::Text
