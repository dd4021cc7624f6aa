/*
 * Opens files by version and then reads, writes, positions, copies and closes them through the
 * same calls, whether a stream or a bare descriptor lies beneath. Tests that must hold for both
 * run twice, with the kind as their parameter; others pin down where the two differ. A record has
 * to be opened before use and closed afterwards, and the tests also check the codes for breaking
 * that order, for full disks and for read errors.
 */
#include "files/vzo/file_io.h"

#include "files/system/io.h"
#include "support/file_records.h"
#include "support/temporary_directory.h"

#include <cstring>
#include <fcntl.h>
#include <sys/stat.h>

namespace {

// Chooses the call that opens a file: vzo_fopen for a stream, vzo_open for a descriptor.
enum class kind { stream, descriptor };

// A file that is open either way, for the calls that take both.
KovFile open_for_reading(const char *name, kind how) {
    KovFile file = file_record(name);
    const int code =
        how == kind::stream ? vzo_fopen(&file, vzo_own_version, "r") : vzo_open(&file, vzo_own_version, O_RDONLY, 0);
    EXPECT_EQ(code, 0) << name;
    return file;
}
// Both ways create the file if needed and empty it, as "w" does for a stream.
KovFile open_for_writing(const char *name, kind how) {
    KovFile file = file_record(name);
    const int code = how == kind::stream ? vzo_fopen(&file, vzo_own_version, "w")
                                         : vzo_open(&file, vzo_own_version, O_WRONLY | O_CREAT | O_TRUNC, 0644);
    EXPECT_EQ(code, 0) << name;
    return file;
}

// Each TEST_P of this fixture runs once per kind, and GetParam() tells which.
class OpenFiles : public testing::TestWithParam<kind> {};
INSTANTIATE_TEST_SUITE_P(Both, OpenFiles, testing::Values(kind::stream, kind::descriptor),
                         [](const auto &info) { return info.param == kind::stream ? "Stream" : "Descriptor"; });

} // namespace

TEST(FileIo, OpensTheVersionAskedFor) {
    temporary_directory dir{"one.prt", "two.prt.4", "two.prt.7", "plain.txt", "OTHER.TXT.5"};
    // The order matters: writing a new version of two.prt creates number 8, which would change the
    // answers of the cases that expect 7 as the highest. The version is what the record holds
    // after the call, also after a failure: plain.txt.1 keeps its 1.
    struct {
        const char *name;
        int vmode;
        const char *mode;
        int code, version;
        const char *contents;
    } const cases[] = {
        {"one.prt", vzo_highest_version, "r", 0, 0, "one.prt"},
        {"two.prt", vzo_highest_version, "r", 0, 7, "two.prt.7"},
        {"two.prt.4", vzo_own_version, "r", 0, 4, "two.prt.4"},
        {"one.prt.1", vzo_own_version, "r", 0, 0, "one.prt"}, // the first version may lack its number
        {"plain.txt.1", vzo_own_version, "r", VZO_E_ERROR, 1, ""},
        {"other.txt", vzo_highest_version, "r", 0, 5, "OTHER.TXT.5"},
        {"none.prt", vzo_highest_version, "r", VZO_E_NOT_FOUND, 0, ""},
        {"two.prt", vzo_new_version, "r", VZO_E_CANT_OPEN, 0, ""},
        {"two.prt", vzo_new_version, "w", 0, 8, ""},
        {"plain.txt", vzo_new_version, "w", VZO_E_NOT_ALLOWED, 0, ""},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(std::string(c.name) + " " + c.mode + std::to_string(c.vmode));
        KovFile file = file_record(c.name);
        EXPECT_EQ(vzo_fopen(&file, c.vmode, c.mode), c.code);
        EXPECT_EQ(file.version, c.version);
        // Stays empty when the file didn't open or is open for writing, which matches the empty
        // contents in those cases.
        char line[20] = "";
        if (file.is_open && *c.mode == 'r') vzo_fgets(&file, sizeof line, nullptr, line);
        EXPECT_STREQ(line, c.contents);
        // A failed open leaves the record closed, so closing it is an error of its own.
        EXPECT_EQ(vzo_close(&file), c.code ? VZO_E_INACTIVE : 0);
    }
    KovFile file = file_record("two.prt");
    // A new version has nothing to read, so this is refused and uses up no number; the next call
    // creates 9, following the 8 from the table.
    EXPECT_EQ(vzo_open(&file, vzo_new_version, O_RDONLY, 0), VZO_E_CANT_OPEN);
    EXPECT_EQ(vzo_open(&file, vzo_new_version, O_WRONLY | O_CREAT, 0), 0);
    EXPECT_EQ(vzo_open(&file, vzo_own_version, O_RDONLY, 0), VZO_E_CANT_OPEN); // is open
    EXPECT_EQ(vzo_close(&file), 0);
    EXPECT_TRUE(std::filesystem::exists("two.prt.9"));
}

