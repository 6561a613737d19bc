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

// Writes the encrypted or decrypted input to `output`. Returns the number of written bytes, or nullopt after an error.
std::optional<int> WriteOutput(EVP_CIPHER_CTX* context, std::string_view input, const CipherKeys& keys, Direction direction,
                               std::string& output) {
    constexpr int success = 1;
    const int initResult = EVP_CipherInit_ex2(context, CipherFor(keys.KeyBits), keys.Key.data(), keys.Iv.data(), direction, nullptr);
    if (initResult != success) return {};

    int writtenSize = 0;
    const int updateResult = EVP_CipherUpdate(context, Bytes(output), &writtenSize, Bytes(input), static_cast<int>(input.size()));
    if (updateResult != success) return {};

    // The last block is written separately.
    int lastBlockSize = 0;
    const int finalResult = EVP_CipherFinal_ex(context, Bytes(output) + writtenSize, &lastBlockSize);
    if (finalResult != success) return {};
    return writtenSize + lastBlockSize;
}

// Encrypts or decrypts the input. Returns nullopt if this fails, for example because of a wrong padding.
std::optional<std::string> ApplyCipher(std::string_view input, const CipherKeys& keys, Direction direction) {
    const std::unique_ptr<EVP_CIPHER_CTX, FreeContext> context(EVP_CIPHER_CTX_new());
    std::string output(input.size() + BlockSize, '\0');  // encrypting adds up to one block of padding
    const std::optional<int> outputSize = WriteOutput(context.get(), input, keys, direction, output);
    if (!outputSize) {
        ERR_clear_error();  // otherwise, OpenSSL would keep the error, and later calls on this thread could report it
        return {};
    }

    output.resize(static_cast<std::size_t>(*outputSize));
    return output;
}

}  // namespace

static void DeriveBytes(std::string_view password, std::span<const std::uint8_t> salt, int iterations, std::span<std::uint8_t> output) {
    const int result = PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()), salt.data(), static_cast<int>(salt.size()),
                                         iterations, EVP_sha1(), static_cast<int>(output.size()), output.data());
    if (result != 1) throw InvalidOperationError("The cipher's keys cannot be derived.");
}

CipherKeys DeriveCipherKeys(std::string_view password, std::span<const std::uint8_t> salt, int iterations, int keyBits) {
    if (keyBits != 128 && keyBits != 192 && keyBits != 256) throw ArgumentError("keyBits", "A key has 128, 192 or 256 bits.");
    CipherKeys keys;
    keys.KeyBits = keyBits;

    // Derive the bytes of the key, followed by those of the IV.
    const std::size_t keySize = static_cast<std::size_t>(keyBits) / 8;
    std::array<std::uint8_t, 48> buffer;  // large enough for a key with 256 bits and the IV
    const std::span keyAndIv = std::span(buffer).first(keySize + keys.Iv.size());
    DeriveBytes(password, salt, iterations, keyAndIv);

    std::ranges::copy(keyAndIv.first(keySize), keys.Key.begin());
    std::ranges::copy(keyAndIv.subspan(keySize), keys.Iv.begin());
    return keys;
}

std::string EncryptText(std::string_view text, const CipherKeys& keys) {
    std::optional<std::string> bytes = ApplyCipher(text, keys, Encrypting);
    if (!bytes) throw InvalidOperationError("The text cannot be encrypted.");
    return *std::move(bytes);
}

std::optional<std::string> DecryptText(std::string_view bytes, const CipherKeys& keys) {
    std::optional<std::string> text = ApplyCipher(bytes, keys, Decrypting);
    // A wrong key can produce a valid padding by chance, but hardly ever valid UTF-8.
    if (text && !IsUtf8(*text)) return {};
    return text;
}

std::string ToBase64(std::string_view bytes) {
    const std::size_t encodedSize = (bytes.size() + 2) / 3 * 4;
    std::string text(encodedSize + 1, '\0');  // EVP_EncodeBlock also writes a terminating zero
    EVP_EncodeBlock(Bytes(text), Bytes(bytes), static_cast<int>(bytes.size()));
    text.resize(encodedSize);
    return text;
}

static std::size_t Base64PaddingSize(std::string_view text) {
    if (text.ends_with("==")) return 2;
    return text.ends_with('=') ? 1 : 0;
}

std::optional<std::string> FromBase64(std::string_view text) {
    static constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    const std::size_t paddingSize = Base64PaddingSize(text);
    const std::string_view unpadded = text.substr(0, text.size() - paddingSize);
    const bool hasOnlyDigits = unpadded.find_first_not_of(digits) == unpadded.npos;
    if (text.size() % 4 != 0 || !hasOnlyDigits) return {};

    // Every four digits stand for three bytes.
    std::string bytes(text.size() / 4 * 3, '\0');
    const int decodedSize = EVP_DecodeBlock(Bytes(bytes), Bytes(text), static_cast<int>(text.size()));
    if (decodedSize < 0) return {};
    bytes.resize(bytes.size() - paddingSize);  // EVP_DecodeBlock also decodes the padding, as zeros
    return bytes;
}

std::string Md5(std::string_view bytes) {
    std::array<unsigned char, 16> digest;
    if (EVP_Digest(bytes.data(), bytes.size(), digest.data(), nullptr, EVP_md5(), nullptr) != 1)
        throw InvalidOperationError("The checksum cannot be computed.");

    // Write each byte as two hexadecimal digits.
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
