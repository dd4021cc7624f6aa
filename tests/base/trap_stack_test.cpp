/*
 * Exercises regions that take error codes: trp_run sets a trap with a mask and runs some work, and
 * trp_execute raises a code that goes to the nearest region whose mask has it. On the way the
 * registered cleanups run, last one first, and then the stack is unwound. trp_run returns 0 when
 * the work finished and 1 when it took a code; in the second case the trap stays on the stack and
 * the caller must remove it. The fixture checks after each test that none is left.
 */
#include "base/trap_stack.h"

#include "base/thread_layer.h"
#include "support/captured_output.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <stdexcept>
#include <vector>

using testing::ElementsAre;

namespace {

// Cleanups and destructors both append here, so its order shows how the two interleave.
std::vector<int> calls;

void note_call(const trap_word (&words)[trap_cleanup_words]) {
    calls.push_back(static_cast<int>(words[0]));
}

class TrapStack : public testing::Test {
protected:
    void SetUp() override { calls.clear(); }
    void TearDown() override { EXPECT_EQ(trp_rm_trap(), 0) << "a trap was left behind"; }
};

struct noted_end {
    int number;
    ~noted_end() { calls.push_back(number); }
};

} // namespace

// With no trap set, raising returns the code to the caller and a cleanup is refused with 0.
TEST_F(TrapStack, CodeWithoutTrapComesBackSilently) {
    EXPECT_EQ(printed_by([] { EXPECT_EQ(trp_execute(2), 2); }), "");
    EXPECT_EQ(trp_add_cleanup(note_call, 1), 0);
}

TEST_F(TrapStack, FinishedWorkLeavesNoTrapAndCallsNoCleanup) {
    EXPECT_EQ(trp_run(2, [] { trp_add_cleanup(note_call, 1); }), 0);
    EXPECT_THAT(calls, ElementsAre());
}

// The inner region has mask 2, so code 8 passes it and is taken by the outer one. Cleanups of both
// regions run before any unwinding: 4, 3, 2, 1, and only then the destructor's 5.
TEST_F(TrapStack, CodePassesTheTrapsThatDoNotTakeIt) {
    int taken = trp_run(8, [] {
        trp_add_cleanup(note_call, 1);
        trp_add_cleanup(note_call, 2);
        trp_run(2, [] {
            noted_end local{5};
            trp_add_cleanup(note_call, 3);
            trp_add_cleanup(note_call, 4);
            trp_execute(8);
        });
        ADD_FAILURE() << "the inner region took a code that is not in its mask";
    });
    EXPECT_EQ(taken, 1);
    EXPECT_THAT(calls, ElementsAre(4, 3, 2, 1, 5)); // destructors follow the cleanups
    // The cleanups were used up when the code was taken, yet the trap itself is still there.
    EXPECT_EQ(trp_rm_cleanup(), 0);
    EXPECT_EQ(trp_rm_trap(), 1);
}

// Cleanup 1 belongs to the outer region but is removed from within the inner one, by its function
// and first word. The second attempt finds nothing and returns 0.
TEST_F(TrapStack, CertainCleanupGoesWhereverItStands) {
    trp_run(2, [] {
        trp_add_cleanup(note_call, 1);
        trp_add_cleanup(note_call, 2);
        trp_run(8, [] {
            trp_add_cleanup(note_call, 3);
            EXPECT_EQ(trp_rm_cleanup_of(note_call, 1), 1);
            EXPECT_EQ(trp_rm_cleanup_of(note_call, 1), 0);
            trp_execute(2);
        });
    });
    EXPECT_THAT(calls, ElementsAre(3, 2));
    trp_rm_trap();
}

// Disabled stretches nest. The code raised in the inner one waits until the outer one ends, so 1
// is still noted, but 2 is not.
TEST_F(TrapStack, CodeRaisedInWorkThatMustNotBeDisturbedWaitsForItsEnd) {
    EXPECT_EQ(trp_run(2,
                      [] {
                          trp_run_disabled([] {
                              trp_run_disabled([] { trp_execute(2); });
                              calls.push_back(1);
                          });
                          calls.push_back(2);
                      }),
              1);
    EXPECT_THAT(calls, ElementsAre(1));
    trp_rm_trap();
}

