// An array is one area of 16-byte units: a header, the elements, a trailer.
#include "base/growable_array.h"

#include "base/diagnostics.h"
#include "base/plain_output.h"
#include "base/zones.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace {

struct xar_trailer {
    std::uint32_t guard;
    std::uint16_t step;
    std::int16_t home; // the zone that holds the array, or below 0: a block that has moved -1 - home times
    std::uint64_t spare;
};

constexpr int unit = sizeof(xar_header);
static_assert(unit == 16 && unit + sizeof(xar_trailer) == xar_bookkeeping_bytes);

constinit int no_extensions = 0, ignore_moves = 0;

// The bytes of this many elements, rounded up to whole units.
std::ptrdiff_t element_bytes(std::int64_t capacity, int size) {
    return (capacity * size + unit - 1) / unit * unit;
}
std::ptrdiff_t total_bytes(int capacity, int size) {
    return element_bytes(capacity, size) + 2 * unit;
}

xar_trailer *trailer_of(void *array) {
    const xar_header *header = xar_header_of(array);
    return reinterpret_cast<xar_trailer *>(static_cast<char *>(array) + element_bytes(header->capacity, header->size));
}

char *element(void *array, std::ptrdiff_t index) {
    return static_cast<char *>(array) + index * xar_header_of(array)->size;
}

bool is_sound(void *array) {
    return array && xar_has_guard(array, xar_header_of(array)->size) &&
           trailer_of(array)->guard == xar_header_of(array)->guard;
}

// The checks of a call: false after the report, in the rare case that it comes back.
bool has_sound_array(void *const *pvar, const char *name) {
    if (pvar && is_sound(*pvar)) return true;
    err_crash(name, "invalid array");
    return false;
}

bool is_valid_request(bool valid, const char *name) {
    if (!valid) err_crash(name, "invalid request");
    return valid;
}

bool lies_between(const void *p, const void *begin, const void *end) {
    return p >= begin && p < end;
}

// Where src lies within the array's elements, in bytes; -1 when it lies elsewhere.
std::ptrdiff_t offset_within(void *array, const void *src) {
    if (!xar_holds(array, xar_header_of(array)->size, src)) return -1;
    return static_cast<const char *>(src) - static_cast<char *>(array);
}

void *furnish(void *area, int capacity, int size, int count, int step, int home) {
    auto *header = static_cast<xar_header *>(area);
    void *array = header + 1;
    const std::uint32_t guard = xar_guard_for(array, size);
    *header = {capacity, size, count, guard};
    *trailer_of(array) = {guard, static_cast<std::uint16_t>(step), static_cast<std::int16_t>(home), 0};
    return array;
}

// The more often a block array has moved, the larger its next step.
int growth_step(const xar_trailer &trailer) {
    constexpr double first_factors[] = {1.0, 1.3, 1.6, 2.0};
    const int moves = ignore_moves ? 1 : -trailer.home;
    if (moves <= 1) return trailer.step;
    const double factor = moves <= 4 ? first_factors[moves - 1] : 2.0 * std::pow(1.15, moves - 4);
    return static_cast<int>(std::min(trailer.step * factor + 0.1, double{xar_largest_bytes}));
}

// Makes room for n more elements. Until the new memory is there the old array stays as it is, so that it is still
// whole when a trap takes the memory error.
bool grow(void **pvar, int n) {
    const xar_header old = *xar_header_of(*pvar);
    const xar_trailer trailer = *trailer_of(*pvar);
    const int largest = xar_largest_count(old.size);
    if (n > largest - old.count) {
        xar_mem_error(" XAR_PRE_RELOC", "too big array");
        return false;
    }
    const std::int64_t step = growth_step(trailer);
    const int capacity = static_cast<int>(std::min<std::int64_t>(old.capacity + step * ((n - 1) / step + 1), largest));
    const std::ptrdiff_t bytes = total_bytes(capacity, old.size);
    const std::ptrdiff_t trailer_offset = total_bytes(old.capacity, old.size) - unit;

    char *area;
    int home = trailer.home;
    if (home < 0) {
        area = static_cast<char *>(relocmem(xar_header_of(*pvar), bytes));
        home = std::max(home - 1, int{std::numeric_limits<std::int16_t>::min()});
    } else {
        area = static_cast<char *>(zone_getmem(home, bytes));
        if (area) std::memcpy(area, xar_header_of(*pvar), trailer_offset);
    }
    if (!area) {
        xar_mem_error(" XAR_EXTEND", "out of memory");
        return false;
    }
    // New elements take the place of the old trailer, and of what somebody may have written in front of it.
    const std::ptrdiff_t in_use = unit + std::ptrdiff_t{old.count} * old.size;
    std::memset(area + in_use, 0, trailer_offset + unit - in_use);
    *pvar = furnish(area, capacity, old.size, old.count, trailer.step, home);
    return true;
}

