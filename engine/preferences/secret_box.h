// Seals texts that must not be stored in the clear (AES-256-GCM), with a key that is kept somewhere else.
#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>

namespace Engine {

class SecretBox {
public:
    using Key = std::array<std::uint8_t, 32>;

    explicit SecretBox(const Key& key) : _key(key) {}
    /// With the key of this folder, which is drawn at the first time into a file that only its owner may
    /// read. Throws when it can't be kept.
    static SecretBox WithKeyIn(const std::filesystem::path& folder);

    /// As Base64; it is another each time.
    std::string Seal(std::string_view text) const;
    /// None for what was sealed with another key, or has been changed since.
    std::optional<std::string> Open(std::string_view sealed) const;

private:
    Key _key;
};

} // namespace Engine
