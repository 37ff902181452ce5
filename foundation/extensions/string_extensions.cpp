/*
 * Compares texts and puts them in lower case. CalculateSimilarity converts both texts to UTF-16
 * before it measures them, so a character above 0xFFFF counts as two units in the distance and in
 * the length. ToLower instead works on whole characters and looks each one up in SmallLetter's
 * table.
 */
#include "foundation/extensions/string_extensions.h"

#include <algorithm>
#include <numeric>
#include <vector>

#include "engine/text/utf8.h"

namespace Quarvel::StringExtensions {

namespace {

/// Of the Latin, Greek, Cyrillic and Armenian alphabets. The table is our own, since a player's name in lower
/// case is hashed and must not depend on a machine's locale.
char32_t SmallLetter(char32_t code) {
    // Step 2 is for ranges in which capitals and small letters alternate: 0x0100 becomes 0x0101,
    // while 0x0101 lies at an odd offset and is left alone.
    struct Capitals {
        char32_t First, Last, Step;
        int ToSmall;
    };
    static constexpr Capitals Table[] = {
        {0x0041, 0x005A, 1, 32}, {0x00C0, 0x00D6, 1, 32}, {0x00D8, 0x00DE, 1, 32}, {0x0100, 0x012E, 2, 1},
        {0x0132, 0x0136, 2, 1},  {0x0139, 0x0147, 2, 1},  {0x014A, 0x0176, 2, 1},  {0x0178, 0x0178, 1, -121},
        {0x0179, 0x017D, 2, 1},  {0x01A0, 0x01A4, 2, 1},  {0x01AF, 0x01AF, 1, 1},  {0x01CD, 0x01DB, 2, 1},
        {0x01DE, 0x01EE, 2, 1},  {0x01F8, 0x021E, 2, 1},  {0x0386, 0x0386, 1, 38}, {0x0388, 0x038A, 1, 37},
        {0x038C, 0x038C, 1, 64}, {0x038E, 0x038F, 1, 63}, {0x0391, 0x03A1, 1, 32}, {0x03A3, 0x03AB, 1, 32},
        {0x0400, 0x040F, 1, 80}, {0x0410, 0x042F, 1, 32}, {0x0460, 0x0480, 2, 1},  {0x048A, 0x04BE, 2, 1},
        {0x04C1, 0x04CD, 2, 1},  {0x04D0, 0x052E, 2, 1},  {0x0531, 0x0556, 1, 48}, {0x1E00, 0x1E94, 2, 1},
        {0x1EA0, 0x1EFE, 2, 1}};
    // Stopping early relies on the ranges being in ascending order without overlap, so a new one
    // must go in at its place.
    for (auto [first, last, step, toSmall] : Table) {
        if (code < first) break;
        if (code <= last && (code - first) % step == 0) return code + toSmall;
    }
    return code;
}

} // namespace

// One row is enough, as each pass overwrites it from left to right. From "ab" to "b" it goes from
// 0 1 to 1 1 and then 2 1, so the distance is 1.
int LevenshteinDistance(std::u16string_view source, std::u16string_view target) {
    // The distances of the source's beginning to the target's beginnings.
    std::vector<int> row(target.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (std::size_t i = 0; i < source.size(); i++) {
        int diagonal = std::exchange(row[0], static_cast<int>(i) + 1);
        for (std::size_t j = 0; j < target.size(); j++) {
            // Here row[j] already belongs to this pass and row[j + 1] still to the last one;
            // `diagonal` saves the last pass's row[j], which has been overwritten.
            int replaced = diagonal + (source[i] != target[j]);
            diagonal = row[j + 1];
            row[j + 1] = std::min({replaced, row[j] + 1, row[j + 1] + 1});
        }
    }
    return row.back();
}

double CalculateSimilarity(std::string_view source, std::string_view target) {
    // Two empty texts also give 0, and the division below never sees a length of 0 for both.
    if (source.empty() || target.empty()) return 0;
    const std::u16string from = ToUtf16(source), to = ToUtf16(target);
    return 1 - LevenshteinDistance(from, to) / static_cast<double>(std::max(from.size(), to.size()));
}

std::string ToLower(std::string_view text) {
    std::string lower;
    while (!text.empty()) {
        std::string_view before = text;
        char32_t code = Engine::Text::TakeCharacter(text), small = SmallLetter(code);
        if (small == code)
            lower += before.substr(0, before.size() - text.size()); // broken ones stay as they are
        else
            lower += Engine::Text::Encode({&small, 1});
    }
    return lower;
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    for (char32_t code : Engine::Text::Decode(text)) {
        // 0xD7C0 is 0xD800 less 0x10000 >> 10, which takes off the surrogate offset in the same
        // step: 0x1F600 gives 0xD83D and 0xDE00.
        if (code > 0xFFFF) units += static_cast<char16_t>(0xD7C0 + (code >> 10));
        units += static_cast<char16_t>(code > 0xFFFF ? 0xDC00 + (code & 0x3FF) : code);
    }
    return units;
}

} // namespace Quarvel::StringExtensions
