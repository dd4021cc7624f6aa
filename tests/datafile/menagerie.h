// A record with a field of every sort, for the tests of the data files.
#pragma once
#include "datafile/datafile.h"

#include <cstddef>
#include <iterator>

struct animal {
    char name[12];
    int legs;
    int *ages;
};

// What an animal lives in begins with its kind: 1 a cage, 2 a pond.
struct cage {
    int kind;
    double width;
};
struct pond {
    int kind;
    int depth_count;
    double *depths;
};

struct menagerie {
    int whole = 0, whole_9 = 0, whole_11 = 0;
    double real = 0;
    float rough = 0;
    char letter = 0;
    short small = 0;
    unsigned short port = 0;
    unsigned char byte = 0;
    char word[8] = {};
    wchar_t wide_word[8] = {};
    char *text = nullptr;
    wchar_t *wide_text = nullptr;

    int *growable = nullptr;
    double (*growable_rows)[3] = nullptr;
    int **chunked = nullptr;
    short fixed[2][3] = {};
    float *allocated = nullptr;
    int counted_length = 0, used_length = 0, inside_length = 0;
    double *counted = nullptr;
    int *used = nullptr;
    int inside[5] = {};
    char letters[4] = {};
    char words[3][8] = {};
    char **texts = nullptr;

    animal pet = {};
    animal *visitor = nullptr;
    animal *herd = nullptr;
    animal **guests = nullptr;
    void *home = nullptr;
    menagerie *next = nullptr;
};

namespace menagerie_tables {

inline dd_entry animal_fields[] = {
    {.name = "name", .flags = dd_string, .dimensions = {12}, .offset = offsetof(animal, name)},
    {.name = "legs", .flags = dd_integer, .default_text = "4", .offset = offsetof(animal, legs)},
    {.name = "ages", .flags = dd_integer | dd_growable, .offset = offsetof(animal, ages)},
};

inline dd_entry cage_fields[] = {{.name = "width", .flags = dd_double, .offset = offsetof(cage, width)}};
inline dd_entry pond_fields[] = {
    {.name = "depth_count", .flags = dd_integer, .offset = offsetof(pond, depth_count)},
    {.name = "depths", .flags = dd_double | dd_counted, .count_field = "depth_count", .offset = offsetof(pond, depths)},
};
inline dd_entry homes[] = {
    {.name = "(cage)", .flags = dd_pointer, .size = sizeof(cage), .sub_table = cage_fields, .sub_count = 1},
    {.name = "(pond)", .flags = dd_pointer, .size = sizeof(pond), .sub_table = pond_fields, .sub_count = 2},
};
inline dd_entry *choose_home(void *home, void *) {
    const int kind = *static_cast<int *>(home);
    return kind ? &homes[kind - 1] : nullptr;
}
inline void set_kind(void *home, dd_entry *chosen, ugc_file *, int) {
    *static_cast<int *>(home) = chosen == &homes[0] ? 1 : 2;
}

inline dd_entry value(const char *name, int flags, std::size_t offset) {
    return {.name = name, .flags = flags, .offset = static_cast<int>(offset)};
}
inline dd_entry array(const char *name, int flags, std::size_t offset, int first = 0, int second = 0) {
    return {.name = name, .flags = flags, .dimensions = {first, second}, .offset = static_cast<int>(offset)};
}
inline dd_entry counted(const char *name, int flags, std::size_t offset, const char *count, int capacity = 0) {
    dd_entry field = array(name, flags, offset, capacity);
    field.count_field = count;
    return field;
}
inline dd_entry animals(const char *name, int flags, std::size_t offset) {
    dd_entry field = value(name, flags, offset);
    field.size = sizeof(animal);
    field.sub_table = animal_fields;
    field.sub_count = std::size(animal_fields);
    return field;
}

extern dd_entry fields[33];
inline dd_entry next_field() {
    return {.name = "next",
            .flags = dd_pointer | dd_chain,
            .size = sizeof(menagerie),
            .sub_table = fields,
            .sub_count = std::size(fields),
            .offset = offsetof(menagerie, next)};
}
inline dd_entry home_field() {
    return {.name = "home",
            .flags = dd_pointer | dd_selected,
            .read_hook = set_kind,
            .sub_table = homes,
            .sub_count = std::size(homes),
            .select_hook = choose_home,
            .offset = offsetof(menagerie, home)};
}

inline dd_entry fields[33] = {
    value("whole", dd_integer, offsetof(menagerie, whole)),
    value("whole_9", dd_integer_9, offsetof(menagerie, whole_9)),
    value("whole_11", dd_integer_11, offsetof(menagerie, whole_11)),
    value("real", dd_double, offsetof(menagerie, real)),
    value("rough", dd_float, offsetof(menagerie, rough)),
    value("letter", dd_character, offsetof(menagerie, letter)),
    value("small", dd_short, offsetof(menagerie, small)),
    value("port", dd_unsigned_short, offsetof(menagerie, port)),
    value("byte", dd_byte, offsetof(menagerie, byte)),
    array("word", dd_string, offsetof(menagerie, word), 8),
    array("wide_word", dd_wide_string, offsetof(menagerie, wide_word), 8),
    value("text", dd_string | dd_pointer, offsetof(menagerie, text)),
    value("wide_text", dd_wide_string | dd_pointer, offsetof(menagerie, wide_text)),
    value("growable", dd_integer | dd_growable, offsetof(menagerie, growable)),
    array("growable_rows", dd_double | dd_growable, offsetof(menagerie, growable_rows), 4, 3),
    value("chunked", dd_integer | dd_chunked, offsetof(menagerie, chunked)),
    array("fixed", dd_short | dd_fixed, offsetof(menagerie, fixed), 2, 3),
    array("allocated", dd_float | dd_allocated, offsetof(menagerie, allocated), 3),
    value("counted_length", dd_integer, offsetof(menagerie, counted_length)),
    counted("counted", dd_double | dd_counted, offsetof(menagerie, counted), "counted_length"),
    value("used_length", dd_integer, offsetof(menagerie, used_length)),
    counted("used", dd_integer | dd_counted_capacity, offsetof(menagerie, used), "used_length", 6),
    value("inside_length", dd_integer, offsetof(menagerie, inside_length)),
    counted("inside", dd_integer | dd_counted_inline, offsetof(menagerie, inside), "inside_length", 5),
    array("letters", dd_character | dd_fixed, offsetof(menagerie, letters), 4),
    array("words", dd_string | dd_fixed, offsetof(menagerie, words), 3, 8),
    value("texts", dd_string | dd_pointer | dd_growable, offsetof(menagerie, texts)),
    animals("pet", dd_record, offsetof(menagerie, pet)),
    animals("visitor", dd_pointer, offsetof(menagerie, visitor)),
    animals("herd", dd_growable, offsetof(menagerie, herd)),
    animals("guests", dd_growable | dd_pointer, offsetof(menagerie, guests)),
    home_field(),
    next_field(),
};

} // namespace menagerie_tables

inline dd_entry menagerie_record = [] {
    dd_entry record = menagerie_tables::next_field();
    record.name = "Menagerie";
    record.flags = dd_pointer;
    return record;
}();
