// Finds the newest version of every file that fits a pattern, over several directories. Where two of them have it, the
// first one counts. Names that differ only in case are those of one file.
#pragma once

struct hash_table;

// The files with one of these object types, along a search list. They come as a growable array of blocks, to be
// released with xar_pblock_free; null when there are none.
wchar_t **kov_search_find_files(const int *types, int type_count, const wchar_t *list, int *count);
wchar_t **kov_search_find_files_(const char *pattern, const wchar_t *const *directories, int *count);

// Adds a directory to the table, which is made when null. Null when the directory can't be read, or a new table would
// be empty; the table that was given is then as it was.
hash_table *kov_search_highest_versions(const wchar_t *directory, const char *pattern, hash_table *table);
