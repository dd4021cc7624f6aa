// Names for files that are still to be made. They consist of at most 12 lower-case letters and digits: most of the
// system writes file names in lower case, and would make another file than the one that is named.
#pragma once
#include "base/text_destination.h"

#include <string>

// TMPDIR, or else the system's directory for temporary files, with its '/'.
std::string place_of_temporary_files();

// An unused name in the directory, with the directory in front; empty when that is no directory. Without one (null),
// it is a name for a temporary file. The name begins with up to 5 characters of the prefix and ends in the extension.
std::string temporary_name(const char *directory, const char *prefix = nullptr, const char *extension = "");

// The same for wide text, with an extension (".tmp" when null). 1, or 0 when no name can be made.
int kov_temp_fname(const wchar_t *directory, const wchar_t *prefix, const wchar_t *extension, wide_destination result);
int get_temp_fname(wide_destination result, const wchar_t *directory, const wchar_t *extension);

int kov_temp_path(narrow_destination buffer); // the system's directory for temporary files; 1
