// Bytes as text in the standard Base64 alphabet, with padding.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

std::string ToBase64(std::span<const std::uint8_t> bytes);
/// None for a text that ToBase64 can't have written.
std::optional<std::vector<std::uint8_t>> FromBase64(std::string_view text);

} // namespace Engine
