/*
 * Checks the functions that move whole files: copying, replacing text, sending through a pipe, and
 * checksums. Each test works in its own temporary directory and compares the contents afterwards.
 * A recurring rule is that a failed transfer leaves its target as it was; two tests also list the
 * directory to show that no extra file stays behind.
 */
#include "files/vzu/vzu_transfers.h"

#include "files/vzu/vzu_processes.h"
#include "support/temporary_directory.h"

#include <gtest/gtest.h>

#include <sys/stat.h>

TEST(VzuCopy, AFileIsReplacedWhenItsCopyIsComplete) {
    const temporary_directory directory{"b.txt", "sub/"};
    const std::string text(100'000, 'x');
    write_file("a.txt", text);
    EXPECT_EQ(vzu_copy("a.txt", "b.txt"), vzu_success);
    EXPECT_EQ(read_file("b.txt"), text);
    // The two paths differ as strings but lead to the same file, so the answer must rest on the
    // file and not on its spelling. Opening it for writing would empty the source.
    EXPECT_EQ(vzu_copy("a.txt", "./a.txt"), vzu_no_change);
    EXPECT_EQ(read_file("a.txt"), text);
    EXPECT_EQ(vzu_copy("missing", "b.txt"), vzu_not_found);
    EXPECT_EQ(vzu_copy("sub", "b.txt"), vzu_is_a_directory);
    EXPECT_EQ(read_file("b.txt"), text);
    EXPECT_EQ(names_in(), (std::vector<std::string>{"a.txt", "b.txt", "sub/"}));
}

TEST(VzuCopy, HandlesCopyAsMuchAsTheyAreTold) {
    const temporary_directory directory;
    write_file("a.txt", std::string(3000, 'a') + "end");
    vzu_handle *from, *to;
    vzu_fopen("a.txt", vzu_open_read, vzu_binary, 100, &from);
    vzu_fopen("b.txt", vzu_open_new, vzu_binary, 100, &to);
    std::int64_t copied;
    EXPECT_EQ(vzu_fcopy(from, to, 3000, &copied), vzu_success);
    EXPECT_EQ(copied, 3000);
    // A count of -1 copies up to the end: 3003 bytes less the 3000 already taken leaves 3. Asking
    // for one more byte then reports the end of the file.
    EXPECT_EQ(vzu_fcopy(from, to, -1, &copied), vzu_success);
    EXPECT_EQ(copied, 3);
    EXPECT_EQ(vzu_fcopy(from, to, 1, &copied), vzu_end_of_file);
    vzu_fclose(&from);
    vzu_fclose(&to);
    EXPECT_EQ(read_file("b.txt"), read_file("a.txt"));
}

TEST(VzuReplaceString, FindsTheTextWhereverItStands) {
    const temporary_directory directory;
    // Each length shifts the old text over the border of the pieces in which the file is read.
    for (int length = 1018; length < 1026; length++) {
        // The filling ends in the letter that the old text begins with, so after a failed match
        // the search must resume one character further on and not behind the whole attempt. The
        // null byte needs the explicit length 2, and it must not end the text.
        const std::string filling(length, 'a'), with_null("\0b", 2);
        write_file("a.txt", filling + "aab" + with_null + "aabaab");
        EXPECT_EQ(vzu_replace_string("aab", "<new>", "a.txt", "a.txt"), vzu_success);
        EXPECT_EQ(read_file("a.txt"), filling + "<new>" + with_null + "<new><new>") << length;
    }
    EXPECT_EQ(vzu_replace_string("", "x", "a.txt", "b.txt"), vzu_misuse);
    // Old text of 1024 characters is refused like empty text, and neither call may create b.txt.
    EXPECT_EQ(vzu_replace_string(std::string(1024, 'x').c_str(), "x", "a.txt", "b.txt"), vzu_misuse);
    EXPECT_EQ(names_in(), std::vector<std::string>{"a.txt"});
}

TEST(VzuSend, FilesPassThroughAPipeOneAfterTheOther) {
    const temporary_directory directory{"a.txt", "b.txt", "c.txt"};
    vzu_handle *write_end, *read_end;
    ASSERT_EQ(vzu_pipe(vzu_text, vzu_text, 1024, 1024, &write_end, &read_end), vzu_success);
    // Both files are sent before anything is read, which works in one thread because they are
    // short enough for the pipe. Receiving must stop between them, though the pipe stays open.
    EXPECT_EQ(vzu_send_file("a.txt", write_end), vzu_success);
    EXPECT_EQ(vzu_send_file("b.txt", write_end), vzu_success);
    EXPECT_EQ(vzu_recieve_file(read_end, "1.txt"), vzu_success);
    EXPECT_EQ(vzu_recieve_file(read_end, "2.txt"), vzu_success);
    EXPECT_EQ(read_file("1.txt") + read_file("2.txt"), "a.txtb.txt");

    // A byte of value 4 within the text is refused. The write end is then closed, so the receiver
    // meets the end of the pipe before its text is complete.
    write_file("bad.txt", "a\4b");
    EXPECT_EQ(vzu_send_file("bad.txt", write_end), vzu_misuse);
    vzu_fclose(&write_end);
    EXPECT_EQ(vzu_recieve_file(read_end, "c.txt"), vzu_end_of_file);
    EXPECT_EQ(read_file("c.txt"), "c.txt"); // half a text replaces nothing
    vzu_fclose(&read_end);
}

TEST(VzuChecksum, CountsSumsAndCombinesAllBytes) {
    const temporary_directory directory;
    write_file("a.txt", "abc");
    write_file("b.txt", std::string(65'537, '\r'));
    std::uint32_t checksum = 0;
    EXPECT_EQ(vzu_calc_checksum_by_path("a.txt", &checksum), vzu_success);
    // The upper half counts the bytes, the next byte is their sum and the lowest their exclusive
    // or. For "abc" that is 3, then 97 + 98 + 99 = 294 = 0x126, cut to 0x26, then 0x60.
    EXPECT_EQ(checksum, 0x00032660u);
    EXPECT_EQ(vzu_calc_checksum_by_path("b.txt", &checksum), vzu_success);
    // The count of 65,537 wraps to 1 in 16 bits. The sum, 13 * 65,537 = 0xD000D, is cut to 0x0D,
    // and an odd number of equal bytes leaves 0x0D in the exclusive or. The carriage returns must
    // all be read unchanged.
    EXPECT_EQ(checksum, 0x00010D0Du);
    EXPECT_EQ(vzu_calc_checksum_by_path("c.txt", &checksum), vzu_not_found);
}
