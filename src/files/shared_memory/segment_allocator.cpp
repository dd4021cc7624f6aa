/*
 * Hands out zeroed blocks from segments by the buddy method. kovmm_initialize carves a segment
 * into the largest blocks that fit; kovmm_alloc takes a free one and halves it down to the order
 * wanted, and kovmm_free merges it again with buddies that are free. Between these calls a block
 * is in one doubly linked list, that of its order when it is free or the one of the blocks in use,
 * and it moves between them through unlink and link. Both walk over tags that order_of has
 * checked, so damage ends in stop rather than in a wrong write to a list.
 */
#include "files/shared_memory/segment_allocator.h"

#include "base/diagnostics.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>

namespace {

constexpr int unit_size = 16, smallest_segment = sizeof(segment_header) + unit_size;
// Block numbers have 24 bits in a tag, above the lowest byte. This one can't be a block's, because
// kovmm_initialize allows no more units than that, which makes the last possible number one less.
constexpr std::uint32_t no_block = 0x800000, tag_magic = 17;

// A block lies between two tags. They also link the blocks of a list: the first one to the next block, with the order
// in its lowest byte; the last one to the previous block, with the block's state there.
enum block_state : std::uint32_t { block_in_use, block_free };
struct first_tag {
    std::uint32_t next_and_order, magic;
};
struct last_tag {
    std::uint32_t magic, previous_and_state;
};
// Both tags together cost one unit, so a block of order k has 16 * 2^k - 16 bytes for data.
static_assert(sizeof(first_tag) + sizeof(last_tag) == unit_size);

// 96 + 8 = 104 for the block at unit 0. Every offset handed out is thus 8 more than a multiple of
// 16, and never 0, which is free to mean failure.
constexpr int first_data = sizeof(segment_header) + sizeof(first_tag);

[[noreturn]] void stop() {
    crash();
    std::abort(); // in debug mode, crash may come back
}

constexpr std::uint32_t units_of(int order) {
    return std::uint32_t{1} << order;
}

int order_for(int length) {
    if (length < 0 || length > kovmm_largest_length) stop();
    // Rounds up to units with the tags included, then to a power of two. 100 bytes need 131 / 16 =
    // 8 units, and bit_width(7) gives order 3; 113 bytes need 9 units and get order 4. Length 0
    // still takes one unit, order 0.
    const std::uint32_t units = (length + sizeof(first_tag) + sizeof(last_tag) + unit_size - 1) / unit_size;
    return std::bit_width(units - 1);
}

// The blocks of one segment, named by the unit at which they begin.
class arena {
public:
    explicit arena(void *segment) : header(static_cast<segment_header *>(segment)) {}

    bool has_free(int order) const { return header->free_blocks[order] != no_block; }
    bool is_unused() const { return header->blocks_in_use == no_block; }

    void carve() {
        std::ranges::fill(header->free_blocks, no_block);
        header->blocks_in_use = no_block;
        const std::uint32_t units = header->units;
        // Larger blocks come first, so each begins at a multiple of its own size, which release
        // needs to find buddies by XOR. 65530 units become blocks of order 15 down to 3 and one of
        // order 1.
        for (std::uint32_t block = 0; block < units;) {
            const int order = std::min<int>(std::bit_width(units - block) - 1, kovmm_orders - 1);
            if (block == 0) header->order_count = order + 1;
            link(block, order, block_free);
            block += units_of(order);
        }
    }

    // Takes the first free block of an order, and gives back what is too much of it.
    int allocate(int found_order, int order) {
        const std::uint32_t block = header->free_blocks[found_order];
        unlink(block, found_order, block_free);
        // The lower half is kept and the upper one goes to the free list. From order 5 at unit 0
        // down to order 3, units 16 to 31 and then 8 to 15 become free, and 0 to 7 remain.
        while (found_order > order) {
            found_order--;
            link(block + units_of(found_order), found_order, block_free);
        }
        link(block, order, block_in_use);
        // Clears what lies between the tags that link has just written.
        std::memset(address(block) + sizeof(first_tag), 0, units_of(order) * unit_size - unit_size);
        return static_cast<int>(first_data + block * unit_size);
    }

