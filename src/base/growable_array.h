// Growable arrays. The holder keeps a plain pointer to element 0, so elements are reached by indexing; growing may
// move the array, which is why every call that can grow it takes the address of the holder's variable. A null
// variable is an absent array. New elements are zero, and elements are moved as plain bytes.
//
//     record *records = nullptr;
//     record *added = xar_alloc_or_extend(&records, 1, 10);
//     for (record &r : xar_elements(records)) ...
//     xar_free(&records);
//
// An array is at most 1228800 bytes long; har (chunked_array.h) goes on where it ends. A damaged array, or a request
// that makes no sense, stops the program; growing past the limit or out of memory raises the memory error.
#pragma once
#include "base/address_guard.h"
#include "base/memory_blocks.h"

#include <cstring>
#include <span>

constexpr int xar_largest_bytes = 1228800, xar_bookkeeping_bytes = 32;
constexpr int xar_largest_count(int size) {
    return (xar_largest_bytes - xar_bookkeeping_bytes) / size;
}

// Untyped calls. Use the typed ones below wherever the element type is known.
void *xar_alloc(int count, int size, int step); // null when count and step are both 0
void *zone_xar_alloc(int zone, int count, int size, int step);
void *xar_extend(void **pvar, int n);
void *xar_append(void **pvar, int n, const void *src);
void *xar_shrink(void **pvar, int n);
void xar_resize(void **pvar, int count);
void *xar_insert(void **pvar, int index, int n, const void *src);
void **xar_remove(void **pvar, int index, int n);
int xar_count_func(void *const *pvar);
void *xar_last(void *const *pvar);
void **xar_params(void **pvar, int *size, int *step, int *count, int *max);
int debug_xar_invalid(void *const *pvar);
void xar_free(void **pvar);
void **xar_alloc_or_resize(void **pvar, int count, int size, int step);
void *xar_alloc_or_extend(void **pvar, int n, int size, int step);
void *xar_alloc_or_append(void **pvar, int n, int size, int step, const void *src);
void **xar_append_multi(void **pvar, int n, const void *src);
void **xar_replicate(void **pvar, int from, int to);
void *xar_delete(void **pvar, int index, int n, void *dst);
void *xar_swap(void *array, int i, int j);
void *xar_flip(void *array);
void **xar_concat(void **pvar, void *array);
void **xar_inject(void **pvar, void *array, int index);
void *xar_cpy(void *const *pvar, void **out);
void *xar_copy(void *const *pvar, int size, int step, void **out);
void *array_to_xarray(const void *src, int count, int size, int step, void **out);

// The array as the untyped calls take it. The elements of an array may be constant; its bookkeeping never is.
inline void *xar_untyped(const void *array) {
    return const_cast<void *>(array);
}

// Lends a typed holder variable to an untyped call, as its argument, and stores back where the array has moved, also
// when the call ends in a raised code. What is lent is a pointer that lives no longer than the call. So the compiler
// sees that nobody keeps the variable's address, and holds the array in a register.
template <class T> class untyped_holder {
public:
    explicit untyped_holder(T **pvar, void *&&lent = nullptr) : variable(pvar), array(lent) {
        if (pvar) array = xar_untyped(*pvar);
    }
    untyped_holder(const untyped_holder &) = delete;
    untyped_holder &operator=(const untyped_holder &) = delete;
    ~untyped_holder() {
        if (variable) *variable = static_cast<T *>(array);
    }
    operator void **() { return variable ? &array : nullptr; }

private:
    T **variable;
    void *&array;
};

// The bookkeeping in front of element 0. Only the calls of this file touch it; it stands here so that what needs no
// growth happens in line, where the guard beside the count is checked, and new elements are cleared, in case somebody
// has written behind the last one. All other calls also check the guard behind the elements.
struct xar_header {
    int capacity; // in elements
    int size;     // of an element
    int count;
    std::uint32_t guard; // tells the place of the elements and their size
};

inline xar_header *xar_header_of(const void *array) {
    return static_cast<xar_header *>(xar_untyped(array)) - 1;
}
inline std::uint32_t xar_guard_for(const void *array, int size) {
    return fold_address<std::uint32_t>(array) ^ size;
}