TEST_P(OpenFiles, ReadsLineByLineAndGoesWhereItIsTold) {
    temporary_directory dir;
    write_file("a.txt", "first\nsecond line\n\nlast 12 0.5");
    KovFile file = open_for_reading("a.txt", GetParam());
    char line[10];
    int count;
    // The array of 10 takes 9 characters and a null, so "second line\n" arrives in two pieces. The
    // count leaves out the null.
    for (const char *expected : {"first\n", "second li", "ne\n", "\n"}) {
        EXPECT_EQ(vzo_fgets(&file, sizeof line, &count, line), 0);
        EXPECT_STREQ(line, expected);
        EXPECT_EQ(count, static_cast<int>(std::strlen(expected)));
    }
    std::int64_t position;
    EXPECT_EQ(vzo_get_file_position(&file, &position), 0);
    // 6 characters of "first\n", 12 of "second line\n" and 1 empty line make 19. What counts is
    // what the caller has received, not how far the file was read ahead.
    EXPECT_EQ(position, 19);
    int whole = 0;
    double real = 0;
    char word[10];
    EXPECT_EQ(vzo_fscanf(&file, "%s %d %lf", word, &whole, &real), 0);
    EXPECT_EQ(whole, 12);
    EXPECT_EQ(real, 0.5);
    // The last line has no line break and the scan has used it up, so this is the plain end of the
    // file. A scan at the same place reports an error instead.
    EXPECT_EQ(vzo_fgets(&file, sizeof line, &count, line), VZO_E_QUIT);
    EXPECT_EQ(count, 0);
    EXPECT_EQ(vzo_fscanf(&file, "%d", &whole), VZO_E_ERROR);

    // 6 characters of the first line and 7 of "second " lead to the start of "line". Setting a
    // position also has to discard what was read ahead.
    EXPECT_EQ(vzo_set_file_position(&file, 13), 0);
    EXPECT_EQ(vzo_fgets(&file, sizeof line, &count, line), 0);
    EXPECT_STREQ(line, "line\n");
    EXPECT_EQ(vzo_rewind_file(&file), 0);
    EXPECT_EQ(vzo_fgets(&file, sizeof line, &count, line), 0);
    EXPECT_STREQ(line, "first\n");
    // The counterpart of rewinding: it goes to the end, so the next read finds nothing.
    EXPECT_EQ(vzo_unwind_file(&file), 0);
    EXPECT_EQ(vzo_fgets(&file, sizeof line, &count, line), VZO_E_QUIT);
    EXPECT_EQ(vzo_set_file_position(&file, -1), VZO_E_INVALID_INPUT);
    EXPECT_EQ(vzo_close(&file), 0);
}

// Lines are read ahead, which must not show in any other call.
TEST(FileIo, LinesOfADescriptorMixWithOtherReadsAndWrites) {
    temporary_directory dir;
    write_file("a.txt", "first\nsecond\nthird\nfourth\n");
    KovFile file = file_record("a.txt");
    ASSERT_EQ(vzo_open(&file, vzo_own_version, O_RDWR, 0), 0);
    // Filled with zeros, so the three bytes read below form a terminated string.
    char line[20], block[6] = "";
    int count;
    EXPECT_EQ(vzo_fgets(&file, sizeof line, nullptr, line), 0);
    // Has to begin right after the first line, at byte 6, although more of the file may have been
    // fetched for it.
    EXPECT_EQ(vzo_read_file(&file, 3, &count, block), 0);
    EXPECT_STREQ(block, "sec");
    // Writes at byte 9, where the last read stopped, and so replaces "ond". If the descriptor were
    // left at the end of what was read ahead, the text would land elsewhere.
    EXPECT_EQ(vzo_write_file(&file, 3, "ONE"), 0);
    EXPECT_EQ(vzo_fgets(&file, sizeof line, nullptr, line), 0);
    EXPECT_STREQ(line, "\n");
    EXPECT_EQ(vzo_close(&file), 0);
    EXPECT_EQ(read_file("a.txt"), "first\nsecONE\nthird\nfourth\n");
}

