// A directory that is the current one as long as this object lives, and gone afterwards. It is made with the files and,
// where a name ends in "/", the directories of a list: temporary_directory dir{"a.txt.1", "sub/b.txt", "empty/"}. What
// a file holds is its own name.
#pragma once
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <initializer_list>
#include <sstream>
#include <string>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

// Also removes what a test has write-protected.
inline void remove_tree(const std::filesystem::path &tree) {
    namespace fs = std::filesystem;
    std::error_code is_gone;
    for (const fs::directory_entry &entry : fs::recursive_directory_iterator(tree, is_gone))
        if (entry.symlink_status().type() == fs::file_type::directory)
            fs::permissions(entry, fs::perms::owner_all, fs::perm_options::add);
    fs::remove_all(tree);
}

class temporary_directory {
public:
    temporary_directory(std::initializer_list<const char *> names = {}) {
        std::filesystem::current_path(path);
        for (const std::filesystem::path name : names) {
            if (name.has_parent_path()) std::filesystem::create_directories(name.parent_path());
            if (name.has_filename()) std::ofstream(name) << name.string();
        }
    }
    ~temporary_directory() {
        std::filesystem::current_path(home);
        remove_tree(path);
    }
    temporary_directory(const temporary_directory &) = delete;
    temporary_directory &operator=(const temporary_directory &) = delete;

    std::filesystem::path operator/(const char *name) const { return path / name; }

    const std::filesystem::path home = std::filesystem::current_path(), path = make_new();

private:
    // No name is used twice: what the program remembers of a directory must not show in another test, nor what a
    // program of the same number has left behind.
    static std::filesystem::path make_new() {
        static int count;
        const std::string start = "test." + std::to_string(getpid()) + ".";
        for (;;) {
            const auto path = std::filesystem::temp_directory_path() / (start + std::to_string(++count));
            if (std::filesystem::create_directory(path)) return path;
        }
    }
};

inline void write_file(const char *name, const std::string &text) {
    std::ofstream(name, std::ios::binary) << text;
}

inline std::string read_file(const char *name) {
    std::ostringstream text;
    text << std::ifstream(name, std::ios::binary).rdbuf();
    return text.str();
}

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
