// The streams behind the handles of data files. Only the modules that open and close files use this.
#pragma once
#include "datafile/data_file.h"

bool name_to_record(const wchar_t *name, KovFile *rec); // false when it is no name

// Opens a file as a stream for reading, but no pipe, device or directory.
bool open_regular_file(KovFile *rec, int version_mode);

// Opens the file for reading: the version that the record names, or the highest.
bool open_for_reading(ugc_file *file, const KovFile *rec);

// Goes on, from the same position, in an uncompressed copy of the file. False when there is one already: what is
// compressed in it is nobody's.
bool read_uncompressed_copy(ugc_file *file);

// A stream whose text shall take the place of the file that the record names. Unless that is new, it has reached the
// disk when it is closed: else a power failure could take both.
bool open_replacement(KovFile *rec, std::optional<file_replacement> *replacement, bool is_new = false);
bool close_replacement(KovFile *rec, bool is_new = false);

// Releases everything. 0, or -1 when the stream could not be closed well.
int free_data_file(ugc_file *file);
