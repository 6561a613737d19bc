#include "engine/platform/Cipher.h"

#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <memory>

#include "engine/core/Error.h"
#include "engine/core/Utf8.h"

namespace Engine {

namespace {

constexpr std::size_t BlockSize = 16;

struct FreeContext {
    void operator()(EVP_CIPHER_CTX* context) const { EVP_CIPHER_CTX_free(context); }
};

const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

const EVP_CIPHER* CipherFor(int keyBits) {
    if (keyBits == 256) return EVP_aes_256_cbc();
    return keyBits == 192 ? EVP_aes_192_cbc() : EVP_aes_128_cbc();
}

enum Direction { Decrypting = 0, Encrypting = 1 };  // the numbers that EVP_CipherInit_ex2 expects

// Returns nullopt if the length or the padding of the input is wrong.
std::optional<std::string> ApplyCipher(std::string_view input, const CipherKeys& keys, Direction direction) {
    const std::unique_ptr<EVP_CIPHER_CTX, FreeContext> context(EVP_CIPHER_CTX_new());
    std::string output(input.size() + BlockSize, '\0');
    int size = 0, finalSize = 0;
    std::array<std::uint8_t, 32> key;
    auto* const keyTail = std::copy(keys.Key.begin(), keys.Key.end(), key.begin());
    std::copy(keys.KeyTail.begin(), keys.KeyTail.end(), keyTail);
    const EVP_CIPHER* cipher = CipherFor(keys.KeyBits);
    const bool hasSucceeded = EVP_CipherInit_ex2(context.get(), cipher, key.data(), keys.Iv.data(), direction, nullptr) == 1 &&
                              EVP_CipherUpdate(context.get(), Bytes(output), &size, Bytes(input), static_cast<int>(input.size())) == 1 &&
                              EVP_CipherFinal_ex(context.get(), Bytes(output) + size, &finalSize) == 1;
    if (!hasSucceeded) {
        ERR_clear_error();
        return {};
    }
    output.resize(static_cast<std::size_t>(size + finalSize));
    return output;
}

}  // namespace

CipherKeys DeriveCipherKeys(std::string_view password, std::span<const std::uint8_t> salt, int iterations, int keyBits) {
    if (keyBits != 128 && keyBits != 192 && keyBits != 256) throw ArgumentError("keyBits", "A key has 128, 192 or 256 bits.");
    CipherKeys keys;
    keys.KeyBits = keyBits;
    std::array<std::uint8_t, 48> bytes;  // the key, of up to 32 bytes, then the IV
    if (PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()), salt.data(), static_cast<int>(salt.size()), iterations,
                          EVP_sha1(), keyBits / 8 + static_cast<int>(keys.Iv.size()), bytes.data()) != 1)
        throw InvalidOperationError("The cipher's keys cannot be derived.");
    const auto* const keyTail = bytes.begin() + keys.Key.size();
    const auto* const iv = bytes.begin() + keyBits / 8;
    std::copy_n(bytes.begin(), keys.Key.size(), keys.Key.begin());
    std::copy(keyTail, iv, keys.KeyTail.begin());
    std::copy_n(iv, keys.Iv.size(), keys.Iv.begin());
    return keys;
}

std::string EncryptText(std::string_view text, const CipherKeys& keys) {
    std::optional<std::string> bytes = ApplyCipher(text, keys, Encrypting);
    if (!bytes) throw InvalidOperationError("The text cannot be encrypted.");
    return *std::move(bytes);
}

std::optional<std::string> DecryptText(std::string_view bytes, const CipherKeys& keys) {
    std::optional<std::string> text = ApplyCipher(bytes, keys, Decrypting);
    // About one wrong key in 250 results in a valid padding by chance, but hardly ever in valid UTF-8.
    if (text && !IsUtf8(*text)) return {};
    return text;
}

std::string ToBase64(std::string_view bytes) {
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // EVP_EncodeBlock also writes a terminating zero
    text.resize(static_cast<std::size_t>(EVP_EncodeBlock(Bytes(text), Bytes(bytes), static_cast<int>(bytes.size()))));
    return text;
}

std::optional<std::string> FromBase64(std::string_view text) {
    static constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    const std::size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    if (text.size() % 4 != 0 || text.substr(0, text.size() - padding).find_first_not_of(digits) != text.npos) return {};
    std::string bytes(text.size() / 4 * 3, '\0');
    if (EVP_DecodeBlock(Bytes(bytes), Bytes(text), static_cast<int>(text.size())) < 0) return {};
    bytes.resize(bytes.size() - padding);
    return bytes;
}

std::string Md5(std::string_view bytes) {
    std::array<unsigned char, 16> digest;
    if (EVP_Digest(bytes.data(), bytes.size(), digest.data(), nullptr, EVP_md5(), nullptr) != 1)
        throw InvalidOperationError("The checksum cannot be computed.");
    static constexpr std::string_view digits = "0123456789ABCDEF";
    std::string text;
    for (const unsigned char byte : digest) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

void FillRandom(std::span<std::uint8_t> bytes) {
    if (RAND_bytes(bytes.data(), static_cast<int>(bytes.size())) != 1) throw InvalidOperationError("The system gives no random numbers.");
}

}  // namespace Engine
