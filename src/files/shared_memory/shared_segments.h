// Memory that a process shares with the children it forks, and numbered locks for it. As it may lie elsewhere in each
// process, what is in it refers to the rest by segment pointers.
//
//     kovshm_initialize("pages");
//     const shmptr place = kovshm_alloc(sizeof(page_table)); // zeroed
//     auto table = static_cast<page_table *>(kovshm_get_ptr(place));
//
// Whoever forks after kovshm_initialize shares the memory; a process that calls it again begins with memory of its own.
#pragma once
#include <csignal>
#include <cstdint>

using shmptr = std::uint32_t; // the segment (1 to 255) in the upper 8 bits, the offset in it below; 0 is null

int kovshm_initialize(const char *name); // 1
shmptr kovshm_alloc(int length);         // 0 when no segment has room, as always above half a megabyte
void kovshm_free(shmptr pointer);
void *kovshm_get_ptr(shmptr pointer);

// Leaves the memory, which lasts as long as other processes use it. Returns value.
int kovshm_cleanup(int value);

// The locks. The first two guard the allocation and the named locks, and up to 254 are anybody's. A process waits for
// one that another holds, but can't turn its shared lock into an exclusive one. When a process ends, its locks are
// free.
constexpr int allocation_resource = 0, named_locks_resource = 1, kovshm_resources = 255;
enum resource_state { resource_free, resource_shared, resource_exclusive };
int kovshm_gen_lock_op(int resource, int operation, int ignored = 0); // the state wanted; 1 when it is reached
int kovshm_get_lock_status(int resource, int *state, int *word);
int kovshm_lock_to_sem(int lock_type);

// Holds a lock for the length of a scope. Signals wait until its end: a handler that ended the process before would
// leave to the others what is half done.
class resource_guard {
public:
    explicit resource_guard(int resource, resource_state wanted = resource_exclusive);
    ~resource_guard();
    resource_guard(const resource_guard &) = delete;
    resource_guard &operator=(const resource_guard &) = delete;

    bool is_held; // false after an error

private:
    const int number;
    const resource_state before; // the caller may hold it already
    sigset_t usual_mask;
};

// The same calls for memory that only this process uses.
int vrdshm_initialize(const char *name);
void *vrdshm_alloc(int length);
void vrdshm_free(void *pointer);
void *vrdshm_get_ptr(void *pointer);
int vrdshm_cleanup(int value);
