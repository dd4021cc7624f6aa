// Whatever saves a new version must not write over one that another process saves at the same time, nor hide the last
// good one when there is no room.
#include "base/text_conversions.h"
#include "files/by_name/versioned_files.h"
#include "files/compress/compressed_files.h"
#include "files/system/io.h"
#include "files/system/spawn.h"
#include "files/vzo/file_io.h"
#include "files/vzo/file_management.h"
#include "support/file_records.h"
#include "support/small_disk.h"
#include "support/temporary_directory.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <set>
#include <sys/wait.h>

namespace {

bool write_and_close(std::FILE *file, const std::string &text) {
    if (!file) return false;
    const bool is_written = std::fputs(text.c_str(), file) >= 0;
    // Closes first, so that the file is closed even after a failed write. Buffered text may meet a
    // full disk only here, so the result of fclose counts as well.
    return std::fclose(file) == 0 && is_written;
}
bool write_and_close(int fd, const std::string &text) {
    const bool is_written = fd >= 0 && write_all(fd, text.data(), text.size());
    // A descriptor below 0 was never opened and isn't closed; any other is closed whether or not
    // the write succeeded.
    return fd >= 0 && close(fd) == 0 && is_written;
}
bool write_and_close(KovFile *file, int open_code, const std::string &text) {
    const bool is_written = open_code == 0 && vzo_fputs(file, text.c_str()) == 0;
    // The record is closed only if opening gave 0, but then also after a failed write.
    return open_code == 0 && vzo_close(file) == 0 && is_written;
}

// Puts the text into a file of its own first, which only this process uses.
template <class Save> bool save_file(const std::string &text, Save save) {
    // The process id keeps the sources of parallel processes apart. One process saves one text
    // after the other, so it can use the same name each time.
    const std::string name = "own" + std::to_string(getpid()) + ".prt.1";
    write_file(name.c_str(), text);
    KovFile source = file_record(name), target = file_record("a.prt");
    const bool is_saved = save(&source, &target) == 0;
    // Whether or not the call has taken the source away, it must be gone now, because the tests
    // count every name in the directory.
    unlink(name.c_str());
    return is_saved;
}

// A plain function pointer is enough because the lambdas in the tables capture nothing, which also
// lets the tables be constexpr.
struct saver {
    const char *call;
    bool (*save)(const std::string &text); // as a new version of a.prt
};

constexpr saver writers[] = {
    {"kov_qel_fopen", [](const std::string &text) { return write_and_close(kov_qel_fopen(L"a.prt", 0, "w"), text); }},
    {"kov_qel_open",
     [](const std::string &text) {
         return write_and_close(kov_qel_open(L"a.prt", 0, O_WRONLY | O_CREAT | O_TRUNC, 0600), text);
     }},
    {"vzo_fopen",
     [](const std::string &text) {
         KovFile file = file_record("a.prt");
         return write_and_close(&file, vzo_fopen(&file, vzo_new_version, "w"), text);
     }},
    {"vzo_open",
     [](const std::string &text) {
         KovFile file = file_record("a.prt");
         return write_and_close(&file, vzo_open(&file, vzo_new_version, O_WRONLY | O_CREAT | O_TRUNC, 0600), text);
     }},
};

// These need a source file on the disk before they can save, so the test with the full disk uses
// the writers alone.
constexpr saver copiers[] = {
    {"vzo_rename_file",
     [](const std::string &text) {
         return save_file(text, [](KovFile *from, KovFile *) { return vzo_rename_file(from, "a", vzo_new_version); });
     }},
    {"vzo_copy_file",
     [](const std::string &text) {
         return save_file(text, [](KovFile *from, KovFile *to) {
             return vzo_copy_file(from, vzo_own_version, to, vzo_new_version);
         });
     }},
    {"vzo_uncompress_file", [](const std::string &text) { return save_file(text, vzo_uncompress_file); }},
};

constexpr int processes = 8, saves = 25;

// Saves different texts in all processes at once. False when one of them could not.
bool save_everywhere(const saver &how) {
    std::vector<pid_t> children;
    for (int process = 0; process < processes; process++)
        children.push_back(spawn([&, process] {
            // No two texts are the same: process 2 writes "text 53" when n is 3, and all together
            // write "text 0" to "text 199". The first failure ends the process with status 1.
            for (int n = 0; n < saves; n++)
                if (!how.save("text " + std::to_string(process * saves + n))) return 1;
            return 0;
        }));
    bool is_saved = true;
    for (const pid_t child : children) {
        int status;
        // waitpid stands first in the condition, so every child is waited for even after one has
        // failed.
        is_saved = waitpid(child, &status, 0) == child && status == 0 && is_saved;
    }
    return is_saved;
}

} // namespace

