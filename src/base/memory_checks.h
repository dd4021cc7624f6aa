// Debugging aids on the chain of live blocks: checks, leak tracing, released blocks that are kept to catch late writes,
// memory limits, and the switch with which a server guards its requests against running out of memory.
#pragma once
#include <cstdint>
#include <sys/resource.h>

int checkmem_block(const void *p, int verbose); // 0 when p is sound
int checkmem_chain();                           // stops the program at the first damage
int checkmem_chain_hist();
std::int64_t checkmem_released();

// Leak tracing: a run writes the numbers of its live blocks to "unreleased.memory"; the next identical run reports
// those allocations as they are made.
void memdebug_start_marking_blocks();
void memdebug_stop_marking_blocks();
void memdebug_print_marked_blocks();
void memdebug_get_next_bad_index();
void memdebug_alloc(void *p);

void stop_releasing_memory();
void start_releasing_memory();
void *add_block_to_released_list(void *block, std::int64_t size);
int check_released_memory();
int check_released_block(int i);

void *kov_sbrk(std::intptr_t increment);
int sys_get_max_vmem(rlimit *limit);
int sys_get_max_heap(rlimit *limit);
int sys_set_max_vmem(const rlimit *limit);
int sys_set_max_heap(const rlimit *limit);
int mem_check_init(const rlimit *vmem_limit, const rlimit *heap_limit);
int max_memory_size(std::uint64_t *size);
int max_memory_address(std::uint64_t *address);
int remain_heapmem(std::uint64_t *remaining);

using memory_cleanup_function = void (*)();
int set_sd_trap_mem_errors();
int sd_trap_mem_errors();
int sd_set_trap_mem_cleanup(memory_cleanup_function function);
memory_cleanup_function sd_get_trap_mem_cleanup();
void wyb_test_fcn();
