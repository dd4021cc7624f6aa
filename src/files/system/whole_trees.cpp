#include "files/system/whole_trees.h"

#include "files/system/io.h"

#include <cerrno>
#include <climits>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

bool delete_tree(const char *path, tree_rights rights) {
    const auto remove = [](const tree_entry &entry) {
        if (entry.moment == tree_moment::before_directory) return 0;
        return unlinkat(entry.parent, entry.name, entry.moment == tree_moment::after_directory ? AT_REMOVEDIR : 0);
    };
    return walk_tree(path, rights, remove) == 0;
}

// Entries go when the directory that holds them can be changed. In a shared one, people delete only what is theirs.
static int check_deletion(const tree_entry &entry) {
    if (entry.parent == AT_FDCWD) return 0; // that of the tree itself is the caller's affair
    struct stat directory;
    if (faccessat(entry.parent, ".", W_OK | X_OK, AT_EACCESS) != 0 || fstat(entry.parent, &directory) != 0) return -1;
    const uid_t user = geteuid();
    if (!(directory.st_mode & S_ISVTX) || user == 0 || user == directory.st_uid || user == entry.status.st_uid)
        return 0;
    errno = EPERM;
    return -1;
}

bool may_delete_tree(const char *path, tree_rights rights) {
    return walk_tree(path, rights, check_deletion) == 0;
}

namespace {

// A file that its owner may not read is opened to him for a moment.
descriptor open_source(const tree_entry &entry) {
    constexpr int flags = O_RDONLY | O_NOFOLLOW | O_CLOEXEC;
    const mode_t mode = entry.status.st_mode & ALLPERMS;
    const int fd = openat(entry.parent, entry.name, flags);
    if (fd >= 0 || errno != EACCES || fchmodat(entry.parent, entry.name, mode | S_IRUSR, AT_SYMLINK_NOFOLLOW) != 0)
        return descriptor(fd);
    descriptor opened(openat(entry.parent, entry.name, flags));
    fchmodat(entry.parent, entry.name, mode, AT_SYMLINK_NOFOLLOW);
    return opened;
}

// Follows a walk through a tree and makes in the copy what the walk meets.
class tree_copy {
public:
    explicit tree_copy(const char *target) : path(target) {}

    bool has_begun() const { return root.st_ino != 0; }

    int take(const tree_entry &entry) {
        switch (entry.moment) {
        case tree_moment::before_directory:
            return enter(entry) ? 0 : -1;
        case tree_moment::after_directory:
            directories.pop_back();
            break;
        case tree_moment::file:
            if (!copy_file(entry)) return -1;
        }
        take_over_attributes(entry);
        return 0;
    }

private:
    int parent() const { return directories.empty() ? AT_FDCWD : int{directories.back()}; }
    const char *name_of(const tree_entry &entry) const { return directories.empty() ? path : entry.name; }

    // The copy may lie in the tree itself, behind a mount point, and would then be copied for ever.
    bool is_own_root(const struct stat &status) const {
        return has_begun() && status.st_ino == root.st_ino && status.st_dev == root.st_dev;
    }

    bool enter(const tree_entry &entry) {
        const char *name = name_of(entry);
        if (is_own_root(entry.status) || mkdirat(parent(), name, S_IRWXU) != 0) return false;
        if (!has_begun() && lstat(path, &root) != 0) return false;
        directories.emplace_back(openat(parent(), name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
        return directories.back() >= 0;
    }

    bool copy_file(const tree_entry &entry) const {
        const struct stat &status = entry.status;
        if (S_ISLNK(status.st_mode)) return copy_link(entry);
        if (!S_ISREG(status.st_mode)) return mknodat(parent(), name_of(entry), status.st_mode, status.st_rdev) == 0;
        const descriptor source = open_source(entry);
        if (source < 0) return false;
        constexpr int flags = O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC;
        descriptor copy(openat(parent(), name_of(entry), flags, S_IRUSR | S_IWUSR));
        return copy >= 0 && copy_rest(source, copy) && copy.close();
    }

    bool copy_link(const tree_entry &entry) const {
        char destination[PATH_MAX + 1];
        const ssize_t length = readlinkat(entry.parent, entry.name, destination, PATH_MAX);
        if (length < 0) return false;
        destination[length] = '\0';
        return symlinkat(destination, parent(), name_of(entry)) == 0;
    }

    // Not every file system has all of them, so a copy is good without. A file that can't be given to its owner must
    // not run with the rights of another one.
    void take_over_attributes(const tree_entry &entry) const {
        const char *name = name_of(entry);
        const struct stat &status = entry.status;
        const bool has_owner = fchownat(parent(), name, status.st_uid, status.st_gid, AT_SYMLINK_NOFOLLOW) == 0;
        const mode_t mode = status.st_mode & (has_owner ? ALLPERMS : ACCESSPERMS);
        if (!S_ISLNK(status.st_mode)) fchmodat(parent(), name, mode, AT_SYMLINK_NOFOLLOW);
        const timespec times[] = {status.st_atim, status.st_mtim};
        utimensat(parent(), name, times, AT_SYMLINK_NOFOLLOW);
    }

    const char *path;
    struct stat root = {};               // of the copy; without an inode as long as there is none
    std::vector<descriptor> directories; // those that are being filled, from the outermost on
};

} // namespace

bool copy_tree(const char *from, const char *to) {
    tree_copy copy(to);
    const auto take = [&copy](const tree_entry &entry) { return copy.take(entry); };
    if (walk_tree(from, tree_rights::lent, take) == 0) return true;
    const int error = errno;
    if (copy.has_begun()) delete_tree(to, tree_rights::lent);
    errno = error;
    return false;
}
