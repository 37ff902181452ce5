/*
 * Hashes the text's bytes with one OpenSSL call into a vector of the digest's size.
 */
#include "engine/core/sha256.h"

#include <openssl/sha.h>

namespace Engine {

std::vector<std::uint8_t> Sha256(std::string_view text) {
    std::vector<std::uint8_t> digest(SHA256_DIGEST_LENGTH);
    SHA256(reinterpret_cast<const unsigned char*>(text.data()), text.size(), digest.data());
    return digest;
}

} // namespace Engine
