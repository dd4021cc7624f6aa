#include "base/memory_checks.h"

#include "base/memory_blocks.h"
#include "support/captured_output.h"
#include "support/leaks.h"
#include "support/memory_settings.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <sstream>
#include <vector>

using testing::ExitedWithCode;
using testing::HasSubstr;

namespace {

// The trace file is written to and read from the current directory.
class MemoryChecks : public testing::Test {
protected:
    const temporary_directory here;
    const memory_settings settings{only_blocks};
};

// Allocates three blocks, releases the second, and ends with the trace written.
void run_with_leaks(int first_size) {
    print_on_standard_error();
    memdebug_start_marking_blocks();
    getmem(first_size);
    void *released = getmem(20);
    getmem(30);
    rlsmem(released);
    memdebug_stop_marking_blocks();
    memdebug_print_marked_blocks();
    std::exit(0);
}

} // namespace

TEST_F(MemoryChecks, NextRunNamesTheAllocationsThatStayed) {
    EXPECT_EXIT(run_with_leaks(10), ExitedWithCode(0), "^$");
    EXPECT_EQ(read_file("unreleased.memory"), "0 10\n2 30\n");

    const std::string first = "^memdebug_alloc: 10 bytes at [0-9a-f]+ won't get released.\n",
                      third = "memdebug_alloc: 30 bytes at [0-9a-f]+ won't get released.\n$";
    EXPECT_EXIT(run_with_leaks(10), ExitedWithCode(0), first + third);
    EXPECT_EXIT(run_with_leaks(11), ExitedWithCode(0),
                "11 bytes.*\nmemdebug_alloc WARNING:  sizes have changed. Memory loop is NOT VALID!!!\n");
}

TEST_F(MemoryChecks, ChainCheckFindsDamageAndCountsTheRest) {
    std::int64_t blocks, user_bytes, system_bytes;
    get_memory_usage(&blocks, &user_bytes, &system_bytes, nullptr);
    std::ostringstream report;
    report << " The chain of " << blocks << " areas checks OK. \n"
           << "              Total application size " << user_bytes << " \n"
           << "              Total system size " << system_bytes << " \n";
    EXPECT_EQ(printed_by([] { checkmem_chain(); }), report.str());

    auto overrun = [] {
        print_on_standard_error();
        static_cast<char *>(getmem(16))[16] ^= 1; // whatever the guard holds
        getmem(1);
        checkmem_chain();
    };
    EXPECT_EXIT(overrun(), ExitedWithCode(2), "^ Invalid block found\n Memory block : .*LOOKS BAD");
}

TEST_F(MemoryChecks, VerboseCheckSeesABytePastTheEnd) {
    char *p = static_cast<char *>(getmem(10));
    p = static_cast<char *>(relocmem(p, 5));
    EXPECT_THAT(printed_by([p] { EXPECT_EQ(checkmem_block(p, 1), 0); }), HasSubstr("looks good"));
    p[5] = 1;
    EXPECT_THAT(printed_by([p] { EXPECT_EQ(checkmem_block(p, 1), 1); }), HasSubstr("LOOKS BAD"));
    EXPECT_EQ(checkmem_block(nullptr, 0), 1);
    relmem(&p);
}

TEST_F(MemoryChecks, HistogramListsTheLargestSizesFirst) {
    std::vector<void *> blocks;
    for (int size = 1; size <= 1100; size++)
        blocks.push_back(getmem(size));
    blocks.push_back(getmem(50));
    const std::string table = printed_by([] { checkmem_chain_hist(); });
    EXPECT_THAT(table, HasSubstr("\nSIZE            COUNT           BYTES               \n"));
    EXPECT_THAT(table, HasSubstr("\n             50               2                  100\n             49 "));
    EXPECT_THAT(table, HasSubstr("\n1023 sizes tracked.\n"));
    for (void *block : blocks)
        rlsmem(block);
}

TEST_F(MemoryChecks, WriteIntoReleasedMemoryIsFound) {
    stop_releasing_memory();
    void *kept = getmem(5000);
    rlsmem(kept);
    ::kept(relocmem(getmem(10), 20)); // a moved block is kept as well
    EXPECT_EQ(printed_by([] { EXPECT_EQ(check_released_memory(), 2); }), "No overwrite for 2 blocks and 5088 bytes.\n");
    auto write = [kept] {
        print_on_standard_error();
        static_cast<char *>(kept)[2500] = 0;
        check_released_memory();
    };
    EXPECT_EXIT(write(), ExitedWithCode(2), "^Released memory block 0 has been overwritten.\n");
    start_releasing_memory();
    EXPECT_THAT(printed_by([] { check_released_memory(); }), HasSubstr(" 0 blocks"));
}
