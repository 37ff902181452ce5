// The SHA-256 digest of a text.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Engine {

/// 32 raw bytes.
std::vector<std::uint8_t> Sha256(std::string_view text);

} // namespace Engine