// Whether the array is there, sound in front, and has elements of this size. Where it isn't so, the untyped calls do
// the work or report what is wrong.
inline bool xar_has_guard(const void *array, int size) {
    return array && xar_header_of(array)->guard == xar_guard_for(array, size);
}
inline bool xar_has_room(const void *array, int n, int size) {
    return n > 0 && xar_has_guard(array, size) && n <= xar_header_of(array)->capacity - xar_header_of(array)->count;
}

// Whether there is an element i, in a sound array.
template <class T> bool xar_holds_element(T *array, std::size_t i) {
    return xar_has_guard(array, sizeof(T)) && i < static_cast<unsigned>(xar_header_of(array)->count);
}

// The length of all elements. The count is never below 0; read as an unsigned number it needs no widening, which each
// append would have to wait for.
inline std::size_t xar_bytes_in_use(const void *array, int size) {
    return std::size_t{static_cast<unsigned>(xar_header_of(array)->count)} * size;
}
// Whether p points into the elements.
inline bool xar_holds(const void *array, int size, const void *p) {
    return reinterpret_cast<std::uintptr_t>(p) - reinterpret_cast<std::uintptr_t>(array) <
           xar_bytes_in_use(array, size);
}
inline void *xar_take_room(const void *array, int n, int size) {
    void *added = static_cast<char *>(xar_untyped(array)) + xar_bytes_in_use(array, size);
    xar_header_of(array)->count += n;
    return added;
}

inline void *xar_take_zeroed(const void *array, int n, int size) {
    return std::memset(xar_take_room(array, n, size), 0, std::size_t{static_cast<unsigned>(n)} * size);
}

template <class T> T *xar_alloc(int count, int step) {
    return static_cast<T *>(xar_alloc(count, sizeof(T), step));
}

// Adds n zeroed elements at the end and returns the first of them; null when n is 0.
template <class T> T *xar_extend(T **pvar, int n) {
    if (pvar && xar_has_room(*pvar, n, sizeof(T))) return static_cast<T *>(xar_take_zeroed(*pvar, n, sizeof(T)));
    return static_cast<T *>(xar_extend(untyped_holder(pvar), n));
}

// Adds n elements copied from src, or zeroed when src is null, and returns the first of them.
template <class T> T *xar_append(T **pvar, int n, const std::type_identity_t<T> *src) {
    // The untyped call also finds a source again that lies in the array itself.
    if (xar_has_room(*pvar, n, sizeof(T)) && !xar_holds(*pvar, sizeof(T), src)) {
        if (!src) return static_cast<T *>(xar_take_zeroed(*pvar, n, sizeof(T)));
        return static_cast<T *>(std::memcpy(xar_take_room(*pvar, n, sizeof(T)), src, n * sizeof(T)));
    }
    return static_cast<T *>(xar_append(untyped_holder(pvar), n, src));
}

// Removes the last n elements and returns the new last one; null when none is left.
template <class T> T *xar_shrink(T **pvar, int n) {
    return static_cast<T *>(xar_shrink(untyped_holder(pvar), n));
}

// Does nothing to an absent array.
template <class T> void xar_resize(T **pvar, int count) {
    xar_resize(untyped_holder(pvar), count);
}

template <class T> T *xar_insert(T **pvar, int index, int n, const std::type_identity_t<T> *src) {
    return static_cast<T *>(xar_insert(untyped_holder(pvar), index, n, src));
}

template <class T> T **xar_remove(T **pvar, int index, int n) {
    xar_remove(untyped_holder(pvar), index, n);
    return pvar;
}

// 0 for an absent array.
template <class T> int xar_count_func(T *const *pvar) {
    void *array = xar_untyped(*pvar);
    return xar_has_guard(array, sizeof(T)) ? xar_header_of(array)->count : xar_count_func(&array);
}

// Null for an absent or empty array.
template <class T> T *xar_last(T *const *pvar) {
    void *array = xar_untyped(*pvar);
    if (!xar_has_guard(array, sizeof(T))) return static_cast<T *>(xar_last(&array));
    return xar_header_of(array)->count > 0 ? *pvar + (xar_header_of(array)->count - 1) : nullptr;
}

template <class T> std::span<T> xar_elements(T *array) {
    return {array, static_cast<std::size_t>(xar_count_func(&array))};
}

// Stores what is asked for: element size, step, count and the largest possible count.
template <class T> T **xar_params(T **pvar, int *size, int *step, int *count, int *max) {
    xar_params(untyped_holder(pvar), size, step, count, max);
    return pvar;
}

