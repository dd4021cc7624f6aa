#include "files/shared_memory/segment_allocator.h"

#include "support/captured_output.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <map>
#include <memory>
#include <random>
#include <vector>

namespace {

class segment {
public:
    explicit segment(int size = 1 << 20) : memory(new std::uint64_t[(size + 7) / 8]) {
        kovmm_initialize(memory.get(), size);
    }
    int allocate(int length) {
        void *address = memory.get();
        return kovmm_alloc(length, 1, &address, nullptr);
    }
    int release(int offset) { return kovmm_free(memory.get(), offset); }
    char *at(int offset) const { return reinterpret_cast<char *>(memory.get()) + offset; }
    const segment_header &header() const { return *reinterpret_cast<const segment_header *>(memory.get()); }

private:
    std::unique_ptr<std::uint64_t[]> memory;
};

const testing::ExitedWithCode serious_error(2);

} // namespace

TEST(SegmentAllocator, BlocksArePowersOfTwoAndTheirBuddiesAreMergedAgain) {
    segment memory;
    const auto before = memory.header();
    EXPECT_EQ(before.units, 65530);
    EXPECT_EQ(before.order_count, 16);
    std::vector<int> places;
    for (const auto &[length, size] : {std::pair{100, 128}, {112, 128}, {113, 256}, {112, 128}, {524'272, 524'288}}) {
        places.push_back(memory.allocate(length));
        EXPECT_EQ((places.back() - 104) % size, 0) << length;
    }
    EXPECT_EQ(memory.allocate(524'272), 0);
    for (const int place : places)
        EXPECT_EQ(memory.release(place), place == places.back());
    EXPECT_TRUE(std::ranges::equal(memory.header().free_blocks, before.free_blocks));
}

TEST(SegmentAllocator, TakesTheSmallestFreeBlockOfAllSegments) {
    segment large, small(112);
    void *const both[] = {large.at(0), small.at(0)};
    int index = -1;
    EXPECT_EQ(kovmm_alloc(0, 2, both, &index), 104);
    EXPECT_EQ(index, 1);
    EXPECT_NE(kovmm_alloc(0, 2, both, &index), 0);
    EXPECT_EQ(index, 0);
    EXPECT_EQ(small.allocate(0), 0);
}

TEST(SegmentAllocator, BlocksNeverOverlapWhateverIsTakenAndGivenBack) {
    segment memory(100'000);
    std::map<int, std::vector<char>> contents;
    std::mt19937 random(1);
    for (int step = 0; step < 20'000; step++) {
        if (const int offset = random() % 2 ? memory.allocate(random() % 3000 + 5) : 0) {
            const std::vector<char> text(random() % 5 + 1, static_cast<char>(step));
            ASSERT_EQ(*memory.at(offset), 0);
            std::ranges::copy(text, memory.at(offset));
            contents[offset] = text;
        } else if (!contents.empty()) {
            const auto chosen = contents.upper_bound(random() % 100'000);
            const auto [place, text] = chosen == contents.end() ? *contents.begin() : *chosen;
            ASSERT_EQ(std::memcmp(memory.at(place), text.data(), text.size()), 0);
            contents.erase(place);
            ASSERT_EQ(memory.release(place), contents.empty());
        }
    }
}

TEST(SegmentAllocatorDeathTest, DamageAndImpossibleRequestsStopTheProgram) {
    segment memory;
    const int place = memory.allocate(100), neighbour = memory.allocate(100);
    const auto stops = [&](auto work) {
        EXPECT_EXIT((print_on_standard_error(), work()), serious_error, "Serious internal error");
    };
    stops([&] { memory.release(place + 8); });
    stops([&] { memory.release(place + 16); });
    stops([&] { memory.release(-24); });
    stops([&] { memory.allocate(kovmm_largest_length + 1); });
    stops([&] { kovmm_initialize(memory.at(0), 111); });
    stops([&] {
        memory.release(place);
        memory.release(place);
    });
    stops([&] {
        std::memset(memory.at(place), 'x', 130); // runs over the end
        memory.release(neighbour);
    });
}
