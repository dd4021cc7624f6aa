/*
 * Reads and changes permission bits, in mode words and on disk. vzu_stat sorts the caller into a
 * class, and the rights of the caller, the size and the changes by kind all start from its result.
 * A change by kind is made on a copy of the mode word first and reaches the disk through vzu_chmod
 * only if that word became another one. lend_rights hands out the old mode so that it can be
 * restored, and vzu_chmod_ext applies the caller's function along a tree walk, with mode_changes
 * keeping the modes of the directories still open.
 */
#include "files/vzu/vzu_permissions.h"

#include "files/system/tree_walk.h"
#include "files/vzu/lent_rights.h"
#include "files/vzu/misuse.h"

#include <algorithm>
#include <cstdlib>
#include <fcntl.h>
#include <memory>
#include <string>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

namespace {

// Within one class.
constexpr int execute_bit = 0, write_bit = 1, read_bit = 2;
// Masks within one class: read is 4, write 2, execute 1. Shifted by a vzu_user_class they fall
// into place in a mode word, so read for the group is 4 << 3 = 040.
constexpr int execute = 1 << execute_bit, write = 1 << write_bit, read = 1 << read_bit;

// Indexed by vzu_permission_kind, so the order must follow that enum. Creating or removing entries
// takes write and execute together, because a directory without execute lets nobody reach the
// names in it. Index 0 belongs to no kind.
constexpr int bits_of_kinds[] = {0, write, read, write | execute, 0, write | execute, read | execute, execute};

// One setting for the whole process, replaced as a pair by vzu_set_def_perm.
struct {
    int for_directories = 0755, for_files = 0644;
} default_permissions;

int class_of_caller(const struct stat &file) {
    // The first class that fits decides alone: the owner of a file with mode 0070 is told that he
    // can't read it, whatever the group may do.
    if (file.st_uid == geteuid()) return vzu_owner;
    return file.st_gid == getegid() ? vzu_group : vzu_others;
}

vzu_stat_info describe(const struct stat &file, bool is_link) {
    // The word keeps the file type bits of st_mode, so comparing it or giving it to chmod needs a
    // mask.
    const int mode = static_cast<int>(file.st_mode), user_class = class_of_caller(file);
    return {.is_directory = S_ISDIR(file.st_mode),
            .is_executable = vzu_test_permission(&mode, execute_bit, user_class),
            .is_readable = vzu_test_permission(&mode, read_bit, user_class),
            .is_writable = vzu_test_permission(&mode, write_bit, user_class),
            .is_link = is_link,
            .modification_time = file.st_mtime,
            .size = file.st_size,
            .user_class = user_class,
            .mode = mode};
}

// 0 for a file that can't be looked at.
int look_up(const char *path, int vzu_stat_info::*field) {
    // The pointer to member picks the answer, so the four questions that use this share one lookup
    // and one result for failure.
    vzu_stat_info status;
    return vzu_stat(path, &status) == vzu_success ? status.*field : 0;
}

} // namespace

// Status

int vzu_stat(const char *path, vzu_stat_info *status) {
    const path_argument name = system_path(path);
    struct stat file;
    if (lstat(name, &file) != 0) return vzu_map_error();
    const bool is_link = S_ISLNK(file.st_mode);
    // The second look replaces the link's data by its target's. A link that leads nowhere
    // therefore fails here, although vzu_is_link still answers 1 for it.
    if (is_link && stat(name, &file) != 0) return vzu_map_error();
    if (status) *status = describe(file, is_link);
    return vzu_success;
}

int vzu_is_dir(const char *path) {
    return look_up(path, &vzu_stat_info::is_directory);
}
int vzu_is_executable(const char *path) {
    return look_up(path, &vzu_stat_info::is_executable);
}
int vzu_is_readable(const char *path) {
    return look_up(path, &vzu_stat_info::is_readable);
}
int vzu_is_writable(const char *path) {
    return look_up(path, &vzu_stat_info::is_writable);
}

int vzu_is_link(const char *path) {
    struct stat file; // also of a link that leads nowhere
    return lstat(system_path(path), &file) == 0 && S_ISLNK(file.st_mode);
}

int vzu_get_file_size(const char *path, std::int64_t *size) {
    vzu_stat_info status;
    const int result = vzu_stat(path, &status);
    // On failure size keeps its old value.
    if (result == vzu_success) *size = status.size;
    return result;
}

// Mode words

int vzu_change_perm_bits(int kind, int user_class) {
    // The range check also guards the table index. vzu_to_create_entries for vzu_owner gives 3 <<
    // 6 = 0300; an unknown kind gives 0, which adds and removes nothing.
    if (kind >= vzu_to_write && kind <= vzu_to_pass) return bits_of_kinds[kind] << user_class;
    dbg_crash_msg("vzu_change_perm_bits", "Unknown permission type");
    return 0;
}

static int set_mode(int *mode, int wanted) {
    const bool is_change = *mode != wanted;
    *mode = wanted;
    return is_change;
}

int vzu_add_permission(int *mode, int kind, int user_class) {
    // Adding vzu_to_write for the owner turns 0444 into 0644 and returns 1; a second call leaves
    // 0644 and returns 0.
    return set_mode(mode, *mode | vzu_change_perm_bits(kind, user_class));
}
int vzu_del_permission(int *mode, int kind, int user_class) {
    return set_mode(mode, *mode & ~vzu_change_perm_bits(kind, user_class));
}
int vzu_test_permission(const int *mode, int bit, int user_class) {
    // bit is a position from 0 to 2, not a vzu_permission_kind. With 0640, read_bit and vzu_group
    // the shift is 5, and 416 >> 5 = 13 has its lowest bit set: 1.
    return *mode >> (bit + user_class) & 1;
}

