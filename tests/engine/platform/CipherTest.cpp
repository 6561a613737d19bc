#include "engine/platform/Cipher.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/core/Error.h"

namespace Engine {
namespace {

CipherKeys SampleKeys() {
    std::array<std::uint8_t, 16> salt;
    for (int i = 0; i < 16; ++i) salt[i] = static_cast<std::uint8_t>(7 * i + 1);
    return DeriveCipherKeys("a1b2c3d456", salt, 2);
}

// Players' saves are encrypted in this way, so later versions must produce the same keys and bytes.
TEST(Cipher, KeysAndEncryptedBytesNeverChange) {
    const CipherKeys keys = SampleKeys();
    const CipherKeys expected{{0x69, 0xc8, 0xab, 0x00, 0xcf, 0x47, 0xf6, 0xaa, 0x41, 0x97, 0x02, 0x33, 0x5b, 0xb5, 0x61, 0x4c},
                              {0x75, 0x1c, 0xdd, 0xc0, 0x1b, 0xab, 0x28, 0x53, 0x1a, 0x38, 0xaf, 0x9e, 0xb5, 0x01, 0x27, 0xbc}};
    EXPECT_EQ(keys.Key, expected.Key);
    EXPECT_EQ(keys.Iv, expected.Iv);
    const std::string text = "{\"a\":1,\"t\":\"\u00E9\"}";
    EXPECT_EQ(ToBase64(EncryptText(text, keys)), "sZ0T0AEJ+sSHLLJrgD+HrfdgDzZqHpS9QjX5qokY4PI=");
    EXPECT_EQ(DecryptText(EncryptText(text, keys), keys), text);
    EXPECT_EQ(DecryptText(EncryptText("", keys), keys), "");
}

TEST(Cipher, KeysCanHave192Or256Bits) {
    const std::array<std::uint8_t, 2> salt{1, 2};
    const CipherKeys shorter = DeriveCipherKeys("word", salt, 2);
    constexpr std::size_t shorterSize = 16;
    for (const int bits : {192, 256}) {
        const CipherKeys keys = DeriveCipherKeys("word", salt, 2, bits);
        EXPECT_TRUE(std::equal(keys.Key.begin(), keys.Key.begin() + shorterSize, shorter.Key.begin()));
        EXPECT_EQ(keys.Key[shorterSize], shorter.Iv[0]) << "all key lengths use the bytes of the same sequence";
        EXPECT_EQ(DecryptText(EncryptText("text", keys), keys), "text");
        CipherKeys withOtherLastByte = keys;
        ++withOtherLastByte.Key[bits / 8 - 1];
        EXPECT_NE(EncryptText("text", keys), EncryptText("text", withOtherLastByte)) << "the whole key is used";
    }
    EXPECT_THROW(DeriveCipherKeys("word", salt, 2, 64), ArgumentError);
}

TEST(Cipher, DoesNotDecryptWithWrongKeysOrDamagedBytes) {
    const CipherKeys keys = SampleKeys();
    const std::string bytes = EncryptText(std::string(200, 'x'), keys);
    for (int i = 0; i < 2000; ++i) {
        CipherKeys wrong;
        FillRandom(wrong.Key);
        FillRandom(wrong.Iv);
        ASSERT_FALSE(DecryptText(bytes, wrong));
    }
    for (const std::string_view damaged : {std::string_view(), std::string_view("{\"a\":1}"), std::string_view(bytes).substr(1)})
        EXPECT_FALSE(DecryptText(damaged, keys));
}

TEST(Cipher, RejectsInvalidBase64) {
    struct {
        std::string_view Bytes, Text;
    } const rows[] = {{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xFB\xFF", "+/8="}};
    for (const auto& row : rows) {
        EXPECT_EQ(ToBase64(row.Bytes), row.Text);
        EXPECT_EQ(FromBase64(row.Text), row.Bytes);
    }
    for (const std::string_view text : {"Zg", "Zg=", "Zm9v\n", "    Zm9v", "Zg==Zg==", "Z===", "====", "Zm-_", "AB=DAAAA"})
        EXPECT_FALSE(FromBase64(text)) << text;
}

}  // namespace
}  // namespace Engine
