// File paths in their parts, as file selection keeps them: the directory where a selection began, what leads from there
// to the file, and the file's name. Directories are in general form (path_forms.h).
#pragma once
#include "base/text_destination.h"

#include <cstdint>

struct kov_file_path {
    std::int32_t version; // -1 when none is asked for
    wchar_t name[128];
    wchar_t relative_directory[256];
    wchar_t base_directory[256];
    wchar_t device[20];
    wchar_t host[20];
};

int kov_make_default_filepath(kov_file_path *record, const wchar_t *name); // clears the rest; folds the name

int kov_get_filepath_version(const kov_file_path *record);         // -2 for a null record
const wchar_t *kov_get_filepath_name(const kov_file_path *record); // without extension; valid until the next call
int kov_get_filepath_directory(const kov_file_path *record, wide_destination result, bool with_relative);
int kov_make_filepath_identifier(const kov_file_path *record, wide_destination result); // "/relative/name"

// Store the directory with its host and device. What does not fit leaves the record as it was.
int kov_update_file_path_base(const wchar_t *directory, kov_file_path *record);

// Either may be empty. 1 when together they are a directory; 0 also when one of them leads out of its parent.
int generate_file_path(const wchar_t *base, const wchar_t *relative, kov_file_path *record);

// The full name, under another directory than the record's unless that is null. With versioned set, it ends in the
// record's version, or in the highest on disk when the record has none.
int generate_file_spec(const kov_file_path *record, const wchar_t *directory, int versioned, wide_destination result);

// The relative directory, level by level, and the name; components is a growable array of owned strings. Returns their
// count.
int components_to_kov_file_path(kov_file_path *record, const wchar_t *const *components, int count);
int kov_file_path_to_components(wchar_t ***components, const kov_file_path *record);
