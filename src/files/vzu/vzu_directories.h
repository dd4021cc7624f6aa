// Directories: listing, making, removing and renaming them and their entries. Names are given back in neutral form.
//
// The calls that end in _ext can fix permissions: what the caller owns, but has no rights on, gets them for the time of
// the call.
#pragma once
#include "base/text_destination.h"
#include "files/vzu/vzu_status.h"

#include <cstdint>
#include <dirent.h>

int vzu_chdir(const char *path);
int vzu_mkdir(const char *path);
int vzu_rmdir(const char *path);
int vzu_unlink(const char *path);
int vzu_readlink(const char *path, narrow_destination target);
int vzu_utime(const char *path, std::int64_t time); // sets the times of access and modification

// Without "." and ".."; vzu_end_of_file behind the last name. Patterns may hold "*" and "?"; an empty or null one
// matches every name.
int vzu_opendir(const char *path, DIR **directory);
int vzu_closedir(DIR **directory);
int vzu_readdir(DIR *directory, narrow_destination name);
int vzu_next_matching(DIR *directory, const char *pattern, narrow_destination name);
int vzu_expand_pattern(const char *directory, const char *pattern, char ***names); // a new growable array

int vzu_mkdir_ext(const char *path, int with_parents, int fix_permissions); // a success when it exists
int vzu_rmdir_ext(const char *path, int recursive, int fix_permissions);    // a success when there is none
int vzu_rmfile_ext(const char *path, int fix_permissions);                  // the same

int vzu_rename(const char *from, const char *to, int ignored = 0); // refuses to replace anything

// Replaces a file or a whole directory, which stays when the renaming fails.
int vzu_rename_ext(const char *from, const char *to, int ignored, int fix_permissions);

int vzu_copy_ext(const char *from, const char *to, int fix_permissions); // a new file gets the mode of the old one
