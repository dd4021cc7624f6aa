// Every block is linked into one chain when it is made. The chain and the totals are plain data that needs no start-up,
// because memory is taken before main and released after the last destructor.
#include "base/memory_blocks.h"

#include "base/diagnostics.h"
#include "base/memory_checks.h"
#include "base/memory_state.h"
#include "base/plain_output.h"
#include "base/slot_pools.h"
#include "base/trap_stack.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

void set_block_mark(const memory_loop_record *record, void *p) {
    memory_block *block = block_of(p);
    if (is_sound_block(block)) tail_of(block)->mark = record->count;
}

int block_mark(const void *p) {
    memory_block *block = block_of(p);
    return is_sound_block(block) ? tail_of(block)->mark : -1;
}

std::int64_t block_size(const memory_loop_record *, const void *p) {
    return block_of(p)->user_size;
}

constinit memory_state memory = {
    .first = nullptr,
    .last = nullptr,
    .blocks = 0,
    .user_bytes = 0,
    .system_bytes = 0,
    .peak = 0,
    .released_bytes = 0,
    .always_move = 0,
    .keep_released = 0,
    .tracing = 0,
    .allocation_count = 0,
    .loop = {0, 0, 0, {}, set_block_mark, block_mark, block_size},
    .lock = -1,
};

constinit mgr_msg_function message_function = nullptr;

// Most blocks are small and don't live long. Once released they wait here for the next request of their size.
struct spare_block {
    spare_block *next;
};
constexpr std::int64_t largest_spare = 512, most_spare_bytes = 1 << 20;
constinit spare_block *spare_blocks[largest_spare / 16 + 1] = {};
constinit std::int64_t spare_bytes = 0;

#ifdef __SANITIZE_ADDRESS__
constexpr bool keeps_spare_blocks = false; // the sanitizer must see every release
#else
constexpr bool keeps_spare_blocks = true;
#endif

// The caller holds the lock.
void *take_room(std::int64_t total) {
    if (total > largest_spare || !spare_blocks[total / 16]) return std::malloc(total);
    spare_block *spare = spare_blocks[total / 16];
    spare_blocks[total / 16] = spare->next;
    spare_bytes -= total;
    return spare;
}

void give_room_back(void *room, std::int64_t total) {
    if (!keeps_spare_blocks || total > largest_spare || spare_bytes >= most_spare_bytes) {
        std::free(room);
        return;
    }
    held_lock lock(memory.lock);
    auto *spare = static_cast<spare_block *>(room);
    spare->next = spare_blocks[total / 16];
    spare_blocks[total / 16] = spare;
    spare_bytes += total;
}

void *out_of_memory() {
    plain_printf(" Serious error - out of virtual memory. Starting recovery attempt.\n");
    error_break("Memory error.");
    crash();
    return nullptr;
}

void *crazy_pointer() {
    plain_printf(" Crazy pointer \n");
    crash();
    return nullptr;
}

void *corrupt_chain(const char *name) {
    err_crash(name, "memory chain is corrupt");
    return nullptr;
}

void seal(memory_block *block, std::ptrdiff_t n) {
    block->user_size = static_cast<std::uint32_t>(n);
    block->guard = fold_address<std::uint16_t>(block);
    block->pool_mark = 0;
    block_tail *tail = tail_of(block);
    tail->guard = fold_address<std::uint32_t>(block);
    tail->mark = -1;
}

void count_bytes(std::int64_t user_bytes, std::int64_t system_bytes) {
    memory.user_bytes += user_bytes;
    memory.system_bytes += system_bytes;
    memory.peak = std::max(memory.peak, memory.system_bytes);
}

// The two ends of the chain that lead to a block: the next of the block before it, or the first block of all, and the
// previous of the block behind it, or the last block of all.
chain_link &link_before(memory_block *previous) {
    return previous ? tail_of(previous)->next : memory.first;
}
chain_link &link_behind(memory_block *next) {
    return next ? next->previous : memory.last;
}

bool is_linked(memory_block *block) {
    return link_before(block->previous) == block && link_behind(tail_of(block)->next) == block;
}

void place_in_chain(memory_block *block, memory_block *previous, memory_block *next) {
    block->previous = previous;
    tail_of(block)->next = next;
    link_before(previous) = block;
    link_behind(next) = block;
}

void tell_debugging_aids(void *p) {
    if (memory.tracing > 0) memdebug_alloc(p);
    if (memory.loop.active) debug_memory_loop_alloc(&memory.loop, p);
}

void *allocate(std::ptrdiff_t n, int may_fail) {
    memory_block *block = nullptr;
    if (n >= 0 && n <= largest_block) {
        held_lock lock(memory.lock);
        if (link_before(memory.last)) return corrupt_chain("manage_memory");
        block = static_cast<memory_block *>(take_room(total_size(n)));
        if (block) {
            seal(block, n);
            place_in_chain(block, memory.last, nullptr);
            memory.blocks++;
            count_bytes(n, total_size(n));
        }
    }
    if (!block) return may_fail ? nullptr : out_of_memory();
    // The bytes up to the tail are cleared too: the checks take one that is not 0 for a sign of damage.
    std::memset(user_bytes_of(block), 0, rounded_size(n));
    tell_debugging_aids(user_bytes_of(block));
    return user_bytes_of(block);
}