TEST(FileIo, LinesOfAPipeComeWithoutWaitingForMore) {
    temporary_directory dir;
    ASSERT_EQ(mkfifo("pipe.txt", 0600), 0);
    // Opening for reading and writing doesn't wait for a partner on Linux. It also keeps a writer
    // present, so the pipe never reports its end, and a reader that insists on a full buffer would
    // wait forever.
    const descriptor writer(open("pipe.txt", O_RDWR));
    KovFile file = file_record("pipe.txt");
    ASSERT_EQ(vzo_open(&file, vzo_own_version, O_RDONLY, 0), 0);
    EXPECT_TRUE(write_all(writer, "one\ntwo\nrest", 12));
    char line[20];
    int count;
    for (const char *expected : {"one\n", "two\n"}) {
        EXPECT_EQ(vzo_fgets(&file, sizeof line, nullptr, line), 0);
        EXPECT_STREQ(line, expected);
    }
    // "rest" has no line break, so asking for a line would wait for one. Exactly four bytes are
    // requested, some or all of which may have been fetched with the lines.
    EXPECT_EQ(vzo_read_file(&file, 4, &count, line), 0);
    EXPECT_EQ(std::string(line, count), "rest");
    EXPECT_EQ(vzo_close(&file), 0);
}

TEST(FileIo, ADescriptorEndsWithItsLastBytesAStreamAfterThem) {
    temporary_directory dir;
    write_file("a.txt", "1234567");
    char block[5];
    int count;
    KovFile file = open_for_reading("a.txt", kind::descriptor);
    EXPECT_EQ(vzo_read_file(&file, 5, &count, block), 0);
    // Two of the seven bytes are left. A descriptor delivers them together with VZO_E_QUIT, so a
    // caller has to look at the count before stopping.
    EXPECT_EQ(vzo_read_file(&file, 5, &count, block), VZO_E_QUIT);
    EXPECT_EQ(count, 2);
    vzo_close(&file);

    file = open_for_reading("a.txt", kind::stream);
    EXPECT_EQ(vzo_read_file(&file, 5, &count, block), 0);
    // A stream counts the same short read as a success and reports the end only on the next call,
    // with a count of 0.
    EXPECT_EQ(vzo_read_file(&file, 5, &count, block), 0);
    EXPECT_EQ(count, 2);
    EXPECT_EQ(vzo_read_file(&file, 5, &count, block), VZO_E_QUIT);
    EXPECT_EQ(count, 0);
    vzo_close(&file);
}

TEST_P(OpenFiles, WritesAndCopiesEverything) {
    temporary_directory dir;
    std::string text;
    // Gives 288890 bytes, enough for the copy of 123456 below to leave a remainder.
    for (int k = 0; k < 50000; k++)
        text += std::to_string(k) + "\n";
    write_file("a.txt", text);

    KovFile to = open_for_writing("b.txt", GetParam());
    EXPECT_EQ(vzo_fputs(&to, "one "), 0);
    // "%ws" takes a wide string, which has to work in both kinds of file.
    EXPECT_EQ(vzo_fprintf(&to, "%d %ws", 2, L"three "), 0);
    EXPECT_EQ(vzo_write_file(&to, 4, "4567"), 0);
    EXPECT_EQ(vzo_fputs(&to, ""), 0);
    for (const kind how : {kind::stream, kind::descriptor}) {
        KovFile from = open_for_reading("a.txt", how);
        EXPECT_EQ(vzo_copy_data_bet_files(&from, &to, 123456), 0);
        // Only 165434 bytes are left of the 288890, so a request for more is an error and not a
        // shorter copy with success.
        EXPECT_EQ(vzo_copy_data_bet_files(&from, &to, 1 << 30), VZO_E_ERROR); // there is less
        vzo_close(&from);
    }
    vzo_close(&to);
    const std::string parts = text.substr(0, 123456);
    // Only the beginning is compared; what follows it comes from the copies that ran out of data.
    EXPECT_TRUE(read_file("b.txt").starts_with("one 2 three 4567" + parts));

    to = open_for_writing("c.txt", GetParam());
    KovFile from = open_for_reading("a.txt", GetParam());
    // Copies up to the end of the source and closes both records, so neither may be closed again
    // here.
    EXPECT_EQ(vzo_append_file(&from, &to), 0);
    EXPECT_FALSE(from.is_open || to.is_open);
    EXPECT_EQ(read_file("c.txt"), text);
}

