#include "files/system/file_replacement.h"

#include "files/system/io.h"
#include "files/system/temporary_names.h"

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

static constexpr mode_t private_file = 0600;

// With its '/'.
static std::string directory_of(const std::string &path) {
    const std::string directory = path.substr(0, path.rfind('/') + 1);
    return directory.empty() ? "./" : directory;
}

// Under this name the system finds an open file, even one that has no other.
static std::string name_of_open(int file) {
    return "/proc/self/fd/" + std::to_string(file);
}

// Where the file system knows no files without a name, it gets a random one.
static int open_draft_file(const std::string &directory, mode_t mode, std::string *name) {
    const int file = open(directory.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, mode);
    if (file >= 0 && access(name_of_open(file).c_str(), F_OK) == 0) return file;
    if (file >= 0) close(file);
    *name = temporary_name(directory.c_str());
    const int named = name->empty() ? -1 : open(name->c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    if (named < 0) name->clear();
    return named;
}

// A file without a name, of which nothing is left when its writer is killed.
class draft_file {
    std::string name;

public:
    draft_file(const std::string &directory, mode_t mode) : file(open_draft_file(directory, mode, &name)) {}
    ~draft_file() {
        if (!name.empty()) unlink(name.c_str());
    }
    draft_file(const draft_file &) = delete;
    draft_file &operator=(const draft_file &) = delete;

    bool put(const std::string &path);     // also in the place of a file that is there
    bool put_new(const std::string &path); // false, with EEXIST in errno, when there is one

    // Under a free name in the directory, which tells a person of which file it is what. Empty when it can't have one.
    std::string put_as(const std::string &directory, const std::string &path, const char *what);

    const descriptor file; // below 0 when there can be none
};

bool draft_file::put_new(const std::string &path) {
    const bool is_put =
        name.empty() ? linkat(AT_FDCWD, name_of_open(file).c_str(), AT_FDCWD, path.c_str(), AT_SYMLINK_FOLLOW) == 0
                     : rename_to_new(name.c_str(), path.c_str());
    if (is_put) name.clear();
    return is_put;
}

// Whoever was killed before may have left such a file, which stays.
std::string draft_file::put_as(const std::string &directory, const std::string &path, const char *what) {
    constexpr std::size_t longest_beginning = 200;
    constexpr int most_files = 1000;
    const std::string first = directory + path.substr(path.rfind('/') + 1).substr(0, longest_beginning) + what;
    std::string free_name = first;
    for (int number = 2; !put_new(free_name); number++) {
        if (errno != EEXIST || number > most_files) return "";
        free_name = first + "." + std::to_string(number);
    }
    return free_name;
}

// Only what has a name can take another file's place, so it gets one for that moment.
bool draft_file::put(const std::string &path) {
    if (name.empty()) {
        if (put_new(path)) return true;
        if (errno == EEXIST) name = put_as(directory_of(path), path, ".after_save");
        if (name.empty()) return false;
    }
    if (rename(name.c_str(), path.c_str()) != 0) return false;
    name.clear();
    return true;
}

file_replacement::file_replacement(const char *path, mode_t mode) : file_replacement(path, mode, links::followed) {}

file_replacement file_replacement::of_own(const char *path) {
    return file_replacement(path, 0644, links::replaced);
}

file_replacement::file_replacement(const char *path, mode_t mode, links found) : target(path) {
    const bool is_directory = target.ends_with('/'), follows = found == links::followed;
    // A link stays, and what it leads to is replaced.
    const std::unique_ptr<char, decltype(&std::free)> real(follows ? realpath(path, nullptr) : nullptr, std::free);
    if (real) target = real.get();
    if (is_directory) target += '/';

    struct stat old;
    if (is_directory || lstat(target.c_str(), &old) != 0 || (!follows && !S_ISREG(old.st_mode)))
        open_draft(directory_of(target), mode);
    else if (S_ISREG(old.st_mode))
        open_draft_for(old);
    else
        fd = open(path, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, mode);
}

file_replacement::~file_replacement() = default;

// The draft stays open when the caller closes it: without a name it would be gone.
void file_replacement::open_draft(const std::string &directory, mode_t mode) {
    draft = std::make_unique<draft_file>(directory, mode);
    fd = draft->file < 0 ? -1 : fcntl(draft->file, F_DUPFD_CLOEXEC, 0);
}

// Nobody but the old file's readers may see the new contents.
void file_replacement::open_draft_for(const struct stat &old) {
    if (faccessat(AT_FDCWD, target.c_str(), W_OK, AT_EACCESS) != 0) return;
    open_draft(directory_of(target), private_file);
    writes_over = fd < 0 || fchown(fd, old.st_uid, old.st_gid) != 0 || fchmod(fd, old.st_mode & ALLPERMS) != 0;
    if (fd < 0) open_draft(place_of_temporary_files(), private_file);
    device = old.st_dev;
    number = old.st_ino;
}

bool file_replacement::finish(std::chrono::milliseconds patience) {
    if (writes_over) return finish_over(patience);
    return !draft || draft->put(target);
}

bool file_replacement::finish_new(const char *name) {
    return !draft || draft->put_new(directory_of(target) + name);
}

// Writing over a file

// Whoever may read the file can lock it, and need not let go. Some file systems have no locks: then nobody waits.
bool get_lock(int file, std::chrono::milliseconds patience) {
    using std::chrono::steady_clock;
    const steady_clock::time_point end = steady_clock::now() + patience;
    while (flock(file, LOCK_EX | LOCK_NB) != 0 && (errno == EWOULDBLOCK || errno == EINTR)) {
        if (steady_clock::now() >= end) return false;
        usleep(2000);
    }
    return true;
}

static bool write_contents(int from, int to) {
    if (lseek(from, 0, SEEK_SET) != 0 || lseek(to, 0, SEEK_SET) != 0 || !copy_rest(from, to)) return false;
    return ftruncate(to, lseek(to, 0, SEEK_CUR)) == 0 && fsync(to) == 0;
}

// The old contents go back when the new ones don't fit: they had room before. Should even that fail, their copy stays.
bool file_replacement::finish_over(std::chrono::milliseconds patience) const {
    const descriptor file(open(target.c_str(), O_RDWR | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK));
    struct stat status;
    const bool is_same = file >= 0 && fstat(file, &status) == 0 && status.st_dev == device && status.st_ino == number;
    if (!is_same) return false; // somebody has put another one there meanwhile
    if (!get_lock(file, patience)) return false;
    for (const std::string &directory : {directory_of(target), place_of_temporary_files()}) {
        draft_file old(directory, private_file);
        if (old.file < 0 || !write_contents(file, old.file)) continue;
        const std::string copy = old.put_as(directory, target, ".before_save");
        if (copy.empty()) continue;
        const bool is_written = write_contents(draft->file, file);
        if (is_written || write_contents(old.file, file)) unlink(copy.c_str());
        return is_written;
    }
    return false;
}

// Names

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