void check_size(void *array, int size, const char *name) {
    const int old = xar_header_of(array)->size;
    if (old != size) dbg_err_crash(name, "inconsistent size: old (%d) != request (%d) - SERIOUS ERROR.", old, size);
}

bool have_same_size(void *array, void *source, const char *name) {
    const int size = xar_header_of(array)->size, source_size = xar_header_of(source)->size;
    if (size == source_size) return true;
    dbg_err_syserr(name, "different object size numbers %d - %d !!!", size, source_size);
    crash();
    return false;
}

void *refuse_shift(const char *name) {
    plain_printf("%s: bad count, index or address\n", name);
    crash();
    return nullptr;
}

} // namespace

void *xar_alloc(int count, int size, int step) {
    return zone_xar_alloc(-1, count, size, step);
}

void *zone_xar_alloc(int zone, int count, int size, int step) {
    if (count == 0 && step == 0) return nullptr;
    if (!is_valid_request(count >= 0 && size > 0 && step > 0, "XAR_ALLOC")) return nullptr;
    const int largest = xar_largest_count(size);
    if (std::max(count, 1) > largest) {
        err_crash("XAR_ALLOC", "too big array");
        return nullptr;
    }
    if (count == 0 && step == 1) step = 2;
    if (no_extensions) step = 1;
    step = std::min(step, int{std::numeric_limits<std::uint16_t>::max()});

    const int steps = count <= step ? 1 : (count - 1) / step + 1;
    const int capacity = static_cast<int>(std::min<std::int64_t>(std::int64_t{step} * steps, largest));
    const std::ptrdiff_t bytes = total_bytes(capacity, size);
    void *area = zone < 0 ? getmem(bytes) : zone_getmem(zone, bytes);
    if (!area) {
        xar_mem_error("XAR_ALLOC", "out of memory");
        return nullptr;
    }
    return furnish(area, capacity, size, count, step, std::max(zone, -1));
}

void *xar_extend(void **pvar, int n) {
    if (!has_sound_array(pvar, "XAR_EXTEND") || !is_valid_request(n >= 0, "XAR_EXTEND") || n == 0) return nullptr;
    const xar_header *header = xar_header_of(*pvar);
    if (n <= header->capacity - header->count) return xar_take_zeroed(*pvar, n, header->size);
    return grow(pvar, n) ? xar_take_room(*pvar, n, xar_header_of(*pvar)->size) : nullptr;
}

void *xar_append(void **pvar, int n, const void *src) {
    if (n == 0) return xar_last(pvar);
    const std::ptrdiff_t own = is_sound(*pvar) ? offset_within(*pvar, src) : -1;
    if (own >= 0) dbg_print_info("XAR_APPEND", ": don't ask for trouble. Use xar_replicate");
    void *added = xar_extend(pvar, n);
    if (own >= 0) src = static_cast<char *>(*pvar) + own;
    if (added && src) std::memmove(added, src, std::ptrdiff_t{n} * xar_header_of(*pvar)->size);
    return added;
}

void *xar_shrink(void **pvar, int n) {
    if (!has_sound_array(pvar, "XAR_SHRINK")) return nullptr;
    xar_header *header = xar_header_of(*pvar);
    if (!is_valid_request(n >= 0 && n <= header->count, "XAR_SHRINK")) return nullptr;
    header->count -= n;
    std::memset(element(*pvar, header->count), 0, std::ptrdiff_t{n} * header->size);
    return header->count > 0 ? element(*pvar, header->count - 1) : nullptr;
}

void xar_resize(void **pvar, int count) {
    if (!*pvar || !has_sound_array(pvar, "XAR_RESIZE")) return;
    const int old = xar_header_of(*pvar)->count;
    if (count > old)
        xar_extend(pvar, count - old);
    else if (is_valid_request(count >= 0, "XAR_SHRINK"))
        xar_shrink(pvar, old - count);
}

void *xar_insert(void **pvar, int index, int n, const void *src) {
    int size, count;
    if (!xar_params(pvar, &size, nullptr, &count, nullptr)) return nullptr;
    const std::ptrdiff_t own = offset_within(*pvar, src);
    if (own >= 0 && own < std::ptrdiff_t{index} * size) dbg_crash_msg("xar_insert", "xarray may be relocated.");
    if (!xar_extend(pvar, n) && n != 0) return nullptr;
    if (own >= 0) src = static_cast<char *>(*pvar) + own;
    return arr_insert(*pvar, size, &count, index, n, src);
}

