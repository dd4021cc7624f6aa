// Fills records from the lines of a data file that is open for input.
#pragma once
#include "base/memory_loop.h"
#include "datafile/data_file.h"

// Reads the fields of a record from the lines of that level. With dd_pointer, the record is new and its address is
// stored at destination, else destination is the record. The records of a chained list follow one another. spare is not
// looked at.
//
// The result is the read status: not 0 when the file is damaged. What has been read up to there is a sound record.
int ugc_readstruct(ugc_file *file, int level, dd_entry *descriptor, void *destination, void *spare = nullptr);

// Dimensions as in "[3][4]": their number, 0 when the text has none, -1 when they make no sense.
int ugc_get_dim_read(const char *text, int (&dimensions)[4]);

// A new record from the descriptor's block pool.
void *ugc_displistalloc(const dd_entry *descriptor);
int ugc_set_force_allocation_size(int size); // of the next one

// In the run mode list_records_being_read, prints which ones these are. It fits set_debug_memory_func, and looks at no
// argument.
void debug_memory_ugc_struct_dump(memory_loop_record *record = nullptr, void *p = nullptr, std::intptr_t a = 0,
                                  std::intptr_t b = 0);
