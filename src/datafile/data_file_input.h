// Opens data files for reading.
#pragma once
#include "datafile/data_file.h"
#include "datafile/header/data_types.h"
#include "datafile/header/version_stamp.h"
#include "datafile/history_lines.h"

using ugc_input_hook = void(ugc_file *file, const vers_stamp *version, int data_version);

// Null when the file can't be opened, holds another type of data, or comes from a later program. Else the first line of
// the body is pending; only the header has been read of ugc_any_type and ugc_any_linked_type. The results that may be
// null: the lists that take the history lines, the language (-1 when the file names none), what takes the header's
// words about the object, a hook that is called behind the header, and the sub-class.
ugc_file *ugc_vzo_open_input(const KovFile *rec, int data_type, ugc_history_line **versions = nullptr,
                             ugc_history_line **sequences = nullptr, int *language = nullptr, void *metadata = nullptr,
                             ugc_input_hook *header_hook = nullptr, int *sub_class = nullptr);
ugc_file *ugc_open_input(const wchar_t *name, int data_type, ugc_history_line **versions = nullptr,
                         ugc_history_line **sequences = nullptr, int *language = nullptr, void *metadata = nullptr,
                         ugc_input_hook *header_hook = nullptr, int *sub_class = nullptr);

int ugc_close_input(ugc_file *file); // 0, or -1

const wchar_t *ugc_get_filename(const ugc_file *file);
