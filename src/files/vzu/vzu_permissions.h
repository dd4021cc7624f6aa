// The status of files, and what their owner, group and others may do with them. Modes are passed as pointers to mode
// words, as stat gives them.
#pragma once
#include "base/text_destination.h"
#include "files/vzu/vzu_status.h"

#include <cstdint>

// To whom permission bits belong: the number by which they are shifted.
enum vzu_user_class { vzu_others = 0, vzu_group = 3, vzu_owner = 6 };

struct vzu_stat_info {
    int is_directory;
    int is_executable, is_readable, is_writable; // by the caller
    int is_link;                                 // everything else is about the file that a link leads to
    std::int64_t modification_time;
    std::int64_t size;
    int user_class; // of the caller
    int mode;
};

int vzu_stat(const char *path, vzu_stat_info *status); // status may be null
int vzu_is_dir(const char *path);
int vzu_is_link(const char *path);
int vzu_is_executable(const char *path);
int vzu_is_readable(const char *path);
int vzu_is_writable(const char *path);
int vzu_get_file_size(const char *path, std::int64_t *size);

// What somebody wants to do with a file or directory.
enum vzu_permission_kind {
    vzu_to_write = 1,
    vzu_to_read = 2,
    vzu_to_remove_entries = 3,
    vzu_to_do_nothing = 4,
    vzu_to_create_entries = 5,
    vzu_to_list = 6,
    vzu_to_pass = 7,
};
int vzu_change_perm_bits(int kind, int user_class);

// On mode words: 1 when the word has changed.
int vzu_add_permission(int *mode, int kind, int user_class);
int vzu_del_permission(int *mode, int kind, int user_class);
int vzu_test_permission(const int *mode, int bit, int user_class);
void vzu_copy_perm(const int *from, int *to);
int vzu_cmp_perm(const int *first, const int *second); // 1 when all nine permission bits are equal

// On files. The first two answer vzu_no_change when nothing was to do, vzu_not_owner when only the owner could.
int vzu_add_perm_on_disk(const char *path, int kind, int user_class);
int vzu_del_perm_on_disk(const char *path, int kind, int user_class);
int vzu_chmod(const char *path, const int *mode);
int vzu_umask(int mask); // 1 when it was another one

// What new directories and files get: 0755 and 0644 until somebody sets something else.
void vzu_set_def_perm(int directory_permissions, int file_permissions);
int vzu_get_def_dir_perm();
int vzu_get_def_file_perm();

// Gives the caller rights on the directory that holds path. When changed is 1 afterwards, they are to be taken back
// with vzu_chmod(parent, saved_mode).
int vzu_temp_set_parent_perm(const char *path, int kind, narrow_destination parent, int *saved_mode, int *changed);

// Lets edit change the mode of a file, or of a directory and all that is in it, where links are left alone.
using vzu_mode_edit = void (*)(void *data, const char *path, const vzu_stat_info *status, int *mode);
int vzu_chmod_ext(const char *path, vzu_mode_edit edit, void *data);
