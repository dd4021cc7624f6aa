// Finds text files in the directories of their kind, and notes down those that are missing in "msgerror.txt" in the
// current directory.
#pragma once
#include "base/text_destination.h"

#include <cstdio>

constexpr int text_file_kinds = 6; // numbered from 1

int add_qelpath_to_array(int kind, const wchar_t *directory); // 1, or 0 when there is no such kind

// 1 when one of the kind's directories holds the file; result, which may be null, receives its full name.
int search_for_qel_file(const wchar_t *name, int kind, wide_destination result);

// Opens a file for reading by its name, or else in the directories of its kind. With report set, a file that can't be
// found is noted down.
std::FILE *open_qel_file(const wchar_t *name, int kind, bool report);

// The error file stays open until it is closed. 0 when it can't be written.
int msg_append_error(const wchar_t *text);
void close_error_file();
template <class Value> Value msg_close_error(Value value) {
    close_error_file();
    return value;
}
int errors_in_file(); // whether there was anything to note down
