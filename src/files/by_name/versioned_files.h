// Opens, finds, renames, copies and deletes files whose names end in a version number: "a.txt.3". A file without one
// counts as version 1. Where a call takes a version, 0 means the highest when reading and the next one when writing,
// and a negative version takes the name as it stands. What a call can open, all others find under the same name;
// stored_names.h says which file that is. New names are written in lower case.
#pragma once
#include "base/text_destination.h"

#include <cstdint>
#include <cstdio>

// Versions on disk. 0 when there is none.
int kov_get_highest_version(const wchar_t *name);
int kov_file_highest_version(const char *name);

// Sorted, as a new growable array that the caller frees; null when there are none. Returns their count.
int kov_get_all_versions(const wchar_t *name, std::int16_t **versions);

// Find the file that a name stands for: "a.txt" is the highest version, "a.txt.3" that version, and "a.txt.-2" the
// second one below the highest. "notes.2024" is version 2024 of "notes" only as long as it has no versions itself.
// Return the version, or -1 when there is none. A file without a version counts as version 1, and its name in the
// result then ends in ".1": get_real_name gives the one on disk. With highest set, any version in the name is passed
// over.
int kov_get_version_name(const wchar_t *name, wide_destination result, bool highest);
int kov_get_version(const wchar_t *name);

int kov_get_new_version_name(wide_destination name); // replaces or appends the version, in place; 0 on failure
const wchar_t *get_latest_version_name(const wchar_t *directory, const wchar_t *name);

// The neutral name of the next version, with another extension unless that is null.
const wchar_t *get_new_version_name(const wchar_t *name, const wchar_t *extension);

// Open a version. A name that has one already needs a negative version. Null or -1 on failure. The next version is
// never one that another process makes at the same time, and is not made on a full disk, where it would stay empty and
// hide the last one.
std::FILE *kov_qel_fopen(const wchar_t *name, int version, const char *mode);
int kov_qel_open(const wchar_t *name, int version, int flags, int permissions = 0);
std::FILE *kov_fopen(const char *name, int version, const char *mode);

// Tries again after a while, for files that another process may still be writing.
std::FILE *retry_fopen(const wchar_t *name, int version, const char *mode, int unused, int attempts);
std::FILE *retry_qel_fopen(const wchar_t *name, int version, const char *mode, int unused, int attempts);

// Open the highest version of a name without one, for reading, and say which it was.
std::FILE *kov_qel_try_rol_fopen(const wchar_t *name, wide_destination result, int *version);
std::FILE *try_rol_fopen(const wchar_t *name, wide_destination result);

// Know nothing of versions.
std::FILE *qel_fopen(const wchar_t *name, const char *mode);
int qel_open(const wchar_t *name, int flags, int permissions = 0);
int get_real_name(const wchar_t *name, wide_destination result); // 1 when there is a readable file

// 0 when access is allowed, else -1. The modes are those of access(2).
int qel_access(const wchar_t *name, int mode);
int kov_access(const char *name, int version, int mode);

// When the contents, or anything about the file, changed last. 1, or 0 without such a file.
int kov_get_mdate(const wchar_t *name, std::int64_t *time);
int kov_get_cdate(const wchar_t *name, std::int64_t *time);

// Replace a target that exists. 0 on success, else -1; the source is then where it was.
int rename_even_if_exists(const char *from, const char *to);
int rename_dir_even_if_exists(const char *from, const char *to);

// Rename one file; with ".*" at the end of the source, all its versions. True on success.
bool file_rename(const wchar_t *from, const wchar_t *to);
bool file_rename_(const wchar_t *from, const wchar_t *to);
bool kov_rename_file(const char *from, int from_version, const char *to, int to_version);

int qel_copy_file(const wchar_t *from, const wchar_t *to); // 1 when everything was copied
bool dms_copy_opened_file(std::FILE *in, std::FILE *out, bool close_in, bool close_out);

// Delete the named file; the first two return its name.
const wchar_t *delete_file(const wchar_t *name);
const wchar_t *delete_latest_file(const wchar_t *name);
int dms_delete_file(const wchar_t *name); // the highest version, unless the name has one; 0 on success
int kov_delete_file(const char *name, int version);

// All versions, and all but the highest. An extension, unless null, replaces that of the name.
bool delete_all_files(const wchar_t *name, const wchar_t *extension);
bool purge_name(const wchar_t *name, const wchar_t *extension);
