#include "files/shared_memory/named_locks.h"

#include "base/host_services.h"
#include "files/system/io.h"
#include "files/system/spawn.h"
#include "files/system/subprocess.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <poll.h>
#include <string>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

namespace {

constexpr lock_request shared_bookmarks = {shared_lock, "bookmarks"}, bookmarks = {exclusive_lock, "bookmarks"},
                       pages = {exclusive_lock, "pages"};

template <class Condition> bool comes_true(Condition condition) {
    for (int i = 0; i < 500; i++, usleep(10'000))
        if (condition()) return true;
    return false;
}

// Locks, and children that ask for them. Each child that has got what it wants writes its letter to a pipe, and then
// does nothing more.
class NamedLocks : public testing::Test {
protected:
    NamedLocks() {
        const int nowhere = open("/dev/null", O_WRONLY);
        dup2(nowhere, STDERR_FILENO); // every wake-up is reported
        close(nowhere);
        EXPECT_TRUE(open_pipe(letters));
        kovshm_initialize("test");
    }
    ~NamedLocks() override {
        for (const pid_t child : children)
            end(child);
        kovshm_cleanup(0);
        dup2(usual_errors, STDERR_FILENO);
        for (const int fd : {usual_errors, letters[0], letters[1]})
            close(fd);
    }

    void make_locks(purge_function purge = nullptr, int interval = 0) {
        pid_t purge_process = 0;
        root = kovlm_startup(purge, interval, &purge_process);
        EXPECT_NE(root, 0u);
        if (purge_process > 0) children.push_back(purge_process);
    }
    int waiting_count() const { return *static_cast<int *>(kovshm_get_ptr(root)); }

    pid_t start(char letter, std::vector<lock_request> requests) {
        const pid_t child = spawn([&] {
            if (!kovlm_set_lock(static_cast<int>(requests.size()), requests.data())) letter = '-';
            write_all(letters[1], &letter, 1);
            while (true)
                pause();
            return 0;
        });
        children.push_back(child);
        return child;
    }
    pid_t start_waiting(char letter, std::vector<lock_request> requests) {
        const int before = waiting_count();
        const pid_t child = start(letter, requests);
        EXPECT_TRUE(comes_true([&] { return waiting_count() == before + 1; }));
        return child;
    }
    char next_letter(int patience = 5000) const {
        pollfd reader = {letters[0], POLLIN, 0};
        char letter = ' ';
        if (poll(&reader, 1, patience) == 1) read_all(letters[0], &letter, 1);
        return letter;
    }
    bool has_news() const { return next_letter(50) != ' '; }

    static void end(pid_t child) {
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
    }

    shmptr root = 0;
    int letters[2];
    const int usual_errors = dup(STDERR_FILENO);
    std::vector<pid_t> children;
};

} // namespace

TEST_F(NamedLocks, NobodyIsOvertakenOnANameThatHeWaitsFor) {
    make_locks();
    EXPECT_EQ(kovlm_set_lock(1, &shared_bookmarks), 1);
    EXPECT_EQ(kovlm_set_lock(1, &shared_bookmarks), 1);
    start_waiting('a', {bookmarks});
    start_waiting('b', {shared_bookmarks}); // though it is held only shared
    start('c', {pages});
    EXPECT_EQ(next_letter(), 'c');

    EXPECT_EQ(kovlm_unlock_one("bookmarks"), 1);
    EXPECT_FALSE(has_news());
    EXPECT_EQ(kovlm_get_own_lock("bookmarks"), 1);
    EXPECT_EQ(kovlm_unlock_one("bookmarks"), 1);
    EXPECT_EQ(next_letter(), 'a');
    EXPECT_FALSE(has_news());
    EXPECT_EQ(kovlm_get_lock_of_process(children[0], "bookmarks"), 2);
    EXPECT_EQ(kovlm_unlock_one("bookmarks"), 0);
}

TEST_F(NamedLocks, ARequestIsGrantedWholeOrNotAtAll) {
    make_locks();
    EXPECT_EQ(kovlm_set_lock(1, &bookmarks), 1);
    const pid_t child = start_waiting('a', {pages, bookmarks});
    EXPECT_EQ(kovlm_get_lock_of_process(child, "pages"), 0);
    EXPECT_EQ(kovlm_unlock_all(), 1);
    EXPECT_EQ(next_letter(), 'a');
    for (const char *name : {"pages", "bookmarks"})
        EXPECT_EQ(kovlm_get_lock_of_process(child, name), 2) << name;
}

TEST_F(NamedLocks, WhoeverIsWokenWithoutTheLockOrDiesNoLongerWaits) {
    make_locks();
    EXPECT_EQ(kovlm_set_lock(1, &bookmarks), 1);
    const process_handle impatient = {1, start_waiting('a', {bookmarks})};
    const pid_t dead = start_waiting('b', {bookmarks});
    start_waiting('c', {bookmarks});
    kov_wakeup(&impatient, 0);
    EXPECT_EQ(next_letter(), '-');
    kill(dead, SIGKILL); // its parent has not asked for its status yet
    EXPECT_TRUE(comes_true([=] { return !kov_process_is_running(dead); }));
    kovlm_unlock_one("bookmarks");
    EXPECT_EQ(next_letter(), 'c');
}

TEST_F(NamedLocks, OnlySixteenCanWait) {
    make_locks();
    EXPECT_EQ(kovlm_set_lock(1, &bookmarks), 1);
    for (int i = 0; i < 16; i++)
        start_waiting('a', {bookmarks});
    start('b', {bookmarks});
    EXPECT_EQ(next_letter(), '-');
}

TEST_F(NamedLocks, TheLocksOfTheDeadAreReleased) {
    static int reports;
    reports = letters[1];
    make_locks([](int process) { write_all(reports, &process, sizeof process); }, 1);
    const pid_t holder = start('a', {bookmarks, pages, pages});
    EXPECT_EQ(next_letter(), 'a');
    kill(holder, SIGKILL);
    EXPECT_EQ(kovlm_set_lock(1, &bookmarks), 1);
    EXPECT_EQ(kovlm_set_lock(1, &pages), 1);
    int reported = 0;
    read_all(letters[0], &reported, sizeof reported);
    EXPECT_EQ(reported, holder);
}

TEST_F(NamedLocks, ThePurgeEndsWithTheLastProcessThatSharesTheLocks) {
    pid_t purge_process = 0;
    const pid_t child = spawn([&] {
        kovlm_startup(nullptr, 100, &purge_process);
        return !write_all(letters[1], &purge_process, sizeof purge_process);
    });
    read_all(letters[0], &purge_process, sizeof purge_process);
    waitpid(child, nullptr, 0);
    EXPECT_GT(purge_process, 0);
    EXPECT_TRUE(comes_true([=] { return !kov_process_is_running(purge_process); }));
}

// While others are ended at any moment, with and without the lock.
TEST_F(NamedLocks, OnlyOneProcessAtATimeHoldsAnExclusiveLock) {
    make_locks(nullptr, 1);
    const shmptr place = kovshm_alloc(sizeof(int));
    const auto sum = static_cast<volatile int *>(kovshm_get_ptr(place));
    constexpr int rounds = 300, workers = 4;
    std::vector<pid_t> counting;
    for (int i = 0; i < workers; i++)
        counting.push_back(spawn([=] {
            for (int round = 0; round < rounds; round++) {
                if (!kovlm_set_lock(1, &bookmarks)) return 1;
                const int before = *sum;
                sched_yield();
                *sum = before + 1;
                kovlm_unlock_one("bookmarks");
            }
            return 0;
        }));
    for (int i = 0; i < 10; i++) {
        const pid_t victim = spawn([] {
            while (kovlm_set_lock(1, &bookmarks))
                kovlm_unlock_one("bookmarks");
            return 0;
        });
        usleep(std::rand() % 3000);
        kill(victim, SIGTERM);
        waitpid(victim, nullptr, 0);
    }
    for (const pid_t child : counting) {
        int status;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);
    }
    EXPECT_EQ(*sum, rounds * workers);
}