TEST(NewVersions, KeepEveryTextThatIsSavedAtTheSameTime) {
    std::vector<saver> all(std::begin(writers), std::end(writers));
    all.insert(all.end(), std::begin(copiers), std::end(copiers));
    for (const saver &how : all) {
        // Fresh for each call, so that versions saved by the one before aren't counted.
        const temporary_directory here;
        EXPECT_TRUE(save_everywhere(how)) << how.call;
        std::set<std::string> texts;
        for (const std::string &name : names_in())
            texts.insert(read_file(name.c_str()));
        // Had two processes written the same version, one text would be lost and the set would
        // hold fewer than 8 * 25 = 200.
        EXPECT_EQ(texts.size(), std::size_t{processes * saves}) << how.call;
        // The set can't show empty or doubled files beyond those texts reliably, but the number of
        // names does: a source left over would make it 201.
        EXPECT_EQ(names_in().size(), std::size_t{processes * saves}) << how.call << " leaves something behind";
    }
}

TEST(NewVersions, DoNotStayEmptyOnAFullDisk) {
    for (const saver &how : writers) {
        // Declared before the disk and so destroyed after it, since the disk lies in this
        // directory.
        const temporary_directory here = {"disk/"};
        const small_disk disk("disk");
        if (!disk.is_there) GTEST_SKIP() << "needs the right to mount";
        std::filesystem::current_path("disk");
        write_file("a.prt.1", "good");
        disk.fill("filler");
        // Ten characters fit into the buffer of a stream, so the error shows only on closing;
        // 30,000 are usually too many for it and fail while being written.
        for (const int length : {10, 30'000})
            EXPECT_FALSE(how.save(std::string(length, 'n'))) << how.call << " of " << length;
        // A failed save must take its empty a.prt.2 away again, or that would be the newest
        // version and hide the good one.
        EXPECT_EQ(names_in(), (std::vector<std::string>{"a.prt.1", "filler"})) << how.call;
        unlink("filler");
        // Being empty isn't the reason to remove a version: when writing and closing succeed, it
        // stays.
        EXPECT_TRUE(how.save("")) << how.call;
        EXPECT_EQ(names_in(), (std::vector<std::string>{"a.prt.1", "a.prt.2"})) << how.call << ", empty on purpose";
    }
}

TEST(NewVersions, ThatHoldAPartStayAndTheirRecordCanSaveAgain) {
    const temporary_directory here = {"disk/"};
    const small_disk disk("disk");
    if (!disk.is_there) GTEST_SKIP() << "needs the right to mount";
    std::filesystem::current_path("disk");
    disk.fill("filler");
    // Cuts the filler to 122,880 bytes, which makes room for a part of the 100,000 characters
    // below but not for all.
    std::filesystem::resize_file("filler", 30 * 4096);
    KovFile file = file_record("a.prt");
    EXPECT_FALSE(write_and_close(&file, vzo_fopen(&file, vzo_new_version, "w"), std::string(100'000, 'n')));
    EXPECT_GT(std::filesystem::file_size("a.prt.1"), 0u);
    unlink("filler");
    // The same record is used again after its failure. The partial a.prt.1 is still there, so the
    // new text must become version 2.
    EXPECT_TRUE(write_and_close(&file, vzo_fopen(&file, vzo_new_version, "w"), "whole"));
    EXPECT_EQ(read_file("a.prt.2"), "whole");
}
