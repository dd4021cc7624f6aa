// Data files store records of any type, and know none of them: a record type is described by a table with one
// descriptor for each field. The writer, the reader and the comparer walk these tables.
//
//     static dd_entry point_fields[] = {
//         {.name = "x", .flags = dd_double, .offset = offsetof(point, x)},
//         {.name = "y", .flags = dd_double, .offset = offsetof(point, y)},
//         {.name = "label", .flags = dd_wide_string, .dimensions = {32}, .offset = offsetof(point, label)},
//     };
//     static dd_entry point_record = {
//         .name = "Point", .flags = dd_pointer, .size = sizeof(point), .sub_table = point_fields, .sub_count = 3};
//
// Tables are working memory too: the files under way keep notes in them.
#pragma once

struct dd_entry;
struct ugc_file;

enum dd_flag {
    // The kind of the value, in the low 4 bits. dd_integer_9 and dd_integer_11 are read like dd_integer.
    dd_record = 0, // a record of its own, or nothing
    dd_integer = 1,
    dd_double = 2,
    dd_string = 3,
    dd_character = 4,
    dd_short = 5,
    dd_float = 6,
    dd_byte = 7, // unsigned
    dd_unsigned_short = 8,
    dd_integer_9 = 9,
    dd_wide_string = 10,
    dd_integer_11 = 11,
    dd_kind_bits = 15,

    // Arrays. A counted one has the number of its elements in another field of the record, its count field.
    dd_growable = 0x10,          // an xarray
    dd_fixed = 0x20,             // inside the record
    dd_counted = 0x40,           // a block
    dd_allocated = 0x80,         // a block of the descriptor's dimensions
    dd_counted_capacity = 0x100, // a block of the descriptor's first dimension, of which the counted elements are used
    dd_counted_inline = 0x200,   // the same inside the record
    dd_chunked = 0x10000,        // a har

    dd_pointer = 0x400,        // to the value or the record
    dd_end = 0x800,            // not written; as a record, nothing behind it is
    dd_outside = 0x1000,       // the value is at outside_address
    dd_selected = 0x2000,      // select_hook chooses what is written here; sub_table lists the choices
    dd_hooked = 0x4000,        // value_hook follows each value that is read
    dd_chain = 0x8000,         // the next record of a list of this type; the last field of its table
    dd_skipped = 0x40000,      // neither written nor compared
    dd_indirect = 0x80000,     // stands for the descriptor in sub_table
    dd_conditional = 0x100000, // written when condition_hook says so; null pointers are not written
    dd_pooled = 0x200000,      // records come from the block pool at outside_address
    dd_not_compared = 0x400000,

    dd_decimal = 0x20000, // for ugc_assign only: floats are decimal, whatever the file's form
};
constexpr int dd_counted_arrays = dd_counted | dd_counted_capacity | dd_counted_inline;
constexpr int dd_arrays = dd_growable | dd_fixed | dd_allocated | dd_chunked | dd_counted_arrays;
constexpr int dd_own_storage = dd_growable | dd_counted | dd_allocated | dd_counted_capacity | dd_chunked;

using dd_record_hook = void(void *record, dd_entry *descriptor, ugc_file *file, int level);
using dd_value_hook = void(void *value, void *record, dd_entry *field, dd_entry *descriptor, ugc_file *file, int level);

struct dd_entry {
    const char *name = "";
    int flags = dd_record;
    const char *default_text = "NULL"; // "NULL": none

    // Up to the first 0. Of fixed arrays, all of them; of growable and chunked ones, the extension step and then the
    // further ones. The last one of strings inside the record is their room, with the terminator.
    int dimensions[4] = {};
    const char *count_field = "";

    dd_record_hook *defaulted_hook = nullptr; // the record is there and holds its defaults
    dd_record_hook *read_hook = nullptr;      // all of the record is read; with dd_selected, the chosen one is
    dd_value_hook *value_hook = nullptr;
    dd_record_hook *before_children_hook = nullptr; // these two when the record is written or compared
    dd_record_hook *after_children_hook = nullptr;

    int size = 0; // of the record
    dd_entry *sub_table = nullptr;
    int sub_count = 0;

    // Before a record is handled. When writing (mode 1) and reading (mode 0), id tells one run from the next.
    void (*initialise_hook)(dd_entry *descriptor, ugc_file *file, int id, int mode) = nullptr;
    dd_entry *(*select_hook)(void *record, void *parent) = nullptr; // null: nothing more is written
    int (*condition_hook)(void *record) = nullptr;
    void *outside_address = nullptr;
    int offset = 0;

    // The notes of the writer and the reader.
    int name_id = 0;
    int name_write_id = 0;
    int defaults_read_id = 0;
    void *defaults_image = nullptr;

    int same_level_chain = 0; // the next record of a list may also begin at the level of the fields
    void *(*allocator_hook)(int size) = nullptr;
};

inline int kind_of(const dd_entry *field) {
    return field->flags & dd_kind_bits;
}
inline bool is_string(const dd_entry *field) {
    return kind_of(field) == dd_string || kind_of(field) == dd_wide_string;
}
inline bool is_inline_string(const dd_entry *field) {
    return is_string(field) && !(field->flags & dd_pointer);
}

// Whether a conditional field is there; every other one is.
inline bool is_wanted(const dd_entry *field, void *record) {
    return !(field->flags & dd_conditional) || !field->condition_hook || field->condition_hook(record);
}

// The descriptor that an entry stands for: itself, unless it is indirect.
dd_entry *resolved_entry(dd_entry *entry);

// The field that holds the next record of a chained list; null without one.
dd_entry *list_field(const dd_entry *descriptor);

// Whether the field holds the next record of the list that the descriptor's records make.
inline bool continues_list(const dd_entry *descriptor, const dd_entry *field) {
    return field->flags & dd_chain && field->sub_table == descriptor->sub_table;
}

// The field of that name, or null. Fields are found at once when they are asked for in the order of their table.
dd_entry *ugc_find_dd_entry(dd_entry *descriptor, const char *name);

// Gives the values inside the record their defaults, and clears pointers. Arrays with storage of their own and records
// inside the record stay as they are.
void ugc_set_defaults(dd_entry *descriptor, void *record);

void ugc_initialize(dd_entry *descriptor, ugc_file *file, int id, int mode);

// Overwrite the field with a copy of another descriptor, which gets the new name, if one is given, and keeps the old
// offset, unless a new one of 0 or more is given. Null when there is no such field.
dd_entry *ugc_replace_entry(dd_entry *descriptor, const char *name, const dd_entry *replacement, const char *new_name);
dd_entry *ugc_replace_entry_and_offset(dd_entry *descriptor, const char *name, const dd_entry *replacement,
                                       const char *new_name, int offset);

// Makes the field stand for another descriptor.
dd_entry *ugc_load_entry(dd_entry *descriptor, const char *name, dd_entry *target);
