/*
 * Builds the text shown at one moment between two wordings, from its arguments alone. Both texts
 * are split into letters and tags. The new text gives its tags and its first letters; after them
 * comes either the rest of the old text, without its tags, or scrambled letters.
 */
#include "engine/motion/typed_text.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

namespace Engine {
namespace {

using Pieces = std::vector<std::string_view>;

bool IsTag(std::string_view piece) {
    return piece.size() > 1 && piece[0] == '<';
}

/// Letters, and tags as a whole.
Pieces Split(std::string_view text, bool isRich) {
    Pieces pieces;
    while (!text.empty()) {
        size_t length = 1;
        // A less-than sign that meets another before any greater-than sign opens no tag and counts
        // as a letter.
        if (size_t end = text.find_first_of("<>", 1); isRich && text[0] == '<' && end != text.npos)
            length = text[end] == '>' ? end + 1 : 1;
        // Bytes of the form 10xxxxxx continue a UTF-8 letter and stay with it.
        while (length < text.size() && (text[length] & 0xC0) == 0x80)
            length++;
        pieces.push_back(text.substr(0, length));
        text.remove_prefix(length);
    }
    return pieces;
}

Pieces Letters(std::string_view text, bool isRich) {
    Pieces letters = Split(text, isRich);
    std::erase_if(letters, IsTag);
    return letters;
}

std::string_view Alphabet(const Typing& typing) {
    constexpr std::string_view all = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
    switch (typing.Scramble) {
    case Scramble::None:
        return {};
    case Scramble::Uppercase:
        return all.substr(0, 26);
    case Scramble::Lowercase:
        return all.substr(26, 26);
    case Scramble::Numerals:
        return all.substr(52);
    case Scramble::Custom:
        return typing.ScrambleLetters;
    default:
        return all;
    }
}

} // namespace

std::string TypedText(std::string_view from, std::string_view to, float share, const Typing& typing) {
    if (share >= 1) return std::string(to);
    share = std::max(share, 0.f);
    Pieces old = Letters(from, typing.IsRich), alphabet = Letters(Alphabet(typing), false);
    if (share == 0 && alphabet.empty()) return std::string(from);
    size_t length = Letters(to, typing.IsRich).size();
    auto typed = size_t(std::lround(share * length));

    // All tags are kept, so that those that were opened are closed.
    std::string text;
    size_t count = 0;
    for (std::string_view piece : Split(to, typing.IsRich)) {
        // The order matters: count goes up for letters only, so tags take no share.
        if (IsTag(piece) || count++ < typed) text += piece;
    }
    if (alphabet.empty()) {
        // The old text shrinks by its own length: from Bye to Hi at 0.5, one letter is typed and
        // two of the old three are gone, which gives He.
        for (auto i = std::max(typed, size_t(std::lround(share * old.size()))); i < old.size(); i++)
            text += old[i];
    } else {
        // Seeded by the share, so the same share gives the same letters.
        std::minstd_rand random(1 + unsigned(share * 1e6f));
        for (size_t i = typed; i < length; i++)
            text += alphabet[random() % alphabet.size()];
    }
    return text;
}

} // namespace Engine
