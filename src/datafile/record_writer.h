// Writes records into a data file that is open for output.
#pragma once
#include "datafile/data_file.h"

// The record's own line goes to that level, its fields one deeper. Returns what its last line did, 0 when nothing was
// written, and -1 from the first record on that can't be stored: the file is lost then. Texts with line ends, texts of
// over 1000 bytes and the text "NULL" can't be, nor fields with names of over 35; the message names the field.
//
// A record written at level 0 begins a part of its own: compact files then declare their names anew, and they have
// room for ugc_most_names declarations. That is some 200,000 records of one field, or 80,000 of four. Arrays inside a
// record take no more names however long they are, and plain files have no such limit.
int ugc_writestruct(ugc_file *file, int level, dd_entry *descriptor, void *record, void *parent = nullptr);

// One line, for hooks that add some to their record.
enum ugc_put_type {
    ugc_put_pointer = 1, // "->", or "NULL" without a value
    ugc_put_value = 2,
    ugc_put_null = 3,       // and 6
    ugc_put_dimensions = 4, // and 5 and 7
};
int ugc_putfield(ugc_file *file, int level, dd_entry *field, const void *value, int put_type,
                 const int *dimensions = nullptr, int last_dimension = -1);

void ugc_put_parent_name(const char *text); // goes in front of the next name

int ugc_increment_write_id(); // a new ugc_file::write_id
