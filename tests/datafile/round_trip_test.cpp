#include "dash_style.h"

#include "../temporary_directory.h"

TEST(DataFiles, GiveBackWhatWasWritten) {
    temporary_directory dir;
    double dashes[] = {1, 1, 1, 2.5, 0.1, 1.0 / 3};
    dash_style style = {L"long dash", L"ON/OFF DASHES", 1.5, 6, dashes, 3, 0};
    ugc_file *file = ugc_open_output(L"a.lsl", ugc_linestyle, 887);
    ASSERT_TRUE(file);
    ugc_writestruct(file, 0, &dash_style_record, &style);
    EXPECT_EQ(ugc_close_output(file), 0);
    file = ugc_open_input(L"a.lsl", ugc_linestyle);
    ASSERT_TRUE(file);
    ugc_line text;
    EXPECT_STREQ(ugc_gets(file, text, 0), "1 ->");
    dash_style *read = nullptr;
    EXPECT_EQ(ugc_readstruct(file, 1, &dash_style_record, &read), 0);
    EXPECT_EQ(read->dash_count, 6);
    EXPECT_EQ(ugc_diffstruct(&dash_style_record, &style, read, 1, 0), 0);
    EXPECT_EQ(ugc_close_input(file), 0);
}
