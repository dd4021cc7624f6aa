// Visits a directory and everything below it. A symbolic link is an entry like any other and is never followed, not
// even when it takes the place of a directory while the walk goes on.
#pragma once
#include <functional>
#include <string>
#include <sys/stat.h>

enum class tree_moment {
    file,             // whatever is no directory
    before_directory, // its contents come next
    after_directory,
};

struct tree_entry {
    tree_moment moment;
    int parent;                // the directory that holds it, for unlinkat and its like
    const char *name;          // in that directory
    const std::string &path;   // the same entry, named from where the walk began
    const struct stat &status; // as lstat gives it
};

// 0 goes on; any other answer ends the walk.
using tree_visitor = std::function<int(const tree_entry &)>;

// With lent rights, directories that their owner may not list or change are open to him while their contents are
// visited, and have their old mode again afterwards.
enum class tree_rights { as_they_are, lent };

// 0, the visitor's answer that ended the walk, or -1 when a directory can't be read; errno then says why. The path
// itself is the first entry, and may also be a file or a link.
int walk_tree(const char *path, tree_rights rights, const tree_visitor &visit);
