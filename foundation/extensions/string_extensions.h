// Small things about texts, and how alike two names are, for matching bones that artists spell in their own
// ways.
#pragma once

#include <string>
#include <string_view>

namespace Quarvel::StringExtensions {

/// The least number of characters to insert, delete or replace that turns one text into the other.
int LevenshteinDistance(std::u16string_view source, std::u16string_view target);

/// From 0 (nothing alike, or an empty text) to 1 (equal), counted in characters.
double CalculateSimilarity(std::string_view source, std::string_view target);

std::string ToLower(std::string_view text);

/// From UTF-8, for seeds that are made of a text's 16-bit units. A broken character becomes U+FFFD.
std::u16string ToUtf16(std::string_view text);

} // namespace Quarvel::StringExtensions
