/*
 * Drives buffered file handles through writing, reading, seeking and closing, and looks at the
 * file on disk in between to see what has left the buffer. Expected results are status codes,
 * including those for mixed reading and writing, a full disk and a pipe without a reader. Handles
 * are closed through their address, which sets them to null. The list of open files is kept only
 * while it is switched on, so that test turns it on before it opens anything.
 */
#include "files/vzu/vzu_handles.h"

#include "base/diagnostics.h"
#include "base/pointer_lists.h"
#include "files/vzu/vzu_processes.h"
#include "files/vzu/vzu_transfers.h"
#include "support/captured_output.h"
#include "support/temporary_directory.h"

#include <gtest/gtest.h>

#include <unistd.h>

namespace {

vzu_handle *open_file(const char *path, int type, int buffer_size = 1024, int data_kind = vzu_text) {
    vzu_handle *handle = nullptr;
    EXPECT_EQ(vzu_fopen(path, type, data_kind, buffer_size, &handle), vzu_success) << path;
    return handle;
}

// Joins status and text, as in "1:one\n". The line is filled with x beforehand, so a missing
// terminator would show up in the text.
std::string next_line(vzu_handle *file, int size = 100) {
    std::string line(size, 'x');
    const int status = vzu_fgets(file, line.data(), size);
    return std::to_string(status) + ":" + line.c_str();
}

} // namespace

TEST(VzuHandles, SmallWritesWaitInTheBufferAndLargeOnesDoNot) {
    const temporary_directory directory;
    vzu_handle *file = open_file("a.txt", vzu_open_new);
    const std::string text(600, 'x');
    // The 100 bytes wait in the buffer of 1024: the file is still empty, but the position already
    // counts them.
    EXPECT_EQ(vzu_fwrite(file, 100, text.data()), vzu_success);
    EXPECT_EQ(read_file("a.txt").size(), 0u);
    EXPECT_EQ(vzu_ftell(file), 100);
    // Together 700 bytes would fit into the buffer, yet a write of 600 goes straight to the file,
    // after the 100 that were waiting.
    EXPECT_EQ(vzu_fwrite(file, 600, text.data()), vzu_success);
    EXPECT_EQ(read_file("a.txt").size(), 700u);
    EXPECT_EQ(vzu_fprintf(file, "%d %ws", 12, L"pages"), vzu_success);
    // The file would have 700 + 8 bytes with "12 pages". Cutting at 705 has to take the buffered
    // text into account and leaves "12 pa".
    EXPECT_EQ(vzu_ftruncate(file, 705), vzu_success);
    EXPECT_EQ(vzu_fclose(&file), vzu_success);
    EXPECT_EQ(file, nullptr);
    EXPECT_EQ(read_file("a.txt").substr(699), "x12 pa");
    // Closing a null handle does nothing and says so.
    EXPECT_EQ(vzu_fclose(&file), vzu_no_change);
}

TEST(VzuHandles, TextIsReadLineByLineWithoutItsCarriageReturns) {
    const temporary_directory directory;
    write_file("a.txt", "one\r\n\r\n\r\r\rtwo and more\r\nend");
    // The small sizes let a buffer end between a carriage return and its line feed.
    for (const int buffer_size : {0, 1, 2, 5, 1024}) {
        vzu_handle *file = open_file("a.txt", vzu_open_read, buffer_size);
        EXPECT_EQ(next_line(file), "1:one\n");
        EXPECT_EQ(next_line(file), "1:\n");
        // With room for one character only the terminator fits. Status 11 means that the line goes
        // on, and the next call continues with "two", which fills 4 characters.
        EXPECT_EQ(next_line(file, 1), "11:");
        EXPECT_EQ(next_line(file, 4), "11:two");
        EXPECT_EQ(next_line(file), "1: and more\n");
        // The last line has no line feed: its text comes together with the end of file, so it must
        // be used before the loop of a caller stops.
        EXPECT_EQ(next_line(file), "3:end");
        vzu_fclose(&file);
    }
}

TEST(VzuHandles, ReadingGoesOnWhereTheBufferEnds) {
    const temporary_directory directory;
    std::string text;
    // The bytes include zeros, carriage returns and line feeds, which binary reading must keep. A
    // period of 251 doesn't line up with the buffer of 64, so a wrong refill would show.
    for (int i = 0; i < 5000; i++)
        text += static_cast<char>(i % 251);
    write_file("a.dat", text);
    vzu_handle *file = open_file("a.dat", vzu_open_read, 64, vzu_binary);
    std::string read;
    int status = vzu_success, size = 0;
    while (status == vzu_success) {
        char piece[100];
        int count;
        // The sizes run 7, 14 and so on up to 98, then 100, then 12, and so lie below and above
        // the size of the buffer.
        size = size % 100 + 7;
        status = vzu_fread(file, std::min(size, 100), &count, piece);
        // Appended before the status is looked at, as the call that meets the end can still
        // deliver bytes.
        read.append(piece, count);
        EXPECT_EQ(vzu_ftell(file), static_cast<int>(read.size()));
    }
    EXPECT_EQ(status, vzu_end_of_file);
    EXPECT_EQ(read, text);
    vzu_fclose(&file);
}

