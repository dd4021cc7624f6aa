#include "datafile/value_text.h"

#include "datafile/field_descriptor.h"
#include "datafile/vax_floats.h"

#include <gmock/gmock.h>

#include <bit>
#include <cmath>
#include <cstdint>
#include <limits>

namespace {

template <class Value> std::string text_of(int flags, const Value &value, int form = ugc_hexadecimal_floats) {
    char text[ugc_number_room];
    const int usual = ugc_set_floating_format(form);
    EXPECT_EQ(ugc_format(text, flags, &value), 1);
    ugc_set_floating_format(usual);
    return text;
}

// The value that a text leaves where 77 was before.
template <class Value> Value value_of(int flags, const char *text, int form = ugc_hexadecimal_floats) {
    Value value = 77;
    const int usual = ugc_set_floating_format(form);
    ugc_assign(text, flags, &value);
    ugc_set_floating_format(usual);
    return value;
}

double from_bits(std::uint64_t bits) {
    return std::bit_cast<double>(bits);
}

} // namespace

TEST(ValueTexts, KeepTheBytesOfDoubles) {
    struct {
        double value;
        const char *text;
        double read;
    } const cases[] = {
        {0, "0", 0},
        {1, "3FF", 1},
        {-2, "C", -2},
        {1.0 / 3, "3FD5R", 1.0 / 3},
        {0.1, "3FB9R", from_bits(0x3FB9999999999999)},
        {from_bits(0x3FEFFFFFFFFFFFFF), "3FF", 1},
        {from_bits(0x3FF9FFFFFFFFFFFF), "3FFA", 1.625},
        {from_bits(0x3FF0000000000010), "3FF000000000001", from_bits(0x3FF0000000000010)},
        {from_bits(0x3FF0000000000001), "3FF", 1},
        {from_bits(0x3FF123456789ABCD), "3FF123456789ABCD", from_bits(0x3FF123456789ABCD)},
        {from_bits(0x3FF1234567895555), "3FF1234567895R", from_bits(0x3FF1234567895555)},
        {from_bits(0x3FF123456789FFFF), "3FF123456789FR", from_bits(0x3FF123456789FFFF)},
        {from_bits(0x3FF1234567890000), "3FF123456789", from_bits(0x3FF1234567890000)},
        {1e-16, "0", 0},
        {1e300, "46293E5939A08CEA", 1e30},
        {-std::numeric_limits<double>::infinity(), "C6293E5939A08CEA", -1e30},
    };
    for (const auto &c : cases) {
        EXPECT_EQ(text_of(dd_double, c.value), c.text);
        EXPECT_EQ(value_of<double>(dd_double, c.text), c.read) << c.text;
    }
    for (const std::uint64_t bits : {0x7FF8000000000000u, 0x7FFFFFFFFFFFFFFFu, UINT64_MAX})
        EXPECT_TRUE(std::isnan(value_of<double>(dd_double, text_of(dd_double, from_bits(bits)).c_str())));
    EXPECT_EQ(text_of(dd_float, 0.1f), "3DCR"); // of 3DCCCCCD
    EXPECT_EQ(text_of(dd_float, 123.456f), "42F6E979");
    EXPECT_EQ(text_of(dd_float, 0.5f), "3F");
    EXPECT_EQ(value_of<float>(dd_float, "42F6E979"), 123.456f);
    EXPECT_EQ(value_of<float>(dd_float, "3F"), 0.5f);
}

TEST(ValueTexts, MayBeDecimal) {
    EXPECT_EQ(text_of(dd_double, 1.5, ugc_decimal_floats), "1.5");
    EXPECT_EQ(text_of(dd_double, 100.0, ugc_decimal_floats), "100.");
    EXPECT_EQ(text_of(dd_double, -1e-16, ugc_decimal_floats), "0.");
    EXPECT_EQ(text_of(dd_double, 1e31, ugc_decimal_floats), "1.000000e+31");
    EXPECT_EQ(text_of(dd_float, 0.25f, ugc_decimal_floats), "0.25");
    for (const char *text : {"1.5", " +1.5", "15e-1"})
        EXPECT_EQ(value_of<double>(dd_double, text, ugc_decimal_floats), 1.5) << text;
    EXPECT_EQ(value_of<double>(dd_double, "1.5"), 1.5); // also where the hexadecimal form is expected
    EXPECT_EQ(value_of<double>(dd_double | dd_decimal, "100"), 100);
    EXPECT_EQ(value_of<double>(dd_double, "x", ugc_decimal_floats), 77);
}

TEST(ValueTexts, KeepIntegersOfEverySize) {
    EXPECT_EQ(text_of<std::int32_t>(dd_integer, INT32_MIN), "-2147483648");
    EXPECT_EQ(text_of<std::uint16_t>(dd_unsigned_short, 65535), "65535");
    EXPECT_EQ(value_of<std::int32_t>(dd_integer_9, "-2147483648"), INT32_MIN);
    EXPECT_EQ(value_of<std::int32_t>(dd_integer, "99999999999"), INT32_MAX);
    EXPECT_EQ(value_of<std::int32_t>(dd_integer_11, "none"), 77);
    EXPECT_EQ(value_of<std::int16_t>(dd_short, "-32768"), INT16_MIN);
    EXPECT_EQ(value_of<std::uint16_t>(dd_unsigned_short, "65535"), 65535);
    EXPECT_EQ(value_of<std::uint8_t>(dd_byte, "255"), 255);
    EXPECT_EQ(value_of<char>(dd_character, ""), '\0');
}

TEST(ValueTexts, CutStringsToTheirRoom) {
    char narrow[4];
    wchar_t wide[4];
    EXPECT_EQ(ugc_assign("12345", dd_string, narrow, 4), 1);
    EXPECT_EQ(ugc_assign("12345", dd_wide_string, wide, 4), 1);
    EXPECT_STREQ(narrow, "123");
    EXPECT_STREQ(wide, L"123");
    EXPECT_EQ(ugc_assign(nullptr, dd_string, narrow, 4), 1);
    EXPECT_STREQ(narrow, "");
}

TEST(VaxFloats, KeepTheirValue) {
    struct {
        unsigned char vax[8], ieee[8];
    } const cases[] = {
        {{0x80, 0x40, 0, 0, 0, 0, 0, 0}, {0x3F, 0xF0, 0, 0, 0, 0, 0, 0}},                                     // 1
        {{0x20, 0xC1, 0, 0, 0, 0, 0, 0}, {0xC0, 0x04, 0, 0, 0, 0, 0, 0}},                                     // -2.5
        {{0xAA, 0x3F, 0xAA, 0xAA, 0xAA, 0xAA, 0xA8, 0xAA}, {0x3F, 0xD5, 0x55, 0x55, 0x55, 0x55, 0x55, 0x55}}, // 1/3
        {{}, {}},
    };
    for (const auto &c : cases) {
        unsigned char result[8];
        vax_to_ieee(c.vax, result);
        EXPECT_THAT(result, testing::ElementsAreArray(c.ieee));
        ieee_to_vax(c.ieee, result);
        EXPECT_THAT(result, testing::ElementsAreArray(c.vax));
    }
    unsigned char bytes[4] = {0x20, 0xC1, 0, 0};
    f_vax_to_ieee(bytes, bytes);
    EXPECT_THAT(bytes, testing::ElementsAre(0xC0, 0x20, 0, 0));
    f_ieee_to_vax(bytes, bytes);
    EXPECT_THAT(bytes, testing::ElementsAre(0x20, 0xC1, 0, 0));
}
