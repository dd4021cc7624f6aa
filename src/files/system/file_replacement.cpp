#include "files/system/file_replacement.h"

#include "files/system/temporary_names.h"

#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <memory>
#include <sys/stat.h>
#include <unistd.h>

file_replacement::file_replacement(const char *path, mode_t mode) : target(path) {
    // A link stays, and what it leads to is replaced.
    const std::unique_ptr<char, decltype(&std::free)> real(realpath(path, nullptr), std::free);
    if (real) target = real.get();
    open_draft(mode);
    if (fd < 0) fd = open(path, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, mode);
}

file_replacement::~file_replacement() {
    if (!draft.empty()) unlink(draft.c_str());
}

bool file_replacement::finish() {
    if (!draft.empty() && rename(draft.c_str(), target.c_str()) != 0) return false;
    draft.clear();
    return true;
}

bool file_replacement::finish_new(const char *name) {
    if (draft.empty()) return true;
    const std::string path = target.substr(0, target.rfind('/') + 1) + name;
    if (link(draft.c_str(), path.c_str()) == 0) {
        unlink(draft.c_str());
    } else {
        // Some file systems know no links.
        if (errno == EEXIST || access(path.c_str(), F_OK) == 0 || rename(draft.c_str(), path.c_str()) != 0)
            return false;
    }
    draft.clear();
    return true;
}

// Leaves fd at -1 where the target has to be written itself, or can't be written at all.
void file_replacement::open_draft(mode_t mode) {
    struct stat old;
    const bool exists = lstat(target.c_str(), &old) == 0;
    if (exists && (!S_ISREG(old.st_mode) || access(target.c_str(), W_OK) != 0)) return;

    const std::string directory = target.substr(0, target.rfind('/') + 1);
    draft = temporary_name(directory.empty() ? "./" : directory.c_str());
    fd = open(draft.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    if (fd >= 0 && exists && (fchown(fd, old.st_uid, old.st_gid) != 0 || fchmod(fd, old.st_mode & 07777) != 0)) {
        close(fd);
        unlink(draft.c_str());
        fd = -1;
    }
    if (fd < 0) draft.clear();
}

static bool is_same(const struct stat &a, const struct stat &b) {
    return a.st_dev == b.st_dev && a.st_ino == b.st_ino;
}

bool is_same_file(int fd, const char *path) {
    struct stat first, second;
    return fstat(fd, &first) == 0 && stat(path, &second) == 0 && is_same(first, second);
}

bool is_same_file(int fd, int other_fd) {
    struct stat first, second;
    return fstat(fd, &first) == 0 && fstat(other_fd, &second) == 0 && is_same(first, second);
}
