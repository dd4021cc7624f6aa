#include "files/search/search_options.h"

#include "files/search/object_search_list.h"
#include "support/captured_output.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

TEST(SearchOptions, AddDirectoriesToTheSearchForObjects) {
    const temporary_directory here{"a/", "b/", "c/", "d/"};
    const std::wstring top = here.path.wstring() + L"/";
    write_file("b/search.kov", "c\n\n" + std::string(300, ';') + "a;" + here.path.string() + "/d");
    expect_in_child([&] {
        EXPECT_EQ(get_search_path(), nullptr);
        file_path_search_new(0, L"a");
        EXPECT_STREQ(get_search_path(), (top + L"a/").c_str());
        EXPECT_EQ(process_search_path_file(0, L"b/"), 1);
        EXPECT_EQ(get_search_path(), top + L"a/ " + top + L"c/ " + top + L"a/ " + top + L"d/");
        EXPECT_STREQ(object_search_list(), "CURRENT_DIR,USR_OBJECT_DIR,KOV_PROJECT_DIR,KOV_DEF_SEARCH,");
        EXPECT_EQ(printed_by([] { process_search_path_file(0, L"c/"); }), "WARNING: Invalid search path file.\n");
    });
}

TEST(SearchOptions, MoreDirectoriesThanThereIsRoomForAreReported) {
    const temporary_directory here{"a/"};
    std::string lines;
    for (int k = 0; k < 2000; k++)
        lines += "a\n";
    write_file("search.kov", lines);
    expect_in_child([] {
        EXPECT_EQ(printed_by([] { EXPECT_EQ(process_search_path_file(0, L"./"), 0); }),
                  "WARNING: Invalid search path file.\n");
    });
}
