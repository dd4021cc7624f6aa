/*
 * Checks that a file gets its new contents as a whole or keeps the old ones. A file_replacement
 * offers a descriptor for a draft; the caller writes to it, closes it and calls finish, which puts
 * the draft in place of the named file or writes over that file when it cannot be replaced.
 * Without finish, the draft vanishes and the name is left alone. The tests vary owners,
 * permissions, free space, locks and sudden deaths, and mostly compare the contents and the list
 * of names that remain. Several run as an ordinary_user, since a privileged process would not meet
 * the refusals.
 */
#include "files/system/file_replacement.h"

#include "files/system/io.h"
#include "files/system/spawn.h"
#include "support/environment_setting.h"
#include "support/ordinary_user.h"
#include "support/small_disk.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <csignal>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/resource.h>
#include <sys/wait.h>

using testing::ElementsAre;

// The descriptor is closed before finish is called, and finish is skipped when a write has failed.
// With finish set to false the object is destroyed with its draft unused, as if the caller had
// given up.
static bool write_new(const char *name, bool finish, const std::string &text = "new") {
    file_replacement file(name);
    const bool success = file.fd >= 0 && write_all(file.fd, text.data(), text.size());
    close(file.fd);
    return success && (!finish || file.finish());
}

TEST(FileReplacement, TheOldFileStaysUntilTheNewOneIsComplete) {
    const temporary_directory here = {"a"};
    EXPECT_TRUE(write_new("a", false));
    // The files of a temporary_directory contain their own names, so "a" is the old text here.
    EXPECT_EQ(read_file("a"), "a");
    EXPECT_TRUE(write_new("a", true));
    EXPECT_EQ(read_file("a"), "new");
    EXPECT_TRUE(write_new("b", true));
    EXPECT_TRUE(write_new("c", false));
    EXPECT_THAT(names_in(), ElementsAre("a", "b"));
}

TEST(FileReplacement, ANewFileTakesNoOthersName) {
    const temporary_directory here = {"a.2"};
    file_replacement file("a.1");
    close(file.fd);
    // Unlike finish, finish_new refuses a name that is taken. The draft survives the refusal, so a
    // second try under another name succeeds, and "a.1" itself never comes into being.
    EXPECT_FALSE(file.finish_new("a.2"));
    EXPECT_EQ(errno, EEXIST);
    EXPECT_TRUE(file.finish_new("a.3"));
    EXPECT_EQ(read_file("a.2"), "a.2");
    EXPECT_THAT(names_in(), ElementsAre("a.2", "a.3"));
}

TEST(FileReplacement, PermissionsAndLinksStay) {
    const temporary_directory here = {"sub/a"};
    using std::filesystem::perms;
    std::filesystem::permissions("sub/a", perms::owner_all);
    std::filesystem::create_symlink("sub/a", "link");
    // The name is a link, so the file it leads to has to be replaced. Replacing the link would
    // leave sub/a with its old text.
    EXPECT_TRUE(write_new("link", true));
    EXPECT_TRUE(std::filesystem::is_symlink("link"));
    EXPECT_EQ(read_file("sub/a"), "new");
    EXPECT_EQ(std::filesystem::status("sub/a").permissions(), perms::owner_all);
}

TEST(FileReplacement, NobodyCanLeadItToAnotherFile) {
    const temporary_directory here = {"theirs", "victim"};
    chmod("theirs", 0666);
    chmod("victim", 0666);
    const ordinary_user user; // whose directory it is, but not whose files
    std::filesystem::create_symlink("victim", "own");
    ASSERT_EQ(mkfifo("pipe", 0600), 0);
    for (const char *name : {"own", "pipe"}) {
        // With of_own the name itself is replaced, whatever stands there. Following the link would
        // write to victim, and a pipe would still be a pipe afterwards.
        file_replacement file = file_replacement::of_own(name);
        EXPECT_TRUE(write_all(file.fd, "new", 3) && close(file.fd) == 0 && file.finish());
        EXPECT_TRUE(std::filesystem::is_regular_file(std::filesystem::symlink_status(name)));
    }

    file_replacement file("theirs");
    EXPECT_TRUE(write_all(file.fd, "new", 3) && close(file.fd) == 0);
    // The name is exchanged between the opening and finish. Whether finish succeeds does not
    // matter here, so its result is dropped; what counts is that victim keeps its text.
    std::filesystem::rename("theirs", "moved");
    std::filesystem::create_symlink("victim", "theirs");
    file.finish();
    EXPECT_EQ(read_file("victim"), "victim");
}

