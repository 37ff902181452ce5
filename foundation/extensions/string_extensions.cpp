#include "foundation/extensions/string_extensions.h"

#include <algorithm>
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

} // namespace Quarvel::StringExtensions
