#include "data_files.h"

#include "base/growable_array.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

struct lists {
    int *grown;
    int length;
    double *counted;
    int fixed[3];
    int after;
};
dd_entry list_fields[] = {
    {.name = "grown", .flags = dd_integer | dd_growable, .offset = offsetof(lists, grown)},
    {.name = "length", .flags = dd_integer, .default_text = "2", .offset = offsetof(lists, length)},
    {.name = "counted", .flags = dd_double | dd_counted, .count_field = "length", .offset = offsetof(lists, counted)},
    {.name = "fixed", .flags = dd_integer | dd_fixed, .dimensions = {3}, .offset = offsetof(lists, fixed)},
    {.name = "after", .flags = dd_integer, .offset = offsetof(lists, after)},
};
dd_entry list_record = {
    .name = "Record", .flags = dd_pointer, .size = sizeof(lists), .sub_table = list_fields, .sub_count = 5};

} // namespace

// Each version had its own rule for which arrays stand in rows, and how their lengths are told.
TEST(OldVersions, HaveTheirArraysRead) {
    temporary_directory dir;
    const std::string lengths = "1 ugc_xar_len 2,0\n", count = "1 length 2\n";
    const std::string grown_lines = "2 grown 5\n2 grown 6\n", grown_row = "2 grown 5,6\n";
    const std::string counted_lines = "2 counted 1.5\n2 counted 2.5\n", counted_row = "2 counted 1.5,2.5\n";
    const std::string fixed_lines = "2 fixed 1\n2 fixed 1\n2 fixed 3\n", fixed_row = "2 fixed 2*1,3\n";
    struct {
        int version;
        std::string body;
    } const cases[] = {
        {9, "1 grown x\n" + grown_lines + count + "1 counted x\n" + counted_lines + "1 fixed x\n" + fixed_lines},
        {10,
         lengths + "1 grown x\n" + grown_lines + count + "1 counted x\n" + counted_lines + "1 fixed x\n" + fixed_lines},
        {19,
         lengths + "1 grown x\n" + grown_lines + count + "1 counted x\n" + counted_lines + "1 fixed x\n" + fixed_row},
        {25,
         lengths + "1 grown x\n" + grown_lines + count + "1 counted x\n" + counted_lines + "1 fixed x\n" + fixed_row},
        {27, "1 grown [2]\n" + grown_row + count + "1 counted [2]\n" + counted_row + "1 fixed [3]\n" + fixed_row},
        {27,
         "1 grown [2]\n" + grown_row + "1 counted x\n" + counted_row + "1 fixed x\n" + fixed_row}, // the usual count
        {28, "1 grown [2]\n" + grown_row + "1 counted [2]\n" + counted_row + "1 fixed [3]\n" + fixed_row},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.version);
        write_data_file("a.lsl", c.version, "0 Record ->\n" + c.body + "1 after 8\n");
        lists *read;
        ASSERT_EQ(read_record(L"a.lsl", &list_record, &read), 0);
        EXPECT_THAT(xar_elements(read->grown), ElementsAre(5, 6));
        ASSERT_EQ(read->length, 2);
        EXPECT_THAT(std::span(read->counted, 2), ElementsAre(1.5, 2.5));
        EXPECT_THAT(read->fixed, ElementsAre(1, 1, 3));
        EXPECT_EQ(read->after, 8);
    }
}

TEST(OldVersions, HaveArraysWithoutElements) {
    temporary_directory dir;
    for (const int version : {9, 19, 27, 887}) {
        write_data_file("a.lsl", version, "0 Record ->\n1 grown NULL\n1 fixed NULL\n1 after 8\n");
        lists *read;
        EXPECT_EQ(read_record(L"a.lsl", &list_record, &read), 0);
        EXPECT_EQ(read->grown, nullptr);
        EXPECT_EQ(read->after, 8);
    }
    write_data_file("a.lsl", 887, "0 Record ->\n1 length 2\n1 counted [0]\n");
    lists *read;
    EXPECT_EQ(read_record(L"a.lsl", &list_record, &read), 0);
    EXPECT_EQ(read->length, 0);
}

TEST(OldVersions, AreReadAsTheyAreWritten) {
    temporary_directory dir;
    double counted[] = {1.5, 2.5};
    lists all = {kept(array_to_xarray(std::vector{5, 6}.data(), 2, 1)), 2, counted, {1, 1, 3}, 8};
    for (const int version : {0, 1, 10, 11, 19, 20, 25, 27, 28, 164, 165, 707, 708, 887})
        for (const int compact : {0, 1}) {
            SCOPED_TRACE(testing::Message() << version << (compact ? " compact" : ""));
            ugc_set_type_default(compact);
            ugc_file *file = ugc_open_output(L"a.prt.1", ugc_part, version);
            EXPECT_EQ(ugc_writestruct(file, 0, &list_record, &all) < 0, false);
            EXPECT_EQ(ugc_close_output(file), 0);

            file = ugc_open_input(L"a.prt.1", ugc_part);
            ASSERT_TRUE(file);
            ugc_line line;
            ugc_gets(file, line, 0);
            lists *read = nullptr;
            EXPECT_EQ(ugc_readstruct(file, 1, &list_record, &read), 0);
            EXPECT_EQ(ugc_diffstruct(&list_record, &all, kept(read), 1, 0), 0);
            ugc_close_input(file);
        }
    EXPECT_FALSE(ugc_open_output(L"a.prt.1", ugc_part, -2)); // would be a link
}