TEST_P(OpenFiles, AFullDiskIsNeverASuccess) {
    temporary_directory dir{"a.txt"};
    KovFile full = open_for_writing("/dev/full", GetParam());
    // A write to /dev/full fails for lack of space. A descriptor notices at once, while a stream
    // may keep the text in its buffer until the flush, so either call may be the one that reports
    // it.
    const int written = vzo_fputs(&full, "text");
    const int flushed = vzo_flush_file(&full);
    EXPECT_TRUE(written || flushed);
    // Closing reports the failure again, so a caller that checks only this last code still learns
    // of the loss.
    EXPECT_EQ(vzo_close(&full), VZO_E_ERROR);

    full = open_for_writing("/dev/full", GetParam());
    KovFile from = open_for_reading("a.txt", GetParam());
    EXPECT_EQ(vzo_append_file(&from, &full), VZO_E_ERROR);

    full = open_for_writing("/dev/full", GetParam());
    from = open_for_reading("a.txt", GetParam());
    // Five bytes fit into the buffer of a stream, so the copy can't call itself a success before
    // they have been written out.
    EXPECT_EQ(vzo_copy_data_bet_files(&from, &full, 5), VZO_E_ERROR);
    vzo_close(&from);
    vzo_close(&full);
}

TEST_P(OpenFiles, AReadErrorIsNotTheEndOfTheFile) {
    temporary_directory dir;
    KovFile broken = open_for_reading("/proc/self/mem", GetParam()); // nothing is mapped at its beginning
    char block[10];
    int count;
    EXPECT_EQ(vzo_read_file(&broken, sizeof block, &count, block), VZO_E_ERROR);
    EXPECT_EQ(vzo_fgets(&broken, sizeof block, &count, block), VZO_E_ERROR);
    KovFile to = open_for_writing("a.txt", GetParam());
    // Taking the read error for the end would turn this into a successful copy of an empty file.
    EXPECT_EQ(vzo_append_file(&broken, &to), VZO_E_ERROR);
}

TEST(FileIo, AFileIsNotCopiedToItsOwnEnd) {
    temporary_directory dir{"a.txt"};
    KovFile from = open_for_reading("a.txt", kind::stream), to = file_record("a.txt");
    ASSERT_EQ(vzo_open(&to, vzo_own_version, O_WRONLY | O_APPEND, 0), 0);
    // Two separate records lead to one file. Each block appended would lengthen the source, and
    // the copy might never reach its end.
    EXPECT_EQ(vzo_append_file(&from, &to), VZO_E_NOT_ALLOWED);
    EXPECT_EQ(read_file("a.txt"), "a.txt");
}

