/*
 * Checks memory and resource locks that several processes share. A shmptr is a plain number that
 * one process can hand to another, and each turns it into an address of its own through
 * kovshm_get_ptr. The fixture initializes the segments before a test body and cleans up after it,
 * so processes forked inside a body start with the parent's initialized state. Pipes and exit
 * statuses keep the processes in step and carry their verdicts back.
 */
#include "files/shared_memory/shared_segments.h"

#include "base/diagnostics.h"
#include "files/system/io.h"
#include "support/captured_output.h"
#include "support/expect_in_child.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <csignal>
#include <cstring>
#include <vector>

namespace {

class SharedSegments : public testing::Test {
protected:
    SharedSegments() { kovshm_initialize("test"); }
    ~SharedSegments() override { kovshm_cleanup(0); }
};

// Printing is allowed just while work runs, so the returned text is what work itself reported.
std::string message_of(auto work) {
    dbg_set_allow_print(1);
    const std::string message = reported_by(work);
    dbg_set_allow_print(0);
    return message;
}

char *text_at(shmptr place) {
    return static_cast<char *>(kovshm_get_ptr(place));
}

int state_of(int resource) {
    int state = -1, word = -1;
    EXPECT_EQ(kovshm_get_lock_status(resource, &state, &word), 1);
    EXPECT_EQ(word, 0);
    return state;
}

} // namespace

TEST_F(SharedSegments, WhatOneProcessWritesTheOthersRead) {
    // Both places are taken before the fork, so the child knows their numbers. The second is a
    // mailbox: the child leaves there the shmptr of a block that it allocates itself.
    const shmptr parents = kovshm_alloc(100), childs = kovshm_alloc(sizeof(shmptr));
    expect_in_child([&] {
        std::strcpy(text_at(parents), "from the child");
        const shmptr large = kovshm_alloc(500'000); // in a segment that the parent has never seen
        std::strcpy(text_at(large), "there");
        *static_cast<shmptr *>(kovshm_get_ptr(childs)) = large;
        // The child's cleanup must leave the segments in being, because the parent reads from them
        // afterwards.
        kovshm_cleanup(0);
    });
    EXPECT_STREQ(text_at(parents), "from the child");
    EXPECT_STREQ(text_at(*static_cast<shmptr *>(kovshm_get_ptr(childs))), "there");
}

TEST_F(SharedSegments, OnlyImpossibleRequestsFailBeforeTheMemoryIsFull) {
    // This is one byte more than 524,272, the size that succeeds three times below.
    EXPECT_NE(message_of([] { EXPECT_EQ(kovshm_alloc(524'273), 0); }).find("out of memory."), std::string::npos);
    EXPECT_EQ(kovshm_alloc(-1), 0);
    std::vector<shmptr> places;
    for (int i = 0; i < 3; i++)
        places.push_back(kovshm_alloc(524'272));
    EXPECT_TRUE(std::ranges::none_of(places, [](shmptr place) { return place == 0; }));
    // The bits from 24 upwards give the segment's number, so the third large block lies in segment
    // 3.
    EXPECT_EQ(places[2] >> 24, 3u);
    kovshm_free(places[0]);
    EXPECT_EQ(kovshm_alloc(524'272), places[0]);
}

TEST_F(SharedSegments, PointersThatLeadNowhereAreReported) {
    EXPECT_EQ(kovshm_get_ptr(0), nullptr);
    // The offset 1048576 is 0x100000, which makes the first value 0x2100000, the one that
    // kovshm_free reports in hexadecimal below. The second names segment 2, where this test has
    // allocated nothing, and 104 alone has the segment number 0.
    for (const shmptr wrong : {(2u << 24) + 1048576, (2u << 24) + 104, 104u})
        EXPECT_NE(message_of([=] { EXPECT_EQ(kovshm_get_ptr(wrong), nullptr); }).find("bad shmptr = "),
                  std::string::npos);
    EXPECT_NE(message_of([] { kovshm_free(0x2100000); }).find("shmptr = 2100000"), std::string::npos);
}

TEST_F(SharedSegments, ResourcesKeepTheirStateAndAreNotTurnedIntoExclusiveOnes) {
    EXPECT_EQ(kovshm_gen_lock_op(5, resource_shared), 1);
    EXPECT_EQ(kovshm_gen_lock_op(5, resource_shared), 1);
    EXPECT_EQ(message_of([] { EXPECT_EQ(kovshm_gen_lock_op(5, resource_exclusive), 0); }),
              "\n*** FATAL ERROR in kovshm_gen_lock_op : ***\n\t"
              "conversion of shared lock into exclusive is not implemented.\n");
    // The refused conversion has left the shared state as it was.
    EXPECT_EQ(state_of(5), resource_shared);
    EXPECT_EQ(kovshm_gen_lock_op(5, resource_free), 1);
    EXPECT_EQ(state_of(5), resource_free);
    EXPECT_EQ(kovshm_gen_lock_op(255, resource_shared), 0);
    EXPECT_EQ(kovshm_gen_lock_op(-1, resource_shared), 0);
}

TEST_F(SharedSegments, AProcessWaitsForAResourceUntilItsHolderDies) {
    int ready[2];
    ASSERT_TRUE(open_pipe(ready));
    const pid_t holder = spawn([&] {
        kovshm_gen_lock_op(7, resource_exclusive);
        // The byte is sent after the lock is taken, so the parent cannot ask for the resource
        // before the holder has it.
        write_all(ready[1], "x", 1);
        pause();
        return 0;
    });
    char byte;
    read_all(ready[0], &byte, 1);
    EXPECT_EQ(state_of(7), resource_exclusive);
    // The delay of 50 ms lets the parent start its request while the holder is still alive. The
    // request can then succeed only through the holder's death, as the holder itself never frees
    // the resource.
    const pid_t killer = spawn([=] { return usleep(50'000) + kill(holder, SIGKILL); });
    EXPECT_EQ(kovshm_gen_lock_op(7, resource_exclusive), 1);
    for (const pid_t child : {holder, killer})
        waitpid(child, nullptr, 0);
    expect_in_child([] {
        EXPECT_EQ(state_of(7), resource_exclusive); // that of its parent
        EXPECT_EQ(kovshm_gen_lock_op(8, resource_exclusive), 1);
    });
    // The child ended without giving resource 8 back, and its end alone has freed it.
    EXPECT_EQ(state_of(8), resource_free);
}

TEST_F(SharedSegments, ManyProcessesTakeAndGiveBackMemoryAtOnce) {
    std::vector<pid_t> children;
    for (int number = 0; number < 4; number++)
        children.push_back(spawn([=] {
            for (int round = 0; round < 3000; round++) {
                const shmptr place = kovshm_alloc(1000);
                // Each process fills its block with its own number. If two of them were given the
                // same block at once, one would count fewer than 1000 of its bytes.
                std::memset(text_at(place), number, 1000);
                if (std::ranges::count(std::span(text_at(place), 1000), number) != 1000) return 1;
                kovshm_free(place);
            }
            return 0;
        }));
    for (const pid_t child : children) {
        int status;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);
    }
}
