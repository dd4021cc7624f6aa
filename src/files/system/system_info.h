// What the file layer asks the operating system about this process, its file systems and the machine.
#pragma once
#include "base/text_destination.h"

#include <sys/statvfs.h>

bool kov_check_access(const char *path, int mode); // with the modes of access(2)

int get_file_stat(const wchar_t *path); // 1 for a directory, 2 for anything else, -1 when there is nothing
int get_file_stat(const char *path);
bool kov_is_directory(const wchar_t *path);
bool kov_is_directory(const char *path);

struct kov_sysinfo {
    struct statvfs space;
    const char *type_name; // "ufs" for every file system on a disk of this machine
};
int kov_get_sysinfo(const char *path, kov_sysinfo *info); // 0, -1 on failure, 92 when an argument is null
const char *file_system_type(const char *path);           // only the type name

int kov_get_fdlimit(); // how many files the process may have open

int gethostsex(); // the byte order: 0 big-endian, 1 little-endian

bool kov_is_nan(double value);

// Where the external interface `rodi` is installed, from the environment variables KOVDIR and MC. 1, or 0 and an empty
// buffer.
int rodi_get_gener_exec_path(narrow_destination buffer);
int rodi_get_campost_db_path(narrow_destination buffer);
int rodi_get_bin_path(narrow_destination buffer);
