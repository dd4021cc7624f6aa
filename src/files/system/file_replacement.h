// Writes a file that may exist already, so that the old one survives every failure: the new contents take its place
// when they are complete, and have no name before. Owner and permissions stay.
//
//     file_replacement file("/u/a.txt");
//     ... write to file.fd and close it ...
//     if (success) success = file.finish();
//
// Where the owner could not stay, or the directory takes no files, the complete new contents are written over the old
// ones in the end, by one process at a time. The old ones have a copy until that has succeeded, which also puts them
// back when it fails. A device is written itself.
//
// A process that is killed in its last step may leave such a copy beside the file, as "a.txt.before_save", or the
// complete new contents as "a.txt.after_save".
#pragma once
#include <chrono>
#include <memory>
#include <string>
#include <sys/stat.h>

class draft_file;

class file_replacement {
public:
    // The mode is that of a file that is not there yet. A path that ends in "/" is the directory for a new file, whose
    // name finish_new gets.
    explicit file_replacement(const char *path, mode_t mode = 0644);

    // For a name that the program has chosen itself: somebody else's link or pipe there goes, and nothing it leads to
    // changes.
    static file_replacement of_own(const char *path);
    ~file_replacement(); // without a finish, the old file stays
    file_replacement(const file_replacement &) = delete;
    file_replacement &operator=(const file_replacement &) = delete;

    // False, with the old contents, also when somebody has locked the file that is written over, and doesn't let go.
    bool finish(std::chrono::milliseconds patience = std::chrono::seconds(10));

    // For a file that must be new, under any name in the target's directory. False, with EEXIST in errno, when the name
    // has been taken meanwhile: another one may do.
    bool finish_new(const char *name);

    int fd = -1; // -1 when the file can't be written; to be closed by the caller

private:
    enum class links { followed, replaced };
    file_replacement(const char *path, mode_t mode, links);
    void open_draft(const std::string &directory, mode_t mode);
    void open_draft_for(const struct stat &old);
    bool finish_over(std::chrono::milliseconds patience) const;

    std::string target;
    std::unique_ptr<draft_file> draft; // null for a device
    bool writes_over = false;
    dev_t device = 0; // of the file that is written over
    ino_t number = 0;
};

// Renames a file, but never over another one: false then, with EEXIST in errno.
bool rename_to_new(const char *from, const char *to);

// Whether both are the same file, which can't be copied to itself.
bool is_same_file(int fd, const char *path);
bool is_same_file(int fd, int other_fd);

// Locks an open file or directory until it is closed. False when somebody else has locked it, and doesn't let go.
bool get_lock(int file, std::chrono::milliseconds patience);