TEST_F(TrapStack, CleanupGetsItsSixteenWords) {
    // Static, so that the lambda can use it without a capture and still convert to a plain
    // function pointer.
    static std::vector<trap_word> received;
    auto receive = [](const trap_word(&words)[trap_cleanup_words]) {
        received.assign(std::begin(words), std::end(words));
    };
    // Does not fit in 32 bits, which shows that a word is passed at full width, as the address in
    // the last place needs too.
    const auto large = trap_word{1} << 40;
    trp_run(2, [&] {
        trp_add_cleanup(receive, large, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, &received);
        trp_execute(2);
    });
    const auto last = reinterpret_cast<trap_word>(&received);
    EXPECT_THAT(received, ElementsAre(large, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, last));
    trp_rm_trap();
}

TEST_F(TrapStack, CodeRaisedInsideTheSystemsSortComesOut) {
    int numbers[] = {3, 1, 2};
    // Called from within the C library's qsort, so the code has to get out through stack frames
    // that are not part of this program.
    auto raise = [](const void *, const void *) { return trp_execute(2); };
    EXPECT_EQ(trp_run(2, [&] { std::qsort(numbers, 3, sizeof *numbers, raise); }), 1);
    EXPECT_EQ(trp_rm_trap(), 1);
}

// The inner region has returned 1 and left its trap on the stack. The second code must run the
// cleanup hanging on that trap, yet land in the outer region, the only one still running.
TEST_F(TrapStack, RegionThatHasReturnedIsNeverThrownTo) {
    int taken = trp_run(2, [] {
        EXPECT_EQ(trp_run(2, [] { trp_execute(2); }), 1);
        trp_add_cleanup(note_call, 1); // its trap is still there, but nobody is left to take a code
        trp_execute(2);
        ADD_FAILURE() << "nobody took the code";
    });
    EXPECT_EQ(taken, 1);
    EXPECT_THAT(calls, ElementsAre(1));
    EXPECT_EQ(trp_rm_trap(), 1);

    // Now a trap is left but no region is running. Raising returns the code as it does without
    // traps, but prints a message and uses up the trap, as the check in TearDown confirms.
    trp_run(2, [] { trp_execute(2); });
    EXPECT_EQ(printed_by([] { EXPECT_EQ(trp_execute(2), 2); }), " ALL TRAPS EXAUSTED\n");
}

TEST_F(TrapStack, FinishedRegionTakesForgottenTrapsAlong) {
    EXPECT_EQ(trp_run(8, [] { trp_run(2, [] { trp_execute(2); }); }), 0);
}

// An ordinary exception passes both regions and takes their traps along, but the cleanups are not
// called.
TEST_F(TrapStack, OtherExceptionsLeaveNoTrapBehind) {
    auto fail = [] {
        trp_add_cleanup(note_call, 1);
        throw std::runtime_error("no code");
    };
    EXPECT_THROW(trp_run(2, [&] { trp_run(8, fail); }), std::runtime_error);
    EXPECT_THAT(calls, ElementsAre());
}

#ifndef __SANITIZE_ADDRESS__ // needs an allocator that can run out of memory
// The size is one that a vector of char accepts on common 64-bit systems but no allocator can
// supply, so std::bad_alloc is thrown. It becomes a code only after unwinding to a region, hence 3
// from the destructor comes before the cleanups 2 and 1. The disabling done in the work is undone
// as well. Where no region takes memory errors, the exception goes on as it was.
TEST_F(TrapStack, StandardContainersWithoutMemoryRaiseTheMemoryError) {
    const auto exhaust = [] {
        noted_end local{3};
        trp_add_cleanup(note_call, 2);
        trp_disable();
        std::vector<char> too_long(PTRDIFF_MAX);
    };
    EXPECT_EQ(trp_run(trap_memory_error,
                      [&] {
                          trp_add_cleanup(note_call, 1);
                          trp_run(trap_write_error, exhaust);
                      }),
              1);
    EXPECT_THAT(calls, ElementsAre(3, 2, 1));
    EXPECT_EQ(trp_able(), 1);
    EXPECT_EQ(trp_rm_trap(), 1);
    EXPECT_THROW(trp_run(trap_write_error, exhaust), std::bad_alloc);
}
#endif

