/*
 * Registers two directories of a small tree under kind 2, then checks which files a bare name
 * leads to, which ones open, and what is noted down when none is found. Searching, opening and
 * logging run in sequence, since each step relies on what the steps before it left in the process.
 * That is also why it all happens in a child process.
 */
#include "files/by_name/text_file_paths.h"

#include "support/captured_output.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

// The table and the mark of errors last as long as the process.
static void find_files() {
    temporary_directory dir{"one/a.txt", "two/a.txt", "two/b.txt", "c.txt"};
    EXPECT_TRUE(add_qelpath_to_array(2, (dir.path / "one").wstring().c_str()));
    EXPECT_TRUE(add_qelpath_to_array(2, (dir.path / "two/").wstring().c_str()));
    EXPECT_FALSE(add_qelpath_to_array(0, L"one"));
    EXPECT_FALSE(add_qelpath_to_array(7, L"one"));

    wchar_t found[256];
    // Both directories hold an a.txt, and the one registered first wins.
    EXPECT_TRUE(search_for_qel_file(L"a.txt", 2, found));
    EXPECT_EQ(std::filesystem::path(found), dir.path / "one/a.txt");
    EXPECT_TRUE(search_for_qel_file(L"b.txt", 2, nullptr));
    EXPECT_FALSE(search_for_qel_file(L"b.txt", 3, nullptr));
    EXPECT_FALSE(search_for_qel_file(L"c.txt", 2, found));

    // The search above misses c.txt, which lies in neither registered directory, but opening also
    // tries the current directory.
    for (const wchar_t *name : {L"b.txt", L"c.txt"}) {
        std::FILE *file = open_qel_file(name, 2, true);
        ASSERT_NE(file, nullptr);
        std::fclose(file);
    }
    EXPECT_EQ(open_qel_file(L"d.txt", 2, false), nullptr);
    EXPECT_FALSE(errors_in_file());
    EXPECT_EQ(printed_by([] { EXPECT_EQ(open_qel_file(L"d.txt", 2, true), nullptr); }), "Could not find file d.txt\n");
    EXPECT_TRUE(errors_in_file());
    EXPECT_TRUE(msg_append_error(L"more\n"));
    EXPECT_EQ(msg_close_error(4), 4);
    EXPECT_EQ(read_file("msgerror.txt"), "\nFile Not Found:\nCould not find file d.txt\nmore\n");

    // A directory under the log's name makes opening the log fail. The complaint is printed the
    // first time only.
    std::filesystem::remove("msgerror.txt");
    std::filesystem::create_directory("msgerror.txt");
    const auto append = [] { EXPECT_FALSE(msg_append_error(L"x")); };
    EXPECT_EQ(printed_by(append), "Can not open file to log errors!\n");
    EXPECT_EQ(printed_by(append), "");
}

TEST(TextFilePaths, FilesAreFoundByTheirKindOrNotedDown) {
    expect_in_child(find_files);
}
