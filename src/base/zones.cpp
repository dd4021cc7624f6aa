/*
 * Cuts small pieces from larger blocks by moving a used count forward, so that a whole list of
 * blocks can be emptied or released in one go. Numbered zones, scratch zones and plain block lists
 * share cut and add_block. Both kinds of zone round a request up to a multiple of 8 and search
 * with cut_piece from a remembered block on, while block_getmem looks at the newest block alone. A
 * zone number is an index into the shared array zones, and check_zone has to accept it before the
 * row is used.
 */
#include "base/zones.h"

#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "base/plain_output.h"

#include <algorithm>

struct tsz_zone {
    int block_size;
    int current; // searches begin here
    block_list *blocks;
    void **large_blocks;
};

namespace {

constexpr int usual_block_size = 65435;

struct zone_row {
    block_list *blocks;
    int block_size;
    int current; // searches begin here
    int in_use;
};
// alloc_zone may move this array when it grows, so keep zone numbers across calls and not pointers
// to rows.
constinit zone_row *zones = nullptr;

bool has_room(const block_list &block, std::ptrdiff_t n) {
    return n <= block.size - block.used;
}

// A block stands in its list before its memory is taken, so that nothing is lost when the memory error is raised; the
// next request then tries again.
void *cut(block_list *block, std::ptrdiff_t n) {
    if (!block->memory) block->memory = static_cast<char *>(getmem(block->size));
    if (!block->memory) return nullptr;
    void *piece = block->memory + block->used;
    block->used += static_cast<int>(n);
    return piece;
}

void clear(block_list *block, int n) {
    if (block->memory) std::memset(block->memory, 0, n);
    block->used = 0;
}

std::ptrdiff_t round_up(std::ptrdiff_t n) {
    // Adds 7 and clears the low three bits: 13 becomes 20 and then 16, while 16 stays 16.
    return (n + 7) & ~std::ptrdiff_t{7};
}

block_list *add_block(block_list **blocks, int size, int step) {
    block_list *added = xar_alloc_or_extend(blocks, 1, step);
    // Only the size is set here: cut depends on a new row having null memory and a used count of
    // 0.
    added->size = size;
    return added;
}

// Cuts a piece from the first block with room. Searches pass over blocks that are nearly full, so that they stay short
// however many blocks there are.
void *cut_piece(block_list **blocks, int *current, int size, int step, std::ptrdiff_t n) {
    const auto all = xar_elements(*blocks);
    for (auto block = all.begin() + *current; block < all.end(); ++block) {
        if (!has_room(*block, n)) continue;
        void *piece = cut(&*block, n);
        // With the usual size the limit is 65435 / 20 * 19 = 62149 used bytes. The test looks at
        // the block where the search began, not at the one that gave the piece, and moves on by
        // one block at most. The index may then equal the number of blocks, which makes the next
        // search empty and adds a block at that index.
        if (all[*current].used > size / 20 * 19) ++*current;
        return piece;
    }
    return cut(add_block(blocks, size, step), n);
}

void release_blocks(block_list **blocks) {
    for (block_list &block : xar_elements(*blocks))
        relmem(&block.memory);
    xar_free(blocks);
}

void raise_memory_error() {
    error_break("Memory error.");
    crash();
}

// What does not fit a block is refused quietly in normal use and stops the program in any other run mode.
void refuse_piece(const char *name) {
    plain_printf("%s: requested size larger than block!\n", name);
    if (get_run_mode() != 0) crash();
}

} // namespace

int alloc_zone(int size) {
    if (size < 1) size = usual_block_size;
    const auto rows = xar_elements(zones);
    // The first free row is taken again, so the number of a freed zone can come back for a new
    // one.
    auto row = std::find_if(rows.begin(), rows.end(), [](const zone_row &zone) { return !zone.in_use; });
    zone_row *zone = row != rows.end() ? &*row : xar_alloc_or_extend(&zones, 1, 2);
    *zone = {nullptr, size, 0, 1};
    return static_cast<int>(zone - zones);
}

