// The allocator of the whole system. Every block stands between two guards and in one chain of all live blocks, so
// that the heap can be checked at any moment and a wrong release stops the program where it happens.
#pragma once
#include "base/format_args.h"

#include <cstddef>
#include <limits>
#include <type_traits>

// n zeroed bytes, aligned to 16 (to 8 when they come from a pool). Never null: when memory runs out, the memory
// error is raised, and without a trap for it the program stops.
void *getmem(std::ptrdiff_t n);

// As getmem, but null when memory runs out; never from a pool.
void *getmem_null(std::ptrdiff_t n);

// Resizes the memory at p, which may move it: what was there stays, what is new is zero.
void *relocmem(void *p, std::ptrdiff_t n);

// Releases p; null is accepted. Always returns null.
void *rlsmem(void *p);

// Releases what the variable at pp points to and clears the variable. 0 only when pp itself is null.
int relmem(void **pp);

template <class T> int relmem(T **pp) {
    if (!pp) return 0;
    void *memory = const_cast<std::remove_cv_t<T> *>(*pp);
    *pp = nullptr;
    return relmem(&memory);
}

// count zeroed records.
template <class T> T *getmem_records(std::ptrdiff_t count = 1) {
    constexpr std::ptrdiff_t most = std::numeric_limits<std::ptrdiff_t>::max() / sizeof(T);
    return static_cast<T *>(getmem(count > most ? -1 : count * static_cast<std::ptrdiff_t>(sizeof(T))));
}

// The allocator behind the calls above. old null allocates, otherwise it resizes; may_fail returns null where the
// others raise the memory error.
void *manage_memory(std::ptrdiff_t n, void *old, int may_fail);

// Stores the totals of all live blocks where the pointer is not null; system bytes include the guards.
std::int64_t *get_memory_usage(std::int64_t *blocks, std::int64_t *user_bytes, std::int64_t *system_bytes,
                               std::int64_t *peak);

// Creates the locks of the memory layer. The allocator works without it, also before main.
void init_memory();

// A test switch: every resize moves the memory, so that stale pointers show. Returns its old value.
int set_always_relocate_mem(int flag);
int get_always_relocate_mem();

int get_memdebug();

// Prints "name:  message" and stops through crash.
void err_crash(const char *name, const char *message);

// The hook through which the memory error shows its text to the user.
using mgr_msg_function = void (*)(const char *format, format_args args);
mgr_msg_function set_mgr_msg_func(mgr_msg_function function);
const char *mgr_msg_put_(const char *format, format_args args);

template <class... Arguments> const char *mgr_msg_put(const char *format, const Arguments &...args) {
    return mgr_msg_put_(format, {format_arg(args)...});
}

// Bytes. Copies may overlap; bytcmp compares signed bytes.
void *bytcpy_func(void *dst, const void *src, std::ptrdiff_t n);
void byte_fill_func(void *p, std::ptrdiff_t n, int value);
int bytcmp(const void *a, const void *b, std::ptrdiff_t n);