void **xar_remove(void **pvar, int index, int n) {
    int size, count;
    if (xar_params(pvar, &size, nullptr, &count, nullptr) && arr_delete(*pvar, size, &count, index, n, nullptr))
        xar_shrink(pvar, n);
    return pvar;
}

int xar_count_func(void *const *pvar) {
    if (!*pvar || !has_sound_array(pvar, "XAR_COUNT")) return 0;
    return xar_header_of(*pvar)->count;
}

void *xar_last(void *const *pvar) {
    if (!*pvar || !has_sound_array(pvar, "XAR_LAST")) return nullptr;
    const int count = xar_header_of(*pvar)->count;
    return count > 0 ? element(*pvar, count - 1) : nullptr;
}

void **xar_params(void **pvar, int *size, int *step, int *count, int *max) {
    if (!has_sound_array(pvar, "XAR_PARAMS")) return nullptr;
    const xar_header *header = xar_header_of(*pvar);
    if (size) *size = header->size;
    if (step) *step = trailer_of(*pvar)->step;
    if (count) *count = header->count;
    if (max) *max = xar_largest_count(header->size);
    return pvar;
}

int debug_xar_invalid(void *const *pvar) {
    return !pvar || !is_sound(*pvar);
}

void xar_free(void **pvar) {
    if (!*pvar || !has_sound_array(pvar, "XAR_FREE")) return;
    void *array = std::exchange(*pvar, nullptr);
    if (trailer_of(array)->home < 0) rlsmem(xar_header_of(array));
}

void **xar_alloc_or_resize(void **pvar, int count, int size, int step) {
    if (!*pvar) {
        *pvar = xar_alloc(count, size, step);
        return pvar;
    }
    if (!has_sound_array(pvar, "XAR_PARAMS")) return pvar;
    check_size(*pvar, size, "xar_alloc_or_resize");
    xar_resize(pvar, count);
    return pvar;
}

void *xar_alloc_or_extend(void **pvar, int n, int size, int step) {
    if (!*pvar) return *pvar = xar_alloc(n, size, step);
    if (!has_sound_array(pvar, "XAR_PARAMS")) return nullptr;
    check_size(*pvar, size, "xar_alloc_or_extend");
    return xar_extend(pvar, n);
}

void *xar_alloc_or_append(void **pvar, int n, int size, int step, const void *src) {
    if (!*pvar)
        *pvar = xar_alloc(0, size, step);
    else if (has_sound_array(pvar, "XAR_PARAMS"))
        check_size(*pvar, size, "xar_alloc_or_append");
    return xar_append(pvar, n, src);
}

void **xar_append_multi(void **pvar, int n, const void *src) {
    const std::ptrdiff_t own = pvar && is_sound(*pvar) ? offset_within(*pvar, src) : -1;
    char *added = static_cast<char *>(xar_extend(pvar, n));
    if (!added) return pvar;
    if (own >= 0) src = static_cast<char *>(*pvar) + own;
    const int size = xar_header_of(*pvar)->size;
    for (int i = 0; i < n; i++)
        std::memcpy(added + std::ptrdiff_t{i} * size, src, size);
    return pvar;
}

void **xar_replicate(void **pvar, int from, int to) {
    int size, count;
    if (!xar_params(pvar, &size, nullptr, &count, nullptr)) return pvar;
    if (!is_valid_request(from >= 0 && from < count && to >= 0 && to <= count, "XAR_REPLICATE")) return pvar;
    if (!xar_extend(pvar, 1)) return pvar;
    std::memmove(element(*pvar, to + 1), element(*pvar, to), std::ptrdiff_t{count - to} * size);
    std::memcpy(element(*pvar, to), element(*pvar, to <= from ? from + 1 : from), size);
    return pvar;
}

void *xar_delete(void **pvar, int index, int n, void *dst) {
    int size, count;
    if (!xar_params(pvar, &size, nullptr, &count, nullptr)) return nullptr;
    if (index < 0 || n < 0 || n > count - index) {
        dbg_err_crash("xar_delete", "Invalid request");
        return nullptr;
    }
    std::memcpy(dst, element(*pvar, index), std::ptrdiff_t{n} * size);
    xar_remove(pvar, index, n);
    return dst;
}

void *xar_swap(void *array, int i, int j) {
    const int count = xar_count_func(&array);
    if (i < 0 || j < 0 || i >= count || j >= count)
        dbg_err_crash("xar_swap", "Invalid request");
    else if (i != j)
        std::swap_ranges(element(array, i), element(array, i + 1), element(array, j));
    return array;
}

