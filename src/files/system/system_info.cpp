#include "files/system/system_info.h"

#include "base/text_conversions.h"

#include <algorithm>
#include <bit>
#include <climits>
#include <cmath>
#include <cstdlib>
#include <linux/magic.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

namespace {

const char *type_name_of(const struct statfs &system) {
    switch (static_cast<unsigned>(system.f_type)) {
    case NFS_SUPER_MAGIC:
        return "nfs";
    case SMB_SUPER_MAGIC:
    case SMB2_SUPER_MAGIC:
    case CIFS_SUPER_MAGIC:
        return "smb";
    case FUSE_SUPER_MAGIC:
        return "fuse";
    default:
        return "ufs";
    }
}

// What lies below KOVDIR; no path when a variable is missing.
int installation_path(narrow_destination buffer, const char *folder, const char *rest) {
    const char *directory = std::getenv("KOVDIR");
    const std::string path = directory && folder ? std::string(directory) + "/" + folder + rest : "";
    const bool is_usable = buffer.text && !path.empty() && path.size() < 256;
    return store_text(buffer, is_usable ? path : "") && is_usable;
}

} // namespace

bool kov_check_access(const char *path, int mode) {
    return path && access(path, mode) == 0;
}

int get_file_stat(const char *path) {
    struct stat status;
    if (stat(path, &status) != 0) return -1;
    return S_ISDIR(status.st_mode) ? 1 : 2;
}

int get_file_stat(const wchar_t *path) {
    return get_file_stat(to_narrow(path).c_str());
}

bool kov_is_directory(const char *path) {
    return get_file_stat(path) == 1;
}

bool kov_is_directory(const wchar_t *path) {
    return get_file_stat(path) == 1;
}

int kov_get_sysinfo(const char *path, kov_sysinfo *info) {
    if (!path || !info) return 92;
    struct statfs system;
    if (statvfs(path, &info->space) != 0 || statfs(path, &system) != 0) return -1;
    info->type_name = type_name_of(system);
    return 0;
}

const char *file_system_type(const char *path) {
    struct statfs system;
    return statfs(path, &system) == 0 ? type_name_of(system) : "ufs";
}

int kov_get_fdlimit() {
    static const int limit = [] {
        rlimit files;
        if (getrlimit(RLIMIT_NOFILE, &files) != 0) return 1024;
        return static_cast<int>(std::min<rlim_t>(files.rlim_cur, INT_MAX));
    }();
    return limit;
}

int gethostsex() {
    return std::endian::native == std::endian::little;
}

bool kov_is_nan(double value) {
    return std::isnan(value);
}

int rodi_get_gener_exec_path(narrow_destination buffer) {
    return installation_path(buffer, std::getenv("MC"), "/obj");
}

int rodi_get_campost_db_path(narrow_destination buffer) {
    return installation_path(buffer, std::getenv("MC"), "");
}

int rodi_get_bin_path(narrow_destination buffer) {
    return installation_path(buffer, "bin", "");
}
