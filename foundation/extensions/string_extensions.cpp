#include "foundation/extensions/string_extensions.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <numeric>
#include <vector>

namespace Quarvel::StringExtensions {

int LevenshteinDistance(std::string_view source, std::string_view target) {
    std::vector<int> row(target.size() +
                         1); // the distances of the source's beginning to the target's beginnings
    std::iota(row.begin(), row.end(), 0);
    for (std::size_t i = 0; i < source.size(); i++) {
        int diagonal = std::exchange(row[0], static_cast<int>(i) + 1);
        for (std::size_t j = 0; j < target.size(); j++) {
            int replaced = diagonal + (source[i] != target[j]);
            diagonal = row[j + 1];
            row[j + 1] = std::min({replaced, row[j] + 1, row[j + 1] + 1});
        }
    }
    return row.back();
}

double CalculateSimilarity(std::string_view source, std::string_view target) {
    if (source.empty() || target.empty()) return 0;
    auto longer = static_cast<double>(std::max(source.size(), target.size()));
    return 1 - LevenshteinDistance(source, target) / longer;
}

std::string ToLower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return lower;
}

std::u16string ToUtf16(std::string_view text) {
    std::u16string units;
    for (std::size_t i = 0; i < text.size();) {
        auto first = static_cast<unsigned char>(text[i++]);
        int length = std::countl_one(first); // of its bytes; 0 for a single one
        char32_t code = first & (0x7F >> length);
        int missing = std::max(length - 1, 0);
        for (; missing > 0 && i < text.size() && (text[i] & 0xC0) == 0x80; missing--)
            code = code << 6 | (text[i++] & 0x3F);
        if (missing > 0 || length == 1 || length > 4 || code > 0x10FFFF) code = 0xFFFD;
        if (code > 0xFFFF) units += static_cast<char16_t>(0xD7C0 + (code >> 10));
        units += static_cast<char16_t>(code > 0xFFFF ? 0xDC00 + (code & 0x3FF) : code);
    }
    return units;
}

std::optional<int> ParseInt(std::string_view text) {
    int number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

} // namespace Quarvel::StringExtensions
