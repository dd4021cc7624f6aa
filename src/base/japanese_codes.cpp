#include "base/japanese_codes.h"

#include "base/formatter.h"
#include "base/language.h"
#include "base/scanner.h"
#include "base/text_codec.h"

namespace {

// The two top bits of a packed character tell its code set, as the code-set bits of a wide character do.
constexpr unsigned upper_mark = 0x8000, lower_mark = 0x80;
constexpr wchar_t upper_bit = 0x20000000, lower_bit = 0x10000000;

constexpr char shift_to_set_2 = '\x8E', shift_to_set_3 = '\x8F';

int japanese_conversion;

// Asked once: text that was packed in one language is unpacked in the same.
bool is_russian() {
    static int language = -1;
    if (language == -1) language = get_language();
    return language == language_russian;
}

char high_byte(unsigned code) {
    return static_cast<char>(code >> 8);
}
char low_byte(unsigned code) {
    return static_cast<char>(code);
}

} // namespace

int euc_wc2mb(char *buf, unsigned code16) {
    switch (code16 & (upper_mark | lower_mark)) {
    case upper_mark | lower_mark:
        buf[0] = high_byte(code16);
        buf[1] = low_byte(code16);
        return 2;
    case upper_mark:
        buf[0] = shift_to_set_3;
        buf[1] = high_byte(code16);
        buf[2] = low_byte(code16 | lower_mark);
        return 3;
    case lower_mark:
        buf[0] = shift_to_set_2;
        buf[1] = low_byte(code16);
        return 2;
    default:
        buf[0] = low_byte(code16 & 0x7F);
        return 1;
    }
}

int euc_mb2wc(unsigned short *out, const char *bytes, int len) {
    const auto *b = reinterpret_cast<const unsigned char *>(bytes);
    if (len < 1 || len < kov_csetlen(b[0])) return 0;
    const int length = kov_csetlen(b[0]);
    // A character that the end of the text cuts gives its last byte alone.
    if (length > 1 && b[length - 1] == 0) {
        *out = b[length - 2];
        return length - 1;
    }
    if (length == 1)
        *out = b[0];
    else if (length == 3)
        *out = static_cast<unsigned short>(b[1] << 8 | (b[2] & 0x7F));
    else if (bytes[0] == shift_to_set_2)
        *out = b[1];
    else
        *out = static_cast<unsigned short>(b[0] << 8 | b[1]);
    return length;
}

int wc32towc16(wchar_t *c) {
    if (!(*c & codec_code_set_bits)) return 1;
    unsigned low = *c & 0x7F, high = *c >> 7 & 0x7F;
    if (low && (*c & lower_bit)) low |= 0x80;
    if (high && (*c & upper_bit)) high |= 0x80;
    *c = static_cast<wchar_t>(is_russian() ? low : high << 8 | low);
    return 1;
}

int wc16towc32(wchar_t *c) {
    const auto code = static_cast<unsigned>(*c);
    wchar_t wide = static_cast<wchar_t>((code >> 8 & 0x7F) << 7 | (code & 0x7F));
    if (code & lower_mark) wide |= lower_bit;
    if (code & (is_russian() ? lower_mark : upper_mark)) wide |= upper_bit;
    *c = wide;
    return 1;
}

unsigned wc_jis2euc(unsigned code) {
    return code > 255 ? code | 0x8080 : code;
}
unsigned wc_euc2jis(unsigned code) {
    return code > 255 ? code & 0x7F7F : code;
}

void jis2sjis(unsigned char *b1, unsigned char *b2) {
    if (*b1 == 0) return;
    const int first = *b1, second = *b2;
    *b1 = static_cast<unsigned char>(((first + 1) >> 1) + (first <= 0x5E ? 0x70 : 0xB0));
    *b2 = static_cast<unsigned char>(second + (first % 2 == 0 ? 0x7E : second < 0x60 ? 0x1F : 0x20));
}

void sjis2jis(unsigned char *s1, unsigned char *s2) {
    if (*s1 == 0) return;
    const int first = *s1, second = *s2;
    *s1 = static_cast<unsigned char>(2 * first - (first < 0xA0 ? 0xE0 : 0x160) - (second < 0x9F ? 1 : 0));
    *s2 = static_cast<unsigned char>(second - (second > 0x9E ? 0x7E : second >= 0x80 ? 0x20 : 0x1F));
}

int hexjistowc(wchar_t *c, const char *text) {
    unsigned high, low;
    *c = 0;
    if (get_language() != language_japanese || kov_sscanf(text, "%2x%2x", &high, &low) != 2) return 0;
    if (high > 0) {
        high |= 0x80;
        low |= 0x80;
    }
    *c = static_cast<wchar_t>(high << 8 | low);
    return wc16towc32(c);
}

int wctohexjis(char *buf, const wchar_t *c) {
    const bool is_japanese = get_language() == language_japanese;
    wchar_t packed = is_japanese ? *c : L'\0';
    wc32towc16(&packed);
    unsigned code = packed & 0xFFFF;
    if (code >> 8 > 0x80) code &= 0x7F7F;
    kov_sprintf(buf, "%04x", code);
    return is_japanese;
}

int set_japanese_for_wchar_conv(int flag) {
    return japanese_conversion = flag;
}
int get_japanese_for_wchar_conv() {
    return japanese_conversion;
}
