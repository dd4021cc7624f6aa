/*
 * Checks the life of a child process from its creation to its reported end, and the wake-ups
 * between processes. kov_create_subprocess runs a function in a child and gives a handle; waiting
 * takes an array of handles and returns the index of the one with news, with an exit code or a
 * negated signal number as the status. The handles are freed by the caller at the end.
 */
#include "files/system/subprocess.h"

#include "base/diagnostics.h"
#include "base/host_services.h"
#include "files/system/io.h"
#include "files/system/spawn.h"
#include "support/captured_output.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

namespace {

void end_with(void *status) {
    kov_exit_cur_subprocess(*static_cast<int *>(status));
}
void wait_for_a_signal(void *) {
    while (true)
        pause();
}

} // namespace

TEST(Subprocess, ItsEndIsTold) {
    int wanted = 7, status;
    // The first child stays until a signal ends it, so the first news can come only from the
    // second, at index 1.
    process_handle *const children[] = {kov_create_subprocess(1, wait_for_a_signal, nullptr),
                                        kov_create_subprocess(1, end_with, &wanted)};
    EXPECT_EQ(kov_wait_for_subproc(2, children, &status), 1);
    EXPECT_EQ(status, 7);

    EXPECT_EQ(kov_test_subprocess(children[0]), 1);
    kill(children[0]->process_id, SIGSTOP);
    // A stop is news too: it is told like a signal, though the child still exists.
    EXPECT_EQ(kov_wait_for_subproc(2, children, &status), 0);
    EXPECT_EQ(status, -SIGSTOP);
    // A stopped process acts on an ordinary signal only when it continues, so this precedes the
    // request to end.
    kill(children[0]->process_id, SIGCONT);
    EXPECT_EQ(kov_kill_subprocess(children[0]), 1);
    EXPECT_EQ(kov_wait_for_subproc(2, children, &status), 0);
    EXPECT_EQ(status, -15);
    EXPECT_EQ(kov_test_subprocess(children[0]), 0);
    // Both ends have been told, so nothing is left to wait for.
    EXPECT_EQ(kov_wait_for_subproc(2, children, &status), -1);
    for (process_handle *child : children)
        kov_free_proc_handle(child);
}

TEST(Subprocess, AnEndedChildExistsUntilItsParentAsks) {
    int wanted = 0;
    process_handle *child = kov_create_subprocess(1, end_with, &wanted);
    siginfo_t end;
    // WNOWAIT waits for the end but leaves the status uncollected. The child therefore still has
    // its process number while it no longer runs, until kov_test_child_subprocess collects it. The
    // checks have to stay in this order.
    waitid(P_PID, child->process_id, &end, WEXITED | WNOWAIT);
    EXPECT_EQ(kov_test_pid(child->process_id), 1);
    EXPECT_FALSE(kov_process_is_running(child->process_id));
    EXPECT_EQ(kov_test_child_subprocess(child), 0);
    EXPECT_EQ(kov_open_process(child->process_id), nullptr);
    EXPECT_TRUE(kov_process_is_running(kov_getpid()));
    kov_free_proc_handle(child);
}

TEST(Subprocess, WithoutForkingItsFunctionRunsInTheCaller) {
    __to_fork = 0;
    int process = 0;
    EXPECT_EQ(kov_create_subprocess(
                  1, [](void *id) { *static_cast<int *>(id) = kov_getpid(); }, &process),
              nullptr);
    // The switch is global, so later tests would not fork without this.
    __to_fork = 1;
    EXPECT_EQ(process, kov_get_id_of_process(nullptr));
}

// Neither process waits for anything but the wake-ups: one that got lost would stop both.
TEST(Subprocess, NoWakeUpIsLost) {
    constexpr int rounds = 5000;
    // This comes before the fork, so a wake-up that arrives before the other process sleeps is
    // already expected on both sides.
    kov_expect_wakeup();
    const process_handle test = {1, kov_getpid()};
    int wrong = 0, status = -1;
    reported_by([&] {
        const pid_t child = spawn([&] {
            for (int round = 0; round < rounds; round++) {
                // The values alternate between 0 and 1, so a wake-up delivered twice shows up as a
                // wrong value in the next round.
                kov_wakeup(&test, round % 2);
                if (kov_goto_sleep() != round % 2) return 1;
            }
            return 0;
        });
        const process_handle partner = {1, child};
        for (int round = 0; round < rounds; round++) {
            wrong += kov_goto_sleep() != round % 2;
            kov_wakeup(&partner, round % 2);
        }
        waitpid(child, &status, 0);
    });
    EXPECT_EQ(wrong, 0);
    EXPECT_EQ(status, 0);
}
