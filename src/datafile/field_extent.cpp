#include "datafile/field_extent.h"

#include "base/chunked_array.h"
#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "base/memory_blocks.h"

#include <algorithm>
#include <climits>
#include <cstdint>
#include <cstdlib>
#include <type_traits>

// Extents

std::ptrdiff_t field_dimensions::count() const {
    std::ptrdiff_t product = 1;
    for (int i = 0; i < rank; i++)
        product *= lengths[i];
    return product;
}

static bool is_array(const dd_entry *field) {
    return field->flags & dd_arrays;
}

field_dimensions declared_extent(const dd_entry *field) {
    field_dimensions extent;
    if (!is_array(field)) return extent;
    int &rank = extent.rank;
    while (rank < 4 && field->dimensions[rank]) {
        extent.lengths[rank] = field->dimensions[rank];
        rank++;
    }
    if (is_inline_string(field)) rank--; // its room is no dimension
    rank = field->flags & dd_counted_arrays ? 1 : std::max(rank, 1);
    std::fill(extent.lengths + rank, extent.lengths + 4, 0);
    return extent;
}

// The variable that holds the storage of an array, or the field itself.
static void *field_base(const dd_entry *field, void *record) {
    return field->flags & dd_outside ? field->outside_address : static_cast<char *>(record) + field->offset;
}

static int first_dimension(dd_entry *descriptor, const dd_entry *field, void *record) {
    void **storage = static_cast<void **>(field_base(field, record));
    const int declared = field->dimensions[0];
    if (field->flags & dd_own_storage && !*storage) return 0;
    if (field->flags & dd_growable) return xar_count_func(storage);
    if (field->flags & dd_chunked)
        return static_cast<int>(std::min<std::ptrdiff_t>(har_total(reinterpret_cast<void ***>(storage)), INT_MAX));
    if (!(field->flags & dd_counted_arrays)) return declared;
    const int count = std::max(ugc_get_count(descriptor, field, record), 0);
    return field->flags & dd_counted ? count : std::min(count, declared);
}

field_dimensions field_extent(dd_entry *descriptor, const dd_entry *field, void *record) {
    field_dimensions extent = declared_extent(field);
    if (extent.rank) extent.lengths[0] = first_dimension(descriptor, field, record);
    return extent;
}

bool is_written_in_rows(const dd_entry *field, const field_dimensions &extent, int data_version) {
    if (data_version >= first_version_with_dimensions)
        return kind_of(field) != dd_record && !is_string(field) && (extent.rank > 1 || extent.lengths[0] > 1);
    if (kind_of(field) == dd_record || data_version <= 10) return false;
    if (data_version < 20 || data_version == 25) return field->flags & (dd_fixed | dd_allocated);
    return field->flags & (dd_growable | dd_fixed | dd_counted | dd_allocated | dd_counted_inline);
}

// Elements

int string_room(const dd_entry *field) {
    int last = is_array(field) ? 1 : 0;
    while (last < 3 && field->dimensions[last + 1])
        last++;
    return field->dimensions[last];
}

std::ptrdiff_t element_size(const dd_entry *field) {
    if (field->flags & dd_pointer) return sizeof(void *);
    switch (kind_of(field)) {
    case dd_record:
        return field->size;
    case dd_double:
        return sizeof(double);
    case dd_string:
        return string_room(field);
    case dd_wide_string:
        return string_room(field) * static_cast<std::ptrdiff_t>(sizeof(wchar_t));
    case dd_character:
    case dd_byte:
        return 1;
    case dd_short:
    case dd_unsigned_short:
        return sizeof(std::int16_t);
    default:
        return sizeof(std::int32_t);
    }
}

// Elements in one of the first dimension.
static std::ptrdiff_t row_length_of(const dd_entry *field) {
    field_dimensions extent = declared_extent(field);
    extent.lengths[0] = 1;
    return extent.count();
}

field_elements::field_elements(const dd_entry *field, void *record) : size(element_size(field)) {
    void *base = field_base(field, record);
    if (field->flags & dd_chunked) {
        chunks = *static_cast<void ***>(base);
        row_length = row_length_of(field);
    } else {
        first = static_cast<char *>(field->flags & dd_own_storage ? *static_cast<void **>(base) : base);
    }
}

void *field_elements::operator[](std::ptrdiff_t number) const {
    if (!chunks) return first + size * number;
    const auto [row, place] = std::div(number, row_length);
    return static_cast<char *>(har_access(&chunks, row, nullptr, nullptr)) + size * place;
}

void *ugc_get_field_address(const dd_entry *field, void *record) {
    return field_elements(field, record)[0];
}

// Storage

std::ptrdiff_t ugc_row_size(const dd_entry *field) {
    return element_size(field) * row_length_of(field);
}

void ugc_vxhfalloc(const dd_entry *field, int count, void *record) {
    void **storage = static_cast<void **>(field_base(field, record));
    const std::ptrdiff_t size = ugc_row_size(field);
    const int step = field->dimensions[0] ? field->dimensions[0] : 4;
    if (field->flags & dd_growable) {
        *storage = xar_alloc(count, static_cast<int>(size), step);
    } else if (field->flags & dd_chunked) {
        void **chunks = har_alloc(static_cast<int>(size), step);
        har_resize(&chunks, count);
        *storage = chunks;
    } else {
        *storage = getmem(size * count);
    }
}

void *ugc_add_element(const dd_entry *field, void *record) {
    void *storage = field_base(field, record);
    if (field->flags & dd_growable) return xar_extend(static_cast<void **>(storage), 1);
    return har_inflate(static_cast<void ***>(storage));
}

// Counts

static dd_entry *count_field_of(dd_entry *descriptor, const dd_entry *field) {
    dd_entry *count = ugc_find_dd_entry(descriptor, field->count_field);
    if (!count) crash();
    return resolved_entry(count);
}

// Calls use with the count field's variable, whose type is that of the field.
template <class Use> static int with_count(dd_entry *descriptor, const dd_entry *field, void *record, Use use) {
    const dd_entry *count = count_field_of(descriptor, field);
    void *variable = ugc_get_field_address(count, record);
    switch (kind_of(count)) {
    case dd_byte:
        return use(*static_cast<std::uint8_t *>(variable));
    case dd_short:
        return use(*static_cast<std::int16_t *>(variable));
    case dd_unsigned_short:
        return use(*static_cast<std::uint16_t *>(variable));
    default:
        return use(*static_cast<std::int32_t *>(variable));
    }
}

int ugc_get_count(dd_entry *descriptor, const dd_entry *field, void *record) {
    return with_count(descriptor, field, record, [](auto &count) { return static_cast<int>(count); });
}

bool ugc_upd_arrl_dd(dd_entry *descriptor, const dd_entry *field, void *record, int value) {
    return with_count(descriptor, field, record, [=](auto &count) {
        count = static_cast<std::remove_reference_t<decltype(count)>>(value);
        return count == value;
    });
}
