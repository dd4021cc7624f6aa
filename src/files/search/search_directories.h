// How the searches of this folder read directories. Directories come from components: with or without '/' at their end,
// and empty for the current one.
#pragma once
#include "files/vzo/directory_cache.h"

// Null when the directory can't be read.
std::shared_ptr<const directory_names> names_in_directory(const wchar_t *directory);

// The name on disk of a file: that of the version which the name asks for, or else of the highest. 0 when there is
// none.
int find_version(const wchar_t *name, wide_destination result);

// Adds a full name to a growable array of blocks. Past the limit of such an array names are left out.
void add_match(const wchar_t *path, wchar_t ***matches);
