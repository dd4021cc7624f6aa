#include "files/vzu/vzu_directories.h"

#include "base/name_patterns.h"
#include "base/pointer_lists.h"
#include "base/string_lists.h"
#include "base/text_conversions.h"
#include "files/system/temporary_names.h"
#include "files/system/whole_trees.h"
#include "files/vzu/lent_rights.h"
#include "files/vzu/vzu_transfers.h"

#include <cerrno>
#include <climits>
#include <string_view>
#include <sys/stat.h>
#include <sys/time.h>
#include <unistd.h>

namespace {

// Of a system call that answers 0 for success.
int status_of(int result) {
    return result == 0 ? int{vzu_success} : vzu_map_error();
}

} // namespace

int vzu_chdir(const char *path) {
    return status_of(chdir(system_path(path)));
}
int vzu_mkdir(const char *path) {
    return status_of(mkdir(system_path(path), vzu_get_def_dir_perm()));
}
int vzu_rmdir(const char *path) {
    return status_of(rmdir(system_path(path)));
}
int vzu_unlink(const char *path) {
    return status_of(unlink(system_path(path)));
}

int vzu_readlink(const char *path, narrow_destination target) {
    char text[vzu_path_room];
    const ssize_t length = readlink(system_path(path), text, sizeof text);
    if (length < 0) return vzu_map_error();
    if (length == sizeof text) return vzu_too_long; // or longer than that
    text[length] = '\0';
    return store_text(target, neutral_path(text).text) ? vzu_success : vzu_too_long;
}

int vzu_utime(const char *path, std::int64_t time) {
    const timeval times[] = {{time, 0}, {time, 0}};
    return status_of(utimes(system_path(path), times));
}

// Listing

int vzu_opendir(const char *path, DIR **directory) {
    *directory = opendir(system_path(path));
    return *directory ? int{vzu_success} : vzu_map_error();
}

int vzu_closedir(DIR **directory) {
    if (!*directory) return vzu_no_change;
    const int status = status_of(closedir(*directory));
    *directory = nullptr;
    return status;
}

int vzu_readdir(DIR *directory, narrow_destination name) {
    return vzu_next_matching(directory, nullptr, name);
}

int vzu_next_matching(DIR *directory, const char *pattern, narrow_destination name) {
    while (true) {
        errno = 0;
        const dirent *entry = readdir(directory);
        if (!entry) return errno == 0 ? int{vzu_end_of_file} : vzu_map_error();
        const std::string_view found = entry->d_name;
        if (found == "." || found == "..") continue;
        if (pattern && *pattern && !string_match(entry->d_name, pattern)) continue;
        return store_text(name, found) ? vzu_success : vzu_too_long;
    }
}

int vzu_expand_pattern(const char *directory, const char *pattern, char ***names) {
    *names = nullptr;
    DIR *listing;
    int status = vzu_opendir(directory, &listing);
    if (status != vzu_success) return status;
    char **found = xar_alloc<char *>(0, 20);
    char name[NAME_MAX + 1];
    while ((status = vzu_next_matching(listing, pattern, name)) == vzu_success) {
        if (xar_is_full(&found)) {
            status = vzu_too_big;
            break;
        }
        xtext_insert(&found, -1, name);
    }
    vzu_closedir(&listing);
    if (status == vzu_end_of_file) {
        *names = found;
        return vzu_success;
    }
    xar_pblock_free(&found);
    return status;
}

// Making and removing

int vzu_mkdir_ext(const char *path, int with_parents, int fix_permissions) {
    const path_argument directory = neutral_path(path);
    vzu_stat_info there;
    if (vzu_stat(directory, &there) == vzu_success) return there.is_directory ? vzu_success : vzu_not_a_directory;
    if (with_parents) {
        path_argument parent;
        int status = vzu_get_parent_path(directory, parent.text, nullptr);
        if (status == vzu_success) status = vzu_mkdir_ext(parent, with_parents, fix_permissions);
        if (status != vzu_success) return status;
    }
    lent_rights rights;
    int status = fix_permissions ? rights.lend_on_parent_of(directory, vzu_to_create_entries) : int{vzu_success};
    if (status == vzu_success) status = vzu_mkdir(directory);
    if (status != vzu_exists) return status;
    return vzu_is_dir(directory) ? vzu_success : vzu_not_a_directory; // somebody else was faster
}

