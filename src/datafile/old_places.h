// Finds out what stands in an edited file where something else is to be written over it.
#pragma once
#include "datafile/data_file.h"

#include <string>

// What is written over old text must end where a part of that ends.
struct old_place {
    std::int64_t end = 0;
    bool is_last = true; // nothing follows, so that more may be written
    bool is_comment = false;
    bool is_within_line = false;
};

// Goes to the next record, or list of records, with its declarations, behind the comments in front of it. The numbers
// of its names become free, but for those that lines behind it use.
old_place find_record(ugc_file *file, int level, dd_entry *descriptor);

old_place find_line(ugc_file *file); // in which the text that waits in the buffer ends

// The number that this name has in the line over which the next one goes; 0 when it isn't declared there.
int number_written_over(ugc_file *file, const std::string &name);

// For compact files, before the first edit: notes the names that are declared from the position on, and who uses them.
void note_declarations(ugc_file *file);