void *xar_flip(void *array) {
    for (int low = 0, high = xar_count_func(&array) - 1; low < high; low++, high--)
        std::swap_ranges(element(array, low), element(array, low + 1), element(array, high));
    return array;
}

void **xar_concat(void **pvar, void *array) {
    if (!array) return pvar;
    if (!*pvar)
        xar_cpy(&array, pvar);
    else if (has_sound_array(pvar, "XAR_PARAMS") && have_same_size(*pvar, array, "xar_concat"))
        xar_append(pvar, xar_count_func(&array), array);
    return pvar;
}

void **xar_inject(void **pvar, void *array, int index) {
    if (!*pvar && index != 0) {
        dbg_err_syserr("xar_inject", "attempt to insert after index %d in empty xarray.", index);
        crash();
        return pvar;
    }
    if (!array) return pvar;
    if (!*pvar)
        xar_cpy(&array, pvar);
    else if (has_sound_array(pvar, "XAR_PARAMS") && have_same_size(*pvar, array, "xar_inject"))
        xar_insert(pvar, index, xar_count_func(&array), array);
    return pvar;
}

void *xar_cpy(void *const *pvar, void **out) {
    void *copy = nullptr;
    if (*pvar && has_sound_array(pvar, "XAR_PARAMS"))
        xar_copy(pvar, xar_header_of(*pvar)->size, trailer_of(*pvar)->step, &copy);
    if (out) *out = copy;
    return copy;
}

void *xar_copy(void *const *pvar, int size, int step, void **out) {
    if (!has_sound_array(pvar, "XAR_PARAMS")) return *out = nullptr;
    const xar_header *source = xar_header_of(*pvar);
    void *copy = xar_alloc(source->count, size, step);
    // Larger elements than the source has are filled with what it has; the rest stays zero.
    if (copy) std::memcpy(copy, *pvar, std::ptrdiff_t{source->count} * std::min(size, source->size));
    return *out = copy;
}

void *array_to_xarray(const void *src, int count, int size, int step, void **out) {
    void *array = xar_alloc(count, size, step);
    if (array && count > 0) std::memcpy(array, src, std::ptrdiff_t{count} * size);
    return *out = array;
}

int offset_to_xar_count() {
    return static_cast<int>(offsetof(xar_header, count)) - unit;
}

void *arr_insert(void *base, int size, int *pcount, int index, int n, const void *src) {
    const std::ptrdiff_t bytes = std::ptrdiff_t{n} * size;
    char *place = static_cast<char *>(base) + std::ptrdiff_t{index} * size;
    char *end = static_cast<char *>(base) + std::ptrdiff_t{*pcount} * size;
    if (*pcount < 0 || index < 0 || index > *pcount || n < 0 || (src && lies_between(src, place, end + bytes)))
        return refuse_shift("arr_insert");
    std::memmove(place + bytes, place, end - place);
    *pcount += n;
    // A source that begins before the gap and reaches into it still finds its old bytes there.
    if (src)
        std::memmove(place, src, bytes);
    else
        std::memset(place, 0, bytes);
    return place;
}

void *arr_delete(void *base, int size, int *pcount, int index, int n, void *save) {
    const std::ptrdiff_t bytes = std::ptrdiff_t{n} * size;
    char *place = static_cast<char *>(base) + std::ptrdiff_t{index} * size;
    char *end = static_cast<char *>(base) + std::ptrdiff_t{*pcount} * size;
    if (*pcount < 0 || index < 0 || n < 0 || n > *pcount - index || (save && lies_between(save, place, end)))
        return refuse_shift("arr_delete");
    if (save) std::memcpy(save, place, bytes);
    std::memmove(place, place + bytes, end - place - bytes);
    *pcount -= n;
    return place;
}

int debug_xar_force_ext_no(int flag) {
    no_extensions = flag;
    if (get_run_mode() != 0) plain_printf("Xarray extension size is now %s.\n", flag ? "ignored" : "valid");
    return flag;
}

int get_xar_force_ext_no() {
    return no_extensions;
}

int debug_xar_ignore_reloc_cnt(int flag) {
    ignore_moves = flag;
    if (get_run_mode() != 0) plain_printf("Xarray reloc count is now %s.\n", flag ? "ignored" : "valid");
    return flag;
}

int get_xar_ignore_reloc_cnt() {
    return ignore_moves;
}

void xar_mem_error(const char *name, const char *message) {
    plain_printf("%s:  %s\n", name, message);
    error_break("Memory error.");
    crash();
}
