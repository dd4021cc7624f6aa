/*
 * Answers questions about directories and changes them, partly through the file layer with its
 * parsed KovFile names and partly through plain system calls. New directories take after their
 * parent: make_dir finds the parent and, if asked, unlocks it for a moment, and make_like copies
 * owner, group and permissions. Results differ in kind between the functions, so a caller has to
 * look at each one's meaning of 0.
 */
#include "files/by_name/directories.h"

#include "base/text_conversions.h"
#include "files/by_name/full_names.h"
#include "files/by_name/versioned_files.h"
#include "files/system/system_info.h"
#include "files/vzo/directory_trees.h"
#include "files/vzo/file_management.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"

#include <sys/stat.h>
#include <unistd.h>

// The current directory and tests

int dir_get(wide_destination result, int) {
    char name[vzo_name_room];
    return vzo_get_full_name(vzo_get_cur_dir(), name) == 0 && store_wide(result, name);
}

bool dir_change(const wchar_t *directory) {
    KovFile target;
    return parse_directory(directory, &target) && vzo_chdir(&target) == 0;
}

bool dir_valid(const wchar_t *directory) {
    return qel_access(directory, F_OK) == 0;
}

bool kov_is_local_directory(const wchar_t *directory, const wchar_t *name) {
    wchar_t path[vzo_name_room];
    return kov_cat_full_path_name(nullptr, nullptr, directory, name, 0, path) && kov_is_directory(path);
}

bool dir_has_write_access(const wchar_t *directory) {
    KovFile tested;
    if (directory) return parse_directory(directory, &tested) && vzo_access(&tested, W_OK);
    return vzo_access(vzo_get_cur_dir(), W_OK);
}

int os_convert_path(const wchar_t *path, wide_destination result) {
    if (!*path || dir_valid(path)) return store_text(result, path);
    KovFile file;
    char name[vzo_name_room];
    if (vzo_parse_to_kov_file(&file, to_narrow(path).c_str()) != 0 || vzo_get_full_name(&file, name) != 0) return 0;
    // The name is stored before it is tested, so the result is filled even when 0 is returned
    // because nothing of that name exists.
    return store_wide(result, name) && dir_valid(to_wide(name).c_str());
}

// Making and removing

static int make_like(const struct stat &parent, const char *path) {
    const mode_t mode = parent.st_mode & ALLPERMS;
    if (mkdir(path, mode) != 0) return 0;
    // The owner comes before the permissions, since a change of owner may clear the set-ID bits,
    // which the chmod after it sets again.
    const bool has_owner = kov_chown(path, parent.st_uid, parent.st_gid) == 0;
    kov_chmod(path, mode); // what the umask took away
    return has_owner ? 1 : -1;
}

int make_dir(const wchar_t *path, bool parent_write) {
    std::string name = to_narrow(path);
    // With a '/' left at the end, "a/b/" would seem to have the parent "a/b". A path of nothing
    // but '/' becomes empty, and mkdir then fails.
    while (name.ends_with('/'))
        name.pop_back();
    const std::size_t slash = name.rfind('/');
    if (slash == 0) return mkdir(name.c_str(), 0777) == 0; // nobody shall own more of the root

    const std::string parent = slash == name.npos ? "." : name.substr(0, slash);
    struct stat status;
    if (stat(parent.c_str(), &status) != 0) return 0;
    const mode_t mode = status.st_mode & ALLPERMS;
    // Only a missing write bit of the owner is added, and only that case is undone below, whether
    // or not the directory could be made.
    const bool is_unlocked = parent_write && !(mode & S_IWUSR) && kov_chmod(parent.c_str(), mode | S_IWUSR) == 0;
    // status still holds the mode from before the unlocking: under a parent of 0555, which is 0755
    // meanwhile, the new directory gets 0555.
    const int result = make_like(status, name.c_str());
    if (is_unlocked) kov_chmod(parent.c_str(), mode);
    return result;
}

bool delete_directory(const char *directory, int force) {
    KovFile tree;
    if (!directory || !*directory) return false; // "" with a '/' at its end would be the root
    // Variables stay as they are: "$HOME" is a directory of that name, and not what nobody wants to lose.
    return parse_to_vzo(&tree, (std::string(directory) + "/").c_str()) == 0 && vzo_delete_dir(&tree, true, force) == 0;
}

bool delete_directory_ws(const wchar_t *directory, int force) {
    return directory && delete_directory(to_narrow(directory).c_str(), force);
}

int kov_chmod(const char *path, mode_t mode) {
    return chmod(path, mode);
}

int kov_chown(const char *path, uid_t user, gid_t group) {
    return chown(path, user, group);
}

int kov_chg_perm_mode(const char *path, mode_t bits, bool add) {
    return kov_chg_perm_mode_(path, bits, add, true);
}

int kov_chg_perm_mode_(const char *path, mode_t mode, bool add, bool relative) {
    struct stat status;
    if (stat(path, &status) != 0) return 0;
    // With old permissions of 0644, adding 0222 gives 0666 and taking it away gives 0444. When the
    // mode is not relative, add has no effect.
    if (relative) mode = add ? status.st_mode | mode : status.st_mode & ~mode;
    // The old mode is returned with its file type bits, so it isn't 0 even for a file without
    // permissions. The mask drops those bits when a caller passes such a value back to restore it.
    return kov_chmod(path, mode & ALLPERMS) == 0 ? static_cast<int>(status.st_mode) : 0;
}