TEST(FileReplacement, ADirectoryThatTakesNoFilesIsNoObstacle) {
    const temporary_directory here = {"sub/a"};
    using std::filesystem::perms;
    std::filesystem::permissions("sub/a", perms::all);
    // These permissions are set before the change of user. Without write permission on the
    // directory no name can be added or exchanged in it, but sub/a itself can still be written
    // over, while sub/b would need a new name.
    std::filesystem::permissions("sub", perms::all & ~(perms::owner_write | perms::group_write | perms::others_write));
    const ordinary_user user;
    EXPECT_TRUE(write_new("sub/a", true));
    EXPECT_EQ(read_file("sub/a"), "new");
    EXPECT_FALSE(write_new("sub/b", true));
}

// A file of somebody else keeps its owner, so it is written over. With every amount of free space, what stands in it
// afterwards is all new or all old.
TEST(FileReplacement, AFullDiskTakesNothingFromAnothersFile) {
    const temporary_directory here = {"disk/"};
    const small_disk disk("disk");
    if (!disk.is_there) GTEST_SKIP() << "needs the right to mount";
    std::filesystem::current_path("disk");
    // Temporary files are sent to the same small disk, so that no copy finds room elsewhere.
    const environment_setting no_other_disk("TMPDIR", disk.path.c_str());
    constexpr std::size_t page = 4096;
    const std::string old_text(8 * page, 'o'), new_text(12 * page, 'n');
    write_file("filler", std::string(32 * page, 'x'));
    int successes = 0;
    // The filler shrinks by one page in each round, so the free space grows from too little to
    // enough for the 12 pages of new text. The old text is written anew each time by the file's
    // owner.
    for (std::size_t pages = 32; pages > 0; pages--) {
        std::filesystem::resize_file("filler", pages * page);
        write_file("theirs", old_text);
        chmod("theirs", 0666);
        bool is_written;
        {
            const ordinary_user user;
            file_replacement file("theirs");
            is_written = file.fd >= 0 && write_all(file.fd, new_text.data(), new_text.size());
            // Closing comes first in the condition, so the descriptor is closed even after a
            // failed write.
            is_written = close(file.fd) == 0 && is_written && file.finish();
        }
        // The braces above have ended the draft and the ordinary user by now. Comparing truth
        // values keeps a failure from printing 48 KiB of text.
        EXPECT_EQ(read_file("theirs") == (is_written ? new_text : old_text), true) << pages << " pages are taken";
        EXPECT_THAT(names_in(), ElementsAre("filler", "theirs"));
        successes += is_written;
    }
    struct stat status;
    EXPECT_EQ(stat("theirs", &status), 0);
    EXPECT_EQ(status.st_uid, 0u);
    EXPECT_GT(successes, 0);
    // At least one round has to succeed and at least one of the 32 has to fail, or the sizes would
    // not have tested both outcomes.
    EXPECT_LT(successes, 32);
}

TEST(FileReplacement, SeveralProcessesWriteOverAFileOneAfterTheOther) {
    const temporary_directory here = {"theirs"};
    constexpr int rounds = 20, processes = 8;
    constexpr std::size_t size = 300'000;
    chmod("theirs", 0666);
    const ordinary_user user;
    for (int round = 0; round < rounds; round++) {
        std::vector<pid_t> writers;
        for (int process = 0; process < processes; process++)
            writers.push_back(spawn([process] {
                // Letter and length both tell the writer: process 2 writes 299,998 times 'c'. A
                // mixture shows up as a foreign letter, and the tail of a longer text as a wrong
                // size. The exit status is 0 on success.
                return int{!write_new("theirs", true, std::string(size - process, static_cast<char>('a' + process)))};
            }));
        for (const pid_t writer : writers) {
            int status;
            EXPECT_EQ(waitpid(writer, &status, 0), writer);
            EXPECT_EQ(status, 0);
        }
        const std::string text = read_file("theirs");
        EXPECT_EQ(text.size(), size - (text[0] - 'a')) << "round " << round;
        EXPECT_EQ(text.find_first_not_of(text[0]), text.npos) << "round " << round;
    }
    EXPECT_THAT(names_in(), ElementsAre("theirs"));
}

