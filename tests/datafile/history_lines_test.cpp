#include "dash_style.h"
#include "data_files.h"

#include "base/memory_blocks.h"

TEST(HistoryLines, AreCollectedUpToTheirMaximum) {
    temporary_directory dir;
    write_data_file("a.lsl", 887,
                    "##1.0,first,today,said nothing\n#! ,step,x\n#comment\n##2.0,second\n##3.0," +
                        std::string(100, 'x') + "\n0 Style ->\n1 mask 4\n");
    for (const int most : {0, 1, 9}) {
        set_max_versions(most);
        ugc_history_line *versions = nullptr, *sequences = nullptr, *last;
        ugc_file *file = ugc_open_input(L"a.lsl", ugc_linestyle, &versions, &sequences);
        ASSERT_TRUE(file);
        EXPECT_EQ(file->pending_level, 0);
        ugc_close_input(file);
        int count;
        EXPECT_EQ(get_last_seq(sequences, &last, &count), 1);
        EXPECT_STREQ(last->second, L"step");
        EXPECT_STREQ(last->fourth, L"");
        EXPECT_EQ(get_last_version(versions, &last, &count), 1);
        EXPECT_EQ(count, std::min(most + 1, 3));
        EXPECT_STREQ(versions->first, L"1.0");
        EXPECT_STREQ(versions->third, L"today");
        EXPECT_STREQ(versions->fourth, L"said nothing");
        EXPECT_LE(std::wcslen(last->second), 31);
        for (ugc_history_line *list : {versions, sequences})
            while (ugc_history_line *line = list) {
                list = line->next;
                relmem(&line);
            }
    }
    set_max_versions(0);
}
