#include "base/memory_checks.h"

#include "base/diagnostics.h"
#include "base/memory_blocks.h"
#include "base/memory_state.h"
#include "base/plain_output.h"
#include "base/slot_pools.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <limits>
#include <unistd.h>
#include <utility>

namespace {

using std::uint64_t;

uint64_t number(const void *address) {
    return reinterpret_cast<std::uintptr_t>(address);
}

template <class Work> void for_each_block(Work work) {
    for (memory_block *block = get_memory_state().first; block; block = tail_of(block)->next)
        work(block);
}

// The bytes between the user's and the tail are 0 unless somebody wrote past the end.
bool has_clean_spare_bytes(memory_block *block) {
    const char *end = user_bytes_of(block) + block->user_size;
    return std::all_of(end, reinterpret_cast<const char *>(tail_of(block)), [](char byte) { return byte == 0; });
}

void describe_block(memory_block *block, bool good) {
    const char *lead = "               ";
    plain_printf(" Memory block : User pointer - %lu ", number(user_bytes_of(block)));
    plain_printf("%s", good ? "          looks good \n" : "          LOOKS BAD \n");
    plain_printf(" %s Header starts at     %lu \n", lead, number(block));
    plain_printf(" %s Number of user bytes %u \n", lead, block->user_size);
    plain_printf(" %s Header password      %lu \n", lead, uint64_t{block->guard});
    // The tail of a damaged header can lie anywhere.
    if (block->guard != fold_address<std::uint16_t>(block)) return;
    const block_tail *tail = tail_of(block);
    plain_printf(" %s Tail starts at       %lu \n", lead, number(tail));
    plain_printf(" %s Tail password        %lu \n", lead, uint64_t{tail->guard});
    plain_printf(" %s Previous memory area %lu \n", lead, number(block->previous));
    plain_printf(" %s Next memory area     %lu \n", lead, number(tail->next));
}

void stop_at_damage(const char *message, memory_block *block, memory_block *other = nullptr) {
    plain_printf("%s", message);
    if (block) checkmem_block(user_bytes_of(block), 1);
    if (other) checkmem_block(user_bytes_of(other), 1);
    crash();
}

void check_links(memory_block *block) {
    const memory_state &memory = get_memory_state();
    if (checkmem_block(user_bytes_of(block), 0) != 0) stop_at_damage(" Invalid block found\n", block);
    if ((block->previous == nullptr) != (block == memory.first))
        stop_at_damage(" Invalid begining of the chain\n", nullptr);
    memory_block *next = tail_of(block)->next;
    if ((next == nullptr) != (block == memory.last)) stop_at_damage(" Invalid ending of the chain\n", nullptr);
    if (next && next->previous != block) stop_at_damage(" Inconsistent cross pointers \n", block, next);
}

// Leak tracing: the allocation that "unreleased.memory" names next.
const char *const trace_file_name = "unreleased.memory";
constexpr int no_more_numbers = -2;
constinit std::FILE *trace_file = nullptr;
constinit int next_number = no_more_numbers;
constinit unsigned next_size = 0;

struct kept_block {
    void *block;
    std::int64_t size;
};
constinit debug_list<kept_block> kept_blocks = {};

void check_kept_block(std::int64_t i) {
    auto *bytes = static_cast<const unsigned char *>(kept_blocks.items[i].block);
    if (std::all_of(bytes, bytes + kept_blocks.items[i].size, [](unsigned char byte) { return byte == released_fill; }))
        return;
    plain_printf("Released memory block %d has been overwritten.\n", static_cast<int>(i));
    crash();
}

constinit char *first_break = nullptr;

constinit int traps_memory_errors = 0;
constinit memory_cleanup_function trap_cleanup = nullptr;

} // namespace

int checkmem_block(const void *p, int verbose) {
    int result;
    if (!p) return 1;
    if (checkmem_clump(p, verbose, &result)) return result;
    memory_block *block = block_of(p);
    bool good = is_sound_block(block);
    if (verbose) {
        good = good && has_clean_spare_bytes(block);
        describe_block(block, good);
    }
    return !good;
}

int checkmem_chain() {
    std::int64_t blocks = 0;
    uint64_t user_bytes = 0, system_bytes = 0;
    for_each_block([&](memory_block *block) {
        check_links(block);
        blocks++;
        user_bytes += block->user_size;
        system_bytes += total_size(block->user_size);
    });
    checkmem_chain_clump();
    plain_printf(" The chain of %ld areas checks OK. \n", blocks);
    plain_printf("              Total application size %lu \n", user_bytes);
    plain_printf("              Total system size %lu \n", system_bytes);
    return 0;
}

int checkmem_chain_hist() {
    struct size_row {
        uint64_t size, count;
    };
    constexpr int most_sizes = 1023;
    size_row rows[most_sizes], others = {};
    int used = 0;
    for_each_block([&](memory_block *block) {
        size_row *end = rows + used;
        size_row *row = std::find_if(rows, end, [&](const size_row &r) { return r.size == block->user_size; });
        if (row != end) {
            row->count++;
        } else if (used < most_sizes) {
            rows[used++] = {block->user_size, 1};
        } else {
            others.size += block->user_size;
            others.count++;
        }
    });
    std::sort(rows, rows + used, [](const size_row &a, const size_row &b) { return a.size > b.size; });

    plain_printf("\n%-15s %-15s %-20s\n", "SIZE", "COUNT", "BYTES");
    for (const size_row *row = rows; row != rows + used; row++)
        plain_printf("%15lu %15lu %20lu\n", row->size, row->count, row->size * row->count);
    plain_printf("%u sizes tracked.\n", used);
    plain_printf("%lu other memory blocks total %lu bytes\n", others.count, others.size);
    return 0;
}

