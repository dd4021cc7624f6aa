// Finds memory that one pass of a repeated operation allocates and never releases. Call debug_memory_loop at the same
// point of every pass, say at the top of an event loop: it remembers the allocations of one pass, crosses off what that
// pass and the next one release, and during the third pass reports each allocation that stayed, at the moment it is
// made. All passes must make the same allocations in the same order; otherwise the loop is cancelled.
#pragma once
#include "base/debug_list.h"

#include <cstdint>

// What the loop knows of one allocator: the blocks have one record, and every pool has one.
struct memory_loop_record {
    int active; // the allocator calls the loop only while this is set
    int count, previous_count;
    debug_list<void *> allocations; // of the recording pass, by their number; null once released
    void (*set_mark)(const memory_loop_record *record, void *p);
    int (*get_mark)(const void *p); // -1 for memory that the allocator doesn't know
    std::int64_t (*size)(const memory_loop_record *record, const void *p);
};

void debug_memory_loop();
void debug_cancel_memory_loop();
int get_in_debug_memory_loop();

// Only allocations of n bytes count; -1 for all.
int set_debug_memory_loop_size(int n);

// Called after each report.
using debug_memory_function = void (*)(memory_loop_record *record, void *p, std::intptr_t a, std::intptr_t b);
debug_memory_function set_debug_memory_func(debug_memory_function function);
void debug_memory_not_released(memory_loop_record *record, void *p, std::intptr_t a = 0, std::intptr_t b = 0);

// What the allocators call.
void debug_memory_loop_alloc(memory_loop_record *record, void *p);
void debug_mark_released_memory(memory_loop_record *record, void *p);
void debug_mark_released_memory_all(memory_loop_record *record);

// --- the record of the block allocator; memory_blocks.cpp ---

void dbggetmem_access(memory_loop_record **record);

// --- the records of the pools; slot_pools.cpp ---

void dbgclump_access(memory_loop_record **records, int *n);