// Whether there can be no further element, however much memory is left.
template <class T> bool xar_is_full(T **pvar) {
    int count, most;
    xar_params(pvar, nullptr, nullptr, &count, &most);
    return count == most;
}

// 0 when the variable holds a sound array, else 1; never stops the program.
template <class T> int debug_xar_invalid(T *const *pvar) {
    void *array = pvar ? xar_untyped(*pvar) : nullptr;
    return debug_xar_invalid(&array);
}

template <class T> void xar_free(T **pvar) {
    xar_free(untyped_holder(pvar));
}

// These three create the array when the variable holds none yet.
template <class T> T **xar_alloc_or_resize(T **pvar, int count, int step) {
    xar_alloc_or_resize(untyped_holder(pvar), count, sizeof(T), step);
    return pvar;
}
template <class T> T *xar_alloc_or_extend(T **pvar, int n, int step) {
    if (xar_has_room(*pvar, n, sizeof(T))) return xar_extend(pvar, n);
    return static_cast<T *>(xar_alloc_or_extend(untyped_holder(pvar), n, sizeof(T), step));
}
template <class T> T *xar_alloc_or_append(T **pvar, int n, int step, const std::type_identity_t<T> *src) {
    if (xar_has_room(*pvar, n, sizeof(T))) return xar_append(pvar, n, src);
    return static_cast<T *>(xar_alloc_or_append(untyped_holder(pvar), n, sizeof(T), step, src));
}

// Appends n copies of the one element at src.
template <class T> T **xar_append_multi(T **pvar, int n, const std::type_identity_t<T> *src) {
    xar_append_multi(untyped_holder(pvar), n, src);
    return pvar;
}

// Inserts a copy of element from at position to.
template <class T> T **xar_replicate(T **pvar, int from, int to) {
    xar_replicate(untyped_holder(pvar), from, to);
    return pvar;
}

// Removes n elements after copying them to dst, which is never null; xar_remove only removes them.
template <class T> T *xar_delete(T **pvar, int index, int n, std::type_identity_t<T> *dst) {
    return static_cast<T *>(xar_delete(untyped_holder(pvar), index, n, dst));
}

template <class T> T *xar_swap(T *array, int i, int j) {
    return static_cast<T *>(xar_swap(static_cast<void *>(array), i, j));
}
template <class T> T *xar_flip(T *array) {
    return static_cast<T *>(xar_flip(static_cast<void *>(array)));
}

// Append or insert all elements of another array; an absent array at pvar becomes a copy of it.
template <class T> T **xar_concat(T **pvar, const std::type_identity_t<T> *array) {
    xar_concat(untyped_holder(pvar), xar_untyped(array));
    return pvar;
}
template <class T> T **xar_inject(T **pvar, const std::type_identity_t<T> *array, int index) {
    xar_inject(untyped_holder(pvar), xar_untyped(array), index);
    return pvar;
}

// A new array with the same elements; null for an absent one. Stored into out unless that is null.
template <class T> std::remove_const_t<T> *xar_cpy(T *const *pvar, std::remove_const_t<T> **out = nullptr) {
    void *array = xar_untyped(*pvar);
    auto *copy = static_cast<std::remove_const_t<T> *>(xar_cpy(&array, nullptr));
    if (out) *out = copy;
    return copy;
}

// The same with another step, or with elements of another size, whose first bytes are filled.
template <class T, class Copy> Copy *xar_copy(T *const *pvar, int size, int step, Copy **out) {
    void *array = xar_untyped(*pvar);
    return *out = static_cast<Copy *>(xar_copy(&array, size, step, &array));
}
template <class T> T *array_to_xarray(const T *src, int count, int step) {
    void *array = nullptr;
    return static_cast<T *>(array_to_xarray(src, count, sizeof(T), step, &array));
}

// The count lies this many bytes from element 0.
int offset_to_xar_count();

// Shift elements inside a plain counted array, for which the caller provides the room.
void *arr_insert(void *base, int size, int *pcount, int index, int n, const void *src);
void *arr_delete(void *base, int size, int *pcount, int index, int n, void *save);

// Test switches: new arrays get step 1; growth ignores how often an array has moved.
int debug_xar_force_ext_no(int flag);
int get_xar_force_ext_no();
int debug_xar_ignore_reloc_cnt(int flag);
int get_xar_ignore_reloc_cnt();

// Prints "name:  message" and raises the memory error.
void xar_mem_error(const char *name, const char *message);
