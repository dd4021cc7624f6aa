#include "files/system/file_replacement.h"

#include "files/system/io.h"
#include "files/system/temporary_names.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <memory>
#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr mode_t private_file = 0600;

// With its '/'.
std::string directory_of(const std::string &path) {
    const std::string directory = path.substr(0, path.rfind('/') + 1);
    return directory.empty() ? "./" : directory;
}

// Makes a file under a name that nobody uses; no name when there can be none. Without a directory it lies among the
// system's temporary files.
int open_new(const char *directory, mode_t mode, std::string *name) {
    *name = temporary_name(directory);
    const int fd = name->empty() ? -1 : open(name->c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    if (fd < 0) name->clear();
    return fd;
}

bool write_contents(int from, int to) {
    if (lseek(from, 0, SEEK_SET) != 0 || lseek(to, 0, SEEK_SET) != 0 || !copy_rest(from, to)) return false;
    return ftruncate(to, lseek(to, 0, SEEK_CUR)) == 0 && fsync(to) == 0;
}

// Writes new contents over old ones, which go back when the new ones don't fit: they had room before. Should even that
// fail, their copy stays.
bool write_over(int contents, int file, int old, const char *old_name) {
    const bool is_written = write_contents(contents, file);
    if (is_written || write_contents(old, file)) unlink(old_name);
    return is_written;
}

} // namespace

file_replacement::file_replacement(const char *path, mode_t mode) : target(path) {
    const bool is_directory = target.ends_with('/');
    // A link stays, and what it leads to is replaced.
    const std::unique_ptr<char, decltype(&std::free)> real(realpath(path, nullptr), std::free);
    if (real) target = real.get();
    if (is_directory) target += '/';

    struct stat old;
    if (is_directory || lstat(target.c_str(), &old) != 0)
        fd = open_new(directory_of(target).c_str(), mode, &draft);
    else if (S_ISREG(old.st_mode))
        open_draft_for(old);
    else
        fd = open(path, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, mode);
}

file_replacement::~file_replacement() {
    if (!draft.empty()) unlink(draft.c_str());
}

// Nobody but the old file's readers may see the new contents.
void file_replacement::open_draft_for(const struct stat &old) {
    if (faccessat(AT_FDCWD, target.c_str(), W_OK, AT_EACCESS) != 0) return;
    fd = open_new(directory_of(target).c_str(), private_file, &draft);
    writes_over = fd < 0 || fchown(fd, old.st_uid, old.st_gid) != 0 || fchmod(fd, old.st_mode & ALLPERMS) != 0;
    if (fd < 0) fd = open_new(nullptr, private_file, &draft);
}

bool file_replacement::finish() {
    if (writes_over) return finish_over();
    if (!draft.empty() && rename(draft.c_str(), target.c_str()) != 0) return false;
    draft.clear();
    return true;
}

bool file_replacement::finish_over() const {
    const descriptor contents(open(draft.c_str(), O_RDONLY | O_CLOEXEC));
    const descriptor file(open(target.c_str(), O_RDWR | O_CLOEXEC));
    if (contents < 0 || file < 0) return false;
    const std::string beside = directory_of(target);
    for (const char *directory : {beside.c_str(), static_cast<const char *>(nullptr)}) {
        std::string name;
        const descriptor old(open_new(directory, private_file, &name));
        if (old >= 0 && write_contents(file, old)) return write_over(contents, file, old, name.c_str());
        if (old >= 0) unlink(name.c_str());
    }
    return false;
}

bool file_replacement::finish_new(const char *name) {
    if (!draft.empty() && !rename_to_new(draft.c_str(), (directory_of(target) + name).c_str())) return false;
    draft.clear();
    return true;
}

bool rename_to_new(const char *from, const char *to) {
    if (renameat2(AT_FDCWD, from, AT_FDCWD, to, RENAME_NOREPLACE) == 0) return true;
    if (errno != EINVAL && errno != ENOSYS) return false;
    if (link(from, to) == 0) {
        unlink(from);
        return true;
    }
    // Some file systems know no links either. There an empty file holds the name for a moment.
    const descriptor place(errno == EEXIST ? -1 : open(to, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, private_file));
    if (place < 0) return false;
    if (rename(from, to) == 0) return true;
    unlink(to);
    return false;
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
