/*
 * Checks the lookup between file extensions and object type numbers in both directions, with
 * narrow and wide characters, and the file name patterns that are built from a list of types.
 */
#include "files/vzo/object_types.h"

#include <gmock/gmock.h>

TEST(ObjectTypes, TheFirstRowOfAnExtensionStandsForIt) {
    const struct {
        const char *extension;
        const wchar_t *wide;
        int type;
        bool is_object;
    } cases[] = {
        {"prt", L"prt", 2, true},   {"SEC", L"Sec", 11, true}, // 7 and 16 share it
        {"int", L"int", 124, true}, {"dir", L"dir", -5, true},    {"fmd", L"fmd", 412, true},
        {"", L"", -1, false},       {"prtx", L"prtx", -2, false}, {nullptr, nullptr, -2, false},
    };
    for (const auto &row : cases) {
        EXPECT_EQ(extension_to_type(row.extension), row.type);
        EXPECT_EQ(ext_to_type(row.wide), row.type);
        EXPECT_EQ(is_obj_extension(row.wide), row.is_object);
    }
    // Type 16 gives SEC, but SEC gives 11, so a number that goes through its extension and back
    // need not stay the same.
    EXPECT_STREQ(type_to_extension(16), "SEC");
    EXPECT_STREQ(object_extension(10016), L"XAS");
    EXPECT_STREQ(object_extension(5), L"");
}

TEST(ObjectTypes, APatternFindsTheFilesOfAllTypesAskedFor) {
    const int types[] = {2, 1};
    EXPECT_STREQ(get_object_extension_filter(types, 1), "*.PRT*");
    EXPECT_STREQ(get_object_extension_filter(types, 2), "*{.PRT,.ASM}*");
}
