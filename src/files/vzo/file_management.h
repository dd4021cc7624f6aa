// Whole files: access, times, owners, renaming, deleting, copying, moving, and the space that is left for them. The
// modes are those of vzo_version_mode.
#pragma once
#include "base/time_records.h"
#include "files/vzo/kov_file.h"

// 1 or 0, with the modes of access(2): 0 exists, 2 can be written, 4 can be read. Whether a directory can be written
// is found out by making a file there.
int vzo_access(const KovFile *rec, int mode);

int vzo_get_file_time(const KovFile *rec, ptime *accessed, ptime *modified, ptime *changed);
int vzo_get_mode(const KovFile *rec, int *mode);
int vzo_get_file_size(const KovFile *rec, std::int64_t *size);
int vzo_get_owners(const KovFile *rec, narrow_destination uid, narrow_destination gid, narrow_destination owner);
int vzo_chmod(const KovFile *rec, int mode);
int vzo_chown(const KovFile *rec, const char *uid, const char *gid);

// What is free on the file system of the file, or of its nearest directory that exists.
int vzo_get_avail_space(const KovFile *rec, std::int64_t *bytes);
int vzo_get_avail_blocks(const KovFile *rec, std::int64_t *blocks, std::int64_t *blocksize);

// The record takes the new name. vzo_new_version renames into a new version of the new name.
int vzo_rename_file(KovFile *rec, const char *newname, int mode);

int vzo_delete_file(const KovFile *rec, int mode);

// Into a directory the file goes under its own name. Records of other hosts are copied as well.
int vzo_copy_file(KovFile *from, int from_mode, KovFile *to, int to_mode);
int vzo_move_file(KovFile *from, KovFile *to);
