#include "engine/core/base64.h"

#include <algorithm>

#include <openssl/evp.h>

namespace Engine {

std::string ToBase64(std::span<const std::uint8_t> bytes) {
    std::string text((bytes.size() + 2) / 3 * 4, '\0'); // the encoder also writes the closing zero
    EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), bytes.data(),
                    static_cast<int>(bytes.size()));
    return text;
}

std::optional<std::vector<std::uint8_t>> FromBase64(std::string_view text) {
    std::vector<std::uint8_t> bytes(text.size() / 4 * 3);
    int count = EVP_DecodeBlock(bytes.data(), reinterpret_cast<const unsigned char*>(text.data()),
                                static_cast<int>(text.size() / 4 * 4));
    if (count < 0) return std::nullopt;
    std::size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    bytes.resize(count - std::min<std::size_t>(padding, count));
    // The decoder skips white space and takes padding anywhere; only the exact text is right.
    if (ToBase64(bytes) != text) return std::nullopt;
    return bytes;
}

} // namespace Engine