void vzu_copy_perm(const int *from, int *to) {
    *to = *from;
}
int vzu_cmp_perm(const int *first, const int *second) {
    // The mask drops the file type, so 0100644 equals 0644.
    return ((*first ^ *second) & ACCESSPERMS) == 0;
}

// Modes on disk

static int change_on_disk(const char *path, int kind, int user_class, int (*change)(int *, int, int)) {
    vzu_stat_info status;
    if (const int result = vzu_stat(path, &status); result != vzu_success) return result;
    // This comes before the question of ownership: others than the owner also get vzu_no_change
    // when the bits are already as wanted.
    if (!change(&status.mode, kind, user_class)) return vzu_no_change;
    return status.user_class == vzu_owner ? vzu_chmod(path, &status.mode) : int{vzu_not_owner};
}

int vzu_add_perm_on_disk(const char *path, int kind, int user_class) {
    return change_on_disk(path, kind, user_class, vzu_add_permission);
}
int vzu_del_perm_on_disk(const char *path, int kind, int user_class) {
    return change_on_disk(path, kind, user_class, vzu_del_permission);
}

int vzu_chmod(const char *path, const int *mode) {
    // The mask removes the file type that vzu_stat leaves in the word. chmod follows links, so it
    // reaches the file whose mode vzu_stat reported.
    return chmod(system_path(path), *mode & ALLPERMS) == 0 ? int{vzu_success} : vzu_map_error();
}

int vzu_umask(int mask) {
    // umask returns the former mask while it sets the new one.
    return umask(mask) != static_cast<mode_t>(mask);
}

void vzu_set_def_perm(int directory_permissions, int file_permissions) {
    default_permissions = {directory_permissions, file_permissions};
}
int vzu_get_def_dir_perm() {
    return default_permissions.for_directories;
}
int vzu_get_def_file_perm() {
    return default_permissions.for_files;
}

int lend_rights(const char *path, int kind, int *saved_mode, int *changed) {
    *changed = 0;
    vzu_stat_info status;
    if (const int result = vzu_stat(path, &status); result != vzu_success) return result;
    *saved_mode = status.mode;
    // From here on saved_mode is filled. If the owner's bits already suffice, the file is left
    // alone and changed stays 0, so there is nothing to take back.
    if (!vzu_add_permission(&status.mode, kind, vzu_owner)) return vzu_success;
    if (status.user_class != vzu_owner) return geteuid() == 0 ? vzu_success : vzu_not_owner; // root needs no rights
    const int result = vzu_chmod(path, &status.mode);
    *changed = result == vzu_success;
    return result;
}

int vzu_temp_set_parent_perm(const char *path, int kind, narrow_destination parent, int *saved_mode, int *changed) {
    *changed = 0;
    // Making the path neutral first cuts a separator at its end: "|a|b|" yields the parent "|a",
    // where the raw text would yield "|a|b".
    const int status = vzu_get_parent_path(neutral_path(path), parent, nullptr);
    return status == vzu_success ? lend_rights(parent.text, kind, saved_mode, changed) : status;
}

// Whole trees

namespace {

// Follows a walk. A directory gets its new mode when its contents have theirs.
class mode_changes {
public:
    mode_changes(vzu_mode_edit edit_function, void *edit_data) : edit(edit_function), data(edit_data) {}

    int take(const tree_entry &entry) {
        if (S_ISLNK(entry.status.st_mode)) return 0;
        // A directory pushes its mode before its contents and pops it after them; any other entry
        // does both in one call. For a directory d with a file f the order is push d, push f, pop
        // f, pop d, so back() belongs to the current entry. Links return earlier and never touch
        // the stack.
        if (entry.moment != tree_moment::after_directory) modes.push_back(ask_for_mode(entry));
        // If the new mode were set at this point, one without execute could bar the walk from the
        // contents.
        if (entry.moment == tree_moment::before_directory) return 0;
        const int mode = modes.back(), old_mode = static_cast<int>(entry.status.st_mode);
        modes.pop_back();
        if (vzu_cmp_perm(&mode, &old_mode)) return 0;
        return fchmodat(entry.parent, entry.name, mode & ALLPERMS, AT_SYMLINK_NOFOLLOW);
    }

private:
    int ask_for_mode(const tree_entry &entry) const {
        std::string path = entry.path;
        std::ranges::replace(path, '/', '|');
        const vzu_stat_info status = describe(entry.status, false);
        int mode = status.mode;
        // edit writes to a separate word, so status still shows it the old mode. The path it sees
        // has bars as separators.
        edit(data, path.c_str(), &status, &mode);
        return mode;
    }

    const vzu_mode_edit edit;
    void *const data;
    std::vector<int> modes; // of the directories that the walk is in, from the outermost on
};

} // namespace

// The walk starts from the resolved path, because take leaves links alone and would do nothing for
// a link given as the starting point.
int vzu_chmod_ext(const char *path, vzu_mode_edit edit, void *data) {
    // Only a link that the caller names himself is followed.
    const std::unique_ptr<char, decltype(&std::free)> real(realpath(system_path(path), nullptr), std::free);
    if (!real) return vzu_map_error();
    mode_changes changes(edit, data);
    const auto take = [&changes](const tree_entry &entry) { return changes.take(entry); };
    return walk_tree(real.get(), tree_rights::lent, take) == 0 ? int{vzu_success} : vzu_map_error();
}
