#include "base/memory_blocks.h"

#include "base/diagnostics.h"
#include "base/memory_checks.h"
#include "base/trap_stack.h"
#include "support/captured_output.h"
#include "support/memory_settings.h"

#include <algorithm>
#include <cstring>
#include <numeric>

using testing::ExitedWithCode;

namespace {

struct usage {
    std::int64_t blocks, user_bytes, system_bytes, peak;

    usage() { get_memory_usage(&blocks, &user_bytes, &system_bytes, &peak); }
    bool operator==(const usage &other) const {
        return blocks == other.blocks && user_bytes == other.user_bytes && system_bytes == other.system_bytes;
    }
};

bool is_zero(const char *begin, const char *end) {
    return std::all_of(begin, end, [](char byte) { return byte == 0; });
}

template <class Work> void expect_ending(Work work, const char *message) {
    auto end = [work] {
        print_on_standard_error();
        work();
    };
    EXPECT_EXIT(end(), ExitedWithCode(2), message);
}

} // namespace

TEST(MemoryBlocks, AreZeroedAndCountedWithTheirGuards) {
    const memory_settings settings{only_blocks};
    const struct { int n, total; } cases[] = {{0, 32}, {1, 48}, {16, 48}, {17, 64}, {100000, 100032}};
    for (auto [n, total] : cases) {
        const usage before;
        char *p = static_cast<char *>(getmem(n));
        const usage during;
        EXPECT_TRUE(is_zero(p, p + n)) << n;
        EXPECT_EQ(reinterpret_cast<std::uintptr_t>(p) % 16, 0u) << n;
        EXPECT_EQ(during.blocks - before.blocks, 1) << n;
        EXPECT_EQ(during.user_bytes - before.user_bytes, n);
        EXPECT_EQ(during.system_bytes - before.system_bytes, total) << n;
        EXPECT_GE(during.peak, during.system_bytes);
        EXPECT_EQ(rlsmem(p), nullptr);
        EXPECT_EQ(usage(), before) << n;
    }
}

TEST(MemoryBlocks, ChainStaysWholeInWhateverOrderBlocksGo) {
    const memory_settings settings{only_blocks};
    const usage before;
    int order[] = {0, 1, 2};
    do {
        void *blocks[] = {getmem(10), getmem(20), getmem(30)};
        for (int i : order) {
            blocks[i] = relocmem(blocks[i], 5000);
            relmem(&blocks[i]);
            EXPECT_EQ(blocks[i], nullptr);
            printed_by([] { EXPECT_EQ(checkmem_chain(), 0); });
        }
    } while (std::next_permutation(std::begin(order), std::end(order)));
    EXPECT_EQ(usage(), before);
}

TEST(MemoryBlocks, ResizingKeepsTheOldBytesAndClearsTheNewOnes) {
    for (const char *always_move : {"", "TRUE"}) {
        const memory_settings settings{only_blocks, {"FORCE_MEM_REALLOCATION", always_move}};
        char *p = static_cast<char *>(relocmem(nullptr, 20));
        for (int n : {21, 300, 7, 5000, 33, 200000}) {
            const int kept = 7;
            std::memset(p, 'x', kept);
            std::memset(p + kept, 'y', 20 - kept);
            char *moved = static_cast<char *>(relocmem(p, n));
            EXPECT_TRUE(!*always_move || moved != p);
            EXPECT_EQ(std::count(moved, moved + kept, 'x'), kept) << n;
            EXPECT_TRUE(n < 20 || is_zero(moved + 20, moved + n)) << n;
            EXPECT_EQ(checkmem_block(moved, 0), 0);
            p = static_cast<char *>(relocmem(moved, 20));
        }
        relmem(&p);
    }
}

TEST(MemoryBlocks, NothingIsReleasedForNull) {
    void *nothing = nullptr;
    EXPECT_EQ(rlsmem(nullptr), nullptr);
    EXPECT_EQ(relmem(&nothing), 1);
    EXPECT_EQ(relmem(static_cast<void **>(nullptr)), 0);
}

TEST(MemoryBlocks, MisuseStopsTheProgram) {
    const memory_settings settings{only_blocks};
    static char *p;
    p = static_cast<char *>(getmem(32));
    const char *crazy = "^ Crazy pointer \nSerious internal error";
    expect_ending([] { p[32] ^= 1, rlsmem(p); }, crazy);
    expect_ending([] { p[-4] ^= 1, relocmem(p, 100); }, crazy);
    expect_ending(
        [] {
            getmem(1);
            std::memset(p + 32 + 8, 0, sizeof(void *)); // the link to the next block
            rlsmem(p);
        },
        "^rlsmem:  memory chain is corrupt\n");
    expect_ending(
        [] {
            stop_releasing_memory();
            rlsmem(p);
            rlsmem(p);
        },
        crazy);
    relmem(&p);
}

TEST(MemoryBlocks, RequestThatCannotBeMetRaisesTheMemoryError) {
    const std::ptrdiff_t impossible[] = {-1, std::numeric_limits<std::ptrdiff_t>::min(),
                                         std::numeric_limits<std::ptrdiff_t>::max()};
    static char *p;
    p = static_cast<char *>(getmem(8));
    std::strcpy(p, "kept");
    trp_run(trap_memory_error, [] {}); // the trap stack keeps the block of its first trap
    const usage before;
    for (std::ptrdiff_t n : impossible) {
        EXPECT_EQ(printed_by([n] {
                      EXPECT_EQ(trp_run(trap_memory_error, [n] { getmem(n); }), 1);
                      trp_rm_trap();
                  }),
                  " Serious error - out of virtual memory. Starting recovery attempt.\n");
        printed_by([n] {
            EXPECT_EQ(trp_run(trap_memory_error, [n] { p = static_cast<char *>(relocmem(p, n)); }), 1);
            trp_rm_trap();
        });
        EXPECT_STREQ(p, "kept");
        EXPECT_EQ(printed_by([n] { EXPECT_EQ(getmem_null(n), nullptr); }), "");
    }
    EXPECT_EQ(usage(), before);
    relmem(&p);
    expect_ending([] { getmem(-1); }, "Starting recovery attempt.\n(.*\n)?Serious internal error");
}

TEST(MemoryBlocks, MessageHookReceivesTheTextOfTheMemoryError) {
    static std::string text;
    set_mgr_msg_func([](const char *format, format_args) { text = format; });
    printed_by([] {
        trp_run(trap_memory_error, [] { getmem(-1); });
        trp_rm_trap();
    });
    set_mgr_msg_func(nullptr);
    EXPECT_EQ(text, "Memory error.");
}

TEST(MemoryBlocks, WorkTheSameWithLocks) {
    auto work = [] {
        init_memory();
        const int pool = create_mem_pool("locked", 16);
        const usage before;
        for (int i = 0; i < 3; i++) {
            void *slot = getmem_pool(pool), *block = relocmem(getmem(5000), 9000);
            relmem(&slot);
            relmem(&block);
        }
        std::exit(usage() == before ? 0 : 1);
    };
    EXPECT_EXIT(work(), ExitedWithCode(0), "");
}

TEST(MemoryBlocks, BytesCompareSigned) {
    EXPECT_EQ(bytcmp("ab\xFF", "ab\x01", 3), -2);
    EXPECT_EQ(bytcmp("ab\xFF", "ab\x01", 2), 0);
    EXPECT_EQ(bytcmp("a", "b", -1), 0);
}
