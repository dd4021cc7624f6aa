#include "base/text_cipher.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <string>

namespace {

// Between a number and eight bytes whose bits are numbered from the lowest one, as the cipher numbers them.
std::string to_block(std::uint64_t number) {
    std::string block(8, '\0');
    for (int bit = 0; bit < 64; bit++)
        block[bit / 8] |= static_cast<char>((number >> (63 - bit) & 1) << bit % 8);
    return block;
}
std::uint64_t to_number(const std::string &block) {
    std::uint64_t number = 0;
    for (int bit = 0; bit < 64; bit++)
        number = number << 1 | (block[bit / 8] >> bit % 8 & 1);
    return number;
}

std::string encrypted(const char *text) {
    char out[200];
    tlmEncrypt(text, out);
    return out;
}

class TextCipher : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(tlm_set_cipher_key("abcdefgh"), 1); }
    void TearDown() override { tlm_set_cipher_key(nullptr); }
};

} // namespace

// Known answers of the Data Encryption Standard. Key bits 1 and 9 are equal in these keys, which makes the cipher's own
// key selection the same as the standard's.
TEST_F(TextCipher, ComponentsAreThoseOfTheStandard) {
    constexpr struct {
        std::uint64_t key, plain, cipher;
    } cases[] = {
        {0x133457799BBCDFF1, 0x0123456789ABCDEF, 0x85E813540F0AB405},
        {0x0131D9619DC1376E, 0x5CD54CA83DEF57DA, 0x7A389D10354BD271},
        {0x3849674C2602319E, 0x51454B582DDF440A, 0x7178876E01F19B2A},
        {0x0113B970FD34F2CE, 0x059B5E0851CF143A, 0x86A560F10EC6D85B},
        {0x0170F175468FB5E6, 0x0756D8E0774761D2, 0x0CD3DA020021DC09},
        {0x43297FAD38E373FE, 0x762514B829BF486A, 0xEA676B2CB7DB2B7A},
        {0x04689104C2FD3B2F, 0x26955F6835AF609A, 0x5C513C9C4886C088},
        {0x1F08260D1AC2465E, 0x6B056E18759F5CCA, 0xEF1BF03E5DFA575A},
        {0x584023641ABA6176, 0x004BD6EF09176062, 0x88BF0DB6D70DEE56},
        {0x025816164629B007, 0x480D39006EE762F2, 0xA1F9915541020B56},
        {0x49793EBC79B3258F, 0x437540C8698F3CFA, 0x6FBF1CAFCFFD0556},
        {0x1C587F1C13924FEF, 0x305532286D6F295A, 0x63FAC0D034D9F793},
    };
    for (const auto &[key, plain, cipher] : cases) {
        std::string block = to_block(plain);
        dEncrypt(block.data(), to_block(key).data(), block.data());
        EXPECT_EQ(to_number(block), cipher) << std::hex << key;
    }
}

TEST_F(TextCipher, FirstKeyBitIsNotUsedAndTheNinthCounts) {
    const std::string with_key_a = encrypted("a secret");
    tlm_set_cipher_key("`bcdefgh"); // differs from the key before in the lowest bit of its first byte
    EXPECT_EQ(encrypted("a secret"), with_key_a);
    tlm_set_cipher_key("accdefgh");
    EXPECT_NE(encrypted("a secret"), with_key_a);
}

TEST_F(TextCipher, BlanksFillTheLastBlock) {
    const struct {
        const char *text;
        std::size_t digits;
    } cases[] = {{"", 0}, {"12345678", 16}, {"123456789", 32}};
    for (const auto &[text, digits] : cases)
        EXPECT_EQ(encrypted(text).size(), digits) << text;
    EXPECT_EQ(encrypted("123"), encrypted("123     "));
    EXPECT_EQ(encrypted("12345678"), encrypted("123456789").substr(0, 16));
    EXPECT_EQ(encrypted("12345678").find_first_not_of("0123456789abcdef"), std::string::npos);
}

TEST_F(TextCipher, AnArrayGetsTheBlocksItHasRoomFor) {
    const char *text = "1234567890123456";
    char out[32];
    EXPECT_EQ(tlmEncrypt(text, out), text + 8);
    EXPECT_EQ(out, encrypted("12345678"));
}

TEST_F(TextCipher, NothingIsEncipheredWithoutAKey) {
    EXPECT_EQ(tlm_set_cipher_key("short"), 0);
    EXPECT_EQ(encrypted("a secret"), "");
}
