// Lists directories. What a directory holds is read once and then kept as long as the directory does not change, so
// that opening it again costs next to nothing. Every listing has a place of its own, and stays whole whatever happens
// to the directory. "." and ".." are left out.
#pragma once
#include "files/vzo/kov_file.h"

// Read a directory name by name, until VZO_E_QUIT; vzo_close ends it. The entry becomes a record with the directory's
// path. It is not classified: call vzo_to_standard_form to learn what it is.
int vzo_open_dir(KovFile *dir);
int vzo_read_dir(KovFile *dir, KovFile *entry);

enum vzo_scan_flags {
    vzo_scan_print = 1,
    vzo_scan_files = 2,
    vzo_scan_directories = 4,
    vzo_scan_sorted = 8, // files before directories, by name and extension, then by version
};

constexpr int vzo_pattern_room = 32;

// Which files to take. Without patterns all names fit; the patterns are tried on the name without its version, and
// without regard to case.
struct vzo_scan_filter {
    const char (*patterns)[vzo_pattern_room];
    const int *object_patterns; // one for each pattern: not 0 when only names that an object file can have may fit
    int count;
    int version_rule; // vzo_own_version: only the version below; vzo_highest_version or vzo_every_version
    int version;
};

// Lists a directory into records, which are valid until the next call. The filter may be null.
int vzo_scandir(const KovFile *dir, int flags, const vzo_scan_filter *filter, int *count, KovFile ***records);

// The plain listing, always read afresh. Null when the directory can't be opened, and at the end of the names.
directory_listing *unix_opendir(const char *path);
const char *unix_readdir(directory_listing *listing);
void unix_closedir(directory_listing *listing);

inline directory_listing *os_opendir(const char *path) {
    return unix_opendir(path);
}
inline const char *os_readdir(const KovFile *dir) {
    return unix_readdir(dir->listing);
}
inline void os_closedir(directory_listing *listing) {
    unix_closedir(listing);
}

// --- directory_cache.cpp ---

// While on, a directory that has been read is not looked at again, even if it has changed since. Returns the old value.
int vzo_set_dir_cache(int on);
