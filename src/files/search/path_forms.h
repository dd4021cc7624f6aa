// Directories as texts, in two forms. The general form has no '/' at its end; the system form begins with '/' and has
// exactly one between its parts. A result that does not fit its array is empty, and the answer is then 0.
#pragma once
#include "base/text_destination.h"

int get_general_path_format(const wchar_t *directory, wide_destination result);
int get_system_path_format(const wchar_t *base, const wchar_t *relative, wide_destination result);

// A directory of the installation, in system form: "/text" is "/opt/lumidex/text". So the installation directory has to
// be an absolute one.
int get_system_path_to_directory(const char *subdirectory, wide_destination result);

// The absolute form of a directory, with '/' at its end; of the current one when the name is null or blank. False when
// there is no such directory, or no permission to enter it. The result may be null.
bool kov_get_full_directory_spec(const wchar_t *directory, wide_destination result);

void check_dir_delim(wide_destination directory); // appends '/' when it is missing and there is room
bool dir_syntax_valid(const wchar_t *directory);

// Between the form of file names in data and the system's own, which are the same here. Each result is valid until the
// next call; null for null.
const wchar_t *sys_generic_to_filename(const wchar_t *name);
const wchar_t *sys_filename_to_generic(const wchar_t *name);

int lower_filespec(const wchar_t *name, wide_destination result); // folds the file name and keeps the directory
