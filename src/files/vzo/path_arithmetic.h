// Joins, shortens and compares the paths of records. Where a call has an out record, it may be the one that it reads.
#pragma once
#include "files/vzo/kov_file.h"

// Puts the path of base in front of the relative path of rec and resolves "..".
int concat_vzo_paths(const KovFile *base, KovFile *rec);
int vzo_build_path(const KovFile *base, const KovFile *rel, KovFile *out); // for directories; also host and device

int vzo_make_subdir(const KovFile *dir, const char *component, KovFile *out);
int vzo_make_parent(const KovFile *rec, KovFile *out); // of a file: its directory; VZO_E_ROOT_DIR at the root
KovFile *extract_vzo_dir(const KovFile *rec);          // a new record of the file's directory, to be freed

// What leads from one directory to another below it; 1 when the second is not below the first.
int vzo_get_relative_path(const KovFile *from, const KovFile *to, KovFile *out);

const char *vzo_extract_path_tail(const KovFile *dir); // the last component, valid until the next call

int vzo_is_local(const KovFile *rec); // 1 when the record's host is this machine, -1 for an invalid record
