// Where the elements of a field are, and how many. What is no array counts as one element. A string is one element,
// whatever room it has.
#pragma once
#include "datafile/field_descriptor.h"

#include <cstddef>

struct field_dimensions {
    int rank = 0; // 0: not an array
    int lengths[4] = {};

    std::ptrdiff_t count() const;
    bool operator==(const field_dimensions &) const = default;
};

// What a field of a record holds. An array without storage has no elements, and a counted one never more than it has
// room for, whatever its count field says.
field_dimensions field_extent(dd_entry *descriptor, const dd_entry *field, void *record);

// What its descriptor says. The first dimension is that of a row when the array can grow or is counted.
field_dimensions declared_extent(const dd_entry *field);

// Since this data version, a line tells the dimensions of each array, and with them what its count field holds.
constexpr int first_version_with_dimensions = 28;

// Whether the elements stand in rows of values; else each has a line, or lines, of its own. Older data versions had
// rules of their own for it.
bool is_written_in_rows(const dd_entry *field, const field_dimensions &extent,
                        int data_version = first_version_with_dimensions);

// The elements of a field, by their number in row-major order.
class field_elements {
public:
    field_elements() = default;
    field_elements(const dd_entry *field, void *record);
    void *operator[](std::ptrdiff_t number) const;

private:
    char *first = nullptr;
    void **chunks = nullptr; // of a chunked array, whose rows lie apart
    std::ptrdiff_t size = 0, row_length = 1;
};
void *ugc_get_field_address(const dd_entry *field, void *record); // of the first element
std::ptrdiff_t element_size(const dd_entry *field);
int string_room(const dd_entry *field); // characters of a string inside the record, with the terminator

// Makes the storage of an array that has its own, for count elements of the first dimension, and stores it in the
// field. What was there stays allocated.
void ugc_vxhfalloc(const dd_entry *field, int count, void *record);
void *ugc_add_element(const dd_entry *field, void *record); // at the end of a growable or chunked array
std::ptrdiff_t ugc_row_size(const dd_entry *field);         // of one element of the first dimension

// The value of an array's count field. The program stops when the table has no such field. Storing answers whether the
// value fits it.
int ugc_get_count(dd_entry *descriptor, const dd_entry *field, void *record);
bool ugc_upd_arrl_dd(dd_entry *descriptor, const dd_entry *field, void *record, int value);
