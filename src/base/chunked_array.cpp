/*
 * Keeps long arrays in two levels: a growable array of pointers to chunks, each a growable array
 * itself. Appending fills the last chunk before it adds another, and har_access and har_total rely
 * on that to find their way by plain arithmetic. At least one chunk stays even when no elements
 * do, since add_chunk takes element size and step from the last one. Growth may move the last
 * chunk, so pointers into it don't outlast an append.
 */
#include "base/chunked_array.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int largest_step_bytes = 0x30000, largest_step = 65535;

// Adds an empty chunk like the last one.
void add_chunk(void ***pvar) {
    int size, step;
    xar_params(xar_last(pvar), &size, &step, nullptr, nullptr);
    // The outer array has its room before the chunk is made: no chunk is lost when it can't grow.
    xar_extend(pvar, 1);
    xar_shrink(pvar, 1);
    void *chunk = xar_alloc(0, size, step);
    xar_append(pvar, 1, &chunk);
}

// Frees a half-made array when the memory error is raised.
struct new_chunks {
    void **chunks = nullptr;

    ~new_chunks() { har_free(&chunks); }
    void **finish() { return std::exchange(chunks, nullptr); }
};

} // namespace

void **har_alloc(int size, int length) {
    // Elements of 8 bytes allow a step of 196,608 / 8 = 24,576, those of 2 bytes reach the limit
    // of 65,535. For elements above 196,608 bytes the division gives 0, and the step becomes 1.
    const int most = std::min(largest_step_bytes / std::max(size, 1), largest_step);
    new_chunks made;
    made.chunks = xar_alloc<void *>(1, 2);
    made.chunks[0] = xar_alloc(0, size, std::clamp(length, 1, std::max(most, 1)));
    return made.finish();
}

void ***har_append(void ***pvar, std::ptrdiff_t n, const void *src) {
    while (n > 0) {
        void **last = xar_last(pvar);
        int size, count, largest;
        xar_params(last, &size, nullptr, &count, &largest);
        // With room for 30 in the last chunk, 50 in a whole one and n = 100, the turns take 30, 50
        // and 20. A full chunk gives 0, and the turn only adds a chunk.
        const int take = static_cast<int>(std::min<std::ptrdiff_t>(largest - count, n));
        char *before = static_cast<char *>(*last);
        auto *from = static_cast<const char *>(src);
        // Extending may move the last chunk, and src with it, so its offset is kept and applied to
        // the new address.
        const bool from_itself = from >= before && from < before + std::ptrdiff_t{count} * size;

        void *added = xar_extend(last, take);
        if (src) {
            if (from_itself) from = static_cast<char *>(*last) + (from - before);
            if (added) std::memcpy(added, from, std::ptrdiff_t{take} * size);
            src = from + std::ptrdiff_t{take} * size;
        }
        n -= take;
        if (n > 0) add_chunk(pvar);
    }
    return pvar;
}

void *har_inflate(void ***pvar) {
    har_append(pvar, 1, nullptr);
    return har_last(pvar);
}

std::ptrdiff_t har_total(void **const *pvar) {
    const std::ptrdiff_t full = xar_count_func(pvar) - 1;
    // The first chunk's count stands for all the full ones: three chunks of 50, 50 and 20 give 2 *
    // 50 + 20.
    return full < 0 ? 0 : full * xar_count_func(*pvar) + xar_count_func(*pvar + full);
}

void *har_access(void **const *pvar, std::ptrdiff_t i, int *chunk, int *pos) {
    if (chunk) *chunk = -1;
    if (pos) *pos = -1;
    if (i < 0 || !*pvar) return nullptr;
    int size, largest;
    xar_params(*pvar, &size, nullptr, nullptr, &largest);
    const std::ptrdiff_t index = i / largest;
    if (index >= xar_count_func(pvar) || i % largest >= xar_count_func(*pvar + index)) return nullptr;
    if (chunk) *chunk = static_cast<int>(index);
    if (pos) *pos = static_cast<int>(i % largest);
    return static_cast<char *>((*pvar)[index]) + i % largest * size;
}

void *har_last(void **const *pvar) {
    void **last = xar_last(pvar);
    return last ? xar_last(last) : nullptr;
}

void har_shrink(void ***pvar, std::ptrdiff_t n) {
    while (n != 0) {
        void **last = xar_last(pvar);
        int count;
        if (!xar_params(last, nullptr, nullptr, &count, nullptr)) return;
        if (n < count || xar_count_func(pvar) == 1) {
            // Too large an n is cut to count + 1, which fits an int but is still more than the
            // chunk holds.
            xar_shrink(last, static_cast<int>(std::min<std::ptrdiff_t>(n, count + 1)));
            return;
        }
        // Freed first, because last points into the outer array that shrinks next. A chunk that
        // would end up empty goes too, unless it is the only one.
        xar_free(last);
        xar_shrink(pvar, 1);
        n -= count;
    }
}

void har_resize(void ***pvar, std::ptrdiff_t n) {
    const std::ptrdiff_t total = har_total(pvar);
    if (n > total)
        har_append(pvar, n - total, nullptr);
    else
        har_shrink(pvar, total - n);
}

void har_free(void ***pvar) {
    for (void *&chunk : xar_elements(*pvar))
        xar_free(&chunk);
    xar_free(pvar);
}

// out is written only when the copy is complete; what it held before is overwritten, not freed.
void ***har_copy(void **const *pvar, void ***out) {
    new_chunks made;
    if (pvar && *pvar) {
        const int chunks = xar_count_func(pvar);
        made.chunks = xar_alloc<void *>(chunks, 2);
        for (int i = 0; i < chunks; i++)
            xar_cpy(*pvar + i, &made.chunks[i]);
    }
    *out = made.finish();
    return const_cast<void ***>(pvar);
}

void ***har_append_har(void ***pvar, void **const *psrc) {
    if (!psrc || !*psrc) return pvar;
    if (!*pvar) {
        har_copy(psrc, pvar);
        return pvar;
    }
    // An array that is appended to itself moves, so its chunks are found through the holder that follows it.
    void **const *source = *psrc == *pvar ? pvar : psrc;
    // Both counts are taken before the loop: when the array is appended to itself, its last chunk
    // fills up and new ones follow, which must not be copied again.
    const int chunks = xar_count_func(source), last_count = xar_count_func(xar_last(source));
    for (int i = 0; i < chunks; i++) {
        void **chunk = *source + i;
        har_append(pvar, i == chunks - 1 ? last_count : xar_count_func(chunk), *chunk);
    }
    return pvar;
}
