#include "graphics/menus/selection/directory_lists.h"

#include "support/captured_output.h"
#include "support/temporary_directory.h"

TEST(DirectoryLists, ListVersionsByNumber) {
    const temporary_directory directory{"a.txt.10", "a.txt.2", "a.txt.9", "b.txt", "B.txt", "c.dat.1"};
    ASSERT_EQ(list_dir(L"all", L"*.txt"), 1);
    EXPECT_EQ(read_file("all"), "B.txt\na.txt.2\na.txt.9\na.txt.10\nb.txt\n");
    ASSERT_EQ(list_dir(L"one", L"a.txt.9"), 1);
    EXPECT_EQ(read_file("one"), "a.txt.9\n");
    ASSERT_EQ(list_dir(L"before", L"a.txt.-1"), 1);
    EXPECT_EQ(read_file("before"), "a.txt.9\n");
    EXPECT_EQ(list_dir(L"none", L""), 0);
    EXPECT_EQ(printed_by([] { EXPECT_EQ(list_dir(L"no/where", L"*"), 0); }),
              "dir_list: Can not create file no/where\n");
}