// While traps are disabled only the last code is kept: 2, which the region takes, and not 8, which
// it would not. trp_enable raises it; with nothing waiting it just returns its argument.
TEST_F(TrapStack, DisabledTrapsDeferTheCode) {
    int taken = trp_run(2, [] {
        trp_add_cleanup(note_call, 1);
        trp_disable();
        EXPECT_EQ(trp_execute(8), 8);
        EXPECT_EQ(trp_execute(2), 2); // replaces the code before it
        EXPECT_THAT(calls, ElementsAre());
        trp_enable();
    });
    EXPECT_EQ(taken, 1);
    EXPECT_EQ(trp_able(), 1);
    EXPECT_EQ(trp_enable(5), 5);
    EXPECT_EQ(trp_rm_trap(), 1);
}

// Inside a cleanup the code is handed back, and adding a cleanup or removing a trap is refused
// with 0. The remaining cleanup still runs afterwards, giving 2, 1.
TEST_F(TrapStack, RaisingInsideACleanupChangesNothing) {
    auto raise_again = [](const trap_word(&)[trap_cleanup_words]) {
        EXPECT_EQ(trp_execute(2), 2);
        EXPECT_EQ(trp_add_cleanup(note_call, 9), 0);
        EXPECT_EQ(trp_rm_trap(), 0);
        EXPECT_EQ(trp_run(2, [] { calls.push_back(2); }), 0); // a region of its own is fine
    };
    trp_run(2, [&] {
        trp_add_cleanup(note_call, 1);
        trp_add_cleanup(raise_again);
        trp_execute(2);
    });
    EXPECT_THAT(calls, ElementsAre(2, 1));
    EXPECT_EQ(trp_rm_trap(), 1);
}

// An exception that left a destructor during unwinding would end the program, so the code is
// returned instead. A region opened within the destructor can still take codes, because its
// exception never leaves it.
TEST_F(TrapStack, RaisingInsideADestructorComesBackWhileAnExceptionIsUnderWay) {
    struct raises_at_its_end {
        ~raises_at_its_end() {
            calls.push_back(trp_execute(2));
            calls.push_back(trp_run(2, [] { trp_execute(2); }));
            trp_rm_trap();
        }
    };
    int taken = trp_run(2, [] {
        raises_at_its_end local;
        trp_execute(2);
    });
    EXPECT_EQ(taken, 1);
    EXPECT_THAT(calls, ElementsAre(2, 1));
    EXPECT_EQ(trp_rm_trap(), 1);
}

// The state moves while a trap is set, and the code raised next must still find it.
TEST_F(TrapStack, MovingTheStateIntoItsSlotKeepsTheTraps) {
    EXPECT_EQ(trp_run(2,
                      [] {
                          EXPECT_EQ(init_trap_tls(3), 3);
                          trp_execute(2);
                      }),
              1);
    EXPECT_EQ(trp_rm_trap(), 1);
}

TEST_F(TrapStack, FailedWriteRaisesItsCode) {
    std::FILE *full = std::fopen("/dev/full", "w");
    ASSERT_TRUE(full);
    // On Linux each write to /dev/full fails for lack of space. Without a buffer that happens in
    // the print itself and not only at fclose.
    std::setbuf(full, nullptr);
    EXPECT_EQ(trp_run(trap_write_error, [&] { trp_fprintf(full, "%d\n", 7); }), 1);
    EXPECT_EQ(trp_rm_trap(), 1);
    std::fclose(full);
}
