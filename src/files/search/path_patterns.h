// Finds a directory by a path whose levels may be patterns: "/usr/pro*/lib".
#pragma once
#include "base/text_destination.h"

// 1 when each level stands for exactly one directory; the path then becomes that directory's, with '/' at its end. Else
// 0, or the number of directories that a level could stand for.
int match_path(wide_destination path);

// The same for what follows an absolute base directory.
int find_subdir_in_dir(const wchar_t *base, const wchar_t *rest, wide_destination result);
