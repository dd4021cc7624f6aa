// Opens data files for writing.
#pragma once
#include "datafile/data_file.h"

using ugc_output_hook = void(ugc_file *file, void *argument);

// The data version is the caller's number for the layout of its records. From first_version_with_dimensions on
// (field_extent.h), files also tell the dimensions of arrays.
//
// Null when the file can't be written. An object file (name_parser.h) whose name has no version gets a new one, any
// other file is replaced. The hook may add lines in front of the body. Until the file is closed, it stays as it was, or
// absent.
ugc_file *ugc_vzo_open_output(const KovFile *rec, int data_type, int data_version, void *hook_argument = nullptr,
                              void *metadata = nullptr, ugc_output_hook *header_hook = nullptr);
ugc_file *ugc_open_output(const wchar_t *name, int data_type, int data_version, void *hook_argument = nullptr,
                          void *metadata = nullptr, ugc_output_hook *header_hook = nullptr);

// 0. -1 when anything could not be stored: then there is no new file.
int ugc_close_output(ugc_file *file);

// Writes a file that stands for another one: opening it for input opens the target. 1, or 0.
int ugc_write_new_link_file(const wchar_t *name, int data_type, int language, int float_form, int compact,
                            void *metadata, const wchar_t *target);

int reset_name_id_count(ugc_file *file); // returns the old count
