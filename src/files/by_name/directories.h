// Directories by their names: the current one, tests, making and removing, permissions.
#pragma once
#include "base/text_destination.h"

#include <sys/types.h>

// The current directory, with a '/' at its end.
int dir_get(wide_destination result, int size = 0);
bool dir_change(const wchar_t *directory);

bool dir_valid(const wchar_t *directory); // whether there is anything of this name
bool kov_is_local_directory(const wchar_t *directory, const wchar_t *name);
bool dir_has_write_access(const wchar_t *directory); // the current one when null

// The path as it is when something of this name exists, else as the file layer writes it. 0 when that does not exist
// either.
int os_convert_path(const wchar_t *path, wide_destination result);

// Makes a directory with the owner, group and permissions of its parent; with parent_write, also in a parent that is
// write-protected. 1, 0 on failure, or -1 when it was made but could not be given its owner.
int make_dir(const wchar_t *path, bool parent_write);

// With everything in it; force also removes what is write-protected.
bool delete_directory(const char *directory, int force);
bool delete_directory_ws(const wchar_t *directory, int force);

int kov_chmod(const char *path, mode_t mode);
int kov_chown(const char *path, uid_t user, gid_t group);

// Add permission bits or take them away. Return the mode that was there before, 0 on failure. Unless relative, the mode
// is set as it is given.
int kov_chg_perm_mode(const char *path, mode_t bits, bool add);
int kov_chg_perm_mode_(const char *path, mode_t mode, bool add, bool relative);
