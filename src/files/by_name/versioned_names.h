// File names with version numbers as texts; versioned_files.h looks at the disk. In "dir/a.txt.3" the directory is
// "dir/", the base name "a", the extension "txt" and the version "3". A dot at the beginning of the file name belongs
// to the base name.
//
// Calls differ in what they take for a version, and have to: each rule fits the names that its callers meet. The test
// shows them side by side. What does not fit the caller's array leaves it empty, and the answer is then 0.
#pragma once
#include "base/text_destination.h"

// Any result may be null. The first one returns what follows the base name as it stands: ".txt.3".
int get_path_name_ext(const wchar_t *name, wide_destination directory, wide_destination base,
                      wide_destination extension);
int get_path_name_ext_ver(const wchar_t *name, wide_destination directory, wide_destination base,
                          wide_destination extension, wide_destination version);

// Whether a number follows the extension.
bool fname_has_version(const wchar_t *name);

// A number behind the last ';' or else the last '.', which may be below 0: it then counts back from the highest
// version. rest is the name without it.
int get_version_num(const wchar_t *name, int *version, wide_destination rest);

// The version that a user asks for: a number behind the last '.', which may be below 0. rest is the name without it.
int get_asked_version(const wchar_t *name, wide_destination rest);

// Digits behind the last '.'. Returns the version; result is the name without it, and without a '/' at its end.
int get_version_from_ascii_fname(const char *name, narrow_destination result);

// Cuts whatever follows the extension.
int strip_version_from_fname(const wchar_t *name, wide_destination result);
int strip_version_from_ascii_fname(const char *name, narrow_destination result);
int strip_version_from_char_name(const char *name, narrow_destination result);

// Cuts whatever follows the base name.
int strip_extension_from_fname(const wchar_t *name, wide_destination result);
int strip_ext_from_ascii_fname(const char *name, narrow_destination result);

int add_version_to_fname(const wchar_t *name, int version, wide_destination result); // version 1 for 0 and below

// Fold everything behind the last '/' to lower case.
int cnvrt_filenm_only_to_lower(const wchar_t *name, wide_destination result);
int file_name_cnvrt_to_lower(const wchar_t *name, wide_destination result);