void check_zone(int zone) {
    if (zone < 0 || zone >= xar_count_func(&zones) || !zones[zone].in_use) raise_memory_error();
}

void *zone_getmem(int id, std::ptrdiff_t n) {
    check_zone(id);
    zone_row &zone = zones[id];
    // Comparing n itself first keeps round_up from overflowing. The rounded size needs a test of
    // its own, as 65435 is no multiple of 8: 65433 bytes would fit but round up to 65440.
    if (n < 0 || n > zone.block_size || round_up(n) > zone.block_size) {
        raise_memory_error();
        return nullptr;
    }
    return cut_piece(&zone.blocks, &zone.current, zone.block_size, 10, round_up(n));
}

int empty_zone(int id) {
    check_zone(id);
    for (block_list &block : xar_elements(zones[id].blocks))
        clear(&block, block.size);
    // The emptied blocks keep their memory, and the search has to start at the first one again to
    // reuse them.
    zones[id].current = 0;
    return id;
}

int free_zone(int id) {
    check_zone(id);
    release_blocks(&zones[id].blocks);
    zones[id].in_use = 0;
    return id;
}

int get_block_size(int id) {
    check_zone(id);
    return zones[id].block_size;
}

tsz_zone *tsz_create_zone(int size) {
    auto *zone = getmem_records<tsz_zone>();
    // With a multiple of 8 as block size, a request that fits still fits after rounding, so
    // tsz_zone_getmem need not test the rounded size.
    zone->block_size = static_cast<int>(round_up(size));
    return zone;
}

void *tsz_zone_getmem(tsz_zone *zone, std::ptrdiff_t n) {
    if (n < 0 || n > zone->block_size) {
        // The entry exists before the memory is taken, so tsz_clear_zone can find the block and
        // release it.
        void **place = xar_alloc_or_extend(&zone->large_blocks, 1, 5);
        return *place = getmem(n);
    }
    return cut_piece(&zone->blocks, &zone->current, zone->block_size, 5, round_up(n));
}

tsz_zone *tsz_clear_zone(tsz_zone *zone) {
    for (void *&block : xar_elements(zone->large_blocks))
        relmem(&block);
    xar_resize(&zone->large_blocks, 0);
    for (block_list &block : xar_elements(zone->blocks))
        clear(&block, block.used);
    zone->current = 0;
    return zone;
}

void tsz_destroy_zone(tsz_zone *zone) {
    tsz_clear_zone(zone);
    xar_free(&zone->large_blocks);
    release_blocks(&zone->blocks);
    relmem(&zone);
}

void *block_getmem(block_list **list, int n, int block_size, int reserve) {
    if (block_size == 0) block_size = usual_block_size;
    // The sum is made in 64 bits because two large ints could overflow. The reserve counts in the
    // search for room but not in used, so the next piece may begin inside it.
    const std::int64_t wanted = std::int64_t{n} + reserve;
    if (n < 0 || reserve < 0 || wanted > block_size) {
        refuse_piece("block_getmem");
        return nullptr;
    }
    block_list *newest = xar_last(list);
    if (!newest || !has_room(*newest, wanted)) newest = add_block(list, block_size, 10);
    return cut(newest, n);
}

void block_truncate(block_list **list, int n) {
    if (!*list) return;
    block_list *newest = xar_last(list);
    if (!newest || n < 0 || n > newest->used) {
        refuse_piece("block_truncate");
        return;
    }
    newest->used -= n;
    // The next piece from here must be zero again. With 100 bytes used and n = 30, used drops to
    // 70 and bytes 70 to 99 are cleared.
    std::memset(newest->memory + newest->used, 0, n);
}

void block_rlsmem(block_list **list, int) {
    if (*list) release_blocks(list);
}
