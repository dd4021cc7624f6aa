// The order of files in lists, and listings of directories in text files.
#pragma once
#include "base/text_destination.h"
#include "files/by_name/dirent_store.h"

// By name and then by version, so that version 10 stands behind version 2. For kov_scandir.
int comp_d_name(const kov_dirent *a, const kov_dirent *b);

// Write the names that fit a pattern, as "/u/x/*.txt", each on a line. A version below 0 in the pattern counts back
// from the highest. The first answers the name of a new temporary file, valid until the next call, or null; with
// details each line also has the time when the file has changed. The second one answers 1, or 0 when nothing was
// written.
const wchar_t *dir_list(const wchar_t *pattern, int with_details);
int list_dir(const wchar_t *file, const wchar_t *pattern);

const wchar_t *kov_get_current_directory(wide_destination out); // null without one
