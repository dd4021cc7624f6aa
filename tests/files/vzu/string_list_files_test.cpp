/*
 * Reads text files into lists of narrow or wide lines and writes such lists back. A helper opens
 * the file, hands it to the function under test and closes it again, so that the lists are used
 * after their file is closed. Further tests set the limits on the number and length of lines.
 */
#include "files/vzu/string_list_files.h"

#include "base/pointer_lists.h"
#include "base/string_lists.h"
#include "support/temporary_directory.h"

#include <gtest/gtest.h>

namespace {

// The buffer of 100 bytes is much smaller than the longest line, so a line has to be put together
// from several fills.
template <class Work> auto with_file(const char *path, int type, Work work) {
    vzu_handle *file;
    EXPECT_EQ(vzu_fopen(path, type, vzu_text, 100, &file), vzu_success);
    const auto result = work(file);
    vzu_fclose(&file);
    return result;
}

} // namespace

TEST(StringListFiles, ListsComeBackAsTheyWere) {
    const temporary_directory directory;
    // Five lines, one of them empty, one with 9999 characters and a last one without a line feed.
    const std::string text = "one\n\ntwo words\n" + std::string(9999, 'x') + "\nno end";
    write_file("a.txt", text);
    char **lines = with_file("a.txt", vzu_open_read, xtext_read_file);
    wchar_t **wide_lines = with_file("a.txt", vzu_open_read, xwtext_read_file);
    ASSERT_EQ(xar_count_func(&lines), 5);
    EXPECT_STREQ(lines[4], "no end");
    ASSERT_EQ(xar_count_func(&wide_lines), 5);
    EXPECT_STREQ(wide_lines[2], L"two words");

    EXPECT_EQ(with_file("b.txt", vzu_open_new, [=](vzu_handle *file) { return xtext_write_file(file, lines); }), 1);
    EXPECT_EQ(with_file("c.txt", vzu_open_new, [=](vzu_handle *file) { return xwtext_write_file(file, wide_lines); }),
              1);
    // Each line is written with a line feed, so the last one gains the end it did not have.
    EXPECT_EQ(read_file("b.txt"), text + "\n");
    EXPECT_EQ(read_file("c.txt"), text + "\n");
    xar_pblock_free(&lines);
    xar_pblock_free(&wide_lines);
}

TEST(StringListFiles, AnEmptyFileIsAnEmptyListAndWhatIsTooLongIsNone) {
    const temporary_directory directory;
    write_file("many.txt", std::string(160'000, '\n'));
    EXPECT_EQ(with_file("many.txt", vzu_open_read, xtext_read_file), nullptr);
    EXPECT_EQ(with_file("many.txt", vzu_open_read, xwtext_read_file), nullptr);
    write_file("empty.txt", "");
    // A line of 10,000 characters makes the whole read fail, without returning the "a" before it.
    write_file("long.txt", "a\n" + std::string(10'000, 'x') + "\n");
    char **lines = with_file("empty.txt", vzu_open_read, xtext_read_file);
    ASSERT_NE(lines, nullptr);
    EXPECT_EQ(xar_count_func(&lines), 0);
    xar_pblock_free(&lines);
    EXPECT_EQ(with_file("long.txt", vzu_open_read, xtext_read_file), nullptr);
}
