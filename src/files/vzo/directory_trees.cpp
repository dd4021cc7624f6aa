#include "files/vzo/directory_trees.h"

#include "files/system/whole_trees.h"
#include "files/vzo/kov_file_fields.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/path_arithmetic.h"
#include "files/vzo/path_form.h"
#include "files/vzo/vzo_trace.h"

#include <cerrno>
#include <fcntl.h>
#include <unistd.h>

namespace {

// What a failed call of the operating system means for the caller of the file layer.
int code_of_failure() {
    switch (errno) {
    case EEXIST:
        return VZO_E_EXIST;
    case EACCES:
    case EPERM:
    case EROFS:
        return VZO_E_NO_ACCESS;
    default:
        return VZO_E_ERROR;
    }
}

// The absolute name, so that the current directory can be moved and deleted too. With a '/' at its end, the name of a
// link would be that of the directory behind it.
int get_path(const KovFile *dir, std::string *path) {
    KovFile absolute = *dir;
    if (!is_absolute(dir->path))
        if (const int code = concat_vzo_paths(vzo_get_cur_dir(), &absolute)) return code;
    char name[vzo_name_room];
    if (vzo_get_file_name(&absolute, vzo_os_parts, name) != 0) return VZO_E_INVALID_NAME;
    *path = name;
    while (path->size() > 1 && path->ends_with('/'))
        path->pop_back();
    return VZO_E_NO_ERROR;
}

} // namespace

// Making

int vzo_make_dir(const KovFile *dir) {
    vzo_trace("vzo_make_dir: Creating a new directory on disk.\n");
    if (!is_directory(dir)) return VZO_E_INVALID_INPUT;
    if (vzo_is_local(dir) != 1) return VZO_E_NOT_ALLOWED;
    KovFile parent;
    std::string path;
    if (const int code = get_path(dir, &path)) return code;
    if (mkdir(path.c_str(), 0777) == 0) return VZO_E_NO_ERROR;
    if (errno != ENOENT || vzo_make_parent(dir, &parent) != 0) return code_of_failure();

    const int code = vzo_make_dir(&parent);
    if (code && code != VZO_E_EXIST) return code;
    return mkdir(path.c_str(), 0777) == 0 ? VZO_E_NO_ERROR : code_of_failure();
}

// Deleting

namespace {

// Whether an entry is free to go: it can be written, or its owner could see to that.
bool is_deletable(int parent, const char *name, const struct stat &status, tree_rights rights) {
    if (S_ISLNK(status.st_mode) || faccessat(parent, name, W_OK, AT_EACCESS) == 0) return true;
    return rights == tree_rights::lent && errno == EACCES && status.st_uid == geteuid();
}

int check_tree(const char *path, tree_rights rights) {
    const auto check = [rights](const tree_entry &entry) {
        return is_deletable(entry.parent, entry.name, entry.status, rights) ? 0 : -1;
    };
    return walk_tree(path, rights, check) == 0 ? VZO_E_NO_ERROR : VZO_E_NO_ACCESS;
}

} // namespace

int vzo_delete_dir(const KovFile *dir, int recursive, int force) {
    vzo_trace("vzo_delete_dir: Remove this directory.\n");
    if (!is_directory(dir)) return VZO_E_NOT_VALID;
    if (dir->is_open || vzo_is_local(dir) != 1) return VZO_E_NOT_ALLOWED;
    std::string path;
    if (const int code = get_path(dir, &path)) return code;
    const tree_rights rights = force ? tree_rights::lent : tree_rights::as_they_are;
    if (recursive) {
        if (const int code = check_tree(path.c_str(), rights)) return code;
        return delete_tree(path.c_str(), rights) ? VZO_E_NO_ERROR : VZO_E_ERROR;
    }
    struct stat status;
    if (lstat(path.c_str(), &status) != 0 || !is_deletable(AT_FDCWD, path.c_str(), status, rights))
        return VZO_E_NO_ACCESS;
    return rmdir(path.c_str()) == 0 ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

// Moving

namespace {

bool exists(const std::string &path) {
    struct stat status;
    return lstat(path.c_str(), &status) == 0;
}

// Into a directory that exists, the moved one goes under its own name.
int find_target(const std::string &from, const KovFile *to, KovFile *target, std::string *path) {
    *target = *to;
    if (const int code = get_path(to, path)) return code;
    if (exists(*path)) {
        if (const int code = vzo_make_subdir(to, from.substr(from.rfind('/') + 1).c_str(), target)) return code;
        if (const int code = get_path(target, path)) return code;
    }
    return exists(*path) ? VZO_E_EXIST : VZO_E_NO_ERROR;
}

int move_to_other_file_system(const std::string &from, const std::string &to) {
    const std::string parent = from.substr(0, from.rfind('/') + 1);
    if (faccessat(AT_FDCWD, parent.c_str(), W_OK, AT_EACCESS) != 0) return VZO_E_NO_ACCESS;
    if (const int code = check_tree(from.c_str(), tree_rights::lent)) return code;
    if (!copy_tree(from.c_str(), to.c_str())) return code_of_failure();
    return delete_tree(from.c_str(), tree_rights::lent) ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

} // namespace

int vzo_move_dir(KovFile *from, KovFile *to) {
    vzo_trace("vzo_move_dir: Move this directory to a new name or place.\n");
    if (!is_directory(from) || !is_directory(to)) return VZO_E_NOT_VALID;
    if (vzo_is_local(from) != 1 || vzo_is_local(to) != 1) return VZO_E_NO_ACCESS;
    if (to->is_open) return VZO_E_NOT_ALLOWED;

    KovFile target;
    std::string old_path, new_path;
    if (const int code = get_path(from, &old_path)) return code;
    if (!exists(old_path)) return VZO_E_NOT_FOUND;
    if (const int code = find_target(old_path, to, &target, &new_path)) return code;
    if (rename(old_path.c_str(), new_path.c_str()) != 0) {
        const int code = errno == EXDEV ? move_to_other_file_system(old_path, new_path) : code_of_failure();
        if (code) return code;
    }
    hand_over_open_file(from, &target);
    *to = target;
    return VZO_E_NO_ERROR;
}