TEST(FileReplacement, ALockOfSomebodyElseEndsInAFailureAndNotInAWait) {
    const temporary_directory here = {"a"};
    chmod("a", 0666);
    const ordinary_user user;
    chmod(".", 0555); // so that the file has to be written over
    for (const bool is_locked : {true, false}) {
        const descriptor reader(open("a", O_RDONLY));
        // A flock belongs to the open file and not to the process, so this one also stands in the
        // way of finish in the same process. It goes when reader is closed at the end of the
        // round.
        if (is_locked) flock(reader, LOCK_SH);
        file_replacement file("a");
        EXPECT_TRUE(write_all(file.fd, "new", 3) && close(file.fd) == 0);
        EXPECT_EQ(file.finish(std::chrono::milliseconds(50)), !is_locked);
        EXPECT_EQ(read_file("a"), is_locked ? "a" : "new");
    }
    // Removing a file needs write permission on its directory, so it is given back before the
    // cleanup.
    chmod(".", 0755);
}

TEST(FileReplacement, AKilledWriterLeavesNoDraft) {
    const temporary_directory here = {"a"};
    const pid_t writer = spawn([] {
        file_replacement replacement("a"), another("b");
        write_all(replacement.fd, "half", 4);
        write_all(another.fd, "half", 4);
        // No destructor runs after SIGKILL, so the drafts have to disappear without the writer's
        // help.
        return raise(SIGKILL);
    });
    EXPECT_EQ(waitpid(writer, nullptr, 0), writer);
    EXPECT_EQ(read_file("a"), "a");
    EXPECT_THAT(names_in(), ElementsAre("a"));
}

// The limit ends the process when a part of the new contents stands in the file.
TEST(FileReplacement, WhoeverIsKilledWhileItWritesOverAFileLeavesTheOldContentsBesideIt) {
    const temporary_directory here = {"theirs"};
    chmod("theirs", 0666);
    const ordinary_user user;
    struct stat status;
    if (stat("theirs", &status) != 0 || status.st_uid == geteuid()) GTEST_SKIP() << "needs a second user";
    const auto write_and_die = [] {
        file_replacement file("theirs");
        const std::string text(100'000, 'n');
        write_all(file.fd, text.data(), text.size());
        close(file.fd);
        // The limits come after the draft is complete, so they strike in finish. A write beyond
        // 5000 bytes raises SIGXFSZ, whose default action ends the process; were it ignored, the
        // write would just fail.
        const rlimit no_core = {}, little = {.rlim_cur = 5000, .rlim_max = 5000};
        setrlimit(RLIMIT_CORE, &no_core);
        setrlimit(RLIMIT_FSIZE, &little);
        std::signal(SIGXFSZ, SIG_DFL);
        return int{file.finish()};
    };
    // The first copy holds the original text. The second round starts from the 5000 bytes that the
    // first left behind, and has to choose another name because the first copy is still there.
    for (const char *copy : {"theirs.before_save", "theirs.before_save.2"}) {
        const std::string old_text = read_file("theirs");
        const pid_t writer = spawn(write_and_die);
        int end;
        EXPECT_EQ(waitpid(writer, &end, 0), writer);
        EXPECT_TRUE(WIFSIGNALED(end));
        EXPECT_EQ(read_file("theirs").size(), 5000u);
        EXPECT_EQ(read_file(copy), old_text);
    }
    EXPECT_EQ(names_in().size(), 3u);
}

TEST(FileReplacement, DevicesAreWrittenThemselves) {
    // A replacement would turn the device into a regular file.
    EXPECT_TRUE(write_new("/dev/null", true));
    EXPECT_TRUE(std::filesystem::is_character_file("/dev/null"));
}

TEST(FileReplacement, WhatCannotBeWrittenIsReported) {
    const temporary_directory here = {"sub/"};
    EXPECT_FALSE(write_new("sub", true));
    EXPECT_FALSE(write_new("missing/a", true));
    EXPECT_THAT(names_in(), ElementsAre("sub/"));
}