// Gives a block's memory back, or keeps it to catch late writes. Of large blocks only the ends are filled.
void retire(memory_block *block, std::int64_t total) {
    constexpr std::int64_t large = 4000, end = 1000;
    char *bytes = reinterpret_cast<char *>(block);
    if (memory.keep_released || total < large) {
        std::memset(bytes, released_fill, total);
    } else {
        std::memset(bytes, released_fill, end);
        std::memset(bytes + total - end, released_fill, end);
    }
    if (memory.keep_released)
        add_block_to_released_list(block, total);
    else
        give_room_back(block, total);
}

void *resize(void *p, std::ptrdiff_t n, int may_fail) {
    if (memory.loop.active) debug_mark_released_memory(&memory.loop, p);
    memory_block *old = block_of(p), *block = nullptr;
    if (!is_sound_block(old)) return crazy_pointer();
    const std::int64_t old_n = old->user_size;
    const bool always_move = memory.always_move || memory.keep_released;
    {
        held_lock lock(memory.lock);
        if (!is_linked(old)) return corrupt_chain("manage_memory");
        memory_block *previous = old->previous, *next = tail_of(old)->next;
        if (n >= 0 && n <= largest_block)
            block =
                static_cast<memory_block *>(always_move ? take_room(total_size(n)) : std::realloc(old, total_size(n)));
        if (block) {
            if (always_move) std::memcpy(user_bytes_of(block), p, std::min<std::int64_t>(old_n, n));
            seal(block, n);
            place_in_chain(block, previous, next);
            count_bytes(n - old_n, total_size(n) - total_size(old_n));
        }
    }
    if (!block) return may_fail ? nullptr : out_of_memory();

    if (always_move) retire(old, total_size(old_n));
    const std::int64_t kept = std::min<std::int64_t>(old_n, n);
    std::memset(user_bytes_of(block) + kept, 0, rounded_size(n) - kept);
    tell_debugging_aids(user_bytes_of(block));
    return user_bytes_of(block);
}

[[gnu::noinline]] void *release(void *p) {
    if (memory.loop.active) debug_mark_released_memory(&memory.loop, p);
    memory_block *block = block_of(p);
    if (!is_sound_block(block)) return crazy_pointer();
    const std::int64_t n = block->user_size, total = total_size(n);
    {
        held_lock lock(memory.lock);
        if (!is_linked(block)) return corrupt_chain("rlsmem");
        memory_block *previous = block->previous, *next = tail_of(block)->next;
        link_before(previous) = next;
        link_behind(next) = previous;
        memory.blocks--;
        memory.released_bytes += total;
        count_bytes(-n, -total);
    }
    retire(block, total);
    return nullptr;
}

} // namespace

memory_state &get_memory_state() {
    return memory;
}

void dbggetmem_access(memory_loop_record **record) {
    *record = &memory.loop;
}

void *manage_memory(std::ptrdiff_t n, void *old, int may_fail) {
    return old ? resize(old, n, may_fail) : allocate(n, may_fail);
}

void *getmem(std::ptrdiff_t n) {
    int pool = find_non_id_clump(n);
    return pool == -1 ? allocate(n, 0) : getmem_pool(pool);
}

void *getmem_null(std::ptrdiff_t n) {
    return allocate(n, 1);
}

void *relocmem(void *p, std::ptrdiff_t n) {
    if (!p) return getmem(n);
    if (is_pool_slot(p)) return relocmem_clump(p, n);
    return resize(p, n, 0);
}

void *rlsmem(void *p) {
    if (!p) return nullptr;
    if (!is_pool_slot(p)) return release(p);
    rlsmem_clump(p);
    return nullptr;
}

int relmem(void **pp) {
    if (!pp) return 0;
    rlsmem(std::exchange(*pp, nullptr));
    return 1;
}

std::int64_t *get_memory_usage(std::int64_t *blocks, std::int64_t *user_bytes, std::int64_t *system_bytes,
                               std::int64_t *peak) {
    if (blocks) *blocks = memory.blocks;
    if (user_bytes) *user_bytes = memory.user_bytes;
    if (system_bytes) *system_bytes = memory.system_bytes;
    if (peak) *peak = memory.peak;
    return blocks;
}

void init_memory() {
    if (pt_init_mutex(&memory.lock) != 0) {
        plain_printf("Unable to initialize memory manager locks.  Exiting.\n");
        std::exit(1);
    }
    init_clump_lock();
    init_trap_tls(0);
}

int set_always_relocate_mem(int flag) {
    int old = std::exchange(memory.always_move, flag);
    if (get_run_mode() != 0) plain_printf("Relocation will %s memory.\n", flag ? "always move" : "not always");
    return old;
}

int get_always_relocate_mem() {
    return memory.always_move;
}

int get_memdebug() {
    return 3;
}

void err_crash(const char *name, const char *message) {
    plain_printf("%s:  %s\n", name, message);
    crash();
}

mgr_msg_function set_mgr_msg_func(mgr_msg_function function) {
    return message_function = function;
}

const char *mgr_msg_put_(const char *format, format_args args) {
    if (message_function) message_function(format, args);
    return format;
}

void *bytcpy_func(void *dst, const void *src, std::ptrdiff_t n) {
    return n > 0 ? std::memmove(dst, src, n) : dst;
}

void byte_fill_func(void *p, std::ptrdiff_t n, int value) {
    if (n > 0) std::memset(p, value, n);
}

int bytcmp(const void *a, const void *b, std::ptrdiff_t n) {
    auto *left = static_cast<const signed char *>(a), *right = static_cast<const signed char *>(b);
    for (std::ptrdiff_t i = 0; i < n; i++)
        if (left[i] != right[i]) return left[i] - right[i];
    return 0;
}
