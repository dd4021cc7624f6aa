// Chunked arrays for more elements than one growable array can hold. The holder's variable points at an array of
// chunks; every chunk but the last is full.
//
//     point **points = har_alloc<point>(1000);
//     har_append(&points, 1, &p);
//     point *first = har_access(&points, 0);
//     for (point *chunk : xar_elements(points)) // the quickest way to all of them
//         for (point &p : xar_elements(chunk)) ...
//     har_free(&points);
#pragma once
#include "base/growable_array.h"

// Untyped calls, for elements whose size is only known at run time.
void **har_alloc(int size, int length);
void ***har_append(void ***pvar, std::ptrdiff_t n, const void *src);
void *har_inflate(void ***pvar);
std::ptrdiff_t har_total(void **const *pvar);
void *har_access(void **const *pvar, std::ptrdiff_t i, int *chunk, int *pos);
void *har_last(void **const *pvar);
void har_shrink(void ***pvar, std::ptrdiff_t n);
void har_resize(void ***pvar, std::ptrdiff_t n);
void har_free(void ***pvar);
void ***har_copy(void **const *pvar, void ***out);
void ***har_append_har(void ***pvar, void **const *psrc);

// length is the step by which each chunk grows.
template <class T> T **har_alloc(int length) {
    return reinterpret_cast<T **>(har_alloc(sizeof(T), length));
}

// Lends the typed holder of a chunked array to an untyped call.
template <class T> class untyped_chunks {
public:
    explicit untyped_chunks(T ***pvar) : variable(pvar), chunks(reinterpret_cast<void **>(*pvar)) {}
    untyped_chunks(const untyped_chunks &) = delete;
    untyped_chunks &operator=(const untyped_chunks &) = delete;
    ~untyped_chunks() { *variable = reinterpret_cast<T **>(chunks); }
    operator void ***() { return &chunks; }

private:
    T ***variable;
    void **chunks;
};

// The last chunk; null when the holder has no sound array.
template <class T> T **har_last_chunk(T ***pvar) {
    void *chunks = *pvar;
    if (!xar_has_guard(chunks, sizeof(T *))) return nullptr;
    return *pvar + (xar_header_of(chunks)->count - 1);
}

// Appends n elements copied from src, or zeroed when src is null.
template <class T> T ***har_append(T ***pvar, std::ptrdiff_t n, const std::type_identity_t<T> *src) {
    T **last = har_last_chunk(pvar);
    if (last && n == 1 && xar_has_room(*last, 1, sizeof(T))) {
        if (src)
            std::memcpy(xar_take_room(*last, 1, sizeof(T)), src, sizeof(T));
        else
            xar_take_zeroed(*last, 1, sizeof(T));
        return pvar;
    }
    har_append(untyped_chunks(pvar), n, src);
    return pvar;
}

// Appends one zeroed element and returns it.
template <class T> T *har_inflate(T ***pvar) {
    T **last = har_last_chunk(pvar);
    if (last && xar_has_room(*last, 1, sizeof(T))) return static_cast<T *>(xar_take_zeroed(*last, 1, sizeof(T)));
    return static_cast<T *>(har_inflate(untyped_chunks(pvar)));
}

template <class T> std::ptrdiff_t har_total(T **const *pvar) {
    const std::ptrdiff_t full = xar_count_func(pvar) - 1;
    return full < 0 ? 0 : full * xar_largest_count(sizeof(T)) + xar_count_func(*pvar + full);
}

// Null when there is no element i; chunk and pos then receive -1.
template <class T> T *har_access(T **const *pvar, std::ptrdiff_t i, int *chunk, int *pos) {
    void **chunks = reinterpret_cast<void **>(*pvar);
    return static_cast<T *>(har_access(&chunks, i, chunk, pos));
}
template <class T> T *har_access(T **const *pvar, std::ptrdiff_t i) {
    if (*pvar && xar_holds_element(**pvar, i)) return **pvar + i; // most arrays have one chunk
    constexpr std::size_t length = xar_largest_count(sizeof(T));
    const std::size_t index = static_cast<std::size_t>(i) / length, place = static_cast<std::size_t>(i) % length;
    if (xar_holds_element(*pvar, index) && xar_holds_element((*pvar)[index], place)) return (*pvar)[index] + place;
    return har_access(pvar, i, nullptr, nullptr);
}

template <class T> T *har_last(T **const *pvar) {
    void **chunks = reinterpret_cast<void **>(*pvar);
    return static_cast<T *>(har_last(&chunks));
}

template <class T> void har_shrink(T ***pvar, std::ptrdiff_t n) {
    har_shrink(untyped_chunks(pvar), n);
}
template <class T> void har_resize(T ***pvar, std::ptrdiff_t n) {
    har_resize(untyped_chunks(pvar), n);
}
template <class T> void har_free(T ***pvar) {
    har_free(untyped_chunks(pvar));
}

// A copy of the whole array; null for an absent one.
template <class T> T **har_copy(T **const *pvar) {
    void **chunks = reinterpret_cast<void **>(*pvar), **copy = nullptr;
    har_copy(&chunks, &copy);
    return reinterpret_cast<T **>(copy);
}

template <class T> T ***har_append_har(T ***pvar, T **const *psrc) {
    void **source = psrc ? reinterpret_cast<void **>(*psrc) : nullptr;
    har_append_har(untyped_chunks(pvar), &source);
    return pvar;
}
