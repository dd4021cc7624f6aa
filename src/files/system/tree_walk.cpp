#include "files/system/tree_walk.h"

#include "files/system/directory_entries.h"

#include <fcntl.h>
#include <memory>
#include <unistd.h>
#include <vector>

namespace {

using open_directory = std::unique_ptr<DIR, decltype([](DIR *directory) { closedir(directory); })>;

// Every name is looked up in its open directory, so that nothing which happens further up can lead the walk elsewhere.
class tree_walk {
public:
    tree_walk(std::string start, tree_rights lending, const tree_visitor &visitor)
        : path(std::move(start)), rights(lending), visit(visitor) {}

    int visit_entry(int parent, const char *name, const struct stat &status) {
        const auto answer_at = [&](tree_moment moment) { return visit({moment, parent, name, path, status}); };
        if (!S_ISDIR(status.st_mode)) return answer_at(tree_moment::file);
        if (const int answer = answer_at(tree_moment::before_directory)) return answer;
        if (const int answer = visit_contents(parent, name, status)) return answer;
        return answer_at(tree_moment::after_directory);
    }

private:
    int visit_contents(int parent, const char *name, const struct stat &status) {
        const mode_t mode = status.st_mode & ALLPERMS;
        const bool is_lent = rights == tree_rights::lent && (mode & S_IRWXU) != S_IRWXU && status.st_uid == geteuid() &&
                             fchmodat(parent, name, mode | S_IRWXU, AT_SYMLINK_NOFOLLOW) == 0;

        const int fd = openat(parent, name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
        const open_directory directory(fd < 0 ? nullptr : fdopendir(fd));
        const int answer = directory ? visit_names(directory.get()) : -1;
        const int error = errno;
        if (is_lent && fchmod(fd, mode) != 0) fchmodat(parent, name, mode, AT_SYMLINK_NOFOLLOW);
        errno = error;
        return answer;
    }

    int visit_names(DIR *directory) {
        // All names at once, because the visitor may delete what they name.
        std::vector<std::string> names;
        if (!each_directory_entry(directory, [&names](std::string_view name) { names.emplace_back(name); })) return -1;
        const std::size_t length = path.size();
        for (const std::string &name : names) {
            struct stat status;
            if (fstatat(dirfd(directory), name.c_str(), &status, AT_SYMLINK_NOFOLLOW) != 0) {
                if (errno == ENOENT) continue; // gone since
                return -1;
            }
            path.append(path.ends_with('/') ? "" : "/").append(name);
            const int answer = visit_entry(dirfd(directory), name.c_str(), status);
            path.resize(length);
            if (answer) return answer;
        }
        return 0;
    }

    std::string path;
    const tree_rights rights;
    const tree_visitor &visit;
};

} // namespace

int walk_tree(const char *path, tree_rights rights, const tree_visitor &visit) {
    // With a '/' at its end, the name of a link is that of the directory behind it.
    std::string start = path;
    while (start.size() > 1 && start.ends_with('/'))
        start.pop_back();
    struct stat status;
    if (lstat(start.c_str(), &status) != 0) return -1;
    return tree_walk(start, rights, visit).visit_entry(AT_FDCWD, start.c_str(), status);
}
