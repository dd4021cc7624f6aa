// Changes data files in place. The work is done on a copy, which takes the file's place when it is closed.
#pragma once
#include "datafile/data_file.h"

#include <functional>
#include <string>

// The record names the file with its version: choose_version(&rec, vzo_highest_version) finds the latest. Null when
// there is no such file, or it can't be read or is of another type. The position is behind the header: what is written
// takes the place of the bytes there, so lines must be as long as those that they replace. A record takes the place of
// the next one there, which may be longer, and a comment that of a longer one.
ugc_file *ugc_vzo_open_edit(const KovFile *rec, int data_type);

// 1. 0 when the file could not be stored, and is as before, or as somebody else has stored it meanwhile; 99 without a
// file.
int ugc_close_edit(ugc_file *file);

// For ugc_writestruct. Lets write put a record of this level in the place of the next one, and a list in that of a
// whole list. Returns what write does.
int replace_record(ugc_file *file, int level, dd_entry *descriptor, const std::function<int()> &write);

// A number for a name that an edited file is about to declare: one that the replaced record had, or a new one.
int next_name_id(ugc_file *file, const std::string &name);
