#include "files/compress/compressed_files.h"

#include "base/memory_blocks.h"
#include "files/system/io.h"
#include "files/system/spawn.h"
#include "files/vzo/file_io.h"
#include "support/captured_output.h"
#include "support/file_records.h"
#include "support/temporary_directory.h"

#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <sys/stat.h>
#include <sys/wait.h>

namespace {

const std::string abc = "\x1F\x9D\x90\x61\xC4\x8C\x01"; // "abc"

KovFile open_file(const char *name, const char *mode) {
    KovFile file = file_record(name);
    EXPECT_EQ(vzo_fopen(&file, vzo_own_version, mode), 0) << name;
    return file;
}

} // namespace

TEST(CompressedFiles, GoToANewVersionAndComeBack) {
    temporary_directory dir{"a.prt.3", "sub/a.prt.8", "empty.prt.1", "plain.txt"};
    write_file("empty.prt.1", "");
    KovFile file = file_record("a.prt.3"), directory = file_record("sub/");
    EXPECT_EQ(vzo_compress_file(&file, &directory), 0);
    EXPECT_EQ(full_name_of(directory), "sub/a.prt.9");
    EXPECT_EQ(std::system("gzip -dc <sub/a.prt.9 | cmp -s - a.prt.3"), 0);

    KovFile back = file_record("back.prt");
    EXPECT_EQ(vzo_uncompress_file(&directory, &back), 0);
    EXPECT_EQ(read_file("back.prt.1"), "a.prt.3");

    KovFile empty = file_record("empty.prt.1"), packed = file_record("packed.prt"), unpacked = file_record("new.prt");
    EXPECT_EQ(vzo_compress_file(&empty, &packed), 0);
    EXPECT_EQ(vzo_uncompress_file(&packed, &unpacked), 0);
    EXPECT_EQ(read_file("new.prt.1"), "");

    KovFile plain = file_record("plain.txt"), none = file_record("none.prt");
    EXPECT_EQ(vzo_compress_file(&plain, &back), VZO_E_NOT_VALID);
    EXPECT_EQ(vzo_compress_file(&none, &back), VZO_E_NOT_FOUND);
    EXPECT_EQ(vzo_uncompress_file(&packed, &plain), VZO_E_NOT_ALLOWED); // exists, without versions
}

TEST(CompressedFiles, NothingStaysOfAFileThatCantBeRead) {
    temporary_directory dir;
    write_file("bad.prt.1", abc + "\xFF\xFF\xFF");
    KovFile bad = file_record("bad.prt.1"), good = file_record("good.prt");
    printed_by([&] { EXPECT_EQ(vzo_uncompress_file(&bad, &good), VZO_E_ERROR); });
    EXPECT_EQ(full_name_of(good), "good.prt");
    wchar_t *copy = nullptr;
    printed_by([&] { EXPECT_EQ(compress_fopen_read(L"bad.prt", &copy), nullptr); });
    EXPECT_EQ(copy, nullptr);
    EXPECT_EQ(names_in(), std::vector<std::string>{"bad.prt.1"});
}

// A process that is killed in the middle of its work must not leave half a file as the newest version. The source is a
// pipe, so that the middle comes when it is meant to.
TEST(CompressedFiles, AppearOnlyWhenTheyAreComplete) {
    for (int (*const convert)(KovFile *, KovFile *) : {vzo_compress_file, vzo_uncompress_file}) {
        temporary_directory dir{"a.prt.1"};
        ASSERT_EQ(mkfifo("pipe.prt.1", 0600), 0);
        const pid_t child = spawn([convert] {
            KovFile from = file_record("pipe.prt.1"), to = file_record("a.prt");
            return convert(&from, &to);
        });
        const descriptor pipe(open("pipe.prt.1", O_WRONLY));
        const std::string text(200'000, 'x'); // more than a pipe holds
        EXPECT_TRUE(write_all(pipe, text.data(), text.size()));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);

        KovFile highest = file_record("a.prt");
        EXPECT_EQ(vzo_fopen(&highest, vzo_highest_version, "r"), 0);
        EXPECT_EQ(highest.version, 1);
        vzo_close(&highest);
    }
}

