// Directories in the bracket form of VMS: "disk:[a.b]" is the directory b in the directory a, "[.b]" a relative one,
// and "[a]b.DIR" the file that holds it. Where the result would not fit the caller's array it is empty, and the
// answer is 0.
#pragma once
#include "base/text_destination.h"

// Only the levels, as in "a.b", in lower case. Returns the length, -1 without a directory.
int normalise_dir(narrow_destination result, const char *directory);

int vax_head_from_dir(const char *directory, narrow_destination result); // the parent, as a directory file
int vax_join_dirs(const char *first, const char *second, narrow_destination result);

// What leads from the base to a directory below it, as in "[.b]"; 0 when it lies elsewhere. The result may be null.
int vax_give_relative_path(const char *base, const char *directory, narrow_destination result);

int vax_cat_path(const char *directory, const char *name, narrow_destination result);
int convert_unix_dir_to_vms(narrow_destination result, const char *directory);
