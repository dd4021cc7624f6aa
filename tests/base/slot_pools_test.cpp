#include "base/slot_pools.h"

#include "base/diagnostics.h"
#include "base/memory_blocks.h"
#include "support/captured_output.h"
#include "support/memory_settings.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstring>
#include <set>
#include <vector>

using testing::ExitedWithCode;
using testing::HasSubstr;
using testing::StartsWith;

TEST(SlotPools, PagesComeAndGoWithTheirSlots) {
    const memory_settings settings{only_blocks};
    const int pool = create_mem_pool("records", 20);
    const std::int64_t before = live_blocks();
    std::vector<char *> slots;
    for (int i = 0; i < 2 * 2046 + 1; i++) {
        slots.push_back(getmem_pool<char>(pool));
        ASSERT_TRUE(std::all_of(slots[i], slots[i] + 20, [](char byte) { return byte == 0; }));
        std::memset(slots[i], 'x', 20);
        ASSERT_EQ(live_blocks() - before, i / 2046 + 1);
    }
    EXPECT_EQ(live_blocks() - before, 3);
    EXPECT_EQ(std::set(slots.begin(), slots.end()).size(), slots.size());

    // Room in a full page is used before another page is made.
    for (int i : {5, 2500, 6})
        relmem(&slots[i]);
    relmem(&slots.back());
    EXPECT_EQ(live_blocks() - before, 2);
    for (int i : {5, 6, 2500})
        slots[i] = getmem_pool<char>(pool);
    EXPECT_EQ(live_blocks() - before, 2);
    EXPECT_EQ(checkmem_chain_clump(), 1);
    for (char *&slot : slots)
        relmem(&slot);
    EXPECT_EQ(live_blocks(), before);
    EXPECT_EQ(free_all_pool(pool), 1);
}

TEST(SlotPools, SmallRequestsShareAutomaticPools) {
    const memory_settings settings{{"AUTO_CLUMPS_ON", "TRUE"}};
    int unused;
    char *a = static_cast<char *>(getmem(100)), *b = static_cast<char *>(getmem(100));
    void *largest = getmem(2048), *block = getmem(2049);
    EXPECT_EQ(std::abs(a - b), 112);
    EXPECT_EQ(checkmem_clump(largest, 0, &unused), 1);
    EXPECT_EQ(checkmem_clump(block, 0, &unused), 0);

    std::strcpy(a, "moved");
    a = static_cast<char *>(relocmem(a, 3000));
    EXPECT_EQ(checkmem_clump(a, 0, &unused), 0);
    EXPECT_STREQ(a, "moved");
    EXPECT_TRUE(std::all_of(a + 100, a + 3000, [](char byte) { return byte == 0; }));
    for (void *p : {static_cast<void *>(a), static_cast<void *>(b), largest, block})
        rlsmem(p);
}

TEST(SlotPools, FreedEntriesAreUsedAgain) {
    const int pool = create_mem_pool("first", 8);
    getmem_pool(pool);
    EXPECT_EQ(free_all_pool(pool), 1);
    EXPECT_EQ(getmem_pool(pool), nullptr);
    EXPECT_EQ(free_all_pool(pool), 0);
    EXPECT_EQ(create_mem_pool("second", 100), pool);
    EXPECT_EQ(free_all_pool(pool), 1);
    for (int bad : {-1, 500})
        EXPECT_EQ(getmem_pool(bad), nullptr);
}

TEST(SlotPools, PageSizeSettingIsTakenWithinItsLimits) {
    const struct {
        const char *setting;
        int size, slots_per_page;
    } cases[] = {
        {"8192", 20, 255}, {"10", 20, 2047}, {"0", 20, 2047}, {"10000000", 20, 2047}, {"524288", 0, 65533},
    };
    for (auto [setting, size, slots_per_page] : cases) {
        const memory_settings settings{only_blocks, {"CLUMP_SIZE", setting}};
        const int pool = create_mem_pool("sized", size);
        const std::int64_t before = live_blocks();
        for (int i = 0; i < slots_per_page - 1; i++)
            getmem_pool(pool);
        EXPECT_EQ(live_blocks() - before, 1) << setting;
        getmem_pool(pool);
        EXPECT_EQ(live_blocks() - before, 2) << setting;
        free_all_pool(pool);
    }
}

TEST(SlotPools, PoolThatNoPageCanHoldIsRefused) {
    const memory_settings settings{};
    for (int size : {-1, 32753, 65536, 1 << 30})
        EXPECT_EQ(create_mem_pool("huge", size), -1) << size;
}

TEST(SlotPools, FullTableLeavesRequestsToTheBlocks) {
    const memory_settings settings{{"AUTO_CLUMPS_ON", "TRUE"}};
    std::vector<int> pools;
    for (int id; (id = create_mem_pool("filler", 8)) != -1;)
        pools.push_back(id);
    set_run_mode(1);
    void *p = getmem(1999);
    set_run_mode(0);
    int unused;
    EXPECT_EQ(checkmem_clump(p, 0, &unused), 0);
    rlsmem(p);
    for (int id : pools)
        free_all_pool(id);
}

TEST(SlotPools, AutomaticPoolsLeaveRoomForOthers) {
    auto use_every_size = [] {
        const memory_settings settings{{"AUTO_CLUMPS_ON", "TRUE"}};
        for (int size = 0; size <= 2048; size++)
            getmem(size);
        std::exit(create_mem_pool("records", 20) == -1);
    };
    EXPECT_EXIT(use_every_size(), ExitedWithCode(0), "");
}

TEST(SlotPools, DamagedSlotStopsTheCheck) {
    auto check = [] {
        print_on_standard_error();
        auto *slot = getmem_pool<char>(create_mem_pool("notes", 16));
        slot[-1] = 0;
        checkmem_chain_clump();
    };
    EXPECT_EXIT(check(), ExitedWithCode(2),
                "^ Invalid password for user memory addresss 0x[0-9a-f]+ of the 'notes' clump");
}

TEST(SlotPools, StatisticsShowEveryPool) {
    const memory_settings settings{only_blocks};
    const int pool = create_mem_pool("file records", 20);
    for (int i = 0; i < 1024; i++)
        getmem_pool(pool);
    const std::string table = printed_by(clump_stats);
    EXPECT_THAT(table, StartsWith("Registered Name           size Active     Per Clump Num Clumps Percent Full\n"
                                  "------------------------- ---- ---------- --------- ---------- ------------\n\n"));
    EXPECT_THAT(table, HasSubstr("\nfile records                20 Active          2047          1           50\n"));
    free_all_pool(pool);
}

TEST(SlotPools, SettingsReportNamesWhatIsOn) {
    {
        const memory_settings settings{{"IGNORE_XAR_EXT", "TRUE"}, {"AUTO_CLUMPS_ON", "yes"}};
        EXPECT_EQ(printed_by(show_mem_debug_settings), "************** Memory debug settings ************\n"
                                                       "Standard mem clumps are enabled.\n"
                                                       "Xarrays will have no extensions.\n"
                                                       "************** End Memory debug settings ********\n");
    }
    const memory_settings settings{only_blocks};
    EXPECT_EQ(printed_by(show_mem_debug_settings), "");
}
