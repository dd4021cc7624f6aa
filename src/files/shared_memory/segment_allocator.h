// Blocks of memory inside one segment, whose sizes are powers of two: a block is split into two buddies when it is too
// large, and buddies that are free again are merged. All that the allocator knows stands in the segment itself, as
// distances, so processes can share it wherever it lies in their memory. It does not lock: that is up to the caller.
//
// Damage, an offset that is no block's, and sizes that no segment can have stop the program.
#pragma once
#include <cstdint>

constexpr int kovmm_orders = 20; // a block of order k covers 2^k units of 16 bytes

struct segment_header {
    std::int32_t units; // of the arena, which follows
    std::int32_t order_count;
    std::uint32_t free_blocks[kovmm_orders]; // by order, the unit at which the first one begins
    std::uint32_t blocks_in_use;
    std::uint32_t spare;
};
static_assert(sizeof(segment_header) == 96);

constexpr int kovmm_largest_length = (16 << (kovmm_orders - 1)) - 16;

void kovmm_initialize(void *segment, int size); // of at least 112 bytes

// length zeroed bytes in the first of the segments that has the smallest free block they fit. Returns the offset in
// that segment and stores its index; 0 when none has room.
int kovmm_alloc(int length, int count, void *const *segments, int *index);

int kovmm_free(void *segment, int offset); // 1 when the segment is empty now