    void release(int offset) {
        if (offset < first_data || (offset - first_data) % unit_size != 0) stop();
        std::uint32_t block = (offset - first_data) / unit_size;
        // The order and the links must be read before the fill below, which wipes the tags as
        // well.
        int order = order_of(block);
        unlink(block, order, block_in_use);
        std::memset(address(block), 0xFF, units_of(order) * unit_size);
        while (order < kovmm_orders - 1) {
            // Buddies differ in one bit of their number: with 4 units, block 8 has buddy 12 and 12
            // has 8. Merged they begin at 8 with order 3, and the next buddy is 0.
            const std::uint32_t buddy = block ^ units_of(order);
            if (!is_free_buddy(buddy, order)) break;
            unlink(buddy, order, block_free);
            block = std::min(block, buddy);
            order++;
        }
        link(block, order, block_free);
    }

private:
    char *address(std::uint32_t block) const { return reinterpret_cast<char *>(header + 1) + block * unit_size; }
    first_tag &first(std::uint32_t block) const { return *reinterpret_cast<first_tag *>(address(block)); }
    last_tag &last(std::uint32_t block, int order) const {
        return reinterpret_cast<last_tag *>(address(block + units_of(order)))[-1];
    }
    std::uint32_t &list_of(int order, block_state state) const {
        return state == block_free ? header->free_blocks[order] : header->blocks_in_use;
    }

    // Also looks whether the block is sound, as everything does that reaches one.
    int order_of(std::uint32_t block) const {
        const std::uint32_t units = header->units;
        if (block >= units || first(block).magic != tag_magic) stop();
        const int order = first(block).next_and_order & 0xFF;
        // The order is checked first, so that the last tag is looked for only inside the arena.
        if (order >= kovmm_orders || units_of(order) > units - block || last(block, order).magic != tag_magic) stop();
        return order;
    }
    last_tag &last(std::uint32_t block) const { return last(block, order_of(block)); }

    bool is_free_buddy(std::uint32_t buddy, int order) const {
        // The arena needn't be a power of two long, so a buddy may reach past its end: of 65530
        // units, the last block of order 1 begins at 65528, and its buddy would be 65530.
        if (buddy + units_of(order) > static_cast<std::uint32_t>(header->units)) return false;
        const int its_order = order_of(buddy);
        // A smaller block here means that the buddy is split and partly in use, or was never
        // whole. A larger one would overlap the block being freed, which only damage can cause.
        if (its_order > order) stop();
        return its_order == order && (last(buddy, order).previous_and_state & 0xFF) == block_free;
    }

    void link(std::uint32_t block, int order, block_state state) const {
        std::uint32_t &list = list_of(order, state);
        // The block becomes the head of its list. The old head keeps its state byte and gets the
        // new block as its previous one.
        if (list != no_block) {
            last_tag &next = last(list);
            next.previous_and_state = block << 8 | (next.previous_and_state & 0xFF);
        }
        first(block) = {list << 8 | order, tag_magic};
        last(block, order) = {tag_magic, no_block << 8 | state};
        list = block;
    }

    void unlink(std::uint32_t block, int order, block_state state) const {
        // A block that is already free fails the test of its state here, when release expects it
        // in use. Both neighbours, or the list's head, must also point back to the block before
        // anything is changed there.
        if (order_of(block) != order || (last(block, order).previous_and_state & 0xFF) != state) stop();
        const std::uint32_t next = first(block).next_and_order >> 8;
        const std::uint32_t previous = last(block, order).previous_and_state >> 8;
        if (next != no_block) {
            last_tag &tag = last(next);
            if (tag.previous_and_state >> 8 != block) stop();
            tag.previous_and_state = previous << 8 | state;
        }
        if (previous != no_block) {
            // The previous block may have another order, since the blocks in use share one list;
            // its order has to stay in the lowest byte.
            const int previous_order = order_of(previous);
            if (first(previous).next_and_order >> 8 != block) stop();
            first(previous).next_and_order = next << 8 | previous_order;
        } else {
            if (list_of(order, state) != block) stop();
            list_of(order, state) = next;
        }
    }

    segment_header *header;
};

} // namespace

void kovmm_initialize(void *segment, int size) {
    if (size < smallest_segment) stop();
    auto header = static_cast<segment_header *>(segment);
    *header = {};
    header->units = std::min<int>((size - sizeof(segment_header)) / unit_size, no_block);
    arena(segment).carve();
}

int kovmm_alloc(int length, int count, void *const *segments, int *index) {
    const int order = order_for(length);
    // Orders are the outer loop: a fitting block in a later segment is preferred to splitting a
    // larger one in an earlier segment.
    for (int found_order = order; found_order < kovmm_orders; found_order++)
        for (int i = 0; i < count; i++) {
            if (!arena(segments[i]).has_free(found_order)) continue;
            if (index) *index = i;
            return arena(segments[i]).allocate(found_order, order);
        }
    return 0;
}

int kovmm_free(void *segment, int offset) {
    arena blocks(segment);
    blocks.release(offset);
    return blocks.is_unused();
}
