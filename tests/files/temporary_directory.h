// The directory in which a test of the file layer works, and a look at what it holds.
#pragma once
#include "../temporary_directory.h"

#include <algorithm>
#include <sys/stat.h>
#include <vector>

// Everything below a directory, sorted; the names of directories end in "/".
inline std::vector<std::string> names_in(const std::filesystem::path &directory = ".") {
    std::vector<std::string> names;
    for (const auto &entry : std::filesystem::recursive_directory_iterator(directory))
        names.push_back(std::filesystem::relative(entry.path(), directory).string() +
                        (entry.is_directory() && !entry.is_symlink() ? "/" : ""));
    std::ranges::sort(names);
    return names;
}

// The permissions of a file, or of a link itself; 0 when there is none.
inline mode_t mode_of(const char *path) {
    struct stat status;
    return lstat(path, &status) == 0 ? status.st_mode & ALLPERMS : 0;
}