TEST(CompressedFiles, AreToldFromOthers) {
    const std::string header = "#Kov/UGC:2 PART\n";
    const struct {
        std::string contents;
        int begins, holds;
        std::int64_t prefix;
    } cases[] = {
        {abc, 1, 1, 0},
        {header + abc, 0, 1, static_cast<std::int64_t>(header.size())},
        {"a line\n" + header + abc, 0, 1, static_cast<std::int64_t>(header.size()) + 7},
        {header + "plain", 0, 0, static_cast<std::int64_t>(header.size())},
        {"#Kov/" + std::string(2000, 'x') + "\n" + abc, 0, 0, 1022},
        {"plain\ntext", 0, 0, 0},
        {"\x1F", 0, 0, 0},
        {"", 0, 0, 0},
    };
    temporary_directory dir;
    for (const auto &c : cases) {
        write_file("a.txt", c.contents);
        KovFile file = open_file("a.txt", "r");
        EXPECT_EQ(is_file_compressed(&file), c.begins) << c.contents;
        std::int64_t prefix = -1;
        EXPECT_EQ(vzo_is_compressed(&file, &prefix), c.holds) << c.contents;
        EXPECT_EQ(prefix, c.prefix) << c.contents;
        vzo_close(&file);
    }
    EXPECT_EQ(vzo_is_compressed(nullptr, nullptr), VZO_E_NOT_VALID);
}

// As data files are edited: the header stays plain, only the rest is compressed.
TEST(CompressedFiles, OpenStreamsAreConvertedFromWhereTheyAre) {
    temporary_directory dir;
    write_file("a.txt", "#Kov/header\nthe body");
    KovFile from = open_file("a.txt", "r"), to = open_file("b.txt", "w+");
    EXPECT_EQ(vzo_copy_data_bet_files(&from, &to, 12), 0);
    EXPECT_EQ(vzo_compress_and_copy(&from, &to), 0);
    vzo_close(&from);

    vzo_rewind_file(&to);
    std::int64_t prefix;
    EXPECT_EQ(vzo_is_compressed(&to, &prefix), 1);
    EXPECT_EQ(prefix, 12);
    vzo_set_file_position(&to, prefix);
    KovFile back = open_file("c.txt", "w");
    EXPECT_EQ(vzo_uncompress_and_copy(&to, &back), 0);
    vzo_close(&to);
    vzo_close(&back);
    EXPECT_EQ(read_file("c.txt"), "the body");
}

TEST(CompressedFiles, AreReadByWayOfACopy) {
    temporary_directory dir;
    write_file("page.img.2", "#Kov/header\n" + abc);
    wchar_t *copy = nullptr;
    KovFile *file = compress_fopen_read(L"page.img", &copy);
    ASSERT_NE(file, nullptr);
    const std::filesystem::path name = copy;
    char line[20];
    EXPECT_EQ(vzo_fgets(file, sizeof line, nullptr, line), 0);
    EXPECT_EQ(vzo_fgets(file, sizeof line, nullptr, line), 0);
    EXPECT_STREQ(line, "abc");
    EXPECT_TRUE(std::filesystem::exists(name));
    EXPECT_EQ(compress_fclose(file, L"page.img", "r", copy), 0);
    EXPECT_FALSE(std::filesystem::exists(name));
    EXPECT_EQ(compress_fclose(file, L"page.img", "r", L"page.img"), -1);
    vzo_free_kov_file(&file);
    relmem(&copy);
}

TEST(CompressedFiles, ReplaceAFileOnlyWhenTheyAreWhole) {
    temporary_directory dir{"old.txt"};
    write_file("bad.txt", abc + "\xFF\xFF\xFF");
    write_file("good.txt", abc);
    const std::string message = printed_by([] { EXPECT_EQ(uncompress_file_to_file(L"bad.txt", L"old.txt"), 0); });
    EXPECT_TRUE(message.ends_with("Can not uncompress in temporary directory \n")) << message;
    EXPECT_EQ(read_file("old.txt"), "old.txt");
    EXPECT_EQ(uncompress_file_to_file(L"good.txt", L"old.txt"), 1);
    EXPECT_EQ(read_file("old.txt"), "abc");
    EXPECT_EQ(uncompress_file_to_file(L"good.txt", L"good.txt"), 1);
    EXPECT_EQ(read_file("good.txt"), "abc");
    EXPECT_EQ(uncompress_file_to_file(L"none.txt", L"new.txt"), 0);
    EXPECT_EQ(names_in(), (std::vector<std::string>{"bad.txt", "good.txt", "old.txt"}));
}
