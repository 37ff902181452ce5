/*
 * Encrypts short texts with AES-256-GCM and returns them as Base64, so that a change to the sealed
 * text is noticed on opening. WithKeyIn loads the key from a Preferences store or makes one there;
 * Seal and Open then work with that key alone. Both rely on the same layout of nonce, tag and
 * encrypted text.
 */
#include "engine/preferences/secret_box.h"

#include <algorithm>
#include <stdexcept>

#include <openssl/evp.h>
#include <openssl/rand.h>

#include "engine/core/base64.h"
#include "engine/preferences/preferences.h"

namespace Engine {

namespace {

// What is sealed: the nonce, the tag, the encrypted text.
constexpr int NonceSize = 12, TagSize = 16, TextStart = NonceSize + TagSize;

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

// OpenSSL reports success as 1; 0 and negative results are failures.
void Check(int result) {
    if (result != 1) throw std::runtime_error("SecretBox: the cipher has failed");
}

Cipher Begin(const SecretBox::Key& key, const std::uint8_t* nonce, bool encrypts) {
    // The unique_ptr frees the context even when Check throws.
    Cipher cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    Check(EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, key.data(), nonce, encrypts));
    return cipher;
}

} // namespace

SecretBox SecretBox::WithKeyIn(const std::filesystem::path& folder) {
    Preferences store(folder);
    Key key;
    // A key that is missing, can't be decoded or has the wrong length leads to a new one.
    if (auto kept = FromBase64(store.Get("key").value_or("")); kept && kept->size() == key.size()) {
        std::ranges::copy(*kept, key.begin());
        return SecretBox(key);
    }
    Check(RAND_bytes(key.data(), key.size()));
    store.Set("key", ToBase64(key));
    // The key must be on disk before it is used, or nothing sealed with it could be opened by the
    // next run.
    if (!store.Flush()) throw std::runtime_error("no key can be kept in " + folder.string());
    return SecretBox(key);
}

std::string SecretBox::Seal(std::string_view text) const {
    std::vector<std::uint8_t> bytes(TextStart);
    bytes.insert(bytes.end(), text.begin(), text.end());
    // GCM must not meet the same nonce twice under one key, so each call draws a new one.
    Check(RAND_bytes(bytes.data(), NonceSize));
    Cipher cipher = Begin(_key, bytes.data(), true);
    std::uint8_t* body = bytes.data() + TextStart;
    int length = 0;
    // Encrypts in place, as GCM keeps the length: 5 letters give 12 + 16 + 5 = 33 bytes.
    Check(EVP_CipherUpdate(cipher.get(), body, &length, body, static_cast<int>(text.size())));
    Check(EVP_CipherFinal_ex(cipher.get(), body + length, &length));
    // The tag exists only after the final call.
    Check(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, TagSize, bytes.data() + NonceSize));
    return ToBase64(bytes);
}

std::optional<std::string> SecretBox::Open(std::string_view sealed) const {
    auto bytes = FromBase64(sealed);
    // 28 bytes are the least: nonce and tag around an empty text.
    if (!bytes || bytes->size() < TextStart) return std::nullopt;
    Cipher cipher = Begin(_key, bytes->data(), false);
    std::uint8_t* body = bytes->data() + TextStart;
    int length = 0;
    Check(EVP_CipherUpdate(cipher.get(), body, &length, body, static_cast<int>(bytes->size()) - TextStart));
    Check(EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, TagSize, bytes->data() + NonceSize));
    // Here the tag is compared. Until it matches, the decrypted bytes mustn't be handed out;
    // another key or a changed byte ends in nullopt.
    if (EVP_CipherFinal_ex(cipher.get(), body + length, &length) != 1) return std::nullopt;
    return std::string(bytes->begin() + TextStart, bytes->end());
}

} // namespace Engine
