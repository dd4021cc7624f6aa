// Directories as texts with '/' between their levels. Nothing here looks at the disk.
#pragma once
#include "base/text_destination.h"

// The parent, and the last level. A '/' at the end does not count; extract_tail_from_dir also removes it from the
// directory.
int extract_head_from_dir(const char *directory, narrow_destination result);
int extract_tail_from_dir(char *directory, narrow_destination result);
int extract_parent_from_dir(const wchar_t *directory, wide_destination result); // 0 when the text has no '/'

// What leads from the base to a path below it; 0 when the path lies elsewhere.
int extract_relative_path(const char *base, const char *path, narrow_destination result);

// Join with one '/' in between.
int kov_cat_dirs(const char *first, const char *second, narrow_destination result);
int kov_cat_path(const char *directory, const char *name, narrow_destination result);

// Cuts the text at the first such character and returns what stood behind it.
char *after_char(char *text, char character);
