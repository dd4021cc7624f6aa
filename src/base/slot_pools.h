// Pools of equal-sized slots, cut out of large pages. A subsystem that makes many small records of one kind takes
// them from a pool of its own; with automatic pools on, getmem serves small requests from pools as well. rlsmem and
// relocmem take slots like any other memory.
#pragma once
#include <cstddef>

// The id of a new pool for slots of size bytes; -1 when there is no room for one or a page could not hold a slot.
int create_mem_pool(const char *name, int size);
int register_clump(const char *name, int size);

void *getmem_pool(int id); // one zeroed slot; null for a bad id

template <class T> T *getmem_pool(int id) {
    return static_cast<T *>(getmem_pool(id));
}

int free_pool_contents(int id); // the pool stays registered
int free_all_pool(int id);

// What the allocator asks: the pool for a size (-1: none), and whether p was a slot.
int find_non_id_clump(std::ptrdiff_t size);
int rlsmem_clump(void *p);
void *relocmem_clump(void *p, std::ptrdiff_t n);
int checkmem_clump(const void *p, int verbose, int *result);

int checkmem_chain_clump(); // checks every page; a damaged one stops the program
int clump_stats();          // prints the pool table

int set_auto_mem_clumps(int flag);
int init_clump_lock();

// Reads the memory debug settings from the environment: IGNORE_XAR_EXT, IGNORE_XAR_RELOC_CNT, CLUMP_SIZE,
// CLUMP_MODE_OFF, AUTO_CLUMPS_ON, FORCE_MEM_REALLOCATION.
int init_clump_params();
void show_mem_debug_settings();

// Whether dbg_err_crash and dbg_err_syserr speak.
int set_verbose_mode(int flag);
int get_verbose_mode();