TEST(FileIo, CallsTellWhatIsWrongWithTheRecord) {
    temporary_directory dir{"a.txt", "sub/"};
    KovFile file = file_record("a.txt"), directory = file_record("sub/"), damaged;
    // A record with a wrong magic number is treated like a null pointer: VZO_E_NOT_VALID. An
    // intact record that isn't open gives VZO_E_INACTIVE instead.
    damaged.magic = 0;
    char text[10];
    int count;
    EXPECT_EQ(vzo_fopen(&directory, vzo_own_version, "r"), VZO_E_NOT_VALID);
    EXPECT_EQ(vzo_read_file(nullptr, 5, &count, text), VZO_E_NOT_VALID);
    EXPECT_EQ(vzo_read_file(&damaged, 5, &count, text), VZO_E_NOT_VALID);
    EXPECT_EQ(vzo_write_file(&file, 5, text), VZO_E_INACTIVE);
    EXPECT_EQ(vzo_fprintf(&file, "%d", 5), VZO_E_INACTIVE);
    EXPECT_EQ(vzo_unbuffer(&file), VZO_E_INACTIVE);
    EXPECT_EQ(vzo_close(&file), VZO_E_INACTIVE);
    file = open_for_reading("a.txt", kind::descriptor);
    // The file is open, but a descriptor has no stream whose buffering could be turned off, hence
    // a third code.
    EXPECT_EQ(vzo_unbuffer(&file), VZO_E_INVALID_INPUT);
    vzo_close(&file);
}

TEST(FileIo, ShiftJisBecomesEucInMemory) {
    // Kanji, a half-width katakana, and a kanji whose second byte looks like a backslash.
    const std::string euc = "a\xC6\xFC\xCB\xDC\x8E\xB1\xC9\xBD\n", shift_jis = "a\x93\xFA\x96\x7B\xB1\x95\x5C\n";
    temporary_directory dir;
    KovFile file = file_record("a.txt");
    // Encoding 3 makes the file on disk Shift JIS, while callers keep passing and receiving EUC.
    // The half-width katakana shows that lengths differ: 8E B1 in memory, B1 alone on disk.
    vzo_put_encode(&file, 3);
    ASSERT_EQ(vzo_fopen(&file, vzo_own_version, "w"), 0);
    EXPECT_EQ(vzo_fputs(&file, euc.c_str()), 0);
    // C6 begins a character of two bytes. It is refused, and the comparison below shows that
    // nothing of it reached the file.
    EXPECT_EQ(vzo_fputs(&file, "\xC6"), VZO_E_INVALID_INPUT); // half a character
    vzo_close(&file);
    EXPECT_EQ(read_file("a.txt"), shift_jis);

    ASSERT_EQ(vzo_fopen(&file, vzo_own_version, "r"), 0);
    char line[20];
    // Four bytes and a null fit. "a" and the first kanji take three, and the second kanji would
    // need two more, so the line ends early instead of splitting it; the next call delivers the
    // rest.
    EXPECT_EQ(vzo_fgets(&file, 5, nullptr, line), 0); // room for one kanji and a half
    EXPECT_EQ(line, euc.substr(0, 3));
    EXPECT_EQ(vzo_fgets(&file, sizeof line, nullptr, line), 0);
    EXPECT_EQ(line, euc.substr(3));
    EXPECT_EQ(vzo_fgets(&file, sizeof line, nullptr, line), VZO_E_QUIT);
    vzo_close(&file);
}

TEST(FileIo, TemporaryFilesLieBesideTheFileTheyAreMadeFor) {
    temporary_directory dir{"sub/a.prt"};
    KovFile file = file_record((dir / "sub/a.prt").string());
    EXPECT_EQ(vzo_make_temp_file(&file, vzo_plain_file), 0);
    EXPECT_TRUE(full_name_of(file).starts_with((dir / "sub/").string())) << full_name_of(file);
    // Only the name has been chosen so far; opening for writing creates the file. For a directory,
    // further down, the call creates it at once.
    EXPECT_FALSE(std::filesystem::exists(full_name_of(file)));
    ASSERT_EQ(vzo_fopen(&file, vzo_own_version, "w"), 0);
    vzo_close(&file);
    EXPECT_TRUE(std::filesystem::exists(full_name_of(file)));

    EXPECT_EQ(vzo_make_temp_dir(&file), 0);
    EXPECT_TRUE(std::filesystem::is_directory(full_name_of(file)));

    // A record without a name has no directory to lie beside, so the usual temporary directory is
    // taken.
    KovFile nowhere;
    EXPECT_EQ(vzo_make_temp_file(&nowhere, vzo_plain_file), 0);
    EXPECT_EQ(std::filesystem::path(full_name_of(nowhere)).parent_path(), std::filesystem::temp_directory_path());
}
