/*
 * Checks that writing to a closed pipe gives an error without disturbing the program's signals,
 * and that reading a whole file refuses unsuitable sources.
 */
#include "files/system/io.h"

#include "files/system/spawn.h"
#include "support/temporary_directory.h"

#include <cerrno>
#include <csignal>
#include <unistd.h>

TEST(Io, APartnerThatHasGoneIsAnErrorAndNoSignal) {
    const auto is_pending = [] {
        sigset_t pending;
        return sigpending(&pending) == 0 && sigismember(&pending, SIGPIPE) == 1;
    };
    int ends[2];
    ASSERT_TRUE(open_pipe(ends));
    close(ends[0]);
    // Nobody can read from the pipe any more. An ordinary write would raise SIGPIPE, which by
    // default ends the process.
    EXPECT_FALSE(write_to_partner(ends[1], "x", 1));
    EXPECT_EQ(errno, EPIPE);

    sigset_t broken_pipe, usual;
    sigemptyset(&broken_pipe);
    sigaddset(&broken_pipe, SIGPIPE);
    // While SIGPIPE is blocked, one that the write left behind would show as pending.
    sigprocmask(SIG_BLOCK, &broken_pipe, &usual);
    write_to_partner(ends[1], "x", 1);
    EXPECT_FALSE(is_pending());
    std::raise(SIGPIPE); // somebody else's, which stays
    write_to_partner(ends[1], "x", 1);
    EXPECT_TRUE(is_pending());
    int signal;
    // The pending signal is taken away before the old mask returns; otherwise unblocking would
    // deliver it.
    sigwait(&broken_pipe, &signal);
    sigprocmask(SIG_SETMASK, &usual, nullptr);
    close(ends[1]);
}

TEST(Io, NeitherAPipeNorAHugeFileIsReadWhole) {
    const temporary_directory here = {"a", "huge"};
    std::string text;
    EXPECT_TRUE(read_whole_file("a", text));
    ASSERT_EQ(mkfifo("pipe", 0600), 0);
    EXPECT_FALSE(read_whole_file("pipe", text));
    // This is 1 TiB as a length, made without writing any data.
    std::filesystem::resize_file("huge", std::uintmax_t{1} << 40);
    EXPECT_FALSE(read_whole_file("huge", text));
}