namespace {

// Removes an entry of a directory. It is a success when there is none.
template <class Remove> int remove_entry(const char *path, int fix_permissions, Remove remove) {
    const path_argument name = neutral_path(path);
    if (!*name) return vzu_not_found; // no path at all, or one that was too long
    struct stat entry;
    const auto look = [&] { return status_of(lstat(system_path(name), &entry)); };
    lent_rights rights;
    int status = fix_permissions ? rights.lend_on_parent_of(name, vzu_to_remove_entries) : int{vzu_success};
    if (status == vzu_success) status = look();
    if (status == vzu_success) status = remove(name, entry);
    return status == vzu_not_found && look() == vzu_not_found ? int{vzu_success} : status;
}

tree_rights rights_for(int fix_permissions) {
    return fix_permissions ? tree_rights::lent : tree_rights::as_they_are;
}

int remove_tree(const char *path, int fix_permissions) {
    return delete_tree(system_path(path), rights_for(fix_permissions)) ? int{vzu_success} : vzu_map_error();
}

} // namespace

int vzu_rmdir_ext(const char *path, int recursive, int fix_permissions) {
    return remove_entry(path, fix_permissions, [=](const char *name, const struct stat &entry) {
        if (!S_ISDIR(entry.st_mode)) return int{vzu_not_a_directory};
        return recursive ? remove_tree(name, fix_permissions) : vzu_rmdir(name);
    });
}

int vzu_rmfile_ext(const char *path, int fix_permissions) {
    return remove_entry(path, fix_permissions, [](const char *name, const struct stat &) { return vzu_unlink(name); });
}

// Renaming and copying

int vzu_rename(const char *from, const char *to, int) {
    struct stat target;
    if (lstat(system_path(to), &target) == 0) return vzu_exists;
    return status_of(rename(system_path(from), system_path(to)));
}

namespace {

// What the system replaces by itself: files by files, and empty directories by directories.
bool must_make_room(int error) {
    return error == EISDIR || error == ENOTDIR || error == ENOTEMPTY || error == EEXIST;
}

// Puts the target aside until the new one is there. A target that can't be deleted whole stays.
int rename_over(const char *from, const char *to, tree_rights rights) {
    if (rename(from, to) == 0) return vzu_success;
    if (!must_make_room(errno) || !may_delete_tree(to, rights)) return vzu_map_error();
    const std::string_view target = to;
    const std::string directory(target.substr(0, target.rfind('/') + 1));
    const std::string aside = temporary_name(directory.empty() ? "./" : directory.c_str());
    if (rename(to, aside.c_str()) != 0) return vzu_map_error();
    if (rename(from, to) == 0) {
        delete_tree(aside.c_str(), rights);
        return vzu_success;
    }
    const int status = vzu_map_error();
    rename(aside.c_str(), to);
    return status;
}

} // namespace

int vzu_rename_ext(const char *from, const char *to, int, int fix_permissions) {
    const path_argument source = neutral_path(from), target = neutral_path(to);
    lent_rights source_rights, target_rights;
    if (fix_permissions) {
        int status = source_rights.lend_on_parent_of(source, vzu_to_remove_entries);
        if (status == vzu_success) status = target_rights.lend_on_parent_of(target, vzu_to_create_entries);
        if (status != vzu_success) return status;
    }
    return rename_over(system_path(source), system_path(target), rights_for(fix_permissions));
}

int vzu_copy_ext(const char *from, const char *to, int fix_permissions) {
    vzu_stat_info source, target;
    int status = vzu_stat(from, &source);
    if (status != vzu_success) return status;
    const int target_status = vzu_stat(to, &target);
    const bool is_new = target_status == vzu_not_found;
    if (!is_new && target_status != vzu_success) return target_status;
    if (source.is_directory || (!is_new && target.is_directory)) return vzu_bad_argument;

    lent_rights source_rights, target_rights;
    if (fix_permissions) {
        status = source_rights.lend_on(from, vzu_to_read);
        if (status == vzu_success)
            status = is_new ? target_rights.lend_on_parent_of(to, vzu_to_create_entries)
                            : target_rights.lend_on(to, vzu_to_write);
        if (status != vzu_success) return status;
    }
    status = vzu_copy(from, to);
    if (status != vzu_success || !is_new) return status;
    source.mode &= ACCESSPERMS; // a program must not get the rights of whoever copies it
    return vzu_chmod(to, &source.mode);
}