TEST(VzuHandles, ReadingAndWritingNeedAFlushBetweenThem) {
    const temporary_directory directory;
    write_file("a.txt", "0123456789");
    vzu_handle *file = open_file("a.txt", vzu_open_read_write);
    char ch;
    EXPECT_EQ(vzu_fgetc(file, &ch), vzu_success);
    // After reading, a write is refused until a seek or flush has settled the position.
    EXPECT_EQ(vzu_fputc(file, 'x'), vzu_misuse);
    EXPECT_EQ(vzu_fseek(file, 0, SEEK_CUR), vzu_success); // where the reader is, not where the buffer ends
    // Goes to offset 1, behind the one character that was read. The read after the flush then
    // continues at offset 2.
    EXPECT_EQ(vzu_fputc(file, 'x'), vzu_success);
    EXPECT_EQ(vzu_fgetc(file, &ch), vzu_misuse);
    EXPECT_EQ(vzu_fflush(file), vzu_success);
    EXPECT_EQ(vzu_fgetc(file, &ch), vzu_success);
    EXPECT_EQ(ch, '2');
    vzu_fclose(&file);
    EXPECT_EQ(read_file("a.txt"), "0x23456789");
}

TEST(VzuHandles, OpenTypesSayWhatHappensToTheFile) {
    const temporary_directory directory;
    // Starts from the same five characters each time, so the result shows whether the old content
    // is overwritten, dropped or extended.
    const auto after_writing = [](int type) {
        write_file("a.txt", "12345");
        vzu_handle *file = open_file("a.txt", type);
        vzu_fputs(file, "x");
        vzu_fclose(&file);
        return read_file("a.txt");
    };
    EXPECT_EQ(after_writing(vzu_open_write), "x2345");
    EXPECT_EQ(after_writing(vzu_open_new), "x");
    EXPECT_EQ(after_writing(vzu_open_append), "12345x");

    vzu_handle *file = nullptr;
    // Creating fails if the file exists, and needs no handle.
    EXPECT_EQ(vzu_fopen("a.txt", vzu_create, vzu_text, 0, nullptr), vzu_exists);
    EXPECT_EQ(vzu_fopen("b.txt", vzu_create, vzu_text, 0, nullptr), vzu_success);
    EXPECT_EQ(vzu_fopen("c.txt", vzu_open_read, vzu_text, 0, &file), vzu_not_found);
    // Neither 5 as the open type nor 3 as the kind of data is accepted, and the check comes before
    // c.txt could be created.
    EXPECT_EQ(vzu_fopen("c.txt", 5, vzu_text, 0, &file), vzu_misuse);
    EXPECT_EQ(vzu_fopen("c.txt", vzu_open_write, 3, 0, &file), vzu_misuse);
    EXPECT_EQ(file, nullptr);
    EXPECT_EQ(names_in(), (std::vector<std::string>{"a.txt", "b.txt"}));
}

TEST(VzuHandles, AFullDiskIsReported) {
    // Linux lets each write to this device fail for lack of space. The first call still succeeds
    // because the text is only buffered, and closing reports the failure once more.
    vzu_handle *file = open_file("/dev/full", vzu_open_write);
    EXPECT_EQ(vzu_fputs(file, "text"), vzu_success);
    EXPECT_EQ(vzu_fflush(file), vzu_disk_full);
    EXPECT_EQ(vzu_fclose(&file), vzu_disk_full);
}

TEST(VzuHandles, APartnerThatHasGoneIsAnErrorAndNoSignal) {
    vzu_handle *write_end, *read_end;
    ASSERT_EQ(vzu_pipe(vzu_text, vzu_text, 0, 0, &write_end, &read_end), vzu_success);
    EXPECT_EQ(vzu_fseek(read_end, 0, SEEK_SET), vzu_misuse);
    vzu_fclose(&read_end);
    // Writing to a pipe without a reader raises a signal that would end the process by default.
    // Here it must arrive as a status, and at once, since the buffer size is 0.
    EXPECT_EQ(vzu_fputs(write_end, "text"), vzu_misuse);
    vzu_fclose(&write_end);
}

TEST(VzuHandles, OpenFilesAreListedForDebugging) {
    const temporary_directory directory{"a.txt", "b.txt"};
    vzu_enable_dbg_collect("on");
    vzu_handle *a = open_file("a.txt", vzu_open_read), *b = open_file("b.txt", vzu_open_read);
    char path[300];
    EXPECT_EQ(vzu_get_path(b, path), vzu_success);
    vzu_fclose(&a);
    char **paths = vzu_dbg_list_open_files();
    // Only the file that is still open is left, with its full path in neutral form.
    ASSERT_EQ(xar_count_func(&paths), 1);
    EXPECT_STREQ(paths[0], path);
    EXPECT_TRUE(std::string(path).ends_with("|b.txt"));
    xar_pblock_free(&paths);
    vzu_fclose(&b);
    dbg_set_allow_print(1);
    EXPECT_EQ(reported_by([] { vzu_copy("a.txt", "b.txt"); }), ""); // its files are in the list, too
    dbg_set_allow_print(0);
    vzu_enable_dbg_collect(nullptr);
}

TEST(VzuStatus, EveryCodeHasItsText) {
    EXPECT_STREQ(vzu_status_to_msg(3), "End of File");
    EXPECT_STREQ(vzu_status_to_msg(33), "Different File Systems");
    // The last code with a text is 33. Numbers on either side of the range still give a string and
    // not null.
    EXPECT_STREQ(vzu_status_to_msg(34), "UNDEFINED STATUS");
    EXPECT_STREQ(vzu_status_to_msg(-1), "UNDEFINED STATUS");
}
