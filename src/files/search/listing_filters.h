// Decide which names of a directory are shown, and take the others out of a listing (dirent_store.h). Masks are
// patterns with ',' between them. "." and ".." never pass.
#pragma once
#include "files/by_name/dirent_store.h"

// For kov_scandir. A version of 1 or more wants only that one; else every version passes.
int include_files(const wchar_t *directory, const wchar_t *name, const wchar_t *masks, int version); // and directories
int include_files_matchmask(const wchar_t *directory, const wchar_t *name, const wchar_t *mask, int version);
int include_directories(const wchar_t *directory, const wchar_t *name, const wchar_t *mask, int version = -1);

// Shorten a listing in place and return its new count. The entries before start stay.
int filter_out_directories(kov_dirent **entries, int count, int start, const wchar_t *device, const wchar_t *directory);

// Keeps one version of each name: the one given, or for 0 the highest. A version below 0 keeps everything. Names that
// are equal but for their version must stand together, as in a sorted listing.
int filter_version(const wchar_t *directory, kov_dirent **entries, int version, int count);

// Splits a listing into two arrays, which are valid until the next call. The entries before start count as files.
void separate_dirents(kov_dirent *const *entries, int count, int start, const wchar_t *device, const wchar_t *directory,
                      kov_dirent ***files, int *file_count, kov_dirent ***directories, int *directory_count);

bool wstring_matches_filter(const wchar_t *text, const wchar_t *filter); // literal pieces with '*' between them

int filter_string_to_obj_type(const wchar_t *filter); // of "*.prt"; -1 for null, -2 for an unknown extension

int selected_filename_compare(const wchar_t *first, const wchar_t *second); // -1, 0 or 1
