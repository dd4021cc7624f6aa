// Looks for files along a search list (search_components.h). The first component that has the file wins; there it is
// the highest version, unless the name asks for another. Names are found with their version: open them with
// kov_qel_fopen and version -1.
#pragma once
#include "files/search/search_matches.h"
#include "files/vzo/kov_file.h"

// Opens the record's file in the first directory of the list that has it; the record then names that directory. A
// record that has one already is only tried there. A version of 0 stands for the highest. Mode "w" writes the highest
// version that exists, and makes no new files. What is no file is passed over: anybody may have left it. 0 on success,
// else 1.
int vzo_search_fopen(KovFile *rec, const wchar_t *list, const char *mode, int version);

// The same for settings and messages, which are read whole: what is larger than any of them is passed over, too.
int search_fopen_own_text(KovFile *rec, const wchar_t *list, const char *mode, int version);

// Find one file, whose full name they store: 1, or 0 when there is none. The extension, as in ".txt", is for names
// without one and may be null. The second looks for the name as it stands, without regard to versions. A name with a
// directory is not searched for, but only completed.
int kov_perform_search(const wchar_t *name, const wchar_t *extension, const char *list, wide_destination result);
int kov_perform_search_no_ver(const wchar_t *name, const wchar_t *extension, const char *list, wide_destination result);

// The same two for files that must be of use. One that is not, such as a damaged one in the current directory, may be
// anybody's: then the next one counts.
int search_usable_file(const wchar_t *name, const wchar_t *extension, const char *list, wide_destination result,
                       const file_test &is_usable);
int search_usable_file_no_ver(const wchar_t *name, const wchar_t *extension, const char *list, wide_destination result,
                              const file_test &is_usable);

// The directories of a list, with a null at their end; null when there are none. Valid until the next call.
int kov_search_list_dirs(const char *list, const wchar_t *const **directories);
