#include "files/vzo/file_management.h"

#include "base/diagnostics.h"
#include "files/system/file_replacement.h"
#include "files/system/shell_commands.h"
#include "files/vzo/file_io.h"
#include "files/vzo/kov_file_fields.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/path_arithmetic.h"
#include "files/vzo/path_form.h"
#include "files/vzo/versions.h"
#include "files/vzo/vzo_trace.h"

#include <cerrno>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <pwd.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>
#include <vector>

namespace {

using name_buffer = char[vzo_name_room];

bool is_local(const KovFile *rec) {
    return vzo_is_local(rec) == 1;
}

bool get_os_name(const KovFile *rec, name_buffer &name) {
    return vzo_get_file_name(rec, vzo_os_parts, name) == 0;
}

// For what is done on this machine only: a file of another one may have its namesake here.
int get_local_name(const KovFile *rec, name_buffer &name) {
    const int where = vzo_is_local(rec);
    if (where == 0) return VZO_E_NOT_ALLOWED;
    return where == 1 && get_os_name(rec, name) ? VZO_E_NO_ERROR : VZO_E_NOT_VALID;
}

// Answers not_there when the system knows nothing about the file.
int get_status(const KovFile *rec, struct stat *status, int not_there) {
    name_buffer name;
    if (const int code = get_local_name(rec, name)) return code;
    return stat(name, status) == 0 ? VZO_E_NO_ERROR : not_there;
}

} // namespace

// Access and information

