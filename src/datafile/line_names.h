// The names of fields in a file's lines. Plain files write them out: "1 dash_offset 3FF". Compact ones declare each
// name once, "@dash_offset 3 2", and then write its number: "1 3 3FF". A word in parentheses behind a name is its
// qualifier: it says which of several kinds of records stands there.
#pragma once
#include "datafile/field_descriptor.h"

#include <string_view>

constexpr int ugc_most_names = 100 * 4096; // numbers of a file end before this

struct ugc_name_entry {
    char name[36];
    char qualifier[36]; // with its parentheses

    // What the name stands for in the records of one type.
    const dd_entry *table;
    dd_entry *field;
    dd_entry *selector;
};

bool has_room_for_name(std::string_view word); // false when readers would cut it, and not find its field

// Takes a declaration, which begins behind the "@". False when it is none.
bool ugc_process_field_name(ugc_file *file, const char *declaration);
int declared_number(const char *declaration); // 0 when it is none

struct line_field {
    const char *name;
    dd_entry *field;    // null when the records have no such field
    dd_entry *selector; // the field with dd_selected that the name alone stands for
};

// The field that a line's text begins with. A number that was never declared is damage.
line_field ugc_lookup_line_name(ugc_file *file, const char *text, dd_entry *descriptor);

int ugc_is_name_in_str(ugc_file *file, const char *text, const char *name); // whether a line's text begins with it
