/*
 * Checks three allocators that cut pieces from larger blocks: numbered zones, a scratch zone and a
 * block list. The tests compare the returned addresses to see where each piece was placed, and
 * fill the memory before giving it back to see that it returns as zeros. Counts of live blocks,
 * taken before and after, show which blocks were really released.
 */
#include "base/zones.h"

#include "base/memory_blocks.h"
#include "base/trap_stack.h"
#include "support/captured_output.h"
#include "support/memory_settings.h"

#include <algorithm>
#include <cstring>

using testing::ExitedWithCode;

namespace {

bool is_zero(const char *begin, std::ptrdiff_t n) {
    return std::all_of(begin, begin + n, [](char byte) { return byte == 0; });
}

char *take(int zone, int n) {
    return static_cast<char *>(zone_getmem(zone, n));
}

} // namespace

// Sizes are rounded up to 8: the 1 takes 8 bytes and the 41 takes 48, so 56 are used. A request
// for 0 gives the next address without moving it. The 80 needs a second block, yet the later 24
// still fills the first one exactly.
TEST(Zones, PiecesFollowEachOtherInTheirBlocks) {
    const int zone = alloc_zone(80);
    EXPECT_EQ(get_block_size(zone), 80);
    char *first = take(zone, 1);
    EXPECT_EQ(take(zone, 0), first + 8);
    EXPECT_EQ(take(zone, 41), first + 8);
    char *second = take(zone, 80); // does not fit behind the others
    EXPECT_EQ(take(zone, 24), first + 56);
    std::memset(first, 'x', 80);
    std::memset(second, 'x', 80);

    empty_zone(zone);
    // Emptying keeps the blocks and hands them out again in the same order.
    EXPECT_EQ(take(zone, 80), first);
    EXPECT_EQ(take(zone, 80), second);
    EXPECT_TRUE(is_zero(first, 80) && is_zero(second, 80));
    free_zone(zone);
    EXPECT_EQ(alloc_zone(0), zone);
    EXPECT_EQ(get_block_size(zone), 65435);
    free_zone(zone);
}

TEST(Zones, RequestOrZoneThatIsNoneRaisesTheMemoryError) {
    // Static, because the requests are plain function pointers and their lambdas cannot capture
    // it.
    static int zone;
    zone = alloc_zone(80);
    void (*const requests[])() = {[] { zone_getmem(zone, 81); }, [] { zone_getmem(zone, -1); },
                                  [] { zone_getmem(zone + 100, 1); }, [] { empty_zone(-1); }};
    for (auto request : requests) {
        EXPECT_EQ(trp_run(trap_memory_error, request), 1);
        trp_rm_trap();
    }
    free_zone(zone);
    auto end = [] {
        // EXPECT_EXIT compares the message only with what the child process writes to standard
        // error.
        print_on_standard_error();
        check_zone(zone);
    };
    EXPECT_EXIT(end(), ExitedWithCode(2), "Serious internal error");
}

TEST(Zones, ScratchZoneKeepsItsBlocksWhenCleared) {
    const memory_settings settings{only_blocks};
    const std::int64_t before = live_blocks();
    tsz_zone *zone = tsz_create_zone(100);
    char *piece = static_cast<char *>(tsz_zone_getmem(zone, 100));
    std::memset(piece, 'x', 100);
    // Far more than the zone's 100, so this piece gets a block of its own, the one released by
    // clearing.
    std::memset(tsz_zone_getmem(zone, 5000), 'x', 5000);
    const std::int64_t full = live_blocks();
    tsz_clear_zone(zone);
    EXPECT_EQ(live_blocks(), full - 1); // the large block
    EXPECT_EQ(tsz_zone_getmem(zone, 50), piece);
    EXPECT_TRUE(is_zero(piece, 100));
    // The 50 before it was rounded up to 56, and 56 + 40 still fits in 100.
    EXPECT_EQ(tsz_zone_getmem(zone, 40), piece + 56);
    tsz_destroy_zone(zone);
    EXPECT_EQ(live_blocks(), before);
}

TEST(Zones, BlockListCutsWithoutGaps) {
    const memory_settings settings{only_blocks};
    const std::int64_t before = live_blocks();
    block_list *list = nullptr;
    char *first = static_cast<char *>(block_getmem(&list, 10, 0, 0));
    // The last argument asks for room to be left behind the piece: 10 + 10 + 65000 fits in a
    // block, so the piece follows the first one directly, without rounding.
    char *second = static_cast<char *>(block_getmem(&list, 10, 0, 65000));
    EXPECT_EQ(second, first + 10);
    EXPECT_EQ(list->memory, first);
    EXPECT_EQ(list->used, 20);
    std::memset(second, 'x', 10);
    block_truncate(&list, 10);
    EXPECT_EQ(block_getmem(&list, 10, 0, 0), second);
    EXPECT_TRUE(is_zero(second, 10));
    EXPECT_EQ(live_blocks() - before, 2);
    // 20 + 10 + 65410 is 65440, more than the 65435 a block holds.
    block_getmem(&list, 10, 0, 65410); // the reserve needs a new block
    EXPECT_EQ(live_blocks() - before, 3);

    EXPECT_EQ(printed_by([&] { EXPECT_EQ(block_getmem(&list, 65436, 0, 0), nullptr); }),
              "block_getmem: requested size larger than block!\n");
    // The list now begins with the new block, which has only 10 bytes in use.
    EXPECT_EQ(printed_by([&] { block_truncate(&list, 11); }), "block_truncate: requested size larger than block!\n");
    block_rlsmem(&list, 0);
    EXPECT_EQ(list, nullptr);
    EXPECT_EQ(live_blocks(), before);
}