std::int64_t checkmem_released() {
    const std::int64_t released = get_memory_state().released_bytes;
    plain_printf(" Total size of memory released since the begining of current session %ld \n", released);
    return released;
}

void memdebug_start_marking_blocks() {
    memdebug_stop_marking_blocks();
    trace_file = std::fopen(trace_file_name, "r");
    get_memory_state().tracing = trace_file ? 2 : 1;
    if (trace_file) memdebug_get_next_bad_index();
}

void memdebug_stop_marking_blocks() {
    if (trace_file) std::fclose(trace_file);
    trace_file = nullptr;
    get_memory_state().tracing = 0;
}

void memdebug_get_next_bad_index() {
    if (!trace_file || std::fscanf(trace_file, "%d %u", &next_number, &next_size) != 2) next_number = no_more_numbers;
}

void memdebug_print_marked_blocks() {
    std::FILE *file = std::fopen(trace_file_name, "w");
    if (!file) return;
    for_each_block([file](memory_block *block) {
        if (tail_of(block)->mark >= 0) std::fprintf(file, "%d %u\n", tail_of(block)->mark, block->user_size);
    });
    std::fclose(file);
}

void memdebug_alloc(void *p) {
    memory_state &memory = get_memory_state();
    memory_block *block = block_of(p);
    if (is_sound_block(block)) tail_of(block)->mark = memory.allocation_count;
    if (memory.tracing == 2 && memory.allocation_count == next_number) {
        plain_printf("memdebug_alloc: %u bytes at %lx won't get released.\n", block->user_size, number(p));
        if (block->user_size != next_size)
            plain_printf("memdebug_alloc WARNING:  sizes have changed. Memory loop is NOT VALID!!!\n");
        memdebug_get_next_bad_index();
    }
    memory.allocation_count++;
}

void stop_releasing_memory() {
    start_releasing_memory();
    get_memory_state().keep_released = 1;
}

void start_releasing_memory() {
    get_memory_state().keep_released = 0;
    for (std::int64_t i = 0; i < kept_blocks.count; i++)
        std::free(kept_blocks.items[i].block);
    kept_blocks.release();
}

void *add_block_to_released_list(void *block, std::int64_t size) {
    if (!kept_blocks.add({block, size})) std::free(block);
    return block;
}

int check_released_memory() {
    std::int64_t bytes = 0;
    for (std::int64_t i = 0; i < kept_blocks.count; i++) {
        check_kept_block(i);
        bytes += kept_blocks.items[i].size;
    }
    plain_printf("No overwrite for %ld blocks and %ld bytes.\n", kept_blocks.count, bytes);
    return static_cast<int>(kept_blocks.count);
}

int check_released_block(int i) {
    if (i >= 0 && i < kept_blocks.count) check_kept_block(i);
    return i;
}

void *kov_sbrk(std::intptr_t increment) {
    return sbrk(increment);
}

int sys_get_max_vmem(rlimit *limit) {
    return getrlimit(RLIMIT_AS, limit);
}
int sys_get_max_heap(rlimit *limit) {
    return getrlimit(RLIMIT_DATA, limit);
}
int sys_set_max_vmem(const rlimit *limit) {
    return setrlimit(RLIMIT_AS, limit);
}
int sys_set_max_heap(const rlimit *limit) {
    return setrlimit(RLIMIT_DATA, limit);
}

int mem_check_init(const rlimit *vmem_limit, const rlimit *heap_limit) {
    if (first_break) return 0;
    first_break = static_cast<char *>(kov_sbrk(0));
    sys_set_max_vmem(vmem_limit);
    return sys_set_max_heap(heap_limit);
}

int max_memory_size(uint64_t *size) {
    rlimit heap = {RLIM_INFINITY, RLIM_INFINITY}, vmem = heap;
    sys_get_max_heap(&heap);
    sys_get_max_vmem(&vmem);
    *size = std::min(heap.rlim_cur, vmem.rlim_cur); // no limit is the largest value
    return 1;
}

int max_memory_address(uint64_t *address) {
    uint64_t size;
    max_memory_size(&size);
    const uint64_t start = number(first_break), largest = std::numeric_limits<uint64_t>::max();
    *address = size > largest - start ? largest : start + size;
    return 1;
}

int remain_heapmem(uint64_t *remaining) {
    uint64_t end;
    max_memory_address(&end);
    const uint64_t now = number(kov_sbrk(0));
    *remaining = end > now ? end - now : 0;
    return 1;
}

int set_sd_trap_mem_errors() {
    return std::exchange(traps_memory_errors, 1);
}

int sd_trap_mem_errors() {
    return traps_memory_errors;
}

int sd_set_trap_mem_cleanup(memory_cleanup_function function) {
    return std::exchange(trap_cleanup, function) != nullptr;
}

memory_cleanup_function sd_get_trap_mem_cleanup() {
    return trap_cleanup;
}

void wyb_test_fcn() {
    static void *test_block = nullptr;
    relmem(&test_block);
    std::fputs("Mem Cleanup function called ", stderr);
    std::fputs("Mem Cleanup function finished ", stderr);
}