// Permissions don't tell everything: the file system may be read-only, or on a server that has its own mind.
static bool takes_new_files(const char *directory) {
    struct stat before;
    if (stat(directory, &before) != 0) return false;
    const std::string usual = std::string(directory) + "write.acc";
    std::string probe = usual;
    int fd;
    for (int version = 937;; version++) {
        fd = open(probe.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
        if (fd >= 0 || errno != EEXIST) break;
        probe = usual + "." + std::to_string(version);
    }
    if (fd < 0) return false;
    close(fd);
    unlink(probe.c_str());
    const timespec times[] = {before.st_atim, before.st_mtim};
    utimensat(AT_FDCWD, directory, times, 0);
    return true;
}

int vzo_access(const KovFile *rec, int mode) {
    name_buffer name;
    if (!is_local(rec) || !get_os_name(rec, name)) return 0;
    if (mode == W_OK && rec->obj_type == vzo_directory) return takes_new_files(name);
    return access(name, mode) == 0;
}

int vzo_get_file_time(const KovFile *rec, ptime *accessed, ptime *modified, ptime *changed) {
    struct stat status;
    if (const int code = get_status(rec, &status, VZO_E_ERROR)) return code;
    if (accessed) kovr_gmtime(accessed, status.st_atime);
    if (modified) kovr_gmtime(modified, status.st_mtime);
    if (changed) kovr_gmtime(changed, status.st_ctime);
    return VZO_E_NO_ERROR;
}

int vzo_get_mode(const KovFile *rec, int *mode) {
    struct stat status;
    const int code = mode ? get_status(rec, &status, VZO_E_NO_ACCESS) : VZO_E_NOT_VALID;
    if (code == 0) *mode = static_cast<int>(status.st_mode);
    return code;
}

int vzo_get_file_size(const KovFile *rec, std::int64_t *size) {
    struct stat status;
    const int code = size ? get_status(rec, &status, VZO_E_NO_ACCESS) : VZO_E_NOT_VALID;
    if (code == 0) *size = status.st_size;
    return code;
}

int vzo_get_owners(const KovFile *rec, narrow_destination uid, narrow_destination gid, narrow_destination owner) {
    struct stat status;
    if (const int code = get_status(rec, &status, VZO_E_NO_ACCESS)) return code;
    if (uid.text) store_name(std::to_string(status.st_uid), uid);
    if (gid.text) store_name(std::to_string(status.st_gid), gid);
    if (!owner.text) return VZO_E_NO_ERROR;
    const passwd *user = getpwuid(status.st_uid);
    return user ? store_name(user->pw_name, owner) : VZO_E_ERROR;
}

int vzo_chmod(const KovFile *rec, int mode) {
    name_buffer name;
    if (const int code = get_local_name(rec, name)) return code;
    return chmod(name, static_cast<mode_t>(mode)) == 0 ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

static bool read_id(const char *text, std::uint32_t *id) {
    const char *end = text ? text + std::strlen(text) : nullptr;
    const auto [stop, error] = std::from_chars(text, end, *id);
    return error == std::errc{} && stop == end;
}

int vzo_chown(const KovFile *rec, const char *uid, const char *gid) {
    name_buffer name;
    std::uint32_t user, group;
    if (const int code = get_local_name(rec, name)) return code;
    if (!read_id(uid, &user) || !read_id(gid, &group)) return VZO_E_INVALID_INPUT;
    return chown(name, user, group) == 0 ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

// Of the nearest directory that exists, when the record's file does not.
static int get_free_space(const char *caller, const KovFile *rec, struct statvfs *space) {
    if (!kov_file_is_valid(rec)) {
        dbg_err_crash(caller, "Fake Vzo used for input.\n");
        return VZO_E_NOT_VALID;
    }
    if (!is_local(rec)) return VZO_E_NOT_ALLOWED;
    KovFile place = *rec;
    while (!vzo_access(&place, F_OK))
        if (vzo_make_parent(&place, &place) != 0) return VZO_E_INVALID_INPUT;
    name_buffer name;
    if (!get_os_name(&place, name)) return VZO_E_INVALID_INPUT;
    return statvfs(name, space) == 0 ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

int vzo_get_avail_space(const KovFile *rec, std::int64_t *bytes) {
    if (!bytes) return VZO_E_NOT_VALID;
    *bytes = -1;
    struct statvfs space;
    if (const int code = get_free_space("vzo_get_avail_space", rec, &space)) return code;
    *bytes = static_cast<std::int64_t>(space.f_bavail * space.f_frsize);
    return *bytes == -1 ? VZO_E_ERROR : VZO_E_NO_ERROR;
}

int vzo_get_avail_blocks(const KovFile *rec, std::int64_t *blocks, std::int64_t *blocksize) {
    struct statvfs space;
    if (!blocks || !blocksize) return VZO_E_NOT_VALID;
    if (const int code = get_free_space("vzo_get_avail_blocks", rec, &space)) return code;
    *blocks = static_cast<std::int64_t>(space.f_bavail);
    *blocksize = static_cast<std::int64_t>(space.f_frsize);
    return VZO_E_NO_ERROR;
}

// Renaming and deleting

namespace {

int rename_on_disk(const KovFile &from, const KovFile &to) {
    name_buffer old_name, new_name;
    if (!get_os_name(&from, old_name) || !get_os_name(&to, new_name)) return VZO_E_INVALID_NAME;
    return std::rename(old_name, new_name) == 0 ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

int delete_on_disk(const KovFile &file) {
    name_buffer name;
    if (!get_os_name(&file, name)) return VZO_E_INVALID_NAME;
    return unlink(name) == 0 ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

int rename_to_new_version(const KovFile &from, KovFile *to) {
    if (const int code = choose_version(to, vzo_new_version)) return code;
    return make_free_version(to, [&from](const KovFile &file) -> int {
        name_buffer old_name, new_name;
        if (!get_os_name(&from, old_name) || !get_os_name(&file, new_name)) return VZO_E_INVALID_NAME;
        if (rename_to_new(old_name, new_name)) return VZO_E_NO_ERROR;
        return errno == EEXIST ? VZO_E_EXIST : VZO_E_ERROR;
    });
}

int rename_one_version(KovFile from, KovFile *to, int mode) {
    if (mode == vzo_new_version) return rename_to_new_version(from, to);
    if (const int code = choose_version(&from, mode)) return code;
    to->version = from.version;
    return rename_on_disk(from, *to);
}

// Returns the first failure; what comes after it keeps its old name.
int rename_every_version(const KovFile &from, KovFile to) {
    std::vector<KovFile> files;
    if (!list_versions(&from, &files)) return VZO_E_NO_ACCESS;
    if (files.empty()) return VZO_E_NOT_FOUND;
    for (const KovFile &file : files) {
        to.version = file.version;
        if (const int code = rename_on_disk(file, to)) return code;
    }
    return VZO_E_NO_ERROR;
}

} // namespace

// The record takes the new name only when the file has it.
int vzo_rename_file(KovFile *rec, const char *newname, int mode) {
    vzo_trace("vzo_rename_file: Change a file name on disk.\n");
    if (!is_file(rec)) return VZO_E_NOT_VALID;
    if (!is_local(rec)) return VZO_E_NOT_ALLOWED;
    if (mode < vzo_own_version || mode > vzo_every_version) return VZO_E_INVALID_INPUT;
    if (!newname || !*newname || std::strlen(newname) >= sizeof rec->name || !is_object_name(newname))
        return VZO_E_INVALID_NAME;

    KovFile renamed = *rec;
    put_file_name(&renamed, newname);
    const int code =
        mode == vzo_every_version ? rename_every_version(*rec, renamed) : rename_one_version(*rec, &renamed, mode);
    if (code == 0) *rec = renamed;
    return code;
}

int vzo_delete_file(const KovFile *rec, int mode) {
    vzo_trace("vzo_delete_file: Remove a file from the disk.\n");
    if (!is_file(rec)) return VZO_E_NOT_VALID;
    if (rec->is_open || !is_local(rec)) return VZO_E_NOT_ALLOWED;
    if (mode == vzo_own_version || mode == vzo_highest_version) {
        KovFile file = *rec;
        const int code = choose_version(&file, mode);
        return code ? code : delete_on_disk(file);
    }
    if (mode != vzo_every_version) return VZO_E_INVALID_INPUT;
    std::vector<KovFile> files;
    if (!list_versions(rec, &files)) return VZO_E_NO_ACCESS;
    for (const KovFile &file : files)
        if (const int code = delete_on_disk(file)) return code;
    return VZO_E_NO_ERROR;
}

// Copying and moving

namespace {

int find_source(KovFile *from, int mode) {
    if (const int code = choose_version(from, mode)) return code;
    if (!is_local(from)) return VZO_E_NO_ERROR;
    if (!vzo_access(from, F_OK)) return VZO_E_NOT_FOUND;
    return vzo_access(from, R_OK) ? VZO_E_NO_ERROR : VZO_E_NO_ACCESS;
}

int find_target(const KovFile *from, KovFile *to, int mode) {
    if (!is_local(to)) return mode == vzo_own_version ? VZO_E_NO_ERROR : VZO_E_NOT_ALLOWED;
    if (to->obj_type == vzo_directory) {
        if (!vzo_access(to, W_OK)) return VZO_E_NO_ACCESS;
        if (!name_in_directory(from, to)) return VZO_E_INVALID_NAME;
    }
    if (const int code = choose_version(to, mode)) return code;
    return vzo_access(to, F_OK) && !vzo_access(to, W_OK) ? VZO_E_EXIST : VZO_E_NO_ERROR;
}

// A local file under the name that it has here, another host's with the host in front. After a "./", a colon in the
// name of a local file is none that ends a host.
std::string name_for_scp(const KovFile *rec) {
    name_buffer name;
    const bool is_here = is_local(rec);
    vzo_get_file_name(rec, is_here ? vzo_os_parts : vzo_os_parts | vzo_host_part, name);
    return shell_quote(((is_here && *name != '/' ? "./" : "") + std::string(name)).c_str());
}

int copy_between_hosts(const KovFile *from, const KovFile *to) {
    std::string command = "scp -B -q -- " + name_for_scp(from) + " " + name_for_scp(to);
    // csh has another way to write this, so sh gets a command of its own.
    if (user_run_mode()) command = "sh -c " + shell_quote((command + " >/dev/null 2>&1").c_str());
    return kov_exec_command(run_and_wait, "%s", command.c_str()) == 0 ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

constexpr mode_t usual_permissions = 0644;

int copy_on_disk(KovFile *from, KovFile *to, bool is_new, mode_t permissions) {
    name_buffer target;
    if (vzo_get_file_name(to, is_new ? vzo_directory_parts : vzo_os_parts, target) != 0) return VZO_E_INVALID_NAME;
    if (const int code = vzo_open(from, vzo_own_version, O_RDONLY, 0)) return code;
    if (is_same_file(from->fid, target)) {
        vzo_close(from);
        return VZO_E_EXIST;
    }
    file_replacement replacement(target, permissions);
    if (replacement.fd < 0) {
        vzo_close(from);
        return VZO_E_ERROR;
    }
    KovFile copy;
    copy.fid = replacement.fd;
    copy.is_open = 1;
    if (const int code = vzo_append_file(from, &copy)) return code; // closes both
    if (is_new) return finish_free_version(to, &replacement);
    return replacement.finish() ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

int refuse_to_copy(const char *reason) {
    dbg_err_syserr("vzo_copy_file", reason);
    return VZO_E_NOT_ALLOWED;
}

// The records take the names and versions of the files only when there is a copy. A copy that replaces nothing gets the
// permissions.
int copy_file(KovFile *from, int from_mode, KovFile *to, int to_mode, mode_t permissions) {
    vzo_trace("vzo_copy_file: Copy a file elsewhere on disk.\n");
    const bool has_modes = (from_mode == vzo_own_version || from_mode == vzo_highest_version) &&
                           to_mode >= vzo_own_version && to_mode <= vzo_new_version;
    if (!is_file(from) || !kov_file_is_valid(to) || !has_modes) return VZO_E_NOT_VALID;
    if (from->is_open) return refuse_to_copy("Cannot copy from an opened file\n");
    if (to->is_open) return refuse_to_copy("Cannot copy to an opened file\n");

    KovFile source = *from, target = *to;
    if (const int code = find_source(&source, from_mode)) return code;
    if (const int code = find_target(&source, &target, to_mode)) return code;
    const bool is_on_disk = is_local(from) && is_local(to), is_new = to_mode == vzo_new_version;
    const int code =
        is_on_disk ? copy_on_disk(&source, &target, is_new, permissions) : copy_between_hosts(&source, &target);
    if (code) return code;
    *from = source;
    *to = target;
    return VZO_E_NO_ERROR;
}

} // namespace

int vzo_copy_file(KovFile *from, int from_mode, KovFile *to, int to_mode) {
    return copy_file(from, from_mode, to, to_mode, usual_permissions);
}

// Moves what can't be renamed. It stays as private as it was.
static int move_by_copying(KovFile *from, KovFile *to) {
    int mode;
    if (vzo_get_mode(from, &mode) != 0) mode = usual_permissions;
    const int code = copy_file(from, vzo_own_version, to, vzo_own_version, mode & ACCESSPERMS);
    return code ? code : vzo_delete_file(from, vzo_own_version);
}

int vzo_move_file(KovFile *from, KovFile *to) {
    vzo_trace("vzo_move_file: Move a file elsewhere on disk(s).\n");
    if (!is_file(from) || !kov_file_is_valid(to)) return VZO_E_NOT_VALID;
    if (is_local(from) && !vzo_access(from, F_OK)) return VZO_E_NOT_FOUND;
    if (to->is_open) return VZO_E_NOT_ALLOWED;

    KovFile target = *to;
    if (target.obj_type == vzo_directory && !name_in_directory(from, &target)) return VZO_E_INVALID_NAME;
    if (!is_local(from) || !is_local(to) || rename_on_disk(*from, target) != 0) return move_by_copying(from, to);
    hand_over_open_file(from, &target);
    *to = target;
    return VZO_E_NO_ERROR;
}
