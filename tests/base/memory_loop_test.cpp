#include "base/memory_loop.h"

#include "base/memory_blocks.h"
#include "base/slot_pools.h"
#include "support/captured_output.h"
#include "support/memory_settings.h"

#include <gmock/gmock.h>

#include <vector>

using testing::ElementsAre;

namespace {

std::vector<void *> reported, leaked;

class MemoryLoop : public testing::Test {
protected:
    void SetUp() override {
        getmem_pool(pool); // keeps the page, which is a block of its own
        set_debug_memory_func(
            [](memory_loop_record *, void *p, std::intptr_t, std::intptr_t) { reported.push_back(p); });
    }
    void TearDown() override {
        set_debug_memory_func(nullptr);
        set_debug_memory_loop_size(-1);
        debug_cancel_memory_loop();
        free_all_pool(pool);
        for (void *p : leaked)
            rlsmem(p);
        leaked.clear();
        reported.clear();
    }

    // One pass of an operation that leaks a block and a slot.
    void leak() {
        void *released = getmem(40);
        leaked.push_back(getmem(30));
        rlsmem(getmem_pool(pool));
        slots.push_back(getmem_pool(pool));
        rlsmem(released);
    }

    const memory_settings settings{only_blocks};
    const int pool = create_mem_pool("loop", 16);
    std::vector<void *> slots;
};

} // namespace

TEST_F(MemoryLoop, ThirdPassReportsWhatIsNeverReleased) {
    const std::string text = printed_by([this] {
        for (int pass = 0; pass < 3; pass++) {
            debug_memory_loop();
            leak();
        }
        debug_memory_loop();
    });
    EXPECT_THAT(reported, ElementsAre(leaked[2], slots[2]));
    EXPECT_THAT(text, testing::MatchesRegex("debug_memory_not_released: 30 bytes at [0-9a-f]+ won't get released.\n"
                                            "debug_memory_not_released: 16 bytes at [0-9a-f]+ won't get released.\n"));
    EXPECT_EQ(get_in_debug_memory_loop(), 1);
    debug_cancel_memory_loop();
    EXPECT_EQ(get_in_debug_memory_loop(), 0);
}

TEST_F(MemoryLoop, OnlyTheTrackedSizeCounts) {
    set_debug_memory_loop_size(40);
    for (int pass = 0; pass < 3; pass++) {
        debug_memory_loop();
        leak();
    }
    EXPECT_THAT(reported, ElementsAre());
}

TEST_F(MemoryLoop, PassesThatDifferCancelTheLoop) {
    debug_memory_loop();
    leak();
    debug_memory_loop();
    leak();
    leak();
    EXPECT_EQ(printed_by(debug_memory_loop), "Two previous loops had different numbers of memory allocations.\n"
                                             "Cancelling memory loop handling.  Try again.\n");
    EXPECT_EQ(get_in_debug_memory_loop(), 0);

    for (int pass = 0; pass < 3; pass++) {
        debug_memory_loop();
        rlsmem(getmem(8));
    }
    EXPECT_EQ(printed_by([] { rlsmem(getmem(8)); }),
              "debug_memory_loop_alloc: too many allocations. Cancelling memory loop.\n");
    EXPECT_EQ(get_in_debug_memory_loop(), 0);
}
